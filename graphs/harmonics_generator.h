#pragma once

#include "graphs/audio_image_graph.h"
#include "graphs/line_graph.h"
#include "gui/panel.h"
#include "widgets/value_rows.h"

#include <memory>
#include <vector>

class YEdit;
class YSampleReading;
class YScroller;
class YSignalGeneratorEditor;
class YValue;

// The settings from which a signal generator makes its harmonics: by chance, from a sample, and what is done to both.
class YSignalGeneratorEditorHarmonicsGenerator final : public YWindow {
public:
    // The editor owns it.
    YSignalGeneratorEditorHarmonicsGenerator(YSignalGeneratorEditor& editor, YValueControlKind kind);
    ~YSignalGeneratorEditorHarmonicsGenerator() override;

    void Refresh() override;
    void OnTimer() override;

private:
    struct Setting {
        const char* name;
        const char* label;
        double* variable;
        double lowest;
        double defaultValue;
        const char* help;
    };

    YPanel& AddPanel(const char* name, const char* caption, const char* help);
    void AddSettings(YPanel& panel, std::initializer_list<Setting> settings);
    void AddButton(YPanel& panel, const char* name, const char* text, const char* help,
                   void (YSignalGeneratorEditorHarmonicsGenerator::*handler)(const YOnClickParams&));
    void AddGenerator();
    void AddPostProcessor();
    void AddAnalyzer();
    YGraphEditor& AddGraphs(YPanel& panel, const char* name, const char* caption, const char* help,
                            std::initializer_list<YGraph*> graphs);
    void ReadSample(const YString& path, bool isChosen);

    void HearSetting(const YOnNotifyParams&);
    void HearNewSeed(const YOnClickParams&);
    void HearLoad(const YOnClickParams&);

    YSignalGeneratorEditor& editor_;
    const YValueControlKind kind_;
    YScroller& scroller_;
    YControl& page_;
    std::vector<YControl*> values_;
    YEdit* log_ = nullptr;
    YLineGraphVertical position_;
    // Copies: while these are painted, a host may load others into the generator.
    YAudioSampleData sample_;
    YAudioSampleData period_;
    YAudioImageGraph sampleImage_;
    YAudioImageGraph periodImage_;
    std::unique_ptr<YSampleReading> reading_;
    bool isReadingChosen_ = false; // by hand: it is analysed, and failures are shown
};
