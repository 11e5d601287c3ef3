#include "gui/forced_cursor.h"

#include "gui/window_descriptor.h"
#include "gui/windows.h"

#include <vector>

namespace {

// In the order of their making. Dialogs wait on stacks of their own, so they may end in another one.
std::vector<const YForcedCursor*>& Living()
{
    static auto& living = *new std::vector<const YForcedCursor*>;
    return living;
}

void UpdatePointer()
{
    if (YWindows* const windows = YWindows::Get())
        windows->windowSystem.UpdatePointer();
}

} // namespace

YForcedCursor::YForcedCursor(std::optional<YStdCursor> cursor) : cursor_(cursor)
{
    Living().push_back(this);
    UpdatePointer();
}

YForcedCursor::~YForcedCursor()
{
    std::erase(Living(), this);
    UpdatePointer();
}

std::optional<YStdCursor> YForcedCursor::GetCurrent()
{
    return Living().empty() ? std::nullopt : Living().back()->cursor_;
}
