#pragma once

// The editor's meters, as the sound feeds them: on the audio thread, under the parameter lock.
class YPluginMeters {
public:
    // A bit for each that the effect gets; the other operations count only these.
    virtual void SetChannels(unsigned channels) = 0;
    virtual void MeasureInput(const float* const* channels, int channelCount, int count) = 0;
    virtual void MeasureOutput(const float* const* channels, int channelCount, int count) = 0;
    // The strongest reduction of all bands, as a gain.
    virtual void ShowReduction(int channel, double gain) = 0;
    // How far the sum of the bands goes beyond full scale, as a gain.
    virtual void ShowSaturation(int channel, double gain) = 0;

protected:
    ~YPluginMeters() = default;
};
