/*
 * Holds the pictures and measures of a definition and declares the style that paints with them.
 * YStyleElements is constructed in one go from a source, and each of its nested structs takes one
 * XML element. YTexturedStyle owns the elements beside the tables of its base class, and Read
 * exchanges them when another definition is loaded. Its overrides fall into loading and saving,
 * geometry, and painting, and the last two need elements that have been read.
 */
#pragma once

#include "styles/base_style.h"
#include "styles/image_set.h"

class YStyledSlider;

// The numbers, the flags and the font have no initial values here, so the constructor has to set
// each of them, also where the definition leaves one out.
struct YStyleCaption {
    YStyleCaption(const YXMLItem& element, const YStyleSource& source);

    // Painted at its own height and cut off at imageHeight.
    YStyleStateSet image;
    YColor textColor;
    YColorOp textOp;
    YStdFont font;
    // Together with topBorder this is the height that GetCaptionHeight reports. It is independent
    // of imageHeight.
    int height;
    int topBorder;
    // How far down the picture reaches, and where the body begins if isBodyBelow is set.
    int imageHeight;
    // From the edges to the buttons and the text.
    int contentLeft;
    int contentTop;
    int contentRight;
    int contentBottom;
    int textOffset;
    bool isBodyBelow; // the body begins under the caption instead of lying behind it
    bool isTextCentered;
};

// The pictures of everything that controls are made of: read as a whole, or not at all.
struct YStyleElements {
    // The tables come as a reference that can be changed, so they must exist before the elements,
    // and they may still change until this returns.
    YStyleElements(const YStyleSource& source, YStyleTables& tables);

    // The three captions are members by value, so a body has all of them, and GetCaption picks one
    // by the type of the caption.
    struct Body {
        Body(const YXMLItem& element, const YStyleSource& source);
        YStyleStateSet image;
        YStyleCaption small;
        YStyleCaption normal;
        YStyleCaption large;
    };
    struct Button {
        Button(const YXMLItem& element, const YStyleSource& source);
        YStyleStateSet image;
        // AdjustContentRect applies it to the contents. The picture itself doesn't move.
        YPoint contentMove; // while it is pressed
    };
    // The image lies behind the whole control, and one of the other three sets is painted on it as
    // the mark. Radio buttons have an element of the same kind.
    struct CheckBox {
        CheckBox(const YXMLItem& element, const YStyleSource& source);
        YStyleStateSet image;
        YStyleStateSet on;
        YStyleStateSet off;
        YStyleStateSet grayed;
    };
    struct Slider {
        Slider(const YXMLItem& element, const YStyleSource& source);
        YStyleStateSet image;
        YStyleStateSet selector;
        YStyleStateSet valueBox;
        // The definition's side of the decision. The widget must want a box as well, and it must
        // be wide enough.
        bool hasValueBox;
        bool isSelectorOver; // the track shows below the selected part
        // The pixels at either end that no value reaches: with a right edge of 100 and a border of
        // 10, the values 0 to 1 lie between 10 and 90.
        int borderSize;
        // For one value. A widget that shows two gets twice as much.
        int valueBoxWidth;

        // 0: there is none, or no room for it.
        int GetValueBoxWidth(const YControl& control) const;
    };
    // Absent sets paint nothing. Its pictures grow in both directions alike, so that dials stay round.
    struct Rotary {
        // The other elements can't be constructed without XML, so this is the only kind that may
        // stay empty.
        Rotary() = default;
        Rotary(const YXMLItem& element, const YStyleSource& source);
        YStyleStateSet image;
        YStyleStateSet selector;
        YStyleStateSet valueButton;
        // In radians, a quarter of pi: the gap is 90 degrees wide and the values share the
        // remaining 270.
        double baseAngle = 0.785398; // of the gap at the bottom, half of it
        // 0 is the centre and 1 the edge of the dial.
        double selectorRatio = 0.5;  // how far from the centre it stands
    };
    struct ScrollBar {
        ScrollBar(const YXMLItem& element, const YStyleSource& source);
        YStyleStateSet image;
        YStyleStateSet thumb;
        // The widget gets this and leastThumb to compute its thumb, so a change here moves the
        // thumb as well as the picture.
        int arrowSize;
        int leastThumb;
    };
    // The image is the background of the whole control, and the other two are for its single tabs
    // or menu items.
    struct Items {
        Items(const YXMLItem& element, const YStyleSource& source);
        YStyleStateSet image;
        YStyleStateSet item;
        YStyleStateSet selectedItem;
    };
    // A row that is neither selected nor current has no picture. For one that is both, the
    // selector is painted over the selected item.
    struct Rows {
        Rows(const YXMLItem& element, const YStyleSource& source);
        YStyleStateSet selector;
        YStyleStateSet selectedItem;
    };
    struct CheckIcons {
        CheckIcons(const YXMLItem& element, const YStyleSource& source);
        YBitmap on;
        YBitmap off;
        YBitmap grayed;
        // Multiplied by the factor of the state and limited to 255 when an icon is painted, since
        // these bitmaps have no variants for states.
        int alpha;
    };

    // Members are initialised in the order of their declaration, so none can rely on one that
    // stands below it.
    Body window;
    Body panel;
    Body control;
    Body edit;
    Body menu;
    Button button;
    Button captionButton;
    CheckBox checkBox;
    CheckBox radioButton;
    Slider tracker;
    Slider progressBar;
    Rotary rotator;
    Rotary knob;
    ScrollBar hScrollBar;
    ScrollBar vScrollBar;
    Items tabSet;
    Items menuBar;
    CheckIcons checkIcons;
    Rows listRows;
    Rows menuRows;
    YColor treeLineColor;
    YColor treeFillColor;
    // The distance from the edge of the expander's box to the ends of the lines in it. A larger
    // value makes the cross smaller.
    int treeCrossInset;
    YStyleStateSet vSplitter;
    YStyleStateSet hSplitter;

    // Null for types that have none.
    const Body* GetBody(YControlType type) const;
    // Null means that there is no caption. Then only the body is painted, and the caption's height
    // is 0.
    const YStyleCaption* GetCaption(YControlType type, YCaptionType caption) const;
    const YStyleStateSet* GetImage(YControlType type) const;
};

// Paints all controls with pictures that a definition brings along.
class YTexturedStyle final : public YBaseStyle {
public:
    // With the built-in definition.
    YTexturedStyle() = default;

    YStyleInfo GetInfo() const override;
    YString GetStyleFolder() const override;
    // Opens the definition that the person chose. What can't be read falls back to the built-in one.
    void LoadConfiguration(const YXMLItem& item) override;
    void SaveConfiguration(YXMLItem& item) const override;
    void Restore(std::shared_ptr<YResourceContainer> package, const YXMLItem& configuration) override;
    const YString& GetDefinitionName() const { return definitionName_; }
    // The exchange leaves an empty text behind, so a message is delivered once.
    YString TakeLoadMessage() override { return std::exchange(loadMessage_, {}); }

    void ComputeClientRects(const YControl& control, YRect& content, YRect& client) override;
    void AdjustContentRect(const YControl& control, YRect& content) override;
    void AttachControl(YControl& control) override;
    void DetachControl(YControl& control) override;
    int GetCaptionWidth(YControl& control) override;
    YControl* GetCaptionItemButton(const YControl& control, const YHintSource& item) override;
    void PaintBackground(const YControl& control, YDrawer& drawer) override;

    double GetTrackerValueAt(const YControl& control, int x) override;
    YRect GetTrackerValueBox(const YControl& control) override;
    ScrollBarSizes GetScrollBarSizes(YControlType type) override;
    void PaintCheckIcon(const YControl& control, YDrawer& drawer, YCheckBoxState state, const YRect& rect) override;
    void PaintItemBackground(const YControl& control, YDrawer& drawer, const YRect& rect, int flags,
                             bool isCurrent) override;
    void PaintTreeExpander(const YControl& control, YDrawer& drawer, const YRect& rect, bool isOpen) override;
    void PaintTreeLine(const YControl& control, YDrawer& drawer, YPoint from, YPoint to) override;
    void PaintTab(const YControl& control, YDrawer& drawer, const YRect& rect, bool isSelected) override;
    void PaintMenuBarItem(const YControl& control, YDrawer& drawer, const YRect& rect, bool isSelected,
                          bool isEnabled) override;
    void PaintSplitter(const YControl& control, YDrawer& drawer, const YRect& rect, bool isVertical,
                       bool isPressed) override;

    // For the panels of captions.
    const YStyleCaption* GetCaption(const YControl& control) const;
    // May be above 1, as the factors of a definition can be.
    double GetStateFactor(int state) const { return GetTables().GetStateFactor(state); }

private:
    // Takes over the tables and builds the elements to match. When that fails, both members stay
    // as they were.
    void Read(const YStyleSource& source, std::unique_ptr<YStyleTables> tables) override;
    int GetCaptionHeight(YControlType type, YCaptionType caption) const override;
    YPoint GetFrameSize(YControlType type) const override;

    void PaintBody(const YStyleElements::Body& body, const YControl& control, YDrawer& drawer, const YRect& rect,
                   int state) const;
    void PaintSizeGrip(const YControl& control, YDrawer& drawer, const YRect& rect) const;
    void PaintCheckBox(const YControl& control, YDrawer& drawer, const YRect& rect, int state);
    void PaintSlider(const YStyleElements::Slider& element, const YControl& control, YDrawer& drawer, YRect rect,
                     int state) const;
    void PaintRotary(const YStyleElements::Rotary& element, const YControl& control, YDrawer& drawer, YPoint center,
                     int state) const;
    void PaintScrollBar(const YControl& control, YDrawer& drawer, const YRect& rect, int state);

    // Null until Read has run, and painting doesn't check for that. The elements are const because
    // a definition is replaced as a whole and never altered in place.
    std::unique_ptr<const YStyleElements> elements_;
    // The name that SaveConfiguration writes. After a fallback it is that of the style in use and
    // not of the one asked for.
    YString definitionName_ = "Silver";
    // Stays empty when the style that was asked for could be loaded.
    YString loadMessage_;
};
