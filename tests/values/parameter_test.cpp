#include "core/event.h"
#include "tests/support/failure.h"
#include "tests/support/foreign_locale.h"
#include "tests/support/parameter_walk.h"
#include "values/parameters/parameter_factory.h"
#include "values/parameters/parameter_module.h"
#include "values/parameters/parameter_texts.h"

#include <algorithm>
#include <array>
#include <gtest/gtest.h>
#include <string_view>
#include <thread>
#include <utility>

namespace {

// Seven entries, so the indices run from 0 to 6 and neighbours are 1/6 apart as positions. Tests
// below rely on this count.
constexpr const char* modes[] = {"Soft 1", "Soft 2", "Soft 3", "Soft 4", "Clip 1", "Clip 2", "Clip 3"};

struct Range {
    const char* name;
    double minimum, maximum, defaultValue;
    const char* format;
    // Null in the rows that have a format instead, and in "Controller value", which has neither.
    YParameterText text;
    // How positions are spread over the range. With 2 the position is raised to the fourth power:
    // "Release" at 0.5 is 0.001 + 0.499 * 0.0625 = 0.0321875.
    int curve;
};

// Every range, curve and kind of text of the product's own parameters, and the texts that nothing uses yet.
constexpr Range ranges[] = {
    {"Threshold of a band", -12, 12, 0, "{+0.2} dB", nullptr, 0},
    {"Ceiling", -24, 0, 0, "{+0.2} dB", nullptr, 0},
    {"Gain", -24, 24, 0, "{+0.2} dB", nullptr, 0},
    {"Dry/wet", 0, 1, 0.2, "", FormatPercentCallback, 0},
    {"Even harmonics", 0, 5, 0.5, "", FormatPercentCallback, 0},
    {"Look-ahead", 0, 4, 1, "", FormatPercentCallback, 0},
    {"Attack", 0, 0.1, 0, "", FormatMillisecondsCallback, 2},
    {"Release", 0.001, 0.5, 0.001, "", FormatMillisecondsCallback, 2},
    {"Threshold of the master", 1e-40, 1, 1e-40, "", FormatGainRootCallback, 0},
    {"Band limit", 1.3010299956639813, 4.301029995663981, 1.3010299956639813, "", FormatLogFrequencyCallback, 0},
    {"Band panorama", -1, 1, 0, "", FormatPanoramaCallback, 0},
    {"Controller value", 0, 1, 0, "", nullptr, 0},
    {"Linear gain", 0, 4, 1, "", FormatGainCallback, 1},
    {"Peak hold", 0, 1, 0, "", FormatMillisecondsOrPeakCallback, 2},
    {"Window", 0, 0.1, 0, "", FormatMillisecondsOrDisabledCallback, 1},
    {"Speed", 0, 0.1, 0, "", FormatMillisecondsOrAutoCallback, 0},
    {"Ratio", 0, 20, 4, "", FormatRatioText, 1},
};

YPluginParameterInfo Describe(const Range& range)
{
    YPluginParameterInfo info;
    info.SetFloat(range.name, {}, {}, range.minimum, range.maximum, range.defaultValue, range.format, range.text);
    // SetFloat has no argument for the curve, so it is set afterwards, before an adapter uses the
    // description.
    info.number.curve = range.curve;
    return info;
}

// The name must be one from the table, because the search result is dereferenced directly.
const Range& Find(std::string_view name)
{
    return *std::find_if(std::begin(ranges), std::end(ranges), [&](const Range& range) { return range.name == name; });
}

void WalkThroughEveryKind()
{
    for (const Range& range : ranges) {
        YPluginParameterInfo info = Describe(range);
        CheckParameters(std::array{&info});
    }
    YPluginParameterInfo integer, list, toggle, group;
    // The group's switch lives in this variable and the description only points to it, so it must
    // outlive the check.
    bool enabled = false;
    integer.SetInteger("Upsampling", {}, {}, 1, 16, 1, "{0}x");
    list.SetList("Mode", {}, {}, modes, 0);
    toggle.SetBool("Enabled", {}, {}, false);
    group.SetGroupHeader("Advanced", {}, false, {}, &enabled);
    CheckParameters(std::array{&integer, &list, &toggle, &group});
}

// A plug-in that only keeps its parameters.
class Owner final : public YAutomationOwner {
public:
    // The owner keeps the adapters alive. An adapter's index is its place in the order of adding.
    void AddAutomationAdapter(YAutomationAdapterPtr adapter) override { adapters.Add(std::move(adapter)); }
    double GetParameter(int index) override { return adapters[index]->GetParameter(0); }
    // Keeps each call in order, so a test can check the sequence of values and not just the last
    // one.
    void SendAutomation(int index, double value) override { sent.Add({index, value}); }

    YArray<YAutomationAdapterPtr> adapters;
    YArray<std::pair<int, double>> sent;
};

class Module : public YParameterModule {
public:
    void OnParameterChange(int index) override { changed = index; }

    // Starts with a number that differs from the index the test expects, so a call that never came
    // is noticed.
    int changed = -2;
};

class Controls final : public YParameterControls {
public:
    void RefreshBoundParameter(int index) override { refreshed = index; }
    void Relayout() override { ++relayouts; }
    void Actualise() override {}

    int refreshed = -1;
    int relayouts = 0;
};

} // namespace

TEST(Parameters, KeepTheirValuesThroughPositionsAndTexts)
{
    WalkThroughEveryKind();
}

TEST(Parameters, ReadAndShowTheSameInAHostWithDecimalCommas)
{
    // Must live for the whole walk, which then repeats the same checks under the other locale.
    const ForeignLocale locale;
    WalkThroughEveryKind();
}

TEST(Parameters, HavePositionsAndTextsThatHostsRelyOn)
{
    // Goes from position to value to text, and from the text back to a position. The last one has
    // its own expectation because the text is rounded: "32 ms" gives the fourth root of 0.031 /
    // 0.499, about 0.49925, and not the original 0.5.
    const auto check = [](const char* name, double position, double value, const char* text, double positionOfText) {
        SCOPED_TRACE(name);
        YPluginParameterInfo info = Describe(Find(name));
        parameter_walk::Parameter parameter(info);
        parameter.SetParameter(0, position, false);
        // The tolerance is relative, so that even a value of 1e-40 is really compared.
        EXPECT_NEAR(info.number.value, value, value * 1e-9);
        EXPECT_EQ(parameter.GetParameterValueName(0).ToStdString(), text);
        EXPECT_NEAR(parameter.ParseParameterValueName(0, text), positionOfText, 1e-5);
    };
    check("Release", 0.5, 0.0321875, "32 ms", 0.49925);
    // The decibels are those of the squared value: 0.5 squared is 0.25, about -12.04 dB. The
    // rounded -12.0 dB read back gives 0.50119.
    check("Threshold of the master", 0.5, 0.5, "-12.0 dB", 0.50119);
    check("Threshold of the master", 0, 1e-40, "silence", 0);
    check("Gain", 0.75, 12, "+12.00 dB", 0.75);

    YPluginParameterInfo list, toggle;
    list.SetList("Mode", {}, {}, modes, 0);
    toggle.SetBool("Enabled", {}, {}, false);
    parameter_walk::Parameter mode(list), enabled(toggle);
    // 0.3 lies between two entries; the nearest is index 2, at 2/6. The name alone, in another
    // case, leads back to exactly that third.
    EXPECT_EQ(mode.GetParameterValueNameFrom01(0, 0.3).ToStdString(), "Soft 3");
    EXPECT_NEAR(mode.ParseParameterValueName(0, "soft 3"), 1 / 3.0, 1e-9);
    EXPECT_EQ(enabled.GetParameterDefaultValue(0), 0);
    EXPECT_EQ(enabled.ParseParameterValueName(0, "on"), 1);
    EXPECT_EQ(enabled.ParseParameterValueName(0, "OFF"), 0);
}

TEST(Parameters, ReadWhatHostsPassOnFromPeople)
{
    // Values are in the parameter's own unit: "10,5" for the release means milliseconds and is
    // stored as 0.0105 seconds. A decimal comma and the typographic minus sign are understood.
    // "Infinity" gives the top of the ratio's range, 20, and "1 : 1.5" is stored as 0.5.
    const struct {
        const char* name;
        const char* typed;
        double value; // not a number: it can't be read
    } cases[] = {
        {"Gain", "1,5 dB", 1.5},     {"Gain", "\u22129 dB", -9}, {"Gain", "abc", NAN},     {"Gain", "", NAN},
        {"Release", "10,5", 0.0105}, {"Release", "ms", NAN},     {"Peak hold", "Peak", 0}, {"Peak hold", "none", NAN},
        {"Ratio", "Infinity", 20},   {"Ratio", "1 : 1.5", 0.5},  {"Ratio", "1 :", NAN},
    };
    for (const auto& [name, typed, value] : cases) {
        SCOPED_TRACE(std::string(name) + ": " + typed);
        YPluginParameterInfo info = Describe(Find(name));
        parameter_walk::Parameter parameter(info);
        const double position = parameter.ParseParameterValueName(0, YString::FromUTF8(typed));
        // NaN equals nothing, not even itself, so unreadable texts need a check of their own.
        if (std::isnan(value))
            EXPECT_TRUE(std::isnan(position)) << position;
        else
            EXPECT_NEAR(info.FromPosition(position), value, 1e-9);
    }
    YPluginParameterInfo list, toggle;
    list.SetList("Mode", {}, {}, modes, 0);
    toggle.SetBool("Enabled", {}, {}, true);
    // "Soft" begins four of the entries but is none of them; a partial name isn't accepted.
    EXPECT_TRUE(std::isnan(parameter_walk::Parameter(list).ParseParameterValueName(0, "Soft")));
    EXPECT_TRUE(std::isnan(parameter_walk::Parameter(toggle).ParseParameterValueName(0, "maybe")));
}

TEST(Parameters, WithoutARangeStandAtTheStart)
{
    constexpr const char* one[] = {"Only"};
    YPluginParameterInfo fixed, list;
    // Minimum and maximum are equal, and the list has a single entry. A position computed by
    // dividing by the width of the range would divide by zero, so 0 is expected whatever position
    // was set.
    fixed.SetFloat("Fixed", {}, {}, 3, 3, 3);
    list.SetList("List", {}, {}, one, 0);
    for (YPluginParameterInfo* info : {&fixed, &list}) {
        parameter_walk::Parameter parameter(*info);
        parameter.SetParameter(0, 0.7, false);
        EXPECT_EQ(parameter.GetParameter(0), 0);
        EXPECT_EQ(parameter.GetParameterDefaultValue(0), 0);
    }
    // An index beyond the list gives an empty text instead of a read past its end.
    list.list.index = 5;
    EXPECT_TRUE(parameter_walk::Parameter(list).GetParameterValueName(0).IsEmpty());
}

TEST(Parameters, KeepAChangeThatArrivesDuringARamp)
{
    YPluginParameterInfo info;
    info.SetFloat("Gain", {}, {}, -24, 24, 0);
    info.interpolated = true;
    parameter_walk::Parameter parameter(info);
    EXPECT_TRUE(parameter.IsParameterInterpolated(0));
    parameter.SetParameterInterpolation(0, true);
    // With true as the last argument the value is one step of a ramp: it takes effect, here as -24
    // + 48 * 0.75 = 12, but the position reported to the host stays at 0.5.
    parameter.SetParameter(0, 0.75, true);
    EXPECT_EQ(parameter.GetParameter(0), 0.5);
    EXPECT_EQ(info.GetEffectiveValue(), 12);
    // The same position as a lasting change does move the reported one, even though the ramp is
    // still on.
    parameter.SetParameter(0, 0.75, false);
    EXPECT_EQ(parameter.GetParameter(0), 0.75);
    parameter.SetParameterInterpolation(0, false);
    // The ramp's end must not bring back the value from before it.
    EXPECT_EQ(info.GetEffectiveValue(), 12);
}

TEST(Parameters, DrawRandomValuesWithinTheirRanges)
{
    YPluginParameterInfo number, list, toggle;
    number.SetFloat("Attack", {}, {}, 0, 0.1, 0.05);
    number.number.curve = YPluginParameterInfo::FourthPower;
    list.SetList("Mode", {}, {}, modes, 0);
    toggle.SetBool("Enabled", {}, {}, false);
    for (int i = 0; i < 1000; ++i) {
        // Measured anew in each pass, since every draw starts from the result of the last one.
        const double before = number.ToPosition(number.number.value);
        number.Randomize(0.3);
        // The limit applies to the position, not to the value, which matters with this steep
        // curve. The small extra allows for rounding in the conversion there and back.
        EXPECT_NEAR(number.ToPosition(number.number.value), before, 0.3 + 1e-9);
        list.Randomize(1);
        EXPECT_LT(list.list.index, 7);
        // A toggle stands at 0 or 1, and a distance below one half is expected not to flip it in
        // any of the draws.
        toggle.Randomize(0.49);
        EXPECT_FALSE(toggle.toggle.value);
    }
    list.randomizable = false;
    // No draw from seven entries could give 100, so the index shows whether the description was
    // touched at all.
    list.list.index = 100;
    list.Randomize(1);
    EXPECT_EQ(list.list.index, 100);
}

TEST(Parameters, TellModuleAndEditorOfChanges)
{
    YPluginParameterInfo info;
    info.SetFloat("Gain", {}, {}, -24, 24, 0);
    Owner owner;
    Module module;
    Controls controls;
    // The parameter gets the address of this pointer, not of the controls, so an editor can be
    // detached by setting it to null.
    YParameterControls* slot = &controls;
    ParameterBase parameter(owner, module, &slot, info, 7, {});

    // A ramp step reaches neither the module nor the editor's update mark.
    parameter.SetParameter(0, 1, true);
    EXPECT_FALSE(module.parametersChanged);
    EXPECT_FALSE(parameter.TakeNeedUpdate());
    parameter.SetParameter(0, 0.5, false);
    EXPECT_EQ(module.changed, 7);
    EXPECT_TRUE(module.parametersChanged);
    // Taking the mark also clears it, so the second call returns false.
    EXPECT_TRUE(parameter.TakeNeedUpdate());
    EXPECT_FALSE(parameter.TakeNeedUpdate());
    parameter.UpdateControls();
    EXPECT_EQ(controls.refreshed, 7);
    slot = nullptr;
    // Without an editor this must do nothing rather than follow the null pointer.
    parameter.UpdateControls();
}

TEST(Parameters, OfThePlugInCallTheirHandlers)
{
    struct Listener : YEventTarget {
        void OnChange(const YOnNotifyParams&) { ++changes; }
        int changes = 0;
    };
    YPluginParameterInfo info;
    info.SetFloat("Gain", {}, {}, -24, 24, 0);
    ParameterBaseCustom parameter(nullptr, info);
    int calls = 0;
    // The callback runs directly within SetParameter, for ramp steps too: the three calls below
    // make the count of 3.
    parameter.changeCallback.Add([&](const YOnNotifyParams& params) {
        // The sender is the adapter part of the object, whose address may differ from that of the
        // whole, hence the cast.
        EXPECT_EQ(params.sender, static_cast<YAutomationAdapter*>(&parameter));
        ++calls;
    });
    parameter.SetParameter(0, 1, false);
    // Nobody has subscribed to the event yet, so there is no update to ask for.
    EXPECT_FALSE(parameter.TakeNeedUpdate());

    Listener listener;
    parameter.changeEvent.AddHandler(listener, &Listener::OnChange);
    parameter.SetParameter(0, 0, true);
    EXPECT_FALSE(parameter.TakeNeedUpdate());
    parameter.SetParameter(0, 1, false);
    EXPECT_TRUE(parameter.TakeNeedUpdate());
    EXPECT_EQ(calls, 3);
    // The event is only queued here; the listener hears of it when the pending events are
    // processed, as the two counts show.
    parameter.UpdateControls();
    EXPECT_EQ(listener.changes, 0);
    YEventProcessor::Global().ProcessPendingEvents();
    EXPECT_EQ(listener.changes, 1);
}

// Six descriptions give four adapters: a plain group header and a description that isn't exposed
// get none, while a header with a switch becomes a parameter named after its own group.
TEST(ParameterFactory, NamesParametersByTheirGroups)
{
    bool processor = true;
    YPluginParameterInfo general, input, hidden, group, mode, last;
    general.SetGroupHeader("General parameters", {}, false);
    input.SetFloat("Input gain", {}, {}, -24, 24, 0);
    hidden.SetFloat("Hidden", {}, {}, 0, 1, 0);
    hidden.exposed = false;
    group.SetGroupHeader("Processor 1", {}, false, {}, &processor);
    mode.SetList("Mode", {}, {}, modes, 0);
    last.SetBool("Last", {}, {}, false);
    // Puts this parameter outside the group, so its identifier has no group part: "Band 3 - Last".
    last.endsGroup = true;
    Module module;
    for (YPluginParameterInfo* info : {&general, &input, &hidden, &group, &mode, &last})
        module.parameters.Add(info);
    // Also listed as extended, yet the count of four shows that it doesn't get a second adapter.
    module.extendedParameters.Add(&input);

    Owner owner;
    YLock lock;
    YParameterMap map;
    // An order of its own takes precedence over the 80 passed to the factory, which the first
    // adapter gets.
    last.order = 90;
    CreateParameters(owner, lock, module, map, nullptr, "Band 3", 80);
    EXPECT_EQ(module.lock, &lock);

    const char* ids[] = {"Band 3 - General parameters - Input gain", "Band 3 - Processor 1 - Processor 1",
                         "Band 3 - Processor 1 - Mode", "Band 3 - Last"};
    ASSERT_EQ(owner.adapters.Count(), 4);
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(owner.adapters[i]->GetParameterID(0).ToStdString(), ids[i]);
    EXPECT_EQ(owner.adapters[0]->order, 80);
    EXPECT_EQ(owner.adapters[3]->order, 90);
    // The map's keys are places in the module's list, not adapter indices: the mode is description
    // 4 but adapter 2. Places without an adapter, and the one past the end, find nothing.
    EXPECT_FALSE(map.Find(0));
    EXPECT_FALSE(map.Find(2));
    EXPECT_EQ(map.Find(4), owner.adapters[2].get());
    EXPECT_FALSE(map.Find(6));
    // Position 0 on the group's adapter writes through to the variable behind its switch.
    owner.adapters[1]->SetParameter(0, 0, false);
    EXPECT_FALSE(processor);
}

TEST(ParameterFactory, RefusesDescriptionsOfActions)
{
    YPluginParameterInfo text, action;
    text.kind = YPluginParameterInfo::Text;
    action.kind = YPluginParameterInfo::Action;
    Module module;
    module.parameters.Add(&text);
    module.parameters.Add(&action);
    Owner owner;
    YLock lock;
    YParameterMap map;
    EXPECT_EQ(FailureOf([&] { CreateParameters(owner, lock, module, map, nullptr, {}); }),
              "0 Invalid plugin parameter type.");
    // Here the action comes alone, so the refusal is surely about its kind.
    EXPECT_EQ(FailureOf([&] { CreateCustomParameter(owner, action); }), "0 Invalid plugin parameter type.");
}

TEST(Automation, SendsValuesToTheHost)
{
    Owner owner;
    YPluginParameterInfo info;
    info.SetFloat("Slope", {}, {}, 0, 1, 0.5);
    ParameterBaseCustom& parameter = CreateCustomParameter(owner, info);
    // Sends the current value once, which is the first of the three entries.
    parameter.SendAllAutomation();
    // Sends two values, 1e-10 and then the wanted 0, so the last one differs from the one before
    // it.
    parameter.SendAutomationValueWithChange(0, 0);
    ASSERT_EQ(owner.sent.Count(), 3);
    EXPECT_EQ(owner.sent[0].second, 0.5);
    EXPECT_EQ(owner.sent[1].second, 1e-10);
    EXPECT_EQ(owner.sent[2].second, 0);
}

// A host, a knob and a text for the editor at once, on a parameter that sounds.
TEST(ParameterThreads, ShareADescription)
{
    YPluginParameterInfoNumber info(0, -24, 24, "Gain", true, "{+0.2} dB");
    parameter_walk::Parameter parameter(info);
    std::thread knob([&] {
        // Steps alternate between -1 and +1, so the knob by itself stays around where it began.
        for (int i = 0; i < 1000; ++i)
            info.control.StepBy(i % 2 ? 1 : -1);
    });
    std::thread editor([&] {
        for (int i = 0; i < 1000; ++i)
            EXPECT_FALSE(parameter.GetParameterValueName(0).IsEmpty());
    });
    for (int i = 0; i < 1000; ++i)
        parameter.SetParameter(0, i / 1000.0, false);
    // Both threads refer to local objects and must end before these do; destroying a thread that
    // wasn't joined would also terminate the program.
    knob.join();
    editor.join();
}
