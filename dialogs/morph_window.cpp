/*
 * Mixes the settings of the first four slots by the place of a handle on a square pad, while the
 * plug-in goes on playing. MorphPresets stores the current slot, remembers it in a MorphedSlot and
 * shows the window modally. Each move of the handle sets a position from 0 to 1 on both axes, and
 * Morph writes the weighted parameters into the plug-in. Afterwards the old settings are restored,
 * or the person is offered another slot for the result. Slot number and state number are compared
 * before writing, as both can change while the window is open.
 */
#include "dialogs/morph_window.h"

#include "core/format.h"
#include "dialogs/custom_editor.h"
#include "dialogs/message_dialog.h"
#include "gui/control_style.h"
#include "gui/window_descriptor.h"
#include "widgets/dialog_buttons.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

namespace {

// The slots 0 to 3, shown as A to D, one for each corner.
constexpr int MorphedSlots = 4;
constexpr int HandleSize = 16;
constexpr int PadSize = 300;

// Slot 0 is A, slot 4 is E.
YString GetLetter(int slot)
{
    return YString::FromCharacter(static_cast<char16_t>('A' + slot));
}

struct SlotSettings {
    std::vector<double> positions; // of all parameters
    bool isSaturated = false;
};

// A second plug-in loads them: the sound of the first goes on.
std::vector<SlotSettings> ReadSlots(YArbenloAudioEffectPlugin& plugin)
{
    // Without a second plug-in the list is empty. The window still opens, but Morph then does
    // nothing.
    const std::unique_ptr<YAudioPlugin> made = CreateCresturaPlugin();
    if (!made)
        return {};
    // The cast is unchecked and relies on CreateCresturaPlugin making this class.
    auto& reader = static_cast<YArbenloAudioEffectPlugin&>(*made);
    // The smaller count keeps the index valid in both plug-ins.
    const int count = std::min(plugin.GetParameterCount(), reader.GetParameterCount());
    // What slots don't hold stays as it is here.
    for (int i = 0; i < count; ++i)
        reader.SetParameter(i, plugin.GetParameter(i), true);
    std::vector<SlotSettings> slots(MorphedSlots);
    for (int slot = 0; slot < MorphedSlots; ++slot) {
        reader.LoadPresetData(plugin.GetSlotSettings(slot));
        SlotSettings& settings = slots[static_cast<size_t>(slot)];
        for (int i = 0; i < count; ++i)
            settings.positions.push_back(reader.GetParameter(i));
        // Kept apart from the positions because an on/off state can't be mixed.
        settings.isSaturated = reader.masterEnabled;
    }
    return slots;
}

// The slot that the mixture goes into. Hosts and MIDI may choose another one meanwhile, or load a whole project.
struct MorphedSlot {
    // StoreCurrentSlot has to come first, or the copy in settings misses the latest edits. The
    // members are initialised in the order of their declaration, so slot is ready when settings
    // needs it.
    explicit MorphedSlot(YArbenloAudioEffectPlugin& plugin)
        : plugin(plugin), slot(plugin.GetCurrentSlot()), state(plugin.GetStateNumber()),
          settings(plugin.GetSlotSettings(slot))
    {
    }
    bool IsInState() const { return plugin.GetStateNumber() == state; }
    // The mixture is written into the plug-in's current settings, so this must hold before each
    // write.
    bool IsCurrent() const { return IsInState() && plugin.GetCurrentSlot() == slot; }
    // Needs the same state but not the same current slot: the slot is restored by its number even
    // when another has been chosen meanwhile. In another state the number may mean different
    // settings, so nothing is touched.
    void Restore() const
    {
        if (isMorphed && IsInState())
            plugin.RestoreSlot(slot, settings);
    }

    YArbenloAudioEffectPlugin& plugin;
    const int slot;
    const int state;
    const YXMLItem settings;
    // Set by the first mixture. Until then there is nothing to undo.
    bool isMorphed = false;
};

// A pad with a slot in each corner. Where the handle stands, the settings are mixed.
class MorphWindow final : public YWindow {
public:
    MorphWindow(YControl* owner, MorphedSlot& target)
        : YWindow(owner, "ABCDEditor", Translate("ABCD morphing")), target_(target), slots_(ReadSlots(target.plugin))
    {
        GetDescriptor()->closesOnFocusLoss = false;
        isPassive = false;
        minimalClientSize = {PadSize, PadSize};
        SetHelpText(
            Translate("<name>ABCD morphing</name> mixes four settings: the nearer the point is to a letter, the "
                      "more of it you hear. Drag it while the music plays."));
        YDialogButtons::CreateOkCancel(*this);
        // The handle starts in the corner of the current slot, so that opening the window fits
        // what is heard. Slot 2 gives x 0 and y 1, lower left. Slots from 4 on have no corner and
        // start in the middle. Nothing is mixed until the handle moves.
        if (const int slot = target.slot; slot < MorphedSlots)
            position_ = {slot % 2 ? 1.0 : 0.0, slot / 2 ? 1.0 : 0.0};
    }

    int GetResizableAxes() const override { return BothAxes; }
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    // The capture can be lost without a LeftUp, and the parameters must be released then too.
    void OnCaptureLost() override
    {
        EndDrag();
        YWindow::OnCaptureLost();
    }
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override
    {
        if (isDragging_)
            return YStdCursor::Hollow;
        return GetHandleRect().Contains(point.x, point.y) ? YStdCursor::Move : YWindow::GetCursorAt(point, custom);
    }

private:
    // The area for the handle's centre. Half a handle is left free on each side, so the handle
    // stays inside the client area even in a corner: an unscaled size of 16 leaves 8 pixels.
    YRect GetPadRect() const
    {
        const YRect client = GetClientRect();
        const int border = GetHandleSize() / 2;
        return {client.left + border, client.top + border, client.right - border, client.bottom - border};
    }
    // The reverse of MoveTo, from fractions to pixels. As only fractions are kept, the handle
    // holds its relative place when the window is resized.
    YPoint GetHandleCenter() const
    {
        const YRect pad = GetPadRect();
        return {pad.left + static_cast<int>(pad.Width() * position_.x),
                pad.top + static_cast<int>(pad.Height() * position_.y)};
    }
    YRect GetHandleRect() const
    {
        const YPoint center = GetHandleCenter();
        const int radius = GetHandleSize() / 2;
        return {center.x - radius, center.y - radius, center.x + radius, center.y + radius};
    }
    // The corners' letters have as much room.
    int GetHandleSize() const { return GetStyle().ScaleY(HandleSize); }
    void MoveTo(YPoint center);
    void Morph();
    // Ends the touch that Morph began with UntilRelease. The exchange makes a second call
    // harmless, as when LeftUp and the loss of capture both arrive.
    void EndDrag()
    {
        if (std::exchange(isDragging_, false))
            target_.plugin.ReleaseParameters();
    }

    MorphedSlot& target_;
    const std::vector<SlotSettings> slots_; // none when they couldn't be read
    // From 0 to 1, rightwards and downwards.
    YPointF position_ = {0.5, 0.5};
    bool isDragging_ = false;
    // From the handle's centre to the mouse, at the start of the drag.
    YPoint grab_;
};

// Clamping leaves the handle at the edge while the mouse is dragged beyond the pad.
void MorphWindow::MoveTo(YPoint center)
{
    const YRect pad = GetPadRect();
    position_ = {std::clamp((double(center.x) - pad.left) / pad.Width(), 0.0, 1.0),
                 std::clamp((double(center.y) - pad.top) / pad.Height(), 0.0, 1.0)};
    Invalidate();
    Morph();
}

// Does nothing without slots to mix, or when another slot or state is current, as the mixture
// would then overwrite settings that Restore doesn't cover.
void MorphWindow::Morph()
{
    if (slots_.empty() || !target_.IsCurrent())
        return;
    // Set before the change, so that a failure half way is still undone by Restore.
    target_.isMorphed = true;
    const auto morph = [this] {
        const auto [x, y] = position_;
        for (size_t i = 0; i < slots_[0].positions.size(); ++i) {
            const auto get = [&](size_t slot) { return slots_[slot].positions[i]; };
            // Mixes along the upper and the lower edge first, then between them. With A 0.2, B
            // 0.6, C 0.4, D 0.8, x 0.5 and y 0.25, upper is 0.4, lower 0.6 and the result 0.45.
            const double upper = std::lerp(get(0), get(1), x);
            const double lower = std::lerp(get(2), get(3), x);
            target_.plugin.SetParameterIfChanged(static_cast<int>(i), std::lerp(upper, lower, y));
        }
        // The quarter of the pad decides: x 0.7 and y 0.2 give 1 + 0, which is B. The exact middle
        // gives 1 + 2, which is D.
        const size_t nearest = (x < 0.5 ? 0 : 1) + (y < 0.5 ? 0 : 2);
        target_.plugin.masterEnabled = slots_[nearest].isSaturated;
    };
    target_.plugin.ChangeParameters(morph, YAudioPlugin::Touch::UntilRelease);
}

bool MorphWindow::OnEvent(const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown: {
        if (!GetClientRect().Contains(event.point.x, event.point.y))
            break;
        // A press beside the handle brings it there at once; a press on it moves nothing yet.
        if (!GetHandleRect().Contains(event.point.x, event.point.y))
            MoveTo(event.point);
        // Read after MoveTo, so that the offset fits the new place. With the centre at 100 and a
        // press at 104 the offset is 4; the mouse at 120 then puts the centre at 116, and the
        // handle doesn't jump.
        const YPoint center = GetHandleCenter();
        grab_ = {event.point.x - center.x, event.point.y - center.y};
        isDragging_ = true;
        return true;
    }
    case YSystemEvent::MouseMove:
        if (!isDragging_)
            break;
        MoveTo({event.point.x - grab_.x, event.point.y - grab_.y});
        return true;
    case YSystemEvent::LeftUp:
        EndDrag();
        return true;
    default:
        break;
    }
    return YWindow::OnEvent(event);
}

// The handle is drawn last, so that it lies over the lines and letters.
void MorphWindow::Paint(YDrawer& drawer)
{
    const YRect area = GetClientRect();
    const YPoint middle = {(area.left + area.right) / 2, (area.top + area.bottom) / 2};
    const YColor blue = drawer.GetStyleColor(YStdColor::Blue).Faded(80);
    const auto line = [&](YPoint from, YPoint to) {
        drawer.MoveTo(from);
        drawer.LineTo(to, blue, YColorOp::Alphablend);
    };
    line({area.left, area.top}, {area.right, area.bottom});
    line({area.left, area.bottom}, {area.right, area.top});
    line({middle.x, area.top}, {middle.x, area.bottom});
    line({area.left, middle.y}, {area.right, middle.y});
    drawer.FillCircle(middle, 3, blue, YColorOp::Alphablend);
    const int size = GetHandleSize();
    for (int slot = 0; slot < MorphedSlots; ++slot) {
        // Odd slots are at the right, slots 2 and 3 at the bottom. This must agree with the
        // starting position and with the order of slots in Morph.
        const int left = slot % 2 ? area.right - size : area.left;
        const int top = slot / 2 ? area.bottom - size : area.top;
        const YRect box = {left, top, left + size, top + size};
        drawer.FillRectangle(box, drawer.GetStyleColor(YStdColor::Blue), YColorOp::Alphablend);
        drawer.AlignedTextOut(drawer.GetFont(YDrawer::ControlFont), box, GetLetter(slot),
                              YTextLayout::Center | YTextLayout::Middle | YTextLayout::SingleLine, YColor(0, 0, 0),
                              YColorOp::Alphablend);
    }
    const YColor shape = drawer.GetStyleColor(YStdColor::Shape);
    const YPoint handle = GetHandleCenter();
    drawer.FillCircle(handle, size / 2, shape.Faded(60), YColorOp::Alphablend);
    drawer.Circle(handle, size / 2, shape, YColorOp::Alphablend);
    drawer.FillCircle(handle, 2, shape, YColorOp::Alphablend);
}

} // namespace

// The steps depend on their order: store the slot, copy it, morph, then settle where the result
// goes. After each modal window the watch is tested before the editor or plug-in is used.
void MorphPresets(YCustomEditor& editor)
{
    YArbenloAudioEffectPlugin& plugin = editor.GetPlugin();
    const YControlWatch window = &editor.GetWindow();
    plugin.StoreCurrentSlot();
    MorphedSlot target(plugin);
    const int answer = MorphWindow(window, target).ShowModal(window);
    if (!window)
        return;
    // Anything but OK counts as cancelling.
    if (answer != static_cast<int>(YModalValue::OK))
        return target.Restore();
    // A result in E or later leaves A to D unchanged, so there is nothing to ask.
    if (target.slot >= MorphedSlots || !target.IsCurrent())
        return;
    // Looks for the first unused slot after D. If there is none, the search ends at SlotCount, and
    // E is taken instead, with a warning added to the question.
    int free = MorphedSlots;
    while (free < YArbenloAudioEffectPlugin::SlotCount && !plugin.IsSlotUnused(free))
        ++free;
    const bool replaces = free == YArbenloAudioEffectPlugin::SlotCount;
    if (replaces)
        free = MorphedSlots;
    const YString question =
        Translate("Preset {0} is currently selected, which means that the changes you have made using ABCD morphing "
                  "will replace it. ABCD morphing uses presets A,B,C and D, so next time you use it you would be "
                  "morphing different presets, because you are going to change one of them.<p><p><b>Would you like to "
                  "select preset {1}, so that the ABCD settings will be preseved?") +
        (replaces ? Translate(" Presets E to H are all in use: E will be replaced.") : YString());
    if (!YMessageDialogWindow::Question(
            window, YSharedContentData::FromSTML(Format(question, GetLetter(target.slot), GetLetter(free))), true) ||
        !window)
        return;
    // After a No this isn't reached, and the selected slot stays as it is.
    plugin.SetCurrentSlot(free);
    editor.RefreshSettings();
}
