/*
 * Starts other programs without a shell and collects their exit status, so that they don't stay
 * behind as zombies. A started process is either waited for or handed to ForgetProgram, which only
 * notes it in a locked list. CollectEndedPrograms goes through that list without blocking and has
 * to be called now and then. The wait with a time limit hands the process over by itself when time
 * runs out.
 */
#include "platform/programs.h"

#include "core/sync.h"
#include "platform/files.h"
#include "platform/system_error.h"

#include <cerrno>
#include <chrono>
#include <csignal>
#include <spawn.h>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace platform {

namespace {

struct Forgotten {
    YLock lock;
    std::vector<int> processes;
};

Forgotten& GetForgotten()
{
    // Never deleted, so the lock and the list still work while other static objects are destroyed
    // at exit.
    static Forgotten& forgotten = *new Forgotten;
    return forgotten;
}

// What the host has blocked or ignores is nothing to the new program.
void SetDefaultSignals(posix_spawnattr_t& attributes)
{
    sigset_t signals;
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes, &signals);
    sigfillset(&signals);
    posix_spawnattr_setsigdefault(&attributes, &signals);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
}

// A program that a signal ended gets 128 plus the signal's number, as in shells: SIGKILL, which is
// 9, gives 137.
int GetExitCode(int status)
{
    return WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
}

} // namespace

bool StartProgram(const YStringList& command, const YString& folder, int& process)
{
    std::vector<std::string> texts;
    for (const YString& text : command)
        texts.push_back(ToFileName(text));
    // Filled only after texts is complete: a growing vector moves its strings, and pointers taken
    // earlier would dangle.
    std::vector<char*> arguments;
    for (std::string& text : texts)
        arguments.push_back(text.data());
    arguments.push_back(nullptr);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    SetDefaultSignals(attributes);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    // A browser may outlive the host: it must not keep the host's sound card and sockets open.
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    const std::string folderName = ToFileName(folder);
    // Checked beforehand because a failed change of folder would make the whole start fail.
    // Otherwise the program begins in the host's current folder.
    if (IsFolder(folder) && access(folderName.c_str(), X_OK) == 0)
        posix_spawn_file_actions_addchdir_np(&actions, folderName.c_str());

    const int error = posix_spawnp(&process, arguments[0], &actions, &attributes, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&actions);
    posix_spawnattr_destroy(&attributes);
    // posix_spawnp returns its error instead of setting errno, so the number is passed on.
    return error == 0 || RememberFailure(error);
}

int WaitForProgram(int process)
{
    int status = 0;
    while (waitpid(process, &status, 0) < 0) {
        // The host may collect all children, or let the system do it.
        if (errno != EINTR)
            return 0;
    }
    return GetExitCode(status);
}

int WaitForProgram(int process, int milliseconds)
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(milliseconds);
    int status = 0;
    int ended;
    // waitpid comes before the look at the clock, so even a limit of 0 notices a program that has
    // already ended.
    while ((ended = waitpid(process, &status, WNOHANG)) == 0 && std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    if (ended == 0)
        ForgetProgram(process);
    return ended > 0 ? GetExitCode(status) : 0;
}

void ForgetProgram(int process)
{
    Forgotten& forgotten = GetForgotten();
    const YLockGuard guard(forgotten.lock);
    forgotten.processes.push_back(process);
}

void CollectEndedPrograms()
{
    Forgotten& forgotten = GetForgotten();
    const YLockGuard guard(forgotten.lock);
    // Only 0 means still running. An error also removes the entry, for instance when someone else
    // has collected the process, or it would stay in the list for good.
    std::erase_if(forgotten.processes, [](int process) { return waitpid(process, nullptr, WNOHANG) != 0; });
}

} // namespace platform
