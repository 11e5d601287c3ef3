/*
 * Keeps the clipboard in one store behind a mutex and leaves all talk with other programs to a
 * thread, started with the first order that finds a desktop connection. Copying fills the store,
 * then orders the thread to claim the selection; pasting only reads the store, after a short wait
 * for a fetch under way. Without a connection both still work, within the store alone. The thread
 * has a mutex of its own, held for starting, ordering and ending it.
 */
#include "platform/clipboard.h"

#include "core/module.h"
#include "core/module_user.h"
#include "platform/clipboard_thread.h"
#include "platform/system_error.h"

namespace platform {

namespace {

constexpr auto LongestWait = std::chrono::milliseconds(50);

ClipboardStore& GetStore()
{
    // Never deleted, so it stays valid for whatever still runs while the program's static objects
    // are destroyed.
    static ClipboardStore& store = *new ClipboardStore;
    return store;
}

std::mutex threadMutex;
std::unique_ptr<ClipboardThread>& GetThread()
{
    static auto& thread = *new std::unique_ptr<ClipboardThread>;
    return thread;
}

// False when there is no thread that could follow it.
bool Order(void (ClipboardThread::*order)())
{
    const std::lock_guard guard(threadMutex);
    std::unique_ptr<ClipboardThread>& thread = GetThread();
    if (!thread && Connection::Get()) {
        thread = ClipboardThread::Start(GetStore());
        // The thread has to be joined before the library's code can be unloaded under it.
        if (YModule* const module = ModuleInstance(); module && thread)
            module->AtRelease(EndClipboard);
    }
    if (thread)
        (thread.get()->*order)();
    return thread != nullptr;
}

} // namespace

uint32_t RegisterClipboardFormat(const YString& name)
{
    ClipboardStore& store = GetStore();
    uint32_t format;
    {
        const std::lock_guard guard(store.mutex);
        int index = 0;
        while (index < store.formats.Count() && YString::CompareNoCase(store.formats[index], name) != 0)
            ++index;
        // Names are only ever appended, so a number stays valid: the third name has index 2 and
        // gets 0xC002.
        format = FirstNamedFormat + static_cast<uint32_t>(index);
        if (index < store.formats.Count())
            return format;
        store.formats.Add(name);
    }
    // Outside the block above, because this locks the same mutex.
    FetchClipboard(); // whoever registers it may want to paste it next
    return format;
}

void SetClipboard(uint32_t format, const YSharedBufferPtr& bytes)
{
    ClipboardStore& store = GetStore();
    {
        const std::lock_guard guard(store.mutex);
        ++store.copies;
        store.contents.clear();
        store.contents[format] = YSharedBufferPtr(bytes.Data(), bytes.Size());
    }
    Order(&ClipboardThread::Claim);
}

bool GetClipboard(uint32_t format, YSharedBufferPtr& bytes)
{
    ClipboardStore& store = GetStore();
    std::unique_lock lock(store.mutex);
    // After 50 ms a paste takes what the store holds by then, even if the fetch goes on.
    store.fetched.wait_for(lock, LongestWait, [&] { return !store.isFetching; });
    const auto found = store.contents.find(format);
    if (found == store.contents.end() || found->second.Size() == 0)
        return RememberFailure(0);
    bytes = found->second;
    return true;
}

void FetchClipboard()
{
    ClipboardStore& store = GetStore();
    const auto setFetching = [&](bool isFetching) {
        const std::lock_guard guard(store.mutex);
        store.isFetching = isFetching;
    };
    // Before the order: the fetch may be over when that returns.
    setFetching(true);
    // Without a thread nobody would reset the flag, and each paste would wait its full time.
    if (!Order(&ClipboardThread::Fetch))
        setFetching(false);
}

void EndClipboard()
{
    const std::lock_guard guard(threadMutex);
    GetThread().reset();
}

} // namespace platform
