/*
 * Maps element names to makers and builds a control's layouts and children with them. LoadChildren
 * tries the layouts first, so a name registered as both makes a layout. It calls itself only for
 * layout elements; what is inside a child control's element is left to that child's LoadFromXml.
 */
#include "gui/xml_loader.h"

#include "gui/control.h"
#include "gui/layout.h"
#include "streams/xml_item.h"

#include <algorithm>
#include <map>

namespace {

struct NoCase {
    bool operator()(const YString& a, const YString& b) const { return YString::CompareNoCase(a, b) < 0; }
};

struct Makers {
    std::map<YString, YXmlLoader::ControlMaker, NoCase> controls;
    std::map<YString, YXmlLoader::LayoutMaker, NoCase> layouts;
};

// Never destroyed: hosts may use the library while the process ends.
Makers& GetMakers()
{
    static Makers& makers = *new Makers;
    return makers;
}

} // namespace

void YXmlLoader::AddControl(const char* name, ControlMaker make)
{
    // A later maker replaces an earlier one of the same name, whatever its case.
    GetMakers().controls[name] = make;
}

void YXmlLoader::AddLayout(const char* name, LayoutMaker make)
{
    GetMakers().layouts[name] = make;
}

int YXmlLoader::ParseExtent(const YString& text)
{
    // Clamped before the cast: 25000 gives 10000.
    return static_cast<int>(std::clamp<int64_t>(text.ToInteger(), -10'000, 10'000));
}

void YXmlLoader::LoadChildren(YControl& control, const YXMLItem& element, bool addToLayout)
{
    const Makers& makers = GetMakers();
    for (int i = 0; i < element.GetSubItemCount(); ++i) {
        const YXMLItem& item = element.GetSubItem(i);
        if (const auto layout = makers.layouts.find(item.GetName()); layout != makers.layouts.end()) {
            layout->second(control).LoadFromXml(item);
            LoadChildren(control, item, true);
            continue;
        }
        const auto maker = makers.controls.find(item.GetName());
        if (maker == makers.controls.end())
            continue;
        YControl& child = maker->second(control);
        child.LoadFromXml(item);
        // The client control is loaded, but never put into a layout.
        if (!addToLayout || control.GetClientControl() == &child)
            continue;
        // There is one, because addToLayout is true only below a layout's element.
        control.GetLastLayout()->AddControl(child);
        control.GetLastLayout()->LoadControlFromXml(child, item);
    }
}
