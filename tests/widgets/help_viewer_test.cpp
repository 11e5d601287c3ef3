#include "tests/support/environment.h"
#include "tests/support/styled_window.h"
#include "tests/support/temporary_folder.h"
#include "widgets/button.h"
#include "widgets/help_viewer.h"

#include <gmock/gmock.h>

namespace {

// A window that is asked for its help.
struct HelpViewer : testing::Test {
    HelpViewer()
    {
        AddHelpViewer();
        folder.Write("xdg-open", "#!/bin/sh\n");
        std::filesystem::permissions(folder.path / "xdg-open", std::filesystem::perms::owner_all);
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
    std::string ReadPage() const
    {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder.path)) {
            if (entry.path().extension() == ".htm")
                return folder.Read(std::filesystem::relative(entry.path(), folder.path));
        }
        return {};
    }

    TemporaryFolder folder;
    ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    ChangedVariable path{"PATH", folder.path.string() + ":" + std::getenv("PATH")};
    std::unique_ptr<WidgetWindow<YButton>> window;
};

} // namespace

TEST_F(HelpViewer, WritesAPageForTheBrowser)
{
    PressBrowserButton([] {});
    EXPECT_THAT(ReadPage(), testing::HasSubstr("<span class=\"name\">Reset</span> begins anew."));
}

TEST_F(HelpViewer, ForgetsAControlThatIsGone)
{
    PressBrowserButton([this] { delete &window->widget; });
    EXPECT_EQ(ReadPage(), "");
}
