/*
 * Checks path functions with tables of input and expected output, then the system folders. The
 * path functions work on text alone, except that a relative path is made absolute from the current
 * directory. The system folders depend on environment variables and on what exists on disk, so
 * that test builds a home folder of its own and points the variables there.
 */
#include "core/path.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"

#include <gtest/gtest.h>

TEST(Path, IsMadeAbsolute)
{
    // Only the relative case needs this: "x\y" becomes the current directory followed by "/x/y".
    // An empty path stays empty.
    const YString here = GetCurrentDirectory();
    const struct {
        YString path, absolute;
    } cases[] = {
        {"C:\\a\\b\\", "C:/a/b"}, {"C:", "C:"}, {"/", "/"}, {"/a/", "/a"}, {"x\\y", here + "/x/y"}, {"", ""},
    };
    for (const auto& [path, absolute] : cases)
        EXPECT_EQ(MakeAbsolutePath(path), absolute) << path.ToStdString();
}

TEST(Path, IsPutTogetherAndCompared)
{
    // Each ".." takes one folder off the base: "C:/a/b" and "../../x" give "C:/x". A base that
    // already ends in ".." has nothing to take off, so "../" and "../x" keep both steps as
    // "../../x".
    const struct {
        YString base, relative, combined;
    } cases[] = {
        {"C:/a/b", "../c", "C:/a/c"},
        {"C:/a/b", "../../x", "C:/x"},
        {"C:/a", "/b", "C:/a/b"},
        {"C:/a", "..", "C:/"},
        {"", "x", "x"},
        {"x", "", "x"},
        {"/a", "../b", "/b"},
        {"../", "../x", "../../x"},
        {"/a/../", "../x", "/a/../../x"},
    };
    for (const auto& [base, relative, combined] : cases)
        EXPECT_EQ(CombinePaths(base, relative), combined) << base.ToStdString() << " and " << relative.ToStdString();

    // Both share "C:/a", so one ".." leaves d and "b/c" follows.
    EXPECT_EQ(MakeRelativePath("C:/a/b/c", "C:/a/d"), "../b/c");
    // Different drives share no start, so the path comes back whole.
    EXPECT_EQ(MakeRelativePath("C:/a", "D:/a"), "C:/a");
    EXPECT_EQ(MakeRelativePath("/a/b", "/a/b"), "");
    // Folder names are compared with case, so B and b count as different folders.
    EXPECT_EQ(MakeRelativePath("/a/B/c", "/a/b"), "../B/c");
}

TEST(Path, IsTakenApart)
{
    // Only the last dot of the file name starts an extension, and a dot in a folder name does not
    // count. Where both separators occur, the backslash decides: "C:\a/b" is cut into "C:" and
    // "a/b".
    const struct {
        YString path, folder, file, name, extension;
    } cases[] = {
        {"C:/x/plug.dll", "C:/x", "plug.dll", "plug", "dll"},
        {"C:/x.y/plug", "C:/x.y", "plug", "plug", ""},
        {"a.tar.gz", "", "a.tar.gz", "a.tar", "gz"},
        {"C:\\a/b", "C:", "a/b", "a/b", ""},
        {"/a", "/", "a", "a", ""},
        {"/", "", "", "", ""},
    };
    for (const auto& [path, folder, file, name, extension] : cases) {
        EXPECT_EQ(ExtractFileDirectory(path), folder) << path.ToStdString();
        EXPECT_EQ(GetFileName(path), file) << path.ToStdString();
        EXPECT_EQ(RemoveExtension(path), name) << path.ToStdString();
        EXPECT_EQ(GetExtension(path), extension) << path.ToStdString();
    }
    EXPECT_EQ(ChangeExtension("C:/x/plug.dll", "yrf"), "C:/x/plug.yrf");
    EXPECT_EQ(ChangeExtension("C:/x.y/plug", "yrf"), "C:/x.y/plug.yrf");
}

TEST(SystemFolders, FollowTheUsersSettings)
{
    const TemporaryFolder home;
    const std::string path = home.path.string();
    // A relative XDG_DATA_HOME does not count, so user data falls back to ".local/share" below
    // HOME. In XDG_DATA_DIRS the empty, the relative and the "/a" entry are passed over for the
    // home folder, where an Arbenlo folder is created below.
    const ChangedVariable variables[] = {{"HOME", path},
                                         {"XDG_DATA_HOME", "relative"},
                                         {"XDG_CONFIG_HOME", path + "/config"},
                                         {"TMPDIR", std::nullopt},
                                         {"XDG_DATA_DIRS", ":x:/a:" + path}};
    std::filesystem::create_directories(home.path / "config");
    std::filesystem::create_directories(home.path / "Arbenlo");
    std::filesystem::create_directories(home.path / "Desktop");
    // The desktop entry is commented out, so the desktop must come from the default below HOME.
    // The documents entry needs both $HOME replaced and the escaped quotes undone.
    home.Write("config/user-dirs.dirs", "# XDG_DESKTOP_DIR=\"/no\"\nXDG_DOCUMENTS_DIR=\"$HOME/My \\\"Papers\\\"\"\n");

    EXPECT_EQ(GetSystemPath(YSystemFolder::UserData), home / ".local/share/Arbenlo");
    EXPECT_EQ(GetSystemPath(YSystemFolder::Data), home / "Arbenlo");
    EXPECT_EQ(GetSystemPath(YSystemFolder::User).ToStdString(), path);
    EXPECT_EQ(GetSystemPath(YSystemFolder::UserDocuments), home / "My \"Papers\"");
    EXPECT_EQ(GetSystemPath(YSystemFolder::UserDesktop), home / "Desktop");
    EXPECT_EQ(GetSystemPath(YSystemFolder::Temporary), "/tmp");
}
