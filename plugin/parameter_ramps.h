#pragma once

#include "core/containers.h"
#include "values/parameters/automation_adapter.h"

// Moves parameters that ask for it in a straight line over the block that follows a change.
class YParameterRamps {
public:
    // After the list of parameters has changed.
    void Rebuild(const YArray<YAutomationAdapterPtr>& adapters);

    // At the start of a block of more samples than one step has. Answers whether something moves.
    bool Prepare(int count);
    // Between two steps.
    void Advance(int count);
    void Finish();
    // For blocks without steps: the next ramps start from here.
    void RecordValues();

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
