/*
 * Builds a window that edits one equalizer band in place. The value objects, type buttons and
 * check boxes are tied to fields of band_ by pointer, so the band must outlive the window.
 * Inverting and pasting write to band_ directly and then call Tell, which first refreshes the
 * controls and then sends the change event. Refresh also enables the controls that suit the filter
 * type, and it relies on the pointers that AddTypes and AddGeneral store, so both have to run
 * before it.
 */
#include "graphs/equalizer_band_window.h"

#include "core/clipboard.h"
#include "core/format.h"
#include "core/module.h"
#include "core/module_user.h"
#include "dsp/xml_storer.h"
#include "graphics/resize.h"
#include "gui/band_layouts.h"
#include "gui/control_style.h"
#include "gui/grid_layout.h"
#include "gui/window_descriptor.h"
#include "streams/resource_container.h"
#include "values/unit_texts.h"
#include "widgets/button.h"
#include "widgets/check_box.h"
#include "widgets/scroller.h"
#include "widgets/switcher.h"

namespace {

// Names both the XML item and the clipboard format, so copying and pasting have to keep sharing
// it.
constexpr const char* ClipboardFormat = "EqBand";
constexpr int OrderCount = 10;
// Indexed by filter type. Two of the names occur twice, as those types share a picture.
constexpr const char* TypePictures[] = {"Eqpeak",    "Eqlowshelf", "Eqhighshelf", "Eqlowpass", "Eqhighpass",
                                        "Eqlowpass", "Eqhighpass", "Eqbandpass",  "Eqnotch"};

YSharedContentData MakeLabel(const char* text)
{
    return {Translate(text), YTextLayout::OneLine};
}

// Each step of the order adds one slope. The two 6 dB types therefore list 6 to 60 dB/oct, and the
// others 12 to 120.
YStringList ListSlopes(const YEqualizerBase::BandPoint& band)
{
    const int slope = band.type == YAudioFilters::LowPass6 || band.type == YAudioFilters::HighPass6 ? 6 : 12;
    YStringList texts;
    for (int i = 1; i <= OrderCount; ++i)
        texts.Add(Format("{0} dB/oct", i * slope));
    return texts;
}

} // namespace

YEqualizerBandWindow::YEqualizerBandWindow(YControl* owner, BandPoint& band, int index, YValueControlKind kind)
    : YWindow(owner, "EqBandSettings", Format(Translate("Band {0} settings"), index + 1)), band_(band), kind_(kind),
      frequency_(&band.x, YEqualizerBase::LowestX, YEqualizerBase::HighestX), q_(&band.width),
      gain_(&band.gain, -YEqualizerBase::MaximumGain, YEqualizerBase::MaximumGain), orderTexts_(ListSlopes(band)),
      order_(&band.order, orderTexts_), depth_(&band.harmonicsDepth, -1, 1),
      semitones_(&band.harmonicsSemitones, 1, 48),
      maximalCount_(&band.harmonicsMaxCount, 1, YEqualizerBase::HarmonicCount)
{
    savesChildrenState = false; // that would bring bands into other projects
    // The window stays open while the user works elsewhere, for example on the graph itself.
    GetDescriptor()->closesOnFocusLoss = false;
    SetHelpText(Translate("<name>Band settings</name> window contains settings for the particular band and can be "
                          "displayed by right-clicking on a band or from a band list (if provided)."));
    // Spreads the defaults evenly over the range and keeps them off both ends. With 7 bands, index
    // 0 would lie at 1/8 of the range and index 3 at 4/8, the middle.
    frequency_.defaultValue = YEqualizerBase::LowestX + (YEqualizerBase::HighestX - YEqualizerBase::LowestX) *
                                                            (index + 1) / (YEqualizerBase::BandCount + 1);
    gain_.defaultValue = 0;
    gain_.format = "{+0.2} dB";
    order_.defaultIndex = 0;
    depth_.defaultValue = 0;
    semitones_.defaultValue = 12;
    semitones_.format = "{0.2}";
    maximalCount_.defaultValue = YEqualizerBase::HarmonicCount;

    // The reference is used only up to the paste button, before AddGeneral and AddHarmonics append
    // to the same container.
    YCaptionButtons& buttons = captionButtons_.emplace_back(*this);
    buttons.Add("copy", YStdIcon::ClipboardCopy,
                Translate("<name><img icon=clipboardcopy> button</name> copies the settings of the band."), *this,
                &YEqualizerBandWindow::HearCopy);
    buttons.Add(
        "paste", YStdIcon::ClipboardPaste,
        Translate("<name><img icon=clipboardpaste> button</name> pastes the settings of a band that was copied."),
        *this, &YEqualizerBandWindow::HearPaste);
    YScroller& scroller = Add<YScroller>("Scroller", YScroller::NoBars);
    SetClientControl(&scroller);
    YControl& page = scroller.GetContainer();
    AddTypes(page);
    YPanel& settings = page.Add<YPanel>("settings", false);
    page.SetClientControl(&settings);
    AddGeneral(settings);
    AddHarmonics(settings);
    // Needs the controls made above. It brings their state in line with the band before the window
    // is fitted to the screen, because the type buttons get their content through it.
    Refresh();
    scroller.FitScreen(YScroller::VerticalBar);
}

// --- What it consists of

void YEqualizerBandWindow::AddTypes(YControl& page)
{
    const YModule* const module = ModuleInstance();
    YPanel& panel = page.Add<YPanel>("bandtype", false);
    page.AddLayout<YLayoutTop>().AddControl(panel);
    YButton* first = nullptr;
    YControl* row = nullptr;
    for (int type = 0; type < TypeCount; ++type) {
        const YString name = YString::FromInteger(type);
        // Type 0 has a row to itself and each odd type opens a new one, which gives the rows 0, 1
        // and 2, 3 and 4, and so on.
        if (type == 0 || type % 2 == 1) {
            row = &panel.Add<YPanel>(name, false);
            panel.AddLayout<YLayoutTop>().AddControl(*row);
            row->AddLayout<YLayoutTop>();
        }
        // Without a module or the resource, the bitmap is simply not loaded and the button is
        // still created.
        if (module && module->GetResources().HasResource(TypePictures[type])) {
            YBitmap& picture = typePictures_[static_cast<size_t>(type)];
            LoadBitmapResource(picture, module->GetResources().GetResource(TypePictures[type]), false);
            Resize(picture, GetStyle().ScaleX(picture.GetWidth()), GetStyle().ScaleY(picture.GetHeight()));
        }
        // Starts without content; NameTypes fills in the picture and the text, which depend on the
        // order of the band.
        YButton& button = row->Add<YButton>("type" + name, YSharedContentData());
        row->GetLastLayout()->AddControl(button);
        button.SetHelpText(Translate("<name>Filter types</name> say what the band does with the frequencies around "
                                     "its own. A double click also closes the window."));
        button.JoinGroup(&band_.type, type, first);
        first = &button;
        button.OnChange.AddHandler(*this, &YEqualizerBandWindow::HearValue);
        button.OnLeftDoubleClick.AddHandler(*this, &YEqualizerBandWindow::HearTypeDoubleClick);
        // Kept by type number so that NameTypes can reach the button again.
        typeButtons_[static_cast<size_t>(type)] = &button;
    }
}

// The name is also the caption, once translated. Knobs get a grid of 6 and other kinds of control
// one of 2.
YControl& YEqualizerBandWindow::AddPanel(YControl& settings, const char* name, const char* help)
{
    YPanel& panel = settings.Add<YPanel>(name);
    settings.AddLayout<YLayoutTop>().AddControl(panel);
    panel.SetCaption(Translate(name));
    panel.SetHelpText(Translate(help));
    panel.AddLayout<YLayoutGrid>(kind_ == YValueControlKind::Knob ? 6 : 2, 0);
    return panel;
}

YControlValue& YEqualizerBandWindow::AddValue(YControl& panel, const char* name, const char* label, const char* help,
                                              YValue& value)
{
    YControlValue& control = CreateValueControl(panel, kind_, MakeLabel(label), name, value);
    AddControl(control, help);
    return control;
}

// Connects a control to the shared handlers and enters it in controls_. A control left out of that
// list would not be refreshed when the band changes by other means, such as a paste.
void YEqualizerBandWindow::AddControl(YControlValue& control, const char* help)
{
    control.SetHelpText(Translate(help));
    control.OnChange.AddHandler(*this, &YEqualizerBandWindow::HearValue);
    control.OnGestureBegin.AddHandler(*this, &YEqualizerBandWindow::HearGestureBegin);
    control.OnGestureEnd.AddHandler(*this, &YEqualizerBandWindow::HearGestureEnd);
    controls_.push_back(&control);
}

void YEqualizerBandWindow::AddGeneral(YControl& settings)
{
    YControl& panel = AddPanel(settings, "General",
                               "<name>General panel</name> contains standard filter settings such as frequency or Q.");
    captionButtons_.emplace_back(panel).Add(
        "InvertGain", MakeLabel("Invert gain"),
        Translate("<name>Invert gain button</name> turns a boost into a cut of the same size, and back."), *this,
        &YEqualizerBandWindow::HearInvert);
    AddValue(panel, "freq", "Frequency", "<name>Frequency</name> is where the band works.", frequency_);
    // The Q, gain and order controls are remembered because Refresh disables those that the
    // current filter type does not use.
    qControl_ = &AddValue(panel, "Q", "Q",
                          "<name>Q</name> is how narrow the band is. The higher it is, the fewer neighbouring "
                          "frequencies change.",
                          q_);
    gainControl_ = &AddValue(panel, "Gain", "Gain", "<name>Gain</name> is how much the band boosts or cuts.", gain_);
    // The switcher is made by hand instead of through AddValue, so it has to be passed to
    // AddControl to get its handlers and its place in controls_.
    YSwitcher& order = panel.Add<YSwitcher>("Order", &order_);
    AddLabeledControl(panel, MakeLabel("Order"), order);
    AddControl(order, "<name>Order</name> is how steeply a low-pass or a high-pass cuts.");
    orderControl_ = &order;
}

void YEqualizerBandWindow::AddHarmonics(YControl& settings)
{
    YControl& panel = AddPanel(settings, "Harmonics",
                               "<name>Harmonics panel</name> contains parameters of harmonics - cloned bands created "
                               "at defined higher frequencies.");
    captionButtons_.emplace_back(panel).AddSwitch(
        "Linear", MakeLabel("Linear"), &band_.harmonicsLinear,
        Translate("<name>Linear button</name> puts the harmonics at equal distances in Hz instead of equal "
                  "intervals."),
        *this, &YEqualizerBandWindow::HearLinear);
    AddValue(panel, "Depth", "Depth",
             "<name>Depth</name> is the gain of each harmonic compared to the one before. Below 0% every other one is "
             "inverted.",
             depth_);
    AddValue(panel, "Semitones", "Semitones", "<name>Semitones</name> is the distance between the harmonics.",
             semitones_);
    AddValue(panel, "maxcount", "Maximal count", "<name>Maximal count</name> limits the number of harmonics.",
             maximalCount_);
    YPanel& boxes = panel.Add<YPanel>("Harmonics", false);
    panel.AddLayout<YLayoutTop>().AddControl(boxes);
    YLayout& grid = boxes.AddLayout<YLayoutGrid>(8, 0);
    for (int i = 0; i < YEqualizerBase::HarmonicCount; ++i) {
        const YString number = YString::FromInteger(i);
        // The box is tied straight to its entry in the band's array, and its label counts from 0
        // like the index.
        YCheckBox& box = boxes.Add<YCheckBox>(number, YSharedContentData(number), &band_.harmonics[i]);
        grid.AddControl(box);
        box.OnChange.AddHandler(*this, &YEqualizerBandWindow::HearValue);
        // Entered by hand, since the boxes do not go through AddControl. They report changes but
        // no gestures.
        controls_.push_back(&box);
        // One help text on the first box covers the whole group.
        if (i == 0)
            box.SetHelpText(Translate("<name>Harmonics checkboxes</name> are useful to manually turn on/off "
                                      "particular harmonics."));
    }
}

// --- Changes

// Their names hold the slope.
void YEqualizerBandWindow::NameTypes()
{
    // Remembers the order that the texts were made for, so Refresh rebuilds them only when it
    // differs.
    namedOrder_ = band_.order;
    for (int type = 0; type < TypeCount; ++type) {
        const YBitmap* const picture = &typePictures_[static_cast<size_t>(type)];
        // The order is stored from 0, so 1 is added for the text: a stored 0 is written as order
        // 1.
        const YString text = FormatFilterTypeText(type, band_.order + 1, "<p><i>");
        typeButtons_[static_cast<size_t>(type)]->SetContent(
            YSharedContentData::FromSTML("<tr><td autosize=1><img number=0><td><b>" + text, {&picture, 1}));
    }
    // The constructor gets here through Refresh while the window is still being built, when there
    // is no finished layout to redo.
    if (IsWindowReady())
        Relayout();
}

void YEqualizerBandWindow::Refresh()
{
    if (namedOrder_ != band_.order)
        NameTypes();
    // The slopes depend on the type as well as on the order, so the texts are made anew each time,
    // ahead of the refresh of the controls.
    orderTexts_ = ListSlopes(band_);
    orderControl_->SetEnabled(band_.HasOrder());
    gainControl_->SetEnabled(band_.HasGain());
    qControl_->SetEnabled(band_.HasWidth());
    for (YControl* const control : controls_)
        control->Refresh();
    YWindow::Refresh();
}

// The event comes last: its handlers may delete the window.
void YEqualizerBandWindow::Tell()
{
    Refresh();
    SendChanged();
}

void YEqualizerBandWindow::HearInvert(const YOnItemParams<YCaptionButton*>&)
{
    // A gain of 0 has no opposite, so no event is sent for it. Any other gain stays in range,
    // because the limits are the same size on both sides: 6 dB becomes -6 dB.
    if (band_.gain == 0)
        return;
    band_.gain = -band_.gain;
    Tell();
}

void YEqualizerBandWindow::HearCopy(const YOnItemParams<YCaptionButton*>&)
{
    YXMLItem item(ClipboardFormat);
    // Store works in both directions and here, with true, writes to the item. It is given a copy,
    // so band_ cannot be altered by copying.
    BandPoint copy = band_;
    copy.Store({true, item});
    item.SaveToClipboard(YClipboard::RegisterFormat(ClipboardFormat));
}

void YEqualizerBandWindow::HearPaste(const YOnItemParams<YCaptionButton*>&)
{
    YXMLItem item;
    try {
        // The band is not touched until this has succeeded, so a failed load leaves it as it was.
        item.LoadFromClipboard(YClipboard::RegisterFormat(ClipboardFormat));
    } catch (const YException&) {
        return; // no band was copied
    }
    // Kept for comparison: pasting settings equal to the present ones sends no change event.
    const BandPoint before = band_;
    band_.Store({false, item});
    if (!(band_ == before))
        Tell();
}
