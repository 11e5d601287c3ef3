#pragma once

#include "core/event.h"
#include "core/string.h"

#include <atomic>
#include <memory>
#include <vector>

class YAutomationAdapter;

// An adapter in the plug-in's list. Adapters that a module keeps are only borrowed by it.
struct YAutomationAdapterRelease {
    void operator()(YAutomationAdapter* adapter) const;
};
using YAutomationAdapterPtr = std::unique_ptr<YAutomationAdapter, YAutomationAdapterRelease>;

// The plug-in as its parameters see it. Indices are those of the host.
class YAutomationOwner {
public:
    // At the end of the list; sorting and counting come later.
    virtual void AddAutomationAdapter(YAutomationAdapterPtr adapter) = 0;
    virtual double GetParameter(int index) = 0;
    virtual void SendAutomation(int index, double value) = 0;
    // Some hosts record only while a control is held. A second begin and an end without a begin do nothing.
    virtual void BeginGesture(int /*index*/) {}
    virtual void EndGesture(int /*index*/) {}

protected:
    ~YAutomationOwner() = default;
};

// A run of consecutive parameters as the host sees them. Indices count from the first of the run, positions lie between
// 0 and 1.
class YAutomationAdapter : public YEventTarget {
public:
    enum Type { Continuous = 1, Integer, Enumeration, Switch };

    YAutomationAdapter() = default;
    YAutomationAdapter(const YAutomationAdapter&) = delete;
    YAutomationAdapter& operator=(const YAutomationAdapter&) = delete;

    // Positions from outside may be anything: they are limited, and what is no number is ignored. A silent call tells
    // neither the module nor the editor. Safe on the audio thread.
    void SetParameter(int index, double position, bool silent);
    void SetParameterIfChanged(int index, double position, bool silent);
    double GetParameter(int index) const;
    double GetParameterDefaultValue(int index) const;

    virtual YString GetParameterName(int) const { return {}; }
    virtual YString GetParameterGroup(int) const { return group; }
    // What stored automation refers to, such as "Band 3 - Advanced - Attack".
    YString GetParameterID(int index) const;
    // What hosts show, such as "Band 3 - Attack": their lists have little room.
    YString GetShortParameterID(int index) const;
    virtual YString GetParameterValueName(int) const { return {}; }
    YString GetParameterValueNameFrom01(int index, double position) const;
    // Not a number when the parameter can't have that text.
    double ParseParameterValueName(int index, const YString& text) const;
    virtual YString GetParameterUnitsName(int) const { return {}; }
    virtual Type GetParameterType(int) const { return Continuous; }

    // Whether the plug-in moves the parameter in ramps, by silent calls of SetParameter.
    virtual bool IsParameterInterpolated(int) const { return false; }
    // Asked at the start of every block: whether a change since the last one is a movement. Others are there at once,
    // and no ramp writes to them.
    virtual bool TakeMovement(int) { return true; }
    // Around a ramp. Answers whether GetParameter tells the target meanwhile; others are set to it at the end.
    virtual bool SetParameterInterpolation(int, bool) { return false; }

    virtual bool CanRandomize() const { return true; }
    // With amount 1 anywhere, below by up to that part of the range.
    virtual void Randomize(double amount);

    // Connects to the editor's controls again after they or the module's parameters changed.
    virtual void ConnectEditor() {}
    // Refreshes the controls, on the editor's thread.
    virtual void UpdateControls() {}
    // Only marks, so any thread may call it; the plug-in collects the marks.
    void NeedUpdateEditor() { needsUpdate_.store(true, std::memory_order_relaxed); }
    bool NeedsUpdate() const { return needsUpdate_.load(std::memory_order_relaxed); }
    bool TakeNeedUpdate() { return needsUpdate_.exchange(false, std::memory_order_relaxed); }

    // To the host.
    void SendAutomation(int index);
    void SendAutomationValue(int index, double position);
    // Also when the host knows the value already.
    void SendAutomationValueWithChange(int index, double position);
    void SendAllAutomation();
    // After an edit of a set, or of its first parameters: those that differ from what the editor showed. While a host
    // records, it writes over the automation of whatever it hears of.
    void SendEditedAutomation(int end);
    // Around what is sent while a person holds the parameter's control.
    void BeginGesture(int index);
    void EndGesture(int index);

    int count = 1;
    int baseIndex = 0; // the host's index of the first parameter
    int order = 0;     // the plug-in sorts its list by this
    bool owned = true;
    bool temporary = false;   // goes when the module changes its parameters
    bool staysBehind = false; // some hosts list switches first: it isn't shown as one
    YAutomationOwner* owner = nullptr;
    YString idPrefix;
    YString group;

protected:
    // The editor shows the present positions from now on.
    void TakeShownPositions();

    // What classes of parameters provide. They get positions between 0 and 1 and may answer anything.
    virtual void StorePosition(int, double, bool /*silent*/) {}
    virtual double ReadPosition(int) const { return 0; }
    virtual double ReadDefaultPosition(int) const { return 0.5; }
    virtual YString GetPositionText(int, double) const { return {}; }
    virtual double ParsePosition(int, const YString& text) const;

private:
    std::atomic<bool> needsUpdate_ = false;
    std::vector<double> shownPositions_; // of sets that are edited as a whole
};
