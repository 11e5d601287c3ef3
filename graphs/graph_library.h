#pragma once

// Lets descriptions name the controls of this folder. Calling it again changes nothing. It brings in the decoders of
// sounds, so a plug-in without such descriptions leaves it out.
void AddGraphs();
