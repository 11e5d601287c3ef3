/*
 * Feeds changed copies of small valid files to the readers of XML, sound, picture, package and
 * mask data, and accepts two outcomes: the reader returns or it throws a YException. A table pairs
 * a function that makes a whole file with one that reads it, and the parameterised test runs once
 * for each row. The first pass hands over the file unchanged, which has to be read. Later passes
 * draw their changes from a generator with a fixed seed, so a run can be repeated. Other exception
 * types are not caught, so they fail the test.
 */
#include "core/exception.h"
#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "streams/audio_sample.h"
#include "streams/memory_stream.h"
#include "streams/resource_container.h"
#include "streams/xml_item.h"
#include "tests/support/audio_files.h"

#include <algorithm>
#include <cstdlib>
#include <gtest/gtest.h>
#include <random>

// Damaged files may be refused or read, but nothing else. This is meant for the build with sanitizers, where a size
// that nobody checked ends the run. MUTATIONS in the environment sets the number for each reader.
extern "C" [[gnu::visibility("default")]] const char* __asan_default_options();
extern "C" const char* __asan_default_options()
{
    // AddressSanitizer asks this function for its options while the program starts, before main. A
    // single request above 600 MB then counts as an error, so a length taken unchecked from a
    // damaged header is noticed even where the machine could supply the memory.
    return "max_allocation_size_mb=600";
}

namespace {

// Plain function pointers are enough here, because the lambdas in the table capture nothing and
// convert to them.
struct Reader {
    const char* name;
    std::string (*makeFile)();
    void (*read)(YStream&);
};

std::string MakeDocument(bool isCompressed)
{
    YXMLItem item("root");
    // The sign in the value is saved as an escape, so changes can hit an entity too.
    item.SetAttribute("name", "a<b");
    item.SetText("some text");
    item.AddSubItem("child").AddSubItem("grandchild").SetAttributeInt("a", 5);
    YMemoryStream stream;
    if (isCompressed)
        item.SaveCompressed(stream);
    else
        item.Save(stream);
    // The block of a memory stream grows by doubling and can be longer than what was written.
    // Without this step the spare bytes would end up in the file.
    stream.Compact();
    return std::string(stream.GetSharedBuffer().Bytes());
}

void ReadDocument(YStream& stream)
{
    YXMLItem().LoadMaybeCompressed(stream);
}

std::string MakePNG()
{
    YPalette palette = {};
    YBitmap bitmap;
    bitmap.SetSizePalette(20, 10, palette);
    YMemoryStream stream;
    bitmap.SavePNG(stream);
    stream.Compact();
    return std::string(stream.GetSharedBuffer().Bytes());
}

// Packets of repeated indices into a map of two colours.
std::string MakeTGA()
{
    // Both lengths are passed because the literals contain zero bytes; a string made from the
    // pointer alone would stop at the first of them.
    return std::string("\0\1\x09\0\0\2\0\x20\0\0\0\0\x04\0\x04\0\x08\0", 18) + "BGRABGRA" +
           std::string("\x87\1\x83\0\3\1\0\1\0", 9);
}

std::string MakePackage()
{
    const std::string index = "<a><resources><resource id=\"a\" offset=\"2\" size=\"3\"/></resources></a>";
    // The entry takes bytes 2 to 4 of the five data bytes, "345". It ends exactly where the data
    // ends, so a larger offset or size in a changed copy reaches outside.
    return LittleEndian(0) + LittleEndian(static_cast<uint32_t>(index.size())) + LittleEndian(5) + index + "12345";
}

void ReadPackage(YStream& stream)
{
    YResourceContainer container;
    container.ReadFromStream(stream);
    // A change may have hit the id or the index, and then looking for "a" throws, which counts as
    // a refusal like the others.
    container.GetResource("a").Read([](YStream& entry) { entry.ReadAllAsString(false); });
}

std::string MakeMask()
{
    return LittleEndian(20) + LittleEndian(10) + std::string(12, '\0') + LittleEndian(1) + std::string(256, 'a') +
           LittleEndian(0) + LittleEndian(255) + "MASK";
}

// The loader is a template argument, so each instance is an ordinary function that fits
// Reader::read. The sample data is thrown away, since only the reading matters.
template<YAudioSampleData (*Load)(YStream&)>
void ReadSound(YStream& stream)
{
    Load(stream);
}

const Reader Readers[] = {
    {"XML", [] { return MakeDocument(false); }, ReadDocument},
    {"compressed XML", [] { return MakeDocument(true); }, ReadDocument},
    {"WAV", [] { return WaveFile(WaveFormat(1, 2, 16), std::string(400, 'a')); }, ReadSound<YAudioSampleData::LoadWAV>},
    {"AIFF", [] { return AIFFFile(AIFFChunk("COMM", AIFFFormat(2, 24)) + AIFFSamples(std::string(300, 'a'))); },
     ReadSound<YAudioSampleData::LoadAIFF>},
    {"yaf",
     [] {
         return YAFFile(2, 3, 0x3F800000, {1, 2, 3, 4, 5, 6});
     },
     ReadSound<YAudioSampleData::LoadYAF>},
    {"FLAC", [] { return FLACFile(16, std::vector<int32_t>(300, 1234)); }, ReadSound<YAudioSampleData::LoadFLAC>},
    {"MP3", [] { return MP3Frames(3); }, ReadSound<YAudioSampleData::LoadMP3>},
    {"PNG", MakePNG, [](YStream& stream) { YBitmap().LoadPNG(stream); }},
    {"TGA", MakeTGA, [](YStream& stream) { YBitmap().LoadTGA(stream, false); }},
    {"package", MakePackage, ReadPackage},
    {"mask", MakeMask, [](YStream& stream) { YAlphaMask().Load(stream); }},
    {"MP3 in WAV", [] { return WaveFile(WaveFormat(0x55, 2, 0), MP3Frames(2)); }, ReadSound<YAudioSampleData::LoadMP3>},
};

// Takes remainders of mt19937 and no standard distribution, because the standard fixes the numbers
// of the former but leaves those of the latter to each library.
class Mutator {
public:
    explicit Mutator(unsigned seed) : random_(seed) {}

    std::string Mutate(std::string file)
    {
        // Makes one to three changes. A cut at place 0 empties the file, and the loop must stop
        // there, because Change would then call Below(0) and divide by zero.
        for (size_t changes = 1 + Below(3); changes > 0 && !file.empty(); --changes)
            Change(file);
        return file;
    }

private:
    size_t Below(size_t limit) { return random_() % limit; }

    void Change(std::string& file)
    {
        // Headers matter most.
        const size_t place = Below(Below(2) ? file.size() : std::min<size_t>(file.size(), 64));
        // As place lies before the end, at least one byte is left: in a file of 20 bytes with
        // place 18, the length is 1 or 2.
        const size_t length = std::min(file.size() - place, 1 + Below(16));
        switch (Below(6)) {
        case 0:
            file.resize(place);
            break;
        case 1:
            // The shift binds tighter than the exclusive or, so exactly one bit flips.
            file[place] = static_cast<char>(file[place] ^ 1 << Below(8));
            break;
        case 2:
            file.insert(place, file.substr(place, length));
            break;
        case 3:
            file.erase(place, length);
            break;
        // Two of the six draws, 4 and 5, land here, so lengths are overwritten twice as often as
        // any other change is made.
        default: {
            // The values near the top wrap around when a small header size is added in 32 bits:
            // -8u + 8 gives 0, and -9u + 8 gives 0xFFFFFFFF.
            static constexpr uint32_t sizes[] = {0, -1u, -8u, -9u, 0x7FFFFFFF, 0x10000};
            const uint32_t size = sizes[Below(std::size(sizes))];
            const std::string bytes = Below(2) ? LittleEndian(size) : BigEndian(size);
            // With fewer than four bytes left, those are replaced by four, and the file grows by
            // up to three.
            file.replace(place, std::min<size_t>(4, file.size() - place), bytes);
        }
        }
    }

    std::mt19937 random_;
};

class MutatedFiles : public testing::TestWithParam<Reader> {};

} // namespace

TEST_P(MutatedFiles, AreReadOrRefused)
{
    const char* wish = std::getenv("MUTATIONS");
    // The number includes the pass with the whole file, so 3000 means 2999 mutated copies.
    const int count = wish ? std::atoi(wish) : 3000;
    const std::string file = GetParam().makeFile();
    // Each reader starts with the same seed. The generator runs on from pass to pass, so repeating
    // pass i needs all the passes before it.
    Mutator mutator(1);
    for (int i = 0; i < count; ++i) {
        const std::string mutated = i ? mutator.Mutate(file) : file;
        YMemoryStream stream(YSharedBufferPtr(mutated.data(), static_cast<int64_t>(mutated.size())));
        try {
            GetParam().read(stream);
        } catch (const YException& exception) {
            // If the whole file is refused, the later passes would prove nothing, so the test ends
            // here. For any other pass a refusal is fine.
            ASSERT_NE(i, 0) << "the whole file is refused: " << exception.message.ToStdString();
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Readers, MutatedFiles, testing::ValuesIn(Readers), [](const auto& reader) {
    // GoogleTest takes no spaces in the names of parameterised tests, so "MP3 in WAV" becomes
    // "MP3_in_WAV". Names in the table must still differ after that.
    std::string name = reader.param.name;
    std::replace(name.begin(), name.end(), ' ', '_');
    return name;
});
