#pragma once

#include <memory>

class YControlStyle;

// The style as the person set it up in "Style.cfg", or as it is delivered, at the desktop's scale.
std::unique_ptr<YControlStyle> MakeChosenStyle();
