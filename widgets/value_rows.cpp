/*
 * Builds the rows of a settings panel. CreateValueControl makes knobs itself and hands the other
 * kinds to CreateValueControlCompact, which makes a button or a tracker and has AddLabeledControl
 * put a label before it. The rows share the panel's last layout, so a layout added between two
 * calls receives the rows that follow.
 */
#include "widgets/value_rows.h"

#include "gui/grid_layout.h"
#include "gui/static.h"
#include "widgets/knob.h"
#include "widgets/tracker.h"
#include "widgets/value_button.h"

namespace {

YLayout& GetRows(YControl& panel)
{
    YLayout* const last = panel.GetLastLayout();
    return last ? *last : panel.AddLayout<YLayoutGrid>(2, 0);
}

} // namespace

YStatic& AddLabeledControl(YControl& panel, const YSharedContentData& label, YControl& control)
{
    YLayout& rows = GetRows(panel);
    YStatic& text = panel.Add<YStatic>(control.GetID() + "Label", label);
    text.layoutRatio = {0, 0};
    // The label goes in before its control, which gives it the first column of the grid.
    rows.AddControl(text);
    control.layoutRatio.x = 100;
    control.linkedControl = &text;
    rows.AddControl(control);
    return text;
}

YControlValue& CreateValueControl(YControl& panel, YValueControlKind kind, const YSharedContentData& label,
                                  const YString& name, YValue& value)
{
    if (kind != YValueControlKind::Knob)
        return CreateValueControlCompact(panel, kind, label, name, value);
    YKnob& knob = panel.Add<YKnob>(name, &value);
    knob.SetKnobContent(label);
    YLayout& rows = GetRows(panel);
    rows.AddControl(knob);
    // The last layout may be of another kind, with no columns to span.
    if (auto* const grid = dynamic_cast<YLayoutGrid*>(&rows))
        grid->SetControlSpan(knob, 2, true);
    return knob;
}

YControlValue& CreateValueControlCompact(YControl& panel, YValueControlKind kind, const YSharedContentData& label,
                                         const YString& name, YValue& value)
{
    // The cast gives both branches a common type, as neither widget converts to the other. A knob
    // asked for here falls to the tracker.
    YControlValue& control = kind == YValueControlKind::Button
                                 ? static_cast<YControlValue&>(panel.Add<YValueButton>(name, &value))
                                 : panel.Add<YTracker>(name, &value);
    AddLabeledControl(panel, label, control);
    return control;
}
