#pragma once

#include "dsp/equalizer.h"
#include "graphs/graph.h"
#include "graphs/graph_drag.h"

// The bands of an equalizer as numbered points over frequency and gain. Bars at their sides show and change the width;
// where the gain moves with the sound, handles above and below do so for how far.
class YPullPointGraph final : public YGraph {
public:
    using BandPoint = YEqualizerBase::BandPoint;

    // The equalizer stays the caller's, who applies the changes. While a band is held it is the one to listen to.
    explicit YPullPointGraph(YEqualizerBase& equalizer) : equalizer_(equalizer) {}

    bool tellsAtOnce = true; // otherwise when the button is released
    bool hasDynamicGain = false;
    bool hasUpperHandle = true;
    bool hasLowerHandle = true;
    std::function<YString(const BandPoint&)> pointText;

    // Posted, with the index of the band.
    YEvent<YOnItemParams<int>> OnValueChanged;
    YEvent<YOnItemParams<int>> OnPointRightClick;

    static YColor GetBandColor(int band);
    // A point, or one of its handles.
    bool IsOnBand(YPoint point) const { return FindThing(point).band >= 0; }

    YGraphRange GetDefaultRange() const override;
    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMouse(YGraphEditor& editor, const YSystemEvent& event) override;
    std::optional<YStdCursor> GetCursorType(const YGraphEditor& editor, YPoint point) override;
    void AddMouseHelp(YXMLItem& record) const override;
    void PrepareMapping(const YGraphEditor& editor) override;
    void EndDrag() override;
    bool SaveSettings(YXMLItem& item) const override;
    void LoadSettings(const YXMLItem& item) override;

private:
    static constexpr int PointRadius = 5; // it grows with the height, as its number does

    enum class Thing { None, Point, Width, DynamicGain };
    struct Hit {
        Thing thing = Thing::None;
        int band = -1;
        friend bool operator==(const Hit&, const Hit&) = default;
    };

    YPointF GetPixel(const BandPoint& band) const { return mapping_.GetPixel({band.x, band.gain}); }
    // How long they are drawn, at 100 %, and how far they reach for the hand. 0: there is none.
    static int GetWidthHandle(const BandPoint& band);
    int GetDynamicHandle(const BandPoint& band, int direction) const; // -1 above, 1 below
    int FindPointAt(YPoint point) const;
    Hit FindThing(YPoint point) const;

    template<class ChangeBand>
    void Change(int band, const ChangeBand& change);
    void Tell(int band);
    bool ResetThing(const Hit& hit);
    bool DoubleClick(const YSystemEvent& event);
    bool AddBandAt(const YSystemEvent& event);
    void BeginDrag(const Hit& hit, const YSystemEvent& event);
    void ContinueDrag(const YSystemEvent& event);

    void PaintBand(YDrawer& drawer, int index) const;
    void PaintHandles(YDrawer& drawer, const BandPoint& band, YPoint at, YColor color) const;
    YString GetHint(const YGraphEditor& editor) const;

    YEqualizerBase& equalizer_;
    YGraphMapping mapping_;
    Hit drag_;
    Hit rightPress_;
    YGraphDrag way_;
    YPoint anchor_; // of a handle: the pointer is put back there
    bool isLeftSide_ = false;
    bool isChangePending_ = false;
};
