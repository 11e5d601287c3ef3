// Every type of control in each of its states, as the style paints it: style_sheet FILE.png [SCALE [STYLE]]

#include "graphics/bitmap_drawer.h"
#include "gui/content_control.h"
#include "styles/styled_widget.h"
#include "tools/sheet.h"

#include <cstdlib>

namespace {

// In the order of StateNames, which head the columns. Disabled is the lack of the Enabled flag,
// hence 0. The loops over the columns have the number five written out.
constexpr int States[] = {YDrawer::Enabled, YDrawer::Enabled | YDrawer::Highlighted,
                          YDrawer::Enabled | YDrawer::Pressed, YDrawer::Enabled | YDrawer::Focused, 0};
constexpr const char* StateNames[] = {"normal", "highlighted", "pressed", "focused", "disabled"};

// A control that stands still in one state and answers what styles ask of widgets.
class Model : public YControlContent, public YStyledSlider, public YStyledScrollBar, public YStyledCheckBox {
public:
    // The size computed here is the one that labels keep. Painter::Row replaces it with its own.
    Model(YControl* parent, YControlType type, int state, const YSharedContentData& content)
        : YControlContent(parent, "", content), state_(state)
    {
        SetControlType(type);
        ApplyDefaultSize();
        ComputeMinimalSize();
    }
    // The state is fixed at construction, so five models can show five states at once without
    // mouse or focus.
    int GetVisualState() const override { return state_; }
    // Begins at 0, so the default value of 0.6 marks the first 60 percent.
    Range GetShownRange() const override { return {0, value}; }
    bool HasValueBox() const override { return true; }
    // Starts 20 behind the arrow and is 20 longer than the least length: an arrow of 14 and a
    // least length of 10 give 34 to 64.
    Thumb GetThumb(int arrow, int least) const override { return {arrow + 20, arrow + 20 + least + 20}; }
    YCheckBoxState GetState() const override { return check; }
    bool IsRadioButton() const override { return isRadio; }
    Picture GetStatePicture(YCheckBoxState) const override { return {}; }

    // Public so that the function passed to Painter::Row can change them for each column after
    // construction.
    double value = 0.6;
    YCheckBoxState check = YCheckBoxState::Off;
    bool isRadio = false;

private:
    int state_;
};

YSharedContentData Centered(const char* text)
{
    YContentData content;
    content.SetText(text);
    content.textFlags = YTextLayout::OneLine;
    content.alignment = YAlignment::Center;
    return content;
}

// Puts models on the window in rows. Callers give places and sizes for scale 1, and At turns them
// into pixels at the last moment, so that rounding does not add up from row to row.
class Painter {
public:
    explicit Painter(double scale) : scale_(scale) {}

    // Cuts the fraction off: 35 at scale 1.5 is 52.
    int At(int value) const { return static_cast<int>(value * scale_); }

    void Label(YControl& window, const char* text, int x, int y)
    {
        // Nothing here deletes the models; they are left to the window that is passed as their
        // parent.
        Model& label = *new Model(&window, YControlType::Static, 1, text);
        label.SetPosition({At(x), At(y)});
    }

    // Makes a label and one model for each state, then moves y on for the next row. A row of
    // height 24 at y = 20 leaves y at 52. With a width of 84 the models stand at 110, 204, 298 and
    // so on, below the headings that main writes.
    void Row(YControl& window, const char* name, YControlType type, int& y, int width, int height,
             const std::function<void(Model&, int)>& change = {}, const char* text = "")
    {
        Label(window, name, 0, y + 2);
        for (int i = 0; i < 5; ++i) {
            Model& model = *new Model(&window, type, States[i], Centered(text));
            model.SetPosition({At(110 + i * (width + 10)), At(y)});
            model.SetSize({At(width), At(height)});
            // Runs last, on a finished model, and gets the number of the column, so a row can vary
            // more than the state.
            if (change)
                change(model, i);
        }
        y += height + 8;
    }

private:
    double scale_;
};

// What is no control of its own: the parts of lists, trees and tabs, icons, the signs of messages, pointers and fonts.
class Parts final : public YControl {
public:
    explicit Parts(YControl* parent) : YControl(parent, "parts") { SetControlType(YControlType::NoBackground); }

    // Rows, tabs and tree stand side by side at the top and take y for scale 1, as MakeRect scales
    // it. The other functions take y in pixels, so it is scaled here. Signs and pointers share one
    // band, the signs on the left.
    void Paint(YDrawer& drawer) override
    {
        PaintRows(drawer, 0);
        PaintTabs(drawer, 0);
        PaintTree(drawer, 0);
        PaintIcons(drawer, drawer.ScaleY(76));
        PaintMessages(drawer, drawer.ScaleY(136));
        PaintPointers(drawer, drawer.ScaleY(136));
        // The pointers are not scaled and fill two strips of 36 pixels, so the fonts begin at
        // least 84 pixels lower. At scale 1 the 84 wins over 54; at scale 2 the 108 wins.
        PaintFonts(drawer, drawer.ScaleY(136) + std::max(84, drawer.ScaleY(54)));
    }

private:
    // Right and bottom belong to the rectangle, hence the - 1: a width of 16 at 570 gives 570 to
    // 585. The width is scaled apart from the corner, so equal widths stay equal wherever they
    // stand.
    static YRect MakeRect(YDrawer& drawer, int x, int y, int width, int height)
    {
        const YPoint corner = {drawer.ScaleX(x), drawer.ScaleY(y)};
        return {corner.x, corner.y, corner.x + drawer.ScaleX(width) - 1, corner.y + drawer.ScaleY(height) - 1};
    }
    static void Write(YDrawer& drawer, const YRect& rect, const char* text)
    {
        drawer.AlignedTextOut(drawer.GetFont(YStdFont::Normal), rect, text, YTextLayout::OneLine,
                              drawer.GetStyleColor(YStdColor::Text), YColorOp::Alphablend);
    }

    void PaintRows(YDrawer& drawer, int y)
    {
        constexpr const char* Names[] = {"plain", "selected", "current"};
        for (int i = 0; i < 3; ++i) {
            const YRect row = MakeRect(drawer, 110, y + i * 22, 150, 20);
            YStyle& style = YStyle::Of(*this);
            // The first row is plain, the second selected, the third selected and current as well.
            style.PaintItemBackground(*this, drawer, row, YStyle::ItemEnabled | (i ? YStyle::ItemSelected : 0), i == 2);
            const int size = drawer.GetMetric(YStyleMetric::ListBoxItemCheckBoxSize);
            // The number of the row also serves as the state of its check mark, so the three rows
            // show three states. For a size of 13 the mark covers left + 4 to left + 16, which is
            // 13 pixels.
            style.PaintCheckIcon(*this, drawer, static_cast<YCheckBoxState>(i),
                                 {row.left + 4, row.top + 2, row.left + 3 + size, row.top + 1 + size});
            Write(drawer, {row.left + 8 + size, row.top, row.right, row.bottom}, Names[i]);
        }
    }
    void PaintTabs(YDrawer& drawer, int y)
    {
        for (int i = 0; i < 3; ++i) {
            // The step is as wide as a tab, so the tabs touch as they do in a window. The one in
            // the middle is the chosen one.
            const YRect tab = MakeRect(drawer, 290 + i * 84, y, 84, 24);
            YStyle::Of(*this).PaintTab(*this, drawer, tab, i == 1);
            Write(drawer, {tab.left + 8, tab.top, tab.right, tab.bottom}, "Crossover");
            const YRect item = MakeRect(drawer, 290 + i * 84, y + 32, 84, 24);
            YStyle::Of(*this).PaintMenuBarItem(*this, drawer, item, i == 1, i < 2);
            Write(drawer, {item.left + 8, item.top, item.right, item.bottom}, "Edit");
        }
    }
    void PaintTree(YDrawer& drawer, int y)
    {
        for (const bool isOpen : {true, false}) {
            // The open expander stands above the closed one. From the middle of each a line leads
            // to the right, where a tree would have its item.
            const YRect place = MakeRect(drawer, 570, y + (isOpen ? 0 : 22), 16, 16);
            YStyle::Of(*this).PaintTreeExpander(*this, drawer, place, isOpen);
            const int middle = (place.top + place.bottom) / 2;
            YStyle::Of(*this).PaintTreeLine(*this, drawer, {place.right, middle}, {place.right + 20, middle});
        }
        for (const bool isPressed : {false, true})
            YStyle::Of(*this).PaintSplitter(*this, drawer, MakeRect(drawer, isPressed ? 660 : 640, y, 6, 56), true,
                                            isPressed);
    }
    static void PaintIcons(YDrawer& drawer, int y)
    {
        constexpr int InRow = 27;
        // The count comes from the table of names, so a new icon appears without a change here.
        // Icon 30 stands in the second row, fourth column. Two rows fit above the signs that Paint
        // puts at 136; a 55th icon would begin a third row and run into them.
        for (int i = 0; i < StdIconNames.Count(); ++i)
            Copy(drawer, drawer.GetIcon(static_cast<YStdIcon>(i)),
                 {8 + i % InRow * drawer.ScaleX(33), y + i / InRow * drawer.ScaleY(26)});
    }
    static void PaintMessages(YDrawer& drawer, int y)
    {
        // The cast relies on the signs being the first values of YStdBitmap, in the order of the
        // message types.
        for (int i = 0; i < MessageTypeNames.Count(); ++i)
            Copy(drawer, drawer.GetBitmap(static_cast<YStdBitmap>(i)), {8 + i * drawer.ScaleX(56), y});
    }
    // On dark and on light ground, as on the screen: a pixel is there or not.
    void PaintPointers(YDrawer& drawer, int y)
    {
        // In pixels at any scale. Paint counts on two strips of this height when it places the
        // fonts.
        constexpr int Step = 36;
        const int left = drawer.ScaleX(310);
        const int count = StdCursorNames.Count();
        drawer.FillRectangle({left, y, left + count * Step, y + Step - 1}, YColor(24, 24, 22), YColorOp::Copy);
        drawer.FillRectangle({left, y + Step, left + count * Step, y + 2 * Step - 1}, YColor(225, 225, 220),
                             YColorOp::Copy);
        for (int i = 0; i < count; ++i) {
            const YCursor& cursor = GetStyle().GetCursor(static_cast<YStdCursor>(i), nullptr, 1);
            YBitmap pointer = cursor.bitmap;
            // Goes through all pixels from the start of row 0, which relies on the rows following
            // each other without gaps.
            for (int pixel = 0; pixel < pointer.GetWidth() * pointer.GetHeight(); ++pixel) {
                uint8_t& alpha = pointer.GetRow(0)[pixel].alpha;
                // With a limit of 128, an alpha of 127 becomes 0 and one of 128 becomes 255, so no
                // soft edge is left.
                alpha = alpha < cursor.minimalAlpha ? 0 : 255;
            }
            Copy(drawer, pointer, {left + i * Step, y + 2});
            Copy(drawer, pointer, {left + i * Step, y + Step + 2});
        }
    }
    static void PaintFonts(YDrawer& drawer, int y)
    {
        int x = 8;
        for (int i = 0; i < FontStyleNames.Count(); ++i) {
            YFont& font = drawer.GetFont(static_cast<YStdFont>(i));
            const YString text = FontStyleNames.GetName(i) + " -6.02 dB";
            // The large fonts get a line of their own, starting at the left edge again.
            if (static_cast<YStdFont>(i) == YStdFont::Large3) {
                x = 8;
                y += drawer.ScaleY(30);
            }
            // The 2000 is just more than a text needs, so that none is cut. The place of the next
            // text comes from the measured width.
            drawer.AlignedTextOut(font, {x, y, x + 2000, y + font.GetLineHeight()}, text, 0,
                                  drawer.GetStyleColor(YStdColor::Text), YColorOp::Alphablend);
            x += font.GetTextWidth(text) + 12;
        }
    }
    // Draws the picture in its own size, without scaling; the place is its upper left corner in
    // pixels.
    static void Copy(YDrawer& drawer, const YBitmap& picture, YPoint place)
    {
        drawer.BitBlt({place.x, place.y, place.x + picture.GetWidth() - 1, place.y + picture.GetHeight() - 1}, picture,
                      {}, 255, YColorOp::Alphablend);
    }
};

} // namespace

int main(int count, char** arguments)
{
    if (count < 2) {
        std::fputs("style_sheet SHEET.png [SCALE [STYLE]]\n", stderr);
        return 2;
    }
    const double scale = count > 2 ? std::atof(arguments[2]) : 1;
    const Sheet sheet(scale, count > 3 ? arguments[3] : "");
    // Needs the same scale as the sheet, because the style scales what it paints while the painter
    // scales places and sizes.
    Painter painter(scale);
    YWindow window(nullptr, "sheet", "Style");
    int y = 0;
    // The step of 94 is a width of 84 and a gap of 10. In wider rows the order of the states is
    // the same, but the models do not stand below their headings.
    for (int i = 0; i < 5; ++i)
        painter.Label(window, StateNames[i], 110 + i * 94, y);
    y += 20;
    using enum YControlType;
    painter.Row(window, "button", Button, y, 84, 24, {}, "Reset");
    painter.Row(window, "caption button", CaptionButton, y, 84, 22, {}, "Bypass");
    painter.Row(window, "edit", Edit, y, 84, 22, {}, "Preset 1");
    painter.Row(window, "switcher", Switcher, y, 84, 22, {}, "Soft 1");
    // Spreads the check states over the columns: off for normal and highlighted, on for pressed,
    // grayed for focused and on for disabled.
    const auto check = [](Model& model, int i) {
        model.check = i == 2   ? YCheckBoxState::On
                      : i == 3 ? YCheckBoxState::Grayed
                      : i == 4 ? YCheckBoxState::On
                               : YCheckBoxState::Off;
    };
    painter.Row(window, "check box", CheckBox, y, 84, 18, check);
    // A radio button has no type of its own here; the flag tells the style which of the two to
    // paint.
    painter.Row(window, "radio button", CheckBox, y, 84, 18, [&](Model& model, int i) {
        model.isRadio = true;
        check(model, i);
    });
    painter.Row(window, "tracker", Tracker, y, 150, 22, {}, "+10.08 dB");
    // The value runs with the column through 0, 0.25, 0.5, 0.75 and 1, so both ends of the range
    // can be seen.
    painter.Row(
        window, "knob", Knob, y, 164, 40, [](Model& model, int i) { model.value = i / 4.0; }, "Ceiling");
    painter.Row(window, "rotator", Rotator, y, 40, 40, [](Model& model, int i) { model.value = i / 4.0; });
    painter.Row(window, "progress bar", ProgressBar, y, 150, 22, {}, "62%");
    painter.Row(window, "scroll bar", HScrollBar, y, 150, 14);
    painter.Row(window, "panel", Panel, y, 84, 30);
    painter.Row(window, "list", ListBox, y, 84, 44);
    painter.Row(window, "menu", Menu, y, 84, 30);
    // Here the column chooses the size of the caption too: normal for the first two, small for the
    // third, large for the last two.
    painter.Row(window, "captions", Panel, y, 150, 50, [](Model& model, int i) {
        model.SetCaption("Saturation", i < 2    ? YCaptionType::Normal
                                       : i == 2 ? YCaptionType::Small
                                                : YCaptionType::Large);
    });

    Parts& parts = *new Parts(&window);
    // Row has moved y below the last row, so a new row above pushes the parts down by itself. The
    // width of 970 is where the widest row ends: 110 + 4 * 174 + 164 for the knobs.
    parts.SetPosition({0, painter.At(y)});
    parts.SetSize({painter.At(970), painter.At(290)});
    try {
        Sheet::Save(window, arguments[1]);
    } catch (const YException& exception) {
        std::fprintf(stderr, "%s\n", exception.message.ToStdString().c_str());
        return 1;
    }
    return 0;
}
