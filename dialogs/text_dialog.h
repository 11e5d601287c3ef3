#pragma once

#include "core/char_filter.h"
#include "gui/panel.h"

#include <functional>

class YEdit;

// Asks for a text.
class YEditTextDialog final : public YWindow {
public:
    struct Options {
        YString title; // empty: a window without a caption
        const YCharFilter* filter = &YCharFilter::AllFilter;
        bool canCancel = true;
        bool isPassword = false;
        bool isMultiLine = false;
    };
    using TextHandler = std::function<void(const YString&)>;

    YEditTextDialog(YControl* owner, const YString& prompt, const YString& text, const Options& options);

    // False, and the text stays as it was, unless it was confirmed.
    static bool Execute(YControl* owner, const YString& prompt, YString& text, const Options& options);
    // The handler hears the confirmed text. The caller owns the dialog.
    static std::unique_ptr<YEditTextDialog> ExecuteModeless(YControl& owner, const YString& prompt, const YString& text,
                                                            const Options& options, TextHandler handler);

    YString GetText() const;
    void OnNotify() override;

private:
    YEdit* editor_;
    TextHandler handler_;
};
