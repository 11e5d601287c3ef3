/*
 * Builds the window for MIDI settings and ties its controls to the plug-in's own records.
 * Controllers and notes get a panel each with a list of assignments, and the controls beside a
 * list don't belong to one record: they leave a function in bindings_ that looks up the selected
 * record and points the control at it. They then write straight into that record. The constructor
 * builds the sections first, then selects a row, refreshes, and lets the host, MIDI learn and the
 * timer in last. A change from the host just marks the window as outdated.
 */
#include "core/format.h"
#include "dialogs/controller_editor.h"
#include "gui/band_layouts.h"
#include "gui/grid_layout.h"
#include "gui/window_descriptor.h"
#include "values/audio_names.h"
#include "values/unit_values.h"
#include "values/value_list.h"
#include "widgets/button.h"
#include "widgets/check_box.h"
#include "widgets/dialog_buttons.h"
#include "widgets/scroller.h"
#include "widgets/switcher.h"
#include "widgets/tracker.h"
#include "widgets/value_rows.h"

namespace {

constexpr int RefreshPeriod = 50;
// The order counts. "All" takes index 0, so the channel n stands at index n, "10" at index 10.
constexpr const char* ChannelNames[] = {"All", "1",  "2",  "3",  "4",  "5",  "6",  "7", "8",
                                        "9",   "10", "11", "12", "13", "14", "15", "16"};

constexpr const char* ChannelHelp = "<name>Channel</name> defines controller MIDI channel.";
constexpr const char* SourceHelp = "<name>Controller</name> defines source controller.";
constexpr const char* LearnHelp = "<name>Learn</name> enables or disables MIDI learn.";
constexpr const char* ParameterHelp =
    "<name>Parameter button</name> lets you choose the parameter being controlled. The set contains all automatable "
    "parameters.";
constexpr const char* RangeModeHelp =
    "<name>Range mode</name> defines how the parameter range is deduced. <p><value>Up and down</value> mode makes the "
    "values go above and below selected <reference>Value</reference>, which is considered the center. The interval is "
    "compressed if necessary. For example, when value is 10% and range 100%, possible outputs are going from 0% to "
    "20%, thus maximal interval around 10%.<p><value>Full range mode</value> is similar, except the interval is never "
    "compressed, so the selected value may not be the center anymore. For example, when value is 10% and range 50%, "
    "possible outputs are going from 0% to 50%. But if value is 50%, then the interval is from 25% to "
    "75%.<p><value>Up/down only modes</value> goes from the selected value up/down only. For example, when value is "
    "10% and range 50%, possible outputs are going from 10% to 60% in up only mode.<p><value>Interval mode</value> is "
    "the most simple and goes between specified value and maximal value.";
constexpr const char* NoteModeHelp =
    "<name>Mode</name> controls how the controller works. <value>Logarithmic</value> scale is useful for oscillator "
    "frequencies, however may not be useful for general parameters. <value>On/off</value> modes react only to single "
    "notes and can be used for triggers. <value>Switch</value> modes are similar, but only recognize when a note is "
    "pressed. In all octaves mode it doesn't matter which octave is used. So this is useful, when you for example want "
    "use any note C to switch something on and off.";
constexpr const char* PresetSwitchHelp =
    "<name>Preset switch trigger panel</name> lets you select a MIDI controller, which will switch presets. It "
    "provides the same action as clicking the arrows next to the main preset button. Each press of a pedal or "
    "button loads the next preset. A fader loads the next one when it comes above 66%, and the previous one when it "
    "falls below 33%.";

struct ControllerName {
    int code;
    const char* name;
};
// Codes without a name are left out, such as 3 or 9, and keep their bare number in the list. A
// code here must be below AftertouchCode, because ListSources uses it as an index into the plain
// numbers.
constexpr ControllerName ControllerNames[] = {
    {0, "Bank select"},
    {1, "Modulation wheel"},
    {2, "Breath controller"},
    {4, "Foot controller"},
    {5, "Portamento time"},
    {6, "Data entry MSB"},
    {7, "Main volume"},
    {8, "Balance"},
    {10, "Pan"},
    {12, "Effect control 1"},
    {13, "Effect control 2"},
    {16, "General purpose 1"},
    {17, "General purpose 2"},
    {18, "General purpose 3"},
    {19, "General purpose 4"},
    {64, "Damper pedal"},
    {65, "Portamento"},
    {66, "Sostenuto"},
    {67, "Soft pedal"},
    {68, "Legato footswitch"},
    {69, "Hold 2"},
    {70, "Sound variation"},
    {71, "Timbre/harmonic content"},
    {72, "Release time"},
    {73, "Attack time"},
    {74, "Brightness"},
    {80, "General purpose 5"},
    {81, "General purpose 6"},
    {82, "General purpose 7"},
    {83, "General purpose 8"},
    {84, "Portamento control"},
    {91, "Effects 1 depth"},
    {92, "Effects 2 depth"},
    {93, "Effects 3 depth"},
    {94, "Effects 4 depth"},
    {95, "Effects 5 depth"},
    {96, "Data increment"},
    {97, "Data decrement"},
    {121, "Reset controllers"},
    {122, "Local control"},
    {123, "All notes off"},
    {124, "Omni off"},
    {125, "Omni on"},
    {126, "Mono on"},
    {127, "Poly on"},
};

// The index of an entry is the code of its source, so entries may be neither sorted nor skipped.
// Code 7 reads "7 - Main volume", while code 3 stays "3".
YStringList ListSources()
{
    YStringList sources;
    for (int code = 0; code < AftertouchCode; ++code)
        sources.Add(YString::FromInteger(code));
    for (const ControllerName& controller : ControllerNames)
        sources[controller.code] = sources[controller.code] + " - " + controller.name;
    // These follow the numbers and so get the codes from AftertouchCode to AftertouchCode + 3.
    // Their order has to match YMIDIControllerCode.
    for (const char* const name : {"Aftertouch", "Pitch-bend", "Velocity (on & off)", "Velocity (on)"})
        sources.Add(Translate(name));
    return sources;
}

} // namespace

// With switches in its caption.
class YControllerEditor::SwitchPanel final : public YPanel {
public:
    using YPanel::YPanel;

    // The English text serves twice: as it is for the name of the button, translated for what
    // people read. The switch works on the bool behind isOn itself, which therefore has to live as
    // long as the panel.
    YCaptionButton& AddSwitch(const char* text, const char* help, const YValueRef<bool>& isOn)
    {
        return switches_.AddSwitch(text, {Translate(text), YTextLayout::OneLine}, isOn, Translate(help));
    }

private:
    // Attaches itself to the panel's caption. The base class is complete by then, since bases are
    // constructed before members.
    YCaptionButtons switches_ = YCaptionButtons(*this);
};

// Members are initialized in the order of their declaration, so scroller_ has to stay declared
// before sections_, which is taken from it. For the same reason sources_ is filled before
// AddSource needs it.
YControllerEditor::YControllerEditor(YControl* owner, YAudioEffectPluginToAudioPluginAdapter& plugin, int row,
                                     bool learns)
    : YWindow(owner, "MIDISettings", Translate("MIDI settings")), plugin_(plugin), sources_(ListSources()),
      scroller_(Add<YScroller>("Sections", YScroller::NoBars)), sections_(scroller_.GetContainer())
{
    savesChildrenState = false;                 // what they show is the plug-in's
    GetDescriptor()->closesOnFocusLoss = false; // one plays on the host's keyboard meanwhile
    minimalClientSize.width = 600;
    SetHelpText(Translate(
        "<name>MIDI settings</name> window lets you configure, how the plugin reacts to various MIDI messages. You can "
        "use MIDI controllers, MIDI notes and you can also configure a controller to switch between presets, which is "
        "especially useful for realtime performances."));
    // The window hands itself over as the YPresetTarget, whose storing and loading methods it
    // overrides. The suffix gives these presets another name than the plug-in's plain one.
    presetBar_ = std::make_unique<YPresetBar>(
        *this, std::make_unique<YPresetManagerBase>(*this, plugin.pluginName + "Controllers"),
        YPresetBar::PreviousAndNext);
    SetClientControl(&scroller_);
    // AddSection puts its panels into the last layout of sections_, so this one must exist before
    // the first section, and no other may be added to sections_ in between.
    sections_.AddLayout<YLayoutVertical>();
    AddControllers();
    AddNotes();
    // Connected here because AddAssignments, which creates both buttons, serves both kinds and
    // doesn't know whose parameter is to be chosen.
    controllers_.parameter->OnClick.AddHandler(*this, &YControllerEditor::HearControllerButton);
    notes_.parameter->OnClick.AddHandler(*this, &YControllerEditor::HearNoteButton);
    AddPresetSwitch();
    YDialogButtons::CreateOkCancel(*this, false);
    scroller_.FitScreen(YScroller::VerticalBar);

    // Row and learning state are set before Refresh, so that the first thing people see is the
    // wanted assignment with its Learn switch as asked for.
    controllers_.list->SetSelectedIndex(row);
    controllers_.learns = learns;
    Refresh();
    // From here on events come from outside. They are let in after the lists, bindings and
    // selection are there, so that no handler meets a half-built window.
    ListenToHost();
    plugin.OnMIDILearn.AddHandler(*this, &YControllerEditor::HearLearned);
    SetTimer(RefreshPeriod);
}

// Adds a panel below the earlier ones, so the order of calls is the order on the screen. Its
// Enable switch changes the plug-in's flag directly; HearEnable then has just to refresh the
// window.
YControllerEditor::SwitchPanel& YControllerEditor::AddSection(const char* name, const char* caption, const char* help,
                                                              YShared<bool>& isEnabled)
{
    auto& section = sections_.Add<SwitchPanel>(name);
    section.SetCaption(Translate(caption), YCaptionType::Normal);
    section.SetHelpText(Translate(help));
    section.takesRatioFromMinimalSize = true; // higher windows show more of the lists
    sections_.GetLastLayout()->AddControl(section);
    YCaptionButton& enable =
        section.AddSwitch("Enable", "<name>Enable</name> switches this way of using MIDI on or off.", &isEnabled);
    enable.hasSpaceBefore = true;
    enable.OnClick.AddHandler(*this, &YControllerEditor::HearEnable);
    return section;
}

// The name is also the caption once it is translated. Each call adds a layout of its own to the
// section, so groups line up in the order in which they are added.
YControllerEditor::SwitchPanel& YControllerEditor::AddGroup(YControl& section, const char* name)
{
    auto& group = section.Add<SwitchPanel>(name);
    group.SetCaption(Translate(name), YCaptionType::Small);
    group.isContainer = true;
    section.AddLayout<YLayoutTop>().AddControl(group);
    return group;
}

// Expects section.panel and section.records to be filled already, and sets section.list and
// section.parameter. The list goes to the left before the rest is laid out, so the button and the
// groups share the room beside it. Callers put their own choices into the answered panel.
YControllerEditor::SwitchPanel& YControllerEditor::AddAssignments(Section& section, const char* listName)
{
    YPanel& panel = *section.panel;
    section.list = &panel.Add<YListBox>(listName);
    section.list->minimalClientSize.width = 220; // for the names of all bands' parameters
    section.list->showsChecks = true;
    // The checks are record.enabled, which belongs to the plug-in. Saved with the window, they
    // would be a second copy that could contradict it.
    section.list->savesItemStates = false;
    section.list->OnSelectionChange.AddHandler(*this, &YControllerEditor::HearRow);
    section.list->OnItemCheckChange.AddHandler(*this, &YControllerEditor::HearCheck);
    // Items keep a reference to their record, so the records have to outlive the list. They are
    // appended in the order of section.records, because a row of the list is used as an index into
    // that vector.
    for (YMIDIAssignment* const record : section.records)
        section.list->Append<Item>(*record);
    panel.AddLayout<YLayoutLeft>().AddControl(*section.list);

    section.parameter = &panel.Add<YButton>("Parameter", YSharedContentData("", YTextLayout::OneLine));
    section.parameter->SetHelpText(Translate(ParameterHelp));
    panel.AddLayout<YLayoutTop>().AddControl(*section.parameter);
    SwitchPanel& source = AddGroup(panel, "MIDI");
    AddLearn(source, section.learns);
    // Four columns hold two labelled controls side by side: a label and its control for the
    // channel, and the same for the controller or the note.
    source.AddLayout<YLayoutGrid>(4, 0);
    return source;
}

// The value comes without a target; the binding gives it one. Find answers the address of a field
// and is asked anew at each run of the binding, so after a change from row 0 to row 3 the same
// switcher edits the field of record 3.
template<class Value, class Find>
YSwitcher& YControllerEditor::AddChoice(YControl& panel, const Look& look, std::unique_ptr<Value> value, Find find)
{
    auto& control = panel.Add<YSwitcher>(look.name);
    control.SetHelpText(Translate(look.help));
    AddLabeledControl(panel, {Translate(look.label), YTextLayout::OneLine}, control);
    // Has to come before the value is moved away, since *value needs the pointer. The reference
    // stays good afterwards: the move hands over the ownership, while the object keeps its
    // address.
    bindings_.push_back([&control, &bound = *value, find] {
        bound.reference = find();
        control.Refresh();
    });
    control.TakeValue(std::move(value));
    return control;
}

template<class Find>
void YControllerEditor::AddChannel(YControl& panel, Find find)
{
    YSwitcher& control =
        AddChoice(panel, {"Channel", "Channel", ChannelHelp}, std::make_unique<YValueList>(0, ChannelNames), find);
    // A narrow fixed width is enough for "All" and two digits, and the ratio of 0 leaves spare
    // room to the choice beside it.
    control.minimalClientSize.width = 40;
    control.layoutRatio.x = 0;
}

template<class Find>
void YControllerEditor::AddSource(YControl& panel, Find find)
{
    YSwitcher& control =
        AddChoice(panel, {"Controller", "Controller", SourceHelp}, std::make_unique<YValueList>(0, sources_), find);
    control.minimalClientSize.width = 200; // for "71 - Timbre/harmonic content"
}

// Makes a tracker for a number from 0 to 1. Without a section it reads as plain percents. The info
// is a function rather than a reference because the selected record changes while the tracker
// stays.
void YControllerEditor::AddPosition(YControl& panel, const Look& look, const Section* section,
                                    std::function<YPluginParameterInfo&()> info)
{
    auto value = std::make_unique<YValuePercents>(0.0, 0, 1);
    if (section) {
        // Works both ways: an empty text asks how the value reads, any other is what somebody
        // typed. The record is looked up at the time of the call, as another row may be selected
        // by then.
        value->textCallback = [this, section, info](YValue& shown, const YString& text) -> YString {
            const YMIDIAssignment& record = *section->records[GetRow(*section)];
            // Parameter 0 is a real one; a negative index means that nothing is chosen yet. Then
            // there are no units to speak in, and the percents below are used.
            if (record.parameter >= 0)
                return plugin_.midiControllers.ControlledValueText(record, info(), text);
            if (text.IsEmpty())
                return shown.FormatValue();
            // Typed text goes into the value here and is answered as it was.
            shown.ParseText(text);
            return text;
        };
    }
    auto& control = panel.Add<YTracker>(look.name);
    control.SetHelpText(Translate(look.help));
    AddLabeledControl(panel, {Translate(look.label), YTextLayout::OneLine}, control);
    control.OnChange.AddHandler(*this, &YControllerEditor::HearPosition);
    control.OnGestureBegin.AddHandler(*this, &YControllerEditor::HearGestureBegin);
    control.OnGestureEnd.AddHandler(*this, &YControllerEditor::HearGestureEnd);
    // The default is taken over along with the target, because it may differ from one record to
    // another.
    bindings_.push_back([&control, &bound = *value, info] {
        bound.reference = &info().number.value;
        bound.defaultValue = info().number.defaultValue;
        control.Refresh();
    });
    control.TakeValue(std::move(value));
    // Both functions above hold their own copies of info, so it can be moved here, at the last
    // use. The address of the tracker is the key by which its parameter is found again.
    positions_.push_back({&control, std::move(info)});
}

void YControllerEditor::AddControllers()
{
    YMIDIControllers& midi = plugin_.midiControllers;
    controllers_.panel =
        &AddSection("Controllers", "Controllers",
                    "<name>Controllers panel</name> contains settings of MIDI controllers.", midi.controllersEnabled);
    controllers_.isEnabled = &midi.controllersEnabled;
    // Borrowed pointers: the plug-in keeps the records. They must be collected before
    // AddAssignments, which makes one list item of each.
    for (const auto& record : midi.controllers)
        controllers_.records.push_back(record.get());
    YPanel& source = AddAssignments(controllers_, "Controllers");
    AddChannel(source, [this] { return &GetController().channel; });
    AddSource(source, [this] { return &GetController().controller; });

    YPanel& values = AddGroup(*controllers_.panel, "Values");
    values.AddLayout<YLayoutGrid>(2, 0);
    // The return type has to be spelled out here and below. Without it the lambda would answer a
    // copy, and the tracker would not reach the record.
    AddPosition(values,
                {"Value", "Value",
                 "<name>Value</name> defines center value (or minimum in case <reference>interval mode</reference> is "
                 "used)."},
                &controllers_, [this]() -> YPluginParameterInfo& { return GetController().value; });
    AddPosition(values,
                {"MaxValue", "Max value",
                 "<name>Max value</name> defines maximum value in case <reference>interval mode</reference> is used."},
                &controllers_, [this]() -> YPluginParameterInfo& { return GetController().maxValue; });
    // No section here: depth is the size of an interval and not a point on the parameter's scale,
    // so it reads in percents whatever is controlled.
    AddPosition(values,
                {"Depth", "Depth",
                 "<name>Depth</name> defines the value range, size of the interval from which the values are used."},
                nullptr, [this]() -> YPluginParameterInfo& { return GetController().range; });
    AddChoice(values, {"RangeMode", "Range mode", RangeModeHelp}, std::make_unique<YValueEnum>(0, RangeModeNames),
              [this] { return &GetController().rangeMode; });

    auto& invert = values.Add<YCheckBox>("Invert", YSharedContentData(Translate("Invert"), YTextLayout::OneLine));
    invert.SetHelpText(Translate("<name>Invert</name> checkbox inverts the controller shape, so minimum becomes "
                                 "maximum etc."));
    invert.OnChange.AddHandler(*this, &YControllerEditor::HearInvert);
    // A check box binds to a bool instead of holding a value object, so it can't go through
    // AddChoice and needs this binding of its own.
    bindings_.push_back([this, &invert] { invert.BindState(&GetController().invert.toggle.value); });
    values.AddLayout<YLayoutTop>().AddControl(invert);
}

void YControllerEditor::AddNotes()
{
    YMIDIControllers& midi = plugin_.midiControllers;
    notes_.panel =
        &AddSection("Notes", "Notes",
                    "<name>Notes panel</name> contains settings of MIDI note controllers, thus if you want to "
                    "control parameters using MIDI keys.",
                    midi.notesEnabled);
    notes_.isEnabled = &midi.notesEnabled;
    for (const auto& record : midi.notes)
        notes_.records.push_back(record.get());
    YPanel& source = AddAssignments(notes_, "NoteControllers");
    AddChannel(source, [this] { return &GetNote().channel; });
    auto note = std::make_unique<YValueMIDINote>(0, 0, 127);
    // Set while the value is still owned here, since AddChoice takes it over. The number lies
    // within the range of 0 to 127.
    note->defaultValue = 48;
    AddChoice(
        source,
        {"Note", "Note",
         "<name>Note</name> defines controller's target MIDI note. It is used only in the On/Off and Switch modes."},
        std::move(note), [this] { return &GetNote().note; });

    YPanel& values = AddGroup(*notes_.panel, "Values");
    values.AddLayout<YLayoutGrid>(2, 0);
    AddChoice(values, {"Mode", "Mode", NoteModeHelp}, std::make_unique<YValueEnum>(0, NoteControllerModeNames),
              [this] { return &GetNote().mode; });
    // A note assignment has no separate minimum: its lower end is the same field value that
    // controllers use as their center.
    AddPosition(values,
                {"MinValue", "Min value", "<name>Min value</name> defines minimum value for the target parameter."},
                &notes_, [this]() -> YPluginParameterInfo& { return GetNote().value; });
    AddPosition(values,
                {"MaxValue", "Max value", "<name>Max value</name> defines maximum value for the target parameter."},
                &notes_, [this]() -> YPluginParameterInfo& { return GetNote().maxValue; });
}

void YControllerEditor::AddPresetSwitch()
{
    YPresetController& controller = plugin_.presetController;
    SwitchPanel& section =
        AddSection("PresetSwitchTrigger", "Preset switch trigger", PresetSwitchHelp, controller.enabled);
    // Undoes what AddSection set for the height. There is no list to grow in this panel, so extra
    // height goes to the two sections above.
    section.layoutRatio.y = 0;
    section.takesRatioFromMinimalSize = false;
    AddLearn(section, presetSwitchLearns_);
    section.AddLayout<YLayoutGrid>(4, 0);
    presetSwitch_ = &section;
    // There is a single record, so these lookups ignore the lists. Capturing the local reference
    // is fine after the method has ended, as it stands for the plug-in's object itself.
    AddChannel(section, [&controller] { return &controller.channel; });
    AddSource(section, [&controller] { return &controller.controller; });
}

// The switch is bound to the flag, so learns has to be a member that lives with the window, not a
// local copy. HearLearn is told of each click.
void YControllerEditor::AddLearn(SwitchPanel& panel, bool& learns)
{
    panel.AddSwitch("Learn", LearnHelp, &learns).OnClick.AddHandler(*this, &YControllerEditor::HearLearn);
}

// Hosts can move everything but the sources.
void YControllerEditor::ListenToHost()
{
    // Infos without a customParameter have no event to listen to and are passed over.
    const auto listen = [this](YPluginParameterInfo& info) {
        if (info.customParameter)
            info.customParameter->changeEvent.AddHandler(*this, &YControllerEditor::HearHost);
    };
    // These three are in YMIDIAssignment, so one loop serves controllers and notes alike.
    for (const Section* const section : {&controllers_, &notes_}) {
        for (YMIDIAssignment* const record : section->records) {
            for (YPluginParameterInfo* const info : {&record->enabled, &record->value, &record->maxValue})
                listen(*info);
        }
    }
    // Range and invert exist just for controllers. The sections keep pointers to the common base,
    // hence the way through the plug-in's typed list.
    for (const auto& record : plugin_.midiControllers.controllers) {
        listen(record->range);
        listen(record->invert);
    }
}
