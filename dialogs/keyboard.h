#pragma once

#include "core/char_filter.h"
#include "graphics/bitmap.h"
#include "gui/panel.h"
#include "widgets/check_box.h"

class YEdit;

// A keyboard on the screen that types into an edit. It has the keys that the edit's filter accepts.
class YKeyboardControl : public YControl {
public:
    YKeyboardControl(YControl* parent, const YString& name, YEdit& target);

    // Beside the edit, with a copy of its text that goes back when the window closes.
    static void OpenFor(YEdit& edit);

private:
    enum class Capitals { Automatic, Always, Never };

    YControl& AddSection(const char* name, int ratio);
    void AddKeyRow(YControl& section, const char* characters, int left = 0, int right = 0);
    void AddLetters();
    void AddCapitalModes();
    void AddSpecialKey(YControl& section, const char* name, const YSharedContentData& face, int key);
    void HearCharacter(const YOnClickParams& params);
    void HearSpecialKey(const YOnClickParams& params);
    void HearMode(const YOnNotifyParams& params);
    bool TypesCapital() const;
    void TypeCharacter(char16_t character);

    YWatch<YEdit> target_;
    const YCharFilter& filter_;
    const YBitmap returnArrow_;
    const YBitmap backspaceArrow_;
    Capitals capitals_ = Capitals::Automatic;
    YCheckBoxGroup modes_;
};
