/*
 * Declares the window with a generator's further settings and what it remembers between events. It
 * keeps plain pointers to its controls and to fields of the generator, which must outlive it. The
 * lists are filled while the window is built and keep their length afterwards; handlers and
 * Refresh search or walk through them. Only the sample reading comes and goes.
 */
#pragma once

#include "dsp/envelope.h"
#include "gui/caption_button.h"
#include "gui/panel.h"
#include "values/value_number.h"

#include <deque>
#include <memory>
#include <vector>

class YEnvelopeEditorControl;
class YLayoutGrid;
class YSampleReading;
class YScroller;
class YSignalGeneratorEditor;
class YTracker;

// What is done to the shape of a signal generator besides mixing it: a sample, bends, harmonics and drawn
// transformations.
class YSignalGeneratorEditorAdvanced final : public YWindow {
public:
    // The editor owns it.
    explicit YSignalGeneratorEditorAdvanced(YSignalGeneratorEditor& editor);
    ~YSignalGeneratorEditorAdvanced() override;

    // The number of columns depends on the width of the captions, so the transformations are
    // arranged anew.
    void ForgetSizes() override { PlaceTransformations(); }
    void Refresh() override;
    void OnTimer() override;

private:
    using Handler = void (YSignalGeneratorEditorAdvanced::*)(const YOnNotifyParams&);
    // Ties a curve control to the envelope and the switch in the generator.
    struct Transformation {
        YEnvelopeEditorControl* control;
        YEnvelope* envelope;
        const bool* isEnabled;
        // The points the control got or delivered last; ShowTransformations compares the envelope
        // with them.
        YArray<YEnvelopePoint> shown;
    };

    void AddSample(YControl& container);
    void AddShape(YControl& container);
    void AddHarmonics(YControl& container);
    void AddTransformation(const char* name, const char* caption, const char* help, YEnvelope& envelope,
                           bool& isEnabled);
    void PlaceTransformations();
    YControl& AddPanel(YControl& container, const char* name, const char* caption, const char* help);
    YTracker& MakeTracker(YControl& panel, const YString& name, std::unique_ptr<YValueNumber<double>> value,
                          Handler handler);
    // Those that were loaded meanwhile.
    void ShowTransformations();
    void UpdateEnabled();

    void HearDepth(const YOnNotifyParams&);
    void HearShape(const YOnNotifyParams&);
    void HearHarmonic(const YOnNotifyParams& params);
    void HearTransformation(const YOnNotifyParams& params);
    void HearEnable(const YOnItemParams<YCaptionButton*>&);
    void HearLoad(const YOnItemParams<YCaptionButton*>&);

    YSignalGeneratorEditor& editor_;
    YScroller& scroller_;
    // Set in the constructor before the first AddTransformation.
    YLayoutGrid* transformationGrid_ = nullptr;
    YTracker* sampleDepth_ = nullptr;
    // A deque, because adding another element leaves the earlier ones where they are in memory.
    std::deque<YCaptionButtons> captionButtons_; // of the panels
    // Every tracker from MakeTracker, those in harmonics_ included.
    std::vector<YControl*> values_;
    std::vector<YControl*> harmonics_; // level and phase of each, from the second on
    std::vector<Transformation> transformations_;
    // Empty unless a file is being read: HearLoad fills it, OnTimer takes it out.
    std::unique_ptr<YSampleReading> reading_;
};
