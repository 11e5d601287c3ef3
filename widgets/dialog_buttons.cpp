/*
 * Puts standard buttons into a new layout at the bottom of a window and makes the first the
 * default. The window is the parent of the buttons; the result just refers to them and must not be
 * used after they are gone.
 */
#include "widgets/dialog_buttons.h"

#include "gui/band_layouts.h"
#include "widgets/button.h"

namespace {

constexpr int ButtonHeight = 20;

YButton& AddButton(YControl& window, YLayout& layout, const char* name, YButton::Standard kind)
{
    YButton& button = window.Add<YButton>(name, kind);
    layout.AddControl(button);
    return button;
}

} // namespace

YDialogButtons YDialogButtons::CreateOkCancel(YControl& window, bool withCancel)
{
    YLayout& layout = window.AddLayout<YLayoutBottom>();
    YButton& ok = AddButton(window, layout, "okbutton", YButton::Standard::OK);
    ok.minimalClientSize.height = ButtonHeight;
    ok.MakeDefault();
    // `second` stays null then, so callers must test it.
    if (!withCancel)
        return {layout, ok};
    return {layout, ok, &AddButton(window, layout, "cancelbutton", YButton::Standard::Cancel)};
}

YDialogButtons YDialogButtons::CreateClose(YControl& window)
{
    YLayout& layout = window.AddLayout<YLayoutBottom>();
    YButton& close = AddButton(window, layout, "closebutton", YButton::Standard::Close);
    close.MakeDefault();
    return {layout, close};
}
