#pragma once

#include "graphs/drawing_window.h"
#include "graphs/envelope_graph.h"
#include "gui/preset_link.h"
#include "values/parameters/envelope_parameters.h"

class YGraphEditor;

// An envelope in a graph with percents on both axes. OnChange tells of a person's changes: the owner then fetches the
// envelope and sets the `parametersChanged` of the module that computes something from it. It shows the envelope anew
// when `changed` tells that a host has moved it.
class YEnvelopeEditorControl final : public YControl, public YEnvelopeControls {
public:
    explicit YEnvelopeEditorControl(YControl* parent, const YString& name = {});
    ~YEnvelopeEditorControl() override;

    // Until there is one, the control is disabled.
    void Show(const YEnvelope& envelope);
    const YEnvelope& GetEnvelope() const { return graph_.GetEnvelope(); }
    YEnvelopeGraph& GetGraph() { return graph_; }

    void RefreshBoundParameter(int /*index*/) override { Invalidate(); }
    void Relayout() override { YControl::Relayout(); }
    void Actualise() override { Invalidate(); }

private:
    void HearGraph(const YOnNotifyParams&);

    YEnvelopeGraph graph_;
    YGraphEditor& editor_;
    std::unique_ptr<YPresetLink> presets_;
};

// The same in a window, which works on a copy: the owner fetches it at each OnChange, and when the window has closed.
class YEnvelopeEditor final : public YDrawingWindow {
public:
    YEnvelopeEditor(YControl* owner, const YString& name, const YString& caption, const YEnvelope& envelope);
    ~YEnvelopeEditor() override;

    const YEnvelope& GetEnvelope() const { return graph_.GetEnvelope(); }
    YEnvelopeGraph& GetGraph() { return graph_; }

protected:
    void Restore() override;

private:
    void HearGraph(const YOnNotifyParams&) { PostChanged(); }

    const YEnvelope saved_;
    YEnvelopeGraph graph_;
    std::unique_ptr<YPresetLink> presets_;
};
