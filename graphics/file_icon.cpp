#include "graphics/file_icon.h"

#include "core/exception.h"
#include "core/file.h"
#include "core/path.h"
#include "graphics/shape.h"
#include "platform/folders.h"

#include <algorithm>
#include <span>

namespace {

// In points of a picture of 16 x 16.
struct Box {
    double left, top, right, bottom, radius;
    YColor color;
};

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
    YBitmap picture(size, size);
    picture.Fill({});
    const double scale = size / 16.0;
    for (const auto& [left, top, right, bottom, radius, color] : boxes)
        Paint(picture, MakeRoundedBox(left * scale, top * scale, right * scale, bottom * scale, radius * scale), color);
    return picture;
}

// Lists show hundreds of them: each is drawn once.
struct Icons {
    explicit Icons(int size) : file(Draw(FileIcon, size)), folder(Draw(FolderIcon, size)), drive(Draw(DriveIcon, size))
    {
    }
    const YBitmap file, folder, drive;
};

const Icons& GetIcons(bool isSmall)
{
    static const Icons& small = *new Icons(16);
    static const Icons& large = *new Icons(32);
    return isSmall ? small : large;
}

bool LoadOwnIcon(YString folder, YBitmap& bitmap)
{
    for (; !folder.IsEmpty(); folder = ExtractFileDirectory(folder)) {
        const YString path = CombinePaths(folder, ".directoryicon");
        if (!PathExists(path))
            continue;
        try {
            bitmap.LoadPNGFile(path);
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
    if (!PathExists(path) || (isFolder && LoadOwnIcon(path, bitmap)))
        return;
    const Icons& icons = GetIcons(size <= 24);
    bitmap = !isFolder ? icons.file : IsRoot(path) ? icons.drive : icons.folder;
}
