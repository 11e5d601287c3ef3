#pragma once

#include "gui/background_work.h"
#include "streams/audio_sample.h"

#include <memory>
#include <optional>

class YControl;

// Reads a sound file on a thread of its own: long ones take seconds. Whoever waits asks in a timer.
class YSampleReading {
public:
    static constexpr int Interval = 30; // milliseconds

    explicit YSampleReading(const YString& path);

    bool HasEnded() const { return work_.HasEnded(); }
    // Once it has ended. Throws what went wrong.
    YAudioSampleData& GetSample();
    const YString& GetPath() const { return path_; }

private:
    const YString path_;
    std::shared_ptr<YAudioSampleData> sample_ = std::make_shared<YAudioSampleData>();
    YBackgroundWork work_;
};

// Lets a person choose a sound file; nothing when that was cancelled, or the window has gone.
std::optional<YString> ChooseSampleFile(YControl& window, const char* caption);
