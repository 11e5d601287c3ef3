#pragma once

#include "resources/built_in_style.h"
#include "richtext/stml.h"
#include "styles/style_files.h"
#include "styles/textured_style.h"
#include "tests/support/plain_window.h"
#include "widgets/widget_library.h"

// Plain windows with the product's style, which widgets need.
class StyledGui : public testing::Environment {
public:
    void SetUp() override
    {
        AddRichText();
        AddWidgets();
        SetBuiltInStyle(GetBuiltInStyle());
        YWindows::SetStyleMaker([] {
            auto style = std::make_unique<YTexturedStyle>();
            style->LoadConfiguration(YXMLItem());
            return std::unique_ptr<YControlStyle>(std::move(style));
        });
    }
};
inline testing::Environment* const styledGui = testing::AddGlobalTestEnvironment(new StyledGui);
