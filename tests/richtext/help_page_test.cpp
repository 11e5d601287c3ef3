/*
 * Builds help pages from records and checks what becomes of broken markup and of labels that
 * belong to another control.
 */
#include "gui/static.h"
#include "richtext/help_page.h"
#include "streams/xml_item.h"
#include "tests/support/plain_window.h"

#include <gmock/gmock.h>

TEST(HelpPage, ShowsBadTextsAsTheyAreWritten)
{
    YXMLItem record;
    // One bare < spoils the whole text, so its name tags are shown literally too. Items are judged
    // one by one: the first keeps its markup although the second is broken.
    record.SetAttribute("info", "<name>Ratio</name> is 1 < 2.");
    record.AddSubItem("controlitem").SetText("<control>Wheel</control> turns.");
    record.AddSubItem("controlitem").SetText("Press <Ctrl");
    const std::string page = MakeHelpPage(record, "").ToStdString();
    EXPECT_THAT(page, testing::HasSubstr("&lt;name&gt;Ratio&lt;/name&gt; is 1 &lt; 2."));
    EXPECT_THAT(page, testing::HasSubstr("<li><control>Wheel</control> turns.</li><li>Press &lt;Ctrl</li>"));
    EXPECT_TRUE(MakeHelpPage(YXMLItem(), "").IsEmpty());
}

TEST(HelpPage, OfALabelIsThatOfItsControl)
{
    PlainWindow window;
    YPanel& slider = window.Add<YPanel>("slider", true);
    slider.SetHelpText("Makes it louder.");
    YStatic& label = window.Add<YStatic>("label", "Gain");
    YStatic& other = window.Add<YStatic>("other", "Nothing");
    // The link runs from the slider to its label, so it has to be followed backwards. The other
    // label has no link and stays its own subject, without a help text.
    slider.linkedControl = &label;
    for (YControl* const control : {&label, &other}) {
        YXMLItem record;
        EXPECT_EQ(&FillHelpRecord(*control, record), control == &label ? &slider : control);
        EXPECT_EQ(record.HasAttribute("info"), control == &label);
    }
}
