#pragma once

#include "core/containers.h"
#include "core/rect.h"

#include <cstdint>

class YControl;
class YXMLItem;

// What the layouts of one control need, added up in their order.
struct YLayoutDemand {
    YSize used;  // by bands, with the spaces beside them
    YSize inner; // what must be left between the bands
    // The space between the last band of a side and the inside; it falls away when nothing stands there.
    int droppableLeft = 0;
    int droppableTop = 0;
    int droppableRight = 0;
    int droppableBottom = 0;
};

// Places some of a control's children. The layouts of a control take their parts of its client area one after another;
// what is left goes to the client control. Layouts own none of the controls, and belong to the control that they stand
// in.
class YLayout {
public:
    // How large a control counts, with its layout border.
    class SizeComputer {
    public:
        virtual int GetWidth(const YControl& control) const = 0;
        virtual int GetHeight(const YControl& control) const = 0;

    protected:
        ~SizeComputer() = default;
    };
    static const SizeComputer& GetCurrentSizes();
    static const SizeComputer& GetMinimalSizes();

    // Made by YControl::AddLayout, or as a part of another layout.
    YLayout() = default;
    virtual ~YLayout();
    YLayout(const YLayout&) = delete;
    YLayout& operator=(const YLayout&) = delete;

    virtual void LoadFromXml(const YXMLItem& element);
    // What a child says to the layout that holds it.
    virtual void LoadControlFromXml(YControl& /*control*/, const YXMLItem& /*element*/) {}

    virtual void AddControl(YControl& control);
    void InsertControl(int position, YControl& control);
    // Throws when it isn't managed here.
    virtual void RemoveControl(YControl& control);
    // For dying controls: the same without a word.
    void ForgetControl(YControl& control);

    // Answers what is left of the rectangle, in the owner's coordinates. Empty: nothing.
    virtual YRect Arrange(YControl& /*owner*/, const YRect& rect) { return rect; }
    virtual void ComputeSizes(YControl& /*owner*/, YLayoutDemand& /*demand*/, const SizeComputer& /*sizes*/) {}
    virtual void ComputeMinimalSize(YControl& owner, YLayoutDemand& demand)
    {
        ComputeSizes(owner, demand, GetMinimalSizes());
    }
    virtual void ComputeCurrentSize(YControl& owner, YLayoutDemand& demand)
    {
        ComputeSizes(owner, demand, GetCurrentSizes());
    }
    // YControl::Axes
    virtual int GetResizableAxes() const { return 0; }

    const YArray<YControl*>& GetControls() const { return controls_; }

    int layoutSpace = 0; // in addition to the style's
    // For the controls that are added from now on; below 0 they keep their own.
    int defaultBorderX = -1;
    int defaultBorderY = -1;

protected:
    // Takes the control out of its former layout first.
    void AttachControl(YControl& control);
    // The control has left: cells and corners let go of it.
    virtual void OnControlRemoved(YControl& /*control*/) {}
    // Leaves the value alone when the element doesn't have it.
    static void ReadInteger(const YXMLItem& element, const char* name, int& value);
    // Between neighbours; 0 while nothing is managed.
    int GetSpacing() const;

    YArray<YControl*> controls_;
};
