#pragma once

#include "graphs/graph.h"

#include <vector>

struct YXMLStorer;

// Ranges of frequencies with names and colours, in rows.
class YAreasGraph final : public YGraph {
public:
    struct Area {
        void Store(const YXMLStorer& storer);

        bool isShown = true;
        YString text;
        double from = 0; // logarithms to base 10
        double to = 0;
        YColor color;
        int row = 0;
        int rowSpan = 1;
    };
    // As equalizers keep them.
    struct Settings {
        void Store(const YXMLStorer& storer);

        std::vector<Area> areas;
        int rowHeight = 20;
        bool growsFromTop = false;
        bool hasInvertedRows = false;
        bool fillsHeight = true; // with the rows that are used
        double opacity = 0.5;
    };

    Settings settings;

    void Paint(YGraphEditor& editor, YDrawer& drawer) override;
    bool SaveSettings(YXMLItem& item) const override;
    void LoadSettings(const YXMLItem& item) override;
};
