#pragma once

#include "gui/control.h"
#include "values/value.h"
#include "values/value_ref.h"

#include <memory>
#include <vector>

// A row of equal cells of which one is selected: the steps of a value.
class YSelector final : public YControl {
public:
    explicit YSelector(YControl* parent, const YString& name = {}, YValue* value = nullptr);

    // One cell for each step. The value stays the caller's.
    void SetValue(YValue* value);
    void TakeValue(std::unique_ptr<YValue> value);
    void AddItem(const YSharedContentData& content);
    void ClearItems();
    int GetItemCount() const { return static_cast<int>(items_.size()); }

    int GetSelection() const { return selection_.Get(); }
    void SetSelection(int index, bool notify = false);
    // Goes over to a variable of the owner's, which is limited to the cells.
    void BindSelection(const YValueRef<int>& variable, bool notify = false);

    YRect GetItemRect(int index) const; // empty outside the cells
    int HitTest(YPoint point) const;    // -1: none

    bool isVertical = false;
    bool hasGradient = false;
    bool isAlwaysHighlighted = false;

    YSize GetContentSize() override;
    void UpdateVisibleRect() override;
    void Refresh() override;
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint, const YCursor*&) const override { return YStdCursor::Link; }
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

private:
    void StoreSelection(int index);
    void SetHover(int index);

    std::vector<YSharedContentData> items_;
    YValueRef<int> selection_;
    int hoverIndex_ = -1;
    YValue* value_ = nullptr;
    std::unique_ptr<YValue> ownValue_;
};
