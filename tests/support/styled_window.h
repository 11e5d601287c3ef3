#pragma once

#include "platform/screen.h"
#include "resources/built_in_style.h"
#include "richtext/stml.h"
#include "styles/style_files.h"
#include "styles/textured_style.h"
#include "tests/support/plain_window.h"
#include "widgets/menu.h"
#include "widgets/widget_library.h"

#include <utility>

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

// Of the style that all share: tests that call it end with 1 x 1.
inline void ScaleStyle(YPointF scale)
{
    YXMLItem configuration;
    configuration.SetAttributeDouble("ResizeX", scale.x);
    configuration.SetAttributeDouble("ResizeY", scale.y);
    static_cast<YTexturedStyle&>(YWindows::Require().GetDefaultStyle()).LoadConfiguration(configuration);
}

// One of 1280 x 800 until the end of the test, which may scale the style.
class SmallScreen {
public:
    SmallScreen() = default;
    ~SmallScreen()
    {
        platform::screenWithoutDisplay = before_;
        ScaleStyle({1, 1});
    }
    SmallScreen(const SmallScreen&) = delete;
    SmallScreen& operator=(const SmallScreen&) = delete;

private:
    YSize before_ = std::exchange(platform::screenWithoutDisplay, {1280, 800});
};

// The menu that is open and isn't below another one; null: none.
inline YMenu* FindOpenMenu()
{
    for (YWindowDescriptor* const each : YWindows::Require().windowSystem.GetWindows()) {
        auto* const menu = dynamic_cast<YMenu*>(dynamic_cast<YControl*>(&each->GetRoot()));
        if (menu && each->IsVisible())
            return menu;
    }
    return nullptr;
}

// A window with one widget, whose changes it counts. Points are in the widget.
template<class Widget>
class WidgetWindow final : public PlainWindow {
public:
    template<class... Args>
    explicit WidgetWindow(YSize size, Args&&... args) : widget(Add<Widget>("", std::forward<Args>(args)...))
    {
        widget.OnChange.AddHandler(*this, &WidgetWindow::HearChange);
        widget.YControl::SetSize(size);
        ShowModeless(nullptr);
        widget.YControl::SetSize(size); // also where that is less than it likes
        Turn();
    }

    bool Send(platform::InputEvent::Kind kind, YPoint point, uint8_t modifiers = 0)
    {
        WaitUntilPressesCount();
        const YPoint position = widget.GetPositionInWindow();
        return Do({.kind = kind, .point = {position.x + point.x, position.y + point.y}, .modifiers = modifiers});
    }
    void TurnWheel(YPoint point, int notches)
    {
        WaitUntilPressesCount();
        const YPoint position = widget.GetPositionInWindow();
        Do({.kind = platform::InputEvent::MouseWheel,
            .point = {position.x + point.x, position.y + point.y},
            .wheel = 120 * notches});
    }
    void Drag(YPoint from, YPoint to)
    {
        Send(platform::InputEvent::LeftDown, from);
        Send(platform::InputEvent::MouseMove, to);
        Send(platform::InputEvent::LeftUp, to);
    }
    void ClickAt(YPoint point, uint8_t modifiers = 0)
    {
        Send(platform::InputEvent::LeftDown, point, modifiers);
        Send(platform::InputEvent::LeftUp, point, modifiers);
    }
    void TypeText(const char16_t* text)
    {
        for (; *text; ++text)
            Do({.kind = platform::InputEvent::Character, .character = *text});
    }
    int TakeChanges() { return std::exchange(changes_, 0); }

    Widget& widget;

private:
    void HearChange(const YOnNotifyParams&) { ++changes_; }

    int changes_ = 0;
};
