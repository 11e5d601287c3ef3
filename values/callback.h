#pragma once

#include "core/containers.h"

#include <functional>
#include <utility>

// Handlers that are called at once, on the thread that changes something, and without a lock: connect them before
// anything can change, and let them stay as long as the callback. Controls use events instead.
template<class Params>
class YCallback {
public:
    void Add(std::function<void(const Params&)> handler) { handlers_.Add(std::move(handler)); }
    void Call(const Params& params) const
    {
        for (const auto& handler : handlers_)
            handler(params);
    }

private:
    YArray<std::function<void(const Params&)>> handlers_;
};
