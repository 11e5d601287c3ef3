#include "core/file.h"
#include "core/format.h"
#include "core/path.h"
#include "platform/programs.h"
#include "platform/system_error.h"
#include "streams/http_stream.h"

#include <optional>

namespace {

// How long to wait for a program.
constexpr int ToItsEnd = -1;
constexpr int NotAtAll = 0;
constexpr int UntilItWouldFail = 2000; // milliseconds

// Nothing when the program can't be started.
std::optional<int> Run(const YStringList& command, const YString& folder, int patience)
{
    platform::CollectEndedPrograms();
    int process = 0;
    if (!platform::StartProgram(command, folder, process))
        return {};
    return patience == ToItsEnd ? platform::WaitForProgram(process) : platform::WaitForProgram(process, patience);
}

// The desktop's way to open what is no program.
std::optional<int> Open(const YString& what, const YString& folder, int patience)
{
    YStringList command;
    command.Add("xdg-open");
    command.Add(what);
    return Run(command, folder, patience);
}

[[noreturn]] void ThrowNotExecuted(const YString& what)
{
    ThrowSystemFailure(Format(Translate("Could not execute file \"{0}\"."), what));
}

} // namespace

int YFile::Execute(const YString& path, const YStringList& arguments, const YString& folder, bool wait)
{
    const int patience = wait ? ToItsEnd : NotAtAll;
    YStringList command = arguments;
    command.Insert(0, path);
    if (const auto result = Run(command, folder, patience))
        return *result;
    // The desktop would fail unseen when there is nothing to open.
    if (path.IsEmpty() || !PathExists(path))
        ThrowNotExecuted(path);
    if (const auto result = Open(MakeAbsolutePath(path), folder, patience))
        return *result;
    ThrowNotExecuted(path);
}

bool YFile::ExecuteWWW(const YString& address)
{
    if (address.IsEmpty())
        return false;
    // What begins with a dash would be an option.
    const bool isComplete = address[0] == '/' || (address[0] != '-' && address.Find(':') >= 0);
    return Open(isComplete ? address : "http://" + address, {}, UntilItWouldFail) == 0;
}

void YFile::ExecuteMail(const YString& address, const YString& subject)
{
    YString text = "mailto:" + address;
    // Mail programs read the bytes behind the "%" signs as UTF-8.
    if (!subject.IsEmpty())
        text += "?subject=" + URLEncode(YString::InitFromBytes(subject.ToStdString()));
    if (Open(text, {}, UntilItWouldFail) != 0)
        ThrowNotExecuted(text);
}
