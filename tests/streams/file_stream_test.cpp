/*
 * Checks plain file streams and files that are replaced only when complete, on a real file system.
 * YStdFileStream is taken through creating, seeking, truncating and reopening, and through paths
 * that must fail. YReplacingFile writes to a temporary copy beside the target, and Commit puts
 * that copy in its place; without Commit the old file stays. The last test kills and stops
 * processes halfway through saving to see which leftover copies a later save removes.
 */
#include "streams/file_stream.h"
#include "streams/replacing_file.h"
#include "tests/support/failure.h"
#include "tests/support/temporary_folder.h"

#include <chrono>
#include <csignal>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

TEST(FileStream, ReadsAndWritesOneFile)
{
    const TemporaryFolder folder;
    folder.Write("file", "old");
    // Create has to replace even a file that its owner may only read.
    std::filesystem::permissions(folder.path / "file", std::filesystem::perms::owner_read);
    YStdFileStream file(folder / "file", YFileMode::Create);
    file.Write("0123456789", 10);
    file.Seek(2, YStream::FromBeginning);
    char bytes[4] = {};
    // Reading "234" ends at position 5, "xyz" covers 5 to 7, and two bytes remain. Three back from
    // the end is position 7, so truncating there leaves "01234xy".
    EXPECT_EQ(file.Read(bytes, 3), 3);
    file.Write("xyz", 3);
    EXPECT_EQ(file.Read(bytes, 4), 2);
    EXPECT_EQ(file.GetSize(), 10);
    file.Seek(-3, YStream::FromEnd);
    file.Truncate();
    file.Close();
    EXPECT_EQ(folder.Read("file"), "01234xy");

    // An empty name opens the file used before.
    file.Open("", YFileMode::Read);
    EXPECT_EQ(file.ReadAllAsString(true), "01234xy");
    EXPECT_TRUE(file.IsEndOfStream());
    EXPECT_EQ(FailureOf([&] { file.Seek(0, 3); }), "256 Could not perform file seek.");
}

TEST(FileStream, TellsWhatFails)
{
    EXPECT_EQ(FailureOf([] { YStdFileStream("/no/file", YFileMode::Read); }),
              "257 File \"/no/file\" could not be open. Make sure it exists.");
    EXPECT_EQ(FailureOf([] { YStdFileStream("/tmp", YFileMode::Read); }),
              "257 File \"/tmp\" could not be open. Make sure it exists.");
    const TemporaryFolder folder;
    const YString pipe = folder / "pipe";
    mkfifo(pipe.ToStdString().c_str(), 0666);
    // Opening a pipe for reading would normally wait for a writer, so it has to be refused
    // instead.
    for (const YFileMode mode : {YFileMode::Read, YFileMode::Change})
        EXPECT_EQ(FailureOf([&] { YStdFileStream(pipe, mode); }),
                  "257 File \"" + pipe.ToStdString() + "\" could not be open. Make sure it exists.");
    EXPECT_EQ(FailureOf([] { YStdFileStream("", YFileMode::Create); }),
              "257 File \"\" could not be created. Make sure there is no write-protected file already existing.");
    YStdFileStream closed;
    // Even a write of no bytes needs an open file.
    EXPECT_EQ(FailureOf([&] { closed.Write("a", 0); }), "258 File stream is not initialized.");
}

TEST(FileStream, NoticesAFullDisk)
{
    YStdFileStream file("/dev/full", YFileMode::Change);
    // The bytes are only buffered here, so the full disk shows first in Close. That still closes
    // the file, and closing again does nothing.
    file.Write("0123456789", 10);
    EXPECT_EQ(FailureOf([&] { file.Close(); }), "256 Error writing to file \"/dev/full\". Probably disk full.");
    EXPECT_FALSE(file.IsOpen());
    file.Close();
}

TEST(ReplacingFile, KeepsTheOldOneUntilTheNewOneIsComplete)
{
    const TemporaryFolder folder;
    folder.Write("file", "old");
    std::filesystem::permissions(folder.path / "file", std::filesystem::perms(0640));
    std::filesystem::create_symlink("file", folder.path / "link");
    const bool isOthers = chown((folder.path / "file").c_str(), 65534, 65534) == 0; // only the superuser may
    {
        // Goes out of scope without Commit, so the half-written copy must vanish.
        YReplacingFile file(folder / "link");
        file.Write("half", 4);
        file.Flush();
        EXPECT_EQ(folder.Read("file"), "old");
    }
    EXPECT_EQ(folder.Read("file"), "old");
    EXPECT_EQ(folder.Count(), 2);

    YReplacingFile file(folder / "link");
    file.Write("whole", 5);
    file.Commit();
    EXPECT_EQ(folder.Read("file"), "whole");
    // The file behind the link was replaced, not the link, and it kept its permissions and owner.
    EXPECT_TRUE(std::filesystem::is_symlink(folder.path / "link"));
    EXPECT_EQ(std::filesystem::status(folder.path / "file").permissions(), std::filesystem::perms(0640));
    struct stat status = {};
    stat((folder.path / "file").c_str(), &status);
    EXPECT_EQ(status.st_uid, isOthers ? 65534 : getuid());
    EXPECT_EQ(folder.Count(), 2);

    EXPECT_EQ(
        FailureOf([] { YReplacingFile("/no/file"); }),
        "257 File \"/no/file\" could not be created. Make sure there is no write-protected file already existing.");
}

TEST(ReplacingFile, RemovesWhatKilledProcessesLeft)
{
    const TemporaryFolder folder;
    const auto save = [&folder](const char* name, int signal) {
        YReplacingFile file(folder / name);
        file.Write("whole", 5);
        file.Flush();
        // Strikes when the data are written but not yet committed.
        if (signal != 0)
            raise(signal);
        file.Commit();
    };
    const auto startSaving = [&](const char* name, int signal) {
        const pid_t process = fork();
        if (process == 0) {
            save(name, signal);
            // Leaves without running the exit handlers and destructors the child shares with the
            // test program.
            _exit(0);
        }
        // WUNTRACED also returns for a stopped child; without it the SIGSTOP case would wait
        // forever.
        waitpid(process, nullptr, WUNTRACED);
        return process;
    };
    startSaving("killed", SIGKILL);
    const pid_t stopped = startSaving("stopped", SIGSTOP);
    folder.Write(".new-notes", "somebody's own");
    // The copies of the two processes and the notes.
    EXPECT_EQ(folder.Count(), 3);
    save("a", 0);
    EXPECT_EQ(folder.Count(), 4) << "a young copy may not be locked yet";

    // Makes the entries look two minutes old, so that age no longer protects them.
    for (const auto& entry : std::filesystem::directory_iterator(folder.path))
        last_write_time(entry, std::filesystem::file_time_type::clock::now() - std::chrono::minutes(2));
    save("a", 0);
    // Only the killed process's copy is gone. The stopped one still owns its copy, and the notes
    // are kept although their name begins like a copy's.
    EXPECT_EQ(folder.Count(), 3);
    kill(stopped, SIGCONT);
    int status = -1;
    waitpid(stopped, &status, 0);
    EXPECT_EQ(status, 0);
    EXPECT_EQ(folder.Read("stopped"), "whole");
    EXPECT_EQ(folder.Count(), 3);
}
