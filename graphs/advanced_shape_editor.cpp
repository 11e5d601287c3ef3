/*
 * A window with further settings of a signal generator, working directly on the generator that its
 * editor owns or refers to. The trackers and switches are given pointers to the generator's
 * fields, so their handlers merely spread the news; envelopes and samples are copied in under the
 * generator's lock. A sample is read in the background: HearLoad starts the reading and a timer,
 * and OnTimer takes over the result. Refresh goes the other way and brings the controls up to date
 * with the generator.
 */
#include "graphs/advanced_shape_editor.h"

#include "core/exception.h"
#include "core/format.h"
#include "graphs/envelope_editor.h"
#include "graphs/sample_reading.h"
#include "graphs/signal_generator_editor.h"
#include "gui/band_layouts.h"
#include "gui/control_style.h"
#include "gui/grid_layout.h"
#include "gui/window_descriptor.h"
#include "widgets/dialog_link.h"
#include "widgets/scroller.h"
#include "widgets/tracker.h"

#include <algorithm>

namespace {

YSharedContentData MakeLabel(const YString& text)
{
    return {text, YTextLayout::OneLine};
}

} // namespace

// The order matters: UpdateEnabled needs the tracker made by AddSample, AddTransformation puts its
// control into transformationGrid_, and PlaceTransformations needs both transformations to be
// there.
YSignalGeneratorEditorAdvanced::YSignalGeneratorEditorAdvanced(YSignalGeneratorEditor& editor)
    : YWindow(&editor, "AdvancedShapeEditor", Translate("Advanced settings")), editor_(editor),
      scroller_(Add<YScroller>("Scroller", YScroller::NoBars))
{
    savesChildrenState = false;
    minimalClientSize.width = 300;
    GetDescriptor()->closesOnFocusLoss = false;
    SetClientControl(&scroller_);
    YControl& page = scroller_.GetContainer();
    // The three panels share a container at the top of the page; the grid with the transformations
    // is laid out below it in the page itself.
    YContainer& container = page.Add<YContainer>("Container");
    page.AddLayout<YLayoutTop>().AddControl(container);
    AddSample(container);
    AddShape(container);
    AddHarmonics(container);

    transformationGrid_ = &page.AddLayout<YLayoutGrid>(1, 2);
    transformationGrid_->fillsHeight = true;
    YSignalGenerator::Operations& operations = editor.GetGenerator().operations;
    AddTransformation("Transform", "Shape transformation",
                      "<name>Shape transformation graph</name> lets you perform arbitrary modification on the graph "
                      "shape. Y axis represents position in the source signal attached to position in the target "
                      "signal.",
                      operations.transform, operations.transforms);
    AddTransformation("AmplitudeTransform", "Amplitude transformation",
                      "<name>Amplitude transformation graph</name> lets you perform arbitrary modification on the "
                      "graph amplitude. X axis represents original values, Y axis defines resulting values.",
                      operations.amplitudeTransform, operations.transformsAmplitude);
    UpdateEnabled();
    PlaceTransformations();
}

// Defined here, where YSampleReading is a complete type, as the unique_ptr to it requires.
YSignalGeneratorEditorAdvanced::~YSignalGeneratorEditorAdvanced() = default;

// Each panel gets a top layout of its own, so panels appear in the order in which they are added.
// Caption and help are translated here; callers pass the untranslated text.
YControl& YSignalGeneratorEditorAdvanced::AddPanel(YControl& container, const char* name, const char* caption,
                                                   const char* help)
{
    YPanel& panel = container.Add<YPanel>(name);
    panel.SetCaption(Translate(caption));
    panel.SetHelpText(Translate(help));
    container.AddLayout<YLayoutTop>().AddControl(panel);
    return panel;
}

// Makes a tracker for a number of the generator and enters it in values_, which is how Refresh
// finds it.
YTracker& YSignalGeneratorEditorAdvanced::MakeTracker(YControl& panel, const YString& name,
                                                      std::unique_ptr<YValueNumber<double>> value, Handler handler)
{
    YTracker& tracker = panel.Add<YTracker>(name);
    // Must come before the move, which leaves value empty.
    value->defaultValue = 0;
    tracker.TakeValue(std::move(value));
    tracker.OnChange.AddHandler(*this, handler);
    values_.push_back(&tracker);
    return tracker;
}

void YSignalGeneratorEditorAdvanced::AddSample(YControl& container)
{
    YControl& panel = AddPanel(container, "CustomSample", "Custom sample",
                               "<name>Custom sample panel</name> contains paramters of the custom sample you can load "
                               "and mix with the other sources.");
    // Kept apart from the other trackers because UpdateEnabled switches it on and off with the
    // sample.
    sampleDepth_ =
        &MakeTracker(panel, "Depth", std::make_unique<YValuePercents>(&editor_.GetGenerator().customSampleDepth, 0, 1),
                     &YSignalGeneratorEditorAdvanced::HearDepth);
    AddLabeledControl(panel, MakeLabel(Translate("Depth")), *sampleDepth_);
    captionButtons_.emplace_back(panel).Add(
        "Load", MakeLabel(Translate("Load sample")),
        Translate("<name>Load sample button</name> lets you choose an audio file. It becomes one cycle of the signal."),
        *this, &YSignalGeneratorEditorAdvanced::HearLoad);
}

void YSignalGeneratorEditorAdvanced::AddShape(YControl& container)
{
    YControl& panel = AddPanel(container, "Shape", "Shape",
                               "<name>Shape panel</name> contains paramters modifying shape of the signal.");
    YSignalGenerator::Operations& operations = editor_.GetGenerator().operations;
    // These four differ only in name, label and value; they share HearShape.
    const auto add = [&](const char* name, const char* label, std::unique_ptr<YValueNumber<double>> value) {
        AddLabeledControl(panel, MakeLabel(Translate(label)),
                          MakeTracker(panel, name, std::move(value), &YSignalGeneratorEditorAdvanced::HearShape));
    };
    add("Phase", "Phase", std::make_unique<YValueDegreesFrom01>(&operations.phase, -1, 1));
    add("Skew", "Skew", std::make_unique<YValuePercents>(&operations.skew, -1, 1));
    add("FullSkew", "Full skew", std::make_unique<YValuePercents>(&operations.fullSkew, -1, 1));
    add("Halve", "Halve", std::make_unique<YValuePercents>(&operations.halve, -1, 1));
}

void YSignalGeneratorEditorAdvanced::AddHarmonics(YControl& container)
{
    YControl& panel = AddPanel(container, "Harmonics", "Harmonics",
                               "<name>Harmonics panel</name> lets you add separate harmonics of the original signal.");
    YLayoutGrid& grid = panel.AddLayout<YLayoutGrid>(3, 0);
    YSignalGenerator::Operations& operations = editor_.GetGenerator().operations;
    for (int i = 0; i < YSignalGenerator::ShapeHarmonicCount; ++i) {
        // The first tracker stands for the second harmonic, so i = 0 is labelled 2.
        const YString number = YString::FromInteger(i + 2);
        YTracker& level = MakeTracker(panel, number, std::make_unique<YValuePercents>(&operations.harmonics[i], -1, 1),
                                      &YSignalGeneratorEditorAdvanced::HearHarmonic);
        AddLabeledControl(panel, MakeLabel(number), level);
        YTracker& phase = MakeTracker(panel, number + "phase",
                                      std::make_unique<YValueDegreesFrom01>(&operations.harmonicPhases[i], 0, 1),
                                      &YSignalGeneratorEditorAdvanced::HearHarmonic);
        grid.AddControl(phase);
        // Level, then phase: HearHarmonic works out from the position which of the two was moved
        // and for which harmonic.
        harmonics_.insert(harmonics_.end(), {&level, &phase});
    }
}

// The envelope and the switch must live as long as this window, as their addresses are kept in
// transformations_ and the caption button.
void YSignalGeneratorEditorAdvanced::AddTransformation(const char* name, const char* caption, const char* help,
                                                       YEnvelope& envelope, bool& isEnabled)
{
    YEnvelopeEditorControl& control = scroller_.GetContainer().Add<YEnvelopeEditorControl>(name);
    transformationGrid_->AddControl(control);
    control.SetCaption(Translate(caption), YCaptionType::Small);
    control.SetHelpText(Translate(help));
    control.OnChange.AddHandler(*this, &YSignalGeneratorEditorAdvanced::HearTransformation);
    captionButtons_.emplace_back(control).AddSwitch(
        "Enabled", YStdIcon::Enable, &isEnabled,
        Translate("<name><img icon=enable> button</name> switches the transformation on and off."), *this,
        &YSignalGeneratorEditorAdvanced::HearEnable);
    // Held to the end of the function, so the control and the copy in shown get the same points.
    const YLockGuard guard(editor_.GetGenerator().lock);
    control.Show(envelope);
    transformations_.push_back({&control, &envelope, &isEnabled, envelope.points});
}

// Side by side, if the screen has room for their titles.
void YSignalGeneratorEditorAdvanced::PlaceTransformations()
{
    int width = 0;
    for (const Transformation& transformation : transformations_)
        width += GetStyle().GetCaptionWidth(*transformation.control);
    // Titles of 300 and 320 pixels make 620: side by side on a work area 1920 wide (limit 1824),
    // one below the other on one 640 wide (limit 608).
    const bool isWide = width < GetWorkArea().Width() * 0.95;
    transformationGrid_->SetColumnCount(isWide ? 2 : 1);
    // The last transformation goes to cell (1, 0) beside the first or to (0, 1) below it.
    transformationGrid_->SetCell(isWide, !isWide, *transformations_.back().control);
    // Comes last, since the new arrangement changes the height of the page.
    scroller_.FitScreen(YScroller::VerticalBar);
}

// Compares the generator's points with those last shown and passes on only the curves that differ.
// Other changes in an envelope are not noticed here.
void YSignalGeneratorEditorAdvanced::ShowTransformations()
{
    // Covers comparing, copying and showing, so that the points cannot change in between.
    const YLockGuard guard(editor_.GetGenerator().lock);
    for (Transformation& transformation : transformations_) {
        const YArray<YEnvelopePoint>& points = transformation.envelope->points;
        YArray<YEnvelopePoint>& shown = transformation.shown;
        if (std::equal(points.begin(), points.end(), shown.begin(), shown.end()))
            continue;
        shown = points;
        transformation.control->Show(*transformation.envelope);
    }
}

// Brings the controls in line with the flags of the generator. It changes no flag itself and can
// be called at any time once the controls exist.
void YSignalGeneratorEditorAdvanced::UpdateEnabled()
{
    sampleDepth_->SetEnabled(editor_.GetGenerator().hasCustomSample);
    // Only the inside of the control is switched off; the caption with the button stays usable, or
    // the transformation could not be switched on again.
    for (const Transformation& transformation : transformations_)
        transformation.control->GetClientControl()->SetEnabled(LoadShared(*transformation.isEnabled));
}

// For changes made outside this window. The trackers read their numbers again, then curves and
// enabled states follow.
void YSignalGeneratorEditorAdvanced::Refresh()
{
    for (YControl* const value : values_)
        value->Refresh();
    ShowTransformations();
    UpdateEnabled();
    Invalidate();
}

// --- What a person does

void YSignalGeneratorEditorAdvanced::HearDepth(const YOnNotifyParams&)
{
    editor_.TellChange();
}

// Besides the general change, tells listeners that the shape settings have moved; the depth of the
// sample does without this second event.
void YSignalGeneratorEditorAdvanced::HearShape(const YOnNotifyParams&)
{
    editor_.TellChange();
    editor_.transformationsChanged.Post(YEventProcessor::Global(), {&editor_});
}

// One handler for levels and phases. The phase tracker of the third harmonic is at index 3: odd,
// so shapePhaseChanged is posted, with 3 / 2 = 1 as the harmonic, the same index as in
// operations.harmonicPhases.
void YSignalGeneratorEditorAdvanced::HearHarmonic(const YOnNotifyParams& params)
{
    const auto index =
        static_cast<int>(std::find(harmonics_.begin(), harmonics_.end(), params.sender) - harmonics_.begin());
    editor_.TellChange();
    auto& event = index % 2 ? editor_.shapePhaseChanged : editor_.shapeLevelChanged;
    event.Post(YEventProcessor::Global(), {&editor_, index / 2});
}

void YSignalGeneratorEditorAdvanced::HearTransformation(const YOnNotifyParams& params)
{
    for (Transformation& transformation : transformations_) {
        // The cast gives both sides the same pointer type; the sender is known only as a control.
        if (static_cast<YControl*>(transformation.control) != params.sender)
            continue;
        // Ends with this pass of the loop, so the lock is free again when TellChange is called.
        const YLockGuard guard(editor_.GetGenerator().lock);
        *transformation.envelope = transformation.control->GetEnvelope();
        // What was drawn here counts as shown already, and the next Refresh does not load it into
        // the control again.
        transformation.shown = transformation.envelope->points;
    }
    editor_.TellChange();
}

// The button was given the address of the flag, so only what depends on it is left to do.
void YSignalGeneratorEditorAdvanced::HearEnable(const YOnItemParams<YCaptionButton*>&)
{
    UpdateEnabled();
    editor_.TellChange();
}

void YSignalGeneratorEditorAdvanced::HearLoad(const YOnItemParams<YCaptionButton*>&)
{
    const std::optional<YString> path = ChooseSampleFile(*this, "Load custom sample");
    // No file was chosen; a reading that is still under way goes on.
    if (!path)
        return;
    // Takes the place of an earlier reading, whose result is then never used.
    reading_ = std::make_unique<YSampleReading>(*path);
    SetTimer(YSampleReading::Interval);
}

// Polls the reading. The sample is handed over here, in the window's own timer call, and not by
// the reading itself.
void YSignalGeneratorEditorAdvanced::OnTimer()
{
    if (!reading_ || !reading_->HasEnded())
        return;
    StopTimer();
    // Timer and member are cleared before anything can throw, so a file that fails is reported
    // once. The local pointer keeps the reading alive while sample refers into it.
    const std::unique_ptr<YSampleReading> reading = std::move(reading_);
    try {
        const YAudioSampleData& sample = reading->GetSample();
        // Released when the try block is left, thus before the error message is shown.
        const YLockGuard guard(editor_.GetGenerator().lock);
        editor_.GetGenerator().SetCustomSample(sample);
    } catch (const YException& exception) {
        DialogLink.showError(*this, exception.message);
        // The generator was not given a new sample, so there is no change to tell.
        return;
    }
    UpdateEnabled();
    editor_.TellChange();
}
