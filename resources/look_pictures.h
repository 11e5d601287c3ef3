#pragma once

#include "core/containers.h"
#include "graphics/bitmap.h"

#include <functional>
#include <map>
#include <string>

// The colours that the pictures of a theme are drawn in; what a style tints is grey.
struct LookColors {
    YColor accent;
    YColor text;
    YColor shape;
    YColor ink;
    YColor trackEdge;
    YColor disc; // behind the signs of messages
};

// A sign in the language of icons.txt: "L 3,8.5 6.5,12 13,4.5; D 8,8,2". Stroke widths are in its points.
struct SignStyle {
    double scale = 1;
    double width = 1.5;
    YColor color;
    YColor edge; // clear: none
};
void DrawSign(YBitmap& picture, const std::string& sign, const SignStyle& style);

// The pictures of controls, by the names that themes use.
// "@2" stands behind the names of those that are twice as large, for styles that show them larger.
std::map<std::string, YBitmap> DrawControlPictures(const LookColors& colors,
                                                   const std::map<std::string, std::string>& icons);
// In the order of the standard bitmaps.
YBitmap DrawMessageBitmap(int index, const LookColors& colors, int scale);
