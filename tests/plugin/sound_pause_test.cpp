/*
 * Fades a constant sound of 1 out with YSoundPause and checks that it gets to silence in small
 * steps however it is cut. Each case is a list of blocks, and each block a list of the pieces it
 * is processed in.
 */
#include "plugin/sound_pause.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <numeric>

TEST(SoundPause, FadesOutSteadilyWhateverTheBlocks)
{
    const std::vector<std::vector<int>> cases[] = {
        {{64}, {64}, {64}, {64}, {64}, {64}, {64}, {64}},
        {{100}, {4096, 4096, 1000}}, // a long block in pieces
        {{4096, 1000}},
    };
    for (const auto& blocks : cases) {
        YSoundPause pause;
        std::vector<float> sound;
        for (const std::vector<int>& pieces : blocks) {
            // The pause hears the length of the whole block before its pieces are faded, e.g. 4096
            // + 4096 + 1000 = 9192.
            pause.HearBlock(std::accumulate(pieces.begin(), pieces.end(), 0));
            pause.Begin(); // doesn't wait on this thread
            for (const int count : pieces) {
                std::vector<float> piece(static_cast<size_t>(count), 1.0f);
                pause.FadeOut(count).Apply(piece.data());
                sound.insert(sound.end(), piece.begin(), piece.end());
            }
        }
        EXPECT_TRUE(pause.IsSilent());
        EXPECT_NEAR(sound.back(), 0, 0.01);
        // With steps of at most 0.01, the way from 1 to 0 takes about 100 samples or more.
        for (size_t i = 1; i < sound.size(); ++i)
            ASSERT_NEAR(sound[i], sound[i - 1], 0.01) << i;
    }
}
