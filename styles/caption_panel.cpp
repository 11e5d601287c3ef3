/*
 * Keeps a row of buttons in a control's caption and paints the caption's text in the room they
 * leave. Update asks the style for the caption's look, lays a child panel over that area, brings
 * the buttons in line with the control and its items, and then places them from the right. The
 * remaining width stays behind in textWidth_, so PaintText depends on an earlier Update. Clicks
 * come back through Events, which finds the slot of the sender and either runs a built-in command
 * or passes the click on to the item.
 */
#include "styles/caption_panel.h"

#include "gui/caption_button.h"
#include "gui/help_link.h"
#include "gui/panel.h"
#include "gui/window_descriptor.h"
#include "styles/style_link.h"
#include "styles/styled_widget.h"
#include "styles/textured_style.h"

#include <algorithm>

namespace {

// The key of this object among a control's services. Find, Insert and Remove have to agree on it.
constexpr int32_t PanelTag = 0x43434445;
constexpr int ItemGap = 8;

// The values are also indices: of Looks and of the first slots in buttons_. A new command needs
// its entry at the same place in Looks, and its value decides how far from the right it stands.
enum Command { CloseCommand, MaximizeCommand, MinimizeCommand, CollapseCommand, HelpCommand, CommandCount };

bool IsAvailable(const YControl& control, Command command)
{
    const int buttons = control.GetCaptionButtons();
    // A control with a parent gets no descriptor here, so a panel inside a window can't offer to
    // close, maximize or minimize it.
    const YWindowDescriptor* const window = control.GetParent() ? nullptr : control.GetDescriptor();
    switch (command) {
    case CloseCommand:
        return window && (buttons & YControl::CloseButton);
    case MaximizeCommand:
        return window && (buttons & YControl::MaximizeButton) && !control.IsCollapsed() && !window->backgroundPicture &&
               window->resizableAxes == YWindowDescriptor::BothAxes && !window->IsEmbedded();
    case MinimizeCommand:
        return window && (buttons & YControl::MinimizeButton) && window->CanMinimize();
    case CollapseCommand:
        return control.isCollapsable;
    default:
        return control.ShowsHelpButton();
    }
}

struct CommandLook {
    const char* name;
    YStdIcon icon;
    const char* help;
};
constexpr CommandLook Looks[] = {
    {"Close", YStdIcon::Close, ""},
    {"Maximize", YStdIcon::Maximize,
     "<name><img icon=maximize> button</name> gives the window the whole screen, and then its old size again."},
    {"Minimize", YStdIcon::Minimize,
     "<name><img icon=minimize> button</name> puts the window aside. The sound goes on."},
    {"Collapse", YStdIcon::Collapse,
     "<name><img icon=collapse> button</name> folds the panel up to its title, or opens it again."},
    {"Help", YStdIcon::Help, "<name><img icon=help> button</name> tells what everything here is for."},
};

// Measuring and painting both take the text from here, so that MeasureWidth counts with the same
// font and borders that PaintText draws with.
YSharedContentData GetText(const YControl& control, const YStyleCaption& look)
{
    YSharedContentData shared = control.GetCaptionContent();
    YContentData& content = shared.MakeUnique();
    content.font = look.font;
    content.alignment = YAlignment::Left;
    content.borders = YPoint();
    return shared;
}

void ToggleMaximized(YWindowDescriptor& window)
{
    window.IsMaximized() ? window.Restore() : window.Maximize();
}

// For what the help button does besides: nobody holds these by accident.
bool AreAllModifiersHeld()
{
    // Compared with the whole mask: two of the three keys are not enough, while other modifiers
    // don't matter.
    constexpr int All = platform::ControlKey | platform::AltKey | platform::ShiftKey;
    return (YControl::GetModifierKeys() & All) == All;
}

// Takes for granted that the command is available. Maximize and Minimize use the descriptor
// untested: their buttons are shown where IsAvailable has found a window, and a double click asks
// it first.
void Run(YControl& control, Command command)
{
    switch (command) {
    case CloseCommand: {
        // CanClose may run code that ends the control's life. The watch is therefore tested after
        // it, and the order of the two conditions matters.
        const YControlWatch window = &control;
        if (control.CanClose() && window)
            window->Close();
        return;
    }
    case MaximizeCommand:
        return ToggleMaximized(*control.GetDescriptor());
    case MinimizeCommand:
        return control.GetDescriptor()->Minimize();
    case CollapseCommand:
        return control.SetCollapsed(!control.IsCollapsed());
    default:
        if (AreAllModifiersHeld())
            return HelpLink.saveDocumentation(control.GetWindow());
        return HelpLink.showHelp(control, true);
    }
}

} // namespace

// Hears the buttons and the caption itself.
class YCaptionPanel::Events final : public YEventTarget {
public:
    Events(YCaptionPanel& panel, YControl& control) : panel_(panel), control_(control) {}

    void HearButton(const YOnClickParams& click)
    {
        // Each branch leaves the loop right after its action. What a click sets off may lead to a
        // layout pass that lets buttons_ grow, and then neither the iterator nor the slot would be
        // valid.
        for (const Button& button : panel_.buttons_) {
            if (button.control != click.sender)
                continue;
            // Command slots don't get an item; their position tells the command. The third slot
            // has index 2, which is MinimizeCommand. This works because a vector keeps its
            // elements side by side.
            if (!button.item)
                return Run(control_, static_cast<Command>(&button - panel_.buttons_.data()));
            // Its owner may have taken it away while the click was on its way.
            if (YCaptionButton* const item = panel_.FindItem(control_, button.item)) {
                // The item takes over the state of the button before OnClick is sent, so that
                // handlers already read the new value. Nothing is set when the two agree.
                if (item->isSwitchable && item->isOn.Get() != button.button->IsSwitched())
                    item->isOn.Set(button.button->IsSwitched());
                item->OnClick.Send({this, item});
            }
            return;
        }
    }

    void HearRightClick(const YOnClickParams& click)
    {
        for (const Button& button : panel_.buttons_) {
            if (button.control != click.sender)
                continue;
            // FindItem answers null for a slot without an item, and so the command buttons get
            // through to the test for the help button.
            if (YCaptionButton* const item = panel_.FindItem(control_, button.item))
                item->OnRightClick.Send({this, item});
            else if (&button - panel_.buttons_.data() == HelpCommand && AreAllModifiersHeld())
                HelpLink.saveScreenshot(control_.GetWindow());
            return;
        }
    }

    void HearDoubleClick(const YOnClickParams&)
    {
        // Folding comes first: a collapsable window folds on a double click even if it could be
        // maximized.
        if (control_.isCollapsable)
            Run(control_, CollapseCommand);
        else if (IsAvailable(control_, MaximizeCommand))
            Run(control_, MaximizeCommand);
    }

private:
    YCaptionPanel& panel_;
    YControl& control_;
};

// The command slots exist from the start, though still without controls, so that items can't take
// their indices. Events gets a reference to an object still being made, which is fine as it merely
// stores it.
YCaptionPanel::YCaptionPanel(YControl& control)
    : buttons_(CommandCount), events_(std::make_unique<Events>(*this, control))
{
    YPanel& panel = control.Add<YPanel>("CaptionPanel", false);
    panel.isOverlay = true;
    panel.isKept = true;
    panel.isPassThrough = true;
    panel.savesState = false;
    panel.isDocumented = false;
    panel.usesParentHelp = true;
    panel.OnLeftDoubleClick.AddHandler(*events_, &Events::HearDoubleClick);
    panel_ = &panel;
}

// Defined here because the unique_ptr needs the complete Events to delete it, and the header just
// declares that class.
YCaptionPanel::~YCaptionPanel() = default;

// The given pointer is compared but not followed, since the item may have been deleted meanwhile.
// What is returned comes from the control's present list.
YCaptionButton* YCaptionPanel::FindItem(const YControl& control, const YCaptionButton* item)
{
    for (YHintSource* source : control.GetHintSources()) {
        if (item && source == static_cast<const YHintSource*>(item))
            return static_cast<YCaptionButton*>(source);
    }
    return nullptr;
}

void YCaptionPanel::Update(YTexturedStyle& style, YControl& control)
{
    YCaptionPanel* caption = control.services.Find<YCaptionPanel>(PanelTag);
    const YStyleCaption* const look = style.GetCaption(control);
    if (!look) {
        if (caption && caption->panel_)
            caption->panel_->SetVisible(false);
        return;
    }
    // Made after the look is known, so that controls without a caption don't get a panel in every
    // layout pass.
    caption = &Require(control);
    if (!caption->panel_)
        return;
    YControl& panel = *caption->panel_;
    panel.SetVisible(true);
    panel.SetPosition({look->contentLeft, look->contentTop});
    // The area between the margins: with a control 300 wide and margins of 8 and 6, the panel is
    // 286 wide; an image height of 30 with 4 above and 3 below leaves 23.
    panel.SetSize({control.GetEffectiveSize().width - look->contentLeft - look->contentRight,
                   look->imageHeight - look->contentTop - look->contentBottom});
    // Has to come before Place, which measures the visible buttons.
    caption->UpdateButtons(control);
    caption->Place(style.GetMetric(YStyleMetric::DefLayoutSpace));
}

int YCaptionPanel::MeasureWidth(YTexturedStyle& style, YControl& control)
{
    const YStyleCaption* const look = style.GetCaption(control);
    if (!look)
        return 0;
    YCaptionPanel& caption = Require(control);
    if (!caption.panel_)
        return 0;
    // The buttons may not exist before the first layout, so they are brought up to date before
    // they are measured. The result is the sum of both margins, the text and the buttons, for
    // example 8 + 120 + 78 + 6 = 212.
    caption.UpdateButtons(control);
    return look->contentLeft + GetText(control, *look)->Measure(*control.CreateDrawer()).width +
           caption.MeasureButtons(style.GetMetric(YStyleMetric::DefLayoutSpace)) + look->contentRight;
}

YCaptionPanel& YCaptionPanel::Require(YControl& control)
{
    if (YCaptionPanel* const caption = control.services.Find<YCaptionPanel>(PanelTag))
        return *caption;
    auto made = std::make_unique<YCaptionPanel>(control);
    // Taken before the move: the services own the object from then on, but it stays where it is in
    // memory.
    YCaptionPanel& caption = *made;
    control.services.Insert(PanelTag, std::move(made));
    return caption;
}

// The first button stands at the right.
void YCaptionPanel::UpdateButtons(YControl& control)
{
    for (int i = 0; i < CommandCount; ++i) {
        const Command command = static_cast<Command>(i);
        const bool isShown = IsAvailable(control, command);
        Button& button = buttons_[static_cast<size_t>(i)];
        // A command's button is made when it is first available, and afterwards just shown or
        // hidden. Make may fail, hence the second look at the control below.
        if (isShown && !button.control)
            Make(button, Looks[i].name, YSharedContentData(Looks[i].icon), nullptr, Looks[i].help);
        if (button.control)
            button.control->SetVisible(isShown);
        // Given the window's state in each pass, so that the button also follows when something
        // else has maximized or restored the window.
        if (button.control && command == MaximizeCommand && isShown) {
            button.button->SetSwitchable(true);
            button.button->BindSwitched(control.GetDescriptor()->IsMaximized());
        }
    }

    // Items from the last to the first; buttons whose items are gone serve others.
    const YArray<YHintSource*>& sources = control.GetHintSources();
    size_t next = CommandCount;
    // Slots count from the right, so going backwards keeps the items in reading order: A, B, C get
    // slots 7, 6, 5 and stand as A B C to the left of the commands.
    for (int i = sources.Count() - 1; i >= 0; --i) {
        auto* const item = dynamic_cast<YCaptionButton*>(sources[i]);
        if (!item)
            continue;
        // Growing may move the slots, so the reference for UpdateItem is taken afterwards.
        if (next == buttons_.size())
            buttons_.emplace_back();
        UpdateItem(buttons_[next++], *item, i);
    }
    for (; next < buttons_.size(); ++next) {
        // Forgetting the item keeps FindButton from answering with a slot that no longer serves
        // it. The control stays, hidden, for a later item.
        buttons_[next].item = nullptr;
        if (buttons_[next].control)
            buttons_[next].control->SetVisible(false);
    }
}

void YCaptionPanel::Make(Button& button, const YString& name, const YSharedContentData& content,
                         const YSharedContentData* switched, const YString& help)
{
    button.button = StyleLink.makeCaptionButton(*panel_, name.ToStdString().c_str());
    // Without a button the slot's control stays empty, and the next pass tries again.
    if (!button.button)
        return;
    YControl& control = button.button->GetControl();
    button.control = &control;
    control.SetControlType(YControlType::CaptionButton);
    control.isTabStop = false;
    control.isPassThrough = true;
    control.isHelpGathered = false;
    control.savesState = false;
    control.SetHelpText(help);
    button.button->SetContents(content, switched);
    // Remembered so that UpdateItem can tell whether the contents have changed.
    button.content = content;
    button.button->GetClickEvent().AddHandler(*events_, &Events::HearButton);
    control.OnRightClick.AddHandler(*events_, &Events::HearRightClick);
    // After the contents are set, since MeasureButtons and Place rely on this size.
    control.ComputeMinimalSize();
}

void YCaptionPanel::UpdateItem(Button& button, YCaptionButton& item, int index)
{
    const YSharedContentData* const switched = item.switchedContent->IsEmpty() ? nullptr : &item.switchedContent;
    // The name comes from the first item that the slot serves and stays when another one takes it
    // over.
    if (!button.control)
        Make(button, "Button" + YString::FromInteger(index), item.content, switched, item.helpText);
    if (!button.control)
        return;
    YControl& control = *button.control;
    // A fresh button passes here too, as its item is still null; this is where it learns whether
    // it can be switched.
    if (button.item != &item || !button.content.IsSameAs(item.content)) {
        button.button->SetContents(item.content, switched);
        button.content = item.content;
        button.button->SetSwitchable(item.isSwitchable);
        control.ComputeMinimalSize();
    }
    if (item.isSwitchable && (button.item != &item || !(button.isOn == item.isOn))) {
        button.button->BindSwitched(item.isOn);
        button.isOn = item.isOn;
    }
    // Not earlier: both tests above compare with the item that the slot served before.
    button.item = &item;
    button.hasSpaceBefore = item.hasSpaceBefore;
    if (control.GetHelpText() != item.helpText)
        control.SetHelpText(item.helpText);
    control.SetVisible(item.isVisible);
    control.SetEnabled(item.isEnabled);
}

// Sets fromRight on the way. Widths of 20, 20 and 24 with a spacing of 2, the third with a space
// before it, end at 0, 22 and 52 from the right and take 78 together. The spacing after the last
// one separates it from the text.
int YCaptionPanel::MeasureButtons(int spacing)
{
    int width = 0;
    for (Button& button : buttons_) {
        if (!button.control || !button.control->IsVisible())
            continue;
        // The gap lies to the right of the button, towards the one placed before it; the rightmost
        // visible button gets none.
        if (button.hasSpaceBefore && width > 0)
            width += ItemGap;
        button.fromRight = width;
        width += button.control->GetMinimalSize().width + spacing;
    }
    return width;
}

void YCaptionPanel::Place(int spacing)
{
    const YSize room = panel_->GetSize();
    // MeasureButtons also renews the fromRight values used below. In a room of 286 with 78 for the
    // buttons, 208 remain for the text, and a button of width 24 that ends at 52 starts at 210.
    textWidth_ = std::max(0, room.width - MeasureButtons(spacing));
    for (const Button& button : buttons_) {
        if (!button.control || !button.control->IsVisible())
            continue;
        const int width = button.control->GetMinimalSize().width;
        button.control->SetSize({width, room.height});
        button.control->SetPosition({room.width - button.fromRight - width, 0});
    }
}

void YCaptionPanel::Remove(YControl& control)
{
    const YCaptionPanel* const caption = control.services.Find<YCaptionPanel>(PanelTag);
    if (!caption)
        return;
    // The panel is a child of the control and not owned by this object, so it is deleted
    // separately, and first: once the service is removed, the pointer to it is no longer valid. If
    // the panel has already gone, deleting null does nothing.
    delete caption->panel_.Get();
    control.services.Remove(PanelTag);
}

YControl* YCaptionPanel::FindButton(const YControl& control, const YHintSource& item)
{
    const YCaptionPanel* const caption = control.services.Find<YCaptionPanel>(PanelTag);
    if (!caption)
        return nullptr;
    for (const Button& button : caption->buttons_) {
        // Command slots have no item and are passed over. A hidden button is found as well.
        if (button.item && static_cast<const YHintSource*>(button.item) == &item)
            return button.control;
    }
    return nullptr;
}

void YCaptionPanel::PaintText(const YTexturedStyle& style, const YControl& control, YDrawer& drawer)
{
    const YCaptionPanel* const caption = control.services.Find<YCaptionPanel>(PanelTag);
    const YStyleCaption* const look = style.GetCaption(control);
    if (!caption || !caption->panel_ || !look)
        return;
    const YPoint corner = caption->panel_->GetPosition();
    const int top = corner.y + look->textOffset;
    // Right and bottom are inclusive, hence the -1: from 8, a text width of 208 reaches to 215.
    YRect rect = {corner.x, top, corner.x + caption->textWidth_ - 1, top + caption->panel_->GetSize().height - 1};

    YColor color = look->textColor;
    // Clamped before the cast, because a double outside the range of uint8_t has no defined result
    // there. An alpha of 255 with a factor of 0.6 becomes 153.
    color.alpha = static_cast<uint8_t>(std::clamp(color.alpha * style.GetStateFactor(drawer.GetState()), 0.0, 255.0));
    YSharedContentData shared = GetText(control, *look);
    YContentData& content = shared.MakeUnique();
    content.ownTextColor = color;
    if (look->isTextCentered) {
        // In the middle of the control, as long as the buttons leave that room.
        const int width = content.Measure(drawer).width;
        const int middle = control.GetEffectiveSize().width / 2;
        const int free = std::max(0, rect.Width() - width);
        // In a control 300 wide with room for 208 from 8 on, a text of 100 moves by 150 - 50 - 8 =
        // 92. A text of 180 would move by 52, but just 28 are free, so it ends next to the
        // buttons. One too wide stays at the left.
        rect.left += std::clamp(middle - width / 2 - rect.left, 0, free);
    }
    // Text that is longer than its room would otherwise run in under the buttons.
    const YDrawerClip clip(drawer, rect);
    content.Paint(drawer, rect);
}
