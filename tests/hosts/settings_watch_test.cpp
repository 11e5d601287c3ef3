#include "hosts/settings_watch.h"
#include "plugin/crestura_plugin.h"
#include "tests/hosts/fake_editor.h"
#include "tests/support/environment.h"
#include "tests/support/temporary_folder.h"

#include <gtest/gtest.h>
#include <thread>

// A plug-in whose editor is open.
struct SettingsWatch : testing::Test {
    SettingsWatch() { plugin->SetEditorOpen(true); }

    const WithEditor editor;
    const TemporaryFolder folder;
    const ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    const std::unique_ptr<YAudioPlugin> plugin = CreateCresturaPlugin();
};

// "Auto" measures for seconds after the click. Then the host hears of the gain, and may save its project.
TEST_F(SettingsWatch, TellsWhatHasChangedSinceTheHostLastHeard)
{
    for (const bool changes : {false, true}) {
        YSettingsWatch watch;
        EXPECT_FALSE(watch.TakeChange(*plugin));
        plugin->SetParameter(0, changes ? 0.3 : 0.4);
        watch.OnHostKnows();
        std::this_thread::sleep_for(std::chrono::milliseconds(600));
        EXPECT_FALSE(watch.TakeChange(*plugin));
        platform::EventLoop::Get().NoteAction();
        plugin->SetAGC(changes);
        EXPECT_EQ(watch.End(*plugin), changes);
    }
}

// People wait behind a progress window, with their hands at rest.
TEST_F(SettingsWatch, TellsWhatALongOperationChanges)
{
    YSettingsWatch watch;
    bool goesOn = false;
    platform::EventLoop::Get().Enter([&] {
        platform::EventLoop::Get().WaitUntil(plugin.get(), [&] { return goesOn; });
        plugin->SetAGC(true);
    });
    EXPECT_FALSE(watch.TakeChange(*plugin));
    goesOn = true;
    platform::EventLoop::Get().Serve();
    EXPECT_TRUE(watch.End(*plugin));
}

// Automation moves parameters meanwhile. Who then looks at a menu has changed nothing.
TEST_F(SettingsWatch, LeavesOutParameters)
{
    for (const bool changes : {false, true}) {
        YSettingsWatch watch;
        EXPECT_FALSE(watch.TakeChange(*plugin));
        for (int i = 0; plugin->GetParameterID(i).FindNoCase("controller") < 0; ++i)
            plugin->SetParameter(i, changes ? 0.3 : 0.7);
        platform::EventLoop::Get().NoteAction();
        plugin->SetAGC(changes);
        EXPECT_EQ(watch.End(*plugin), changes);
    }
}
