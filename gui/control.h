#pragma once

#include "core/event.h"
#include "core/rect.h"
#include "core/string.h"
#include "core/sync.h"
#include "core/tag_table.h"
#include "graphics/renderer.h"
#include "gui/content.h"
#include "gui/control_watch.h"
#include "gui/keyboard_shortcuts.h"
#include "gui/system_event.h"
#include "gui/window_root.h"
#include "values/gui_names.h"

#include <functional>
#include <limits>
#include <memory>
#include <utility>
#include <vector>

class YControl;
class YControlStyle;
class YHintSource;
class YLayout;
class YWindowDescriptor;
class YXMLItem;
struct YCursor;

struct YOnClickParams {
    YControl* sender = nullptr;
    YPoint point; // in the window
    YEventProcessor* processor = nullptr;
};

// The base of every window, panel and widget: its place in the tree, its size and how it is found, what it shows, and
// how it hears of mouse, keyboard and focus. A new widget overrides Paint, GetContentSize and OnEvent, and little else.
//
// Only the editor's thread changes and reads controls. It holds the window's lock while the tree or geometry changes,
// and calls nothing under it that may run foreign code.
//
// Handlers may delete any control, also the one that runs; whoever goes on after foreign code asks a YControlWatch.
class YControl : public YEventTarget, public YWatched, public YRenderedControl, public YWindowRoot {
public:
    enum Axis { Horizontal, Vertical };
    enum Axes { NoAxis = 0, AxisX = 1, AxisY = 2, BothAxes = 3 };
    enum LayoutPlacement { PlaceLeft = 1, PlaceRight = 2, PlaceTop = 4, PlaceBottom = 8 };
    // Of those that also move a host's playhead: arrows, Home, End, Return and page keys.
    enum class PlayheadKeys { None, Arrows, All };
    enum CaptionButtons { CloseButton = 1, MaximizeButton = 2, MinimizeButton = 4, HelpButton = 8 };
    static constexpr int Unlimited = std::numeric_limits<int>::max();
    static constexpr double LeastRoomShare = 0.25;

    // The parent owns it; among its children the last one is on top. Without a name it gets a number. Windows have no
    // parent and belong to whoever made them.
    explicit YControl(YControl* parent, const YString& name = {});
    ~YControl() override;
    YControl(const YControl&) = delete;
    YControl& operator=(const YControl&) = delete;

    // panel.Add<YButton>("ok", ...) makes a child.
    template<class T, class... Args>
    T& Add(const YString& name, Args&&... args)
    {
        return *new T(this, name, std::forward<Args>(args)...);
    }

    // --- The tree
    const YString& GetID() const override { return id_; }
    // From the window down, joined by "_"; each name cut to so many characters (below 0: whole).
    YString GetIDPath(int cut = -1) const;
    YControl* GetParent() const override { return parent_; }
    YControl& GetWindow() const { return *window_; }
    const YArray<YControl*>& GetChildren() const { return children_; }
    bool IsInside(const YControl& ancestor) const; // or the same
    // From this index on, and with 0 all layouts too; keeps those with `isKept` when the index is above 0. Answers
    // whether the focus was among them.
    bool DeleteChildren(int from = 0);
    void DeleteLayouts();
    // Behind the others: panel.AddLayout<YLayoutGrid>(2, 0).
    template<class T, class... Args>
    T& AddLayout(Args&&... args)
    {
        auto layout = std::make_unique<T>(std::forward<Args>(args)...);
        T& added = *layout;
        TakeLayout(std::move(layout));
        return added;
    }
    // The one that takes new children from a description; null when there is none.
    YLayout* GetLastLayout() const;
    // The child that fills what the layouts leave.
    void SetClientControl(YControl* child);
    YControl* GetClientControl() const { return clientControl_; }
    virtual void LoadFromXml(const YXMLItem& element);

    // Held while the tree or geometry changes.
    [[nodiscard]] YSyncGuard LockForChange() const;

    // --- The window
    // Gives the control a window of its own; YWindow does so from the start.
    void InitWindow(YControl* owner, const YString& title, bool taskbar, YPoint position, YSize size);
    // Null while the tree isn't a window.
    YWindowDescriptor* GetDescriptor() const;
    YControlStyle& GetStyle() const;
    // The window is measured and arranged: it may be painted, and changes have effects at once.
    bool IsWindowReady() const { return window_->isLaidOut_; }
    // Answers how the window was ended; 2: closed.
    virtual int ShowModal(YControl* owner);
    virtual void ShowModeless(YControl* owner);
    void EndModal(int result);
    void Close();
    void CloseWindow();
    // Before it is shown, so that its size is known.
    void MeasureWindow();
    void BringToFront();
    void ActivateWindow();

    // --- Whether it shows and works
    void SetVisible(bool visible);
    bool IsVisible() const { return isVisible_; }
    // With all its ancestors, and larger than nothing.
    bool IsVisibleInWindow() const;
    void SetEnabled(bool enabled);
    bool IsEnabled() const { return isEnabled_; }
    bool IsEffectivelyEnabled() const;
    void SetCollapsed(bool collapsed);
    bool IsCollapsed() const override { return isCollapsed_; }

    // --- Place and size. Positions are in the parent, rectangles in the control's own coordinates.
    void SetPosition(YPoint position);
    YPoint GetPosition() const { return position_; }
    void SetSize(YSize size) override;
    YSize GetSize() const override { return size_; }
    // What shows: the collapsed size while it is collapsed.
    YSize GetEffectiveSize() const;
    YSize GetMinimalSize() const override { return minimalSize_; }
    // What lists, graphs and the like get of the room that they ask for: less when their window would leave the screen.
    YPointF GetRoomShare() const { return window_->roomShare_; }
    // Even their least share leaves the window wider than the screen.
    bool IsCramped() const { return GetRoomShare().x <= LeastRoomShare; }
    YRect GetWorkArea() const; // of the screen that its window is on
    void SetMinimalSize(YSize size) { minimalSize_ = size; }
    YPoint GetPositionInParent() const override;
    YPoint GetPositionInWindow() const override { return positionInWindow_; }
    YPoint GetScreenPosition() const;
    YRect GetRectInParent() const;
    YRect GetContentRect() const { return contentRect_; } // inside the frame
    YRect GetClientRect() const { return clientRect_; }   // what the layouts left
    YRect GetVisibleRect() const override { return visibleRect_; }
    YRect GetPaintedRect() const override;
    // The content rectangle without what the style needs inside it.
    YRect GetClientArea() const;
    // Into the cell of a layout, by ratio, border and placement.
    void PlaceInCell(const YRect& cell);
    // The outer extent on the other axis that belongs to an outer extent on this one, for plastic controls.
    int GetPlasticExtent(Axis given, int extent);

    // Measures and arranges what this control's change concerns: itself, or the whole tree for a window.
    void Relayout();
    void UpdateGeometry();
    // The style or its scale has changed: everything is measured anew.
    void ResetSizeCache() override;
    // Then sizes that a control remembers are void.
    virtual void ForgetSizes() {}
    void ApplyDefaultSize();
    void ApplyDefaultSizes();
    void UpdateLayoutSizes();
    void ComputeMinimalSizes();

    // The minimal client size, as this screen allows it.
    YSize GetWantedClientSize() const;
    virtual YSize GetContentSize() { return {}; }
    virtual YSize GetMinimalContentSize() { return GetContentSize(); }
    virtual int GetResizableAxes() const; // Axes
    virtual void ComputeMinimalSize();
    // For plastic controls: the content's extent on the other axis.
    virtual int ComputePlasticSize(Axis given, int extent);
    // Makes room for the control's own decoration inside its frame.
    virtual void AddDecorationSize(YRect& /*content*/, YRect& /*client*/) {}
    virtual void UpdateVisibleRect();
    void OnWindowSizeChanged() override {}

    // --- Painting
    void Invalidate();
    void InvalidateRect(const YRect& rect);
    void Repaint(); // at once
    void UpdateWindowNow();
    // A drawer with the style and the state of this control, for measuring.
    std::unique_ptr<YDrawer> CreateDrawer() const;
    virtual YColor GetColor(YStdColor color) const;
    virtual int GetVisualState() const; // YDrawer::VisualState
    void PaintBackground(YDrawer& drawer) override;
    void Paint(YDrawer& /*drawer*/) override {}
    // Shows the focus where the style has no picture for it.
    static void PaintFocusFrame(YDrawer& drawer, const YRect& rect, int radius);
    // A bound value has changed.
    virtual void Refresh() { Invalidate(); }
    // The control's part of its window's picture; empty outside of it.
    YBitmap SaveScreenshot() const;

    // --- Texts and help
    void SetCaption(const YString& caption, YCaptionType type = YCaptionType::Normal);
    const YString& GetCaption() const { return caption_; }
    YCaptionType GetCaptionType() const { return captionType_; }
    void SetCaptionType(YCaptionType type);
    void SetCaptionContent(const YSharedContentData& content);
    YSharedContentData GetCaptionContent() const;
    void SetCaptionButtons(int buttons); // CaptionButtons
    int GetCaptionButtons() const { return captionButtons_; }
    // The wish for a help button, and something to show.
    bool ShowsHelpButton() const;
    void SetHelpText(const YString& text);
    const YString& GetHelpText() const { return helpText_; }
    void SetFont(YStdFont font);
    YStdFont GetFont() const { return font_; }
    void SetControlType(YControlType type);
    YControlType GetControlType() const { return controlType_; }
    // They stay the caller's and leave before they die.
    void AddHintSource(YHintSource& source);
    void RemoveHintSource(YHintSource& source);
    const YArray<YHintSource*>& GetHintSources() const { return hintSources_; }
    virtual void WriteHelpInfo(YXMLItem& record);
    virtual bool HasCustomHelp() const { return false; }
    virtual void ShowHelp();

    // --- Events. Clicks and changes that are posted arrive after the present input, with no lock held.
    YEvent<YOnClickParams> OnLeftClick;
    YEvent<YOnClickParams> OnRightClick;
    YEvent<YOnClickParams> OnMiddleClick;
    YEvent<YOnClickParams> OnLeftPress; // with the look of a link
    YEvent<YOnClickParams> OnLeftDoubleClick;
    YEvent<YOnClickParams> OnRightDoubleClick;
    YEvent<YOnClickParams> OnMiddleDoubleClick;
    YEvent<YOnNotifyParams> OnChange;          // a person changed what the control shows
    YEvent<YOnNotifyParams> OnNotified;        // the window has closed
    std::function<void(YControl&)> afterPaint; // behind the whole subtree
    YKeyboardShortcuts shortcuts;
    virtual void PostChanged();
    virtual void SendChanged();
    // Sends OnNotified.
    virtual void OnNotify();

    // --- Input
    // Into the subtree; true: somebody used it.
    bool RouteEvent(const YSystemEvent& event) override;
    // To a control of another window.
    bool ForwardEventTo(YControl& other, const YSystemEvent& event);
    // Before the child gets it that lies under the pointer, or on the way to the focus.
    virtual bool PreviewEvent(YControl* addressee, const YSystemEvent& event);
    // The control's own input. What isn't used goes on to YControl::OnEvent: Tab and Escape depend on it.
    virtual bool OnEvent(const YSystemEvent& event);
    // For event filters of the window: every event that nobody took, keys too.
    virtual bool OnWindowMouseDown(const YSystemEvent& event);
    void AddWindowEventFilter();
    // Return presses it from anywhere in the window.
    void MakeDefaultButton();
    bool HitTestContent(YPoint pointInWindow) const;
    YControl* ChildAt(YPoint pointInWindow) const;
    // The deepest one, or this control itself.
    YControl& ContentAt(YPoint pointInWindow);
    virtual YStdCursor GetCursorAt(YPoint point, const YCursor*& custom) const;
    void UpdateCursorAt(YPoint point);
    void UpdateMouseCursor() override;
    YPoint GetMousePosition() const;       // in the control
    YPoint GetMouseWindowPosition() const; // in its window
    // False while pointers can't be moved: in tablet mode, or without a display.
    bool MoveMouseTo(YPoint point);
    static uint8_t GetModifierKeys();
    void CaptureMouse();
    void ReleaseMouse();
    bool HasCapture() const;
    void OnCaptureLost() override;
    virtual void OnMouseEnter();
    void OnMouseLeave() override;
    bool IsMouseInside() const { return isMouseInside_; }
    // Which of the buttons went down on this control and is still held: platform::Modifier.
    int GetPressedButtons() const { return pressedButtons_; }
    virtual bool RequestFromChild(const YStringList& droppedFiles);
    void SetTimer(int milliseconds);
    void StopTimer();
    virtual void OnTimer() { Repaint(); }

    // --- Focus
    void SetFocus();
    void FocusNext() override;
    void FocusPrevious();
    bool HasFocus() const;
    // And all keys are meant for it: then it shows that it has the focus.
    bool HasWholeKeyboard() const;
    bool IsOnFocusPath() const;
    bool CanFocus() const;
    // Something inside got the keyboard by a key.
    virtual void BringIntoView(const YControl& /*focused*/) {}
    YControl* GetNextFocusable() const;
    YControl* GetPreviousFocusable() const;

    // --- Life
    bool CanClose() override;
    virtual void OnCollapseChanged() {}
    // Gives up mouse and focus with the whole subtree, before it is hidden.
    void NotifyHiding();
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

    // --- How it behaves. Set these while building; Relayout makes the later ones count.
    bool isTabStop = true;
    bool isCollapsable = false;
    bool isPassive = false;     // no feedback to the mouse; the parent's pointer
    bool isInteractive = false; // repainted on press, release, hover and focus
    bool acceptsInput = true;   // may be hit, focused and entered
    bool acceptsFiles = false;
    // What a click inside a host's window brings, arrows only while the pointer is over the control. Tab brings all.
    PlayheadKeys keysAfterClick = PlayheadKeys::None;
    bool capturesOnPress = true;
    bool showsPressed = true;
    bool looksLikeLink = false;
    bool isPassThrough = false;  // enabled state and presses pass through it: buttons of captions
    bool enablesChildren = true; // children inherit the disabled state
    bool isDefaultButton = false;
    bool isKept = false;            // survives DeleteChildren from an index
    bool isOverlay = false;         // over everything, placed by hand
    bool isPlastic = false;         // one extent follows from the other, as with wrapped text
    bool adaptsPlasticSize = false; // to the proportions of the screen
    bool adaptsSize = true;
    bool hasAutomaticSize = true;
    bool hasExactSize = false; // the automatic size may shrink it
    bool hasFixedMinimalSize = false;
    bool detectsMinimalSize = true;
    bool countsChildren = true; // in its minimal size
    bool countsLayouts = true;
    bool hasFixedAxes = false; // a window that isn't held to the axes on which its contents grow
    bool takesRatioFromMinimalSize = false;
    bool savesLayoutRatio = false;
    bool hasAbsolutePosition = false; // doesn't scroll, though a layout places it
    bool usesParentHelp = false;
    bool isContainer = false; // only holds others: its help is theirs
    bool isHelpGathered = true;
    bool isDocumented = true;
    bool hasTextShadow = true;
    bool hasInvertedBackground = false;
    bool hasInvertedColors = false; // kept by the style
    bool hasWindowFrame = false;    // the style's frame of windows, whatever its type
    bool savesState = true;         // takes part in its parent's state
    bool savesChildrenState = true;
    bool paintsAll = false; // of the window: everything, each time

    YSize minimalClientSize; // not scaled yet; 0: none
    // That width has room for a text. Letters follow Y, also in their width.
    bool isAsWideAsText = false;
    YSize maximalSize = {Unlimited, Unlimited};
    YPoint scrollOffset;
    float plasticRatio = 1; // times the proportions of the screen

    // What it tells the layout that holds it.
    YPoint layoutRatio = {100, 100}; // 0: keeps its size
    YPoint layoutBorder;
    int layoutPlacement = PlaceLeft;
    int layoutSpace = 0; // behind it, in bands and rows
    int columnSpan = 0;
    int rowSpan = 0;

    // Follows this control's visibility and enabled state: its label.
    YControlWatch linkedControl;
    // Controls that collapse together, in a ring.
    YControlWatch collapseRing;
    // What styles and windows keep with the control.
    YTagTable services;

private:
    friend class YLayout;
    friend class YWindowUpdateGuard;

    // --- For the window
    YSize GetMaximalSize() const override { return maximalSize; }
    void PrepareForDisplay() override;
    void OnResize(int width, int height) override;
    void PaintInvalidated(bool all) override;
    bool HasChildAt(YPoint point) override { return ChildAt(point) != nullptr; }
    bool IsInDragArea(YPoint point) override;
    bool DeliverDroppedFiles(YPoint point, const YStringList& paths) override;
    void OnHiding() override { NotifyHiding(); }
    void OnClosed() override { OnNotify(); }
    void ReleaseStyle() override;

    // --- For the renderer
    int GetFrameKind() const override { return static_cast<int>(controlType_); }
    YRenderState& GetRenderState() override { return renderState_; }
    bool IsContentPainted() const override;
    std::unique_ptr<YDrawer> CreateStyleDrawer(YBitmap* bitmap) override;
    YDrawer& GetWindowDrawer() override;

    // --- The tree
    void LoadGuarded(const YXMLItem& element);
    void TakeLayout(std::unique_ptr<YLayout> layout);
    void AppendTree(std::vector<YControl*>& controls);
    void DetachStyle();
    YString GetStateName(int index) const;

    // --- Place and size
    class ArrangingMark;
    bool IsShown() const;
    template<class Change>
    void ChangePlace(Change change);
    void StoreSize(YSize size);
    void UpdateGeometryOfTree();
    void ForgetSizesOfTree();
    void ArrangeChildren();
    YSize MeasureOuterSize(bool byMinimalSizes);
    void MeasureForScreen();
    YSize FitPlasticClient(YSize client);
    YSize AdaptPlasticSize(YSize client);

    // --- Painting
    void CollectDirtyRects(const YRect& fromParent, std::vector<YRect>& painted);
    void PaintCollected();

    // --- Input. Points are in the window until they reach a handler.
    enum class Use { None, ByShortcut, ByControl };
    Use Route(const YSystemEvent& event);
    Use RoutePointer(const YSystemEvent& event);
    Use RouteKey(const YSystemEvent& event);
    Use RouteNotice(const YSystemEvent& event);
    bool OfferToFilters(const YSystemEvent& event);
    YSystemEvent ToOwn(const YSystemEvent& event) const;
    bool HandleInput(const YSystemEvent& event);
    bool HandlePress(const YSystemEvent& event);
    void HandleRelease(const YSystemEvent& event);
    bool TakeMouseFromOthers();
    void PostClick(YEvent<YOnClickParams>& click, const YSystemEvent& event);
    void InvalidateForInput();
    void NotifyMouse(YSystemEvent::Kind kind);
    void SetHoverChild(YControl* child);
    void UpdateHover(YPoint point, YControl* target);
    void NotifyHidingTree();
    void EndPresses(); // in the subtree

    // --- Focus
    YControl* GetFocusedControl() const;
    void SetFocusByKey();
    void MoveFocusTo(YControl* control);
    void MoveFocusOut();
    void LoosenFocus(YPoint press);
    bool IsKeyOfHost(const YSystemEvent& event);
    YControl* FindFocusable(int direction) const;

    YString id_;
    bool isUnnamed_;
    YControl* const parent_;
    YControl* window_; // the top of the tree
    YArray<YControl*> children_;
    std::vector<std::unique_ptr<YLayout>> layouts_;
    YLayout* managingLayout_ = nullptr;
    bool isLayoutManaged_ = false; // by a layout, or as the client control
    YControlWatch clientControl_;
    std::unique_ptr<YWindowDescriptor> descriptor_;

    bool isVisible_ = true;
    bool isEnabled_ = true;
    bool isCollapsed_ = false;
    // Of the window:
    bool isLaidOut_ = false;
    bool isArranging_ = false; // measured, arranged or painted: nobody may die
    bool hasAdaptedSizes_ = false;
    bool hasValidSizes_ = false;
    YPointF roomShare_ = {1, 1};

    YPoint position_;
    YSize size_;
    YSize minimalSize_;
    YSize collapsedSize_;
    YPoint positionInWindow_;
    YRect contentRect_;
    YRect clientRect_;
    YRect fullClientRect_; // before the layouts took their parts
    YRect visibleRect_;
    YRenderState renderState_;
    YRect paintRect_; // of the present painting
    bool isStyleAttached_ = false;

    YString caption_;
    YCaptionType captionType_ = YCaptionType::None;
    std::unique_ptr<YSharedContentData> captionContent_;
    int captionButtons_ = CloseButton | MaximizeButton | MinimizeButton | HelpButton;
    YControlType controlType_ = YControlType::Control;
    YStdFont font_ = YStdFont::Normal;
    YString helpText_;
    YArray<YHintSource*> hintSources_;

    YControlWatch focusChild_;   // on the way to the control with the focus
    YControlWatch hoverChild_;   // on the way to the one under the pointer
    YControlWatch captureChild_; // on the way to the one that holds the mouse
    int pressedButtons_ = 0;
    bool isMouseInside_ = false;
    bool hasTimer_ = false;
};

class YControl::ArrangingMark {
public:
    explicit ArrangingMark(YControl& control) : mark_(control.window_->isArranging_), before_(mark_) { mark_ = true; }
    ~ArrangingMark() { mark_ = before_; }
    ArrangingMark(const ArrangingMark&) = delete;
    ArrangingMark& operator=(const ArrangingMark&) = delete;

private:
    bool& mark_;
    bool before_;
};

// Holds back measuring, arranging and painting of a window while it is built or rebuilt. Call Relayout afterwards.
class YWindowUpdateGuard {
public:
    explicit YWindowUpdateGuard(YControl& control);
    ~YWindowUpdateGuard();
    YWindowUpdateGuard(const YWindowUpdateGuard&) = delete;
    YWindowUpdateGuard& operator=(const YWindowUpdateGuard&) = delete;

private:
    YControlWatch window_;
    bool wasLaidOut_;
};
