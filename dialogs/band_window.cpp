/*
 * Shows one band live with gain meters, a level graph and a parameter panel. The constructor
 * builds these parts first, since OnTimer uses the graph and the meters, then calls OnTimer once
 * so that they have values before the first tick. After that each tick refreshes them, while edits
 * in the panel reach the plug-in through onChange.
 */
#include "dialogs/band_window.h"

#include "core/format.h"
#include "graphs/graph_editor.h"
#include "gui/band_layouts.h"
#include "gui/static.h"
#include "values/unit_texts.h"
#include "widgets/axis_renderer.h"
#include "widgets/bar_meter.h"

#include <cmath>

namespace {

constexpr int TickPeriod = 50;
constexpr int TopLevel = 6; // dB
constexpr YSize GraphSize = {260, 200};

} // namespace

// The cast is unchecked, so the band's host must hold a YDynamicsAudioEffectPlugin. Members are
// set up in the order of their declaration, so module_ is bound before both graphs take it.
YBandWindow::YBandWindow(YControl* owner, YAudioEffectPluginToAudioPluginMultiBandAdapter& plugin, int band,
                         YValueControlKind kind)
    : YWindow(owner, "Band", Format(Translate("Band {0}"), band + 1)), plugin_(plugin), host_(plugin.GetBandHost(band)),
      module_(static_cast<YDynamicsAudioEffectPlugin&>(host_.GetEffect())), transfer_(module_),
      levels_(module_, ShownChannels)
{
    savesChildrenState = false; // what they show is the plug-in's
    SetHelpText(
        Translate("<name>Band</name> shows the settings of one band, what it makes of each level, and how far it "
                  "turns down now."));
    AddMeters();
    AddGraph();
    AddPanel(kind);
    OnTimer();
    SetTimer(TickPeriod);
}

YBandWindow::~YBandWindow()
{
    // Runs before this window's members go, so the panel lets go of the band's host while its
    // onChange can still use plugin_.
    panel_->SetPlugin(nullptr, YValueControlKind::Knob);
}

void YBandWindow::AddMeters()
{
    YLayout& row = AddLayout<YLayoutRight>();
    YContainer& meters = Add<YContainer>("Meters");
    meters.layoutRatio.x = 0;
    meters.SetHelpText(Translate("<name>Meters</name> show how far each channel is turned down."));
    YStatic& name =
        meters.Add<YStatic>("Name", YSharedContentData("R", YTextLayout::OneLine | YTextLayout::Center), true);
    name.usesParentHelp = true;
    meters.AddLayout<YLayoutTop>().AddControl(name);
    YLayout& bars = meters.AddLayout<YLayoutHorizontal>();
    for (int channel = 0; channel < ShownChannels; ++channel) {
        meters_[channel] = &meters.Add<YBarMeter>("Channel" + YString::FromInteger(channel));
        meters_[channel]->usesParentHelp = true;
        meters_[channel]->AddRange(YBarMeter::Range::WithColor(YStdColor::Blue));
        bars.AddControl(*meters_[channel]);
    }
    row.AddControl(meters);
}

void YBandWindow::AddGraph()
{
    graph_ = &Add<YGraphEditor>("Levels");
    graph_->minimalClientSize = GraphSize;
    // Both axes run over the square root of the amplitude, which gives quiet levels more room. 6
    // dB is a factor of about 1.995, so top is about 1.41; a level of -12 dB, about 0.25, lies at
    // 0.5. The labels square the position to get the gain back.
    const double top = std::sqrt(std::pow(10, TopLevel / 20.0));
    graph_->range = {0, top, 0, top};
    const auto scale = std::make_shared<YAxisRendererVolumedB>(TopLevel);
    const auto text = [](double root, double) { return FormatGainDecibels(root * root); };
    graph_->axes[YGraph::BottomAxis] = {scale, text};
    graph_->axes[YGraph::LeftAxis] = {scale, text};
    graph_->SetZooming(false, false);
    levels_.styleColor = YStdColor::Text;
    levels_.isActive = transfer_.isActive = false;
    graph_->AddGraph(levels_);
    graph_->AddGraph(transfer_);
    AddLayout<YLayoutRight>().AddControl(*graph_);
}

void YBandWindow::AddPanel(YValueControlKind kind)
{
    panel_ = &Add<YPluginParameters>("MainPluginParameters", true);
    panel_->SetCaption(Translate("Dynamics"), YCaptionType::Normal);
    panel_->SetPlugin(&host_, kind);
    panel_->onChange = [this](int) { plugin_.OnBandParametersChanged(); };
    SetClientControl(panel_);
}

void YBandWindow::OnTimer()
{
    graph_->InvalidateGraphs();
    // A gain of 0.25 gives about 0.5, on the same root scale as the graph. The tiny addition keeps
    // the value above zero at a gain of 0, and the minimum keeps it from passing 1.
    for (int channel = 0; channel < ShownChannels; ++channel)
        meters_[channel]->SetRange(0, std::min(1.0, std::sqrt(module_.GetGain(channel)) + 1e-7), 1);
}
