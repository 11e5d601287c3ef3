/*
 * Gives the graph tests a shown window whose mouse actions are stated in values of the graph. Each
 * action converts its values through the editor's range and current view to window pixels and
 * sends the events there. Graphs added through the window also report their gestures, which are
 * counted so that tests can compare begins with ends. A separate check paints the editor whole and
 * in pieces and compares the pixels.
 */
#pragma once

#include "core/random.h"
#include "graphs/graph_editor.h"
#include "gui/style_drawer.h"
#include "tests/support/styled_window.h"

#include <cmath>

// A shown window with a graph editor, and a person whose hands know values instead of pixels.
class GraphWindow : public PlainWindow {
public:
    GraphWindow() : editor(Add<YGraphEditor>("graph"))
    {
        SetClientControl(&editor);
        SetSize({600, 400});
        ShowModeless(nullptr);
        Turn();
        WaitUntilPressesCount();
    }
    void AddGraph(YGraph& graph)
    {
        editor.AddGraph(graph, true);
        graph.OnGestureBegin.AddHandler(*this, &GraphWindow::HearBegin);
        graph.OnGestureEnd.AddHandler(*this, &GraphWindow::HearEnd);
        Turn();
    }
    YPoint At(YPointF value) const
    {
        // Rounds to the nearest pixel, where a cast would cut 99.6 down to 99.
        const YPointF pixel = editor.MakeMapping(editor.range).GetPixel(value);
        const YPoint position = editor.GetPositionInWindow();
        return {position.x + int(std::lround(pixel.x)), position.y + int(std::lround(pixel.y))};
    }
    void Drag(YPointF from, YPointF to, uint8_t modifiers = 0)
    {
        Press(At(from), modifiers);
        // A single move jumps straight to the target, and the release carries no modifiers.
        Do({.kind = platform::InputEvent::MouseMove, .point = At(to), .modifiers = modifiers});
        Release(At(to));
    }
    void DoubleClick(YPointF at)
    {
        // Sent alone, without the single click that a person makes first.
        Do({.kind = platform::InputEvent::LeftDoubleClick, .point = At(at)});
        Release(At(at));
    }

    // Painted at once and in random parts; the same to the byte.
    void ExpectPartsLikeWhole()
    {
        const YSize size = editor.GetSize();
        const auto paint = [&](YBitmap& picture, const YRect& part) {
            YDrawerUsingStyle drawer(editor, editor.GetStyle(), &picture);
            drawer.SetClipRect(part);
            editor.Paint(drawer);
        };
        YBitmap whole(size.width, size.height);
        whole.Fill(YColor(20, 20, 20));
        // Both pictures start with the same grey, so a pixel that only one of them paints shows up
        // as a difference.
        YBitmap parts = whole;
        paint(whole, whole.GetBounds());
        for (int x = 0; x < size.width;) {
            // The 1 makes sure that the strip has a column even when the random index is 0, so the
            // loop always ends.
            const int next = x + 1 + DrawRandomIndex(60);
            const int split = DrawRandomIndex(size.height);
            // Edges are inclusive: the upper part ends at split, the lower one begins a row
            // further down, and the next strip starts at next.
            paint(parts, {x, 0, next - 1, split});
            paint(parts, {x, split + 1, next - 1, size.height - 1});
            x = next;
        }
        int differences = 0;
        for (int y = 0; y < size.height; ++y)
            for (int x = 0; x < size.width; ++x)
                differences += !(whole.GetRow(y)[x] == parts.GetRow(y)[x]);
        EXPECT_EQ(differences, 0);
    }

    YGraphEditor& editor;
    int begins = 0;
    int ends = 0;

private:
    void HearBegin(const YOnNotifyParams&) { ++begins; }
    void HearEnd(const YOnNotifyParams&) { ++ends; }
};
