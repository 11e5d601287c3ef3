/*
 * Keeps the state of a check box, either in the box or in a bound flag, and lets a group turn
 * boxes into radio buttons. Input goes through Toggle, which picks the next state, calls SetState
 * and posts the change; SetState by itself only stores, repaints and tells the group. The group
 * then switches off the other members. Group and boxes may go in either order: the group watches
 * its boxes, and clears their pointers to it when it ends.
 */
#include "widgets/check_box.h"

#include "core/format.h"
#include "gui/control_style.h"
#include "streams/xml_item.h"

YCheckBoxGroup::~YCheckBoxGroup()
{
    for (const YWatch<YCheckBox>& member : members_) {
        if (member)
            member->group_ = nullptr;
    }
}

void YCheckBoxGroup::Add(YCheckBox& box)
{
    const auto isChecked = [](const YWatch<YCheckBox>& member) { return member && member->IsChecked(); };
    // Whoever is checked already wins, and the newcomer is unchecked. If nobody is, the newcomer
    // keeps its state.
    if (std::any_of(members_.begin(), members_.end(), isChecked))
        box.SetChecked(false);
    members_.Add(&box);
    box.group_ = this;
    // As a member it is drawn as a radio button.
    box.Invalidate();
}

void YCheckBoxGroup::OnChecked(const YCheckBox& checked)
{
    for (const YWatch<YCheckBox>& member : members_) {
        if (member && member != &checked)
            member->SetState(YCheckBoxState::Off);
    }
}

YCheckBox::YCheckBox(YControl* parent, const YString& name, const YSharedContentData& content,
                     const YValueRef<bool>& flag)
    : YControlContent(parent, name, content)
{
    isInteractive = true;
    SetControlType(YControlType::CheckBox);
    layoutRatio.y = 0;
    ApplyDefaultSize();
    BindState(flag);
    // The state at construction, that of a bound flag included, becomes the default for stored
    // states without one.
    defaultState = GetState();
}

void YCheckBox::LoadFromXml(const YXMLItem& element)
{
    YControlContent::LoadFromXml(element);
    const auto toState = [](const YString& text) {
        // Numbers out of range go to the nearest state: -1 becomes 0 and 7 becomes 2.
        return static_cast<YCheckBoxState>(std::clamp<int64_t>(text.ToInteger(), 0, 2));
    };
    if (element.HasAttribute("threestate"))
        hasThreeStates = element.GetCachedAttribute().ToInteger() != 0;
    if (element.HasAttribute("default"))
        defaultState = toState(element.GetCachedAttribute());
    if (element.HasAttribute("check"))
        SetState(toState(element.GetCachedAttribute()));
}

bool YCheckBox::SaveState(YXMLItem& element)
{
    YControlContent::SaveState(element);
    element.SetAttributeInt("check", static_cast<int>(GetState()));
    return true;
}

void YCheckBox::LoadState(const YXMLItem& element)
{
    YControlContent::LoadState(element);
    const int64_t stored =
        element.GetAttribute("check", YString::FromInteger(static_cast<int>(defaultState))).ToInteger();
    SetState(static_cast<YCheckBoxState>(std::clamp<int64_t>(stored, 0, 2)));
}

YCheckBoxState YCheckBox::GetState() const
{
    // With a bound variable state_ isn't asked, so changes that the owner makes to the flag count
    // at once.
    if (!flag_.HasVariable())
        return state_;
    return flag_.Get() ? YCheckBoxState::On : YCheckBoxState::Off;
}

void YCheckBox::SetState(YCheckBoxState state)
{
    if (flag_.HasVariable() && state == YCheckBoxState::Grayed)
        state = YCheckBoxState::On; // a flag has two states
    if (state == GetState())
        return;
    if (flag_.HasVariable())
        flag_.Set(state != YCheckBoxState::Off);
    state_ = state;
    Invalidate();
    // Comes after the state is stored. Grayed counts as chosen too and switches the others off.
    if (group_ && state != YCheckBoxState::Off)
        group_->OnChecked(*this);
}

void YCheckBox::BindState(const YValueRef<bool>& flag)
{
    const YCheckBoxState before = GetState();
    // Without a variable the reference gives just a starting value: true checks the box, false
    // leaves state_ as it is.
    flag_ = {};
    if (flag.HasVariable())
        flag_ = flag;
    else if (flag.Get())
        state_ = YCheckBoxState::On;
    if (before != GetState())
        Invalidate();
}

void YCheckBox::Toggle()
{
    const YCheckBoxState state = GetState();
    if (group_ && state == YCheckBoxState::On)
        return; // one of them stays checked
    // Goes from Off to On, to Grayed with three states, and back to Off. A bound flag must skip
    // Grayed: SetState would turn it into On, find no change, and the box could never be switched
    // off.
    if (state == YCheckBoxState::Off)
        SetState(YCheckBoxState::On);
    else if (state == YCheckBoxState::On && hasThreeStates && !flag_.HasVariable())
        SetState(YCheckBoxState::Grayed);
    else
        SetState(YCheckBoxState::Off);
    PostChanged();
}

YSize YCheckBox::GetContentSize()
{
    YSize size = YControlContent::GetContentSize();
    // AddDecorationSize takes the same metric from the left edge; the two must agree, or the text
    // doesn't fit.
    size.width += GetStyle().GetMetric(YStyleMetric::CheckBoxIconSize);
    return size;
}

void YCheckBox::AddDecorationSize(YRect& content, YRect& client)
{
    const int box = GetStyle().GetMetric(YStyleMetric::CheckBoxIconSize);
    content.left += box;
    client.left += box;
}

bool YCheckBox::OnEvent(const YSystemEvent& event)
{
    if (event.kind == YSystemEvent::LeftDown) {
        Toggle();
        return true;
    }
    if (event.key == platform::KeyReturn && event.kind == YSystemEvent::KeyDown) {
        Toggle();
        return true;
    }
    // Swallowed together with its KeyDown, so that the release doesn't go on to others that listen
    // for Return.
    if (event.key == platform::KeyReturn && event.kind == YSystemEvent::KeyUp)
        return true;
    return YControlContent::OnEvent(event);
}

YStdCursor YCheckBox::GetCursorAt(YPoint, const YCursor*&) const
{
    return YStdCursor::Link;
}

YCheckBoxWithInfo::YCheckBoxWithInfo(YControl* parent, const YString& name, const YString& title, const YString& info,
                                     const YValueRef<bool>& flag)
    : YCheckBox(parent, name, YSharedContentData::FromSTML(Format("<b>{0}</b><p>{1}", title, info)), flag)
{
}
