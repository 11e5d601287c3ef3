/*
 * Turns a list of parameter descriptions into controls within one content control. Build first
 * settles the order, then walks through it with a cursor: parent_ is where new controls go, grid_
 * takes the next cells, row_ takes groups beside each other, and captionGroup_ takes switches for
 * a caption. A group moves the cursor into itself, so the parameters after it land there until the
 * next group. What was made is listed in made, from which the caller connects handlers and takes
 * over the caption buttons. A builder is meant for one Build, as neither the cursor nor the list
 * is reset.
 */
#include "dialogs/parameter_panel_builder.h"

#include "gui/band_layouts.h"
#include "gui/caption_button.h"
#include "gui/grid_layout.h"
#include "gui/panel.h"
#include "gui/static.h"
#include "values/parameters/parameter_info.h"
#include "widgets/button.h"
#include "widgets/parameter_control.h"

#include <algorithm>

namespace {

constexpr int GroupWidth = 195;
constexpr int GroupSpace = 8;

// A parameter with just one of the two flags appears in that panel alone. With both flags or
// neither, it appears in both panels.
bool IsShown(const YPluginParameterInfo& info, bool isAdvanced)
{
    if (info.hidden)
        return false;
    return isAdvanced ? !info.mainPanel || info.advancedPanel : info.mainPanel || !info.advancedPanel;
}

} // namespace

// Each parameter may ask for another place than its own, once.
std::vector<int> YParameterPanelBuilder::GetOrder(const YArray<YPluginParameterInfo*>& parameters) const
{
    const int count = parameters.Count();
    std::vector<int> order(static_cast<size_t>(count));
    for (int i = 0; i < count; ++i)
        order[static_cast<size_t>(i)] = i;
    std::vector<bool> isMoved(order.size());
    // A move forward leaves an unseen parameter at this place, so the place is looked at again; a
    // move back leaves one that was seen already. With the order 0, 1, 2 and parameter 0 asking
    // for +1, the order becomes 1, 0, 2 and place 0 is checked again for parameter 1. Each pass
    // goes on a place or uses up one parameter's single move, so the loop ends.
    for (int place = 0; place < count;) {
        const int index = order[static_cast<size_t>(place)];
        const int distance = parameters[index]->moveBy[GetMode()];
        if (distance == 0 || isMoved[static_cast<size_t>(index)]) {
            ++place;
            continue;
        }
        isMoved[static_cast<size_t>(index)] = true;
        // A move beyond either end stops at that end.
        const int target = std::clamp(place + distance, 0, count - 1);
        order.erase(order.begin() + place);
        order.insert(order.begin() + target, index);
        if (target <= place)
            ++place;
    }
    return order;
}

void YParameterPanelBuilder::Build(const YArray<YPluginParameterInfo*>& parameters, bool isAdvanced)
{
    // Looks at the whole list whichever panel is being built, because the caller decides by it
    // whether a second window is needed.
    for (const YPluginParameterInfo* const info : parameters)
        hasAdvanced |= info->advancedPanel;
    const std::vector<int> order = GetOrder(parameters);
    if (order.empty())
        return;

    parent_ = &content_;
    const auto firstGroup = std::find_if(order.begin(), order.end(), [&](int index) {
        return parameters[index]->kind == YPluginParameterInfo::Group && IsShown(*parameters[index], isAdvanced);
    });
    // What stands before the first group goes beside it.
    if (firstGroup != order.end() && parameters[*firstGroup]->besidePrevious[GetMode()]) {
        // The container acts as the first member of the row, so that AddGroup can put the group
        // next to it.
        parent_ = &content_.Add<YContainer>("MainContainer");
        row_ = &content_.AddLayout<YLayoutTop>();
        row_->AddControl(*parent_);
    }
    defaultColumns_ = std::max(1, parameters[order[0]]->columns[GetMode()]);
    BeginGrid(defaultColumns_);
    for (const int index : order) {
        YPluginParameterInfo& info = *parameters[index];
        if (!IsShown(info, isAdvanced))
            continue;
        if (info.kind == YPluginParameterInfo::Group) {
            AddGroup(index, info);
            continue;
        }
        // The first parameter's columns went into the grid above already. For the others, zero
        // means staying in the present grid.
        if (index != order[0] && info.columns[GetMode()] > 0)
            BeginGrid(info.columns[GetMode()]);
        if (info.kind == YPluginParameterInfo::Action)
            AddAction(index, info);
        else if (info.kind == YPluginParameterInfo::Switch && info.toggle.inGroupCaption && captionGroup_)
            AddCaptionSwitch(index, info);
        else
            AddParameter(index, info);
    }
}

// A label and a control for each column that the module asks for.
void YParameterPanelBuilder::BeginGrid(int columns)
{
    grid_ = &parent_->AddLayout<YLayoutGrid>(2 * columns, 0);
}

void YParameterPanelBuilder::AddAcrossColumns(YControl& control)
{
    grid_->AddControl(control);
    grid_->SetControlSpan(control, 2, true);
}

void YParameterPanelBuilder::AddParameter(int index, YPluginParameterInfo& info)
{
    const YParameterControl parameter = CreateParameterControl(info, *parent_, kind_);
    // Nothing is listed then, so the caller's slot for this parameter stays null.
    if (!parameter.control)
        return;
    made.push_back({index, parameter.control});
    if (!parameter.wantsLabel)
        return AddAcrossColumns(*parameter.control);
    const bool isTracker = kind_ == YValueControlKind::Tracker;
    YStatic& label = parent_->Add<YStatic>(
        info.key + "Label",
        YSharedContentData(info.name, isTracker ? YTextLayout::OneLine : YTextLayout::OneLine | YTextLayout::Center));
    label.layoutBorder.x = 2;
    label.layoutRatio = {0, 0};
    if (info.boldLabel)
        label.SetFont(YStdFont::Bold);
    parameter.control->linkedControl = &label;
    // The label goes in first to get the left cell of the pair. This is why each column asked for
    // takes two in the grid.
    grid_->AddControl(label);
    grid_->AddControl(*parameter.control);
}

void YParameterPanelBuilder::AddAction(int index, const YPluginParameterInfo& info)
{
    YButton& button = parent_->Add<YButton>("Button" + YString::FromInteger(index),
                                            YSharedContentData(info.name, YTextLayout::OneLine));
    button.SetHelpText(info.help);
    AddAcrossColumns(button);
    made.push_back({index, &button});
}

// Needs a framed group earlier in the order. Without one, Build makes the switch an ordinary row
// instead.
void YParameterPanelBuilder::AddCaptionSwitch(int index, YPluginParameterInfo& info)
{
    // Works directly on the toggle's value. The entry has no control, which tells the caller to
    // look for the caption button.
    auto* const button =
        new YCaptionButton(info.key, YSharedContentData(info.name, YTextLayout::OneLine), true, &info.toggle.value);
    button->helpText = info.help;
    captionGroup_->AddHintSource(*button);
    made.push_back({index, nullptr, button});
}

void YParameterPanelBuilder::AddGroup(int index, YPluginParameterInfo& info)
{
    const bool isBeside = info.besidePrevious[GetMode()] && row_;
    YPanel& group = content_.Add<YPanel>("Group" + YString::FromInteger(index), info.framedGroup);
    // Those beside each other fold up together, by the last one's button.
    if (isBeside && parent_ != &content_) {
        // With groups A, B and C in a row, A and B lose their own folding, B points to A and C
        // points to B. Only C keeps the button, if its description allows folding.
        parent_->isCollapsable = false;
        group.collapseRing = parent_;
    } else {
        row_ = &content_.AddLayout<YLayoutTop>();
    }
    parent_ = &group;
    row_->AddControl(group);
    group.minimalClientSize.width = GroupWidth;
    group.SetCaption(info.name, info.framedGroup ? YCaptionType::Small : YCaptionType::None);
    group.isCollapsable = info.collapsibleGroup;
    group.isContainer = info.help.IsEmpty();
    group.SetHelpText(info.help);
    // A group without a frame has no caption, so switches within it go to the last framed group.
    if (info.framedGroup)
        captionGroup_ = &group;
    else if (isBeside)
        group.AddLayout<YLayoutOccupyBorder>(GroupSpace, 0, 0, 0);
    const int columns = info.columns[GetMode()];
    // Falls back to the columns of the very first parameter, so the grid has at least one pair.
    BeginGrid(columns > 0 ? columns : defaultColumns_);

    YCaptionButton* enable = nullptr;
    if (info.group.enabled) {
        enable = new YCaptionButton("enable", YSharedContentData(YStdIcon::Enable), true, info.group.enabled);
        group.AddHintSource(*enable);
    }
    made.push_back({index, &group, enable, true});
}
