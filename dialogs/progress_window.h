#pragma once

#include "gui/panel.h"
#include "plugin/editor.h"

#include <array>
#include <chrono>

class YProgressBar;
class YStatic;

// Tells how far a long operation has come. The operation runs on the editor's thread and calls SetProgress now and
// then; each call lets the host and the person go on for a moment, and throws once the person has cancelled.
class YProgressWindow : public YWindow, public YActionProgress {
public:
    static constexpr int MaximumBars = 4;

    // An empty caption asks to wait.
    YProgressWindow(YControl* owner, const YString& info, double minimum, double maximum, bool canCancel = true,
                    int barCount = 1, const YString& caption = {});

    // Limited to the range. Later bars, which are parts of this one, begin anew.
    void SetProgress(double value, int bar = 0);
    void AdvanceProgress(double distance, int bar = 0);
    void ThrowIfCancelled() const;
    bool IsCancelled() const { return isCancelled_; }
    void SetBarCount(int count);
    void SetInfo(const YString& text, int bar = 0);
    bool Step(int done, int steps) override;

    int GetResizableAxes() const override { return NoAxis; }
    void UpdateVisibleRect() override;
    void OnTimer() override;

    // Where the bar stands, from 0 to 1, with what the later ones add to it.
    double GetFraction(int bar) const;

protected:
    void MoveBar(double value, int bar);

private:
    using Clock = std::chrono::steady_clock;
    struct Bar {
        YStatic* info;
        YProgressBar* bar;
        double value;
    };

    void HearCancel(const YOnClickParams&);
    void ShowProgress();
    void ShowTimes();
    // False once the person has cancelled, or when the editor is about to go.
    bool LetOthersGoOn(Clock::duration time);

    double minimum_;
    double maximum_;
    int barCount_ = 1;
    std::array<Bar, MaximumBars> bars_ = {};
    YStatic* statistics_ = nullptr;
    Clock::time_point start_ = Clock::now();
    Clock::time_point lastTurn_ = Clock::now();
    bool isCancelled_ = false;
};

// How long it took and will take, as people read it.
YString FormatProgressTimes(int64_t elapsedSeconds, double fraction);
