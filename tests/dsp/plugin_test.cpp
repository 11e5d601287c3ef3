/*
 * Checks how plugin parameters are saved, loaded and copied between groups, and how a host drives
 * a plugin through numbered requests. Sample supplies a small parameter set with a list entry, a
 * group and two parameters named "Gain"; the first three tests write it to a YXMLItem or feed it
 * hand-made attributes and read the values back. The request test uses the limiter's single entry
 * function: the first call creates the module, later calls pass its address back, and the delete
 * request comes last. The final test walks the parameters of both real plugins.
 */
#include "dsp/dynamics_plugin.h"
#include "dsp/limiter_plugin.h"
#include "dsp/plugin.h"
#include "streams/xml_item.h"
#include "tests/support/parameter_walk.h"

#include <gtest/gtest.h>

namespace {

// Covers the parameter kinds in one object and counts UpdateParameters calls. The parameter list
// receives the addresses of the infos members, and the group header that of groupEnabled, so they
// refer to this very object.
struct Sample final : YPlugin {
    enum { Gain, Count, Kind, On, Group, Gain2, Text };

    Sample()
    {
        infos[Gain].SetFloat("Gain", "gain1", "", -1, 1, 0.25);
        infos[Count].SetInteger("Count", "count", "", 1, 9, 3);
        infos[Kind].SetList("Kind", "kind", "", names, 1);
        infos[On].SetBool("On", "on", "", true);
        infos[Group].SetGroupHeader("Group", "", false, "group", &groupEnabled);
        infos[Gain2].SetFloat("Gain", "gain2", "", 0, 1, 0.5);
        infos[Text].kind = YPluginParameterInfo::Text;
        infos[Text].key = "text";
        for (auto& info : infos)
            parameters.Add(&info);
    }
    void UpdateParameters() override { ++updates; }

    static constexpr const char* names[] = {"None", "Some", "All"};
    YPluginParameterInfo infos[7];
    bool groupEnabled = false;
    int updates = 0;
};

} // namespace

TEST(Plugin, StoresItsParameters)
{
    Sample plugin;
    plugin.infos[Sample::Gain].SetValue(-0.5);
    plugin.infos[Sample::Count].SetValue(7);
    plugin.infos[Sample::Kind].SetValue(2);
    plugin.infos[Sample::On].SetValue(0);
    plugin.infos[Sample::Text].textValue = "hello";
    // Set through the bool itself rather than SetValue; the loop below then finds it in GetValue
    // of the Group entry.
    plugin.groupEnabled = true;
    YXMLItem item("module");
    plugin.SaveToXML(item);
    EXPECT_EQ(item.GetAttribute("parametergain1").ToStdString(), "-0.5");
    EXPECT_EQ(item.GetAttribute("parameterkindEnum").ToStdString(), "All");

    Sample other;
    other.LoadFromXML(item);
    // Text is the last index, so this compares the six entries that have a number; the text is
    // compared on its own.
    for (int i = 0; i < Sample::Text; ++i)
        EXPECT_EQ(other.infos[i].GetValue(), plugin.infos[i].GetValue()) << i;
    EXPECT_EQ(other.infos[Sample::Text].textValue.ToStdString(), "hello");
    // One load gives one update, however many parameters it changes.
    EXPECT_EQ(other.updates, 1);
}

TEST(Plugin, ReadsDamagedAndOlderDocuments)
{
    Sample plugin;
    // Each call loads a document with a single attribute, so the other parameters show what a
    // missing attribute does.
    const auto load = [&](const char* key, const char* value) {
        YXMLItem item("module");
        item.SetAttribute(key, value);
        plugin.LoadFromXML(item);
    };
    load("parametergain1", "1e300");
    EXPECT_EQ(plugin.infos[Sample::Gain].GetValue(), 1);
    // Count is absent from this document and has its default of 3.
    EXPECT_EQ(plugin.infos[Sample::Count].GetValue(), 3);
    // Too large for 32 bits as well as below the minimum; it must end at the minimum 1 and not
    // wrap round to some other number.
    load("parametercount", "-99999999999");
    EXPECT_EQ(plugin.infos[Sample::Count].GetValue(), 1);
    // The load before left Gain at 1. A missing attribute brings back the default 0.25 and does
    // not keep the old value.
    EXPECT_EQ(plugin.infos[Sample::Gain].GetValue(), 0.25);
    // List names match without regard to case. An unknown name such as "Many" gives the default
    // index 1.
    load("parameterkindEnum", "aLL");
    EXPECT_EQ(plugin.infos[Sample::Kind].GetValue(), 2);
    load("parameterkindEnum", "Many");
    EXPECT_EQ(plugin.infos[Sample::Kind].GetValue(), 1);
    // Without the "Enum" ending the attribute holds an index, and 77 is limited to 2, the last of
    // the three names.
    load("parameterkind", "77");
    EXPECT_EQ(plugin.infos[Sample::Kind].GetValue(), 2);
}

TEST(Plugin, ExchangesGroups)
{
    Sample plugin;
    plugin.infos[Sample::Gain].SetValue(0.125);
    YXMLItem item("group");
    plugin.SaveParametersFrom(0, item);
    // Gain, Count, Kind and On: saving from index 0 stops at the next group header.
    EXPECT_EQ(item.GetAttributes().Count(), 4);
    // The saved gain belongs to the key gain1 and the target has gain2; what the two share is the
    // name "Gain". The value 0.125 lies within both ranges, so no limit alters it.
    plugin.LoadParametersFrom(Sample::Group, item);
    EXPECT_EQ(plugin.infos[Sample::Gain2].GetValue(), 0.125);
}

TEST(Plugin, IsDrivenByRequests)
{
    const auto call = [](intptr_t module, int request, const YCallbackArgs& arguments = {}) {
        return YLimiterAudioEffectPluginInterface(reinterpret_cast<void*>(module), request, arguments);
    };
    // Static because the host callback has to become a plain function pointer, which a lambda with
    // captures cannot. The callback answers with the request number, so CallHost below returning 2
    // shows both that the number arrived and that the answer came back.
    static int requests;
    const YPlugin::HostCallback host = [](void*, int request, const YCallbackArgs&) -> intptr_t {
        return requests = request;
    };
    int hostObject = 0;
    // With no module yet, this request creates one and returns its address, which all later calls
    // need.
    const intptr_t module =
        call(0, YPlugin::RequestSetHost, YCallbackArgs(&hostObject, reinterpret_cast<const void*>(host)));
    ASSERT_NE(module, 0);
    EXPECT_EQ(call(module, YPlugin::RequestObject), module);
    for (const auto& [request, answer] : {std::pair{13, 0}, {99, -1}, {102, 1}, {104, 0}, {106, 0}, {107, 0}})
        EXPECT_EQ(call(module, request), answer) << request;
    EXPECT_EQ(reinterpret_cast<YPlugin*>(module)->CallHost(YPlugin::HostParametersLoaded), 2);

    const double rate = 48000;
    // Integers travel inside the pointer-sized arguments, while the rate is passed by address and
    // must outlive the call.
    call(module, YAudioEffectPlugin::RequestSetFormat, YCallbackArgs(YCallbackArgs::FromInteger(1), &rate));
    float samples[] = {2, 0.5f};
    float* channels[] = {samples};
    // The same channel list is input and output, so the samples are replaced in place: 2 is held
    // to 1, and 0.5 comes out slightly raised.
    call(module, YAudioEffectPlugin::RequestProcess,
         YCallbackArgs(nullptr, channels, channels, YCallbackArgs::FromInteger(2)));
    EXPECT_EQ(samples[0], 1);
    EXPECT_NEAR(samples[1], 0.545711, 1e-6);

    auto* description = reinterpret_cast<YParameterModule*>(call(module, YPlugin::RequestDescription));
    EXPECT_EQ(description->parameters.Count(), 5);
    // The flag is cleared before each request because the requests only show whether it gets set.
    // With five parameters the valid indices are 0 to 4; -1 and 5 lie just outside and still set
    // it.
    for (const auto& [index, changes] : {std::pair{0, false}, {2, true}, {-1, true}, {5, true}}) {
        description->parametersChanged = false;
        call(module, YPlugin::RequestParameterChanged, YCallbackArgs(YCallbackArgs::FromInteger(index)));
        EXPECT_EQ(description->parametersChanged, changes) << index;
    }
    call(module, YPlugin::RequestDelete);
}

TEST(Plugin, HasParametersThatReadBack)
{
    // The temporary plugin lives until the end of the full expression, so its parameters stay
    // valid throughout the call.
    CheckParameters(YLimiterAudioEffectPlugin().parameters);
    CheckParameters(YDynamicsAudioEffectPlugin().parameters);
}
