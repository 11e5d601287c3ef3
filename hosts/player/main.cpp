// Plays a sound through the built plug-in, as a host would, and tells what became of it.

#include "core/byte_order.h"
#include "core/file.h"
#include "core/format.h"
#include "core/path.h"
#include "hosts/player/editor_window.h"
#include "hosts/player/loudness.h"
#include "hosts/player/mix.h"
#include "hosts/player/vst2_instance.h"
#include "platform/files.h"
#include "streams/audio_sample.h"
#include "streams/replacing_file.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <stdexcept>
#include <unistd.h>

namespace {

constexpr int BlockLength = 512;
constexpr int OutputGain = 1;            // the first thing that people turn: at 0 dB a mix stays nearly as it is
// The range spans 48 dB: 0.5625 * 48 - 24 = 3.
constexpr float ThreeDecibels = 0.5625F; // between -24 and 24
constexpr int LowestRate = 8000;
// Leaves 4095 bytes below the 32-bit limit for the headers, which take far less.
constexpr int64_t LargestResult = 0xFFFFF000;        // WAV files count their bytes in 32 bits
constexpr const char* Software = "YCrestura player"; // tells our files from others

void Print(const YString& text)
{
    std::puts(platform::ToFileName(text).c_str()); // names as they are
}

// --- Files

void WriteNumber(YStream& stream, uint32_t value, int bytes = 4)
{
    // The lowest byte comes first, so writing two bytes keeps the lower half of the value: 3
    // becomes 03 00.
    stream.Write(ToLittleEndian(value).data(), bytes);
}

// All sizes are worked out beforehand, so the file is written in one go from front to back. The
// caller makes sure that they fit into 32 bits.
void SaveWAV(const YString& path, const YAudioSampleData& sound)
{
    const auto channels = static_cast<uint32_t>(sound.GetChannels());
    const auto rate = static_cast<uint32_t>(sound.GetSampleRate());
    // Room for at least one closing zero, rounded to an even length as RIFF wants: 16 characters
    // give 18 bytes, and 17 would give 18 as well.
    const uint32_t textSize = (static_cast<uint32_t>(std::strlen(Software)) + 2) & ~1u;
    const uint32_t dataSize = static_cast<uint32_t>(sound.GetLength()) * channels * 4;
    YReplacingFile file(path);
    file.Write("RIFF", 4);
    // What follows this number: "WAVE" with 4 bytes, the format chunk with 8 + 18, the list chunk
    // with 20 and the text, and the data chunk's 8 bytes with its samples.
    WriteNumber(file, 4 + 26 + 20 + textSize + 8 + dataSize);
    file.Write("WAVEfmt ", 8);
    WriteNumber(file, 18);
    WriteNumber(file, 3, 2); // floating point
    WriteNumber(file, channels, 2);
    WriteNumber(file, rate);
    // Bytes per second: 48000 Hz in stereo gives 384000.
    WriteNumber(file, rate * channels * 4);
    WriteNumber(file, channels * 4, 2);
    WriteNumber(file, 32, 2);
    // The format chunk's extension is empty, but its size belongs to the 18 bytes.
    WriteNumber(file, 0, 2);
    file.Write("LIST", 4);
    // "INFO", "ISFT" and the text's size take 4 bytes each.
    WriteNumber(file, 12 + textSize);
    file.Write("INFOISFT", 8);
    WriteNumber(file, textSize);
    std::string text = Software;
    // Fills up with zeros to the size announced above.
    text.resize(textSize);
    file.Write(text.data(), static_cast<int>(textSize));
    file.Write("data", 4);
    WriteNumber(file, dataSize);
    // Samples of one moment stand together: left, right, left, right.
    for (int i = 0; i < sound.GetLength(); ++i) {
        for (int channel = 0; channel < sound.GetChannels(); ++channel)
            file.Write(sound.GetChannel(channel) + i, 4);
    }
    file.Commit();
}

bool IsOurs(const YString& path)
{
    YStdFileStream file(path, YFileMode::Read);
    // SaveWAV puts its text 58 bytes into the file, so the first 128 bytes contain it whole.
    char start[128] = {};
    const int count = file.Read(start, sizeof start);
    // A negative count would turn into a huge length, so it counts as nothing read.
    return std::string_view(start, static_cast<size_t>(std::max(count, 0))).find(Software) != std::string_view::npos;
}

// --- Sound

YAudioSampleData Load(const YString& path)
{
    if (!PathExists(path))
        throw YException(Format("{0} isn't there.", path));
    YAudioSampleData sound;
    // The loader's own message is kept, but gets the path and the playable formats around it.
    try {
        LoadAudioFile(sound, path);
    } catch (const YException& failure) {
        throw YException(
            Format("{0} can't be played. {1} WAV, AIFF, FLAC and MP3 files can be played.", path, failure.message));
    }
    if (sound.GetLength() == 0)
        throw YException(Format("{0} is empty.", path));
    // Play and the plug-in's host side work with two channels at most.
    if (sound.GetChannels() > 2)
        throw YException(
            Format("{0} has {1} channels. Only mono and stereo can be played.", path, sound.GetChannels()));
    if (sound.GetSampleRate() < LowestRate)
        throw YException(Format("{0} has a sample rate of {1} Hz. Only {2} Hz and more can be played.", path,
                                YString::FromDouble(sound.GetSampleRate(), 0), LowestRate));
    // The result has the source's length and 4 bytes per sample, so the limit can be checked
    // before anything is played. In stereo it allows 536870400 samples per channel. Counting in 64
    // bits keeps the product from overflowing.
    if (int64_t{4} * sound.GetLength() * sound.GetChannels() > LargestResult)
        throw YException(Format("{0} is too long.", path));
    return sound;
}

YAudioSampleData MakeMix()
{
    YAudioSampleData mix;
    // 480000 samples at 48000 Hz are ten seconds.
    mix.SetFormat(2, 48000, 480000, true);
    YTestMix(48000).Fill(mix.GetChannel(0), mix.GetChannel(1), mix.GetLength());
    return mix;
}

class Progress {
public:
    void Show(double part)
    {
        const int percent = static_cast<int>(100 * part);
        // Writes to a terminal only, and only when another step of 5 percent is reached: 7 after 5
        // shows nothing, 10 does.
        if (!isatty(STDERR_FILENO) || percent / 5 == shown_ / 5)
            return;
        shown_ = percent;
        std::fprintf(stderr, "\rplaying %d%%", percent);
    }
    ~Progress()
    {
        // Blanks the line, so that the report or an error message starts on an empty one. When
        // nothing was shown, nothing needs blanking.
        if (shown_ >= 0)
            std::fputs("\r             \r", stderr);
    }

private:
    // A step below 0, so that 0 percent is shown as well.
    int shown_ = -5;
};

struct Played {
    YAudioSampleData sound;
    int latency;
    double seconds; // spent inside the plug-in
};

// The result has the source's length and stands in line with it.
Played Play(VST2Instance& plugin, const YAudioSampleData& source)
{
    using Clock = std::chrono::steady_clock;
    const int channels = source.GetChannels();
    const int length = source.GetLength();
    // Rate, block size and channels are settled before the plug-in becomes active.
    plugin.Dispatch(vst2::SetSampleRate, 0, 0, nullptr, static_cast<float>(source.GetSampleRate()));
    plugin.Dispatch(vst2::SetBlockSize, 0, BlockLength);
    if (!plugin.SetChannels(channels))
        throw YException("The plug-in refuses the sound's channels.");
    plugin.Dispatch(vst2::SetActive, 0, 1);

    // Read after the activation, since each of the settings above may change it.
    Played played{{}, plugin.GetLatency(), 0};
    played.sound.SetFormat(channels, source.GetSampleRate(), length, true);
    Progress progress;
    // Runs on past the end by the latency, with silence as input, to get the held-back samples
    // out. With 1000 samples and a latency of 100, blocks start at 0, 512 and 1024, and the last
    // sample comes out at 1099.
    for (int start = 0; start < length + played.latency; start += BlockLength) {
        float in[2][BlockLength] = {};
        float out[2][BlockLength] = {};
        float* inputs[] = {in[0], in[1]};
        float* outputs[] = {out[0], out[1]};
        for (int channel = 0; channel < channels; ++channel) {
            for (int i = 0; i < BlockLength && start + i < length; ++i)
                in[channel][i] = source.GetChannel(channel)[start + i];
        }
        // Only the plug-in's own work is timed, not the copying around it.
        const auto before = Clock::now();
        plugin.Process(inputs, outputs, BlockLength);
        played.seconds += std::chrono::duration<double>(Clock::now() - before).count();
        for (int i = 0; i < BlockLength; ++i) {
            // With a latency of 100, output sample 100 belongs to place 0. What comes before that
            // or behind the source's end is thrown away.
            const int place = start + i - played.latency;
            for (int channel = 0; place >= 0 && place < length && channel < channels; ++channel)
                played.sound.GetChannel(channel)[place] = out[channel][i];
        }
        progress.Show(static_cast<double>(start) / length);
    }
    plugin.Dispatch(vst2::SetActive, 0, 0);
    return played;
}

// --- Report

YString FormatLevel(double level, const YString& unit)
{
    // Catches minus infinity too, which both measurements give for silence.
    if (level < -150)
        return "silence";
    // -0.04 would otherwise appear as "-0.0".
    if (std::abs(level) < 0.05)
        level = 0; // without a sign
    return YString::FromDouble(level, 1) + " " + unit;
}

void Report(const YString& name, const YAudioSampleData& source, const Played& played)
{
    // The second pointer is null for mono. The measurements don't touch it, as they get a channel
    // count of 1.
    const float* before[] = {source.GetChannel(0), source.GetChannels() > 1 ? source.GetChannel(1) : nullptr};
    const float* after[] = {played.sound.GetChannel(0),
                            source.GetChannels() > 1 ? played.sound.GetChannel(1) : nullptr};
    const int channels = source.GetChannels();
    const int length = source.GetLength();
    const double rate = source.GetSampleRate();
    const double seconds = length / rate;
    Print(Format("{0}   {1}:{2:02}, {3} kHz, {4}", name, static_cast<int>(seconds) / 60, static_cast<int>(seconds) % 60,
                 YString::FromDouble(rate / 1000, 1), YString(channels == 1 ? "mono" : "stereo")));
    Print(Format("latency    {0} ms", YString::FromDouble(1000 * played.latency / rate, 1)));
    Print(Format("peak       {0} -> {1}", FormatLevel(MeasurePeak(before, channels, length), "dB"),
                 FormatLevel(MeasurePeak(after, channels, length), "dB")));
    // A shorter sound fills no block of 400 ms and would pass for silence.
    if (seconds >= ShortestLoudness)
        Print(Format("loudness   {0} -> {1}", FormatLevel(MeasureLoudness(before, channels, length, rate), "LUFS"),
                     FormatLevel(MeasureLoudness(after, channels, length, rate), "LUFS")));
    // Ten seconds of sound in 0.05 seconds of work make 200.
    Print(Format("speed      {0} x real time", static_cast<int>(seconds / played.seconds)));
}

// The built-in mix is written, too, so that both can be listened to.
void Run(const std::string& library, const YString& soundPath, YString resultPath, const YString& buildFolder)
{
    YAudioSampleData source;
    YString sourcePath = soundPath;
    // Without a sound the built-in mix is played. It is put beside the plug-in's library, and the
    // result gets its name from there.
    if (soundPath.IsEmpty()) {
        source = MakeMix();
        sourcePath = CombinePaths(buildFolder, "mix.wav");
        SaveWAV(sourcePath, source);
    } else {
        source = Load(soundPath);
    }
    if (resultPath.IsEmpty())
        resultPath = ChangeExtension(sourcePath, "ycrestura.wav");
    // Checked before the plug-in is loaded, so a refusal costs no time. Results of earlier runs
    // carry the player's name and may be replaced.
    if (PathExists(resultPath) && !IsOurs(resultPath))
        throw YException(Format("{0} is there already and was not made here, so it stays.", resultPath));

    VST2Instance plugin(library);
    plugin.GetEffect()->setParameter(plugin.GetEffect(), OutputGain, ThreeDecibels);
    const Played played = Play(plugin, source);
    SaveWAV(resultPath, played.sound);
    Report(GetFileName(sourcePath), source, played);
    // Shows the gain in the plug-in's own words, which also tells whether the value above has
    // arrived.
    Print(Format("settings   {0} {1}", YString::FromUTF8(plugin.GetText(vst2::GetParameterName, OutputGain)),
                 YString::FromUTF8(plugin.GetText(vst2::GetParameterText, OutputGain))));
    Print(Format("written    {0}", resultPath));
}

} // namespace

int main(int count, char** arguments)
{
    // A missing argument reads as empty, which stands for the default everywhere below.
    const auto get = [&](int index) { return index < count ? platform::FromFileName(arguments[index]) : YString(); };
    try {
        if (count < 2)
            throw std::runtime_error("Usage: player PLUGIN.so [--editor] [SOUND] [OUT.wav]");
        // The option takes the sound's place, so the sound moves on to index 3. The temporary
        // sound lives until ShowEditor returns.
        if (get(2) == "--editor") {
            VST2Instance plugin(arguments[1]);
            ShowEditor(plugin, get(3).IsEmpty() ? MakeMix() : Load(get(3)));
            return 0;
        }
        Run(arguments[1], get(2), get(3), ExtractFileDirectory(get(1)));
        return 0;
    } catch (const YException& failure) {
        Print(failure.message);
    } catch (const std::exception& failure) {
        std::puts(failure.what());
    }
    return 1;
}
