// Measures what the whole plug-in costs without a host: stereo, one core, default settings except what is said.
// plugin_bench [seconds=20] [rate=48000] [block=256] [upsampling=1] [crossover=0]
// Crossovers: 0 analog, 1 linear-phase, 2 hybrid.

#include "hosts/player/mix.h"
#include "plugin/crestura_plugin.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <span>
#include <string_view>

int main(int argumentCount, char** arguments)
{
    double seconds = 20, rate = 48000, block = 256, upsampling = 1, crossover = 0;
    // Each name keeps its equals sign, so its length is also the offset of the number: in
    // "rate=44100" reading begins at character 5. The pointers lead to the variables above, which
    // hold the defaults.
    const std::pair<std::string_view, double*> settings[] = {{"seconds=", &seconds},
                                                             {"rate=", &rate},
                                                             {"block=", &block},
                                                             {"upsampling=", &upsampling},
                                                             {"crossover=", &crossover}};
    // The program's own name is skipped. When a setting is given twice, the later one wins.
    for (const std::string_view argument : std::span(arguments, argumentCount).subspan(1)) {
        const auto setting = std::ranges::find_if(
            settings, [&](const auto& candidate) { return argument.starts_with(candidate.first); });
        if (setting == std::end(settings)) {
            std::printf("There is no setting \"%s\".\n", argument.data());
            return 1;
        }
        *setting->second = std::atof(argument.data() + setting->first.size());
    }

    setenv("XDG_DATA_HOME", "/dev/null", true); // the user's own default settings would change what it costs
    YArbenloAudioEffectPlugin plugin;
    plugin.Initialize();
    plugin.SetSampleRate(rate);
    plugin.SetUpsamplingFactor(static_cast<int>(upsampling));
    plugin.SetCrossoverKind(static_cast<YArbenloAudioEffectPlugin::CrossoverKind>(crossover));

    // At least one sample, because the count is a divisor below.
    const int count = std::max(1, static_cast<int>(block));
    std::vector<float> left(count);
    std::vector<float> right(count);
    YTestMix mix(rate);
    std::vector<double> times;
    // The defaults give 20 * 48000 / 256 = 3750 blocks. One block is the least, since the mean and
    // the median need a time.
    for (int i = 0; i < std::max(1, static_cast<int>(seconds * rate / count)); ++i) {
        mix.Fill(left.data(), right.data(), count);
        float* const samples[] = {left.data(), right.data()};
        // The clock starts after the mix is filled, so that making the input is not counted.
        const auto start = std::chrono::steady_clock::now();
        // The same arrays serve as input and output, so the next block has to be filled anew.
        plugin.ProcessBuffers(samples, samples, count, true);
        times.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    double sum = 0;
    for (const double time : times)
        sum += time;
    std::sort(times.begin(), times.end());
    const double mean = sum / static_cast<double>(times.size());
    // A block of 256 lasts 5.33 ms at 48000, so a mean of 53.3 us is 100 x real time. Of 3750
    // sorted times, index 3712 is taken for the slowest of a hundred, with 37 slower ones behind
    // it.
    std::printf("%.0f x real time   mean %.2f us   median %.2f us   slowest of a hundred %.2f us   worst %.2f us\n",
                count / rate / mean, mean * 1e6, times[times.size() / 2] * 1e6, times[times.size() * 99 / 100] * 1e6,
                times.back() * 1e6);
}
