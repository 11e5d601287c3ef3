/*
 * Ties the control names used in XML descriptions to functions that create those controls under a
 * given parent.
 */
#include "graphs/graph_library.h"

#include "graphs/color_button.h"
#include "graphs/color_editor.h"
#include "graphs/graph_editor.h"
#include "graphs/signal_generator_editor.h"
#include "graphs/vector_editor.h"
#include "gui/xml_loader.h"

namespace {

// Returning the base type gives the functions one signature, whatever T is.
template<class T>
YControl& Make(YControl& parent)
{
    return parent.Add<T>("");
}

} // namespace

void AddGraphs()
{
    YXmlLoader::AddControl("grapheditor", Make<YGraphEditor>);
    YXmlLoader::AddControl("signalgeneratoreditor", Make<YSignalGeneratorEditor>);
    YXmlLoader::AddControl("vector2deditor", Make<YVector2DEditor>);
    YXmlLoader::AddControl("coloreditor", Make<YColorEditor>);
    YXmlLoader::AddControl("colorselectbutton", Make<YColorSelectButton>);
}
