/*
 * Builds plugin editors with a fake window and checks when they are created, how large they are
 * and what they redraw. ServedLoop installs a maker that hands out Editor and declares the event
 * loop served, so the test's own thread acts as the editor's. Changes to the plugin wait as events
 * until ServeUntil processes them, and Panel records which parameters were then refreshed.
 */
#include "core/editor_link.h"
#include "plugin/configuration.h"
#include "tests/hosts/fake_editor.h"
#include "tests/support/product.h"

#include <functional>
#include <thread>

namespace {

class Editor final : public FakeEditor {
public:
    explicit Editor(YAudioPlugin& plugin) : plugin_(plugin) {}
    void CreateContents() override { onCreate(plugin_); }
    void Relayout() override { ++layouts; }
    int GetScreenWidth() override { return 1920; }

    // Static, because the plugin makes its editor through the maker and a test has to choose the
    // contents beforehand.
    static inline std::function<void(YAudioPlugin&)> onCreate;
    static inline int layouts = 0;

private:
    YAudioPlugin& plugin_;
};

// The editor's thread is the test's.
struct ServedLoop {
    ServedLoop()
    {
        EditorLink.isLoopServed = [] { return true; };
        // Replaces what the last test left, which may refer to local variables that are gone.
        Editor::onCreate = [](YAudioPlugin&) {};
        SetPluginEditorMaker(
            [](YAudioPlugin& plugin) -> std::unique_ptr<YPluginEditor> { return std::make_unique<Editor>(plugin); });
    }
    ~ServedLoop()
    {
        SetPluginEditorMaker(nullptr);
        EditorLink = {};
    }
    template<class Condition>
    static bool ServeUntil(Condition condition)
    {
        // Gives up after 1000 rounds of 5 ms, so a missing event fails the test after some 5
        // seconds instead of hanging it.
        for (int i = 0; i < 1000 && !condition(); ++i) {
            YEventProcessor::Global().ProcessPendingEvents();
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        }
        return condition();
    }
};

// ServedLoop comes first, so the maker is set before Product is built and removed after it is
// destroyed.
struct EditorThreads : ServedLoop, Product {};

class Panel final : public YParameterControls {
public:
    void RefreshBoundParameter(int index) override { refreshed.push_back(index); }
    void Relayout() override {}
    void Actualise() override {}

    std::vector<int> refreshed;
};

} // namespace

TEST_F(EditorThreads, IsBuiltOnce)
{
    Editor::onCreate = [](YAudioPlugin&) { throw YException("no picture"); };
    EXPECT_FALSE(plugin->DoCreateEditor());
    EXPECT_EQ(plugin->GetEditor(), nullptr);

    int builds = 0;
    Editor::onCreate = [&](YAudioPlugin& owner) {
        ++builds;
        EXPECT_FALSE(owner.DoCreateEditor()) << "contents ask for the editor that they are in";
    };
    EXPECT_TRUE(plugin->DoCreateEditor());
    YPluginEditor* const editor = plugin->GetEditor();
    EXPECT_TRUE(plugin->CreateEditor());
    EXPECT_EQ(plugin->GetEditor(), editor);
    // One build from DoCreateEditor and one from CreateEditor, which renews the contents in the
    // same window.
    EXPECT_EQ(builds, 2);

    const auto build = std::exchange(Editor::onCreate, [](YAudioPlugin&) { throw YException("no memory"); });
    EXPECT_FALSE(plugin->CreateEditor());
    Editor::onCreate = build;
    // The failed build left an editor without contents, so this call builds them, and the next has
    // nothing to do.
    EXPECT_TRUE(plugin->DoCreateEditor()) << "the window is there, its contents aren't";
    EXPECT_FALSE(plugin->DoCreateEditor());
    EXPECT_EQ(builds, 3);
}

TEST_F(EditorThreads, TellsTheParametersThatItStands)
{
    struct Adapter final : YAutomationAdapter {
        void ConnectEditor() override { ++connections; }
        int connections = 0;
    };
    auto* const adapter = new Adapter;
    plugin->AddAutomationAdapter(YAutomationAdapterPtr(adapter));
    ASSERT_TRUE(plugin->DoCreateEditor());
    ASSERT_TRUE(plugin->CreateEditor());
    // Each build connects the parameters again.
    EXPECT_EQ(adapter->connections, 2);
}

TEST_F(EditorThreads, HasTheSizeThatTheUserLikes)
{
    ASSERT_TRUE(plugin->DoCreateEditor());
    plugin->GetEditor()->SetSize({640, 480});
    EXPECT_EQ(plugin->GetEditorSize(), (YEditorSize{640, 480}));
    plugin->SaveCurrentSizeAsDefault();
    plugin->GetEditor()->SetSize({700, 500});
    // The saved default goes before the present size of the window.
    EXPECT_EQ(plugin->GetEditorSize(), (YEditorSize{640, 480}));
    YPluginConfiguration::SaveDefaultSize(plugin->pluginName, {5000, 100});
    // A size that doesn't fit is corrected: the width to 1920 - 32 = 1888, the height up to 200.
    EXPECT_EQ(plugin->GetEditorSize(), (YEditorSize{1888, 200}));
}

TEST_F(EditorThreads, ShowsWhatHasChanged)
{
    Panel panel;
    Get().GetMasterHost().panel = &panel;
    ASSERT_TRUE(plugin->DoCreateEditor());
    plugin->SetEditorOpen(true);
    ASSERT_TRUE(ServeUntil([] { return Editor::layouts > 0; })) << "for the first time";
    panel.refreshed.clear();
    // Three changes before the loop runs are one refresh of parameter 1.
    for (const double value : {0.1, 0.2, 0.3})
        plugin->SetParameter(Find("Dry/wet"), value);
    EXPECT_TRUE(ServeUntil([&] { return !panel.refreshed.empty(); }));
    EXPECT_EQ(panel.refreshed, std::vector{1});

    Editor::layouts = 0;
    ASSERT_TRUE(Load("<settings Version=\"1\"/>"));
    // Loading lays the editor out anew and refreshes five more times, which makes 6 with the one
    // from before.
    EXPECT_TRUE(ServeUntil([&] { return Editor::layouts > 0 && panel.refreshed.size() == 6; }));
    // The panel is a local variable, so the host has to let go of it here.
    Get().GetMasterHost().panel = nullptr;
}
