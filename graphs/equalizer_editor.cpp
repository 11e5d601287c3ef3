/*
 * Joins one equalizer, four graph layers in a graph editor and a settings window for a single
 * band. Points, listening and window work on the same equalizer_, and their changes come together
 * in Apply, which updates the filters, repaints and tells the owner. Show goes the other way: it
 * takes settings in and refreshes what is seen without calling Apply.
 */
#include "graphs/equalizer_editor.h"

#include "graphs/equalizer_band_window.h"
#include "graphs/graph_axes.h"
#include "graphs/graph_editor.h"
#include "gui/window_descriptor.h"

YEqualizerEditor::YEqualizerEditor(YControl* parent, const YString& name)
    : YControl(parent, name), bands_(equalizer_), listening_(equalizer_, bands_), response_(equalizer_),
      editor_(Add<YGraphEditor>("Graph"))
{
    savesChildrenState = false; // that would bring bands into other projects
    SetClientControl(&editor_);
    editor_.SetControlType(YControlType::NoBackground);
    editor_.minimalClientSize = {300, 200};
    // Shift belongs to listening before it belongs to the points.
    editor_.AddGraph(listening_);
    editor_.AddGraph(bands_);
    editor_.AddGraph(response_);
    editor_.AddGraph(areas_);
    // The listening graph stands first and names no range of its own, so the range comes from the
    // bands. Both axes are built from it and have to follow.
    editor_.range = bands_.GetDefaultRange();
    editor_.axes[YGraph::BottomAxis] = MakeFrequencyAxis(editor_.range.minX, editor_.range.maxX);
    editor_.axes[YGraph::LeftAxis] = MakeDecibelAxis(editor_.range.minY, editor_.range.maxY);
    bands_.OnValueChanged.AddHandler(*this, &YEqualizerEditor::HearBand);
    bands_.OnPointRightClick.AddHandler(*this, &YEqualizerEditor::HearRightClick);
    bands_.OnGestureBegin.AddHandler(*this, &YEqualizerEditor::HearGestureBegin);
    bands_.OnGestureEnd.AddHandler(*this, &YEqualizerEditor::HearGestureEnd);
    listening_.OnChanged.AddHandler(*this, &YEqualizerEditor::HearChange);
}

// Defined here, where the window's type is complete, as unique_ptr needs. bandWindow_ is declared
// last and so dies first, while its band still exists.
YEqualizerEditor::~YEqualizerEditor() = default;

void YEqualizerEditor::Show(const YEqualizerBase& settings, double sampleRate)
{
    static_cast<YEqualizerBase&>(equalizer_) = settings;
    equalizer_.SetSampleRate(sampleRate);
    areas_.LoadSettings(settings.areas);
    editor_.Refresh();
    if (bandWindow_)
        bandWindow_->Refresh();
}

void YEqualizerEditor::Apply()
{
    // Filters come first: the response graph reads the equalizer when it is painted.
    equalizer_.UpdateFilters();
    editor_.Invalidate();
    SendChanged();
}

void YEqualizerEditor::HearBand(const YOnItemParams<int>&)
{
    if (bandWindow_ && bandWindow_->GetDescriptor()->IsOpen())
        bandWindow_->Refresh();
    Apply();
}

void YEqualizerEditor::OpenBandWindow(int band)
{
    if (bandWindow_)
        bandWindow_->Close(); // with its menus
    bandWindow_ = std::make_unique<YEqualizerBandWindow>(this, equalizer_.bands[band], band, controlKind);
    bandWindow_->OnChange.AddHandler(*this, &YEqualizerEditor::HearChange);
    bandWindow_->OnGestureBegin.AddHandler(*this, &YEqualizerEditor::HearGestureBegin);
    bandWindow_->OnGestureEnd.AddHandler(*this, &YEqualizerEditor::HearGestureEnd);
    bandWindow_->ShowModeless(this);
}
