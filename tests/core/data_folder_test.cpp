/*
 * Checks that data paths lie below XDG_DATA_HOME, that the folder for a data file exists once its
 * path was asked for, and that documentation is read as clean lines.
 */
#include "core/data_folder.h"
#include "core/file.h"
#include "core/path.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"

#include <gtest/gtest.h>

TEST(DataFolders, AreMadeForTheUser)
{
    const TemporaryFolder folder;
    const ChangedVariable data("XDG_DATA_HOME", folder.path.string());
    const YString file = GetDataFilePath("Style.cfg");
    EXPECT_EQ(GetFileName(file), "Style.cfg");
    EXPECT_TRUE(DirectoryExists(ExtractFileDirectory(file)));
    EXPECT_EQ(GetGlobalDataPath(), folder / "Arbenlo/Data");

    EXPECT_EQ(LoadDocumentation("Missing"), "");
    std::filesystem::create_directory(folder.path / "Arbenlo/Data/Doc");
    // The length of 5 keeps the zero byte in the string; on reading, that zero and the CR LF pair
    // each become one line feed.
    folder.Write("Arbenlo/Data/Doc/Piece.txt", std::string("a\0b\r\n", 5));
    EXPECT_EQ(LoadDocumentation("Piece"), "a\nb\n");
}
