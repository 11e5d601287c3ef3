#pragma once

#include "gui/control.h"
#include "values/value_ref.h"

#include <deque>
#include <memory>

class YMenu;
class YRepeaterButton;

// A row of tabs. The page of the selected one shows, the others are hidden. The row fills the width, or keeps its tabs
// as wide as they are and scrolls.
class YTabSet final : public YControl {
public:
    struct Tab {
        YSharedContentData content;
        YControlWatch page;   // a control of the owner's
        int width = 0;        // of its content; 0: as it is
        YValueRef<bool> isOn; // a mark at its end that is switched by itself
        bool hasSwitch = false;
    };

    explicit YTabSet(YControl* parent, const YString& name = {}, bool fitsAllButtons = false);
    ~YTabSet() override;

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    // It stays where it is until DeleteTabs.
    Tab& AddTab(const YSharedContentData& content, YControl* page = nullptr, int width = 0);
    void DeleteTabs();
    int GetTabCount() const { return static_cast<int>(tabs_.size()); }
    Tab& GetTab(int index) { return tabs_[static_cast<size_t>(index)]; }
    void SetFitAllButtons(bool fits);

    int GetSelection() const { return selection_.Get(); }
    void SetSelection(int index, bool notify = false);
    // Goes over to a variable of the owner's, which is limited to the tabs.
    void BindSelection(const YValueRef<int>& variable, bool notify = false);

    YRect GetTabRect(int index) const;
    int HitTest(YPoint point) const; // -1: none

    bool hasEqualWidths = true; // when they fill the row

    YEvent<YOnItemParams<int>> OnSwitch; // of a tab; posted

    YSize GetContentSize() override;
    int GetResizableAxes() const override { return AxisX; }
    void UpdateVisibleRect() override;
    void ForgetSizes() override { measuredWidths_.clear(); }
    // Shows the page that belongs to the selection.
    void Refresh() override;
    void Paint(YDrawer& drawer) override;
    bool PreviewEvent(YControl* addressee, const YSystemEvent& event) override;
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }

private:
    struct Paddings {
        int left;
        int right;
        int overlap;
        int GetStep() const { return left + right - overlap; }
    };

    Paddings GetPaddings() const;
    int GetTabWidth(int index) const;
    YRect GetSwitchRect(int index) const;
    YRepeaterButton& MakeScrollButton(const char* name, YStdIcon icon, void (YTabSet::*handler)(const YOnClickParams&));
    void ScrollLeft(const YOnClickParams&);
    void ScrollRight(const YOnClickParams&);
    void ScrollToTab(int index);
    void UpdateScrollButtons();
    void ApplySelection(int index, bool notify);
    void Press(YPoint point);
    void SetHover(int index);
    void PaintTab(YDrawer& drawer, int index);
    void ShowContextMenu();
    void HearMenu(const YOnNotifyParams&);

    std::deque<Tab> tabs_;
    mutable std::vector<int> measuredWidths_;
    bool fitsAllButtons_ = false;
    YValueRef<int> selection_;
    int hoverTab_ = -1;
    int scrollOffset_ = 0;
    YRepeaterButton* leftButton_; // children
    YRepeaterButton* rightButton_;
    std::unique_ptr<YMenu> contextMenu_;
};
