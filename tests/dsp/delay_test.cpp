/*
 * Feeds ramps, sines and noise through the delay line, the running mean, the sample queue and the
 * linear stretch, and compares the results with known values. The delay tests go through
 * RunThrough, which cuts a signal into blocks and asks a callback for the length at the start of
 * each. Where the length changes, the steps between neighbouring samples are bounded; once it has
 * settled, the output must equal the shifted input exactly.
 */
#include "dsp/array_queue.h"
#include "dsp/delay.h"

#include <cmath>
#include <gtest/gtest.h>
#include <numeric>

using YAudioFilters::Delay;

namespace {

// Runs a signal through in blocks; the samples of a block get the length that follows at their start.
template<class GetLength>
std::vector<float> RunThrough(Delay<float>& delay, std::vector<float> signal, int block, GetLength&& getLength)
{
    const int count = static_cast<int>(signal.size());
    for (int done = 0; done < count; done += block) {
        float* samples = signal.data() + done;
        // In place, with the last block cut short: 2000 samples in blocks of 300 end with one of
        // 200.
        delay.Process(samples, samples, std::min(block, count - done), getLength(done));
    }
    return signal;
}

// Counts from 1, so that a zero in the output can only be the silence before the signal: with a
// length of 7, sample 6 is 0 and sample 7 is 1.
std::vector<float> Ramp(int count)
{
    std::vector<float> ramp(count);
    std::iota(ramp.begin(), ramp.end(), 1.0f);
    return ramp;
}

} // namespace

TEST(Delay, DelaysWhateverTheBlocks)
{
    for (const int length : {0, 1, 7, 512}) {
        for (const int block : {1, 16, 300, 2000}) {
            Delay<float> delay;
            const std::vector<float> out = RunThrough(delay, Ramp(2000), block, [&](int) { return length; });
            for (int i = 0; i < 2000; ++i)
                ASSERT_EQ(out[i], std::max(0, i + 1 - length)) << length << ' ' << block;
        }
    }
}

TEST(Delay, StretchesWhatItHoldsToAnotherLength)
{
    Delay<float> delay;
    std::vector<float> sine(4096);
    for (int i = 0; i < 4096; ++i)
        sine[i] = std::sin(0.01f * static_cast<float>(i));
    // Both changes fall on multiples of the block of 256, so they take effect at exactly these
    // samples.
    const auto getLength = [](int sample) { return sample < 1024 ? 500 : sample < 2048 ? 700 : 300; };
    const std::vector<float> out = RunThrough(delay, sine, 256, getLength);
    for (int i = 501; i < 4096; ++i)
        ASSERT_LE(std::abs(out[i] - out[i - 1]), 0.04f) << i;
    EXPECT_EQ(out[4000], sine[3700]);
}

// As "Attack" may go, at once or smoothly. The tone's own largest step is 0.0039.
TEST(Delay, ChangesItsLengthWithoutAClick)
{
    const struct {
        int from, to, samplesOfChange;
    } cases[] = {{2400, 48, 1}, {2400, 0, 1}, {2400, 0, 24000}, {0, 2400, 1},
                 {0, 8700, 1},  {2, 2400, 1}, {960, 4800, 1},   {0, 2400, 24000}};
    for (const int block : {1, 16, 256, 2000}) {
        for (const auto& [from, to, samplesOfChange] : cases) {
            SCOPED_TRACE(testing::Message() << block << ' ' << from << ' ' << to << ' ' << samplesOfChange);
            Delay<float> delay;
            delay.Reserve(9000);
            std::vector<float> sine(48000);
            for (int i = 0; i < 48000; ++i)
                sine[i] = static_cast<float>(0.3 * std::sin(2 * M_PI * 100 / 48000 * i));
            const auto getLength = [&](int sample) {
                // From 2400 to 0 in 24000 samples gives 1200 at sample 21000. With samplesOfChange
                // 1 the whole change comes at the next block start, 9216 for blocks of 256.
                const int change = std::clamp(sample - 9000, 0, samplesOfChange);
                return from + (to - from) * change / samplesOfChange;
            };
            const std::vector<float> out = RunThrough(delay, sine, block, getLength);
            for (int i = from + 1; i < 48000; ++i)
                ASSERT_LE(std::abs(out[i] - out[i - 1]), 0.0052f) << i;
            // Whatever the length, a period is heard in full.
            for (int i = from + 480; i < 48000; i += 480)
                ASSERT_GT(*std::max_element(out.begin() + i - 480, out.begin() + i), 0.1f) << i;
            EXPECT_EQ(out[47000], sine[47000 - to]);
        }
    }
}

// As when "Attack" is dragged up slowly.
TEST(Delay, GrowsBySingleSamplesWithoutATick)
{
    Delay<float> delay;
    std::vector<float> sine(96000);
    for (int i = 0; i < 96000; ++i)
        sine[i] = static_cast<float>(0.3 * std::sin(2 * M_PI * 100 / 48000 * i));
    const std::vector<float> out = RunThrough(delay, sine, 64, [](int sample) { return sample / 1000; });
    // The tone's own second difference stays near 5e-5, while a skipped or repeated sample would
    // add about 0.004 where the tone is steepest.
    for (int i = 1; i < 95999; ++i)
        ASSERT_LT(std::abs(out[i + 1] - 2 * out[i] + out[i - 1]), 2e-4f) << i;
    EXPECT_EQ(out[95950], sine[95950 - 95]);
}

TEST(Averager, NeverAnswersLessThanNothing)
{
    YSampleAverager mean;
    mean.SetLength(1000.7);
    std::vector<float> noise(990);
    for (int i = 0; i < 990; ++i)
        noise[i] = std::sin(1e4f * static_cast<float>(i)) + 1.1f;
    for (int i = 0; i < 100; ++i)
        mean.Add(noise.data(), 990);
    EXPECT_NEAR(mean.GetMean(), 1.1, 0.05);
    const std::vector<float> silence(100);
    // One noise sample left behind, at least 0.1, would still give a mean near 1e-4. What rounding
    // leaves in a running sum may also be negative, hence the first check.
    for (int i = 0; i < 10; ++i)
        mean.Add(silence.data(), 100);
    EXPECT_GE(mean.GetMean(), 0);
    EXPECT_LT(mean.GetMean(), 1e-9);
}

TEST(Averager, ForgetsWhatIsHugeOrNoNumber)
{
    YSampleAverager mean;
    mean.SetLength(100);
    // In a running sum 1e30 swallows the 0.5s, and an infinity or NAN can't be subtracted again.
    // The 210 good values are over twice the length.
    for (const float bad : {1e30f, INFINITY, NAN}) {
        const float values[] = {0.5f, bad, 0.5f};
        mean.Add(values, 3);
        const std::vector<float> good(70, 0.5f);
        for (int i = 0; i < 3; ++i)
            mean.Add(good.data(), 70);
        EXPECT_EQ(mean.GetMean(), 0.5) << bad;
    }
}

TEST(ArrayQueue, KeepsTheOrderAndForgetsWhatWasRead)
{
    YArrayQueue<float> queue;
    const std::vector<float> samples = {9, 9, 9, 9};
    std::vector<float> out(4);
    queue.Write(samples.data(), 4);
    queue.Read(out.data(), 4);
    EXPECT_EQ(out, samples);
    EXPECT_TRUE(queue.Resize(4));
    queue.Read(out.data(), 4);
    EXPECT_EQ(out, std::vector<float>(4)) << "old samples came back";

    const float ramp[] = {0, 1, 2, 3};
    queue.Write(ramp, 4);
    EXPECT_FALSE(queue.Resize(4));
    queue.Resize(7);
    queue.WriteRepeated(5, 2);
    // Nine samples are held and out has room for four, so the refusal must come before anything is
    // copied or taken.
    EXPECT_THROW(queue.Read(out.data(), 10), YException);
    std::vector<float> all(9);
    queue.Read(all.data(), 9);
    EXPECT_EQ(all, (std::vector<float>{0, 0.5, 1, 1.5, 2, 2.5, 3, 5, 5}));
}

TEST(StretchLinear, KeepsBothEnds)
{
    std::vector<float> values = {0, 1, 2, 3, 9, 9, 9};
    // Steps of 3/6 = 0.5, in a vector that already has room for seven. Filled from the front, the
    // 0.5 at index 1 would overwrite the 1 that index 2 still needs.
    StretchLinear(values.data(), 4, 7);
    EXPECT_EQ(values, (std::vector<float>{0, 0.5, 1, 1.5, 2, 2.5, 3}));
    StretchLinear(values.data(), 7, 4);
    values.resize(4);
    EXPECT_EQ(values, (std::vector<float>{0, 1, 2, 3}));
    StretchLinear(values.data(), 1, 4);
    EXPECT_EQ(values, std::vector<float>(4, 0));
}
