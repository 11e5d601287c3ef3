/*
 * Lets the mouse edit the bands of an equalizer: a point moves in X and gain, and handles beside
 * it change width and dynamic gain. FindThing decides what a press has caught, drag_ holds it
 * until EndDrag, and ContinueDrag turns moves into new values. Edits pass through Change, which
 * limits them and tells the listeners, either at once or at the end of the drag. A negative
 * drag_.band means that nothing is dragged, and much of the code here depends on that.
 */
#include "graphs/pull_point_graph.h"

#include "dsp/xml_storer.h"
#include "graphs/graph_editor.h"
#include "graphs/graph_hit.h"
#include "platform/input.h"
#include "widgets/control_help.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double FineStep = 5e-4; // of the view or of a handle's range, for each pixel
constexpr double HandleStep = 5e-3;
constexpr double WheelStep = 0.025;
constexpr double MaximumGain = YEqualizerBase::MaximumGain;

} // namespace

// --- Changes

// What changes nothing tells nobody.
template<class ChangeBand>
void YPullPointGraph::Change(int band, const ChangeBand& change)
{
    // The edit is made on a copy, so callers needn't care for limits: a width of 0.99 plus a wheel
    // step of 0.025 ends at 1.
    BandPoint changed = equalizer_.bands[band];
    change(changed);
    changed.x = std::clamp(changed.x, YEqualizerBase::LowestX, YEqualizerBase::HighestX);
    changed.gain = std::clamp(changed.gain, -MaximumGain, MaximumGain);
    changed.width = std::clamp(changed.width, 0.0, 1.0);
    changed.dynamicGain = std::clamp(changed.dynamicGain, -MaximumGain, MaximumGain);
    Invalidate(); // the hint follows the pointer
    // Compared after limiting, so a drag that pushes on against a border sends nothing.
    if (changed == equalizer_.bands[band])
        return;
    equalizer_.bands[band] = changed;
    // Only a drag is a gesture; the wheel and a reset by right click change the band without one.
    if (drag_.band >= 0)
        TellGestureBegin();
    // Outside a drag no release follows that could send the change later, so it has to go out now.
    if (tellsAtOnce || drag_.band < 0)
        Tell(band);
    else
        isChangePending_ = true;
}

void YPullPointGraph::Tell(int band)
{
    // Cleared here, or EndDrag would send the same change again.
    isChangePending_ = false;
    OnValueChanged.Post(YEventProcessor::Global(), {this, band});
}

// --- What lies where

YGraphRange YPullPointGraph::GetDefaultRange() const
{
    return {YEqualizerBase::LowestX, YEqualizerBase::HighestX, -MaximumGain, MaximumGain};
}

void YPullPointGraph::PrepareMapping(const YGraphEditor& editor)
{
    mapping_ = editor.MakeMapping(GetDefaultRange());
}

// Bands that are on come first.
int YPullPointGraph::FindPointAt(YPoint point) const
{
    // With two passes, a band that is on wins even where one that is off lies nearer.
    for (const bool enabled : {true, false}) {
        const int radius = GetEditor()->ScaleY(PointRadius);
        YGraphHit hit(point, radius, radius);
        for (int i = 0; i < YEqualizerBase::BandCount; ++i) {
            if (equalizer_.bands[i].enabled == enabled)
                hit.Offer(i, GetPixel(equalizer_.bands[i]));
        }
        if (hit.GetIndex() >= 0)
            return hit.GetIndex();
    }
    return -1;
}

YPullPointGraph::Hit YPullPointGraph::FindThing(YPoint point) const
{
    // Points go before handles, because the area of a handle is measured from the center of its
    // point and covers it. Otherwise a point with handles could never be caught.
    if (const int band = FindPointAt(point); band >= 0)
        return {Thing::Point, band};
    const int radius = GetEditor()->ScaleY(PointRadius);
    YGraphHit width(point, radius, radius);
    YGraphHit dynamicGain(point, radius, radius);
    for (int i = 0; i < YEqualizerBase::BandCount; ++i) {
        const BandPoint& band = equalizer_.bands[i];
        const YPointF at = GetPixel(band);
        // A length of 0 means no handle. With a radius of 8 and a scaled length of 20 the area
        // reaches 28 pixels from the center along X, but only 8 along Y.
        if (const int length = GetWidthHandle(band))
            width.Offer(i, at, radius + GetEditor()->ScaleX(length), radius);
        // The lengths above and below the point can differ, so the side of the pointer chooses: -1
        // for above or level with it, 1 for below.
        if (const int length = GetDynamicHandle(band, point.y <= at.y ? -1 : 1))
            dynamicGain.Offer(i, at, radius, radius + GetEditor()->ScaleY(length));
    }
    if (width.GetIndex() >= 0)
        return {Thing::Width, width.GetIndex()};
    return dynamicGain.GetIndex() >= 0 ? Hit{Thing::DynamicGain, dynamicGain.GetIndex()} : Hit{};
}

std::optional<YStdCursor> YPullPointGraph::GetCursorType(const YGraphEditor& /*editor*/, YPoint point)
{
    const bool isDragging = drag_.band >= 0;
    // During a drag the held thing counts, whatever the pointer has come to lie on.
    switch (isDragging ? drag_.thing : FindThing(point).thing) {
    case Thing::Point:
        return YStdCursor::Move;
    case Thing::Width:
        return isDragging ? YStdCursor::Hollow : YStdCursor::ArrowLeftRight;
    case Thing::DynamicGain:
        return isDragging ? YStdCursor::Hollow : YStdCursor::ArrowUpDown;
    case Thing::None:
        break;
    }
    return {};
}

// --- Input

bool YPullPointGraph::OnMouse(YGraphEditor& /*editor*/, const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        if (const Hit hit = FindThing(event.point); hit.band >= 0) {
            BeginDrag(hit, event);
            return true;
        }
        return false;
    case YSystemEvent::LeftDoubleClick:
        return DoubleClick(event);
    case YSystemEvent::LeftUp: {
        // Has to be read before EndDrag clears it. A release without a drag is left to others.
        const bool wasDragging = drag_.band >= 0;
        EndDrag();
        return wasDragging;
    }
    case YSystemEvent::RightDown:
    case YSystemEvent::RightDoubleClick:
        // A right press only remembers what it hit. The action waits for the release, and EndDrag
        // drops it, so a left release in between cancels it.
        rightPress_ = FindThing(event.point);
        return rightPress_.band >= 0;
    case YSystemEvent::RightUp: {
        const Hit pressed = std::exchange(rightPress_, {});
        if (pressed.band < 0)
            return false;
        // Released elsewhere, nothing happens, but the event still counts as used since its press
        // was.
        if (pressed != FindThing(event.point))
            return true;
        if (!ResetThing(pressed))
            OnPointRightClick.Post(YEventProcessor::Global(), {this, pressed.band});
        return true;
    }
    case YSystemEvent::MouseMove:
        if (drag_.band < 0)
            return false;
        ContinueDrag(event);
        return true;
    case YSystemEvent::MouseWheel: {
        const int band = FindPointAt(event.point);
        if (band < 0 || !equalizer_.bands[band].HasWidth())
            return false;
        const double step = event.Has(platform::ControlKey) ? FineStep : WheelStep;
        Change(band, [&](BandPoint& changed) { changed.width += event.GetWheelSteps() * step; });
        return true;
    }
    default:
        return false;
    }
}

// Answers whether it was a handle.
bool YPullPointGraph::ResetThing(const Hit& hit)
{
    // The answer lets callers give a point its own action instead: a right click posts an event, a
    // double click turns the band on or off.
    if (hit.thing == Thing::Width)
        Change(hit.band, [](BandPoint& band) { band.width = YEqualizerBase::DefaultWidth; });
    else if (hit.thing == Thing::DynamicGain)
        Change(hit.band, [](BandPoint& band) { band.dynamicGain = 0; });
    else
        return false;
    return true;
}

bool YPullPointGraph::DoubleClick(const YSystemEvent& event)
{
    // With no drag left over, the change below is told at once and not held back for a release.
    EndDrag();
    const Hit hit = FindThing(event.point);
    if (hit.band < 0)
        return AddBandAt(event);
    if (!ResetThing(hit))
        Change(hit.band, [](BandPoint& band) { band.enabled = !band.enabled; });
    return true;
}

// Takes the nearest band that is off. It follows the pointer until the release.
bool YPullPointGraph::AddBandAt(const YSystemEvent& event)
{
    const YPointF place = mapping_.GetValue({double(event.point.x), double(event.point.y)});
    // Measured in units of the axes, not in pixels, so the zoom doesn't affect which band is
    // taken.
    const auto getDistance = [&](const BandPoint& band) { return std::hypot(band.x - place.x, band.gain - place.y); };
    int nearest = -1;
    for (int i = 0; i < YEqualizerBase::BandCount; ++i) {
        const BandPoint& band = equalizer_.bands[i];
        // Of several at the same distance the first one stays, as only a smaller distance replaces
        // it.
        if (!band.enabled && (nearest < 0 || getDistance(band) < getDistance(equalizer_.bands[nearest])))
            nearest = i;
    }
    if (nearest < 0)
        return false;
    // Set before Change, which then reports a gesture. BeginDrag can't do it, because it must come
    // after the change to measure from the band's new place.
    drag_ = {Thing::Point, nearest}; // the change is the first of the drag
    Change(nearest, [&](BandPoint& band) {
        band.Reset();
        band.enabled = true;
        band.x = place.x;
        band.gain = place.y;
    });
    BeginDrag(drag_, event);
    return true;
}

// --- Dragging

void YPullPointGraph::BeginDrag(const Hit& hit, const YSystemEvent& event)
{
    drag_ = hit;
    anchor_ = event.point;
    const BandPoint& band = equalizer_.bands[hit.band];
    // Fixed at the press, so that the meaning of left and right doesn't turn around during the
    // drag.
    isLeftSide_ = event.point.x < GetPixel(band).x;
    way_.Begin(mapping_, event.point, {band.x, band.gain}, event.Has(platform::ControlKey));
    equalizer_.autoListenBand = hit.band;
    // No band value has changed, but listeners have to learn which band is held now.
    if (equalizer_.autoListen)
        Tell(hit.band);
    Invalidate();
}

void YPullPointGraph::EndDrag()
{
    rightPress_ = {};
    if (drag_.band < 0)
        return;
    // Cleared at once, while the index is kept for the last message.
    const int band = std::exchange(drag_, {}).band;
    equalizer_.autoListenBand = -1;
    // Sends what Change held back, or tells that autoListenBand is -1 again. This comes before the
    // end of the gesture, to which the change belongs.
    if (isChangePending_ || equalizer_.autoListen)
        Tell(band);
    TellGestureEnd();
    Invalidate();
}

void YPullPointGraph::ContinueDrag(const YSystemEvent& event)
{
    const bool isFine = event.Has(platform::ControlKey);
    if (drag_.thing == Thing::Point) {
        const BandPoint& held = equalizer_.bands[drag_.band];
        // The target is worked out for both axes even if a key holds one of them; the key only
        // keeps it from being written. With Shift and Alt together the point stays where it is.
        const YPointF target = way_.Move(mapping_, event.point, {held.x, held.gain}, isFine, {FineStep, FineStep});
        Change(drag_.band, [&](BandPoint& band) {
            if (!event.Has(platform::ShiftKey))
                band.x = target.x;
            if (!event.Has(platform::AltKey))
                band.gain = target.y;
        });
        return;
    }
    // Handles work by steps: each move adds the way from the anchor, then the pointer is put back
    // there, so the edge of the screen doesn't end the drag.
    const YPoint way = {event.point.x - anchor_.x, event.point.y - anchor_.y};
    // Putting the pointer back can itself bring a move event, which then has no way to add.
    if (way == YPoint{})
        return;
    const double step = isFine ? FineStep : HandleStep;
    Change(drag_.band, [&](BandPoint& band) {
        // Pulling away from the point widens on both sides. 10 pixels to the right are 10 * 0.005
        // = 0.05 more on the right side and 0.05 less on the left. Dynamic gain runs over 2 *
        // MaximumGain, so 10 pixels up add a tenth of MaximumGain; the minus is there because
        // pixels count downwards.
        if (drag_.thing == Thing::Width)
            band.width += (isLeftSide_ ? -way.x : way.x) * step;
        else
            band.dynamicGain -= way.y * step * 2 * MaximumGain;
    });
    // If the pointer can't be put back, the anchor follows it. Otherwise the next move would add
    // the same way again.
    if (!GetEditor()->MoveMouseTo(anchor_))
        anchor_ = event.point;
}

// --- Help and settings

void YPullPointGraph::AddMouseHelp(YXMLItem& record) const
{
    for (const char* line : {
             "<control>Left mouse button</control> can be used to drag a <i>point</i> or <i>point width</i>. Hold "
             "<control>Ctrl</control> for more accuracy, <control>Shift</control> to keep the X coordinate and "
             "<control>Alt</control> to keep the Y coordinate.",
             "<control>Left mouse button double-click</control> enables or disables the point.",
             "<control>Mouse wheel</control> modifies a <i>point width</i>. Hold <control>Ctrl</control> for more "
             "accuracy.",
             "<control>Right mouse button</control> can be used to change filter type of a band.",
         })
        AddControlHelpLine(record, line);
}

bool YPullPointGraph::SaveSettings(YXMLItem& item) const
{
    // Copied on purpose: Store serves both directions, writing with true and reading with false,
    // and this method is const. Bands are stored without an index, so their order is what
    // identifies them.
    for (BandPoint band : equalizer_.bands)
        band.Store({true, item.AddSubItem("point")});
    return true;
}

void YPullPointGraph::LoadSettings(const YXMLItem& item)
{
    YXMLItem source = item;
    // With fewer points than bands the remaining bands stay as they are; surplus points are
    // ignored.
    for (int i = 0; i < std::min(source.GetSubItemCount(), YEqualizerBase::BandCount); ++i) {
        // Goes through Change, so stored values are brought into range and only bands that really
        // differ are told.
        Change(i, [&](BandPoint& band) { band.Store({false, source.GetSubItem(i)}); });
    }
}
