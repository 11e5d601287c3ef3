/*
 * Puts a graph editor into a window whose size grows with the scale, and lets a tool work the
 * graph with a simulated mouse. Places are given in the graph's own coordinates and become pixels
 * of the window just before the event is sent. A drag is a row of such events, from pressing to
 * releasing, and pictures may be taken between them.
 */
#pragma once

#include "graphs/graph_editor.h"
#include "platform/simulated_input.h"
#include "tools/sheet.h"

#include <chrono>
#include <thread>

// A window with a graph editor in it.
struct Stage {
    Stage(double scale, int width, int height)
        : window(nullptr, "sheet", "Graph"), editor(window.Add<YGraphEditor>("graph"))
    {
        window.SetClientControl(&editor);
        window.GetDescriptor()->savesState = false;
        window.SetSize({int(width * scale), int(height * scale)});
    }
    void Do(platform::InputEvent::Kind kind, YPointF place, uint8_t modifiers = 0)
    {
        while (!YWindows::Require().windowSystem.IsMouseInputAllowed()) // right after the last window has closed
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        // The mapping is made anew from the current range, so places stay right after the view has
        // changed. Its pixels count from the editor's corner, hence the editor's position is added
        // below.
        const YPointF pixel = editor.MakeMapping(editor.range).GetPixel(place);
        const YPoint position = editor.GetPositionInWindow();
        platform::EventLoop::Get().Serve([&] {
            platform::SimulateInput(window.GetDescriptor()->GetNativeWindow(),
                                    {.kind = kind,
                                     .point = {position.x + int(pixel.x), position.y + int(pixel.y)},
                                     .modifiers = modifiers});
        });
    }

    // Must be declared before editor, which is initialised from it.
    YWindow window;
    YGraphEditor& editor;
};
