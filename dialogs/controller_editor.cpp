/*
 * Edits the MIDI assignments that the plug-in holds. The selected row of a list is the index of
 * the record being edited; choosing a parameter, learning or loading a preset writes to the
 * records and then calls Refresh, which brings the controls up to date. Parameter names are read
 * and written under editorLock. Values that the host can automate go out through SendToHost, and a
 * drag is framed by the beginning and end of a gesture.
 */
#include "dialogs/controller_editor.h"

#include "core/format.h"
#include "dialogs/parameter_selector.h"
#include "gui/window_descriptor.h"
#include "platform/event_loop.h"
#include "widgets/button.h"

namespace {

void SendToHost(YPluginParameterInfo& info)
{
    if (info.customParameter)
        info.customParameter->SendAllAutomation();
}

} // namespace

YControllerEditor::~YControllerEditor()
{
    EndGesture(); // a control that dies in a drag can't tell its end
}

// --- What it shows

int YControllerEditor::GetRow(const Section& section)
{
    return section.list->GetSelectedIndex();
}

// The row goes straight into the array, so a row must be selected and the list must keep the order
// of the records.
YControllerRecord& YControllerEditor::GetController() const
{
    return *plugin_.midiControllers.controllers[GetRow(controllers_)];
}

YNoteControllerRecord& YControllerEditor::GetNote() const
{
    return *plugin_.midiControllers.notes[GetRow(notes_)];
}

void YControllerEditor::Refresh()
{
    // Cleared before the reading, so a change that is marked meanwhile brings another refresh at
    // the next tick instead of getting lost.
    isOutdated_ = false;
    {
        const YLockGuard guard(plugin_.editorLock); // other threads load the names
        RefreshSection(controllers_);
        RefreshSection(notes_);
    }
    presetSwitch_->enablesChildren = plugin_.presetController.enabled;
    for (const auto& bind : bindings_)
        bind();
    Invalidate();
}

void YControllerEditor::RefreshSection(Section& section)
{
    for (size_t i = 0; i < section.records.size(); ++i) {
        const YString& name = section.records[i]->parameterName;
        section.list->GetItem(static_cast<int>(i)).content = {name.IsEmpty() ? Translate("Not assigned") : name,
                                                              YTextLayout::OneLine};
    }
    // Takes over the row's text that the loop has just set, so it has to come after it.
    const int row = GetRow(section);
    section.parameter->SetContent(section.list->GetItem(row).content);
    section.panel->enablesChildren = *section.isEnabled;
}

void YControllerEditor::OnTimer()
{
    if (isOutdated_)
        Refresh();
}

// --- What people and MIDI do

void YControllerEditor::HearRow(const YOnNotifyParams&)
{
    // HearLearned looks up the row when a message comes, so learning that went on would write to
    // the newly chosen row.
    EndLearning();
    Refresh();
}

void YControllerEditor::HearCheck(const YOnItemParams<YListBoxItem*>& params)
{
    SendToHost(static_cast<Item*>(params.item)->record.enabled);
    // People go on with the parameter of the row that they ticked. It stays below the mouse, also when it is cut.
    auto& list = *static_cast<YListBox*>(params.sender);
    const int top = list.GetTopIndex();
    for (int i = 0; i < YMIDIControllers::Count; ++i) {
        if (&list.GetItem(i) == params.item)
            list.SetSelectedIndex(i, true);
    }
    list.ScrollTo(top);
}

void YControllerEditor::ChooseParameter(const Section& section)
{
    // Bound before the selector opens, so the choice goes to this row even if another is selected
    // meanwhile.
    YMIDIAssignment& record = *section.records[GetRow(section)];
    const YControlWatch self = this;
    const int chosen = ShowParameterSelector(plugin_, *this, record.parameter);
    // The editor may be gone when the selector closes, so self is tested before any member is
    // touched. A negative result means that nothing was chosen.
    if (!self || chosen < 0)
        return;
    {
        const YLockGuard guard(plugin_.editorLock);
        record.parameterName = plugin_.GetParameterID(chosen);
        plugin_.ResolveMIDIParameters();
    }
    Refresh();
}

void YControllerEditor::HearLearn(const YOnItemParams<YCaptionButton*>& params)
{
    // Read first, because EndLearning may switch this button off with the others.
    const bool learns = params.item->isOn.Get();
    EndLearning();
    params.item->isOn.Set(learns);
    Refresh();
}

void YControllerEditor::HearLearned(const YOnMIDILearnParams& params)
{
    if (!GetDescriptor()->IsVisible()) // the host has closed the editor
        return;
    if (controllers_.learns || notes_.learns || presetSwitchLearns_)
        platform::EventLoop::Get().NoteAction(); // the click on "Learn" may be long ago
    if (controllers_.learns) {
        GetController().channel = params.channel;
        GetController().controller = params.code;
    }
    // A message with a negative note leaves the note row as it was.
    if (notes_.learns && params.note >= 0) {
        GetNote().channel = params.channel;
        GetNote().note = params.note;
    }
    if (presetSwitchLearns_) {
        plugin_.presetController.channel = params.channel;
        plugin_.presetController.controller = params.code;
    }
    Refresh();
}

// --- To the host

YPluginParameterInfo* YControllerEditor::FindInfo(const void* control) const
{
    for (const Position& position : positions_) {
        if (position.control == control)
            return &position.info();
    }
    return nullptr;
}

void YControllerEditor::HearPosition(const YOnNotifyParams& params)
{
    if (YPluginParameterInfo* const info = FindInfo(params.sender))
        SendToHost(*info);
}

void YControllerEditor::HearInvert(const YOnNotifyParams&)
{
    SendToHost(GetController().invert);
}

void YControllerEditor::HearGestureBegin(const YOnNotifyParams& params)
{
    EndGesture();
    // Keeps the parameter itself, so the end reaches the one that got the beginning, even if the
    // row changes during the drag.
    held_ = FindInfo(params.sender);
    if (held_ && held_->customParameter)
        held_->customParameter->BeginGesture(0);
}

void YControllerEditor::EndGesture()
{
    // Emptied before the call, so a second end, such as the destructor's after a finished drag,
    // does nothing.
    YPluginParameterInfo* const info = std::exchange(held_, nullptr);
    if (info && info->customParameter)
        info->customParameter->EndGesture(0);
}

// --- Presets

bool YControllerEditor::StorePresetData(YXMLItem& item)
{
    const YLockGuard guard(plugin_.editorLock);
    plugin_.midiControllers.Store(true, item);
    return true;
}

bool YControllerEditor::LoadPresetData(const YXMLItem& item)
{
    // Tested before anything is cleared, so a preset of another kind leaves the assignments as
    // they are.
    if (!IsOwnPreset(item))
        return false;
    YXMLItem copy = item; // loading completes it with what is missing
    plugin_.TellHostOfChanges([&] {
        const YLockGuard guard(plugin_.editorLock);
        // Without this, old assignments could stay where the preset names none.
        plugin_.midiControllers.Clear();
        plugin_.midiControllers.Store(false, copy);
        plugin_.ResolveMIDIParameters();
    });
    Refresh();
    return true;
}

bool YControllerEditor::IsOwnPreset(const YXMLItem& settings) const
{
    // One of the two lists is enough, so a preset with note controllers alone is accepted.
    return GetSettingsKind(settings) == YSettingsKind::Part &&
           (settings.FindSubItem("Controllers") || settings.FindSubItem("NoteControllers"));
}
