/*
 * Turns the settings of a six-band equalizer into cascades of biquads, runs one channel's blocks
 * through them and computes their frequency response. UpdateFilters empties the cascades and fills
 * them again from the cuts, the bands or the listening settings; Process and GetResponse use what
 * it left. Resetting or loading settings rebuilds nothing, so UpdateFilters has to follow. Band
 * and cut numbers from a document are limited on reading, because the filter design and the fixed
 * cascade length rely on their ranges.
 */
#include "dsp/equalizer.h"

#include "dsp/xml_storer.h"
#include "values/audio_names.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <numbers>
#include <tuple>

using namespace YAudioFilters;

namespace {

// A value from a document, which may hold anything.
double Limit(double value, double lowest, double highest)
{
    // NaN fails the comparison and becomes the lowest value; std::clamp would let it through.
    return value >= lowest ? std::min(value, highest) : lowest;
}

void StoreLimited(const YXMLStorer& storer, const YString& name, double& value, double defaultValue, double lowest,
                  double highest)
{
    storer.Store(name, value, defaultValue);
    value = Limit(value, lowest, highest);
}

void StoreLimited(const YXMLStorer& storer, const YString& name, int& value, int defaultValue, int lowest, int highest)
{
    storer.Store(name, value, defaultValue);
    value = std::clamp(value, lowest, highest);
}

// Evaluates the transfer function at w radians per sample. Feedback has a minus sign in the
// denominator, which means that the recursion adds it; AddListenedBand relies on the same sign.
std::complex<double> GetFilterResponse(const Filter<double>& filter, double w)
{
    const std::complex<double> z1 = std::polar(1.0, -w);
    const std::complex<double> z2 = z1 * z1;
    return (filter.b0 + filter.b1 * z1 + filter.b2 * z2) / (1.0 - filter.feedback1 * z1 - filter.feedback2 * z2);
}

} // namespace

double YEqualizerBase::GetQ(double width)
{
    return 20 - 19.95 * std::pow(Limit(width, 0, 1), 0.25);
}

double YEqualizerBase::GetWidth(double q)
{
    return std::pow((20 - Limit(q, 0.05, 20)) / 19.95, 4);
}

bool YEqualizerBase::BandPoint::HasWidth() const
{
    return type != LowPass6 && type != HighPass6;
}

void YEqualizerBase::BandPoint::Reset()
{
    BandPoint fresh;
    fresh.x = x;
    fresh.gain = gain;
    fresh.enabled = enabled;
    fresh.dynamicGain = dynamicGain;
    *this = fresh;
}

void YEqualizerBase::BandPoint::Store(const YXMLStorer& storer)
{
    YXMLItem& item = storer.item;
    if (storer.writing) {
        item.SetAttributeDouble("x", x);
        item.SetAttributeDouble("y", gain);
        // The document holds Q instead of the width; GetWidth turns it back and limits it.
        item.SetAttributeFloat("q", static_cast<float>(GetQ(width)));
        item.SetAttribute("type", GetFilterTypeName(type));
    } else {
        if (item.HasAttribute("x"))
            x = Limit(item.GetCachedAttribute().ToDouble(), LowestX, HighestX);
        gain = Limit(item.GetAttribute("y").ToDouble(), -MaximumGain, MaximumGain);
        if (item.HasAttribute("q"))
            width = GetWidth(item.GetCachedAttribute().ToDouble());
        if (item.HasAttribute("type"))
            type = ParseFilterTypeName(item.GetCachedAttribute());
    }
    storer.Store("enabled", enabled, true);
    StoreLimited(storer, "Order", order, 0, 0, 9);
    storer.Store("L", left, true);
    storer.Store("R", right, true);
    StoreLimited(storer, "Harmonics.Depth", harmonicsDepth, 0, -1, 1);
    StoreLimited(storer, "Harmonics.MaxCount", harmonicsMaxCount, HarmonicCount, 1, HarmonicCount);
    StoreLimited(storer, "Harmonics.Semitones", harmonicsSemitones, 12, 1, 48);
    storer.Store("Harmonics.Linear", harmonicsLinear, false);
    // Read in place of a Harmonics item that the document lacks, since the storer needs some item.
    // It has to outlive harmonicsStorer.
    YXMLItem missing;
    YXMLItem* harmonicsItem = storer.writing ? &item.GetOrCreateSubItem("Harmonics") : item.FindSubItem("Harmonics");
    const YXMLStorer harmonicsStorer{storer.writing, harmonicsItem ? *harmonicsItem : missing};
    for (int i = 0; i < HarmonicCount; ++i)
        harmonicsStorer.Store("Item" + YString::FromInteger(i), harmonics[i], true);
}

void YEqualizerBase::ResetBands()
{
    for (int i = 0; i < BandCount; ++i) {
        bands[i] = {};
        // Six points cut the logarithmic range into seven equal parts: about 54 Hz for the first
        // band, 1036 Hz for the fourth, 7455 Hz for the last.
        bands[i].x = LowestX + (HighestX - LowestX) * (i + 1) / (BandCount + 1);
        bands[i].enabled = i == 3;
    }
    bands[0].type = LowShelf;
    bands[BandCount - 1].type = HighShelf;
}

void YEqualizerBase::Store(const YXMLStorer& storer)
{
    YXMLItem& item = storer.item;
    if (storer.writing) {
        YXMLItem& graph = item.GetOrCreateSubItem("Graph");
        graph.Clear();
        for (BandPoint& band : bands)
            band.Store({true, graph.AddSubItem("point")});
        item.GetOrCreateSubItem("Areas") = areas;
        item.SetAttribute("HighPassType", GetHighPassTypeName(lowCutSlope));
        item.SetAttribute("LowPassType", GetLowPassTypeName(highCutSlope));
    } else {
        ResetBands();
        // ResetBands switches the fourth band on; without this it would sound even if the document
        // has no point for it.
        for (BandPoint& band : bands)
            band.enabled = false;
        if (const YXMLItem* graph = item.FindSubItem("Graph")) {
            for (int i = 0; i < std::min(graph->GetSubItemCount(), BandCount); ++i)
                bands[i].Store({false, graph->GetSubItem(i)});
        }
        if (const YXMLItem* stored = item.FindSubItem("Areas"))
            areas = *stored;
        lowCutSlope = ParseHighPassTypeName(item.GetAttribute("HighPassType"));
        highCutSlope = ParseLowPassTypeName(item.GetAttribute("LowPassType"));
    }
    storer.Store("AutoListenEnabled", autoListen, false);
    StoreLimited(storer, "HighPassF", lowCut, LowestX, LowestX, HighestX);
    StoreLimited(storer, "LowPassF", highCut, HighestX, LowestX, HighestX);
}

bool YEqualizerBase::SoundsLike(const YEqualizerBase& other) const
{
    // The areas are left out because they belong to the editor. A new setting that changes the
    // sound has to join this list.
    const auto getRest = [](const YEqualizerBase& equalizer) {
        return std::tie(equalizer.enabled, equalizer.lowCut, equalizer.highCut, equalizer.lowCutSlope,
                        equalizer.highCutSlope, equalizer.depth, equalizer.autoListen, equalizer.autoListenBand,
                        equalizer.listenToFrequency, equalizer.listenedFrequency, equalizer.listenedWidth);
    };
    return std::equal(bands, bands + BandCount, other.bands) && getRest(*this) == getRest(other);
}

void YEqualizerProcessor::SetSampleRate(double sampleRate)
{
    sampleRate_ = sampleRate;
    UpdateFilters();
}

void YEqualizerProcessor::UpdateFilters()
{
    for (Cascade& cascade : cascades_)
        cascade.stages = 0;
    if (sampleRate_ <= 0)
        return;
    // One frequency overrides everything else: neither bands nor cuts are built.
    if (listenToFrequency) {
        AddFilter(cascades_[ListenedFrequency], BandPass, 0, listenedFrequency, GetQ(listenedWidth));
        return;
    }
    const bool listensToBand = autoListen && autoListenBand >= 0;
    if (!listensToBand)
        UpdateCuts();
    // At depth 0 no band runs, pass filters included; cuts built above stay.
    if (depth <= 1e-20f)
        return;
    for (int i = 0; i < BandCount; ++i) {
        if (!bands[i].enabled)
            continue;
        if (!listensToBand)
            AddBand(bands[i], cascades_[i]);
        else if (i == std::min(autoListenBand, BandCount - 1))
            AddListenedBand(bands[i], cascades_[i]);
    }
}

void YEqualizerProcessor::UpdateCuts()
{
    // A cut at the end of its range counts as off: 20 Hz is below 21, 20 kHz above 19999. The
    // margins also absorb rounding in pow.
    const double low = std::pow(10, lowCut);
    if (low >= 21)
        cascades_[LowCut].SetHighPass(std::min(low, 0.49 * sampleRate_), sampleRate_, lowCutSlope);
    const double high = std::pow(10, highCut);
    if (high <= 19999 && high < sampleRate_ / 2)
        cascades_[HighCut].SetLowPass(high, sampleRate_, highCutSlope);
}

// Callers must not add more than 17 stages after UpdateFilters has emptied the cascade: a band
// with 16 harmonics fills it, an order of 9 takes ten.
Filter<double>* YEqualizerProcessor::AddFilter(Cascade& cascade, int type, double gain, double frequency, double q)
{
    if (frequency >= sampleRate_ / 2)
        return nullptr;
    Filter<double>& filter = cascade.filters[cascade.stages++];
    filter.DesignFilterCoefficients(static_cast<FilterType>(type), gain, frequency, sampleRate_, q);
    return &filter;
}

void YEqualizerProcessor::AddBand(const BandPoint& band, Cascade& cascade)
{
    const double firstFrequency = std::pow(10, band.x);
    double gain = depth * band.gain;
    double q = GetQ(band.width);
    if (!band.HasGain()) {
        for (int i = 0; i <= band.order; ++i)
            AddFilter(cascade, band.type, gain, firstFrequency, q);
        return;
    }
    const double interval = std::pow(2, band.harmonicsSemitones / 12);
    double frequency = firstFrequency;
    for (int i = 0; i <= std::min(band.harmonicsMaxCount, HarmonicCount) && frequency < sampleRate_ / 2; ++i) {
        if (i == 0 || band.harmonics[i - 1])
            AddFilter(cascade, band.type, gain, frequency, q);
        // The gain is multiplied for harmonics that are switched off too, so the later ones keep
        // their level. From 6 dB and depth 0.5 come 3 and 1.5 dB; a negative depth alternates
        // boost and cut.
        gain *= band.harmonicsDepth;
        if (std::abs(gain) < 0.001)
            return;
        if (band.harmonicsLinear) {
            // At 12 semitones the interval is 2 and the exponent 1: 100 Hz is followed by 200, 300
            // and 400 Hz, where the other branch gives 200, 400 and 800.
            frequency = firstFrequency * std::pow(i + 2, interval - 1);
            q += (20 - q) * 0.1;
        } else {
            frequency *= interval;
        }
    }
}

void YEqualizerProcessor::AddListenedBand(const BandPoint& band, Cascade& cascade)
{
    const double frequency = std::pow(10, band.x);
    const double gain = depth * band.gain;
    const double q = GetQ(band.width);
    if (band.type >= LowPass && band.type <= BandPass) {
        for (int i = 0; i <= band.order; ++i)
            AddFilter(cascade, band.type, std::abs(gain), frequency, q);
        return;
    }
    // The signal is subtracted below, so the filter gets one more in linear gain. A peak of 6 dB
    // is a factor of 2; 2 + 1 makes 9.5 dB, and minus 1 leaves the 6 dB. At 0 dB the band would
    // otherwise be silent.
    const double audibleGain = std::abs(20 * std::log10(std::pow(10, gain / 20) + 1));
    if (Filter<double>* filter = AddFilter(cascade, band.type, audibleGain, frequency, q)) {
        // Without the signal itself, what the band adds to it or takes away remains.
        filter->b0 -= 1;
        // Subtracting 1 from the response means numerator minus denominator. The denominator holds
        // the feedback negated, so here it is added.
        filter->b1 += filter->feedback1;
        filter->b2 += filter->feedback2;
    }
}

void YEqualizerProcessor::Process(State& state, const float* in, float* out, int count) const
{
    if (in != out)
        std::copy_n(in, count, out);
    // What doesn't run forgets: it would come back with a crack.
    if (!enabled)
        return state.Reset();
    for (int i = 0; i < CascadeCount; ++i) {
        cascades_[i].Process(state.sections[i], out, out, count);
        // Stages beyond those in use start from silence when a change brings them back.
        std::fill(state.sections[i] + cascades_[i].stages, std::end(state.sections[i]), IIRState());
    }
}

double YEqualizerProcessor::GetResponse(double frequency) const
{
    if (!enabled || sampleRate_ <= 0)
        return 0;
    // In radians per sample: 12 kHz at a rate of 48 kHz gives π/2, half the sample rate gives π.
    const double w = std::min(2 * std::numbers::pi * frequency / sampleRate_, std::numbers::pi);
    std::complex<double> response = 1;
    for (const Cascade& cascade : cascades_) {
        for (int i = 0; i < cascade.stages; ++i)
            response *= GetFilterResponse(cascade.filters[i], w);
    }
    return 20 * std::log10(std::abs(response));
}
