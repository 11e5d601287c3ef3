/*
 * Keeps a graph's tie to its editor: colour, repainting, removal on destruction, and gesture
 * events that are posted once per drag.
 */
#include "graphs/graph.h"

#include "graphics/drawer.h"
#include "graphs/graph_editor.h"

#include <algorithm>

YGraph::~YGraph()
{
    if (editor_)
        editor_->RemoveGraph(*this);
}

YColor YGraph::GetColor(const YDrawer& drawer) const
{
    const YColor color = ownColor ? *ownColor : drawer.GetStyleColor(styleColor);
    // Alpha stays at 1 or more, even with an opacity of 0; 200 at an opacity of 0.5 gives 100.
    return color.WithAlpha(static_cast<uint8_t>(std::clamp(color.alpha * opacity, 1.0F, 255.0F)));
}

void YGraph::Invalidate()
{
    if (overlay_)
        overlay_->Invalidate();
    else if (editor_)
        editor_->InvalidateGraphs();
}

void YGraph::TellGestureBegin()
{
    if (isGestureTold_)
        return;
    isGestureTold_ = true;
    OnGestureBegin.Post(YEventProcessor::Global(), {this});
}

void YGraph::TellGestureEnd()
{
    if (!isGestureTold_)
        return;
    isGestureTold_ = false;
    OnGestureEnd.Post(YEventProcessor::Global(), {this});
}
