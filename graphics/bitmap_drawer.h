/*
 * Carries out the operations of YDrawer on a YBitmap, and answers the questions about style, scale
 * and state that shifted drawers pass on to their target. It stands at the end of such a chain and
 * has no target itself. The private templates turn an operation known only at run time into
 * template arguments for the drawing code. The bitmap is borrowed and can be exchanged between
 * calls.
 */
#pragma once

#include "graphics/drawer.h"

#include <cstdint>

// Draws into a bitmap. Without one it only measures.
class YDrawerToYBitmap : public YDrawer {
public:
    // The base part gets no target here, so its forwarding methods would follow a null pointer. A
    // forwarding virtual method added to YDrawer must therefore be overridden in this class too.
    // StretchBltProportional needs no override: it computes a rectangle and calls BitBlt or
    // StretchBlt.
    YDrawerToYBitmap() = default;
    // Keeps the address, so the bitmap must outlive this drawer or be replaced through SetBitmap.
    explicit YDrawerToYBitmap(YBitmap& bitmap) : bitmap_(&bitmap) {}

    void SetBitmap(YBitmap* bitmap) { bitmap_ = bitmap; }
    // Strength of the shadow below text that is large enough for one.
    void SetTextShadow(uint8_t strength) { textShadow_ = strength; }

    int GetWidth() const override;
    int GetHeight() const override;

    const YBitmap& GetIcon(YStdIcon icon) const override;
    const YBitmap& GetBitmap(YStdBitmap bitmap) const override;
    YFont& GetFont(YStdFont font) const override;
    YColor GetStyleColor(YStdColor color) const override;
    int GetMetric(YStyleMetric metric) const override;
    int GetStateMetric() const override;
    bool HasRoomForIcons() const override { return true; }
    int ScaleX(int value) const override;
    int ScaleY(int value) const override;
    int GetState() const override;
    void SetState(int state) override;

    // Shifted drawers keep no clip rectangle of their own but translate this one, so a change made
    // through one of them holds for all.
    YRect GetClipRect() const override;
    void SetClipRect(const YRect& rect) override;

    void PatBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity, YColorOp op) override;
    void BitBlt(const YRect& rect, const YBitmap& source, YPoint sourceOrigin, int opacity, YColorOp op) override;
    void AlphaMaskBlt(const YRect& rect, const YAlphaMask& mask, YPoint maskOrigin, YColor color, YColorOp op) override;
    void StretchBlt(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity,
                    YColorOp op) override;
    void StretchBltH(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity,
                     YColorOp op) override;
    void StretchBltV(const YRect& rect, const YBitmap& source, const YRect& sourceRect, int opacity,
                     YColorOp op) override;
    // Shifted drawers pass Alphablend whatever they were asked for; a direct call brings the
    // operation of its caller.
    void AlignedTextOut(YFont& font, const YRect& rect, const YString& text, int flags, YColor color,
                        YColorOp op) override;

    // Shifted drawers store no position either: a MoveTo through any of them ends up here.
    void MoveTo(YPoint point) override;
    void LineTo(YPoint point, YColor color, YColorOp op) override;
    void MoveToF(YPointF point) override;
    void LineToF(YPointF point, YColor color, YColorOp op) override;
    void Rectangle(const YRect& rect, YColor color, YColorOp op) override;
    void FillRectangle(const YRect& rect, YColor color, YColorOp op) override;
    void FillRectangleGradient(const YRect& rect, YColor from, YColor to, int direction, YColorOp op) override;
    void RoundRectangle(const YRect& rect, int radius, YColor color, YColorOp op) override;
    void FillRoundRectangle(const YRect& rect, int radius, YColor color, YColorOp op) override;
    void Circle(YPoint center, int radius, YColor color, YColorOp op) override;
    void FillCircle(YPoint center, int radius, YColor color, YColorOp op) override;
    void PolyLine(const YArray<YPoint>& points, YColor color, YColorOp op) override;
    void FillPolygon(const YArray<YPoint>& points, YColor color, YColorOp op) override;
    YColor GetPixel(YPoint point) const override;
    void SetPixel(YPoint point, YColor color) override;

private:
    // draw.template operator()<ColorOps::...>(bitmap); no failure leaves it.
    template<class Draw>
    void DrawWith(YColorOp op, const char* operation, Draw&& draw);
    // For pictures: Alphablend lays them over a system bitmap.
    template<class Draw>
    void DrawPictureWith(YColorOp op, const char* operation, Draw&& draw);
    // draw.template operator()<ColorOps::..., sampler>(bitmap, opacity).
    template<class Draw>
    void StretchWith(YColorOp op, int opacity, const char* operation, Draw&& draw);

    // Not owned; null while the drawer only measures.
    YBitmap* bitmap_ = nullptr;
    uint8_t textShadow_ = 0;
};
