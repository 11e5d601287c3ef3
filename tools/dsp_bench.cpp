// Measures what the sound costs: five bands, the master, stereo, 48 kHz, blocks of 256, default settings, one core.
// dsp_bench [SECONDS of sound]

#include "dsp/crossover.h"
#include "dsp/dynamics_plugin.h"
#include "dsp/limiter_plugin.h"
#include "dsp/vector_ops.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <vector>

namespace {

constexpr double sampleRate = 48000;
constexpr int block = 256;
constexpr int channels = 2;
constexpr int bands = YCrossover::MaximumBands;
// Frequencies in hertz between neighbouring bands, one fewer than there are bands.
constexpr double splits[] = {79.6, 317, 1262, 5024};

// Samples for both channels, with the array of channel pointers that the processing calls expect.
// Copying is forbidden because the copied pointers would still lead into the samples of the
// original.
struct Buffers {
    Buffers() = default;
    Buffers(const Buffers&) = delete;
    Buffers& operator=(const Buffers&) = delete;

    float samples[channels][block] = {};
    float* const pointers[channels] = {samples[0], samples[1]};
};

// Decaying chords and a noisy beat, loud enough to pass the thresholds.
class Music {
public:
    void Write(Buffers& out)
    {
        // The sample count goes on from block to block, so beats run across the borders without a
        // jump.
        for (int i = 0; i < block; ++i, ++sample_) {
            // Seconds since the last beat, which comes twice a second: sample 36000 is at 0.75 s,
            // so this is 0.25.
            const double beat = std::fmod(static_cast<double>(sample_) / sampleRate, 0.5);
            noise_ = noise_ * 214013 + 2531011;
            // The upper 16 bits become a value from -1 to just below 1. The fast decay leaves
            // about 5 % of it after 0.1 s.
            const double hiss = (static_cast<double>(noise_ >> 16) / 32768 - 1) * std::exp(-beat * 30);
            double tones = 0;
            for (const double frequency : {55.0, 220.0, 277.2, 329.6, 1760.0})
                tones += std::sin(6.2832 * frequency * beat) * std::exp(-beat * 4);
            out.samples[0][i] = static_cast<float>(0.3 * tones + 0.4 * hiss);
            // The hiss has the opposite sign and the tones another level, so the two channels
            // differ.
            out.samples[1][i] = static_cast<float>(0.35 * tones - 0.3 * hiss);
        }
    }

private:
    int64_t sample_ = 0;
    uint32_t noise_ = 1;
};

// The times of one stage, block by block. The same blocks run several times and the shortest time of each counts,
// because the longer ones are those of other programs.
class Stage {
public:
    explicit Stage(const char* name) : name_(name) {}
    // Goes back to the first block but keeps the times, so the next run is compared with them.
    void Restart() { next_ = 0; }

    template<class Work>
    void Measure(Work&& work)
    {
        const auto start = std::chrono::steady_clock::now();
        work();
        Add(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    // Block 7 taking 12, 9 and 15 us in three runs is kept as 9. This makes sense only while each
    // run does the same blocks in the same order after a Restart.
    void Add(double seconds)
    {
        last_ = seconds;
        // In the first run the list grows by one for each block; later runs find their entry
        // already there.
        if (next_ == times_.size())
            times_.push_back(seconds);
        times_[next_] = std::min(times_[next_], seconds);
        ++next_;
    }
    // The time just measured, not the shortest one.
    double GetLast() const { return last_; }
    // Sorts the times in place, after which they no longer belong to their blocks. It therefore
    // comes after the last run, and it needs at least one block.
    void Print()
    {
        std::sort(times_.begin(), times_.end());
        double sum = 0;
        for (const double time : times_)
            sum += time;
        const auto count = static_cast<double>(times_.size());
        // Sound made, divided by time spent: 3750 blocks are 20 s, so a sum of 0.1 s prints 200 x
        // real time.
        std::printf("  %-8s %7.0f x real time   median %7.2f us   worst %7.2f us\n", name_,
                    count * block / sampleRate / sum, times_[times_.size() / 2] * 1e6, times_.back() * 1e6);
    }

private:
    const char* name_;
    std::vector<double> times_;
    size_t next_ = 0;
    double last_ = 0;
};

struct Stages {
    Stage split{"split"};
    Stage bands{"bands"};
    Stage sum{"sum"};
    Stage master{"master"};
    Stage whole{"whole"};

    template<class Action>
    void ForEach(Action&& action)
    {
        for (Stage* stage : {&split, &bands, &sum, &master, &whole})
            action(*stage);
    }
};

// The processing under test: split into bands, treat each band, add them up, limit the sum. It
// owns its buffers, so nothing is allocated here for a block.
class Chain {
public:
    Chain()
    {
        crossover_.Design(bands, splits, sampleRate, 1);
        state_.Reserve(channels);
        // The space for a block is reserved before the format is set, and both before the first
        // Process.
        const auto prepare = [](YAudioEffectPlugin& module) {
            module.ReserveBlock(block);
            module.SetFormatAndUpdate(channels, sampleRate);
        };
        for (YDynamicsAudioEffectPlugin& module : modules_)
            prepare(module);
        prepare(master_);
    }

    // A new value takes effect through UpdateParameters, so the two calls belong together.
    void SetThreshold(double decibels)
    {
        for (YDynamicsAudioEffectPlugin& module : modules_) {
            module.parameters[YDynamicsAudioEffectPlugin::Threshold]->SetValue(decibels);
            module.UpdateParameters();
        }
    }

    // The stages depend on each other in this order, for each reads what the one before left in
    // bands_. The input stays untouched, and the result ends up in band 0.
    void Process(const Buffers& input, Stages& stages)
    {
        stages.split.Measure([&] {
            float* const* outputs[bands];
            for (int band = 0; band < bands; ++band)
                outputs[band] = bands_[band].pointers;
            crossover_.Process(state_, input.pointers, outputs, channels, block);
        });
        stages.bands.Measure([&] {
            // Each module works in place, with the same buffers as input and output.
            for (int band = 0; band < bands; ++band)
                modules_[band].Process(bands_[band].pointers, bands_[band].pointers, block);
        });
        stages.sum.Measure([&] {
            // Starts at 1 because band 0 is the target and already holds its own share.
            for (int band = 1; band < bands; ++band) {
                for (int channel = 0; channel < channels; ++channel)
                    MultiplyAddVector(bands_[0].pointers[channel], bands_[band].pointers[channel], block, 1);
            }
        });
        stages.master.Measure([&] { master_.Process(bands_[0].pointers, bands_[0].pointers, block); });
        // Adds the times of this very block. The shortest whole therefore comes from one run, and
        // can be more than the shortest stages together.
        stages.whole.Add(stages.split.GetLast() + stages.bands.GetLast() + stages.sum.GetLast() +
                         stages.master.GetLast());
    }

private:
    YCrossover crossover_;
    YCrossover::State state_;
    YDynamicsAudioEffectPlugin modules_[bands];
    YLimiterAudioEffectPlugin master_;
    Buffers bands_[bands];
};

} // namespace

int main(int argumentCount, char** arguments)
{
    const double seconds = argumentCount > 1 ? std::atof(arguments[1]) : 20;
    // At least one block, also for 0 seconds. 20 s make 3750 blocks.
    const int blocks = std::max(1, static_cast<int>(seconds * sampleRate / block));
    // These live outside the runs, so that the shortest times are gathered over all five.
    Stages music;
    Stages silence;
    Stages moving;
    for (int run = 0; run < 5; ++run) {
        for (Stages* stages : {&music, &silence, &moving})
            stages->ForEach([](Stage& stage) { stage.Restart(); });
        // A new chain and new music in each run, so that block i finds the same state and the same
        // sound each time.
        Chain chain;
        Music source;
        Buffers input;
        const Buffers nothing;
        for (int i = 0; i < blocks; ++i) {
            source.Write(input);
            chain.Process(input, music);
        }
        // The same chain goes on, so the first blocks still carry the decay of the music.
        for (int i = 0; i < blocks; ++i)
            chain.Process(nothing, silence);
        for (int i = 0; i < blocks; ++i) {
            source.Write(input);
            // Moves from 0 to 4.95 in steps of 0.05 and jumps back after 100 blocks. It is called
            // outside the measured stages, so updating the parameters is not in the figures.
            chain.SetThreshold(i % 100 * 0.05);
            chain.Process(input, moving);
        }
    }
    const auto print = [](const char* title, Stages& stages) {
        std::printf("%s\n", title);
        stages.ForEach([](Stage& stage) { stage.Print(); });
    };
    print("Music", music);
    print("Silence after it", silence);
    print("Music, with thresholds that move in every block", moving);
}
