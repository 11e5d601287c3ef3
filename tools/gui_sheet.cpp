// The window of a description: as small as it may be, half as large again, and with the rectangles of all its controls.
// gui_sheet FILE.png [DESCRIPTION.xml [SCALE]]

#include "gui/xml_loader.h"
#include "richtext/stml.h"
#include "tools/sheet.h"
#include "widgets/widget_library.h"

#include <cstdlib>

namespace {

// Outlines a control and then its visible children, so inner rectangles lie over outer ones. The
// colour follows the depth, counted through the parents: the window has 0, and depth 3 uses the
// first colour again. A hidden child is left out with everything in it.
void DrawRectangles(YDrawer& drawer, const YControl& control)
{
    static constexpr YColor Colors[] = {YColor(255, 80, 60), YColor(70, 220, 90), YColor(90, 150, 255)};
    int depth = 0;
    for (const YControl* parent = control.GetParent(); parent; parent = parent->GetParent())
        ++depth;
    const YPoint position = control.GetPositionInWindow();
    // The visible rectangle is relative to the control, so it is moved to where the control lies
    // in the window's picture.
    drawer.Rectangle(control.GetVisibleRect().Moved(position.x, position.y), Colors[depth % 3], YColorOp::Copy);
    for (const YControl* const child : control.GetChildren()) {
        if (child->IsVisible())
            DrawRectangles(drawer, *child);
    }
}

} // namespace

int main(int argumentCount, char** arguments)
{
    // The comma operator prints the usage and then returns 1.
    if (argumentCount < 2)
        return std::printf("gui_sheet FILE.png [DESCRIPTION.xml [SCALE]]\n"), 1;
    const Sheet sheet(argumentCount > 3 ? std::atof(arguments[3]) : 1);
    AddRichText();
    AddWidgets();
    YXmlLoader::AddGuiElements();
    YXMLItem description;
    // The default path is relative, so it works when started from the folder that contains tests.
    description.LoadFromFile(argumentCount > 2 ? arguments[2] : "tests/gui/every_key.xml");
    YWindow window(nullptr, "", "");
    window.LoadFromXml(description);

    // Asks for less than the window can be, so that it ends up at its smallest. The size is read
    // after the picture, when it has settled.
    window.SetSize({1, 1});
    const YBitmap smallest = Sheet::Take(window);
    const YSize size = window.GetSize();
    window.SetSize({size.width * 3 / 2, size.height * 3 / 2});
    const YBitmap larger = Sheet::Take(window);
    // Back to the smallest size, so that the rectangles fit the picture they are drawn on.
    window.SetSize(size);
    YBitmap outlined = Sheet::Take(window);
    YDrawerToYBitmap outlines(outlined);
    DrawRectangles(outlines, window);

    // The smallest picture goes top left, the outlined one below it and the larger one to the
    // right. With 200 x 100 and 300 x 150 the sheet is 500 wide and max(150, 200) = 200 high.
    // Sizes come from the pictures and not from the window.
    YBitmap all(smallest.GetWidth() + larger.GetWidth(), std::max(larger.GetHeight(), 2 * smallest.GetHeight()));
    all.Fill(YColor(0, 0, 0));
    YDrawerToYBitmap drawer(all);
    const auto place = [&](const YBitmap& picture, YPoint point) {
        drawer.BitBlt(picture.GetBounds().Moved(point.x, point.y), picture, {0, 0}, 255, YColorOp::Copy);
    };
    place(smallest, {0, 0});
    place(outlined, {0, smallest.GetHeight()});
    place(larger, {smallest.GetWidth(), 0});
    all.SavePNGFile(YString::FromUTF8(arguments[1]));
    std::printf("%s: %d x %d at least\n", arguments[1], size.width, size.height);
}
