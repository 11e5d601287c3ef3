#pragma once

#include "gui/content_control.h"
#include "styles/styled_widget.h"

#include <array>

class YCheckBox;

// Boxes of which exactly one is checked.
class YCheckBoxGroup {
public:
    YCheckBoxGroup() = default;
    ~YCheckBoxGroup(); // boxes may outlive it
    YCheckBoxGroup(const YCheckBoxGroup&) = delete;
    YCheckBoxGroup& operator=(const YCheckBoxGroup&) = delete;

    void Add(YCheckBox& box);

private:
    friend class YCheckBox;
    void OnChecked(const YCheckBox& checked);

    YArray<YWatch<YCheckBox>> members_;
};

// A text with a box in front of it. The state is the box's own, with two or three values, or a flag of its owner's.
class YCheckBox : public YControlContent, public YStyledCheckBox {
public:
    YCheckBox(YControl* parent, const YString& name, const YSharedContentData& content,
              const YValueRef<bool>& flag = {});

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    YCheckBoxState GetState() const override;
    void SetState(YCheckBoxState state);
    bool IsChecked() const { return GetState() == YCheckBoxState::On; }
    void SetChecked(bool checked) { SetState(checked ? YCheckBoxState::On : YCheckBoxState::Off); }
    // By a person; tells of it.
    void Toggle();
    void BindState(const YValueRef<bool>& flag);

    bool hasThreeStates = false;
    YCheckBoxState defaultState = YCheckBoxState::Off; // for stored states that lack it
    // By state; null: the style's.
    std::array<Picture, 3> pictures = {};

    bool IsRadioButton() const override { return group_ != nullptr; }
    Picture GetStatePicture(YCheckBoxState state) const override { return pictures[static_cast<size_t>(state)]; }
    YSize GetContentSize() override;
    void AddDecorationSize(YRect& content, YRect& client) override;
    bool OnEvent(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;

private:
    friend class YCheckBoxGroup;

    YCheckBoxState state_ = YCheckBoxState::Off;
    YValueRef<bool> flag_;
    YCheckBoxGroup* group_ = nullptr;
};

// With a title and an explanation.
class YCheckBoxWithInfo final : public YCheckBox {
public:
    YCheckBoxWithInfo(YControl* parent, const YString& name, const YString& title, const YString& info,
                      const YValueRef<bool>& flag = {});
};
