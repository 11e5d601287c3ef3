/*
 * Writes the plug-in's settings to an XML item and reads them back, as a compressed state for the
 * host or as default settings in the configuration. Saving goes through GetState, and both ways of
 * loading meet in LoadItem, which asks CanLoad before anything changes. StoreProcessing serves
 * both directions, so each name has to match in its two branches.
 */
#include "dsp/xml_storer.h"
#include "plugin/audio_plugin.h"
#include "plugin/configuration.h"
#include "streams/memory_stream.h"
#include "values/audio_names.h"

#include <algorithm>

void YAudioPlugin::StoreProcessing(bool saving, YXMLItem& item)
{
    const YXMLStorer storer{saving, item};
    if (saving) {
        item.SetAttributeInt("upsampling", upsamplingFactor_);
        item.SetAttributeInt("hqupsampling", highQualityUpsampling_);
        item.SetAttributeInt("AGC", agcRequested_);
        item.SetAttribute("ChannelMode", GetChannelModeName(channelMode_));
        if (channelMode_ == Surround) {
            YString enables;
            for (const auto& enabled : surroundEnables)
                enables.Append(enabled ? u'1' : u'0');
            item.SetAttribute("SurroundChannelsEnable", enables);
        }
    } else {
        // A missing attribute keeps the current upsampling factor and AGC, but turns high quality
        // on. GetCachedAttribute takes no name and belongs to the HasAttribute call right before
        // it.
        const auto read = [&](const char* name, int missing) {
            return item.HasAttribute(name) ? YXMLStorer::ToInt(item.GetCachedAttribute()) : missing;
        };
        SetUpsamplingFactor(read("upsampling", upsamplingFactor_));
        SetHighQualityUpsampling(read("hqupsampling", 1) > 0);
        SetAGC(read("AGC", agcRequested_) > 0);
        int mode = channelMode_;
        if (item.HasAttribute("ChannelMode"))
            mode = ParseChannelModeName(item.GetCachedAttribute());
        // Read after ChannelMode, so it wins when both are there. Saving doesn't write it.
        if (item.HasAttribute("EnableSurroundProcessing"))
            mode = item.GetCachedAttribute().ToInteger() != 0 ? Surround : LeftRight;
        const YString enables = item.GetAttribute("SurroundChannelsEnable");
        // "1101" turns the third channel off and leaves those from the fifth on as they were. The
        // enables are in place before SetChannelMode runs.
        for (int i = 0; mode == Surround && i < std::min<int>(enables.Length(), GroupStride); ++i)
            surroundEnables[i] = enables[i] == u'1';
        SetChannelMode(mode);
    }
    storer.Store("Bypass", bypass, false);
    storer.Store("MaxLFOBlockSize", rampStep, 256, 1, 2048);
}

YXMLItem YAudioPlugin::GetState(const YString& name)
{
    YXMLItem state(name);
    const YLockGuard guard(editorLock);
    Store(true, state);
    return state;
}

bool YAudioPlugin::SaveState(YSharedBufferPtr& bytes)
{
    return Guarded("YAudioPlugin::SaveState", false, [&] {
        YMemoryStream stream;
        GetState().SaveCompressed(stream);
        stream.Compact();
        // Assigned last, so bytes stays as it was if an earlier step throws.
        bytes = stream.GetSharedBuffer();
        return true;
    });
}

bool YAudioPlugin::LoadState(const void* bytes, int64_t size)
{
    return Guarded("YAudioPlugin::LoadState", false, [&] {
        if (!bytes || size < 1 || size > 2147483647)
            return false;
        YMemoryStream stream(YSharedBufferPtr::Borrow(bytes, size));
        YXMLItem root;
        // Parsed completely before LoadItem, so data that fails here hasn't touched any setting.
        root.LoadMaybeCompressed(stream);
        return LoadItem(root);
    });
}

bool YAudioPlugin::LoadItem(YXMLItem& item)
{
    if (!CanLoad(item))
        return false;
    // Lives until the return, and so spans the whole Store, even when that throws.
    const StateChange change(*this);
    Store(false, item);
    return true;
}

void YAudioPlugin::SetDefaultSettingsToCurrent()
{
    // Taken before the configuration is opened, so editorLock isn't held during Change.
    const YXMLItem settings = GetState("Settings");
    YPluginConfiguration::Change(YPluginConfiguration::Own, [&](YXMLItem& item) {
        item.GetOrCreateSubItem("DefaultSettings").SetHexDocument(settings, true);
    });
}

bool YAudioPlugin::LoadDefaultSettings()
{
    return Guarded("YAudioPlugin::LoadDefaultSettings", false, [this] {
        const YXMLItem configuration = YPluginConfiguration::Load(YPluginConfiguration::Own);
        // Points into configuration, which has to outlive it.
        const YXMLItem* const stored = configuration.FindSubItem("DefaultSettings");
        if (!stored)
            return false;
        YXMLItem settings;
        stored->GetHexDocument(settings, true);
        return LoadItem(settings);
    });
}
