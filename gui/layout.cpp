/*
 * The common part of the layouts keeps the list of managed controls and, in each control, the flag
 * and the pointer that lead back to its layout. AttachControl and ForgetControl change the list
 * and these fields together, so a control stands in one layout at a time. The size computers let a
 * derived ComputeSizes serve both present and minimal sizes with the same code.
 */
#include "gui/layout.h"

#include "core/containers.h"
#include "gui/control.h"
#include "gui/control_style.h"
#include "gui/xml_loader.h"
#include "streams/xml_item.h"

namespace {

class CurrentSizes final : public YLayout::SizeComputer {
public:
    int GetWidth(const YControl& control) const override
    {
        // Even among the present sizes a plastic control counts with its minimum.
        const int width = control.isPlastic ? control.GetMinimalSize().width : control.GetEffectiveSize().width;
        return width + 2 * control.layoutBorder.x;
    }
    int GetHeight(const YControl& control) const override
    {
        const int height = control.isPlastic ? control.GetMinimalSize().height : control.GetEffectiveSize().height;
        return height + 2 * control.layoutBorder.y;
    }
};

// What keeps its size counts with the present one.
class MinimalSizes final : public YLayout::SizeComputer {
public:
    int GetWidth(const YControl& control) const override
    {
        int width = control.GetMinimalSize().width;
        // With ratio 0, a present width of 80 counts 80 against a minimum of 50; with another
        // ratio it counts 50.
        if (control.layoutRatio.x == 0 && !control.isPlastic)
            width = std::max(width, control.GetEffectiveSize().width);
        return width + 2 * control.layoutBorder.x;
    }
    int GetHeight(const YControl& control) const override
    {
        int height = control.GetMinimalSize().height;
        // A collapsed control counts as it stands, even when its minimum is larger.
        if (control.IsCollapsed())
            height = control.GetEffectiveSize().height;
        else if (control.layoutRatio.y == 0 && !control.isPlastic)
            height = std::max(height, control.GetEffectiveSize().height);
        return height + 2 * control.layoutBorder.y;
    }
};

} // namespace

const YLayout::SizeComputer& YLayout::GetCurrentSizes()
{
    static constexpr CurrentSizes sizes;
    return sizes;
}

const YLayout::SizeComputer& YLayout::GetMinimalSizes()
{
    static constexpr MinimalSizes sizes;
    return sizes;
}

YLayout::~YLayout()
{
    // The controls may live on, and a pointer left in them would lead the next AttachControl into
    // a dead layout.
    for (YControl* control : controls_) {
        control->isLayoutManaged_ = false;
        control->managingLayout_ = nullptr;
    }
}

void YLayout::LoadFromXml(const YXMLItem& element)
{
    ReadInteger(element, "layoutspace", layoutSpace);
    ReadInteger(element, "deflayoutborderx", defaultBorderX);
    ReadInteger(element, "deflayoutbordery", defaultBorderY);
}

void YLayout::ReadInteger(const YXMLItem& element, const char* name, int& value)
{
    // GetCachedAttribute takes no name: it relies on the HasAttribute call just before it.
    if (element.HasAttribute(name))
        value = YXmlLoader::ParseExtent(element.GetCachedAttribute());
}

void YLayout::AddControl(YControl& control)
{
    AttachControl(control);
    // A space set before adding is lost, so callers set it afterwards.
    control.layoutSpace = 0;
}

void YLayout::InsertControl(int position, YControl& control)
{
    AddControl(control);
    controls_.Move(controls_.Count() - 1, position);
}

void YLayout::AttachControl(YControl& control)
{
    // This also holds when the former layout is this one: the control leaves and comes back at the
    // end, and is never listed twice.
    if (control.managingLayout_)
        control.managingLayout_->ForgetControl(control);
    control.isLayoutManaged_ = true;
    control.managingLayout_ = this;
    if (defaultBorderX >= 0)
        control.layoutBorder.x = defaultBorderX;
    if (defaultBorderY >= 0)
        control.layoutBorder.y = defaultBorderY;
    controls_.Add(&control);
}

void YLayout::RemoveControl(YControl& control)
{
    if (control.managingLayout_ != this)
        ThrowIndexOutOfRange();
    ForgetControl(control);
}

void YLayout::ForgetControl(YControl& control)
{
    if (!controls_.Remove(&control))
        return;
    // The fields are cleared before OnControlRemoved, so an override sees a control that has
    // already left.
    control.isLayoutManaged_ = false;
    control.managingLayout_ = nullptr;
    OnControlRemoved(control);
}

int YLayout::GetSpacing() const
{
    if (controls_.IsEmpty())
        return 0;
    // A negative layoutSpace can use up the style's space but not make neighbours overlap: 6 and
    // -10 give 0.
    return std::max(0, controls_[0]->GetStyle().GetMetric(YStyleMetric::DefLayoutSpace) + layoutSpace);
}
