#pragma once

#include "core/event.h"
#include "core/string.h"
#include "graphics/color.h"
#include "graphs/graph_mapping.h"
#include "gui/control_watch.h"
#include "values/gui_names.h"

#include <functional>
#include <memory>
#include <optional>

class YAxisRenderer;
class YDrawer;
class YGraphEditor;
class YXMLItem;
struct YSystemEvent;

// What stands along an edge of a graph editor: the renderer's labels, and between them or without one, texts of values.
struct YGraphAxis {
    std::shared_ptr<const YAxisRenderer> renderer;
    // Precise enough to tell values apart that differ by the step; as usual when that is 0.
    std::function<YString(double value, double step)> text;
};

// A layer of a graph editor: it is painted there and hears of mouse and keys, but has no window of its own. It works on
// the editor's thread. Who owns it may let it die first.
class YGraph : public YEventTarget, public YWatched {
public:
    enum AxisEdge { BottomAxis, LeftAxis, RightAxis };

    YGraph() = default;
    ~YGraph() override;
    YGraph(const YGraph&) = delete;
    YGraph& operator=(const YGraph&) = delete;

    bool isActive = true; // takes part in mouse and keyboard
    bool isVisible = true;
    bool isOnTop = false;    // painted behind all others that aren't
    bool hasOverlay = false; // repainted alone, without the editor; to be set before it is added
    YStdColor styleColor = YStdColor::Shape;
    std::optional<YColor> ownColor;
    float opacity = 1;

    // A drag, for hosts that record while something is held: before its first change, and at its end.
    YEvent<YOnNotifyParams> OnGestureBegin;
    YEvent<YOnNotifyParams> OnGestureEnd;

    YColor GetColor(const YDrawer& drawer) const;
    virtual YGraphRange GetDefaultRange() const { return {}; }
    virtual void Paint(YGraphEditor& /*editor*/, YDrawer& /*drawer*/) {}
    // True: the graph used it. Graphs before this one didn't. It may have deleted anything.
    virtual bool OnMouse(YGraphEditor& /*editor*/, const YSystemEvent& /*event*/) { return false; }
    virtual std::optional<YStdCursor> GetCursorType(const YGraphEditor& /*editor*/, YPoint /*point*/) { return {}; }
    virtual void AddMouseHelp(YXMLItem& /*record*/) const {}
    // The editor's rectangle or view has changed.
    virtual void PrepareMapping(const YGraphEditor& /*editor*/) {}
    // In place of the editor's own; null: no opinion.
    virtual const YGraphAxis* GetAxis(AxisEdge /*edge*/) const { return nullptr; }
    // The mouse went away, or the data did: a drag ends without a click, and what it held back is told.
    virtual void EndDrag() {}
    virtual bool SaveSettings(YXMLItem& /*item*/) const { return false; }
    virtual void LoadSettings(const YXMLItem& /*item*/) {}

    YGraphEditor* GetEditor() const { return editor_; }
    // Repaints it where it is shown.
    void Invalidate();

protected:
    // Before each change of a drag; tells of the first.
    void TellGestureBegin();
    void TellGestureEnd();

private:
    friend class YGraphEditor;

    YGraphEditor* editor_ = nullptr;
    YControlWatch overlay_;
    bool isGestureTold_ = false;
};
