#pragma once

class YCustomEditor;

// Mixes the first four slots into new settings.
void MorphPresets(YCustomEditor& editor);
