#pragma once

#include "richtext/stml_object.h"

class YFont;

// A piece of text in one look, or a picture among the text.
struct YSTMLRun {
    YSTMLRun() = default;
    YSTMLRun(const YSTMLRun& other);
    YSTMLRun(YSTMLRun&&) = default;
    YSTMLRun& operator=(YSTMLRun&&) = default;

    int GetLength() const { return object ? 1 : text.Length(); }

    std::unique_ptr<YSTMLObject> object;
    YString text;
    YStdFont font = YDrawer::ControlFont; // that: the context's
    std::optional<YStdColor> color;       // none: the context's
    uint8_t alpha = 255;
    bool isHighlighted = false;
};

class YSTMLParagraph final : public YSTMLItem {
public:
    enum class Alignment { Left, Center, Right, Justify };

    YSTMLParagraph() = default;

    std::unique_ptr<YSTMLItem> Clone() const override;
    int GetMinimalWidth(const YSTMLContext& context) override;
    void Paint(const YSTMLContext& context, const YRect& rect, bool isInverted) override;
    bool IsMultiLine() const override { return !isSingleLine; }

    std::vector<YSTMLRun> runs;
    Alignment alignment = Alignment::Left;
    bool isSingleLine = false;

protected:
    int Arrange(const YSTMLContext& context, int width, int room, int& usedWidth) override;

private:
    // A character, or a run's picture.
    struct Place {
        size_t run = 0;
        int index = 0;
    };
    struct Heights {
        int line = 0; // with pictures
        int text = 0;
        int ascent = 0;
        void Add(const Heights& other);
    };
    // What isn't broken, with the blank or line feed behind it.
    struct Word {
        Place place;
        int count = 0; // without the break
        int width = 0;
        int breakWidth = 0;
        char16_t end = 0; // 0: the paragraph's
        Heights heights;
    };
    struct Line {
        Place place;
        int count = 0; // that are drawn
        int width = 0;
        int blanks = 0;
        bool isEnded = false; // by a line feed or the paragraph's end: not stretched
        Heights heights;
    };
    // How the fonts and pictures were when the words were measured: the style may have changed since then.
    struct Measured {
        const YFont* font;
        int width;
        int height;
        friend bool operator==(const Measured&, const Measured&) = default;
    };

    YSTMLParagraph(const YSTMLParagraph& other);
    YFont& GetFont(const YSTMLContext& context, const YSTMLRun& run) const;
    void Advance(Place& place) const;
    int MeasurePlace(const YSTMLContext& context, const Place& place, Heights& heights) const;
    void MeasureWords(const YSTMLContext& context);
    void BreakLines(const YSTMLContext& context, int width);
    void AddSingleLine();
    Word SplitWord(const YSTMLContext& context, Word& word, int width) const;
    void PaintLine(const YSTMLContext& context, const Line& line, YPoint position, int width, bool isInverted) const;
    void PaintCharacter(const YSTMLContext& context, const YSTMLRun& run, char16_t character, YPoint baseline,
                        bool isInverted) const;

    std::vector<Measured> measured_;
    std::vector<Word> words_;
    std::vector<Line> lines_;
    int linesWidth_ = -1;
};
