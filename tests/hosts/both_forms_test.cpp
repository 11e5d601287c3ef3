/*
 * Sets the VST 2 and VST 3 forms of the plug-in side by side. One test carries settings from the
 * first form through the second into a fresh instance of the first; the other two call a single
 * instance from three threads at once, with audio on one, automation on another and host requests
 * on the test's own.
 */
#include "tests/hosts/vst2_host.h"
#include "tests/hosts/vst3_host.h"

#include <cmath>
#include <thread>

namespace {

// Calls it again and again on a thread of its own.
class Repeated {
public:
    template<class Call>
    explicit Repeated(Call call)
        : thread_([this, call] {
              // The round number lets the call vary its values. There may be no round at all if
              // the object goes before its thread gets started.
              for (int round = 0; !isOver_; ++round)
                  call(round);
          })
    {
    }
    ~Repeated()
    {
        // The flag has to be set before the join, or the loop would never end.
        isOver_ = true;
        thread_.join();
    }

private:
    // Declared before thread_, because members are initialised in this order and the thread reads
    // the flag as soon as it runs.
    std::atomic<bool> isOver_ = false;
    std::thread thread_;
};

struct BothForms : vst2::VST2Host {
    std::string GetChunk()
    {
        void* data = nullptr;
        const int64_t size = Call(vst2::GetChunk, 0, 0, &data);
        // The size ends the data, not a terminator, so zero bytes within the chunk survive the
        // copy.
        return {static_cast<const char*>(data), static_cast<size_t>(size)};
    }
    // Taken by value, so that data() gives the writable pointer the dispatcher wants.
    int64_t SetChunk(std::string chunk)
    {
        return Call(vst2::SetChunk, 0, static_cast<int64_t>(chunk.size()), chunk.data());
    }
};

using BothFormsThreads = BothForms;

} // namespace

TEST_F(BothForms, ReadEachOthersState)
{
    // Each parameter gets a value of its own, from 0 to 53/60, so two that were swapped on the way
    // would show.
    for (int i = 0; i < 54; ++i)
        effect->setParameter(effect, i, static_cast<float>(i) / 60);
    vst3::Stream stream;
    stream.bytes = GetChunk();
    EXPECT_EQ(stream.bytes.substr(0, 2), "\x78\xDA");

    const auto component = vst3::VST3Host::Create();
    const auto controller = vst3::Pointer<vst3::IEditController>::Ask(component.get());
    ASSERT_EQ(component->setState(&stream), vst3::Ok);
    vst3::Stream back;
    ASSERT_EQ(component->getState(&back), vst3::Ok);
    // A fresh instance, so that the values compared below come from the chunk and not from the
    // calls above.
    Stop();
    Start();
    ASSERT_EQ(SetChunk(back.bytes), 1);
    for (uint32_t i = 0; i < 54; ++i)
        EXPECT_EQ(effect->getParameter(effect, static_cast<int>(i)),
                  static_cast<float>(controller->getParamNormalized(i)))
            << i;
}

TEST_F(BothFormsThreads, VST2PlaysWhileEverythingIsAsked)
{
    const std::string chunk = GetChunk();
    auto& adapter = *static_cast<YAudioPluginVSTAdapter*>(effect->object);
    {
        // Both helpers are joined at the end of this block, knobs first. No thread of theirs is
        // left to write parameter 8 when its value is checked below.
        const Repeated audio([&](int round) {
            effect->setParameter(effect, 20, static_cast<float>(round % 10) / 10); // changes the latency
            EXPECT_TRUE(std::isfinite(Play(0.1f, 64)));
        });
        const Repeated knobs([&](int round) {
            effect->setParameter(effect, 8, static_cast<float>(round % 10) / 10);
            // The host's Answer writes half of an automated value back, so this one brings
            // parameter 8 to 0.25.
            adapter.SendAutomation(8, 0.5);
            effect->getParameter(effect, 20);
        });
        for (int round = 0; round < 20; ++round) {
            EXPECT_EQ(SetChunk(chunk), 1);
            EXPECT_FALSE(GetChunk().empty());
            EXPECT_NE(GetText(vst2::GetParameterText, 8), "");
            Call(vst2::SetSampleRate, 0, 0, nullptr, round % 2 == 0 ? 96000 : 48000);
        }
    }
    effect->setParameter(effect, 8, 0.25f);
    EXPECT_EQ(effect->getParameter(effect, 8), 0.25f);
}

TEST_F(BothFormsThreads, VST3PlaysWhileEverythingIsAsked)
{
    vst3::Handler handler;
    const auto component = vst3::VST3Host::Create();
    const auto controller = vst3::Pointer<vst3::IEditController>::Ask(component.get());
    const auto processor = vst3::Pointer<vst3::IAudioProcessor>::Ask(component.get());
    auto& adapter = *static_cast<YAudioPluginVST3Adapter*>(component.get());
    {
        const Repeated audio([&](int round) {
            vst3::Changes in(20, {round % 10 / 10.0});
            vst3::Changes out;
            EXPECT_TRUE(std::isfinite(vst3::VST3Host::Play(*processor.get(), &in, &out)));
            vst3::BusInfo info{};
            EXPECT_EQ(component->getBusInfo(vst3::Audio, vst3::Output, 0, &info), vst3::Ok);
        });
        const Repeated worker([&](int) {
            adapter.SendAutomation(9, 0.6);
            adapter.ReportLatency();
        });
        for (int round = 0; round < 20; ++round) {
            // The handler comes and goes while the worker reports to it. The last round is 19, an
            // odd one, so it ends with none set.
            controller->setComponentHandler(round % 2 == 0 ? &handler : nullptr);
            adapter.SendAutomation(8, 0.4);
            vst3::Stream state;
            EXPECT_EQ(component->getState(&state), vst3::Ok);
            EXPECT_EQ(component->setState(&state), vst3::Ok);
            vst3::Arrangement arrangement = round % 2 == 0 ? vst3::Mono : vst3::Stereo;
            EXPECT_EQ(processor->setBusArrangements(&arrangement, 1, &arrangement, 1), vst3::Ok);
            controller->getParamNormalized(20);
        }
        // Still inside the block: the audio and worker threads go on calling while the component
        // terminates.
        component->terminate();
    }
    EXPECT_GT(handler.restarts, 0);
    // Each reference taken on the handler must have been given back by now.
    EXPECT_EQ(handler.references, 0);
}
