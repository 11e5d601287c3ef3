/*
 * Holds an envelope together with a computer built from it, and handles its edits, settings and
 * presets. TakeEnvelope replaces both at once, so that values read from the computer fit the
 * points. Show takes an envelope from outside without notifying, while Change applies an edit to a
 * copy, validates it and then tells at once or marks the change as pending. Loading a preset goes
 * through Show and tells afterwards.
 */
#include "graphs/envelope_graph.h"

#include "dsp/xml_storer.h"
#include "graphs/envelope_graph_menu.h"
#include "graphs/graph_axes.h"
#include "graphs/graph_editor.h"
#include "widgets/axis_renderer.h"
#include "widgets/control_help.h"

#include <algorithm>

namespace {

bool IsSame(const YEnvelope& a, const YEnvelope& b)
{
    // Passing both ends of each range makes a different number of points count as a difference
    // too.
    return std::equal(a.points.begin(), a.points.end(), b.points.begin(), b.points.end()) && a.minX == b.minX &&
           a.maxX == b.maxX && a.minY == b.minY && a.maxY == b.maxY && a.drawingMode == b.drawingMode &&
           a.snapToGridX == b.snapToGridX && a.snapToGridY == b.snapToGridY && a.overrideUnitsX == b.overrideUnitsX &&
           a.overrideUnitsY == b.overrideUnitsY;
}

// So many whole numbers from one edge to the other.
YGraphAxis MakeUnits(int count, double first, double last)
{
    // Outside 3 to 100 the axis stays without a renderer, and GetAxis then returns null for it.
    if (count < 3 || count > 100)
        return {};
    return {std::make_shared<YAxisRendererIntegers>(1, count, 1),
            [=, units = (count - 1) / (last - first)](double value, double step) {
                // With a count of 5 from 0 to 1 there are 4 units, so value 0.5 is shown as 3 and
                // value 1 as 5.
                return FormatAxisNumber(1 + (value - first) * units, step * units, 2);
            }};
}

} // namespace

YEnvelopeGraph::YEnvelopeGraph()
{
    TakeEnvelope({});
}

YEnvelopeGraph::~YEnvelopeGraph() = default;

void YEnvelopeGraph::TakeEnvelope(YEnvelope envelope)
{
    // Has to come before the move, which may leave the envelope without its points.
    computer_.Build(envelope);
    envelope_ = std::move(envelope);
    Invalidate();
}

void YEnvelopeGraph::Show(const YEnvelope& envelope)
{
    if (menu_)
        menu_->Close();
    // A drag survives only if the number of points is the same, as otherwise what it holds may no
    // longer exist.
    if (drag_ != Drag::None && envelope.points.Count() != envelope_.points.Count())
        EndDrag();
    // Compared before TakeEnvelope overwrites the old range.
    const bool hasOtherRange = envelope.minX != envelope_.minX || envelope.maxX != envelope_.maxX ||
                               envelope.minY != envelope_.minY || envelope.maxY != envelope_.maxY;
    TakeEnvelope(envelope);
    if (drag_ != Drag::None) {
        // The drag goes on from the new points: its starting state and grabbed place are taken
        // afresh and the distance moved returns to zero, so the old points do not come back with
        // the next movement.
        pointsAtStart_ = envelope_.points;
        grabbed_ = GetGrabbedPlace();
        moved_ = {};
    }
    if (YGraphEditor* const editor = GetEditor()) {
        // The visible range is reset only when the envelope's own range differs; otherwise the
        // person's zoom remains.
        if (hasOtherRange)
            editor->range = GetDefaultRange();
        editor->UpdateGraph(*this);
    }
}

void YEnvelopeGraph::Tell()
{
    isChangePending_ = false;
    OnChanged.Post(YEventProcessor::Global(), {this});
}

// Returns false, and tells nobody, if the edit and the validation together leave the envelope as
// it was.
bool YEnvelopeGraph::Change(const std::function<void(YEnvelope&)>& change)
{
    YEnvelope changed = envelope_;
    change(changed);
    changed.ValidatePoints();
    if (IsSame(changed, envelope_))
        return false;
    // The gesture is announced before the envelope changes, and only once a drag has really
    // altered something.
    if (drag_ != Drag::None)
        TellGestureBegin();
    TakeEnvelope(std::move(changed));
    // During a drag the notice is held back unless tellsAtOnce is set; Tell clears the pending
    // mark.
    if (tellsAtOnce || drag_ == Drag::None)
        Tell();
    else
        isChangePending_ = true;
    return true;
}

// The selected points, or all of them if none is selected. The indices ascend, as RemovePoints
// needs them.
std::vector<int> YEnvelopeGraph::GetTargets() const
{
    const bool hasSelection = envelope_.CountSelected() > 0;
    std::vector<int> targets;
    for (int i = 0; i < envelope_.points.Count(); ++i) {
        if (!hasSelection || envelope_.points[i].Has(YEnvelopePoint::Selected))
            targets.push_back(i);
    }
    return targets;
}

void YEnvelopeGraph::RemovePoints(YEnvelope& envelope, const std::vector<int>& indices, bool alsoLocked) const
{
    const int fixed = YEnvelopePoint::FixedX | YEnvelopePoint::FixedY | (alsoLocked ? 0 : YEnvelopePoint::Locked);
    // Goes from the back, so that a removal does not shift the indices still to come: of 1 and 3,
    // point 3 goes first. The minimum is checked before each removal, so with five points and a
    // minimum of four only one of them goes.
    for (size_t i = indices.size(); i-- > 0 && envelope.points.Count() > minPointCount;) {
        if (!envelope.points[indices[i]].Has(fixed))
            envelope.points.RemoveAt(indices[i]);
    }
}

double YEnvelopeGraph::GetValueAt(double x) const
{
    // Seeks at each call, so callers may ask for places in any order.
    computer_.Seek(x);
    return computer_.GetValue(x);
}

// --- In the editor

YGraphRange YEnvelopeGraph::GetDefaultRange() const
{
    return {envelope_.minX, envelope_.maxX, envelope_.minY, envelope_.maxY};
}

void YEnvelopeGraph::PrepareMapping(const YGraphEditor& editor)
{
    mapping_ = editor.MakeMapping(GetDefaultRange());
    unitsX_ = MakeUnits(envelope_.overrideUnitsX, envelope_.minX, envelope_.maxX);
    unitsY_ = MakeUnits(envelope_.overrideUnitsY, envelope_.minY, envelope_.maxY);
}

const YGraphAxis* YEnvelopeGraph::GetAxis(AxisEdge edge) const
{
    const YGraphAxis& axis = edge == BottomAxis ? unitsX_ : unitsY_;
    // The unit axes serve the bottom and the left; the right edge gets none, although the choice
    // above falls to unitsY_ for it.
    return edge != RightAxis && axis.renderer ? &axis : nullptr;
}

void YEnvelopeGraph::AddMouseHelp(YXMLItem& record) const
{
    for (const char* line : {
             "<control>Left mouse button</control> can be used to select points. If there is a <i>point</i>, you can "
             "move it (or the entire selection) by dragging it. If there is a <i>curvature circle</i>, you can set up "
             "its "
             "tension by dragging it. If there is a <i>line</i>, you can drag both edge points of it. If there is a "
             "<i>smoothing controller</i>, you can drag its size. Hold <control>Shift</control> to drag more "
             "accurately. "
             "Hold <control>Ctrl</control> to create a new point and to remove any points above or below.",
             "<control>Left mouse button double click</control> can be used to create a new point. If there is a "
             "<i>point</i>, it will be removed instead. If there is a <i>curvature circle</i>, zero tension will be "
             "set. "
             "If there is a <i>smoothing controller</i>, zero size will be set.",
             "<control>Right mouse button</control> shows a context menu relevant to object under the cursor or the "
             "entire selection. Hold <control>Ctrl</control> to create or remove any points above or below.",
             "<control>Middle mouse button</control> drag creates a new point and removes any points above or below. "
             "It "
             "is the same as holding Ctrl and dragging using left mouse button.",
             "<control>Mouse wheel</control> over a point modifies its smoothing controller. If the point is selected, "
             "it changes the whole selection.",
             "<control>Ctrl+A</control> selects all points. <control>Delete</control> deletes all selected points.",
         })
        AddControlHelpLine(record, line);
}

// --- Settings and presets

bool YEnvelopeGraph::SaveSettings(YXMLItem& item) const
{
    // Store serves both saving and loading, as its first argument tells, so this const method
    // hands it a copy.
    YEnvelope stored = envelope_;
    stored.Store({true, item});
    return true;
}

void YEnvelopeGraph::LoadSettings(const YXMLItem& item)
{
    YXMLItem source = item;
    // Loading starts from the current envelope rather than from an empty one. Show then takes the
    // result over without notifying; LoadPresetData does that itself.
    YEnvelope loaded = envelope_;
    loaded.Store({false, source});
    Show(loaded);
}

bool YEnvelopeGraph::StorePresetData(YXMLItem& item)
{
    // IsOwnPreset recognises a preset by this attribute, so the name has to stay the same in both
    // places.
    item.SetAttributeDouble("minx", envelope_.minX);
    item.SetAttributeDouble("maxx", envelope_.maxX);
    item.SetAttributeDouble("miny", envelope_.minY);
    item.SetAttributeDouble("maxy", envelope_.maxY);
    return SaveSettings(item);
}

bool YEnvelopeGraph::LoadPresetData(const YXMLItem& item)
{
    LoadSettings(item);
    Tell();
    return true;
}

bool YEnvelopeGraph::IsOwnPreset(const YXMLItem& settings) const
{
    return settings.HasAttribute("minx");
}
