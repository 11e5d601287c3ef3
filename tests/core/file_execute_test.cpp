/*
 * Runs small shell scripts through YFile to check how programs are started and how documents, web
 * addresses and mail are handed to the desktop. The fixture puts its folder at the front of PATH,
 * where a script named xdg-open records its arguments in a file that Opened waits for and removes.
 */
#include "core/file.h"
#include "tests/support/environment.h"
#include "tests/support/failure.h"
#include "tests/support/temporary_folder.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

// Programs of the test's own stand before all others, a desktop opener among them that writes down what it is given.
struct Execute : testing::Test {
    // The script writes to one name and then renames the file, so Opened cannot see it half
    // written.
    Execute()
    {
        WriteScript("xdg-open", "printf '%s\\n' \"$@\" >'" + (folder.path / "new").string() + "'; mv '" +
                                    (folder.path / "new").string() + "' '" + (folder.path / "opened").string() + "'");
    }
    void WriteScript(const std::string& name, const std::string& text) const
    {
        folder.Write(name, "#!/bin/sh\n" + text + "\n");
        std::filesystem::permissions(folder.path / name, std::filesystem::perms::owner_all);
    }
    // The opener may still be running when the call returns, so this waits for its file, without a
    // limit. Removing the file makes the next call wait for a new one.
    std::string Opened() const
    {
        while (!std::filesystem::exists(folder.path / "opened"))
            std::this_thread::yield();
        const std::string text = folder.Read("opened");
        std::filesystem::remove(folder.path / "opened");
        return text;
    }

    // Must stay above path, whose initial value is built from it.
    TemporaryFolder folder;
    ChangedVariable path{"PATH", folder.path.string() + ":" + std::getenv("PATH")};
};

TEST_F(Execute, PassesArgumentsAsTheyAreAndLeavesTheHostInItsFolder)
{
    // The script writes its working folder to its first argument and returns the number of
    // arguments.
    WriteScript("count", "pwd >\"$1\"; exit $#");
    std::filesystem::create_directory(folder.path / "work");
    const auto before = std::filesystem::current_path();
    YStringList arguments;
    arguments.Add(folder / "out");
    // Were a shell to read this, it would leave with 9 or split the words; a result of 2 shows it
    // arrived as one argument.
    arguments.Add("$(exit 9); two words");
    EXPECT_EQ(YFile::Execute("count", arguments, folder / "work", true), 2);
    EXPECT_EQ(folder.Read("out"), (folder.path / "work\n").string());
    EXPECT_EQ(std::filesystem::current_path(), before);
    // A missing working folder does not stop the program; it runs in the folder of the host.
    EXPECT_EQ(YFile::Execute("count", arguments, folder / "missing", true), 2);
    EXPECT_EQ(folder.Read("out"), before.string() + "\n");
}

TEST_F(Execute, HandsOnNothingThatTheHostHasOpened)
{
    WriteScript("look", "test ! -e /proc/$$/fd/77");
    // dup2 leaves the new descriptor open across exec, so the started program would inherit 77
    // unless Execute prevents it. The script returns 0 only if it is absent.
    const int open = dup2(STDERR_FILENO, 77);
    EXPECT_EQ(YFile::Execute("look", {}, {}, true), 0);
    close(open);
}

TEST_F(Execute, OpensDocumentsButNotWhatIsMissing)
{
    folder.Write("text.txt", "text");
    EXPECT_EQ(YFile::Execute(folder / "text.txt", {}, {}, true), 0);
    EXPECT_EQ(Opened(), (folder.path / "text.txt\n").string());
    EXPECT_EQ(FailureOf([] { YFile::Execute("/nowhere/a"); }).find("0 Could not execute file \"/nowhere/a\". "), 0u);
}

TEST_F(Execute, HandsAddressesToTheDesktop)
{
    const struct {
        const char* address;
        const char* opened;
    } cases[] = {
        {"www.arbenlo.example/a?b=1&c", "http://www.arbenlo.example/a?b=1&c\n"},
        {"https://www.arbenlo.example", "https://www.arbenlo.example\n"},
        {"/music/list", "/music/list\n"},
        {"--help:", "http://--help:\n"},
        {"count", "http://count\n"},
    };
    for (const auto& [address, opened] : cases) {
        EXPECT_TRUE(YFile::ExecuteWWW(address));
        EXPECT_EQ(Opened(), opened);
    }
    YFile::ExecuteMail("info@arbenlo.example", "");
    EXPECT_EQ(Opened(), "mailto:info@arbenlo.example\n");
    // The subject is escaped byte by byte in UTF-8: the blank becomes %20, the ampersand %26, and
    // each of the two accented letters two escapes.
    YFile::ExecuteMail("info@arbenlo.example", YString::FromUTF8("A & \xC3\xA9\xC5\x81"));
    EXPECT_EQ(Opened(), "mailto:info@arbenlo.example?subject=A%20%26%20%C3%A9%C5%81\n");

    // A desktop without a browser, and none at all.
    WriteScript("xdg-open", "exit 3");
    // Used twice: with an opener that returns 3, then with a PATH in which no opener can be found.
    const auto expectFailure = [] {
        EXPECT_FALSE(YFile::ExecuteWWW("www.arbenlo.example"));
        EXPECT_NE(FailureOf([] { YFile::ExecuteMail("info@arbenlo.example", ""); }), "nothing");
    };
    expectFailure();
    const ChangedVariable nothing("PATH", "/nowhere");
    expectFailure();
}

TEST_F(Execute, LeavesNoRemainsOfEndedPrograms)
{
    WriteScript("short", "exit 1");
    YFile::Execute("short");
    siginfo_t ended = {};
    // WNOWAIT waits for the end of the first program but leaves it uncollected, so its process
    // number is learned without doing the work of Execute.
    waitid(P_ALL, 0, &ended, WEXITED | WNOWAIT);
    YFile::Execute("short", {}, {}, true);
    // The second Execute must have collected the first program too; waitid gives -1 because that
    // child no longer exists.
    EXPECT_EQ(waitid(P_PID, static_cast<id_t>(ended.si_pid), &ended, WEXITED | WNOHANG), -1);
}

} // namespace
