#pragma once

#include <functional>
#include <memory>

class YControl;

// Work that may take long, on a thread of its own. It owns all that it touches, and asks YThread::MustStop now and
// then. When this object goes first, the thread is asked to stop, ends when it can, and nobody hears of it.
class YBackgroundWork {
public:
    explicit YBackgroundWork(std::function<void()> work);
    ~YBackgroundWork(); // never waits
    YBackgroundWork(const YBackgroundWork&) = delete;
    YBackgroundWork& operator=(const YBackgroundWork&) = delete;

    bool HasEnded() const;
    // What the work threw, once it has ended.
    void ThrowFailure() const;
    // The host and the editor go on meanwhile. False: broken off, because the editor goes.
    bool Wait(YControl& owner);

private:
    class Worker;
    std::shared_ptr<Worker> worker_; // waits share it
};
