/*
 * Checks how YPluginConfiguration keeps settings and what it does with a file that is damaged or
 * can't be read. Tests write through the setters, through Change or straight to the disk, and read
 * back with the getters. The fixture points XDG_DATA_HOME to a new folder for each test, so every
 * one starts from the defaults.
 */
#include "plugin/configuration.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"

#include <gtest/gtest.h>

namespace {

using Configuration = YPluginConfiguration;

struct PluginConfiguration : testing::Test {
    // Must stay before data, whose initializer uses its path.
    TemporaryFolder folder;
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
};

} // namespace

TEST_F(PluginConfiguration, KeepsWhatWasSet)
{
    EXPECT_FALSE(Configuration::GetSurround());
    EXPECT_TRUE(Configuration::GetConfirmationEnabled());
    Configuration::SetSurround(true);
    Configuration::SetConfirmationEnabled(false);
    EXPECT_TRUE(Configuration::GetSurround());
    EXPECT_FALSE(Configuration::GetConfirmationEnabled());

    // The argument is the answer for a mode that was never set.
    EXPECT_EQ(Configuration::GetEditorMode(1), 1);
    Configuration::SetEditorMode(2);
    EXPECT_EQ(Configuration::GetEditorMode(1), 2);
    Configuration::SaveDefaultSize("Y Crestura", {600, 400});
    // The space in the name doesn't count, so both spellings find the same size.
    EXPECT_EQ(Configuration::GetDefaultSize("YCrestura"), (YEditorSize{600, 400}));
    Configuration::ClearDefaultSize("YCrestura");
    EXPECT_EQ(Configuration::GetDefaultSize("YCrestura"), YEditorSize());
}

TEST_F(PluginConfiguration, ReadsWhatOthersWrote)
{
    Configuration::Change(Configuration::Own, [](YXMLItem& item) {
        item.SetAttribute("DefaultSizeA", "600;400");
        item.SetAttribute("DefaultSizeB", "wide");
        item.SetAttribute("EditorMode", "Grid");
    });
    EXPECT_EQ(Configuration::GetDefaultSize("A"), (YEditorSize{600, 400}));
    EXPECT_EQ(Configuration::GetDefaultSize("B"), YEditorSize());
    // The attribute exists, so text that is no number gives 0 and not the default of 1.
    EXPECT_EQ(Configuration::GetEditorMode(1), 0);
}

TEST_F(PluginConfiguration, PutsADamagedFileAside)
{
    const std::string damaged = "<Configuration Surround=\"1\" <<";
    const std::string file = "Arbenlo/YPluginConfiguration.xml";
    std::filesystem::create_directories(folder.path / "Arbenlo");
    // In the second round .damaged is taken, so the file goes to .damaged2.
    for (const char* aside : {".damaged", ".damaged2"}) {
        folder.Write(file, damaged);
        EXPECT_FALSE(Configuration::GetSurround());
        EXPECT_EQ(folder.Read(file), damaged) << "reading changes nothing";
        // The first write moves the damaged file away and starts a new one.
        Configuration::SetConfirmationEnabled(false);
        EXPECT_EQ(folder.Read(file + aside), damaged);
        EXPECT_FALSE(Configuration::GetConfirmationEnabled());
    }
}

TEST_F(PluginConfiguration, LeavesAFileAloneThatItCantRead)
{
    const std::filesystem::path path = Configuration::GetPath(Configuration::Own).ToStdString();
    // Unlike a damaged file, this one isn't moved: the setter throws.
    std::filesystem::create_directory(path); // nobody can read a folder as a file
    EXPECT_ANY_THROW(Configuration::SetEditorMode(2));
    EXPECT_TRUE(std::filesystem::is_directory(path));
}
