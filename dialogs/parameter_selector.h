#pragma once

class YAudioPlugin;
class YControl;

// Lets a person choose one of the parameters that hosts see, from the present one on; -1: none yet. Answers its index,
// or -1 when nothing was chosen.
int ShowParameterSelector(const YAudioPlugin& plugin, YControl& owner, int parameter);
