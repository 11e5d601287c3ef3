/*
 * Loads a vector editor from a window description and drives it with the mouse, checking that its
 * vector turns into the direction from the middle of its client area to the pointer, with length
 * one at the places tested.
 */
#include "graphs/graph_library.h"
#include "graphs/vector_editor.h"
#include "gui/xml_loader.h"
#include "streams/xml_item.h"
#include "tests/support/styled_window.h"

TEST(VectorEditor, PointsTowardsTheMouse)
{
    YXmlLoader::AddGuiElements();
    AddGraphs();
    PlainWindow window;
    YXMLItem description;
    description.LoadFromString(R"(<window><top><vector2deditor value="0.5;0.25"/></top></window>)");
    window.LoadFromXml(description);
    auto& editor = dynamic_cast<YVector2DEditor&>(*window.GetChildren()[0]);
    EXPECT_EQ(editor.GetVector(), (YPointF{0.5, 0.25}));
    window.ShowModeless(nullptr);
    PlainWindow::Turn();
    WaitUntilPressesCount();

    const YRect client = editor.GetClientRect();
    const YPoint position = editor.GetPositionInWindow();
    const YPoint center = {position.x + (client.left + client.right) / 2,
                           position.y + (client.top + client.bottom) / 2};
    window.Press({center.x + 7, center.y});
    EXPECT_EQ(editor.GetVector(), (YPointF{1, 0}));
    window.Move({center.x, center.y + 100});
    EXPECT_EQ(editor.GetVector(), (YPointF{0, 1}));
    window.Release({center.x, center.y + 100});
    // The pointer is now left of the centre, which would give {-1, 0} if the editor still followed
    // it after the release.
    window.Move({center.x - 5, center.y});
    EXPECT_EQ(editor.GetVector(), (YPointF{0, 1}));
}
