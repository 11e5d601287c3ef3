/*
 * Turns MIDI controllers, notes and pitch bend into movements of the plug-in's parameters. An
 * event goes to the records that hear its channel; each maps it to a position, and SetParameter
 * passes that on to the plug-in. A record keeps its target by name for the settings and by index
 * for the sound, and its own values are parameters as well. Notes also pass through the controller
 * records, under two codes of their own. The preset classes at the end move nothing themselves:
 * they answer -1, 0 or 1, and the caller steps.
 */
#include "plugin/midi_controllers.h"

#include "dsp/xml_storer.h"
#include "plugin/audio_plugin.h"
#include "values/audio_names.h"
#include "values/parameters/parameter_factory.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

// In the settings.
constexpr const char* ControllerList = "Controllers";
constexpr const char* NoteList = "NoteControllers";

// The record's name goes in front, as in "Controller 3 MaxValue", so that the same value of 32
// records gets 32 different names.
void DescribeNumber(YPluginParameterInfo& info, const YString& group, const YString& record, const char* name,
                    double defaultValue)
{
    info.SetFloat(record + " " + name, {}, {}, 0, 1, defaultValue);
    info.outerSection = group;
    info.randomizable = false;
}

void DescribeSwitch(YPluginParameterInfo& info, const YString& group, const YString& record, const char* name)
{
    info.SetBool(record + " " + name, {}, {}, false);
    info.outerSection = group;
    info.randomizable = false;
}

// Saving first removes the old item of each record and writes a new one only for records that are
// enabled or name a parameter. Loading therefore takes a missing item for an unused record and
// clears it, or an assignment from before would live on. Items count from 0, while the names of
// the parameters count from 1.
template<class Record>
void StoreRecords(bool saving, YXMLItem& list, const YString& baseName, std::unique_ptr<Record> (&records)[32])
{
    for (int i = 0; i < 32; ++i) {
        Record& record = *records[i];
        const YString name = baseName + YString::FromInteger(i);
        if (saving) {
            list.RemoveSubItems(name);
            if (record.enabled.toggle.value || !record.parameterName.IsEmpty())
                record.Store(true, list.AddSubItem(name));
        } else if (YXMLItem* item = list.FindSubItem(name)) {
            record.Store(false, *item);
        } else {
            record.Clear();
        }
    }
}

} // namespace

// Takes away just the two things that make StoreRecords write a record. Numbers such as the value
// and the channel stay as they were.
void YMIDIAssignment::Clear()
{
    enabled.toggle.value = false;
    parameterName = {}; // documents keep what has one
}

void YMIDIAssignment::Store(bool saving, YXMLItem& item)
{
    const YXMLStorer storer{saving, item};
    storer.Store("Enabled", enabled, 0);
    if (saving)
        item.SetAttribute("ParameterName", parameterName);
    else
        parameterName = item.GetAttribute("ParameterName");
    storer.Store("Value", value, 0);
    // Events are compared with channels from 1 to 16: ProcessNote adds one to the channel of its
    // event.
    storer.Store("Channel", channel, 0, 0, 16);
}

YControllerRecord::YControllerRecord(int number)
{
    const YString group = "MIDI controllers";
    const YString record = "Controller " + YString::FromInteger(number);
    DescribeSwitch(enabled, group, record, "Enabled");
    DescribeNumber(value, group, record, "Value", 0);
    DescribeNumber(maxValue, group, record, "MaxValue", 1);
    DescribeNumber(range, group, record, "Range", 1);
    DescribeSwitch(invert, group, record, "Invert");
}

void YControllerRecord::Store(bool saving, YXMLItem& item)
{
    YMIDIAssignment::Store(saving, item);
    const YXMLStorer storer{saving, item};
    storer.Store("MaxValue", maxValue, 0);
    storer.Store("Range", range, 1);
    storer.Store("Controller", controller, 1, 0, NoteOnCode);
    storer.Store("Invert", invert, 0);
    // The attribute holds the number of the range mode. Any integer is taken from a document, so
    // ProcessController checks it before it uses the record.
    if (saving)
        item.SetAttributeInt("FullRange", rangeMode);
    else
        rangeMode = item.HasAttribute("FullRange") ? YXMLStorer::ToInt(item.GetCachedAttribute()) : UpOnly;
}

double YControllerRecord::Map(double input) const
{
    const double x = (2 * input - 1) * (invert.toggle.value ? -1 : 1);
    const double up = (x + 1) / 2;
    const double middle = value.number.value;
    const double width = range.number.value;
    switch (rangeMode) {
    case UpAndDown: // narrower near the ends
        return middle + x * std::min({width / 2, middle, 1 - middle});
    case FullRange: { // moves away from the ends
        const double half = width / 2;
        return std::max(std::min(middle, 1 - half), half) + x * half;
    }
    case UpOnly:
        return middle + up * std::min(width, 1 - middle);
    case DownOnly:
        return middle - up * std::min(middle, width);
    // Ignores the range and runs from value to maxValue, downwards when maxValue is the smaller
    // one.
    case Interval:
        return middle + (maxValue.number.value - middle) * up;
    // No position at all; ProcessController leaves out records with such a mode before it gets
    // here.
    default:
        return -1;
    }
}

YNoteControllerRecord::YNoteControllerRecord(int number)
{
    const YString group = "MIDI note controllers";
    const YString record = "Note controller " + YString::FromInteger(number);
    DescribeSwitch(enabled, group, record, "Enabled");
    DescribeNumber(value, group, record, "Value", 0);
    DescribeNumber(maxValue, group, record, "MaxValue", 1);
}

void YNoteControllerRecord::Store(bool saving, YXMLItem& item)
{
    YMIDIAssignment::Store(saving, item);
    const YXMLStorer storer{saving, item};
    storer.Store("MaxValue", maxValue, 1);
    storer.Store("Note", note, 48, 0, 127);
    if (saving) {
        item.SetAttribute("Mode", GetNoteControllerModeName(mode));
        return;
    }
    mode = item.HasAttribute("Mode") ? ParseNoteControllerModeName(item.GetCachedAttribute()) : Logarithmic;
    // Looked up last, so that it wins over Mode when a document has both. The cached attribute is
    // the one that HasAttribute has just found: no other lookup may come between.
    if (item.HasAttribute("Logarithmic")) // older documents
        mode = item.GetCachedAttribute().ToInteger() != 0 ? Logarithmic : Linear;
}

// In the modes for all octaves only the place within the octave counts: with note 48 the keys 36,
// 60 and 72 are meant too.
bool YNoteControllerRecord::IsMeant(int key) const
{
    const bool allOctaves = mode == OnOffAllOctaves || mode == ToggleAllOctaves;
    return allOctaves ? key % 12 == note % 12 : key == note;
}

// Finds the place of the frequency between 20 and 20000, then goes that part of the way from value
// to maxValue. A frequency of 2000 lies at 2/3 in the logarithmic mode, two of three decades up,
// but at about 0.1 in the linear one. The bend counts in semitones, as it is added to the key.
double YNoteControllerRecord::MapPitch(int key, double bend) const
{
    const double frequency = 523.2511306011972 * std::exp2((key + bend - 60) / 12);
    const double part =
        mode == Logarithmic ? (std::log10(frequency) - 1.3010299956639813) / 3 : (frequency - 20) / 19980;
    return value.number.value + part * (maxValue.number.value - value.number.value);
}

YMIDIControllers::YMIDIControllers(YAudioPlugin& plugin) : plugin_(plugin)
{
    for (int i = 0; i < Count; ++i) {
        controllers[i] = std::make_unique<YControllerRecord>(i + 1);
        notes[i] = std::make_unique<YNoteControllerRecord>(i + 1);
    }
}

void YMIDIControllers::CreateParameters()
{
    // They are 256 and would bury the bands. Hosts could hide them, but then Ardour 7 crashes when it opens a project
    // in which one is automated.
    const auto add = [this](YPluginParameterInfo& info) {
        info.order = MIDIParameters;
        CreateCustomParameter(plugin_, info).staysBehind = true;
    };
    // 32 records with five parameters and 32 with three. Hosts list parameters in the order in
    // which they are made, so these loops and their lists set what users see.
    for (auto& record : controllers) {
        for (YPluginParameterInfo* info :
             {&record->enabled, &record->value, &record->maxValue, &record->range, &record->invert})
            add(*info);
    }
    for (auto& record : notes) {
        for (YPluginParameterInfo* info : {&record->enabled, &record->value, &record->maxValue})
            add(*info);
    }
}

void YMIDIControllers::Clear()
{
    for (auto& record : controllers)
        record->Clear();
    for (auto& record : notes)
        record->Clear();
}

void YMIDIControllers::Store(bool saving, YXMLItem& item)
{
    // Settings without any assignment leave the present ones alone. As soon as one list holds
    // something, both are loaded, and the list that is missing or empty clears all its records.
    if (!saving && !AreIn(item))
        return;
    StoreRecords(saving, item.GetOrCreateSubItem(ControllerList), "Controller", controllers);
    StoreRecords(saving, item.GetOrCreateSubItem(NoteList), "NoteController", notes);
}

bool YMIDIControllers::AreIn(const YXMLItem& settings)
{
    const auto holdsSome = [&](const char* name) {
        const YXMLItem* const list = settings.FindSubItem(name);
        // Saving creates both lists even when no record is in use, so an empty list must not
        // count.
        return list && list->GetSubItemCount() > 0;
    };
    return holdsSome(ControllerList) || holdsSome(NoteList);
}

void YMIDIControllers::RemoveFrom(YXMLItem& settings)
{
    for (const char* const name : {ControllerList, NoteList})
        settings.RemoveSubItems(name);
}

// Shows a record's position in the terms of the parameter it controls. An empty text asks for the
// display of the position; any other is read as a value of that parameter and moves the position,
// unless it can't be parsed (NaN). Without a known parameter the text comes back unchanged.
YString YMIDIControllers::ControlledValueText(const YMIDIAssignment& record, YPluginParameterInfo& position,
                                              const YString& text)
{
    if (!IsKnown(record.parameter))
        return text;
    if (text.IsEmpty())
        return plugin_.GetParameterValueNameFrom01(record.parameter, position.GetValue());
    if (const double typed = plugin_.ParseParameterValueName(record.parameter, text); !std::isnan(typed))
        position.SetLimitedValue(typed);
    return text;
}

// An index can be -1, when no parameter has the name; every use of it as a target goes through
// this check.
bool YMIDIControllers::IsKnown(int parameter) const
{
    return parameter >= 0 && parameter < plugin_.GetParameterCount();
}

void YMIDIControllers::SetParameter(const YMIDIAssignment& record, double position)
{
    const int index = record.parameter;
    if (IsKnown(index))
        plugin_.MoveParameter(index, position);
}

void YMIDIControllers::ProcessController(int channel, int code, double value)
{
    if (!controllersEnabled)
        return;
    for (const auto& record : controllers) {
        const bool isKnown =
            record->rangeMode >= YControllerRecord::UpAndDown && record->rangeMode <= YControllerRecord::Interval;
        if (record->controller == code && isKnown && record->Hears(channel))
            SetParameter(*record, record->Map(value));
    }
}

void YMIDIControllers::ProcessPitchBend(int channel, double bend)
{
    // Without a held note there is no pitch to bend. The key is the last one that PlayNote gave to
    // a record that follows pitch.
    if (!notesEnabled || heldNotes_ < 1)
        return;
    for (const auto& record : notes) {
        if (record->FollowsPitch() && record->Hears(channel))
            SetParameter(*record, record->MapPitch(lastPitchNote_, bend));
    }
}

void YMIDIControllers::ProcessNote(const YNoteEvent& event, double bend)
{
    const int channel = event.channel + 1;
    // Comes before the check of notesEnabled: controller records that listen to notes have a
    // switch of their own, controllersEnabled. The end of a note reaches AnyNoteCode, but not
    // NoteOnCode.
    ProcessController(channel, AnyNoteCode, event.velocity);
    if (event.on)
        ProcessController(channel, NoteOnCode, event.velocity);
    if (!notesEnabled)
        return;
    // Counts over all channels. The limit keeps an end without a beginning from making the count
    // negative, which would swallow the next note.
    heldNotes_ = std::max(heldNotes_ + (event.on ? 1 : -1), 0);
    for (const auto& record : notes) {
        if (record->Hears(channel) && IsKnown(record->parameter))
            PlayNote(*record, event, bend);
    }
}

void YMIDIControllers::PlayNote(const YNoteControllerRecord& record, const YNoteEvent& event, double bend)
{
    // Any key counts here, whatever the record's note is. The end of a note leaves the parameter
    // where it is.
    if (record.FollowsPitch()) {
        if (event.on) {
            lastPitchNote_ = event.key;
            SetParameter(record, record.MapPitch(event.key, bend));
        }
        return;
    }
    if (!record.IsMeant(event.key))
        return;
    const bool toggles =
        record.mode == YNoteControllerRecord::Toggle || record.mode == YNoteControllerRecord::ToggleAllOctaves;
    if (toggles && !event.on)
        return;
    const double off = record.value.number.value;
    const double on = record.maxValue.number.value;
    const double present = plugin_.GetParameter(record.parameter);
    // A toggle goes to whichever value is farther from the present one, so it needs no memory and
    // stays right when something else has moved the parameter. With off 0.2 and on 0.8, a
    // parameter at 0.3 goes to 0.8, and the next key brings it back to 0.2. At equal distance it
    // goes off. The other modes are on as long as the key is down.
    const bool goesOn = toggles ? std::abs(on - present) > std::abs(off - present) : event.on;
    SetParameter(record, goesOn ? on : off);
}

void YPresetController::Store(bool saving, YXMLItem& item)
{
    const YXMLStorer storer{saving, item};
    storer.Store("Enabled", enabled, false);
    storer.Store("Controller", controller, 0, 0, NoteOnCode);
    storer.Store("Channel", channel, 0, 0, 16);
}

int YPresetController::Process(int eventChannel, int code, double value)
{
    if (!enabled || !IsChannelMeant(channel, eventChannel) || controller != code)
        return 0;
    const double before = std::exchange(last, value);
    // What MIDI has for pedals may come in many values. Others come up at once, some from 126 to 1.
    const bool isPedal = (code >= 64 && code <= 69) || before - value > 0.95;
    if (before >= 1.0 / 3 && value < 1.0 / 3)
        return isPedal ? 0 : -1;
    return before < 2.0 / 3 && value >= 2.0 / 3 ? 1 : 0;
}

bool YPresetController::IsStepNote(int eventChannel, bool on) const
{
    return enabled && IsChannelMeant(channel, eventChannel) &&
           (controller == AnyNoteCode || (on && controller == NoteOnCode));
}

YPresetTriggers::YPresetTriggers()
{
    previous_.info.SetBool("Preset trigger - previous", {}, {}, false);
    next_.info.SetBool("Preset trigger - next", {}, {}, false);
    // Random settings must not switch to another preset.
    previous_.info.randomizable = next_.info.randomizable = false;
}

void YPresetTriggers::CreateParameters(YAutomationOwner& owner)
{
    for (Trigger* trigger : {&previous_, &next_}) {
        trigger->info.order = MIDIParameters;
        CreateCustomParameter(owner, trigger->info);
    }
}

int YPresetTriggers::Process()
{
    const auto isSwitchedOn = [](Trigger& trigger) {
        const bool isOn = trigger.info.toggle.value;
        // Only the change from off to on counts, so a trigger that stays on steps once. The
        // exchange has to stand first: behind isOn it would be skipped when the trigger is off,
        // and wasOn would never fall back.
        return !std::exchange(trigger.wasOn, isOn) && isOn;
    };
    const bool stepsBack = isSwitchedOn(previous_);
    const bool stepsOn = isSwitchedOn(next_);
    // Asked only after both triggers have been read: their new states are then remembered, and a
    // switch set in the ignored call doesn't step in the next one. One call uses the mark up.
    if (isIgnored_.exchange(false))
        return 0;
    // When both were switched on at once, the step forwards wins.
    return stepsOn ? 1 : -stepsBack;
}
