/*
 * Loads the styles that are built along with the test program and checks that each loads under its
 * own name, without a message, and with a full set of icons and cursors. Pictures are compared by
 * their pixels, so one that is missing and drawn as another shows up as a duplicate.
 */
#include "resources/built_in_style.h"
#include "styles/style_files.h"
#include "styles/textured_style.h"
#include "tests/support/environment.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <set>

namespace {

std::string PixelsOf(const YBitmap& picture)
{
    // Reads all rows in one go from the first, so they must lie in memory without gaps.
    const size_t count = static_cast<size_t>(picture.GetWidth()) * static_cast<size_t>(picture.GetHeight());
    return {reinterpret_cast<const char*>(picture.GetRow(0)), count * sizeof(YColor)};
}

} // namespace

// What a definition lacks would otherwise be seen only as a hole in the editor, or as the built-in style in its place.
TEST(DeliveredStyles, AreCompleteAndReadable)
{
    SetBuiltInStyle(GetBuiltInStyle());
    // The styles are looked for beside the running program, so the working directory doesn't
    // matter.
    const auto build = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    const ChangedVariable data("XDG_DATA_HOME", build / "share");
    for (const char* name : {"Silver", "Default"}) {
        YXMLItem configuration;
        configuration.SetAttribute("Style", name);
        YTexturedStyle style;
        style.LoadConfiguration(configuration);
        EXPECT_EQ(style.GetDefinitionName(), name);
        // A style that could not be loaded would be replaced, and the message would say so. The
        // name alone could not tell this for a replacement of the same name.
        EXPECT_EQ(style.TakeLoadMessage(), "");

        std::set<std::string> pictures;
        const auto check = [&pictures](const char* what, const YBitmap& picture, int size) {
            EXPECT_EQ(picture.GetWidth(), size) << what;
            // insert() reports false for pixels that are already in the set, which icons and
            // cursors of one style share.
            EXPECT_TRUE(pictures.insert(PixelsOf(picture)).second) << what << " looks like another one";
        };
        // The index runs along with the names, so the enumerators must count from zero in the
        // order of the names.
        for (int i = 0; const char* icon : StdIconNames.GetNames())
            check(icon, style.GetIcon(static_cast<YStdIcon>(i++), nullptr, 0), 16);
        for (int i = 0; const char* cursor : StdCursorNames.GetNames())
            check(cursor, style.GetCursor(static_cast<YStdCursor>(i++), nullptr, 0).bitmap, 32);
    }
}
