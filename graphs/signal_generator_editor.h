#pragma once

#include "dsp/signal_generator.h"
#include "graphics/bitmap.h"
#include "graphs/bar_graph.h"
#include "gui/control.h"
#include "gui/preset_link.h"
#include "plugin/plugin_presets.h"
#include "values/parameters/signal_generator_parameters.h"
#include "values/unit_values.h"
#include "widgets/value_rows.h"

#include <array>
#include <memory>
#include <optional>

class YButton;
class YGraphEditor;
class YLayoutSwitch;
class YMenu;
class YSignalGeneratorEditorAdvanced;
class YSignalGeneratorEditorHarmonicsGenerator;
class YSignalGeneratorViewer;
class YStepSequencerEditor;

// Edits a signal generator: a shape mixed from several sources, or harmonics. What people and hosts change only marks
// the generator; it is computed once behind each turn's input, and OnChange follows.
class YSignalGeneratorEditor final : public YControl, public YSignalGeneratorControls, public YPresetTarget {
public:
    // Without a generator it has one of its own. Wide rows hold two values, and are usual with value buttons.
    explicit YSignalGeneratorEditor(YControl* parent, const YString& name = {}, YSignalGenerator* generator = nullptr,
                                    YValueControlKind kind = YValueControlKind::Tracker,
                                    std::optional<bool> isWide = {});
    ~YSignalGeneratorEditor() override;

    YSignalGenerator& GetGenerator() { return *generator_; }
    // A person has changed a setting; or one that the harmonics are made from.
    void TellChange(bool hasNewHarmonics = false);

    void LoadFromXml(const YXMLItem& element) override;
    int GetResizableAxes() const override { return BothAxes; }
    void ForgetSizes() override { DrawModePictures(); }
    void Refresh() override;
    void OnTimer() override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    // --- For the generator's parameters, after changes from outside
    void RefreshBoundParameter(int /*index*/) override { Update(); }
    void Relayout() override { YControl::Relayout(); }
    void Actualise() override { Update(); }
    void RelayoutDisplay(Display /*display*/) override { Update(); }

    bool StorePresetData(YXMLItem& item) override;
    bool LoadPresetData(const YXMLItem& item) override;
    bool IsOwnPreset(const YXMLItem& settings) const override;

private:
    void AddModeButtons();
    void AddShapePage(YValueControlKind kind, bool isWide);
    void AddHarmonicsPage();
    YGraphEditor& AddBars(const char* name, const char* help, YBarGraph& graph);
    void DrawModePictures();
    void ShowMode();
    void UpdateHarmonicsAxis();
    // Computes what was marked and shows it, soon.
    void Update();
    void TellComputed();
    void RefreshWindows();

    void HearValue(const YOnNotifyParams&);
    void HearPhase(const YOnNotifyParams&);
    void HearMode(const YOnNotifyParams&);
    void HearConvert(const YOnClickParams&);
    void HearCount(const YOnNotifyParams&);
    void HearMagnitude(const YOnItemParams<int>& params);
    void HearHarmonicPhase(const YOnItemParams<int>& params);
    void HearRandomize(const YOnClickParams&);

    // --- Windows of their own. Opening one again replaces it.
    void HearEditShape(const YOnClickParams&);
    void HearShapeChange(const YOnNotifyParams& params);
    void HearEditSteps(const YOnClickParams&);
    void HearStepsChange(const YOnNotifyParams&);
    void HearStepHeight(const YOnItemParams<int>& params);
    void HearStepShape(const YOnItemParams<int>& params);
    void HearAdvanced(const YOnClickParams&);
    void HearHarmonicsGenerator(const YOnClickParams&);

    // --- The menu of shapes
    void HearShapeMenuAsked(const YOnClickParams&);
    void HearShapeMenu(const YOnNotifyParams&);
    const YBitmap& DrawShapePicture(int shape);

    std::unique_ptr<YSignalGenerator> ownGenerator_;
    YSignalGenerator* generator_;
    const YSignalGeneratorAccess access_;
    const YValueControlKind kind_;
    bool isTold_ = true;
    bool isUpdateDue_ = false;
    int shownCount_ = 0; // of harmonics, on their axis

    YValueSignalGeneratorShape shape_;
    YValuePercents shapeDepth_;
    YValuePercents stepDepth_;
    YValuePercents smoothness_;
    YValueNumber<int> harmonicsCount_;
    YBarGraph magnitudes_;
    YBarGraph phases_;

    std::array<YBitmap, 2> modePictures_;
    std::array<YBitmap, Waveforms::Count> shapePictures_;
    YLayoutSwitch* pages_ = nullptr;
    std::array<YControl*, 2> modePages_ = {};
    std::array<YButton*, 2> modeButtons_ = {};
    YButton* convertButton_ = nullptr;
    YSignalGeneratorViewer* viewer_ = nullptr;
    std::array<YGraphEditor*, 2> barEditors_ = {};

    std::unique_ptr<YPresetLink> presets_;
    std::unique_ptr<YMenu> shapeMenu_;
    std::unique_ptr<YStepSequencerEditor> stepsWindow_;
    std::unique_ptr<YSignalGeneratorEditorAdvanced> advancedWindow_;
    std::unique_ptr<YSignalGeneratorEditorHarmonicsGenerator> harmonicsWindow_;
};
