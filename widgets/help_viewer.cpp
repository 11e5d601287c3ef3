#include "widgets/help_viewer.h"

#include "core/data_folder.h"
#include "core/exception.h"
#include "core/file.h"
#include "core/format.h"
#include "core/path.h"
#include "gui/forced_cursor.h"
#include "gui/help_link.h"
#include "gui/layout.h"
#include "gui/window_descriptor.h"
#include "richtext/documentation.h"
#include "richtext/help_page.h"
#include "streams/xml_item.h"
#include "widgets/button.h"
#include "widgets/dialog_link.h"
#include "widgets/scroller.h"

namespace {

constexpr int LeastWidth = 400;
constexpr int BrowserResult = 3;

void AddBrowserButton(YViewerWindow& window)
{
    YButton& button = window.Add<YButton>(
        "Generate", YSharedContentData(Translate("View in web browser"), YTextLayout::OneLine | YTextLayout::Center));
    button.modalValue = BrowserResult;
    button.SetHelpText(Translate(
        "<name>View in web browser button</name> generates the documentation as HTML and opens it in your web browser. "
        "There you choose the size of the letters, and you can read it offline without the software, on a mobile for "
        "instance."));
    window.buttons.layout.InsertControl(0, button);
}

// Answers whether the person wants to read on in the web browser.
bool ShowHelpViewer(YControl& owner, const YSharedContentData& content, bool hasBrowserButton)
{
    const YForcedCursor own({});
    YViewerWindow window(&owner, "help", content, {});
    window.GetDescriptor()->savesState = false;
    if (hasBrowserButton)
        AddBrowserButton(window);
    return window.ShowModal(&owner) == BrowserResult;
}

void OpenDocumentation(YControl& control)
{
    const YString name = GetDocumentationName(control);
    const YString folder = CombinePaths(GetDataPath("Documentations"), name);
    const YString path = CombinePaths(folder, name + "_documentation.htm");
    YFile::CreatePath(folder);
    GenerateDocumentation(control, path);
    DialogLink.openPage(control.GetWindow(), path);
}

void ShowHelp(YControl& control, bool sayWhenNone)
{
    YXMLItem record;
    const YControlWatch helped = &FillHelpRecord(control, record);
    const YString page = MakeHelpPage(record, CollectHelp(*helped));
    if (page.IsEmpty()) {
        if (sayWhenNone)
            ShowHelpViewer(helped->GetWindow(),
                           {Translate("Sorry, no help is defined for this control."), YTextLayout::OneLine}, false);
        return;
    }
    if (!ShowHelpViewer(helped->GetWindow(), YSharedContentData::FromSTML(page), true) || !helped)
        return;
    try {
        OpenDocumentation(*helped);
    } catch (const YException& exception) {
        DialogLink.showError(helped->GetWindow(), exception.message);
    }
}

} // namespace

YViewerWindow::YViewerWindow(YControl* owner, const YString& name, const YSharedContentData& content,
                             const YString& title)
    : YWindow(owner, name, title.IsEmpty() ? Translate("Information") : title),
      buttons(YDialogButtons::CreateOkCancel(*this, false))
{
    minimalClientSize.width = LeastWidth;
    SetCaptionButtons(CloseButton);
    YViewer& viewer = Add<YViewer>("viewer", content, true);
    viewer.SetControlType(YControlType::NoBackground);
    SetClientControl(&viewer);
}

void AddHelpViewer()
{
    HelpLink.showHelp = ShowHelp;
}
