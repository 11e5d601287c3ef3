/*
 * Answers every control with the same few bitmaps, one font and fixed numbers, so that a test can
 * work out sizes and pixels by hand. The geometry rests on two private helpers, which tell from
 * the control whether it has a frame and a caption. ComputeClientRects takes off the outer size
 * what GetOuterSize adds, and the two must stay in step. The public fields at the end record which
 * cursor was asked for last and how many controls were attached.
 */
#pragma once

#include "graphics/drawer.h"
#include "gui/control.h"
#include "gui/control_style.h"

#include <array>

// A style for tests: flat colours, one font, frames and spaces that are easy to reckon with.
class PlainStyle final : public YControlStyle {
public:
    static constexpr int Spacing = 4;
    static constexpr int Frame = 1; // none around a control of the type "empty"
    static constexpr int Caption = 18;
    static constexpr YSize DefaultSize = {60, 20};

    PlainStyle()
    {
        // The descriptor is used at once, so the font file must be there.
        font_.OpenFile(*YFont::ReadDescriptor("resources/fonts/DejaVuSans.ttf"));
        font_.SetSize(12, 0);
        for (YBitmap* bitmap : {&icon_, &bitmap_}) {
            // The two differ in size, 16 and 32, so that a test can tell which one a control took.
            const int size = bitmap == &icon_ ? 16 : 32;
            bitmap->SetSize(size, size);
            bitmap->Fill(YColor(200, 180, 60));
        }
    }

    const YBitmap& GetIcon(YStdIcon, const YControl*, int) override { return icon_; }
    const YBitmap& GetStdBitmap(YStdBitmap, const YControl*, int) override { return bitmap_; }
    YFont& GetFont(YStdFont, const YControl*, int) override { return font_; }
    const YCursor& GetCursor(YStdCursor cursor, const YControl*, int) override
    {
        // The same cursor is returned for every request, so this is the only trace of which one
        // was wanted.
        lastCursor = cursor;
        return cursor_;
    }
    YColor GetColor(YStdColor color, const YControl*, int state) override
    {
        // Indexed by the number of the YStdColor, without a check: a colour beyond the eighth
        // needs an entry here first.
        static const std::array<YColor, 8> Colors = {YColor(236, 234, 224), YColor(214, 210, 176), YColor(244, 216, 29),
                                                     YColor(246, 244, 236), YColor(20, 20, 18),    YColor(240, 96, 60),
                                                     YColor(76, 201, 160),  YColor(98, 180, 236)};
        YColor result = Colors[static_cast<size_t>(color)];
        // Half transparent when disabled, the same 128 as the metric AlphaDisabled.
        if (!(state & YDrawer::Enabled))
            result.alpha = 128;
        return result;
    }
    int GetMetric(YStyleMetric metric) override
    {
        switch (metric) {
        case YStyleMetric::AlphaEnabled:
            return 255;
        case YStyleMetric::AlphaDisabled:
            return 128;
        case YStyleMetric::YBorderInContent:
            return 2;
        case YStyleMetric::DefaultListBoxItemHeight:
        case YStyleMetric::DefaultTreeItemHeight:
            return 20;
        case YStyleMetric::ListBoxItemCheckBoxSize:
        case YStyleMetric::TreeItemCheckBoxSize:
        case YStyleMetric::CheckBoxIconSize:
            return 16;
        // Any metric not named above is 4, also one that is added later.
        default:
            return Spacing;
        }
    }
    uint8_t GetTextShadowAlpha(const YControl&) override { return 0; }

    // Counts the frame on both sides but no caption, whichever way it is asked: 20 becomes 22, or
    // stays 20 for the type Empty.
    int AddFrameSize(const YControl& control, bool, int size) override { return size + 2 * GetFrame(control); }
    int RemoveFrameSize(const YControl& control, bool, int size) override { return size - 2 * GetFrame(control); }
    void ComputeClientRects(const YControl& control, YRect& content, YRect& client) override
    {
        const int frame = GetFrame(control);
        const YSize size = control.GetEffectiveSize();
        // Right and bottom belong to the rectangle, hence the 1 taken off. The caption replaces
        // the upper frame instead of adding to it: 60 by 40 with a caption gives {1, 18, 58, 38},
        // which is 58 by 21.
        client = {frame, HasCaption(control) ? Caption : frame, size.width - 1 - frame, size.height - 1 - frame};
        content = client;
    }
    void AdjustContentRect(const YControl&, YRect&) override {}
    YSize GetOuterSize(const YControl& control, YSize client) override
    {
        const int frame = GetFrame(control);
        // The way back: 58 by 21 with a caption becomes 58 + 2 = 60 by 21 + 1 + 18 = 40.
        return {client.width + 2 * frame, client.height + frame + (HasCaption(control) ? Caption : frame)};
    }
    YSize GetMinimalClientSize(const YControl&) override { return {}; }
    YSize GetDefaultSize(const YControl&) override { return DefaultSize; }
    YSize GetCollapsedSize(const YControl& control) override { return {0, HasCaption(control) ? Caption : 2}; }
    bool IsInCaption(const YControl& control, YPoint point) override
    {
        // Rows 0 to 17. Only the lower edge is checked, so the point must lie within the control.
        return HasCaption(control) && point.y < Caption;
    }

    // Counts calls and never goes down, as detaching leaves it alone.
    void AttachControl(YControl&) override { ++attached; }
    void DetachControl(YControl&) override {}

    void PaintBackground(const YControl& control, YDrawer& drawer) override
    {
        // Nothing is painted for these, neither frame nor caption, so what lies below stays
        // visible.
        if (control.GetControlType() == YControlType::Static)
            return;
        const int state = drawer.GetState();
        // Pressed goes before highlighted: a control that is both gets 20, not 90.
        const uint8_t grey = state & YDrawer::Pressed ? 20 : state & YDrawer::Highlighted ? 90 : 60;
        const YRect rect = control.GetPaintedRect();
        drawer.FillRectangle(rect, YColor(grey, grey, grey), YColorOp::Copy);
        // Must follow the filling, which covers the same rectangle and would wipe out the frame.
        // White marks the focus.
        drawer.Rectangle(rect, state & YDrawer::Focused ? YColor(255, 255, 255) : YColor(110, 110, 110),
                         YColorOp::Copy);
        // Drawn last, on top of both, in the 18 rows that ComputeClientRects keeps free of
        // content.
        if (HasCaption(control))
            drawer.AlignedTextOut(font_, {4, 0, rect.right, Caption - 1}, control.GetCaption(), 8,
                                  YColor(255, 255, 255), YColorOp::Alphablend);
    }

    YStdCursor lastCursor = YStdCursor::Arrow;
    int attached = 0;

private:
    // Every size above goes through here, so a control of the type Empty has its client area right
    // up to the edge.
    static int GetFrame(const YControl& control) { return control.GetControlType() == YControlType::Empty ? 0 : Frame; }
    static bool HasCaption(const YControl& control) { return control.GetCaptionType() != YCaptionType::None; }

    YBitmap icon_;
    YBitmap bitmap_;
    YFont font_;
    YCursor cursor_;
};
