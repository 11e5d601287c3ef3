/*
 * Shows keys on the screen and types with them by sending an edit the events of a keyboard, so
 * that the edit's own handling stays in force. OpenFor puts the keys in a window along with a copy
 * of the edit; they type into the copy, and OnNotify hands its text to the owner. The constructor
 * picks the sections from the edit's character filter. Each key carries its code in its services,
 * where the click handlers read it.
 */
#include "dialogs/keyboard.h"

#include "core/format.h"
#include "graphics/shape.h"
#include "gui/band_layouts.h"
#include "gui/control_style.h"
#include "gui/window_descriptor.h"
#include "platform/screen.h"
#include "widgets/button.h"
#include "widgets/edit.h"

#include <algorithm>
#include <memory>

namespace {

constexpr int32_t KeyTag = 0x4B657943;
constexpr int32_t WindowTag = 0x4B657957;
constexpr int SectionSpace = 8;
// They don't grow with the style: eighteen keys stand side by side, and the screen doesn't grow.
constexpr YPoint KeyBorders = {3, 1};

// A character for the keys of AddKeyRow, a platform key code for those of AddSpecialKey; the click
// handler decides how it is read.
struct Key {
    int code;
};

// A picture for the text of a key, which grows with the style.
YBitmap DrawArrow(const YPath& line, double width, const YPath& head, YSize size, YControlStyle& style)
{
    YBitmap picture(style.ScaleX(size.width), style.ScaleY(size.height));
    picture.Fill({});
    // Leads from pixels back to the units of the drawing. With a style that enlarges by half, a
    // width of 24 gives 36 pixels and a factor of 24 / 36, so pixel 30 falls on x = 20. Taking the
    // picture's real width covers rounding, too.
    const double scaleX = static_cast<double>(size.width) / picture.GetWidth();
    const double scaleY = static_cast<double>(size.height) / picture.GetHeight();
    for (const YShape& shape : {MakeStroke(line, width), MakePolygon(head)})
        Paint(picture, [&](double x, double y) { return shape(x * scaleX, y * scaleY); }, {255, 255, 255});
    return picture;
}

YSharedContentData MakeFace(const char* text, const YBitmap& picture)
{
    YContentData face;
    face.SetText(text);
    face.textFlags = YTextLayout::OneLine;
    // The mask holds the address of the picture, which must therefore outlive the face; the
    // constructor passes bitmaps that are members.
    face.image = YContentData::Mask{&picture, YStdColor::Text};
    return face;
}

int GetKey(const YControl& button)
{
    // The button has to come from AddKeyRow or AddSpecialKey, which insert its Key.
    return button.services.Find<Key>(KeyTag)->code;
}

// The copy's window. It belongs to the edit, and gives the text back however it ends.
class KeyboardWindow final : public YWindow {
public:
    explicit KeyboardWindow(YEdit& owner) : YWindow(&owner, "Keyboard", Translate("Keyboard")), owner_(&owner)
    {
        YWindowDescriptor& window = *GetDescriptor();
        // OpenFor places the window below the edit; a remembered or centred position would undo
        // that.
        window.savesState = false;
        window.movesToScreenCenter = false;
        window.movesByCaptionOnly = false;
        window.closesOnFocusLoss = true;
        SetCaptionType(YCaptionType::None);
        copy_ = &Add<YEdit>("Edit");
        // Has to come before the keys are made: their constructor reads the copy's character
        // filter and whether it has several lines.
        owner.CopySettingsTo(*copy_);
        copy_->SetFont(YStdFont::Large1);
        AddLayout<YLayoutTop>().AddControl(*copy_);
        YButton& close = Add<YButton>("Close", YButton::Standard::Close);
        close.isTabStop = false;
        close.MakeDefault();
        AddLayout<YLayoutBottom>().AddControl(close);
        YKeyboardControl& keys = Add<YKeyboardControl>("Keys", *copy_);
        SetClientControl(&keys);
        copy_->SetFocus();
    }

    void OnNotify() override
    {
        YEdit* const owner = owner_;
        // The edit may be gone before its window reports, and equal text must not count as a
        // change.
        if (owner && !(owner->GetText() == copy_->GetText())) {
            owner->SetText(copy_->GetText());
            owner->PostChanged();
        }
        YWindow::OnNotify();
    }

private:
    YWatch<YEdit> owner_;
    YEdit* copy_;
};

} // namespace

void YKeyboardControl::OpenFor(YEdit& edit)
{
    // The services own the window, so an earlier keyboard of this edit ends here and the tag holds
    // one at a time.
    edit.services.Remove(WindowTag);
    edit.services.Insert(WindowTag, std::make_unique<KeyboardWindow>(edit));
    KeyboardWindow& window = *edit.services.Find<KeyboardWindow>(WindowTag);
    window.MeasureWindow();
    const YPoint corner = edit.GetScreenPosition();
    const YSize size = edit.GetEffectiveSize();
    // Centred under the edit. One at x = 100 that is 200 wide puts a window of 600 at 100 + 100 -
    // 300 = -100, which the call then moves into the screen. The window is measured beforehand
    // because its width is needed here.
    window.GetDescriptor()->MoveWindowInsideScreen(
        {corner.x + size.width / 2 - window.GetSize().width / 2, corner.y + size.height});
    window.ShowModeless(&edit);
}

YKeyboardControl::YKeyboardControl(YControl* parent, const YString& name, YEdit& target)
    : YControl(parent, name), target_(&target), filter_(target.GetCharFilter()),
      returnArrow_(DrawArrow({{20, 1}, {20, 7}, {7, 7}}, 2, {{1, 7}, {8, 2.5}, {8, 11.5}}, {24, 12}, GetStyle())),
      backspaceArrow_(DrawArrow({{5, 2.5}, {19, 2.5}}, 1, {{0, 2.5}, {6, 0}, {6, 5}}, {20, 5}, GetStyle()))
{
    SetControlType(YControlType::Empty);
    isTabStop = false;
    isContainer = true;
    layoutRatio.y = 0;
    AddLayout<YLayoutHorizontal>();

    const int classes = filter_.GetClasses();
    // One kind of letter is enough for the whole section; AddKeyRow disables the keys that the
    // filter refuses.
    const bool hasLetters = classes & (YCharFilter::Letters | YCharFilter::HexadecimalLetters);
    const bool hasDigits = classes & YCharFilter::Digits;
    constexpr int Everything = YCharFilter::Digits | YCharFilter::Punctuation | YCharFilter::Others;
    const auto addSpace = [this] {
        GetLastLayout()->AddControl(Add<YSpacer>("spacer", YSize{SectionSpace, SectionSpace}));
    };
    if (hasLetters) {
        AddCapitalModes();
        AddLetters();
        addSpace();
    }
    if (hasDigits) {
        YControl& numbers = AddSection("Numbers", 3);
        if (!hasLetters)
            numbers.minimalClientSize.width = 150;
        for (const char* row : {"789", "456", "123", ".0-"})
            AddKeyRow(numbers, row);
    }
    addSpace();
    YControl& special = AddSection("SpecKeys2", 0);
    AddSpecialKey(special, "Backspace", MakeFace("BackSpace", backspaceArrow_), platform::KeyBackspace);
    AddSpecialKey(special, "Delete", {"Delete", YTextLayout::OneLine}, platform::KeyDelete);
    if (target.IsMultiLine())
        AddSpecialKey(special, "Tab", {"Tab", YTextLayout::OneLine}, platform::KeyTab);
    AddSpecialKey(special, "Enter", MakeFace("Enter", returnArrow_), platform::KeyReturn);
    // Compared with the full mask, since a plain & would be true for just one of the three
    // classes.
    if ((classes & Everything) == Everything) {
        addSpace();
        YControl& symbols = AddSection("SpecChar", 0);
        for (const char* row : {"+-/*=", ".,!?:", "`@#$%", "<>()~"})
            AddKeyRow(symbols, row);
    }
}

// Sections line up in the keyboard's last layout, the horizontal one, so no other may be added to
// the keyboard in between. Rows and special keys go into the vertical layout made here.
YControl& YKeyboardControl::AddSection(const char* name, int ratio)
{
    YContainer& section = Add<YContainer>(name);
    section.layoutRatio.x = ratio;
    section.AddLayout<YLayoutVertical>();
    GetLastLayout()->AddControl(section);
    return section;
}

void YKeyboardControl::AddCapitalModes()
{
    YControl& section = AddSection("SpecKeys1", 0);
    static constexpr struct {
        const char* name;
        const char* text;
    } Modes[] = {{"AutoCapsLock", " Auto Caps "}, {"CapsLock", " Caps Lock "}, {"NoCapsLock", " Disabled "}};
    for (const auto& [name, text] : Modes) {
        YCheckBox& box = section.Add<YCheckBox>(name, YSharedContentData(Translate(text), YTextLayout::OneLine));
        box.isTabStop = false;
        // name refers into Modes, so its address marks the first entry; with a copy in the loop
        // this would fail. The box is set before its handler is added, so HearMode doesn't run for
        // it.
        box.SetChecked(&name == &Modes[0].name);
        box.OnChange.AddHandler(*this, &YKeyboardControl::HearMode);
        modes_.Add(box);
        section.GetLastLayout()->AddControl(box);
    }
}

void YKeyboardControl::HearMode(const YOnNotifyParams& params)
{
    const YString& name = static_cast<YControl*>(params.sender)->GetID();
    capitals_ = name == "CapsLock" ? Capitals::Always : name == "NoCapsLock" ? Capitals::Never : Capitals::Automatic;
}

void YKeyboardControl::AddLetters()
{
    YControl& letters = AddSection("Letters", 10);
    AddKeyRow(letters, "QWERTYUIOP");
    AddKeyRow(letters, "ASDFGHJKL", 10, 10);
    AddKeyRow(letters, "ZXCVBNM", 20, 30);
    AddKeyRow(letters, " ", 30, 40);
}

void YKeyboardControl::AddKeyRow(YControl& section, const char* characters, int left, int right)
{
    YContainer& row = section.Add<YContainer>("");
    section.GetLastLayout()->AddControl(row);
    row.AddLayout<YLayoutOccupyBorder>(left, 0, right, 0);
    YLayout& keys = row.AddLayout<YLayoutHorizontal>();
    for (const char* character = characters; *character; ++character) {
        YSharedContentData face(YString::FromCharacter(static_cast<char16_t>(*character)), YTextLayout::OneLine);
        // The content is shared, so it is made unique before its borders change.
        face.MakeUnique().borders = KeyBorders;
        YButton& key = row.Add<YButton>("", face);
        key.SetFont(YStdFont::Large1);
        key.isTabStop = false;
        key.services.Insert(KeyTag, std::make_unique<Key>(Key{*character}));
        key.OnClick.AddHandler(*this, &YKeyboardControl::HearCharacter);
        key.SetEnabled(filter_.Accept(static_cast<char16_t>(*character)));
        keys.AddControl(key);
    }
}

void YKeyboardControl::AddSpecialKey(YControl& section, const char* name, const YSharedContentData& face, int code)
{
    YButton& key = section.Add<YButton>(name, face);
    key.isTabStop = false;
    key.services.Insert(KeyTag, std::make_unique<Key>(Key{code}));
    key.OnClick.AddHandler(*this, &YKeyboardControl::HearSpecialKey);
    section.GetLastLayout()->AddControl(key);
}

// --- Typing

// Where a sentence begins.
bool YKeyboardControl::TypesCapital() const
{
    if (capitals_ != Capitals::Automatic)
        return capitals_ == Capitals::Always;
    const YString& text = target_->GetText();
    const YEditText::Range selection = target_->GetSelection(); // what is typed takes its place
    // What counts is the last visible character before the place of typing. In "Hi. " with the
    // cursor at 4, before goes from 3, a space, to 2, the full stop: a capital. After "Hi " it
    // stops at the i: none. Empty text gives -1 and a capital.
    int before = (selection.IsEmpty() ? target_->GetCursorPosition() : selection.first) - 1;
    while (before >= 0 && text[before] <= ' ')
        --before;
    return before < 0 || text[before] == '.' || text[before] == '!' || text[before] == '?';
}

void YKeyboardControl::TypeCharacter(char16_t character)
{
    YSystemEvent event;
    event.kind = YSystemEvent::Character;
    event.character = character;
    target_->OnEvent(event);
}

void YKeyboardControl::HearCharacter(const YOnClickParams& params)
{
    if (!target_)
        return;
    const int key = GetKey(*params.sender);
    // Letter keys hold capitals; small letters lie 32 higher, so Q, 81, becomes q, 113. Other keys
    // are sent as they are.
    const bool isLetter = key >= 'A' && key <= 'Z';
    TypeCharacter(static_cast<char16_t>(isLetter && !TypesCapital() ? key + ('a' - 'A') : key));
}

void YKeyboardControl::HearSpecialKey(const YOnClickParams& params)
{
    YSystemEvent event;
    event.key = GetKey(*params.sender);
    if (event.key == platform::KeyTab)
        event.modifiers = platform::ControlKey;
    // A press needs both events, in this order. target_ is tested again after OnEvent, because
    // handling an event can end the edit.
    for (const YSystemEvent::Kind kind : {YSystemEvent::KeyDown, YSystemEvent::KeyUp}) {
        event.kind = kind;
        // What the edit has no use for is the window's, as from a real keyboard: Enter presses the default button.
        if (target_ && !target_->OnEvent(event) && target_)
            target_->GetWindow().RouteEvent(event);
    }
}
