/*
 * Writes a tree of items as XML, indented or compact, to streams, strings and the clipboard,
 * deflated on request. Save runs Check over the tree, writes the declaration and leaves the
 * elements to one of two recursive writers. The other methods of the class call Save with a stream
 * of their own or with a compressing layer.
 */
#include "core/clipboard.h"
#include "core/exception.h"
#include "core/format.h"
#include "streams/markup_parser.h"
#include "streams/memory_stream.h"
#include "streams/text_writer.h"
#include "streams/xml_item.h"
#include "streams/zlib_stream.h"

#include <algorithm>

namespace {

// Lines of text break at the first space behind so many characters.
constexpr int LineLength = 60;
// Levels below this one are written at the same indent, which keeps lines of very deep trees from
// growing further.
constexpr int MaximumIndent = 32;

YString Tabs(int count)
{
    YString tabs;
    tabs.AppendRepeated('\t', count);
    return tabs;
}

// Throws for what could not be loaded again, before anything is written. Answers the number of elements and attributes.
int Check(const YXMLItem& item, int depth = 1)
{
    if (item.GetName().IsEmpty())
        throw YException(Translate("XML entity cannot have empty name."));
    // Counts from 1 at the root, as the reader does, so that both sides accept the same depth.
    if (depth > YMLLimits::Depth)
        YMLLimits::ThrowTooDeep();
    YMLLimits::CheckElementName(item.GetName());
    const YAttributeList& attributes = item.GetAttributes();
    for (int i = 0; i < attributes.Count(); ++i)
        YMLLimits::CheckAttributeName(attributes[i]->name);
    int count = 1 + attributes.Count();
    // Ends as soon as the limit is passed, without visiting the remaining children; the test below
    // then throws.
    for (int i = 0; i < item.GetSubItemCount() && count <= YMLLimits::Count; ++i)
        count += Check(item.GetSubItem(i), depth + 1);
    if (count > YMLLimits::Count)
        YMLLimits::ThrowTooMany();
    return count;
}

void WriteOpeningTag(YTextWriter& writer, const YXMLItem& item)
{
    writer.Write("<" + item.GetName());
    const YAttributeList& attributes = item.GetAttributes();
    for (int i = 0; i < attributes.Count(); ++i)
        writer.Write(" " + attributes[i]->name + "=\"" + EncodeEntities(attributes[i]->value) + "\"");
}

bool HasContent(const YXMLItem& item)
{
    return item.GetSubItemCount() > 0 || !item.GetText().IsEmpty();
}

void WriteText(YTextWriter& writer, const YString& text, const YString& indent)
{
    for (int start = 0; start < text.Length();) {
        // With spaces at 58, 63 and 130 in a text of 150 characters, the search from 60 finds 63
        // and the first line has characters 0 to 62. The next one starts at 64, is searched from
        // 124 and ends ahead of 130; the rest makes the last line.
        const int space = text.Find(' ', start + LineLength);
        const int end = space < 0 ? text.Length() : space;
        writer.WriteLine(indent + text.Mid(start, end - start));
        // The line break takes the place of the space, which isn't written.
        start = end + 1;
    }
}

void WriteIndented(YTextWriter& writer, const YXMLItem& item, int depth)
{
    writer.Write(Tabs(depth));
    WriteOpeningTag(writer, item);
    if (!HasContent(item)) {
        writer.WriteLine("/>");
        return;
    }
    writer.WriteLine(">");
    // Encoded before it is broken into lines, so the line length counts entities as they are
    // written.
    WriteText(writer, EncodeEntities(item.GetText()), Tabs(depth + 1));
    for (int i = 0; i < item.GetSubItemCount(); ++i)
        WriteIndented(writer, item.GetSubItem(i), std::min(depth + 1, MaximumIndent));
    writer.WriteLine(Tabs(depth) + "</" + item.GetName() + ">");
}

// Only the root and its children end their line.
void WriteCompact(YTextWriter& writer, const YXMLItem& item, int depth)
{
    WriteOpeningTag(writer, item);
    if (HasContent(item)) {
        writer.Write(">" + EncodeEntities(item.GetText()));
        for (int i = 0; i < item.GetSubItemCount(); ++i)
            WriteCompact(writer, item.GetSubItem(i), depth + 1);
        writer.Write("</" + item.GetName() + ">");
    } else {
        writer.Write("/>");
    }
    // The first child still follows the root's opening tag on the same line, since a line ends
    // only behind a finished element.
    if (depth <= 1)
        writer.WriteLine("");
}

} // namespace

void YXMLItem::Save(YStream& stream, Layout layout, const YString& encoding) const
{
    Check(*this);
    YTextWriter writer(stream, encoding);
    writer.WriteLine("<?xml version=\"1.0\" encoding=\"" + encoding + "\"?>");
    if (layout == Layout::Compact)
        WriteCompact(writer, *this, 0);
    else
        WriteIndented(writer, *this, 0);
    // Callers go on with the stream at once: SaveCompressed ends the deflated data and
    // SaveToString takes the buffer. The writer has to be finished by then.
    writer.Close();
}

void YXMLItem::SaveCompressed(YStream& stream, const YString& encoding) const
{
    YZLibStream compressed(stream, YZLibStream::Direction::Compress);
    Save(compressed, Layout::Compact, encoding);
    // Skipped when Save throws; the destructor of the compressing stream accepts a missing end in
    // that case.
    compressed.Terminate();
}

YString YXMLItem::SaveToString() const
{
    YMemoryStream stream;
    Save(stream);
    stream.Compact();
    // Fits because Save was called with its default encoding, utf-8.
    return YString::FromUTF8(stream.GetSharedBuffer().Bytes());
}

void YXMLItem::SaveToClipboard(uint32_t format) const
{
    YMemoryStream stream;
    Save(stream);
    YClipboard::SetStream(format, stream);
}
