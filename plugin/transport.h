#pragma once

// How the host plays, beside the positions of YMIDIState. Written by the host's adapter before each block.
struct YTransportFlags {
    bool isPlaying = false;
    bool hasJumped = false;
    bool hasPlayStateChanged = false;
    bool isKnown = false; // the host has told it
};
