#pragma once

#include "core/containers.h"
#include "core/rect.h"
#include "core/string.h"
#include "core/sync.h"
#include "graphics/bitmap.h"
#include "graphics/bitmap_drawer.h"
#include "gui/control_watch.h"
#include "gui/window_root.h"
#include "platform/window.h"

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

class YAlphaMask;
class YControl;
class YControlStyle;
struct YCursor;

// What a control has in addition when it is a window. Owners are descriptors; null: none. Only the editor's thread uses
// it, apart from EndModal.
//
// A window may be deleted at any time, also while it waits in ShowModal: whoever goes on after foreign code holds it by
// a YWatch.
class YWindowDescriptor final : public YWatched, private platform::WindowClient {
public:
    enum Border { LeftBorder = 1, RightBorder = 2, TopBorder = 4, BottomBorder = 8 };
    enum Axes { NoAxis = 0, AxisX = 1, AxisY = 2, BothAxes = 3 };
    // What it means for the windows around it. The first that fits counts.
    enum class Kind {
        Ground,    // an editor, or a part of the window below, such as a sub-menu
        Transient, // a press elsewhere closes it, and does nothing else
        Modal,     // has to be answered before one goes on below or beside it
        Tool,      // stays open while one works below it
    };
    static constexpr int ClosedResult = 2; // of a window that was closed, not answered

    // Hidden at first. With `taskbar` the desktop lists it among the programs' windows.
    YWindowDescriptor(YWindowRoot& root, YWindowDescriptor* owner, const YString& title, bool taskbar,
                      const YRect& rect);
    ~YWindowDescriptor();
    YWindowDescriptor(const YWindowDescriptor&) = delete;
    YWindowDescriptor& operator=(const YWindowDescriptor&) = delete;

    // --- Life
    // Returns when the window has ended and answers how. The host goes on meanwhile.
    int ShowModal(YWindowDescriptor* newOwner);
    void ShowModeless(YWindowDescriptor* newOwner);
    // The first result of a modal window counts. Any thread may end one.
    void EndModal(int result);
    // For long operations on the editor's thread: lets host and windows have a turn. False: the editor was closed, and
    // the operation is as good as cancelled.
    bool ProcessMessages();
    // Shows it, with all owned windows that are open.
    void Open();
    void Hide();
    // Like the close button: with result 2 when it waits for an answer.
    void Close();
    void CloseWindow();
    void BringToFront();
    // Gives it the keyboard, or the window that blocks it. Only while a window of ours has it: nobody who types
    // into the host is interrupted.
    void Activate();
    bool IsOpen() const { return isOpen_; }
    bool IsVisible() const { return isVisible_; }
    bool IsActive() const { return isActive_; }
    Kind GetKind() const;
    // Of the last modal show; null while it waits.
    std::optional<int> GetModalResult() const;

    // --- Owners
    // Ignored when the window would own itself.
    void SetOwner(YWindowDescriptor* newOwner);
    YWindowDescriptor* GetOwner() const { return owner_; }
    const std::vector<YWindowDescriptor*>& GetOwnedWindows() const { return ownedWindows_; }
    // The top of the owner chain. A window without an owner belongs to the editor that was used last.
    YWindowDescriptor* GetEditor();
    // The first owned window that shows, searched through all that they own.
    YWindowDescriptor* GetFirstVisibleOwnedWindow() const;
    // The modal one that has to be answered before this one; null: none.
    YWindowDescriptor* GetBlockingWindow() const;
    bool IsInputAllowed() const;
    // Makes it a part of the host's window; 0 takes it out.
    void SetNativeParent(uintptr_t hostWindow);
    bool IsEmbedded() const { return isEmbedded_; }

    // --- Place and size, on the screen
    YRect GetRect() const { return window_.GetScreenRect(); }
    void SetSize(YSize size);
    void SetWindowRect(const YRect& rect);
    void MoveWindowTo(YPoint point);
    void MoveToScreenCenter();
    void MoveWindowInsideScreen(YPoint point);
    // The style looks different now and is so much larger. What the contents need beyond that is given back when they
    // need less, so that there and back again the window has its old size.
    void GrowWithStyle(YPointF growth);
    // Of the monitor under the window's centre.
    YRect GetWorkArea() const;
    // For hosts that don't follow the editor's size: the window of theirs that directly holds it.
    bool ResizeContainer(YSize size) { return window_.ResizeContainer(size.width, size.height); }
    void Maximize();
    void Minimize();
    void Restore();
    bool IsMaximized() const { return isMaximized_; }
    bool IsMinimized() const { return window_.IsMinimized(); }
    bool CanMinimize() const;
    bool IsMovable() const { return isMovable && !isEmbedded_; }

    // --- Moving and resizing by hand. Points are in the window.
    // Which border is there to be dragged: a sum of Border.
    int HitTestBorder(YPoint point);
    // For a left press that nobody took: drags the border, or the whole window. False: neither.
    bool StartDragging(YPoint point);
    void StartMoving(YPoint point);
    void StartResizing(YPoint point, int borders);
    // False when nothing is dragged.
    bool ContinueMovingOrResizing(YPoint point);
    bool StopMovingOrResizing(YPoint point);
    bool IsDragging() const { return isMoving_ || resizedBorders_ != 0; }

    // --- The mouse
    platform::Window& GetNativeWindow() { return window_; }
    YWindowRoot& GetRoot() { return root_; }
    void Capture() { window_.Capture(); }
    void ReleaseCapture();
    bool HasCapture() const { return platform::Window::GetCapturing() == &window_; }
    // OnMouseLeave of the root comes when the pointer leaves next.
    void ReportLeaving() { window_.ReportLeaving(); }
    YPoint GetPointer() const;
    bool MovePointer(YPoint point);
    void SetPointer(const YCursor& cursor);

    // --- What it shows
    void SetTitle(const YString& title) { window_.SetTitle(title); }
    // An empty mask leaves it rectangular.
    void SetShape(const YAlphaMask& mask);
    void AcceptFiles(bool accept) { window_.AcceptFiles(accept); }
    void Invalidate(const YRect& rect) { window_.Invalidate(rect); }
    // Paints what is invalid at once.
    void UpdateNow() { window_.PaintNow(); }
    // Into the picture, all of it.
    YDrawer& GetDrawer();
    // Its own style, or the default one.
    YControlStyle& GetStyle() const;
    void SetStyle(YControlStyle* style);

    YERWLock lock; // of the whole tree of controls
    YBitmap picture;
    const YBitmap* backgroundPicture = nullptr; // the caller's; such a window has no borders to drag

    // --- The controls
    YControlWatch focusedControl;
    bool isFocusedByKey = false; // since the last press
    // They hear of every event that nobody took.
    YArray<YControlWatch> eventFilters;

    // --- How it behaves. Set these before it is shown.
    int resizableAxes = BothAxes; // by hand
    int resizeBorder = 6;
    bool isMovable = true;
    bool movesByCaptionOnly = true; // otherwise by any point that nobody uses
    bool isPopUp = false;           // menus and hints: the desktop doesn't manage them
    bool closesOnEscape = true;
    bool asksBeforeClosing = false;
    // While it is shown for an owner, in this order:
    bool closesOnFocusLoss;
    std::function<void()> dismiss = [this] { EndModal(ClosedResult); }; // how it does so
    bool isModal = false;                                               // also when nobody waits for its answer
    // Whose menu is open: it goes on working, and the menu keeps the keyboard.
    YControlWatch openMenuBar;
    bool movesToScreenCenter = true; // once, when it is first shown
    bool savesState = true;          // in a file of its own
    bool savesPosition = true;
    bool savesSize = true;
    bool savesOnlyWhenAnswered = false; // with 0 or 1

private:
    friend class YWindowSystemX11;

    // --- From the desktop
    bool OnInput(const platform::InputEvent& event) override;
    void OnPaint(const YRect& damage) override;
    void OnResized(int width, int height) override;
    void OnFocus(bool gained, platform::Window* other) override;
    void OnCaptureLost() override;
    void OnPointerLeft() override;
    void OnCloseAsked() override;
    void OnFilesDropped(const YPoint& point, const YStringList& paths) override;
    void OnGone() override;

    void ShowForOwner(YWindowDescriptor* newOwner);
    void TakeForeground();
    void PrepareForDisplay();
    std::vector<YWatch<YWindowDescriptor>> WatchOwnedWindows() const;
    bool IsOwnedBy(const YWindowDescriptor& other) const; // or the same
    // The topmost of those that it owns.
    YWindowDescriptor* GetModalAbove() const;
    YWindowDescriptor* GetNearestVisible();
    bool CanResize() const;
    YRect GetOwnersWorkArea() const;
    void MoveToCenterOf(const YRect& area);
    void BeginDrag(YPoint point);
    YRect ComputeResizeRect(YPoint way) const;
    void ResizeTo(const YRect& rect);
    void StopDragging();
    // Of this size what somebody has chosen; 0: no more than the contents need, at each scale of the style.
    YSize GetChosenSize(YSize size) const;
    bool KeepsState() const;
    void SaveState() const;
    // Null without a file. What the controls keep is loaded, place and size aren't yet.
    std::unique_ptr<YXMLItem> LoadState();
    // None when the owner is on another monitor now.
    std::optional<YPoint> GetSavedPlace(const YXMLItem& state) const;
    // Answers whether the window has a place now.
    bool PlaceAsSaved(const YXMLItem& state);

    // How the modal show ended. The one that waits holds it too, so the window may be gone.
    struct ModalEnd;

    YWindowRoot& root_;
    platform::Window window_;
    YDrawerToYBitmap drawer_;
    YControlStyle* style_ = nullptr;
    YWindowDescriptor* owner_ = nullptr;
    std::vector<YWindowDescriptor*> ownedWindows_;

    const std::shared_ptr<ModalEnd> modalEnd_;
    bool isOpen_ = false; // and shows when its owner does
    bool isVisible_ = false;
    bool isActive_ = false;
    bool isShownForOwner_ = false;
    bool isEmbedded_ = false;
    bool hasLoadedState_ = false;

    bool isMaximized_ = false;
    YRect restoredRect_; // before it was maximised
    YPointF styledSize_; // as the style's scale alone makes it
    YSize neededSize_;   // as it became then, because of the contents
    bool isMoving_ = false;
    int resizedBorders_ = 0;
    YPoint dragPoint_; // where it began, on the screen
    YRect dragRect_;
};
