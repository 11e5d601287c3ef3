/*
 * Converts colours to and from hue values and hexadecimal text, leaving the hue arithmetic to
 * YChannels.
 */
#include "graphics/color.h"

#include "graphics/channels.h"

YColor::HSV YColor::GetHSV() const
{
    return YChannels(Value()).GetHSV();
}

void YColor::SetHSV(const HSV& hsv)
{
    *this = YColor(YChannels::FromHSV(hsv, alpha).Value());
}

YString YColor::ToHexString() const
{
    // Alpha moves from the highest byte to the lowest: 0xFF102030 is written as 102030FF.
    const uint32_t value = uint32_t{red} << 24 | uint32_t{green} << 16 | uint32_t{blue} << 8 | alpha;
    return YString::FromUnsignedInteger(value, 16, 8, '0');
}

YColor ParseHexColor(const YString& text)
{
    const auto value = static_cast<uint32_t>(text.ToInteger(16));
    // 102030FF is rotated to 0xFF102030; any other length gets full alpha.
    return text.Length() == 8 ? YColor(value >> 8 | value << 24) : YColor(value | 0xFF000000);
}
