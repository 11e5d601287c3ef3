/*
 * Tests the windows that change the program's style: choosing, scaling and colouring it, loading
 * and saving definitions, and undoing all this. The fixture puts a style file into a temporary
 * data folder, loads it into the shared default style and shows an editor window that uses it.
 * Tests then move sliders, choose list entries or click buttons, and look at the style, at the
 * sizes of open windows and at the error texts caught in a static string. Since the style is
 * shared by the whole program, the destructor has to put it back. A second group of tests sets the
 * scale directly and measures whether texts, buttons and meters get enough room.
 */
#include "dialogs/file_dialog.h"
#include "dialogs/style_window.h"
#include "dialogs/text_dialog.h"
#include "gui/band_layouts.h"
#include "gui/caption_button.h"
#include "streams/file_stream.h"
#include "streams/resource_container.h"
#include "tests/support/environment.h"
#include "tests/support/styled_window.h"
#include "tests/support/temporary_folder.h"
#include "widgets/button.h"
#include "widgets/check_box.h"
#include "widgets/dialog_link.h"
#include "widgets/list_box.h"
#include "widgets/peak_meter.h"
#include "widgets/tracker.h"

namespace {

// The program's style is "Mine", from a file, and a window shows it.
struct StyleWindow : testing::Test {
    StyleWindow() : style(static_cast<YTexturedStyle&>(YWindows::Require().GetDefaultStyle()))
    {
        std::filesystem::create_directories(folder.path / "Arbenlo/YTexturedStyles");
        // The file has to be in place before LoadConfiguration looks for a style of this name.
        Write("Mine", GetBuiltInStyle());
        YXMLItem configuration;
        configuration.SetAttribute("Style", "Mine");
        // Colours are written as red, green, blue and alpha, so this one has an alpha of 0x40.
        // Tests use it to see whether colour 3 was left alone.
        configuration.SetAttribute("maincolor3", "10203040");
        style.LoadConfiguration(configuration);
        // Takes the place of the message window: the text is kept for the test, and nothing waits
        // for a user.
        DialogLink.showError = [](YControl&, const YString& text) { said = text.ToStdString(); };
        DialogLink.chooseFile = [](YControl&, bool, const YString&, const std::vector<YFileType>&, const YString&) {
            return std::optional<YString>(chosenFile);
        };
        // The string is static and would otherwise still hold the message of an earlier test.
        said.clear();
        editor.minimalClientSize = {300, 200};
        editor.ShowModeless(nullptr);
        PlainWindow::Turn();
    }
    ~StyleWindow() override
    {
        // The link and the style outlive the fixture, so both are reset for the tests that follow.
        DialogLink = {};
        style.LoadConfiguration(YXMLItem());
    }

    void Write(const std::string& name, std::span<const uint8_t> bytes) const
    {
        folder.Write("Arbenlo/YTexturedStyles/" + name + ".yrf", {bytes.begin(), bytes.end()});
    }
    std::string Describe() const
    {
        YXMLItem configuration("Style");
        style.SaveConfiguration(configuration);
        return configuration.SaveToString().ToStdString();
    }
    template<class Window>
    std::unique_ptr<Window> Open()
    {
        auto window = std::make_unique<Window>(&editor, style);
        window->GetDescriptor()->savesState = false;
        window->ShowModeless(&editor);
        PlainWindow::Turn();
        return window;
    }
    // It has to be closed before the test ends.
    template<class Window>
    std::unique_ptr<Window> OpenModal()
    {
        auto window = std::make_unique<Window>(&editor, style);
        window->GetDescriptor()->savesState = false;
        // ShowModal is still running when this function returns. The lambda therefore refers to
        // the window itself and not to the local pointer, which is gone by then.
        platform::EventLoop::Get().Enter([&window = *window, this] { window.ShowModal(&editor); });
        PlainWindow::Turn();
        return window;
    }
    static void Scale(YControl& window, const char* axis, const char* percent)
    {
        auto& slider = static_cast<YTracker&>(*FindControl(window, axis));
        slider.GetValue()->SetFromDisplayString(percent);
        // Sent directly and not posted, so the new scale is in force when this returns and tests
        // can check sizes without another turn.
        slider.OnChange.Send({&slider});
    }
    static void Choose(YControl& window, const char* name)
    {
        auto& list = static_cast<YListBox&>(*FindControl(window, "styles"));
        list.SelectItem(list.IndexOfText(name), true);
    }
    static void Click(YControl& window, const char* button)
    {
        WaitUntilPressesCount();
        // Press and release get a turn of their own, and the button's place is looked up anew for
        // both.
        for (const auto kind : {platform::InputEvent::LeftDown, platform::InputEvent::LeftUp})
            PlainWindow::Turn([&] {
                platform::SimulateInput(window.GetDescriptor()->GetNativeWindow(),
                                        {.kind = kind, .point = MiddleOf(*FindControl(window, button))});
            });
    }

    // Static, so that the functions in DialogLink can use these two without capturing the fixture.
    static inline std::string said;
    static inline YString chosenFile;
    // The order matters: the folder must exist before the variable points to it, and both must be
    // there before the constructor's body loads the style. Destruction runs backwards, so the
    // editor goes first and the folder last.
    const TemporaryFolder folder;
    const ChangedVariable data{"XDG_DATA_HOME", folder.path.string()};
    YTexturedStyle& style;
    PlainWindow editor;
};

} // namespace

TEST_F(StyleWindow, BringsBackLookAndSizeWithoutTheFileUnlessItsOkWasPressed)
{
    using Way = void (*)(YControl & window);
    // The ways to leave the window without OK: its cancel button, the Escape key and closing it
    // from outside.
    const Way ways[] = {
        [](YControl& window) { Click(window, "cancelbutton"); },
        [](YControl& window) {
            PlainWindow::Turn([&] {
                platform::SimulateInput(window.GetDescriptor()->GetNativeWindow(),
                                        {.kind = platform::InputEvent::KeyDown, .key = platform::KeyEscape});
            });
        },
        [](YControl& window) { PlainWindow::Turn([&] { window.GetDescriptor()->Close(); }); },
    };
    const std::string before = Describe();
    const YSize size = editor.GetSize();
    for (const Way end : ways) {
        // Written again because the round before has removed it.
        Write("Mine", GetBuiltInStyle());
        const auto window = OpenModal<YTexturedStyleConfiguration>();
        Scale(*window, "resizex", "130%");
        Scale(*window, "resizey", "170%");
        // The bounds lie a tenth below the chosen scales: 1.2 for 130% and 1.6 for 170%.
        EXPECT_GT(editor.GetSize().width, size.width * 12 / 10);
        EXPECT_GT(editor.GetSize().height, size.height * 16 / 10);
        YXMLItem preset;
        preset.SetAttribute("value0", "AA0000FF");
        window->LoadPresetData(preset);
        // The preset names colour 0 alone, so colour 3 must keep the value from the configuration.
        EXPECT_EQ(style.mainColors[0], YColor(0xAA, 0, 0));
        EXPECT_EQ(style.mainColors[3], YColor(0x10, 0x20, 0x30, 0x40));
        // From here on the style can't be read again. Scaling must do without the file, and so
        // must the return to "Mine" after "Silver" was chosen.
        std::filesystem::remove(folder.path / "Arbenlo/YTexturedStyles/Mine.yrf");
        Scale(*window, "resizex", "110%");
        EXPECT_EQ(style.GetDefinitionName(), "Mine");
        Choose(*window, "Silver");
        EXPECT_EQ(style.GetDefinitionName(), "Silver");
        // Choosing another style changes the definition but keeps the colours that the preset has
        // set.
        EXPECT_EQ(style.mainColors[0], YColor(0xAA, 0, 0));

        end(*window);
        PlainWindow::Turn();
        // Compares the whole saved configuration, so anything that wasn't brought back shows up as
        // a difference in the text.
        EXPECT_EQ(Describe(), before);
        EXPECT_EQ(style.mainColors[3], YColor(0x10, 0x20, 0x30, 0x40));
        EXPECT_EQ(editor.GetSize(), size);
        // Still true after everything was undone.
        EXPECT_TRUE(window->HasChanged());
        EXPECT_EQ(said, "");
    }
}

TEST_F(StyleWindow, ShowsTheColoursOfPresets)
{
    const auto window = Open<YTexturedStyleConfiguration>();
    YXMLItem preset;
    ASSERT_TRUE(window->StorePresetData(preset));
    YBitmap picture;
    ASSERT_TRUE(window->DrawPresetPicture(preset, picture));
    // The picture has four columns of equal width, and this looks at the left edge of each: at 0,
    // 25, 50 and 75 if it were 100 wide. Colour 3 is half transparent in the style but must be
    // drawn opaque, hence the alpha of 255.
    for (int i = 0; i < 4; ++i)
        EXPECT_EQ(picture.GetRow(5)[picture.GetWidth() * i / 4],
                  style.mainColors[static_cast<size_t>(i)].WithAlpha(255));
}

TEST_F(StyleWindow, TellsWhyAStyleCantBeLoadedAndSelectsTheOneInForce)
{
    // The first 1000 bytes alone make a file that is found and listed but can't be loaded.
    Write("Broken", GetBuiltInStyle().first(1000));
    const auto window = Open<YTexturedStyleConfiguration>();
    Choose(*window, "Broken");
    // Position 0 means that the message begins with this text; the reason after the colon is left
    // open.
    EXPECT_EQ(said.find("The style \"Broken\" could not be loaded: "), 0u) << said;
    // After the failure the style is "Silver" and no longer "Mine", and the list has to select
    // what is really in use.
    EXPECT_EQ(style.GetDefinitionName(), "Silver");
    EXPECT_EQ(static_cast<YListBox*>(FindControl(*window, "styles"))->GetSelectedItem()->GetText(), "Silver");
}

TEST_F(StyleWindow, LeavesWindowsTheRoomTheyNeedWhicheverWayTheScaleGoes)
{
    const auto window = Open<YTexturedStyleConfiguration>();
    YControl& part = editor.Add<YControl>("part");
    editor.SetClientControl(&part);
    editor.SetSize({300, 200});
    const auto fits = [](YControl& each) {
        // Max works on width and height separately, so this holds just when neither is below the
        // minimum.
        return each.GetSize() == YSize::Max(each.GetSize(), each.GetMinimalSize());
    };
    for (const auto& [axis, percent] : {std::pair("resizex", "80%"), {"resizey", "180%"}, {"resizex", "120%"}}) {
        Scale(*window, axis, percent);
        EXPECT_TRUE(fits(*window)) << axis << percent;
        EXPECT_TRUE(fits(editor)) << axis << percent;
    }
    // 300 * 1.2 and 200 * 1.8 both give 360. The step down to 80% must leave no trace, unless the
    // minimum asks for more.
    EXPECT_EQ(editor.GetSize(), YSize::Max({360, 360}, editor.GetMinimalSize()));
}

TEST_F(StyleWindow, LeavesWindowsOfOneKindAlikeWhereverTheScaleBegan)
{
    const auto window = Open<YTexturedStyleConfiguration>();
    // The second window opens at 80%, the first was opened at 100%. After further changes nothing
    // may tell them apart.
    Scale(*window, "resizex", "80%");
    PlainWindow later;
    later.minimalClientSize = editor.minimalClientSize;
    later.ShowModeless(nullptr);
    PlainWindow::Turn();
    for (const char* const percent : {"100%", "170%"}) {
        Scale(*window, "resizex", percent);
        EXPECT_EQ(later.GetSize(), editor.GetSize()) << percent;
    }
}

TEST_F(StyleWindow, OpensNoLargerThanItNeedsAfterTheScaleWasReduced)
{
    // The second round fails if a window still opens with the size that was needed at 1.5.
    for (const double scale : {1.5, 1.0}) {
        ScaleStyle({scale, scale});
        YTexturedStyleConfiguration window(&editor, style);
        window.ShowModeless(&editor);
        PlainWindow::Turn();
        EXPECT_EQ(window.GetSize(), window.GetMinimalSize()) << scale;
        window.Close();
    }
}

TEST_F(StyleWindow, GrowsInsideTheScreen)
{
    const auto window = Open<YTexturedStyleConfiguration>();
    YWindowDescriptor& descriptor = *window->GetDescriptor();
    const YRect screen = descriptor.GetWorkArea();
    // In the lower right corner there is no room to grow, so the window has to move as well to
    // stay on the screen.
    descriptor.MoveWindowTo({screen.right - window->GetSize().width, screen.bottom - window->GetSize().height});
    Scale(*window, "resizex", "130%");
    EXPECT_TRUE(screen.Contains(descriptor.GetRect()));
    descriptor.Maximize();
    // A maximized window keeps the screen's size while the scale changes. The size it returns to
    // must have been fitted too, which shows after Restore.
    Scale(*window, "resizey", "130%");
    EXPECT_EQ(descriptor.GetRect(), screen);
    descriptor.Restore();
    EXPECT_TRUE(screen.Contains(descriptor.GetRect()));
}

TEST_F(StyleWindow, StaysWithinTheScreen)
{
    const auto window = Open<YTexturedStyleConfiguration>();
    YControl& part = window->Add<YControl>("part");
    // Half the screen's height for this part leaves enough room for the window at 120% but not at
    // 190%.
    part.minimalClientSize.height = window->GetDescriptor()->GetWorkArea().Height() / 2;
    window->AddLayout<YLayoutRight>().AddControl(part);
    Scale(*window, "resizey", "120%");
    EXPECT_EQ(style.ResizeY, 1.2);
    Scale(*window, "resizey", "190%");
    // A scale that doesn't fit is refused: the style stays at 1.2, and the slider goes back to
    // show the same.
    EXPECT_EQ(style.ResizeY, 1.2);
    EXPECT_EQ(static_cast<YTracker*>(FindControl(*window, "resizey"))->GetValue()->GetDisplayString(),
              YString("120.0%"));
}

TEST_F(StyleWindow, AllContentsHaveRoomOnASmallScreen)
{
    const SmallScreen screen;
    // Width and height are also scaled unequally, since a text that grows with one of them may
    // lack room in the other.
    for (const YPointF scale : {YPointF{2, 2}, {0.8, 2}, {2, 0.8}, {1, 1.8}}) {
        ScaleStyle(scale);
        YFileDialog files(&editor, YFileDialog::Mode::Save, "Files", "Save", {});
        YEditTextDialog text(&editor, "Description", "", {.title = "Description", .isMultiLine = true});
        YTexturedStyleConfiguration styles(&editor, style);
        PlainWindow buttons;
        YLayout& row = buttons.AddLayout<YLayoutTop>();
        for (int i = 0; i < 9; ++i)
            row.AddControl(buttons.Add<YButton>("", YSharedContentData("Replace", YStdIcon::Process)));
        PlainWindow explained;
        YControl& box = explained.Add<YCheckBoxWithInfo>(
            "", "Psycho-acoustic prefiltering",
            "Makes the processor use the loudness that people hear as its input level, in place of the sound's own.");
        explained.AddLayout<YLayoutTop>().AddControl(box);
        for (YControl* const window : std::initializer_list<YControl*>{&files, &text, &styles, &buttons, &explained}) {
            YWindowDescriptor& descriptor = *window->GetDescriptor();
            descriptor.savesState = false;
            window->ShowModeless(&editor);
            PlainWindow::Turn();
            EXPECT_TRUE(descriptor.GetWorkArea().Contains(descriptor.GetRect()))
                << scale.x << " x " << scale.y << ": " << descriptor.GetRect().Width() << " x "
                << descriptor.GetRect().Height();
            // These windows live on the stack, so each is closed before the next opens and before
            // the round ends.
            window->Close();
        }
    }
}

TEST_F(StyleWindow, TitlesKeepTheirNameBesideTheirButtons)
{
    PlainWindow window;
    YPanel& panel = window.Add<YPanel>("panel");
    window.SetClientControl(&panel);
    const auto measure = [&] {
        // Without this the minimum reckoned for an earlier caption or button could be returned
        // again.
        window.ResetSizeCache();
        return panel.GetMinimalSize().width;
    };
    panel.SetCaption("Saturation");
    window.ShowModeless(&editor);
    const int name = measure();
    YCaptionButtons buttons(panel);
    buttons.AddSwitch("", "Presets", {}, "");
    const int withButton = measure();
    EXPECT_GT(name, 60);
    // The button must widen the panel and not take its room from the title.
    EXPECT_GT(withButton, name + 40);

    panel.SetCaption("Saturation of the master");
    // With the button in place, a longer title must still make the panel wider.
    EXPECT_GT(measure(), withButton + 60);
}

TEST_F(StyleWindow, NumbersKeepTheirRoomWhenOnlyTheHeightGrows)
{
    YTracker& slider = editor.Add<YTracker>("slider");
    slider.SetSize({600, 40});
    YControl& axis = YPeakMeter::AddAxisdB(editor, false);
    const auto measure = [&](double scaleX) {
        // The height stays at 2 while the width goes from 0.8 to 2. The room for numbers must be
        // the same in both cases, as it has to follow the size of the text.
        ScaleStyle({scaleX, 2});
        editor.ResetSizeCache();
        return std::pair(style.GetTrackerValueBox(slider).Width(), axis.GetMinimalSize().width);
    };
    EXPECT_EQ(measure(0.8), measure(2));
}

TEST_F(StyleWindow, MetersAndCheckBoxesGrowWithTheirTexts)
{
    YPeakMeter meters;
    YControl& in = meters.AddPeakMeter(editor, YPeakMeter::Input, "In");
    YControl& out = meters.AddPeakMeter(editor, YPeakMeter::Output, "Out");
    for (const double scale : {0.8, 1.0, 2.0}) {
        ScaleStyle({scale, scale});
        editor.ResetSizeCache();
        EXPECT_LE(out.GetMinimalSize().width, in.GetMinimalSize().width * 1.3) << scale;
        // The cast cuts off the fraction: 16 * 0.8 = 12.8 gives 12, and the other scales give 16
        // and 32.
        EXPECT_EQ(style.GetMetric(YStyleMetric::CheckBoxIconSize), static_cast<int>(16 * scale));
    }
}

TEST_F(StyleWindow, LoadsAndSavesDefinitions)
{
    const std::string before = Describe();
    const auto window = OpenModal<YBaseStyleConfiguration>();
    // This is what chooseFile will answer when the button asks for a file.
    chosenFile = folder / "saved.yrf";
    Click(*window, "savedef");
    EXPECT_EQ(said, "");
    const std::string saved = folder.Read("saved.yrf");
    EXPECT_FALSE(saved.empty());

    folder.Write("half.yrf", saved.substr(0, saved.size() / 2));
    YResourceContainer lacking;
    lacking.ReadFromMemory(GetBuiltInStyle());
    lacking.GetIndex().RemoveAttribute("iconcolor"); // a definition must have it
    // The stream is a temporary that ends with this statement, so the file is finished before the
    // loop loads it.
    lacking.Save(*std::make_unique<YStdFileStream>(folder / "lacking.yrf", YFileMode::Create));
    for (const char* const name : {"half.yrf", "lacking.yrf"}) {
        said.clear();
        chosenFile = folder / name;
        Click(*window, "loaddef");
        EXPECT_EQ(said, "Error loading specified style definition.") << name;
        // A definition that fails to load, whether cut off or lacking an entry, must leave the
        // style as it was.
        EXPECT_EQ(Describe(), before) << name;
    }
    said.clear();
    chosenFile = folder / "saved.yrf";
    Click(*window, "loaddef");
    EXPECT_EQ(said, "");
    EXPECT_TRUE(window->HasChanged());

    // The folder "none" doesn't exist, so the file can't be created there.
    chosenFile = folder / "none/saved.yrf";
    Click(*window, "savedef");
    EXPECT_EQ(said, "Error saving specified style definition.");
    // Takes back the definition that was loaded successfully, and also ends the modal window,
    // which must not stay open after the test.
    Click(*window, "cancelbutton");
    PlainWindow::Turn();
    EXPECT_EQ(Describe(), before);
}
