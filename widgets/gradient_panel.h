#pragma once

#include "gui/static.h"

#include <optional>

// A label on a gradient from top to bottom: titles and headers of sections. A press on it counts as a change.
class YPanelGradient : public YStatic {
public:
    // A colour of the style, lighter or darker.
    struct Shade {
        YStdColor color;
        float brightness = 1;
    };

    YPanelGradient(YControl* parent, const YString& name, const YSharedContentData& content);

    Shade top = {YStdColor::Light};
    Shade bottom = {YStdColor::Dark};
    // In place of the shades.
    std::optional<YColor> topColor;
    std::optional<YColor> bottomColor;
    // Lines of one pixel.
    std::optional<Shade> leftEdge;
    std::optional<Shade> topEdge;
    std::optional<Shade> rightEdge;
    std::optional<Shade> bottomEdge;

    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
};

class YPanelGradientRed final : public YPanelGradient {
public:
    YPanelGradientRed(YControl* parent, const YString& name, const YSharedContentData& content);
};

class YPanelGradientBlack final : public YPanelGradient {
public:
    YPanelGradientBlack(YControl* parent, const YString& name, const YSharedContentData& content, bool isBordered);
};
