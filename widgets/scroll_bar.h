#pragma once

#include "gui/control.h"
#include "styles/styled_widget.h"

// Shows and moves the visible part of a range of whole numbers. The owner reads the position when OnChange comes.
class YScrollBar final : public YControl, public YStyledScrollBar {
public:
    enum Orientation { Vertical, Horizontal };

    YScrollBar(YControl* parent, const YString& name, Orientation orientation = Vertical, int minimum = 0,
               int maximum = 100, int position = 0, int pageSize = 10, int increase = 1);

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    void SetOrientation(Orientation orientation);
    // It is enabled while there is more than one page.
    void SetRange(int minimum, int maximum, int position, int pageSize, bool notify = false);
    void SetPosition(int64_t position, bool notify = true);
    int GetPosition() const { return position_; }
    int GetPageSize() const { return pageSize_; }
    int GetMaximum() const { return maximum_; }

    void StepBackward() { SetPosition(int64_t(position_) - increase); }
    void StepForward() { SetPosition(int64_t(position_) + increase); }
    void PageBackward() { SetPosition(int64_t(position_) - pageSize_); }
    void PageForward() { SetPosition(int64_t(position_) + pageSize_); }
    void ScrollToStart() { SetPosition(minimum_); }
    void ScrollToEnd() { SetPosition(maximum_); }

    int increase = 1; // of a click on an arrow, a key or the wheel

    Thumb GetThumb(int arrowLength, int leastThumb) const override;
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void OnCaptureLost() override;

private:
    bool IsHorizontal() const { return GetControlType() == YControlType::HScrollBar; }
    int GetLength() const;
    int GetAlong(YPoint point) const;
    Thumb GetThumb() const;
    void Press(int along);
    void Drag(int along);

    int position_ = 0;
    int pageSize_ = 0;
    int minimum_ = 0;
    int maximum_ = 0;
    // While the thumb is dragged: where that began.
    bool isDragged_ = false;
    int dragStart_ = 0;
    int positionAtStart_ = 0;
};
