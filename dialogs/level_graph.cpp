/*
 * Draws, column by column, the output that the gain curve makes of each input level, and marks
 * each channel's present level with a vertical line. Both map through the editor's range, so a
 * line meets the curve at the output for its level.
 */
#include "dialogs/level_graph.h"

#include "graphs/curve_painter.h"
#include "graphs/graph_editor.h"
#include "gui/style_drawer.h"
#include "values/rounding.h"

#include <cmath>

void YTransferGraph::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    YCurvePainter painter(drawer, editor.GetGraphRect());
    if (painter.IsEmpty())
        return;
    // Keeps the logarithm finite at level 0.
    constexpr double Silence = 1e-15;
    const YGainCurve curve = module_.GetCurve();
    const YGraphMapping mapping = editor.MakeMapping(editor.range);
    for (int i = 0; i < painter.GetColumnCount(); ++i) {
        // Columns left of zero count as zero, since squaring would mirror them into positive
        // levels.
        const double root = std::max(0.0, mapping.GetX(painter.GetFirstColumn() + i));
        const double level = root * root + Silence;
        // GetGain takes the natural logarithm of the level. With both gains 1, root 0.5 gives
        // level 0.25 and is drawn at height 0.5 again: a diagonal.
        const double output = level * curve.GetGain(std::log(level)) * curve.GetOutputGain();
        painter.rows[static_cast<size_t>(i)] = mapping.GetPixelY(std::sqrt(output));
    }
    const YColor color = GetColor(drawer);
    painter.Paint({color, color.WithAlpha(80), color.WithAlpha(20), mapping.GetPixelY(0)});
}

void YLevelGraph::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    const YGraphMapping mapping = editor.MakeMapping(editor.range);
    const YRect& rect = editor.GetGraphRect();
    const YColor color = GetColor(drawer).Faded(100);
    for (int channel = 0; channel < channelCount_; ++channel) {
        const int x = ToInteger<int>(RoundHalfUp(mapping.GetPixelX(std::sqrt(module_.GetLevel(channel)))));
        if (x >= rect.left && x <= rect.right)
            drawer.FillRectangle({x, rect.top, x, rect.bottom}, color, YColorOp::Alphablend);
    }
}
