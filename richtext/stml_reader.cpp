/*
 * Turns markup into a tree of paragraphs, tables and objects. The parser calls OnElement and
 * OnText while Read runs; each tag goes through Handle, which offers it to one group of tags after
 * another and last to the recorded tag sets. All of them work on the same state: container_ is
 * where new items go, paragraph_ is where text goes, and the stacks for font, colour and alpha
 * give the look of the next run. Attributes reach the items through tables of rules that pair a
 * name with a setter.
 */
#include "richtext/stml_reader.h"

#include <algorithm>

namespace {

// Rows nest through their cells and list items count as rows, so this bounds the depth of the
// whole item tree.
constexpr size_t DeepestRow = 50;
// Tag sets may name others, and themselves: what one written tag means has an end.
constexpr int DeepestReplay = 8;
// The depth alone would not bound the work: a set of ten tags that all name the set itself could
// mean 10^8 tags within eight levels. The count starts anew with each written tag.
constexpr int MostReplayedTags = 1000;

constexpr int LongestLength = 10'000;
constexpr int WidestSpace = 1000;

bool Is(const YString& name, const char* other)
{
    return YString::CompareNoCase(name, other) == 0;
}

// Clamps while the number still has 64 bits, so that narrowing to int can't wrap. Negative input
// gives 0, and 20000 read as a pixel length gives 10000.
int ReadNumber(const YString& text, int most, int radix = 10)
{
    return static_cast<int>(std::clamp<int64_t>(text.ToInteger(radix), 0, most));
}

// Keeps the low eight bits and does not clamp, unlike ReadNumber: hexadecimal 1FF gives 255.
uint8_t ReadByte(const YString& text, int radix = 10)
{
    return static_cast<uint8_t>(text.ToInteger(radix));
}

// The first character decides: anything but a digit is looked up as the name of a metric, so a
// sign never starts a number here. A percent sign anywhere after the digit makes it a percentage,
// held to 100. Empty text gives a default YSTMLSize.
YSTMLSize ReadSize(const YString& text)
{
    if (text.IsEmpty())
        return {};
    if (text[0] < '0' || text[0] > '9')
        return {YSTMLSize::Metric, 0, ParseStyleMetricName(text)};
    if (text.Find('%') >= 0)
        return {YSTMLSize::Percent, ReadNumber(text, 100), {}};
    return {YSTMLSize::Pixels, ReadNumber(text, LongestLength), {}};
}

// What an attribute does to the item that has it.
template<class Item>
struct Rule {
    const char* name;
    void (*apply)(Item& item, const YString& value);
};

// Runs in the order in which the attributes were written, so a repeated attribute takes its last
// value. Names match without regard to case, and attributes that have no rule are ignored. An item
// may pass through several tables, each picking out its own names.
template<class Item, size_t Count, class Attributes>
void Apply(const Rule<Item> (&rules)[Count], Item& item, const Attributes& attributes)
{
    for (const YAttribute& attribute : attributes) {
        for (const Rule<Item>& rule : rules) {
            if (Is(attribute.name, rule.name))
                rule.apply(item, attribute.value);
        }
    }
}

// Holds for each kind of item that is passed through it as a YSTMLItem, here paragraphs and cells.
// The alpha is hexadecimal, while that of a line is decimal.
const Rule<YSTMLItem> ItemRules[] = {
    {"invert", [](YSTMLItem& item, const YString& value) { item.invert = value.ToInteger() != 0; }},
    {"fillalpha", [](YSTMLItem& item, const YString& value) { item.fillAlpha = ReadByte(value, 16); }},
    {"fill", [](YSTMLItem& item, const YString& value) { item.fill = ParseHexColor(value); }},
};

const Rule<YSTMLParagraph> ParagraphRules[] = {
    {"singleline", [](YSTMLParagraph& item, const YString& value) { item.isSingleLine = ReadByte(value) != 0; }},
};

const Rule<YSTMLTableRow> RowRules[] = {
    {"height", [](YSTMLTableRow& row, const YString& value) { row.heightSize = ReadSize(value); }},
    {"padding", [](YSTMLTableRow& row, const YString& value) { row.padding = ReadNumber(value, WidestSpace); }},
    {"cellspaces", [](YSTMLTableRow& row, const YString& value) { row.cellSpacing = ReadNumber(value, WidestSpace); }},
    {"border", [](YSTMLTableRow& row, const YString& value) { row.border = ReadNumber(value, WidestSpace); }},
    {"borderalpha", [](YSTMLTableRow& row, const YString& value) { row.borderAlpha = ReadByte(value, 16); }},
};

const Rule<YSTMLTableCell> CellRules[] = {
    {"width", [](YSTMLTableCell& cell, const YString& value) { cell.widthSize = ReadSize(value); }},
    {"valign", [](YSTMLTableCell& cell, const YString& value) { cell.vertical = ParseVerticalAlignmentName(value); }},
    {"padding", [](YSTMLTableCell& cell, const YString& value) { cell.padding = ReadNumber(value, WidestSpace); }},
    {"autosize", [](YSTMLTableCell& cell, const YString& value) { cell.isAutoSized = ReadByte(value) != 0; }},
    {"border", [](YSTMLTableCell& cell, const YString& value) { cell.border = ReadNumber(value, WidestSpace); }},
    {"borderalpha", [](YSTMLTableCell& cell, const YString& value) { cell.borderAlpha = ReadByte(value, 16); }},
};

const Rule<YSTMLObject> ObjectRules[] = {
    {"width", [](YSTMLObject& object, const YString& value) { object.widthSize = ReadSize(value); }},
    {"height", [](YSTMLObject& object, const YString& value) { object.heightSize = ReadSize(value); }},
    {"align",
     [](YSTMLObject& object, const YString& value) { object.horizontal = ParseHorizontalAlignmentName(value); }},
    {"valign", [](YSTMLObject& object, const YString& value) { object.vertical = ParseVerticalAlignmentName(value); }},
};

// All four attributes write the same field, so the last one written decides which picture is
// shown.
const Rule<YSTMLImage> ImageRules[] = {
    {"id",
     [](YSTMLImage& image, const YString& value) {
         // Packs up to four characters into a number with the first in the lowest byte: "AB" gives
         // 65 + 66 * 256 = 16961. Further characters are ignored, and shorter names leave the high
         // bytes 0.
         uint32_t key = 0;
         for (int i = 0; i < std::min(4, value.Length()); ++i)
             key |= uint32_t(value[i] & 255) << (8 * i);
         image.source = static_cast<int>(key);
     }},
    {"number", [](YSTMLImage& image, const YString& value) { image.source = ReadNumber(value, INT32_MAX); }},
    {"icon", [](YSTMLImage& image, const YString& value) { image.source = ParseStdIconName(value); }},
    {"bitmap", [](YSTMLImage& image, const YString& value) { image.source = ParseMessageTypeName(value); }},
};

const Rule<YSTMLLine> LineRules[] = {
    {"size", [](YSTMLLine& line, const YString& value) { line.thickness = ReadNumber(value, WidestSpace); }},
    {"color", [](YSTMLLine& line, const YString& value) { line.color = ParseStdColorName(value); }},
    {"alpha", [](YSTMLLine& line, const YString& value) { line.alpha = ReadByte(value); }},
    {"hspace", [](YSTMLLine& line, const YString& value) { line.horizontalSpace = ReadNumber(value, WidestSpace); }},
    {"vspace", [](YSTMLLine& line, const YString& value) { line.verticalSpace = ReadNumber(value, WidestSpace); }},
};

const Rule<YSTMLRectangle> RectangleRules[] = {
    {"color", [](YSTMLRectangle& area, const YString& value) { area.color = ParseHexColor(value); }},
    {"bordercolor", [](YSTMLRectangle& area, const YString& value) { area.borderColor = ParseHexColor(value); }},
};

const Rule<YSTMLIndicator> IndicatorRules[] = {
    {"color", [](YSTMLIndicator& bar, const YString& value) { bar.color = ParseHexColor(value); }},
    {"bordercolor", [](YSTMLIndicator& bar, const YString& value) { bar.borderColor = ParseHexColor(value); }},
    {"value", [](YSTMLIndicator& bar, const YString& value) { bar.value = value.ToDouble(); }},
    {"min", [](YSTMLIndicator& bar, const YString& value) { bar.minimum = value.ToDouble(); }},
    {"max", [](YSTMLIndicator& bar, const YString& value) { bar.maximum = value.ToDouble(); }},
    {"middle", [](YSTMLIndicator& bar, const YString& value) { bar.middle = value.ToDouble(); }},
};

// Closing tags may outnumber the opening ones; the surplus has no effect.
template<class T>
void Pop(std::vector<T>& stack)
{
    if (!stack.empty())
        stack.pop_back();
}

} // namespace

// The container has to be set before parsing, since the handlers drop text and objects while it is
// null. Parsing goes on until the input ends or Parse returns false.
void YSTMLReader::Read(const YString& text)
{
    container_ = &document_;
    YMLInput input(text);
    while (!input.HasEnded() && Parse(input)) {
    }
}

// Copies the attributes into a Tag, because a recorded tag has to outlast this call. The budget
// for replays is reset here and not in Replay, so that nested replays share one budget for each
// written tag.
bool YSTMLReader::OnElement(const YString& name, YAttributeList& attributes, bool closing)
{
    Tag tag = {name, {}, closing};
    for (int i = 0; i < attributes.Count(); ++i)
        tag.attributes.push_back(*attributes[i]);
    replayedTags_ = 0;
    Handle(tag);
    return false;
}

bool YSTMLReader::OnText(const YString& text)
{
    // Text between the cells of a row has no place to go and is dropped.
    if (!container_)
        return false;
    if (!paragraph_)
        StartParagraph();
    // There is at least one run, because StartParagraph adds one before it returns.
    YSTMLRun& run = paragraph_->runs.back();
    YString added = text;
    // Blanks at the start of a paragraph are dropped, such as line breaks between tags. Once there
    // is a second run or some text, blanks count, since they may part two words.
    if (paragraph_->runs.size() == 1 && run.text.IsEmpty())
        added.TrimLeft();
    run.text.Append(added);
    return false;
}

// The order matters. HandleTagSet comes first so that a set being recorded takes in its tags
// before they can act. Replay comes last, so a set can't redefine a tag that a handler accepts:
// one named "b" is never replayed.
void YSTMLReader::Handle(const Tag& tag)
{
    if (HandleTagSet(tag) || HandleLook(tag) || HandleParagraph(tag) || HandleTable(tag) || HandleObject(tag))
        return;
    Replay(tag);
}

// --- Several tags under one name

bool YSTMLReader::HandleTagSet(const Tag& tag)
{
    // This test precedes the recording below, so a tagset tag is never recorded itself. An opening
    // one inside an open set ends that set and starts the next.
    if (Is(tag.name, "tagset")) {
        isRecording_ = !tag.isClosing;
        if (isRecording_) {
            TagSet& set = tagSets_.emplace_back();
            for (const YAttribute& attribute : tag.attributes) {
                if (Is(attribute.name, "name"))
                    set.name = attribute.value;
            }
        }
        return true;
    }
    // There is a last set whenever isRecording_ is true, since only adding one turns it on.
    if (isRecording_)
        tagSets_.back().tags.push_back(tag);
    return isRecording_;
}

// Carries out the tags of each set with this name, in the order the sets were recorded. A closing
// tag undoes them: the set is walked backwards and its opening tags are handled as closing ones.
// If h stands for center and b, its opening tag gives center, b and its closing tag gives closing
// b, closing center. Since Handle may come back here for names of other sets, depth and number are
// both limited.
void YSTMLReader::Replay(const Tag& tag)
{
    if (replayDepth_ >= DeepestReplay)
        return;
    ++replayDepth_;
    for (size_t set = 0; set < tagSets_.size(); ++set) {
        if (YString::CompareNoCase(tagSets_[set].name, tag.name) != 0)
            continue;
        const size_t count = tagSets_[set].tags.size();
        for (size_t i = 0; i < count && replayedTags_ < MostReplayedTags; ++i) {
            // A copy, since isClosing is changed below and the recorded tag must stay as it was
            // for the next replay.
            Tag meant = tagSets_[set].tags[tag.isClosing ? count - 1 - i : i];
            // A tag that was recorded as closing has nothing to undo.
            if (tag.isClosing && meant.isClosing)
                continue;
            meant.isClosing |= tag.isClosing;
            ++replayedTags_;
            Handle(meant);
        }
    }
    --replayDepth_;
}

// --- Fonts and colours

bool YSTMLReader::HandleLook(const Tag& tag)
{
    static constexpr struct {
        const char* name;
        YStdFont font;
    } Fonts[] = {{"b", YStdFont::Bold},    {"i", YStdFont::Italic},     {"s", YStdFont::Small},
                 {"l1", YStdFont::Large1}, {"l2", YStdFont::Large2},    {"l3", YStdFont::Large3},
                 {"l4", YStdFont::Large4}, {"normal", YStdFont::Normal}};
    static constexpr struct {
        const char* name;
        YStdColor color;
    } Colors[] = {{"cd", YStdColor::Text},  {"clight", YStdColor::Light}, {"cdark", YStdColor::Dark},
                  {"cred", YStdColor::Red}, {"cgreen", YStdColor::Green}, {"cblue", YStdColor::Blue}};
    const auto change = [&](auto& stack, auto value) {
        if (tag.isClosing)
            Pop(stack);
        else
            stack.push_back(value);
        // The stacks change even between cells, where no run can start; the next paragraph picks
        // the look up.
        if (container_)
            StartRun();
        return true;
    };
    for (const auto& [name, font] : Fonts) {
        if (Is(tag.name, name))
            return change(fonts_, font);
    }
    for (const auto& [name, color] : Colors) {
        if (Is(tag.name, name))
            return change(colors_, color);
    }
    if (Is(tag.name, "alpha")) {
        uint8_t alpha = 255;
        for (const YAttribute& attribute : tag.attributes) {
            if (Is(attribute.name, "value"))
                alpha = ReadByte(attribute.value);
        }
        return change(alphas_, alpha);
    }
    if (!Is(tag.name, "ci"))
        return false;
    // A count and not a flag, so that closing an inner ci leaves the outer one in force.
    highlights_ += tag.isClosing ? -1 : 1;
    if (container_)
        StartRun();
    return true;
}

// Makes the last run carry the current look. Without a paragraph it goes through StartParagraph,
// which calls back once a paragraph with a run exists, so the two don't recurse further. Needs a
// container in that case.
void YSTMLReader::StartRun()
{
    if (!paragraph_)
        return StartParagraph();
    // A run that is still empty is used again, so that tags in a row such as b and cred don't
    // leave empty runs behind.
    if (paragraph_->runs.back().GetLength() > 0)
        paragraph_->runs.emplace_back();
    YSTMLRun& run = paragraph_->runs.back();
    // Only the top of each stack counts: an inner font replaces the outer one and isn't combined
    // with it.
    run.font = fonts_.empty() ? YDrawer::ControlFont : fonts_.back();
    run.color = colors_.empty() ? std::nullopt : std::optional(colors_.back());
    run.alpha = alphas_.empty() ? uint8_t(255) : alphas_.back();
    run.isHighlighted = highlights_ > 0;
}

// --- Paragraphs

void YSTMLReader::StartParagraph()
{
    paragraph_ = &container_->Add(std::make_unique<YSTMLParagraph>());
    paragraph_->alignment = alignment_;
    paragraph_->isSingleLine = isSingleLine_;
    // StartRun reads the last run, so one has to exist first.
    paragraph_->runs.emplace_back();
    StartRun();
}

bool YSTMLReader::HandleParagraph(const Tag& tag)
{
    // The position in this list is cast to YSTMLParagraph::Alignment below, so the order has to
    // follow that enumeration.
    static constexpr const char* Alignments[] = {"left", "center", "right", "justify"};
    const auto* const alignment = std::find_if(std::begin(Alignments), std::end(Alignments),
                                               [&tag](const char* name) { return Is(tag.name, name); });
    const bool isAlignment = alignment != std::end(Alignments);
    if (!isAlignment && !Is(tag.name, "p"))
        return false;
    // Only the paragraph ends. The alignment stays for the paragraphs after it until another
    // alignment tag is opened.
    if (tag.isClosing) {
        paragraph_ = nullptr;
        return true;
    }
    // Kept even when there is no container, so that a tag between two cells affects the next cell.
    if (isAlignment)
        alignment_ = static_cast<YSTMLParagraph::Alignment>(alignment - Alignments);
    if (!container_)
        return true;
    StartParagraph();
    Apply(ParagraphRules, *paragraph_, tag.attributes);
    // The type is named because the rules are for YSTMLItem and the item is a paragraph: deduction
    // would find two different types.
    Apply<YSTMLItem>(ItemRules, *paragraph_, tag.attributes);
    return true;
}

// --- Tables and lists

bool YSTMLReader::HandleTable(const Tag& tag)
{
    const bool isRow = Is(tag.name, "tr");
    // Table rows and list items share one stack, so either closing tag closes the innermost row of
    // both kinds. With DeepestRow rows open, a further opening tag is accepted but opens nothing.
    if (isRow || Is(tag.name, "li")) {
        if (tag.isClosing)
            CloseRow();
        else if (container_ && rows_.size() < DeepestRow)
            isRow ? OpenTableRow(tag) : OpenListItem(tag);
        return true;
    }
    if (!Is(tag.name, "td"))
        return false;
    if (!tag.isClosing) {
        // Without an open row that has a cell there is nothing to leave; clearing the container
        // then would lose the text that follows outside a table.
        OpenCell(tag);
    } else if (!rows_.empty() && !rows_.back().row->cells.empty()) {
        container_ = nullptr;
        paragraph_ = nullptr;
    }
    return true;
}

// Remembers the container in rows_ before clearing it, for CloseRow to restore. Until a cell
// opens, text and objects have no place in the row.
void YSTMLReader::OpenTableRow(const Tag& tag)
{
    YSTMLTableRow& row = container_->Add(std::make_unique<YSTMLTableRow>());
    rows_.push_back({&row, container_});
    Apply(RowRules, row, tag.attributes);
    container_ = nullptr;
    paragraph_ = nullptr;
}

// Needs an open row. The former cell needn't have been closed, since the new one simply replaces
// it as container. Cells are held by pointer, so the reference stays valid when the row gets more
// of them.
YSTMLTableCell& YSTMLReader::AddCell()
{
    YSTMLTableCell& cell = *rows_.back().row->cells.emplace_back(std::make_unique<YSTMLTableCell>());
    container_ = &cell;
    paragraph_ = nullptr;
    return cell;
}

void YSTMLReader::OpenCell(const Tag& tag)
{
    if (rows_.empty())
        return;
    YSTMLTableCell& cell = AddCell();
    Apply(CellRules, cell, tag.attributes);
    Apply<YSTMLItem>(ItemRules, cell, tag.attributes);
}

// The text stands beside its bullet.
void YSTMLReader::OpenListItem(const Tag& tag)
{
    int64_t size = 2;
    for (const YAttribute& attribute : tag.attributes) {
        if (Is(attribute.name, "size"))
            size = attribute.value.ToInteger();
    }
    rows_.push_back({&container_->Add(std::make_unique<YSTMLTableRow>()), container_});
    YSTMLTableCell& bullet = AddCell();
    bullet.isAutoSized = true;
    bullet.vertical = YVerticalObjectLayout::Center;
    bullet.Add(std::make_unique<YSTMLImage>()).source = size == 1   ? YStdIcon::Bullet1
                                                        : size == 2 ? YStdIcon::Bullet2
                                                                    : YStdIcon::Bullet3;
    // Comes last so that this cell, and not the bullet's, is the container for what follows.
    AddCell();
}

// Goes back to the container that holds the row, which may be a cell of an outer row. Text after
// it starts a new paragraph there, behind the row.
void YSTMLReader::CloseRow()
{
    if (rows_.empty())
        return;
    container_ = rows_.back().container;
    rows_.pop_back();
    paragraph_ = nullptr;
}

// --- Pictures, lines, areas

bool YSTMLReader::HandleObject(const Tag& tag)
{
    // The rules are applied while the object is still at hand, since Add takes it over. A line
    // ends the paragraph, so later text comes below it; after a rectangle or an indicator, text
    // goes on in the same paragraph.
    const auto add = [&](auto object, const auto& rules, bool endsParagraph) {
        Apply<YSTMLObject>(ObjectRules, *object, tag.attributes);
        Apply(rules, *object, tag.attributes);
        container_->Add(std::move(object));
        if (endsParagraph)
            paragraph_ = nullptr;
    };
    const bool isImage = Is(tag.name, "img");
    const bool isLine = Is(tag.name, "hline");
    const bool isRectangle = Is(tag.name, "rectangle");
    // Closing tags are left to Replay, as objects have no content to close.
    if (tag.isClosing || (!isImage && !isLine && !isRectangle && !Is(tag.name, "indicator")))
        return false;
    if (!container_)
        return true;
    if (isLine) {
        add(std::make_unique<YSTMLLine>(), LineRules, true);
    } else if (isRectangle) {
        add(std::make_unique<YSTMLRectangle>(), RectangleRules, false);
    } else if (!isImage) {
        add(std::make_unique<YSTMLIndicator>(), IndicatorRules, false);
    } else {
        auto image = std::make_unique<YSTMLImage>();
        Apply<YSTMLObject>(ObjectRules, *image, tag.attributes);
        Apply(ImageRules, *image, tag.attributes);
        // Unlike the other objects, an image is part of the text. This call makes sure that there
        // is a paragraph and an empty run with the current look to hold it.
        StartRun();
        paragraph_->runs.back().object = std::move(image);
        StartRun();
    }
    return true;
}
