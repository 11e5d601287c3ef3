#pragma once

#include "gui/content.h"
#include "gui/control_watch.h"
#include "values/value_ref.h"

#include <memory>
#include <vector>

class YCaptionButton;
class YControl;
class YDrawer;
class YHintSource;
class YStyledButton;
class YTexturedStyle;

// The buttons in the caption of a window or a panel. Their own panel is a child of the control; its rectangle also
// frames the caption's text.
class YCaptionPanel {
public:
    // Runs in each layout pass, for every control: it changes only what differs.
    static void Update(YTexturedStyle& style, YControl& control);
    static void Remove(YControl& control);
    static int MeasureWidth(YTexturedStyle& style, YControl& control);
    static YControl* FindButton(const YControl& control, const YHintSource& item);
    static void PaintText(const YTexturedStyle& style, const YControl& control, YDrawer& drawer);

    explicit YCaptionPanel(YControl& control);
    ~YCaptionPanel();

private:
    // A button of the panel; the item, when there is one, belongs to the control's owner.
    struct Button {
        YControlWatch control;
        YStyledButton* button = nullptr;
        const YCaptionButton* item = nullptr;
        YSharedContentData content;
        YValueRef<bool> isOn;
        bool hasSpaceBefore = false;
        int fromRight = 0; // where it ends
    };
    class Events;

    static YCaptionPanel& Require(YControl& control);
    static YCaptionButton* FindItem(const YControl& control, const YCaptionButton* item);
    void UpdateButtons(YControl& control);
    void Make(Button& button, const YString& name, const YSharedContentData& content,
              const YSharedContentData* switched, const YString& help);
    void UpdateItem(Button& button, YCaptionButton& item, int index);
    int MeasureButtons(int spacing); // answers how wide they are together
    void Place(int spacing);

    YControlWatch panel_;
    std::vector<Button> buttons_; // from the right
    std::unique_ptr<Events> events_;
    int textWidth_ = 0; // what the buttons leave
};
