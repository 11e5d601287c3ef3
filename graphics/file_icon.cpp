/*
 * Finds the picture that stands for a path: a folder's own image if it or a folder above has one,
 * otherwise a drawn symbol for a file, folder or drive. The symbols are lists of rounded boxes,
 * painted once per size and kept. An own image is read from disk, reduced to the wanted size, and
 * the last one is remembered. Both stores are shared between threads, each behind its own lock.
 */
#include "graphics/file_icon.h"

#include "core/exception.h"
#include "core/file.h"
#include "core/path.h"
#include "core/sync.h"
#include "graphics/shape.h"
#include "platform/files.h"
#include "platform/folders.h"

#include <algorithm>
#include <map>
#include <span>
#include <utility>

namespace {

// In points of a picture of 16 x 16.
struct Box {
    double left, top, right, bottom, radius;
    YColor color;
};

// Painted in this order, so later boxes cover earlier ones: the last one here leaves a darker rim
// of the second at the top.
constexpr Box FolderIcon[] = {
    {1, 2, 8, 8, 1, {205, 150, 50}},
    {1, 4, 15, 14, 1, {205, 150, 50}},
    {1, 5.5, 15, 14, 1, {240, 190, 90}},
};
constexpr Box FileIcon[] = {
    {3, 1, 13, 15, 1, {130, 140, 155}},     {4, 2, 12, 14, 0.5, {245, 247, 250}},
    {5, 4.5, 11, 5.5, 0, {130, 140, 155}},  {5, 7.5, 11, 8.5, 0, {130, 140, 155}},
    {5, 10.5, 9, 11.5, 0, {130, 140, 155}},
};
constexpr Box DriveIcon[] = {
    {1, 4, 15, 12, 1.5, {90, 100, 115}},
    {2, 5, 14, 8.5, 1, {170, 180, 195}},
    {11, 9.5, 13, 11, 0.5, {90, 220, 110}},
};

YBitmap Draw(std::span<const Box> boxes, int size)
{
    // Starts out clear, so what no box covers stays transparent.
    YBitmap picture(size, size);
    picture.Fill({});
    const double scale = size / 16.0;
    for (const auto& [left, top, right, bottom, radius, color] : boxes)
        Paint(picture, MakeRoundedBox(left * scale, top * scale, right * scale, bottom * scale, radius * scale), color);
    return picture;
}

struct Icons {
    explicit Icons(int size) : file(Draw(FileIcon, size)), folder(Draw(FolderIcon, size)), drive(Draw(DriveIcon, size))
    {
    }
    const YBitmap file, folder, drive;
};

// Lists show hundreds of them: each is drawn once in each size.
const Icons& GetIcons(int size)
{
    // Lock and map are never deleted, so they can still be used while other static objects are
    // destroyed at exit.
    static YLock& lock = *new YLock;
    static std::map<int, Icons>& drawn = *new std::map<int, Icons>;
    const YLockGuard guard(lock);
    // Draws only if the size is new. The reference outlives the lock because a std::map does not
    // move its entries and none is removed.
    return drawn.try_emplace(size, size).first->second;
}

// The average of the pixels of a rectangle, its right and lower end excluded.
YColor GetAverage(const YBitmap& picture, int left, int top, int right, int bottom)
{
    // Colours are weighted by alpha, so that clear pixels do not tint the edges. A pixel of red
    // 200 and alpha 255 beside a clear one gives red 200 and alpha 128.
    uint64_t red = 0, green = 0, blue = 0, alpha = 0;
    for (int y = top; y < bottom; ++y) {
        for (const YColor pixel : std::span(picture.GetRow(y) + left, picture.GetRow(y) + right)) {
            red += uint64_t{pixel.red} * pixel.alpha;
            green += uint64_t{pixel.green} * pixel.alpha;
            blue += uint64_t{pixel.blue} * pixel.alpha;
            alpha += pixel.alpha;
        }
    }
    // Nothing visible, or no pixels at all; both divisions below would have no sense or no
    // divisor.
    if (alpha == 0)
        return {0, 0, 0, 0};
    const uint64_t count = static_cast<uint64_t>(right - left) * static_cast<uint64_t>(bottom - top);
    const auto weighted = [&](uint64_t sum) { return static_cast<uint8_t>((sum + alpha / 2) / alpha); };
    return {weighted(red), weighted(green), weighted(blue), static_cast<uint8_t>((alpha + count / 2) / count)};
}

YBitmap ScaleDown(YBitmap picture, int size)
{
    const int64_t width = picture.GetWidth();
    const int64_t height = picture.GetHeight();
    const int64_t longest = std::max(width, height);
    // Small pictures are not enlarged, so the result can be smaller than the size asked for.
    if (longest <= size || !picture.PreparePixels())
        return picture;
    // The longer side becomes size: 400 x 100 turns into 16 x 4 for 16. The shorter one is kept
    // from rounding to 0.
    YBitmap icon(static_cast<int>(std::max<int64_t>(width * size / longest, 1)),
                 static_cast<int>(std::max<int64_t>(height * size / longest, 1)));
    // Neighbouring rectangles share an edge, so no pixel is left out or counted twice: 10 pixels
    // in 4 parts split at 0, 2, 5, 7 and 10.
    const auto edge = [](int64_t pixels, int index, int count) { return static_cast<int>(pixels * index / count); };
    for (int y = 0; y < icon.GetHeight(); ++y) {
        const int top = edge(height, y, icon.GetHeight());
        const int bottom = edge(height, y + 1, icon.GetHeight());
        for (int x = 0; x < icon.GetWidth(); ++x)
            icon.GetRow(y)[x] =
                GetAverage(picture, edge(width, x, icon.GetWidth()), top, edge(width, x + 1, icon.GetWidth()), bottom);
    }
    return icon;
}

// The last icon of a folder's own. It may come from a photo, and all folders below show it as well.
struct OwnIcon {
    YString path;
    int64_t date = 0;
    int size = 0;
    YBitmap picture;
};

YBitmap ReadOwnIcon(const YString& path, int64_t date, int size)
{
    static YLock& lock = *new YLock;
    static OwnIcon& last = *new OwnIcon;
    const YLockGuard guard(lock);
    // The date makes a changed file load again. If loading throws, the assignment is not reached
    // and the earlier entry stays whole.
    if (!(last.path == path) || last.date != date || last.size != size) {
        YBitmap picture;
        picture.LoadPNGFile(path);
        last = {path, date, size, ScaleDown(std::move(picture), size)};
    }
    // The return value is made before the guard lets go of the lock, so another thread cannot
    // replace the entry meanwhile.
    return last.picture;
}

bool LoadOwnIcon(YString folder, YBitmap& bitmap, int size)
{
    // Starts with the folder itself and climbs until no parent is left; the nearest readable icon
    // wins.
    for (; !folder.IsEmpty(); folder = ExtractFileDirectory(folder)) {
        const YString path = CombinePaths(folder, ".directoryicon");
        const auto date = platform::GetChangeTime(path);
        if (!date)
            continue;
        try {
            bitmap = ReadOwnIcon(path, *date, size);
            return true;
        } catch (const YException&) {
            // A folder above may have a better one.
        }
    }
    return false;
}

bool IsRoot(const YString& path)
{
    const std::vector<YString> roots = platform::ListRoots();
    return path.IsEmpty() || std::find(roots.begin(), roots.end(), path) != roots.end();
}

} // namespace

void GetFileTypeIcon(const YString& path, YBitmap& bitmap, int size)
{
    const bool isFolder = DirectoryExists(path);
    // A path that does not exist leaves the bitmap as it was. An own icon comes before the drive
    // symbol, even for a root.
    if (!PathExists(path) || (isFolder && LoadOwnIcon(path, bitmap, size)))
        return;
    const Icons& icons = GetIcons(size);
    bitmap = !isFolder ? icons.file : IsRoot(path) ? icons.drive : icons.folder;
}
