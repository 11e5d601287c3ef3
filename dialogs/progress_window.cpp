/*
 * Shows how far a long operation has come, on one or more nested bars, and lets a person cancel
 * it. The work runs in the caller, which reports through SetProgress or Step; both move a bar and
 * then let the event loop turn, which is when clicks and timers get their chance. Cancelling only
 * sets isCancelled_, and the next report passes it on: SetProgress throws, Step answers false.
 * Times are worked out from the outermost bar, which includes the parts done on the inner ones.
 */
#include "dialogs/progress_window.h"

#include "core/date_time.h"
#include "core/exception.h"
#include "core/format.h"
#include "dialogs/message_dialog.h"
#include "gui/band_layouts.h"
#include "gui/static.h"
#include "gui/window_descriptor.h"
#include "platform/event_loop.h"
#include "widgets/button.h"
#include "widgets/gradient_panel.h"
#include "widgets/progress_bar.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr auto TurnPeriod = std::chrono::milliseconds(100);
constexpr int Border = 8;
constexpr int InfoHeight = 40; // of all texts together

} // namespace

YString FormatProgressTimes(int64_t elapsed, double fraction)
{
    YString estimated;
    YString remaining;
    // At almost no progress the estimate would be huge or a division by zero, so both texts stay
    // empty. With 30 seconds elapsed at 0.25, the total is 120 and 90 remain. Capping the fraction
    // at 1 keeps the remainder from going below zero.
    if (fraction > 1e-8) {
        const auto total = static_cast<int64_t>(static_cast<double>(elapsed) / std::min(fraction, 1.0));
        estimated = DurationText(total);
        remaining = DurationText(total - elapsed);
    }
    return Format(Translate("Elapsed: {0}\nEstimated: {1}\nRemaining: {2}"), DurationText(elapsed), estimated,
                  remaining);
}

YProgressWindow::YProgressWindow(YControl* owner, const YString& info, double minimum, double maximum, bool canCancel,
                                 int barCount, const YString& caption)
    : YWindow(owner, "", caption.IsEmpty() ? Translate("Wait please...") : caption), minimum_(minimum),
      maximum_(maximum)
{
    YWindowDescriptor& window = *GetDescriptor();
    window.savesState = false;
    window.closesOnEscape = false;
    window.closesOnFocusLoss = false;
    window.isModal = true;
    SetCaptionType(YCaptionType::None);
    hasWindowFrame = true;

    YPanelGradientBlack& header = Add<YPanelGradientBlack>(
        "gradient", YSharedContentData(GetCaption(), YTextLayout::OneLine | YTextLayout::Center), true);
    header.SetFont(YStdFont::Large3);
    header.layoutRatio.y = 0;
    AddLayout<YLayoutTop>().AddControl(header);
    AddLayout<YLayoutOccupyBorder>(Border, Border, Border, Border);

    YButton& cancel = Add<YButton>("cancel", YSharedContentData(Translate("Cancel"), YStdIcon::Cancel));
    cancel.OnClick.AddHandler(*this, &YProgressWindow::HearCancel);
    cancel.SetVisible(canCancel);
    AddLayout<YLayoutBottom>().AddControl(cancel);

    YContainer& times = Add<YContainer>("StatisticsContainer");
    AddLayout<YLayoutBottom>().AddControl(times);
    times.AddLayout<YLayoutLeft>().AddControl(times.Add<YStatic>("image", YSharedContentData(YStdBitmap::Notice)));
    statistics_ = &times.Add<YStatic>("Statistics", YSharedContentData("", YTextLayout::Middle), true);
    statistics_->minimalClientSize.width = 250;
    times.AddLayout<YLayoutHorizontal>().AddControl(*statistics_);

    YLayout& ranges = AddLayout<YLayoutVertical>();
    // All bars are made at once and SetBarCount merely shows or hides them, so their number can
    // change later without new controls.
    for (int i = 0; i < MaximumBars; ++i) {
        YStatic& text = Add<YStatic>("info", YSharedContentData(i == 0 ? info : YString(), YTextLayout::Middle), true);
        text.layoutBorder = {10, 10};
        ranges.AddControl(text);
        YProgressBar& bar = Add<YProgressBar>("progress", minimum, maximum);
        bar.layoutBorder = {3, 3};
        ranges.AddControl(bar);
        bars_[static_cast<size_t>(i)] = {&text, &bar, minimum};
    }
    SetBarCount(barCount);
    ShowTimes();
}

void YProgressWindow::SetBarCount(int count)
{
    // At least one bar remains, which also keeps the division below valid. Two bars get a text
    // height of 20 each.
    barCount_ = std::clamp(count, 1, MaximumBars);
    for (int i = 0; i < MaximumBars; ++i) {
        bars_[static_cast<size_t>(i)].info->SetVisible(i < barCount_);
        bars_[static_cast<size_t>(i)].info->minimalClientSize.height = InfoHeight / barCount_;
        bars_[static_cast<size_t>(i)].bar->SetVisible(i < barCount_);
    }
    ResetSizeCache();
}

void YProgressWindow::SetInfo(const YString& text, int bar)
{
    bars_[static_cast<size_t>(bar)].info->SetContent(YSharedContentData(text, YTextLayout::Middle));
}

// --- Progress

void YProgressWindow::ThrowIfCancelled() const
{
    if (isCancelled_)
        throw YException(Translate("Processing has been cancelled."));
}

void YProgressWindow::SetProgress(double value, int bar)
{
    ThrowIfCancelled();
    MoveBar(value, bar);
    // Events are handled at most once in each TurnPeriod, so frequent small reports cost little.
    // The second check stops the work at once if that turn brought the cancellation.
    if (Clock::now() - lastTurn_ >= TurnPeriod && !LetOthersGoOn({}))
        ThrowIfCancelled();
}

void YProgressWindow::MoveBar(double value, int bar)
{
    const double limited = std::clamp(value, minimum_, maximum_);
    if (limited == minimum_)
        start_ = Clock::now();
    Bar& changed = bars_[static_cast<size_t>(bar)];
    if (std::fabs(changed.value - limited) < 1e-50)
        return;
    changed.value = limited;
    // A step of an outer bar starts the inner ones afresh. Their controls follow in ShowProgress.
    for (size_t later = static_cast<size_t>(bar) + 1; later < bars_.size(); ++later)
        bars_[later].value = minimum_;
    ShowProgress();
}

void YProgressWindow::AdvanceProgress(double distance, int bar)
{
    // Starts from the bar's own value, not from the shown one, which has the inner bar's part
    // added.
    SetProgress(bars_[static_cast<size_t>(bar)].value + distance, bar);
}

bool YProgressWindow::Step(int done, int steps)
{
    if (isCancelled_)
        return false;
    // Without any steps the divisor is 1. On a range from 0 to 100, three of four steps give 75.
    MoveBar(minimum_ + (maximum_ - minimum_) * done / std::max(1, steps), 0);
    return LetOthersGoOn(std::chrono::milliseconds(StepTime));
}

double YProgressWindow::GetFraction(int bar) const
{
    return bars_[static_cast<size_t>(bar)].bar->GetFraction();
}

// A bar also moves by the part that the next one has done of its present step.
void YProgressWindow::ShowProgress()
{
    double part = 0;
    // Goes from the innermost bar outwards, as each needs the fraction of the one after it. An
    // inner bar at 0.5 puts an outer value of 2 at 2.5, so one step of an outer bar has to be one
    // unit. The sum goes to the control only; the stored value stays as reported.
    for (int i = barCount_ - 1; i >= 0; --i) {
        Bar& shown = bars_[static_cast<size_t>(i)];
        shown.bar->SetValue(shown.value + part);
        part = shown.bar->GetFraction();
    }
    ShowTimes();
}

void YProgressWindow::ShowTimes()
{
    const auto elapsed = std::chrono::duration_cast<std::chrono::seconds>(Clock::now() - start_).count();
    const YString text = FormatProgressTimes(elapsed, GetFraction(0));
    // The text changes once a second at most while the fraction stands still, so equal content
    // isn't set again.
    if (!(statistics_->GetContent()->text == text))
        statistics_->SetContent(YSharedContentData(text, YTextLayout::Middle));
}

// Answers false once the operation is cancelled, be it by the button during the wait or by the
// event loop giving up the wait.
bool YProgressWindow::LetOthersGoOn(Clock::duration time)
{
    const auto hasPassed = [end = Clock::now() + time] { return Clock::now() >= end; };
    if (!platform::EventLoop::Get().WaitUntil(GetDescriptor()->GetEditor(), hasPassed))
        isCancelled_ = true;
    // Taken after the wait, so the time spent on events doesn't count towards the next period.
    lastTurn_ = Clock::now();
    return !isCancelled_;
}

void YProgressWindow::UpdateVisibleRect()
{
    YWindow::UpdateVisibleRect();
    // Keeps the elapsed time moving when the work reports no progress, as long as events are
    // handled.
    SetTimer(1000);
}

void YProgressWindow::OnTimer()
{
    ShowTimes();
}

void YProgressWindow::HearCancel(const YOnClickParams&)
{
    // The window may be gone by the time the question is answered, so the flag is set only if the
    // watch still holds.
    const YControlWatch self = this;
    const bool isSure =
        YMessageDialogWindow::Question(this, Translate("Are you sure you want to cancel the operation?"), false);
    if (self && isSure)
        isCancelled_ = true;
}
