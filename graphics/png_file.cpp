/*
 * Reads and writes PNG pictures through libpng, from and to streams. PngFile owns libpng's
 * structures, and its Run carries out the step functions and turns libpng's jumps into exceptions.
 * Loading takes two steps, ReadHeader and then ReadRows, because the bitmap can be made only when
 * size and format are known. Saving gathers everything in a Picture and takes one step. The steps
 * get their data by reference, so whatever has a destructor lives in the caller, out of reach of
 * the jump.
 */
#include "core/exception.h"
#include "graphics/bitmap.h"
#include "streams/file_stream.h"
#include "streams/replacing_file.h"

#include <algorithm>
#include <csetjmp>
#include <exception>
#include <png.h>
#include <vector>

namespace {

// As much as 8192 by 8192 pixels, or 256 MiB at 4 bytes each.
constexpr int64_t MaximumPixels = 1 << 26;

// libpng reports its errors with a jump that runs no destructors, and knows nothing of exceptions. So the stream's
// failures wait here until libpng has returned, and the functions that libpng jumps back to hold only plain values.
class PngFile {
public:
    enum Mode { Reading, Writing };

    PngFile(Mode mode, YStream& stream) : mode_(mode), stream_(stream)
    {
        png_ = mode == Reading ? png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, JumpBack, IgnoreWarning)
                               : png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, JumpBack, IgnoreWarning);
        if (!png_)
            throw YException("Could not initialize libpng.");
        info_ = png_create_info_struct(png_);
        if (!info_) {
            // A constructor that throws gets no destructor call, so what was created is freed
            // here.
            Free();
            throw YException("Could not initialize libpng info structure.");
        }
        if (mode == Reading)
            png_set_read_fn(png_, this, Read);
        else
            png_set_write_fn(png_, this, Write, Flush);
    }
    ~PngFile() { Free(); }
    // libpng keeps the address of this object for its callbacks, so it must stay where it is.
    PngFile(const PngFile&) = delete;
    PngFile& operator=(const PngFile&) = delete;

    // step(png, info, argument) may call only libpng.
    template<class Argument>
    void Run(void (*step)(png_structp, png_infop, Argument&), Argument& argument)
    {
        if (RunStep(png_, info_, step, argument))
            return;
        // A kept stream failure tells more than the general error, so it goes first. Errors that
        // libpng finds itself leave none.
        if (failure_)
            std::rethrow_exception(failure_);
        throw YException("Error loading a PNG file.");
    }

private:
    template<class Argument>
    static bool RunStep(png_structp png, png_infop info, void (*step)(png_structp, png_infop, Argument&),
                        Argument& argument)
    {
        // The first call gives 0 and goes on to the step; after an error JumpBack makes it return
        // again with 1. The jump needs this frame still alive, so setjmp and the step share a
        // function.
        if (setjmp(png_jmpbuf(png)))
            return false;
        step(png, info, argument);
        return true;
    }

    void Free()
    {
        if (mode_ == Reading)
            png_destroy_read_struct(&png_, &info_, nullptr);
        else
            png_destroy_write_struct(&png_, &info_);
    }

    // False means that the operation failed or threw. The handler has ended by the time the caller
    // sees it, so png_error can jump without leaving a caught exception behind.
    template<class Operation>
    bool Try(Operation operation) noexcept
    {
        try {
            return operation();
        } catch (...) {
            failure_ = std::current_exception();
            return false;
        }
    }

    // libpng's own functions also write to the host's console.
    [[noreturn]] static void JumpBack(png_structp png, png_const_charp) { png_longjmp(png, 1); }
    static void IgnoreWarning(png_structp, png_const_charp) {}
    static void Read(png_structp png, png_bytep data, size_t count)
    {
        auto* file = static_cast<PngFile*>(png_get_io_ptr(png));
        const int size = static_cast<int>(count);
        if (!file->Try([&] { return file->stream_.Read(data, size) == size; }))
            png_error(png, "read error");
    }
    static void Write(png_structp png, png_bytep data, size_t count)
    {
        auto* file = static_cast<PngFile*>(png_get_io_ptr(png));
        if (!file->Try([&] { return file->stream_.Write(data, static_cast<int>(count)), true; }))
            png_error(png, "write error");
    }
    static void Flush(png_structp png)
    {
        auto* file = static_cast<PngFile*>(png_get_io_ptr(png));
        if (!file->Try([&] { return file->stream_.Flush(), true; }))
            png_error(png, "write error");
    }

    Mode mode_;
    YStream& stream_;
    png_structp png_ = nullptr;
    png_infop info_ = nullptr;
    std::exception_ptr failure_;
};

struct Header {
    png_uint_32 width;
    png_uint_32 height;
    bool hasPalette;
    int paletteSize;
    png_color colors[256];
    int alphaCount;
    png_byte alphas[256];
    size_t rowSize;
};

// libpng owns both tables, so they are copied for use after the step.
void ReadPalette(png_structp png, png_infop info, Header& header)
{
    png_colorp colors = nullptr;
    png_get_PLTE(png, info, &colors, &header.paletteSize);
    if (header.paletteSize > 256)
        png_error(png, "palette too long");
    std::copy_n(colors, header.paletteSize, header.colors);
    png_bytep alphas = nullptr;
    if (png_get_tRNS(png, info, &alphas, &header.alphaCount, nullptr)) {
        header.alphaCount = std::min(header.alphaCount, 256);
        std::copy_n(alphas, header.alphaCount, header.alphas);
    }
}

// Makes a grey value its own index: 4 bits holding 15 expand to 255, which is the white entry.
void UseGreyPalette(Header& header)
{
    header.paletteSize = 256;
    for (int i = 0; i < 256; ++i) {
        const auto grey = static_cast<png_byte>(i);
        header.colors[i] = {grey, grey, grey};
    }
}

// Everything becomes indices of 8 bits or pixels of 32.
void ReadHeader(png_structp png, png_infop info, Header& header)
{
    png_read_info(png, info);
    header = {};
    header.width = png_get_image_width(png, info);
    header.height = png_get_image_height(png, info);
    const int type = png_get_color_type(png, info);
    const int depth = png_get_bit_depth(png, info);
    const bool keyed = png_get_valid(png, info, PNG_INFO_tRNS) != 0;
    // Grey with a transparent key needs an alpha for each pixel, so it becomes 32 bits, as does
    // grey with alpha.
    header.hasPalette = type == PNG_COLOR_TYPE_PALETTE || (type == PNG_COLOR_TYPE_GRAY && !keyed);

    if (depth == 16)
        png_set_strip_16(png);
    if (type == PNG_COLOR_TYPE_PALETTE) {
        ReadPalette(png, info, header);
        // Spreads indices of 1, 2 or 4 bits over whole bytes without scaling them, so they still
        // point into the palette.
        png_set_packing(png);
    } else if (header.hasPalette) {
        UseGreyPalette(header);
        if (depth < 8)
            png_set_expand_gray_1_2_4_to_8(png);
    } else {
        if (type == PNG_COLOR_TYPE_GRAY) {
            png_set_expand(png);
            png_set_tRNS_to_alpha(png);
        }
        if (type == PNG_COLOR_TYPE_RGB)
            png_set_filler(png, 255, PNG_FILLER_AFTER);
        if (!(type & PNG_COLOR_MASK_COLOR))
            png_set_gray_to_rgb(png);
        // PNG stores red first, the bitmap's pixels blue first.
        png_set_bgr(png);
    }
    // The passes must be asked for before the update below, and the update must follow all changes
    // of format, so that rowSize counts the bytes ReadRows will really store.
    png_set_interlace_handling(png);
    png_read_update_info(png, info);
    header.rowSize = png_get_rowbytes(png, info);
}

using Rows = std::vector<png_bytep>;

void ReadRows(png_structp png, png_infop, Rows& rows)
{
    png_read_image(png, rows.data());
}

YPalette ToPalette(const Header& header)
{
    YPalette palette;
    palette.fill(YColor(0, 0, 0));
    for (int i = 0; i < header.paletteSize; ++i) {
        const png_color& color = header.colors[i];
        palette[static_cast<size_t>(i)] = YColor(color.red, color.green, color.blue);
    }
    for (int i = 0; i < header.alphaCount; ++i)
        palette[static_cast<size_t>(i)].alpha = header.alphas[i];
    return palette;
}

// The const is cast away because both directions share one pointer type; ReadRows writes through
// it. The pointers last only while the bitmap keeps its pixels.
Rows GetRows(const YBitmap& bitmap)
{
    Rows rows(static_cast<size_t>(bitmap.GetHeight()));
    for (int y = 0; y < bitmap.GetHeight(); ++y) {
        const void* row = bitmap.HasPalette() ? static_cast<const void*>(bitmap.GetIndexRow(y)) : bitmap.GetRow(y);
        rows[static_cast<size_t>(y)] = static_cast<png_bytep>(const_cast<void*>(row));
    }
    return rows;
}

struct Picture {
    png_uint_32 width;
    png_uint_32 height;
    bool hasPalette;
    png_color colors[256];
    png_byte alphas[256];
    bool hasAlphas;
    png_bytepp rows;
};

void WritePicture(png_structp png, png_infop info, Picture& picture)
{
    png_set_compression_level(png, 9);
    png_set_IHDR(png, info, picture.width, picture.height, 8,
                 picture.hasPalette ? PNG_COLOR_TYPE_PALETTE : PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    // Both tables have to be set before png_write_info, which puts them in the file.
    if (picture.hasPalette)
        png_set_PLTE(png, info, picture.colors, 256);
    if (picture.hasAlphas)
        png_set_tRNS(png, info, picture.alphas, 256, nullptr);
    png_write_info(png, info);
    if (!picture.hasPalette)
        png_set_bgr(png);
    png_write_image(png, picture.rows);
    png_write_end(png, info);
}

} // namespace

// Everything goes into a second bitmap, which replaces this one at the end, so a failure on the
// way leaves this one as it was.
void YBitmap::LoadPNG(YStream& stream)
{
    PngFile file(PngFile::Reading, stream);
    Header header;
    file.Run(ReadHeader, header);
    // libpng stores header.rowSize bytes in each row, so that has to match what the bitmap offers:
    // 100 pixels make 100 bytes of indices or 400 of colours. The pixel count below is taken in 64
    // bits, as the product of two large sides would overflow 32.
    const size_t rowSize = size_t{header.width} * (header.hasPalette ? 1 : 4);
    if (int64_t{header.width} * header.height > MaximumPixels || header.rowSize != rowSize)
        throw YException("Error loading a PNG file.");

    YBitmap loaded;
    const int width = static_cast<int>(header.width);
    const int height = static_cast<int>(header.height);
    if (header.hasPalette)
        loaded.SetSizePalette(width, height, ToPalette(header));
    else
        loaded.SetSize(width, height, true);
    Rows rows = GetRows(loaded);
    file.Run(ReadRows, rows);
    *this = std::move(loaded);
}

void YBitmap::SavePNG(YStream& stream) const
{
    if (IsEmpty())
        throw YException("Empty image cannot be saved to PNG.");
    Picture picture{};
    picture.width = static_cast<png_uint_32>(width_);
    picture.height = static_cast<png_uint_32>(height_);
    picture.hasPalette = HasPalette();
    if (HasPalette()) {
        for (size_t i = 0; i < palette_.size(); ++i) {
            picture.colors[i] = {palette_[i].red, palette_[i].green, palette_[i].blue};
            picture.alphas[i] = palette_[i].alpha;
            // One alpha other than 255 is enough to write all 256; an opaque palette leaves the
            // table out.
            picture.hasAlphas |= palette_[i].alpha != 255;
        }
    }
    Rows rows = GetRows(*this);
    picture.rows = rows.data();
    PngFile file(PngFile::Writing, stream);
    file.Run(WritePicture, picture);
}

void YBitmap::LoadPNGFile(const YString& path)
{
    YStdFileStream file(path, YFileMode::Read);
    LoadPNG(file);
}

void YBitmap::SavePNGFile(const YString& path) const
{
    YReplacingFile file(path);
    SavePNG(file);
    // Reached only when SavePNG threw nothing, so a failed save is not committed.
    file.Commit();
}
