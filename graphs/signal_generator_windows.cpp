// What the editor of a signal generator opens: the windows behind its buttons, and the menu of shapes.

#include "core/format.h"
#include "graphs/advanced_shape_editor.h"
#include "graphs/envelope_editor.h"
#include "graphs/harmonics_generator.h"
#include "graphs/signal_generator_editor.h"
#include "graphs/step_sequencer_editor.h"
#include "gui/control_style.h"
#include "gui/style_drawer.h"
#include "values/audio_names.h"
#include "widgets/menu.h"

#include <algorithm>

namespace {

// Shapes use their index as menu id, so the commands start at 100 to stay apart from them.
// Waveforms::Count must not grow beyond that.
enum ShapeMenuCommand { PresetsCommand = 100, RandomizeCommand };

constexpr YSize ShapePictureSize = {54, 25};

} // namespace

void YSignalGeneratorEditor::RefreshWindows()
{
    // Each of these pointers is empty until its window has been opened for the first time.
    if (stepsWindow_)
        stepsWindow_->Refresh();
    if (advancedWindow_)
        advancedWindow_->Refresh();
    if (harmonicsWindow_)
        harmonicsWindow_->Refresh();
}

// --- The custom shape. Each change sounds at once; cancelling is one, too.

void YSignalGeneratorEditor::HearEditShape(const YOnClickParams&)
{
    // The lambda ends the lock before the window opens. Held during the modal loop, it would block
    // HearShapeChange, which takes the same lock.
    const YEnvelope shape = [this] {
        const YLockGuard guard(generator_->lock);
        return generator_->envelope;
    }();
    YEnvelopeEditor window(this, "signalenvelopeeditor", Translate("Edit signal shape"), shape);
    // Must come before ShowModal, which returns only when the window has closed.
    window.OnChange.AddHandler(*this, &YSignalGeneratorEditor::HearShapeChange);
    window.ShowModal(this);
}

void YSignalGeneratorEditor::HearShapeChange(const YOnNotifyParams& params)
{
    {
        const YLockGuard guard(generator_->lock);
        // The downcast relies on the sender being the envelope editor that HearEditShape
        // connected; connecting this handler to another control would break it.
        generator_->envelope = static_cast<YEnvelopeEditor*>(static_cast<YControl*>(params.sender))->GetEnvelope();
    }
    TellChange();
}

// --- Steps

void YSignalGeneratorEditor::HearEditSteps(const YOnClickParams&)
{
    // Opening again replaces the window: the new one is built first, then the assignment destroys
    // the old one. It edits the generator in place, so the handlers below have nothing to copy
    // back.
    stepsWindow_ = std::make_unique<YStepSequencerEditor>(this, "StepSequencerEditor", *generator_);
    stepsWindow_->OnChange.AddHandler(*this, &YSignalGeneratorEditor::HearStepsChange);
    stepsWindow_->OnHeightChanged.AddHandler(*this, &YSignalGeneratorEditor::HearStepHeight);
    stepsWindow_->OnShapeChanged.AddHandler(*this, &YSignalGeneratorEditor::HearStepShape);
    stepsWindow_->ShowModeless(this);
}

void YSignalGeneratorEditor::HearStepsChange(const YOnNotifyParams&)
{
    TellChange();
}

void YSignalGeneratorEditor::HearStepHeight(const YOnItemParams<int>& params)
{
    // Passes the step's index on with this editor as sender, so listeners need not know the steps
    // window.
    stepValueChanged.Post(YEventProcessor::Global(), {this, params.item});
}

void YSignalGeneratorEditor::HearStepShape(const YOnItemParams<int>& params)
{
    stepShapeChanged.Post(YEventProcessor::Global(), {this, params.item});
}

// --- More settings

void YSignalGeneratorEditor::HearAdvanced(const YOnClickParams&)
{
    advancedWindow_ = std::make_unique<YSignalGeneratorEditorAdvanced>(*this);
    advancedWindow_->ShowModeless(this);
}

void YSignalGeneratorEditor::HearHarmonicsGenerator(const YOnClickParams&)
{
    harmonicsWindow_ = std::make_unique<YSignalGeneratorEditorHarmonicsGenerator>(*this, kind_);
    harmonicsWindow_->ShowModeless(this);
}

// --- The menu of shapes

const YBitmap& YSignalGeneratorEditor::DrawShapePicture(int shape)
{
    // The picture lives in a member because the menu item keeps a pointer to it. It is drawn anew
    // for each menu, at the scale of the current style.
    YBitmap& picture = shapePictures_[static_cast<size_t>(shape)];
    YControlStyle& style = GetStyle();
    picture.SetSize(style.ScaleX(ShapePictureSize.width), style.ScaleY(ShapePictureSize.height));
    YDrawerUsingStyle drawer(*this, style, &picture);
    const YColor color = drawer.GetStyleColor(YStdColor::Shape).WithAlpha(255);
    picture.Fill(color.WithAlpha(0));
    const int width = picture.GetWidth();
    const int middle = picture.GetHeight() / 2;
    const float* const samples = Waveforms::GetWaveform(shape);
    // Leaves a margin of one row: at a height of 25 the middle is 12, so a sample of 1 gives row 1
    // and -1 gives row 23.
    const auto getRow = [&](int x) { return middle - samples[x * Waveforms::Length / width] * (middle - 1.0); };
    for (int x = 0; x < width; ++x) {
        // Orders the two rows, as the curve may run above or below the middle. The braces make
        // minmax return values; with two plain arguments it would return references, one of them
        // to a temporary.
        const auto [top, bottom] = std::minmax({middle, static_cast<int>(getRow(x))});
        drawer.FillRectangle({x, top, x, bottom}, color.WithAlpha(90), YColorOp::Copy);
    }
    // The outline comes after the filling so that it lies on top.
    drawer.MoveToF({0, getRow(0)});
    for (int x = 1; x < width; ++x)
        drawer.LineToF({double(x), getRow(x)}, color, YColorOp::Overlay);
    return picture;
}

void YSignalGeneratorEditor::HearShapeMenuAsked(const YOnClickParams&)
{
    shapeMenu_ = std::make_unique<YMenu>(this);
    shapeMenu_->columnCount = 2;
    for (int shape = 0; shape < Waveforms::Count; ++shape) {
        YSharedContentData content(Translate(SignalShapeNames.GetName(shape)), YTextLayout::OneLine);
        content.MakeUnique().image = &DrawShapePicture(shape);
        shapeMenu_->AddItem(std::make_unique<YMenuItem>(content, shape));
    }
    // Without presets the two commands are not in the menu, which is why HearShapeMenu can use
    // presets_ without a check.
    if (presets_) {
        shapeMenu_->AddSeparator();
        shapeMenu_->AddSeparator(); // one in each column
        shapeMenu_->AddItem(std::make_unique<YMenuItem>(Translate("Presets"), Translate("Shows preset manager window."),
                                                        YStdIcon::Process, PresetsCommand));
        shapeMenu_->AddItem(std::make_unique<YMenuItem>(Translate("Randomize"),
                                                        Translate("Generates random settings using presets."),
                                                        YStdIcon::Process, RandomizeCommand));
    }
    // This takes an index, not an id. The two agree for shapes because these are added first and
    // in order, so nothing may be inserted before them.
    shapeMenu_->SetSelectedIndex(LoadShared(generator_->shape));
    shapeMenu_->OnNotified.AddHandler(*this, &YSignalGeneratorEditor::HearShapeMenu);
    shapeMenu_->ShowModeless(this);
}

void YSignalGeneratorEditor::HearShapeMenu(const YOnNotifyParams&)
{
    const int chosen = shapeMenu_->chosenId;
    if (chosen == PresetsCommand) {
        presets_->OpenWindow();
    } else if (chosen == RandomizeCommand) {
        presets_->GenerateRandomPreset();
    } else if (chosen >= 0 && LoadShared(generator_->shape) != chosen) {
        StoreShared(generator_->shape, chosen);
        TellChange();
        changed.Post(YEventProcessor::Global(), {this});
    }
}
