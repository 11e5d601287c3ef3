#pragma once

#include "widgets/button.h"

// A button that shows a colour.
class YColorButton : public YButton {
public:
    explicit YColorButton(YControl* parent, const YString& name = {}, const YValueRef<YColor>& color = {});

    YColor GetShownColor() const { return color_.Get(); }
    // Into the variable that it is bound to, when there is one.
    void SetColor(YColor color);
    void BindColor(const YValueRef<YColor>& color);

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;
    YSize GetContentSize() override;
    void Paint(YDrawer& drawer) override;

private:
    YValueRef<YColor> color_;
};

// It opens a window in which the colour is chosen. What is changed there shows at once.
class YColorSelectButton final : public YColorButton {
public:
    using YColorButton::YColorButton;

    void Click(YPoint point) override;

private:
    void HearEditor(const YOnNotifyParams& params);
};
