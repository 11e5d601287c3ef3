/*
 * Builds the popup that edits chosen points of an envelope graph and carries out its commands. The
 * constructor lays out the rows and fills actions_ with pairs of control and function; an event
 * from a control reaches Run, which finds the pair by the control's address and calls the
 * function. The functions that edit go through the graph, many by way of ChangeTargets, which
 * walks the point indices in targets_. Those indices must fit the envelope as it is now, so
 * Distribute asks for them again after moving points. The curvature and smoothing rows exist only
 * when there are targets.
 */
#include "graphs/envelope_graph_menu.h"

#include "core/format.h"
#include "core/random.h"
#include "dsp/envelope_computer.h"
#include "graphs/envelope_graph.h"
#include "graphs/graph_editor.h"
#include "gui/control_style.h"
#include "gui/grid_layout.h"
#include "gui/style_drawer.h"
#include "gui/window_descriptor.h"
#include "platform/screen.h"
#include "values/audio_names.h"
#include "widgets/button.h"
#include "widgets/check_box.h"
#include "widgets/dialog_buttons.h"
#include "widgets/scroller.h"
#include "widgets/selector.h"

#include <algorithm>

namespace {

// The test for all points comes first, so an envelope whose single point is chosen is headed as
// all points. With 5 points, 1 target gives the singular text and 3 targets give the text with the
// number 3.
YString GetCaptionFor(const YEnvelope& envelope, size_t count)
{
    if (static_cast<int>(count) == envelope.points.Count())
        return Translate("Properties of all points");
    return count == 1 ? Translate("Point properties") : Format(Translate("Properties of {0} points"), count);
}

} // namespace

YEnvelopeGraphMenu::YEnvelopeGraphMenu(YEnvelopeGraph& graph, YPoint pointer, std::vector<int> targets,
                                       bool allowsInsert)
    : YWindowMenu(graph.GetEditor(), "EnvelopeMenu"), graph_(graph), targets_(std::move(targets)),
      scroller_(Add<YScroller>("Scroller", YScroller::NoBars)), rows_(scroller_.GetContainer())
{
    // The size is read from targets_, because the parameter targets has been moved from in the
    // initializer list.
    SetCaption(GetCaptionFor(graph.GetEnvelope(), targets_.size()), YCaptionType::Small);
    SetCaptionButtons(0);
    SetClientControl(&scroller_);
    rows_.AddLayout<YLayoutGrid>(1, 0);
    AddSettings();
    AddCommands(pointer, allowsInsert);
    // AddCurvature reads targets_.front(), which must not be called on an empty vector.
    if (!targets_.empty()) {
        AddCurvature();
        AddSmoothing();
    }
    YButton& ok = YDialogButtons::CreateOkCancel(*this, false).first;
    ok.OnClick.AddHandler(*this, &YEnvelopeGraphMenu::HearClick);
    // There is nothing left to apply here: the rows write their changes into the envelope as they
    // are used, so this button just closes the menu.
    actions_.push_back({&ok, [this] { Close(); }});
    // Comes after the last row, since the height to fit depends on all of them.
    scroller_.FitScreen(YScroller::VerticalBar);
}

void YEnvelopeGraphMenu::Open()
{
    ShowModeless(graph_.GetEditor());
}

// Whoever changes the envelope may lose the menu: the action goes last.
void YEnvelopeGraphMenu::Run(const void* control)
{
    // Controls are told apart by address alone. A sender that has no entry in actions_ is ignored.
    const auto found =
        std::find_if(actions_.begin(), actions_.end(), [=](const Action& action) { return action.control == control; });
    // The actions work on a graph that is shown in an editor, and some use that editor directly,
    // so nothing runs once the graph has none.
    if (found == actions_.end() || !graph_.GetEditor())
        return;
    // This is a copy, because the action may destroy the menu and actions_ with it, and a function
    // must not be destroyed while it is running.
    const std::function<void()> run = found->run;
    run();
}

// Applies the change to all targets within one call of graph_.Change, so that the graph sees a
// single edit however many points it touches. The indices are not checked here; they must be valid
// for the envelope that is passed in.
void YEnvelopeGraphMenu::ChangeTargets(const PointChange& change)
{
    graph_.Change([&](YEnvelope& envelope) {
        for (const int index : targets_)
            change(envelope.points[index]);
    });
}

// --- Rows

YCheckBox& YEnvelopeGraphMenu::AddCheckBox(YControl& panel, const char* name, const char* title, const char* info,
                                           std::function<void()> run)
{
    auto& box = panel.Add<YCheckBoxWithInfo>(name, Translate(title), Translate(info));
    box.OnChange.AddHandler(*this, &YEnvelopeGraphMenu::HearChange);
    // A caller whose action needs the box itself passes an empty function and sets
    // actions_.back().run afterwards. It must do so before another control is added, or it would
    // overwrite the wrong entry.
    actions_.push_back({&box, std::move(run)});
    // The box goes into the layout that was added to the panel last, so the panel needs a layout
    // before this call.
    panel.GetLastLayout()->AddControl(box);
    return box;
}

// Works like AddCheckBox but reacts to a click instead of a change. The button is returned so that
// the caller can disable it at once, as AddCommands does.
YControl& YEnvelopeGraphMenu::AddButton(YControl& panel, const char* name, const char* title, const char* info,
                                        YStdIcon icon, std::function<void()> run)
{
    auto& button = panel.Add<YButtonWithInfo>(name, Translate(title), Translate(info), icon);
    button.OnClick.AddHandler(*this, &YEnvelopeGraphMenu::HearClick);
    actions_.push_back({&button, std::move(run)});
    panel.GetLastLayout()->AddControl(button);
    return button;
}

// The panel gets its own grid straight away, because AddButton and AddCheckBox place their
// controls in the last layout of the panel they are given.
YControl& YEnvelopeGraphMenu::AddPanel(const char* name, const char* caption)
{
    YPanel& panel = rows_.Add<YPanel>(name);
    panel.SetCaption(Translate(caption), YCaptionType::Small);
    panel.AddLayout<YLayoutGrid>(1, 0);
    rows_.GetLastLayout()->AddControl(panel);
    return panel;
}

void YEnvelopeGraphMenu::AddSettings()
{
    const YEnvelope& envelope = graph_.GetEnvelope();
    // Ties one box to one bool of the envelope through a member pointer. The action is stored
    // beyond this call, so it captures the flag by value, and the box, which belongs to the menu,
    // by reference.
    const auto addSwitch = [&](const char* name, const char* title, const char* info, bool YEnvelope::*flag) {
        YCheckBox& box = AddCheckBox(rows_, name, title, info, {});
        box.SetChecked(envelope.*flag);
        actions_.back().run = [this, &box, flag] {
            graph_.Change([&](YEnvelope& changed) { changed.*flag = box.IsChecked(); });
        };
    };
    addSwitch("DrawingMode", "Drawing mode", "Drawing mode hides smoothing and curvatures and lets you draw the shape.",
              &YEnvelope::drawingMode);
    AddFlagBox(
        rows_, "Locked", "Locked", "Locked points cannot be moved or changed.",
        [](const YEnvelopePoint& point) { return point.Has(YEnvelopePoint::Locked); },
        [](YEnvelopePoint& point, bool isOn) {
            // The bit operators yield int, so the result is cast back to the type of the flags.
            // The other bits of the point are kept.
            point.flags = static_cast<uint8_t>(isOn ? point.flags | YEnvelopePoint::Locked
                                                    : point.flags & ~YEnvelopePoint::Locked);
        });
    // A snap row is added just for an axis on which the editor has grid lines.
    if (!graph_.GetEditor()->GetGridX().empty())
        AddSnapBox("SnaptogridX", "Snap to grid X", &YEnvelope::snapToGridX, &YEnvelope::overrideUnitsX);
    if (!graph_.GetEditor()->GetGridY().empty())
        AddSnapBox("SnaptogridY", "Snap to grid Y", &YEnvelope::snapToGridY, &YEnvelope::overrideUnitsY);
}

// Puts a check box and a button side by side in a panel of their own. The box switches the flag
// that snap points to, while the button opens a menu for the count that units points to.
void YEnvelopeGraphMenu::AddSnapBox(const char* name, const char* title, bool YEnvelope::*snap, int YEnvelope::*units)
{
    YPanel& row = rows_.Add<YPanel>("", false);
    row.AddLayout<YLayoutGrid>(2, 1);
    rows_.GetLastLayout()->AddControl(row);
    YCheckBox& box =
        AddCheckBox(row, name, title, "In snap to grid mode most operations are moved to the nearest grid.", {});
    box.SetChecked(graph_.GetEnvelope().*snap);
    // Has to be set before the button below adds its own entry, since back() would then mean the
    // button.
    actions_.back().run = [this, &box, snap] {
        graph_.Change([&](YEnvelope& changed) { changed.*snap = box.IsChecked(); });
    };
    auto& button = row.Add<YButton>("Menu", YSharedContentData(YStdIcon::Process));
    button.layoutRatio = {0, 100};
    button.OnClick.AddHandler(*this, &YEnvelopeGraphMenu::HearClick);
    actions_.push_back({&button, [this, units] { OpenUnitsMenu(units); }});
    row.GetLastLayout()->AddControl(button);
}

// Grey while the points differ.
void YEnvelopeGraphMenu::AddFlagBox(YControl& panel, const char* name, const char* title, const char* info,
                                    const std::function<bool(const YEnvelopePoint&)>& get,
                                    std::function<void(YEnvelopePoint&, bool)> set)
{
    YCheckBox& box = AddCheckBox(panel, name, title, info, {});
    // Reads the envelope as it is while the menu is being built. With 4 targets, the box starts as
    // On if all 4 have the property, Grayed if 2 have it and Off if none has it.
    const auto count = std::count_if(targets_.begin(), targets_.end(),
                                     [&](int index) { return get(graph_.GetEnvelope().points[index]); });
    const bool isOnForAll = count == static_cast<std::ptrdiff_t>(targets_.size());
    box.SetState(isOnForAll ? YCheckBoxState::On : count == 0 ? YCheckBoxState::Off : YCheckBoxState::Grayed);
    // The setter is moved into the action, which runs long after this method has returned. The
    // getter is needed only during the build, so a reference is enough for it.
    actions_.back().run = [this, &box, set = std::move(set)] {
        ChangeTargets([&](YEnvelopePoint& point) { set(point, box.IsChecked()); });
    };
}

void YEnvelopeGraphMenu::AddCommands(YPoint pointer, bool allowsInsert)
{
    // Counted once, while the menu is built, to decide which commands are enabled. If
    // maxPointCount is 10 and there are 10 points, Insert is shown but cannot be clicked.
    const int count = graph_.GetEnvelope().points.Count();
    if (allowsInsert) {
        AddButton(rows_, "Insert", "Insert point", "Creates a point at mouse position.", YStdIcon::Pencil,
                  [this, pointer] {
                      Close();
                      graph_.InsertPoint(pointer);
                  })
            .SetEnabled(count < graph_.maxPointCount);
    }
    AddButton(rows_, "StepSequencer", "Step sequencer", "Generates the envelope from step sequencer.",
              YStdIcon::Process, [this, pointer] {
                  YEnvelopeGraph& graph = graph_; // makes a new menu
                  Close();
                  graph.DrawSteps(pointer);
              });
    // The two outer targets stay in place, so it takes a third to have something to move. The
    // limit also keeps the divisor in Distribute at 2 or more when the menu opens.
    if (targets_.size() >= 3)
        AddButton(rows_, "Distribute", "Distribute points", "Makes all points equally spaced.", YStdIcon::Process,
                  [this] { Distribute(); });
    if (targets_.empty())
        return;
    AddButton(rows_, "Randomize", "Randomize", "Modifies Y coordinates slightly.", YStdIcon::Process,
              [this] { Randomize(); });
    AddButton(rows_, "Clear", "Clear points", "Deletes all points.", YStdIcon::Delete, [this] {
        Close();
        graph_.Change([this](YEnvelope& envelope) { graph_.RemovePoints(envelope, targets_, true); });
    }).SetEnabled(count > graph_.minPointCount);
}

void YEnvelopeGraphMenu::AddCurvature()
{
    // Comes first because the items below point at these pictures. The pictures are members, so
    // the pointers stay valid after this method returns.
    DrawTypePictures();
    YControl& panel = AddPanel("Curvature", "Curvature");
    YSelector& selector = panel.Add<YSelector>("Value");
    YString help;
    // Items are added in the order of the types, so the index of an item is the type itself and
    // GetSelection can be stored in a point without a table.
    for (int type = 0; type < YEnvelopePoint::TypeCount; ++type) {
        YContentData content;
        content.SetText(GetEnvelopePointTypeName(type));
        content.textFlags = YTextLayout::Center | YTextLayout::Middle | YTextLayout::SingleLine;
        content.font = YStdFont::Small;
        content.image = &typePictures_[static_cast<size_t>(type)];
        content.imagePosition = YContentData::ImageAbove;
        selector.AddItem(content);
        help += "<p><name>" + GetEnvelopePointTypeName(type) + "</name> " +
                Translate(EnvelopePointTypeInfos[type].help) + "</p>";
    }
    selector.SetHelpText(help);
    // If the targets differ in type, the selector shows the type of the first one.
    selector.SetSelection(graph_.GetEnvelope().points[targets_.front()].type);
    selector.OnChange.AddHandler(*this, &YEnvelopeGraphMenu::HearChange);
    selector.OnLeftClick.AddHandler(*this, &YEnvelopeGraphMenu::HearClick); // only the first point may have that type
    actions_.push_back({&selector, [this, &selector] {
                            ChangeTargets([&](YEnvelopePoint& point) { point.type = selector.GetSelection(); });
                        }});
    panel.GetLastLayout()->AddControl(selector);
    // Both c and cx are reset, because a Free1 point bends by two values and would keep part of
    // its shape if just one went to 0.
    AddButton(panel, "Clear", "Clear curvature", "Makes the curvature default value, thus straight line.",
              YStdIcon::Delete, [this] { ChangeTargets([](YEnvelopePoint& point) { point.c = point.cx = 0; }); });
}

void YEnvelopeGraphMenu::AddSmoothing()
{
    YControl& panel = AddPanel("Smoothing", "Smoothing");
    // Both inner lambdas hold the flag by value; the second is kept in an action after addFlag has
    // returned, so a reference would dangle.
    const auto addFlag = [&](const char* name, const char* title, const char* info, int flag) {
        AddFlagBox(
            panel, name, title, info, [flag](const YEnvelopePoint& point) { return point.Has(flag); },
            [flag](YEnvelopePoint& point, bool isOn) {
                point.flags = static_cast<uint8_t>(isOn ? point.flags | flag : point.flags & ~flag);
            });
    };
    addFlag("LockSides", "Lock sides", "If enabled smoothing factor will be equal on both sides.",
            YEnvelopePoint::LockSides);
    addFlag("Proportional", "Proportional", "If enabled the smoothing area size will be defined by the smaller side.",
            YEnvelopePoint::Proportional);
    // This property is not a bit in flags but a field of its own. Any value other than 0 reads as
    // on, and switching it on writes 1.
    AddFlagBox(
        panel, "FasterSmoothness", "Faster smoothing",
        "Enables slightly faster algorithm, which can however often cause unnecessary curving.",
        [](const YEnvelopePoint& point) { return point.smoothingType != 0; },
        [](YEnvelopePoint& point, bool isOn) { point.smoothingType = isOn; });
    AddButton(panel, "Clear", "Clear smoothing", "Makes the smoothing length zero, thus disabled.", YStdIcon::Delete,
              [this] { ChangeTargets([](YEnvelopePoint& point) { point.smoothX1 = point.smoothX2 = 0; }); });
}

// Each type as it bends a rising line. On a small screen they are narrower, since all stand side by side.
void YEnvelopeGraphMenu::DrawTypePictures()
{
    // Holds one value of c per type, indexed by type number. The array has TypeCount entries and
    // C++ fills those without a value with 0, so a new type needs its bend inserted at its own
    // place.
    static constexpr double Bends[YEnvelopePoint::TypeCount] = {1, 1,    0.9,      -0.6, 0.9, 0,
                                                                0, 0.25, -0.17678, 0.2,  0.2, 0.2};
    YControlStyle& style = GetStyle();
    // Three quarters of the work area are shared out among the types in whole pixels. With 12
    // types and an area 600 wide, that is 450 / 12 = 37, which wins over an unscaled 48.
    const int width = std::min(style.ScaleX(48), GetWorkArea().Width() * 3 / 4 / YEnvelopePoint::TypeCount);
    for (int type = 0; type < YEnvelopePoint::TypeCount; ++type) {
        YEnvelope envelope;
        envelope.AddEndPoints(0, 1);
        // The first point carries the type and the bend of the segment that leads to the second,
        // so the second needs neither.
        envelope.points[0].type = type;
        envelope.points[0].c = Bends[type];
        envelope.points[0].cx = type == YEnvelopePoint::Free1 ? 1 : 0;
        YBitmap& picture = typePictures_[static_cast<size_t>(type)];
        picture.SetSize(width, style.ScaleY(48));
        const YColor color = style.GetColor(YStdColor::Shape, this, YDrawer::Enabled);
        // With an alpha of 0 the picture starts out transparent, so whatever lies behind the item
        // shows around the curve.
        picture.Fill(color.WithAlpha(0));
        YDrawerUsingStyle drawer(*this, style, &picture);
        const int border = style.ScaleX(2);
        YEnvelopeGraph::DrawPreview(envelope, drawer,
                                    {border, border, picture.GetWidth() - border - 1, picture.GetHeight() - border - 1},
                                    color);
    }
}

// --- Commands

void YEnvelopeGraphMenu::Distribute()
{
    graph_.Change([this](YEnvelope& envelope) {
        // The outer targets set the spacing, so targets_ has to be in order of x. Targets at 0,
        // 0.2, 0.3 and 0.9 give a distance of 0.9 / 3 = 0.3, and the inner two go to 0.3 and 0.6.
        const double first = envelope.points[targets_.front()].x;
        const double last = envelope.points[targets_.back()].x;
        const double distance = (last - first) / static_cast<double>(targets_.size() - 1);
        for (size_t i = 1; i + 1 < targets_.size(); ++i) {
            YEnvelopePoint& point = envelope.points[targets_[i]];
            // A point that is skipped here still uses up its place, because the new x is computed
            // from i and not from the neighbour before it.
            if (!point.Has(YEnvelopePoint::FixedX | YEnvelopePoint::Locked))
                point.x = first + distance * static_cast<double>(i);
        }
    });
    targets_ = graph_.GetTargets(); // some may have passed others that stay
}

void YEnvelopeGraphMenu::Randomize()
{
    const double height = graph_.GetEnvelope().maxY - graph_.GetEnvelope().minY;
    // A draw of 16383 leaves the point alone, and a draw of 0 lowers it by just under a tenth of
    // the height: on a range from 0 to 1 by about 0.09999. The product is a double before the
    // division, so no fraction is cut off.
    ChangeTargets([=](YEnvelopePoint& point) {
        if (!point.Has(YEnvelopePoint::FixedY | YEnvelopePoint::Locked))
            point.y += height * 0.1 * (DrawRandom() - 16383) / 16384;
    });
}

void YEnvelopeGraphMenu::OpenUnitsMenu(int YEnvelope::*units)
{
    const int current = graph_.GetEnvelope().*units;
    // Held by a member because a modeless menu is still open when this method returns. Opening it
    // again replaces the earlier menu.
    unitsMenu_ = std::make_unique<YMenu>(this);
    menuUnits_ = units;
    const auto add = [&](const YString& text, int count) {
        const bool isCurrent = count == current;
        // The count doubles as the id of the item, and HearUnitsMenu reads it back as chosenId.
        unitsMenu_->AddItem(
            std::make_unique<YMenuItem>(text, isCurrent ? YStdIcon::CheckBoxOn : YStdIcon::CheckBoxOff, count));
        if (isCurrent)
            unitsMenu_->SetSelectedIndex(unitsMenu_->GetItemCount() - 1);
    };
    // Disable stores 0. The counts 1 and 2 are not offered, as the loop starts at 3.
    add(Translate("Disable"), 0);
    for (int count = 3; count <= 16; ++count)
        add(YString::FromInteger(count), count);
    unitsMenu_->OnNotified.AddHandler(*this, &YEnvelopeGraphMenu::HearUnitsMenu);
    unitsMenu_->ShowModeless(this);
}

void YEnvelopeGraphMenu::HearUnitsMenu(const YOnNotifyParams&)
{
    const int count = unitsMenu_->chosenId;
    // A negative id is taken as no choice, whereas 0 is a real one, namely Disable. That is why
    // the test is for less than 0.
    if (count < 0 || !graph_.GetEditor())
        return;
    graph_.Change([&](YEnvelope& envelope) { envelope.*menuUnits_ = count; });
    graph_.GetEditor()->UpdateGraph(graph_);
}
