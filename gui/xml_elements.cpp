// What descriptions of windows call the layouts and the controls of this folder.

#include "gui/corner_layout.h"
#include "gui/grid_layout.h"
#include "gui/panel.h"
#include "gui/static.h"
#include "gui/switch_layout.h"
#include "gui/xml_loader.h"

namespace {

// One instance for each layout type gives a plain function that fits LayoutMaker and returns the
// new layout as its base, ready for LoadFromXml.
template<class T>
YLayout& MakeLayout(YControl& owner)
{
    return owner.AddLayout<T>();
}

} // namespace

// Has to run before LoadChildren meets these elements, which it would otherwise skip. A second
// call stores the same makers under the same names.
void YXmlLoader::AddGuiElements()
{
    AddLayout("grid", MakeLayout<YLayoutGrid>);
    AddLayout("top", MakeLayout<YLayoutTop>);
    AddLayout("left", MakeLayout<YLayoutLeft>);
    AddLayout("right", MakeLayout<YLayoutRight>);
    AddLayout("bottom", MakeLayout<YLayoutBottom>);
    AddLayout("corner", MakeLayout<YLayoutCorner>);
    AddLayout("vertical", MakeLayout<YLayoutVertical>);
    AddLayout("horizontal", MakeLayout<YLayoutHorizontal>);
    // The element's name differs from its class here: overlay makes a YLayoutSwitch.
    AddLayout("overlay", MakeLayout<YLayoutSwitch>);
    AddLayout("occupyborder", MakeLayout<YLayoutOccupyBorder>);

    // ControlMaker is a plain function pointer, so these lambdas can't capture anything.
    AddControl("control", [](YControl& parent) -> YControl& { return parent.Add<YControl>(""); });
    AddControl("panel", [](YControl& parent) -> YControl& { return parent.Add<YPanel>(""); });
    AddControl("container", [](YControl& parent) -> YControl& { return parent.Add<YContainer>(""); });
    AddControl("static", [](YControl& parent) -> YControl& {
        return parent.Add<YStatic>("", YSharedContentData("", YTextLayout::OneLine));
    });
    AddControl("multilinestatic", [](YControl& parent) -> YControl& { return parent.Add<YStaticMultiLine>("", ""); });
}
