#pragma once

#include "gui/content_control.h"

// A label: a text, a document or a picture that nobody touches.
class YStatic : public YControlContent {
public:
    // It keeps its width unless it may stretch.
    YStatic(YControl* parent, const YString& name, const YSharedContentData& content, bool stretches = false);
};

// A text that takes as many lines as it needs.
class YStaticMultiLine : public YStatic {
public:
    YStaticMultiLine(YControl* parent, const YString& name, const YString& text, int textFlags = YTextLayout::Middle);
};
