#pragma once

#include "values/gui_names.h"

#include <variant>
#include <vector>

class YBitmap;
class YDrawer;

// Numbered pictures, for texts that refer to them.
class YBitmapCache {
public:
    // A bitmap, which stays with the caller, or a picture of the style that the text is drawn with.
    using Picture = std::variant<const YBitmap*, YStdIcon, YStdBitmap>;

    void Insert(int key, Picture picture) { entries_.push_back({key, picture}); }
    // The first one with the key, or null.
    const YBitmap* Find(int key, const YDrawer& drawer) const;

private:
    struct Entry {
        int key;
        Picture picture;
    };

    std::vector<Entry> entries_;
};
