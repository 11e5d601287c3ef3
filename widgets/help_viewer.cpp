#include "widgets/help_viewer.h"

#include "core/format.h"
#include "gui/forced_cursor.h"
#include "gui/help_link.h"
#include "gui/window_descriptor.h"
#include "richtext/help_page.h"
#include "streams/xml_item.h"
#include "widgets/button.h"
#include "widgets/dialog_buttons.h"
#include "widgets/scroller.h"

namespace {

constexpr int LeastWidth = 400;

void ShowHelpViewer(YControl& owner, const YSharedContentData& content)
{
    const YForcedCursor own({});
    YViewerWindow window(&owner, "help", content, {});
    window.GetDescriptor()->savesState = false;
    window.ShowModal(&owner);
}

void ShowHelp(YControl& control, bool sayWhenNone)
{
    YXMLItem record;
    YControl& helped = FillHelpRecord(control, record);
    const YString page = MakeHelpPage(record, CollectHelp(helped));
    if (!page.IsEmpty())
        ShowHelpViewer(helped.GetWindow(), YSharedContentData::FromSTML(page));
    else if (sayWhenNone)
        ShowHelpViewer(helped.GetWindow(),
                       {Translate("Sorry, no help is defined for this control."), YTextLayout::OneLine});
}

} // namespace

YViewerWindow::YViewerWindow(YControl* owner, const YString& name, const YSharedContentData& content,
                             const YString& title)
    : YWindow(owner, name, title.IsEmpty() ? Translate("Information") : title)
{
    minimalClientSize.width = LeastWidth;
    SetCaptionButtons(CloseButton);
    YViewer& viewer = Add<YViewer>("viewer", content, true);
    viewer.SetControlType(YControlType::NoBackground);
    SetClientControl(&viewer);
    YDialogButtons::CreateOkCancel(*this, false);
}

void AddHelpViewer()
{
    HelpLink.showHelp = ShowHelp;
}
