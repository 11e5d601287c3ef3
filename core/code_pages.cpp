#include "core/code_pages.h"

#include <algorithm>

namespace {

constexpr char16_t UpperHalves[CodePageCount][128] = {
#include "core/code_pages.inc"
};

constexpr YCodePage Pages[CodePageCount] = {
    {{"KOI8-R"}, UpperHalves[0]},
    {{"KOI8-U", "KOI8-RU"}, UpperHalves[1]},
    {{"ISO-8859-2", "latin2", "iso-ir-101"}, UpperHalves[2]},
    {{"ISO-8859-3", "latin3", "iso-ir-109"}, UpperHalves[3]},
    {{"ISO-8859-4", "latin4", "iso-ir-110"}, UpperHalves[4]},
    {{"ISO-8859-5", "cyrillic", "iso-ir-144"}, UpperHalves[5]},
    {{"ISO-8859-6", "ISO-8859-6-I", "ECMA-114", "ASMO-708", "arabic", "iso-ir-127"}, UpperHalves[6]},
    {{"ISO-8859-7", "ECMA-118", "greek", "iso-ir-126"}, UpperHalves[7]},
    {{"ISO-8859-8", "ISO 8859-8-I", "iso-ir-138", "hebrew"}, UpperHalves[8]},
    {{"ISO-8859-9", "iso-ir-148", "latin5"}, UpperHalves[9]},
    {{"ISO-8859-10", "iso-ir-157", "latin6", "ISO-8859-10:1992"}, UpperHalves[10]},
    {{"ISO-8859-13"}, UpperHalves[11]},
    {{"ISO-8859-14", "iso-ir-199", "latin8", "iso-celtic"}, UpperHalves[12]},
    {{"ISO-8859-16", "iso-ir-226", "latin10"}, UpperHalves[13]},
    {{"IBM850", "CP850"}, UpperHalves[14]},
    {{"IBM874", "CP874"}, UpperHalves[15]},
    {{"IBM866", "CP866"}, UpperHalves[16]},
    {{"windows-1250", "CP1250"}, UpperHalves[17]},
    {{"windows-1251", "CP1251"}, UpperHalves[18]},
    {{"windows-1252", "CP1252", "ISO-8859-1"}, UpperHalves[19]},
    {{"windows-1253", "CP1253"}, UpperHalves[20]},
    {{"windows-1254", "CP1254"}, UpperHalves[21]},
    {{"windows-1255", "CP1255"}, UpperHalves[22]},
    {{"windows-1256", "CP1256"}, UpperHalves[23]},
    {{"windows-1257", "CP1257"}, UpperHalves[24]},
    {{"windows-1258", "CP1258"}, UpperHalves[25]},
    {{"Apple Roman"}, UpperHalves[26]},
    {{"roman8", "hp-roman8"}, UpperHalves[27]},
};

} // namespace

bool YCodePage::HasName(const YString& name) const
{
    for (const char* const* candidate = names; *candidate; ++candidate) {
        if (YString::CompareNoCase(*candidate, name) == 0)
            return true;
    }
    return false;
}

int YCodePage::FindByte(char16_t ch) const
{
    if (ch < 0x80)
        return ch;
    const char16_t* const found = std::find(upperHalf, upperHalf + 128, ch);
    return found == upperHalf + 128 ? -1 : 0x80 + static_cast<int>(found - upperHalf);
}

const YCodePage& GetCodePage(int index)
{
    return Pages[index];
}
