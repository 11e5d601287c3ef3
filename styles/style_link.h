#pragma once

class YBaseStyle;
class YControl;
class YStyledButton;

// What styles ask of later folders, which set these functions.
struct YStyleLink {
    // A button for a caption, as a child of its panel. Null until there are buttons: captions then show only their
    // text.
    YStyledButton* (*makeCaptionButton)(YControl& captionPanel, const char* name) = [](YControl&, const char*) {
        return static_cast<YStyledButton*>(nullptr);
    };
    // Lets a person change the style; answers whether anything was changed.
    bool (*editConfiguration)(YBaseStyle& style, YControl* owner) = [](YBaseStyle&, YControl*) { return false; };
};

inline YStyleLink StyleLink;
