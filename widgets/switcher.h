#pragma once

#include "widgets/value_control.h"

class YRepeaterButton;

// Steps through the entries of a value, with two buttons, or shows them all in a menu.
class YSwitcher : public YControlValue {
public:
    explicit YSwitcher(YControl* parent, const YString& name = {}, YValue* value = nullptr);

    int GetResizableAxes() const override { return AxisX; }
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

private:
    void AddStepButton(const char* name, YStdIcon icon, void (YSwitcher::*handler)(const YOnClickParams&));
    void StepUp(const YOnClickParams&) { StepOnce(1); }
    void StepDown(const YOnClickParams&) { StepOnce(-1); }
    void StepOnce(int direction);
};
