#pragma once

#include "gui/control_watch.h"

#include <atomic>

// Repaints a control whose content other threads change, at most every 50 ms. Only the editor's thread makes it, ends
// it and gives it another control; any thread, the audio thread too, may invalidate.
class YControlInvalidator {
public:
    explicit YControlInvalidator(YControl* control = nullptr);
    ~YControlInvalidator();
    YControlInvalidator(const YControlInvalidator&) = delete;
    YControlInvalidator& operator=(const YControlInvalidator&) = delete;

    // Whether anybody would see a change. Ask before working for the display.
    bool IsActive() const;
    void InvalidateWhole();

    // Repaints what was marked since the last time.
    static void ProcessAll();

private:
    void Process();

    YControlWatch control_;
    std::atomic<bool> hasControl_;
    std::atomic<bool> isMarked_ = false;
};
