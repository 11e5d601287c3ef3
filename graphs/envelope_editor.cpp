/*
 * Hosts an envelope graph in two forms, a control within its owner's layout and a window that can
 * restore its starting state. Both build the graph editor with AddEditor, set axes and envelope
 * through ShowEnvelope, and pass the graph's changes on to their own listeners.
 */
#include "graphs/envelope_editor.h"

#include "graphs/graph_axes.h"
#include "graphs/graph_editor.h"

namespace {

constexpr YSize GraphSize = {300, 200};
constexpr const char* PresetOwner = "yenvelope";

// The control calls this from its initialiser list, so graph_ has to be declared before editor_.
YGraphEditor& AddEditor(YControl& holder, const char* name, YEnvelopeGraph& graph)
{
    YGraphEditor& editor = holder.Add<YGraphEditor>(name);
    editor.minimalClientSize = GraphSize;
    editor.AddGraph(graph, true);
    holder.SetClientControl(&editor);
    return editor;
}

void ShowEnvelope(YGraphEditor& editor, YEnvelopeGraph& graph, const YEnvelope& envelope)
{
    editor.axes[YGraph::BottomAxis] = MakePercentAxis(envelope.minX, envelope.maxX);
    editor.axes[YGraph::LeftAxis] = MakePercentAxis(envelope.minY, envelope.maxY);
    graph.Show(envelope);
}

} // namespace

// --- In a place of its owner's

YEnvelopeEditorControl::YEnvelopeEditorControl(YControl* parent, const YString& name)
    : YControl(parent, name), editor_(AddEditor(*this, "Graph", graph_))
{
    savesChildrenState = false;
    editor_.SetControlType(YControlType::NoBackground);
    graph_.OnChanged.AddHandler(*this, &YEnvelopeEditorControl::HearGraph);
    presets_ = PresetButtons.addPresetButtons(*this, graph_, PresetOwner, false);
    SetEnabled(false);
}

YEnvelopeEditorControl::~YEnvelopeEditorControl()
{
    // Releases the preset buttons while the graph they were made for still exists.
    presets_.reset();
}

void YEnvelopeEditorControl::Show(const YEnvelope& envelope)
{
    ShowEnvelope(editor_, graph_, envelope);
    SetEnabled(true);
}

void YEnvelopeEditorControl::HearGraph(const YOnNotifyParams&)
{
    // PostChanged tells the owner first; the posted event follows it.
    PostChanged();
    edited.Post(YEventProcessor::Global(), {this}); // behind the owner, who takes the envelope over
}

// --- In a window

YEnvelopeEditor::YEnvelopeEditor(YControl* owner, const YString& name, const YString& caption,
                                 const YEnvelope& envelope)
    : YDrawingWindow(owner, name, caption), saved_(envelope)
{
    // Shown before the handler is added, so filling the graph cannot count as a person's change.
    ShowEnvelope(AddEditor(*this, "graph", graph_), graph_, envelope);
    graph_.OnChanged.AddHandler(*this, &YEnvelopeEditor::HearGraph);
    AddButtons();
    presets_ = PresetButtons.addPresetButtons(*this, graph_, PresetOwner, false);
}

YEnvelopeEditor::~YEnvelopeEditor()
{
    presets_.reset();
}

void YEnvelopeEditor::Restore()
{
    // Showing an envelope does not raise the graph's OnChanged, so the listeners have to be told
    // separately.
    graph_.Show(saved_);
    PostChanged();
}
