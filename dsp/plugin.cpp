/*
 * Answers the requests of a host and moves parameters to and from XML.
 * YAudioEffectPlugin::Dispatch takes the audio requests and passes the rest to YPlugin::Dispatch.
 * Loading and randomizing end in UpdateParameters, while a single changed parameter at most sets
 * parametersChanged, which UpdateIfChanged later turns into an update. Whole documents use the
 * full parameter keys; a single group is stored under keys without trailing digits.
 */
#include "dsp/plugin.h"

#include "streams/xml_item.h"

#include <algorithm>

namespace {

YString GetKey(const YPluginParameterInfo& info)
{
    return "parameter" + info.key;
}

// Without the number at the end, the settings of one group fit another of the same build: the keys
// "Gain1" and "Gain2" share "parameterGain". Within a group the keys must therefore differ before
// their digits.
YString GetSharedKey(const YPluginParameterInfo& info)
{
    YString key = GetKey(info);
    key.TrimRightDigits();
    return key;
}

void SaveParameter(const YPluginParameterInfo& info, const YString& key, YXMLItem& item)
{
    using Info = YPluginParameterInfo;
    switch (info.kind) {
    case Info::Number:
        item.SetAttributeDouble(key, info.number.value);
        break;
    case Info::List:
        // The name is stored, not the index, so a document still finds its entry after the list is
        // reordered.
        item.SetAttribute(key + "Enum", info.list.names[static_cast<size_t>(info.list.index)]);
        break;
    case Info::Group:
        if (!info.group.enabled)
            break;
        [[fallthrough]];
    case Info::Integer:
    case Info::Switch:
        item.SetAttributeInt(key, static_cast<int64_t>(info.GetValue()));
        break;
    case Info::Text:
        item.SetAttribute(key, info.textValue);
        break;
    case Info::None:
    case Info::Action:
        break;
    }
}

// Ignores case; a name that the list doesn't have gives the default index.
int FindListName(const YPluginParameterInfo& info, const YString& name)
{
    const auto& names = info.list.names;
    const auto found = std::find_if(names.begin(), names.end(),
                                    [&](const char* text) { return YString::CompareNoCase(text, name) == 0; });
    return found == names.end() ? info.list.defaultIndex : static_cast<int>(found - names.begin());
}

void LoadParameter(YPluginParameterInfo& info, const YString& key, const YXMLItem& item)
{
    using Info = YPluginParameterInfo;
    // For numbers, lists, integers and switches, a missing attribute sets the default instead of
    // keeping the present value.
    const bool isStored = item.HasAttribute(key);
    switch (info.kind) {
    case Info::Number:
        info.SetLimitedValue(isStored ? item.GetCachedAttribute().ToDouble() : info.GetDefault());
        break;
    case Info::List:
        if (item.HasAttribute(key + "Enum")) {
            info.SetValue(FindListName(info, item.GetCachedAttribute()));
            break;
        }
        [[fallthrough]]; // older documents have the index
    case Info::Integer:
        // Read again by key: for a list, the search for the "Enum" attribute has come between.
        info.SetLimitedValue(isStored ? static_cast<double>(item.GetAttribute(key).ToInteger()) : info.GetDefault());
        break;
    case Info::Group:
        if (!info.group.enabled)
            break;
        [[fallthrough]];
    case Info::Switch:
        // Only the low byte counts: 256 loads as off, 257 as on.
        info.SetValue(isStored ? (item.GetCachedAttribute().ToInteger() & 0xFF) != 0 : info.GetDefault());
        break;
    case Info::Text:
        info.textValue = item.GetAttribute(key);
        break;
    case Info::None:
    case Info::Action:
        break;
    }
}

// Visits the parameter at start and those after it up to the next group; a start out of range
// visits nothing. The template serves both const and changeable modules.
template<class Module, class Visit>
void VisitGroup(Module& module, int start, Visit&& visit)
{
    for (int i = start; i >= 0 && i < module.parameters.Count(); ++i) {
        if (i > start && module.parameters[i]->kind == YPluginParameterInfo::Group)
            return;
        visit(*module.parameters[i]);
    }
}

} // namespace

intptr_t YPlugin::Dispatch(int request, const YCallbackArgs& arguments)
{
    switch (request) {
    case RequestSetHost:
        host_ = arguments.Pointer<void>(0);
        callback_ = reinterpret_cast<HostCallback>(arguments.Pointer<void>(1));
        return reinterpret_cast<intptr_t>(this);
    case RequestDelete: {
        const YLockGuard guard(lock); // whoever computes in the module finishes first
    }
        // The guard's scope has ended by now, because lock is a member and must be released before
        // it is destroyed.
        delete this;
        return 0;
    case RequestDescription:
        // The static_cast comes first so that the host gets the address of the base part, which
        // can differ from this.
        return reinterpret_cast<intptr_t>(static_cast<YParameterModule*>(this));
    case RequestParameterChanged: {
        const int index = arguments.Integer(0);
        OnParameterChange(index);
        // An index outside the list, such as -1, stands for no single parameter and always asks
        // for an update.
        if (index < 0 || index >= parameters.Count() || parameters[index]->needsModuleUpdate)
            parametersChanged = true;
        return 0;
    }
    case RequestOpenEditor:
        CreateEditorControls(arguments.Pointer<void>(0));
        return 0;
    case RequestCloseEditor:
        ReleaseEditorControls(arguments.Pointer<void>(0));
        return 0;
    case RequestSave:
        SaveToXML(*arguments.Pointer<YXMLItem>(0));
        return 0;
    case RequestLoad:
        LoadFromXML(*arguments.Pointer<YXMLItem>(0));
        return 0;
    case RequestRandomize:
        Randomize(*arguments.Pointer<double>(0));
        return 0;
    case RequestLoaded:
    case RequestHook13:
        return 0;
    default:
        return -1;
    }
}

intptr_t YPlugin::CallHost(int request)
{
    // Without a callback the answer is -1, as for a request that Dispatch doesn't know.
    return callback_ ? callback_(host_, request, {}) : -1;
}

void YPlugin::UpdateIfChanged()
{
    // The flag is cleared before the update, so a change that arrives during it causes another
    // one.
    if (parametersChanged.exchange(false))
        UpdateParameters();
}

void YPlugin::SaveToXML(YXMLItem& item)
{
    for (const YPluginParameterInfo* info : parameters)
        SaveParameter(*info, GetKey(*info), item);
    SaveSettings(item);
}

void YPlugin::LoadFromXML(const YXMLItem& item)
{
    // Held until UpdateParameters is done, so that whoever computes under the same lock never
    // meets half-loaded settings.
    const YLockGuard guard(lock);
    LoadSettings(item);
    for (YPluginParameterInfo* info : parameters)
        LoadParameter(*info, GetKey(*info), item);
    UpdateParameters();
}

bool YPlugin::HasSettingsIn(const YXMLItem& item)
{
    // Saves the present state to learn which names this module writes, then looks for them in the
    // item. Names alone decide, values do not.
    YXMLItem own;
    SaveToXML(own);
    for (int i = 0; i < own.GetAttributes().Count(); ++i) {
        if (item.HasAttribute(own.GetAttributes()[i]->name))
            return true;
    }
    for (int i = 0; i < own.GetSubItemCount(); ++i) {
        if (item.FindSubItem(own.GetSubItem(i).GetName()))
            return true;
    }
    return false;
}

void YPlugin::SaveParametersFrom(int start, YXMLItem& item) const
{
    VisitGroup(*this, start, [&](const YPluginParameterInfo& info) { SaveParameter(info, GetSharedKey(info), item); });
}

void YPlugin::LoadParametersFrom(int start, const YXMLItem& item)
{
    VisitGroup(*this, start, [&](YPluginParameterInfo& info) { LoadParameter(info, GetSharedKey(info), item); });
    UpdateParameters();
    CallHost(HostParametersLoaded);
}

void YPlugin::Randomize(double amount)
{
    for (YPluginParameterInfo* info : parameters)
        info->Randomize(amount);
    UpdateParameters();
}

intptr_t YAudioEffectPlugin::Dispatch(int request, const YCallbackArgs& arguments)
{
    switch (request) {
    case RequestSetFormat:
        SetFormatAndUpdate(arguments.Integer(0), *arguments.Pointer<double>(1));
        return 0;
    case RequestProcess:
        Process(arguments.Pointer<const float* const>(1), arguments.Pointer<float* const>(2), arguments.Integer(3));
        return 0;
    case RequestLatency:
        return GetLatency();
    case RequestTailSize:
        return GetTailSize();
    case AudioRequestHook102:
        return 1;
    case AudioRequestHook104:
    case AudioRequestHook106:
    case AudioRequestHook107:
        return 0;
    default:
        return YPlugin::Dispatch(request, arguments);
    }
}

void YAudioEffectPlugin::SetFormat(int channels, double sampleRate)
{
    channels_ = std::clamp(channels, 0, MaximumChannels);
    sampleRate_ = sampleRate;
}

void YAudioEffectPlugin::SetFormatAndUpdate(int channels, double sampleRate)
{
    // SetFormat can be overridden; UpdateParameters comes after it, so that whatever it derives
    // sees the new channels and rate.
    SetFormat(channels, sampleRate);
    UpdateParameters();
}
