#pragma once

#include "dsp/envelope.h"
#include "dsp/envelope_computer.h"
#include "graphs/graph.h"
#include "graphs/graph_drag.h"
#include "plugin/plugin_presets.h"

#include <array>
#include <limits>
#include <vector>

class YEnvelopeGraphMenu;

// A curve that people draw: points that can be moved, bends between them, and smoothing around them. It works on an
// envelope of its own, which the owner fetches whenever it has changed.
class YEnvelopeGraph final : public YGraph, public YPresetTarget {
public:
    YEnvelopeGraph();
    ~YEnvelopeGraph() override;

    const YEnvelope& GetEnvelope() const { return envelope_; }
    // Shows another one. A drag goes on when it has as many points as before; an open menu closes.
    void Show(const YEnvelope& envelope);
    // A person changed it. Posted.
    YEvent<YOnNotifyParams> OnChanged;

    int minPointCount = 0;
    int maxPointCount = std::numeric_limits<int>::max();
    bool isFilled = true;
    double fillBase = 0;
    bool tellsAtOnce = true; // otherwise when the button is released
    std::function<YString(const YEnvelopePoint&)> pointText;

    // --- What the menu does
    // The selected points, or all.
    std::vector<int> GetTargets() const;
    // As a person's change: brought into order, and told when it makes a difference.
    bool Change(const std::function<void(YEnvelope&)>& change);
    // In the envelope of a change. Points that can't be moved stay, and so do the last ones that are needed.
    void RemovePoints(YEnvelope& envelope, const std::vector<int>& indices, bool alsoLocked) const;
    void InsertPoint(YPoint pointer);
    // Replaces all points by steps that a person draws in a window, then offers the menu for the new ones.
    void DrawSteps(YPoint pointer);
    void ShowMenu(YPoint pointer, std::vector<int> targets, bool allowsInsert);
    YEnvelopeGraphMenu* GetMenu() const { return menu_.get(); }

    static YString GetCurvatureText(const YEnvelopePoint& point);
    // The whole curve, into a picture.
    static void DrawPreview(const YEnvelope& envelope, YDrawer& drawer, const YRect& rect, YColor color);

    YGraphRange GetDefaultRange() const override;
    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool OnMouse(YGraphEditor& editor, const YSystemEvent& event) override;
    std::optional<YStdCursor> GetCursorType(const YGraphEditor& editor, YPoint point) override;
    void AddMouseHelp(YXMLItem& record) const override;
    void PrepareMapping(const YGraphEditor& editor) override;
    const YGraphAxis* GetAxis(AxisEdge edge) const override;
    void EndDrag() override;
    bool SaveSettings(YXMLItem& item) const override;
    void LoadSettings(const YXMLItem& item) override;

    bool StorePresetData(YXMLItem& item) override;
    bool LoadPresetData(const YXMLItem& item) override;
    bool IsOwnPreset(const YXMLItem& settings) const override;
    bool HasNamedPresets() const override { return false; }
    bool DrawPresetPicture(const YXMLItem& preset, YBitmap& picture) const override;

private:
    enum class Thing { None, Point, CurvatureHandle, LeftSmoothing, RightSmoothing, Segment };
    enum class Drag { None, Selection, Points, Curvature, Segment, LeftSmoothing, RightSmoothing, Drawing, Erasing };
    struct Hit {
        Thing thing = Thing::None;
        int index = -1;
    };

    void TakeEnvelope(YEnvelope envelope);
    void Tell();
    double GetValueAt(double x) const;

    // --- What lies where
    YPointF GetPointPixel(int index) const;
    bool HasCurvatureHandle(int segment) const;
    YPointF GetCurvatureHandle(int segment) const;
    int FindPoint(YPoint pointer, bool onlyMovable) const;
    YRect GetSmoothingBar(int index) const; // with the marks at its ends
    int FindCurvatureHandle(YPoint pointer, bool onlyFree) const;
    Hit FindSmoothing(YPoint pointer, bool onlyFree) const;
    int FindSegment(YPoint pointer, bool onlyFree) const;
    Hit FindThing(YPoint pointer, bool onlyFree) const;

    // --- Editing
    double SnapX(double x) const;
    double SnapY(double y) const;
    int InsertPointAt(YEnvelope& envelope, YPointF place) const;
    void DropPointOnLine(YEnvelope& envelope, int inserted, YPoint pointer, int direction) const;
    void DrawPoints(YPoint pointer);
    void ErasePoints(YPoint pointer);
    bool ChangeSmoothing(const YSystemEvent& event);

    // --- Dragging
    bool BeginStroke(Drag drag, YPoint pointer);
    bool PressLeft(const YSystemEvent& event);
    bool DoubleClick(const YSystemEvent& event);
    bool PressKey(const YSystemEvent& event);
    bool OpenMenuAt(YPoint pointer);
    void BeginDrag(Drag drag, int index, YPoint pointer, bool isFine);
    bool ContinueDrag(const YSystemEvent& event);
    void ChooseFromStack(YPoint pointer);
    void MovePoints(const YSystemEvent& event);
    void MoveCurvature(YPoint pointer);
    void MoveSmoothing(YPoint pointer);
    YPointF GetGrabbedPlace() const;
    YPointF LimitMove(YPointF move) const;
    void SelectInRectangle(bool keepsOthers);

    // --- Painting
    void PaintCurve(YDrawer& drawer, const YRect& rect) const;
    void PaintPoints(YDrawer& drawer, YColor color) const;
    void PaintCurvatureHandles(YDrawer& drawer, YColor color) const;
    bool IsInSelectionRect(const YEnvelopePoint& point) const;
    YString GetHint() const;
    YString GetPointText(const YEnvelopePoint& point) const;

    YEnvelope envelope_;
    mutable YEnvelopeComputer computer_;
    YGraphMapping mapping_;
    YGraphAxis unitsX_; // in place of the editor's
    YGraphAxis unitsY_;

    Drag drag_ = Drag::None;
    int dragIndex_ = -1; // of a point or a segment
    YGraphDrag way_;
    YPoint lastPointer_;
    YPointF grabbed_; // where the thing stood at the start, with all points
    YPointF moved_;
    YArray<YEnvelopePoint> pointsAtStart_;
    std::vector<int> movedPoints_;
    YPointF selectionStart_;
    YPointF selectionEnd_;
    bool isChangePending_ = false;
    int takenKey_ = 0;

    struct Steps {
        int count = 0; // none drawn yet
        std::array<float, 32> heights;
    };
    Steps steps_; // for the next time

    std::unique_ptr<YEnvelopeGraphMenu> menu_;
};
