/*
 * Holds the one shared YWindows object, which is either made here or adopted from another library.
 * Require makes it on first use and registers End for the module's release; Get only reads the
 * pointer. Only the object in owned is ever deleted here.
 */
#include "gui/windows.h"

#include "core/event.h"
#include "core/exception.h"
#include "core/module.h"
#include "core/module_user.h"
#include "gui/window_descriptor.h"
#include "platform/event_loop.h"

#include <atomic>
#include <utility>

namespace {

using platform::EventLoop;

std::atomic<YWindows*> instance = nullptr;
YWindows* owned = nullptr; // by this library; another one may be in use
YWindows::StyleMaker makeStyle = nullptr;

} // namespace

YWindows::YWindows()
{
    // Events that are pending get processed whenever the loop has finished an item.
    EventLoop::Get().itemDone = [] { YEventProcessor::Global().ProcessPendingEvents(); };
}

YWindows::~YWindows() = default;

YWindows* YWindows::Get()
{
    return instance;
}

YWindows& YWindows::Require()
{
    if (!instance) {
        instance = owned = new YWindows;
        if (YModule* const module = ModuleInstance())
            module->AtRelease(End);
    }
    return *instance;
}

void YWindows::Adopt(YWindows* windows)
{
    instance = windows;
}

void YWindows::End()
{
    EventLoop::Get().EnterToEnd([] {
        // An adopted instance stays in place. Our own is unset before its deletion, so Get no
        // longer returns it meanwhile.
        if (instance == owned)
            instance = nullptr;
        delete std::exchange(owned, nullptr);
    });
}

void YWindows::SetStyleMaker(StyleMaker maker)
{
    makeStyle = maker;
}

YControlStyle& YWindows::GetDefaultStyle()
{
    if (!defaultStyle_ && makeStyle)
        defaultStyle_ = makeStyle();
    if (!defaultStyle_)
        throw YException("There is no style.", YException::NotInitialized);
    return *defaultStyle_;
}

void YWindows::RelayoutStyleUsers(const YControlStyle& style, YPointF growth)
{
    // A watched copy, as a new layout may close windows and change the list.
    std::vector<YWatch<YWindowDescriptor>> windows(windowSystem.GetWindows().begin(), windowSystem.GetWindows().end());
    for (const auto& window : windows) {
        if (window && &window->GetStyle() == &style)
            window->GrowWithStyle(growth);
    }
}
