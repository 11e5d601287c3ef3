/*
 * Shows the help of a control in a modal window and, on request, as a web page. ShowHelp fills a
 * record, makes a page from it and opens a YViewerWindow; if that closes with BrowserResult,
 * OpenDocumentation writes the HTML and opens it through DialogLink. HelpLink leads here only
 * after AddHelpViewer has been called.
 */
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
#include "widgets/scroll_bar.h"
#include "widgets/scroller.h"

#include <algorithm>

namespace {

constexpr int LeastWidth = 400;
// Must differ from what the other ways to close the window answer, since this number alone leads
// to the browser.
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
    // The name stands in the path twice: for Mixer it ends in Mixer/Mixer_documentation.htm. The
    // folder has to exist before the page is written.
    const YString path = CombinePaths(folder, name + "_documentation.htm");
    YFile::CreatePath(folder);
    GenerateDocumentation(control, path);
    DialogLink.openPage(control.GetWindow(), path);
}

void ShowHelp(YControl& control, bool sayWhenNone)
{
    YXMLItem record;
    // What follows works with the control that FillHelpRecord answers, not with the one passed in.
    // The watch turns empty if that control is destroyed, which can happen while the modal window
    // is open.
    const YControlWatch helped = &FillHelpRecord(control, record);
    const YString page = MakeHelpPage(record, CollectHelp(*helped));
    if (page.IsEmpty()) {
        if (sayWhenNone)
            ShowHelpViewer(helped->GetWindow(),
                           {Translate("Sorry, no help is defined for this control."), YTextLayout::OneLine}, false);
        return;
    }
    // `helped` is tested after the viewer has closed, not before, because only then is it known
    // whether the control outlived it.
    if (!ShowHelpViewer(helped->GetWindow(), YSharedContentData::FromSTML(page), true) || !helped)
        return;
    // A YException from making the folder or the page ends in a message instead of leaving the
    // help handler.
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
      buttons(YDialogButtons::CreateOkCancel(*this, false)), viewer_(Add<YViewer>("viewer", content, true))
{
    minimalClientSize.width = LeastWidth;
    SetCaptionButtons(CloseButton);
    viewer_.SetControlType(YControlType::NoBackground);
    SetClientControl(&viewer_);
}

// The keys that go up and down are for the text, whichever button has the keyboard.
bool YViewerWindow::PreviewEvent(YControl* addressee, const YSystemEvent& event)
{
    using namespace platform;
    static constexpr int Keys[] = {KeyUp, KeyDown, KeyPageUp, KeyPageDown, KeyHome, KeyEnd};
    YScrollBar& bar = viewer_.GetVerticalBar();
    // Sent straight to the bar, so the addressee does not see the key. While the bar is disabled
    // the keys take their usual way.
    if (event.IsKey() && bar.IsEnabled() && std::find(std::begin(Keys), std::end(Keys), event.key) != std::end(Keys))
        return bar.OnEvent(event);
    return YWindow::PreviewEvent(addressee, event);
}

void AddHelpViewer()
{
    HelpLink.showHelp = ShowHelp;
}
