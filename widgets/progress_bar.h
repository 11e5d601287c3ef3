/*
 * A bar for the progress of long work: the owner sets a value, the style asks for the filled part
 * through GetShownRange, and Paint adds the percentage.
 */
#pragma once

#include "gui/control.h"
#include "styles/styled_widget.h"

class YProgressBar final : public YControl, public YStyledSlider {
public:
    explicit YProgressBar(YControl* parent, const YString& name = {}, double minimum = 0, double maximum = 100);

    void LoadFromXml(const YXMLItem& element) override;

    void SetValue(double value);
    // 0 to 1 inside the range.
    double GetFraction() const { return Normalize(value_); }

    Range GetShownRange() const override;
    bool HasValueBox() const override { return false; }
    int GetResizableAxes() const override { return AxisX; }
    void Paint(YDrawer& drawer) override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

private:
    double Normalize(double value) const;

    double minimum_;
    double maximum_;
    // Kept as it was set, even outside the two ends; GetShownRange limits just the bar.
    double value_;
};
