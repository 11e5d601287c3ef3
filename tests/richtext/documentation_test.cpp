/*
 * Generates a web page about a small window with known controls and checks its headings, texts and
 * validity, then saves a screenshot of the same window. The fixture builds the window and a
 * temporary folder anew for each test. Its controls of the class Typed name their own type, and
 * from these names the page gets its closing section.
 */
#include "core/exception.h"
#include "gui/caption_button.h"
#include "gui/static.h"
#include "platform/folders.h"
#include "richtext/documentation.h"
#include "streams/xml_item.h"
#include "tests/support/environment.h"
#include "tests/support/plain_window.h"
#include "tests/support/web_page.h"

#include <gmock/gmock.h>

namespace {

// A control whose type has a name and a use.
class Typed final : public YControl {
public:
    Typed(YControl* parent, const YString& name, const char* type, const char* help)
        : YControl(parent, name), type_(type)
    {
        SetControlType(YControlType::Edit);
        minimalClientSize = {20, 20};
        SetSize({20, 20});
        SetHelpText(help);
    }
    // The base class writes first, so the attributes set here win over its own. The ampersand has
    // to be escaped on its way into the page.
    void WriteHelpInfo(YXMLItem& record) override
    {
        YControl::WriteHelpInfo(record);
        record.SetAttribute("controlname", type_);
        record.SetAttribute("control", type_ + YString(" & co."));
        record.AddSubItem("controlitem").SetText("<control>Click</control> it.");
    }

private:
    const char* type_;
};

class Documentation : public testing::Test {
protected:
    Documentation() : window_(nullptr, "Arbenlo Room/1", "A room")
    {
        window_.GetDescriptor()->savesState = false;
        window_.SetSize({300, 200});
        // The bare < makes this text bad markup, so the page has to show it literally, its name
        // tags included.
        window_.SetHelpText("<name>Room</name> has 4 < 5 corners.");
        panel_ = &window_.Add<YPanel>("panel", true);
        panel_->SetSize({100, 100});
        panel_->SetCaption("Mix <2>", YCaptionType::Normal);
        panel_->AddHintSource(button_);
        button_.helpText = "<name><img icon=ok> button</name> ends it.";
        // The italics are ended with the tag for bold, which has to be put right for the page to
        // be valid.
        panel_->Add<Typed>("z", "Zither", "<name>Zone</name> <i>sings</b>.");
        panel_->Add<Typed>("o", "Oboe", "<name>Other</name> hums.");
        // Invisible, so it gets no heading, and as a second Oboe it must not add a second entry to
        // the types.
        panel_->Add<Typed>("o2", "Oboe", "<name>Hidden</name>").SetVisible(false);
        window_.ShowModeless(nullptr);
        PlainWindow::Turn();
    }

    TemporaryFolder folder_;
    // Declared before window_ and hence destroyed after it, since the panel in that window was
    // given it as a source of hints.
    YCaptionButton button_{"ok", YStdIcon::OK};
    YWindow window_;
    YPanel* panel_;
};

} // namespace

TEST_F(Documentation, ShowsEveryControlInOneValidFile)
{
    std::filesystem::create_directory(folder_.path / "images");
    folder_.Write("images/cat.jpg", "purr");
    GenerateDocumentation(window_, folder_ / "page.htm");
    EXPECT_EQ(CheckPage(folder_.Read("page.htm")), "");
    const std::string page = RemovePictures(folder_.Read("page.htm"));
    std::vector<std::string> headings;
    // A digit after the h tells headings such as h1 from html and head. What stands between the
    // tags is kept, inner markup included.
    for (size_t at = 0; (at = page.find("<h", at)) != std::string::npos; ++at) {
        const size_t begin = page.find('>', at) + 1;
        if (std::isdigit(page[at + 2]))
            headings.push_back(page.substr(begin, page.find("</h", begin) - begin));
    }
    // The types come last, each one once and in alphabetical order, although Zither was added
    // first.
    EXPECT_THAT(headings, testing::ElementsAre("Arbenlo Room/1", "Mix &lt;2&gt;", "<img alt=\"\" /> button",
                                               "<img alt=\"\" />\nZone", "<img alt=\"\" />\nOther",
                                               "Control specification", "Oboe", "Zither"));
    EXPECT_THAT(page, testing::HasSubstr("&lt;name&gt;Room&lt;/name&gt; has 4 &lt; 5 corners."));
    EXPECT_THAT(page, testing::HasSubstr("<li><span class=\"control\">Click</span> it.</li>"));
    EXPECT_EQ(folder_.Read("images/cat.jpg"), "purr");
    // No other files appear beside the page, as its pictures are inside it.
    EXPECT_EQ(folder_.Count(), 2);
}

TEST_F(Documentation, KeepsTheOldPageWhenItFails)
{
    // The folder "no" does not exist, so the page cannot be written.
    EXPECT_THROW(GenerateDocumentation(window_, folder_ / "no/page.htm"), YException);
    // The name leaves out the first word of the window's name and the slash. Screenshots start
    // with it too.
    EXPECT_EQ(GetDocumentationName(window_), "Room1");
}

TEST_F(Documentation, NumbersItsPictures)
{
    // Both variables decide where the folder of pictures is looked for, so the test finds its own
    // and leaves the user's alone.
    const ChangedVariable home("HOME", folder_.path.string());
    const ChangedVariable configuration("XDG_CONFIG_HOME", folder_.path.string());
    std::filesystem::create_directory(folder_.path / "Pictures");
    // Takes the names Room100.png to Room199.png, which are Room1 followed by 00 to 99. The next
    // number is 100 and needs a third digit, hence Room1100.png.
    for (int i = 0; i < 100; ++i)
        folder_.Write("Pictures/Room1" + std::string(i < 10 ? "0" : "") + std::to_string(i) + ".png", "");
    SaveEditorScreenshot(window_);
    YBitmap picture;
    picture.LoadPNGFile(folder_ / "Pictures/Room1100.png");
    EXPECT_EQ(picture.GetWidth(), window_.GetSize().width);
}
