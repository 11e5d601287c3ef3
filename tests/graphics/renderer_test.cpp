/*
 * Renders small test controls into a 20 by 20 bitmap and reads pixels back, then checks which
 * areas are noted as dirty. A control's YRenderState carries its bitmap and its dirty area from
 * one call to the next. The order of calls in a test therefore counts: what a transparent control
 * shows depends on what lay under it when that part of it was last rendered.
 */
#include "graphics/bitmap_drawer.h"
#include "graphics/renderer.h"

#include <gtest/gtest.h>

namespace {

const YColor Black(0, 0, 0);
const YColor Ground(10, 20, 30);
const YColor Content(200, 100, 50, 77);

// Paints its content into its first pixel.
struct PlainControl : YRenderedControl {
    int GetFrameKind() const override { return frameKind; }
    YRenderedControl* GetParent() const override { return parent; }
    YPoint GetPositionInParent() const override { return position; }
    YPoint GetPositionInWindow() const override
    {
        // Places add up along the parents: {1, 1} in a control at {2, 3}, itself in one at {0, 0},
        // comes to {3, 4}.
        const YPoint above = parent ? parent->GetPositionInWindow() : YPoint();
        return {above.x + position.x, above.y + position.y};
    }
    YRect GetPaintedRect() const override { return painted; }
    YRect GetVisibleRect() const override { return painted; }
    YRenderState& GetRenderState() override { return state; }
    void PaintBackground(YDrawer& drawer) override { drawer.FillRectangle(painted, background, YColorOp::Copy); }
    bool IsContentPainted() const override { return true; }
    void Paint(YDrawer& drawer) override { drawer.SetPixel({0, 0}, Content); }
    std::unique_ptr<YDrawer> CreateStyleDrawer(YBitmap* bitmap) override
    {
        auto drawer = std::make_unique<YDrawerToYBitmap>();
        drawer->SetBitmap(bitmap);
        return drawer;
    }
    YDrawer& GetWindowDrawer() override { return *window; }

    int frameKind = 1;
    PlainControl* parent = nullptr;
    YPoint position;
    YRect painted = {0, 0, 9, 9};
    YColor background;
    YRenderState state;
    YDrawer* window = nullptr;
};

} // namespace

TEST(Renderer, PaintsControlsOverTheirParents)
{
    YBitmap screen(20, 20);
    YDrawerToYBitmap window(screen);
    PlainControl top, plain, child;
    top.window = child.window = &window;
    top.painted = {0, 0, 19, 19};
    top.background = Ground;
    plain.frameKind = 0;
    plain.parent = &top;
    plain.position = {2, 3};
    child.parent = &plain;
    child.position = {1, 1};
    child.painted = {0, 0, 4, 4};

    const YRenderer renderer;
    // Before its parent was painted, a control lies on black ground.
    struct Transparent : PlainControl {
        void PaintBackground(YDrawer&) override {}
    } clear;
    clear.parent = &plain;
    clear.position = {1, 1};
    clear.painted = child.painted;
    clear.window = &window;
    renderer.RenderControl(clear, clear.painted);
    EXPECT_EQ(screen.GetRow(5)[5], Black);

    renderer.RenderControl(top, top.painted);
    EXPECT_EQ(screen.GetRow(0)[0], Content);
    // Row 6, column 5 of the screen is local {2, 2}, the last pixel of this area, as edges are
    // inclusive. The control's own bitmap takes the new ground up to there and keeps the old black
    // at {3, 3}.
    renderer.RenderControl(clear, {0, 0, 2, 2});
    EXPECT_EQ(screen.GetRow(4)[3], Content);
    EXPECT_EQ(screen.GetRow(6)[5], Ground);
    EXPECT_EQ(clear.state.bitmap->GetRow(2)[2], Ground);
    EXPECT_EQ(clear.state.bitmap->GetRow(3)[3], Black);

    // The control grows from 5 to 7 pixels a side while a single pixel is asked for. The bitmap
    // must still reach {6, 6}, and it is black there.
    clear.painted = {0, 0, 6, 6};
    renderer.RenderControl(clear, {0, 0, 0, 0});
    EXPECT_EQ(clear.state.bitmap->GetRow(6)[6], Black);
    renderer.ReleaseControlBitmap(clear);
    EXPECT_EQ(clear.state.bitmap, nullptr);

    // The window pointer of this control is null, so its GetWindowDrawer must not be reached here.
    renderer.RenderControl(plain, plain.painted);
    EXPECT_EQ(plain.state.bitmap, nullptr);
}

TEST(Renderer, MarksWhatMustBePaintedAgain)
{
    PlainControl panel, label;
    label.frameKind = 0;
    label.parent = &panel;
    label.position = {6, 7};
    const YRenderer renderer;
    // Moved by {6, 7} the area is {7, 8, 14, 9} in the panel, which ends at 9. That leaves {7, 8,
    // 9, 9}.
    EXPECT_TRUE(renderer.ComputeVisibleRect(label, {1, 1, 8, 2}));
    EXPECT_EQ(panel.state.dirty, (YRect{7, 8, 9, 9}));
    // In the panel this is {8, 8, 9, 9}, inside what is dirty already, so there is nothing new to
    // tell.
    EXPECT_FALSE(renderer.ComputeVisibleRect(label, {2, 1, 3, 2}));
    EXPECT_TRUE(renderer.ComputeVisibleRect(label, {0, 0, 0, 0}));
    EXPECT_EQ(label.state.dirty, (YRect{0, 0, 8, 2}));
}
