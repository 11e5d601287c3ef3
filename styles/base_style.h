#pragma once

#include "styles/style.h"
#include "styles/style_source.h"

#include <array>
#include <memory>

// What the base part of a definition says: read as a whole, or not at all.
struct YStyleTables {
    explicit YStyleTables(const YStyleSource& source);

    static constexpr int IconCount = static_cast<int>(YStdIcon::Count);
    static constexpr int BitmapCount = static_cast<int>(YStdBitmap::Count);
    static constexpr int FontCount = static_cast<int>(YStdFont::Count);
    static constexpr int CursorCount = static_cast<int>(YStdCursor::Count);
    static constexpr int ColorCount = static_cast<int>(YStdColor::Count);
    static constexpr int MetricCount = static_cast<int>(YStyleMetric::Count);
    static constexpr int TypeCount = static_cast<int>(YControlType::Count);

    struct Rendering {
        int invert = -1; // 1: inverted, 0: not, else as the parent
        uint8_t textShadowAlpha = 100;
    };

    YColor iconColor;
    std::array<YSize, TypeCount> defaultSizes = {};
    std::array<YSize, TypeCount> minimalSizes = {};
    std::array<int, MetricCount> metrics = {};
    std::array<YBitmap, IconCount> icons;
    std::array<YBitmap, BitmapCount> bitmaps;
    mutable std::array<YFont, FontCount> fonts; // glyphs are drawn when they are first needed
    std::array<YCursor, CursorCount> cursors;
    std::array<YColor, ColorCount> colors = {};
    double disabledAlpha = 1;
    double focusedAlpha = 1;
    double highlightedAlpha = 1;
    double clickedAlpha = 1;
    std::array<Rendering, TypeCount> rendering;

    // Of colours, in a visual state of YDrawer.
    double GetStateFactor(int state) const;
    // The sizes of this type become at least these.
    void RaiseSizes(YControlType type, YSize size);

private:
    void ReadSizes(const YStyleSource& source);
    void ReadMetrics(const YStyleSource& source);
    void ReadPictures(const YStyleSource& source);
    void ReadFonts(const YStyleSource& source);
    void ReadCursors(const YStyleSource& source);
    void ReadColors(const YXMLItem& root);
};

// Colours, fonts, pictures and sizes from a definition, and the geometry of frames and captions.
class YBaseStyle : public YStyle {
public:
    YBaseStyle() = default;

    void LoadResources(YStream& stream) override;
    void SaveResources(YStream& stream) const override;
    void LoadConfiguration(const YXMLItem& item) override;
    void SaveConfiguration(YXMLItem& item) const override;
    void Initialize() override;
    bool EditConfiguration(YControl* owner) override;

    // Goes back to a package and the configuration that belongs to it. Its file may be gone.
    virtual void Restore(std::shared_ptr<YResourceContainer> package, const YXMLItem& configuration);
    std::shared_ptr<YResourceContainer> GetPackage() const { return package_; }
    void SetPackage(std::shared_ptr<YResourceContainer> package) { package_ = std::move(package); }
    // Throws while there is no package.
    YResourceContainer& GetResources() const;

    const YBitmap& GetIcon(YStdIcon icon, const YControl* control, int state) override;
    const YBitmap& GetStdBitmap(YStdBitmap bitmap, const YControl* control, int state) override;
    YFont& GetFont(YStdFont font, const YControl* control, int state) override;
    const YCursor& GetCursor(YStdCursor cursor, const YControl* control, int state) override;
    YColor GetColor(YStdColor color, const YControl* control, int state) override;
    int GetMetric(YStyleMetric metric) override;
    uint8_t GetTextShadowAlpha(const YControl& control) override;
    int ScaleX(int value) override { return static_cast<int>(value * ResizeX); }
    int ScaleY(int value) override { return static_cast<int>(value * ResizeY); }

    int AddFrameSize(const YControl& control, bool vertical, int size) override;
    int RemoveFrameSize(const YControl& control, bool vertical, int size) override;
    void ComputeClientRects(const YControl& control, YRect& content, YRect& client) override;
    YSize GetOuterSize(const YControl& control, YSize client) override;
    YSize GetMinimalClientSize(const YControl& control) override;
    YSize GetDefaultSize(const YControl& control) override;
    YSize GetCollapsedSize(const YControl& control) override;
    bool IsInCaption(const YControl& control, YPoint point) override;
    void AttachControl(YControl& control) override;
    void DetachControl(YControl& /*control*/) override {}

    // What a person may change; the next Initialize reads them from the definition again.
    std::array<YColor, 4> mainColors = {};
    double ResizeX = 1;
    double ResizeY = 1;

protected:
    // Makes what this style has read take the place of the former; nothing throws behind it.
    virtual void Read(const YStyleSource& source, std::unique_ptr<YStyleTables> tables) = 0;
    virtual int GetCaptionHeight(YControlType type, YCaptionType caption) const = 0;
    virtual YPoint GetFrameSize(YControlType type) const = 0;
    const YStyleTables& GetTables() const { return *tables_; }

    std::unique_ptr<const YStyleTables> tables_;

private:
    YPoint GetFrame(const YControl& control) const;
    int GetCaption(const YControl& control) const;

    std::shared_ptr<YResourceContainer> package_;
    std::shared_ptr<YResourceContainer> packageInForce_; // the last one that could be read
};
