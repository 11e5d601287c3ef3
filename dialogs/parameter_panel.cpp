/*
 * Keeps a panel of controls in step with the parameters of a hosted module. SetPlugin clears the
 * old controls, lets YParameterPanelBuilder make new ones and then registers the panel with the
 * host. A person's change arrives in one of the Hear methods and goes through Tell to the module,
 * the automation, the advanced panel and the listener; a change from outside comes in through
 * RefreshBoundParameter or Actualise. Parameter indices tie it together, as controls_ and
 * captionButtons_ have a slot for each parameter. The advanced panel is a second object of the
 * same class that shares the host but doesn't register with it.
 */
#include "dialogs/parameter_panel.h"

#include "core/format.h"
#include "dialogs/advanced_settings_window.h"
#include "dialogs/parameter_panel_builder.h"
#include "gui/band_layouts.h"
#include "widgets/button.h"
#include "widgets/edit.h"
#include "widgets/value_control.h"

#include <algorithm>

YPluginParameters::YPluginParameters(YControl* parent, const YString& name, bool withBackground)
    : YPanel(parent, name, withBackground), content_(&Add<YContainer>("fillcontainer"))
{
    SetClientControl(content_);
}

YPluginParameters::~YPluginParameters()
{
    // Signs off from the host while the members are still alive. Passing the present kind makes
    // this a no-op when there is no host.
    SetPlugin(nullptr, kind_);
}

void YPluginParameters::SetPlugin(YPluginHost* host, YValueControlKind kind)
{
    // A change of kind alone also rebuilds everything, since the builder picks controls and layout
    // by it.
    if (host == host_ && kind == kind_)
        return;
    const YWindowUpdateGuard guard(*this);
    RemoveControls();
    host_ = host;
    kind_ = kind;
    if (!host)
        return;
    // The controls exist before the host learns of the panel, so whatever it refreshes from then
    // on finds them.
    Build(false);
    AddModuleSettings();
    host->panel = this;
    host->OnModuleChange.AddHandler(*this, &YPluginParameters::HearModule);
    host->NotifyEditorOpened(this);
}

// The order matters: ending gestures and signing off both need host_, so it is cleared last. Every
// list of control pointers is emptied before the controls themselves are deleted.
void YPluginParameters::RemoveControls()
{
    for (const int index : std::exchange(touched_, {}))
        TellOfTouch(index, false); // who dies in a drag can't tell its end
    // The advanced panel shares host_ without being host_->panel, so it skips this and can't sign
    // off the main panel.
    if (host_ && host_->panel == this) {
        host_->NotifyEditorClosed(this);
        host_->OnModuleChange.RemoveHandlersOf(*this);
        host_->panel = nullptr;
    }
    advanced_.reset();
    if (moduleSettings_)
        RemoveHintSource(*moduleSettings_);
    moduleSettings_.reset();
    groups_.clear();
    controls_.clear();
    content_->DeleteChildren();
    // The groups hold these buttons as hint sources, so the buttons are destroyed only after the
    // groups.
    captionButtons_.clear();
    host_ = nullptr;
}

void YPluginParameters::Build(bool isAdvanced)
{
    const YArray<YPluginParameterInfo*>& parameters = host_->GetPlugin()->parameters;
    // One slot for each parameter, shown or not, so that a parameter's index is also its slot.
    // With four parameters of which only number 2 has a control, slots 0, 1 and 3 stay null.
    controls_.assign(static_cast<size_t>(parameters.Count()), nullptr);
    captionButtons_.resize(controls_.size());
    YParameterPanelBuilder builder(*content_, kind_);
    builder.Build(parameters, isAdvanced);
    for (const YParameterPanelBuilder::Made& made : builder.made) {
        const auto place = static_cast<size_t>(made.index);
        controls_[place] = made.control;
        if (made.captionButton)
            captionButtons_[place].reset(made.captionButton);
        if (made.captionButton)
            made.captionButton->OnClick.AddHandler(*this, &YPluginParameters::HearCaption);
        if (made.isGroup) {
            // Only groups with a switch are kept, as UpdateEnabled has nothing to read for the
            // others.
            if (made.captionButton)
                groups_.push_back({made.control, made.index});
            continue;
        }
        if (auto* const value = dynamic_cast<YControlValue*>(made.control)) {
            value->OnGestureBegin.AddHandler(*this, &YPluginParameters::HearGestureBegin);
            value->OnGestureEnd.AddHandler(*this, &YPluginParameters::HearGestureEnd);
        }
        // The cast relies on the builder, which makes a YButton for each action it shows.
        if (parameters[made.index]->kind == YPluginParameterInfo::Action)
            static_cast<YButton*>(made.control)->OnClick.AddHandler(*this, &YPluginParameters::HearClick);
        else if (made.control)
            made.control->OnChange.AddHandler(*this, &YPluginParameters::Hear);
    }
    UpdateEnabled();
    // The advanced panel returns here, so it never makes a further one of its own.
    if (isAdvanced || !builder.hasAdvanced)
        return;
    advanced_ = std::make_unique<YPluginParameters>(nullptr, host_->name + "Advanced", true);
    advanced_->InitWindow(this, Translate("Advanced settings"), false, {0, 0}, {1, 1});
    advanced_->savesChildrenState = false;
    // Set directly, because SetPlugin would register the second panel with the host in place of
    // this one.
    advanced_->host_ = host_;
    advanced_->kind_ = kind_;
    // A change in the advanced window refreshes the same parameter here and then reaches this
    // panel's listener, so an owner has to listen in one place only.
    advanced_->onChange = [this](int index) {
        RefreshBoundParameter(index);
        if (onChange)
            onChange(index);
    };
    advanced_->Build(true);
    YButton& button = content_->Add<YButton>("AdvancedButton",
                                             YSharedContentData(Translate("Advanced settings"), YTextLayout::OneLine));
    button.SetFont(YStdFont::Large3);
    button.OnClick.AddHandler(*this, &YPluginParameters::HearAdvanced);
    content_->AddLayout<YLayoutTop>().AddControl(button);
}

void YPluginParameters::ShowAdvanced()
{
    if (advanced_)
        advanced_->ShowModeless(this);
}

// The sound's modules can't make controls.
void YPluginParameters::AddModuleSettings()
{
    if (!dynamic_cast<YDynamicsAudioEffectPlugin*>(host_->GetPlugin()))
        return;
    moduleSettings_ =
        std::make_unique<YCaptionButton>("Settings", YSharedContentData(Translate("Settings"), YTextLayout::OneLine));
    moduleSettings_->helpText = Translate("<name>Settings button</name> shows additional dynamics detector settings.");
    moduleSettings_->OnClick.AddHandler(*this, &YPluginParameters::HearModuleSettings);
    AddHintSource(*moduleSettings_);
}

void YPluginParameters::HearModuleSettings(const YOnItemParams<YCaptionButton*>&)
{
    // The cast is valid because AddModuleSettings makes the button only after testing for this
    // type.
    auto& module = static_cast<YDynamicsAudioEffectPlugin&>(*host_->GetPlugin());
    YAdvancedSettingsWindow(this, module).ShowModal(this);
}

YControl* YPluginParameters::GetControl(int index) const
{
    return index >= 0 && index < static_cast<int>(controls_.size()) ? controls_[static_cast<size_t>(index)] : nullptr;
}

// --- A person's changes

int YPluginParameters::IndexOf(const void* sender) const
{
    const auto found = std::find_if(controls_.begin(), controls_.end(),
                                    [sender](const YControl* control) { return control && control == sender; });
    return found == controls_.end() ? -1 : static_cast<int>(found - controls_.begin());
}

// Takes a change to everyone concerned, the module first, so that the later ones meet its updated
// state. The callback comes last, since nothing here touches the panel after it. An index of -1,
// for an unknown sender, is ignored.
void YPluginParameters::Tell(int index)
{
    if (!host_ || index < 0)
        return;
    YPlugin& module = *host_->GetPlugin();
    module.OnParameterChange(index);
    module.parametersChanged = true;
    // Sending automation may lead to this panel's end, so members are used afterwards only if the
    // watch still holds.
    const YControlWatch self = this;
    if (YAutomationAdapter* const parameter = host_->parameters.Find(index))
        parameter->SendAllAutomation();
    if (self && advanced_)
        advanced_->RefreshBoundParameter(index);
    if (self && onChange)
        onChange(index);
}

void YPluginParameters::Hear(const YOnNotifyParams& params)
{
    const int index = IndexOf(params.sender);
    if (index < 0)
        return;
    YPluginParameterInfo& info = *host_->GetPlugin()->parameters[index];
    // Text lives in the parameter's description, so it is copied there before Tell lets the module
    // look at it.
    if (info.kind == YPluginParameterInfo::Text)
        info.textValue = static_cast<YEdit*>(controls_[static_cast<size_t>(index)])->GetText();
    Tell(index);
}

void YPluginParameters::HearClick(const YOnClickParams& params)
{
    const int index = IndexOf(params.sender);
    const YPluginParameterInfo* const info = index < 0 ? nullptr : host_->GetPlugin()->parameters[index];
    if (info && info->action)
        info->action(index);
}

void YPluginParameters::HearCaption(const YOnItemParams<YCaptionButton*>& params)
{
    // A caption switch has null in controls_, so IndexOf can't find it. The place among the
    // caption buttons is the parameter's index as well.
    const auto found = std::find_if(captionButtons_.begin(), captionButtons_.end(),
                                    [&params](const auto& button) { return button.get() == params.item; });
    if (found == captionButtons_.end())
        return;
    UpdateEnabled();
    Tell(static_cast<int>(found - captionButtons_.begin()));
}

void YPluginParameters::HearGestureBegin(const YOnNotifyParams& params)
{
    const int index = IndexOf(params.sender);
    if (index < 0)
        return;
    touched_.push_back(index);
    TellOfTouch(index, true);
}

void YPluginParameters::HearGestureEnd(const YOnNotifyParams& params)
{
    const int index = IndexOf(params.sender);
    // An end without a noted beginning is dropped. That covers -1 too, which is never put on the
    // list.
    if (std::erase(touched_, index))
        TellOfTouch(index, false);
}

void YPluginParameters::TellOfTouch(int index, bool begins)
{
    if (YAutomationAdapter* const parameter = host_->parameters.Find(index))
        begins ? parameter->BeginGesture(0) : parameter->EndGesture(0);
}

// --- Changes from outside

void YPluginParameters::UpdateEnabled()
{
    if (!host_)
        return;
    const YArray<YPluginParameterInfo*>& parameters = host_->GetPlugin()->parameters;
    for (const Group& group : groups_) {
        const bool* const isOn = parameters[group.index]->group.enabled;
        // A group without a switch counts as switched on.
        group.panel->enablesChildren = !isOn || LoadShared(*isOn);
        group.panel->Invalidate();
    }
    bool changesCaption = false;
    for (size_t i = 0; i < controls_.size(); ++i) {
        const bool isEnabled = parameters[static_cast<int>(i)]->enabled;
        if (controls_[i])
            controls_[i]->SetEnabled(isEnabled);
        // The exchange stores the new state and hands back the old one, so a single pass both
        // updates the buttons and finds out whether any of them changed.
        if (captionButtons_[i])
            changesCaption |= std::exchange(captionButtons_[i]->isEnabled, isEnabled) != isEnabled;
    }
    // Calls the base version, because the override would start with UpdateEnabled again.
    if (changesCaption)
        YPanel::Relayout();
    if (advanced_)
        advanced_->UpdateEnabled();
}

void YPluginParameters::RefreshBoundParameter(int index)
{
    // Chooses by what stands for the parameter: a group has its children enabled anew, an edit
    // gets the text copied, and other controls reread their value. A caption switch has no
    // control, so the panel is repainted instead.
    if (YControl* const control = GetControl(index)) {
        const YPluginParameterInfo& info = *host_->GetPlugin()->parameters[index];
        if (info.kind == YPluginParameterInfo::Group)
            UpdateEnabled();
        else if (auto* const edit = dynamic_cast<YEdit*>(control))
            edit->SetText(info.textValue);
        else
            control->Refresh();
    } else if (index >= 0 && index < static_cast<int>(captionButtons_.size())) {
        Invalidate();
    }
    if (advanced_)
        advanced_->RefreshBoundParameter(index);
}

void YPluginParameters::Relayout()
{
    UpdateEnabled();
    YPanel::Relayout();
}

void YPluginParameters::Actualise()
{
    for (int i = 0; i < static_cast<int>(controls_.size()); ++i)
        RefreshBoundParameter(i);
    UpdateEnabled();
}
