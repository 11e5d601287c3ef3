#pragma once

#include "core/rect.h"
#include "graphics/color.h"
#include "graphics/cursor.h"
#include "graphics/font.h"
#include "values/gui_names.h"

#include <cstdint>

class YAlphaMask;
class YCaptionButton;
class YControl;
class YDrawer;
class YHintSource;
struct YSystemEvent;

// What controls ask of their style: colours, fonts and pictures, the sizes of frames, and the painting of their bodies.
// Rectangles are in the control's own coordinates. States are those of YDrawer::VisualState. The references count for
// one call: another definition may be loaded at any time.
class YControlStyle {
public:
    virtual ~YControlStyle() = default;

    virtual const YBitmap& GetIcon(YStdIcon icon, const YControl* control, int state) = 0;
    virtual const YBitmap& GetStdBitmap(YStdBitmap bitmap, const YControl* control, int state) = 0;
    virtual YFont& GetFont(YStdFont font, const YControl* control, int state) = 0;
    virtual const YCursor& GetCursor(YStdCursor cursor, const YControl* control, int state) = 0;
    // Without a control, the colour as the definition has it.
    virtual YColor GetColor(YStdColor color, const YControl* control, int state) = 0;
    virtual int GetMetric(YStyleMetric metric) = 0;
    virtual uint8_t GetTextShadowAlpha(const YControl& control) = 0;
    virtual int ScaleX(int value) { return value; }
    virtual int ScaleY(int value) { return value; }

    // From an extent of the content to one of the whole control, and back.
    virtual int AddFrameSize(const YControl& control, bool vertical, int size) = 0;
    virtual int RemoveFrameSize(const YControl& control, bool vertical, int size) = 0;
    // The area inside the frame, and the one that children may use.
    virtual void ComputeClientRects(const YControl& control, YRect& content, YRect& client) = 0;
    // Takes off what the control's own look needs inside its content.
    virtual void AdjustContentRect(const YControl& control, YRect& content) = 0;
    virtual YSize GetOuterSize(const YControl& control, YSize client) = 0;
    virtual YSize GetMinimalClientSize(const YControl& control) = 0;
    virtual YSize GetDefaultSize(const YControl& control) = 0;
    virtual YSize GetCollapsedSize(const YControl& control) = 0;
    // What the text and the buttons of its caption need. It may make these buttons, as below.
    virtual int GetCaptionWidth(YControl& /*control*/) { return 0; }
    // Where a press moves the window.
    virtual bool IsInCaption(const YControl& control, YPoint point) = 0;

    // Before each arranging of the control: marks it as inverted or not, keeps its caption's buttons. It may make,
    // place and hide controls in there, never delete one.
    virtual void AttachControl(YControl& control) = 0;
    // The control dies or gets another style.
    virtual void DetachControl(YControl& control) = 0;
    // Before a window is shown. An empty mask leaves it rectangular.
    virtual void PrepareControl(YControl& /*window*/, YAlphaMask& /*shape*/) {}
    // The first look at each event.
    virtual bool PreviewEvent(YControl& /*control*/, const YSystemEvent& /*event*/) { return false; }

    // The button that stands for an item of the control's caption; null while it has none.
    virtual YControl* GetCaptionItemButton(const YControl& /*control*/, const YHintSource& /*item*/) { return nullptr; }

    virtual void PaintBackground(const YControl& control, YDrawer& drawer) = 0;
};
