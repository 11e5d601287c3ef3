#pragma once

#include "styles/styled_widget.h"
#include "widgets/value_control.h"

// Turned by dragging up and down, wherever the pointer is.
class YRotator : public YControlValue, public YStyledSlider {
public:
    explicit YRotator(YControl* parent, const YString& name = {}, YValue* value = nullptr);

    Range GetShownRange() const override;
    bool HasValueBox() const override { return false; }
    // The dial alone shows the value.
    YSize GetContentSize() override { return {}; }
    void Paint(YDrawer& /*drawer*/) override {}
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

protected:
    // A click there enters the value as text.
    virtual bool IsInValueArea(YPoint /*point*/) const { return false; }

private:
    bool AsksForText(const YSystemEvent& event) const;
};

// A dial with a title and the value's text beside it.
class YKnob final : public YRotator {
public:
    explicit YKnob(YControl* parent, const YString& name = {}, YValue* value = nullptr);

    void SetKnobContent(const YSharedContentData& content);

    YSize GetContentSize() override;
    int GetResizableAxes() const override { return AxisX; }
    void Paint(YDrawer& drawer) override;

protected:
    bool IsInValueArea(YPoint point) const override;

private:
    YSharedContentData GetTitle() const;

    YSharedContentData knobContent_;
};
