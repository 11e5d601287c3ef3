#include "gui/control_invalidator.h"

#include "gui/control.h"
#include "gui/windows.h"

#include <vector>

namespace {

std::vector<YControlInvalidator*>& Living()
{
    static auto& living = *new std::vector<YControlInvalidator*>;
    return living;
}

} // namespace

YControlInvalidator::YControlInvalidator(YControl* control) : control_(control), hasControl_(control != nullptr)
{
    Living().push_back(this);
}

YControlInvalidator::~YControlInvalidator()
{
    std::erase(Living(), this);
}

void YControlInvalidator::SetControl(YControl* control)
{
    control_ = control;
    hasControl_ = control != nullptr;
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
    hasControl_ = control_ != nullptr;
    if (!isMarked_.exchange(false) || !control_)
        return;
    const YSize size = control_->GetEffectiveSize();
    control_->InvalidateRect({0, 0, size.width - 1, size.height - 1});
}
