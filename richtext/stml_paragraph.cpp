/*
 * Breaks runs of text and pictures into lines and draws them character by character. MeasureWords
 * cuts the runs into words, BreakLines packs these into lines for a width, and PaintLine walks
 * along a line's places with Advance. Both results are kept: the words until fonts or picture
 * sizes change, the lines until the width or the words do. BreakLines relies on up-to-date words,
 * so Arrange, GetMinimalWidth and Paint call MeasureWords before it.
 */
#include "richtext/stml_paragraph.h"

#include "graphics/font.h"
#include "graphics/text_layout.h"

#include <algorithm>

YSTMLRun::YSTMLRun(const YSTMLRun& other)
    : text(other.text), font(other.font), color(other.color), alpha(other.alpha), isHighlighted(other.isHighlighted)
{
    if (other.object)
        object.reset(static_cast<YSTMLObject*>(other.object->Clone().release()));
}

// The measured words and lines stay behind; the copy works them out for itself.
YSTMLParagraph::YSTMLParagraph(const YSTMLParagraph& other)
    : YSTMLItem(other), runs(other.runs), alignment(other.alignment), isSingleLine(other.isSingleLine)
{
}

std::unique_ptr<YSTMLItem> YSTMLParagraph::Clone() const
{
    return std::unique_ptr<YSTMLItem>(new YSTMLParagraph(*this));
}

void YSTMLParagraph::Heights::Add(const Heights& other)
{
    line = std::max(line, other.line);
    text = std::max(text, other.text);
    ascent = std::max(ascent, other.ascent);
}

YFont& YSTMLParagraph::GetFont(const YSTMLContext& context, const YSTMLRun& run) const
{
    return context.drawer.GetFont(run.font == YDrawer::ControlFont ? context.font : run.font);
}

// To the next one there is; behind the last one `run` is past the end.
void YSTMLParagraph::Advance(Place& place) const
{
    // Steps over empty runs too. MeasureWords starts at index -1, so that its first call finds the
    // first place there is.
    ++place.index;
    while (place.run < runs.size() && place.index >= runs[place.run].GetLength()) {
        ++place.run;
        place.index = 0;
    }
}

// --- Words

int YSTMLParagraph::MeasurePlace(const YSTMLContext& context, const Place& place, Heights& heights) const
{
    const YSTMLRun& run = runs[place.run];
    if (run.object) {
        const YSize size = run.object->GetNaturalSize(context);
        // A picture raises the line but not the text height or the ascent, so the baseline follows
        // the text alone.
        heights.Add({size.height, 0, 0});
        return size.width;
    }
    YFont& font = GetFont(context, run);
    heights.Add({font.GetLineHeight(), font.GetLineHeight(), font.GetAscent()});
    const char16_t character = run.text[place.index];
    return YTextLayout::IsInvisible(character) ? 0 : font.GetAdvance(character);
}

void YSTMLParagraph::MeasureWords(const YSTMLContext& context)
{
    std::vector<Measured> now;
    now.reserve(runs.size());
    for (const YSTMLRun& run : runs) {
        if (run.object) {
            const YSize size = run.object->GetNaturalSize(context);
            now.push_back({nullptr, size.width, size.height});
        } else {
            YFont& font = GetFont(context, run);
            now.push_back({&font, font.GetAdvance('m'), font.GetLineHeight()});
        }
    }
    // The width of 'm' and the line height reveal a font that changed in place. A text changed
    // under the same fonts isn't noticed, so the runs must be complete before the first measuring.
    if (now == measured_)
        return;
    measured_ = std::move(now);
    linesWidth_ = -1;
    words_.clear();

    // Characters up to 32 end a word and count towards its heights, so a lone line feed still
    // gives its line a height. "ab cd" becomes "ab" with a blank behind it and "cd" with 0. A
    // break at the very end is followed by an empty word.
    Word word;
    Place place = {0, -1};
    for (Advance(place); place.run < runs.size(); Advance(place)) {
        const YSTMLRun& run = runs[place.run];
        const char16_t character = run.object ? u'x' : run.text[place.index];
        const int width = MeasurePlace(context, place, word.heights);
        if (word.count == 0)
            word.place = place;
        if (character > 32) {
            ++word.count;
            word.width += width;
            continue;
        }
        word.end = character;
        word.breakWidth = width;
        words_.push_back(word);
        word = {};
    }
    word.place = word.count ? word.place : place;
    words_.push_back(word);
}

int YSTMLParagraph::GetMinimalWidth(const YSTMLContext& context)
{
    MeasureWords(context);
    if (isSingleLine) {
        // A single line can't wrap and needs its whole width; the width passed here merely marks
        // the kept line.
        BreakLines(context, Unlimited);
        return lines_.empty() ? 0 : lines_[0].width;
    }
    int width = 0;
    for (const Word& word : words_)
        width = std::max(width, word.width);
    return width;
}

// --- Lines

void YSTMLParagraph::AddSingleLine()
{
    Line line;
    line.place = words_[0].place;
    line.isEnded = true;
    for (const Word& word : words_) {
        line.count += word.count;
        line.width += word.width;
        line.heights.Add(word.heights);
        // Stops at the first line feed and leaves out a last blank with nothing behind it: "ab cd
        // " counts 5 places and 1 blank.
        if (word.end == 0 || word.end == '\n' || (&word + 1 == &words_.back() && words_.back().count == 0))
            break;
        ++line.count;
        line.width += word.breakWidth;
        line.blanks += word.end == ' ' || word.end == '\t';
    }
    lines_.push_back(line);
}

// What fits into the width, at least one character; `word` keeps the rest.
YSTMLParagraph::Word YSTMLParagraph::SplitWord(const YSTMLContext& context, Word& word, int width) const
{
    Word part;
    part.place = word.place;
    do {
        Heights heights;
        const int advance = MeasurePlace(context, word.place, heights);
        // The first character is taken even if it is too wide, or BreakLines would not get on. At
        // a width of 25 and 10 for each character, "abcde" gives up "ab" and keeps 3 characters of
        // 30 pixels.
        if (part.count > 0 && part.width + advance > width)
            break;
        part.heights.Add(heights);
        part.width += advance;
        ++part.count;
        word.width -= advance;
        --word.count;
        Advance(word.place);
    } while (word.count > 0);
    return part;
}

void YSTMLParagraph::BreakLines(const YSTMLContext& context, int width)
{
    if (linesWidth_ == width)
        return;
    linesWidth_ = width;
    lines_.clear();
    if (isSingleLine)
        return AddSingleLine();

    Line line;
    bool isEmpty = true;  // no word yet, not even an empty one
    int pendingWidth = 0; // of the blank before the next word
    char16_t pending = 0;
    const auto end = [&](bool isEnded) {
        line.isEnded = isEnded;
        lines_.push_back(line);
        line = {};
        isEmpty = true;
    };
    const auto add = [&](const Word& word) {
        if (isEmpty) {
            line.place = word.place;
        } else {
            // The blank before a word counts once the word joins the line; where the line wraps
            // instead, it is neither measured nor drawn.
            line.count += 1;
            line.width += pendingWidth;
            line.blanks += pending == ' ' || pending == '\t';
        }
        line.count += word.count;
        line.width += word.width;
        line.heights.Add(word.heights);
        isEmpty = false;
        pendingWidth = word.breakWidth;
        pending = word.end;
    };
    for (size_t i = 0; i < words_.size(); ++i) {
        Word word = words_[i];
        // At 100 pixels, 40 and a blank of 5 leave room for a word of 50, but not for one of 60:
        // that starts a new line, and the first ends with a width of 40.
        if (!isEmpty && int64_t(line.width) + pendingWidth + word.width > width)
            end(false);
        // A word is split if it is wider than a whole line, and from the start of a line. What
        // remains goes round again until it fits or is a single character.
        while (isEmpty && word.width > width && word.count > 1) {
            add(SplitWord(context, word, width));
            end(false);
        }
        // Nothing is left behind the last break.
        if (word.end == 0 && isEmpty && word.count == 0)
            break;
        add(word);
        if (word.end == '\n' || word.end == 0)
            end(true);
    }
}

int YSTMLParagraph::Arrange(const YSTMLContext& context, int width, int, int& usedWidth)
{
    MeasureWords(context);
    BreakLines(context, width);
    int64_t height = 0;
    for (const Line& line : lines_) {
        height += line.heights.line;
        usedWidth = std::max(usedWidth, line.width);
    }
    // Runs without any text make no line, but the paragraph still takes the height of one in the
    // first run's font.
    if (height == 0)
        return runs.empty() ? 0 : GetFont(context, runs[0]).GetLineHeight();
    return static_cast<int>(std::min<int64_t>(height, Unlimited / 2));
}

// --- Painting

void YSTMLParagraph::Paint(const YSTMLContext& context, const YRect& rect, bool isInverted)
{
    const bool isContentInverted = PaintBackground(context, rect, isInverted);
    // The rectangle may have another width than the last measuring; if nothing changed, both calls
    // return early.
    MeasureWords(context);
    BreakLines(context, rect.Width());
    const YRect clip = context.drawer.GetClipRect();
    int64_t top = rect.top;
    for (const Line& line : lines_) {
        if (top > clip.bottom)
            return;
        if (top + line.heights.line > clip.top)
            PaintLine(context, line, {rect.left, static_cast<int>(top)}, rect.Width(), isContentInverted);
        top += line.heights.line;
    }
}

void YSTMLParagraph::PaintLine(const YSTMLContext& context, const Line& line, YPoint position, int width,
                               bool isInverted) const
{
    const int room = width - line.width;
    int step = 0;
    int remainder = 0;
    // The shift rounds down for a line that is too wide as well: 5 pixels left over move it right
    // by 3, 4 too few move it left by 2.
    if (alignment == Alignment::Center)
        position.x += (room + 1) >> 1;
    else if (alignment == Alignment::Right)
        position.x += room;
    else if (alignment == Alignment::Justify && !line.isEnded && line.count > 0 && room > 0) {
        // The characters get the same step, and the blanks share the rest. For 23 pixels, 10
        // characters and 2 blanks the step is 2; of the remaining 3 the first blank gets 1 and the
        // second 2.
        step = room / line.count;
        remainder = room - step * line.count;
    }
    // Text stands in the middle of a line that a picture made higher: with a line of 40, text of
    // 20 and an ascent of 15, the baseline lies 25 below the top.
    const int baseline = position.y + (line.heights.line - line.heights.text) / 2 + line.heights.ascent;
    int blanks = line.blanks;
    Place place = line.place;
    for (int i = 0; i < line.count; ++i, Advance(place)) {
        const YSTMLRun& run = runs[place.run];
        const char16_t character = run.object ? u'x' : run.text[place.index];
        Heights unused;
        int advance = MeasurePlace(context, place, unused);
        if ((character == ' ' || character == '\t') && blanks > 0) {
            const int extra = remainder / blanks--;
            remainder -= extra;
            advance += extra;
        }
        const YRect cell = {position.x, position.y, position.x + advance - 1, position.y + line.heights.line - 1};
        if (run.isHighlighted) {
            const YColor color = context.drawer.GetStyleColor(YStdColor::Text);
            context.drawer.FillRectangle(cell, isInverted ? color.Inverted() : color, YColorOp::Alphablend);
        }
        // The cell is as wide as the picture's natural size, so a stated width has no effect here;
        // a stated height can reach up to the line's.
        if (run.object)
            run.object->Paint(context, cell, isInverted);
        else if (character > 32)
            PaintCharacter(context, run, character, {position.x, baseline}, isInverted);
        position.x += advance + step;
    }
}

void YSTMLParagraph::PaintCharacter(const YSTMLContext& context, const YSTMLRun& run, char16_t character,
                                    YPoint baseline, bool isInverted) const
{
    YFont& font = GetFont(context, run);
    const YGlyph& glyph = font.GetGlyph(character);
    if (glyph.mask.IsEmpty())
        return;
    YColor color = (run.color ? context.drawer.GetStyleColor(*run.color) : context.color).Faded(run.alpha);
    // Highlighting and inversion cancel out: a highlighted character in an inverted area keeps its
    // colour, because PaintLine has inverted the colour of its cell.
    if (run.isHighlighted != isInverted) {
        YColor::HSV hsv = color.GetHSV();
        hsv.value = 255 - hsv.value;
        color.SetHSV(hsv);
    }
    const int left = baseline.x + glyph.left;
    const int top = baseline.y - font.GetAscent() + glyph.top;
    context.drawer.AlphaMaskBlt({left, top, left + glyph.mask.GetWidth() - 1, top + glyph.mask.GetHeight() - 1},
                                glyph.mask, {0, 0}, color, YColorOp::Alphablend);
}
