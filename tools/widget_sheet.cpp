// Every widget in its states, as people see them: widget_sheet FILE.png [SCALE]

#include "gui/band_layouts.h"
#include "gui/static.h"
#include "gui/style_drawer.h"
#include "richtext/stml.h"
#include "tools/sheet.h"
#include "values/unit_values.h"
#include "values/value_list.h"
#include "widgets/button.h"
#include "widgets/check_box.h"
#include "widgets/combo_edit.h"
#include "widgets/directory_tree.h"
#include "widgets/gradient_panel.h"
#include "widgets/knob.h"
#include "widgets/menu_bar.h"
#include "widgets/peak_meter.h"
#include "widgets/progress_bar.h"
#include "widgets/scroll_bar.h"
#include "widgets/selector.h"
#include "widgets/splitter.h"
#include "widgets/switcher.h"
#include "widgets/tab_set.h"
#include "widgets/tracker.h"
#include "widgets/value_button.h"
#include "widgets/widget_library.h"
#include "widgets/zoomer.h"

#include <cstdlib>

namespace {

// The order is shared with StateNames, and code below picks by index from both. The last state is
// 0, without the Enabled bit, which Row takes as the sign to disable the widget.
constexpr int States[] = {YDrawer::Enabled, YDrawer::Enabled | YDrawer::Highlighted,
                          YDrawer::Enabled | YDrawer::Pressed, YDrawer::Enabled | YDrawer::Focused, 0};
constexpr const char* StateNames[] = {"normal", "highlighted", "pressed", "focused", "disabled"};

// A widget that stands still in one state.
template<class Widget>
class Still final : public Widget {
public:
    // The state comes second, where the widget's own constructor has its name; the name is always
    // empty and the other arguments are passed on.
    template<class... Args>
    Still(YControl* parent, int state, Args&&... args) : Widget(parent, "", std::forward<Args>(args)...), state_(state)
    {
    }
    // Replaces the state the widget would work out for itself, so one picture can hold several
    // focused or pressed widgets.
    int GetVisualState() const override { return state_; }

private:
    int state_;
};

// Puts widgets where they shall stand, at any scale.
class Board {
public:
    // Keeps only a reference, so the window has to outlive the board.
    Board(YControl& window, double scale) : window_(window), scale_(scale) {}

    // Takes positions and sizes for scale 1 and scales them here. It returns the widget with its
    // own type, so callers can go on to set it up in the same statement.
    template<class Widget>
    Widget& Place(Widget& control, int x, int y, int width, int height)
    {
        YControl& placed = control; // scroll bars have another position, too
        placed.SetPosition({At(x), At(y)});
        placed.SetSize({At(width), At(height)});
        return control;
    }
    template<class Widget, class... Args>
    Widget& Add(int x, int y, int width, int height, Args&&... args)
    {
        return Place(window_.Add<Widget>("", std::forward<Args>(args)...), x, y, width, height);
    }
    // The default width ends a label that starts at 12 at 117, just before the first column at
    // 120.
    void Label(const char* text, int x, int y, int width = 105)
    {
        Add<YStatic>(x, y, width, 18, YSharedContentData(text, YTextLayout::OneLine));
    }
    // One in each state.
    template<class Widget, class... Args>
    void Row(const char* name, int& y, int width, int height, const std::function<void(Widget&, int)>& change,
             const Args&... args)
    {
        // Centres the label, which is 18 high, on the row: beside a button of height 24 it starts
        // 3 lower.
        Label(name, 12, y + (height - 18) / 2);
        for (int i = 0; i < 5; ++i) {
            // The arguments are used for five widgets in turn, which is why they are passed as
            // they are and not forwarded: a move would leave nothing for the second.
            auto& widget = *new Still<Widget>(&window_, States[i], args...);
            // Runs before the widget is enabled or disabled and placed, so the row has the last
            // word on those.
            change(widget, i);
            widget.SetEnabled(States[i] != 0);
            // Columns are width + 10 apart. With the 86 used in AddStates that is 96, the distance
            // of the state names above them; another width would shift a row against its headings.
            Place(widget, 120 + i * (width + 10), y, width, height);
        }
        // The caller's y moves on to the next row, so the order of the calls is the order on the
        // sheet.
        y += height + 8;
    }

private:
    // Cuts off the fraction: 35 at scale 1.5 is 52. Position and size are cut separately, so a
    // right edge can be a pixel off the scaled one.
    int At(int value) const { return static_cast<int>(value * scale_); }

    YControl& window_;
    double scale_;
};

// Widgets of which none can be derived: painted once more in their states.
struct Stated {
    YControl* control;
    int state;
};
std::vector<Stated> statedWidgets;

// Needs the window's picture in the sheet already, at the top left corner, since it takes
// positions in the window as positions in the sheet. Each widget is painted into a bitmap of its
// own, which then replaces its pixels there.
void PaintStates(YBitmap& sheet)
{
    for (const auto& [control, state] : statedWidgets) {
        const YPoint corner = control->GetPositionInWindow();
        const YSize size = control->GetEffectiveSize();
        YBitmap picture(size.width, size.height, true);
        // Takes the background from the pixel two to the left of the widget's top row. So a widget
        // needs x of at least 2 and plain ground beside it, not a neighbour.
        picture.Fill(sheet.GetRow(corner.y)[corner.x - 2]);
        YDrawerUsingStyle drawer(*control, control->GetStyle(), &picture);
        // The state is given to the drawer alone; the control itself is left as it was.
        drawer.SetState(state);
        control->PaintBackground(drawer);
        control->Paint(drawer);
        // Copies without clipping, so the whole widget has to lie within the sheet.
        for (int y = 0; y < size.height; ++y)
            std::copy_n(picture.GetRow(y), size.width, sheet.GetRow(corner.y + y) + corner.x);
    }
}

// At namespace scope, since the value objects below are given their addresses and the widgets are
// painted long after the functions that add them have returned. Low stays below high, as both are
// the ends of one range.
double level = 1.584893;
double low = 0.3;
double high = 0.8;
int mode = 1;

// Left half: widgets in their states.
void AddStates(Board& board)
{
    // Static, because the widgets get pointers to these values and are painted only after this
    // function has returned. The same goes for the modes and the group of radio buttons.
    static YValueVolume gain(&level, 0.01, 10);
    static YValueNumber<double> bottom(&low, 0, 1);
    static YValueNumber<double> top(&high, 0, 1);
    static constexpr const char* Modes[] = {"Soft", "Hard", "Clip"};
    static YValueList modes(&mode, Modes);

    const auto nothing = [](auto&, int) {};
    int y = 26;
    for (int i = 0; i < 5; ++i)
        board.Label(StateNames[i], 120 + i * 96, y - 20, 80);
    board.Row<YButton>("button", y, 86, 24, nothing, YSharedContentData("Reset"));
    board.Row<YButton>("with icon", y, 86, 24, nothing, YButton::Standard::Yes);
    board.Row<YEdit>("edit", y, 86, 22, [](YEdit& edit, int) { edit.SetText("Preset 1"); });
    board.Row<YComboEdit>("combo edit", y, 86, 22, [](YComboEdit& edit, int) { edit.SetText("Drums"); });
    board.Row<YSwitcher>("switcher", y, 86, 22, nothing, &modes);
    board.Row<YValueButton>(
        "value button", y, 86, 22, [](YValueButton& button, int) { button.fillAlpha = 60; }, &gain);
    // Gives each mark a place: normal and highlighted are off, pressed and disabled are on, and
    // the focused one, number 3, is grayed. Only that one is allowed three states.
    const auto check = [](YCheckBox& box, int i) {
        box.hasThreeStates = i == 3;
        box.SetState(i == 3 ? YCheckBoxState::Grayed : i == 0 || i == 1 ? YCheckBoxState::Off : YCheckBoxState::On);
    };
    board.Row<YCheckBox>("check box", y, 86, 18, check, YSharedContentData("on or off", YTextLayout::OneLine));
    static YCheckBoxGroup group;
    board.Row<YCheckBox>(
        "radio button", y, 86, 18,
        [&](YCheckBox& box, int i) {
            // Only the pressed one is checked, so the group never gets two checked buttons.
            box.SetChecked(i == 2);
            group.Add(box);
        },
        YSharedContentData("one of", YTextLayout::OneLine));

    board.Label("trackers", 12, y);
    board.Add<YTracker>(120, y, 180, 22, &gain);
    board.Add<YTracker>(310, y, 180, 22, &gain).SetEnabled(false);
    board.Add<YTracker>(500, y, 80, 22, &gain);
    y += 30;
    board.Label("range", 12, y);
    // Both trackers work on the same pair of values, so they show one range at two widths.
    board.Add<YTracker>(120, y, 300, 22, &bottom, &top);
    board.Add<YTracker>(430, y, 162, 22, &bottom, &top);
    y += 30;
    board.Label("long texts", 12, y);
    static constexpr const char* LongModes[] = {"Analog crossover with eight bands"};
    static int longMode = 0;
    static YValueList longModes(&longMode, LongModes);
    // One higher than its neighbours, since it is 24 high and they are 22; so all three share a
    // centre line.
    board.Add<YButton>(120, y - 1, 150, 24, "Reset all band settings");
    board.Add<YEdit>(278, y, 86, 22, "Drums and voice, loud");
    board.Add<YSwitcher>(372, y, 250, 22, &longModes);
    y += 32;
    board.Label("knobs", 12, y + 10);
    board.Add<YKnob>(120, y, 164, 40, &gain).SetKnobContent(YSharedContentData("Input gain", YTextLayout::OneLine));
    YKnob& focused = board.Add<YKnob>(290, y, 164, 40, &bottom);
    focused.SetKnobContent(YSharedContentData("Ceiling", YTextLayout::OneLine));
    // The knob itself stays in its normal state; PaintStates paints it again as focused. The
    // disabled one needs no entry, since it can really be disabled.
    statedWidgets.push_back({&focused, YDrawer::Enabled | YDrawer::Focused});
    YKnob& disabled = board.Add<YKnob>(460, y, 164, 40, &top);
    disabled.SetKnobContent(YSharedContentData("Threshold", YTextLayout::OneLine));
    disabled.SetEnabled(false);
    y += 50;
    board.Label("rotators, bars", 12, y + 10);
    // All five are the same enabled widget in the window's picture. They differ only once
    // PaintStates has painted them over.
    for (int i = 0; i < 5; ++i)
        statedWidgets.push_back({&board.Add<YRotator>(120 + i * 48, y, 40, 40, &gain), States[i]});
    // Two below the menu bar, which is added next at y and is 22 high.
    YZoomer& zoomer = board.Add<YZoomer>(380, y + 24, 190, 16, YScrollBar::Horizontal, 0.0, 1.0);
    zoomer.SetZoom(0.3);
    YMenuBar& menuBar = board.Add<YMenuBar>(380, y, 190, 22);
    for (const char* name : {"File", "Edit", "View"})
        menuBar.AddItem(name);
    y += 50;
    board.Label("selectors", 12, y);
    YSelector& selector = board.Add<YSelector>(120, y, 220, 24);
    for (const char* name : {"A", "B", "C", "D", "E", "F", "G", "H"})
        selector.AddItem({name, YTextLayout::OneLine | YTextLayout::Center});
    selector.SetSelection(2);
    YSelector& gradient = board.Add<YSelector>(350, y, 220, 24);
    gradient.hasGradient = true;
    for (const char* name : {"Stereo", "Mid", "Side"})
        gradient.AddItem({name, YTextLayout::OneLine | YTextLayout::Center});
    statedWidgets.push_back({&gradient, YDrawer::Enabled | YDrawer::Focused});
    y += 34;
    YPanelGradient& panel = board.Add<YPanelGradient>(
        12, y, 180, 24, YSharedContentData("Gradient", YTextLayout::OneLine | YTextLayout::Center));
    // Both ends get the same colour and brightness first, then the lower one is darkened from 0.5
    // to 0.3.
    panel.top = panel.bottom = {YStdColor::Blue, 0.5F};
    panel.bottom.brightness = 0.3F;
    board.Add<YPanelGradientRed>(200, y, 180, 24,
                                 YSharedContentData("Attention", YTextLayout::OneLine | YTextLayout::Center));
    board.Add<YPanelGradientBlack>(390, y, 180, 24,
                                   YSharedContentData("Title", YTextLayout::OneLine | YTextLayout::Center), false);
}

// Below the lists: sliders, dials and bars.
void AddStatedWidgets(Board& board, int x, int y)
{
    // A second object for the same level that AddStates uses, so the trackers on both halves of
    // the sheet show one value.
    static YValueVolume gain(&level, 0.01, 10);
    static constexpr const char* Modes[] = {"Soft", "Hard", "Clip"};
    static YValueList modes(&mode, Modes);
    for (int i = 0; i < 5; ++i, y += 26) {
        board.Label(StateNames[i], x, y + 2, 80);
        YProgressBar& progress = board.Add<YProgressBar>(x + 240, y, 90, 22);
        progress.SetValue(62);
        // The progress bar is made before the array, as its value has to be set first. The four
        // widgets of each line are all enabled and get their state from PaintStates.
        YControl* const widgets[] = {&board.Add<YTracker>(x + 90, y, 130, 22, &gain), &progress,
                                     &board.Add<YScrollBar>(x + 350, y + 4, 90, 14, YScrollBar::Horizontal),
                                     &board.Add<YSelector>(x + 460, y, 120, 22, &modes)};
        for (YControl* const widget : widgets)
            statedWidgets.push_back({widget, States[i]});
    }
}

void FillList(YListBox& list, int count, bool withChecks)
{
    list.showsChecks = withChecks;
    for (int i = 1; i <= count; ++i) {
        auto& item =
            list.Append<YListBoxItem>(YSharedContentData("Preset " + YString::FromInteger(i), YTextLayout::OneLine));
        // The marks repeat every four entries: 1, 5 and 9 get state 1; 4, 8 and 12 get state 2;
        // the others get 0.
        item.SetCheck(static_cast<YCheckBoxState>(i % 4 == 1 ? 1 : i % 4 == 0 ? 2 : 0));
        // Entry 6 is the disabled one, so a list needs at least six entries to show it.
        item.isEnabled = i != 6;
    }
    list.SetSelectedIndex(2);
}

void FillTree(YTreeControl& tree)
{
    const auto make = [](const char* text, YStdIcon icon) {
        YContentData content;
        content.SetText(text);
        content.textFlags = YTextLayout::OneLine;
        content.image = icon;
        content.alignment = YAlignment::Left;
        return YSharedContentData(std::move(content));
    };
    auto root = std::make_unique<YTreeControlItem>(make("Presets", YStdIcon::Directory));
    YTreeControlItem& mastering = root->Append(make("Mastering", YStdIcon::Directory));
    YTreeControlItem& loud = mastering.Append(make("Loud", YStdIcon::Directory));
    YTreeControlItem& deeper = loud.Append(make("Very loud", YStdIcon::Directory));
    deeper.Append(make("Preset 1", YStdIcon::Bullet1));
    mastering.Append(make("Gentle", YStdIcon::Bullet1));
    YTreeControlItem& drums = root->Append(make("Drums", YStdIcon::Directory));
    drums.Append(make("Kick", YStdIcon::Bullet1));
    drums.isOpen = false;
    root->Append(make("Preset 2", YStdIcon::Bullet1));
    tree.SetRoot(std::move(root));
    // Moving the root hands over the pointer, not the items, so the reference to this one still
    // holds. It is selected only when the tree has its items.
    tree.SetSelectedItem(&loud);
}

// Right half: what holds many things.
void AddCollections(Board& board)
{
    // The left half reaches to 622, where the long switcher ends; a wider widget there would run
    // into these.
    constexpr int X = 650;
    board.Label("tabs", X, 6);
    YTabSet& tabs = board.Add<YTabSet>(X, 26, 430, 24, true);
    YTabSet& scrolling = board.Add<YTabSet>(X, 56, 250, 24, false);
    for (const char* name : {"General", "Crossover", "Channel"}) {
        tabs.AddTab({name, YTextLayout::OneLine});
        // Longer texts in a narrower set than the one above, so the same three tabs are short of
        // room here.
        scrolling.AddTab({YString(name) + " settings", YTextLayout::OneLine});
    }
    tabs.SetSelection(1);
    tabs.GetTab(2).hasSwitch = true;

    board.Label("lists", X, 86);
    FillList(board.Add<YListBox>(X, 106, 205, 150), 12, true);
    YListBox& columns = board.Add<YListBox>(X + 215, 106, 215, 150);
    columns.columnCount = 3;
    columns.isMultiSelection = true;
    FillList(columns, 40, false);
    // Has to follow FillList, which makes the items and selects index 2; as several may be
    // selected here, this one is added to it.
    columns.SetItemSelected(4, true);
    FillTree(board.Add<YTreeControl>(X, 266, 205, 150));
    YMultiLineEdit& text = board.Add<YMultiLineEdit>(X + 215, 266, 215, 70);
    text.SetText(
        "Several lines of text, with a word such as Donaudampfschifffahrtsgesellschaft that is too long.\nEnd");
    // Counted from 0 and without the end, this marks the words "lines of text".
    text.SetSelection(8, 21);

    YSplitter& splitter = board.Add<YSplitter>(X + 215, 346, 215, 70);
    splitter.SetCellCount(2, 2);
    // Fills the first row, then the second: the cells are (0, 0), (1, 0), (0, 1), (1, 1). The
    // panels are added to the splitter and not through the board, so they get no position here.
    for (int i = 0; i < 4; ++i)
        splitter.SetCellControl(i % 2, i / 2, &splitter.Add<YPanel>(""));

    // Starts 12 below the tree, the splitter and the meter panel, which all end at 416.
    AddStatedWidgets(board, X, 428);

    // Static, since the meters are painted after this function has returned.
    static YPeakMeter meters;
    YPanel& panel = board.Add<YPanel>(X + 440, 26, 250, 390);
    panel.adaptsSize = false;
    // The controls are added from left to right, with an axis at either end.
    YLayout& row = panel.AddLayout<YLayoutHorizontal>();
    row.AddControl(YPeakMeter::AddAxisdB(panel, false));
    row.AddControl(meters.AddPeakMeter(panel, YPeakMeter::Input, "In"));
    row.AddControl(meters.AddPeakMeter(panel, YPeakMeter::Output, "Out"));
    row.AddControl(meters.AddGainReductionMeter(panel, YPeakMeter::Reduction, "GR", YStdColor::Blue));
    row.AddControl(YPeakMeter::AddAxisdB(panel, true));
    meters.SetChannels(0b11);
    // Each number serves as a channel's whole buffer of one sample, hence the 2 and the 1 in the
    // calls below. The levels run from nearly silent to beyond full scale, and are measured before
    // UpdateAll passes them on.
    const float quiet = 0.001F;
    const float middle = 0.25F;
    const float full = 1;
    const float beyond = 1.41F;
    const float* const inputs[] = {&quiet, &middle};
    const float* const outputs[] = {&full, &beyond};
    meters.MeasureInput(inputs, 2, 1);
    meters.MeasureOutput(outputs, 2, 1);
    meters.ShowReduction(0, 0.5);
    meters.ShowReduction(1, 0.8);
    meters.UpdateAll();
}

// A window's picture, or as much of its lower right corner as there is room for.
void Paste(YBitmap& sheet, const YBitmap& picture, YPoint at, int room = INT32_MAX)
{
    // The smallest of the picture, the space left in the sheet and the given room wins. A picture
    // 600 wide with room for 260 gives its columns 340 to 599.
    const int width = std::min({picture.GetWidth(), sheet.GetWidth() - at.x, room});
    const int height = std::min(picture.GetHeight(), sheet.GetHeight() - at.y);
    for (int y = 0; y < height; ++y) {
        // Skips the rows and columns that do not fit, at the top and at the left. If the picture
        // fits, both offsets are 0.
        const YColor* const from = picture.GetRow(picture.GetHeight() - height + y) + picture.GetWidth() - width;
        std::copy(from, from + width, sheet.GetRow(at.y + y) + at.x);
    }
}

std::unique_ptr<YMenu> MakeMenu(int count, const YString& text)
{
    auto menu = std::make_unique<YMenu>(nullptr);
    for (int i = 1; i <= count; ++i)
        menu->Append<YMenuItem>(text + YString::FromInteger(i),
                                i % 7 == 3 ? YStdIcon::CheckBoxOn : YStdIcon::CheckBoxOff, i);
    // The last but one is selected, so count must be at least 2.
    menu->SetSelectedIndex(count - 2);
    return menu;
}

// Below the widgets: one with its sub-menu, one in columns, and one that is larger than the screen.
void PasteMenus(YBitmap& sheet, int top, double scale)
{
    const auto at = [scale](int value) { return static_cast<int>(value * scale); };
    YMenu menu(nullptr);
    menu.Append<YMenuItem>("Settings", "Displays plugin processing settings.", YStdIcon::Process, 1);
    YMenuItem& modes = menu.Append<YMenuItem>("Mode", "Changes the editor mode.", YStdIcon::Eye, 2);
    menu.AddSeparator();
    menu.Append<YMenuItem>("Knobs", "This one is disabled.", YStdIcon::CheckBoxOff, 3).isEnabled = false;
    modes.subMenu = MakeMenu(4, "Mode ");
    // The entry with the sub-menu has to be selected before the key below is sent, since the key
    // acts on the selection.
    menu.SetSelectedIndex(1);
    Paste(sheet, Sheet::Take(menu), {at(12), top});
    menu.RouteEvent({.kind = YSystemEvent::KeyDown, .key = platform::KeyRight});
    // Gives the sub-menu a turn of the loop to appear; its rectangle and picture are read right
    // after.
    platform::EventLoop::Get().Serve();
    const YRect own = menu.GetDescriptor()->GetRect();
    const YRect inside = modes.subMenu->GetDescriptor()->GetRect();
    YBitmap picture = modes.subMenu->GetDescriptor()->picture;
    // Paste copies pixels without blending, so any transparency would end up in the sheet.
    picture.SetAlpha(255);
    // Keeps the distance the two windows have on the screen: a sub-menu 150 to the right of its
    // menu there is pasted 150 to the right of it here.
    Paste(sheet, picture, {at(12) + inside.left - own.left, top + inside.top - own.top});
    menu.CloseWindow();
    // The menu is a temporary that lives until the end of this statement, so it still exists while
    // its picture is pasted. The room of 260 ends at 820, before the next menu at 840.
    Paste(sheet, Sheet::Take(*MakeMenu(70, "Preset ")), {at(560), top}, at(260));
    const YString longText =
        "A preset whose name is so long that no second column has any room on the screen beside it, "
        "since it was described in every detail by somebody who had a lot of time at hand ";
    Paste(sheet, Sheet::Take(*MakeMenu(70, longText)), {at(840), top}, at(490));
}

} // namespace

// Returns 2 if the file name is missing, 1 if taking, painting or saving the pictures throws a
// YException, and 0 otherwise.
int main(int count, char** arguments)
{
    if (count < 2) {
        std::fputs("widget_sheet SHEET.png [SCALE]\n", stderr);
        return 2;
    }
    const double scale = count > 2 ? std::atof(arguments[2]) : 1;
    const Sheet sheet(scale);
    AddRichText();
    AddWidgets();
    auto window = std::make_unique<YWindow>(nullptr, "sheet", "Widgets");
    Board board(*window, scale);
    AddStates(board);
    AddCollections(board);
    try {
        const YBitmap picture = Sheet::Take(*window);
        // A gap of 10, then 190 for the menus, both scaled. At scale 1 a picture 560 high puts the
        // menus at 570 in a sheet of 760; Paste cuts what is higher.
        const int top = picture.GetHeight() + static_cast<int>(10 * scale);
        // Hides the Sheet object of the same name, which is no trouble for the calls below, as
        // they use Sheet's static function.
        YBitmap sheet(picture.GetWidth(), top + static_cast<int>(190 * scale));
        sheet.Fill(YColor(90, 90, 90));
        for (int y = 0; y < picture.GetHeight(); ++y)
            std::copy_n(picture.GetRow(y), picture.GetWidth(), sheet.GetRow(y));
        // Must follow the copying above, which would otherwise paint over it, and it reads its
        // background colours from the sheet.
        PaintStates(sheet);
        PasteMenus(sheet, top, scale);
        sheet.SavePNGFile(YString::FromUTF8(arguments[1]));
    } catch (const YException& exception) {
        std::fprintf(stderr, "%s\n", exception.message.ToStdString().c_str());
        return 1;
    }
    return 0;
}
