/*
 * Makes image files in memory, loads them and compares the rows with expected colours. PNG files
 * come from libpng itself, while TGA and alpha mask files are put together byte by byte, which
 * allows broken ones. Each goes through a memory stream or straight from memory into the image.
 * Failures are compared as an error number and message, and a failed load must leave the image
 * untouched.
 */
#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "streams/memory_stream.h"
#include "tests/support/failure.h"

#include <gtest/gtest.h>
#include <png.h>
#include <string>
#include <vector>

using namespace std::string_literals;

namespace {

struct PngKind {
    const char* name;
    int type;
    int depth;
    std::string row; // four pixels
    // For a palette, one alpha byte per entry from the first on. For grey, the single value that
    // is clear, counted at the file's own depth.
    std::string transparency;
    // What the loaded bitmap should have, not what the file has: plain grey files also become
    // palette images.
    bool hasPalette;
    std::vector<uint32_t> pixels; // 0xAARRGGBB
};

// Called by libpng for each piece of output; the pointer it hands back is the string given to
// png_set_write_fn.
void Append(png_structp png, png_bytep data, size_t count)
{
    static_cast<std::string*>(png_get_io_ptr(png))->append(reinterpret_cast<char*>(data), count);
}

// Eight equal rows.
std::string WritePng(const PngKind& kind, int interlace)
{
    std::string file;
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // The empty flush function is needed, as without one libpng would use its default, which takes
    // the pointer for a FILE.
    png_set_write_fn(png, &file, Append, [](png_structp) {});
    // Eight rows, because one Adam7 pass starts only at the fifth row and would be empty in a
    // lower image.
    png_set_IHDR(png, info, 4, 8, kind.depth, kind.type, interlace, 0, 0);
    if (kind.type == PNG_COLOR_TYPE_PALETTE) {
        const png_color colors[] = {{1, 2, 3}, {4, 5, 6}, {7, 8, 9}, {10, 11, 12}};
        png_set_PLTE(png, info, colors, 4);
        if (!kind.transparency.empty())
            png_set_tRNS(png, info, reinterpret_cast<png_const_bytep>(kind.transparency.data()),
                         static_cast<int>(kind.transparency.size()), nullptr);
    } else if (!kind.transparency.empty()) {
        png_color_16 key{};
        key.gray = static_cast<png_uint_16>(kind.transparency[0]);
        png_set_tRNS(png, info, nullptr, 0, &key);
    }
    png_write_info(png, info);
    // The eight pointers share one row. libpng wants them non-const but only reads from them, and
    // png_write_image goes through the interlace passes itself.
    std::vector<png_bytep> rows(8, reinterpret_cast<png_bytep>(const_cast<char*>(kind.row.data())));
    png_write_image(png, rows.data());
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return file;
}

// Hands back the same stream, so that it can be filled and passed on in one expression. The string
// has to live until the load is done, as it does in both callers.
YMemoryStream& Source(YMemoryStream& stream, const std::string& bytes)
{
    stream.AttachSharedBuffer(YSharedBufferPtr(bytes.data(), static_cast<int64_t>(bytes.size())));
    return stream;
}

void LoadPng(YBitmap& bitmap, const std::string& file)
{
    YMemoryStream stream;
    bitmap.LoadPNG(Source(stream, file));
}

void LoadTga(YBitmap& bitmap, const std::string& file)
{
    YMemoryStream stream;
    bitmap.LoadTGA(Source(stream, file), false);
}

std::vector<uint32_t> RowOf(const YBitmap& bitmap, int y)
{
    // Palette images have no current colours in GetRow before this. A width of 0 gives an empty
    // list without touching a row.
    bitmap.PreparePixels();
    std::vector<uint32_t> values;
    for (int x = 0; x < bitmap.GetWidth(); ++x)
        values.push_back(bitmap.GetRow(y)[x].Value());
    return values;
}

// Colour map type, image type, map length and bits, size, pixel bits, descriptor.
std::string TgaHeader(int mapped, int type, int mapLength, int mapBits, int width, int height, int bits, int descriptor)
{
    // These 18 bytes hold 16-bit numbers low byte first: a width of 300 becomes 44 and 1.
    const int bytes[] = {0,    mapped,    type, 0, 0,           mapLength & 255, mapLength >> 8, mapBits,
                         0,    0,         0,    0, width & 255, width >> 8,      height & 255,   height >> 8,
                         bits, descriptor};
    return std::string(std::begin(bytes), std::end(bytes));
}

} // namespace

TEST(PngFile, ReadsEveryKind)
{
    const std::vector<uint32_t> greys = {0xFF000000, 0xFF555555, 0xFFAAAAAA, 0xFFFFFFFF};
    // 0x1B is 00 01 10 11 in bits, the samples 0 to 3, and each grey step at two bits is worth
    // 0x55. Samples of 16 bits keep their high byte, so 0x5512 gives 0x55. Palette entries beyond
    // the transparency list are opaque. The s suffix matters because a plain literal would end at
    // its first zero byte.
    const PngKind kinds[] = {
        {"grey 2", PNG_COLOR_TYPE_GRAY, 2, "\x1B"s, "", true, greys},
        {"grey 8", PNG_COLOR_TYPE_GRAY, 8, "\x00\x55\xAA\xFF"s, "", true, greys},
        {"grey 16", PNG_COLOR_TYPE_GRAY, 16, "\x00\x00\x55\x12\xAA\x00\xFF\x00"s, "", true, greys},
        {"grey with a clear value",
         PNG_COLOR_TYPE_GRAY,
         2,
         "\x1B"s,
         "\x01"s,
         false,
         {0xFF000000, 0x00555555, 0xFFAAAAAA, 0xFFFFFFFF}},
        {"grey with alpha",
         PNG_COLOR_TYPE_GRAY_ALPHA,
         8,
         "\x01\x02\x03\x04\x05\x06\x07\x08"s,
         "",
         false,
         {0x02010101, 0x04030303, 0x06050505, 0x08070707}},
        {"palette 2",
         PNG_COLOR_TYPE_PALETTE,
         2,
         "\x1B"s,
         "\x00\x80"s,
         true,
         {0x00010203, 0x80040506, 0xFF070809, 0xFF0A0B0C}},
        {"palette 8",
         PNG_COLOR_TYPE_PALETTE,
         8,
         "\x03\x02\x01\x00"s,
         "",
         true,
         {0xFF0A0B0C, 0xFF070809, 0xFF040506, 0xFF010203}},
        {"colours",
         PNG_COLOR_TYPE_RGB,
         8,
         "\x01\x02\x03\x04\x05\x06\x07\x08\x09\x0A\x0B\x0C"s,
         "",
         false,
         {0xFF010203, 0xFF040506, 0xFF070809, 0xFF0A0B0C}},
        {"colours with alpha 16",
         PNG_COLOR_TYPE_RGB_ALPHA,
         16,
         "\1\0\2\0\3\0\4\0\5\0\6\0\7\0\x8\0\x9\0\xA\0\xB\0\xC\0\xD\0\xE\0\xF\0\x10\0"s,
         "",
         false,
         {0x04010203, 0x08050607, 0x0C090A0B, 0x100D0E0F}},
    };
    for (const PngKind& kind : kinds) {
        for (const int interlace : {PNG_INTERLACE_NONE, PNG_INTERLACE_ADAM7}) {
            YBitmap bitmap;
            LoadPng(bitmap, WritePng(kind, interlace));
            // Stops the test here, since the loop below would otherwise read rows that do not
            // exist.
            ASSERT_EQ(bitmap.GetHeight(), 8) << kind.name;
            EXPECT_EQ(bitmap.HasPalette(), kind.hasPalette) << kind.name;
            for (int y = 0; y < 8; ++y)
                EXPECT_EQ(RowOf(bitmap, y), kind.pixels) << kind.name << ", interlace " << interlace;
        }
    }
}

TEST(PngFile, WritesWhatItReads)
{
    YBitmap colors(3, 2);
    // Counts through both rows from the first one. The factor stays at 6 or less, so no byte
    // carries into the next and each pixel differs in its four channels.
    for (int i = 0; i < 6; ++i)
        colors.GetRow(0)[i] = YColor(0x01020304u * static_cast<uint32_t>(i + 1));
    YPalette entries{};
    entries[7] = YColor(1, 2, 3, 4);
    YBitmap indexed;
    indexed.SetSizePalette(3, 2, entries);
    indexed.GetIndexRow(1)[2] = 7;
    for (const YBitmap* bitmap : {&colors, &indexed}) {
        YMemoryStream stream;
        bitmap->SavePNG(stream);
        // Saving leaves the position at the end, and loading reads from where the stream stands.
        stream.Seek(0, YStream::FromBeginning);
        YBitmap loaded;
        loaded.LoadPNG(stream);
        EXPECT_EQ(loaded.HasPalette(), bitmap->HasPalette());
        for (int y = 0; y < 2; ++y)
            EXPECT_EQ(RowOf(loaded, y), RowOf(*bitmap, y));
    }
}

TEST(PngFile, PassesTheStreamsFailureOn)
{
    // Throws on the first write, so the exception has to get out of SavePNG with its own number
    // and text. The empty image reports its own failure instead, which shows that it is refused
    // before anything is written.
    class FullDisk : public YStream {
        void Write(const void*, int) override { throw YException("Disk full.", YException::InvalidData); }
    };
    FullDisk disk;
    YBitmap bitmap(2, 2);
    EXPECT_EQ(FailureOf([&] { bitmap.SavePNG(disk); }), "256 Disk full.");
    EXPECT_EQ(FailureOf([&] { YBitmap().SavePNG(disk); }), "0 Empty image cannot be saved to PNG.");
}

TEST(ImageFiles, ThatAreDamagedLeaveTheImageAsItWas)
{
    YBitmap bitmap(1, 1);
    bitmap.Fill(YColor(1, 2, 3));
    const PngKind kind = {"", PNG_COLOR_TYPE_GRAY, 8, "1234", "", true, {}};
    const std::string png = WritePng(kind, PNG_INTERLACE_NONE);
    // The last 20 bytes are the closing chunk of 12, the checksum of the image data and four bytes
    // of that data.
    EXPECT_EQ(FailureOf([&] { LoadPng(bitmap, png.substr(0, png.size() - 20)); }), "0 Error loading a PNG file.");
    EXPECT_EQ(FailureOf([&] { LoadPng(bitmap, "no picture"); }), "0 Error loading a PNG file.");

    const std::string invalid = "256 Invalid file contents. Invalid TGA header.";
    const std::string tooShort = "256 Could not read required data from stream.";
    // The header must be refused before pixels are read: a huge size, 12-bit pixels, more than 256
    // map entries or 16-bit entries. The last two have good headers but end one byte early, for
    // instance five bytes where two 24-bit pixels need six.
    const struct {
        std::string file;
        std::string failure;
    } files[] = {
        {"short", "256 Invalid file contents. No TGA header present."},
        {TgaHeader(0, 2, 0, 0, 32767, 32767, 32, 0), invalid},
        {TgaHeader(0, 2, 0, 0, 1, 1, 12, 0) + "12345", invalid},
        {TgaHeader(1, 1, 257, 24, 1, 1, 8, 0), invalid},
        {TgaHeader(1, 1, 1, 16, 1, 1, 8, 0), invalid},
        {TgaHeader(0, 2, 0, 0, 2, 1, 24, 0) + "12345", tooShort},
        {TgaHeader(1, 1, 1, 24, 2, 2, 8, 0) + "bgr" + "123", tooShort},
    };
    for (const auto& [file, failure] : files)
        EXPECT_EQ(FailureOf([&] { LoadTga(bitmap, file); }), failure);
    EXPECT_EQ(RowOf(bitmap, 0), std::vector<uint32_t>{0xFF010203});
}

TEST(TgaFile, ReadsEveryKind)
{
    // Rows run from the bottom up unless the descriptor has 0x20, so the first case starts with
    // its second pixel, and bytes come as blue, green, red. At 16 bits five set bits give 0xF8,
    // and the top bit alone gives alpha 0x80. In the mapped file packet 0x01 brings two single
    // indices, of which 7 lies outside the map and turns black, and 0x81 repeats one index twice.
    const struct {
        std::string file;
        std::vector<uint32_t> firstRow;
    } cases[] = {
        {TgaHeader(0, 2, 0, 0, 1, 2, 24, 0) + "\1\2\3\4\5\6", {0xFF060504}},
        {TgaHeader(0, 2, 0, 0, 1, 2, 24, 0x20) + "\1\2\3\4\5\6", {0xFF030201}},
        {TgaHeader(0, 2, 0, 0, 1, 1, 32, 0) + "\1\2\3\4", {0x04030201}},
        {TgaHeader(0, 2, 0, 0, 2, 1, 16, 0) + "\xFF\xFF\xFF\x7F", {0x80F8F8F8, 0x00F8F8F8}},
        {TgaHeader(0, 3, 0, 0, 1, 1, 8, 0) + "\x50", {0xFF505050}},
        {TgaHeader(1, 9, 2, 32, 4, 1, 99, 0) + "\1\2\3\4\5\6\7\x08" + "\x01\x01\x07" + "\x81\x01"s,
         {0x08070605, 0xFF000000, 0x08070605, 0x08070605}},
        // The packet promises four pixels, the image has three.
        {TgaHeader(0, 10, 0, 0, 3, 1, 24, 0x20) + "\x83\1\2\3", {0xFF030201, 0xFF030201, 0xFF030201}},
        {TgaHeader(0, 2, 0, 0, 0, 5, 24, 0), {}},
    };
    for (const auto& [file, firstRow] : cases) {
        // Starts with another size, so that the file without width must really empty the image.
        YBitmap bitmap(7, 7);
        LoadTga(bitmap, file);
        EXPECT_EQ(RowOf(bitmap, 0), firstRow);
    }
}

TEST(AlphaMaskFile, IsReadTileByTile)
{
    const auto number = [](uint32_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
    // The twelve bytes after the size may be anything.
    const auto header = [&](uint32_t width, uint32_t height) {
        return number(width) + number(height) + std::string(12, 'x');
    };
    // A tile is 16 by 16, so index 16 + 2 is row 1, column 2. State 1 is followed by all 256
    // bytes, even though the image is only 10 high. State 0 is followed by one number whose low
    // byte fills the tile: 0x1234 gives 0x34. A width of 20 needs two tiles.
    std::string pixels(256, '\0');
    pixels[16 + 2] = 99;
    const std::string file = header(20, 10) + number(1) + pixels + number(0) + number(0x1234) + "MASK";

    YAlphaMask mask;
    mask.LoadFromMemory(file.data(), static_cast<int>(file.size()));
    ASSERT_EQ(mask.GetWidth(), 20);
    EXPECT_EQ(mask.GetRow(1)[2], 99);
    EXPECT_EQ(mask.GetRow(9)[15], 0);
    EXPECT_EQ(mask.GetRow(9)[19], 0x34);

    const std::string invalid = "256 Invalid file contents. ";
    const struct {
        std::string file;
        std::string failure;
    } damaged[] = {
        {file.substr(0, file.size() - 1), "256 Could not read required data from stream."},
        {file.substr(0, file.size() - 4) + "MASK!", "nothing"},
        {file.substr(0, file.size() - 4) + "mask", invalid + "No alpha mask terminator found."},
        {header(1, 1) + number(2), invalid + "Invalid sector state."},
        {header(0xFFFFFFFF, 0xFFFFFFFF), invalid},
        {header(1 << 20, 1 << 20), invalid},
    };
    for (const auto& [bytes, failure] : damaged)
        EXPECT_EQ(FailureOf([&] { mask.LoadFromMemory(bytes.data(), static_cast<int>(bytes.size())); }), failure);
    EXPECT_EQ(mask.GetWidth(), 20);
}
