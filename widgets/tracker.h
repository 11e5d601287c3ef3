#pragma once

#include "styles/styled_widget.h"
#include "widgets/value_control.h"

// A slider. With a second value it sets a range: the left button moves the lower end, the right one the upper.
class YTracker final : public YControlValue, public YStyledSlider {
public:
    explicit YTracker(YControl* parent, const YString& name = {}, YValue* value = nullptr, YValue* maxValue = nullptr);

    bool showsValueBox = true;

    Range GetShownRange() const override;
    bool HasValueBox() const override { return showsValueBox; }
    bool ShowsTwoValues() const override { return GetMaxValue() != nullptr; }
    int GetResizableAxes() const override { return AxisX; }
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

protected:
    void EndDrag() override;

private:
    bool IsInValueBox(YPoint point) const;
    bool AsksForText(const YSystemEvent& event) const;
    bool Press(const YSystemEvent& event);
    bool Release(const YSystemEvent& event);
    void Follow(bool onMax, int x);

    bool isFollowing_ = false; // the value is where the pointer is
};
