/*
 * Loads a sound file in the background and asks for the path of one. The loading work and the
 * reading share the sample, and a failure surfaces in GetSample.
 */
#include "graphs/sample_reading.h"

#include "core/format.h"
#include "gui/control.h"
#include "gui/control_watch.h"
#include "widgets/dialog_link.h"

// The work captures its own copies of the pointer and the path, so it doesn't depend on this
// object's members.
YSampleReading::YSampleReading(const YString& path)
    : path_(path), work_([sample = sample_, path] { LoadAudioFile(*sample, path); })
{
}

YAudioSampleData& YSampleReading::GetSample()
{
    work_.ThrowFailure();
    return *sample_;
}

std::optional<YString> ChooseSampleFile(YControl& window, const char* caption)
{
    if (!DialogLink.chooseFile)
        return {};
    YStringList extensions;
    for (const char* const extension : {"wav", "mp3", "flac"})
        extensions.Add(extension);
    // The window can be destroyed while the dialog is open; the path is then dropped.
    const YControlWatch self = &window;
    std::optional<YString> path = DialogLink.chooseFile(window, false, Translate(caption),
                                                        {{Translate("Audio files"), extensions}}, "AudioFileAnalysis");
    return self ? path : std::nullopt;
}
