#pragma once

#include "core/buffer.h"
#include "core/containers.h"

#include <condition_variable>
#include <cstdint>
#include <map>
#include <mutex>

namespace platform {

constexpr uint32_t NarrowTextFormat = 1; // a byte for each character
constexpr uint32_t TextFormat = 13;      // UTF-16 with a zero at the end
constexpr uint32_t FirstNamedFormat = 0xC000;

using ClipboardContents = std::map<uint32_t, YSharedBufferPtr>;

// What the clipboard holds, for the editor's thread and for the one that speaks with other programs.
struct ClipboardStore {
    std::mutex mutex;
    YStringList formats; // named ones, in the spelling that came first
    ClipboardContents contents;
    int copies = 0; // so many were made here; what is fetched meanwhile comes too late
    bool isFetching = false;
    std::condition_variable fetched;
};

} // namespace platform
