/*
 * Shows a colour on a button and, in the derived class, lets a person choose another one. The
 * colour lives in a value reference, which may be bound to a variable elsewhere. While the modal
 * window is open, each change in its editor goes through HearEditor into that reference at once,
 * so cancelling has to put the old colour back.
 */
#include "graphs/color_button.h"

#include "core/format.h"
#include "graphs/color_editor.h"
#include "gui/control_style.h"
#include "gui/control_watch.h"
#include "gui/window_descriptor.h"
#include "streams/xml_item.h"
#include "widgets/dialog_buttons.h"

namespace {

constexpr YSize SwatchSize = {32, 16};
constexpr int SwatchBorder = 4;

} // namespace

YColorButton::YColorButton(YControl* parent, const YString& name, const YValueRef<YColor>& color)
    : YButton(parent, name, YSharedContentData()), color_(color)
{
}

void YColorButton::SetColor(YColor color)
{
    if (color_.Set(color))
        Invalidate();
}

void YColorButton::BindColor(const YValueRef<YColor>& color)
{
    if (color_.Bind(color))
        Invalidate();
}

void YColorButton::LoadFromXml(const YXMLItem& element)
{
    YButton::LoadFromXml(element);
    // GetCachedAttribute takes no name: it relies on the HasAttribute call right before it, so
    // nothing may come between the two.
    if (element.HasAttribute("color"))
        SetColor(ParseHexColor(element.GetCachedAttribute()));
}

bool YColorButton::SaveState(YXMLItem& element)
{
    YControl::SaveState(element);
    element.SetAttribute("color", GetShownColor().ToHexString());
    return true;
}

void YColorButton::LoadState(const YXMLItem& element)
{
    YControl::LoadState(element);
    if (element.HasAttribute("color"))
        SetColor(ParseHexColor(element.GetCachedAttribute()));
}

YSize YColorButton::GetContentSize()
{
    return {GetStyle().ScaleX(SwatchSize.width), GetStyle().ScaleY(SwatchSize.height)};
}

void YColorButton::Paint(YDrawer& drawer)
{
    const YRect client = GetClientRect();
    const YRect frame = {client.left + SwatchBorder, client.top + SwatchBorder, client.right - SwatchBorder,
                         client.bottom - SwatchBorder};
    const YColor edge = drawer.GetStyleColor(YStdColor::Shape);
    drawer.Rectangle(frame, edge, YColorOp::Alphablend);
    // The colour gets the alpha of the frame in place of its own, so even one that is fully
    // transparent can be recognised here.
    drawer.FillRectangle({frame.left + 1, frame.top + 1, frame.right - 1, frame.bottom - 1},
                         GetShownColor().WithAlpha(edge.alpha), YColorOp::Alphablend);
}

// --- Choosing

void YColorSelectButton::Click(YPoint point)
{
    // Handlers of the click, and whatever happens while the window is open, may delete this
    // button. The watch is asked after both, before a member is touched again.
    const YControlWatch self = this;
    YButton::Click(point);
    if (!self)
        return;
    // Has to be read before the window opens, since HearEditor overwrites it.
    const YColor old = GetShownColor();
    YWindow window(this, GetID() + "Editor", Translate("Select a color"));
    window.GetDescriptor()->closesOnFocusLoss = false;
    YColorEditor& editor = window.Add<YColorEditor>("editor", old);
    window.SetClientControl(&editor);
    YDialogButtons::CreateOkCancel(window);
    editor.OnChange.AddHandler(*this, &YColorSelectButton::HearEditor);
    const bool isChosen = window.ShowModal(this) == static_cast<int>(YModalValue::OK);
    if (!self)
        return;
    // The editor takes typed digits only on Enter. Without this call, digits that were typed just
    // before OK would be lost.
    if (isChosen)
        editor.TakeDigits();
    SetColor(isChosen ? editor.GetEditedColor() : old);
    // Posted after cancelling as well: listeners have heard of the colours tried in between and
    // must learn that the old one is back.
    PostChanged();
}

void YColorSelectButton::HearEditor(const YOnNotifyParams& params)
{
    // The cast holds because Click attaches this handler to the editor and to nothing else.
    SetColor(static_cast<YColorEditor*>(params.sender)->GetEditedColor());
    PostChanged();
}
