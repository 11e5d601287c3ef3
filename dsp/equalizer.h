#pragma once

#include "dsp/iir.h"
#include "streams/xml_item.h"

struct YXMLStorer;

// What is set in a six-band equalizer. Frequencies are logarithms to base 10.
struct YEqualizerBase {
    static constexpr int BandCount = 6;
    static constexpr int HarmonicCount = 16;
    static constexpr double LowestX = 1.3010299956639813; // 20 Hz
    static constexpr double HighestX = 4.301029995663981; // 20 kHz
    static constexpr double MaximumGain = 24;
    static constexpr double DefaultWidth = 0.8746168546108518; // Q 0.7071

    struct BandPoint {
        bool HasGain() const { return type <= YAudioFilters::HighShelf; }
        bool HasOrder() const { return type > YAudioFilters::HighShelf && type < YAudioFilters::BandPass; }
        bool HasWidth() const;
        // As a new band has it. It stays where it is, as loud and as enabled.
        void Reset();
        void Store(const YXMLStorer& storer);

        friend bool operator==(const BandPoint&, const BandPoint&) = default;

        double x = LowestX;
        double gain = 0; // dB
        bool enabled = true;
        double width = DefaultWidth; // 0 to 1; the wider, the lower the Q
        int type = YAudioFilters::Peak;
        int order = 0; // how many more times a pass filter runs
        bool left = true;
        bool right = true;
        double dynamicGain = 0; // dB
        // Copies of peaks and shelves at higher frequencies, each with the gain of the one before times the depth.
        double harmonicsDepth = 0;
        int harmonicsMaxCount = HarmonicCount;
        double harmonicsSemitones = 12;
        bool harmonicsLinear = false;
        bool harmonics[HarmonicCount] = {true, true, true, true, true, true, true, true,
                                         true, true, true, true, true, true, true, true};
    };

    class AutomationAdapterType;

    YEqualizerBase() { ResetBands(); }
    static double GetQ(double width);
    static double GetWidth(double q);
    void ResetBands();
    void Store(const YXMLStorer& storer);
    bool SoundsLike(const YEqualizerBase& other) const;

    bool enabled = true;
    BandPoint bands[BandCount];
    double lowCut = LowestX;
    double highCut = HighestX;
    int lowCutSlope = 0; // 6 dB per octave, then steps of 12
    int highCutSlope = 0;
    float depth = 1; // times the gain of every band
    // Lets only what one band changes be heard.
    bool autoListen = false;
    int autoListenBand = -1;
    // Lets only the surroundings of one frequency be heard.
    bool listenToFrequency = false;
    double listenedFrequency = 1000; // Hz
    double listenedWidth = 0.5;
    YXMLItem areas{"Areas"}; // of the editor, as they were read
};

// The equalizer as it sounds. Whoever changes a setting calls UpdateFilters, under the lock under which blocks run.
class YEqualizerProcessor : public YEqualizerBase {
public:
    // What runs one after another: the bands, then these.
    enum { LowCut = BandCount, HighCut, ListenedFrequency, CascadeCount };
    static constexpr int LongestCascade = 1 + HarmonicCount;

    // The memory of one channel. Each cascade keeps its own while others come and go.
    struct State {
        void Reset() { *this = {}; }
        YAudioFilters::IIRState sections[CascadeCount][LongestCascade];
    };

    void SetSampleRate(double sampleRate);
    double GetSampleRate() const { return sampleRate_; }
    bool operator==(const YEqualizerProcessor& other) const
    {
        return sampleRate_ == other.sampleRate_ && SoundsLike(other);
    }
    void UpdateFilters();
    // in and out may be the same.
    void Process(State& state, const float* in, float* out, int count) const;
    // The magnitude of all that runs, in dB. It ends at half the sample rate; above, the last value stays.
    double GetResponse(double frequency) const;

private:
    using Cascade = YBiquadCascade<LongestCascade>;

    void UpdateCuts();
    void AddBand(const BandPoint& band, Cascade& cascade);
    void AddListenedBand(const BandPoint& band, Cascade& cascade);
    // Answers the new filter; null at or above half the sample rate.
    YAudioFilters::Filter<double>* AddFilter(Cascade& cascade, int type, double gain, double frequency, double q);

    double sampleRate_ = 0;
    Cascade cascades_[CascadeCount];
};
