#pragma once

// Makes the widgets known: to descriptions of windows by the names of their elements, and to styles, which put buttons
// into captions. The library's start calls it; calling it again changes nothing.
void AddWidgets();
