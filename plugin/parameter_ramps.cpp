/*
 * Spreads a parameter change over one block. Prepare compares each target with the value the last
 * block ended on and sets the slope, Advance moves the values on between steps, and Finish puts
 * them on their targets. The three share the ramps' state, so they belong in that order within a
 * block.
 */
#include "plugin/parameter_ramps.h"

#include <cmath>

void YParameterRamps::Rebuild(const YArray<YAutomationAdapterPtr>& adapters)
{
    ramps_.Clear();
    for (const auto& adapter : adapters) {
        for (int i = 0; i < adapter->count; ++i) {
            // The present value is the start, so a rebuild by itself makes nothing move.
            if (adapter->IsParameterInterpolated(i))
                ramps_.Add({adapter.get(), i, adapter->GetParameter(i)});
        }
    }
}

bool YParameterRamps::Prepare(int count, int step)
{
    if (ramps_.IsEmpty())
        return false;
    const bool canMove = !isFirstBlock_ && count > step;
    isFirstBlock_ = false;
    bool moves = false;
    for (Ramp& ramp : ramps_) {
        ramp.target = ramp.adapter->GetParameter(ramp.index);
        const bool glides = ramp.adapter->TakeMovement(ramp.index); // in any case: or a later change would glide
        ramp.moves = canMove && glides && std::abs(ramp.target - ramp.last) > 1e-5;
        if (!ramp.moves) {
            ramp.last = ramp.target;
            continue;
        }
        moves = true;
        // From 0.2 to 0.7 over a count of 100 the step is 0.005; Advance(32) then adds 0.16.
        ramp.step = (ramp.target - ramp.last) / count;
        ramp.current = ramp.last;
        ramp.adapter->SetParameterInterpolation(ramp.index, true);
        ramp.adapter->SetParameter(ramp.index, ramp.current, true);
    }
    return moves;
}

void YParameterRamps::Advance(int count)
{
    for (Ramp& ramp : ramps_) {
        if (!ramp.moves)
            continue;
        ramp.current += count * ramp.step;
        ramp.adapter->SetParameter(ramp.index, ramp.current, true);
    }
}

void YParameterRamps::Finish()
{
    for (Ramp& ramp : ramps_) {
        if (!ramp.moves)
            continue;
        // A parameter that kept its target may have got a newer one meanwhile: nothing is written back.
        if (!ramp.adapter->SetParameterInterpolation(ramp.index, false))
            ramp.adapter->SetParameter(ramp.index, ramp.target, true);
        // The target rather than current, whose sums would carry rounding errors into the next
        // start.
        ramp.last = ramp.target;
        ramp.moves = false;
    }
}
