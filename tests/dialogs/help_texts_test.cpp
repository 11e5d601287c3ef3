/*
 * Checks the built-in help, first text by text and then as a whole manual. Each text has to begin
 * with a name tag and use just the tags from a fixed list, which CollectTags makes possible by
 * reducing the markup to a set of tag names. The manual is generated from a shown editor into a
 * file, which is read back and searched for passages that have to be there.
 */
#include "core/data_folder.h"
#include "dialogs/custom_editor.h"
#include "plugin/multiband_adapter.h"
#include "resources/built_in_help.h"
#include "richtext/documentation.h"
#include "tests/support/product.h"
#include "tests/support/styled_window.h"
#include "tests/support/web_page.h"

#include <gmock/gmock.h>
#include <set>

namespace {

std::set<std::string> CollectTags(const std::string& text)
{
    std::set<std::string> tags;
    for (size_t start = text.find('<'); start != std::string::npos; start = text.find('<', start + 1)) {
        // Skips the slash, so that an opening and a closing tag count as one name: "</p>" gives
        // "p", and "<img src" stops at the space and gives "img".
        const size_t name = start + (text[start + 1] == '/' ? 2 : 1);
        tags.insert(text.substr(name, text.find_first_of(" >/", name) - name));
    }
    return tags;
}

void ExpectGoodHelp(const YString& help, const std::string& what)
{
    const std::string text = help.ToStdString();
    EXPECT_THAT(text, testing::StartsWith("<name>")) << what;
    EXPECT_THAT(CollectTags(text), testing::IsSubsetOf({"name", "value", "control", "reference", "symbol", "example",
                                                        "range", "p", "img", "b", "i", "li", "shortcut"}))
        << what;
}

struct HelpTexts : Product {};

} // namespace

TEST_F(HelpTexts, AreThereForWhatTheEditorShows)
{
    for (const char* const name : {"YCrestura", "FPresets", "FChannelMode", "FPluginSettings", "FUpsampling", "FAGC",
                                   "FAHPresets", "FAHMorphing"})
        ExpectGoodHelp(GetBuiltInHelp(name), name);
    for (const YAudioEffectPluginHost* const host : {&Get().GetMasterHost(), &Get().GetBandHost(0)}) {
        for (const YPluginParameterInfo* const parameter : host->GetPlugin()->parameters) {
            // Groups are passed over, so a group without help does not fail the test.
            if (parameter->kind != YPluginParameterInfo::Group)
                ExpectGoodHelp(parameter->help, parameter->name.ToStdString());
        }
    }
}

TEST_F(HelpTexts, MakeAValidManual)
{
    SetBuiltInDocumentation(GetBuiltInHelp);
    // Added before the manual is generated, which has to contain the part on MIDI below.
    GetDataFolderNames().documentationInputs.Add("GENDOC_MIDI");
    YCustomEditor editor(Get());
    editor.CreateContents();
    editor.GetWindow().ShowModeless(nullptr);
    PlainWindow::Turn();
    GenerateDocumentation(editor.GetWindow(), folder / "manual.htm");
    EXPECT_EQ(CheckPage(folder.Read("manual.htm")), "");
    // Without the pictures, the searches below look at the text alone.
    const std::string page = RemovePictures(folder.Read("manual.htm"));
    for (const char* const part : {"What YCrestura is for", "Ceiling</h3>", "Controlling it by MIDI", "<h2>Knob</h2>"})
        EXPECT_THAT(page, testing::HasSubstr(part));
    // What can't be read as markup would show its tags.
    EXPECT_THAT(page, testing::Not(testing::HasSubstr("&lt;")));
}
