#pragma once

class YXMLItem;

// Plug-in, bands and master store their settings in the same form and in the same places. Before any of them loads an
// item, this tells whose it is.
enum class YSettingsKind {
    Unknown,
    Plugin,
    Part, // of the plug-in's, but nothing that presets of MIDI controllers or signal generators don't hold as well
    Band,
    Master
};

YSettingsKind GetSettingsKind(const YXMLItem& item);

// Leaves of the plug-in's state what its host knows nothing of. MIDI controllers and the slots that aren't in use keep
// all they have.
void RemoveParameters(YXMLItem& state);
