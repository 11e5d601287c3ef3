#include "tests/support/environment.h"
#include "tests/support/styled_window.h"
#include "tests/support/web_page.h"
#include "widgets/button.h"
#include "widgets/dialog_link.h"
#include "widgets/help_viewer.h"

#include <gmock/gmock.h>

namespace {

// A window that is asked for its help.
struct HelpViewer : testing::Test {
    HelpViewer()
    {
        AddHelpViewer();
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
        before();
        viewer->EndModal(3);
        PlainWindow::Turn();
    }

    TemporaryFolder folder;
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    inline static std::string opened;
    std::unique_ptr<WidgetWindow<YButton>> window;
};

} // namespace

TEST_F(HelpViewer, OpensAPageInTheBrowser)
{
    PressBrowserButton([] {});
    std::ifstream page(opened);
    const std::string html(std::istreambuf_iterator<char>(page), {});
    EXPECT_THAT(RemovePictures(html), testing::HasSubstr("<span class=\"name\">Reset</span> begins anew."));
}

TEST_F(HelpViewer, ForgetsAControlThatIsGone)
{
    PressBrowserButton([this] { delete &window->widget; });
    EXPECT_EQ(opened, "");
}
