/*
 * Tells which installed font has a character, from one table for regular and one for bold letters.
 * Both are built from fontconfig at the first question and kept until the process ends. A
 * FaceTable goes through fontconfig's sorted list once and notes for each UTF-16 unit the first
 * usable face that has it, so that Find is a mere lookup.
 */
#include "platform/fonts.h"

#include "platform/files.h"

#include <fontconfig/fontconfig.h>
#include <span>
#include <vector>

namespace {

// Which face each character comes from. Nothing in it is fontconfig's own: hosts may close that, and whoever still uses
// it then ends the process.
class FaceTable {
public:
    FaceTable(FcConfig* config, bool bold)
    {
        FcPattern* const wanted = FcPatternBuild(nullptr, FC_FAMILY, FcTypeString, "sans-serif", FC_WEIGHT,
                                                 FcTypeInteger, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR, nullptr);
        FcConfigSubstitute(config, wanted, FcMatchPattern);
        FcDefaultSubstitute(wanted);
        FcResult result = FcResultMatch;
        // FcFalse keeps fonts that add no characters to those before them; they are needed when
        // Add passes over an earlier one.
        FcFontSet* const fonts = FcFontSort(config, wanted, FcFalse, nullptr, &result);
        FcPatternDestroy(wanted);
        if (!fonts)
            return;
        for (FcPattern* const font : std::span(fonts->fonts, static_cast<size_t>(fonts->nfont)))
            Add(font);
        FcFontSetDestroy(fonts);
    }

    std::optional<platform::FontFace> Find(char16_t character) const
    {
        const int face = faceOf_[character];
        return face == None ? std::nullopt : std::optional(faces_[static_cast<size_t>(face)]);
    }

private:
    static constexpr int None = -1;

    // A quality that the font doesn't state counts as false.
    static bool Is(FcPattern* font, const char* quality)
    {
        FcBool value = FcFalse;
        return FcPatternGetBool(font, quality, 0, &value) == FcResultMatch && value;
    }

    // The desktop likes those better that come first.
    void Add(FcPattern* font)
    {
        FcChar8* path = nullptr;
        int index = 0;
        FcCharSet* characters = nullptr;
        // Pictures don't take every size. A variable font may begin with its thinnest letters; its styles are listed,
        // too.
        if (!Is(font, FC_OUTLINE) || Is(font, FC_VARIABLE) ||
            FcPatternGetString(font, FC_FILE, 0, &path) != FcResultMatch ||
            FcPatternGetInteger(font, FC_INDEX, 0, &index) != FcResultMatch ||
            FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) != FcResultMatch)
            return;
        const int face = static_cast<int>(faces_.size());
        faces_.push_back({platform::FromFileName(reinterpret_cast<const char*>(path)), index});
        FcChar32 page[FC_CHARSET_MAP_SIZE];
        FcChar32 next = 0;
        // Pages come in rising order, so the first one beyond the table ends the loop, as does the
        // end mark, which is larger still.
        for (FcChar32 start = FcCharSetFirstPage(characters, page, &next); start < faceOf_.size();
             start = FcCharSetNextPage(characters, page, &next)) {
            for (FcChar32 i = 0; i < 32 * FC_CHARSET_MAP_SIZE; ++i) {
                // A page covers 256 characters in 8 words of 32 bits: 0x141 is in the page at
                // 0x100 with i = 65, so word 2, bit 1. A character that has a face keeps it.
                if (int& known = faceOf_[start + i]; known == None && (page[i / 32] >> i % 32 & 1))
                    known = face;
            }
        }
    }

    std::vector<platform::FontFace> faces_;
    // One entry for every value of char16_t, so Find needs no range check.
    std::vector<int> faceOf_ = std::vector<int>(0x10000, None);
};

std::vector<FaceTable> ReadFonts()
{
    // The common configuration is the host's.
    FcConfig* const config = FcInitLoadConfigAndFonts();
    if (!config)
        return {};
    // Regular first, then bold, as FindFontWith uses the flag as the index.
    std::vector<FaceTable> tables = {FaceTable(config, false), FaceTable(config, true)};
    FcConfigDestroy(config);
    return tables;
}

} // namespace

std::optional<platform::FontFace> platform::FindFontWith(char16_t character, bool bold)
{
    // Never destroyed, so that it can still be asked while the process ends.
    static const auto& tables = *new std::vector<FaceTable>(ReadFonts());
    return tables.empty() ? std::nullopt : tables[bold].Find(character);
}
