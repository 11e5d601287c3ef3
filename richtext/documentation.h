#pragma once

#include "core/string.h"

class YControl;

// Writes a web page about the control and all that is in it: a picture and the help of each, and at the end how every
// type of control is used. Pictures and style sheet stand in the page itself, so that one file can be mailed or read on
// a phone. Throws when the file can't be written; then the old one stays.
void GenerateDocumentation(YControl& control, const YString& path);
// Into the user's folder of pictures, with the next free number. Throws when that fails.
void SaveEditorScreenshot(YControl& control);
// For the names of files and folders that the editor makes on its own.
YString GetDocumentationName(const YControl& control);
