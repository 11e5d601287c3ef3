#include "platform/fonts.h"

#include "platform/files.h"

#include <fontconfig/fontconfig.h>
#include <span>

namespace {

// All fonts, from the one that the desktop likes best. Hosts use fontconfig, too, and may change or close its common
// configuration: this one is ours, and stays.
FcFontSet* SortFonts(bool bold)
{
    static FcConfig* const config = FcInitLoadConfigAndFonts();
    FcPattern* const wanted = FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, "sans-serif", FC_WEIGHT, FcTypeInteger,
                                             bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR, nullptr);
    FcFontSet* fonts = nullptr;
    if (config && wanted) {
        FcConfigSubstitute(config, wanted, FcMatchPattern);
        FcDefaultSubstitute(wanted);
        FcResult result = FcResultMatch;
        fonts = FcFontSort(config, wanted, FcFalse, nullptr, &result);
    }
    if (wanted)
        FcPatternDestroy(wanted);
    return fonts ? fonts : FcFontSetCreate();
}

bool Is(FcPattern* font, const char* quality)
{
    FcBool value = FcFalse;
    return FcPatternGetBool(font, quality, 0, &value) == FcResultMatch && value;
}

// Pictures don't take every size. A variable font may begin with its thinnest letters; its styles are listed, too.
bool CanDraw(FcPattern* font, char16_t character)
{
    FcCharSet* characters = nullptr;
    return FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch &&
           FcCharSetHasChar(characters, character) && Is(font, FC_OUTLINE) && !Is(font, FC_VARIABLE);
}

} // namespace

std::optional<platform::FontFace> platform::FindFontWith(char16_t character, bool bold)
{
    static const FcFontSet* const sorted[] = {SortFonts(false), SortFonts(true)};
    const FcFontSet& fonts = *sorted[bold];
    for (FcPattern* const font : std::span(fonts.fonts, static_cast<size_t>(fonts.nfont))) {
        FcChar8* path = nullptr;
        int index = 0;
        if (CanDraw(font, character) && FcPatternGetString(font, FC_FILE, 0, &path) == FcResultMatch &&
            FcPatternGetInteger(font, FC_INDEX, 0, &index) == FcResultMatch)
            return FontFace{FromFileName(reinterpret_cast<const char*>(path)), index};
    }
    return std::nullopt;
}
