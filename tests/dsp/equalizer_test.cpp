/*
 * Checks an equalizer by comparing the response it reports in dB with what it does to sines and
 * impulses. One helper builds an equalizer with a single active band at 1000 Hz, another plays a
 * sine through it and reads the level. Later changes to bands and cuts are followed by
 * UpdateFilters. Filter memory lives in a separate State, so one equalizer can serve several
 * signals. The last tests take the settings through XML and host parameters.
 */
#include "dsp/equalizer_automation.h"
#include "dsp/xml_storer.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numbers>

namespace {

YEqualizerProcessor MakeEqualizer(const YEqualizerBase::BandPoint& band, double sampleRate = 44100)
{
    YEqualizerProcessor equalizer;
    for (YEqualizerBase::BandPoint& other : equalizer.bands)
        other.enabled = false;
    equalizer.bands[2] = band;
    // Replaces whatever x the caller gave. Positions are base 10 logarithms of Hz, so 3 means 1000
    // Hz.
    equalizer.bands[2].x = 3;
    // Comes after the bands are set, since callers read the response right away without calling
    // UpdateFilters themselves.
    equalizer.SetSampleRate(sampleRate);
    return equalizer;
}

// The level of a sine after it passed, in dB.
double Measure(const YEqualizerProcessor& equalizer, double frequency, double sampleRate = 44100)
{
    YEqualizerProcessor::State state;
    std::vector<float> signal(1 << 15);
    for (size_t i = 0; i < signal.size(); ++i)
        signal[i] =
            static_cast<float>(std::sin(2 * std::numbers::pi * frequency / sampleRate * static_cast<double>(i)));
    equalizer.Process(state, signal.data(), signal.data(), static_cast<int>(signal.size()));
    // Only the second half of the signal counts, because the filters still settle in the first.
    double power = 0;
    for (size_t i = signal.size() / 2; i < signal.size(); ++i)
        power += signal[i] * signal[i];
    // The mean square is power / (N / 2), and a sine of amplitude 1 has 0.5. Their ratio is power
    // / N * 4, so a sine that passes unchanged gives 0 dB.
    return 10 * std::log10(power / static_cast<double>(signal.size()) * 4);
}

} // namespace

TEST(Equalizer, SoundsLikeItsResponse)
{
    YEqualizerProcessor equalizer = MakeEqualizer({.gain = 6, .harmonicsDepth = 0.5});
    equalizer.bands[0] = {.x = 2, .gain = -9, .type = YAudioFilters::LowShelf};
    // Cuts are logarithms as well: 60 Hz here and 10^4 = 10000 Hz below, so 50 and 12000 Hz lie
    // outside them.
    equalizer.lowCut = std::log10(60);
    equalizer.highCut = 4;
    equalizer.highCutSlope = 2;
    equalizer.UpdateFilters();
    for (const double frequency : {50.0, 300.0, 1000.0, 2000.0, 8000.0, 12000.0})
        EXPECT_NEAR(Measure(equalizer, frequency), equalizer.GetResponse(frequency), 0.05) << frequency;
}

TEST(Equalizer, ShowsNoMirrorImageAndNothingWhileItIsOff)
{
    // At this rate a digital filter treats 15000 Hz like 16000 - 15000 = 1000 Hz, where the band
    // has its 6 dB. The response has to show 0 there instead.
    YEqualizerProcessor equalizer = MakeEqualizer({.gain = 6}, 16000);
    EXPECT_NEAR(equalizer.GetResponse(15000), 0, 0.01);
    equalizer.enabled = false;
    EXPECT_EQ(equalizer.GetResponse(1000), 0);
}

TEST(Equalizer, HarmonicsRepeatABandAtHigherFrequencies)
{
    const double narrow = YEqualizerBase::GetWidth(20);
    YEqualizerProcessor equalizer = MakeEqualizer({.gain = 6, .width = narrow, .harmonicsDepth = 0.5});
    // Each octave gets the gain before it times the depth: 6 * 0.5 = 3, then 1.5 and so on. 3000
    // Hz lies between two repeats and stays at 0.
    const double octaves[][2] = {{1000, 6}, {2000, 3}, {4000, 1.5}, {8000, 0.75}, {16000, 0.375}, {3000, 0}};
    for (const auto& [frequency, gain] : octaves)
        EXPECT_NEAR(equalizer.GetResponse(frequency), gain, 0.05) << frequency;

    equalizer.bands[2].harmonicsLinear = true;
    // The first repeat, at 2000 Hz. Muting it does not move the others up: 3000 Hz still gets 6 *
    // 0.5 * 0.5 = 1.5 dB.
    equalizer.bands[2].harmonics[0] = false;
    equalizer.UpdateFilters();
    const double multiples[][2] = {{1000, 6}, {2000, 0}, {3000, 1.5}, {4000, 0.75}, {5000, 0.375}};
    for (const auto& [frequency, gain] : multiples)
        EXPECT_NEAR(equalizer.GetResponse(frequency), gain, 0.15) << frequency;
}

TEST(Equalizer, ListensToWhatABandChanges)
{
    YEqualizerProcessor equalizer = MakeEqualizer({.gain = 6, .width = YEqualizerBase::GetWidth(5)});
    equalizer.autoListen = true;
    equalizer.autoListenBand = 2;
    equalizer.UpdateFilters();
    EXPECT_NEAR(equalizer.GetResponse(1000), 6, 0.1);
    EXPECT_LT(equalizer.GetResponse(50), -30);
    equalizer.listenToFrequency = true;
    // In Hz, not a logarithm like x. It wins over autoListen, which is still on, so 1000 Hz now
    // drops.
    equalizer.listenedFrequency = 300;
    equalizer.UpdateFilters();
    EXPECT_NEAR(equalizer.GetResponse(300), 0, 0.01);
    EXPECT_LT(equalizer.GetResponse(1000), -10);
}

TEST(Equalizer, LeavesOutWhatLiesAboveHalfTheSampleRate)
{
    // Half the rate is 950 Hz, below both the band at 1000 Hz and the high cut at 10^3.5 = 3162
    // Hz, so neither may change 500 Hz at all.
    YEqualizerProcessor equalizer = MakeEqualizer({.gain = 6, .type = YAudioFilters::HighShelf}, 1900);
    equalizer.highCut = 3.5;
    equalizer.UpdateFilters();
    EXPECT_EQ(equalizer.GetResponse(500), 0);
    // A low cut at 10000 Hz still counts: everything this rate can carry lies below it, so 300 Hz
    // has to get quieter.
    equalizer.lowCut = 4;
    equalizer.UpdateFilters();
    EXPECT_LT(Measure(equalizer, 300, 1900), -5);
}

TEST(Equalizer, SwitchesABandWithoutACrack)
{
    YEqualizerProcessor equalizer = MakeEqualizer({.gain = 24});
    YEqualizerProcessor::State states[2];
    // With an impulse of 0, the 20 samples returned are just what the filter memory still rings
    // with.
    const auto play = [&](YEqualizerProcessor::State& state, bool isFirstOn, float impulse) {
        equalizer.bands[0].enabled = isFirstOn; // with 0 dB, so nobody hears it
        equalizer.UpdateFilters();
        std::vector<float> signal(20);
        signal[0] = impulse;
        equalizer.Process(state, signal.data(), signal.data(), 20);
        return signal;
    };
    play(states[0], false, 1);
    play(states[1], true, 1);
    // Only states[1] has run band 0. Its ringing has to match that of states[0], so the memory of
    // band 2 must stay with band 2 when a band before it goes.
    const std::vector<float> expected = play(states[0], false, 0);
    const std::vector<float> heard = play(states[1], false, 0);
    for (size_t i = 0; i < heard.size(); ++i)
        EXPECT_NEAR(heard[i], expected[i], 1e-6) << i;

    for (bool* const isOn : {&equalizer.bands[2].enabled, &equalizer.enabled}) {
        play(states[0], false, 1);
        *isOn = false;
        // The block played while it is off has to drop the memory, or the old impulse would ring
        // on once it is back.
        play(states[0], false, 0);
        *isOn = true;
        EXPECT_NEAR(play(states[0], false, 0)[0], 0, 1e-6) << "what was heard before it was off";
    }
}

TEST(Equalizer, ReturnsFromItsDocument)
{
    YEqualizerBase equalizer;
    equalizer.bands[1] = {.x = 3.25,
                          .gain = -4.5,
                          .enabled = false,
                          .width = YEqualizerBase::GetWidth(3),
                          .type = YAudioFilters::LowPass6,
                          .order = 4,
                          .left = false,
                          .harmonicsDepth = -0.5,
                          .harmonicsMaxCount = 5,
                          .harmonicsSemitones = 7,
                          .harmonicsLinear = true};
    equalizer.bands[1].harmonics[3] = false;
    equalizer.lowCut = 2;
    equalizer.lowCutSlope = 3;
    equalizer.highCutSlope = 10;
    equalizer.areas.AddSubItem("Item").SetAttribute("Name", "Bass");
    YXMLItem item("Equalizer");
    // Store works both ways: true writes the item, false reads it.
    equalizer.Store({true, item});
    EXPECT_EQ(item.FindSubItem("Graph")->GetSubItem(1).GetAttribute("type"), "LowPass6");

    YEqualizerBase loaded;
    loaded.Store({false, item});
    EXPECT_NEAR(loaded.bands[1].width, equalizer.bands[1].width, 1e-6);
    EXPECT_TRUE(loaded.bands[3].enabled);
    EXPECT_EQ(loaded.bands[5].type, YAudioFilters::HighShelf);
    YXMLItem again("Equalizer");
    // Saving what was loaded also compares the fields without a check of their own, such as the
    // slopes and the areas.
    loaded.Store({true, again});
    EXPECT_EQ(again.SaveToString(), item.SaveToString());
}

TEST(Equalizer, LimitsWhatADocumentSays)
{
    YXMLItem item;
    for (int i = 0; i < 9; ++i) {
        YXMLItem& point = item.GetOrCreateSubItem("Graph").AddSubItem("point");
        // Even points get values far too high and odd ones far too low, so band 2 ends at order 9
        // and band 3 at a count of 1.
        for (const char* key : {"x", "y", "q", "Order", "Harmonics.MaxCount", "Harmonics.Semitones", "Harmonics.Depth"})
            point.SetAttribute(key, i % 2 == 0 ? "1000000" : "-1000000");
        point.SetAttribute("type", i == 2 ? "lowpass" : i == 3 ? "something" : "highshelf");
    }
    YEqualizerProcessor equalizer;
    equalizer.Store({false, item});
    EXPECT_EQ(equalizer.bands[2].order, 9);
    EXPECT_EQ(equalizer.bands[2].type, YAudioFilters::LowPass);
    EXPECT_EQ(equalizer.bands[3].type, YAudioFilters::Peak);
    EXPECT_EQ(equalizer.bands[3].harmonicsMaxCount, 1);
    equalizer.SetSampleRate(48000);
    EXPECT_TRUE(std::isfinite(Measure(equalizer, 1000)));
}

TEST(Equalizer, BandsAreHostParameters)
{
    using Adapter = YEqualizerBase::AutomationAdapterType;
    YEqualizerProcessor equalizer;
    equalizer.SetSampleRate(48000);
    YParameterModule module;
    Adapter adapter(equalizer, module);
    const struct {
        int parameter;
        double position;
        const char* text;
    } cases[] = {
        {Adapter::Enable, 1, "On"},
        {Adapter::Frequency, 0.5, "632 Hz"},
        {Adapter::Gain, 0.75, "+12.00 dB"},
        {Adapter::Q, YEqualizerBase::GetWidth(2), "2.000000"},
        {Adapter::Type, 0.375, "Low-pass (12 dB/oct)"},
        {Adapter::Harmonics, 0.25, "-50.0%"},
        {Adapter::Semitones, 0, "1.00"},
    };
    for (const auto& [parameter, position, text] : cases) {
        // Parameters lie band after band. This is the third band, which the parameter's name
        // counts from one.
        const int index = 2 * Adapter::ParameterCount + parameter;
        adapter.SetParameter(index, position, false);
        EXPECT_NEAR(adapter.GetParameter(index), position, 1e-12) << text;
        EXPECT_EQ(adapter.GetParameterValueNameFrom01(index, position), text);
        EXPECT_EQ(adapter.GetParameterValueName(index), text);
        // The text is rounded, so reading it loses a little: on a scale from 20 to 20000 Hz, 632
        // gives log10(31.6) / 3 = 0.4999 instead of 0.5.
        const double read = adapter.ParseParameterValueName(index, text);
        if (parameter == Adapter::Type)
            EXPECT_TRUE(std::isnan(read)) << "the type is chosen from a list, not typed";
        else
            EXPECT_NEAR(read, position, 1e-3) << text;
    }
    EXPECT_EQ(adapter.GetParameterID(2 * Adapter::ParameterCount + Adapter::Gain), "Equalizer band 3 - Gain 3");
    // 5000 Hz is about three octaves above 632 Hz, so 12 dB per octave makes about -36 dB.
    EXPECT_LT(equalizer.GetResponse(5000), -20) << "the low-pass is not heard";
}
