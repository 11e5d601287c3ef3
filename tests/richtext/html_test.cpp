/*
 * Converts STML texts to HTML, comparing chosen ones with exact results and checking random ones
 * for validity alone. An empty answer from the checker means that the page is valid.
 */
#include "richtext/html.h"
#include "tests/support/web_page.h"

#include <gtest/gtest.h>
#include <random>

namespace {

// Puts the fragment into a minimal page, so that a whole document is checked.
std::string CheckBody(const std::string& body)
{
    return CheckPage("<!DOCTYPE html><html><head><title>x</title></head><body><div>" + body + "</div></body></html>");
}

} // namespace

TEST(HTML, KeepsWhatMarkupMeans)
{
    // An end tag also closes what was opened inside it, so c in the third text is plain. Stray end
    // tags vanish, but a bare < makes the whole text literal, as in the last but one. Text of a
    // row outside its cells is dropped, and a font begun in one cell is opened again in the next.
    const struct {
        const char* text;
        const char* html;
    } cases[] = {
        {"<name><img icon=enable> button</name> enables or disables the effect.",
         "<span class=\"name\">the button</span> enables or disables the effect."},
        {"<p><b>Tablet mode</b><p>For fingers.", "<br /><b>Tablet mode</b><br />For fingers."},
        {"<b>a<i>b</b>c</i>", "<b>a<i>b</i>c</b>"},
        {"<B>a</b> b</b></i>", "<b>a</b> b"},
        {"<b>a<l1>Title</l1>b", "<b>a</b><h2><b>Title</b></h2><b>b</b>"},
        {"<p>a</p>b<center>c</center>d", "<br />a<br />b<br />c<br />d"},
        {"a<li>b<li>c</li></li><li>d</li>e", "a<ul><li>b<ul><li>c</li></ul></li><li>d</li></ul>e"},
        {"<tr>lost<td><i>a<td>b</tr>c", "<table><tr><td><i>a</i></td><td><i>b</i></td></tr></table><i>c</i>"},
        {"<cd>a<alpha value=5>b<unknown x=1>c<img number=1>", "abc"},
        {"<tagset name=x><b></tagset>a", "a"},
        {"Mix &lt;2> &amp; \"more\"", "Mix &lt;2&gt; &amp; &quot;more&quot;"},
        {"a < b</name>", "a &lt; b&lt;/name&gt;"},
        {"", ""},
    };
    for (const auto& [text, html] : cases)
        EXPECT_EQ(ConvertSTMLToHTML(text), html) << text;
}

TEST(HTML, IsValidWhateverThePageIsMadeOf)
{
    constexpr const char* Parts[] = {
        "<b>",   "</b>",      "<i>",      "</i>",      "<s>",           "<l1>",    "</l1>",   "<l2>",
        "</l2>", "<normal>",  "<p>",      "</p>",      "<name>",        "</name>", "<value>", "<tr>",
        "</tr>", "<td>",      "</td>",    "<li>",      "</li>",         "<hline>", "word",    " two words ",
        " ",     "&lt;&amp;", "<center>", "</center>", "<img icon=ok>",
    };
    // The fixed seed gives the same 300 documents of 40 parts in every run, so a failure can be
    // repeated.
    std::minstd_rand random(5);
    std::string body;
    for (int document = 0; document < 300; ++document) {
        std::string text;
        for (int i = 0; i < 40; ++i)
            text += Parts[random() % std::size(Parts)];
        // Each document has a div of its own, so an element left open in one clashes with the end
        // of its div.
        body += "<div>" + ConvertSTMLToHTML(text.c_str()).ToStdString() + "</div>\n";
    }
    EXPECT_EQ(CheckBody(body), "");
    EXPECT_NE(CheckBody("<b><i>x</b></i>"), ""); // it does look
}
