#pragma once

// What the folders before the editor ask of it. Without an editor the answers are empty.
struct YEditorLink {
    // The process-wide window system; null while there is none.
    void* (*windowSystem)() = [] { return static_cast<void*>(nullptr); };
    // Uses the window system of another module in this process.
    void (*adoptWindowSystem)(void* windowSystem) = [](void*) {};
    // Whether somebody drains the global event processor. Ask before posting from another thread: without an editor
    // nothing may pile up.
    bool (*isLoopServed)() = [] { return false; };

    // Settings of the window system that are known before it exists.
    int tabletMode = 0;                   // better for fingers than for the mouse
    bool windowsCloseOnFocusLoss = false; // new ones, unless they say otherwise
};

// Set once, while the library is loaded.
extern YEditorLink EditorLink;
