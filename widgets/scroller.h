#pragma once

#include "gui/panel.h"

class YScrollBar;
class YStatic;

// Shows a part of a larger area, which its owner fills with controls, and moves it with scroll bars.
class YScroller : public YControl {
public:
    enum Bars { NoBars = 0, HorizontalBar = 1, VerticalBar = 2, BothBars = 3 };

    explicit YScroller(YControl* parent, const YString& name = {}, int visibleBars = BothBars,
                       YControlType type = YControlType::Empty);

    void LoadFromXml(const YXMLItem& element) override;

    YContainer& GetContainer() const { return *container_; }
    YScrollBar& GetHorizontalBar() const { return *horizontalBar_; }
    YScrollBar& GetVerticalBar() const { return *verticalBar_; }

    YSize GetContentSize() override;
    int GetResizableAxes() const override { return BothAxes; }
    void UpdateVisibleRect() override;
    // For windows that are as large as what they hold: shows these bars when that is larger than the screen. Where none
    // may show, what it holds gets less room.
    void FitScreen(int bars = BothBars);
    void ForgetSizes() override;
    // The container needs another size.
    void Refresh() override;
    bool PreviewEvent(YControl* addressee, const YSystemEvent& event) override;
    bool OnEvent(const YSystemEvent& event) override;
    void BringIntoView(const YControl& focused) override;

protected:
    // What the container needs when so much of it shows.
    virtual YSize GetNeededSize(YSize visible);

private:
    YScrollBar& MakeBar(const char* name, bool isHorizontal);
    void HearBar(const YOnNotifyParams&) { Relayout(); }

    YScrollBar* horizontalBar_;
    YScrollBar* verticalBar_;
    YContainer* container_;
    int screenBars_ = NoBars; // those that show when the screen is too small
    YSize leastVisible_;      // where a bar shows the rest
    YPoint wheelPoint_;       // where it scrolled last
};

// A long text with a scroll bar.
class YViewer final : public YScroller {
public:
    // `fitsScreen`: its size suits the text and the proportions of the screen.
    YViewer(YControl* parent, const YString& name, const YSharedContentData& content, bool fitsScreen);

    void SetContent(const YSharedContentData& content);
    // Its text wraps in any width.
    YSize GetContentSize() override { return chosenSize_; }

private:
    YSize GetNeededSize(YSize visible) override;
    YSize ChooseSize() const;

    YStatic* text_;
    YSize chosenSize_;
};
