/*
 * Carries a host's transport values into the plug-in's state. Unusable ones leave the earlier
 * value standing.
 */
#pragma once

#include "plugin/midi_processor.h"
#include "plugin/transport.h"

#include <algorithm>
#include <cmath>

// How both host interfaces hand over the transport. What makes no sense is ignored.

inline void SetTempo(YMIDIState& state, double tempo)
{
    // NaN fails this test as well as zero, negative and infinite tempos.
    if (std::isfinite(tempo) && tempo > 0)
        state.tempo = tempo;
}

inline void SetSignature(YMIDIState& state, int numerator, int denominator)
{
    if (numerator < 1 || denominator < 1)
        return;
    state.numerator = numerator;
    state.denominator = denominator;
}

// Bars begin on a beat.
inline double RoundBarStart(double barStart, int denominator)
{
    // In 6/8 a quarter has two beats: 1.4999 becomes floor(2.9998 + 0.5) / 2 = 1.5. Denominators
    // below 4 count as 4.
    const int beats = std::max(denominator / 4, 1);
    return std::floor(beats * barStart + 0.5) / beats;
}

inline void UpdatePlayState(YTransportFlags& transport, bool isPlaying, double songPosition, double& lastSongPosition)
{
    const bool before = transport.isPlaying;
    // A jump leaves isPlaying as it was. After a stop at 4 and a start at 20, the first call only
    // reports the jump, and the next one sets isPlaying.
    transport.hasJumped = isPlaying && std::abs(lastSongPosition - songPosition) > 2;
    if (!isPlaying)
        transport.isPlaying = false;
    else if (!transport.hasJumped)
        transport.isPlaying = true;
    // Kept while stopped, so that a start elsewhere counts as a jump.
    if (isPlaying)
        lastSongPosition = songPosition;
    transport.hasPlayStateChanged = transport.isPlaying != before;
}
