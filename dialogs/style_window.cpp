#include "dialogs/style_window.h"

#include "core/exception.h"
#include "core/format.h"
#include "dialogs/message_dialog.h"
#include "graphs/color_button.h"
#include "gui/band_layouts.h"
#include "gui/grid_layout.h"
#include "gui/window_descriptor.h"
#include "gui/windows.h"
#include "streams/resource_container.h"
#include "streams/xml_item.h"
#include "styles/style_files.h"
#include "styles/style_link.h"
#include "styles/textured_style.h"
#include "values/unit_values.h"
#include "widgets/button.h"
#include "widgets/dialog_buttons.h"
#include "widgets/string_list.h"
#include "widgets/tracker.h"
#include "widgets/value_rows.h"

#include <array>

namespace {

constexpr double SmallestScale = 0.8;
constexpr double LargestScale = 2;
constexpr double ScaleStep = 0.1;
constexpr int ListWidth = 160;
constexpr int ColorHeight = 32;
constexpr const char* ColorNames[] = {"General control background", "Control title background", "Background of editors",
                                      "Highlight of selectors"};

// What is changed here shows at once in all windows; Cancel brings back what the window found.
class YTexturedStyleConfiguration final : public YWindow {
public:
    YTexturedStyleConfiguration(YControl* owner, YTexturedStyle& style)
        : YWindow(owner, "YTexturedStyleConfiguration", Translate("Style configuration")), style_(style),
          package_(style.GetPackage()), scaleX_(style.ResizeX), scaleY_(style.ResizeY), colors_(style.mainColors)
    {
        savesChildrenState = false;
        GetDescriptor()->closesOnFocusLoss = false;
        style.SaveConfiguration(saved_);
        const YDialogButtons buttons = YDialogButtons::CreateOkCancel(*this);
        buttons.second->OnClick.AddHandler(*this, &YTexturedStyleConfiguration::HearCancel);
        AddStyles();
        AddSize();
        AddColors();
    }

    bool HasChanged() const { return hasChanged_; }

private:
    void AddStyles()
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
        SelectPresentStyle();
        styles_->OnSelectionChange.AddHandler(*this, &YTexturedStyleConfiguration::HearStyle);
        panel.SetClientControl(styles_);
        AddLayout<YLayoutLeft>().AddControl(panel);
    }
    void AddSize()
    {
        YPanel& panel = Add<YPanel>("size", true);
        panel.SetCaption(Translate("Size"));
        panel.SetHelpText(
            Translate("<name>Size</name> makes everything wider (X) and higher (Y): for large screens and "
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
    void AddColors()
    {
        YPanel& panel = Add<YPanel>("colors", true);
        panel.SetCaption(Translate("Color settings"));
        panel.AddLayout<YLayoutGrid>(2, 0);
        for (size_t i = 0; i < colors_.size(); ++i) {
            YColorSelectButton& button = panel.Add<YColorSelectButton>(
                "maincoloreditor" + YString::FromInteger(static_cast<int>(i)), &colors_[i]);
            button.SetHelpText(
                Translate("<name>Color button</name> shows a color editor to configure particular color."));
            button.minimalClientSize.height = ColorHeight;
            button.OnChange.AddHandler(*this, &YTexturedStyleConfiguration::HearColor);
            AddLabeledControl(panel, {Translate(ColorNames[i]), YTextLayout::OneLine}, button);
        }
        SetClientControl(&panel);
    }

    void SelectPresentStyle()
    {
        if (const int index = styles_->IndexOfText(style_.GetDefinitionName()); index >= 0)
            styles_->SelectItem(index);
    }
    void Apply(const YXMLItem& configuration)
    {
        const YPointF before = {style_.ResizeX, style_.ResizeY};
        style_.LoadConfiguration(configuration);
        ShowStyle(before);
    }
    void ShowStyle(YPointF scaleBefore)
    {
        hasChanged_ = true;
        YWindows::Get()->RelayoutStyleUsers(style_, {style_.ResizeX / scaleBefore.x, style_.ResizeY / scaleBefore.y});
    }

    void HearStyle(const YOnNotifyParams&)
    {
        const YListBoxItem* const item = styles_->GetSelectedItem();
        if (!item)
            return;
        YXMLItem configuration;
        style_.SaveConfiguration(configuration);
        configuration.SetAttribute("Style", item->GetText());
        Apply(configuration);
        if (const YString message = style_.TakeLoadMessage(); !message.IsEmpty()) {
            SelectPresentStyle();
            YMessageDialogWindow::Error(this, message);
        }
    }
    void HearDragBegin(const YOnNotifyParams&) { isDragged_ = true; }
    void HearDragEnd(const YOnNotifyParams&)
    {
        isDragged_ = false;
        ApplySize();
    }
    void HearSize(const YOnNotifyParams&)
    {
        if (!isDragged_)
            ApplySize();
    }
    void ApplySize()
    {
        if (scaleX_ == style_.ResizeX && scaleY_ == style_.ResizeY)
            return;
        YXMLItem configuration;
        style_.SaveConfiguration(configuration);
        const YXMLItem before = configuration;
        configuration.SetAttributeDouble("ResizeX", scaleX_);
        configuration.SetAttributeDouble("ResizeY", scaleY_);
        Apply(configuration);
        const YSize least = GetMinimalSize();
        const YRect screen = GetDescriptor()->GetWorkArea();
        if (least.width <= screen.Width() && least.height <= screen.Height())
            return;
        Apply(before); // the buttons would be out of reach
        scaleX_ = style_.ResizeX;
        scaleY_ = style_.ResizeY;
        Refresh();
    }
    void HearColor(const YOnNotifyParams&)
    {
        YXMLItem configuration;
        style_.SaveConfiguration(configuration);
        for (size_t i = 0; i < colors_.size(); ++i)
            configuration.SetAttribute("maincolor" + YString::FromInteger(static_cast<int>(i)),
                                       colors_[i].ToHexString());
        Apply(configuration);
    }
    void HearCancel(const YOnClickParams&)
    {
        if (!hasChanged_)
            return;
        const YPointF before = {style_.ResizeX, style_.ResizeY};
        style_.LoadConfiguration(saved_);
        style_.SetPackage(package_); // its file may be gone
        style_.YBaseStyle::LoadConfiguration(saved_);
        style_.Initialize();
        ShowStyle(before);
    }

    YTexturedStyle& style_;
    YXMLItem saved_;
    std::shared_ptr<YResourceContainer> package_;
    YShared<double> scaleX_;
    YShared<double> scaleY_;
    std::array<YColor, 4> colors_;
    YListBox* styles_ = nullptr;
    bool hasChanged_ = false;
    bool isDragged_ = false;
};

} // namespace

void AddStyleWindow()
{
    StyleLink.editConfiguration = [](YBaseStyle& style, YControl* owner) {
        auto* const textured = dynamic_cast<YTexturedStyle*>(&style);
        if (!textured)
            return false;
        YTexturedStyleConfiguration window(owner, *textured);
        window.ShowModal(owner);
        return window.HasChanged();
    };
}
