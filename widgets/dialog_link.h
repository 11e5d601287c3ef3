#pragma once

#include "core/char_filter.h"
#include "core/containers.h"
#include "core/string.h"
#include "values/value_ref.h"

#include <functional>
#include <memory>
#include <optional>

class YControl;
class YEdit;

struct YFileType {
    YString description;
    YStringList extensions; // without dots
};

// Something that takes long, such as a talk with a server. It runs on a thread of its own, owns all that it touches,
// and counts its steps.
struct YStepwiseWork {
    YString beginning; // shown until the first step is done
    YString text;
    int steps;
    std::function<void(YShared<int>& step)> run;
};

// What widgets and all later folders ask of the dialogs, which come last and set these functions. Whoever asks
// something holds no lock, and looks afterwards whether what he goes on with is still there. A question that was broken
// off, by the end of its editor too, counts as cancelled.
struct YDialogLink {
    using TextHandler = std::function<void(const YString&)>;

    // Modeless; it closes with the answer. The handler hears the confirmed text, on the editor's thread.
    std::unique_ptr<YControl> (*openTextEntry)(YControl& owner, const YString& prompt, const YString& text,
                                               const YCharFilter& filter, TextHandler handler) = nullptr;
    std::optional<YString> (*enterText)(YControl& owner, const YString& prompt, const YString& text) = nullptr;
    void (*showError)(YControl& owner, const YString& text) = nullptr;
    void (*showInformation)(YControl& owner, const YString& text) = nullptr;
    bool (*askQuestion)(YControl& owner, const YString& text, bool defaultYes) = nullptr;
    // `stateName` names the window's state file.
    std::optional<YString> (*chooseFile)(YControl& owner, bool saving, const YString& caption,
                                         const std::vector<YFileType>& types, const YString& stateName) = nullptr;
    // Shows how far the work is, until it is done; the host goes on meanwhile. Throws what the work threw. False: the
    // person has broken it off, or the editor goes.
    bool (*waitFor)(YControl& owner, const YStepwiseWork& work) = nullptr;
    // In the person's browser; who has none is told where the page is.
    void (*openPage)(YControl& owner, const YString& address) = nullptr;
    void (*openKeyboard)(YEdit& edit) = nullptr;
};

inline YDialogLink DialogLink;
