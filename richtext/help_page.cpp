/*
 * Puts together the markup of a help page for a control. FillHelpRecord finds the control that the
 * help belongs to and fills a record from it and from those that lead to it. CollectHelp gathers
 * the help of what lies inside, and MakeHelpPage joins the two with a part on general usage. Texts
 * from controls pass through GetReadable before they are joined, so the gathered text is taken
 * over without another check.
 */
#include "richtext/help_page.h"

#include "core/exception.h"
#include "core/format.h"
#include "gui/control.h"
#include "gui/hint_source.h"
#include "streams/markup_parser.h"

namespace {

constexpr const char* Separator = "<justify><s/></justify>";

constexpr struct {
    const char* name;
    const char* tags;
} TagSets[] = {
    {"name", "<b><cred>"},   {"shortcut", "<p><cgreen>"}, {"shortcutnop", "<cgreen>"},
    {"control", "<cgreen>"}, {"value", "<cgreen>"},       {"reference", "<cred><i>"},
    {"symbol", "<cgreen>"},  {"example", "<i>"},          {"range", "<cgreen>"},
};

// A text that can't be read as markup is shown as it is written, and doesn't spoil the page around it.
YString GetReadable(const YString& text)
{
    struct Reader : YMLParser {
        bool OnElement(const YString&, YAttributeList&, bool) override { return false; }
    };
    // A trial run: the reader does nothing with the elements, and what counts is whether the
    // parser throws on the way.
    try {
        YMLInput input(text);
        Reader().Parse(input);
        return text;
    } catch (const YException&) {
        return EncodeEntities(text);
    }
}

YString GetAttribute(const YXMLItem& record, const char* name)
{
    return record.HasAttribute(name) ? GetReadable(record.GetCachedAttribute()) : YString();
}

// Concerns a label that has no help of its own: the first sibling linked to it is taken. If there
// is none, the label itself is answered, so callers have a control to go on with.
YControl& FindLabelled(YControl& label)
{
    if (!label.GetParent() || !label.GetHelpText().IsEmpty())
        return label;
    for (YControl* const control : label.GetParent()->GetChildren()) {
        if (control->linkedControl == &label)
            return *control;
    }
    return label;
}

YString MakeUsage(const YXMLItem& record)
{
    YString lines;
    for (int i = 0; i < record.GetSubItemCount(); ++i) {
        const YXMLItem& item = record.GetSubItem(i);
        if (item.GetName() == "controlitem")
            lines += Format("<li>{0}</li>", GetReadable(item.GetText()));
    }
    const YString description = GetAttribute(record, "control");
    if (description.IsEmpty() && lines.IsEmpty())
        return {};
    return "<center invert=1 singleline=1><l2>" + Translate("General control usage") +
           "</l2></center><tr><td><justify></justify>" + description + lines + "</td></tr>";
}

} // namespace

YString GetHelpTagSets()
{
    YString text;
    for (const auto& [name, tags] : TagSets)
        text += Format("<tagset name=\"{0}\">{1}</tagset>", name, tags);
    return text;
}

YString CollectHelp(YControl& control)
{
    YString text;
    if (!control.isHelpGathered)
        return text;
    for (const YHintSource* const source : control.GetHintSources()) {
        if (const YString help = source->GetHelpText(); source->IsVisible() && !help.IsEmpty())
            text += Separator + GetReadable(help);
    }
    for (YControl* const child : control.GetChildren()) {
        if (!child->IsVisible() || !child->isDocumented)
            continue;
        // A container gives the help of its contents; its own info isn't asked for.
        if (child->isContainer) {
            text += CollectHelp(*child);
            continue;
        }
        YXMLItem record;
        child->WriteHelpInfo(record);
        const YString info = GetAttribute(record, "info");
        // The search ignores case and covers what this call has gathered so far, with the
        // containers before this child.
        if (!info.IsEmpty() && text.FindNoCase(info) < 0) // equal controls say the same
            text += Separator + info;
    }
    return text;
}

YString MakeHelpPage(const YXMLItem& record, const YString& gathered)
{
    YString meaning;
    if (const YString info = GetAttribute(record, "info"); !info.IsEmpty())
        meaning += Separator + info;
    meaning += gathered;
    if (!gathered.IsEmpty())
        meaning +=
            "<p/><p><i><cgreen>" +
            Translate("Move mouse cursor on a control and press F1 to get detailed info about it. If the F1 key "
                      "is captured by another application, try using Ctrl+F1, Shift+F1 or another combination.") +
            "</cgreen></i></p>";
    const YString usage = MakeUsage(record);
    // Checked before the tag sets are added, as they would make an empty page look filled.
    if (meaning.IsEmpty() && usage.IsEmpty())
        return {};
    // The usage brings its own heading. This one sets the two parts apart, so a meaning that
    // stands alone goes without it.
    if (!meaning.IsEmpty() && !usage.IsEmpty())
        meaning =
            "<center invert=1 singleline=1><l2>" + Translate("Control meaning") + "</l2></center>" + meaning + "<p/>";
    return GetHelpTagSets() + meaning + usage;
}

YControl& FillHelpRecord(YControl& control, YXMLItem& record)
{
    YControl* current = &FindLabelled(control);
    // Climbs from the inside out and fills the same record at each step. The loop stops at the
    // first control that doesn't use its parent's help or has no parent; that one is written last
    // and answered.
    for (; current->usesParentHelp && current->GetParent(); current = current->GetParent())
        current->WriteHelpInfo(record);
    current->WriteHelpInfo(record);
    return *current;
}
