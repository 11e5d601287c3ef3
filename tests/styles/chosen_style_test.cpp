/*
 * Checks which style a person gets from the stored configuration, the resolution of the desktop
 * and the style files in the data folder. Tests that read files point XDG_DATA_HOME at a temporary
 * folder first, write Style.cfg or .yrf files there, and then make a style and compare its
 * colours, scale, name or message. The files stay for the rest of a test, so the order of the
 * cases matters.
 */
#include "core/data_folder.h"
#include "gui/control_style.h"
#include "resources/built_in_style.h"
#include "styles/chosen_style.h"
#include "styles/style_files.h"
#include "styles/textured_style.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"
#include "tests/support/windows_on_desktop.h"

#include <gtest/gtest.h>

TEST(ChosenStyle, IsWhatThePersonSetUp)
{
    SetBuiltInStyle(GetBuiltInStyle());
    const TemporaryFolder folder;
    const ChangedVariable data("XDG_DATA_HOME", folder.path.string());
    const YColor delivered(0xD2, 0xCE, 0xA7, 0x7C);
    const struct {
        const char* file;
        YColor color;
        // The case without a file has to come first, as the later ones leave Style.cfg in the
        // folder. A stored scale of 1.5 turns 10 into 15; a scale that is no number, or a text
        // that breaks off, leaves the delivered values.
        int scaled;
    } cases[] = {
        {nullptr, delivered, 10},
        {R"(<StyleConfiguration maincolor0="102030FF" ResizeX="1.5"/>)", YColor(0x10, 0x20, 0x30), 15},
        {R"(<StyleConfiguration ResizeX="wide"/>)", delivered, 10},
        {R"(<StyleConfiguration maincolor0=)", delivered, 10},
    };
    for (const auto& [file, color, scaled] : cases) {
        // The stream is a temporary, so the file is written and closed at the end of this
        // statement, before MakeChosenStyle reads it.
        if (file)
            std::ofstream(GetDataFilePath("Style.cfg").ToStdString()) << file;
        const auto style = MakeChosenStyle();
        EXPECT_EQ(dynamic_cast<YTexturedStyle&>(*style).mainColors[0], color) << (file ? file : "no file");
        EXPECT_EQ(style->ScaleX(10), scaled);
    }
}

TEST(ChosenStyle, BeginsAtTheScaleOfTheDesktop)
{
    SetBuiltInStyle(GetBuiltInStyle());
    const TemporaryFolder folder;
    const ChangedVariable data("XDG_DATA_HOME", folder.path.string());
    WindowsOnDesktop screen;
    EXPECT_EQ(MakeChosenStyle()->ScaleX(100), 100);
    constexpr struct {
        int dotsPerInch, scaled;
    } cases[] = {{96, 100}, {143, 125}, {144, 150}, {192, 200}, {288, 200}, {72, 100}};
    for (const auto& [dotsPerInch, scaled] : cases) {
        screen.desktop.SetResolution(dotsPerInch);
        const auto style = MakeChosenStyle();
        EXPECT_EQ(style->ScaleX(100), scaled) << dotsPerInch;
        EXPECT_EQ(style->ScaleY(100), scaled) << dotsPerInch;
    }
    std::ofstream(GetDataFilePath("Style.cfg").ToStdString()) << "<StyleConfiguration/>";
    EXPECT_EQ(MakeChosenStyle()->ScaleX(100), 100) << "a stored style counts as it stands";
}

TEST(ChosenStyle, KeepsTheProportionsOfLettersWhenOnlyTheWidthGrows)
{
    SetBuiltInStyle(GetBuiltInStyle());
    for (const YStdFont font : {YStdFont::Normal, YStdFont::Small}) {
        int widths[2] = {};
        for (const int scale : {1, 2}) {
            YXMLItem configuration;
            // Only the width is scaled, and ResizeY is left out. The same text must come out
            // equally wide at both scales, or its letters would be stretched.
            configuration.SetAttributeInt("ResizeX", scale);
            YTexturedStyle style;
            style.LoadConfiguration(configuration);
            widths[scale - 1] = style.GetFont(font, nullptr, 0).GetTextWidth("-12.0 dB");
        }
        EXPECT_EQ(widths[0], widths[1]);
    }
}

TEST(ChosenStyle, ThatIsMissingOrDamagedIsReplacedWithAWord)
{
    SetBuiltInStyle(GetBuiltInStyle());
    const TemporaryFolder folder;
    const ChangedVariable data("XDG_DATA_HOME", folder.path.string());
    const auto styles = folder.path / "Arbenlo" / "YTexturedStyles";
    std::filesystem::create_directories(styles);
    // Each call uses a new style, so the message belongs to this load alone. The result is the
    // name of the style in use, a colon, and the message, which is empty if all went well.
    const auto load = [] {
        YXMLItem configuration;
        configuration.SetAttribute("Style", "Mine");
        YTexturedStyle style;
        style.LoadConfiguration(configuration);
        return style.GetDefinitionName().ToStdString() + ": " + style.TakeLoadMessage().ToStdString();
    };
    const auto save = [&styles](const char* name, std::span<const uint8_t> bytes) {
        std::ofstream(styles / name)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    };
    const std::string failure = "The style \"Mine\" could not be loaded: ";
    const std::string builtIn = " The built-in style is used instead.";
    EXPECT_EQ(load(), "Silver: " + failure + "There is no such file." + builtIn);
    save("Another.yrf", GetBuiltInStyle());
    EXPECT_EQ(load(), "Another: " + failure + "There is no such file. The style \"Another\" is used instead.");
    // "Another" is still there, so this shows that "Default" is preferred to other styles when the
    // wanted one is missing.
    save("Default.yrf", GetBuiltInStyle());
    EXPECT_EQ(load(), "Default: " + failure + "There is no such file. The style \"Default\" is used instead.");
    // The file now exists but breaks off after 1000 bytes. Then the built-in style steps in,
    // although "Default" and "Another" could still be found.
    save("Mine.yrf", GetBuiltInStyle().first(1000));
    EXPECT_EQ(load(), "Silver: " + failure + "Could not read required data from stream." + builtIn);
    save("Mine.yrf", GetBuiltInStyle());
    EXPECT_EQ(load(), "Mine: ");
}
