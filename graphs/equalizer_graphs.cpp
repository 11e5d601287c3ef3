/*
 * Paints the equalizer's response as a curve, and turns the pointer's place into a frequency to
 * listen to. The curve is computed anew for each pixel column on painting. Listening keeps its
 * state in the equalizer itself: listenToFrequency tells whether a press is under way, and changes
 * to it repaint the graph and post OnChanged.
 */
#include "graphs/equalizer_graphs.h"

#include "graphs/curve_painter.h"
#include "graphs/graph_editor.h"
#include "platform/input.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr double MaximumGain = YEqualizerBase::MaximumGain;
constexpr YGraphRange WholeRange = {YEqualizerBase::LowestX, YEqualizerBase::HighestX, -MaximumGain, MaximumGain};

} // namespace

// --- The response

YGraphRange YEqualizerResponseGraph::GetDefaultRange() const
{
    return WholeRange;
}

void YEqualizerResponseGraph::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    YCurvePainter painter(drawer, editor.GetGraphRect());
    const YGraphMapping mapping = editor.MakeMapping(WholeRange);
    const double highest = equalizer_.GetSampleRate() / 2;
    for (int i = 0; i < painter.GetColumnCount(); ++i) {
        // The horizontal scale holds logarithms to base 10: 3 stands for 1000 Hz.
        const double frequency = std::pow(10, mapping.GetX(painter.GetFirstColumn() + i));
        // Not a number marks columns above half the sample rate, at 48000 Hz those beyond 24000. A
        // rate of 0 sets no such limit.
        painter.rows[static_cast<size_t>(i)] =
            highest > 0 && frequency > highest
                ? std::numeric_limits<double>::quiet_NaN()
                : mapping.GetPixelY(std::clamp(equalizer_.GetResponse(frequency), -MaximumGain, MaximumGain));
    }
    const YColor color = GetColor(drawer);
    const YColor fill = color.Faded(isFilled ? fillOpacity : 0);
    painter.Paint({drawsLine ? color : YColor(), fill, fill, mapping.GetPixelY(baseLevel), isThick});
}

// --- Listening

bool YAutoListenGraph::OnMouse(YGraphEditor& editor, const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
    case YSystemEvent::LeftDoubleClick: {
        const bool isOnGround = equalizer_.autoListen && !bands_.IsOnBand(event.point);
        // Without Shift, just a single press on free ground is taken, and that with autoListen on;
        // others are left to the next graphs.
        if (!event.Has(platform::ShiftKey) && (event.IsDoubleClick() || !isOnGround))
            return false;
        ListenAt(editor, event.point);
        return true;
    }
    case YSystemEvent::MouseMove:
        if (!equalizer_.listenToFrequency)
            return false;
        ListenAt(editor, event.point);
        return true;
    case YSystemEvent::LeftUp: {
        // Read before EndDrag clears it, so that a release is claimed only if listening had begun.
        const bool wasListening = equalizer_.listenToFrequency;
        EndDrag();
        return wasListening;
    }
    default:
        return false;
    }
}

// To the sides it is another frequency, upwards its surroundings grow.
void YAutoListenGraph::ListenAt(const YGraphEditor& editor, YPoint point)
{
    const YPointF place = editor.MakeMapping({}).GetValue({double(point.x), double(point.y)});
    // Place is a part of the whole range, zoom included; 0.5 gives the middle logarithm, not the
    // middle frequency.
    const double x = WholeRange.minX + WholeRange.Width() * std::clamp(place.x, 0.0, 1.0);
    equalizer_.listenToFrequency = true;
    equalizer_.listenedFrequency = std::pow(10, x);
    equalizer_.listenedWidth = std::clamp(place.y, 0.0, 1.0);
    Tell();
}

void YAutoListenGraph::EndDrag()
{
    // A second call changes nothing and tells nothing.
    if (std::exchange(equalizer_.listenToFrequency, false))
        Tell();
}

void YAutoListenGraph::Tell()
{
    Invalidate();
    OnChanged.Post(YEventProcessor::Global(), {this});
}

void YAutoListenGraph::Paint(YGraphEditor& editor, YDrawer& /*drawer*/)
{
    if (equalizer_.listenToFrequency)
        editor.SetHint(FormatFrequency(equalizer_.listenedFrequency) + "\n" +
                       FormatFrequencyAsNote(equalizer_.listenedFrequency));
}
