#pragma once

#include "gui/panel.h"

// A window in which people draw a part of the sound. Each change counts at once: "Cancel" and Escape take all of them
// back, closing the window in another way leaves them.
class YDrawingWindow : public YWindow {
public:
    YDrawingWindow(YControl* owner, const YString& name, const YString& caption);

    bool PreviewEvent(YControl* addressee, const YSystemEvent& event) override;
    bool CanClose() override;
    bool HasCustomHelp() const override { return true; } // that of its graph

protected:
    // Behind the other layouts.
    void AddButtons();
    // Brings back what was there when the window was made, and tells it.
    virtual void Restore() = 0;

private:
    void HearCancel(const YOnClickParams&) { Restore(); }

    bool isEscaping_ = false;
};
