#pragma once

#include "core/rect.h"
#include "gui/control.h"

// A direction, as a line from the middle of a circle. Down counts as positive, as on the screen.
class YVector2DEditor final : public YControl {
public:
    explicit YVector2DEditor(YControl* parent, const YString& name = {}, YPointF vector = {});

    YPointF GetVector() const { return vector_; }
    // By the program: it may have any length.
    void SetVector(YPointF vector);

    void LoadFromXml(const YXMLItem& element) override;
    YSize GetContentSize() override;
    void Paint(YDrawer& drawer) override;
    bool OnEvent(const YSystemEvent& event) override;
    void WriteHelpInfo(YXMLItem& record) override;
    bool HasCustomHelp() const override { return true; }
    bool SaveState(YXMLItem& element) override;
    void LoadState(const YXMLItem& element) override;

private:
    void PointAt(YPoint pointer);

    YPointF vector_;
};
