/*
 * Turns marks that other threads set into repaints on the thread that runs the timer. Instances
 * enter a shared list; the first one starts the timer and the last one to leave stops it. Each
 * tick visits the whole list, so many marks between two ticks cost one repaint.
 */
#include "gui/control_invalidator.h"

#include "gui/control.h"
#include "gui/windows.h"
#include "platform/event_loop.h"

#include <vector>

namespace {

constexpr int Interval = 50;

std::vector<YControlInvalidator*>& Living()
{
    // Never deleted, so that instances that die during the program's exit still find the list.
    static auto& living = *new std::vector<YControlInvalidator*>;
    return living;
}

} // namespace

YControlInvalidator::YControlInvalidator(YControl* control) : control_(control), hasControl_(control != nullptr)
{
    if (Living().empty())
        platform::EventLoop::Get().SetTimer(&Living(), Interval, ProcessAll);
    Living().push_back(this);
}

YControlInvalidator::~YControlInvalidator()
{
    std::erase(Living(), this);
    if (Living().empty())
        platform::EventLoop::Get().SetTimer(&Living(), 0);
}

bool YControlInvalidator::IsActive() const
{
    return hasControl_ && YWindows::Get();
}

void YControlInvalidator::InvalidateWhole()
{
    if (IsActive())
        isMarked_ = true;
}

void YControlInvalidator::ProcessAll()
{
    for (YControlInvalidator* const invalidator : Living())
        invalidator->Process();
}

void YControlInvalidator::Process()
{
    // Other threads read this copy instead of the watch, so they learn of a dead control at the
    // next tick.
    hasControl_ = control_ != nullptr;
    // The mark is taken before the repaint: one set meanwhile stays for the next tick.
    if (!isMarked_.exchange(false) || !control_)
        return;
    const YSize size = control_->GetEffectiveSize();
    control_->InvalidateRect({0, 0, size.width - 1, size.height - 1});
}
