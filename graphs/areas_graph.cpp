/*
 * Turns named frequency ranges into coloured boxes on a graph and moves them to and from XML. The
 * two Store functions serve both directions: storer.writing decides whether the fields go out or
 * come in, and values that come in are brought into range before Paint meets them. Paint goes over
 * the areas twice, first to find which rows are in use, then to place and draw each shown area
 * from that result.
 */
#include "graphs/areas_graph.h"

#include "dsp/equalizer.h"
#include "dsp/xml_storer.h"
#include "graphs/graph_editor.h"
#include "values/rounding.h"

#include <algorithm>

namespace {

constexpr int MaximumRows = 100; // they come from documents
constexpr YGraphRange Frequencies = {YEqualizerBase::LowestX, YEqualizerBase::HighestX, 0, 1};

// A NaN fails the comparison and so becomes the lowest frequency; std::clamp would let it through.
double LimitFrequency(double x)
{
    return x >= Frequencies.minX ? std::min(x, Frequencies.maxX) : Frequencies.minX;
}

// Far from the area's brightness, in the same hue.
YColor GetFrameColor(YColor color, uint8_t opacity)
{
    YColor::HSV hsv = color.GetHSV();
    // Dark colours get a bright frame and bright ones a dark frame: 60 becomes 240, 200 becomes
    // 20, and 128 ends at 0 because -52 is clamped.
    hsv.value = std::clamp(hsv.value + (hsv.value < 128 ? 180 : -180), 0, 255);
    color.SetHSV(hsv);
    return color.WithAlpha(opacity);
}

} // namespace

// --- Settings

void YAreasGraph::Area::Store(const YXMLStorer& storer)
{
    storer.Store("Min", from, Frequencies.minX);
    storer.Store("Max", to, Frequencies.maxX);
    storer.Store("Enabled", isShown, true);
    storer.Store("Row", row, 0);
    storer.Store("Height", rowSpan, 1);
    if (storer.writing) {
        storer.item.SetAttribute("Color", color.ToHexString());
        storer.item.SetAttribute("Name", text);
        return;
    }
    // From here on only reading is concerned. The limits come last because the calls above have
    // just overwritten the fields with whatever the document holds.
    color = ParseHexColor(storer.item.GetAttribute("Color"));
    text = storer.item.GetAttribute("Name");
    from = LimitFrequency(from);
    to = LimitFrequency(to);
    row = std::clamp(row, 0, MaximumRows);
    rowSpan = std::clamp(rowSpan, 1, MaximumRows);
}

void YAreasGraph::Settings::Store(const YXMLStorer& storer)
{
    storer.Store("RowHeight", rowHeight, 20);
    storer.Store("FromTop", growsFromTop, false);
    storer.Store("InvertRows", hasInvertedRows, false);
    storer.Store("MaximizeRows", fillsHeight, false);
    storer.Store("Alpha", opacity, 0.5);
    if (storer.writing) {
        for (Area& area : areas)
            area.Store({true, storer.item.AddSubItem("Item")});
        return;
    }
    rowHeight = std::clamp(rowHeight, 1, 1000);
    // Written as a comparison so that a NaN ends up as 0, which keeps the later conversion to a
    // byte in range.
    opacity = opacity >= 0 ? std::min(opacity, 1.0) : 0;
    // LoadSettings reads into settings that are already in use, so without this the new areas
    // would be added behind the old ones.
    areas.clear();
    for (int i = 0; i < storer.item.GetSubItemCount(); ++i) {
        if (storer.item.GetSubItem(i).GetName() == "Item")
            areas.emplace_back().Store({false, storer.item.GetSubItem(i)});
    }
}

bool YAreasGraph::SaveSettings(YXMLItem& item) const
{
    // Store can also write to the fields and is therefore not const, so a const graph has to hand
    // it a copy.
    Settings stored = settings;
    stored.Store({true, item});
    return true;
}

void YAreasGraph::LoadSettings(const YXMLItem& item)
{
    YXMLItem source = item;
    settings.Store({false, source});
    Invalidate();
}

// --- Painting

void YAreasGraph::Paint(YGraphEditor& editor, YDrawer& drawer)
{
    // These starting values cross over: with no shown area endRow stays at 0 and the test below
    // returns, which also keeps the division by the number of rows away from zero.
    int firstRow = MaximumRows;
    int endRow = 0;
    for (const Area& area : settings.areas) {
        if (area.isShown) {
            firstRow = std::min(firstRow, area.row);
            endRow = std::max(endRow, area.row + area.rowSpan);
        }
    }
    if (endRow <= firstRow)
        return;
    const YRect& graph = editor.GetGraphRect();
    const YDrawerClip clip(drawer, graph);
    const YGraphMapping mapping = editor.MakeMapping(Frequencies);
    // Rows 2 to 4 in a graph 300 pixels high give 300 / (5 - 2) = 100 pixels each when the height
    // is filled.
    const double height = settings.fillsHeight ? double(graph.bottom - graph.top) / (endRow - firstRow)
                                               : drawer.ScaleY(settings.rowHeight);
    const auto getY = [&](int row) {
        // The edge is rounded, not the row height, so that neighbours share it and no error adds
        // up: three rows in 100 pixels have their edges at 33, 67 and 100.
        const int distance = ToInteger<int>(RoundHalfUp(row * height));
        return settings.growsFromTop ? graph.top + distance : graph.bottom - distance;
    };
    const auto opacity = static_cast<uint8_t>(settings.opacity * 255);
    for (const Area& area : settings.areas) {
        if (!area.isShown)
            continue;
        // Inverting mirrors an area within the used rows. With rows 2 to 4 in use, an area of one
        // row at 2 goes to 5 + 2 - 2 - 1 = 4. When the height is filled, the first used row is
        // then taken off, which makes it 2, the last of three.
        const int row = (settings.hasInvertedRows ? endRow + firstRow - area.row - area.rowSpan : area.row) -
                        (settings.fillsHeight ? firstRow : 0);
        // A document may hold the ends in either order. The braces matter too: this form of minmax
        // returns values, whereas the one with two arguments would return references to
        // temporaries that are gone after this line.
        const auto [left, right] =
            std::minmax({static_cast<int>(mapping.GetPixelX(area.from)), static_cast<int>(mapping.GetPixelX(area.to))});
        const auto [top, bottom] = std::minmax({getY(row), getY(row + area.rowSpan)});
        const YRect rect = {left, top, right, bottom};
        drawer.FillRectangle(rect, area.color.Faded(opacity), YColorOp::Alphablend);
        drawer.Rectangle(rect, GetFrameColor(area.color, opacity), YColorOp::Alphablend);
        // The ground shines through: what can be read there can be read here.
        const YRect inside = {left + 1, top + 1, right - 1, bottom - 1};
        const YDrawerClip textClip(drawer, inside);
        drawer.AlignedTextOut(drawer.GetFont(YStdFont::Small), inside, area.text,
                              YTextLayout::Center | YTextLayout::Middle, drawer.GetStyleColor(YStdColor::Text),
                              YColorOp::Alphablend);
    }
}
