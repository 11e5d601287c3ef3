/*
 * Answers what a window asks of its root with fixed replies, and owns that window as a member.
 * Many of the calls append a word to one log in the order in which they come, which a test fetches
 * with TakeLog. A test can set onEvent to decide the answer to events, and change the public
 * fields for colour, maximal size and window.
 */
#pragma once

#include "gui/window_descriptor.h"
#include "platform/event_loop.h"
#include "platform/simulated_input.h"
#include "streams/xml_item.h"

#include <functional>
#include <string>
#include <utility>

// A window that paints one colour and writes down what happens to it.
class PlainRoot final : public YWindowRoot {
public:
    // The window is built before id_ and size_, in the order of declaration, so its constructor
    // must not ask the root for either.
    explicit PlainRoot(const char* name, YWindowDescriptor* owner = nullptr, const YRect& rect = {100, 100, 399, 299})
        : window(*this, owner, name, false, rect), id_(name), size_(rect.GetSize())
    {
        window.savesState = false;
        window.movesToScreenCenter = false;
    }

    std::string TakeLog() { return std::exchange(log, {}); }

    bool RouteEvent(const YSystemEvent& event) override
    {
        // A pointer event of kind 3 at 10, 20 becomes "3@10,20 ", and a change of focus ends in "+
        // " or "- ". The blank separates the entries.
        log += std::to_string(event.kind);
        if (event.IsPointer())
            log += "@" + std::to_string(event.point.x) + "," + std::to_string(event.point.y);
        log += event.kind == YSystemEvent::WindowFocus ? (event.gained ? "+ " : "- ") : " ";
        // The entry is written before the handler runs, so whatever the handler causes comes after
        // it in the log.
        return onEvent ? onEvent(event) : true;
    }
    void PrepareForDisplay() override { log += "prepared "; }
    // Only notes the size, while SetSize also passes it on to the window.
    void OnResize(int width, int height) override { size_ = {width, height}; }
    void PaintInvalidated(bool all) override
    {
        log += all ? "paint-all " : "paint ";
        // Fills the whole picture, even if only a part is invalid.
        window.picture.Fill(color);
    }
    bool HasChildAt(YPoint) override { return false; }
    bool IsInDragArea(YPoint point) override { return point.y < 30; }
    void OnCaptureLost() override { log += "capture-lost "; }
    void OnMouseLeave() override { log += "left "; }
    // Leaves no trace in the log; only an empty list is refused.
    bool DeliverDroppedFiles(YPoint, const YStringList& paths) override { return !paths.IsEmpty(); }
    bool CanClose() override { return true; }
    void OnHiding() override { log += "hiding "; }
    void OnClosed() override { log += "closed "; }
    bool SaveState(YXMLItem& element) override
    {
        element.SetAttribute("note", "kept");
        return true;
    }
    // After a round trip through SaveState the log holds "kept ".
    void LoadState(const YXMLItem& element) override { log += element.GetAttribute("note").ToStdString() + " "; }

    const YString& GetID() const override { return id_; }
    YSize GetSize() const override { return size_; }
    void OnWindowSizeChanged() override {}
    void SetSize(YSize size) override
    {
        size_ = size;
        window.SetSize(size);
    }
    YSize GetMinimalSize() const override { return {100, 50}; }
    YSize GetMaximalSize() const override { return maximalSize; }
    bool IsCollapsed() const override { return false; }
    void FocusNext() override {}
    void UpdateMouseCursor() override {}
    void ReleaseStyle() override {}
    void ResetSizeCache() override {}

    std::string log;
    std::function<bool(const YSystemEvent&)> onEvent;
    YColor color{0xFF336699};
    YSize maximalSize = {10000, 10000};
    YWindowDescriptor window;

private:
    YString id_;
    YSize size_;
};
