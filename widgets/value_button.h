#pragma once

#include "widgets/value_control.h"

// A value as a text in a field: its few steps open in a menu, everything else is dragged up and down.
class YValueButton : public YControlValue {
public:
    explicit YValueButton(YControl* parent, const YString& name = {}, YValue* value = nullptr);

    int GetResizableAxes() const override { return AxisX; }
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

private:
    bool OpensMenu() const;
};
