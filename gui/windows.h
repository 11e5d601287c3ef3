#pragma once

#include "gui/control_style.h"
#include "gui/window_system.h"

#include <memory>

// What all editors of this library share. It is made with the first window and ends with the module.
class YWindows {
public:
    // Null while there is none. Any thread may ask.
    static YWindows* Get();
    // Makes it when there is none.
    static YWindows& Require();
    // Uses that of another library in this process.
    static void Adopt(YWindows* windows);
    static void End();

    // Makes the default style; set once, while the library is loaded. It may throw.
    using StyleMaker = std::unique_ptr<YControlStyle> (*)();
    static void SetStyleMaker(StyleMaker maker);

    // Made when it is first asked for.
    YControlStyle& GetDefaultStyle();
    // The style looks different now: measures and arranges all windows that have it.
    // Their sizes change with the style's scale.
    void RelayoutStyleUsers(const YControlStyle& style, YPointF growth = {1, 1});

    YWindowSystemX11 windowSystem;

private:
    YWindows();
    ~YWindows();

    std::unique_ptr<YControlStyle> defaultStyle_;
};
