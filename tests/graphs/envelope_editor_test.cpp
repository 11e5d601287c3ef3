#include "graphs/envelope_editor.h"
#include "graphs/graph_editor.h"
#include "graphs/percent_axis.h"
#include "tests/support/styled_window.h"
#include "widgets/axis_renderer.h"

#include <string>

TEST(PercentAxis, HasAsManyLabelsAsAnybodyReads)
{
    const struct {
        double minimum, maximum;
        size_t labels;
        const char* first;
    } cases[] = {{0, 1, 6, "0%"}, {-1, 1, 11, "-100%"}, {0.1, 2, 10, "10%"}};
    for (const auto& [minimum, maximum, labels, first] : cases) {
        const YGraphAxis axis = MakePercentAxis(minimum, maximum);
        ASSERT_EQ(axis.renderer->GetLabels().size(), labels) << minimum;
        EXPECT_EQ(axis.renderer->GetLabels()[0].content->text, first);
    }
    EXPECT_LE(MakePercentAxis(-1e300, 1e300).renderer->GetLabels().size(), 51u);
}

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
    control.edited.AddHandler(listener, &Listener::HearEdit);
    control.OnChange.AddHandler(listener, &Listener::HearChange);
    EXPECT_FALSE(control.IsEnabled());

    YEnvelope envelope;
    envelope.AddEndPoints(0, 1);
    control.Show(envelope);
    EXPECT_TRUE(control.IsEnabled());
    PlainWindow::Turn([&] { control.GetGraph().Change([](YEnvelope& changed) { changed.points[0].y = 0.5; }); });
    EXPECT_EQ(listener.log, "op");
    EXPECT_EQ(control.GetEnvelope().points[0].y, 0.5);
}
