/*
 * Runs a function on its own thread while the user interface stays alive. Wait handles events
 * until the work has ended, and ThrowFailure then passes on an exception it threw. Destroying the
 * object asks the thread to stop but doesn't wait for it: Abandon keeps the worker until it has
 * ended.
 */
#include "gui/background_work.h"

#include "core/containers.h"
#include "core/thread.h"
#include "gui/control.h"
#include "gui/window_descriptor.h"
#include "platform/event_loop.h"

#include <atomic>
#include <exception>
#include <vector>

class YBackgroundWork::Worker final : public YThread {
public:
    explicit Worker(std::function<void()> work) : work_(std::move(work)) {}
    // Stops here, before the members that the thread uses are destroyed.
    ~Worker() override { Stop(); }

    bool HasEnded() const { return hasEnded_; }
    const std::exception_ptr& GetFailure() const { return failure_; }

    // Keeps those that nobody waits for any more, until they have ended.
    static void Abandon(std::shared_ptr<Worker> worker)
    {
        // Never deleted, so no worker is destroyed, and waited for, at program exit.
        static std::vector<std::shared_ptr<Worker>>& abandoned = *new std::vector<std::shared_ptr<Worker>>;
        std::erase_if(abandoned, [](const auto& each) { return each->HasEnded(); });
        if (!worker->HasEnded())
            abandoned.push_back(std::move(worker));
    }

private:
    int Thread() override
    {
        try {
            work_();
        } catch (...) {
            failure_ = std::current_exception();
        }
        // Set last: whoever reads true also sees failure_ complete.
        hasEnded_ = true;
        return 0;
    }

    std::function<void()> work_;
    std::exception_ptr failure_;
    std::atomic<bool> hasEnded_ = false;
};

YBackgroundWork::YBackgroundWork(std::function<void()> work) : worker_(std::make_shared<Worker>(std::move(work)))
{
    worker_->Start();
}

YBackgroundWork::~YBackgroundWork()
{
    worker_->RequestStop();
    Worker::Abandon(std::move(worker_));
}

bool YBackgroundWork::HasEnded() const
{
    return worker_->HasEnded();
}

void YBackgroundWork::ThrowFailure() const
{
    if (worker_->HasEnded() && worker_->GetFailure())
        std::rethrow_exception(worker_->GetFailure());
}

bool YBackgroundWork::Wait(YControl& owner)
{
    // This copy keeps the worker alive even if an event handled meanwhile destroys this object.
    const std::shared_ptr<Worker> worker = worker_;
    return platform::EventLoop::Get().WaitUntil(owner.GetDescriptor()->GetEditor(),
                                                [worker] { return worker->HasEnded(); });
}
