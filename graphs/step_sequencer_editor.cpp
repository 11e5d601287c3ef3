/*
 * A window that edits a row of steps directly in the memory of its caller: a count, the heights
 * and, with a generator, the shapes and the base. Both public constructors lead to the private
 * one, which gets a null generator for plain steps and then leaves out whatever concerns shapes.
 * Drawing goes through Graph::SetBar and HearBar, while changes to the count, the base or many
 * steps end in Tell, which refreshes and posts the change. The state found on opening is kept in
 * saved_, and Restore writes it back.
 */
#include "graphs/step_sequencer_editor.h"

#include "core/format.h"
#include "core/random.h"
#include "dsp/xml_storer.h"
#include "graphics/drawer.h"
#include "graphs/curve_painter.h"
#include "graphs/graph_axes.h"
#include "graphs/graph_editor.h"
#include "gui/band_layouts.h"
#include "gui/control_style.h"
#include "gui/grid_layout.h"
#include "gui/style_drawer.h"
#include "widgets/axis_renderer.h"
#include "widgets/button.h"
#include "widgets/tracker.h"
#include "widgets/value_rows.h"

#include <algorithm>

// With a generator the steps look as they sound.
class YStepSequencerEditor::Graph final : public YBarGraph {
public:
    // Reads heights_ and count_ while the window is still being constructed. That works because
    // both are declared before graph_ and so are set already.
    explicit Graph(YStepSequencerEditor& window) : YBarGraph(window.heights_, window.count_), window_(window)
    {
        minimum = -1;
    }
    void Paint(YGraphEditor& editor, YDrawer& drawer) override
    {
        if (!window_.generator_)
            return YBarGraph::Paint(editor, drawer);
        constexpr int length = YSignalGenerator::CycleLength;
        float cycle[length];
        {
            const YLockGuard guard(window_.generator_->lock);
            // Rendered into a local buffer under the lock; the drawing below runs after its
            // release.
            window_.generator_->RenderSteps(cycle, 1);
        }
        const YRect& rect = editor.GetGraphRect();
        // Takes the graph's own range, not that of the editor, which starts at 0 when the base is
        // lowest. A height of -1 then stands at the label 0%.
        const YGraphMapping mapping = editor.MakeMapping({0, 1, minimum, maximum});
        YCurvePainter painter(drawer, rect);
        for (int i = 0; i < painter.GetColumnCount(); ++i) {
            const int column = std::clamp(painter.GetFirstColumn() + i, rect.left, rect.right) - rect.left;
            // Takes the sample at or before the column without interpolating, so jumps between
            // steps stay steep.
            const double value = cycle[column * length / rect.Width()];
            painter.rows[static_cast<size_t>(i)] = mapping.GetPixelY(std::clamp(value, minimum, maximum));
        }
        const YColor color = GetColor(drawer);
        const YColor fill = color.Faded(100);
        painter.Paint({color, fill, fill, mapping.GetPixelY(base)});
    }

protected:
    bool SetBar(int index, double value) override
    {
        const int shape = window_.drawnShape_;
        // A drawnShape_ of -1 means that drawing changes heights only.
        const bool hasNewShape = window_.generator_ && shape >= 0 && window_.generator_->stepTypes[index] != shape;
        if (hasNewShape) {
            StoreShared(window_.generator_->stepTypes[index], static_cast<int8_t>(shape));
            window_.OnShapeChanged.Post(YEventProcessor::Global(), {&window_, index});
        }
        // The base call stands first because || would skip it after a true left side, and the
        // height would be lost. A new shape counts as a change even if the height stays the same.
        return YBarGraph::SetBar(index, value) || hasNewShape;
    }

private:
    YStepSequencerEditor& window_;
};

YStepSequencerEditor::YStepSequencerEditor(YControl* owner, const YString& name, int* count, float* heights)
    : YStepSequencerEditor(owner, name, count, heights, nullptr)
{
}

// The window keeps pointers into the generator, which must therefore outlive it.
YStepSequencerEditor::YStepSequencerEditor(YControl* owner, const YString& name, YSignalGenerator& generator)
    : YStepSequencerEditor(owner, name, &generator.stepCount, generator.stepValues, &generator)
{
}

YStepSequencerEditor::YStepSequencerEditor(YControl* owner, const YString& name, int* count, float* heights,
                                           YSignalGenerator* generator)
    : YDrawingWindow(owner, name, Translate("Step sequencer")), count_(count), heights_(heights), generator_(generator),
      countValue_(count, 2, StepCount), graph_(std::make_unique<Graph>(*this))
{
    countValue_.defaultValue = YSignalGeneratorSettings().stepCount;
    // Copied before any control exists that could change the values. The shapes and the base are
    // filled only with a generator, and Restore reads them under the same condition.
    saved_.count = *count;
    std::copy_n(heights, StepCount, saved_.heights.begin());
    if (generator) {
        std::copy_n(generator->stepTypes, StepCount, saved_.shapes.begin());
        saved_.baseLowest = generator->stepBaseLowest;
    }
    AddLayout<YLayoutGrid>(2, 0);
    YTracker& tracker = Add<YTracker>("Count", &countValue_);
    tracker.OnChange.AddHandler(*this, &YStepSequencerEditor::HearCount);
    AddLabeledControl(*this, {Translate("Number of steps"), YTextLayout::OneLine}, tracker);
    AddCommands();
    if (generator)
        AddShapes();

    editor_ = &Add<YGraphEditor>("graph");
    editor_->SetZooming(false, false);
    editor_->minimalClientSize = {generator ? 380 : 300, 200};
    editor_->AddGraph(*graph_, true);
    SetClientControl(editor_);
    graph_->OnBarChanged.AddHandler(*this, &YStepSequencerEditor::HearBar);
    AddButtons();
    presets_ = PresetButtons.addPresetButtons(*this, *this, "YStepSequence", true);
    // Comes last, as it uses both editor_ and graph_.
    UpdateAxes();
}

YStepSequencerEditor::~YStepSequencerEditor()
{
    // The link was given this window as its target, so it goes while the window is still whole.
    presets_.reset();
}

void YStepSequencerEditor::AddCommands()
{
    YLayout& row = AddLayout<YLayoutTop>();
    const auto add = [&](const char* name, const char* text, const char* help,
                         void (YStepSequencerEditor::*handler)(const YOnClickParams&)) {
        YButton& button = Add<YButton>(name, YSharedContentData(Translate(text), YTextLayout::OneLine));
        button.SetHelpText(Translate(help));
        button.OnClick.AddHandler(*this, handler);
        row.AddControl(button);
    };
    add("RandomValues", "Random values", "<name>Random values button</name> gives each step a height by chance.",
        &YStepSequencerEditor::HearRandomHeights);
    // The remaining buttons work on shapes and the base, so their handlers may rely on a generator
    // being there.
    if (!generator_)
        return;
    add("RandomShapes", "Random shapes", "<name>Random shapes button</name> gives each step a shape by chance.",
        &YStepSequencerEditor::HearRandomShapes);
    // The switch is bound to the flag itself, so HearBase only has to spread the news.
    captionButtons_.AddSwitch(
        "StepBaseLowest", {Translate("Base on 0%"), YTextLayout::OneLine}, &generator_->stepBaseLowest,
        Translate(
            "<name>Base on 0% button</name> lets the steps start from the bottom instead of the middle of the graph."),
        *this, &YStepSequencerEditor::HearBase);
}

void YStepSequencerEditor::AddShapes()
{
    // The buttons get pointers to these bitmaps. ForgetSizes later redraws them in place, so the
    // pointers stay valid.
    DrawShapePictures();
    YContainer& panel = Add<YContainer>("Types");
    AddLayout<YLayoutLeft>().AddControl(panel);
    YLayout& single = panel.AddLayout<YLayoutTop>();
    YLayout& grid = panel.AddLayout<YLayoutGrid>(4, 0);
    YButton* first = nullptr;
    for (int shape = 0; shape < ShapeCount; ++shape) {
        YSharedContentData content;
        content.MakeUnique().image = &shapePictures_[static_cast<size_t>(shape)];
        YButton& button = panel.Add<YButton>("Type" + YString::FromInteger(shape), content);
        button.SetHelpText(Translate("<name>Shapes</name> are given to the steps that you draw while one is chosen. "
                                     "Click it again, and the steps keep theirs."));
        // Lets a second click release the button, which takes drawnShape_ back to -1.
        button.isUnswitchable = true;
        // All buttons share drawnShape_, each standing for its own index. The variable first holds
        // the button of the previous round, and null for shape 0.
        button.JoinGroup(&drawnShape_, shape, first);
        first = &button;
        (shape == 0 ? single : grid).AddControl(button);
    }
}

void YStepSequencerEditor::DrawShapePictures()
{
    YControlStyle& style = GetStyle();
    // At normal scale, a work area 480 high gives 30 instead of 32.
    const int height = std::min(style.ScaleY(32), GetWorkArea().Height() / 16); // ten rows fit a small screen
    for (int shape = 0; shape < ShapeCount; ++shape) {
        const float* const samples = Waveforms::GetStepShape(shape);
        YBitmap& picture = shapePictures_[static_cast<size_t>(shape)];
        picture.SetSize(style.ScaleX(32), height);
        YDrawerUsingStyle drawer(*this, style, &picture);
        const YColor color = drawer.GetStyleColor(YStdColor::Shape).WithAlpha(255);
        picture.Fill(color.WithAlpha(0));
        const int width = picture.GetWidth();
        for (int x = 0; x < width; ++x) {
            // Maps a sample of 1 to row 1 and 0 to row height - 2, so at a height of 32 the line
            // stays between rows 1 and 30.
            const YPointF at = {double(x), 1 + (height - 3) * (1 - samples[x * Waveforms::StepShapeLength / width])};
            if (x == 0)
                drawer.MoveToF(at);
            else
                drawer.LineToF(at, color, YColorOp::Overlay);
        }
    }
}

void YStepSequencerEditor::SetRange(double minimum, double maximum, double base)
{
    // The base given here lasts only without a generator; otherwise UpdateAxes sets it from
    // stepBaseLowest.
    graph_->minimum = minimum;
    graph_->maximum = maximum;
    graph_->base = base;
    UpdateAxes();
}

void YStepSequencerEditor::UpdateAxes()
{
    // The label function keeps this count by value, so the axes must be rebuilt whenever the count
    // changes.
    const int count = LoadShared(*count_);
    editor_->axes[YGraph::BottomAxis] = {
        std::make_shared<YAxisRendererIntegers>(0, count, 1),
        [count](double x, double step) { return FormatAxisNumber(x * count, step * count, 1); }};
    if (generator_)
        graph_->base = generator_->stepBaseLowest ? -1 : 0;
    // From the base up, a step has no negative height.
    const bool countsFromBottom = generator_ && generator_->stepBaseLowest;
    editor_->range = {0, 1, countsFromBottom ? 0 : graph_->minimum, graph_->maximum};
    editor_->axes[YGraph::LeftAxis] = MakePercentAxis(editor_->range.minY, editor_->range.maxY);
    editor_->UpdateGraph(*graph_);
}

void YStepSequencerEditor::Refresh()
{
    // The values may have been changed from outside, so the controls read them again and the axes
    // follow the count and the base.
    YDrawingWindow::Refresh();
    for (YControl* const child : GetChildren())
        child->Refresh();
    UpdateAxes();
}

void YStepSequencerEditor::Tell()
{
    // Refreshes first, so that this window already shows the new state when listeners hear of it.
    Refresh();
    PostChanged();
}

void YStepSequencerEditor::Restore()
{
    StoreShared(*count_, saved_.count);
    // Goes through all steps, not just those in use, since the count may have been higher in
    // between.
    for (int i = 0; i < StepCount; ++i) {
        StoreShared(heights_[i], saved_.heights[static_cast<size_t>(i)]);
        if (generator_)
            StoreShared(generator_->stepTypes[i], saved_.shapes[static_cast<size_t>(i)]);
    }
    if (generator_)
        StoreShared(generator_->stepBaseLowest, saved_.baseLowest);
    Tell();
}

// --- What a person does

void YStepSequencerEditor::HearCount(const YOnNotifyParams&)
{
    Tell();
}

void YStepSequencerEditor::HearBase(const YOnItemParams<YCaptionButton*>&)
{
    Tell();
}

void YStepSequencerEditor::HearBar(const YOnItemParams<int>& params)
{
    // No Refresh here: one bar changes neither the count nor the base, on which the axes depend.
    OnHeightChanged.Post(YEventProcessor::Global(), {this, params.item});
    PostChanged();
}

void YStepSequencerEditor::HearRandomHeights(const YOnClickParams&)
{
    // Steps beyond the count keep their heights. Each changed step is told singly, and Tell adds
    // one change for the whole.
    for (int i = 0; i < *count_; ++i) {
        // A draw of 16383 gives position 0.5 and 32767 gives 1; in a range from -1 to 1 these are
        // the heights 0 and 1.
        const double position = ((DrawRandom() - 16383) / 16384.0 + 1) / 2;
        const double height = graph_->minimum + position * (graph_->maximum - graph_->minimum);
        StoreShared(heights_[i], static_cast<float>(height));
        OnHeightChanged.Post(YEventProcessor::Global(), {this, i});
    }
    Tell();
}

void YStepSequencerEditor::HearRandomShapes(const YOnClickParams&)
{
    for (int i = 0; i < *count_; ++i) {
        StoreShared(generator_->stepTypes[i], static_cast<int8_t>(DrawRandomIndex(ShapeCount)));
        OnShapeChanged.Post(YEventProcessor::Global(), {this, i});
    }
    Tell();
}

// --- Presets

bool YStepSequencerEditor::StorePresetData(YXMLItem& item)
{
    const YXMLStorer storer = {true, item};
    item.SetAttributeInt("Count", *count_);
    // Heights are stored for all steps, used or not, but the types below only for the steps in
    // use.
    StoreIndexedFloats(storer, "Item", heights_, StepCount, graph_->minimum, graph_->maximum);
    if (generator_)
        StoreIndexedValues(storer, "Types", generator_->stepTypes, *count_, ShapeCount - 1);
    return true;
}

bool YStepSequencerEditor::LoadPresetData(const YXMLItem& item)
{
    // The storer takes an item that it could also write to, hence the copy of the const one.
    YXMLItem source = item;
    const YXMLStorer storer = {false, source};
    if (item.HasAttribute("Count"))
        StoreShared(*count_, std::clamp(YXMLStorer::ToInt(item.GetCachedAttribute()), 2, StepCount));
    float heights[StepCount];
    StoreIndexedFloats(storer, "Item", heights, StepCount, graph_->minimum, graph_->maximum);
    for (int i = 0; i < StepCount; ++i)
        StoreShared(heights_[i], heights[i]);
    if (generator_)
        StoreIndexedValues(storer, "Types", generator_->stepTypes, *count_, ShapeCount - 1);
    Tell();
    return true;
}

bool YStepSequencerEditor::IsOwnPreset(const YXMLItem& settings) const
{
    // The count is the mark by which a step preset is recognized, so StorePresetData must keep
    // writing it.
    return settings.HasAttribute("Count");
}
