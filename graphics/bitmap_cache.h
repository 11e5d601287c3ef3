#pragma once

#include <vector>

class YBitmap;
class YDrawer;

// Numbered pictures, for texts that refer to them.
class YBitmapCache {
public:
    // The bitmap stays with the caller.
    void Insert(int key, const YBitmap& bitmap) { entries_.push_back({key, Picture, 0, &bitmap}); }
    // Pictures of the style that the text is drawn with.
    void InsertIcon(int key, int icon) { entries_.push_back({key, Icon, icon, nullptr}); }
    void InsertStyleBitmap(int key, int bitmap) { entries_.push_back({key, StyleBitmap, bitmap, nullptr}); }

    // The first one with the key, or null.
    const YBitmap* Find(int key, const YDrawer& drawer) const;

private:
    enum Kind { Picture, Icon, StyleBitmap };
    struct Entry {
        int key;
        Kind kind;
        int index;
        const YBitmap* bitmap;
    };

    std::vector<Entry> entries_;
};
