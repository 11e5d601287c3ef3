/*
 * Keeps a window's position, size and content state in an XML file named after its root control's
 * ID. Saving lets the root fill the element first and then adds the window's own attributes to it.
 * Loading hands the element to the root and returns it, so that PlaceAsSaved can set size and
 * position from the same data. GetSavedPlace decides for both steps whether the stored position
 * still counts, and StoredExtent fits each axis into a work area.
 */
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
        // Both ends belong to the area: 0 to 1919 gives 1920. A start of -1920 then still passes,
        // -1921 is far off, and so is a window that reaches beyond 3840.
        const int64_t available = int64_t{last} - first + 1;
        return start - first < -available || start - first + length > 2 * available;
    }
    void MoveInside(int first, int last)
    {
        // Shortened first, or the upper limit of the clamp could fall below first. In 0 to 1919,
        // start 3000 with length 840 becomes start 1080.
        length = std::min(length, int64_t{last} - first + 1);
        start = std::clamp<int64_t>(start, first, last - length + 1);
    }
};

// Damaged files may hold any.
int GetNumber(const YXMLItem& state, const char* name, int missing)
{
    // Must come before GetCachedAttribute, which takes no name and gives what was looked up here.
    if (!state.HasAttribute(name))
        return missing;
    return static_cast<int>(std::clamp<int64_t>(state.GetCachedAttribute().ToInteger(), INT32_MIN, INT32_MAX));
}

} // namespace

// Who never answered a dialog doesn't want it to remember anything.
bool YWindowDescriptor::KeepsState() const
{
    if (!savesState)
        return false;
    // No result reads as 0 and passes. With savesOnlyWhenAnswered, results other than 0 and 1 keep
    // nothing.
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
        // GetSavedPlace later looks up the owner's monitor by this corner.
        if (savesPosition && owner_) {
            const YRect screen = owner_->GetWorkArea();
            state.SetAttributeInt("ownerscreenx", screen.left);
            state.SetAttributeInt("ownerscreeny", screen.top);
        }
        // The size is left out here, since PlaceAsSaved maximizes before it would read one.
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
        const std::optional<YPoint> place = GetSavedPlace(*state);
        if (place && platform::GetWorkArea(&*place) != GetWorkArea()) { // it was measured for its owner's
            MoveWindowInsideScreen(*place);
            root_.ResetSizeCache();
        }
        return state;
    });
}

std::optional<YPoint> YWindowDescriptor::GetSavedPlace(const YXMLItem& state) const
{
    if (!savesPosition || !state.HasAttribute("windowposx") || !state.HasAttribute("windowposy"))
        return std::nullopt;
    const YPoint place = {GetNumber(state, "windowposx", 0), GetNumber(state, "windowposy", 0)};
    if (!owner_)
        return place;
    // Away from the owner only for who put it there: on another monitor nobody looks for it, or that one is off.
    const YPoint ownerScreen = {GetNumber(state, "ownerscreenx", place.x), GetNumber(state, "ownerscreeny", place.y)};
    // With the owner's area saved as starting at 0, 0, a window at x 2500 on a second monitor
    // returns there only while its owner is on the first. Without the stored corner, the place
    // itself has to be on the owner's monitor.
    return platform::GetWorkArea(&ownerScreen) == owner_->GetWorkArea() ? std::optional(place) : std::nullopt;
}

// True when the position is settled, by the stored place or by maximizing. False leaves it to the
// caller, though a stored size may have been set by then.
bool YWindowDescriptor::PlaceAsSaved(const YXMLItem& state)
{
    const std::optional<YPoint> place = GetSavedPlace(state);
    const YRect area = place ? platform::GetWorkArea(&*place) : GetOwnersWorkArea();
    if (savesSize && GetNumber(state, "maximized", 0) != 0) {
        if (movesToScreenCenter)
            MoveToCenterOf(area); // it goes back there
        Maximize();
        return true;
    }
    const bool hasSize = savesSize && state.HasAttribute("windowsizex") && state.HasAttribute("windowsizey");
    YSize size = root_.GetSize();
    if (hasSize)
        size = YSize::Max({GetNumber(state, "windowsizex", 0), GetNumber(state, "windowsizey", 0)},
                          root_.GetMinimalSize());
    // Without a place the window is taken to start at the area's edge, so that only its size is
    // checked and limited.
    StoredExtent x = {place ? place->x : area.left, size.width};
    StoredExtent y = {place ? place->y : area.top, size.height};
    if (x.IsFarOff(area.left, area.right) || y.IsFarOff(area.top, area.bottom))
        return false;
    x.MoveInside(area.left, area.right);
    y.MoveInside(area.top, area.bottom);
    if (hasSize)
        root_.SetSize({static_cast<int>(x.length), static_cast<int>(y.length)});
    if (place)
        MoveWindowTo({static_cast<int>(x.start), static_cast<int>(y.start)});
    return place.has_value();
}
