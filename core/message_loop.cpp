#include "core/message_loop.h"

#include "core/exception.h"

void YMessageLoop::CheckThread()
{
    const YLockGuard guard(lock_);
    if (depth_ > 0 && thread_ != std::this_thread::get_id())
        throw YException("MessageLoopCounter not available.");
}

MessageLoopCounter::MessageLoopCounter(YMessageLoop& loop) : loop_(loop)
{
    const YLockGuard guard(loop.lock_);
    ++loop.depth_;
    loop.thread_ = std::this_thread::get_id();
}

MessageLoopCounter::~MessageLoopCounter()
{
    const YLockGuard guard(loop_.lock_);
    --loop_.depth_;
}
