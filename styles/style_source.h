#pragma once

#include "core/rect.h"
#include "graphics/color.h"
#include "streams/resource_container.h"

#include <array>
#include <memory>

class YBitmap;

// What the parts of a definition are read from: a package, and the colours and the scale that the person chose.
struct YStyleSource {
    const YXMLItem& root;                              // the index of the package
    std::shared_ptr<const YResourceContainer> package; // fonts keep it
    // It provides the fonts, pointers and icons that a package lacks. Null: nothing does.
    const YResourceContainer* fallback = nullptr;
    std::array<YColor, 4> mainColors = {};
    double scaleX = 1;
    double scaleY = 1;
    double pictureScale = 1; // of the pictures in image sets

    // Throws when there is none.
    const YResourceEntry& GetResource(const YString& id) const;
    // One that is missing has a single clear pixel. What a package also has at twice its size stays sharp.
    YBitmap LoadBitmap(const YString& id, YPointF scale = {1, 1}) const;
    // Icons keep their shape, and between 1 and 1.5 their size.
    YPointF GetIconScale() const;
    int ToWidth(int value) const { return static_cast<int>(value * scaleX); }
    int ToHeight(int value) const { return static_cast<int>(value * scaleY); }
};

// Numbers of definitions, which may come from anywhere: limited, and the missing value when the attribute is missing.
int ReadStyleNumber(const YXMLItem& element, const YString& key, int missing, int minimum = 0, int maximum = 10000);
double ReadStyleReal(const YXMLItem& element, const YString& key, double missing, double minimum, double maximum);
// An empty text counts as missing.
YColor ReadStyleColor(const YXMLItem& element, const YString& key, YColor missing);
