/*
 * Exposes envelopes to hosts as sets of automatable numbers: one template for a curve computed
 * from ten numbers, one for a curve made of drawn points. Writes reach the envelope first and the
 * module is notified afterwards, so it finds the new curve. In the other direction, ConnectEditor
 * subscribes to the editor's `edited` event, whose handler sends automation for the whole set. The
 * editor is looked up through a slot on each use, since there may be none.
 */
#pragma once

#include "core/event.h"
#include "core/format.h"
#include "core/random.h"
#include "values/parameters/parameter_module.h"
#include "values/parameters/special_parameters.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <array>
#include <utility>

// The editor of an envelope as its parameters see it.
class YEnvelopeControls : public YParameterControls {
public:
    YEvent<YOnNotifyParams> edited;  // by the user
    YEvent<YOnNotifyParams> changed; // by a host; sent on the editor's thread

protected:
    // Protected, so code that only holds this interface can't delete the editor.
    ~YEnvelopeControls() = default;
};

// An envelope of five stages. The type has ten numbers, from `delay` to `releaseCurvature`, and rebuilds its curve.
template<class ADSR>
class ParameterADSRT final : public ParameterSpecialBase {
public:
    ParameterADSRT(ADSR& adsr, YEnvelopeControls* const* slot, YParameterModule& module, const YString& name)
        : ParameterSpecialBase(module, name), adsr_(adsr), slot_(slot)
    {
        using Scale = YSpecialParameter::Scale;
        // The order of these calls gives the numbers their indices, so a new one must not go in
        // between.
        Add("Delay", Scale::Time, &adsr.delay);
        Add("Attack", Scale::Time, &adsr.attack);
        Add("Hold", Scale::Time, &adsr.hold);
        Add("Decay", Scale::Time, &adsr.decay);
        Add("Release", Scale::Time, &adsr.release);
        Add("Sustain", Scale::Fraction, &adsr.sustain);
        Add("Smoothing", Scale::Fraction, &adsr.smoothing);
        Add("Attack shape", Scale::Bipolar, &adsr.attackCurvature);
        Add("Decay shape", Scale::Bipolar, &adsr.decayCurvature);
        Add("Release shape", Scale::Bipolar, &adsr.releaseCurvature);
        // The eleventh call, so index 10 counted from 0, which ReservedIndex has to match. Its
        // value lands in `reserved_` and never in the envelope.
        Add("Reserved", Scale::Plain, &reserved_);
    }

    // Whatever the amount: mostly short times and light curves.
    void Randomize(double) override
    {
        // Held over all the writes and the rebuild, so whoever takes the same lock never meets a
        // half-drawn set.
        const YLockGuard guard(module_.lock);
        // Squaring pulls draws towards 0: 0.5 becomes 0.25, which makes an attack of 0.025 out of
        // a possible 0.1.
        const auto drawSquare = [] {
            const double random = DrawRandomFraction();
            return random * random;
        };
        StoreShared(adsr_.attack, 0.1 * drawSquare());
        StoreShared(adsr_.hold, 0.01 * drawSquare());
        StoreShared(adsr_.decay, 0.1 * drawSquare());
        StoreShared(adsr_.release, 10 * drawSquare());
        // Not squared, so high levels are as likely as low ones. The delay isn't drawn at all and
        // keeps its value.
        StoreShared(adsr_.sustain, DrawRandomFraction());
        StoreShared(adsr_.smoothing, drawSquare());
        for (double* curvature : {&adsr_.attackCurvature, &adsr_.decayCurvature, &adsr_.releaseCurvature}) {
            const double magnitude = drawSquare();
            StoreShared(*curvature, DrawRandom() % 2 ? -magnitude : magnitude);
        }
        // Any index but the reserved one would do. One call after the last write rebuilds the
        // curve once instead of once per number.
        OnWritten(0);
    }
    void ConnectEditor() override
    {
        if (YEnvelopeControls* const controls = slot_ ? *slot_ : nullptr) {
            // Removed first, so that connecting twice to the same editor doesn't make OnEdited run
            // twice for one edit.
            controls->edited.RemoveHandlersOf(*this);
            controls->edited.AddHandler(*this, &ParameterADSRT::OnEdited);
            TakeShownPositions();
        }
    }
    void UpdateControls() override
    {
        if (YEnvelopeControls* const controls = slot_ ? *slot_ : nullptr) {
            TakeShownPositions();
            controls->Actualise();
        }
    }

private:
    static constexpr int ReservedIndex = 10;

    void OnWritten(int index) override
    {
        // The reserved number has no part in the curve, so neither a rebuild nor a notification is
        // due.
        if (index == ReservedIndex)
            return;
        adsr_.BuildEnvelope();
        NotifyModule();
    }
    // The event's parameters are ignored, so the handler passes the whole count and not a single
    // index.
    void OnEdited(const YOnNotifyParams&) { SendEditedAutomation(count); }

    ADSR& adsr_;
    // Points to the place that holds the editor, not to the editor itself: it is read anew each
    // time, so an editor that comes or goes needs no message here.
    YEnvelopeControls* const* slot_;
    double reserved_ = 0.5;
};

// The first five points of an envelope that the user draws.
template<class Envelope>
class ParameterEnvelopeT final : public ParameterSpecialMainBase {
public:
    ParameterEnvelopeT(Envelope& envelope, YEnvelopeControls* const* slot, YParameterModule& module,
                       const YString& name)
        : ParameterSpecialMainBase(module, name), envelope_(envelope), slot_(slot)
    {
        // Always 20, however many points the curve has, so the host's list stays the same while
        // the user adds and removes points.
        count = PointCount * FieldCount;
        hostPositions_.fill(NoPosition);
    }

    YString GetParameterName(int index) const override
    {
        constexpr const char* names[] = {"Point {0} X", "Point {0} Y", "Point {0} curvature", "Point {0} smoothness"};
        // Four successive indices make up one point: index 6 has 6 / 4 = 1 and 6 % 4 = 2, hence
        // "Point 2 curvature". The names must stay in the order of Field.
        return Format(names[index % FieldCount], index / FieldCount + 1);
    }
    YString GetParameterValueName(int index) const override
    {
        const YLockGuard guard(module_.lock);
        return HasPoint(index) ? GetPositionText(index, ReadPosition(index)) : YString();
    }
    bool IsParameterInterpolated(int) const override { return true; }
    // What a host has set, unless the curve was edited or loaded since.
    bool TakeMovement(int index) override
    {
        // The exchange clears the mark, so one host write is answered with true at most once.
        // Comparing doubles for equality works because the mark was itself obtained from
        // ReadPosition.
        return std::exchange(hostPositions_[static_cast<size_t>(index)], NoPosition) == ReadPosition(index);
    }
    void Randomize(double) override {}
    void ConnectEditor() override
    {
        if (YEnvelopeControls* const controls = slot_ ? *slot_ : nullptr) {
            controls->edited.RemoveHandlersOf(*this);
            controls->edited.AddHandler(*this, &ParameterEnvelopeT::OnEdited);
            TakeShownPositions();
        }
    }
    void UpdateControls() override
    {
        if (YEnvelopeControls* const controls = slot_ ? *slot_ : nullptr) {
            TakeShownPositions();
            // Tells listeners of the envelope's editor that the curve moved without the user,
            // which `edited` must not be used for: that would send automation back to the host.
            controls->changed.Send({});
            controls->Actualise();
        }
    }

private:
    enum Field { X, Y, Curvature, Smoothness, FieldCount };
    static constexpr int PointCount = 5;
    // Lies outside the range from 0 to 1, so it can't be mistaken for a position that a host has
    // set.
    static constexpr double NoPosition = -1;

    // With three points, indices 0 to 11 exist and 12 to 19 don't. Call it with the lock held, as
    // the number of points can change.
    bool HasPoint(int index) const { return index / FieldCount < envelope_.points.Count(); }

    void StorePosition(int index, double position, bool silent) override
    {
        // ReadPosition takes this lock again further down, so this relies on a lock that its
        // holder may enter twice.
        const YLockGuard guard(module_.lock);
        if (!HasPoint(index))
            return;
        auto& point = envelope_.points[index / FieldCount];
        using Point = std::remove_reference_t<decltype(point)>;
        // A locked point keeps all four numbers, a fixed coordinate only itself. The steps after
        // the switch run in either case.
        if (!point.Has(Point::Locked)) {
            switch (index % FieldCount) {
            case X:
                if (!point.Has(Point::FixedX))
                    MovePoint(index / FieldCount, envelope_.minX + position * (envelope_.maxX - envelope_.minX));
                break;
            case Y:
                if (!point.Has(Point::FixedY))
                    point.y = envelope_.minY + position * (envelope_.maxY - envelope_.minY);
                break;
            case Curvature:
                // Positions from 0 to 1 become curvatures from -1 to 1: 0.75 gives 0.5, and
                // ReadPosition turns that back into 0.75.
                point.c = 2 * position - 1;
                break;
            default:
                // One position drives both smoothing numbers, and ReadPosition answers with the
                // first. If they differed before, they are equal from here on.
                point.smoothX1 = position;
                point.smoothX2 = position;
            }
        }
        if (!silent) // else it is the ramp itself
            hostPositions_[static_cast<size_t>(index)] = ReadPosition(index);
        NotifyModule();
    }
    // Between its neighbours.
    void MovePoint(int place, double x)
    {
        // Keeps neighbours strictly apart and in order. With the next point at 0.4, a request for
        // 0.7 ends just below 0.4.
        constexpr double gap = 1e-10;
        if (place > 0)
            x = std::max(x, envelope_.points[place - 1].x + gap);
        if (place + 1 < envelope_.points.Count())
            x = std::min(x, envelope_.points[place + 1].x - gap);
        envelope_.points[place].x = x;
        envelope_.ValidatePoints();
    }
    double ReadPosition(int index) const override
    {
        // The editor may add and remove points.
        const YLockGuard guard(module_.lock);
        // A point that doesn't exist reads as 0, while GetParameterValueName shows an empty text
        // for it.
        if (!HasPoint(index))
            return 0;
        const auto& point = envelope_.points[index / FieldCount];
        switch (index % FieldCount) {
        case X:
            // The reverse of what StorePosition does. It divides by the width of the range, so the
            // envelope's limits must differ.
            return (point.x - envelope_.minX) / (envelope_.maxX - envelope_.minX);
        case Y:
            return (point.y - envelope_.minY) / (envelope_.maxY - envelope_.minY);
        case Curvature:
            return (point.c + 1) / 2;
        default:
            return point.smoothX1;
        }
    }
    YString GetPositionText(int index, double position) const override
    {
        // Curvature is shown with its sign: position 0.25 is passed on as -0.5. ParsePosition
        // undoes the same step.
        return FormatPercent(index % FieldCount == Curvature ? 2 * position - 1 : position);
    }
    double ParsePosition(int index, const YString& text) const override
    {
        const double value = ParsePercent(text);
        return index % FieldCount == Curvature ? (value + 1) / 2 : value;
    }
    void OnEdited(const YOnNotifyParams&) { SendEditedAutomation(count); }

    Envelope& envelope_;
    YEnvelopeControls* const* slot_;
    std::array<double, PointCount * FieldCount> hostPositions_; // that were set since the last block
};
