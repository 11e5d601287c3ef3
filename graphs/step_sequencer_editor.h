#pragma once

#include "dsp/signal_generator.h"
#include "graphics/bitmap.h"
#include "graphs/bar_graph.h"
#include "graphs/drawing_window.h"
#include "gui/caption_button.h"
#include "gui/preset_link.h"
#include "plugin/plugin_presets.h"
#include "values/value_number.h"

#include <array>
#include <memory>

class YGraphEditor;

// A sequence of up to 32 steps, each with a height and, for a signal generator, a shape. Changes are in place at once.
class YStepSequencerEditor final : public YDrawingWindow, public YPresetTarget {
public:
    // The count and its 32 heights stay the caller's.
    YStepSequencerEditor(YControl* owner, const YString& name, int* count, float* heights);
    YStepSequencerEditor(YControl* owner, const YString& name, YSignalGenerator& generator);
    ~YStepSequencerEditor() override;

    // For steps of something else than a generator.
    void SetRange(double minimum, double maximum, double base);

    // Single steps that a person has changed. OnChange tells of every change, also of several at once.
    YEvent<YOnItemParams<int>> OnHeightChanged;
    YEvent<YOnItemParams<int>> OnShapeChanged;

    void ForgetSizes() override { DrawShapePictures(); }
    void Refresh() override;

    bool StorePresetData(YXMLItem& item) override;
    bool LoadPresetData(const YXMLItem& item) override;
    bool IsOwnPreset(const YXMLItem& settings) const override;

protected:
    void Restore() override;

private:
    static constexpr int StepCount = YSignalGenerator::StepCount;
    static constexpr int ShapeCount = Waveforms::StepShapeCount;
    class Graph;

    YStepSequencerEditor(YControl* owner, const YString& name, int* count, float* heights, YSignalGenerator* generator);
    void AddCommands();
    void AddShapes();
    void DrawShapePictures();
    // Axes and base follow from the settings.
    void UpdateAxes();
    void Tell();

    void HearCount(const YOnNotifyParams&);
    void HearBase(const YOnItemParams<YCaptionButton*>&);
    void HearBar(const YOnItemParams<int>& params);
    void HearRandomHeights(const YOnClickParams&);
    void HearRandomShapes(const YOnClickParams&);

    int* count_;
    float* heights_;
    YSignalGenerator* generator_;
    struct {
        int count;
        std::array<float, StepCount> heights;
        std::array<int8_t, StepCount> shapes;
        bool baseLowest;
    } saved_;

    YValueNumber<int> countValue_;
    std::unique_ptr<Graph> graph_;
    YGraphEditor* editor_ = nullptr;
    YShared<int> drawnShape_ = -1; // given to the steps that are drawn; -1: they keep theirs
    std::array<YBitmap, ShapeCount> shapePictures_;
    YCaptionButtons captionButtons_ = YCaptionButtons(*this);
    std::unique_ptr<YPresetLink> presets_;
};
