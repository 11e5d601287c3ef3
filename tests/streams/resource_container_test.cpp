/*
 * Checks that a package of named resources reads the same after it was saved and loaded again, and
 * that a package whose numbers point outside its bytes is refused. The packages are put together
 * by hand from two lengths, an XML index and the data, so a test can state wrong numbers on
 * purpose. The container is filled from memory as well as from a stream, and both ways have to
 * agree.
 */
#include "streams/resource_container.h"
#include "streams/zlib_stream.h"
#include "tests/support/audio_files.h"
#include "tests/support/failure.h"

#include <gtest/gtest.h>

namespace {

// The lengths of index and data follow four zero bytes, so the index starts at byte 12. Offsets in
// the entries count from the first data byte behind the index.
std::string MakePackage(const std::string& entries, const std::string& data)
{
    const std::string index = "<any><resources>" + entries + "</resources></any>";
    return std::string(4, '\0') + LittleEndian(static_cast<uint32_t>(index.size())) +
           LittleEndian(static_cast<uint32_t>(data.size())) + index + data;
}

std::span<const uint8_t> AsBytes(const std::string& text)
{
    // The span only points into text, so the string has to outlive its use.
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

std::string ReadEntry(const YResourceContainer& container, const YString& id)
{
    std::string result;
    container.GetResource(id).Read([&](YStream& stream) { result = stream.ReadAllAsString(false).ToStdString(); });
    return result;
}

} // namespace

TEST(ResourceContainer, ReadsWhatItSaves)
{
    YMemoryStream deflated;
    YZLibStream deflater(deflated, YZLibStream::Direction::Compress);
    deflater.Write("compressed", 10);
    deflater.Terminate();
    deflated.Compact();
    // "plain" fills bytes 0 to 4, so the compressed entry starts at offset 5 and takes the
    // remaining data.size() - 5 bytes.
    const std::string data = "plain" + std::string(deflated.GetSharedBuffer().Bytes());
    const std::string package = MakePackage("<res id='x'/><resourceEq id=\"a\" offset=\"0\" size=\"5\"/>"
                                            "<RESOURCE id=\"b\" hotx=\"7\" offset=\"5\" size=\"" +
                                                std::to_string(data.size() - 5) +
                                                "\" compressed=\"1\"/><resource7 id=\"A\" offset=\"0\" size=\"1\"/>",
                                            data);
    // Ids are compared without regard to case, and the first entry wins: "A" has to give "plain"
    // from the entry "a", where the later entry "A" of size 1 would give "p".
    YResourceContainer original;
    original.ReadFromMemory(AsBytes(package));
    YMemoryStream file;
    original.Save(file);
    // Saving leaves the position at the end, where there is nothing to read.
    file.Seek(0, YStream::FromBeginning);
    YResourceContainer copy;
    copy.ReadFromStream(file);
    for (const YResourceContainer* container : {&original, &copy}) {
        EXPECT_EQ(ReadEntry(*container, "A"), "plain");
        EXPECT_EQ(ReadEntry(*container, "b"), "compressed");
        EXPECT_EQ(container->GetResource("b").GetItem().GetAttribute("hotx"), "7");
        EXPECT_FALSE(container->HasResource("x"));
        EXPECT_EQ(FailureOf([&] { container->GetResource("x"); }), "0 Cannot find requested resource (x).");
        // Attaching is refused for a compressed entry, while Read, used in ReadEntry, inflates it.
        EXPECT_EQ(FailureOf([&] { container->GetResource("b").AttachStream(); }),
                  "0 Attempt to attach compressed resource using memory-stream.");
    }
}

TEST(ResourceContainer, RefusesWhatLiesOutside)
{
    // The first entry ends at 4 + 2 = 6 of 5 bytes, and the second starts before the data. In the
    // third, 1 plus the largest 64-bit number would overflow, so a check that simply adds the two
    // could be passed. The cut at 40 falls into the index, which takes bytes 12 to 45. Then come a
    // data length with no data behind it and a file shorter than the 12 bytes of the header.
    const struct {
        std::string package, failure;
    } cases[] = {
        {MakePackage("<resource id=\"a\" offset=\"4\" size=\"2\"/>", "12345"), "256 Invalid file contents. "},
        {MakePackage("<resource id=\"a\" offset=\"-1\" size=\"2\"/>", "12345"), "256 Invalid file contents. "},
        {MakePackage("<resource id=\"a\" offset=\"1\" size=\"9223372036854775807\"/>", "12345"),
         "256 Invalid file contents. "},
        {MakePackage("", "12345").substr(0, 40), "256 Could not read required data from stream."},
        {std::string(8, '\0') + "\xFF\xFF\xFF\xFF", "256 Could not read required data from stream."},
        {"short", "256 Could not read required data from stream."},
    };
    for (const auto& [package, failure] : cases) {
        YResourceContainer container;
        // The name bytes is introduced because not every compiler lets a lambda capture a
        // structured binding directly.
        EXPECT_EQ(FailureOf([&, &bytes = package] { container.ReadFromMemory(AsBytes(bytes)); }), failure);
        YMemoryStream stream(YSharedBufferPtr(package.data(), static_cast<int64_t>(package.size())));
        EXPECT_EQ(FailureOf([&] { container.ReadFromStream(stream); }), failure);
    }
}
