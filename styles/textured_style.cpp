/*
 * Loads the definition of a textured style and answers questions about its geometry.
 * LoadConfiguration looks for the package by name, falls back in steps when there is none or it
 * can't be read, and leaves a message for the caller to pick up. Read puts new tables and elements
 * in place together. The geometry methods and the painting take their measures from these
 * elements, so both agree about boxes and borders. Work on the panels in captions is passed on to
 * YCaptionPanel.
 */
#include "styles/textured_style.h"

#include "core/exception.h"
#include "core/format.h"
#include "core/path.h"
#include "gui/control.h"
#include "styles/caption_panel.h"
#include "styles/style_files.h"
#include "styles/styled_widget.h"

void YTexturedStyle::Read(const YStyleSource& source, std::unique_ptr<YStyleTables> tables)
{
    // The elements are built before a member changes. If the constructor throws, the style keeps
    // the old tables and elements, which belong together.
    auto elements = std::make_unique<YStyleElements>(source, *tables);
    tables_ = std::move(tables);
    elements_ = std::move(elements);
}

YStyleInfo YTexturedStyle::GetInfo() const
{
    return {"YTexturedStyle", "Universal textured style using XML definition",
            "Drawn for long sessions in dim rooms by the makers of this plug-in."};
}

YString YTexturedStyle::GetStyleFolder() const
{
    const YStringList folders = GetStyleFolders();
    return folders.IsEmpty() ? YString() : folders[0];
}

void YTexturedStyle::LoadConfiguration(const YXMLItem& item)
{
    YString name = item.GetAttribute("Style");
    if (name.IsEmpty())
        name = BuiltInStyleName;
    // The built-in package and one from a file go through the same steps, with the package set
    // before the base class reads the configuration.
    const auto load = [&](std::shared_ptr<YResourceContainer> package) {
        SetPackage(std::move(package));
        YBaseStyle::LoadConfiguration(item);
        Initialize();
    };
    loadMessage_ = {};
    try {
        YString path = FindStyleFile(name);
        // A style that isn't found is replaced by another file if there is one. Without any, the
        // exception leads to the built-in definition below.
        if (path.IsEmpty() && name != BuiltInStyleName) {
            path = FindOtherStyleFile();
            if (path.IsEmpty())
                throw YException(Translate("There is no such file."));
            loadMessage_ = Format(Translate("The style \"{0}\" could not be loaded: {1} The style \"{2}\" is used "
                                            "instead."),
                                  name, Translate("There is no such file."), RemoveExtension(path));
        }
        // A file with the name of the built-in style has precedence. The built-in package is
        // loaded only when no such file was found.
        if (path.IsEmpty()) {
            load(LoadBuiltInStyle());
        } else {
            auto package = std::make_shared<YResourceContainer>();
            package->ReadFromFile(path);
            load(std::move(package));
            // The name changes only after loading has succeeded, so that the message in the
            // handler still names the style that was asked for. SaveConfiguration then stores the
            // one really in use.
            name = RemoveExtension(path);
        }
        definitionName_ = name;
    } catch (const YException& exception) {
        // This replaces a message set above, for the case that the substitute can't be read
        // either.
        loadMessage_ =
            Format(Translate("The style \"{0}\" could not be loaded: {1} The built-in style is used instead."), name,
                   exception.message);
        // A failure here is no longer caught and reaches the caller.
        load(LoadBuiltInStyle());
        definitionName_ = BuiltInStyleName;
    }
}

void YTexturedStyle::SaveConfiguration(YXMLItem& item) const
{
    YBaseStyle::SaveConfiguration(item);
    item.SetAttribute("Style", definitionName_);
}

void YTexturedStyle::Restore(std::shared_ptr<YResourceContainer> package, const YXMLItem& configuration)
{
    // Nothing is searched for here and nothing falls back: package and name are taken as they are
    // given, and an exception leaves the name unchanged.
    YBaseStyle::Restore(std::move(package), configuration);
    definitionName_ = configuration.GetAttribute("Style");
}

// --- Geometry

const YStyleCaption* YTexturedStyle::GetCaption(const YControl& control) const
{
    return elements_->GetCaption(control.GetControlType(), control.GetCaptionType());
}

int YTexturedStyle::GetCaptionHeight(YControlType type, YCaptionType caption) const
{
    const YStyleCaption* const found = type == YControlType::Switcher ? nullptr : elements_->GetCaption(type, caption);
    // The border above the caption counts as part of it: a height of 20 with a topBorder of 3
    // gives 23.
    return found ? found->height + found->topBorder : 0;
}

YPoint YTexturedStyle::GetFrameSize(YControlType type) const
{
    const YStyleStateSet* const image = elements_->GetImage(type);
    return image ? image->border : YPoint();
}

void YTexturedStyle::ComputeClientRects(const YControl& control, YRect& content, YRect& client)
{
    // A tracker shows its text in the value box. When it has none, or no room for it, the box is
    // empty and the base class decides.
    const YRect box = control.GetControlType() == YControlType::Tracker ? GetTrackerValueBox(control) : YRect();
    if (!box.IsEmpty())
        content = client = box;
    else if (control.GetControlType() == YControlType::Rotator)
        content = client = control.GetPaintedRect();
    else
        YBaseStyle::ComputeClientRects(control, content, client);
    // The offset is applied last and to both rectangles, whichever branch computed them. Types
    // without a set of pictures are left alone.
    if (const YStyleStateSet* const image = elements_->GetImage(control.GetControlType())) {
        content = content.Moved(image->contentOffset.x, image->contentOffset.y);
        client = client.Moved(image->contentOffset.x, image->contentOffset.y);
    }
}

void YTexturedStyle::AdjustContentRect(const YControl& control, YRect& content)
{
    const YControlType type = control.GetControlType();
    if (type != YControlType::Button && type != YControlType::CaptionButton)
        return;
    const YPoint move = (type == YControlType::Button ? elements_->button : elements_->captionButton).contentMove;
    // The contents move as a whole and keep their size.
    if (move != YPoint() && (control.GetVisualState() & YDrawer::Pressed))
        content = content.Moved(move.x, move.y);
}

// --- Captions

void YTexturedStyle::AttachControl(YControl& control)
{
    YBaseStyle::AttachControl(control);
    YCaptionPanel::Update(*this, control);
}

void YTexturedStyle::DetachControl(YControl& control)
{
    YCaptionPanel::Remove(control);
}

int YTexturedStyle::GetCaptionWidth(YControl& control)
{
    return YCaptionPanel::MeasureWidth(*this, control);
}

YControl* YTexturedStyle::GetCaptionItemButton(const YControl& control, const YHintSource& item)
{
    return YCaptionPanel::FindButton(control, item);
}

// --- Geometry of widgets

int YStyleElements::Slider::GetValueBoxWidth(const YControl& control) const
{
    const auto* const slider = dynamic_cast<const YStyledSlider*>(&control);
    if (!hasValueBox || !slider || !slider->HasValueBox())
        return 0;
    const int width = slider->ShowsTwoValues() ? 2 * valueBoxWidth : valueBoxWidth;
    // The box needs a control at least 1.3 times as wide, so that something is left for the track.
    // With a valueBoxWidth of 40 and two values the box takes 80, and below a width of 104 it is
    // dropped.
    return control.GetEffectiveSize().width < 1.3 * width ? 0 : width;
}

YRect YTexturedStyle::GetTrackerValueBox(const YControl& control)
{
    const int box = elements_->tracker.GetValueBoxWidth(control);
    const YSize size = control.GetEffectiveSize();
    // The right edge belongs to the rectangle: at a width of 100, a box of 30 covers 70 to 99.
    return box ? YRect{size.width - box, 0, size.width - 1, size.height - 1} : YRect();
}

double YTexturedStyle::GetTrackerValueAt(const YControl& control, int x)
{
    const YStyleElements::Slider& tracker = elements_->tracker;
    const int box = tracker.GetValueBoxWidth(control);
    const int width = control.GetEffectiveSize().width - (box ? box + 1 : 0);
    const int length = width - 2 * tracker.borderSize;
    // The result isn't limited: at a length of 80 and a border of 10, x = 50 gives 0.5 and x = 5
    // gives -0.0625, so callers have to expect values outside 0 to 1. A tracker with no length
    // left gives 0.
    return length > 0 ? static_cast<double>(x - tracker.borderSize) / length : 0;
}

YStyle::ScrollBarSizes YTexturedStyle::GetScrollBarSizes(YControlType type)
{
    // Any type but the horizontal bar gets the measures of the vertical one.
    const YStyleElements::ScrollBar& bar =
        type == YControlType::HScrollBar ? elements_->hScrollBar : elements_->vScrollBar;
    return {bar.arrowSize, bar.leastThumb};
}
