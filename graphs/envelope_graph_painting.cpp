/*
 * Draws an envelope graph in its editor, words the hint shown during a drag and makes small
 * pictures of envelopes. Paint draws the curve first and then, for an active graph outside drawing
 * mode, the points, the curvature handles, the selection rectangle and the hint on top of it.
 * Values become pixels through mapping_, and the curve's heights come from computer_, which is
 * sought to the left edge and then read column by column. The pictures use a computer and a
 * mapping of their own, so they leave the state of the graph alone.
 */
#include "dsp/xml_storer.h"
#include "graphics/bitmap.h"
#include "graphics/bitmap_drawer.h"
#include "graphs/curve_painter.h"
#include "graphs/envelope_graph.h"
#include "graphs/graph_editor.h"
#include "gui/style_drawer.h"
#include "values/audio_names.h"
#include "values/rounding.h"
#include "values/unit_texts.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr YColorOp Blend = YColorOp::Alphablend;
constexpr YColor SelectedColor = {0, 255, 0};
constexpr YColor LockedColor = {255, 0, 0};

// Lowers the brightest part by 128 and scales the others by the same ratio, which keeps the hue.
// The colour 200, 100, 50 becomes 72, 36, 18. A brightest part of 128 or less gives black, and
// black itself is caught before the division by 0.
YColor Darken(YColor color)
{
    const int brightest = std::max({color.red, color.green, color.blue});
    const int wanted = std::max(0, brightest - 128);
    const auto scale = [&](int part) { return static_cast<uint8_t>(brightest ? part * wanted / brightest : 0); };
    return {scale(color.red), scale(color.green), scale(color.blue), color.alpha};
}

// Serves pixels and, in GetCurvatureText, percentages as well.
int Round(double pixel)
{
    return ToInteger<int>(RoundHalfUp(pixel));
}

YPoint Round(YPointF pixel)
{
    return {Round(pixel.x), Round(pixel.y)};
}

} // namespace

void YEnvelopeGraph::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    if (envelope_.points.IsEmpty())
        return;
    PaintCurve(drawer, editor.GetGraphRect());
    if (!isActive || envelope_.drawingMode)
        return;
    const YColor color = GetColor(drawer).Faded(200);
    {
        // The braces end this clip before the next one begins, so the handles and the selection
        // are bound by the frame alone and not by the overlay area too.
        const YDrawerClip clip(drawer, editor.GetOverlayRect());
        PaintPoints(drawer, color);
    }
    const YDrawerClip clip(drawer, editor.GetFrameRect());
    PaintCurvatureHandles(drawer, color);
    if (drag_ == Drag::Selection) {
        // The drag may run in any direction, so the corners are sorted first. The names refer to
        // the two members themselves, not to temporaries. The high value goes with the upper left
        // corner, as pixels count downwards.
        const auto [left, right] = std::minmax(selectionStart_.x, selectionEnd_.x);
        const auto [low, high] = std::minmax(selectionStart_.y, selectionEnd_.y);
        const YPoint from = Round(mapping_.GetPixel({left, high}));
        const YPoint to = Round(mapping_.GetPixel({right, low}));
        YGraphEditor::PaintSelectionRect(drawer, {from.x, from.y, to.x, to.y}, drawer.GetStyleColor(YStdColor::Green));
    }
    if (const YString hint = GetHint(); !hint.IsEmpty())
        editor.SetHint(hint);
}

void YEnvelopeGraph::PaintCurve(YDrawer& drawer, const YRect& rect) const
{
    // The rectangle is one pixel taller at the top and at the bottom than the graph.
    YCurvePainter painter(drawer, {rect.left, rect.top - 1, rect.right, rect.bottom + 1});
    if (painter.IsEmpty())
        return;
    // Sets the starting place for the loop, which then asks for values strictly from left to
    // right.
    computer_.Seek(mapping_.GetX(painter.GetFirstColumn()));
    for (int i = 0; i < painter.GetColumnCount(); ++i) {
        const double x = mapping_.GetX(painter.GetFirstColumn() + i);
        painter.rows[static_cast<size_t>(i)] = mapping_.GetPixelY(computer_.GetValue(x));
    }
    // The curve meets its points exactly, unless it is rounded there.
    for (const YEnvelopePoint& point : envelope_.points) {
        if (isActive && point.smoothX1 == 0 && point.RightSmoothing() == 0)
            painter.corners.push_back(mapping_.GetPixel({point.x, point.y}));
    }
    const YColor color = GetColor(drawer);
    const YColor fill = isFilled ? color.Faded(100) : YColor();
    painter.Paint({color.Faded(200), fill, Darken(fill), mapping_.GetPixelY(fillBase)});
}

void YEnvelopeGraph::PaintPoints(YDrawer& drawer, YColor color) const
{
    const int radius = drawer.ScaleX(2);
    // At least 1, so the bars stay visible at small scales. With a half of 1 and a bar from 10 to
    // 30, the line runs from 11 to 29 and the end marks cover 10 to 12 and 28 to 30.
    const int half = std::max(1, drawer.ScaleX(1));
    for (int i = 0; i < envelope_.points.Count(); ++i) {
        const YEnvelopePoint& point = envelope_.points[i];
        const YPoint at = Round(GetPointPixel(i));
        if (envelope_.points.Count() > 1) {
            const YRect bar = GetSmoothingBar(i);
            drawer.FillRectangle({bar.left + half, at.y - half, bar.right - half, at.y + half}, color, Blend);
            for (const int x : {bar.left, bar.right - 2 * half})
                drawer.FillRectangle({x, bar.top, x + 2 * half, bar.bottom}, color, Blend);
        }
        // Points inside the rectangle look selected while it is still being dragged, before they
        // carry the flag. Selection wins over the colour for locked points.
        const bool isSelected = point.Has(YEnvelopePoint::Selected) || IsInSelectionRect(point);
        drawer.FillCircle(at, radius,
                          isSelected                          ? SelectedColor
                          : point.Has(YEnvelopePoint::Locked) ? LockedColor
                                                              : color,
                          Blend);
    }
}

void YEnvelopeGraph::PaintCurvatureHandles(YDrawer& drawer, YColor color) const
{
    YColor inside = color;
    YColor::HSV hsv = color.GetHSV();
    // Inverts the brightness so that the inside stands out from its ring: a value of 200 becomes
    // 55.
    hsv.value = 255 - hsv.value;
    inside.SetHSV(hsv);
    const int radius = drawer.ScaleX(3);
    // A handle belongs to the segment from point i to the next, so the last point is left out and
    // a single point has none.
    for (int i = 0; i + 1 < envelope_.points.Count(); ++i) {
        if (!HasCurvatureHandle(i))
            continue;
        const YPoint at = Round(mapping_.GetPixel(GetCurvatureHandle(i)));
        drawer.FillCircle(at, radius, inside, Blend);
        drawer.Circle(at, radius, color, Blend);
    }
}

// Points on the edge count as inside. The two corners may come in any order, and outside a
// selection drag the answer is false.
bool YEnvelopeGraph::IsInSelectionRect(const YEnvelopePoint& point) const
{
    const auto isBetween = [](double value, double a, double b) {
        return value >= std::min(a, b) && value <= std::max(a, b);
    };
    return drag_ == Drag::Selection && isBetween(point.x, selectionStart_.x, selectionEnd_.x) &&
           isBetween(point.y, selectionStart_.y, selectionEnd_.y);
}

// --- Texts

YString YEnvelopeGraph::GetPointText(const YEnvelopePoint& point) const
{
    return pointText ? pointText(point) : GetEditor()->GetPointText({point.x, point.y});
}

YString YEnvelopeGraph::GetHint() const
{
    const auto getPoint = [this](int index) -> const YEnvelopePoint& { return envelope_.points[index]; };
    const YGraphEditor& editor = *GetEditor();
    switch (drag_) {
    case Drag::Selection:
        return Format("{0}, {1}\n{2}, {3}", editor.GetXText(selectionStart_.x), editor.GetYText(selectionStart_.y),
                      editor.GetXText(selectionEnd_.x), editor.GetYText(selectionEnd_.y));
    case Drag::Points:
        return GetPointText(getPoint(dragIndex_));
    case Drag::Curvature:
        return GetCurvatureText(getPoint(dragIndex_));
    case Drag::Segment:
        // A segment is named by the point it starts at, so the point after dragIndex_ must exist
        // while one is dragged.
        return Format("A = {0}\nB = {1}", GetPointText(getPoint(dragIndex_)), GetPointText(getPoint(dragIndex_ + 1)));
    case Drag::LeftSmoothing:
        return FormatPercent(getPoint(dragIndex_).smoothX1);
    case Drag::RightSmoothing:
        return FormatPercent(getPoint(dragIndex_).RightSmoothing());
    default:
        // An empty hint makes Paint leave the editor's hint as it is.
        return {};
    }
}

YString YEnvelopeGraph::GetCurvatureText(const YEnvelopePoint& point)
{
    static constexpr struct {
        const char* one;
        const char* many;
    } Repeats[] = {{"1 stair", "{0} stairs"},
                   {"1 pulse", "{0} pulses"},
                   {"1 tooth", "{0} teeth"},
                   {"1 triangle", "{0} triangles"},
                   {"1 wave", "{0} waves"}};
    // The rows of Repeats follow the order of the types from Stairs on, so a type added at the end
    // needs a row too. The third row with a count of 3 gives the text for 3 teeth, and a count
    // below 2 takes the singular.
    if (point.type >= YEnvelopePoint::Stairs) {
        const auto& texts = Repeats[point.type - YEnvelopePoint::Stairs];
        const int count = point.GetRepeatCount();
        return count < 2 ? Translate(texts.one) : Format(Translate(texts.many), count);
    }
    if (point.type == YEnvelopePoint::Smooth1 || point.type == YEnvelopePoint::Smooth2)
        return {};
    // Free1 is described by both of its values: a cx of 0.5 and a c of 0.256 read as 50% x 26%.
    if (point.type == YEnvelopePoint::Free1)
        return Format("{0}% x {1}%", Round(point.cx * 100), Round(point.c * 100));
    return Format("{0}%", Round(point.c * 100));
}

// --- Pictures

void YEnvelopeGraph::DrawPreview(const YEnvelope& envelope, YDrawer& drawer, const YRect& rect, YColor color)
{
    // One pixel is left free on each side, so a smaller rectangle has no room for a line.
    if (rect.Width() < 3 || rect.Height() < 3)
        return;
    YEnvelopeComputer computer;
    computer.Build(envelope);
    const YGraphMapping mapping({rect.left + 1, rect.top + 1, rect.right - 1, rect.bottom - 1},
                                {envelope.minX, envelope.maxX, envelope.minY, envelope.maxY});
    computer.Seek(envelope.minX);
    // The first column only sets the start, and each later one draws a line from the column
    // before. A rectangle from 0 to 48 uses the columns 1 to 47.
    for (int x = rect.left + 1; x < rect.right; ++x) {
        const YPointF at = {double(x), mapping.GetPixelY(computer.GetValue(mapping.GetX(x)))};
        if (x == rect.left + 1)
            drawer.MoveToF(at);
        else
            drawer.LineToF(at, color, YColorOp::Overlay); // also on clear ground
    }
}

bool YEnvelopeGraph::DrawPresetPicture(const YXMLItem& preset, YBitmap& picture) const
{
    const YGraphEditor* const editor = GetEditor();
    if (!editor)
        return false;
    // A missing attribute counts as equal. HasAttribute has to run first, because the value is
    // then taken from the attribute it has just found. The tolerance absorbs rounding in the
    // stored text.
    const auto isSame = [&](const char* name, double value) {
        return !preset.HasAttribute(name) || std::abs(preset.GetCachedAttribute().ToDouble() - value) < 1e-6;
    };
    if (!isSame("minx", envelope_.minX) || !isSame("maxx", envelope_.maxX) || !isSame("miny", envelope_.minY) ||
        !isSame("maxy", envelope_.maxY))
        return false;
    // The ranges are set before the preset is read, since isSame also lets through presets that do
    // not mention them.
    YEnvelope stored;
    stored.minX = envelope_.minX;
    stored.maxX = envelope_.maxX;
    stored.minY = envelope_.minY;
    stored.maxY = envelope_.maxY;
    // Store is given a copy, so the caller's preset stays unchanged.
    YXMLItem source = preset;
    stored.Store({false, source});

    const YColor ground = editor->GetColor(YStdColor::Blue);
    picture.SetSize(editor->ScaleX(48), editor->ScaleY(48));
    picture.Fill(ground.WithAlpha(0));
    YDrawerUsingStyle drawer(*editor, editor->GetStyle(), &picture);
    drawer.Rectangle(picture.GetBounds(), ground.Faded(32), YColorOp::Copy);
    DrawPreview(stored, drawer, picture.GetBounds(), drawer.GetStyleColor(YStdColor::Shape));
    return true;
}
