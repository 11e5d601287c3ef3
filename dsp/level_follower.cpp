/*
 * Follows the amplitude of one or two channels and gives the logarithm of the followed level for
 * each sample. Follow first fills logs with the logarithms of the samples; then either FollowPeaks
 * replaces them in place for both channels at once, or FollowSteps goes through each channel by
 * itself with any pair of shapes. Both start from log_ and leave the last level there, so
 * consecutive pieces join without a jump.
 */
#include "dsp/level_follower.h"

#include "dsp/envelope_computer.h"
#include "dsp/fast_math.h"
#include "dsp/vectorized.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double Silence = 1e-15;

// The scale on which a level covers a share of its way to the target: the amplitude, its root, its
// square or its logarithm.
enum class Step {
    Linear,
    Root,
    Power,
    Log,
    // Logarithmic steps whose weight grows with the distance to the target.
    LogByDistance,
    LogByFourfoldDistance,
    LogBySquaredDistance,
    Custom,
    CustomLog,
};

// Indexed by the shape numbers from 0 to 7. The same number means different steps in the two
// tables: 0 is Log for the attack, but Power for the release.
constexpr Step AttackSteps[] = {Step::Log,    Step::Root,     Step::LogByDistance,
                                Step::Linear, Step::Power,    Step::LogByFourfoldDistance,
                                Step::Custom, Step::CustomLog};
constexpr Step ReleaseSteps[] = {Step::Power,  Step::Linear,        Step::Root,
                                 Step::Log,    Step::LogByDistance, Step::LogBySquaredDistance,
                                 Step::Custom, Step::CustomLog};

// One amplitude in both forms, so that a step can take the one it needs without a conversion.
struct Target {
    double value;
    double log;
};

// A level in the form that the last step left, converted only when a step of the other kind follows.
class Level {
public:
    explicit Level(double log) : value_(0), log_(log), hasValue_(false), hasLog_(true) {}

    // Converts at most once and keeps both forms until the next step. At least one of the two
    // flags is set at any time, or there would be nothing to convert from.
    double Value()
    {
        if (!hasValue_)
            value_ = std::exp(log_);
        hasValue_ = true;
        return value_;
    }
    double Log()
    {
        if (!hasLog_)
            log_ = std::log(value_);
        hasLog_ = true;
        return log_;
    }
    // Compares in a form that is at hand, which spares a conversion; the logarithm keeps the
    // order. A level equal to its target doesn't count as below and takes the release.
    bool IsBelow(const Target& target) const { return hasLog_ ? log_ < target.log : value_ < target.value; }
    void Set(const Target& target)
    {
        value_ = target.value;
        log_ = target.log;
        hasValue_ = hasLog_ = true;
    }
    void SetValue(double value)
    {
        value_ = value;
        hasValue_ = true;
        hasLog_ = false;
    }
    void SetLog(double log)
    {
        log_ = log;
        hasLog_ = true;
        hasValue_ = false;
    }
    // As a factor and a logarithm, whichever it has; the other is neutral.
    void Write(float& factor, float& log) const
    {
        // The caller later adds the logarithm of factor to log. A level known by its value thus
        // gets its logarithm in the vectorized pass rather than from std::log for each sample.
        factor = hasLog_ ? 1 : static_cast<float>(value_);
        log = hasLog_ ? static_cast<float>(log_) : 0;
    }

private:
    double value_;
    double log_;
    bool hasValue_;
    bool hasLog_;
};

void MoveValue(Level& level, const Target& target, double weight)
{
    // The steps by distance and by curve can bring weights over 1, which would overshoot. With a
    // distance of 1 and a weight of 0.3, LogByFourfoldDistance asks for 4.9 · 0.3 = 1.47 and lands
    // on the target.
    if (weight >= 1)
        level.Set(target);
    else
        level.SetValue(level.Value() + weight * (target.value - level.Value()));
}

void MoveLog(Level& level, const Target& target, double weight)
{
    if (weight >= 1)
        level.Set(target);
    else
        level.SetLog(level.Log() + weight * (target.log - level.Log()));
}

// Weight is the share of the way covered by one sample, 1 minus the coefficient. Only the custom
// steps use curve, and they need one.
struct Direction {
    Step step;
    double weight;
    YEnvelopeComputer* curve;

    double GetCurveWeight(double distance) const
    {
        // The curve is sought at the distance before it is read there. The small addend keeps the
        // level moving where the curve is 0.
        curve->Seek(distance);
        const double speed = curve->GetValue(distance);
        return (speed * speed + 1e-10) * weight;
    }

    void Move(Level& level, const Target& target) const
    {
        // Measured in amplitude even for the logarithmic steps. It is a lambda because it may cost
        // an exponential, which the steps without a distance don't need.
        const auto distance = [&] { return std::abs(target.value - level.Value()); };
        switch (step) {
        case Step::Linear:
            return MoveValue(level, target, weight);
        case Step::Root: {
            const double to = std::sqrt(target.value);
            // From 1 to 0.25 with a weight of 0.5 the root goes from 1 to 0.75 and the level to
            // 0.5625; Linear would give 0.625.
            const double root = to + (std::sqrt(level.Value()) - to) * (1 - weight);
            return level.SetValue(root * root);
        }
        case Step::Power: {
            const double to = target.value * target.value;
            // From 1 towards 0 with a weight of 0.5 this gives 0.707, so a fall begins more slowly
            // than with Linear.
            return level.SetValue(std::sqrt(to + (level.Value() * level.Value() - to) * (1 - weight)));
        }
        case Step::Log:
            return MoveLog(level, target, weight);
        case Step::LogByDistance:
            return MoveLog(level, target, (distance() + 0.9) * weight);
        case Step::LogByFourfoldDistance:
            return MoveLog(level, target, (4 * distance() + 0.9) * weight);
        case Step::LogBySquaredDistance: {
            // Up to a distance of about 0.095 the speed stays at 0.9; at a distance of 1 it is
            // 2.8, and its square makes the weight 7.84 times as large.
            const double speed = std::max(0.9, 2.1 * distance() + 0.7);
            return MoveLog(level, target, speed * speed * weight);
        }
        case Step::Custom:
            return MoveValue(level, target, GetCurveWeight(distance()));
        case Step::CustomLog:
            return MoveLog(level, target, GetCurveWeight(distance()));
        }
    }
};

[[gnu::always_inline]] inline void TakeLogarithms(const float* samples, float* logs, int count)
{
    for (int i = 0; i < count; ++i)
        logs[i] = FastLog((samples[i] < 0 ? -samples[i] : samples[i]) + static_cast<float>(Silence));
}

[[gnu::always_inline]] inline void AddLogarithms(const float* factors, float* logs, int count)
{
    for (int i = 0; i < count; ++i)
        logs[i] += FastLog(factors[i]);
}

using Pair [[gnu::vector_size(16)]] = double; // of channels

// Chooses for each channel by itself.
Pair GetHigher(Pair a, Pair b)
{
    return a > b ? a : b;
}

// The usual case: rises at once, falls by the logarithm. So a level is the higher one of two: a lowest level, or a
// share of the level before with something added. That holds over several samples, too, and those numbers need no
// level: the samples together wait only once for the one before them.
template<int samples>
Pair FollowPeaks(double kept, Pair before, float* left, float* right)
{
    // After each sample the level is the higher of lowest and before · share + added. With kept
    // 0.5, before 0 and the targets -4 and -6, lowest goes from -4 to -5, added from -2 to -4, and
    // the levels are -2 and -4, as they would be step by step.
    Pair lowest = {};
    Pair added = {};
    Pair level = before;
    double share = 1;
    for (int i = 0; i < samples; ++i) {
        const Pair target = {left[i], right[i]};
        const Pair part = target * (1 - kept);
        lowest = i > 0 ? GetHigher(target, lowest * kept + part) : target;
        added = i > 0 ? added * kept + part : part;
        share *= kept;
        level = GetHigher(lowest, before * share + added);
        // Both targets were read before this, so left and right may be the same buffer, as they
        // are for a single channel.
        left[i] = static_cast<float>(level[0]);
        right[i] = static_cast<float>(level[1]);
    }
    return level;
}

} // namespace

void YLevelFollower::SetLevel(double level)
{
    log_ = std::log(std::max(level, Silence));
}

double YLevelFollower::GetLevel() const
{
    return std::exp(log_);
}

// A level that is infinite or NaN goes into the next one and can stay so for good; SetLevel with a
// finite level ends that.
bool YLevelFollower::IsFinite() const
{
    return std::isfinite(log_);
}

void YLevelFollower::Follow(const YFollowerShapes& shapes, int channels, YLevelFollower* const* followers,
                            const float* const* samples, float* const* logs, int count)
{
    // FollowSteps reads the samples again after this, so logs must not share their memory.
    for (int c = 0; c < channels; ++c)
        RunVectorized<TakeLogarithms>(samples[c], logs[c], count);
    // FollowPeaks holds only for an attack that jumps to the target at once and a logarithmic
    // release. The default shapes are of this kind.
    const bool followsPeaks = AttackSteps[shapes.attack] == Step::Linear && shapes.attackCoefficient == 0 &&
                              ReleaseSteps[shapes.release] == Step::Log;
    if (!followsPeaks) {
        for (int c = 0; c < channels; ++c)
            followers[c]->FollowSteps(shapes, samples[c], logs[c], count);
        return;
    }
    // A single channel takes both places.
    const int last = channels - 1;
    Pair level = {followers[0]->log_, followers[last]->log_};
    constexpr int Together = 4;
    int i = 0;
    for (; i + Together <= count; i += Together)
        level = FollowPeaks<Together>(shapes.releaseCoefficient, level, logs[0] + i, logs[last] + i);
    // The rest that doesn't fill a group: of 10 samples two groups take 8, and these steps the
    // last 2.
    for (; i < count; ++i)
        level = FollowPeaks<1>(shapes.releaseCoefficient, level, logs[0] + i, logs[last] + i);
    followers[0]->log_ = level[0];
    followers[last]->log_ = level[1];
}

void YLevelFollower::FollowSteps(const YFollowerShapes& shapes, const float* samples, float* logs, int count)
{
    const Direction attack{AttackSteps[shapes.attack], 1 - shapes.attackCoefficient, shapes.attackCurve};
    const Direction release{ReleaseSteps[shapes.release], 1 - shapes.releaseCoefficient, shapes.releaseCurve};
    // Sets the limit for count: a longer piece would write past the end.
    float factors[LongestPiece];
    Level level(log_);
    for (int i = 0; i < count; ++i) {
        // Silence is added here as in TakeLogarithms, so that both forms mean the same amplitude
        // and neither is that of 0.
        const Target target{std::abs(samples[i]) + Silence, logs[i]};
        (level.IsBelow(target) ? attack : release).Move(level, target);
        level.Write(factors[i], logs[i]);
    }
    // The last step may have left only a value, so this can cost one exact logarithm per piece.
    log_ = level.Log();
    RunVectorized<AddLogarithms>(factors, logs, count);
}
