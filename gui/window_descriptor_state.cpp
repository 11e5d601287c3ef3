#include "core/data_folder.h"
#include "core/exception.h"
#include "core/file.h"
#include "gui/window_descriptor.h"
#include "platform/screen.h"
#include "streams/replacing_file.h"
#include "streams/xml_item.h"

#include <algorithm>

namespace {

YString GetStatePath(const YWindowRoot& root)
{
    return GetDataFilePath(root.GetID() + ".winstate");
}

// One axis of a stored rectangle. What lies partly outside of the work area is moved into it.
struct StoredExtent {
    int64_t start;
    int64_t length;

    // From a monitor that is gone, or from a damaged file.
    bool IsFarOff(int first, int last) const
    {
        const int64_t available = int64_t{last} - first + 1;
        return start - first < -available || start - first + length > 2 * available;
    }
    void MoveInside(int first, int last)
    {
        length = std::min(length, int64_t{last} - first + 1);
        start = std::clamp<int64_t>(start, first, last - length + 1);
    }
};

int64_t GetNumber(const YXMLItem& state, const char* name, int missing)
{
    return state.HasAttribute(name) ? state.GetCachedAttribute().ToInteger() : missing;
}

} // namespace

// Who never answered a dialog doesn't want it to remember anything.
bool YWindowDescriptor::KeepsState() const
{
    if (!savesState)
        return false;
    const int result = GetModalResult().value_or(0);
    return !savesOnlyWhenAnswered || result == 0 || result == 1;
}

void YWindowDescriptor::SaveState() const
{
    Guarded("YWindowDescriptor::SaveState", [this] {
        const YString path = GetStatePath(root_);
        if (path.IsEmpty())
            return;
        YXMLItem state("ControlState");
        root_.SaveState(state);
        const YRect rect = GetRect();
        if (savesPosition) {
            state.SetAttributeInt("windowposx", rect.left);
            state.SetAttributeInt("windowposy", rect.top);
        }
        if (savesSize && isMaximized_) {
            state.SetAttributeInt("maximized", 1);
        } else if (savesSize) {
            const YSize size = GetChosenSize(root_.GetSize());
            state.SetAttributeInt("windowsizex", size.width);
            state.SetAttributeInt("windowsizey", size.height);
        }
        YReplacingFile file(path);
        state.Save(file, YXMLItem::Layout::Compact);
        file.Commit(YReplacingFile::Outlives::Crash);
    });
}

std::unique_ptr<YXMLItem> YWindowDescriptor::LoadState()
{
    return Guarded("YWindowDescriptor::LoadState", std::unique_ptr<YXMLItem>(), [this] {
        const YString path = GetStatePath(root_);
        if (path.IsEmpty() || !PathExists(path))
            return std::unique_ptr<YXMLItem>();
        auto state = std::make_unique<YXMLItem>();
        state->LoadFromFile(path);
        root_.LoadState(*state);
        return state;
    });
}

bool YWindowDescriptor::PlaceAsSaved(const YXMLItem& state)
{
    if (savesSize && GetNumber(state, "maximized", 0) != 0) {
        if (movesToScreenCenter)
            MoveToScreenCenter(); // it goes back there
        Maximize();
        return true;
    }
    const bool hasPosition = savesPosition && state.HasAttribute("windowposx") && state.HasAttribute("windowposy");
    const bool hasSize = savesSize && state.HasAttribute("windowsizex") && state.HasAttribute("windowsizey");
    const YRect now = GetRect();
    const YSize least = root_.GetMinimalSize();
    StoredExtent x = {now.left, root_.GetSize().width};
    StoredExtent y = {now.top, root_.GetSize().height};
    if (hasPosition) {
        x.start = GetNumber(state, "windowposx", 0);
        y.start = GetNumber(state, "windowposy", 0);
    }
    if (hasSize) {
        x.length = std::max<int64_t>(GetNumber(state, "windowsizex", 0), least.width);
        y.length = std::max<int64_t>(GetNumber(state, "windowsizey", 0), least.height);
    }
    const auto toInt = [](int64_t value) { return static_cast<int>(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX)); };
    const YPoint corner = {toInt(x.start), toInt(y.start)};
    const YRect area = platform::GetWorkArea(&corner);
    if (x.IsFarOff(area.left, area.right) || y.IsFarOff(area.top, area.bottom))
        return false;
    x.MoveInside(area.left, area.right);
    y.MoveInside(area.top, area.bottom);
    if (hasSize)
        root_.SetSize({toInt(x.length), toInt(y.length)});
    if (hasPosition)
        MoveWindowTo({toInt(x.start), toInt(y.start)});
    return hasPosition;
}
