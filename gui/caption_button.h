#pragma once

#include "core/event.h"
#include "core/tag_table.h"
#include "gui/content.h"
#include "gui/control_watch.h"
#include "gui/hint_source.h"
#include "values/value_ref.h"

#include <memory>
#include <vector>

// An item that a window or a panel shows in its caption. It is no control: the style makes a button for it.
// Change it, then call Relayout of the control that holds it.
class YCaptionButton final : public YEventTarget, public YHintSource {
public:
    YCaptionButton(const YString& name, const YSharedContentData& content, bool isSwitchable = false,
                   const YValueRef<bool>& isOn = {});

    YString GetHelpText() const override { return helpText; }
    bool IsVisible() const override { return isVisible; }
    const YString* GetSavedName() const override { return isSaved ? &name : nullptr; }
    bool GetSwitch() const override { return isOn.Get(); }
    void SetSwitch(bool on) override { isOn.Set(on); }

    const YString name;
    YSharedContentData content;
    YSharedContentData switchedContent; // empty: the same as the other
    YString helpText;
    YValueRef<bool> isOn;
    const bool isSwitchable;
    bool isVisible = true;
    bool isEnabled = true;
    bool isSaved = false;        // the state of the window keeps the switch
    bool hasSpaceBefore = false; // the caption is filled from the right: a gap on this one's right side
    YTagTable services;          // what the style keeps with it

    YEvent<YOnItemParams<YCaptionButton*>> OnClick;
    YEvent<YOnItemParams<YCaptionButton*>> OnRightClick;
};

// What somebody adds to a control's caption, and takes away again when he goes. The control may go first.
class YCaptionButtons {
public:
    explicit YCaptionButtons(YControl& control) : control_(&control) {}
    ~YCaptionButtons();
    YCaptionButtons(const YCaptionButtons&) = delete;
    YCaptionButtons& operator=(const YCaptionButtons&) = delete;

    template<class Owner>
    YCaptionButton& Add(const YString& name, const YSharedContentData& content, const YString& help, Owner& owner,
                        void (Owner::*handler)(const YOnItemParams<YCaptionButton*>&))
    {
        return Add(std::make_unique<YCaptionButton>(name, content), help, owner, handler);
    }
    // That shows a switch.
    template<class Owner>
    YCaptionButton& AddSwitch(const YString& name, const YSharedContentData& content, const YValueRef<bool>& isOn,
                              const YString& help, Owner& owner,
                              void (Owner::*handler)(const YOnItemParams<YCaptionButton*>&))
    {
        return Add(std::make_unique<YCaptionButton>(name, content, true, isOn), help, owner, handler);
    }
    // Whose variable is all that counts.
    YCaptionButton& AddSwitch(const YString& name, const YSharedContentData& content, const YValueRef<bool>& isOn,
                              const YString& help);
    YCaptionButton& GetLast() const { return *buttons_.back(); }

private:
    template<class Owner>
    YCaptionButton& Add(std::unique_ptr<YCaptionButton> made, const YString& help, Owner& owner,
                        void (Owner::*handler)(const YOnItemParams<YCaptionButton*>&))
    {
        made->helpText = help;
        made->OnClick.AddHandler(owner, handler);
        return Take(std::move(made));
    }
    YCaptionButton& Take(std::unique_ptr<YCaptionButton> button);

    YControlWatch control_;
    std::vector<std::unique_ptr<YCaptionButton>> buttons_;
};
