/*
 * Shows a part of a container that may be larger than the control. The positions of the two bars
 * are the only record of the scrolling: the wheel and BringIntoView move a bar, and
 * UpdateVisibleRect places the container at the negative positions. FitScreen decides by the size
 * of the screen which bars are needed. YViewer puts wrapped text inside, whose height depends on
 * the visible width.
 */
#include "widgets/scroller.h"

#include "gui/band_layouts.h"
#include "gui/control_style.h"
#include "gui/corner_layout.h"
#include "gui/static.h"
#include "streams/xml_item.h"
#include "widgets/scroll_bar.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int StepSize = 48; // three lines of text
constexpr int TextBorder = 10;

// Answers how far the container is moved.
int Adjust(YScrollBar& bar, int visible, int needed)
{
    // SetRange limits the old position, so content that shrinks isn't left scrolled past its end.
    // If all fits, one unit in a page of one disables the bar and sets it to 0.
    if (visible < needed)
        bar.SetRange(0, needed, bar.GetPosition(), visible);
    else
        bar.SetRange(0, 0, 0, 1);
    return bar.GetPosition();
}

// As little as needed. Of what is too long the beginning counts.
void Show(YScrollBar& bar, int start, int length)
{
    // With a page of 300 at position 0, a control at 500 that is 50 long gives 250, so its end
    // just shows. If it is 400 long, 600 would hide its beginning, and the outer min makes it 500.
    if (bar.IsVisible())
        bar.SetPosition(std::min(std::max(bar.GetPosition(), start + length - bar.GetPageSize()), start));
}

} // namespace

YScroller::YScroller(YControl* parent, const YString& name, int visibleBars, YControlType type) : YControl(parent, name)
{
    isTabStop = false;
    SetControlType(type);
    // Both bars exist in any case; whether one is visible tells if that direction scrolls.
    horizontalBar_ = &MakeBar("hscrollbar", true);
    verticalBar_ = &MakeBar("vscrollbar", false);
    horizontalBar_->SetVisible((visibleBars & HorizontalBar) != 0);
    verticalBar_->SetVisible((visibleBars & VerticalBar) != 0);
    YLayoutCorner& corner = AddLayout<YLayoutCorner>();
    corner.GetEdge(YLayoutSide::Bottom).AddControl(*horizontalBar_);
    corner.GetEdge(YLayoutSide::Right).AddControl(*verticalBar_);
    container_ = &Add<YContainer>("container");
    countsChildren = false;
    isContainer = true;
    ApplyDefaultSize();
}

YScrollBar& YScroller::MakeBar(const char* name, bool isHorizontal)
{
    YScrollBar& bar = Add<YScrollBar>(name, isHorizontal ? YScrollBar::Horizontal : YScrollBar::Vertical);
    bar.increase = GetStyle().ScaleY(StepSize);
    bar.OnChange.AddHandler(*this, &YScroller::HearBar);
    return bar;
}

void YScroller::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    if (element.HasAttribute("hscrollbar"))
        horizontalBar_->SetVisible(element.GetCachedAttribute().ToInteger() != 0);
    if (element.HasAttribute("vscrollbar"))
        verticalBar_->SetVisible(element.GetCachedAttribute().ToInteger() != 0);
}

YSize YScroller::GetNeededSize(YSize)
{
    return container_->GetMinimalSize();
}

YSize YScroller::GetContentSize()
{
    // A direction that scrolls asks just for the least visible size, the other one for all of its
    // content.
    const YSize needed = container_->GetMinimalSize();
    return {horizontalBar_->IsVisible() ? leastVisible_.width : needed.width,
            verticalBar_->IsVisible() ? leastVisible_.height : needed.height};
}

void YScroller::UpdateVisibleRect()
{
    YControl::UpdateVisibleRect();
    const YSize visible = GetClientRect().GetSize();
    const YSize needed = GetNeededSize(visible);
    YSize size = visible;
    YPoint offset;
    if (horizontalBar_->IsVisible()) {
        offset.x = Adjust(*horizontalBar_, visible.width, needed.width);
        size.width = std::max(visible.width, needed.width);
    }
    if (verticalBar_->IsVisible()) {
        offset.y = Adjust(*verticalBar_, visible.height, needed.height);
        size.height = std::max(visible.height, needed.height);
    }
    // At least as large as the visible part, so the content can fill it. With 300 visible, 1000
    // needed and the bar at 200, the container is 1000 high and begins at -200.
    container_->SetSize(size);
    container_->SetPosition({-offset.x, -offset.y});
}

void YScroller::ForgetSizes()
{
    if (screenBars_)
        FitScreen(screenBars_);
}

void YScroller::FitScreen(int bars)
{
    constexpr int Frame = 16;       // of the window, at both sides, and the gap beside a bar; they never grow
    constexpr int TitleHeight = 90; // with buttons and a bar
    screenBars_ = bars;
    // The minimal size is right only after the defaults and the layout have been worked out anew,
    // in this order.
    container_->ApplyDefaultSizes();
    container_->UpdateLayoutSizes();
    const YSize needed = container_->GetMinimalSize();
    const YRect area = GetWorkArea();
    leastVisible_ = {area.Width() - Frame - GetStyle().GetDefaultSize(*verticalBar_).width,
                     area.Height() - GetStyle().ScaleY(TitleHeight)};
    // On a work area 1080 high, at a scale of 1, 990 are left: content of 1200 gets a bar, content
    // of 900 doesn't. GetContentSize then asks for 990 or 900.
    horizontalBar_->SetVisible((bars & HorizontalBar) && needed.width > leastVisible_.width);
    verticalBar_->SetVisible((bars & VerticalBar) && needed.height > leastVisible_.height);
}

void YScroller::Refresh()
{
    container_->UpdateLayoutSizes();
    Relayout();
}

// Until the pointer moves the wheel goes on scrolling: it isn't meant for the values that it brings there.
bool YScroller::PreviewEvent(YControl* addressee, const YSystemEvent& event)
{
    // A wheel event that reached the scroller itself has left its point in wheelPoint_. Later ones
    // at the same point are taken here, before the control that has moved under the pointer gets
    // them.
    if (event.kind == YSystemEvent::MouseWheel && event.point == wheelPoint_)
        return OnEvent(event);
    return YControl::PreviewEvent(addressee, event);
}

bool YScroller::OnEvent(const YSystemEvent& event)
{
    if (event.kind != YSystemEvent::MouseWheel)
        return YControl::OnEvent(event);
    wheelPoint_ = event.point;
    return verticalBar_->OnEvent(event);
}

void YScroller::BringIntoView(const YControl& focused)
{
    // Both places move together when scrolling, so their difference is the place inside the
    // container: 350 in the window with the container at -200 gives 550.
    const YPoint place = focused.GetPositionInWindow();
    const YPoint origin = container_->GetPositionInWindow();
    const YSize size = focused.GetEffectiveSize();
    Show(*horizontalBar_, place.x - origin.x, size.width);
    Show(*verticalBar_, place.y - origin.y, size.height);
}

// --- The viewer

YViewer::YViewer(YControl* parent, const YString& name, const YSharedContentData& content, bool fitsScreen)
    : YScroller(parent, name, VerticalBar, YControlType::Panel)
{
    AddLayout<YLayoutOccupyBorder>(TextBorder, TextBorder, TextBorder, TextBorder);
    text_ = &GetContainer().Add<YStaticMultiLine>("static", "");
    text_->SetContent(content);
    GetContainer().SetClientControl(text_);
    // After the content is set, as ChooseSize measures it.
    if (fitsScreen)
        chosenSize_ = ChooseSize();
}

void YViewer::SetContent(const YSharedContentData& content)
{
    text_->SetContent(content);
    // Another text begins at its top, not where the last one was scrolled to.
    GetVerticalBar().ScrollToStart();
    Refresh();
}

YSize YViewer::GetNeededSize(YSize visible)
{
    const std::unique_ptr<YDrawer> drawer = CreateDrawer();
    // Asking for just the visible width makes the text wrap instead of scrolling sideways.
    return {visible.width, text_->GetContent()->MeasureHeightForWidth(*drawer, visible.width)};
}

// A block of text with the proportions of the screen, at most half as wide and high.
YSize YViewer::ChooseSize() const
{
    const YRect area = GetWorkArea();
    const YSize half = {area.Width() / 2, area.Height() / 2};
    const std::unique_ptr<YDrawer> drawer = CreateDrawer();
    const YContentData& content = *text_->GetContent();
    YSize size = content.Measure(*drawer);
    if (size.width > half.width) {
        // Long lines are wrapped at half the screen first; if that is still too high, the viewer
        // takes the full half and scrolls.
        size = {half.width, content.MeasureHeightForWidth(*drawer, half.width)};
        if (size.height > half.height)
            return half;
    }
    // Keeps the area and takes the screen's proportions. With a half of 960 x 540, a text of 800 x
    // 200 gets a width of 533. Wrapping changes the area a little, so the height is measured again
    // for the new width.
    const double width = std::sqrt(double(size.height) * size.width * half.width / half.height);
    size.width = std::max(half.width / 4, static_cast<int>(width));
    size.height = std::min(half.height, content.MeasureHeightForWidth(*drawer, size.width));
    return size;
}
