#include "core/data_folder.h"
#include "gui/control_style.h"
#include "resources/built_in_style.h"
#include "styles/chosen_style.h"
#include "styles/style_files.h"
#include "styles/textured_style.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"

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
        int scaled;
    } cases[] = {
        {nullptr, delivered, 10},
        {R"(<StyleConfiguration maincolor0="102030FF" ResizeX="1.5"/>)", YColor(0x10, 0x20, 0x30), 15},
        {R"(<StyleConfiguration maincolor0=)", delivered, 10},
    };
    for (const auto& [file, color, scaled] : cases) {
        if (file)
            std::ofstream(GetDataFilePath("Style.cfg").ToStdString()) << file;
        const auto style = MakeChosenStyle();
        EXPECT_EQ(dynamic_cast<YTexturedStyle&>(*style).mainColors[0], color) << (file ? file : "no file");
        EXPECT_EQ(style->ScaleX(10), scaled);
    }
}
