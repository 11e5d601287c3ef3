/*
 * Turns drags, wheel steps and keys into changes of a value, for a bare dial and for one with
 * texts beside it. A press begins a drag, moves turn the value and the release ends it. A press
 * that asks for text begins no drag, and its release opens the text entry instead. YKnob adds the
 * painting of title and value and tells through IsInValueArea where a click means text.
 */
#include "widgets/knob.h"

#include "widgets/control_help.h"

YRotator::YRotator(YControl* parent, const YString& name, YValue* value) : YControlValue(parent, name, value)
{
    SetControlType(YControlType::Rotator);
    layoutRatio = {0, 0};
    ApplyDefaultSize();
}

YStyledSlider::Range YRotator::GetShownRange() const
{
    // Without a value the dial stands at 0.
    return {0, GetValue() ? GetValue()->GetNormalized() : 0};
}

bool YRotator::AsksForText(const YSystemEvent& event) const
{
    return allowsTextEntry && (event.Has(platform::ShiftKey) || IsInValueArea(event.point));
}

bool YRotator::OnEvent(const YSystemEvent& event)
{
    switch (event.kind) {
    case YSystemEvent::LeftDown:
    case YSystemEvent::LeftDoubleClick:
        if (!AsksForText(event))
            BeginDrag(false, event.point);
        return true;
    case YSystemEvent::MiddleDown:
        BeginDrag(false, event.point);
        return true;
    case YSystemEvent::RightDown:
        Reset();
        return true;
    case YSystemEvent::LeftUp:
    case YSystemEvent::MiddleUp: {
        // Read before EndDrag ends the drag. A release after a real drag must not open the text
        // entry, even if Shift is down by then or the pointer has reached the value's text.
        const bool wasDragging = IsDragging();
        EndDrag();
        if (!wasDragging && event.kind == YSystemEvent::LeftUp && AsksForText(event))
            EnterValueText();
        return true;
    }
    case YSystemEvent::MouseMove:
        if (!IsDragging())
            break;
        TurnUpwards(event);
        return true;
    case YSystemEvent::MouseWheel:
        StepBy(event.GetWheelSteps());
        return true;
    case YSystemEvent::KeyDown:
    case YSystemEvent::KeyUp:
        // Takes the drag back to where it began. The release of the key is used up too, but
        // restores nothing a second time.
        if (IsDragging() && (event.key == platform::KeyBackspace || event.key == platform::KeyEscape)) {
            if (event.kind == YSystemEvent::KeyDown)
                RestoreDragged();
            return true;
        }
        if (HandleValueKey(event))
            return true;
        break;
    default:
        break;
    }
    return YControlValue::OnEvent(event);
}

YStdCursor YRotator::GetCursorAt(YPoint point, const YCursor*&) const
{
    // The same test as in AsksForText, with the keys held now, as there is no event here. Both
    // must agree, or the cursor would promise a text entry that a click does not open.
    if (allowsTextEntry && ((GetModifierKeys() & platform::ShiftKey) || IsInValueArea(point)))
        return YStdCursor::Link;
    return IsDragging() ? YStdCursor::Hollow : YStdCursor::ArrowUpDown;
}

void YRotator::WriteHelpInfo(YXMLItem& record)
{
    YControlValue::WriteHelpInfo(record);
    WriteValueHelp(record, "Knob", "Knob is an alternative to trackers, which simulates physical knobs.", true);
    if (allowsTextEntry)
        AddControlHelpLine(record, "<control>Shift + left mouse button</control> lets you edit the value as text.");
}

YKnob::YKnob(YControl* parent, const YString& name, YValue* value) : YRotator(parent, name, value)
{
    // While the base constructor ran, the object was still a YRotator, so type, ratio and size are
    // set again for the knob.
    SetControlType(YControlType::Knob);
    layoutRatio = {100, 0};
    ApplyDefaultSize();
}

void YKnob::SetKnobContent(const YSharedContentData& content)
{
    knobContent_ = content;
    knobContent_.MakeUnique().textFlags = YTextLayout::Center | YTextLayout::Middle | YTextLayout::SingleLine;
    Invalidate();
}

// Right of the dial, which is as wide as the control is high.
bool YKnob::IsInValueArea(YPoint point) const
{
    // At a height of 40 the area begins at x = 41.
    return point.x > GetEffectiveSize().height && GetClientRect().Contains(point.x, point.y);
}

YSharedContentData YKnob::GetTitle() const
{
    YSharedContentData title = knobContent_;
    // Set in the local title at each call, so that a later change of the control's font takes
    // effect.
    if (title->font == YDrawer::ControlFont && GetFont() == YStdFont::Normal)
        title.MakeUnique().font = YStdFont::Bold;
    return title;
}

YSize YKnob::GetContentSize()
{
    const YSize value = YControlValue::GetContentSize();
    return YSize::Max(value, GetTitle()->Measure(*CreateDrawer()));
}

void YKnob::Paint(YDrawer& drawer)
{
    const YRect client = GetClientRect();
    const int middle = (client.top + client.bottom) / 2;
    GetTitle()->Paint(drawer, {client.left, client.top, client.right, middle});
    GetContent()->Paint(drawer, {client.left, middle, client.right, client.bottom});
}
