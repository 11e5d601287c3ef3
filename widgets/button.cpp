/*
 * Turns mouse, Return key and loss of focus into presses, and completed presses into clicks.
 * OnEvent and HandleReturn keep one flag for the mouse and one for the key; they lead through
 * OnPress and OnRelease to Click, while EndPress ends a press without a click. Click changes the
 * switch first, then posts the events, and last may end the window. The switch state is a bool or
 * a number shared by a group, whose members form a ring to repaint one another. The repeater
 * overrides the press hooks and clicks from a timer.
 */
#include "widgets/button.h"

#include "core/format.h"
#include "gui/window_descriptor.h"
#include "streams/xml_item.h"

namespace {

struct StandardLook {
    const char* caption;
    YStdIcon icon;
    int modalValue;
};
// Indexed by the numeric value of YButton::Standard, so the rows must keep the order of that enum.
// Cancel and Close share the answer 2; Process has 0, with which Click leaves the window open.
constexpr StandardLook StandardLooks[] = {
    {"Ok", YStdIcon::OK, 1},  {"Cancel", YStdIcon::Cancel, 2}, {"Close", YStdIcon::Cancel, 2},
    {"Yes", YStdIcon::OK, 3}, {"No", YStdIcon::Cancel, 4},     {"Process", YStdIcon::Process, 0},
};

YSharedContentData MakeContent(const StandardLook& look)
{
    return {Translate(look.caption), look.icon};
}

} // namespace

YSharedContentData MakeTightContent(const decltype(YContentData::image)& image)
{
    YContentData content;
    content.image = image;
    content.borders = YPoint();
    return content;
}

YButton::YButton(YControl* parent, const YString& name, const YSharedContentData& content)
    : YControlContent(parent, name, content)
{
    isInteractive = true;
    SetControlType(YControlType::Button);
    ApplyDefaultSize();
    // A virtual call made while the base is being constructed can't reach YButton, so the centring
    // is applied here.
    OnContentChanged();
}

YButton::YButton(YControl* parent, const YString& name, Standard kind)
    : YButton(parent, name, MakeContent(StandardLooks[static_cast<int>(kind)]))
{
    modalValue = StandardLooks[static_cast<int>(kind)].modalValue;
}

YButton::~YButton()
{
    // The ring closes behind it.
    for (YButton* member = nextInGroup_; member && member != this; member = member->nextInGroup_) {
        // Finds the predecessor and links it past this button. In the ring A, B, C, the end of A
        // makes C point to B. Of two members the remaining one gets null instead of a link to
        // itself, and is ready for JoinGroup again.
        if (member->nextInGroup_ == this) {
            member->nextInGroup_ = nextInGroup_ == member ? nullptr : nextInGroup_.Get();
            return;
        }
    }
}

void YButton::LoadFromXml(const YXMLItem& element)
{
    YControlContent::LoadFromXml(element);
    OnContentChanged();
    // An attribute that is absent leaves its setting as it was. GetCachedAttribute takes no name:
    // it belongs to the HasAttribute call just before it.
    const auto read = [&element](const char* key, auto apply) {
        if (element.HasAttribute(key))
            apply(static_cast<int>(element.GetCachedAttribute().ToInteger()));
    };
    read("default", [this](int on) { on ? MakeDefault() : void(); });
    read("switchable", [this](int on) { isSwitchable = on != 0; });
    read("unswitchable", [this](int on) { isUnswitchable = on != 0; });
    // For a member of a group a 0 is passed over: SetSwitched doesn't look at its argument there
    // and would select the button.
    read("switched", [this](int on) { on || !isInGroup_ ? SetSwitched(on != 0) : void(); });
    read("switchedvalue", [this](int value) { switchedValue_ = value; });
    read("unswitchedvalue", [this](int value) { unswitchedValue = value; });
    read("modalvalue", [this](int value) { modalValue = value; });
    read("showbackground", [this](int on) { SetControlType(on ? YControlType::Button : YControlType::NoBackground); });
}

bool YButton::SaveState(YXMLItem& element)
{
    const bool hasState = YControlContent::SaveState(element);
    // A plain button has no switch state to store and reports just what the base has stored.
    if (!isSwitchable && !isInGroup_)
        return hasState;
    element.SetAttributeInt("switched", IsSwitched());
    return true;
}

void YButton::LoadState(const YXMLItem& element)
{
    YControlContent::LoadState(element);
    if ((!isSwitchable && !isInGroup_) || !element.HasAttribute("switched"))
        return;
    // Each member of a group stores its own flag, and the one with 1 restores the shared number. A
    // stored 0 must do nothing, since SetSwitched would select that member; nor may a selected one
    // be set again, since with `isUnswitchable` that would let go of it.
    const bool on = element.GetCachedAttribute().ToInteger() != 0;
    if (!isInGroup_)
        SetSwitched(on);
    else if (on && !IsSwitched())
        SetSwitched(true);
}

void YButton::MakeDefault()
{
    MakeDefaultButton();
}

void YButton::MakePart()
{
    SetControlType(YControlType::NoBackground);
    isTabStop = false;
    usesParentHelp = true;
    ApplyDefaultSize();
}

// --- Switches

bool YButton::IsSwitched() const
{
    // A member doesn't store whether it is on: it compares the shared number with its own value.
    // One change of the number thus switches one member off and another on.
    return isInGroup_ ? group_.Get() == switchedValue_ : switched_.Get();
}

void YButton::SetSwitched(bool switched)
{
    if (!isInGroup_) {
        if (switched == switched_.Get())
            return;
        switched_.Set(switched);
        return Invalidate();
    }
    // In a group the argument plays no part. With switchedValue_ 2 and the number at 1, the number
    // becomes 2 and the member for 1 is repainted. With the number at 2 already, nothing happens,
    // or with `isUnswitchable` it becomes unswitchedValue, -1 by default.
    const int before = group_.Get();
    if (before == switchedValue_ && !isUnswitchable)
        return;
    group_.Set(before == switchedValue_ ? unswitchedValue : switchedValue_);
    InvalidateGroup(before);
    Invalidate();
}

void YButton::InvalidateGroup(int value)
{
    // Goes round the ring and leaves out this button, which its caller repaints. The test for null
    // covers a button that has joined without another.
    for (YButton* member = nextInGroup_; member && member != this; member = member->nextInGroup_) {
        if (member->switchedValue_ == value)
            member->Invalidate();
    }
}

void YButton::BindSwitched(const YValueRef<bool>& variable)
{
    // The new variable may hold another value than the old state, so the two are compared across
    // the binding to see whether a repaint is due.
    const bool before = IsSwitched();
    switched_.Bind(variable);
    if (before != IsSwitched())
        Invalidate();
}

void YButton::JoinGroup(const YValueRef<int>& source, int value, YButton* other)
{
    group_ = source;
    isInGroup_ = true;
    switchedValue_ = value;
    if (!other)
        return;
    // Inserts this button right behind `other`. If A and B form a ring and C joins with A, the
    // order becomes A, C, B. If `other` was alone, the two point to each other. This button must
    // not be in a ring yet, as its own link is overwritten.
    nextInGroup_ = other->nextInGroup_ ? other->nextInGroup_.Get() : other;
    other->nextInGroup_ = this;
}

void YButton::SetSwitchedContent(const YSharedContentData* content)
{
    switchedContent_ = content ? std::make_unique<YSharedContentData>(*content) : nullptr;
    // MakeUnique comes before the change, so that the centring stays with this button's copy and
    // doesn't reach content that others share.
    if (switchedContent_)
        switchedContent_->MakeUnique().alignment = YAlignment::Center;
    Invalidate();
}

void YButton::SetContents(const YSharedContentData& content, const YSharedContentData* switched)
{
    SetContent(content);
    SetSwitchedContent(switched);
}

const YSharedContentData& YButton::GetContent() const
{
    return switchedContent_ && IsSwitched() ? *switchedContent_ : YControlContent::GetContent();
}

void YButton::OnContentChanged()
{
    ChangeContent().alignment = YAlignment::Center;
}

// --- Clicks

void YButton::Click(YPoint point)
{
    if (isSwitchable || isInGroup_) {
        // The state is compared before and after, because SetSwitched may refuse; the change event
        // is for real changes.
        const bool before = IsSwitched();
        SetSwitched(!before);
        if (IsSwitched() != before) // the selected one of a group mostly stays
            PostChanged();
    }
    OnClick.Post(YEventProcessor::Global(), {this, point});
    // With 0 the window stays open; any other value is handed to EndModal as the answer.
    if (modalValue)
        GetWindow().EndModal(modalValue);
}

void YButton::OnRelease(YPoint point, bool isInside)
{
    if (isInside)
        Click(point);
}

bool YButton::OnEvent(const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
        // Flag and repaint come before OnPress, because the repeater clicks in there and asks
        // IsHeldTwice, which reads the flags.
        isMousePressed_ = true;
        Invalidate();
        OnPress(event.point);
        return true;
    case YSystemEvent::LeftUp: {
        // The flag is taken and cleared in one step. A release without a press of its own, or
        // after EndPress has cleared the flag, finds false and doesn't click.
        const bool wasPressed = std::exchange(isMousePressed_, false);
        Invalidate();
        if (wasPressed)
            OnRelease(event.point, GetVisibleRect().Contains(event.point.x, event.point.y));
        return true;
    }
    case YSystemEvent::Hiding:
        // The press ends without a click, but false is returned, so the event doesn't count as
        // handled.
        EndPress();
        return false;
    case YSystemEvent::FocusLost:
    case YSystemEvent::WindowFocus:
        EndKeyPress(event);
        return YControlContent::OnEvent(event);
    default:
        return HandleReturn(event) || YControlContent::OnEvent(event);
    }
}

// What nobody in the window wanted: the default button takes Return.
bool YButton::OnWindowMouseDown(const YSystemEvent& event)
{
    // Done for every button, not just the default one: a key press must also end when the window
    // loses the focus.
    EndKeyPress(event);
    // A default button that is disabled or hidden doesn't take Return.
    if (isDefaultButton && IsEffectivelyEnabled() && IsVisibleInWindow() && HandleReturn(event))
        return true;
    return YControlContent::OnWindowMouseDown(event);
}

bool YButton::HandleReturn(const YSystemEvent& event)
{
    if (event.key != platform::KeyReturn)
        return false;
    if (event.kind == YSystemEvent::KeyDown) {
        if (isKeyPressed_)
            return true; // a held key repeats itself
        isKeyPressed_ = true;
        Invalidate();
        OnPress(event.point);
        return true;
    }
    if (event.kind != YSystemEvent::KeyUp)
        return false;
    // The key may have gone down somewhere else, and brought the focus here.
    if (!std::exchange(isKeyPressed_, false))
        return true;
    Invalidate();
    // A key has no place on the screen, so its release counts as inside.
    OnRelease(event.point, true);
    return true;
}

// The release goes to whoever has the keyboard by then.
void YButton::EndKeyPress(const YSystemEvent& event)
{
    const bool isLost =
        event.kind == YSystemEvent::FocusLost || (event.kind == YSystemEvent::WindowFocus && !event.gained);
    // A press by mouse alone goes on here; its end comes with LeftUp, Hiding or the loss of the
    // capture.
    if (isLost && isKeyPressed_)
        EndPress();
}

void YButton::OnCaptureLost()
{
    // The base may cause the button's deletion, so the watch is asked before any member is touched
    // again.
    const YControlWatch self = this;
    YControlContent::OnCaptureLost();
    if (self)
        EndPress();
}

void YButton::EndPress()
{
    // After an ordinary release both flags are clear already, so a loss of capture that follows it
    // doesn't call OnPressEnded.
    if (!isMousePressed_ && !isKeyPressed_)
        return;
    isMousePressed_ = isKeyPressed_ = false;
    OnPressEnded();
    Invalidate();
}

int YButton::GetVisualState() const
{
    // The base's own idea of pressed is removed and replaced by the switch and the two flags, so a
    // button that is switched on looks pressed without being held.
    const int state = YControlContent::GetVisualState() & ~YDrawer::Pressed;
    return IsSwitched() || isMousePressed_ || isKeyPressed_ ? state | YDrawer::Pressed : state;
}

void YButton::PaintBackground(YDrawer& drawer)
{
    const YRect rect = GetPaintedRect();
    if (GetControlType() != YControlType::NoBackground) {
        YControlContent::PaintBackground(drawer);
        if (IsSwitched()) // its picture is that of a pressed button
            PaintFocusFrame(drawer, {rect.left + 2, rect.top + 2, rect.right - 2, rect.bottom - 3}, 2);
        return;
    }
    const int state = GetVisualState();
    YColor color = drawer.GetStyleColor(overlayColor);
    // Pressed is tested first and so wins over highlighted. In neither state is anything drawn.
    if (state & YDrawer::Pressed)
        color = color.Inverted().Faded(230);
    else if (state & YDrawer::Highlighted)
        color = color.Faded(30);
    else
        return;
    drawer.FillRectangle(rect, color.Faded(drawer.GetStateMetric()), YColorOp::Alphablend);
}

YStdCursor YButton::GetCursorAt(YPoint, const YCursor*&) const
{
    return YStdCursor::Link;
}

// --- The repeater

namespace {

constexpr int FirstPeriod = 200;
constexpr int ShortestPeriod = 40;

} // namespace

void YRepeaterButton::OnPress(YPoint point)
{
    // Mouse and key may hold the button together; the second press must not start the period
    // afresh or click once more.
    if (IsHeldTwice())
        return;
    period_ = FirstPeriod;
    // The timer is set before Click, so that nothing of the button is used after its events.
    SetTimer(period_);
    Click(point);
}

void YRepeaterButton::OnRelease(YPoint, bool)
{
    // No click here, unlike in the base: the press has clicked already.
    StopTimer();
}

void YRepeaterButton::OnPressEnded()
{
    StopTimer();
}

void YRepeaterButton::OnTimer()
{
    // Each period is nine tenths of the last, cut to a whole number: 200, 180, 162, 145 and so on,
    // until it stays at 40.
    period_ = std::max(ShortestPeriod, static_cast<int>(period_ * 0.9));
    SetTimer(period_);
    Click(GetMousePosition());
}

// --- With a title and an explanation

YButtonWithInfo::YButtonWithInfo(YControl* parent, const YString& name, const YString& title, const YString& info,
                                 std::optional<YStdIcon> icon)
    : YButton(parent, name, YSharedContentData())
{
    // Without an icon the cell stays empty but keeps its width, so titles line up with those of
    // buttons that have one.
    const YString image = icon ? Format("<img icon={0} align=center valign=center>", GetStdIconName(*icon)) : YString();
    ChangeContent().SetSTMLText(Format("<tr padding=0 cellspaces=0 height=100%><td valign=center width=MaxStdIconSizeX "
                                       "padding=3>{0}</td><td valign=center autosize=1><p><b>{1}</b><p>{2}</td></tr>",
                                       image, title, info));
    // Replaces the centring that the constructor of YButton has applied.
    ChangeContent().alignment = YAlignment::Left;
}
