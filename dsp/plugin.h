#pragma once

#include "core/callback_args.h"
#include "values/parameters/parameter_info.h"
#include "values/parameters/parameter_module.h"

#include <cmath>
#include <cstdint>

class YXMLItem;

// An effect module: parameters, settings and processing of its own. It is made and driven through one function with
// numbered requests; who has the object may also call it directly.
class YPlugin : public YParameterModule {
public:
    enum Request {
        RequestSetHost = 0, // the host object, its HostCallback
        RequestDelete = 1,
        RequestDescription = 2, // answers the module as a YParameterModule
        RequestLoaded = 3,
        RequestParameterChanged = 4, // the index; one outside the list recomputes the module too
        RequestOpenEditor = 5,       // whatever the caller and the module's editor agree on
        RequestCloseEditor = 6,
        RequestObject = 7, // answers the module
        RequestSave = 11,  // the item
        RequestLoad = 12,
        RequestHook13 = 13,    // the hooks do nothing
        RequestRandomize = 15, // a pointer to the amount
    };
    enum HostRequest { HostSettingsChanged = 1, HostParametersLoaded = 2, LastHostRequest = 7 };
    using HostCallback = intptr_t (*)(void* host, int request, const YCallbackArgs& arguments);
    using Interface = intptr_t(void* module, int request, const YCallbackArgs& arguments);

    // What each module's function does: without an object it makes one.
    template<class Module>
    static intptr_t Call(void* module, int request, const YCallbackArgs& arguments)
    {
        YPlugin* plugin = module ? static_cast<YPlugin*>(module) : new Module;
        return request == RequestObject ? reinterpret_cast<intptr_t>(plugin) : plugin->Dispatch(request, arguments);
    }
    // -1 for unknown requests.
    virtual intptr_t Dispatch(int request, const YCallbackArgs& arguments);
    intptr_t CallHost(int request);

    // Computes what sounds from the parameters.
    virtual void UpdateParameters() {}
    // The same when a parameter has changed since; for the thread that runs the blocks.
    void UpdateIfChanged();
    virtual void CreateEditorControls(void* /*editor*/) {}
    virtual void ReleaseEditorControls(void* /*editor*/) {}

    void SaveToXML(YXMLItem& item);
    void LoadFromXML(const YXMLItem& item);
    // Whether the item holds settings of this module: one attribute or child that it stores, too, is enough.
    bool HasSettingsIn(const YXMLItem& item);
    // One group of parameters, from index start to the next one. Digits at the end of their keys are left out, so that
    // numbered instances can exchange settings.
    void SaveParametersFrom(int start, YXMLItem& item) const;
    void LoadParametersFrom(int start, const YXMLItem& item);
    // 1 draws anywhere in the ranges, less moves the values by up to that part of them.
    void Randomize(double amount);

protected:
    // What the module keeps besides its parameters. Loading holds the module's lock. Saving doesn't, or the sound would
    // wait: copy under it what hosts and editors may change meanwhile, such as a curve, and save the copy.
    virtual void SaveSettings(YXMLItem& /*item*/) {}
    virtual void LoadSettings(const YXMLItem& /*item*/) {}

private:
    void* host_ = nullptr;
    HostCallback callback_ = nullptr;
};

class YAudioEffectPlugin : public YPlugin {
public:
    enum AudioRequest {
        RequestSetFormat = 100,    // the number of channels, a pointer to the sample rate
        RequestProcess = 101,      // unused, inputs, outputs, the number of samples
        AudioRequestHook102 = 102, // answers 1
        RequestLatency = 103,
        AudioRequestHook104 = 104,
        RequestTailSize = 105,
        AudioRequestHook106 = 106,
        AudioRequestHook107 = 107,
    };
    static constexpr int MaximumChannels = 8;

    intptr_t Dispatch(int request, const YCallbackArgs& arguments) override;

    // Makes room for blocks of up to that many samples, before SetFormat: processing allocates nothing afterwards.
    virtual void ReserveBlock(int /*longest*/) {}
    // Forgets the past.
    virtual void SetFormat(int channels, double sampleRate);
    void SetFormatAndUpdate(int channels, double sampleRate);
    // Forgets the past alone; allocates and designs nothing.
    virtual void Reset() {}
    // Inputs and outputs may be the same.
    virtual void Process(const float* const* inputs, float* const* outputs, int count) = 0;
    virtual int GetLatency() const { return 0; }
    // That which parameters can bring about while the sound runs.
    virtual int GetLongestLatency() const { return GetLatency(); }
    virtual int GetTailSize() const { return 0; }
    // The highest level that leaves it, at the end of the last block.
    virtual double GetCeilingGain() const { return INFINITY; }
    // The main input and the sidechains. Channel c of group g stands at place g * MaximumChannels + c of the inputs.
    virtual int GetInputGroupCount() const { return 1; }
    // That of the blocks, perhaps a multiple of the host's; 0 before the first format.
    double GetSampleRate() const { return sampleRate_; }

protected:
    int channels_ = 0;
    YShared<double> sampleRate_ = 0;
};
