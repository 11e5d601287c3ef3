#pragma once

#include "core/containers.h"
#include "core/sync.h"

#include <cstdint>
#include <functional>

class YEventProcessor;

// An event of any parameter type, as its targets and the processor see it.
class YEventBase;

// An object whose member functions events call. Objects that another thread may destroy call Disconnect first in
// their destructor, holding no lock.
class YEventTarget {
public:
    YEventTarget() = default;
    YEventTarget(const YEventTarget&) {}
    YEventTarget& operator=(const YEventTarget&) { return *this; }
    virtual ~YEventTarget();
    // Removes all handlers of this target and waits for a call to it that runs on another thread.
    void Disconnect();

private:
    friend class YEventBase;
    YArray<YEventBase*> events_;
};

struct YOnNotifyParams {
    YEventProcessor* processor = nullptr;
    void* sender = nullptr;
};
