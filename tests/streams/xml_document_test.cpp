/*
 * Describes the XML items from outside: what the parser forgives, what it refuses, how a tree is
 * laid out as text, and the limits on depth, number and inflated size. Most tests load a text and
 * save it again, then compare the result or the message of the failure. Reading and writing obey
 * the same limits, so whatever can be saved can also be loaded. The rest covers the other ways to
 * store a tree, bytes kept as hexadecimal digits, random mixing, and files that must survive a
 * failed save.
 */
#include "core/clipboard.h"
#include "core/random.h"
#include "streams/memory_stream.h"
#include "streams/xml_item.h"
#include "streams/zlib_stream.h"
#include "tests/support/failure.h"
#include "tests/support/temporary_folder.h"

#include <ctime>
#include <gtest/gtest.h>

namespace {

YSharedBufferPtr Bytes(const std::string& text)
{
    // The length is given, so zero bytes do not end the data.
    return YSharedBufferPtr(text.data(), static_cast<int64_t>(text.size()));
}

// The compact form of what was read, without its declaration.
std::string Reread(const std::string& text)
{
    YXMLItem item;
    YMemoryStream source(Bytes(text));
    if (item.Load(source) == YXMLItem::Extent::Nothing)
        return "no elements";
    YMemoryStream target;
    item.Save(target, YXMLItem::Layout::Compact);
    target.Compact();
    const std::string saved(target.GetSharedBuffer().Bytes());
    // The declaration takes the first line, so the rest starts behind the first line break.
    return saved.substr(saved.find('\n') + 1);
}

std::string FailureOfReading(const std::string& text)
{
    return FailureOf([&] { Reread(text); });
}

} // namespace

TEST(XMLDocument, ReadsWhatPeopleWrite)
{
    // Attributes come back ordered by name without regard to case: Z, b, C turn into b, C, Z.
    // Apostrophes do not delimit a value but belong to it. Text is gathered in front of the child
    // elements, with its white space reduced to single blanks. Entity names may be in capitals,
    // &#10; is decoded, while &#100; and &copy; stay as they are written. Decoding happens once,
    // so &amp;lt; does not become a bracket. Two surrogate halves encoded separately in a name are
    // joined into one character.
    const struct {
        const char* source;
        const char* read;
    } cases[] = {
        {"<a Z=\"1\" b='2' C=3><d/>x &lt;y&#10; z</a>",
         "<a b=\"&apos;2&apos;\" C=\"3\" Z=\"1\">x &lt;y&#10; z<d/>\n</a>\n"},
        {"<a>  x \n y <b/>\n z </a> rest", "<a>x y z<b/>\n</a>\n"},
        {"<a b=\"&LT;&#100;&#10;&copy;&amp;lt;\"/>", "<a b=\"&lt;&amp;#100;&#10;&amp;copy;&amp;lt;\"/>\n"},
        {"<a b=\"one \ntwo\"/>", "<a b=\"one two\"/>\n"},
        {"<!DOCTYPE a><!-- <b> - --><a><![CDATA[ <b> &lt; ]]></a>", "<a>&lt;b&gt; &amp;lt;</a>\n"},
        {"<a b=1><c><d>text", "<a b=\"1\"><c><d>text</d></c>\n</a>\n"},
        {"<a", "256 Invalid file contents. Invalid character found where attribute expected."},
        {"<a>", "<a/>\n"},
        {"<?xml version='1.0' encoding='utf-8'?><a b='\xC3\xA9'/>", "<a b=\"&apos;\xC3\xA9&apos;\"/>\n"},
        {"<a \xED\xA0\xBD\xED\xB8\x80=\"1\" ?b=\"2\"/>", "<a ?b=\"2\" \xF0\x9F\x98\x80=\"1\"/>\n"},
        {"<a><!----><!-- x --><![CDATA[a \n b]]><![CDATA[c]]> d</a>", "<a>a b c d</a>\n"},
        {" \n ", "no elements"},
        {"", "no elements"},
    };
    for (const auto& [source, read] : cases) {
        std::string result;
        const std::string failure = FailureOf([&, source = source] { result = Reread(source); });
        // FailureOf returns "nothing" when no exception came, so each row holds either the compact
        // text or the message.
        EXPECT_EQ(failure == "nothing" ? result : failure, read) << source;
    }
}

TEST(XMLDocument, RefusesWhatIsBroken)
{
    const std::string prefix = "256 Invalid file contents. ";
    // Broken markup gives the prefix with its own reason, while the last three rows, text without
    // an element, a comment alone and an unknown encoding, have messages of their own. Reread
    // loads and saves, so a message can come from either step.
    const struct {
        const char* source;
        std::string failure;
    } cases[] = {
        {"<a><b></a>", prefix + "Invalid closing element name."},
        {"<a b>", prefix + "Invalid character found where attribute expected."},
        {"<a <b>", prefix + "Special character found where attribute expected."},
        {"<a /b>", prefix + "Invalid element finishing sequence."},
        {"<a></a b>", prefix + "Invalid closing element syntax."},
        {"<a b=\"x", prefix + "No ending delimiter found."},
        {"<a><!-- x", prefix + "No ending delimiter found."},
        {"<a><", prefix + "No element name found."},
        {"<a b=\"1\" ? b", prefix + "Invalid special element sequence."},
        {"<a \xED\xA0\x80=\"1\"><b/></a>", prefix + "Invalid name of an element or attribute."},
        {"word", "0 Text outside of any element."},
        {"<!-- only this -->", "0 The XML does not contain any elements."},
        {"<?xml encoding=\"klingon\"?><a/>", "0 No codec found for encoding klingon."},
    };
    for (const auto& [source, failure] : cases)
        EXPECT_EQ(FailureOfReading(source), failure) << source;

    std::string deep;
    for (int i = 0; i < 1000; ++i)
        deep += "<a>";
    // A thousand open elements are read although none is closed, and saved again; one more is too
    // deep. Such a limit keeps recursion over the tree from using up the stack.
    EXPECT_EQ(FailureOfReading(deep), "nothing");
    EXPECT_EQ(FailureOfReading(deep + "<a>"), prefix + "Elements are nested too deeply.");
}

TEST(XMLDocument, TakesLittleTimeAndMemoryForWhatStrangersWrite)
{
    const auto repeat = [](const std::string& text, int count) {
        std::string result;
        for (int i = 0; i < count; ++i)
            result += text;
        return result;
    };
    for (const char* piece : {"<!--x-->", "<![CDATA[x]]>"}) {
        const auto measure = [&](int count) {
            const std::string text = "<a>" + repeat(piece, count) + "</a>";
            // The clock starts after the text is built, so that work is not measured.
            const std::clock_t start = std::clock();
            EXPECT_EQ(FailureOfReading(text), "nothing");
            return static_cast<double>(std::clock() - start);
        };
        const double few = measure(10000);
        // Linear work takes about 8 times as long here. The bound of 32 leaves a factor of four
        // for noise and still lies well below 64. Comparing two runs on the same machine avoids
        // any fixed time.
        EXPECT_LT(measure(80000), 32 * few) << piece << ": eight times as many; the square of that would be 64";
    }

    const std::string failure = "256 Invalid file contents. Too many elements and attributes.";
    // Together with the outer element these are 2000001 elements, one more than allowed.
    EXPECT_EQ(FailureOfReading("<a>" + repeat("<b/>", 2000000) + "</a>"), failure);
    // The same name is repeated, so each occurrence counts, and not just the attributes that would
    // remain.
    EXPECT_EQ(FailureOfReading("<a " + repeat("b=1 ", 2000000) + "/>"), failure);
}

TEST(XMLDocument, WritesOnlyWhatItReads)
{
    // Read back, these names would end early or turn into other markup, and the last one is half a
    // surrogate pair. Adding them is allowed; the check comes when the tree is saved.
    const char* const names[] = {"a b", "a=b", "a\"", "<", "a/", "?", "\xED\xA0\x80"};
    for (const char* name : names) {
        YXMLItem element("root");
        element.AddSubItem(YString::FromUTF8(name));
        EXPECT_NE(FailureOf([&] { element.SaveToString(); }), "nothing") << name;
        YXMLItem attribute("root");
        attribute.SetAttribute(YString::FromUTF8(name), "1");
        EXPECT_NE(FailureOf([&] { attribute.SaveToString(); }), "nothing") << name;
    }

    YXMLItem deep("root");
    YXMLItem* last = &deep;
    // The root is level 1, so the loop starts at 2 and leaves last on level 1000, the deepest one
    // that can be saved and loaded.
    for (int level = 2; level <= 1000; ++level)
        last = &last->AddSubItem("a");
    YXMLItem copy;
    copy.LoadFromString(deep.SaveToString());
    last->AddSubItem("a");
    EXPECT_EQ(FailureOf([&] { deep.SaveToString(); }), "256 Invalid file contents. Elements are nested too deeply.");

    YXMLItem large("root");
    large.SetAttributeInt("x", 1);
    // The root, its attribute and 1999998 children make exactly 2000000, which must pass in both
    // directions. The child added later is the one too many.
    for (int count = 2; count < 2000000; ++count)
        large.AddSubItem("c");
    YMemoryStream stream;
    large.Save(stream, YXMLItem::Layout::Compact);
    stream.Seek(0, YStream::FromBeginning);
    EXPECT_EQ(FailureOf([&] { copy.Load(stream); }), "nothing");
    large.AddSubItem("c");
    EXPECT_EQ(FailureOf([&] { large.Save(stream); }), "256 Invalid file contents. Too many elements and attributes.");
}

TEST(XMLDocument, StaysAsItWasWhenLoadingFails)
{
    YXMLItem item("old");
    item.AddSubItem("child");
    YXMLItem parent;
    // Each text fails at a different point, two of them after the element "new" has begun, so the
    // loader must not touch the item before all is read.
    for (const char* text : {"<new><b></new>", "word", "<new b=\"1"}) {
        YMemoryStream source(Bytes(text));
        EXPECT_NE(FailureOf([&] { item.Load(source); }), "nothing");
        EXPECT_EQ(item.GetName(), "old");
        EXPECT_TRUE(item.HasSubItem("child"));
    }
    YMemoryStream empty;
    // An empty stream is no failure but has a result of its own. The item keeps its name and loses
    // its children.
    EXPECT_EQ(item.Load(empty), YXMLItem::Extent::Nothing);
    EXPECT_EQ(item.GetName(), "old");
    EXPECT_EQ(item.GetSubItemCount(), 0);
}

TEST(XMLDocument, SaysWhetherItWasCutOff)
{
    using Extent = YXMLItem::Extent;
    // What counts is whether the first outer element is closed. Closed children do not make it
    // whole, and an unfinished element behind it does not matter.
    const struct {
        const char* text;
        Extent extent;
    } cases[] = {
        {" ", Extent::Nothing},         {"<a>", Extent::Beginning},
        {"<a><b/>", Extent::Beginning}, {"<a><b></b> text", Extent::Beginning},
        {"<a/>", Extent::Whole},        {"<a><b/></a><c>", Extent::Whole},
    };
    for (const auto& [text, extent] : cases) {
        YXMLItem item;
        YMemoryStream source(Bytes(text));
        EXPECT_EQ(item.Load(source), extent) << text;
    }
}

TEST(XMLDocument, IsWrittenInTwoLayouts)
{
    YXMLItem root("root");
    root.SetAttribute("a", "1");
    root.SetText("T");
    root.AddSubItem("c1").AddSubItem("g");
    root.AddSubItem("c2");
    // The usual layout gives text and elements lines of their own, with one tab for each level.
    EXPECT_EQ(root.SaveToString().ToStdString(), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
                                                 "<root a=\"1\">\n"
                                                 "\tT\n"
                                                 "\t<c1>\n"
                                                 "\t\t<g/>\n"
                                                 "\t</c1>\n"
                                                 "\t<c2/>\n"
                                                 "</root>\n");
    YMemoryStream compact;
    root.Save(compact, YXMLItem::Layout::Compact, "utf-8");
    // The compact layout has no tabs and breaks the line only after the root's start-to-end text
    // and after each of its direct children, so <g/> stays inside the line of c1.
    EXPECT_EQ(compact.ReadAllAsString(true).ToStdString(), "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n"
                                                           "<root a=\"1\">T<c1><g/></c1>\n"
                                                           "<c2/>\n"
                                                           "</root>\n");
    // An empty name can be added as well; only saving refuses it.
    root.AddSubItem("");
    EXPECT_EQ(FailureOf([&] { root.SaveToString(); }), "0 XML entity cannot have empty name.");
}

TEST(XMLDocument, BreaksLinesInTheEscapedText)
{
    const auto save = [](int words) {
        YXMLItem item("t");
        for (int i = 0; i < words; ++i)
            item.AppendText("a&b");
        const std::string text = item.SaveToString().ToStdString();
        // Skips the three characters of the tag and the line break behind it.
        return text.substr(text.find("<t>") + 4);
    };
    // Escaped, each word has 7 characters, so eight words with their blanks take 63 and a ninth
    // would make 71. Unescaped, all twelve would take only 47 and fit on one line, so the width is
    // measured after escaping.
    EXPECT_EQ(save(12), "\ta&amp;b a&amp;b a&amp;b a&amp;b a&amp;b a&amp;b a&amp;b a&amp;b\n"
                        "\ta&amp;b a&amp;b a&amp;b a&amp;b\n</t>\n");
}

TEST(XMLDocument, SurvivesEveryWayOfStoring)
{
    YXMLItem item("preset");
    item.SetAttribute("name", YString::FromUTF8("Bässe \"laut\"\n<&'"));
    item.SetText(YString::FromUTF8("größer 日本"));
    for (int i = 0; i < 300; ++i)
        item.AddSubItem("band").SetAttributeDouble("gain", i / 7.0);
    // The yardstick for all that follows. Trees are compared by their saved text, so the gains,
    // most of which have no exact decimal form, need only give the same digits again.
    const std::string saved = item.SaveToString().ToStdString();

    YMemoryStream compressed;
    item.SaveCompressed(compressed);
    compressed.Compact();
    const std::string whole(compressed.GetSharedBuffer().Bytes());
    const auto load = [](const std::string& bytes) {
        YMemoryStream source(Bytes("before" + bytes));
        // Six foreign bytes stand in front, so loading has to start at the current position and
        // not at the beginning of the stream.
        source.Seek(6, YStream::FromBeginning);
        YXMLItem loaded;
        loaded.LoadMaybeCompressed(source);
        return loaded.SaveToString().ToStdString();
    };
    EXPECT_EQ(load(whole), saved);
    // The same call takes plain text too, so it has to recognise for itself which kind it was
    // given.
    EXPECT_EQ(load(saved), saved);

    // Cut off or damaged anywhere, even in the checksum at its end, it is refused.
    EXPECT_NE(FailureOf([&] { load(whole.substr(0, whole.size() / 2)); }), "nothing");
    EXPECT_NE(FailureOf([&] { load(whole.substr(0, whole.size() - 1)); }), "nothing");
    for (const size_t place : {whole.size() / 3, whole.size() - 1}) {
        std::string damaged = whole;
        // Flipping a bit changes the byte whatever its value was.
        damaged[place] ^= 4;
        EXPECT_NE(FailureOf([&] { load(damaged); }), "nothing") << place;
    }

    YXMLItem copy;
    copy.LoadFromString(item.SaveToString());
    EXPECT_EQ(copy.SaveToString().ToStdString(), saved);

    const uint32_t format = YClipboard::RegisterFormat("test document");
    item.SaveToClipboard(format);
    YXMLItem pasted;
    pasted.LoadFromClipboard(format);
    EXPECT_EQ(pasted.SaveToString().ToStdString(), saved);

    for (const bool isCompressed : {false, true}) {
        YXMLItem holder("holder");
        // The whole document is stored as digits in the text of another item. The flag is not
        // stored for the reader here, so both calls are given the same one.
        holder.SetHexDocument(item, isCompressed);
        YXMLItem document;
        holder.GetHexDocument(document, isCompressed);
        EXPECT_EQ(document.SaveToString().ToStdString(), saved) << isCompressed;
    }
}

TEST(XMLDocument, RefusesToInflateWithoutEnd)
{
    YMemoryStream compressed;
    {
        YZLibStream deflated(compressed, YZLibStream::Direction::Compress);
        deflated.WriteString("<a>");
        // The text is well formed and holds 129 blocks of 1 MiB, all blanks, which shrink to very
        // little. Nothing but the inflated size can be the reason for the refusal.
        const std::string spaces(1 << 20, ' ');
        for (int i = 0; i < 129; ++i)
            deflated.Write(spaces.data(), 1 << 20);
        deflated.WriteString("</a>");
        // Finishes the compressed data; otherwise the load could fail for being cut off and the
        // test would prove nothing about size.
        deflated.Terminate();
    }
    compressed.Seek(0, YStream::FromBeginning);
    YXMLItem item;
    EXPECT_NE(FailureOf([&] { item.LoadMaybeCompressed(compressed); }), "nothing");

    YXMLItem holder;
    // The bytes are already compressed, so they are stored with false and read with true. This
    // leads the same data through the hexadecimal way, which must have a limit too.
    holder.WriteHexData(compressed, false);
    EXPECT_EQ(FailureOf([&] { holder.GetHexDocument(item, true); }),
              "256 Source compressed stream has invalid content.");
}

TEST(XMLPayload, HoldsBytesAsDigits)
{
    const uint8_t bytes[] = {0x00, 0xAB, 0x10};
    YXMLItem item;
    item.SetHexData(bytes, 3, false);
    EXPECT_EQ(item.GetText(), "00AB10");
    uint8_t read[5] = {9, 9, 9, 9, 9};
    // Only two bytes are asked for, so the nines behind them must stay.
    item.GetHexData(read, 2, false);
    EXPECT_EQ(YSharedBufferPtr(read, 5).Bytes(), std::string("\0\xAB\x09\x09\x09", 5));
    // Plain digits may hold less than asked for: three bytes arrive and the rest of the array is
    // left alone.
    item.GetHexData(read, 5, false);
    EXPECT_EQ(YSharedBufferPtr(read, 5).Bytes(), std::string("\0\xAB\x10\x09\x09", 5));

    item.SetHexData(bytes, 3, true);
    uint8_t inflated[4] = {};
    item.GetHexData(inflated, 3, true);
    EXPECT_EQ(YSharedBufferPtr(inflated, 3).Bytes(), std::string("\0\xAB\x10", 3));
    // Compressed data is stricter: 4 bytes asked for where 3 are stored is a failure.
    EXPECT_EQ(FailureOf([&] { item.GetHexData(inflated, 4, true); }), "0 Value doesn't have correct format.");

    for (const bool isCompressed : {false, true}) {
        YMemoryStream source;
        source.Write(bytes, 3);
        // The source stands at its end after the write, yet all three bytes are taken.
        item.WriteHexData(source, isCompressed);
        YMemoryStream target;
        target.WritePadding(10);
        item.ReadHexData(target, isCompressed);
        // Reading appends behind the padding and returns to where it began, so the next read from
        // the current position gives just the new bytes.
        EXPECT_EQ(target.GetPosition(), 10);
        EXPECT_EQ(target.ReadAllAsHex(false), "00AB10");
    }
}

TEST(XMLPayload, MixesByTheDrawsOfTheGenerator)
{
    YXMLItem item("preset");
    item.SetText("A");
    item.AddSubItem("c").SetAttribute("x", "1");
    YXMLItem other("preset");
    other.SetText("B");
    other.SetAttribute("k", "1");
    other.AddSubItem("c").SetText("other");
    other.AddSubItem("d").AddSubItem("e");

    // The state is shared by the whole program, so it is set before each mix to get the same
    // draws.
    RandomState = 1;
    item.RandomMix(other);
    EXPECT_EQ(item.GetText(), "B");
    EXPECT_EQ(item.GetSubItemCount(), 1);
    EXPECT_EQ(item.GetSubItem(0).GetText(), "");
    EXPECT_EQ(item.GetAttribute("k"), "1");
    // The state afterwards depends on the number of draws. One draw more or less would shift every
    // later result for the same seed.
    EXPECT_EQ(RandomState, 3403800452u) << "five draws";

    RandomState = 1;
    // The seed is the same, but item now carries the result of the first mix. This time "d" is
    // taken over, together with its child "e".
    item.RandomMix(other);
    ASSERT_EQ(item.GetSubItemCount(), 2);
    EXPECT_EQ(item.GetSubItem(1).GetSubItemCount(), 1) << "it comes whole";
}

TEST(XMLDocument, LeavesTheOldFileWhenSavingFails)
{
    const TemporaryFolder folder;
    YXMLItem item("root");
    item.SetAttribute("a", "1");
    item.SaveToFile(folder / "plain");
    item.SaveCompressedToFile(folder / "compressed");
    const std::string plain = folder.Read("plain");
    const std::string compressed = folder.Read("compressed");

    // Makes both ways of saving fail. The bad child stands behind the root's start tag, so output
    // sent straight to the old file could already have replaced its contents.
    item.AddSubItem("");
    EXPECT_EQ(FailureOf([&] { item.SaveToFile(folder / "plain"); }), "0 XML entity cannot have empty name.");
    EXPECT_EQ(FailureOf([&] { item.SaveCompressedToFile(folder / "compressed"); }),
              "0 XML entity cannot have empty name.");
    // Two files means that the failed attempts left nothing of their own in the folder.
    EXPECT_EQ(folder.Count(), 2);
    EXPECT_EQ(folder.Read("plain"), plain);
    EXPECT_EQ(folder.Read("compressed"), compressed);

    YXMLItem loaded;
    loaded.LoadFromFile(folder / "plain");
    EXPECT_EQ(loaded.GetAttribute("a"), "1");
}
