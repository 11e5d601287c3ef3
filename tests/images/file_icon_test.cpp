/*
 * Asks for the icons of real paths in a temporary folder and tells them apart by their pixels. A
 * folder's picture comes from a .directoryicon file, and the same file is later overwritten to
 * check scaling and that the new picture is used.
 */
#include "graphics/bitmap.h"
#include "graphics/file_icon.h"
#include "tests/support/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

// The colour in the middle, or 0 when no picture came.
uint32_t GetMiddle(const YString& path, int size = 16)
{
    YBitmap icon;
    GetFileTypeIcon(path, icon, size);
    // The column serves as the row too, so the icon must be taller than half its width.
    const int middle = icon.GetWidth() / 2;
    return icon.IsEmpty() ? 0 : icon.GetRow(middle)[middle].Value();
}

} // namespace

TEST(FileIcon, TellsWhatAPathIs)
{
    const TemporaryFolder folder;
    std::filesystem::create_directories(folder.path / "own/a");
    std::filesystem::create_directories(folder.path / "broken");
    folder.Write("file", "");
    folder.Write("broken/.directoryicon", "no picture");
    YBitmap own(3, 3);
    own.Fill({1, 2, 3});
    own.SavePNGFile(folder / "own/.directoryicon");

    // An unreadable picture has to fall back to the plain folder icon.
    const uint32_t plain = GetMiddle(folder / "broken");
    EXPECT_NE(GetMiddle(folder / "file"), plain);
    EXPECT_NE(GetMiddle("/"), plain);
    EXPECT_EQ(GetMiddle(""), GetMiddle("/"));
    // The folder has no picture itself; the one beside it in the parent counts.
    EXPECT_EQ(GetMiddle(folder / "own/a"), own.GetRow(0)->Value());
    EXPECT_EQ(GetMiddle(folder / "missing"), 0u);

    // A larger picture shrinks, transparent parts don't tint its edges, and a new one replaces it.
    own.SetSize(60, 30);
    // Three source columns make one of the 20. Column 5 covers 15 to 17, of which only 17 is
    // opaque, so its alpha is 255 / 3 = 85, while its colour shows none of the hidden green.
    own.Fill({0, 200, 0, 0});
    for (int y = 0; y < 30; ++y)
        std::fill_n(own.GetRow(y) + 17, 43, YColor(100, 50, 25));
    own.SavePNGFile(folder / "own/.directoryicon");
    YBitmap icon;
    GetFileTypeIcon(folder / "own/a", icon, 20);
    EXPECT_EQ(icon.GetWidth(), 20);
    EXPECT_EQ(icon.GetHeight(), 10);
    EXPECT_EQ(icon.GetRow(9)[4].alpha, 0);
    EXPECT_EQ(icon.GetRow(9)[5], YColor(100, 50, 25, 85));
    EXPECT_EQ(icon.GetRow(9)[6], YColor(100, 50, 25));

    for (const int size : {24, 25}) {
        GetFileTypeIcon(folder / "file", icon, size);
        EXPECT_EQ(icon.GetWidth(), size);
    }
}
