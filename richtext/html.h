#pragma once

#include "core/string.h"

// The text for a web page, which keeps headings, fonts, tables and lists; what help texts mark becomes spans with the
// same names. The result stands wherever blocks may. "the" takes the place of pictures of icons.
YString ConvertSTMLToHTML(const YString& text);
