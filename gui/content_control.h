#pragma once

#include "gui/control.h"

// A control whose appearance is a content: statics, buttons, check boxes and the controls of values derive from it.
class YControlContent : public YControl {
public:
    YControlContent(YControl* parent, const YString& name, const YSharedContentData& content);

    void LoadFromXml(const YXMLItem& element) override;

    void SetContent(const YSharedContentData& content);
    // What is shown now: a switched button answers another one.
    virtual const YSharedContentData& GetContent() const { return content_; }
    // For a change in place; Invalidate or Relayout afterwards.
    YContentData& ChangeContent() { return content_.MakeUnique(); }
    // The content was replaced.
    virtual void OnContentChanged() {}

    YSize GetContentSize() override;
    int ComputePlasticSize(Axis given, int extent) override;
    void PaintBackground(YDrawer& drawer) override;
    void Paint(YDrawer& drawer) override;

private:
    YSharedContentData content_;
};
