#pragma once

#include "core/string.h"

#include <memory>

class YControl;
class YLayout;
class YXMLItem;

// Builds controls from descriptions: the elements inside a control's element are its layouts and children. Each folder
// adds the elements that it knows; names are compared like those of elements. No window of YCrestura is made this way:
// it is for other plug-ins.
namespace YXmlLoader {

using ControlMaker = YControl& (*)(YControl& parent);
using LayoutMaker = YLayout& (*)(YControl& owner);

void AddControl(const char* name, ControlMaker make);
void AddLayout(const char* name, LayoutMaker make);

// Elements without a maker are left out with all that is in them. The children of a layout's element go into the
// control's newest layout; those directly in the control's element into none.
void LoadChildren(YControl& control, const YXMLItem& element, bool addToLayout);

// Sizes and distances are limited, so that sums of them stay numbers.
int ParseExtent(const YString& text);

// The elements of this folder. Calling it again changes nothing.
void AddGuiElements();

} // namespace YXmlLoader
