#include "widgets/control_help.h"

#include "core/format.h"
#include "gui/control.h"
#include "gui/window_descriptor.h"
#include "streams/xml_item.h"

void WriteControlHelp(YXMLItem& record, const char* name, const char* description,
                      std::initializer_list<const char*> lines)
{
    record.SetAttribute("controlname", Translate(name));
    record.SetAttribute("control", Translate(description));
    for (const char* line : lines)
        AddControlHelpLine(record, line);
}

void AddControlHelpLine(YXMLItem& record, const char* line)
{
    record.AddSubItem("controlitem").SetText(Translate(line));
}

void AddHostKeysHelpLine(const YControl& control, YXMLItem& record)
{
    const YWindowDescriptor* const window = control.GetDescriptor();
    if (window && window->IsEmbedded())
        AddControlHelpLine(record,
                           "Inside a host press <control>Tab</control> before you use these keys: after a click they "
                           "move its playhead. Only the arrow keys also turn a knob or slider while the pointer is "
                           "over it.");
}
