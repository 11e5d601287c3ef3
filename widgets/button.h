#pragma once

#include "gui/content_control.h"
#include "styles/styled_widget.h"

// A push button. It can also be a switch, one of a group of switches that share a number, or end its window.
//
// Widgets send their events last: a handler may delete them. They change under the window's lock and send without it.
class YButton : public YControlContent, public YStyledButton {
public:
    enum class Standard { OK, Cancel, Close, Yes, No, Process };

    YButton(YControl* parent, const YString& name, const YSharedContentData& content);
    YButton(YControl* parent, const YString& name, Standard kind);
    ~YButton() override;

    void LoadFromXml(const YXMLItem& element) override;
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    // Posted, behind the change event of a switch.
    YEvent<YOnClickParams> OnClick;
    virtual void Click(YPoint point);

    // Return presses it wherever the focus is.
    void MakeDefault();
    // For buttons inside other controls: as large as its picture, and Tab passes it by.
    void MakePart();

    // --- Switches
    bool IsSwitched() const override;
    // In a group: selects this one, or with `isUnswitchable` lets go of it.
    void SetSwitched(bool switched);
    void SetSwitchable(bool switchable) override { isSwitchable = switchable; }
    void BindSwitched(const YValueRef<bool>& variable) override;
    // The group's number and the value that means this button. The members repaint each other.
    void JoinGroup(const YValueRef<int>& source, int value, YButton* other = nullptr);
    void SetSwitchedContent(const YSharedContentData* content);
    bool isSwitchable = false;
    bool isUnswitchable = false;
    int unswitchedValue = -1;

    int modalValue = 0; // ends the window with this answer
    // Without the style's background only this colour shows that it is pressed.
    YStdColor overlayColor = YStdColor::Shape;

    const YSharedContentData& GetContent() const override;
    void OnContentChanged() override;
    int GetVisualState() const override;
    void PaintBackground(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    bool OnWindowMouseDown(const YSystemEvent& event) override;
    YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const override;
    void OnCaptureLost() override;

    YControl& GetControl() override { return *this; }
    void SetContents(const YSharedContentData& content, const YSharedContentData* switched) override;
    YEvent<YOnClickParams>& GetClickEvent() override { return OnClick; }

protected:
    // By mouse or key; the repeater does something else.
    virtual void OnPress(YPoint /*point*/) {}
    virtual void OnRelease(YPoint point, bool isInside);
    // Mouse or key went away: no click.
    virtual void OnPressEnded() {}
    bool IsHeldTwice() const { return isMousePressed_ && isKeyPressed_; }

private:
    bool HandleReturn(const YSystemEvent& event);
    void EndPress();
    void EndKeyPress(const YSystemEvent& event);
    void InvalidateGroup(int value);

    std::unique_ptr<YSharedContentData> switchedContent_;
    YValueRef<bool> switched_;
    YValueRef<int> group_;
    bool isInGroup_ = false;
    int switchedValue_ = 0;
    YWatch<YButton> nextInGroup_; // a ring

    bool isMousePressed_ = false;
    bool isKeyPressed_ = false;
};

// For buttons inside other controls: without room around it.
YSharedContentData MakeTightContent(const decltype(YContentData::image)& image);

// Clicks as soon as it is pressed, and on and on, faster and faster.
class YRepeaterButton final : public YButton {
public:
    using YButton::YButton;
    void OnTimer() override;

private:
    void OnPress(YPoint point) override;
    void OnRelease(YPoint point, bool isInside) override;
    void OnPressEnded() override;

    int period_ = 0;
};

// An icon, a title and what it does.
class YButtonWithInfo final : public YButton {
public:
    YButtonWithInfo(YControl* parent, const YString& name, const YString& title, const YString& info,
                    std::optional<YStdIcon> icon = {});
};
