#pragma once

#include "gui/band_layouts.h"
#include "gui/control_watch.h"

#include <array>

// One control in each corner, a row or a column along each edge between them; the inside stays free.
class YLayoutCorner final : public YLayout {
public:
    enum Corner { LeftTop, RightTop, LeftBottom, RightBottom };

    // "target" tells where the control goes.
    void LoadControlFromXml(YControl& control, const YXMLItem& element) override;
    // Nothing yet: the target decides.
    void AddControl(YControl& /*control*/) override {}
    void SetCorner(Corner corner, YControl& control);
    YLayoutClient& GetEdge(YLayoutSide::Side side) { return edges_[static_cast<size_t>(side)]; }

    YRect Arrange(YControl& owner, const YRect& rect) override;
    void ComputeSizes(YControl& owner, YLayoutDemand& demand, const SizeComputer& sizes) override;
    int GetResizableAxes() const override;

private:
    struct Bands {
        int left = 0;
        int top = 0;
        int right = 0;
        int bottom = 0;
        YSize inner;
    };

    void OnControlRemoved(YControl& control) override;
    Bands MeasureBands(YControl& owner);
    int GetSpacing(YControl& owner) const;

    std::array<YControl*, 4> corners_ = {};
    // In the order of YLayoutSide::Side.
    std::array<YLayoutClient, 4> edges_ = {YLayoutClient(YLayoutClient::Column), YLayoutClient(YLayoutClient::Row),
                                           YLayoutClient(YLayoutClient::Column), YLayoutClient(YLayoutClient::Row)};
};
