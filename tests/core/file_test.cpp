/*
 * Works on real temporary folders to check file names, renaming, deleting, listing and creating
 * paths, and the lock that keeps others out of a folder. The cases centre on what could lose data
 * or never end: existing targets, symbolic links, a second file system, folders that cannot be
 * entered, and a lock that a forked child has inherited.
 */
#include "core/file.h"
#include "platform/files.h"
#include "platform/folder_lock.h"
#include "tests/support/failure.h"
#include "tests/support/temporary_folder.h"

#include <chrono>
#include <csignal>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <random>
#include <sys/fsuid.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using testing::StartsWith;

TEST(FileNames, ComeBackAsTheyWere)
{
    // Among them bytes that are no text, and the characters that stand for such bytes.
    const std::string pieces[] = {
        "a", "\xFF", "\xC3", "\xA9", "\xF4\x8F\xBA\x80", "\xED\xA0\x80", "\xEF\xBB\xBF", "\xF0\x9F\x98\x80"};
    // The fixed seed makes a failure repeatable. Each name has 1 to 6 pieces, about a quarter of
    // them single bytes from 1 to 255; zero is left out because it cannot occur in a file name.
    std::minstd_rand random(1);
    for (int i = 0; i < 5000; ++i) {
        std::string name;
        for (int length = 1 + random() % 6; length > 0; --length)
            name += random() % 4 ? pieces[random() % std::size(pieces)] : std::string(1, char(1 + random() % 255));
        ASSERT_EQ(platform::ToFileName(platform::FromFileName(name)), name);
    }
    // Valid UTF-8 must become the real character; the round trip above would not notice if it did
    // not.
    EXPECT_EQ(platform::FromFileName("\xC3\xA9"), YString::FromCharacter(0xE9));
}

TEST(Files, SurviveRenamingAndDeletingOthers)
{
    const TemporaryFolder outside;
    outside.Write("kept", "kept");
    const TemporaryFolder folder;
    std::filesystem::create_directories(folder.path / "tree/d");
    for (const char* name : {"a", "b", "e", ".x", "d/f", "\xFF", "w\\x"})
        folder.Write(std::string("tree/") + name, name);
    std::filesystem::create_symlink(outside.path, folder.path / "tree/l");

    // An existing target is refused and both files keep their content, although a plain rename on
    // this platform would replace it.
    EXPECT_THAT(FailureOf([&] { RenameFile(folder / "tree/a", folder / "tree/b"); }),
                StartsWith("0 Could not rename file \"" + (folder / "tree/a").ToStdString() + "\" to \""));
    EXPECT_EQ(folder.Read("tree/a") + folder.Read("tree/b"), "ab");
    RenameFile(folder / "tree/e", folder / "tree/\xC3\xA9");
    EXPECT_EQ(folder.Read("tree/\xC3\xA9"), "e");
    // Names that differ only in case are different here, so this must not count as an existing
    // target.
    RenameFile(folder / "tree/d", folder / "tree/D");
    EXPECT_EQ(folder.Read("tree/D/f"), "d/f");

    // With true the folder itself stays and only its content goes. The link in it is removed
    // without being followed, which the file kept outside proves at the end.
    EXPECT_EQ(FailureOf([&] { YFile::DeleteTree(folder / "tree/", true); }), "nothing");
    EXPECT_EQ(folder.Count(), 1);
    EXPECT_TRUE(std::filesystem::is_empty(folder.path / "tree"));
    YFile::DeleteTree(folder / "tree");
    EXPECT_EQ(folder.Count(), 0);
    EXPECT_EQ(outside.Read("kept"), "kept");
}

TEST(Files, TheEmptyPathDeletesNothing)
{
    EXPECT_THAT(FailureOf([] { YFile::DeleteTree(""); }), StartsWith("0 Could not remove directory \"\"."));
}

TEST(Files, MoveToAnotherFileSystem)
{
    const TemporaryFolder folder;
    // /dev/shm is usually a file system of its own. A rename cannot cross between two, so the
    // content must be copied and the source removed, here in both directions.
    std::string shared = "/dev/shm/ycrestura-XXXXXX";
    if (!mkdtemp(shared.data()))
        GTEST_SKIP() << "no second file system";
    folder.Write("a", "sound");
    const YString target = YString::FromUTF8(shared + "/b");
    RenameFile(folder / "a", target);
    EXPECT_EQ(folder.Count(), 0);
    RenameFile(target, folder / "c");
    EXPECT_EQ(folder.Read("c"), "sound");
    std::filesystem::remove_all(shared);
}

TEST(Files, AreListed)
{
    const TemporaryFolder folder;
    std::filesystem::create_directories(folder.path / "b/c");
    for (const char* name : {"B.wav", "a.wav", "x.txt", ".x", "b/c/deep.WAV"})
        folder.Write(name, "");
    // This link leads back to the folder above, so a listing that followed it would not end; it is
    // to appear as b/up and no deeper.
    std::filesystem::create_symlink("..", folder.path / "b/up");
    YFileFilterList filters;
    filters.Add(std::make_unique<YFileFilter>());
    for (const char* extension : {"flac", "wav"})
        filters[0]->extensions.Add(extension);

    YStringList flat;
    // The flags ask for folders, files and, further on, subfolders. The first path is cut from the
    // results, the second is the one listed.
    YFile::ListFiles(false, true, folder / "", folder / "", false, flat, &filters);
    EXPECT_EQ(flat.Join("|"), "a.wav|B.wav");
    YStringList deep;
    YFile::ListFiles(true, true, folder / "", folder / "", true, deep, &filters);
    EXPECT_EQ(deep.Join("|"), "a.wav|b|b/c|b/c/deep.WAV|b/up|B.wav");
    YStringList single;
    YFile::ListFiles(false, true, "", folder / "x.txt", false, single);
    // With an empty base nothing is cut off, and a path to a single file lists that file.
    EXPECT_EQ(single.Join("|"), folder / "x.txt");
    YStringList roots;
    YFile::ListFiles(true, false, "", "", false, roots);
    EXPECT_EQ(roots[0], "/");
}

TEST(Files, AreListedAroundFoldersThatCannotBeEntered)
{
    const TemporaryFolder folder;
    std::filesystem::create_directories(folder.path / "a/b");
    folder.Write("a/b/hidden", "");
    folder.Write("c", "");
    using std::filesystem::perms;
    std::filesystem::permissions(folder.path, perms(0755));
    // Readable but not to be entered: the names inside a can be read, but nothing can be learned
    // about b. The listing must leave it out and go on to c.
    std::filesystem::permissions(folder.path / "a", perms(0444));
    YStringList names;
    std::thread([&] {
        setfsuid(65534); // the superuser may enter every folder; this holds for the one thread
        EXPECT_EQ(FailureOf([&] { YFile::ListFiles(true, true, folder / "", folder / "", true, names); }), "nothing");
    }).join();
    // Gives the right to enter back, without which an ordinary user could not delete the folder's
    // content.
    std::filesystem::permissions(folder.path / "a", perms(0755));
    EXPECT_EQ(names.Join("|"), "a|c");
}

TEST(Files, FoldersAreMadeWithAllAboveThem)
{
    const TemporaryFolder folder;
    YFile::CreatePath(folder / "x/y/z");
    // A path that already exists is no failure.
    YFile::CreatePath(folder / "x/y/z");
    EXPECT_TRUE(DirectoryExists(folder / "x/y/z"));
    folder.Write("file", "");
    // The message names the part that stood in the way, not the whole path that was asked for.
    EXPECT_THAT(FailureOf([&] { YFile::CreatePath(folder / "file/a"); }),
                StartsWith("0 Could not create path \"" + (folder / "file").ToStdString() + "\". "));
    EXPECT_FALSE(PathExists("C:/x"));
    // A drive letter must not end up as a folder named C: below the current one.
    EXPECT_THAT(FailureOf([] { YFile::CreatePath("C:/x"); }), StartsWith("0 Could not create path \"C:\". "));
}

// Nobody changes files unlocked because their drive has failed for a moment.
TEST(FolderLock, EndsWhenAForkedProcessGoesOn)
{
    const TemporaryFolder folder;
    platform::FolderLock lock;
    ASSERT_TRUE(lock.Enter(folder / "", 10));
    // The child gets copies of all open descriptors and keeps them while it pauses. If Leave only
    // closed its own copy, a lock bound to the open file would stay held, and the next Enter would
    // fail.
    const pid_t child = fork();
    if (child == 0)
        pause();
    lock.Leave();
    EXPECT_TRUE(platform::FolderLock().Enter(folder / "", 10));
    // Only now may the child end, since its death would release the lock by itself; waitpid then
    // collects it.
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
}

TEST(FolderLock, WaitsForAFolderThatCannotBeOpened)
{
    const TemporaryFolder folder;
    const YString away = folder / "away";
    platform::FolderLock lock;
    // The folder does not exist yet, so the lock is not granted, and Enter gives up after its
    // short limit.
    EXPECT_FALSE(lock.Enter(away, 10));
    std::thread drive([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        YFile::CreateDirectory(away);
    });
    // The folder appears after about 20 milliseconds, well within this limit, so Enter must keep
    // trying to open it. The second lock then fails because the first is held.
    EXPECT_TRUE(lock.Enter(away, 5000));
    EXPECT_FALSE(platform::FolderLock().Enter(away, 10));
    drive.join();
}
