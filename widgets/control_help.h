#pragma once

#include <initializer_list>

class YControl;
class YXMLItem;

// What a type of control says about itself: its name, what it is for, and a line for each thing that mouse and keys do.
void WriteControlHelp(YXMLItem& record, const char* name, const char* description,
                      std::initializer_list<const char*> lines = {});
void AddControlHelpLine(YXMLItem& record, const char* line);
// Who gets the keys that move a host's playhead, where the control is inside its window.
void AddHostKeysHelpLine(const YControl& control, YXMLItem& record);
