/*
 * Lets people change a style while the editor is already showing it, and puts the old one back
 * unless they confirm with OK. The base window keeps the style's package and configuration from
 * when it was opened, and ShowModal restores them. Changes of colour, size or style end in
 * ShowStyle, which notes the change and has the users of the style laid out anew. The textured
 * window adds a list of styles and two size sliders, whose changes pass through Try, which undoes
 * at once what no longer fits the screen. AddStyleWindow installs the function that picks the
 * window for a style.
 */
#include "dialogs/style_window.h"

#include "core/exception.h"
#include "core/format.h"
#include "graphs/color_button.h"
#include "gui/band_layouts.h"
#include "gui/grid_layout.h"
#include "gui/static.h"
#include "gui/window_descriptor.h"
#include "gui/windows.h"
#include "streams/replacing_file.h"
#include "streams/resource_container.h"
#include "styles/style_files.h"
#include "styles/style_link.h"
#include "styles/textured_style.h"
#include "values/unit_values.h"
#include "widgets/button.h"
#include "widgets/dialog_buttons.h"
#include "widgets/dialog_link.h"
#include "widgets/string_list.h"
#include "widgets/tracker.h"
#include "widgets/value_rows.h"

#include <algorithm>

namespace {

// The sliders get these as limits and step: from 0.8 to 2 in steps of 0.1, with 1 as the default.
constexpr double SmallestScale = 0.8;
constexpr double LargestScale = 2;
constexpr double ScaleStep = 0.1;
constexpr int ListWidth = 160;
constexpr int WarningWidth = 290; // its lines break there
constexpr int ColorHeight = 32;
constexpr int SwatchSize = 24; // of each colour in the picture of a preset
// Indexed in step with the style's mainColors, so a further main colour needs a further name here.
constexpr const char* ColorNames[] = {"General control background", "Control title background", "Background of editors",
                                      "Highlight of selectors"};

// GetKey("maincolor", 2) gives "maincolor2". The keys name controls as well as attributes in
// configurations and presets, so another form would no longer find the colours in presets already
// stored.
YString GetKey(const char* name, size_t color)
{
    return name + YString::FromInteger(static_cast<int>(color));
}

std::optional<YString> ChooseDefinition(YControl& owner, bool saving, const char* caption)
{
    // The owner may be destroyed while the chooser is open. The answer is then empty even if a
    // file was chosen, so the handlers return without touching their members.
    const YControlWatch watch = &owner;
    YFileType type = {Translate("Style definition files"), {}};
    type.extensions.Add(StyleFileExtension);
    std::optional<YString> path =
        DialogLink.chooseFile(owner, saving, Translate(caption), {type}, "BaseStyleLoadDialog");
    return watch ? path : std::nullopt;
}

} // namespace

// --- Of any style

YBaseStyleConfiguration::YBaseStyleConfiguration(YControl* owner, YBaseStyle& style, bool withOwnControls)
    : YWindow(owner, "YBaseStyleConfiguration", Translate("Style configuration")),
      style_(style), shownScale_{style.ResizeX, style.ResizeY}, package_(style.GetPackage())
{
    savesChildrenState = false;
    GetDescriptor()->closesOnFocusLoss = false;
    // This and package_ are what ShowModal goes back to, so they must be taken before any control
    // can alter the style.
    style.SaveConfiguration(configuration_);
    const YDialogButtons buttons = YDialogButtons::CreateOkCancel(*this);
    // The textured window needs the OK and Cancel buttons too, but places the colours in a panel
    // of its own and has no definition files to load or save.
    if (!withOwnControls)
        return;

    // The place counts within the row of OK and Cancel: 0 and 1 put loading and saving ahead of
    // them.
    const auto addButton = [&](int place, const char* name, const char* text, const char* help,
                               void (YBaseStyleConfiguration::*handler)(const YOnClickParams&)) {
        YButton& button = Add<YButton>(name, YSharedContentData(Translate(text), YTextLayout::OneLine));
        button.SetHelpText(Translate(help));
        button.OnClick.AddHandler(*this, handler);
        buttons.layout.InsertControl(place, button);
    };
    addButton(0, "loaddef", "Load definition", "<name>Load definition button</name> loads style resource from a file.",
              &YBaseStyleConfiguration::HearLoadDefinition);
    addButton(1, "savedef", "Save definition",
              "<name>Save definition button</name> saves current style resource into a file.",
              &YBaseStyleConfiguration::HearSaveDefinition);
    AddColors(*this, 2);
}

YBaseStyleConfiguration::~YBaseStyleConfiguration() = default;

// Any answer but OK counts as cancelling, including closing the window in another way. Since the
// changes are already visible, undoing means restoring the style and laying everything out once
// more. Without a change that work is skipped.
int YBaseStyleConfiguration::ShowModal(YControl* owner)
{
    const int answer = YWindow::ShowModal(owner);
    if (hasChanged_ && answer != static_cast<int>(YModalValue::OK)) {
        style_.Restore(package_, configuration_);
        ShowStyle();
    }
    return answer;
}

void YBaseStyleConfiguration::AddColors(YControl& panel, int colorsInRow)
{
    presets_ = PresetButtons.addPresetButtons(panel, *this, "ybasestyleconfiguration", false);
    // A colour takes two cells, its label and its button, so two colours in a row make four
    // columns.
    panel.AddLayout<YLayoutGrid>(2 * colorsInRow, 0);
    for (size_t i = 0; i < style_.mainColors.size(); ++i) {
        // The button edits the style's colour in place. When HearColor is called, the new value
        // already stands in mainColors.
        YColorSelectButton& button = panel.Add<YColorSelectButton>(GetKey("maincoloreditor", i), &style_.mainColors[i]);
        button.SetHelpText(Translate("<name>Color button</name> shows a color editor to configure particular color."));
        button.minimalClientSize.height = ColorHeight;
        button.OnChange.AddHandler(*this, &YBaseStyleConfiguration::HearColor);
        AddLabeledControl(panel, {Translate(ColorNames[i]), YTextLayout::OneLine}, button);
    }
}

void YBaseStyleConfiguration::Apply(const YXMLItem& configuration)
{
    // The qualified name calls the base version even for a textured style, whose own
    // LoadConfiguration, used by HearStyle, is passed over here. Initialize then has to follow
    // before the style is shown.
    style_.YBaseStyle::LoadConfiguration(configuration);
    style_.Initialize();
    ShowStyle();
}

void YBaseStyleConfiguration::ShowStyle()
{
    hasChanged_ = true;
    // Users of the style are told the ratio of new to old scale, not the scale itself. Going from
    // 1 to 1.5 gives 1.5, and going back gives 1 / 1.5, about 0.67. The exchange remembers the new
    // scale for the next call, so every change of scale has to come through here or the next ratio
    // is wrong.
    const YPointF before = std::exchange(shownScale_, {style_.ResizeX, style_.ResizeY});
    YWindows::Require().RelayoutStyleUsers(style_, {shownScale_.x / before.x, shownScale_.y / before.y});
}

// Starts from the style's whole configuration and overwrites just the colours, so that loading it
// keeps the other settings, such as the scale.
void YBaseStyleConfiguration::ApplyMainColors()
{
    YXMLItem configuration;
    style_.SaveConfiguration(configuration);
    for (size_t i = 0; i < style_.mainColors.size(); ++i)
        configuration.SetAttribute(GetKey("maincolor", i), style_.mainColors[i].ToHexString());
    Apply(configuration);
}

void YBaseStyleConfiguration::HearColor(const YOnNotifyParams&)
{
    ApplyMainColors();
}

void YBaseStyleConfiguration::HearLoadDefinition(const YOnClickParams&)
{
    const std::optional<YString> path = ChooseDefinition(*this, false, "Load style definition");
    if (!path)
        return;
    try {
        YStdFileStream file(*path, YFileMode::Read);
        // A loaded definition replaces resources, not just attributes. This is why cancelling
        // needs the package from the beginning as well as the configuration.
        style_.LoadResources(file);
        style_.Initialize();
        ShowStyle();
    } catch (const YException&) {
        DialogLink.showError(*this, Translate("Error loading specified style definition."));
    }
}

void YBaseStyleConfiguration::HearSaveDefinition(const YOnClickParams&)
{
    const std::optional<YString> path = ChooseDefinition(*this, true, "Save style definition");
    if (!path)
        return;
    try {
        YReplacingFile file(*path);
        style_.SaveResources(file);
        // Reached only if SaveResources has not thrown, so a half-written definition is never
        // committed.
        file.Commit();
    } catch (const YException&) {
        DialogLink.showError(*this, Translate("Error saving specified style definition."));
    }
}

// --- Presets of the colours

bool YBaseStyleConfiguration::StorePresetData(YXMLItem& item)
{
    for (size_t i = 0; i < style_.mainColors.size(); ++i)
        item.SetAttribute(GetKey("value", i), style_.mainColors[i].ToHexString());
    return true;
}

bool YBaseStyleConfiguration::LoadPresetData(const YXMLItem& item)
{
    bool hasColors = false;
    for (size_t i = 0; i < style_.mainColors.size(); ++i) {
        // A preset may hold just some of the colours; the others stay as they are.
        // GetCachedAttribute takes no name and relies on the HasAttribute call just before it, so
        // no other lookup may come between them.
        if (!item.HasAttribute(GetKey("value", i)))
            continue;
        style_.mainColors[i] = ParseHexColor(item.GetCachedAttribute());
        hasColors = true;
    }
    // Applied once after the loop, so that the layout is not redone for each colour. A preset
    // without any colour changes nothing and returns false.
    if (hasColors)
        ApplyMainColors();
    return hasColors;
}

// One known colour is enough, the same condition under which LoadPresetData succeeds.
bool YBaseStyleConfiguration::IsOwnPreset(const YXMLItem& settings) const
{
    for (size_t i = 0; i < style_.mainColors.size(); ++i) {
        if (settings.HasAttribute(GetKey("value", i)))
            return true;
    }
    return false;
}

bool YBaseStyleConfiguration::DrawPresetPicture(const YXMLItem& preset, YBitmap& picture) const
{
    const int count = static_cast<int>(style_.mainColors.size());
    const YSize swatch = {GetStyle().ScaleX(SwatchSize), GetStyle().ScaleY(SwatchSize)};
    picture.SetSize(count * swatch.width, swatch.height);
    for (int i = 0; i < count; ++i) {
        const YString text = preset.GetAttribute(GetKey("value", static_cast<size_t>(i)));
        // Each colour fills its own block of columns: with swatches 24 wide, the third covers
        // columns 48 to 71. Alpha is set to 255 so that a translucent colour still shows fully.
        for (int y = 0; y < swatch.height; ++y)
            std::fill_n(picture.GetRow(y) + i * swatch.width, swatch.width, ParseHexColor(text).WithAlpha(255));
    }
    return true;
}

// --- Of the textured one

YTexturedStyleConfiguration::YTexturedStyleConfiguration(YControl* owner, YTexturedStyle& style)
    : YBaseStyleConfiguration(owner, style, false), style_(style), scaleX_(style.ResizeX), scaleY_(style.ResizeY)
{
    minimalClientSize.width = WarningWidth;
    isAsWideAsText = true;
    // The sliders work on scaleX_ and scaleY_, copies of the style's scale, so moving them changes
    // nothing until ApplySize.
    AddStyles();
    YStaticMultiLine& warning = Add<YStaticMultiLine>(
        "warning", Translate("When you select different style, size of most control will change. However some of the "
                             "properties cannot be adjusted correctly, so the style will be fully updated after you "
                             "restart the application."));
    warning.isPlastic = true;
    AddLayout<YLayoutTop>().AddControl(warning);
    AddSize();
    YPanel& colors = Add<YPanel>("colors", true);
    colors.SetCaption(Translate("Color settings"));
    AddColors(colors, 1);
    SetClientControl(&colors);
}

void YTexturedStyleConfiguration::AddStyles()
{
    YPanel& panel = Add<YPanel>("available", true);
    panel.SetCaption(Translate("Available styles"));
    panel.SetHelpText(Translate("<name>Available styles</name> change the look of the editor, never the sound."));
    styles_ = &panel.Add<YListBox>("styles");
    styles_->minimalClientSize.width = ListWidth;
    styles_->usesParentHelp = true;
    const YStringList names = ListStyles();
    for (int i = 0; i < names.Count(); ++i)
        styles_->Append<YStringListBoxItem>(names[i], i);
    // Selected before the handler is attached, so that filling the list does not count as a
    // choice.
    SelectPresentStyle();
    styles_->OnSelectionChange.AddHandler(*this, &YTexturedStyleConfiguration::HearStyle);
    panel.SetClientControl(styles_);
    AddLayout<YLayoutLeft>().AddControl(panel);
}

void YTexturedStyleConfiguration::AddSize()
{
    YPanel& panel = Add<YPanel>("size", true);
    panel.SetCaption(Translate("Size"));
    panel.SetHelpText(Translate("<name>Size</name> makes everything wider (X) and higher (Y): for large screens and "
                                "tired eyes."));
    panel.AddLayout<YLayoutGrid>(2, 0);
    const auto add = [&](const char* name, const char* label, YShared<double>& scale) {
        YTracker& slider = panel.Add<YTracker>(name);
        auto value = std::make_unique<YValueStepPercents>(&scale, ScaleStep, SmallestScale, LargestScale);
        value->defaultValue = 1;
        slider.TakeValue(std::move(value));
        slider.usesParentHelp = true;
        // While it is dragged it must not grow under the pointer. Wheel and keys count at once.
        slider.OnGestureBegin.AddHandler(*this, &YTexturedStyleConfiguration::HearDragBegin);
        slider.OnGestureEnd.AddHandler(*this, &YTexturedStyleConfiguration::HearDragEnd);
        slider.OnChange.AddHandler(*this, &YTexturedStyleConfiguration::HearSize);
        AddLabeledControl(panel, {label, YTextLayout::OneLine}, slider);
    };
    add("resizex", "X", scaleX_);
    add("resizey", "Y", scaleY_);
    AddLayout<YLayoutTop>().AddControl(panel);
}

// A definition that is not in the list leaves the selection alone.
void YTexturedStyleConfiguration::SelectPresentStyle()
{
    if (const int index = styles_->IndexOfText(style_.GetDefinitionName()); index >= 0)
        styles_->SelectItem(index);
}

void YTexturedStyleConfiguration::HearStyle(const YOnNotifyParams&)
{
    const YListBoxItem* const item = styles_->GetSelectedItem();
    // Also ends the matter when SelectPresentStyle, called below, causes another notification: the
    // names are then equal.
    if (!item || item->GetText() == style_.GetDefinitionName())
        return;
    Try([&](YXMLItem& configuration) {
        configuration.SetAttribute("Style", item->GetText());
        style_.LoadConfiguration(configuration);
        ShowStyle();
    });
    // Try may have gone back to the former style, so the list is set to the one really in use. The
    // message is fetched after that, whether or not the new style was kept.
    SelectPresentStyle();
    if (const YString message = style_.TakeLoadMessage(); !message.IsEmpty())
        DialogLink.showError(*this, message);
}

// HearSize ignores the changes during a drag, so the whole drag is applied here in one go.
void YTexturedStyleConfiguration::HearDragEnd(const YOnNotifyParams&)
{
    isDragged_ = false;
    ApplySize();
}

void YTexturedStyleConfiguration::HearSize(const YOnNotifyParams&)
{
    if (!isDragged_)
        ApplySize();
}

// Asks for the least size under the style now in force, so the change must already have been
// shown. Exactly filling the work area still counts as fitting.
bool YTexturedStyleConfiguration::FitsScreen()
{
    const YSize least = GetMinimalSize();
    const YRect screen = GetDescriptor()->GetWorkArea();
    return least.width <= screen.Width() && least.height <= screen.Height();
}

// Makes a change on trial. The function gets a copy of the configuration, so "before" stays intact
// for going back. It is undone if the window would outgrow the screen or if a YException is
// thrown. If that happened before ShowStyle ran, shownScale_ still holds the old scale and the
// ratio after restoring is 1.
void YTexturedStyleConfiguration::Try(const std::function<void(YXMLItem&)>& change)
{
    const std::shared_ptr<YResourceContainer> package = style_.GetPackage();
    YXMLItem before;
    style_.SaveConfiguration(before);
    YXMLItem configuration = before;
    try {
        change(configuration);
        if (FitsScreen())
            return;
    } catch (const YException&) {
        // One of its pictures would be too large.
    }
    style_.Restore(package, before); // else the buttons would be out of reach
    ShowStyle();
}

void YTexturedStyleConfiguration::ApplySize()
{
    // Spares a costly layout when the sliders return to where they began, and ends a repeated call
    // after the values are read back below.
    if (scaleX_ == style_.ResizeX && scaleY_ == style_.ResizeY)
        return;
    Try([this](YXMLItem& configuration) {
        configuration.SetAttributeDouble("ResizeX", scaleX_);
        configuration.SetAttributeDouble("ResizeY", scaleY_);
        Apply(configuration);
    });
    // Read back because Try may have undone the change. If X goes from 1 to 1.6 and the window
    // does not fit, the style is at 1 again and the slider must return there too.
    scaleX_ = style_.ResizeX;
    scaleY_ = style_.ResizeY;
    Refresh();
}

void AddStyleWindow()
{
    StyleLink.editConfiguration = [](YBaseStyle& style, YControl* owner) {
        // The window is a temporary of the calling statement and lives until HasChanged has been
        // read. Taking it as the base type lets both kinds share this code.
        const auto show = [owner](YBaseStyleConfiguration&& window) {
            window.ShowModal(owner);
            return window.HasChanged();
        };
        // The textured style must be tested first, as the general window would accept it as well.
        if (auto* const textured = dynamic_cast<YTexturedStyle*>(&style))
            return show(YTexturedStyleConfiguration(owner, *textured));
        return show(YBaseStyleConfiguration(owner, style));
    };
}
