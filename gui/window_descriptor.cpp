/*
 * Shows, hides, closes and stacks one window among its owner and owned windows, and lets a caller
 * wait for its answer. Both ways of showing for an owner set the owner, open the window and give
 * it the keyboard; closing ends in Hide. isOpen_ says that the window should show, isVisible_ that
 * it does, so owned windows hidden with their owner can come back with it. The answer travels
 * through the shared ModalEnd, which outlives the window while somebody waits. A YWatch taken
 * early in a method tells, after foreign code has run, whether the window still exists.
 */
#include "gui/window_descriptor.h"

#include "core/editor_link.h"
#include "gui/control.h"
#include "gui/windows.h"
#include "platform/event_loop.h"
#include "streams/xml_item.h"

#include <limits>
#include <utility>

// The result has 64 bits so that None lies outside the range of int, and every int can be an
// answer.
struct YWindowDescriptor::ModalEnd {
    static constexpr int64_t None = std::numeric_limits<int64_t>::min();

    // The first one counts.
    void Set(int value)
    {
        // compare_exchange_strong writes what it found into its first argument, hence the copy of
        // None. Set(1) followed by Set(2) leaves 1.
        int64_t none = None;
        result.compare_exchange_strong(none, value);
    }
    bool HasResult() const { return result != None; }

    // True from just before ShowModal opens the window until its wait is over. EndModal reads it
    // to decide who closes the window.
    std::atomic<bool> isAwaited = false;
    std::atomic<int64_t> result = None;
};

YWindowDescriptor::YWindowDescriptor(YWindowRoot& root, YWindowDescriptor* owner, const YString& title, bool taskbar,
                                     const YRect& rect)
    : closesOnFocusLoss(EditorLink.windowsCloseOnFocusLoss), root_(root), window_(*this, title, rect, taskbar),
      drawer_(picture), modalEnd_(std::make_shared<ModalEnd>())
{
    YWindows::Require().windowSystem.Add(*this);
    // Called in the body because it needs the finished members: it enters this window in the
    // owner's list, moves it to the owner's monitor and takes over the owner's style.
    SetOwner(owner);
}

// The root is dying, too: nothing of it is called.
YWindowDescriptor::~YWindowDescriptor()
{
    ForgetWatches();
    // A ShowModal that still waits holds the ModalEnd itself and returns with this result, unless
    // another came first.
    modalEnd_->Set(ClosedResult);
    // SetOwner(nullptr) erases the entry from ownedWindows_, so each pass takes the new first one;
    // iterators would become invalid.
    while (!ownedWindows_.empty()) {
        YWindowDescriptor& owned = *ownedWindows_[0];
        owned.SetOwner(nullptr);
        owned.CloseWindow();
    }
    SetOwner(nullptr);
    if (YWindows* const windows = YWindows::Get())
        windows->windowSystem.Remove(*this);
}

int YWindowDescriptor::ShowModal(YWindowDescriptor* newOwner)
{
    // One window can't be waited for twice. The second caller gets 2 at once, while the first goes
    // on waiting.
    if (modalEnd_->isAwaited) {
        BringToFront();
        return ClosedResult;
    }
    platform::EventLoop& loop = platform::EventLoop::Get();
    // A menu that has just closed may ask; a closed editor may not.
    YWindowDescriptor* const visibleOwner = newOwner ? newOwner->GetNearestVisible() : nullptr;
    // A null newOwner is accepted. One that is hidden, along with all its own owners, means that
    // nothing is shown.
    if (!loop.CanWait() || (newOwner && !visibleOwner))
        return ClosedResult;

    const YWatch<YWindowDescriptor> self(this);
    const std::shared_ptr<ModalEnd> end = modalEnd_;
    // Reset before isAwaited is set: another thread that sees the flag may store its result at
    // once, and a later reset would wipe it out.
    end->result = ModalEnd::None;
    end->isAwaited = true;
    ShowForOwner(visibleOwner);
    // The condition holds the ModalEnd and not the window, which may be deleted meanwhile. If the
    // wait breaks off, ClosedResult is filled in only when no answer has arrived.
    if (!self || !loop.WaitUntil(GetEditor(), [end] { return end->HasResult(); }))
        end->Set(ClosedResult);
    end->isAwaited = false;
    const auto result = static_cast<int>(end->result);
    if (self) {
        // Cleared before Hide, which then also drops isShownForOwner_. Otherwise the window would
        // open again with its owner.
        isOpen_ = false;
        Hide();
    }
    return result;
}

void YWindowDescriptor::ShowModeless(YWindowDescriptor* newOwner)
{
    if (modalEnd_->isAwaited) {
        BringToFront();
        return;
    }
    modalEnd_->result = ModalEnd::None;
    ShowForOwner(newOwner);
}

void YWindowDescriptor::ShowForOwner(YWindowDescriptor* newOwner)
{
    const YWatch<YWindowDescriptor> self(this);
    SetOwner(newOwner);
    isShownForOwner_ = true;
    Open();
    if (self)
        TakeForeground();
}

void YWindowDescriptor::EndModal(int result)
{
    // While somebody waits, storing the result is enough: it fulfils the condition in ShowModal,
    // which then hides the window itself.
    if (modalEnd_->isAwaited) {
        modalEnd_->Set(result);
        return;
    }
    // Assigned, not Set, so without a waiter a later answer replaces an earlier one. CloseWindow
    // leaves it alone because isAwaited is false.
    if (isShownForOwner_)
        modalEnd_->result = result;
    CloseWindow();
}

std::optional<int> YWindowDescriptor::GetModalResult() const
{
    const int64_t result = modalEnd_->result;
    return result == ModalEnd::None ? std::nullopt : std::optional(static_cast<int>(result));
}

bool YWindowDescriptor::ProcessMessages()
{
    // The condition is true from the start, so there is nothing to wait for; the answer is that of
    // the loop.
    return platform::EventLoop::Get().WaitUntil(GetEditor(), [] { return true; });
}

void YWindowDescriptor::Open()
{
    const YWatch<YWindowDescriptor> self(this);
    isOpen_ = true;
    // The mark survives hiding with the owner, as Hide clears it only for a window that is no
    // longer open.
    isShownForOwner_ = isShownForOwner_ || modalEnd_->isAwaited;
    if (!owner_ && !isShownForOwner_)
        YWindows::Require().windowSystem.lastEditor = this;
    PrepareForDisplay();
    // Preparing runs code of the controls, which may have deleted the window or closed it again.
    if (!self || !isOpen_)
        return;
    isVisible_ = true;
    // From now on hidden controls don't count any more. An editor in its host's window waits for a click: the keys that
    // the host hands on until then are meant for the host.
    if (!isEmbedded_ && !(focusedControl && focusedControl->CanFocus()))
        root_.FocusNext();
    if (!self || !isVisible_)
        return;
    window_.Show(isEmbedded_ ? platform::Window::Embedded
                 : isPopUp   ? platform::Window::PopUp
                             : platform::Window::Dialog);
    // Those that were hidden with this window still have isOpen_ set. The loop runs over a copy
    // made of watches, since opening one may change the list or delete others.
    for (const auto& owned : WatchOwnedWindows()) {
        if (owned && owned->isOpen_ && !owned->isVisible_)
            owned->Open();
    }
}

void YWindowDescriptor::PrepareForDisplay()
{
    const YWatch<YWindowDescriptor> self(this);
    std::unique_ptr<YXMLItem> state;
    // The exchange runs only when savesState is on, so the state is loaded at the first show that
    // wants it and never again.
    if (savesState && !std::exchange(hasLoadedState_, true))
        state = LoadState();
    root_.PrepareForDisplay();
    if (!self)
        return;
    const bool isPlaced = state && PlaceAsSaved(*state);
    // The exchange stands first so that the flag is cleared even when a saved place makes centring
    // needless.
    if (std::exchange(movesToScreenCenter, false) && !isPlaced)
        MoveToScreenCenter();
    const YSize size = window_.GetSize();
    // A rectangle includes its last pixels: a size of 400 by 300 gives {0, 0, 399, 299}.
    Invalidate({0, 0, size.width - 1, size.height - 1});
    root_.UpdateMouseCursor();
}

void YWindowDescriptor::Hide()
{
    if (!isOpen_) // otherwise it comes back with its owner
        isShownForOwner_ = false;
    if (!isVisible_)
        return;
    const YWatch<YWindowDescriptor> self(this);
    if (KeepsState())
        SaveState();
    // Transient windows are closed, the others only hidden, so that Open finds them again. Close
    // may delete the window, hence the second test.
    for (const auto& owned : WatchOwnedWindows()) {
        if (owned && owned->GetKind() == Kind::Transient)
            owned->Close();
        if (owned)
            owned->Hide();
    }
    if (self)
        ReleaseCapture();
    if (!self)
        return;
    // Cleared before the native window hides, so that OnFocus doesn't take a focus loss during it
    // for somebody leaving the window.
    isVisible_ = false;
    YWindows::Require().windowSystem.OnWindowHidden(GetRect());
    window_.Hide();
    if (self)
        root_.OnHiding();
}

void YWindowDescriptor::Close()
{
    const YWatch<YWindowDescriptor> self(this);
    for (const auto& owned : WatchOwnedWindows()) {
        if (owned)
            owned->Close();
    }
    // A window shown for an owner ends through its dismiss callback, which may do more than close
    // it; an editor is closed directly.
    if (self && isShownForOwner_) {
        const auto end = dismiss; // the window may be gone before it returns
        end();
    } else if (self) {
        CloseWindow();
    }
}

void YWindowDescriptor::CloseWindow()
{
    const YWatch<YWindowDescriptor> self(this);
    for (const auto& owned : WatchOwnedWindows()) {
        if (owned)
            owned->CloseWindow();
    }
    if (!self)
        return;
    isOpen_ = false;
    // Comes before the test for visibility, so that a waiting ShowModal also ends when its window
    // is hidden.
    if (modalEnd_->isAwaited)
        modalEnd_->Set(ClosedResult);
    if (!isVisible_)
        return;
    Hide();
    if (self)
        root_.OnClosed();
}

void YWindowDescriptor::BringToFront()
{
    const YWatch<YWindowDescriptor> self(this);
    if (isVisible_)
        TakeForeground();
    else if (modalEnd_->isAwaited)
        Open();
    else
        ShowModeless(owner_);
    if (self)
        UpdateNow();
}

void YWindowDescriptor::Activate()
{
    if (platform::Window::GetFocused())
        TakeForeground();
}

void YWindowDescriptor::TakeForeground()
{
    YWindowDescriptor* const blocking = GetBlockingWindow();
    // Under an open modal window everything goes to that one: bringing an editor forward raises
    // the message box above it.
    const YWatch<YWindowDescriptor> front(blocking ? blocking : this);
    if (!front->isVisible_)
        return;
    // A capture that the front window holds itself is kept, so a drag in it goes on.
    if (!front->HasCapture())
        platform::Window::ReleaseCapture();
    if (front)
        front->window_.Raise();
    if (front)
        front->window_.TakeKeyboard();
}

void YWindowDescriptor::SetOwner(YWindowDescriptor* newOwner)
{
    // IsOwnedBy also counts the window itself, so both self-ownership and longer cycles are
    // refused. The loops that climb along owner_ would never end in a cycle.
    if (newOwner == owner_ || (newOwner && newOwner->IsOwnedBy(*this)))
        return;
    if (owner_)
        std::erase(owner_->ownedWindows_, this);
    owner_ = newOwner;
    window_.SetOwner(newOwner ? &newOwner->window_ : nullptr);
    if (!newOwner)
        return;
    newOwner->ownedWindows_.push_back(this);
    if (movesToScreenCenter) { // until then it is measured for the monitor that it will open on
        const YRect screen = newOwner->GetWorkArea();
        MoveWindowTo({screen.left, screen.top});
    }
    // Only a style of the owner's own is passed on; with the default one this window keeps what it
    // has.
    if (newOwner->style_)
        SetStyle(newOwner->style_);
}

bool YWindowDescriptor::IsOwnedBy(const YWindowDescriptor& other) const
{
    const YWindowDescriptor* window = this;
    while (window && window != &other)
        window = window->owner_;
    return window != nullptr;
}

YWindowDescriptor* YWindowDescriptor::GetNearestVisible()
{
    YWindowDescriptor* window = this;
    while (window && !window->isVisible_)
        window = window->owner_;
    return window;
}

std::vector<YWatch<YWindowDescriptor>> YWindowDescriptor::WatchOwnedWindows() const
{
    return {ownedWindows_.begin(), ownedWindows_.end()};
}

YWindowDescriptor* YWindowDescriptor::GetEditor()
{
    YWindowDescriptor* top = this;
    while (top->owner_)
        top = top->owner_;
    YWindowDescriptor* const last = YWindows::Require().windowSystem.lastEditor;
    // A top that is shown for an owner but has none is a dialog without an owner. It stands in for
    // no editor, so the last one is taken if there is one.
    return top->isShownForOwner_ && last ? last : top;
}

YWindowDescriptor* YWindowDescriptor::GetFirstVisibleOwnedWindow() const
{
    for (YWindowDescriptor* const owned : ownedWindows_) {
        if (owned->isShownForOwner_ && owned->isVisible_)
            return owned;
        if (YWindowDescriptor* const found = owned->GetFirstVisibleOwnedWindow())
            return found;
    }
    return nullptr;
}

YWindowDescriptor::Kind YWindowDescriptor::GetKind() const
{
    if (!isShownForOwner_)
        return Kind::Ground;
    if (closesOnFocusLoss)
        return Kind::Transient;
    return isModal || modalEnd_->isAwaited ? Kind::Modal : Kind::Tool;
}

YWindowDescriptor* YWindowDescriptor::GetModalAbove() const
{
    for (YWindowDescriptor* const owned : ownedWindows_) {
        // What it owns is asked first: if modal A owns modal B and both show, the answer is B,
        // even when A is hidden.
        if (YWindowDescriptor* const found = owned->GetModalAbove())
            return found;
        if (owned->isVisible_ && owned->GetKind() == Kind::Modal)
            return owned;
    }
    return nullptr;
}

// It also blocks the windows beside it, but not another modal one.
YWindowDescriptor* YWindowDescriptor::GetBlockingWindow() const
{
    // Climbs to the nearest modal window, starting with itself, or to the top, and searches down
    // from there. A tool beside a modal dialog reaches the editor and finds the dialog; the dialog
    // stops at itself and finds only modal windows that it owns.
    const YWindowDescriptor* ground = this;
    while (ground->owner_ && ground->GetKind() != Kind::Modal)
        ground = ground->owner_;
    return ground->GetModalAbove();
}

bool YWindowDescriptor::IsInputAllowed() const
{
    return !GetBlockingWindow() && YWindows::Require().windowSystem.FindLeftBehind(this).empty();
}

void YWindowDescriptor::SetNativeParent(uintptr_t hostWindow)
{
    isEmbedded_ = hostWindow != 0;
    window_.EmbedIn(hostWindow);
}

YControlStyle& YWindowDescriptor::GetStyle() const
{
    return style_ ? *style_ : YWindows::Require().GetDefaultStyle();
}

void YWindowDescriptor::SetStyle(YControlStyle* style)
{
    if (style == style_)
        return;
    // Comes while style_ still is the old one, so that GetStyle answers with that during the
    // release. Sizes are forgotten after the change, as they depend on the style.
    root_.ReleaseStyle();
    style_ = style;
    root_.ResetSizeCache();
}
