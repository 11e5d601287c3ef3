#pragma once

// How far a band is turned down at a followed level: not at all up to the knee, down to the threshold above it, and in
// between along a parabola. The levels are natural logarithms, as YLevelFollower gives them.
class YGainCurve {
public:
    // The scale on which the knee is a parabola.
    enum Mode { Linear, Squared, Logarithmic };

    // A knee of 1 reaches half way to silence and to full scale; a symmetric one as far on both sides as on the nearer.
    void Setup(int mode, double threshold, double knee, bool symmetric, double outputGain);
    double GetThreshold() const { return threshold_; }
    double GetOutputGain() const { return outputGain_; }
    // Without the output gain.
    double GetGain(double logLevel) const;
    // With it. Up to the start of the knee all gains are the output gain.
    void GetGains(const float* logLevels, float* gains, int count) const;
    bool IsBelowKnee(float logLevel) const { return logLevel <= logKnee_; }

    bool operator==(const YGainCurve&) const = default;

    // On the scale of the mode.
    struct Knee {
        float start = 1;
        float end = 1;
        float corner = 1;
        float rise = 1;  // from the start to the corner
        float skew = 0;  // how much longer the part behind the corner is
        float depth = 0; // what is missing at the end to the straight line
        float bend = 0;  // the same by the square of the way, for knees without skew
        bool operator==(const Knee&) const = default;
    };

private:
    int mode_ = Squared;
    double threshold_ = 1;
    double outputGain_ = 1;
    float logKnee_ = 0;
    Knee knee_;
};
