#pragma once

#include "core/string.h"
#include "values/value_number.h"
#include "values/value_ref.h"

#include <functional>
#include <span>

class ParameterBaseCustom;
struct YPluginParameterInfo;

// Called with an empty text it answers the text of the description's value, otherwise it reads the text into the value
// and answers nothing.
using YParameterText = YString (*)(YPluginParameterInfo& info, const YString& text);

// Hosts list the parameters by these numbers, and where they are the same, in the order in which they are made.
// Projects know a parameter by its place in that list: if it moved, their automation would turn the next knob. So what
// is new goes to the end: each release that adds something adds one number here, above all others.
enum YParameterOrder { FirstParameters = 0, SlopeParameter = 30, MIDIParameters = 73, GeneratorParameters = 78 };

// A parameter as its module declares it: what it is called, what it can be and what it is. The sound reads its value
// right here; host, automation and editor write it here, from any thread.
struct YPluginParameterInfo {
    // An action, a button among the parameters, needs `exposed = false`: else hosts get no instance.
    enum Kind { None, Number, Integer, List, Switch, Group, Action, Text };
    enum Curve { Linear, Square, FourthPower };

    // One of these is called once, by the constructor of the description's owner.
    void SetFloat(const YString& name, const YString& key, const YString& help, double minimum, double maximum,
                  double defaultValue, const YString& format = {}, YParameterText text = nullptr);
    void SetBool(const YString& name, const YString& key, const YString& help, bool defaultValue,
                 bool inGroupCaption = false);
    void SetGroupHeader(const YString& name, const YString& help, bool besidePrevious, const YString& key = {},
                        bool* enabled = nullptr);
    void SetInteger(const YString& name, const YString& key, const YString& help, int minimum, int maximum,
                    int defaultValue, const YString& format = {}, YParameterText text = nullptr);
    // Hosts record positions between 0 and 1: with another name in the list, even at its end, recorded automation would
    // choose others.
    void SetList(const YString& name, const YString& key, const YString& help, std::span<const char* const> names,
                 int defaultIndex);

    // The value of any kind as a number: an index for lists, 0 or 1 for switches and groups.
    double GetValue() const;
    double GetDefault() const;
    void SetValue(double value);
    // Also what lies outside the range. What is no number becomes the default: settings and sums may give anything.
    void SetLimitedValue(double value);

    // During a ramp numbers have a second value that moves to the first one. The sound goes by the effective one.
    bool CanInterpolate() const { return interpolated && (kind == Number || kind == Integer); }
    void SetInterpolating(bool on);
    void SetInterpolatedValue(double value);
    double GetEffectiveValue() const;

    // Positions run from 0 to 1. Values outside the range have those of its ends.
    double ToPosition(double value) const;
    double FromPosition(double position) const;

    // The text of any value. The description's own value stays what it is, so this is safe while sound runs.
    YString GetText(double value) const;
    // Not a number when the text is none of them.
    double ParseText(const YString& typed) const;

    // With amount 1 anywhere in the range, below by up to that part of it. Forced: also when it isn't randomizable.
    void Randomize(double amount, bool forced = false);

    YString GetSection() const { return JoinWithDash(outerSection, innerSection); }

    Kind kind = None;
    YString name;
    YString key; // names the value in stored settings, behind "parameter"
    YString help;
    YString innerSection;
    YString outerSection;
    YParameterText text = nullptr;
    YString format; // of the value's text, such as "{+0.2} dB"
    int order = FirstParameters;

    // How hosts and the module treat it.
    bool exposed = true;
    bool interpolated = false;     // moves in ramps
    bool needsModuleUpdate = true; // the module computes something from it
    bool randomizable = true;
    bool wholeNumbers = false; // when randomized
    bool endsGroup = false;
    bool outputGain = false;
    YShared<bool> interpolating = false; // a ramp is running

    // How the parameter panel shows it. Arrays are indexed by the editor's mode: sliders, knobs, buttons.
    bool boldLabel = false;
    bool hidden = false;
    bool enabled = true;
    bool framedGroup = true;
    bool collapsibleGroup = false;
    bool mainPanel = true;
    bool advancedPanel = false;
    bool besidePrevious[3] = {};
    int columns[3] = {};
    int moveBy[3] = {};

    // Of these only the one that belongs to the kind is used.
    struct {
        double minimum = 0;
        double maximum = 0;
        double defaultValue = 0;
        YShared<double> value;
        YShared<double> interpolated; // stands in for the value during a ramp
        int curve = Linear;
    } number;
    struct {
        int minimum = 0;
        int maximum = 0;
        int defaultValue = 0;
        YShared<int> value;
        YShared<int> interpolated;
        bool switcher = false; // always shown as a switcher
    } integer;
    struct {
        std::span<const char* const> names;
        int defaultIndex = 0;
        YShared<int> index;
        bool selector = false; // shown as a row of names
    } list;
    struct {
        bool defaultValue = false;
        YShared<bool> value;
        bool inGroupCaption = false;
        bool asButton = false;
    } toggle;
    struct {
        bool* enabled = nullptr; // the module's; null for a group that can't be switched off
        bool defaultValue = false;
    } group;
    YString textValue;
    std::function<void(int index)> action; // with the place in the module's list

    ParameterBaseCustom* customParameter = nullptr; // the one that the plug-in made for it
};

// A description with a value over its number, for controls.
struct YPluginParameterInfoNumber : YPluginParameterInfo {
    // Without a format it is shown in percent.
    YPluginParameterInfoNumber(double value, double minimum, double maximum, const YString& name, bool randomizable,
                               const YString& format = {});
    YPluginParameterInfoNumber(const YPluginParameterInfoNumber&) = delete;
    YPluginParameterInfoNumber& operator=(const YPluginParameterInfoNumber&) = delete;

    YValueNumber<double> control;
};
