#pragma once

#include "core/sync.h"
#include "dsp/envelope.h"
#include "dsp/envelope_computer.h"

// An envelope made of five durations, a level and three curvatures, or of two shapes that the user draws.
class YADSR {
public:
    // In the order in which parameters address them.
    double delay = 0;
    double attack = 0;
    double hold = 0;
    double decay = 0;
    double release = 0;
    double sustain = 1;
    double smoothing = 0;
    double attackCurvature = 0;
    double decayCurvature = 0;
    double releaseCurvature = 0;

    double timeScale = 1; // multiplies every duration
    bool customShapes = false;
    YEnvelope attackShape;
    YEnvelope releaseShape;
    YLock* lock = nullptr; // the owner's; a module has another one from the moment its parameters are made

    // What BuildEnvelope makes of all this: where each stage ends, and the curve.
    double delayEnd = 0;
    double attackEnd = 0;
    double holdEnd = 0;
    double decayEnd = 0;
    double sustainEnd = 0;
    double releaseEnd = 0;
    YEnvelope envelope;
    YEnvelopeComputer computer;

    void BuildEnvelope();

private:
    void BuildFromStages();
    void BuildFromShapes();

    YEnvelope tail_; // of the shapes; kept for its memory
};
