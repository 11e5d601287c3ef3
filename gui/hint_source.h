#pragma once

#include "core/string.h"

// Something that has a help text of its own and stands in a control without being one: a button of its caption.
class YHintSource {
public:
    virtual ~YHintSource() = default;

    virtual YString GetHelpText() const = 0;
    virtual bool IsVisible() const { return true; }
    // The name under which the state of the window keeps the switch; null when there is nothing to keep.
    virtual const YString* GetSavedName() const { return nullptr; }
    virtual bool GetSwitch() const { return false; }
    virtual void SetSwitch(bool /*on*/) {}
};
