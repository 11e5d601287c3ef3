/*
 * Plays a 440 Hz sine through the plug-in, changes something between two blocks or from another
 * thread, and looks for clicks, gaps and wrong loudness in what comes out. PlayBlock makes one
 * block and measures the rest since the last one, PlayOn and PlayDuring collect blocks, and
 * ExpectNoClick and GetLeastPeak judge them. The phase goes on from call to call through played_,
 * so tests that compare two renderings sample by sample have to begin both with played_ at 0.
 */
#include "tests/support/product.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <random>
#include <thread>

using namespace std::chrono_literals;

namespace {

using Kind = YArbenloAudioEffectPlugin::CrossoverKind;
using Samples = std::vector<float>;
using Clock = std::chrono::steady_clock;

constexpr int FirstOfMIDI = 54;
constexpr int Settled = 9600; // samples after which nothing of a change is left

// A sine goes through the plug-in, and what comes out is judged around a change.
struct SoundGoesOn : Product {
    void PlayBlock(Samples& heard, int block)
    {
        // In the very first block lastBlock_ is still the clock's epoch, which makes this rest
        // huge. ExpectNoClick therefore sets longestRest_ back only after it has played something.
        longestRest_ = std::max(longestRest_, Clock::now() - lastBlock_);
        StereoSound sound(block);
        for (float& sample : sound.left)
            sample = static_cast<float>(0.112 * std::sin(2 * 3.141592653589793 * 440 / 48000 * played_++));
        sound.right = sound.left;
        // Input and output are the same buffer, so the sine is replaced by what the plug-in makes
        // of it.
        Play(sound, sound, 0, block);
        heard.insert(heard.end(), sound.left.begin(), sound.left.end());
        lastBlock_ = Clock::now();
    }
    Samples PlayOn(int block, int count = 2 * Settled)
    {
        Samples heard;
        // Plays whole blocks only, so the result may be longer than count: 19200 samples in blocks
        // of 512 become 38 blocks or 19456 samples.
        while (static_cast<int>(heard.size()) < count)
            PlayBlock(heard, block);
        return heard;
    }
    // While another thread makes the change, as it is in hosts.
    Samples PlayDuring(int block, const std::function<void()>& change)
    {
        Samples heard;
        std::atomic<bool> isDone = false;
        std::thread changer([&] {
            change();
            isDone = true;
        });
        // If the change is done before the first look at isDone, nothing is played and the result
        // is empty, which ExpectNoClick can take.
        while (!isDone) {
            PlayBlock(heard, block);
            // Sleeps for as long as the block lasts at 48000 Hz, e.g. 64 * 1000 / 48 = 1333
            // microseconds, so the change meets a host that plays in real time instead of one that
            // rushes ahead.
            std::this_thread::sleep_for(std::chrono::microseconds(block * 1000 / 48));
        }
        changer.join();
        return heard;
    }

    // A machine that holds the host up for longer interrupts the sound by itself: then the change is made once more.
    void ExpectNoClick(int block, std::chrono::milliseconds longestRest, const std::function<Samples()>& playDuring,
                       const std::string& name)
    {
        Samples before;
        Samples during;
        Samples after;
        do {
            before = PlayOn(block);
            // From here on rests count, including the one between the last block of before and the
            // first of playDuring. As playDuring may run several times, it must be possible to
            // make its change again.
            longestRest_ = {};
            during = playDuring();
            after = PlayOn(block);
        } while (longestRest_ > longestRest);
        ExpectNoClick(before, during, after, name);
    }
    // What is heard before, during and after the change has no step that is much larger than those of the sine itself.
    static void ExpectNoClick(const Samples& before, const Samples& during, const Samples& after,
                              const std::string& name)
    {
        // Both before and after need more than Settled samples, as the sine's own step is measured
        // at the two far ends, where nothing of the change is left.
        Samples all(before.end() - Settled, before.end());
        all.insert(all.end(), during.begin(), during.end());
        all.insert(all.end(), after.begin(), after.end());
        // The larger of the two ends sets the limit, as a change may make the sound louder or
        // softer. At a gain of 1 the sine's step is at most 0.112 * 2 * pi * 440 / 48000, about
        // 0.0065, so steps up to about 0.0097 pass.
        const float own = std::max(GetLargestStep(all.data(), Settled), GetLargestStep(&all.back() - Settled, Settled));
        EXPECT_LE(GetLargestStep(all.data(), static_cast<int>(all.size())), 1.5f * own) << name;
    }
    static float GetLargestStep(const float* samples, int count)
    {
        float step = 0;
        for (int i = 1; i < count; ++i)
            step = std::max(step, std::abs(samples[i] - samples[i - 1]));
        return step;
    }
    // The lowest of the peaks of all waves.
    static float GetLeastPeak(const Samples& sound, size_t start)
    {
        // One wave has 48000 / 440 = 109.1 samples, so a window of 110 holds a whole one with both
        // its peaks. The windows overlap by half, so a short gap can't hide between two of them.
        // Sound shorter than a window gives infinity.
        constexpr size_t Wave = 110;
        float least = INFINITY;
        for (size_t i = start; i + Wave <= sound.size(); i += Wave / 2) {
            float peak = 0;
            for (size_t k = i; k < i + Wave; ++k)
                peak = std::max(peak, std::abs(sound[k]));
            least = std::min(least, peak);
        }
        return least;
    }

    int played_ = 0;
    Clock::time_point lastBlock_;
    Clock::duration longestRest_{};
};

} // namespace

TEST_F(SoundGoesOn, EqualSettingsAreInaudible)
{
    YXMLItem settings("preset");
    const struct {
        const char* name;
        std::function<void()> change;
    } cases[] = {
        {"slot", [&] { Get().OnChangePreset(1); }},
        {"preset", [&] { Get().LoadPresetData(settings); }},
        {"paste", [&] { Get().PasteSettings(); }},
    };
    for (const int factor : {1, 4}) {
        for (const int block : {64, 512}) {
            for (const auto& [name, change] : cases) {
                Samples heard[2];
                // Renders the same sound twice, without and with the change, and wants equal
                // samples and not just similar ones. Both runs therefore go through the same
                // preparation from Renew on.
                for (const bool changes : {false, true}) {
                    Renew();
                    played_ = 0;
                    plugin->SetUpsamplingFactor(factor);
                    plugin->SetParameter(Find("Band 2 - Threshold"), 0.1);
                    plugin->SetParameter(Find("Dry/wet"), 0.7);
                    // The cases refer to this item, so the one that loads it gets the settings
                    // stored in the same run.
                    settings.Clear();
                    Get().StorePresetData(settings);
                    Get().LoadPresetData(settings); // documents round
                    Get().CopySettings();
                    // Stores the same settings in slots 0 and 1, so that the change to slot 1
                    // leads to equal ones.
                    Get().StoreCurrentSlot();
                    Get().SetCurrentSlot(1);
                    Get().StoreCurrentSlot();
                    Get().SetCurrentSlot(0);
                    PlayOn(block);
                    if (changes)
                        change();
                    heard[changes] = PlayOn(block);
                }
                EXPECT_TRUE(heard[0] == heard[1]) << name << ", " << block << ", x" << factor;
            }
        }
    }
}

TEST_F(SoundGoesOn, SettingsGlide)
{
    for (const int factor : {1, 4}) {
        plugin->SetUpsamplingFactor(factor);
        for (const int block : {16, 512}) {
            // Seeded anew for each block length and factor, so all of them try the same 40 pairs
            // of settings.
            std::mt19937 random(1);
            std::uniform_real_distribution<double> draw(0, 1);
            for (int pair = 0; pair < 40; ++pair) {
                Get().OnChangePreset(0);
                std::vector<double> values;
                for (int i = 0; i < FirstOfMIDI; ++i)
                    values.push_back(draw(random));
                const auto set = [&](double distance) {
                    for (int i = 0; i < FirstOfMIDI; ++i) {
                        const std::string name = plugin->GetParameterID(i).ToStdString();
                        // Draws even for parameters that are skipped below, so the sequence
                        // doesn't depend on their names. With a distance of 0.25, a value of 0.9
                        // and a draw of 0.8, this is 0.9 + 0.25 * 0.6 = 1.05, which is clamped to
                        // 1.
                        const double value = values[static_cast<size_t>(i)] + distance * (2 * draw(random) - 1);
                        if (!name.ends_with("Attack") && !name.ends_with("Look-ahead"))
                            plugin->SetParameter(i, std::clamp(value, 0.0, 1.0));
                    }
                };
                set(0);
                // Slot 1 gets the same values moved by up to 0.25 each, so the two slots differ in
                // nearly everything but not in the extreme.
                Get().OnChangePreset(1);
                set(0.25);
                Get().OnChangePreset(0);
                const Samples before = PlayOn(block);
                Get().OnChangePreset(1);
                const Samples after = PlayOn(block);
                const std::string name =
                    std::to_string(pair) + ", " + std::to_string(block) + ", x" + std::to_string(factor);
                ExpectNoClick(before, {}, after, name);
                // A fade through silence would have no click either. So from the first sample on,
                // each wave must reach half the peak of the softer of the two settled sounds.
                EXPECT_GT(GetLeastPeak(after, 0),
                          0.5f * std::min(GetLeastPeak(before, Settled), GetLeastPeak(after, Settled)))
                    << name;
            }
        }
    }
}

TEST_F(SoundGoesOn, GainMatchingGlides)
{
    plugin->SetParameter(1, 0.75); // far too loud
    for (const int block : {64, 512}) {
        for (const bool on : {true, false, true, false}) {
            const Samples before = PlayOn(block);
            plugin->SetAGC(on);
            const Samples after = PlayOn(block);
            ExpectNoClick(before, {}, after, (on ? "on, " : "off, ") + std::to_string(block));
            // The matched sound is the softer one here; it is settled at the end of after when
            // matching goes on, and at the end of before when it goes off.
            EXPECT_GT(GetLeastPeak(after, 0), 0.5f * GetLeastPeak(on ? after : before, Settled)) << on << block;
        }
    }
}

TEST_F(SoundGoesOn, GainMatchingOutlastsRebuilds)
{
    plugin->SetParameter(1, 0.75); // far too loud
    plugin->SetAGC(true);
    // Leaves out the first half of the second played, in which the gain is still being matched.
    const float usual = GetLeastPeak(PlayOn(64, 48000), 24000);
    plugin->InitProcessing();
    // If the rebuild lost the matched gain, the sound would start far too loud and break this
    // limit.
    for (const float sample : PlayOn(64))
        ASSERT_LT(std::abs(sample), 1.3f * usual);

    plugin->SetAGC(false);
    plugin->InitProcessing();
    EXPECT_EQ(plugin->GetAGCGain(), 1) << "the first beat after it isn't faded in";
}

TEST_F(SoundGoesOn, GainMatchingFollowsSlotsAtOnce)
{
    Get().OnChangePreset(1);
    plugin->SetParameter(1, 0.75);
    Get().OnChangePreset(0);
    plugin->SetParameter(1, 0.125);
    plugin->SetAGC(true);
    // Three seconds let the matching settle on slot 0 before the slot changes.
    PlayOn(64, 3 * 48000);
    Get().OnChangePreset(1);
    const Samples after = PlayOn(64);
    // The first 2400 samples, 50 ms, may be loud while the gain follows; after them the peak has
    // to be near the 0.112 of the sine that goes in.
    for (size_t i = 0; i < after.size(); ++i)
        ASSERT_LE(std::abs(after[i]), i < 2400 ? 1 : 0.13f) << i;
}

TEST_F(SoundGoesOn, MatchedGainGoesOverIntoTheSettings)
{
    const auto check = [&](int factor, int block, bool staysOn) {
        // Set again in each round, as the round before has taken the matched gain over into the
        // settings.
        plugin->SetParameter(1, 0.75); // far too loud
        plugin->SetAGC(true);
        const float usual = GetLeastPeak(PlayOn(block, 48000), 24000);
        Get().TakeMatchedGain();
        plugin->SetAGC(staysOn);
        Samples after;
        PlayBlock(after, 7); // hosts may change the length in the middle of a fade
        const Samples rest = PlayOn(block);
        after.insert(after.end(), rest.begin(), rest.end());
        // Whether matching stays on or not, the loudness must remain between 0.9 and 1.1 of what
        // it was: the gain may be neither lost nor applied twice.
        for (const float sample : after)
            ASSERT_LT(std::abs(sample), 1.1f * usual) << block << ", x" << factor;
        EXPECT_GT(GetLeastPeak(after, 0), 0.9f * usual) << block << ", x" << factor << ", " << staysOn;
    };
    for (const int factor : {1, 4}) {
        plugin->SetUpsamplingFactor(factor);
        for (const int block : {64, 512}) {
            for (const bool staysOn : {false, true})
                check(factor, block, staysOn);
        }
    }
}

TEST_F(SoundGoesOn, CeilingGlides)
{
    plugin->SetParameter(1, 0.75); // up to the ceiling
    for (const int factor : {1, 4}) {
        plugin->SetUpsamplingFactor(factor);
        for (const int block : {64, 512}) {
            // The ceiling stays at 1 after each round, so the next one goes through the whole
            // range, down to 0 and up again.
            for (const double ceiling : {0.0, 1.0}) {
                const Samples before = PlayOn(block);
                plugin->SetParameter(Find("Ceiling"), ceiling);
                ExpectNoClick(before, {}, PlayOn(block), std::to_string(block) + ", x" + std::to_string(factor));
            }
        }
    }
}

TEST_F(SoundGoesOn, FadesAroundRebuilds)
{
    // The cases run in this order on the same plug-in: the first gives the current slot linear
    // phase, which makes the slot change after it one between different crossovers. Slot, slope
    // and mode are derived from the current state, so they change again when ExpectNoClick repeats
    // them.
    const struct {
        const char* name;
        std::function<void()> change;
    } cases[] = {
        {"linear phase", [&] { Get().SetCrossoverKind(Kind::LinearPhase); }},
        {"slot with another crossover", [&] { Get().OnChangePreset(1 - Get().GetCurrentSlot()); }},
        {"slope", [&] { Get().SetCrossoverSlope((Get().GetCrossoverSlope() + 1) % 6); }},
        {"upsampling", [&] { plugin->SetUpsamplingFactor(4); }},
        {"mode", [&] { plugin->SetChannelMode(YAudioPlugin::MidSide - plugin->GetChannelMode()); }},
        {"panic", [&] { plugin->InitProcessing(); }},
    };
    for (const int block : {64, 512}) {
        for (const auto& [name, change] : cases) {
            const auto playDuring = [&, &change = change] { return PlayDuring(block, change); };
            ExpectNoClick(block, 40ms, playDuring, name + std::string(", ") + std::to_string(block));
        }
        // Otherwise the upsampling case would change nothing with the next block length.
        plugin->SetUpsamplingFactor(1);
    }
}

TEST_F(SoundGoesOn, FadesInHostsThatPlayAhead)
{
    Samples during;
    // The rebuild begins in a pause of the host, and then 9600 samples are asked for without any
    // sleep between the blocks. The two sleeps make a rest of at least 200 ms, hence the limit of
    // 250 ms below.
    const auto playDuring = [&] { // after much was played at once
        std::this_thread::sleep_for(100ms);
        std::thread changer([&] { plugin->InitProcessing(); });
        std::this_thread::sleep_for(100ms);
        during = PlayOn(512, Settled);
        changer.join();
        return during;
    };
    ExpectNoClick(512, 250ms, playDuring, "rebuild");
    const auto isSilent = [](float sample) { return std::abs(sample) < 1e-4f; };
    // Less than 0.1 s may be silent in all; the few samples where the sine crosses zero count too.
    EXPECT_LT(std::count_if(during.begin(), during.end(), isSilent), 4800) << "it has time to wait for the rebuild";
}

TEST_F(SoundGoesOn, ExportsMissNothingOfARebuild)
{
    plugin->SetExporting(true);
    for (const int block : {64, 512, 10000}) {
        PlayOn(block);
        Samples heard = PlayDuring(block, [&] { plugin->InitProcessing(); });
        const Samples after = PlayOn(block);
        heard.insert(heard.end(), after.begin(), after.end());
        // The second argument is the value given to search_n, which passes it to the predicate
        // with each sample.
        const auto isSilent = [](float sample, float limit) { return std::abs(sample) < limit; };
        // Looks for 48 silent samples in a row, which is 1 ms. The sine itself is never that low
        // for so long, so a find would be a gap.
        EXPECT_EQ(std::search_n(heard.begin(), heard.end(), 48, 1e-4f, isSilent), heard.end()) << block;
    }
}

TEST_F(SoundGoesOn, ExportsWaitForSlots)
{
    const uint8_t programs[][3] = {{0xC0, 0}, {0xC0, 1}};
    plugin->SetExporting(true);
    for (const bool needsRebuild : {false, true}) {
        // Makes slot 1 differ from slot 0 in a parameter and, in the second round, in a slope that
        // needs a rebuild; then goes back to slot 0, where each rendering starts.
        Get().OnChangePreset(1);
        plugin->SetParameter(1, 0.25);
        Get().SetCrossoverSlope(needsRebuild ? 3 : 1);
        Get().OnChangePreset(0);
        Samples first;
        for (int i = 0; i < 10; ++i) {
            plugin->StartProcessing();
            played_ = 0;
            Samples heard = PlayOn(64);
            plugin->ProcessMIDIEvent(0, programs[1]);
            const Samples after = PlayOn(64);
            ExpectNoClick(heard, {}, after, needsRebuild ? "another crossover" : "the same crossover");
            heard.insert(heard.end(), after.begin(), after.end());
            if (i == 0)
                first = heard;
            // Ten renderings must be equal to the last sample. If an export didn't wait for the
            // slot, the moment of the change would depend on the threads' timing.
            ASSERT_TRUE(heard == first) << needsRebuild << i;
            // Goes back to slot 0 and plays the change out, so the next rendering starts like this
            // one.
            plugin->ProcessMIDIEvent(0, programs[0]);
            PlayOn(64);
        }
    }
}

TEST_F(SoundGoesOn, ExportsBeginAsInANewInstance)
{
    plugin->SetParameter(1, 0.75);
    plugin->SetAGC(true);
    const auto play = [&](bool exports) {
        plugin->SetExporting(exports);
        played_ = 0;
        return PlayOn(512);
    };
    const Samples first = play(true);
    // A rebuild alone doesn't go back to the beginning of an export; StartProcessing does, and so
    // does going over from listening to exporting.
    plugin->InitProcessing();
    EXPECT_FALSE(play(true) == first) << "in its middle";
    plugin->StartProcessing();
    EXPECT_TRUE(play(true) == first);
    play(false);
    EXPECT_TRUE(play(true) == first) << "after listening";
}

TEST_F(SoundGoesOn, StoppedHostsBeginWithTheFirstSample)
{
    const Samples first = PlayOn(512);
    // After a rest this long the host counts as stopped, so the rebuild must leave no fade at the
    // beginning: the samples have to equal those of the first start.
    std::this_thread::sleep_for(60ms);
    std::thread([&] { plugin->InitProcessing(); }).join();
    played_ = 0;
    EXPECT_TRUE(PlayOn(512) == first);
}
