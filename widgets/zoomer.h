#pragma once

#include "gui/control.h"
#include "widgets/scroll_bar.h"

class YButton;

// A scroll bar whose page can be resized: which part of a continuous range is in view, and how much of it.
class YZoomer final : public YControl {
public:
    enum Buttons { ZoomInButton = 1, ZoomOutButton = 2, ZoomDefaultButton = 4, AllButtons = 7 };

    // For descriptions: its parts are made by LoadFromXml.
    explicit YZoomer(YControl* parent, const YString& name = {});
    YZoomer(YControl* parent, const YString& name, YScrollBar::Orientation orientation, double rangeMinimum,
            double rangeMaximum, int buttons = AllButtons, double minPageSize = 0.1);

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    double GetPagePosition() const { return pagePosition_; }
    double GetPageSize() const { return pageSize_; }
    void SetPagePosition(double position, bool notify = false);
    void SetPageSize(double size, bool notify = false);
    void SetRange(double minimum, double maximum, double position, double pageSize, bool notify = false);
    void ZoomIn(bool notify = false);
    void ZoomOut(bool notify = false);
    // The point stays in its place.
    void ZoomInAt(double point, bool notify = false);
    void ZoomOutAt(double point, bool notify = false);
    void ZoomDefault(bool notify = false);
    // To a fraction of the range, around the middle of the view.
    void SetZoom(double fraction, bool notify = false);

    // The owner's variables follow the view.
    double* startOut = nullptr;
    double* endOut = nullptr;
    YControlWatch repaintedControl; // after each change
    double zoomFactor = 0.8;
    double stepFraction = 0.15; // of the page, for the arrows of the bar

    int GetResizableAxes() const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

private:
    void MakeParts(YScrollBar::Orientation orientation, int buttons);
    YButton& MakeButton(const char* name, YStdIcon icon, void (YZoomer::*handler)(const YOnClickParams&));
    void ZoomTo(double size, double point, bool notify);
    void Update(bool notify);
    void HearScrollBar(const YOnNotifyParams&);
    void HearZoomIn(const YOnClickParams&) { ZoomIn(true); }
    void HearZoomOut(const YOnClickParams&) { ZoomOut(true); }
    void HearZoomDefault(const YOnClickParams&) { ZoomDefault(true); }

    // Children; null when they weren't made.
    YScrollBar* scrollBar_ = nullptr;
    YButton* zoomInButton_ = nullptr;
    YButton* zoomOutButton_ = nullptr;
    YButton* zoomDefaultButton_ = nullptr;

    double rangeMinimum_ = 0;
    double rangeMaximum_ = 1;
    double minPageSize_ = 0.1;
    double pagePosition_ = 0;
    double pageSize_ = 1;
};
