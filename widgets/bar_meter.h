#pragma once

#include "gui/control.h"

#include <optional>
#include <vector>

class YButton;

// Levels as a row of lamps. It lights up along the longer side.
class YBarMeter final : public YControl {
public:
    struct Color {
        Color(YStdColor color = YStdColor::Shape) : color(color) {}
        Color(YColor own) : own(own) {}

        YStdColor color = YStdColor::Shape;
        std::optional<YColor> own; // in its place
    };
    // Lamps that are lit, in another colour from each limit on.
    struct Range {
        struct Part {
            double limit; // where it ends
            Color color;
        };
        static Range WithColor(const Color& color = {});
        static Range With2Colors(double split = 0.5, const Color& lower = {}, const Color& upper = YStdColor::Red);
        static Range With3Colors(double split1 = 1.0 / 3, double split2 = 2.0 / 3, const Color& low = {},
                                 const Color& middle = {}, const Color& high = YStdColor::Red);

        double from = 0;
        double to = 0;
        bool isEnabled = true;
        std::vector<Part> parts;
    };

    explicit YBarMeter(YControl* parent, const YString& name = {}, double minimum = 0, double maximum = 1);

    // Later ranges lie over earlier ones.
    void AddRange(const Range& range);
    // Repaints only lamps that change.
    void SetRange(size_t index, double from, double to);
    const Range& GetRange(size_t index) const { return ranges_[index]; }
    // A button at the end, for a text.
    YButton& AddTextButton(YStdFont font, bool isHorizontal, YSize size);

    int segmentPitch = 2; // with the gap of one pixel

    void Paint(YDrawer& drawer) override;

private:
    // The first and the last lamp; nothing when first is larger.
    struct Lamps {
        int first = 0;
        int last = -1;
        bool IsEmpty() const { return last < first; }
        friend bool operator==(const Lamps&, const Lamps&) = default;
    };
    bool IsHorizontal() const;
    Lamps GetLamps(double from, double to) const;
    YRect GetLampRect(int lamp) const;
    void PaintLamps(YDrawer& drawer, double from, double to, const Color& color, int opacity = 255) const;

    double minimum_;
    double maximum_;
    std::vector<Range> ranges_;
};
