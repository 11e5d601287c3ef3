#pragma once

#include "gui/content.h"

#include <optional>
#include <vector>

// A mark on an axis: a text, and where it stands between 0 and 1.
struct YAxisLabel {
    YSharedContentData content;
    double value = 0;
    std::vector<double> subTicks; // up to the next label
};

struct YAxisLabelParams {
    int gap = 10; // that separates two labels
    bool hasTicks = true;
    bool isFlipped = false; // ticks at the other edge
    int tickLength = 2;
};

// Where the labels go that have room.
struct YAxisLabelLayout {
    struct Label {
        const YAxisLabel* label;
        double pixel;
        double viewPosition; // 0 to 1 in what is in view
        YRect rect;
    };
    struct Tick {
        double pixel;
        double value;
    };

    std::vector<Label> labels; // ascending
    std::vector<Tick> minorTicks;
    bool hasMinorTicks = false;
};

// The labels of an axis, which places as many of them as fit.
class YAxisRenderer {
public:
    enum Orientation { Horizontal = 1, Vertical = 2 };

    YAxisRenderer() = default;

    void AddLabel(double value, const YString& text);
    const std::vector<YAxisLabel>& GetLabels() const { return labels_; }

    // The view is the part of the axis that the rectangle shows. A vertical one grows upwards.
    YAxisLabelLayout Render(YDrawer& drawer, const YRect& rect, Orientation orientation, const YAxisLabelParams& params,
                            double viewMinimum = 0, double viewMaximum = 1) const;
    void Draw(YDrawer& drawer, const YRect& rect, Orientation orientation, const YAxisLabelParams& params) const;

protected:
    // On an axis from the lowest to the highest value.
    void AddNumbers(int first, int last, int step, double lowest, double highest, const char* unit);

    std::vector<YAxisLabel> labels_;
    // The label from which even steps are counted: 0 or the first one. On uneven scales, which have none, labels
    // without room become ticks.
    std::optional<size_t> origin_;
};

struct YAxisRendererIntegers final : YAxisRenderer {
    YAxisRendererIntegers(int first, int last, int step) { AddNumbers(first, last, step, first, last, ""); }
    void Set(int first, int last, int step);
};
struct YAxisRendererPercents final : YAxisRenderer {
    YAxisRendererPercents(int first, int last, int step) { AddNumbers(first, last, step, first, last, "%"); }
    void Set(int first, int last, int step);
};
// Between the logarithms (base 10) of two frequencies.
struct YAxisRendererFrequencyLog final : YAxisRenderer {
    YAxisRendererFrequencyLog(double lowest, double highest);
};
// By the square root of the amplitude, as meters show it.
struct YAxisRendererVolumedB final : YAxisRenderer {
    explicit YAxisRendererVolumedB(int topLevel);
};
struct YAxisRendererVolumedBValues final : YAxisRenderer {
    YAxisRendererVolumedBValues(double lowest, double highest, int step, bool withUnit);
};
