/*
 * Declares the popup that edits points of an envelope graph. Its controls report to HearChange or
 * HearClick, which both pass the sender to Run, and Run looks up the function in actions_. The
 * graph is held by reference and must outlive the menu's use of it; the points are held as
 * indices, so they go stale when the order of the points changes.
 */
#pragma once

#include "dsp/envelope.h"
#include "graphics/bitmap.h"
#include "widgets/menu.h"

#include <array>
#include <functional>
#include <vector>

class YCheckBox;
class YEnvelopeGraph;
class YLayoutGrid;
class YScroller;
class YSelector;

// What can be done with the points of an envelope that the pointer meant. Most changes show at once, while it is open.
class YEnvelopeGraphMenu final : public YWindowMenu {
public:
    YEnvelopeGraphMenu(YEnvelopeGraph& graph, YPoint pointer, std::vector<int> targets, bool allowsInsert);

    void Open(); // at the pointer

private:
    // The pointer serves only to be compared with the sender of an event.
    struct Action {
        const YControl* control;
        std::function<void()> run;
    };
    using PointChange = std::function<void(YEnvelopePoint&)>;

    void AddSettings();
    void AddCommands(YPoint pointer, bool allowsInsert);
    void AddCurvature();
    void AddSmoothing();
    YCheckBox& AddCheckBox(YControl& panel, const char* name, const char* title, const char* info,
                           std::function<void()> run);
    void AddSnapBox(const char* name, const char* title, bool YEnvelope::*snap, int YEnvelope::*units);
    void AddFlagBox(YControl& panel, const char* name, const char* title, const char* info,
                    const std::function<bool(const YEnvelopePoint&)>& get,
                    std::function<void(YEnvelopePoint&, bool)> set);
    YControl& AddButton(YControl& panel, const char* name, const char* title, const char* info, YStdIcon icon,
                        std::function<void()> run);
    YControl& AddPanel(const char* name, const char* caption);
    void DrawTypePictures();

    void HearChange(const YOnNotifyParams& params) { Run(params.sender); }
    void HearClick(const YOnClickParams& params) { Run(params.sender); }
    void Run(const void* control);
    void ChangeTargets(const PointChange& change);
    void Distribute();
    void Randomize();
    void OpenUnitsMenu(int YEnvelope::*units);
    void HearUnitsMenu(const YOnNotifyParams& params);

    YEnvelopeGraph& graph_;
    std::vector<int> targets_;
    // Must stay declared before rows_, which is initialized from it.
    YScroller& scroller_;
    YControl& rows_;
    std::vector<Action> actions_;
    // The items of the curvature selector point into this array.
    std::array<YBitmap, YEnvelopePoint::TypeCount> typePictures_;
    std::unique_ptr<YMenu> unitsMenu_;
    // The envelope field that HearUnitsMenu writes. OpenUnitsMenu sets it before the menu is
    // shown.
    int YEnvelope::*menuUnits_ = nullptr;
};
