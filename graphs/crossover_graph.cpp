/*
 * Presents the bands of a crossover as intervals in a graph of frequency against gain. The values
 * and buttons it creates point straight into the caller's Bands, so edits land there without
 * copying, and Bands has to outlive the graph. ShowBands rebuilds limits and intervals from the
 * current count, and PrepareMapping supplies the button pictures in the editor's scale.
 */
#include "graphs/crossover_graph.h"

#include "core/module.h"
#include "core/module_user.h"
#include "graphics/resize.h"
#include "graphs/graph_axes.h"
#include "graphs/graph_editor.h"
#include "streams/resource_container.h"
#include "values/unit_values.h"
#include "widgets/control_help.h"

namespace {

// From 20 Hz to 20 kHz, and dB.
constexpr YGraphRange Range = {1.3010299956639813, 4.301029995663981, -24, 24};
constexpr int PictureSize = 11;
constexpr const char* PictureNames[] = {"MultiBandMute", "MultiBandSolo"};
// From low to high. Neighbours differ in hue and brightness.
constexpr YColor Colors[] = {YColor(0xFFE8704A), YColor(0xFFE8B93A), YColor(0xFF45C29A), YColor(0xFF5AB0EC),
                             YColor(0xFFCF86C0)};
static_assert(std::size(Colors) == YCrossoverGraph::BandCount);

// Leaves the picture as it is when there is no module or it lacks the resource.
void LoadPicture(YBitmap& picture, const YString& name, YSize size)
{
    const YModule* const module = ModuleInstance();
    if (!module || !module->GetResources().HasResource(name))
        return;
    LoadBitmapResource(picture, module->GetResources().GetResource(name), false);
    Resize(picture, size.width, size.height);
}

} // namespace

YCrossoverGraph::YCrossoverGraph(Bands& bands) : bands_(bands)
{
    referenceLevel = 0.5;
    selection = 0;
    // Both axes have to span the same Range that GetDefaultRange returns, or labels and curves
    // would disagree.
    frequencies_ = MakeFrequencyAxis(Range.minX, Range.maxX);
    gains_ = MakeDecibelAxis(Range.minY, Range.maxY);
    ShowBands();
}

void YCrossoverGraph::ShowBands()
{
    std::vector<std::unique_ptr<YValue>> limits;
    // Bands meet at one limit fewer than their count: five bands have four limits. Limits are held
    // as logarithms, so 1000 Hz is stored as 3.
    for (int i = 0; i + 1 < bands_.count; ++i)
        limits.push_back(std::make_unique<YValueFrequencyLog>(&bands_.limits[i], Range.minX, Range.maxX));
    std::vector<Interval> intervals(static_cast<size_t>(bands_.count));
    const auto getContent = [this](Item item, bool isOn) {
        YContentData content;
        content.borders = YPoint{0, 0};
        // Only the address is taken, so the picture may still be empty here; PrepareMapping fills
        // the same bitmap later.
        content.image = &pictures_[item][isOn];
        return content;
    };
    for (size_t i = 0; i < intervals.size(); ++i) {
        auto gain = std::make_unique<YValueNumber<double>>(&bands_.inputGains[i], Range.minY, Range.maxY);
        gain->format = "{+0.2} dB";
        intervals[i].value = std::move(gain);
        // The count must not exceed BandCount, since it indexes Colors and the arrays in Bands.
        intervals[i].color = Colors[i];
        // Mute goes in before solo, so that the positions of the items match the values of Item.
        intervals[i].items.push_back({&bands_.muted[i], getContent(Mute, false), getContent(Mute, true)});
        intervals[i].items.push_back({&bands_.solo[i], getContent(Solo, false), getContent(Solo, true)});
    }
    Show(std::move(limits), std::move(intervals));
}

YGraphRange YCrossoverGraph::GetDefaultRange() const
{
    return Range;
}

const YGraphAxis* YCrossoverGraph::GetAxis(AxisEdge edge) const
{
    return edge == BottomAxis ? &frequencies_ : edge == LeftAxis ? &gains_ : nullptr;
}

void YCrossoverGraph::PrepareMapping(const YGraphEditor& editor)
{
    YGraphIntervals::PrepareMapping(editor);
    const YSize size = {editor.ScaleX(PictureSize), editor.ScaleY(PictureSize)};
    // One picture answers for all four, as they are loaded together in one size. Without this
    // check they would be loaded and resized at each call.
    if (pictures_[Mute][0].GetWidth() == size.width && pictures_[Mute][0].GetHeight() == size.height)
        return;
    for (const Item item : {Mute, Solo}) {
        // The digit gives the state: "MultiBandSolo1" is the solo button switched on.
        for (const bool isOn : {false, true})
            LoadPicture(pictures_[item][isOn], YString(PictureNames[item]) + (isOn ? "1" : "0"), size);
    }
}

void YCrossoverGraph::AddMouseHelp(YXMLItem& record) const
{
    for (const char* line : {
             "<control>Left mouse button</control> can be used to select a band, drag band cross-over frequencies and "
             "band input gains. Hold <control>Ctrl</control> to get more precision.",
             "<control>Right mouse button</control> shows a menu useful to add/delete bands, solo/mute etc.",
             "<control>Mouse wheel</control> modifies band input gain.",
         })
        AddControlHelpLine(record, line);
}
