#pragma once

class YEnvelopeComputer;

// How the level of a band rises and falls: each of the eight shapes has a step for either direction.
struct YFollowerShapes {
    int attack = 3;
    int release = 3;
    double attackCoefficient = 0; // 0 jumps to the target, near 1 moves slowly
    double releaseCoefficient = 0;
    // The custom shapes: the distance to the target gives the speed.
    YEnvelopeComputer* attackCurve = nullptr;
    YEnvelopeComputer* releaseCurve = nullptr;
};

// The followed level of one channel. It follows the amplitude; Silence is 1e-15, never 0, so that it has a logarithm.
class YLevelFollower {
public:
    static constexpr int LongestPiece = 256;

    YLevelFollower() { SetLevel(0); }
    void SetLevel(double level);
    double GetLevel() const;
    bool IsFinite() const;

    // Turns samples into the natural logarithms of the followed levels, for one or two channels of at most LongestPiece
    // samples. Two channels side by side take little longer than one: each step waits for the one before it.
    static void Follow(const YFollowerShapes& shapes, int channels, YLevelFollower* const* followers,
                       const float* const* samples, float* const* logs, int count);

private:
    void FollowSteps(const YFollowerShapes& shapes, const float* samples, float* logs, int count);

    double log_ = 0;
};
