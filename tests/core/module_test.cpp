/*
 * Follows the shared module from the first user that makes it to the last one that lets it go,
 * then its services by name and the loading of libraries. The fixture installs a maker for a test
 * module that logs its steps in one string, so a single comparison checks both what happened and
 * in which order. Release callbacks write to the same log.
 */
#include "core/data_folder.h"
#include "core/dynamic_library.h"
#include "core/library_life.h"
#include "core/module.h"
#include "core/module_user.h"
#include "core/path.h"
#include "tests/support/failure.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <string>
#include <thread>

namespace {

// The test module and the release callbacks append here, and the tests compare the whole string,
// so the fixture must empty it before each test.
std::string events;

struct TestModule : YWindowsModule {
    TestModule() { events += "made "; }
    ~TestModule() override { events += "gone "; }
    // The space follows even an empty path, so a call without arguments still leaves a trace in
    // the log.
    void RegisterAllPlugins(const YString& path) override { events += path.ToStdString() + " "; }
    // Answers with the length so that a caller can tell that its argument arrived: "four" gives 4.
    int CreateStyle(const YString& name) override { return name.Length(); }
};

struct Modules : testing::Test {
    Modules()
    {
        events.clear();
        SetModuleMaker([] { return std::unique_ptr<YModule>(new TestModule); });
    }
    ~Modules() override
    {
        // The maker outlives the fixture, so the plain one goes back in for tests that do not use
        // this fixture.
        SetModuleMaker([] { return std::unique_ptr<YModule>(new YWindowsModule); });
    }
};

TEST_F(Modules, LiveAsLongAsTheyAreUsed)
{
    {
        const ModuleUser first;
        const ModuleUser second;
        EXPECT_TRUE(first);
        EXPECT_EQ(GetFileName(ModuleInstance()->filePath), "foundation_tests");
        EXPECT_EQ(GetDataFolderNames().data, "foundation_tests");
        ModuleInstance()->AtRelease([] { events += "first "; });
        // Callbacks run in reverse order, so this one throws between the other two; "first" in the
        // log proves that a throw does not end the round.
        ModuleInstance()->AtRelease([] { throw YException("refused"); });
        ModuleInstance()->AtRelease([] { events += "last "; });
    }
    EXPECT_EQ(ModuleInstance(), nullptr);
    EXPECT_EQ(events, "made last first gone ");

    // A maker that throws must show as a user that tests false, not as an exception from its
    // constructor.
    SetModuleMaker([]() -> std::unique_ptr<YModule> { throw YException("refused"); });
    EXPECT_FALSE(ModuleUser());
}

TEST_F(Modules, EndWithTheHelpOfTheLibrary)
{
    {
        const ModuleUser user;
        ModuleInstance()->AtRelease([] { events += "first "; });
        // Runs while the module is being released. Users made now, even on another thread, must
        // get the same module, as the log has a single "made", and the callback added here must
        // still run before the older "first".
        ModuleInstance()->AtRelease([] {
            std::thread([] {
                const ModuleUser another;
                ModuleInstance()->AtRelease([] { events += "new "; });
            }).join();
            const ModuleUser again;
        });
    }
    EXPECT_EQ(ModuleInstance(), nullptr);
    EXPECT_EQ(events, "made new first gone ");
}

TEST(LibraryLifeDeathTest, LeavesALibraryThatCannotBeAttachedWithoutAModule)
{
    const auto attach = [] {
        const LibraryLife life([] { throw 1; });
        // Exit code 0 stands for a user without a module. _Exit ends the child process at once, so
        // no destructor can change the outcome.
        std::_Exit(ModuleUser() ? 1 : 0);
    };
    EXPECT_EXIT(attach(), testing::ExitedWithCode(0), "Fatal exception occured. Please contact the developer.");
}

TEST(ModuleThreads, AreMadeOnceAtATime)
{
    const auto use = [] {
        // Each round may take the count of users to zero and back, so two threads make and end the
        // module in quick turns. The answer -1 is that for an unknown service name.
        for (int i = 0; i < 200; ++i) {
            const ModuleUser user;
            ASSERT_TRUE(user);
            ASSERT_EQ(ModuleInstance()->CallService("nothing", YCallbackArgs()), -1);
        }
    };
    std::thread other(use);
    use();
    other.join();
}

TEST_F(Modules, ServeByNameWithoutCase)
{
    const ModuleUser user;
    YModule& module = *ModuleInstance();
    EXPECT_EQ(module.CallService("yregisterallplugins", YCallbackArgs("/plugins")), 0);
    EXPECT_EQ(module.CallService("YRegisterAllPlugins", YCallbackArgs()), 0);
    EXPECT_EQ(events, "made /plugins  ");
    EXPECT_EQ(module.CallService("ywindowscreatestyle", YCallbackArgs("four")), 4);
    EXPECT_EQ(module.CallService("YWindowsCreateStyle2", YCallbackArgs()), -1);
    // The number of services is limited, and 100 more must go past the limit. Those registered
    // before the refusal keep working, as the last call shows.
    const auto fill = [&] {
        for (int i = 0; i < 100; ++i)
            module.RegisterService("more", [](YModule&, const YCallbackArgs&) { return 5; });
    };
    EXPECT_EQ(FailureOf(fill), "0 Too many services.");
    EXPECT_EQ(module.CallService("MORE", YCallbackArgs()), 5);
}

TEST(DynamicLibrary, NeedsToBeLoadedAndToBeOneOfTheFramework)
{
    YDynamicLibrary library;
    EXPECT_EQ(FailureOf([&] { library.GetFunction("pow"); }), "0 Dynamic link library has not been loaded.");
    EXPECT_EQ(FailureOf([&] { library.Load("/nowhere/lib.so"); }), "257 Could not load library \"/nowhere/lib.so\".");
    const ModuleUser user;
    // A real library without the framework's entry points: ordinary functions are found, a missing
    // one gives null, and only a service call fails.
    library.Load("libm.so.6");
    EXPECT_NE(library.GetFunction("pow"), nullptr);
    EXPECT_EQ(library.GetFunction("YLibraryDLLInitialize"), nullptr);
    EXPECT_EQ(FailureOf([&] { library.CallService("YWindowsCreateStyle", {}); }),
              "0 The library does not support Arbenlo service access.");
}

} // namespace
