/*
 * Checks the order in which the envelope control tells of an edit made in its graph. One listener
 * writes a letter for each of the two events, and the log must read "op": OnChange for the owner,
 * then edited for the parameters.
 */
#include "graphs/envelope_editor.h"
#include "graphs/graph_editor.h"
#include "tests/support/styled_window.h"

#include <string>

// Parameters read the envelope when they hear of an edit: by then its owner has taken it over.
TEST(EnvelopeEditorControl, TellsItsOwnerFirst)
{
    struct Listener : YEventTarget {
        void HearChange(const YOnNotifyParams&) { log += 'o'; }
        void HearEdit(const YOnNotifyParams&) { log += 'p'; }
        std::string log;
    } listener;
    PlainWindow window;
    YEnvelopeEditorControl& control = window.Add<YEnvelopeEditorControl>("envelope");
    window.SetClientControl(&control);
    // The handlers are added in the opposite order, so the log can't come out right merely by the
    // order of adding.
    control.edited.AddHandler(listener, &Listener::HearEdit);
    control.OnChange.AddHandler(listener, &Listener::HearChange);
    EXPECT_FALSE(control.IsEnabled());

    YEnvelope envelope;
    envelope.AddEndPoints(0, 1);
    // The control is disabled until it has an envelope to show.
    control.Show(envelope);
    EXPECT_TRUE(control.IsEnabled());
    PlainWindow::Turn([&] { control.GetGraph().Change([](YEnvelope& changed) { changed.points[0].y = 0.5; }); });
    EXPECT_EQ(listener.log, "op");
    EXPECT_EQ(control.GetEnvelope().points[0].y, 0.5);
}
