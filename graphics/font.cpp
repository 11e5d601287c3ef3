/*
 * Opens font faces with FreeType and turns characters into glyphs: a mask, a place in the line and
 * an advance. Every opening passes through OpenFace and TakeFace, which also drops the old face.
 * SetStyle may add a transform, and SetSize computes the line's measures that placing a glyph
 * needs. GetGlyph renders a character when it is first asked for, from this face or from a
 * substitute, and the width functions build on it. As cached glyphs depend on face, style and
 * size, a change of one of these empties the cache.
 */
#include "graphics/font.h"

#include "core/exception.h"
#include "core/format.h"
#include "graphics/text_layout.h"
#include "platform/files.h"
#include "platform/fonts.h"
#include "streams/stream.h"

#include <algorithm>
#include <cstring>
#include <ft2build.h>
#include FT_FREETYPE_H
#include <mutex>

namespace {

// FreeType runs while a face is open. Its list of faces knows no threads: opening and closing one holds this lock.
constinit std::mutex faceLock;
// Valid only while openFaces is above zero; both are guarded by faceLock.
FT_Library library;
int openFaces;

// The caller must hold faceLock. Locking it here again would hang, since std::mutex isn't
// recursive.
void ReleaseFreeType()
{
    if (--openFaces == 0)
        FT_Done_FreeType(library);
}

// Throws when FreeType doesn't know the file.
template<class Open>
FT_Face OpenFace(Open open)
{
    const std::lock_guard lock(faceLock);
    // When this fails the count is still zero, so there is nothing to release and the next opening
    // tries again.
    if (openFaces == 0 && FT_Init_FreeType(&library) != 0)
        ThrowInvalidFileContents("Invalid font file format.");
    // Counted before the file is opened, so that ReleaseFreeType balances a failure: a first face
    // that fails goes from 0 to 1 and back to 0, which shuts the library down.
    ++openFaces;
    FT_Face face = nullptr;
    const FT_Error error = open(&face);
    if (error == 0)
        return face;
    ReleaseFreeType();
    ThrowInvalidFileContents(error == FT_Err_Unknown_File_Format ? "Unknown font file format."
                                                                 : "Invalid font file format.");
}

FT_Face OpenFaceFile(const YString& path, int index = 0)
{
    const std::string name = platform::ToFileName(path);
    return OpenFace([&](FT_Face* face) { return FT_New_Face(library, name.c_str(), index, face); });
}

void CloseFace(FT_Face face)
{
    const std::lock_guard lock(faceLock);
    // The face goes first: shutting down FreeType destroys the faces it still has, and this
    // pointer would dangle.
    FT_Done_Face(face);
    ReleaseFreeType();
}

// Fills in name and style only. Path and index keep their defaults until the caller sets them.
YFontDescriptor Describe(FT_Face face)
{
    YFontDescriptor font;
    font.bold = (face->style_flags & FT_STYLE_FLAG_BOLD) != 0;
    font.italic = (face->style_flags & FT_STYLE_FLAG_ITALIC) != 0;
    if (!face->family_name)
        return font;
    font.name = YString::InitFromBytes(face->family_name);
    const YString style = face->style_name ? YString::InitFromBytes(face->style_name) : YString();
    constexpr const char* plainStyles[] = {"", "regular", "italic", "bold", "book", "roman", "normal", "oblique"};
    const bool isPlain = std::ranges::any_of(
        plainStyles, [&](const char* plain) { return YString::CompareNoCase(style, YString(plain)) == 0; });
    // "Foo" with the style "Condensed" becomes "Foo Condensed", while "Foo" with "Italic" stays
    // "Foo" and has just the flag.
    if (!isPlain)
        font.name += " " + style;
    return font;
}

void FillMask(YAlphaMask& mask, const FT_Bitmap& image)
{
    const bool isGrey = image.pixel_mode == FT_PIXEL_MODE_GRAY;
    if (!isGrey && image.pixel_mode != FT_PIXEL_MODE_MONO)
        return;
    mask.SetSize(static_cast<int>(image.width), static_cast<int>(image.rows));
    mask.SkipUncovered();
    // With a negative pitch the last row comes first in memory.
    const uint8_t* top =
        image.pitch >= 0 ? image.buffer : image.buffer - std::ptrdiff_t{image.pitch} * (mask.GetHeight() - 1);
    for (int y = 0; y < mask.GetHeight(); ++y) {
        // With a pitch of -4 and three rows, top is buffer + 8, and the rows are read at 8, 4 and
        // 0. In a monochrome row the highest bit is the leftmost pixel: x = 10 is bit 5 of byte 1.
        const uint8_t* source = top + std::ptrdiff_t{y} * image.pitch;
        uint8_t* row = mask.GetRow(y);
        for (int x = 0; x < mask.GetWidth(); ++x)
            row[x] = isGrey ? source[x] : static_cast<uint8_t>(source[x / 8] >> (7 - x % 8) & 1 ? 255 : 0);
    }
}

} // namespace

std::optional<YFontDescriptor> YFont::ReadDescriptor(const YString& path)
{
    try {
        // Opens the first face of the file, which agrees with the descriptor's default index of 0.
        const FT_Face face = OpenFaceFile(path);
        YFontDescriptor font = Describe(face);
        font.path = path;
        CloseFace(face);
        return font;
    } catch (const YException&) {
        return std::nullopt;
    }
}

void YFont::Open(const YString& name, bool bold, bool italic, bool allowOtherStyle)
{
    // Find throws for an unknown font before the open face is touched. If it returns another
    // style, SetStyle imitates what is missing.
    OpenFile(YFontList::GetSystemFonts().Find(name, bold, italic, allowOtherStyle));
    SetStyle(bold, italic);
}

void YFont::OpenFile(const YFontDescriptor& font)
{
    // Copies, because the argument may be this font's own descriptor, which TakeFace overwrites.
    const YString path = font.path;
    const int index = font.index;
    TakeFace(OpenFaceFile(path, index), {});
    descriptor_.path = path;
    descriptor_.index = index;
}

void YFont::OpenMemory(const void* data, int size)
{
    // A negative size counts as zero. The copy becomes its own owner, so the caller may free its
    // data after the call.
    const auto* bytes = static_cast<const uint8_t*>(data);
    const auto copy = std::make_shared<const std::vector<uint8_t>>(bytes, bytes + std::max(size, 0));
    OpenMemory(*copy, copy);
}

void YFont::OpenMemory(std::span<const uint8_t> font, std::shared_ptr<const void> owner)
{
    // FreeType doesn't copy the bytes but reads them until the face is closed, so data_ has to
    // hold the owner for as long as face_ is set.
    const FT_Face face = OpenFace([&](FT_Face* opened) {
        return FT_New_Memory_Face(library, font.data(), static_cast<FT_Long>(font.size()), 0, opened);
    });
    TakeFace(face, std::move(owner));
}

// Only after a new face is open the old one goes, so that a failed opening keeps the text visible.
void YFont::TakeFace(FT_FaceRec_* face, std::shared_ptr<const void> data)
{
    Close();
    face_ = face;
    data_ = std::move(data);
    descriptor_ = Describe(face);
}

void YFont::Close()
{
    ClearGlyphCache();
    // The face is closed before data_ lets go of the bytes it may read. With face_ set to null a
    // second Close, as from the destructor, does no harm.
    if (face_)
        CloseFace(face_);
    face_ = nullptr;
    data_.reset();
    ascent_ = descent_ = lineHeight_ = 0;
    imitatesBold_ = imitatesItalic_ = false;
}

void YFont::SetStyle(bool bold, bool italic)
{
    ClearGlyphCache();
    if (!face_)
        return;
    // Must come before descriptor_ takes on the new style, or nothing would ever seem to need
    // imitation. Styles are only added: an imitated one lasts until Close.
    imitatesBold_ |= bold && !descriptor_.bold;
    imitatesItalic_ |= italic && !descriptor_.italic;
    descriptor_.bold |= bold;
    descriptor_.italic |= italic;
    if (!imitatesBold_ && !imitatesItalic_)
        return;
    // In 16.16 fixed point 0x10000 is 1. Bold widens letters to 1.25 times, and italic moves a
    // point to the right by a quarter of its height: 8 up gives 2 across.
    FT_Matrix matrix = {imitatesBold_ ? 0x14000 : 0x10000, imitatesItalic_ ? 0x4000 : 0, 0, 0x10000};
    FT_Set_Transform(face_, &matrix, nullptr);
}

void YFont::SetSize(double height, double width)
{
    ClearGlyphCache();
    const auto limited = [](double value) { return value > 0 ? std::min(value, 65535.0) : 0.0; };
    // Starts as an error so that a font without a face throws below, before face_->size is read.
    FT_Error error = FT_Err_Invalid_Face_Handle;
    // One negative value makes both count as pixels, and a positive one beside it becomes 0.
    // FreeType takes a 0 for "same as the other". Otherwise sizes are in 1/64 point, 12 being 768,
    // and a resolution of 0 means 72 dpi, where a point is a pixel.
    if (face_ && (height < 0 || width < 0))
        error =
            FT_Set_Pixel_Sizes(face_, static_cast<FT_UInt>(limited(-width)), static_cast<FT_UInt>(limited(-height)));
    else if (face_)
        error = FT_Set_Char_Size(face_, static_cast<FT_F26Dot6>(limited(width) * 64),
                                 static_cast<FT_F26Dot6>(limited(height) * 64), 0, 0);
    if (error != 0 || face_->size->metrics.height <= 0)
        throw YException(Translate("Unable to accept required font size."));
    const FT_Size_Metrics& metrics = face_->size->metrics;
    // The measures come in 1/64 pixel. The descender is negative below the baseline: -256 gives a
    // descent of 4.
    ascent_ = static_cast<int>(metrics.ascender / 64);
    descent_ = static_cast<int>(-(metrics.descender / 64));
    lineHeight_ = std::max(ascent_ + descent_, static_cast<int>(metrics.height / 64));
}

void YFont::ClearGlyphCache()
{
    // References that GetGlyph returned end here. Substitutes go as well, since they were opened
    // for the old size and weight.
    for (auto& page : glyphs_)
        page.reset();
    substitutes_.clear();
}

const YGlyph& YFont::GetGlyph(char16_t character)
{
    // The high byte picks the page and the low byte the entry: U+20AC is entry 0xAC of page 0x20.
    auto& page = glyphs_[character >> 8];
    if (!page)
        page = std::make_unique<GlyphPage>();
    auto& glyph = (*page)[character & 255];
    if (!glyph) {
        // The substitute's RenderGlyph is called, not its GetGlyph, so it never looks for a
        // substitute itself. Without one, this face draws its own sign for a missing character.
        const YFont* const substitute = Lacks(character) ? FindSubstitute(character) : nullptr;
        glyph = (substitute ? substitute : this)->RenderGlyph(character);
        // The substitute counted top from its own ascent. With ascents of 12 here and 10 there, a
        // top of 3 becomes 5, and both fonts share a baseline.
        if (substitute)
            glyph->top += ascent_ - substitute->ascent_;
    }
    return *glyph;
}

bool YFont::Lacks(char16_t character) const
{
    // FreeType returns index 0 for a character without a glyph. Spaces and control characters
    // never count as lacking.
    return face_ && character > ' ' && FT_Get_Char_Index(face_, character) == 0;
}

const YFont* YFont::FindSubstitute(char16_t character)
{
    const std::optional<platform::FontFace> face = platform::FindFontWith(character, descriptor_.bold);
    if (!face)
        return nullptr;
    // One face can serve many characters, so it is opened once. The pointers stay valid when the
    // vector grows, as it holds unique_ptrs.
    for (const auto& font : substitutes_) {
        if (font->descriptor_.path == face->path && font->descriptor_.index == face->index)
            return font.get();
    }
    auto font = std::make_unique<YFont>();
    try {
        font->OpenFile({face->path, "", descriptor_.bold, false, face->index});
        // Negative, thus in pixels: the substitute gets the same pixels per em as this face.
        font->SetSize(-face_->size->metrics.y_ppem, -face_->size->metrics.x_ppem);
    } catch (const YException&) {
        return nullptr;
    }
    return substitutes_.emplace_back(std::move(font)).get();
}

std::unique_ptr<YGlyph> YFont::RenderGlyph(char16_t character) const
{
    auto glyph = std::make_unique<YGlyph>();
    // Fonts have a box for the tab, not a space.
    const bool isTab = character == '\t';
    // Hinted in width, too, bold letters would stand apart.
    constexpr int flags = FT_LOAD_RENDER | FT_LOAD_FORCE_AUTOHINT | FT_LOAD_TARGET_LIGHT;
    // A failure gives an empty glyph without advance, which GetGlyph keeps like any other.
    if (!face_ || FT_Load_Char(face_, isTab ? ' ' : character, flags) != 0)
        return glyph;
    // The slot belongs to the face and the next load overwrites it, so everything needed is copied
    // out.
    const FT_GlyphSlot slot = face_->glyph;
    glyph->advanceX = static_cast<int>(slot->advance.x / 64);
    glyph->advanceY = static_cast<int>(slot->advance.y / 64);
    glyph->left = slot->bitmap_left;
    // bitmap_top counts upwards from the baseline: with an ascent of 12, a bitmap_top of 9 lies 3
    // below the top of the line.
    glyph->top = ascent_ - slot->bitmap_top;
    if (!isTab)
        FillMask(glyph->mask, slot->bitmap);
    return glyph;
}

int YFont::GetTextWidth(const YString& text)
{
    int width = 0;
    for (int i = 0; i < text.Length(); ++i)
        width += GetAdvance(text[i]);
    return width;
}

int YFont::GetIndexAtWidth(const YString& text, int width)
{
    int index = 0;
    for (; index < text.Length() && text[index] != '\n'; ++index) {
        // With advances of 10, a width of 25 falls to 15, 5 and -5, so the result is 2. A
        // character that fits exactly still counts.
        width -= YTextLayout::IsInvisible(text[index]) ? 0 : GetAdvance(text[index]);
        if (width < 0)
            break;
    }
    return index;
}
