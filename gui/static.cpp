/*
 * Sets up labels, which are passive and no tab stops.
 */
#include "gui/static.h"

YStatic::YStatic(YControl* parent, const YString& name, const YSharedContentData& content, bool stretches)
    : YControlContent(parent, name, content)
{
    isTabStop = false;
    isPassive = true;
    SetControlType(YControlType::Static);
    ApplyDefaultSize();
    if (!stretches)
        layoutRatio.x = 0;
}

YStaticMultiLine::YStaticMultiLine(YControl* parent, const YString& name, const YString& text, int textFlags)
    : YStatic(parent, name, {text, textFlags & ~YTextLayout::SingleLine}, true)
{
}
