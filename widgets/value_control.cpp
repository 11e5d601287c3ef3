/*
 * Shows a value, or the two ends of a range, as centred text and turns steps, keys, drags, typed
 * text and menu choices into changes of it. A person's change goes through a small method such as
 * StepBy or SetNormalized, which learns from the value whether anything moved, and then through
 * Tell, which refreshes the text and posts the news. Refresh also runs after loading and puts
 * crossed ends of a range back in order. BeginDrag sets the state that DragUpwards, RestoreDragged
 * and EndDrag share, so it has to come first.
 */
#include "widgets/value_control.h"

#include "core/format.h"
#include "gui/band_layouts.h"
#include "gui/panel.h"
#include "gui/window_descriptor.h"
#include "streams/xml_item.h"
#include "values/value_creators.h"
#include "widgets/button.h"
#include "widgets/control_help.h"
#include "widgets/dialog_link.h"
#include "widgets/menu.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int CenteredText = YTextLayout::Center | YTextLayout::Middle | YTextLayout::SingleLine;
// Step 0 answers 100 and step 7 answers 107, so smaller results of the modal window can be told
// apart from a choice.
constexpr int FirstChoice = 100; // of the grouped menu's answers

// The first word of a step's text when it begins with a letter: steps of one kind stand in one row.
YString GetGroupWord(const YString& text)
{
    // An empty text is read as a space and so leads to an empty word. "Saw 3" gives "Saw", "Noise"
    // gives itself, and "12 dB" gives nothing.
    const char16_t first = text.IsEmpty() ? u' ' : text[0];
    const bool isLetter = (first >= 'A' && first <= 'Z') || (first >= 'a' && first <= 'z');
    const int end = text.Find(' ');
    return isLetter ? text.Mid(0, end < 0 ? text.Length() : end) : YString();
}

// Two empty words don't match, or steps that begin with digits would count as one long group.
bool IsSameGroup(const YString& a, const YString& b)
{
    return !a.IsEmpty() && YString::CompareNoCase(a, b) == 0;
}

} // namespace

YControlValue::YControlValue(YControl* parent, const YString& name, YValue* value, YValue* maxValue)
    : YControlContent(parent, name, YSharedContentData("", CenteredText)), value_(value), maxValue_(maxValue)
{
    isInteractive = true;
    keysAfterClick = PlayheadKeys::Arrows;
    Refresh();
}

// Defined here because the header only declares YMenu, and the unique_ptr needs the complete type
// to delete it.
YControlValue::~YControlValue() = default;

// The plain pointer moves to the new value before the assignment destroys the old one, so value_
// doesn't dangle in between. Null empties the control.
void YControlValue::TakeValue(std::unique_ptr<YValue> value)
{
    value_ = value.get();
    ownValue_ = std::move(value);
    Refresh();
}

void YControlValue::TakeMaxValue(std::unique_ptr<YValue> value)
{
    maxValue_ = value.get();
    ownMaxValue_ = std::move(value);
    Refresh();
}

void YControlValue::LoadFromXml(const YXMLItem& element)
{
    YControlContent::LoadFromXml(element);
    if (const YXMLItem* const value = element.FindSubItem("value"))
        TakeValue(CreateValue(*value));
    if (const YXMLItem* const value = element.FindSubItem("maxvalue"))
        TakeMaxValue(CreateValue(*value));
    Refresh();
}

bool YControlValue::SaveState(YXMLItem& element)
{
    const bool hasState = YControlContent::SaveState(element);
    if (value_)
        value_->Store(element);
    // The upper end gets an item of its own, since both values would otherwise write into the same
    // element.
    if (maxValue_)
        maxValue_->Store(element.GetOrCreateSubItem("MaxValue"));
    return hasState || value_;
}

void YControlValue::LoadState(const YXMLItem& element)
{
    YControlContent::LoadState(element);
    if (value_)
        value_->Load(element);
    // A state without this item leaves the upper end as it stands.
    if (const YXMLItem* const item = maxValue_ ? element.FindSubItem("MaxValue") : nullptr)
        maxValue_->Load(*item);
    Refresh();
    OnNotify();
}

// --- What it shows

void YControlValue::Refresh()
{
    YString text;
    if (value_ && maxValue_) {
        const double low = value_->GetNormalized();
        const double high = maxValue_->GetNormalized();
        // When the lower end is dragged from 0.3 to 0.7 past an upper end of 0.4, the two become
        // 0.4 and 0.7, and the drag goes on with the upper one.
        if (high < low) {
            value_->SetNormalized(high);
            maxValue_->SetNormalized(low);
            // The hand holds the same end as before.
            dragsMax_ = !dragsMax_;
        }
        text = value_->GetDisplayString() + " .. " + maxValue_->GetDisplayString();
    } else if (value_) {
        text = value_->GetDisplayString();
    }
    const YSharedContentData& content = YControlContent::GetContent();
    // Content that has no text yet gets one even if it is empty, as for a control without a value.
    // An equal text is not set again.
    if (!content->hasText || !(content->text == text)) {
        const YSyncGuard guard = LockForChange();
        ChangeContent().SetText(text);
    }
    ChangeContent().textFlags = CenteredText;
    Invalidate();
}

void YControlValue::Paint(YDrawer& drawer)
{
    if (fillAlpha && value_) {
        YRect bar = GetClientRect();
        // Rounded to the nearest pixel: half of a width of 101 is 50.5 and fills 51. In a range
        // the bar shows the lower end.
        const double end = std::floor(value_->GetNormalized() * (bar.right - bar.left) + 0.5);
        bar.right = std::clamp(bar.left + static_cast<int>(end), bar.left, bar.right);
        drawer.FillRectangle(bar, drawer.GetStyleColor(YStdColor::Shape).Faded(fillAlpha), YColorOp::Alphablend);
    }
    YControlContent::Paint(drawer);
}

// --- Changes by a person

void YControlValue::Tell()
{
    // The beginning is posted before the change that caused it, and once per drag. Changes outside
    // a drag, such as a single key stroke, post no gesture.
    if (isDragging_ && !isGestureTold_) {
        isGestureTold_ = true;
        OnGestureBegin.Post(YEventProcessor::Global(), {this});
    }
    Refresh();
    PostChanged();
}

// A step that moves nothing, for instance because the value refuses it, is not told.
void YControlValue::StepBy(int steps, bool onMax)
{
    YValue* const target = GetTarget(onMax);
    if (target && steps && target->StepBy(steps))
        Tell();
}

void YControlValue::Reset()
{
    // The lower end is reset in a statement of its own and the upper one stands first in the
    // condition: behind a true operand of || its Reset would be skipped.
    const bool isChanged = value_ && value_->Reset();
    if ((maxValue_ && maxValue_->Reset()) || isChanged)
        Tell();
}

void YControlValue::SetNormalized(double position, bool onMax)
{
    YValue* const target = GetTarget(onMax);
    // NaN is turned away first because std::clamp would let it through.
    if (target && !std::isnan(position) && target->SetNormalized(std::clamp(position, 0.0, 1.0)))
        Tell();
}

// A range has no menu of steps, whatever its values count.
bool YControlValue::IsStepped() const
{
    return value_ && !maxValue_ && value_->GetCount() > 0;
}

void YControlValue::EnterValueText(bool onMax)
{
    YValue* const target = GetTarget(onMax);
    if (!target || !DialogLink.openTextEntry)
        return;
    const YString prompt = Translate(onMax ? "Enter new maximum value" : "Enter new value");
    const YString before = target->GetDisplayString();
    // The answer can come after the control is gone, so the watch is asked before any member is
    // touched. The target is looked up again then, as another value may have been taken meanwhile.
    const YControlWatch self = this;
    textDialog_ = DialogLink.openTextEntry(*this, prompt, before, target->GetCharFilter(),
                                           [this, self, onMax, before](const YString& text) {
                                               YValue* const entered = self ? GetTarget(onMax) : nullptr;
                                               // Confirmed as it stood: the text is a rounded number.
                                               if (entered && !(text == before) && entered->SetFromDisplayString(text))
                                                   Tell();
                                           });
}

// --- The menu of steps

void YControlValue::ShowValueMenu()
{
    if (!IsStepped() || !allowsMenu)
        return;
    const int count = value_->GetCount();
    // Counts neighbours with the same first word: "Saw 1" to "Saw 5" bring it to 4. Rows of
    // buttons therefore need at least 20 steps and five in a row of one kind; the loop stops as
    // soon as such a run is found.
    int run = 0;
    for (int i = 1; i < count && run <= 3; ++i)
        run = IsSameGroup(GetGroupWord(value_->GetStepContent(i)), GetGroupWord(value_->GetStepContent(i - 1)))
                  ? run + 1
                  : 0;
    if (count >= 20 && run > 3)
        ShowGroupedMenu(count);
    else
        ShowStepMenu(count);
}

// Choosing the current step again changes nothing and tells nothing.
void YControlValue::ChooseStep(int index)
{
    if (!value_ || index == value_->GetStepIndex() || !value_->SetIndex(index))
        return;
    Tell();
}

void YControlValue::ShowStepMenu(int count)
{
    // Kept in a member because the menu is modeless and has to outlive this call. The items' ids
    // are the step indices, which HearMenu relies on.
    menu_ = std::make_unique<YMenu>(this);
    for (int i = 0; i < count; ++i)
        menu_->Append<YMenuItem>(YSharedContentData(value_->GetStepContent(i), CenteredText & ~YTextLayout::Center), i);
    menu_->SetSelectedIndex(value_->GetStepIndex());
    menu_->OnNotified.AddHandler(*this, &YControlValue::HearMenu);
    menu_->ShowModeless(this);
}

void YControlValue::HearMenu(const YOnNotifyParams&)
{
    // A negative id means that no step was chosen.
    if (menu_ && menu_->chosenId >= 0)
        ChooseStep(menu_->chosenId);
}

// Rows of buttons: a run of steps that begin with the same word has one of its own.
void YControlValue::ShowGroupedMenu(int count)
{
    const auto window = std::make_unique<YWindowMenu>(this, GetID() + "Menu");
    YLayout* row = nullptr;
    bool isRun = false;
    for (int i = 0; i < count; ++i) {
        const YString word = GetGroupWord(value_->GetStepContent(i));
        const bool joins = i > 0 && IsSameGroup(word, GetGroupWord(value_->GetStepContent(i - 1)));
        const bool begins = i + 1 < count && IsSameGroup(word, GetGroupWord(value_->GetStepContent(i + 1)));
        // A new row starts where a run ends or another begins; single steps share one. "Off", "Saw
        // 1", "Saw 2", "Noise", "Pulse" make three rows: "Off", then both saws, then "Noise" with
        // "Pulse".
        if (!row || (!joins && (isRun || begins))) {
            YPanel& panel = window->Add<YPanel>("", false);
            if (!window->GetLastLayout())
                window->AddLayout<YLayoutVertical>();
            window->GetLastLayout()->AddControl(panel);
            row = &panel.AddLayout<YLayoutHorizontal>();
            // The first row counts as a run, so that the first step stands alone unless the second
            // has the same word.
            isRun = i == 0;
        }
        isRun |= joins;
        // The panel of the current row is the last child of the window, as the buttons become
        // children of the panel.
        YControl* const panel = window->GetChildren()[window->GetChildren().Count() - 1];
        YButton& button = *new YButton(panel, YString::FromInteger(i), value_->GetStepContent(i));
        button.modalValue = FirstChoice + i;
        row->AddControl(button);
    }
    // The control may be destroyed while the modal window is open, so nothing of it is used
    // afterwards before the watch is asked.
    const YControlWatch self = this;
    const int result = window->ShowModal(this);
    if (self && result >= FirstChoice)
        ChooseStep(result - FirstChoice);
}

// --- Drags

void YControlValue::BeginDrag(bool onMax, YPoint anchor)
{
    isDragging_ = true;
    dragsMax_ = onMax;
    anchor_ = anchor;
    const YValue* const target = GetTarget(onMax);
    valueAtStart_ = target ? target->GetNormalized() : 0;
}

void YControlValue::DragUpwards(YPoint point, int stepsPerPixel)
{
    // Putting the pointer back can itself arrive as a move to the anchor, which must not count.
    if (point == anchor_)
        return;
    // With the anchor at y 100, the pointer at 97 and 4 steps per pixel this makes 12 steps up.
    StepBy(stepsPerPixel * (anchor_.y - point.y), dragsMax_);
    // Where the pointer can't be put back, the anchor follows it, or the same way would be counted
    // again at the next move.
    if (!MoveMouseTo(anchor_))
        anchor_ = point;
}

void YControlValue::TurnUpwards(const YSystemEvent& event)
{
    const bool isFine = event.Has(platform::ControlKey) || (GetPressedButtons() & platform::MiddleButton);
    DragUpwards(event.point, isFine ? 1 : 4);
}

void YControlValue::RestoreDragged()
{
    YValue* const target = GetTarget(dragsMax_);
    if (isDragging_ && target && target->SetNormalized(valueAtStart_))
        Tell();
}

// May be called repeatedly, for instance on release and then on lost capture: the exchange clears
// the flag, so the end is posted once and only after a beginning.
void YControlValue::EndDrag()
{
    isDragging_ = false;
    if (std::exchange(isGestureTold_, false))
        OnGestureEnd.Post(YEventProcessor::Global(), {this});
}

void YControlValue::OnCaptureLost()
{
    // EndDrag is virtual and may run code that removes the control, so the base is called only if
    // it still exists.
    const YControlWatch self = this;
    EndDrag();
    if (self)
        YControlContent::OnCaptureLost();
}

bool YControlValue::OnEvent(const YSystemEvent& event)
{
    if (event.kind == YSystemEvent::Hiding)
        EndDrag();
    return YControlContent::OnEvent(event);
}

// Returns whether the key is taken. The release of a handled key is taken as well but changes
// nothing, so both halves of a stroke end here.
bool YControlValue::HandleValueKey(const YSystemEvent& event, bool onMax)
{
    const bool isDown = event.kind == YSystemEvent::KeyDown;
    if (!isDown && event.kind != YSystemEvent::KeyUp)
        return false;
    // Ctrl+Home is the host's way to the start of the song. Alt means the upper end of a range, if there is one.
    if (event.Has(platform::ControlKey) || (event.Has(platform::AltKey) && !maxValue_))
        return false;
    switch (event.key) {
    case platform::KeyHome:
    case platform::KeyEnd:
        // The comparison becomes the position: true is 1.0 for End, false is 0.0 for Home.
        if (isDown)
            SetNormalized(event.key == platform::KeyEnd, onMax);
        return true;
    case platform::KeyLeft:
    case platform::KeyDown:
        if (isDown)
            StepBy(-1, onMax);
        return true;
    case platform::KeyRight:
    case platform::KeyUp:
        if (isDown)
            StepBy(1, onMax);
        return true;
    default:
        return false;
    }
}

void YControlValue::WriteValueHelp(YXMLItem& record, const char* name, const char* description, bool canRestore) const
{
    WriteControlHelp(record, name, description,
                     {"<control>Click/drag using left mouse button</control> to change the value.",
                      "<control>Right mouse button</control> selects default value.",
                      "<control>Mouse wheel</control>, <control>arrow keys</control> and vertical drag using "
                      "<control>middle mouse button</control> or using <control>left mouse button while holding "
                      "Ctrl</control> modifies the value more accurately.",
                      "<control>Home key</control> configures minimal possible value, conversely <control>end "
                      "key</control> setups a maximal one."});
    AddHostKeysHelpLine(*this, record);
    // HandleValueKey doesn't take these two keys, so the line is for controls that say they can
    // restore.
    if (canRestore)
        AddControlHelpLine(
            record, "<control>Esc or Backspace keys</control> restore the original value when hit during dragging.");
}
