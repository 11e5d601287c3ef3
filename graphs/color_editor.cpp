/*
 * Edits one colour that is held in two forms at once, as red, green, blue and alpha and as hue,
 * saturation and value. The sliders are bound to these shared numbers and write into them
 * directly; a handler then works out the other form, through SetColor or TakeHSV. Both forms are
 * kept because hue and saturation cannot be regained from black or grey. SetColor only refreshes
 * what is shown, whereas Tell also posts the change, so a caller can set a colour without an
 * event.
 */
#include "graphs/color_editor.h"

#include "core/clipboard.h"
#include "core/exception.h"
#include "core/format.h"
#include "graphs/color_button.h"
#include "gui/band_layouts.h"
#include "gui/control_style.h"
#include "gui/grid_layout.h"
#include "gui/static.h"
#include "streams/xml_item.h"
#include "values/unit_values.h"
#include "widgets/edit.h"
#include "widgets/tracker.h"
#include "widgets/value_rows.h"

namespace {

constexpr int SliderWidth = 140; // with room for the number beside it
constexpr int ShownHeight = 24;  // of the colour itself, at least
constexpr YSize PresetPictureSize = {48, 24};
// Copying and pasting have to register the same name to find each other's data.
constexpr const char* ClipboardFormat = "ArbenloColor";
constexpr const char* ChannelNames[] = {"Hue", "Saturation", "Value"};
constexpr YColor QuickColors[] = {
    {128, 128, 128}, {255, 0, 0},     {255, 255, 0}, {0, 255, 0},  {0, 255, 255}, {0, 0, 255},
    {255, 0, 255},   {255, 255, 255}, {0, 0, 0},     {128, 0, 0},  {128, 128, 0}, {0, 128, 0},
    {0, 128, 128},   {0, 0, 128},     {128, 0, 128}, {64, 64, 64},
};

} // namespace

YColorEditor::YColorEditor(YControl* parent, const YString& name, YColor color) : YPanel(parent, name, true)
{
    isTabStop = false;
    // LoadState asks for this as well: while it is false, a stored colour is not taken back.
    savesChildrenState = false;
    minimalClientSize.height = ShownHeight;
    SetCaption(Translate("Color"));
    AddCaptionButtons();
    presets_ = PresetButtons.addPresetButtons(*this, *this, "ycolor", true);
    AddQuickColors();

    field_ = &Add<YColorEditorField>("field");
    field_->OnChange.AddHandler(*this, &YColorEditor::HearField);
    AddLayout<YLayoutLeft>().AddControl(*field_);

    // Two columns, filled in the order of the calls, so each label has to be added right before
    // its control.
    YLayoutGrid& grid = AddLayout<YLayoutGrid>(2, 0);
    const auto addLabel = [&](const char* text) {
        YStatic& label = Add<YStatic>("label", YSharedContentData(Translate(text), YTextLayout::OneLine));
        label.layoutRatio.x = 0;
        grid.AddControl(label);
    };
    const struct {
        const char* name;
        YShared<int>* channel;
    } channels[] = {{"Red", &red_}, {"Green", &green_}, {"Blue", &blue_}, {"Alpha", &alpha_}};
    for (const auto& [text, channel] : channels) {
        addLabel(text);
        AddSlider(grid, text, *channel, &YColorEditor::HearChannel);
    }
    // In the order of ChannelNames. HearChoice passes the position on to the field as the number
    // of the channel, so the order there has to be the same.
    YShared<int>* const hsv[] = {&hue_, &saturation_, &value_};
    for (int i = 0; i < 3; ++i) {
        YCheckBox& box = Add<YCheckBox>("label", YSharedContentData(Translate(ChannelNames[i]), YTextLayout::OneLine));
        box.layoutRatio.x = 0;
        // Hue is chosen at first. The state is set before the handler is attached, so HearChoice
        // does not run while the editor is still being built.
        box.SetState(i == 0 ? YCheckBoxState::On : YCheckBoxState::Off);
        choice_.Add(box);
        box.OnChange.AddHandler(*this, &YColorEditor::HearChoice);
        choices_.push_back(&box);
        grid.AddControl(box);
        AddSlider(grid, ChannelNames[i], *hsv[i], &YColorEditor::HearHSV);
    }
    addLabel("Hex");
    digits_ = &Add<YEdit>("hex");
    digits_->OnEnter.AddHandler(*this, &YColorEditor::HearDigits);
    grid.AddControl(*digits_);
    // Comes last because Show, which it calls, uses the field, the sliders and the digits.
    SetColor(color);
}

YColorEditor::~YColorEditor()
{
    // The preset buttons were given this editor to work with, so they go first, while it is still
    // whole.
    presets_.reset();
}

void YColorEditor::AddCaptionButtons()
{
    captionButtons_.Add("copy", YStdIcon::ClipboardCopy,
                        Translate("<name><img icon=clipboardcopy> button</name> copies the colour, so that you can "
                                  "paste it in another place."),
                        *this, &YColorEditor::HearCopy);
    captionButtons_.Add("paste", YStdIcon::ClipboardPaste,
                        Translate("<name><img icon=clipboardpaste> button</name> takes the colour that was copied."),
                        *this, &YColorEditor::HearPaste);
}

void YColorEditor::AddQuickColors()
{
    // Sixteen colours in eight columns make two rows.
    YLayoutGrid& grid = AddLayout<YLayoutGrid>(8, 0);
    for (const YColor color : QuickColors) {
        YColorButton& button = Add<YColorButton>("", color);
        button.OnClick.AddHandler(*this, &YColorEditor::HearQuickColor);
        grid.AddControl(button);
    }
}

void YColorEditor::AddSlider(YLayout& grid, const char* name, YShared<int>& channel, Handler handler)
{
    YTracker& slider = Add<YTracker>(name);
    // The slider works on the member itself, so by the time a handler runs the new number is
    // already there. Hue too runs from 0 to 255, not in degrees.
    auto value = std::make_unique<YValueNumber<int>>(&channel, 0, 255);
    value->defaultValue = 128;
    slider.TakeValue(std::move(value));
    slider.minimalClientSize.width = SliderWidth;
    slider.usesParentHelp = true;
    slider.OnChange.AddHandler(*this, handler);
    sliders_.push_back(&slider);
    grid.AddControl(slider);
}

// --- The colour

YColor YColorEditor::GetEditedColor() const
{
    // Nothing is cut off by the casts as long as the numbers stay between 0 and 255, which the
    // range of the sliders and the bytes taken in SetColor ensure.
    return {static_cast<uint8_t>(red_), static_cast<uint8_t>(green_), static_cast<uint8_t>(blue_),
            static_cast<uint8_t>(alpha_)};
}

void YColorEditor::SetColor(YColor color)
{
    red_ = color.red;
    green_ = color.green;
    blue_ = color.blue;
    alpha_ = color.alpha;
    const YColor::HSV hsv = color.GetHSV();
    value_ = hsv.value;
    // Black has no saturation, and neither black nor grey has a hue, so the former ones stay. Grey
    // 128 sets value to 128 and saturation to 0 but leaves the hue, and the slider for it does not
    // jump.
    if (hsv.value != 0)
        saturation_ = hsv.saturation;
    if (hsv.value != 0 && hsv.saturation != 0)
        hue_ = hsv.hue;
    Show();
}

// Pasted ones may come with a "#". Without any the colour stays.
void YColorEditor::TakeDigits()
{
    YString text = digits_->GetText();
    text.Trim();
    // Only a "#" at the very start is dropped: " #FF8000 " is read as FF8000.
    if (text.Find(u'#') == 0)
        text = text.Mid(1);
    int digitCount = 0;
    // The number itself is not needed, only how many digits could be read. With none the colour is
    // left alone.
    text.ToInteger(16, &digitCount);
    if (digitCount > 0)
        SetColor(ParseHexColor(text));
}

void YColorEditor::TakeHSV(const YColor::HSV& hsv)
{
    // The three numbers are kept as given and not worked out again from the new colour, which
    // would lose hue and saturation at value 0 and could shift them by rounding. Alpha is not
    // touched.
    hue_ = hsv.hue;
    saturation_ = hsv.saturation;
    value_ = hsv.value;
    YColor color = GetEditedColor();
    color.SetHSV(hsv);
    red_ = color.red;
    green_ = color.green;
    blue_ = color.blue;
}

void YColorEditor::Show()
{
    // The sliders look at the shared numbers and need only a refresh; the field and the digits
    // hold copies and have to be given the new ones.
    for (YControl* const slider : sliders_)
        slider->Refresh();
    field_->SetHSV(GetHSV());
    digits_->SetText(GetEditedColor().ToHexString());
    Invalidate();
}

void YColorEditor::Tell()
{
    Show();
    PostChanged();
}

// The room that is left shows the colour; texts never lie on it.
void YColorEditor::Paint(YDrawer& drawer)
{
    drawer.FillRectangle(GetClientRect(), GetEditedColor(), YColorOp::Alphablend);
}

// --- What a person does

void YColorEditor::HearChannel(const YOnNotifyParams&)
{
    // This looks as if it changed nothing, but the slider has already written its channel, and
    // SetColor works out hue, saturation and value from it.
    SetColor(GetEditedColor());
    Tell();
}

void YColorEditor::HearHSV(const YOnNotifyParams&)
{
    // The reverse of HearChannel: the slider has changed one of the three numbers, and red, green
    // and blue follow from them.
    TakeHSV(GetHSV());
    Tell();
}

void YColorEditor::HearField(const YOnNotifyParams&)
{
    TakeHSV(field_->GetHSV());
    Tell();
}

void YColorEditor::HearQuickColor(const YOnClickParams& params)
{
    SetColor(static_cast<YColorButton*>(params.sender)->GetShownColor());
    Tell();
}

void YColorEditor::HearDigits(const YOnNotifyParams&)
{
    // Tell follows even if no digits could be read. It writes the current colour back over the
    // text, so the two agree again.
    TakeDigits();
    Tell();
}

void YColorEditor::HearChoice(const YOnNotifyParams&)
{
    // The position in choices_ is the number of the channel. Boxes that have just been switched
    // off are passed over.
    for (size_t i = 0; i < choices_.size(); ++i) {
        if (choices_[i]->GetState() == YCheckBoxState::On)
            field_->SetActiveChannel(static_cast<int>(i));
    }
}

void YColorEditor::HearCopy(const YOnItemParams<YCaptionButton*>&)
{
    YXMLItem item("YColor");
    item.SetText(GetEditedColor().ToHexString());
    item.SaveToClipboard(YClipboard::RegisterFormat(ClipboardFormat));
}

void YColorEditor::HearPaste(const YOnItemParams<YCaptionButton*>&)
{
    YXMLItem item;
    try {
        item.LoadFromClipboard(YClipboard::RegisterFormat(ClipboardFormat));
    } catch (const YException&) {
        return; // no colour was copied
    }
    // Reached only when loading has succeeded, so a clipboard without a colour changes nothing and
    // posts nothing.
    SetColor(ParseHexColor(item.GetText()));
    Tell();
}

// --- Descriptions, states and presets

void YColorEditor::LoadFromXml(const YXMLItem& element)
{
    YPanel::LoadFromXml(element);
    if (element.HasAttribute("color"))
        SetColor(ParseHexColor(element.GetCachedAttribute()));
}

bool YColorEditor::SaveState(YXMLItem& element)
{
    YPanel::SaveState(element);
    element.SetAttribute("color", GetEditedColor().ToHexString());
    return true;
}

void YColorEditor::LoadState(const YXMLItem& element)
{
    YPanel::LoadState(element);
    if (!savesChildrenState)
        return;
    if (element.HasAttribute("color"))
        SetColor(ParseHexColor(element.GetCachedAttribute()));
    // The boxes may have come back with another choice than the one the field shows, so it is told
    // here directly.
    HearChoice({});
}

bool YColorEditor::StorePresetData(YXMLItem& item)
{
    item.SetAttribute("value", GetEditedColor().ToHexString());
    return true;
}

bool YColorEditor::LoadPresetData(const YXMLItem& item)
{
    // Refused before anything is changed, so settings without a value leave the colour as it was.
    if (!item.HasAttribute("value"))
        return false;
    SetColor(ParseHexColor(item.GetCachedAttribute()));
    // Unlike the colour from a description or a state, a preset counts as a change that listeners
    // have to hear of.
    Tell();
    return true;
}

bool YColorEditor::IsOwnPreset(const YXMLItem& settings) const
{
    // Signal generators have a value as well.
    return settings.HasAttribute("value") && !settings.HasAttribute("Mode") && !settings.HasAttribute("Smoothness");
}

bool YColorEditor::DrawPresetPicture(const YXMLItem& preset, YBitmap& picture) const
{
    picture.SetSize(GetStyle().ScaleX(PresetPictureSize.width), GetStyle().ScaleY(PresetPictureSize.height));
    // Opaque whatever the preset's alpha is, or a transparent colour could not be seen in the
    // list.
    picture.Fill(ParseHexColor(preset.GetAttribute("value")).WithAlpha(255));
    return true;
}
