/*
 * Works the colour editor and the button that opens it as a user would, with sliders, drags, typed
 * digits and the dialog's answers, and reads the result back from the sliders or as a colour.
 * Other tests take the same colours through XML descriptions, saved window states and presets. The
 * fixture shows one editor in a plain window, and its helpers reach the sliders by their IDs.
 */
#include "graphs/color_button.h"
#include "graphs/color_editor.h"
#include "graphs/graph_library.h"
#include "gui/xml_loader.h"
#include "streams/xml_item.h"
#include "tests/support/real_clicks.h"
#include "widgets/edit.h"
#include "widgets/tracker.h"

namespace {

struct ColorEditor : testing::Test {
    ColorEditor() : editor(window.Add<YColorEditor>("editor"))
    {
        window.SetClientControl(&editor);
        window.ShowModeless(nullptr);
        PlainWindow::Turn();
    }
    // The cast is unchecked, so the name has to belong to a tracker. An unknown name throws
    // instead of returning null.
    YTracker& GetSlider(const char* name)
    {
        for (YControl* const child : editor.GetChildren()) {
            if (child->GetID() == name)
                return static_cast<YTracker&>(*child);
        }
        throw std::runtime_error(name);
    }
    void Set(const char* name, int value)
    {
        YTracker& slider = GetSlider(name);
        // Setting the value is followed by sending the slider's own OnChange, with the slider as
        // the sender, to tell the editor of it.
        slider.GetValue()->SetFromDisplayString(YString::FromInteger(value));
        slider.OnChange.Send({&slider});
    }
    int Get(const char* name) { return static_cast<int>(GetSlider(name).GetValue()->GetDisplayString().ToInteger()); }

    // The window has to be declared before the editor, which is a reference to a control that the
    // window adds during construction.
    PlainWindow window;
    YColorEditor& editor;
};

} // namespace

TEST_F(ColorEditor, KeepsWhatWasChosenWhereColoursDontTell)
{
    Set("Saturation", 128);
    Set("Value", 128);
    for (int hue = 19; hue < 23; ++hue) {
        Set("Hue", hue);
        EXPECT_EQ(Get("Hue"), hue);
    }
    // Black has neither hue nor saturation, so both must stay as they were last chosen: 22 from
    // the end of the loop, and 128.
    editor.SetColor(YColor(0, 0, 0));
    EXPECT_EQ(Get("Hue"), 22);
    EXPECT_EQ(Get("Saturation"), 128);
    EXPECT_EQ(Get("Value"), 0);
}

TEST_F(ColorEditor, ADragStaysWhereItBegan)
{
    editor.SetColor(YColor(128, 64, 64));
    const YPoint field = FindControl(editor, "field")->GetPositionInWindow();
    WaitUntilPressesCount();
    // The press is in the field of saturation and value, and the drag leaves it at the right.
    // Saturation stops at 255, and value is 255 - 50 = 205. The pointer ends where the next press
    // picks a hue, yet the hue stays that of the red it began with.
    window.Press({field.x + 100, field.y + 100});
    window.Move({field.x + 290, field.y + 50});
    window.Release({field.x + 290, field.y + 50});
    EXPECT_EQ(Get("Hue"), 0);
    EXPECT_EQ(Get("Saturation"), 255);
    EXPECT_EQ(Get("Value"), 205);

    // Now the other way round: the drag begins on the hues and ends over the field. The hue
    // follows the height, 255 - 135 = 120, and the saturation isn't touched.
    window.Press({field.x + 290, field.y + 155});
    window.Move({field.x + 20, field.y + 135});
    window.Release({field.x + 20, field.y + 135});
    EXPECT_EQ(Get("Hue"), 120);
    EXPECT_EQ(Get("Saturation"), 255);
}

TEST_F(ColorEditor, OkTakesTheTypedDigits)
{
    const YColor old(1, 2, 3);
    auto& button = window.Add<YColorSelectButton>("choice", old);
    // The button isn't reset between the cases, so those that expect the old colour have to come
    // first. Digits are red, green, blue and an optional alpha; a space and a # in front are
    // allowed.
    const struct {
        const char* digits;
        const char* answer;
        YColor color;
    } cases[] = {{"FF8000", "cancelbutton", old},
                 {"", "okbutton", old},
                 {"FF8000", "okbutton", {255, 128, 0}},
                 {" #00FF0080", "okbutton", {0, 255, 0, 128}}};
    for (const auto& [digits, answer, color] : cases) {
        PlainWindow::Turn([&] { button.Click({}); });
        // The dialog is taken to be the last window in the list, so nothing else may open after
        // it.
        auto& dialog = dynamic_cast<YControl&>(YWindows::Require().windowSystem.GetWindows().back()->GetRoot());
        static_cast<YEdit*>(FindControl(dialog, "hex"))->SetText(digits);
        ClickOn(*FindControl(dialog, answer));
        EXPECT_EQ(button.GetShownColor(), color) << digits;
    }
}

TEST_F(ColorEditor, ComesFromDescriptions)
{
    // Both calls come before loading, which looks the elements up by their names.
    YXmlLoader::AddGuiElements();
    AddGraphs();
    YXMLItem description;
    description.LoadFromString(R"(<panel><top><coloreditor color="FF800080"/><colorselectbutton color="00FF00"/></top>
</panel>)");
    YPanel panel(&window);
    panel.LoadFromXml(description);
    ASSERT_EQ(panel.GetChildren().Count(), 2);
    EXPECT_EQ(dynamic_cast<YColorEditor&>(*panel.GetChildren()[0]).GetEditedColor(), YColor(255, 128, 0, 128));
    EXPECT_EQ(dynamic_cast<YColorSelectButton&>(*panel.GetChildren()[1]).GetShownColor(), YColor(0, 255, 0));
}

TEST_F(ColorEditor, ComesBackWithAWindowThatKeepsItsControls)
{
    editor.SetColor(YColor(1, 2, 3, 4));
    YXMLItem state("state");
    editor.SaveState(state);
    // The same state is loaded twice. Without the flag the editor ignores it and keeps the colour
    // set just before, with the flag it takes the saved one, alpha included.
    for (const bool isKept : {false, true}) {
        editor.savesChildrenState = isKept;
        editor.SetColor(YColor(9, 9, 9));
        editor.LoadState(state);
        EXPECT_EQ(editor.GetEditedColor(), isKept ? YColor(1, 2, 3, 4) : YColor(9, 9, 9));
    }
}

TEST_F(ColorEditor, KeepsColoursInPresets)
{
    const YColor color(1, 2, 3, 4);
    editor.SetColor(color);
    YXMLItem preset("preset");
    ASSERT_TRUE(editor.StorePresetData(preset));
    editor.SetColor(YColor(9, 9, 9));
    // A preset without a colour is refused.
    EXPECT_FALSE(editor.LoadPresetData(YXMLItem("preset")));
    EXPECT_TRUE(editor.LoadPresetData(preset));
    EXPECT_EQ(editor.GetEditedColor(), color);

    YBitmap picture;
    EXPECT_TRUE(editor.DrawPresetPicture(preset, picture));
    ASSERT_GT(picture.GetHeight(), 10);
    // The picture is opaque although the colour's own alpha is 4.
    EXPECT_EQ(picture.GetRow(10)[10], color.WithAlpha(255));
}
