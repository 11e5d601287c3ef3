#pragma once

#include "core/event.h"
#include "core/tag_table.h"
#include "gui/content.h"
#include "gui/hint_source.h"
#include "values/value_ref.h"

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
    bool isSaved = false; // the state of the window keeps the switch
    bool hasSpaceBefore = false; // the caption is filled from the right: a gap on this one's right side
    YTagTable services; // what the style keeps with it

    YEvent<YOnItemParams<YCaptionButton*>> OnClick;
    YEvent<YOnItemParams<YCaptionButton*>> OnRightClick;
};
