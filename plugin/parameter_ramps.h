#pragma once

#include "core/containers.h"
#include "values/parameters/automation_adapter.h"

// Moves parameters that ask for it in a straight line over the block that follows a change.
class YParameterRamps {
public:
    // After the list of parameters has changed.
    void Rebuild(const YArray<YAutomationAdapterPtr>& adapters);

    // At the start of a block. Answers whether something moves; never in blocks that are no longer than a step.
    bool Prepare(int count, int step);
    // Between two steps.
    void Advance(int count);
    void Finish();

private:
    struct Ramp {
        YAutomationAdapter* adapter;
        int index;
        double last = 0;
        double target = 0;
        double current = 0;
        double step = 0;
        bool moves = false;
    };

    YArray<Ramp> ramps_;
    bool isFirstBlock_ = true;
};
