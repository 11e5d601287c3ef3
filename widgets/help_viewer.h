#pragma once

#include "gui/panel.h"
#include "widgets/dialog_buttons.h"

class YViewer;

// Shows a text that may be long, with a button to close it.
class YViewerWindow final : public YWindow {
public:
    // An empty title becomes "Information".
    YViewerWindow(YControl* owner, const YString& name, const YSharedContentData& content, const YString& title);

    int GetResizableAxes() const override { return BothAxes; }
    bool PreviewEvent(YControl* addressee, const YSystemEvent& event) override;

    const YDialogButtons buttons;

private:
    YViewer& viewer_;
};

// Lets F1 and the help buttons of captions show the help of controls.
void AddHelpViewer();
