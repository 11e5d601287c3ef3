/*
 * Writes the help of a control into an XML record, with name and description as attributes and
 * each further line as a subitem. Texts go through Translate here, so callers pass them
 * untranslated.
 */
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
    // Adds nothing for a control without a window descriptor, or in a window that isn't embedded
    // in a host.
    if (window && window->IsEmbedded())
        AddControlHelpLine(record,
                           "After a click inside a host these keys move its playhead: press <control>Tab</control> and "
                           "then <control>Shift+Tab</control> to use them here. Only while the pointer is over the "
                           "knob or slider that you clicked, the arrow keys turn it.");
}
