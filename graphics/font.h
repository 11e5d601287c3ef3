#pragma once

#include "core/containers.h"
#include "core/string.h"
#include "graphics/alpha_mask.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

struct FT_FaceRec_;

// One face of a font file.
struct YFontDescriptor {
    YString path;
    // The family; styles other than bold and italic are part of it ("Foo Condensed").
    YString name;
    bool bold = false;
    bool italic = false;
    int index = 0; // in a file with several
};

// The faces in a folder and its subfolders, sorted by name and style.
class YFontList {
public:
    explicit YFontList(const YString& folder);
    // The fonts of this system, read when somebody first asks for one by its name.
    static const YFontList& GetSystemFonts();

    const YFontDescriptor& Find(const YString& name, bool bold, bool italic, bool allowOtherStyle) const;
    const std::vector<YFontDescriptor>& GetFonts() const { return fonts_; }

private:
    std::vector<YFontDescriptor> fonts_;
};

// How one character looks and how far it moves the pen.
struct YGlyph {
    int advanceX = 0;
    int advanceY = 0;
    // From the pen, and from the top of the line.
    int left = 0;
    int top = 0;
    // Empty when there is nothing to see.
    YAlphaMask mask;
};

// An open font file at one size. Glyphs are drawn once and kept; letters that it lacks come from other installed fonts.
class YFont {
public:
    YFont() = default;
    ~YFont() { Close(); }
    YFont(const YFont&) = delete;
    YFont& operator=(const YFont&) = delete;

    // Nothing when the file holds no font.
    static std::optional<YFontDescriptor> ReadDescriptor(const YString& path);

    // A missing bold or italic is imitated. SetSize must follow every opening.
    void Open(const YString& name, bool bold, bool italic, bool allowOtherStyle);
    void OpenFile(const YFontDescriptor& font);
    void OpenMemory(const void* data, int size);
    // Reads where the bytes lie, and shares their owner for that long.
    void OpenMemory(std::span<const uint8_t> font, std::shared_ptr<const void> owner);
    void Close();
    bool IsOpen() const { return face_ != nullptr; }
    void SetStyle(bool bold, bool italic);
    // In points; negative values are pixels.
    void SetSize(double height, double width);
    void SetSpacing(int spacing) { spacing_ = spacing; }

    const YFontDescriptor& GetDescriptor() const { return descriptor_; }
    int GetAscent() const { return ascent_; }
    int GetDescent() const { return descent_; }
    int GetLineHeight() const { return lineHeight_; }
    // Pixels behind every character.
    int GetSpacing() const { return spacing_; }

    const YGlyph& GetGlyph(char16_t character);
    int GetAdvance(char16_t character) { return GetGlyph(character).advanceX + spacing_; }
    int GetTextWidth(const YString& text);
    // How many characters of the first line fit into the width.
    int GetIndexAtWidth(const YString& text, int width);

private:
    using GlyphPage = std::array<std::unique_ptr<YGlyph>, 256>;

    void TakeFace(FT_FaceRec_* face, std::shared_ptr<const void> data);
    bool Lacks(char16_t character) const;
    const YFont* FindSubstitute(char16_t character);
    std::unique_ptr<YGlyph> RenderGlyph(char16_t character) const;
    void ClearGlyphCache();

    FT_FaceRec_* face_ = nullptr;
    // A face opened from memory reads from here.
    std::shared_ptr<const void> data_;
    YFontDescriptor descriptor_;
    std::array<std::unique_ptr<GlyphPage>, 256> glyphs_;
    std::vector<std::unique_ptr<YFont>> substitutes_;
    int ascent_ = 0;
    int descent_ = 0;
    int lineHeight_ = 0;
    int spacing_ = 0;
    bool imitatesBold_ = false;
    bool imitatesItalic_ = false;
};
