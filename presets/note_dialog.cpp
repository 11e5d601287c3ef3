/*
 * Builds a modal form with an explaining text on top and sends what a derived class makes of its
 * fields. Execute repeats showing, writing and posting until the note has arrived, the form is
 * cancelled or the owner is gone.
 */
#include "presets/note_dialog.h"

#include "core/exception.h"
#include "core/format.h"
#include "gui/band_layouts.h"
#include "gui/static.h"
#include "gui/window_descriptor.h"
#include "widgets/dialog_link.h"

namespace {

constexpr int InfoWidth = 300;

} // namespace

YNoteDialog::YNoteDialog(YControl* owner, const YString& name, const YString& title, const YString& info)
    : YWindow(owner, name, title)
{
    savesChildrenState = false;
    GetDescriptor()->closesOnFocusLoss = false;

    YContentData content;
    content.SetText(info);
    content.textFlags = YTextLayout::Middle | YTextLayout::Justify;
    content.SetStdBitmap(YStdBitmap::Notice);
    YStatic& text = Add<YStatic>("info", std::move(content), true);
    text.layoutRatio = {100, 100};
    text.minimalClientSize.width = InfoWidth;
    text.layoutBorder = {0, 6};
    text.adaptsPlasticSize = true;
    text.plasticRatio = 2;
    AddLayout<YLayoutTop>().AddControl(text);
}

void YNoteDialog::Execute(YControl& owner, const YString& thanks)
{
    // The owner may go while the form or a message is open, so the watch is asked again before
    // each use of it.
    const YControlWatch editor = &owner;
    while (editor && ShowModal(&owner) == static_cast<int>(YModalValue::OK)) {
        try {
            // WriteNote runs here, before the waiting begins: what it throws is shown below and
            // the form opens again. The work keeps its own copy of the note.
            const YStepwiseWork post = {Translate("Connecting to Arbenlo server"), Translate("Sending your message"),
                                        NotePostSteps,
                                        [note = WriteNote()](YShared<int>& step) { PostNoteForm(note, step); }};
            if (!DialogLink.waitFor(owner, post))
                continue;
            if (editor)
                DialogLink.showInformation(owner, thanks);
            return;
        } catch (const YException& failure) {
            if (editor)
                DialogLink.showError(owner, failure.message);
        }
    }
}
