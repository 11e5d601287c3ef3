/*
 * Builds the editor's two pages, shape and harmonics, on values that point straight into the
 * generator's settings, and turns their changes into one delayed computation. A handler marks the
 * generator through TellChange, which starts a timer unless one is running; OnTimer then computes,
 * refreshes the controls and posts the change. Changes from outside enter at Update instead, so
 * they are shown without being posted. Presets and saved states replace the generator's settings
 * as a whole and then take the same path through the timer.
 */
#include "graphs/signal_generator_editor.h"

#include "core/format.h"
#include "graphs/advanced_shape_editor.h"
#include "graphs/graph_axes.h"
#include "graphs/graph_editor.h"
#include "graphs/harmonics_generator.h"
#include "graphs/signal_generator_viewer.h"
#include "graphs/step_sequencer_editor.h"
#include "gui/band_layouts.h"
#include "gui/control_style.h"
#include "gui/grid_layout.h"
#include "gui/panel.h"
#include "gui/style_drawer.h"
#include "gui/switch_layout.h"
#include "streams/xml_item.h"
#include "values/audio_names.h"
#include "widgets/axis_renderer.h"
#include "widgets/button.h"
#include "widgets/control_help.h"
#include "widgets/menu.h"
#include "widgets/tracker.h"

#include <cmath>
#include <numbers>

namespace {

constexpr int SideButtonWidth = 32;
constexpr int ShapeWidth = 240; // of "50% Disharmonics, 50% Sine square root"

} // namespace

// The order of the members matters here: ownGenerator_ comes before generator_, which may point to
// it, and the values and graphs after that take addresses inside the generator. A generator that
// is passed in stays the caller's and has to outlive the editor.
YSignalGeneratorEditor::YSignalGeneratorEditor(YControl* parent, const YString& name, YSignalGenerator* generator,
                                               YValueControlKind kind, std::optional<bool> isWide)
    : YControl(parent, name), ownGenerator_(generator ? nullptr : std::make_unique<YSignalGenerator>()),
      generator_(generator ? generator : ownGenerator_.get()), access_(generator_->GetAccess()), kind_(kind),
      shape_(&generator_->shape, 0, Waveforms::Count - 1), shapeDepth_(&generator_->envelopeDepth, 0, 1),
      stepDepth_(&generator_->stepDepth, 0, 1), smoothness_(&generator_->smoothness, 0, 1),
      harmonicsCount_(&generator_->analysis.count, 1, YSignalGenerator::HarmonicCount),
      magnitudes_(generator_->analysis.magnitudes, &generator_->analysis.count),
      phases_(generator_->analysis.phases, &generator_->analysis.count)
{
    SetControlType(YControlType::Control);
    isTabStop = false;
    // SaveState stores the generator as a whole, so the children have nothing of their own to
    // keep.
    savesChildrenState = false;
    shape_.inc = 0.01;
    shape_.maxinc = 0.1;
    // A fresh settings object supplies the defaults, so that they can't drift apart from the
    // generator's own.
    const YSignalGeneratorSettings defaults;
    shape_.defaultValue = defaults.shape;
    shapeDepth_.defaultValue = defaults.envelopeDepth;
    stepDepth_.defaultValue = defaults.stepDepth;
    smoothness_.defaultValue = defaults.smoothness;
    harmonicsCount_.defaultValue = defaults.analysis.count;
    presets_ = PresetButtons.addPresetButtons(*this, *this, "YSignalGenerator", true);
    DrawModePictures();
    AddModeButtons();
    pages_ = &AddLayout<YLayoutSwitch>();
    // Unless the caller decides, rows are wide just for value buttons.
    AddShapePage(kind, isWide.value_or(kind == YValueControlKind::Button));
    AddHarmonicsPage();
    // This needs the bar editors, and ShowMode the buttons and both pages, so the two come last.
    UpdateHarmonicsAxis();
    ShowMode();
}

YSignalGeneratorEditor::~YSignalGeneratorEditor()
{
    // The link was given this editor as its target, so it goes first, while the windows and the
    // other members still exist.
    presets_.reset();
}

// --- What it consists of

// One period of a sine, and bars that fall: the two modes.
void YSignalGeneratorEditor::DrawModePictures()
{
    constexpr int size = 24;
    constexpr YColor color = {255, 255, 255};
    YControlStyle& style = GetStyle();
    // The mode buttons point to these bitmaps, so they are redrawn in place when sizes change.
    // They start out fully transparent, as only the drawn pixels should count in the mask.
    for (YBitmap& picture : modePictures_) {
        picture.SetSize(style.ScaleX(size), style.ScaleY(size));
        picture.Fill(color.WithAlpha(0));
    }
    const int width = modePictures_[0].GetWidth();
    const int height = modePictures_[0].GetHeight();
    YDrawerUsingStyle shape(*this, style, &modePictures_[0]);
    // Two passes, one pixel apart, make the line thicker. With a width of 24, x runs from 1 to 22
    // and the phase from 0 / 21 to 21 / 21, one full period. The wave is subtracted because y
    // grows downwards.
    for (const double offset : {-0.5, 0.5}) {
        for (int x = 1; x < width - 1; ++x) {
            const double wave = std::sin(2 * std::numbers::pi * (x - 1) / (width - 3));
            const YPointF at = {double(x), (height - 1) / 2.0 + offset - wave * height * 0.36};
            if (x == 1)
                shape.MoveToF(at);
            else
                shape.LineToF(at, color, YColorOp::Overlay);
        }
    }
    YDrawerUsingStyle harmonics(*this, style, &modePictures_[1]);
    // At 24 by 24 the bars begin at x = 2, 6, 10, 14 and 18, are 2 wide and have their tops at y =
    // 2, 6, 10, 14 and 18. They all end at 21, so each is 4 lower than the one before.
    for (int i = 0; i < 5; ++i) {
        const int left = 2 + i * (width - 3) / 5;
        const int top = height - 2 - (height - 4) * (5 - i) / 5;
        harmonics.FillRectangle({left, top, left + (width - 3) / 5 - 2, height - 3}, color, YColorOp::Copy);
    }
}

void YSignalGeneratorEditor::AddModeButtons()
{
    YLayout& column = AddLayout<YLayoutLeft>();
    const auto add = [&](const char* name, const YSharedContentData& content, const char* help) -> YButton& {
        YButton& button = Add<YButton>(name, content);
        button.SetHelpText(Translate(help));
        column.AddControl(button);
        return button;
    };
    const auto makeContent = [&](size_t mode) {
        YSharedContentData content;
        content.MakeUnique().image = YContentData::Mask{&modePictures_[mode], YStdColor::Text};
        return content;
    };
    modeButtons_[0] =
        &add("Shape", makeContent(0),
             "<name>Shape button</name> lets you edit shape of the oscillator. This is especially advantageous for "
             "low-frequency oscillators, where the shape matters despite it doesn't have any physical meaning.");
    convertButton_ =
        &add("Convert", YStdIcon::Down,
             "<name><img icon=down> button</name> converts current shape into harmonic-based representation. Note that "
             "since the number of harmonics is limited, the result will not perfectly resemble the original shape.");
    modeButtons_[1] =
        &add("Harmonics", makeContent(1),
             "<name>Harmonics button</name> lets you edit levels and phases of individual harmonics. This is "
             "especially advantageous for high-frequency oscillators, hence sound generators.");
    convertButton_->OnClick.AddHandler(*this, &YSignalGeneratorEditor::HearConvert);
    convertButton_->layoutRatio.y = 0;
    for (size_t mode = 0; mode < modeButtons_.size(); ++mode) {
        // The buttons write the mode into the generator themselves, 0 for the shape and 1 for
        // harmonics. The second joins the group of the first, so the first has to be set up before
        // it.
        modeButtons_[mode]->JoinGroup(&generator_->mode, static_cast<int>(mode), mode ? modeButtons_[0] : nullptr);
        modeButtons_[mode]->OnChange.AddHandler(*this, &YSignalGeneratorEditor::HearMode);
    }
}

void YSignalGeneratorEditor::AddShapePage(YValueControlKind kind, bool isWide)
{
    YContainer& page = Add<YContainer>("ModeNormal");
    pages_->AddControl(page);
    modePages_[0] = &page;
    YContainer& rows = page.Add<YContainer>("Trackers");
    page.AddLayout<YLayoutTop>().AddControl(rows);

    YLayout& side = rows.AddLayout<YLayoutRight>();
    YButton& advanced = rows.Add<YButton>("Advanced", YSharedContentData(Translate("Advanced"), YTextLayout::OneLine));
    advanced.SetHelpText(Translate("<name>Advanced button</name> shows more ways to transform the shape."));
    advanced.OnClick.AddHandler(*this, &YSignalGeneratorEditor::HearAdvanced);
    side.AddControl(advanced);

    // A value takes two cells, and its Edit button or a skipped cell the third. Wide rows hold a
    // value without a button and one with it, 2 + 3 = 5 cells, so nothing is skipped there.
    YLayoutGrid& grid = rows.AddLayout<YLayoutGrid>(isWide ? 5 : 3, 0);
    using ClickHandler = void (YSignalGeneratorEditor::*)(const YOnClickParams&);
    const auto add = [&](const char* name, const char* label, YValue& value, ClickHandler edit) -> YControlValue& {
        YControlValue& control =
            CreateValueControlCompact(rows, kind, {Translate(label), YTextLayout::OneLine}, name, value);
        control.OnChange.AddHandler(*this, &YSignalGeneratorEditor::HearValue);
        if (edit) {
            YButton& button = rows.Add<YButton>("edit", YSharedContentData(Translate("Edit"), YTextLayout::OneLine));
            button.layoutRatio.x = 0;
            button.OnClick.AddHandler(*this, edit);
            grid.AddControl(button);
        } else if (!isWide) {
            grid.SkipCell();
        }
        return control;
    };
    YControlValue& shape = add("Shape", "Main shape", shape_, nullptr);
    // Null when the values are shown as another kind of control, which then keeps its usual size.
    if (auto* const tracker = dynamic_cast<YTracker*>(&shape)) {
        tracker->showsValueBox = false; // two names and their shares need the whole track
        tracker->minimalClientSize.width = ShapeWidth;
    }
    add("EnvelopeDepth", "Custom shape", shapeDepth_, &YSignalGeneratorEditor::HearEditShape);
    // The place of Smoothness depends on the width: in wide rows it has to come before the step
    // sequencer to fill the two cells left of it, in narrow ones it is the last row.
    if (isWide)
        add("Smoothness", "Smoothness", smoothness_, nullptr);
    add("StepDepth", "Step sequencer", stepDepth_, &YSignalGeneratorEditor::HearEditSteps);
    if (!isWide)
        add("Smoothness", "Smoothness", smoothness_, nullptr);

    viewer_ = &page.Add<YSignalGeneratorViewer>("Viewer", *generator_);
    // Dragging in the viewer changes the phase directly; HearPhase then only has to tell of it.
    viewer_->draggedValue = &generator_->operations.phase;
    viewer_->SetHelpText(Translate("<name>Shape</name> is one cycle of the signal. Drag it sideways to move it, and "
                                   "click it using the right mouse button to choose another one."));
    viewer_->OnChange.AddHandler(*this, &YSignalGeneratorEditor::HearPhase);
    viewer_->OnRightClick.AddHandler(*this, &YSignalGeneratorEditor::HearShapeMenuAsked);
    page.SetClientControl(viewer_);
}

void YSignalGeneratorEditor::AddHarmonicsPage()
{
    YContainer& page = Add<YContainer>("ModeHarmonics");
    pages_->AddControl(page);
    // AddBars puts its editors on this page, so it has to be set before they are made.
    modePages_[1] = &page;
    page.AddLayout<YLayoutGrid>(2, 0);
    YTracker& count = page.Add<YTracker>("Count", &harmonicsCount_);
    count.OnChange.AddHandler(*this, &YSignalGeneratorEditor::HearCount);
    AddLabeledControl(page, {Translate("Count"), YTextLayout::OneLine}, count);

    YLayout& side = page.AddLayout<YLayoutLeft>();
    YButton& generate = page.Add<YButton>("Generator", YSharedContentData(YStdIcon::Process));
    generate.minimalClientSize.width = SideButtonWidth;
    generate.SetHelpText(
        Translate("<name><img icon=process> button</name> shows a powerful harmonics generator, which can create "
                  "unlimited number of various timbres and even analyze a sample and extract harmonics from it."));
    generate.OnClick.AddHandler(*this, &YSignalGeneratorEditor::HearHarmonicsGenerator);
    side.AddControl(generate);
    YButton& random = page.Add<YButton>("Random", YSharedContentData(Translate("Randomize"), YTextLayout::OneLine));
    random.SetHelpText(Translate(
        "<name>Randomize button</name> selects random parameters for the harmonics generator, so you can use it to "
        "instantly get a random sound character. Hold <control>Ctrl</control> to slightly modify existing generator "
        "settings instead of completely changing them."));
    random.OnClick.AddHandler(*this, &YSignalGeneratorEditor::HearRandomize);
    side.AddControl(random);

    YLayout& graphs = page.AddLayout<YLayoutVertical>();
    barEditors_ = {
        &AddBars("Magnitudes", "<name>Magnitudes graph</name> contains levels of the individual harmonics.",
                 magnitudes_),
        &AddBars("Phases", "<name>Phases graph</name> contains phases of the individual harmonics.", phases_)};
    for (YGraphEditor* const editor : barEditors_)
        graphs.AddControl(*editor);
    // The handlers listen to the graphs, not their editors, because the graphs know which bar has
    // changed.
    magnitudes_.OnBarChanged.AddHandler(*this, &YSignalGeneratorEditor::HearMagnitude);
    phases_.OnBarChanged.AddHandler(*this, &YSignalGeneratorEditor::HearHarmonicPhase);
}

YGraphEditor& YSignalGeneratorEditor::AddBars(const char* name, const char* help, YBarGraph& graph)
{
    YGraphEditor& editor = modePages_[1]->Add<YGraphEditor>(name);
    editor.SetControlType(YControlType::NoBackground);
    editor.SetHelpText(Translate(help));
    // Bars hold values from 0 to 1, shown as percents.
    editor.axes[YGraph::LeftAxis] = MakePercentAxis(0, 1);
    editor.AddGraph(graph);
    return editor;
}

void YSignalGeneratorEditor::UpdateHarmonicsAxis()
{
    // Does nothing while the count is the one shown. shownCount_ starts at 0, below the smallest
    // count of the tracker, so the call in the constructor builds the first axis.
    const int count = LoadShared(generator_->analysis.count);
    if (count == shownCount_)
        return;
    shownCount_ = count;
    const auto numbers = std::make_shared<YAxisRendererIntegers>(0, count, 1);
    for (YGraphEditor* const editor : barEditors_) {
        // The axis runs from 0 to 1 whatever the count, so labels are scaled: with 16 harmonics, x
        // = 0.25 reads as 4. The function keeps its own copy of the count, which is why a new
        // count needs a new axis.
        editor->axes[YGraph::BottomAxis] = {
            numbers, [count](double x, double step) { return FormatAxisNumber(x * count, step * count, 1); }};
        editor->Refresh();
    }
}

// Brings buttons and page in line with the generator's mode, wherever the change came from. It can
// be called at any time once the pages exist, as it leaves a page alone that is already the only
// one visible.
void YSignalGeneratorEditor::ShowMode()
{
    const int mode = LoadShared(generator_->mode);
    for (YButton* const button : modeButtons_)
        button->Invalidate();
    convertButton_->SetEnabled(mode == YSignalGenerator::Normal);
    YControl* const page = modePages_[mode == YSignalGenerator::Harmonics];
    // The second half catches the case that both pages are visible, where the right one being
    // shown isn't enough.
    if (!page->IsVisible() || modePages_[mode != YSignalGenerator::Harmonics]->IsVisible())
        pages_->ShowControl(page, IsWindowReady());
}

// --- Changes

void YSignalGeneratorEditor::TellChange(bool hasNewHarmonics)
{
    // Marks first and computes later: the work itself is left to OnTimer. With new harmonics, the
    // flag says that they have to be made again from their settings.
    access_.invalidate(hasNewHarmonics);
    TellComputed();
}

// For changes that need no mark from here, such as a conversion or a loaded preset. Clearing
// isTold_ is what makes the next OnTimer post the change; a plain Update leaves it as it is.
void YSignalGeneratorEditor::TellComputed()
{
    isTold_ = false;
    Update();
}

// A fast mouse would put off a timer that starts anew each time.
void YSignalGeneratorEditor::Update()
{
    // Of three changes before the timer fires, the first starts it and the others find the flag
    // set. Their values are in the generator already, so the one computation covers them.
    if (!std::exchange(isUpdateDue_, true))
        SetTimer(1);
}

// Computes, shows, then tells, in this order, so that listeners find a finished generator. The
// flag is cleared before the work, so that a change made meanwhile starts a new timer instead of
// being lost.
void YSignalGeneratorEditor::OnTimer()
{
    StopTimer();
    isUpdateDue_ = false;
    generator_->Update();
    // Refreshing reaches many controls and windows, and the editor may be gone afterwards; its
    // members must not be touched then.
    const YControlWatch self = this;
    Refresh();
    if (self && !std::exchange(isTold_, true))
        PostChanged();
}

void YSignalGeneratorEditor::Refresh()
{
    // A lambda can't name itself, so it gets itself as an argument to go down through the
    // children's children.
    const auto refreshTree = [](auto& refresh, YControl& control) -> void {
        for (YControl* const child : control.GetChildren()) {
            child->Refresh();
            refresh(refresh, *child);
        }
    };
    refreshTree(refreshTree, *this);
    UpdateHarmonicsAxis();
    ShowMode();
    RefreshWindows();
    Invalidate();
}

void YSignalGeneratorEditor::HearValue(const YOnNotifyParams&)
{
    TellChange();
    // Says at once what kind of setting has changed, apart from the general change that OnTimer
    // posts after computing. The other handlers do likewise with events of their own.
    changed.Post(YEventProcessor::Global(), {this});
}

void YSignalGeneratorEditor::HearPhase(const YOnNotifyParams&)
{
    TellChange();
    phaseChanged.Post(YEventProcessor::Global(), {this});
}

void YSignalGeneratorEditor::HearMode(const YOnNotifyParams&)
{
    // Switches the page at once rather than with the timer.
    ShowMode();
    TellChange();
}

void YSignalGeneratorEditor::HearConvert(const YOnClickParams&)
{
    // Changes may still be waiting for the timer, and the cycle has to include them before
    // harmonics are taken from it. Nothing is marked afterwards, hence TellComputed and not
    // TellChange.
    generator_->Update();
    generator_->SetHarmonicsFromWaveform(generator_->GetCycle());
    ShowMode();
    TellComputed();
}

void YSignalGeneratorEditor::HearCount(const YOnNotifyParams&)
{
    UpdateHarmonicsAxis();
    TellChange();
}

void YSignalGeneratorEditor::HearMagnitude(const YOnItemParams<int>& params)
{
    TellChange();
    // Each bar marks the generator, but only harmonics below the limit that the access class knows
    // are reported one by one.
    if (params.item < YSignalGeneratorAccess::HarmonicCount)
        harmonicLevelChanged.Post(YEventProcessor::Global(), {this, params.item});
}

void YSignalGeneratorEditor::HearHarmonicPhase(const YOnItemParams<int>& params)
{
    TellChange();
    if (params.item < YSignalGeneratorAccess::HarmonicCount)
        harmonicPhaseChanged.Post(YEventProcessor::Global(), {this, params.item});
}

void YSignalGeneratorEditor::HearRandomize(const YOnClickParams&)
{
    // With Ctrl held, an amount of 0.1 varies the present settings slightly; 1 replaces them. The
    // harmonics follow from these settings, so TellChange gets true.
    generator_->Randomize(GetModifierKeys() & platform::ControlKey ? 0.1 : 1);
    TellChange(true);
    harmonicSettingsChanged.Post(YEventProcessor::Global(), {this});
}

// --- Descriptions, states and presets

void YSignalGeneratorEditor::LoadFromXml(const YXMLItem& element)
{
    YControl::LoadFromXml(element);
    // The type is optional, and without it the generator's shape stays as it was. The attribute
    // found here is the one that GetCachedAttribute returns, so no other lookup may come between.
    if (!element.HasAttribute("type"))
        return;
    const YString name = element.GetCachedAttribute();
    const int shape = SignalShapeNames.Parse(name);
    // Thrown before anything is stored, so an unknown name leaves the shape unchanged.
    if (shape < 0)
        throw YException(Format(Translate("Unknown signal shape \"{0}\"."), name));
    StoreShared(generator_->shape, shape);
    TellChange();
}

bool YSignalGeneratorEditor::SaveState(YXMLItem& element)
{
    YControl::SaveState(element);
    // The same form as a preset, which lets LoadState hand it to LoadPresetData.
    generator_->Store(element.GetOrCreateSubItem("value"));
    return true;
}

void YSignalGeneratorEditor::LoadState(const YXMLItem& element)
{
    YControl::LoadState(element);
    // A state without this item leaves the generator alone, and no event is posted.
    if (const YXMLItem* const value = element.FindSubItem("value"))
        LoadPresetData(*value);
}

bool YSignalGeneratorEditor::StorePresetData(YXMLItem& item)
{
    generator_->Store(item);
    return true;
}

bool YSignalGeneratorEditor::LoadPresetData(const YXMLItem& item)
{
    generator_->Load(item);
    // The page follows the loaded mode at once, the remaining controls with the timer. Restoring a
    // state comes through here too, so it also posts loaded and, later, the change.
    ShowMode();
    TellComputed();
    loaded.Post(YEventProcessor::Global(), {this});
    return true;
}

bool YSignalGeneratorEditor::IsOwnPreset(const YXMLItem& settings) const
{
    // Either attribute is enough to recognise the settings.
    return settings.HasAttribute("Mode") || settings.HasAttribute("Smoothness");
}

void YSignalGeneratorEditor::WriteHelpInfo(YXMLItem& record)
{
    YControl::WriteHelpInfo(record);
    WriteControlHelp(
        record, "Signal-generator editor",
        "Signal-generator is an incredible way to select a custom shape. Click the shape using the right mouse button "
        "to choose one of the predefined shapes from a menu. <b>Main shape</b> blends adjacent shapes. <b>Custom "
        "shape</b> adds one that you draw, and <b>Step sequencer</b> one that is made of steps. <b>Smoothness</b> "
        "rounds the result. <b>Advanced</b> has transformations and harmonics of the shape.");
}
