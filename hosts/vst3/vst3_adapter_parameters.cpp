/*
 * Shows the host the plug-in's parameters, Bypass and the MIDI controllers as one list of VST 3
 * parameters, and carries values both ways. What the host changes comes in blocks through
 * ApplyParameterChanges, or singly through setParamNormalized, which only notes it in hostValues_.
 * What the plug-in changes goes through SendValue to the component handler, or waits in
 * sentValues_ until ReportParameterChanges puts it into a block's output. Controllers go one way
 * only: they are passed to the plug-in and not kept.
 */
#include "hosts/vst3/text.h"
#include "hosts/vst3/vst3_adapter.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <cmath>
#include <limits>

using namespace vst3;

namespace {

// What hosts read of a controller. Some say it back after loading, and it mustn't move anything then. It equals 0, but
// no controller sends it.
constexpr double NoMovement = -0.0;

} // namespace

int32_t YAudioPluginVST3Adapter::getParameterCount()
{
    // DescribeParameter relies on this order. With 20 parameters there are 151 entries: 0 to 19
    // are the parameters, 20 is Bypass, and 21 to 150 are the controllers.
    return plugin_->GetParameterCount() + 1 + ControllerCount;
}

Result YAudioPluginVST3Adapter::getParameterInfo(int32_t index, ParameterInfo* info)
{
    if (!info || index < 0 || index >= getParameterCount())
        return InvalidArgument;
    *info = {};
    Guarded("YAudioPluginVST3Adapter::getParameterInfo", [&] { DescribeParameter(index, *info); });
    return Ok;
}

void YAudioPluginVST3Adapter::DescribeParameter(int index, ParameterInfo& info) const
{
    const int count = plugin_->GetParameterCount();
    if (index < count) {
        info.id = static_cast<uint32_t>(index);
        CopyText(plugin_->GetShortParameterID(index), info.title);
        // VST 3 counts steps, not states: 1 means two states, and 0 means continuous.
        info.stepCount = plugin_->GetParameterType(index) == YAutomationAdapter::Switch;
        info.defaultValue = plugin_->GetParameterDefaultValue(index);
        info.flags = CanAutomate;
    } else if (index == count) {
        info.id = BypassID;
        CopyText("Bypass", info.title);
        info.stepCount = 1;
        info.flags = CanAutomate | IsBypass;
    } else {
        // With 20 parameters, index 21 gives controller 0, ID 10000 and the title "Controller 1".
        // The flags keep the 0 from getParameterInfo, so hosts aren't told that these can be
        // automated.
        const int controller = index - count - 1;
        info.id = FirstControllerID + static_cast<uint32_t>(controller);
        CopyText("Controller " + YString::FromInteger(controller + 1), info.title);
    }
}

Result YAudioPluginVST3Adapter::getParamStringByValue(uint32_t id, double value, char16_t* text)
{
    return Guarded("YAudioPluginVST3Adapter::getParamStringByValue", Result{Ok}, [&]() -> Result {
        if (!text)
            return InvalidArgument;
        // Stays empty for an unknown ID and for a controller whose value is NaN, which can't be
        // rounded to an integer. Otherwise a controller shows as 0 to 127: 0.5 gives 63.5, rounded
        // to 64.
        YString shown;
        if (IsParameter(id))
            shown = plugin_->GetParameterValueNameFrom01(static_cast<int>(id), value);
        else if (id == BypassID)
            shown = value > 0.5 ? "On" : "Off";
        else if (IsController(id) && !std::isnan(value))
            shown = YString::FromInteger(std::lround(127 * std::clamp(value, 0.0, 1.0)));
        CopyText(shown, text);
        return Ok;
    });
}

Result YAudioPluginVST3Adapter::getParamValueByString(uint32_t id, char16_t* text, double* value)
{
    return Guarded("YAudioPluginVST3Adapter::getParamValueByString", Result{Ok}, [&]() -> Result {
        if (!text || !value)
            return InvalidArgument;
        const YString typed = YString::InitFromUTF16(text);
        // NaN stands for "nothing read". An unknown ID leaves it as it is, and the host then gets
        // False with its value untouched.
        double read = std::numeric_limits<double>::quiet_NaN();
        if (IsParameter(id))
            read = plugin_->ParseParameterValueName(static_cast<int>(id), typed);
        else if (id == BypassID)
            read = ParseSwitch(typed);
        else if (IsController(id))
            read = ParseNumber(typed) / 127;
        // This must come before the clamp, which would let NaN through. Numbers out of range are
        // accepted, though: 200 typed for a controller gives about 1.57 and ends up as 1.
        if (std::isnan(read))
            return False;
        *value = std::clamp(read, 0.0, 1.0);
        return Ok;
    });
}

double YAudioPluginVST3Adapter::getParamNormalized(uint32_t id)
{
    if (!HasPlace(id))
        return NoMovement;
    const int place = GetPlace(id);
    // What the host set may not have come in a block yet, so hostValues_ is asked first, with the
    // plug-in's own value at hand.
    return hostValues_.Get(place, GetOwnValue(place));
}

double YAudioPluginVST3Adapter::GetOwnValue(int place) const
{
    if (place == GetBypassPlace())
        return plugin_->bypass ? 1 : 0;
    return plugin_->GetParameter(place);
}

// The sound hears of the host's changes in blocks. But while nothing plays there are none, and the host may save.
Result YAudioPluginVST3Adapter::setParamNormalized(uint32_t id, double value)
{
    // A controller's value is accepted but dropped here, since controllers act only in blocks.
    if (!HasPlace(id))
        return IsController(id) ? Ok : False;
    const int place = GetPlace(id);
    // Hosts may answer performEdit with this call, so a place that was sent just now is left
    // alone. Bypass becomes exactly 0 or 1, and 0.5 still means off. NaN has to be kept out first,
    // as clamping doesn't remove it.
    if (!std::isnan(value) && !sentValues_.IsRecent(place))
        hostValues_.Set(place, id == BypassID ? value > 0.5 : std::clamp(value, 0.0, 1.0), GetOwnValue(place));
    return Ok;
}

Result YAudioPluginVST3Adapter::getMidiControllerAssignment(int32_t, int16_t, int16_t controller, uint32_t* id)
{
    // Bus and channel are ignored: all channels share the same 130 IDs. That is why
    // ApplyParameterChange can't name a channel.
    if (!id || controller < 0 || controller >= ControllerCount)
        return False;
    *id = FirstControllerID + static_cast<uint32_t>(controller);
    return Ok;
}

// --- In blocks

void YAudioPluginVST3Adapter::ApplyParameterChanges(IParameterChanges* changes)
{
    // Null counts as no changes instead of returning early, because the held values at the end
    // still have their turn.
    const int count = changes ? changes->getParameterCount() : 0;
    for (int i = 0; i < count; ++i) {
        IParamValueQueue* const queue = changes->getParameterData(i);
        const int points = queue ? queue->getPointCount() : 0;
        if (points <= 0)
            continue;
        const uint32_t id = queue->getParameterId();
        // A pedal may go down and up within a block.
        for (int point = IsController(id) ? 0 : points - 1; point < points; ++point) {
            // The frame is read but not used: what is applied takes effect at the start of the
            // block. Of three points, a parameter gets just the last, while a controller gets all
            // three in order.
            int32_t frame = 0;
            double value = 0;
            if (queue->getPoint(point, &frame, &value) == Ok)
                ApplyParameterChange(id, value);
        }
    }
    // Values that Hold kept back in ApplyParameterChange get to the plug-in here, when sentValues_
    // lets them go.
    sentValues_.ReleaseHeld([this](int place, double value) { ApplyValue(place, value); });
}

void YAudioPluginVST3Adapter::ApplyParameterChange(uint32_t id, double value)
{
    if (HasPlace(id)) {
        const int place = GetPlace(id);
        // If Hold takes the value, it mustn't be applied now; ReleaseHeld brings it later.
        if (!sentValues_.Hold(place, value))
            ApplyValue(place, value);
        return;
    }
    if (!IsController(id) || std::isnan(value))
        return;
    // Clamping turns -0.3 into a plain 0, which counts as a movement. But -0.0 isn't less than
    // 0.0, so it keeps its sign and is recognized below.
    value = std::clamp(value, 0.0, 1.0);
    if (std::signbit(value)) // NoMovement
        return;
    const int controller = static_cast<int>(id - FirstControllerID);
    constexpr int UnknownChannel = -1;
    // Pitch bend goes from 0..1 to -1..1, so 0.5 is the centre and 0.75 gives 0.5. The others stay
    // within 0..1.
    if (controller == ControllerCount - 1)
        plugin_->ProcessPitchBend(0, plugin_->songPosition, UnknownChannel, 2 * value - 1);
    else
        plugin_->ProcessMIDIController(0, plugin_->songPosition, UnknownChannel, controller, value);
}

void YAudioPluginVST3Adapter::ApplyValue(int place, double value)
{
    if (place != GetBypassPlace())
        return plugin_->SetParameterIfChanged(place, value, false);
    const bool isBypassed = value > 0.5;
    if (isBypassed == plugin_->bypass)
        return;
    plugin_->bypass = isBypassed;
    settingsWatch_.OnHostKnows(); // to others it is no parameter
}

void YAudioPluginVST3Adapter::ReportParameterChanges(IParameterChanges* changes)
{
    if (!changes)
        return;
    // The answer tells sentValues_ whether the host took the point; it is false if there was no
    // queue or the point was refused. The value is read only now, so it is the current one even if
    // the place was marked long before.
    sentValues_.SendWaiting([&](int place) {
        const uint32_t id = GetID(place);
        int32_t index = 0;
        IParamValueQueue* const queue = changes->addParameterData(&id, &index);
        return queue && queue->addPoint(0, GetOwnValue(place), &index) == Ok;
    });
}

// --- What the plug-in changes

void YAudioPluginVST3Adapter::SendAutomation(int index, double value)
{
    // This also keeps out the place of Bypass, which equals the count and has its own way in
    // SendBypassAutomation.
    if (index >= 0 && index < plugin_->GetParameterCount())
        SendValue(index, value);
}

void YAudioPluginVST3Adapter::SendBypassAutomation(bool on)
{
    SendValue(GetBypassPlace(), on ? 1 : 0);
}

void YAudioPluginVST3Adapter::SendValue(int place, double value)
{
    // From here on the plug-in's value counts, so what the host set earlier is dropped, even if
    // the new value has to wait for a block.
    hostValues_.Forget(place);
    if (!MayCallHandler()) {
        sentValues_.MarkWaiting(place);
        return;
    }
    const auto handler = GetHandler();
    if (!handler)
        return;
    // A touch that began on another thread may not be reported yet. Catching up first puts its
    // beginEdit before the performEdit below. Without a touch, the edit gets a beginEdit and
    // endEdit of its own, as VST 3 wants each performEdit between the two.
    ReportGesture(place);
    const bool isInGesture = gestures_[static_cast<size_t>(place)].isReported;
    if (!isInGesture)
        handler->beginEdit(GetID(place));
    // Marked before the call, because the host may call setParamNormalized from within
    // performEdit, and IsRecent has to know by then.
    sentValues_.MarkSent(place);
    handler->performEdit(GetID(place), value);
    settingsWatch_.OnHostKnows();
    if (!isInGesture)
        handler->endEdit(GetID(place));
}

// The windows of all editors get their time from whichever host calls, so a touch may begin on one thread and end on
// another.
void YAudioPluginVST3Adapter::SetTouched(int index, bool isTouched)
{
    if (index < 0 || index >= plugin_->GetParameterCount())
        return;
    // Stored before hasGesturesToReport_ is set. The other way round, the timer could clear the
    // flag, find the old state and miss the touch.
    gestures_[static_cast<size_t>(index)].isTouched = isTouched;
    if (MayCallHandler())
        ReportGesture(index);
    else
        hasGesturesToReport_ = true;
}

void YAudioPluginVST3Adapter::ReportWaiting()
{
    // Cleared before the loop, so a touch that comes during it sets the flag anew and is seen at
    // the next call.
    if (hasGesturesToReport_.exchange(false)) {
        for (int i = 0; i < plugin_->GetParameterCount(); ++i)
            ReportGesture(i);
    }
    if (hasLatencyToReport_.exchange(false))
        ReportLatency(); // last: the host may let go of this object meanwhile
}

void YAudioPluginVST3Adapter::ReportGesture(int place)
{
    Gesture& gesture = gestures_[static_cast<size_t>(place)];
    const bool isTouched = gesture.isTouched;
    const auto handler = GetHandler();
    // The exchange lets only one of two threads report the same change. Without a handler it isn't
    // reached, so isReported keeps saying what the host has really heard.
    if (!handler || gesture.isReported.exchange(isTouched) == isTouched)
        return;
    isTouched ? handler->beginEdit(GetID(place)) : handler->endEdit(GetID(place));
}
