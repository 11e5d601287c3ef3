#include "platform/clipboard.h"

#include "core/containers.h"
#include "platform/system_error.h"

#include <mutex>

namespace platform {
namespace {

struct Store {
    std::mutex mutex;
    YStringList formats;
    uint32_t format = 0;
    YSharedBufferPtr bytes;
};

Store& GetStore()
{
    static Store* const store = new Store;
    return *store;
}

constexpr uint32_t FirstFormat = 0xC000; // below lie the numbers that every program knows

} // namespace

uint32_t RegisterClipboardFormat(const YString& name)
{
    Store& store = GetStore();
    const std::lock_guard guard(store.mutex);
    int index = 0;
    while (index < store.formats.Count() && YString::CompareNoCase(store.formats[index], name) != 0)
        ++index;
    if (index == store.formats.Count())
        store.formats.Add(name);
    return FirstFormat + static_cast<uint32_t>(index);
}

void SetClipboard(uint32_t format, const YSharedBufferPtr& bytes)
{
    const YSharedBufferPtr copy(bytes.Data(), bytes.Size());
    Store& store = GetStore();
    const std::lock_guard guard(store.mutex);
    store.format = format;
    store.bytes = copy;
}

bool GetClipboard(uint32_t format, YSharedBufferPtr& bytes)
{
    Store& store = GetStore();
    const std::lock_guard guard(store.mutex);
    if (store.format != format || store.bytes.Size() == 0)
        return RememberFailure(0);
    bytes = store.bytes;
    return true;
}

} // namespace platform
