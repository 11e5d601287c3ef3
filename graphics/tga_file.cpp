/*
 * Loads a TGA picture from a stream, reading its parts in file order: header, identification,
 * palette, pixels. The header is checked before any pixel memory is requested. One pixel reader
 * handles plain and run-length data and passes each pixel's index and bytes to a function, which
 * stores either a palette index or a decoded colour. The picture is built in a bitmap of its own,
 * which replaces the current one only at the end.
 */
#include "core/byte_order.h"
#include "graphics/bitmap.h"
#include "streams/stream.h"

#include <algorithm>

namespace {

// Keeps width * height, and that times 4 bytes, within an int; ReadPixels relies on it.
constexpr int64_t MaximumPixels = 1 << 26;

// The fields are picked byte by byte, so neither padding nor the byte order of the machine
// matters.
struct Header {
    explicit Header(const uint8_t (&bytes)[18])
        : idLength(bytes[0]), hasPalette(bytes[1] != 0), isRunLength((bytes[2] & 8) != 0),
          paletteSize(LittleEndian16(bytes + 5)), paletteBits(bytes[7]),
          width(static_cast<int16_t>(LittleEndian16(bytes + 12))),
          height(static_cast<int16_t>(LittleEndian16(bytes + 14))), pixelBits(bytes[16]),
          isTopDown((bytes[17] & 0x20) != 0)
    {
    }

    int idLength;
    bool hasPalette;
    bool isRunLength;
    int paletteSize;
    int paletteBits;
    int width;
    int height;
    int pixelBits;
    bool isTopDown;
};

// Colours are stored blue first. With 16 bits each channel has 5, moved to the top of the byte:
// 0x7C00 gives red 31, stored as 248. 8 bits are a shade of grey.
YColor DecodePixel(const uint8_t* bytes, int bits)
{
    switch (bits) {
    case 32:
        return YColor(bytes[2], bytes[1], bytes[0], bytes[3]);
    case 24:
        return YColor(bytes[2], bytes[1], bytes[0]);
    case 16: {
        const int word = LittleEndian16(bytes);
        const auto channel = [word](int shift) { return static_cast<uint8_t>(((word >> shift) & 31) << 3); };
        return YColor(channel(10), channel(5), channel(0), static_cast<uint8_t>(word >> 15 << 7));
    }
    default:
        return YColor(bytes[0], bytes[0], bytes[0]);
    }
}

// store(index of the pixel, its bytes)
template<class Store>
void ReadPixels(YStream& stream, const Header& header, int pixelSize, Store store)
{
    // LoadTGA has made sure that both are positive and that the product is within MaximumPixels.
    const int count = header.width * header.height;
    if (!header.isRunLength) {
        std::vector<uint8_t> row(static_cast<size_t>(header.width * pixelSize));
        for (int first = 0; first < count; first += header.width) {
            stream.ReadExact(row.data(), static_cast<int>(row.size()));
            for (int x = 0; x < header.width; ++x)
                store(first + x, row.data() + x * pixelSize);
        }
        return;
    }
    for (int done = 0; done < count;) {
        uint8_t packet;
        stream.ReadExact(&packet, 1);
        // A packet holds 1 to 128 pixels: 0x83 repeats one pixel 4 times, 0x03 is followed by 4
        // different ones. It is cut at the end of the picture, so store never gets an index past
        // the last pixel. It may run on from one row into the next.
        const int length = std::min((packet & 0x7F) + 1, count - done);
        const bool repeats = (packet & 0x80) != 0;
        // Enough for the longest packet at 4 bytes a pixel.
        uint8_t bytes[128 * 4];
        stream.ReadExact(bytes, (repeats ? 1 : length) * pixelSize);
        for (int i = 0; i < length; ++i)
            store(done + i, repeats ? bytes : bytes + i * pixelSize);
        done += length;
    }
}

YPalette ReadPalette(YStream& stream, const Header& header)
{
    YPalette palette;
    // Indices beyond the entries in the file show black.
    palette.fill(YColor(0, 0, 0));
    // 3 or 4, since LoadTGA lets only 24 and 32 bits through; an entry fits into the 4 bytes
    // below.
    const int entrySize = header.paletteBits / 8;
    for (int i = 0; i < header.paletteSize; ++i) {
        uint8_t bytes[4];
        stream.ReadExact(bytes, entrySize);
        palette[static_cast<size_t>(i)] = DecodePixel(bytes, header.paletteBits);
    }
    return palette;
}

} // namespace

void YBitmap::LoadTGA(YStream& stream, bool systemBitmap)
{
    uint8_t bytes[18];
    if (stream.Read(bytes, sizeof bytes) != static_cast<int>(sizeof bytes))
        ThrowInvalidFileContents("No TGA header present.");
    const Header header(bytes);
    // The length is a single byte, so 255 is the most there can be. The text is not used, but it
    // must be read to reach what follows.
    uint8_t id[255];
    stream.ReadExact(id, header.idLength);
    const auto isOneOf = [](int bits, std::initializer_list<int> known) { return std::ranges::count(known, bits) > 0; };
    if (header.hasPalette && (header.paletteSize > 256 || !isOneOf(header.paletteBits, {24, 32})))
        ThrowInvalidFileContents("Invalid TGA header.");
    // A picture without area empties this bitmap and is no error; its pixel format is not looked
    // at.
    if (header.width <= 0 || header.height <= 0) {
        Free();
        return;
    }
    if (int64_t{header.width} * header.height > MaximumPixels ||
        (!header.hasPalette && !isOneOf(header.pixelBits, {8, 16, 24, 32})))
        ThrowInvalidFileContents("Invalid TGA header.");

    // If reading throws halfway, this bitmap still has its old picture.
    YBitmap loaded;
    if (header.hasPalette) {
        loaded.SetSizePalette(header.width, header.height, ReadPalette(stream, header));
        // The index runs through the whole picture from the first row on, so the rows have to
        // follow each other in memory without gaps. The same holds for the colours below.
        uint8_t* indices = loaded.GetIndexRow(0);
        ReadPixels(stream, header, 1, [&](int i, const uint8_t* pixel) { indices[i] = *pixel; });
    } else {
        loaded.SetSize(header.width, header.height, systemBitmap);
        YColor* pixels = loaded.GetRow(0);
        ReadPixels(stream, header, header.pixelBits / 8,
                   [&](int i, const uint8_t* pixel) { pixels[i] = DecodePixel(pixel, header.pixelBits); });
    }
    // Rows were stored in the order of the file, which is bottom row first unless the header says
    // otherwise.
    if (!header.isTopDown)
        loaded.FlipVertical();
    *this = std::move(loaded);
}
