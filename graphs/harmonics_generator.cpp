/*
 * Builds the window for the harmonics settings of a signal generator and loads sample files into
 * that generator. The constructor adds three panels whose controls point straight at variables in
 * the generator's Analysis, so the handlers carry no values: they tell the editor that something
 * changed. What an analysis yields comes back through Refresh, which shows its message and its
 * period. Sample files go through ReadSample and then OnTimer, which polls until the reading has
 * ended and stores the sample. The generator's lock guards the exchange of sample, message and
 * period; Refresh takes it by itself.
 */
#include "graphs/harmonics_generator.h"

#include "core/exception.h"
#include "core/format.h"
#include "core/random.h"
#include "graphs/graph_axes.h"
#include "graphs/graph_editor.h"
#include "graphs/sample_reading.h"
#include "graphs/signal_generator_editor.h"
#include "gui/band_layouts.h"
#include "gui/grid_layout.h"
#include "gui/window_descriptor.h"
#include "widgets/axis_renderer.h"
#include "widgets/button.h"
#include "widgets/dialog_link.h"
#include "widgets/edit.h"
#include "widgets/scroller.h"
#include "widgets/value_control.h"

// Members are initialized in the order of their declaration, and page_ needs scroller_ to be there
// first. The panels have to exist before Refresh, which goes through values_ and writes to log_,
// both filled by the Add methods.
YSignalGeneratorEditorHarmonicsGenerator::YSignalGeneratorEditorHarmonicsGenerator(YSignalGeneratorEditor& editor,
                                                                                   YValueControlKind kind)
    : YWindow(&editor, "YSignalGeneratorHarmonicsGenerator", Translate("Harmonics generator")), editor_(editor),
      kind_(kind), scroller_(Add<YScroller>("Scroller", YScroller::NoBars)), page_(scroller_.GetContainer())
{
    savesChildrenState = false;
    // HearLoad opens a file dialog, which takes the focus; the window has to outlast that.
    GetDescriptor()->closesOnFocusLoss = false;
    SetHelpText(Translate("<name>Harmonics generator</name> is a powerful tool, that can generate various "
                          "harmonics-based timbres and even analyze a sample file and extract harmonics from it."));
    SetClientControl(&scroller_);
    AddGenerator();
    AddPostProcessor();
    AddAnalyzer();
    scroller_.FitScreen(YScroller::VerticalBar);
    Refresh();
    // Taken only after Refresh, which locks for itself. It covers the test and the path below; the
    // sample itself is stored later by OnTimer, under a guard of its own.
    const YLockGuard guard(editor.GetGenerator().lock);
    // A preset brings the file's path only.
    const YSignalGenerator::Analysis& analysis = editor.GetGenerator().analysis;
    // A sample that is already there is kept and its file isn't read anew. False marks the reading
    // as not chosen by hand, so the harmonics that came with the preset stay as they are.
    if (analysis.sample.GetLength() == 0 && !analysis.sampleFilePath.IsEmpty())
        ReadSample(analysis.sampleFilePath, false);
}

// Defined here because the header only declares YSampleReading, and the unique_ptr in reading_
// needs the complete type to delete it.
YSignalGeneratorEditorHarmonicsGenerator::~YSignalGeneratorEditorHarmonicsGenerator() = default;

// --- What it consists of

YPanel& YSignalGeneratorEditorHarmonicsGenerator::AddPanel(const char* name, const char* caption, const char* help)
{
    // The panel isn't laid out here: the caller puts it at the top of the page or, for the
    // analyzer, into the client area.
    YPanel& panel = page_.Add<YPanel>(name);
    panel.SetCaption(Translate(caption));
    panel.SetHelpText(Translate(help));
    return panel;
}

// Makes a control for each setting, in the style given by kind_. The variables must live as long
// as the controls, which work on them through the pointers. The highest value is 1 throughout:
// Harmonicity, with -1 as its lowest, runs from -1 to 1 and defaults to 0.5.
void YSignalGeneratorEditorHarmonicsGenerator::AddSettings(YPanel& panel, std::initializer_list<Setting> settings)
{
    // Knobs are high, but narrow.
    panel.AddLayout<YLayoutGrid>(kind_ == YValueControlKind::Knob && settings.size() > 1 ? 4 : 2, 0);
    for (const Setting& setting : settings) {
        auto value = std::make_unique<YValuePercents>(setting.variable, setting.lowest, 1);
        value->defaultValue = setting.defaultValue;
        YControlValue& control =
            CreateValueControl(panel, kind_, {Translate(setting.label), YTextLayout::OneLine}, setting.name, *value);
        // The control is created from the value first and takes ownership of it here. After the
        // move the local pointer is null, so anything that needs the value, such as its default,
        // has to come before.
        control.TakeValue(std::move(value));
        control.SetHelpText(Translate(setting.help));
        control.OnChange.AddHandler(*this, &YSignalGeneratorEditorHarmonicsGenerator::HearSetting);
        // Refresh goes through these pointers; the vector doesn't own the controls.
        values_.push_back(&control);
    }
}

// The handler is a method of this class, so the buttons differ in their action but share their
// layout. Callers add the settings first, so the layout of the button follows the grid of the
// settings.
void YSignalGeneratorEditorHarmonicsGenerator::AddButton(
    YPanel& panel, const char* name, const char* text, const char* help,
    void (YSignalGeneratorEditorHarmonicsGenerator::*handler)(const YOnClickParams&))
{
    YButton& button = panel.Add<YButton>(name, YSharedContentData(Translate(text), YTextLayout::OneLine));
    button.SetHelpText(Translate(help));
    button.OnClick.AddHandler(*this, handler);
    panel.AddLayout<YLayoutTop>().AddControl(button);
}

// Harmonicity and Slope reach down to -1, with a neutral 0 in the middle, while Fullness and
// Fundamental minimum begin at 0. The pointers lead into the generator that the editor works on,
// not into a copy.
void YSignalGeneratorEditorHarmonicsGenerator::AddGenerator()
{
    YPanel& panel = AddPanel(
        "Generator", "Generator",
        "<name>Generator panel</name> contains parameters of the harmonics generator. By touching any of the "
        "parameters, the harmonics are changed, however only <reference>Random seed</reference> button changes the "
        "structure completely. Other parameters can be used to tweak the results.");
    page_.AddLayout<YLayoutTop>().AddControl(panel);
    YSignalGenerator::Analysis& analysis = editor_.GetGenerator().analysis;
    AddSettings(
        panel,
        {{"Harmonicity", "Harmonicity", &analysis.harmonicity, -1, 0.5,
          "<name>Harmonicity</name> controls the ratio between natural harmonics and those, which sound "
          "disharmonically (despite the title \"harmonics\"). Assuming 1st harmonic is the fundamental, 2nd harmonic "
          "is "
          "1 octave above, 4th is 2 octaves above, both can be considered very natural. 3rd harmonic is a 1 octave and "
          "5th above the fundamental, and is still pretty harmonic, but less than octaves. 5th harmonic is 2 octaves "
          "and major 3rd above the fundamental. Such a tone may sound very disharmonic in minor scales for example. "
          "Higher harmonics are often very disharmonic and create a typical ringing timbres. <p>When harmonicity "
          "parameter is set to 100%, only octaves are allowed. By lowering the value more and more disharmonic "
          "harmonics are created and with 0% all frequencies are allowed. For values below 0% disharmonics are "
          "preferred, hence you can expect more ringing timbres."},
         {"Slope", "Slope", &analysis.slope, -1, -0.5,
          "<name>Slope</name> defines the amount of higher harmonics compared to lower ones. When 0%, the higher "
          "harmonics have the same levels as lower ones. Typically you use values below 0%, which attenuates the "
          "higher harmonics making the resulting sound darker. Similarly values above 0% make the sound brighter."},
         {"Fullness", "Fullness", &analysis.fullness, 0, 0.5,
          "<name>Fullness</name> controls the number of generated harmonics. With values around 0% the resulting "
          "timbers will contain only a few harmonics making the sound clear. Higher values increase number of "
          "harmonics making the timbre rich."},
         {"FundamentalMinimum", "Fundamental minimum", &analysis.fundamentalMinimum, 0, 0.75,
          "<name>Fundamental minimum</name> controls the minimum level of the fundamental (1st harmonic). Most sounds "
          "have the fundamental very strong as it carries the pitch."}});
    // The seed isn't among values_, so drawing a new one leaves no control to refresh.
    AddButton(panel, "NewSeed", "Random seed",
              "<name>Random seed button</name> generates a new series of harmonics. Pressing this button will create a "
              "whole new timbre.",
              &YSignalGeneratorEditorHarmonicsGenerator::HearNewSeed);
}

void YSignalGeneratorEditorHarmonicsGenerator::AddPostProcessor()
{
    YPanel& panel = AddPanel(
        "PostProcessor", "Post-processor",
        "<name>Post-processor panel</name> contains parameters of the harmonics post-processor. The generator and "
        "sample analyzer first create a series of harmonics, the timbre. These harmonics are mixed depending on the "
        "<reference>Sample ratio</reference> parameter. After that the post-processor is engaged, which can further "
        "transform the harmonics in several ways.");
    page_.AddLayout<YLayoutTop>().AddControl(panel);
    // The post-processor keeps its settings in one array, with a named index for each. All of them
    // default to 0, and only Sharpen goes below that, down to -1.
    double* const settings = editor_.GetGenerator().analysis.postProcess;
    AddSettings(panel, {{"Sharpen", "Sharpen", &settings[YSignalGenerator::Sharpen], -1, 0,
                         "<name>Sharpen</name> is a sort of soft compression/expanding unit. Values below 0% increase "
                         "the level of silent harmonics, while values above 0% increase their level."},
                        {"Noise", "Noise", &settings[YSignalGenerator::Noise], 0, 0,
                         "<name>Noise</name> defines amount of noise added to the timbre. Noise can make the results "
                         "dirty providing much richer timbres."},
                        {"Clean", "Clean", &settings[YSignalGenerator::Clean], 0, 0,
                         "<name>Clean</name> controls the threshold of a gate. It basically attenuates or removes "
                         "harmonics below this level making the output cleaner."},
                        {"Compress", "Compress", &settings[YSignalGenerator::Compress], 0, 0,
                         "<name>Compress</name> smallers dynamic range of the harmonics by increasing levels of the "
                         "silent ones, but keeping levels of the loud ones."},
                        {"Harmonize", "Harmonize", &settings[YSignalGenerator::Harmonize], 0, 0,
                         "<name>Harmonize</name> creates additional higher harmonics from existing ones. This is "
                         "especially useful to transform rich dirty disharmonic timbres into similarly rich but more "
                         "harmonic timbres."}});
}

void YSignalGeneratorEditorHarmonicsGenerator::AddAnalyzer()
{
    YPanel& panel = AddPanel(
        "SampleAnalyzer", "Sample analyzer",
        "<name>Sample analyzer panel</name> contains paramters of the sample analyzer. If there is no sample loaded, "
        "the sample analyzer is turned off. Note that the samples are not stored with the plugin settings, only path "
        "to the target sample file is stored, so it can be used only on the same computer. However generated harmonics "
        "are not destroyed until you modify the settings somehow.");
    // The client area is what the two panels at the top leave over.
    page_.SetClientControl(&panel);
    AddSettings(panel, {{"SampleRatio", "Sample ratio", &editor_.GetGenerator().analysis.sampleRatio, 0, 1,
                         "<name>Sample ratio</name> controls the ratio between the harmonics generator and the sample "
                         "analyzer. When this is 0% the sample analyzer is disabled. When this is 100% the harmonics "
                         "generator is disabled."}});
    AddButton(panel, "File", "Load file", "<name>Load file button</name> lets you select a sample file to analyzer.",
              &YSignalGeneratorEditorHarmonicsGenerator::HearLoad);
    // Receives the messages of analyses and the failures to read a preset's sample. Failures with
    // a file chosen by hand go to a dialog instead.
    log_ = &panel.Add<YMultiLineEdit>("Log");
    log_->SetControlType(YControlType::Panel);
    log_->SetReadOnly(true);
    log_->preferredLines = 3;
    panel.AddLayout<YLayoutBottom>().AddControl(*log_);

    position_.styleColor = YStdColor::Highlight;
    // The mark works on samplePosition itself, so dragging it changes the setting, and HearSetting
    // is called just as for the other controls.
    position_.SetValue(&editor_.GetGenerator().analysis.samplePosition);
    position_.OnChanged.AddHandler(*this, &YSignalGeneratorEditorHarmonicsGenerator::HearSetting);
    YLayout& row = panel.AddLayout<YLayoutHorizontal>();
    row.AddControl(AddGraphs(panel, "Sample", "Sample",
                             "<name>Sample graph</name> shows the analyzed sample and contains a position mark which "
                             "shows the position in the sample which is analyzed and the harmonics are extracted from. "
                             "You can drag this vertical line to specify this position.",
                             {&position_, &sampleImage_}));
    row.AddControl(AddGraphs(panel, "SamplePeriod", "Period",
                             "<name>Period graph</name> shows the image of one period of the analyzed signal.",
                             {&periodImage_}));
    // The copy is made under the lock, because the sample could otherwise be exchanged while it is
    // read. The image points to the member sample_, so its source is set again when OnTimer
    // replaces the contents.
    const YLockGuard guard(editor_.GetGenerator().lock);
    sample_ = editor_.GetGenerator().analysis.sample;
    sampleImage_.SetSource(&sample_);
}

// The graphs are passed by reference and stay members of this window. Across, 0 to 1 spans the
// whole image, so a mark at 0.25 stands a quarter from the left. Upwards, -1 to 1 is labelled as
// -100 to 100 percent.
YGraphEditor& YSignalGeneratorEditorHarmonicsGenerator::AddGraphs(YPanel& panel, const char* name, const char* caption,
                                                                  const char* help,
                                                                  std::initializer_list<YGraph*> graphs)
{
    YGraphEditor& editor = panel.Add<YGraphEditor>(name);
    editor.SetCaption(Translate(caption), YCaptionType::Small);
    editor.SetHelpText(Translate(help));
    editor.minimalClientSize = {250, 150};
    editor.range = {0, 1, -1, 1};
    editor.axes[YGraph::BottomAxis] = MakePercentAxis(0, 1);
    editor.axes[YGraph::LeftAxis].renderer = std::make_shared<YAxisRendererPercents>(-100, 100, 50);
    for (YGraph* const graph : graphs)
        editor.AddGraph(*graph);
    return editor;
}

// Brings the controls, the log and the period image up to date with the generator. The sample
// isn't fetched here: sample_ changes only in AddAnalyzer and OnTimer.
void YSignalGeneratorEditorHarmonicsGenerator::Refresh()
{
    for (YControl* const value : values_)
        value->Refresh();
    const YLockGuard guard(editor_.GetGenerator().lock); // the next analysis may be on its way
    // An empty message leaves the log alone, so the text of a failed reading stays until an
    // analysis has something to say.
    if (const YString& message = editor_.GetGenerator().analysis.message; !message.IsEmpty())
        log_->SetText(message);
    period_ = editor_.GetGenerator().analysis.period; // of the last analysis
    periodImage_.SetSource(&period_);
    Invalidate();
}

// --- What a person does

void YSignalGeneratorEditorHarmonicsGenerator::HearSetting(const YOnNotifyParams&)
{
    // It doesn't matter which control was changed, since they share their variables with the
    // generator. The editor is told first, then those who listen to its harmonicSettingsChanged.
    editor_.TellChange(true);
    editor_.harmonicSettingsChanged.Post(YEventProcessor::Global(), {&editor_});
}

void YSignalGeneratorEditorHarmonicsGenerator::HearNewSeed(const YOnClickParams&)
{
    // The 64 random bits are kept in a signed number, so a seed may be negative.
    editor_.GetGenerator().analysis.seed = static_cast<int64_t>(DrawRandom64());
    editor_.TellChange(true);
}

void YSignalGeneratorEditorHarmonicsGenerator::HearLoad(const YOnClickParams&)
{
    // Without a path nothing changes, and the present sample stays.
    if (const std::optional<YString> path = ChooseSampleFile(*this, "Analyse audio file"))
        ReadSample(*path, true);
}

// --- The sample

void YSignalGeneratorEditorHarmonicsGenerator::ReadSample(const YString& path, bool isChosen)
{
    // A new reading replaces one still under way, whose result is then never stored: if B is
    // chosen while A is being read, only B arrives. The flag describes the latest reading, so both
    // are set together.
    reading_ = std::make_unique<YSampleReading>(path);
    isReadingChosen_ = isChosen;
    SetTimer(YSampleReading::Interval);
}

void YSignalGeneratorEditorHarmonicsGenerator::OnTimer()
{
    // While the reading is at work the timer goes on and asks again at the next tick.
    if (!reading_ || !reading_->HasEnded())
        return;
    StopTimer();
    // Taken out of the member, so reading_ is empty from here on. A tick during the error dialog
    // returns above, and a new reading can begin without destroying this one.
    const std::unique_ptr<YSampleReading> reading = std::move(reading_);
    YSignalGenerator::Analysis& analysis = editor_.GetGenerator().analysis;
    try {
        // A failed reading surfaces here as an exception. Nothing has been stored by then, so the
        // generator keeps its former sample and path.
        sample_ = std::move(reading->GetSample());
        const YLockGuard guard(editor_.GetGenerator().lock);
        analysis.sample = sample_;
        // Otherwise the path came from the generator and is already there.
        if (isReadingChosen_)
            analysis.sampleFilePath = reading->GetPath();
    } catch (const YException& exception) {
        // A preset from another computer names files that aren't here; its harmonics are.
        if (isReadingChosen_)
            DialogLink.showError(*this, exception.message);
        else
            log_->SetText(exception.message);
        return;
    }
    sampleImage_.SetSource(&sample_);
    // The guard ended with the try block, so Refresh can take the lock. A preset's sample is only
    // shown: a new analysis could replace the harmonics that were stored with the preset.
    if (!isReadingChosen_)
        return Refresh();
    editor_.TellChange(true);
}
