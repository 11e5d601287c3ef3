/*
 * Runs work in the background while a modal window shows its progress. Work and window share a
 * step counter, which a timer polls to move the bar; the same timer notices the end. WaitFor
 * answers false after a cancel and throws if the work failed.
 */
#include "dialogs/waiting_window.h"

#include "dialogs/progress_window.h"
#include "gui/background_work.h"
#include "widgets/dialog_link.h"

#include <utility>

namespace {

constexpr int CheckPeriod = 30; // milliseconds

// Looks after work that knows nothing of the editor.
class WaitingWindow final : public YProgressWindow {
public:
    // The work gets its own copies of the counter's pointer and of the function, so it needs no
    // reference to the window.
    WaitingWindow(YControl& owner, const YStepwiseWork& work)
        : YProgressWindow(&owner, work.beginning, 0, work.steps), text_(work.text),
          work_([step = step_, run = work.run] { run(*step); })
    {
    }

    bool Wait(YControl& owner)
    {
        if (ShowModal(&owner) != static_cast<int>(YModalValue::OK))
            return false;
        work_.ThrowFailure();
        return true;
    }

    void UpdateVisibleRect() override
    {
        YProgressWindow::UpdateVisibleRect();
        SetTimer(CheckPeriod);
    }

    void OnTimer() override
    {
        if (const int step = *step_; std::exchange(shownStep_, step) != step) {
            SetInfo(text_);
            MoveBar(step, 0);
        }
        YProgressWindow::OnTimer();
        // Tested first, so that a cancel wins over work that ended in the same period.
        if (IsCancelled())
            EndModal(static_cast<int>(YModalValue::Cancel));
        else if (work_.HasEnded())
            EndModal(static_cast<int>(YModalValue::OK));
    }

private:
    const YString text_;
    // Must stay declared before work_, whose initialiser copies it.
    const std::shared_ptr<YShared<int>> step_ = std::make_shared<YShared<int>>(0);
    int shownStep_ = 0;
    YBackgroundWork work_;
};

} // namespace

bool WaitFor(YControl& owner, const YStepwiseWork& work)
{
    return WaitingWindow(owner, work).Wait(owner);
}
