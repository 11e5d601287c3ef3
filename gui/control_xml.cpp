// The keys that every control reads from its description.

#include "gui/control.h"
#include "gui/window_descriptor.h"
#include "gui/xml_loader.h"
#include "streams/xml_item.h"

namespace {

using YXmlLoader::ParseExtent;

// A plain function pointer is enough, since neither the lambdas nor the flag templates capture
// anything.
struct Key {
    const char* name;
    void (*apply)(YControl& control, const YString& value);
};

// The member is a template argument, so each flag gets a function of its own that fits Key::apply.
// Any number but 0 sets the flag.
template<auto Member>
void SetFlag(YControl& control, const YString& value)
{
    control.*Member = value.ToInteger() != 0;
}

// Marks of windows; other controls have nothing to do with them.
template<auto Member>
void SetWindowFlag(YControl& control, const YString& value)
{
    // The descriptor must exist before the description is loaded: without one, or in a child, the
    // key is passed over silently.
    if (!control.GetParent() && control.GetDescriptor())
        control.GetDescriptor()->*Member = value.ToInteger() != 0;
}

// In the order in which they are applied.
const Key Keys[] = {
    {"visible", [](YControl& c, const YString& v) { c.SetVisible(v.ToInteger() != 0); }},
    {"controltype", [](YControl& c, const YString& v) { c.SetControlType(ParseControlTypeName(v)); }},
    {"enabled", [](YControl& c, const YString& v) { c.SetEnabled(v.ToInteger() != 0); }},
    {"tabstop", SetFlag<&YControl::isTabStop>},
    {"font", [](YControl& c, const YString& v) { c.SetFont(ParseFontStyleName(v)); }},
    {"posx",
     [](YControl& c, const YString& v) {
         // SetPosition wants both coordinates, so the other one is read back. Thus either key may
         // stand alone.
         c.SetPosition({ParseExtent(v), c.GetPosition().y});
     }},
    {"posy",
     [](YControl& c, const YString& v) {
         c.SetPosition({c.GetPosition().x, ParseExtent(v)});
     }},
    {"sizex",
     [](YControl& c, const YString& v) {
         // With a size of 100 by 30 and a value that parses as 200, SetSize is asked for 200 by
         // 30; a "sizey" then starts from whatever width came of it.
         c.SetSize({ParseExtent(v), c.GetSize().height});
     }},
    {"sizey",
     [](YControl& c, const YString& v) {
         c.SetSize({c.GetSize().width, ParseExtent(v)});
     }},
    {"minclientsizex", [](YControl& c, const YString& v) { c.minimalClientSize.width = ParseExtent(v); }},
    {"minclientsizey", [](YControl& c, const YString& v) { c.minimalClientSize.height = ParseExtent(v); }},
    {"autodetectminimalsize", SetFlag<&YControl::detectsMinimalSize>},
    {"overlaycontrol", SetFlag<&YControl::isOverlay>},
    {"adaptsize", SetFlag<&YControl::adaptsSize>},
    {"plastic", SetFlag<&YControl::isPlastic>},
    {"plasticadaptsize", SetFlag<&YControl::adaptsPlasticSize>},
    {"collapsable", SetFlag<&YControl::isCollapsable>},
    {"collapsed", [](YControl& c, const YString& v) { c.SetCollapsed(v.ToInteger() != 0); }},
    {"layoutratiox", [](YControl& c, const YString& v) { c.layoutRatio.x = std::max(0, ParseExtent(v)); }},
    {"layoutratioy", [](YControl& c, const YString& v) { c.layoutRatio.y = std::max(0, ParseExtent(v)); }},
    {"layoutborderx", [](YControl& c, const YString& v) { c.layoutBorder.x = ParseExtent(v); }},
    {"layoutbordery", [](YControl& c, const YString& v) { c.layoutBorder.y = ParseExtent(v); }},
    {"clientlayout",
     [](YControl& c, const YString& v) {
         // Works only for a control that already has its parent when its keys are read. A value of
         // 0 takes nothing back: it leaves the parent's client control as it is.
         if (v.ToInteger() != 0 && c.GetParent())
             c.GetParent()->SetClientControl(&c);
     }},
    {"layoutplacement",
     [](YControl& c, const YString& v) { c.layoutPlacement = static_cast<int>(ParseAlignmentName(v)); }},
    {"layoutsaveratio", SetFlag<&YControl::savesLayoutRatio>},
    {"caption", [](YControl& c, const YString& v) { c.SetCaption(v); }},
    {"captiontype", [](YControl& c, const YString& v) { c.SetCaptionType(ParseCaptionTypeName(v)); }},
    {"showhelp",
     [](YControl& c, const YString& v) {
         // Only the help bit changes. It is cleared first in either case, and the other caption
         // buttons are put back as they were.
         const int others = c.GetCaptionButtons() & ~YControl::HelpButton;
         c.SetCaptionButtons(v.ToInteger() != 0 ? others | YControl::HelpButton : others);
     }},
    {"help", [](YControl& c, const YString& v) { c.SetHelpText(v); }},
    {"useparenthelp", SetFlag<&YControl::usesParentHelp>},
    {"closeonescape", SetWindowFlag<&YWindowDescriptor::closesOnEscape>},
    {"movetoscreencenter", SetWindowFlag<&YWindowDescriptor::movesToScreenCenter>},
    {"autosavestate", SetWindowFlag<&YWindowDescriptor::savesState>},
    {"savewindowpos", SetWindowFlag<&YWindowDescriptor::savesPosition>},
    {"savewindowsize", SetWindowFlag<&YWindowDescriptor::savesSize>},
    {"enablesavestate", SetFlag<&YControl::savesState>},
    {"savesubcontrolstate", SetFlag<&YControl::savesChildrenState>},
};

} // namespace

// The split into two methods sets the order: the update guard lives in LoadGuarded and has ended
// when Relayout runs, so the one arrangement at the end is made outside it.
void YControl::LoadFromXml(const YXMLItem& element)
{
    LoadGuarded(element);
    Relayout();
}

// In an open window each key and each child would arrange everything anew.
void YControl::LoadGuarded(const YXMLItem& element)
{
    const YWindowUpdateGuard guard(*this);
    // An id also ends the naming by place: from here on GetStateName returns id_, and the saved
    // state no longer depends on the order of the siblings.
    if (element.HasAttribute("id")) {
        id_ = element.GetCachedAttribute();
        isUnnamed_ = false;
    }
    // The table is walked, not the attributes, so the order in the XML has no effect: "visible" is
    // applied before "caption" however they are written. A missing key leaves its value alone, and
    // a name that is not in the table is ignored here.
    for (const Key& key : Keys) {
        if (element.HasAttribute(key.name))
            key.apply(*this, YString(element.GetCachedAttribute()));
    }
    // Children come last, still under the guard, when the keys of this control are already
    // applied.
    YXmlLoader::LoadChildren(*this, element, false);
}
