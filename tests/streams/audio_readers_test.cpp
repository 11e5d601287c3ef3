/*
 * Builds small WAV, AIFF, YAF, FLAC and MPEG files in memory, loads them and compares samples,
 * rates, source depth and failures with known results. A test joins chunks made by the support
 * functions, and Load hands the bytes to the static loader under test. Channel then copies one
 * channel for comparing, while FailureOfLoading keeps only the text of the failure: a number, a
 * space and the message, or "nothing" where loading succeeds. The last test writes real files and
 * lets LoadAudioFile choose the reader by their extension.
 */
#include "streams/audio_sample.h"
#include "streams/memory_stream.h"
#include "tests/support/audio_files.h"
#include "tests/support/failure.h"
#include "tests/support/temporary_folder.h"

#include <gtest/gtest.h>

using Sample = YAudioSampleData;

namespace {

// The loader comes as a function pointer, so one helper serves the five formats. The size is
// passed along with the data because the files contain zero bytes.
Sample Load(Sample (*load)(YStream&), const std::string& file)
{
    YMemoryStream stream(YSharedBufferPtr(file.data(), static_cast<int64_t>(file.size())));
    return load(stream);
}

// The loaded sample is dropped; a file that loads gives "nothing".
std::string FailureOfLoading(Sample (*load)(YStream&), const std::string& file)
{
    return FailureOf([&] { Load(load, file); });
}

// Relies on each channel lying in one run of GetLength() floats, apart from the others.
std::vector<float> Channel(const Sample& sample, int channel)
{
    const float* first = sample.GetChannel(channel);
    // The braces choose the vector's iterator constructor, as pointers cannot become float
    // elements.
    return {first, first + sample.GetLength()};
}

using Floats = std::vector<float>;

} // namespace

TEST(AudioReaders, ConvertEveryDepthOfWAV)
{
    const struct {
        // 1 marks integer samples and 3 floating-point ones.
        uint32_t tag;
        uint32_t bits;
        // Needs an explicit length, since a plain literal would end at its first zero byte.
        std::string samples;
        // The largest positive number maps to exactly 1, so the lowest one may fall just below -1:
        // 16 bits give -32768 / 32767 = -1.0000305. Eight-bit samples are unsigned with their zero
        // at 0x7F, so 0x80 gives 1 / 127 = 0.0078740 and 0x00 gives -1.
        Floats values;
    } cases[] = {
        {1, 8, std::string("\x7F\x80\x00", 3), {0, 0.0078740f, -1}},
        {1, 16, std::string("\xFF\x7F\x00\x80", 4), {1, -1.0000305f}},
        {1, 24, std::string("\xFF\xFF\x7F\x00\x00\x80", 6), {1, -1.0000001f}},
        {1, 32, std::string("\xFF\xFF\xFF\x7F\x00\x00\x00\xC0", 8), {1, -0.5f}},
        // Not a number, and infinity.
        {3, 32, std::string("\x00\x00\x00\x3F\x00\x00\xC0\x7F\x00\x00\x80\xFF", 12), {0.5f, 0, 0}},
    };
    for (const auto& [tag, bits, samples, values] : cases) {
        const Sample sample = Load(Sample::LoadWAV, WaveFile(WaveFormat(tag, 1, bits), samples));
        const Floats read = Channel(sample, 0);
        // Has to stop the test on a mismatch, because the loop below indexes values by the size of
        // read.
        ASSERT_EQ(read.size(), values.size()) << bits;
        // The tolerance is a little more than one float step above 1, about 1.2e-7.
        for (size_t i = 0; i < read.size(); ++i)
            EXPECT_NEAR(read[i], values[i], 1.5e-7) << bits << " bits, sample " << i;
        EXPECT_EQ(sample.GetSourceBits(), static_cast<int>(bits));
    }
    // The tag 0xFFFE leaves the real format to the extension behind the usual fields. The two-byte
    // 3 in there plays the part of tag 3 above, so the samples are read as floats.
    const std::string longFormat = WaveFormat(0xFFFE, 1, 32) + LittleEndian(22, 2) + LittleEndian(32, 2) +
                                   LittleEndian(4) + LittleEndian(3, 2) +
                                   std::string("\0\0\0\0\x10\0\x80\0\0\xAA\0\x38\x9B\x71", 14);
    // "more" makes the format chunk four bytes longer than the reader needs. They have to be
    // skipped, or the data chunk would not be found.
    const Sample extensible = Load(Sample::LoadWAV, WaveFile(longFormat + "more", std::string("\0\0\0\x3F", 4)));
    EXPECT_EQ(Channel(extensible, 0), Floats({0.5f}));
    EXPECT_TRUE(extensible.IsSourceFloat());
    // The start of the identifier still fits and only its last byte differs, so it has to be
    // compared to the end.
    EXPECT_EQ(FailureOfLoading(Sample::LoadWAV, WaveFile(longFormat.substr(0, 39) + "?", "abcd")),
              "256 Invalid file contents. Invalid WAVe file format tag contents.");

    // Samples of the two channels alternate: the frames are 7F 80 and 7F 81, and the fifth byte,
    // half a frame, is dropped. 0x81 gives 2 / 127 = 0.0157480.
    const Sample stereo = Load(Sample::LoadWAV, WaveFile(WaveFormat(1, 2, 8, 96000), "\x7F\x80\x7F\x81\x7F"));
    EXPECT_EQ(stereo.GetChannels(), 2);
    EXPECT_EQ(stereo.GetSampleRate(), 96000);
    EXPECT_EQ(Channel(stereo, 0), Floats({0, 0}));
    EXPECT_EQ(Channel(stereo, 1), Floats({0.0078740157f, 0.0157480314f}));
}

TEST(AudioReaders, RefuseDamagedWAV)
{
    const std::string format = WaveFormat(1, 1, 16);
    // The RIFF length is zero here, and the first check below still loads, so the reader does not
    // depend on it.
    const std::string header = "RIFF" + LittleEndian(0) + "WAVE";
    const std::string fmt = WaveChunk("fmt ", format);
    const std::string data = WaveChunk("data", "ab");
    // An unknown chunk is skipped. Its five bytes are an odd number, so a pad byte follows, here
    // "x", and "fmt " is met only if that is skipped too.
    EXPECT_EQ(FailureOfLoading(Sample::LoadWAV, header + WaveChunk("LIST", "12345") + "x" + fmt + data), "nothing");

    // Chunks are read in order, so data in front of the format counts as a missing format. The
    // length -8u is 4294967288; taken as a signed 32-bit step it would lead back over the chunk's
    // own eight-byte header, and -9u would do the same once padded to an even number. Both have to
    // end in a failure instead of reading the same chunk forever. The length 0x7FFFFFFF promises
    // far more sound than the two bytes that follow.
    const struct {
        std::string file;
        const char* failure;
    } cases[] = {
        {"RIFF", "No WAVe header found."},
        {"RIFX" + header.substr(4), "The stream is not a RIFF standard file."},
        {"RIFF    WAVX", "Note a WAVe file."},
        {header + fmt, "No chunk identifier found."},
        {header + data, "No format chunk found."},
        {header + "fmt " + LittleEndian(-8u) + format + data, "No format chunk found."},
        {header + "LIST" + LittleEndian(-9u) + fmt + data, "No unknown chunk length found."},
        {header + "LIST", "No unknown chunk length found."},
        {header + fmt + "data", "No data chunk length found."},
        {header + fmt + "data" + LittleEndian(0), "Invalid data chunk length."},
        {header + fmt + "data" + LittleEndian(0x7FFFFFFF) + "ab", "Could not load WAV samples."},
        {WaveFile(WaveFormat(0x55, 1, 16), "ab"), "Invalid WAVe file format tag contents."},
        {WaveFile(WaveFormat(1, 0, 16), "ab"), "Invalid WAVe file format tag contents."},
        {WaveFile(WaveFormat(1, 9, 16), "ab"), "Invalid WAVe file format tag contents."},
        {WaveFile(WaveFormat(1, 1, 7), "ab"), "Invalid WAVe file format tag contents."},
        {WaveFile(WaveFormat(1, 1, 16, 0x80000000), "ab"), "Invalid WAVe file format tag contents."},
    };
    // The table leaves out the beginning that these messages share.
    for (const auto& [file, failure] : cases)
        EXPECT_EQ(FailureOfLoading(Sample::LoadWAV, file), std::string("256 Invalid file contents. ") + failure);
    // Twelve bits pass the check of the format that stops 7 bits above, and fail later with
    // another number and text.
    EXPECT_EQ(FailureOfLoading(Sample::LoadWAV, WaveFile(WaveFormat(1, 1, 12), "ab")), "0 Invalid source bitrate.");
}

TEST(AudioReaders, ReadAIFF)
{
    // Big-endian samples: 0x7FFF is the largest and gives 1, while 0xC000 is -16384 and gives
    // -16384 / 32767 = -0.500015, hence the wider tolerance below.
    const std::string samples = AIFFSamples(std::string("\x7F\xFF\xC0\x00", 4));
    const std::string format = AIFFChunk("COMM", AIFFFormat(1, 16));
    // The "NAME" chunk in front is not needed for the sound and has to be skipped.
    const Sample sample = Load(Sample::LoadAIFF, AIFFFile(AIFFChunk("NAME", "abc") + format + samples));
    EXPECT_EQ(sample.GetSampleRate(), 44100);
    EXPECT_NEAR(sample.GetChannel(0)[0], 1, 1e-6);
    EXPECT_NEAR(sample.GetChannel(0)[1], -0.5, 1e-4);
    // Bytes are signed in AIFF. With the top bit flipped, 0xFF and 0x00 become the 0x7F and 0x80
    // of an 8-bit WAV file, and so give the same 0 and 1 / 127.
    const Sample bytes = Load(Sample::LoadAIFF, AIFFFile(AIFFChunk("COMM", AIFFFormat(1, 8, 0x400D, 0xAC450000)) +
                                                         AIFFSamples(std::string("\xFF\x00", 2))));
    EXPECT_EQ(Channel(bytes, 0), Floats({0, 0.0078740157f}));
    // The rate is stored as an 80-bit float. Exponent 0x400D means 2 to the 14th, so the mantissa
    // 0xAC450000 stands for 44101 / 2 = 22050.5, which is rounded up, not cut to 22050.
    EXPECT_EQ(bytes.GetSampleRate(), 22051);

    const std::string noStandard = "256 Invalid file contents. The stream is not an AIFF standard file.";
    const std::string shortRead = "256 Could not read required data from stream.";
    const std::string noSamples = "256 Invalid file contents. Could not load AIFF samples.";
    // A file that ends before its samples is a short read, and so is one whose chunk length leads
    // past the end. Channel counts of 0 and 9, a depth of 7 bits and impossible rates are refused
    // as not standard: the exponent 0x7FFF belongs to infinity, and 0xC00E has the sign bit set.
    // "SSND" starts with an offset to the first sample; both -4u and 5 point outside the four
    // bytes that follow.
    const struct {
        std::string file;
        std::string failure;
    } cases[] = {
        {"RIFF", noStandard},
        {"FORM    AIFC", noStandard},
        {AIFFFile(format), shortRead},
        {AIFFFile("NAME" + BigEndian(-8u) + format + samples), shortRead},
        {AIFFFile("COMM" + BigEndian(17) + AIFFFormat(1, 16) + samples), shortRead},
        {AIFFFile(AIFFChunk("COMM", AIFFFormat(0, 16)) + samples), noStandard},
        {AIFFFile(AIFFChunk("COMM", AIFFFormat(9, 16)) + samples), noStandard},
        {AIFFFile(AIFFChunk("COMM", AIFFFormat(1, 7)) + samples), noStandard},
        {AIFFFile(AIFFChunk("COMM", AIFFFormat(1, 16, 0x7FFF)) + samples), noStandard},
        {AIFFFile(AIFFChunk("COMM", AIFFFormat(1, 16, 0xC00E)) + samples), noStandard},
        {AIFFFile(format + "SSND" + BigEndian(0x7FFFFFF0) + BigEndian(0) + BigEndian(0) + "ab"), noSamples},
        {AIFFFile(format + AIFFChunk("SSND", BigEndian(-4u) + BigEndian(0) + "abcd")), noSamples},
        {AIFFFile(format + AIFFChunk("SSND", BigEndian(5) + BigEndian(0) + "abcd")), noSamples},
    };
    for (const auto& [file, failure] : cases)
        EXPECT_EQ(FailureOfLoading(Sample::LoadAIFF, file), failure) << file;
}

TEST(AudioReaders, ReadYAF)
{
    constexpr int32_t full = 2147483647;
    // The bits of the float 1. The pattern 0x7F800000 used below is infinity, which the header
    // check refuses.
    constexpr uint32_t one = 0x3F800000;
    // Two channels of three samples, stored one whole channel after the other and not alternating
    // as in WAV: full, 0, -full belong to the first.
    const Sample sample = Load(Sample::LoadYAF, YAFFile(2, 3, one, {full, 0, -full, 0, full, 0}));
    EXPECT_EQ(Channel(sample, 0), Floats({1, 0, -1}));
    EXPECT_EQ(Channel(sample, 1), Floats({0, 1, 0}));
    EXPECT_EQ(sample.GetSampleRate(), 48000);

    const std::string prefix = "256 Invalid file contents. ";
    EXPECT_EQ(FailureOfLoading(Sample::LoadYAF, "YAF1"), prefix + "No YAF header found.");
    // Nine channels, no samples, and an infinite value are each enough to refuse the header.
    for (const std::string& file : {YAFFile(9, 1, one, {0}), YAFFile(1, 0, one, {0}), YAFFile(1, 1, 0x7F800000, {0})})
        EXPECT_EQ(FailureOfLoading(Sample::LoadYAF, file), prefix + "Invalid YAF header.");
    // Eight channels of 0x7FFFFFFF samples make 17179869176 values, which would wrap to -8 in 32
    // bits. The size has to fail as an ordinary exception, whatever the header claims.
    EXPECT_EQ(FailureOfLoading(Sample::LoadYAF, YAFFile(8, 0x7FFFFFFF, one, {0})), prefix + "Could not load samples.");
}

TEST(AudioReaders, ReadFLACOfEveryDepth)
{
    for (const unsigned bits : {8u, 12u, 16u, 20u, 24u}) {
        // For 8 bits top is 127 and full is 127 / 128 = 0.9921875. Here the divisor is the power
        // of two, so the largest sample stays below 1, unlike in WAV files.
        const int32_t top = (1 << (bits - 1)) - 1;
        const double full = static_cast<double>(top) / (top + 1);
        const Sample sample = Load(Sample::LoadFLAC, FLACFile(bits, {top, 0, -top, 0}));
        // Stops the test here, because the samples are indexed below.
        ASSERT_EQ(sample.GetLength(), 4) << bits;
        EXPECT_NEAR(sample.GetChannel(0)[0], full, 2e-7) << bits;
        EXPECT_NEAR(sample.GetChannel(0)[2], -full, 2e-7) << bits;
        EXPECT_EQ(sample.GetSourceBits(), static_cast<int>(bits));
    }
    EXPECT_EQ(FailureOfLoading(Sample::LoadFLAC, FLACFile(16, {1, 2}, 8000)), "0 Could not load flac file.");
    EXPECT_EQ(FailureOfLoading(Sample::LoadFLAC, "no sound"), "0 Could not load flac file.");

    // The header promises two channels, the frames carry one.
    std::string file = FLACFile(16, {1, 2, 3});
    // Byte 20 holds the channel count less one in its bits 1 to 3. Setting bit 1 turns 0 into 1,
    // which means two channels.
    file[20] = static_cast<char>(file[20] | 2);
    EXPECT_EQ(FailureOfLoading(Sample::LoadFLAC, file), "0 Could not load flac file.");
    // More sound than memory should hold.
    file = FLACFile(16, {1, 2, 3});
    // The low four bits of byte 21 are the top of the 36-bit sample count, so this bit adds
    // 4294967296 samples.
    file[21] = static_cast<char>(file[21] | 1);
    EXPECT_EQ(FailureOfLoading(Sample::LoadFLAC, file), "0 Could not load flac file.");
}

TEST(AudioReaders, ReadMPEGToItsEnd)
{
    const Sample whole = Load(Sample::LoadMP3, MP3Frames(100));
    // A frame holds 1152 samples, and 100 frames give 115200: nothing is cut at the beginning or
    // the end.
    EXPECT_EQ(whole.GetLength(), 115200);
    EXPECT_EQ(whole.GetChannels(), 2);
    EXPECT_EQ(whole.GetSampleRate(), 44100);

    // The last of the ten header bytes is the size, 10, which counts only the zeros that follow
    // the header.
    const std::string tag = "ID3" + std::string("\x04\x00\x00\x00\x00\x00\x0A", 7) + std::string(10, '\0');
    const std::string frames = MP3Frames(10);
    // The third byte says that two more header bytes, the dots, come before the sound. The older
    // layout on the next line has no such count, so its fields must be recognised one by one.
    const std::string packet = std::string("\x80\x00\x02..", 5) + frames;
    const std::string oldPacket = std::string("\xFF\xFF\x60\x20\x21\x00\x01\x00\x01", 9) + frames;
    // Wraps contents as the only sound packet of an MPEG program stream: pack header, system
    // header, packet and end code. The packet length takes two bytes, so contents must stay below
    // 65536 bytes.
    const auto program = [](const std::string& pack, const std::string& contents) {
        return std::string("\0\0\1\xBA", 4) + pack + std::string("\0\0\1\xBB\0\2..", 8) + std::string("\0\0\1\xC0", 4) +
               BigEndian(static_cast<uint32_t>(contents.size()), 2) + contents + std::string("\0\0\1\xB9", 4);
    };
    const struct {
        const char* name;
        std::string file;
        // Ten frames give 11520. The five frames behind the WAV data chunk must not be counted,
        // which would give 17280. Where the layout changes from stereo to mono, the 20 frames all
        // count and the first layout decides the channels. In the film, the low three bits of 0xFA
        // announce the two stuffing bytes behind it.
        int length;
        int channels;
    } cases[] = {
        {"behind zeros", std::string(200, '\0') + frames, 11520, 2},
        {"behind a tag", tag + frames, 11520, 2},
        {"in a WAV file", WaveFile(WaveFormat(0x55, 2, 0), frames) + MP3Frames(5), 11520, 2},
        {"behind INFO", "INFO" + BigEndian(3) + "abc" + frames, 11520, 2},
        {"mono", MP3Frames(10, true), 11520, 1},
        {"two layouts", MP3Frames(10) + MP3Frames(10, true), 23040, 2},
        {"in a film", program(std::string("\x44.........", 9) + "\xFA..", packet), 11520, 2},
        {"in an old film", program(std::string("\x21.......", 8), oldPacket), 11520, 2},
    };
    for (const auto& [name, file, length, channels] : cases) {
        Sample sample;
        // The loader runs inside FailureOf, so that a failing case is reported by name and the
        // others still run.
        EXPECT_EQ(FailureOf([&, &file = file] { sample = Load(Sample::LoadMP3, file); }), "nothing") << name;
        EXPECT_EQ(sample.GetLength(), length) << name;
        EXPECT_EQ(sample.GetChannels(), channels) << name;
    }

    const std::string prefix = "256 Invalid file contents. ";
    EXPECT_EQ(FailureOfLoading(Sample::LoadMP3, "no sound at all"), prefix + "Error initializing MPEG decoder.");
    EXPECT_EQ(FailureOfLoading(Sample::LoadMP3, std::string("\0\0\1\xBA", 4)), prefix + "MPEG stream header error.");
    EXPECT_EQ(FailureOfLoading(Sample::LoadMP3, "RIFF    WAVEfmt " + LittleEndian(-8u)),
              prefix + "Invalid MPEG header in WAVe file.");
}

TEST(AudioFile, IsReadByItsExtension)
{
    const TemporaryFolder folder;
    const std::string wave = WaveFile(WaveFormat(1, 1, 16), "abcd");
    // No "COMM" chunk is passed in here, and the six bytes still come out as three samples below.
    const std::string aiff = AIFFFile(AIFFSamples("abcdef"));
    folder.Write("a.WAV", wave);
    folder.Write("a.aiffx", aiff);
    folder.Write("a.wave", wave);
    folder.Write("a.sound", MP3Frames(2));
    // The extension decides, not the contents: AIFF data under this name goes to the WAV reader
    // and fails there.
    folder.Write("wrong.wav", aiff);
    folder.Write("text.txt", "text");
    folder.Write("empty.aif", AIFFFile(AIFFSamples("")));

    Sample sample;
    sample.SetName("mine");
    // The order matters: a.aiffx comes last, and its length of 3 is what must remain after the
    // failures below.
    const std::pair<const char*, int> sounds[] = {{"a.WAV", 2}, {"a.wave", 2}, {"a.sound", 2304}, {"a.aiffx", 3}};
    for (const auto& [name, length] : sounds) {
        LoadAudioFile(sample, folder / name);
        EXPECT_EQ(sample.GetLength(), length) << name;
    }

    const std::string path = (folder / "text.txt").ToStdString();
    const std::pair<const char*, std::string> failures[] = {
        {"wrong.wav", "256 Invalid file contents. The stream is not a RIFF standard file."},
        {"text.txt", "0 Unknown audio format " + path + "."},
        {"empty.aif", "0 Empty audio file."},
    };
    for (const auto& [name, failure] : failures)
        EXPECT_EQ(FailureOf([&, name = name] { LoadAudioFile(sample, folder / name); }), failure);
    // A failed load leaves the earlier sound in place, and neither success nor failure touches the
    // name.
    EXPECT_EQ(sample.GetLength(), 3);
    EXPECT_EQ(sample.GetName(), "mine");
}
