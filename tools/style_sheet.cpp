// Every type of control in each of its states, as the style paints it: style_sheet FILE.png [SCALE [STYLE]]

#include "graphics/bitmap_drawer.h"
#include "gui/content_control.h"
#include "styles/styled_widget.h"
#include "tools/sheet.h"

#include <cstdlib>

namespace {

constexpr int States[] = {YDrawer::Enabled, YDrawer::Enabled | YDrawer::Highlighted,
                          YDrawer::Enabled | YDrawer::Pressed, YDrawer::Enabled | YDrawer::Focused, 0};
constexpr const char* StateNames[] = {"normal", "highlighted", "pressed", "focused", "disabled"};

// A control that stands still in one state and answers what styles ask of widgets.
class Model : public YControlContent, public YStyledSlider, public YStyledScrollBar, public YStyledCheckBox {
public:
    Model(YControl* parent, YControlType type, int state, const YSharedContentData& content)
        : YControlContent(parent, "", content), state_(state)
    {
        SetControlType(type);
        ApplyDefaultSize();
        ComputeMinimalSize();
    }
    int GetVisualState() const override { return state_; }
    Range GetShownRange() const override { return {0, value}; }
    bool HasValueBox() const override { return true; }
    Thumb GetThumb(int arrow, int least) const override { return {arrow + 20, arrow + 20 + least + 20}; }
    YCheckBoxState GetState() const override { return check; }
    bool IsRadioButton() const override { return isRadio; }
    Picture GetStatePicture(YCheckBoxState) const override { return {}; }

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

class Painter {
public:
    explicit Painter(double scale) : scale_(scale) {}

    int At(int value) const { return static_cast<int>(value * scale_); }

    void Label(YControl& window, const char* text, int x, int y)
    {
        Model& label = *new Model(&window, YControlType::Static, 1, text);
        label.SetPosition({At(x), At(y)});
    }

    void Row(YControl& window, const char* name, YControlType type, int& y, int width, int height,
             const std::function<void(Model&, int)>& change = {}, const char* text = "")
    {
        Label(window, name, 0, y + 2);
        for (int i = 0; i < 5; ++i) {
            Model& model = *new Model(&window, type, States[i], Centered(text));
            model.SetPosition({At(110 + i * (width + 10)), At(y)});
            model.SetSize({At(width), At(height)});
            if (change)
                change(model, i);
        }
        y += height + 8;
    }

private:
    double scale_;
};

} // namespace

int main(int count, char** arguments)
{
    if (count < 2)
        return 1;
    const double scale = count > 2 ? std::atof(arguments[2]) : 1;
    const Sheet sheet(scale, count > 3 ? arguments[3] : "");
    Painter painter(scale);
    YWindow window(nullptr, "sheet", "Style");
    int y = 0;
    for (int i = 0; i < 5; ++i)
        painter.Label(window, StateNames[i], 110 + i * 94, y);
    y += 20;
    using enum YControlType;
    painter.Row(window, "button", Button, y, 84, 24, {}, "Reset");
    painter.Row(window, "caption button", CaptionButton, y, 84, 22, {}, "Bypass");
    painter.Row(window, "edit", Edit, y, 84, 22, {}, "Preset 1");
    painter.Row(window, "switcher", Switcher, y, 84, 22, {}, "Soft 1");
    const auto check = [](Model& model, int i) {
        model.check = i == 2   ? YCheckBoxState::On
                      : i == 3 ? YCheckBoxState::Grayed
                      : i == 4 ? YCheckBoxState::On
                               : YCheckBoxState::Off;
    };
    painter.Row(window, "check box", CheckBox, y, 84, 18, check);
    painter.Row(window, "radio button", CheckBox, y, 84, 18, [&](Model& model, int i) {
        model.isRadio = true;
        check(model, i);
    });
    painter.Row(window, "tracker", Tracker, y, 150, 22, {}, "+10.08 dB");
    painter.Row(
        window, "knob", Knob, y, 164, 40, [](Model& model, int i) { model.value = i / 4.0; }, "Ceiling");
    painter.Row(window, "rotator", Rotator, y, 40, 40, [](Model& model, int i) { model.value = i / 4.0; });
    painter.Row(window, "progress bar", ProgressBar, y, 150, 22, {}, "62%");
    painter.Row(window, "scroll bar", HScrollBar, y, 150, 14);
    painter.Row(window, "panel", Panel, y, 84, 30);
    painter.Row(window, "list", ListBox, y, 84, 44);
    painter.Row(window, "menu", Menu, y, 84, 30);
    painter.Row(window, "captions", Panel, y, 150, 50, [](Model& model, int i) {
        model.SetCaption("Saturation", i < 2    ? YCaptionType::Normal
                                       : i == 2 ? YCaptionType::Small
                                                : YCaptionType::Large);
    });

    // Icons, the signs of messages, pointers on dark and light ground, fonts.
    const int top = y;
    YPanel& parts = window.Add<YPanel>("parts", false);
    parts.SetPosition({0, painter.At(top)});
    parts.SetSize({painter.At(900), painter.At(330)});
    class Parts : public YControl {
    public:
        explicit Parts(YControl* parent) : YControl(parent, "parts") { SetControlType(NoBackground); }
        void Paint(YDrawer& drawer) override
        {
            int x = 0;
            int row = 0;
            const int step = drawer.ScaleX(33);
            for (int i = 0; i < 53; ++i) {
                const YBitmap& icon = drawer.GetIcon(static_cast<YStdIcon>(i));
                drawer.BitBlt({x, row, x + icon.GetWidth() - 1, row + icon.GetHeight() - 1}, icon, {}, 255,
                              YColorOp::Alphablend);
                x += step;
                if (i % 27 == 26) {
                    x = 0;
                    row += drawer.ScaleY(26);
                }
            }
            x = 0;
            row += drawer.ScaleY(30);
            for (int i = 0; i < 5; ++i) {
                const YBitmap& bitmap = drawer.GetBitmap(static_cast<YStdBitmap>(i));
                drawer.BitBlt({x, row, x + bitmap.GetWidth() - 1, row + bitmap.GetHeight() - 1}, bitmap, {}, 255,
                              YColorOp::Alphablend);
                x += drawer.ScaleX(56);
            }
            YControlStyle& style = GetStyle();
            for (const bool isLight : {false, true}) {
                const int cursors = x + drawer.ScaleX(20);
                const int line = row + (isLight ? 36 : 0);
                drawer.FillRectangle({cursors, line, cursors + 14 * 36, line + 35},
                                     isLight ? YColor(225, 225, 220) : YColor(24, 24, 22), YColorOp::Copy);
                for (int i = 0; i < 14; ++i) {
                    const YCursor& cursor = style.GetCursor(static_cast<YStdCursor>(i), nullptr, 1);
                    // As on the screen: a pixel is there or not.
                    YBitmap pointer = cursor.bitmap;
                    for (int pixel = 0; pixel < pointer.GetWidth() * pointer.GetHeight(); ++pixel) {
                        uint8_t& alpha = pointer.GetRow(0)[pixel].alpha;
                        alpha = alpha < cursor.minimalAlpha ? 0 : 255;
                    }
                    const int left = cursors + i * 36;
                    drawer.BitBlt({left, line + 2, left + 31, line + 33}, pointer, {}, 255, YColorOp::Alphablend);
                }
            }
            row += 84;
            x = 0;
            for (int i = 0; i < 8; ++i) {
                YFont& font = drawer.GetFont(static_cast<YStdFont>(i));
                const YString name = GetFontStyleName(static_cast<YStdFont>(i)) + " -6.02 dB";
                drawer.AlignedTextOut(font, {x, row, x + 900, row + font.GetLineHeight()}, name, 0,
                                      drawer.GetStyleColor(YStdColor::Text), YColorOp::Alphablend);
                x += font.GetTextWidth(name) + 12;
                if (i == 5) {
                    x = 0;
                    row += drawer.ScaleY(30);
                }
            }
        }
    };
    Parts& painted = *new Parts(&parts);
    painted.SetSize({painter.At(900), painter.At(330)});
    try {
        Sheet::Save(window, arguments[1]);
    } catch (const YException& exception) {
        std::fprintf(stderr, "%s\n", exception.message.ToStdString().c_str());
        return 1;
    }
    return 0;
}
