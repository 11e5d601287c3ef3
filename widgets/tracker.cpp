/*
 * Turns mouse and key input into changes of one value, or of a lower and an upper one. A press can
 * start one of two drags: Follow moves the value to the place under the pointer and keeps it
 * there, while a drag with the middle button or Ctrl changes it relative to the starting point.
 * isFollowing_ tells them apart for MouseMove, Escape and the cursor, and EndDrag clears it. A
 * press that asks for text starts no drag, and Release then opens the entry. The style turns
 * positions into values.
 */
#include "widgets/tracker.h"

#include "styles/style.h"
#include "widgets/control_help.h"

namespace {

constexpr uint8_t GroundOpacity = 210; // of a text over the track

} // namespace

YTracker::YTracker(YControl* parent, const YString& name, YValue* value, YValue* maxValue)
    : YControlValue(parent, name, value, maxValue)
{
    SetControlType(YControlType::Tracker);
    layoutRatio.y = 0;
    ApplyDefaultSize();
}

YStyledSlider::Range YTracker::GetShownRange() const
{
    // The range is normalized: 0.3 alone gives 0 to 0.3, and with an upper value of 0.8 it is 0.3
    // to 0.8. A missing value counts as 0.
    const double value = GetValue() ? GetValue()->GetNormalized() : 0;
    return GetMaxValue() ? Range{value, GetMaxValue()->GetNormalized()} : Range{0, value};
}

void YTracker::Paint(YDrawer& drawer)
{
    // Without a box the text lies over the track, which has any colour.
    if (YStyle::Of(*this).GetTrackerValueBox(*this).IsEmpty()) {
        const YSize text = GetContent()->Measure(drawer);
        const YRect client = GetClientRect();
        // The text is centred and the edges are inclusive: 40 columns of text in a client area of
        // 0 to 99 give 30 to 69. This is filled before YControlValue::Paint, so it does not cover
        // what that draws.
        const int left = client.left + (client.Width() - text.width) / 2;
        const int top = client.top + (client.Height() - text.height) / 2;
        drawer.FillRectangle({left, top, left + text.width - 1, top + text.height - 1},
                             drawer.GetStyleColor(YStdColor::Dark).WithAlpha(GroundOpacity), YColorOp::Alphablend);
    }
    YControlValue::Paint(drawer);
}

bool YTracker::IsInValueBox(YPoint point) const
{
    return YStyle::Of(*this).GetTrackerValueBox(*this).Contains(point.x, point.y);
}

bool YTracker::AsksForText(const YSystemEvent& event) const
{
    // Press and Release both ask this: where it keeps the press from starting a drag, it lets the
    // release open the entry.
    return allowsTextEntry && (event.Has(platform::ShiftKey) || IsInValueBox(event.point));
}

void YTracker::Follow(bool onMax, int x)
{
    BeginDrag(onMax);
    isFollowing_ = true;
    DragTo(YStyle::Of(*this).GetTrackerValueAt(*this, x));
}

bool YTracker::Press(const YSystemEvent& event)
{
    const bool onMax = GetMaxValue() && event.Has(platform::AltKey);
    const bool isRight = event.kind == YSystemEvent::RightDown;
    // The order of the cases matters. Ctrl comes first, so Ctrl with the right button drags rather
    // than resets. After that the right button resets a single value, and with two values it
    // follows with the upper one.
    if (event.kind == YSystemEvent::MiddleDown || event.Has(platform::ControlKey))
        BeginDrag(onMax || (isRight && GetMaxValue()), event.point);
    else if (isRight && !GetMaxValue())
        Reset();
    else if (!AsksForText(event)) // that comes on the release
        Follow(isRight, event.point.x);
    return true;
}

bool YTracker::Release(const YSystemEvent& event)
{
    // Must be read before EndDrag. Otherwise a drag that happens to end in the value box would
    // open the text entry.
    const bool wasDragging = IsDragging();
    EndDrag();
    const bool onMax = event.kind == YSystemEvent::RightUp;
    if (!wasDragging && event.kind != YSystemEvent::MiddleUp && (!onMax || GetMaxValue()) && AsksForText(event))
        EnterValueText(onMax);
    return true;
}

bool YTracker::OnEvent(const YSystemEvent& event)
{
    const bool onMax = GetMaxValue() && event.Has(platform::AltKey);
    switch (event.kind) {
    case YSystemEvent::LeftDown:
    case YSystemEvent::LeftDoubleClick:
    case YSystemEvent::RightDown:
    case YSystemEvent::MiddleDown:
        return Press(event);
    case YSystemEvent::LeftUp:
    case YSystemEvent::RightUp:
    case YSystemEvent::MiddleUp:
        return Release(event);
    case YSystemEvent::MouseMove:
        if (!IsDragging())
            break;
        if (isFollowing_)
            DragTo(YStyle::Of(*this).GetTrackerValueAt(*this, event.point.x));
        else
            DragUpwards(event.point, 1);
        return true;
    case YSystemEvent::MouseWheel:
        // One wheel step counts as 4 steps here, and Alt sends them to the upper value if there is
        // one.
        StepBy(4 * event.GetWheelSteps(), onMax);
        return true;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp:
        // While dragging, both keys restore the value from before the drag. A relative drag goes
        // on after that, a following one ends.
        if (IsDragging() && (event.key == platform::KeyBackspace || event.key == platform::KeyEscape)) {
            if (event.kind == YSystemEvent::KeyDown) {
                RestoreDragged();
                if (isFollowing_) // else the next tremble of the hand would undo it
                    EndDrag();
            }
            return true;
        }
        if (HandleValueKey(event, onMax))
            return true;
        break;
    default:
        break;
    }
    return YControlValue::OnEvent(event);
}

void YTracker::EndDrag()
{
    // Press does not clear the flag when it begins a relative drag, so it has to be cleared here,
    // or that drag would jump to the pointer.
    isFollowing_ = false;
    YControlValue::EndDrag();
}

YStdCursor YTracker::GetCursorAt(YPoint point, const YCursor*& custom) const
{
    // Tested before the drag, so the link cursor shows over the value box even while dragging.
    if (allowsTextEntry && ((GetModifierKeys() & platform::ShiftKey) || IsInValueBox(point)))
        return YStdCursor::Link;
    if (IsDragging())
        return isFollowing_ ? YStdCursor::Arrow : YStdCursor::Hollow;
    return YControlValue::GetCursorAt(point, custom);
}

void YTracker::WriteHelpInfo(YXMLItem& record)
{
    YControlValue::WriteHelpInfo(record);
    constexpr const char* Description = "Tracker (also known an slider) is an alternative to common knob control. It "
                                        "is small, easy to use, precise and "
                                        "usually shows the value as text.";
    if (!GetMaxValue()) {
        WriteValueHelp(record, "Tracker", Description, true);
        if (allowsTextEntry)
            AddControlHelpLine(record, "<control>Shift + left mouse button</control> lets you edit the value as text.");
        return;
    }
    WriteControlHelp(record, "Interval tracker", Description,
                     {"<control>Click/drag using left mouse button</control> to change the bottom limit."});
    if (allowsTextEntry)
        AddControlHelpLine(record,
                           "<control>Shift + left mouse button</control> lets you edit the bottom value as text.");
    AddControlHelpLine(record, "<control>Click/drag using right mouse button</control> to change the top limit.");
    if (allowsTextEntry)
        AddControlHelpLine(record,
                           "<control>Shift + right mouse button</control> lets you edit the top value as text.");
    AddControlHelpLine(record, "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
                               "<control>middle mouse button</control> or using <control>left mouse button while "
                               "holding Ctrl</control> modifies the bottom limit more accurately.");
    AddControlHelpLine(record,
                       "<control>Esc or Backspace keys</control> restore the original value when hit during dragging.");
    AddControlHelpLine(record,
                       "<control>Home key</control> configures minimal possible value, conversely <control>End "
                       "key</control> setups maximal one to the bottom limit. Hold <control>Alt key</control> to "
                       "apply remarked tasks to the top limit.");
    AddHostKeysHelpLine(*this, record);
}
