/*
 * Picks a reader by the file's extension, or tries them one after another when the extension is
 * unknown, and moves the decoded sound into the caller's sample. Each attempt opens the file anew,
 * so a reader that gave up halfway doesn't leave the next one in the middle of the data. The
 * caller's sample is changed last, once the result is known to hold at least one sample.
 */
#include "core/exception.h"
#include "core/format.h"
#include "core/path.h"
#include "streams/audio_sample.h"
#include "streams/file_stream.h"

#include <new>
#include <utility>

namespace {

using Load = YAudioSampleData (*)(YStream&);

YAudioSampleData ReadFile(Load load, const YString& path)
{
    YStdFileStream file(path, YFileMode::Read);
    try {
        return load(file);
    } catch (const std::bad_alloc&) {
        ThrowOutOfMemory();
    }
}

Load FindLoader(const YString& extension)
{
    const struct {
        const char* extension;
        Load load;
    } formats[] = {
        {"mp3", YAudioSampleData::LoadMP3},
        {"flac", YAudioSampleData::LoadFLAC},
        {"wav", YAudioSampleData::LoadWAV},
        {"yaf", YAudioSampleData::LoadYAF},
    };
    for (const auto& format : formats) {
        if (YString::CompareNoCase(extension, format.extension) == 0)
            return format.load;
    }
    // "aiff" and its like too
    return YString::CompareNoCase(extension.Mid(0, 3), "aif") == 0 ? YAudioSampleData::LoadAIFF : nullptr;
}

YAudioSampleData TryEveryLoader(const YString& path)
{
    // The first reader that returns without a YException wins, so the order decides when two of
    // them would accept the same file.
    for (const Load load : {YAudioSampleData::LoadWAV, YAudioSampleData::LoadAIFF, YAudioSampleData::LoadYAF,
                            YAudioSampleData::LoadFLAC, YAudioSampleData::LoadMP3})
        try {
            return ReadFile(load, path);
        } catch (const YException&) {
        }
    throw YException(Format(Translate("Unknown audio format {0}."), path));
}

} // namespace

void LoadAudioFile(YAudioSampleData& sample, const YString& path)
{
    const Load load = FindLoader(GetExtension(path));
    YAudioSampleData loaded = load ? ReadFile(load, path) : TryEveryLoader(path);
    if (loaded.GetLength() < 1)
        throw YException("Empty audio file.");
    sample.TakeSound(std::move(loaded));
}
