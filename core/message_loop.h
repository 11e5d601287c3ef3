#pragma once

#include "core/sync.h"

#include <thread>

// Whether a message loop runs, and on which thread.
class YMessageLoop {
public:
    // Throws "MessageLoopCounter not available." when another thread runs a loop.
    void CheckThread();

private:
    friend class MessageLoopCounter;
    YLock lock_;
    int depth_ = 0;
    std::thread::id thread_;
};

// Stands beside every running loop; loops may be nested.
class MessageLoopCounter {
public:
    explicit MessageLoopCounter(YMessageLoop& loop);
    ~MessageLoopCounter();
    MessageLoopCounter(const MessageLoopCounter&) = delete;
    MessageLoopCounter& operator=(const MessageLoopCounter&) = delete;

private:
    YMessageLoop& loop_;
};
