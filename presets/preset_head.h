#pragma once

class YXMLItem;

// The settings of a preset as far as they tell whose they are: their first element with the name of the one inside.
// Where that tells nothing, all of them. Throws when there is nothing to read.
YXMLItem GetPresetHead(const YXMLItem& preset);
