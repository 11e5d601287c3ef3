/*
 * Shows graphs as layers over one area, with a zoomer for each direction. The zoomers hold the
 * view; view_ is a copy of it in parts of the whole range, and TakeViewFromZoomers brings it up to
 * date after they were moved. A new view places the graph again, because axis texts and with them
 * the margins depend on it. Input goes first to view gestures with Alt, then to the graphs in the
 * order they were added, and at last to wheel, keys and the base class. Graphs belong to others
 * and can vanish during a call, so loops that call their handlers work on watched copies.
 */
#include "graphs/graph_editor.h"

#include "graphs/graph_axes.h"
#include "gui/corner_layout.h"
#include "gui/text_measure.h"
#include "platform/input.h"
#include "streams/xml_item.h"
#include "styles/style.h"
#include "widgets/axis_renderer.h"
#include "widgets/control_help.h"
#include "widgets/zoomer.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double ClosestView = 1e-8;
constexpr int TextGap = 10;               // at least, below the graph; letters grow with the height
constexpr double SmallestRectangle = 3.5; // in pixels: a hand trembles in a click

} // namespace

// A transparent child over the graph area that paints a single graph.
class YGraphEditor::OverlayPainter final : public YControl {
public:
    OverlayPainter(YControl* parent, const YString& name, YGraph& graph) : YControl(parent, name), graph_(&graph)
    {
        SetControlType(YControlType::NoBackground);
        isOverlay = true;
        acceptsInput = false;
        isTabStop = false;
        isDocumented = false;
    }
    void Paint(YDrawer& drawer) override
    {
        // The cast holds because AddGraph, which makes overlays, adds them as direct children of
        // the editor.
        auto& editor = static_cast<YGraphEditor&>(*GetParent());
        // The watch is empty once the graph has died.
        if (!graph_ || !graph_->isVisible || !editor.HasRoom())
            return;
        const YRect area = editor.GetOverlayRect();
        // Shifts the origin back by the overlay's place, so that a graph paints in the editor's
        // coordinates whether it has an overlay or not.
        YDrawer moved(drawer, {-area.left, -area.top});
        graph_->Paint(editor, moved);
    }

private:
    YWatch<YGraph> graph_;
};

YGraphEditor::YGraphEditor(YControl* parent, const YString& name)
    : YControl(parent, name),
      zoomerX_(Add<YZoomer>("ZoomerX", YScrollBar::Horizontal, 0, 1, YZoomer::AllButtons, ClosestView)),
      zoomerY_(Add<YZoomer>("ZoomerY", YScrollBar::Vertical, 0, 1, YZoomer::AllButtons, ClosestView))
{
    SetControlType(YControlType::Control);
    SetFont(YStdFont::Small);
    // Each edge starts with percents; owners replace this with their own axes.
    for (YGraphAxis& axis : axes)
        axis.text = FormatAxisPercent;
    auto& layout = AddLayout<YLayoutCorner>();
    layout.GetEdge(YLayoutSide::Bottom).AddControl(zoomerX_);
    layout.GetEdge(YLayoutSide::Right).AddControl(zoomerY_);
    zoomerX_.OnChange.AddHandler(*this, &YGraphEditor::HearZoomer);
    zoomerY_.OnChange.AddHandler(*this, &YGraphEditor::HearZoomer);
    ApplyDefaultSize();
}

YGraphEditor::~YGraphEditor()
{
    // Graphs can outlive the editor. Without this, their destructors would call RemoveGraph on an
    // editor that is gone.
    for (YGraph* graph : graphs_)
        graph->editor_ = nullptr;
}

void YGraphEditor::AddGraph(YGraph& graph, bool setsRange)
{
    // The order of adding counts: it decides who hears input first, whose axis and cursor win, and
    // under which number settings are saved.
    graphs_.push_back(&graph);
    graph.editor_ = this;
    // Only the first graph can set the range; later ones are shown in the range that is there.
    if (setsRange && graphs_.size() == 1)
        range = graph.GetDefaultRange();
    if (graph.hasOverlay)
        graph.overlay_ = &Add<OverlayPainter>("", graph);
    graph.PrepareMapping(*this);
    if (IsWindowReady())
        UpdateGeometry();
    Invalidate();
}

void YGraphEditor::RemoveGraph(YGraph& graph)
{
    // Also called from the destructor of YGraph, when the derived part is gone already, so no
    // virtual method of the graph may be called here. Deleting the overlay does nothing if there
    // is none.
    std::erase(graphs_, &graph);
    graph.editor_ = nullptr;
    delete graph.overlay_.Get();
    Invalidate();
}

void YGraphEditor::PrepareGraphs()
{
    for (YGraph* graph : graphs_)
        graph->PrepareMapping(*this);
}

void YGraphEditor::SetZooming(bool x, bool y)
{
    // Rectangle, panning and double click with Alt need both directions; wheel and digits work
    // with one.
    zoomsX_ = x;
    zoomsY_ = y;
    zoomerX_.SetVisible(x);
    zoomerY_.SetVisible(y);
}

// --- Geometry

int YGraphEditor::ScaleX(int value) const
{
    return GetStyle().ScaleX(value);
}

int YGraphEditor::ScaleY(int value) const
{
    return GetStyle().ScaleY(value);
}

YGraphEditor::Margins YGraphEditor::GetMargins() const
{
    // This is the least width for labels. PlaceGraph widens the column when the texts need more.
    const int labels = ScaleY(41); // texts grow with the height
    return {hasLeftLabels ? labels : ScaleX(5), ScaleY(5), hasRightLabels ? labels : ScaleX(5),
            ScaleY(hasBottomLabels ? 17 : 5)};
}

YGraphEditor::Steps YGraphEditor::GetSteps(YGraph::AxisEdge edge, int length) const
{
    const bool isBottom = edge == YGraph::BottomAxis;
    const bool isRight = edge == YGraph::RightAxis;
    const double low = isBottom ? range.minX : isRight ? rightMin : range.minY;
    const double high = isBottom ? range.maxX : isRight ? rightMax : range.maxY;
    const double start = isBottom ? view_.minX : view_.minY;
    const double part = isBottom ? view_.Width() : view_.Height();
    YFont& font = GetStyle().GetFont(YStdFont::Small, this, GetVisualState());
    const int spacing = isBottom ? ScaleX(labelSpacingX) : ScaleY(labelSpacingY);
    // Begins with as many steps as the label spacing allows, but at least one, even for a length
    // of 0 or less. At the bottom, the loop takes one away until the texts fit, measuring again
    // each time, since another step can change the decimals. With a length of 400, a spacing of
    // 50, texts 40 wide and a gap of 10, each step needs 70, so 8 steps shrink to 5. The other
    // edges keep the first count, as texts there stand above each other.
    Steps steps = {low + (high - low) * start, 0, std::max(1, length / spacing), 0};
    for (;; --steps.count) {
        steps.size = (high - low) * part / steps.count;
        steps.textWidth = 0;
        for (int i = 0; i <= 8; ++i) { // some scales have their longest texts in between
            const YString text = GetText(edge, std::lerp(low, high, i / 8.0), steps.size);
            steps.textWidth = std::max(steps.textWidth, MeasureText(font, text).width);
        }
        // The texts at both ends stand inside.
        if (!isBottom || steps.count == 1 || length / steps.count >= steps.textWidth * 3 / 2 + ScaleY(TextGap))
            return steps;
    }
}

int YGraphEditor::GetColumnWidth(YGraph::AxisEdge edge, int height) const
{
    // Room is needed for the widest of both kinds of text: those made from values and the
    // renderer's own labels.
    int width = GetSteps(edge, height).textWidth;
    if (const YAxisRenderer* const renderer = GetAxis(edge).renderer.get()) {
        const std::unique_ptr<YDrawer> drawer = CreateDrawer();
        for (const YAxisLabel& label : renderer->GetLabels())
            width = std::max(width, label.content->Measure(*drawer).width);
    }
    return width + ScaleX(ColumnGap);
}

YRect YGraphEditor::GetFrameRect() const
{
    return {graphRect_.left - 1, graphRect_.top - 1, graphRect_.right + 1, graphRect_.bottom + 1};
}

YRect YGraphEditor::GetOverlayRect() const
{
    const YRect client = GetClientRect();
    // Reaches past the graph up to the client's top and right edges, so that a graph with an
    // overlay can paint into these margins too.
    return {graphRect_.left - 2, client.top, client.right, graphRect_.bottom + 2};
}

YSize YGraphEditor::GetContentSize()
{
    const Margins margins = GetMargins();
    return {ScaleX(labelSpacingX) + margins.left + margins.right, ScaleY(labelSpacingY) + margins.top + margins.bottom};
}

YSize YGraphEditor::GetMinimalContentSize()
{
    const YSize size = GetContentSize();
    return {size.width + ScaleX(96), size.height + ScaleY(96)};
}

void YGraphEditor::UpdateVisibleRect()
{
    YControl::UpdateVisibleRect();
    PlaceGraph();
}

void YGraphEditor::PlaceGraph()
{
    const YRect client = GetClientRect();
    Margins margins = GetMargins();
    // The height is known before the columns: it sets the number of steps, these set the decimals,
    // and the decimals set the column width. Top and bottom margins don't depend on the columns,
    // so one pass is enough.
    const int height = client.Height() - margins.top - margins.bottom;
    if (hasLeftLabels)
        margins.left = std::max(margins.left, GetColumnWidth(YGraph::LeftAxis, height));
    if (hasRightLabels)
        margins.right = std::max(margins.right, GetColumnWidth(YGraph::RightAxis, height));
    graphRect_ = {client.left + margins.left, client.top + margins.top, client.right - margins.right,
                  client.bottom - margins.bottom};
    // Has to follow the new rectangle, from which graphs prepare their mapping.
    PrepareGraphs();
    const YRect area = GetOverlayRect();
    for (YGraph* graph : graphs_) {
        if (!graph->overlay_)
            continue;
        graph->overlay_->SetPosition({area.left, area.top});
        graph->overlay_->SetSize(area.GetSize());
    }
}

void YGraphEditor::Refresh()
{
    PlaceGraph();
    Invalidate();
}

// --- The view

void YGraphEditor::SetView(const YGraphRange& view)
{
    // The vertical bar runs from the top down.
    zoomerX_.SetRange(0, 1, view.minX, view.Width());
    // A view from 0.6 to 0.9 puts the bar at 0.1 with a page of 0.3; TakeViewFromZoomers turns
    // that back.
    zoomerY_.SetRange(0, 1, 1 - view.maxY, view.Height());
    TakeViewFromZoomers();
}

void YGraphEditor::TakeViewFromZoomers()
{
    const double top = 1 - zoomerY_.GetPagePosition();
    const YGraphRange view = {zoomerX_.GetPagePosition(), zoomerX_.GetPagePosition() + zoomerX_.GetPageSize(),
                              top - zoomerY_.GetPageSize(), top};
    // An unchanged view ends here, so this can be called after any move of a zoomer without
    // placing everything again.
    if (view == view_)
        return;
    view_ = view;
    Refresh();
}

YPointF YGraphEditor::GetViewPoint(YPoint point) const
{
    // The empty range stands for the whole as 0 to 1, so the result is a part of the range,
    // whatever the zoom, and is what zoomers and view_ count in.
    return MakeMapping({}).GetValue({double(point.x), double(point.y)});
}

void YGraphEditor::ZoomAt(YPoint point, bool closer)
{
    // Read before zooming, as the same pixel means another place afterwards.
    const YPointF at = GetViewPoint(point);
    if (zoomsX_)
        closer ? zoomerX_.ZoomInAt(at.x) : zoomerX_.ZoomOutAt(at.x);
    if (zoomsY_)
        closer ? zoomerY_.ZoomInAt(1 - at.y) : zoomerY_.ZoomOutAt(1 - at.y);
    TakeViewFromZoomers();
}

// With Alt, what is pressed inside the graph belongs to the view until its release.
bool YGraphEditor::HandleViewGesture(const YSystemEvent& event)
{
    if (event.IsPress() || event.IsDoubleClick())
        return BeginViewDrag(event);
    if (event.IsRelease()) {
        // Only releases of buttons whose press was taken are claimed. Others go on to the graphs,
        // which may be waiting for them.
        if (!(ownButtons_ & event.GetButton()))
            return false;
        ownButtons_ &= ~event.GetButton();
        return event.kind == YSystemEvent::LeftUp ? EndViewDrag() : true;
    }
    // The shown coordinates follow the pointer, but the event isn't used up by that.
    if (showsCoordinates && (event.kind == YSystemEvent::MouseMove || event.kind == YSystemEvent::MouseLeave))
        Invalidate();
    if (event.kind != YSystemEvent::MouseMove)
        return false;
    if (viewDrag_ == ViewDrag::Rectangle) {
        dragEnd_ = GetViewPoint(event.point);
        Invalidate();
    } else if (viewDrag_ == ViewDrag::Panning) {
        const YPointF at = GetViewPoint(event.point);
        // The page moves by what the pointer has left behind: from 0.5 to 0.4, it goes on by 0.1
        // and the grabbed place is under the hand again. Vertically the sign is turned, since the
        // bar runs downwards.
        zoomerX_.SetPagePosition(zoomerX_.GetPagePosition() + dragStart_.x - at.x);
        zoomerY_.SetPagePosition(zoomerY_.GetPagePosition() + at.y - dragStart_.y);
        TakeViewFromZoomers();
        // If a zoomer didn't go the whole way, the pointer is now over another place. Starting
        // from there lets the view follow at once when the hand turns back.
        dragStart_ = GetViewPoint(event.point);
    }
    // While a button belongs to the view, graphs don't hear of moves, even if nothing is dragged.
    return ownButtons_ != 0;
}

bool YGraphEditor::BeginViewDrag(const YSystemEvent& event)
{
    if (!zoomsX_ || !zoomsY_ || !HasRoom() || !event.Has(platform::AltKey) ||
        !graphRect_.Contains(event.point.x, event.point.y))
        return false;
    // Noted for each button, also one that starts nothing, so that its release is kept from the
    // graphs as well.
    ownButtons_ |= event.GetButton();
    if (event.kind == YSystemEvent::LeftDown) {
        viewDrag_ = event.Has(platform::ControlKey) ? ViewDrag::Panning : ViewDrag::Rectangle;
        dragStart_ = dragEnd_ = GetViewPoint(event.point);
        Invalidate();
    } else if (event.kind == YSystemEvent::LeftDoubleClick || event.kind == YSystemEvent::RightDoubleClick) {
        ZoomAt(event.point, event.kind == YSystemEvent::RightDoubleClick);
    }
    return true;
}

bool YGraphEditor::EndViewDrag()
{
    const bool isRectangle = viewDrag_ == ViewDrag::Rectangle;
    viewDrag_ = ViewDrag::None;
    if (!isRectangle)
        return true;
    Invalidate();
    // Only the end can lie outside the view, because the press was inside the graph.
    const YPointF end = {std::clamp(dragEnd_.x, view_.minX, view_.maxX),
                         std::clamp(dragEnd_.y, view_.minY, view_.maxY)};
    const auto [left, right] = std::minmax(dragStart_.x, end.x);
    const auto [bottom, top] = std::minmax(dragStart_.y, end.y);
    const YGraphMapping mapping = MakeMapping({});
    const double width = mapping.GetPixelX(right) - mapping.GetPixelX(left);
    const double height = mapping.GetPixelY(bottom) - mapping.GetPixelY(top);
    // Both sides have to be long enough: 200 by 3 pixels changes nothing. They are measured in
    // pixels, so the limit is the same at any zoom.
    if (std::min(width, height) > SmallestRectangle)
        SetView({left, right, bottom, top});
    return true;
}

bool YGraphEditor::HandleViewKey(const YSystemEvent& event)
{
    if (event.kind == YSystemEvent::Character) {
        if (event.character < '0' || event.character > '9' || (!zoomsX_ && !zoomsY_))
            return false;
        // 1 shows the whole, 2 three quarters, 3 about 0.56, and 0 comes after 9 with about 0.075.
        const double part = std::pow(0.75, event.character == '0' ? 9 : event.character - '1');
        if (zoomsX_)
            zoomerX_.SetZoom(part);
        if (zoomsY_)
            zoomerY_.SetZoom(part);
        TakeViewFromZoomers();
        return true;
    }
    // Relies on the codes of the four arrow keys lying side by side.
    if (event.key < platform::KeyLeft || event.key > platform::KeyDown)
        return false;
    if (event.kind == YSystemEvent::KeyUp)
        return true;
    const bool isHorizontal = event.key == platform::KeyLeft || event.key == platform::KeyRight;
    const int direction = event.key == platform::KeyLeft || event.key == platform::KeyUp ? -1 : 1;
    YZoomer& zoomer = isHorizontal ? zoomerX_ : zoomerY_;
    // The step is a part of the page, so the closer the view, the shorter the way. Up counts as
    // minus because the vertical bar runs downwards.
    zoomer.SetPagePosition(zoomer.GetPagePosition() + direction * zoomer.stepFraction * zoomer.GetPageSize());
    TakeViewFromZoomers();
    return true;
}

// --- Input

bool YGraphEditor::OnEvent(const YSystemEvent& event)
{
    if (event.kind == YSystemEvent::Hiding || event.kind == YSystemEvent::FocusLost) {
        EndDrags();
        return YControl::OnEvent(event);
    }
    // Comes before the graphs, so that a drag with Alt never moves their things.
    if (HandleViewGesture(event))
        return true;
    if (HasRoom() && (event.IsPointer() || event.IsKey())) {
        const YControlWatch self = this;
        // A handler may remove graphs or delete this editor. The copy keeps the loop valid, and
        // its watches skip graphs that died.
        const std::vector<YWatch<YGraph>> graphs(graphs_.begin(), graphs_.end());
        for (const YWatch<YGraph>& graph : graphs) {
            if (graph && graph->isActive && graph->isVisible && graph->OnMouse(*this, event))
                return true;
            // The editor died although the graph didn't claim the event. Returning true leaves
            // without touching a member.
            if (!self)
                return true;
        }
    }
    if (event.kind == YSystemEvent::MouseWheel && HasRoom()) {
        // Only wheel turns that no graph used get here; a step count of 0 zooms in too.
        ZoomAt(event.point, event.GetWheelSteps() >= 0);
        return true;
    }
    return (event.IsKey() && HandleViewKey(event)) || YControl::OnEvent(event);
}

void YGraphEditor::EndDrags()
{
    // The view's own drag is dropped without zooming, before graphs are told and can call back.
    ownButtons_ = 0;
    viewDrag_ = ViewDrag::None;
    const std::vector<YWatch<YGraph>> graphs(graphs_.begin(), graphs_.end());
    for (const YWatch<YGraph>& graph : graphs) {
        if (graph)
            graph->EndDrag();
    }
}

void YGraphEditor::OnCaptureLost()
{
    // Ending a drag can run handlers that delete the editor; the base class is called only if it
    // is still there.
    const YControlWatch self = this;
    EndDrags();
    if (self)
        YControl::OnCaptureLost();
}

YStdCursor YGraphEditor::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    // A running view drag decides first, then the first graph with an opinion, then Alt over the
    // graph. Graphs aren't asked while Alt is held and both directions zoom, as a press then
    // belongs to the view.
    if (viewDrag_ != ViewDrag::None)
        return viewDrag_ == ViewDrag::Panning ? YStdCursor::Move : YStdCursor::Cross;
    const uint8_t keys = GetModifierKeys();
    if (HasRoom() && !(keys & platform::AltKey && zoomsX_ && zoomsY_)) {
        for (YGraph* graph : graphs_) {
            if (!graph->isActive || !graph->isVisible)
                continue;
            if (const std::optional<YStdCursor> cursor = graph->GetCursorType(*this, point))
                return *cursor;
        }
    }
    if (keys & platform::AltKey && zoomsX_ && zoomsY_ && graphRect_.Contains(point.x, point.y))
        return keys & platform::ControlKey ? YStdCursor::Move : YStdCursor::Cross;
    return YControl::GetCursorAt(point, custom);
}

// --- Texts

const YGraphAxis& YGraphEditor::GetAxis(YGraph::AxisEdge edge) const
{
    // The first graph that offers an axis for this edge wins over the editor's own.
    for (const YGraph* graph : graphs_) {
        if (const YGraphAxis* axis = graph->GetAxis(edge))
            return *axis;
    }
    return axes[edge];
}

YString YGraphEditor::GetText(YGraph::AxisEdge edge, double value, double step) const
{
    const YGraphAxis& axis = GetAxis(edge);
    return axis.text ? axis.text(value, step) : FormatAxisPercent(value, step);
}

YString YGraphEditor::GetPointText(YPointF point) const
{
    return pointText ? pointText(point) : GetXText(point.x) + ", " + GetYText(point.y);
}

double YGraphEditor::SnapToGrid(const std::vector<double>& grid, double value)
{
    if (grid.empty())
        return value;
    // With a grid, 0 and 1 count as lines even if they aren't in it, and the grid needn't be
    // sorted. Of two equally near lines the larger one wins: with a line at 0.5, the value 0.25
    // goes to 0.5.
    double nearest = 0;
    const auto look = [&](double line) {
        const double difference = std::abs(line - value) - std::abs(nearest - value);
        if (difference < 0 || (difference == 0 && line > nearest))
            nearest = line;
    };
    look(1);
    std::for_each(grid.begin(), grid.end(), look);
    return nearest;
}

void YGraphEditor::WriteHelpInfo(YXMLItem& record)
{
    YControl::WriteHelpInfo(record);
    WriteControlHelp(record, "Graph editor", "Graph editor will show and edit one or more graphs.");
    if (zoomsX_ || zoomsY_)
        AddControlHelpLine(record,
                           "<control>Zoomers</control> below and on the right control zoom and position of the view.");
    if (zoomsX_ && zoomsY_) {
        AddControlHelpLine(
            record,
            "<control>Mouse wheel</control> zooms in or out. Alternatively you can zoom in using <control>Alt + "
            "right button double click</control> and out using <control>Alt + left button double "
            "click</control>. You can also use keyboard <control>numbers 0 to 9</control> to quickly set zoom "
            "level.");
        AddControlHelpLine(record, "<control>Drag a rectangle using the left mouse button while holding Alt</control> "
                                   "zooms into the selected rectangle if possible.");
        AddControlHelpLine(record, "<control>Drag using the left mouse button while holding Alt and Ctrl</control> to "
                                   "scroll the view. This is not possible when zoomed all the way out.");
    }
    for (const YGraph* graph : graphs_)
        graph->AddMouseHelp(record);
}

// --- State

bool YGraphEditor::SaveState(YXMLItem& element)
{
    bool isStored = YControl::SaveState(element);
    for (size_t i = 0; i < graphs_.size(); ++i) {
        // Items are named by position, so saved settings find their graph again only if graphs are
        // added in the same order.
        YXMLItem& item = element.GetOrCreateSubItem("graph" + YString::FromInteger(static_cast<int>(i)));
        isStored |= graphs_[i]->SaveSettings(item);
    }
    return isStored;
}

void YGraphEditor::LoadState(const YXMLItem& element)
{
    YControl::LoadState(element);
    for (size_t i = 0; i < graphs_.size(); ++i) {
        // A graph without a saved item keeps the settings it has.
        if (const YXMLItem* item = element.FindSubItem("graph" + YString::FromInteger(static_cast<int>(i))))
            graphs_[i]->LoadSettings(*item);
    }
    // view_ is only a copy, so it has to follow if loading has moved the zoomers.
    TakeViewFromZoomers();
}
