/*
 * Checks how a control's help is shown, scrolled and handed on to the browser. The fixture asks a
 * button for its help through the event loop, so that the viewer is open when a test begins. A
 * test then answers the viewer, and the address it wants to open is caught in a static string
 * instead of reaching a browser. Other tests look at the choice of the control that is explained
 * and at scrolling by keys.
 */
#include "richtext/help_page.h"
#include "tests/support/environment.h"
#include "tests/support/styled_window.h"
#include "tests/support/web_page.h"
#include "widgets/button.h"
#include "widgets/dialog_link.h"
#include "widgets/help_viewer.h"
#include "widgets/scroll_bar.h"
#include "widgets/scroller.h"

#include <gmock/gmock.h>

namespace {

// A window that is asked for its help.
struct HelpViewer : testing::Test {
    HelpViewer()
    {
        AddHelpViewer();
        // Static and thus shared by the tests, so it is emptied before each of them.
        opened.clear();
        DialogLink.openPage = [](YControl&, const YString& address) { opened = address.ToStdString(); };
        window = std::make_unique<WidgetWindow<YButton>>(YSize(80, 24), YSharedContentData("Reset"));
        window->widget.SetHelpText("<name>Reset</name> begins anew.");
        platform::EventLoop::Get().Enter([this] { window->widget.ShowHelp(); });
        PlainWindow::Turn();
    }
    // Answers the open viewer, after something else has happened.
    void PressBrowserButton(const std::function<void()>& before)
    {
        YWindowDescriptor* const viewer = window->GetDescriptor()->GetFirstVisibleOwnedWindow();
        ASSERT_TRUE(viewer);
        // Runs while the viewer is still open, so it can change what the viewer refers to before
        // the answer 3 arrives.
        before();
        viewer->EndModal(3);
        PlainWindow::Turn();
    }

    // Has to stand before the variable, whose value is built from the path of this folder.
    TemporaryFolder folder;
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    inline static std::string opened;
    std::unique_ptr<WidgetWindow<YButton>> window;
};

} // namespace

TEST_F(HelpViewer, OpensAPageInTheBrowser)
{
    PressBrowserButton([] {});
    // The address caught is used as the path of a file that holds the page.
    std::ifstream page(opened);
    const std::string html(std::istreambuf_iterator<char>(page), {});
    EXPECT_THAT(RemovePictures(html), testing::HasSubstr("<span class=\"name\">Reset</span> begins anew."));
}

TEST(TitleHelp, IsThatOfWhatStandsBelowIt)
{
    WidgetWindow<YPanel> window(YSize(200, 100), true);
    window.widget.SetCaption("Saturation");
    window.widget.SetCaptionType(YCaptionType::Normal);
    PlainWindow::Turn();
    YXMLItem record;
    // Asked for the caption, it answers with the panel that the caption belongs to. The addresses
    // are compared, so it must be that very panel.
    EXPECT_EQ(&FillHelpRecord(*FindControl(window.widget, "CaptionPanel"), record), &window.widget);
}

TEST(LongHelp, ScrollsByKeysWhicheverButtonHasThem)
{
    const SmallScreen screen;
    YString text;
    for (int i = 0; i < 200; ++i)
        text += "Another line<p>";
    YViewerWindow viewer(nullptr, "help", YSharedContentData::FromSTML(text), {});
    viewer.ShowModeless(nullptr);
    PlainWindow::Turn();
    const YScrollBar& bar = static_cast<YViewer&>(*FindControl(viewer, "viewer")).GetVerticalBar();
    const int page = bar.GetPageSize();
    // The last position at which a page is still full: a maximum of 999 and a page of 300 would
    // give 700.
    const int end = bar.GetMaximum() - page + 1;
    // A step starts where the one before it ended, so their order matters. Down after End checks
    // that the position stays at the end.
    const std::pair<int, int> steps[] = {{platform::KeyPageDown, page},     {platform::KeyUp, page - bar.increase},
                                         {platform::KeyEnd, end},           {platform::KeyDown, end},
                                         {platform::KeyPageUp, end - page}, {platform::KeyHome, 0}};
    for (const auto& [key, position] : steps) {
        PlainWindow::Turn([&, key = key] {
            // Sent to the native window and not to the text, so the keys take the way through
            // whichever control has the focus.
            for (const auto kind : {platform::InputEvent::KeyDown, platform::InputEvent::KeyUp})
                platform::SimulateInput(viewer.GetDescriptor()->GetNativeWindow(), {.kind = kind, .key = key});
        });
        EXPECT_EQ(bar.GetPosition(), position) << key;
    }
}

TEST_F(HelpViewer, ForgetsAControlThatIsGone)
{
    // The button goes while its viewer is open. The same answer that opens a page in the first
    // test must then open none.
    PressBrowserButton([this] { delete &window->widget; });
    EXPECT_EQ(opened, "");
}
