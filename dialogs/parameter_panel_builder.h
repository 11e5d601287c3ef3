#pragma once

#include "core/containers.h"
#include "widgets/value_rows.h"

#include <vector>

class YCaptionButton;
class YControl;
class YLayout;
class YLayoutGrid;
struct YPluginParameterInfo;

// Places the controls of a module's parameters as their descriptions say: in grids, and in groups that stand below or
// beside each other.
class YParameterPanelBuilder {
public:
    struct Made {
        int index; // in the module's list
        YControl* control = nullptr;
        YCaptionButton* captionButton = nullptr; // for the caller to own
        bool isGroup = false;
    };

    YParameterPanelBuilder(YControl& content, YValueControlKind kind) : content_(content), kind_(kind) {}

    void Build(const YArray<YPluginParameterInfo*>& parameters, bool isAdvanced);

    std::vector<Made> made;
    bool hasAdvanced = false;

private:
    size_t GetMode() const { return static_cast<size_t>(kind_); }
    std::vector<int> GetOrder(const YArray<YPluginParameterInfo*>& parameters) const;
    void BeginGrid(int columns);
    void AddParameter(int index, YPluginParameterInfo& info);
    void AddAction(int index, const YPluginParameterInfo& info);
    void AddCaptionSwitch(int index, YPluginParameterInfo& info);
    void AddGroup(int index, YPluginParameterInfo& info);
    void AddAcrossColumns(YControl& control);

    YControl& content_;
    YValueControlKind kind_;
    YControl* parent_ = nullptr;
    YControl* captionGroup_ = nullptr; // the newest one with a frame
    YLayout* row_ = nullptr;           // of groups beside each other
    YLayoutGrid* grid_ = nullptr;
    int defaultColumns_ = 1;
};
