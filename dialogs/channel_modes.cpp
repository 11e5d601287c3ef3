/*
 * Looks up the texts of a channel mode in one fixed table and builds help markup from them.
 */
#include "dialogs/channel_modes.h"

#include "core/format.h"
#include "plugin/audio_plugin.h"

const YChannelModeText& GetChannelModeText(int mode)
{
    // The rows stand in the order of the plug-in's mode numbers, and mode must lie from 0 to
    // ChannelModeCount - 1.
    static constexpr YChannelModeText Texts[YAudioPlugin::ChannelModeCount] = {
        {"Left + Right", "L+R", "Default setting for stereo (or mono) processing."},
        {"Left", "L", "Processes the left channel only."},
        {"Right", "R", "Processes the right channel only."},
        {"Mid", "M", "Processes mono content."},
        {"Side", "S", "Processes stereo content."},
        {"Mid + Side", "M+S", "Processes mono & stereo contents separately."},
        {"Left + Right (neg)", "L+R-", "Processes both channels, but inverts the right one."},
        {"Surround", "7.1", "Surround processing of up to 8 channels."},
    };
    return Texts[mode];
}

YString GetChannelModeHelpText(int mode)
{
    const YChannelModeText& text = GetChannelModeText(mode);
    // Only the description is translated; the name goes in as the table has it.
    return YString("<p><b>") + text.name + "</b><p>" + Translate(text.description);
}
