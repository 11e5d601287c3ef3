// Measures what the whole plug-in costs without a host: default settings, stereo, 48 kHz, blocks of 256, one core.
// plugin_bench [SECONDS of sound]

#include "hosts/player/mix.h"
#include "plugin/crestura_plugin.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>

int main(int count, char** arguments)
{
    constexpr int block = 256;
    const double seconds = count > 1 ? std::atof(arguments[1]) : 20;
    const std::unique_ptr<YAudioPlugin> plugin = CreateCresturaPlugin();
    if (!plugin)
        return 1;
    plugin->SetSampleRate(48000);
    YTestMix mix(48000);
    std::vector<double> times;
    for (int i = 0; i < std::max(1, static_cast<int>(seconds * 48000 / block)); ++i) {
        float samples[2][block];
        mix.Fill(samples[0], samples[1], block);
        const float* inputs[] = {samples[0], samples[1]};
        float* outputs[] = {samples[0], samples[1]};
        const auto start = std::chrono::steady_clock::now();
        plugin->ProcessBuffers(inputs, outputs, block, true);
        times.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    double sum = 0;
    for (const double time : times)
        sum += time;
    std::sort(times.begin(), times.end());
    std::printf("%.0f x real time   median %.2f us   worst %.2f us\n",
                static_cast<double>(times.size()) * block / 48000 / sum, times[times.size() / 2] * 1e6,
                times.back() * 1e6);
}
