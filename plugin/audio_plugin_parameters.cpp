/*
 * Gives the parameters of several adapters one common row of indices and passes each request on to
 * the adapter that owns the index. RebuildParameterIndex hands out the ranges, FindOwner searches
 * them, and AskOwner turns an index into a place within the adapter, so added adapters need a
 * rebuild first. The other way round, automation and gestures go to the host adapter, or nowhere
 * while there is none.
 */
#include "plugin/audio_plugin.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <string>
#include <vector>

namespace {

// What all groups begin or end with doesn't tell them apart.
void RemoveSharedParts(std::vector<YStringList>& groups)
{
    // Needs at least one group, as all are compared with the first. One group running empty ends
    // the loop. EQ, 1, Left and EQ, 2, Left lose the front part, then the back one, and keep 1 and
    // 2.
    const auto remove = [&](auto getPlace) {
        const auto hasSamePart = [&](const YStringList& group) {
            return !group.IsEmpty() && group[getPlace(group)] == groups[0][getPlace(groups[0])];
        };
        while (std::all_of(groups.begin(), groups.end(), hasSamePart)) {
            for (YStringList& group : groups)
                group.RemoveAt(getPlace(group));
        }
    };
    remove([](const YStringList&) { return 0; });
    remove([](const YStringList& group) { return group.Count() - 1; });
}

// The beginning tells what it is, and the last character often which one.
YString Abbreviate(const YString& group, int room)
{
    if (room >= group.Length())
        return group;
    const YString last = group.Mid(group.Length() - 1);
    // From 3 on the result fills the room exactly: room 5 turns "Band 12" into "Ban.2". A room of
    // 1 or 2 holds just the last character, and a long name can make it negative.
    return room < 1 ? YString() : room < 3 ? last : group.Mid(0, room - 2) + "." + last;
}

} // namespace

YAutomationAdapter* YAudioPlugin::FindOwner(int index) const
{
    // The last one that begins at or before the index.
    const auto next = std::upper_bound(adapters_.begin(), adapters_.end(), index,
                                       [](int wanted, const auto& adapter) { return wanted < adapter->baseIndex; });
    if (adapters_.IsEmpty())
        return nullptr;
    // An adapter without parameters shares its baseIndex with the next, and the later one is
    // found: of 0, 10, 10 and 14, index 10 gives the third. An index past the end gives the last
    // adapter, with a place beyond its count.
    return next == adapters_.begin() ? next->get() : std::prev(next)->get();
}

template<class Result, class Call>
Result YAudioPlugin::AskOwner(const char* operation, int index, Result failure, Call call) const
{
    return Guarded(operation, failure, [&] {
        YAutomationAdapter* owner = FindOwner(index);
        return owner ? call(*owner, index - owner->baseIndex) : failure;
    });
}

void YAudioPlugin::SetParameter(int index, double value, bool silent)
{
    AskOwner("YAudioPlugin::SetParameter", index, 0, [&](YAutomationAdapter& owner, int place) {
        owner.SetParameter(place, value, silent);
        return 0;
    });
}

void YAudioPlugin::MoveParameter(int index, double value)
{
    SetParameter(index, value);
    if (YAudioPluginAdapter* host = hostAdapter_)
        host->ReportMovement(index);
}

void YAudioPlugin::SetParameterIfChanged(int index, double value, bool silent)
{
    // A step from 0.5 to 0.50000005 is dropped. Not-a-number fails the comparison too, so what
    // ParseParameterValueName returns on failure changes nothing here.
    if (std::abs(GetParameter(index) - value) > 1e-7)
        SetParameter(index, value, silent);
}

double YAudioPlugin::GetParameter(int index)
{
    return AskOwner("YAudioPlugin::GetParameter", index, 0.0,
                    [](YAutomationAdapter& owner, int place) { return owner.GetParameter(place); });
}

YString YAudioPlugin::GetParameterName(int index) const
{
    return AskOwner("YAudioPlugin::GetParameterName", index, YString(),
                    [](YAutomationAdapter& owner, int place) { return owner.GetParameterName(place); });
}

YString YAudioPlugin::GetParameterID(int index) const
{
    return AskOwner("YAudioPlugin::GetParameterID", index, YString(),
                    [](YAutomationAdapter& owner, int place) { return owner.GetParameterID(place); });
}

YString YAudioPlugin::GetShortParameterID(int index, int longest) const
{
    return AskOwner("YAudioPlugin::GetShortParameterID", index, YString(), [&](YAutomationAdapter& owner, int place) {
        const YString name = owner.GetShortParameterID(place);
        const auto group = shownGroups_.find(index);
        // With longest 16 and a name of 4 characters, 9 are left for the group. The name itself
        // isn't shortened, so the result can still exceed longest.
        return group == shownGroups_.end() ? name
                                           : JoinWithDash(Abbreviate(group->second, longest - 3 - name.Length()), name);
    });
}

YString YAudioPlugin::GetParameterValueName(int index) const
{
    return AskOwner("YAudioPlugin::GetParameterValueName", index, YString(),
                    [](YAutomationAdapter& owner, int place) { return owner.GetParameterValueName(place); });
}

YString YAudioPlugin::GetParameterValueNameFrom01(int index, double value) const
{
    return AskOwner(
        "YAudioPlugin::GetParameterValueNameFrom01", index, YString(),
        [&](YAutomationAdapter& owner, int place) { return owner.GetParameterValueNameFrom01(place, value); });
}

double YAudioPlugin::ParseParameterValueName(int index, const YString& text) const
{
    return AskOwner("YAudioPlugin::ParseParameterValueName", index, std::numeric_limits<double>::quiet_NaN(),
                    [&](YAutomationAdapter& owner, int place) { return owner.ParseParameterValueName(place, text); });
}

YString YAudioPlugin::GetParameterUnitsName(int index) const
{
    return AskOwner("YAudioPlugin::GetParameterUnitsName", index, YString(),
                    [](YAutomationAdapter& owner, int place) { return owner.GetParameterUnitsName(place); });
}

YAutomationAdapter::Type YAudioPlugin::GetParameterType(int index) const
{
    return AskOwner("YAudioPlugin::GetParameterType", index, YAutomationAdapter::Continuous,
                    [](YAutomationAdapter& owner, int place) { return owner.GetParameterType(place); });
}

double YAudioPlugin::GetParameterDefaultValue(int index) const
{
    return AskOwner("YAudioPlugin::GetParameterDefaultValue", index, 0.5,
                    [](YAutomationAdapter& owner, int place) { return owner.GetParameterDefaultValue(place); });
}

void YAudioPlugin::AddAutomationAdapter(YAutomationAdapterPtr adapter)
{
    // Comes before the move, which gives the pointer away. The adapter must not be null.
    adapter->owner = this;
    adapters_.Add(std::move(adapter));
}

void YAudioPlugin::RebuildParameterIndex()
{
    // Stable, so adapters of equal order keep their sequence, and another rebuild gives them the
    // same indices.
    if (sortsAdapters_)
        std::stable_sort(adapters_.begin(), adapters_.end(),
                         [](const auto& a, const auto& b) { return a->order < b->order; });
    int total = 0;
    parameterCount_ = 0;
    // Temporary adapters get indices but aren't counted: 10, 4 and a temporary 6 give baseIndex 0,
    // 10 and 14, and parameterCount_ 14. Loops up to parameterCount_ therefore rely on the
    // temporary ones standing last.
    for (const auto& adapter : adapters_) {
        adapter->baseIndex = total;
        total += adapter->count;
        if (!adapter->temporary)
            parameterCount_ += adapter->count;
    }
    ramps_.Rebuild(adapters_);
    FindShownGroups();
}

void YAudioPlugin::FindShownGroups()
{
    // Has to be empty before names are collected, or GetShortParameterID would add old groups and
    // equal names wouldn't meet.
    shownGroups_.clear();
    std::map<std::u16string, std::vector<int>> namesakes;
    for (int i = 0; i < parameterCount_; ++i)
        namesakes[GetShortParameterID(i).ToStdU16String()].push_back(i);
    for (const auto& [name, indices] : namesakes) {
        if (indices.size() < 2)
            continue;
        std::vector<YStringList> groups(indices.size());
        for (size_t i = 0; i < indices.size(); ++i) {
            const YAutomationAdapter& owner = *FindOwner(indices[i]);
            owner.GetParameterGroup(indices[i] - owner.baseIndex).SplitNoCase(" - ", groups[i]);
        }
        RemoveSharedParts(groups);
        for (size_t i = 0; i < indices.size(); ++i)
            shownGroups_[indices[i]] = std::accumulate(groups[i].begin(), groups[i].end(), YString(), JoinWithDash);
    }
}

void YAudioPlugin::DestroyTemporaryAutomationAdapters()
{
    // Backwards, so that a removal only shifts entries already visited. The others keep their
    // baseIndex until the next rebuild.
    for (int i = adapters_.Count() - 1; i >= 0; --i) {
        if (adapters_[i]->temporary)
            adapters_.RemoveAt(i);
    }
}

void YAudioPlugin::SendAutomation(int index, double value)
{
    if (YAudioPluginAdapter* host = hostAdapter_)
        host->SendAutomation(index, value);
}

void YAudioPlugin::BeginGesture(int index)
{
    if (YAudioPluginAdapter* host = hostAdapter_)
        host->BeginGesture(index);
}

void YAudioPlugin::EndGesture(int index)
{
    if (YAudioPluginAdapter* host = hostAdapter_)
        host->EndGesture(index);
}

void YAudioPlugin::TellHostOfChanges(const std::function<void()>& change, Touch touch)
{
    const auto end = [](YAudioPluginAdapter* host) { host->EndChanges(); };
    // The deleter calls EndChanges and frees nothing; without a host it doesn't run. Both calls
    // reach the same adapter even if hostAdapter_ changes meanwhile.
    const std::unique_ptr<YAudioPluginAdapter, decltype(end)> host(hostAdapter_); // loading may throw
    if (host)
        host->BeginChanges();
    std::vector<double> before;
    // Holds one value per parameter as counted now. The change must not raise parameterCount_,
    // since the second loop reads by the new count.
    for (int i = 0; i < parameterCount_; ++i)
        before.push_back(GetParameter(i));
    change();
    for (int i = 0; i < parameterCount_; ++i) {
        const double value = GetParameter(i);
        if (value == before[static_cast<size_t>(i)])
            continue;
        // Not by way of derived classes: no other band follows.
        if (touch == Touch::UntilRelease)
            YAudioPlugin::BeginGesture(i);
        YAudioPlugin::SendAutomation(i, value);
    }
}

void YAudioPlugin::ChangeParameters(const std::function<void()>& change, Touch touch)
{
    const auto changeAll = [&] {
        // Code that takes both locks has to keep this order, or two threads can block each other.
        // Both guards end with this lambda, before automation goes to the host.
        const YLockGuard guard(editorLock);
        const YLockGuard soundGuard(parameterLock);
        change();
        RefreshAllControls();
    };
    TellHostOfChanges(changeAll, touch);
}

void YAudioPlugin::ReleaseParameters()
{
    // Ends what Touch::UntilRelease left open. Which gestures those were isn't remembered, so
    // every parameter gets an end.
    for (int i = 0; i < parameterCount_; ++i)
        YAudioPlugin::EndGesture(i);
}

void YAudioPlugin::SendBypassAutomation(bool on)
{
    if (YAudioPluginAdapter* host = hostAdapter_)
        host->SendBypassAutomation(on);
}

void YAudioPlugin::SendMIDIEvent(int delta, const uint8_t* bytes)
{
    // Turns a position at the higher rate into one of the host: partStart_ 256 and delta 8 at
    // factor 4 give 66.
    if (YAudioPluginAdapter* host = hostAdapter_)
        host->GenerateMIDIEvent((partStart_ + delta) / upsamplingFactor_, bytes);
}
