/*
 * Draws controls and their parts with the picture sets of a definition. PaintBackground is the way
 * in for whole controls: the type decides between a body, perhaps with a caption, and one of the
 * private painters, and the state of the drawer selects the pictures. Values are fetched from the
 * widget through the interfaces it implements, and a control without one gets a plain look. The
 * methods for parts, such as rows, tabs and splitters, take their rectangle from the caller and
 * adjust the state bits before they paint. All of them read elements_, so a definition must have
 * been read before.
 */
#include "gui/control.h"
#include "gui/window_descriptor.h"
#include "styles/caption_panel.h"
#include "styles/styled_widget.h"
#include "styles/textured_style.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

YColor Fade(YColor color, double factor)
{
    return color.WithAlpha(static_cast<uint8_t>(std::clamp(color.alpha * factor, 0.0, 255.0)));
}

// From the centre towards the value, with the gap at the bottom.
YPointF GetDirection(double value, double baseAngle)
{
    // The path runs clockwise and leaves out baseAngle on both sides of the bottom. With a quarter
    // of pi, 0 points to the lower left (-0.71, 0.71), 0.5 straight up (0, -1) and 1 to the lower
    // right (0.71, 0.71), as y grows downwards.
    const double angle = baseAngle + (2 * std::numbers::pi - 2 * baseAngle) * value - std::numbers::pi / 2;
    return {-std::cos(angle), -std::sin(angle)};
}

} // namespace

void YTexturedStyle::PaintBackground(const YControl& control, YDrawer& drawer)
{
    const YControlType type = control.GetControlType();
    const int state = drawer.GetState();
    const YRect rect = control.GetPaintedRect();
    // A type with a body never gets to the switch below. The grip of a window is painted after the
    // body, which would otherwise cover it.
    if (const YStyleElements::Body* const body = elements_->GetBody(type)) {
        PaintBody(*body, control, drawer, rect, state);
        if (type == YControlType::Window)
            PaintSizeGrip(control, drawer, rect);
        return;
    }
    switch (type) {
    case YControlType::Button:
    case YControlType::CaptionButton:
    case YControlType::TabSet:
    case YControlType::MenuBar:
        // The pointer is used unchecked, so GetImage must have a set for each type listed here.
        return elements_->GetImage(type)->Paint(drawer, rect, state);
    case YControlType::CheckBox:
        return PaintCheckBox(control, drawer, rect, state);
    case YControlType::Tracker:
        return PaintSlider(elements_->tracker, control, drawer, rect, state);
    case YControlType::ProgressBar:
        return PaintSlider(elements_->progressBar, control, drawer, rect, state);
    case YControlType::Rotator: {
        // The dial is centred in the room above the value button: in a control 60 high with a
        // button of 20, the centre is at 20. The height comes from the picture of the normal
        // state, so the dial doesn't jump when the state changes.
        const int valueHeight = elements_->rotator.valueButton.states[YStyleStateSet::Normal].size.height;
        return PaintRotary(elements_->rotator, control, drawer, {rect.Width() / 2, (rect.Height() - valueHeight) / 2},
                           state);
    }
    case YControlType::Knob: {
        // The value button fills the whole control and is painted first, so that the dial lies on
        // it. The dial stands at the left edge: one that is 40 wide has its centre at 20.
        const YSize dial = elements_->knob.image.GetFirstImageSize();
        elements_->knob.valueButton.Paint(drawer, rect, state);
        return PaintRotary(elements_->knob, control, drawer, {dial.width / 2, rect.Height() / 2}, state);
    }
    case YControlType::HScrollBar:
    case YControlType::VScrollBar:
        return PaintScrollBar(control, drawer, rect, state);
    default:
        return;
    }
}

void YTexturedStyle::PaintBody(const YStyleElements::Body& body, const YControl& control, YDrawer& drawer,
                               const YRect& rect, int state) const
{
    const YStyleCaption* const caption = GetCaption(control);
    if (!caption)
        return body.image.Paint(drawer, rect, state);
    // Right and bottom belong to the rectangle, hence the -1: an imageHeight of 24 covers the rows
    // 0 to 23.
    const YRect band = {rect.left, rect.top, rect.right, caption->imageHeight - 1};
    const auto paintCaption = [&] {
        // The picture keeps its own height and the clip cuts off what is too much: of 30 rows in a
        // band of 24, the lowest 6 are lost instead of all being squeezed.
        const YStyleState& entry = caption->image.GetForState(state);
        const YDrawerClip clip(drawer, band);
        entry.Paint(drawer, {band.left, band.top, band.right, band.top + entry.size.height - 1},
                    caption->image.GetAlphaForState(state));
    };
    // Where the body begins under the caption, the two don't overlap. Otherwise the body fills the
    // whole rectangle and must come first, or it would hide the caption.
    if (caption->isBodyBelow) {
        paintCaption();
        body.image.Paint(drawer, {rect.left, caption->imageHeight, rect.right, rect.bottom}, state);
    } else {
        body.image.Paint(drawer, rect, state);
        paintCaption();
    }
    // The text comes last because it lies on both pictures.
    YCaptionPanel::PaintText(*this, control, drawer);
}

void YTexturedStyle::PaintSizeGrip(const YControl& control, YDrawer& drawer, const YRect& rect) const
{
    // Only a window that can be resized along some axis shows the grip.
    const YWindowDescriptor* const window = control.GetDescriptor();
    if (!window || !window->resizableAxes)
        return;
    const YColor shape = drawer.GetStyleColor(YStdColor::Shape);
    YArray<YPoint> corners;
    // A triangle with legs of 4 pixels, 2 pixels from the corner: with right and bottom at 99, its
    // points are (93, 97), (97, 97) and (97, 93).
    corners.Add({rect.right - 6, rect.bottom - 2});
    corners.Add({rect.right - 2, rect.bottom - 2});
    corners.Add({rect.right - 2, rect.bottom - 6});
    drawer.FillPolygon(corners, shape.Faded(180), YColorOp::Alphablend);
}

void YTexturedStyle::PaintCheckBox(const YControl& control, YDrawer& drawer, const YRect& rect, int state)
{
    // A control that doesn't implement the interface looks like a check box that is off.
    const auto* const box = dynamic_cast<const YStyledCheckBox*>(&control);
    const YStyleElements::CheckBox& element =
        box && box->IsRadioButton() ? elements_->radioButton : elements_->checkBox;
    element.image.Paint(drawer, rect, state);
    const YRect mark = {0, 0, GetMetric(YStyleMetric::CheckBoxIconSize), rect.bottom};
    const YCheckBoxState value = box ? box->GetState() : YCheckBoxState::Off;
    const YStyledCheckBox::Picture own = box ? box->GetStatePicture(value) : YStyledCheckBox::Picture();
    // A picture of the control's own takes the place of the mark but not of the background. It is
    // painted with its own opacity, whatever the state is.
    if (own.bitmap)
        return drawer.StretchBltProportional(mark, *own.bitmap, own.bitmap->GetBounds(), 0, own.opacity,
                                             YColorOp::Alphablend);
    // Whatever is neither off nor on counts as grayed.
    const YStyleStateSet& set = value == YCheckBoxState::Off  ? element.off
                                : value == YCheckBoxState::On ? element.on
                                                              : element.grayed;
    set.PaintProportional(drawer, mark, 0, state);
}

void YTexturedStyle::PaintSlider(const YStyleElements::Slider& element, const YControl& control, YDrawer& drawer,
                                 YRect rect, int state) const
{
    const auto* const slider = dynamic_cast<const YStyledSlider*>(&control);
    const YStyledSlider::Range range = slider ? slider->GetShownRange() : YStyledSlider::Range();
    // The box is cut off from the right, and the track ends one pixel before it. With a rectangle
    // from 0 to 99 and a box of 30, the box begins at 69 and the track ends at 68.
    if (const int box = element.GetValueBoxWidth(control)) {
        element.valueBox.Paint(drawer, {rect.right - box, rect.top, rect.right, rect.bottom}, state);
        rect.right -= box + 1;
    }
    // The borders lie outside the range of values. With a right edge of 68 and borders of 4, the
    // length is 60, and a range from 0.25 to 0.75 covers the pixels 19 to 49.
    const int length = rect.right - 2 * element.borderSize - rect.left;
    const int first = static_cast<int>(length * range.first) + element.borderSize;
    const int last = static_cast<int>(length * range.last) + element.borderSize;
    const auto paintPart = [&](const YStyleStateSet& set, int from, int to) {
        // Each part is the full picture seen through a clip, so the pieces fit together and
        // nothing is stretched to the size of a part. An empty clip saves the painting.
        const YDrawerClip clip(drawer, {std::max(from, rect.left), rect.top, std::min(to, rect.right), rect.bottom});
        if (!drawer.GetClipRect().IsEmpty())
            set.Paint(drawer, rect, state);
    };
    // A selector that lies over the track needs all of it below. Otherwise the track is left out
    // where the selector goes, so that it can't show through.
    if (element.isSelectorOver) {
        element.image.Paint(drawer, rect, state);
    } else {
        paintPart(element.image, rect.left, first - 1);
        paintPart(element.image, last + 1, rect.right);
    }
    paintPart(element.selector, first, last);
}

void YTexturedStyle::PaintRotary(const YStyleElements::Rotary& element, const YControl& control, YDrawer& drawer,
                                 YPoint center, int state) const
{
    const YSize size = control.GetEffectiveSize();
    YSize dial = element.image.GetFirstImageSize();
    // What doesn't fit gets smaller, and stays round.
    if (dial.width > 0 && dial.height > 0) {
        // One ratio serves both directions, and it is at least 1, so a dial is never enlarged: 60
        // by 60 in a control of 40 by 80 gives 1.5 and becomes 40 by 40. A control without any
        // size counts as one pixel, which avoids a division by zero.
        const double excess = std::max(
            {1.0, double(dial.width) / std::max(1, size.width), double(dial.height) / std::max(1, size.height)});
        dial = {static_cast<int>(dial.width / excess), static_cast<int>(dial.height / excess)};
    }
    const YPoint corner = {center.x - dial.width / 2, center.y - dial.height / 2};
    element.image.Paint(drawer, {corner.x, corner.y, corner.x + dial.width - 1, corner.y + dial.height - 1}, state);

    const auto* const slider = dynamic_cast<const YStyledSlider*>(&control);
    if (!slider)
        return;
    // Only the end of the range counts, as there is a single selector.
    const YPointF direction = GetDirection(slider->GetShownRange().last, element.baseAngle);
    // The radius is a whole number and is truncated before the ratio applies: a dial 40 wide with
    // a direction of 0.71 gives 14, and at a ratio of 0.5 the selector stands 7 pixels from the
    // centre.
    const YPoint offset = {static_cast<int>(std::trunc(dial.width / 2 * direction.x) * element.selectorRatio),
                           static_cast<int>(std::trunc(dial.height / 2 * direction.y) * element.selectorRatio)};
    // The selector keeps its own size even when the dial had to shrink.
    const YSize dot = element.selector.GetFirstImageSize();
    const YPoint place = {center.x + offset.x - dot.width / 2, center.y + offset.y - dot.height / 2};
    element.selector.Paint(drawer, {place.x, place.y, place.x + dot.width - 1, place.y + dot.height - 1}, state);
}

void YTexturedStyle::PaintScrollBar(const YControl& control, YDrawer& drawer, const YRect& rect, int state)
{
    const bool isHorizontal = control.GetControlType() == YControlType::HScrollBar;
    const YStyleElements::ScrollBar& element = isHorizontal ? elements_->hScrollBar : elements_->vScrollBar;
    element.image.Paint(drawer, rect, state);
    const auto* const bar = dynamic_cast<const YStyledScrollBar*>(&control);
    if (!bar)
        return;
    // The widget computes where the thumb is, from the measures of the definition. The style only
    // adds the extent across the bar.
    const YStyledScrollBar::Thumb thumb = bar->GetThumb(element.arrowSize, element.leastThumb);
    element.thumb.Paint(drawer,
                        isHorizontal ? YRect{thumb.first, rect.top, thumb.last, rect.bottom}
                                     : YRect{rect.left, thumb.first, rect.right, thumb.last},
                        state);
}

// --- Parts of widgets

void YTexturedStyle::PaintCheckIcon(const YControl&, YDrawer& drawer, YCheckBoxState state, const YRect& rect)
{
    const YStyleElements::CheckIcons& icons = elements_->checkIcons;
    const YBitmap& icon = state == YCheckBoxState::Off  ? icons.off
                          : state == YCheckBoxState::On ? icons.on
                                                        : icons.grayed;
    // The icons have no pictures for single states, so the state shows in the opacity alone.
    const int opacity = static_cast<int>(std::min(icons.alpha * GetStateFactor(drawer.GetState()), 255.0));
    drawer.StretchBlt(rect, icon, icon.GetBounds(), opacity, YColorOp::Alphablend);
}

void YTexturedStyle::PaintItemBackground(const YControl& control, YDrawer& drawer, const YRect& rect, int flags,
                                         bool isCurrent)
{
    // A row can be disabled in an enabled control, but not the reverse, since the bit is only ever
    // taken away.
    int state = drawer.GetState();
    if (!(flags & ItemEnabled))
        state &= ~YDrawer::Enabled;
    const YStyleElements::Rows& rows =
        control.GetControlType() == YControlType::Menu ? elements_->menuRows : elements_->listRows;
    // A row may be selected and current at once. The selector then lies on the picture of the
    // selected item.
    if (flags & ItemSelected)
        rows.selectedItem.Paint(drawer, rect, state);
    if (isCurrent)
        rows.selector.Paint(drawer, rect, state);
}

void YTexturedStyle::PaintTreeExpander(const YControl&, YDrawer& drawer, const YRect& rect, bool isOpen)
{
    const double factor = GetStateFactor(drawer.GetState());
    const YColor line = Fade(elements_->treeLineColor, factor);
    const YPoint center = {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    // Two pixels stay free around the circle: a box 16 wide gives a radius of 6. The outline is
    // drawn after the filling, which would cover its inner edge.
    const int radius = rect.Width() / 2 - 2;
    drawer.FillCircle(center, radius, Fade(elements_->treeFillColor, factor), YColorOp::Alphablend);
    drawer.Circle(center, radius, line, YColorOp::Alphablend);
    const int inset = elements_->treeCrossInset;
    drawer.HorizontalLine(rect.left + inset, center.y, rect.right - inset - 1, line, YColorOp::Alphablend);
    // The horizontal line alone is a minus, for an open item. The vertical one makes it a plus.
    if (!isOpen)
        drawer.VerticalLine(center.x, rect.top + inset, rect.bottom - inset - 1, line, YColorOp::Alphablend);
}

void YTexturedStyle::PaintTreeLine(const YControl&, YDrawer& drawer, YPoint from, YPoint to)
{
    drawer.MoveTo(from);
    drawer.LineTo(to, Fade(elements_->treeLineColor, GetStateFactor(drawer.GetState())), YColorOp::Alphablend);
}

void YTexturedStyle::PaintTab(const YControl&, YDrawer& drawer, const YRect& rect, bool isSelected)
{
    (isSelected ? elements_->tabSet.selectedItem : elements_->tabSet.item).Paint(drawer, rect, drawer.GetState());
}

void YTexturedStyle::PaintMenuBarItem(const YControl&, YDrawer& drawer, const YRect& rect, bool isSelected,
                                      bool isEnabled)
{
    // An item can be disabled in an enabled bar, while a disabled bar disables all of its items.
    const int state = isEnabled ? drawer.GetState() : drawer.GetState() & ~YDrawer::Enabled;
    (isSelected ? elements_->menuBar.selectedItem : elements_->menuBar.item).Paint(drawer, rect, state);
}

void YTexturedStyle::PaintSplitter(const YControl&, YDrawer& drawer, const YRect& rect, bool isVertical, bool isPressed)
{
    // The bit is set or cleared explicitly, so the caller decides about this splitter and not the
    // state of the whole control.
    const int state = isPressed ? drawer.GetState() | YDrawer::Pressed : drawer.GetState() & ~YDrawer::Pressed;
    (isVertical ? elements_->vSplitter : elements_->hSplitter).Paint(drawer, rect, state);
}
