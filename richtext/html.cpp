/*
 * Turns help markup into HTML and closes elements in the reverse order of their opening, whatever
 * the order in the markup. The parser calls OnText and OnElement of Writer, which keeps the marks
 * in force apart from the elements open in the page; the next text evens out the difference. Table
 * rows and list items are tracked on a stack of their own, and their borders close the open
 * elements first. Convert finishes what is left open at the end.
 */
#include "richtext/html.h"

#include "core/exception.h"
#include "core/sorted_names.h"
#include "streams/markup_parser.h"

#include <algorithm>
#include <vector>

namespace {

// What markup makes of the text behind it, until it is closed.
struct Mark {
    enum Kind { Font, Heading, Color };

    const char* name;
    Kind kind;
    const char* element; // empty: it has no counterpart
    const char* style = "";
};
// Marks without an element are listed too, so that their end takes them away and not a mark around
// them.
constexpr Mark Marks[] = {
    {"b", Mark::Font, "b"},
    {"i", Mark::Font, "i"},
    {"s", Mark::Font, "small"},
    {"normal", Mark::Font, ""},
    {"l1", Mark::Heading, "h2"},
    {"l2", Mark::Heading, "h1"},
    {"l3", Mark::Heading, "h1"},
    {"l4", Mark::Heading, "h1"},
    {"cd", Mark::Color, ""},
    {"clight", Mark::Color, ""},
    {"cdark", Mark::Color, ""},
    {"name", Mark::Color, "span", "name"},
    {"shortcut", Mark::Color, "span", "shortcut"},
    {"shortcutnop", Mark::Color, "span", "shortcutnop"},
    {"control", Mark::Color, "span", "control"},
    {"value", Mark::Color, "span", "value"},
    {"range", Mark::Color, "span", "range"},
    {"reference", Mark::Color, "span", "reference"},
    {"symbol", Mark::Color, "span", "symbol"},
    {"example", Mark::Color, "span", "example"},
    {"cred", Mark::Color, "span", "cred"},
    {"cblue", Mark::Color, "span", "cblue"},
    {"cgreen", Mark::Color, "span", "cgreen"},
};

bool Is(const YString& name, const char* other)
{
    return YString::CompareNoCase(name, other) == 0;
}

// Markup is closed in any order, or not at all, and tables stand inside fonts. So marks are only remembered, and the
// next text opens and closes what it needs.
class Writer final : private YMLParser {
public:
    // For one call per object, as nothing is reset. Rows are closed first, so that CloseList then
    // means the list outside them.
    YString Convert(const YString& text)
    {
        YMLInput input(text);
        Parse(input);
        while (!rows_.empty())
            CloseRow();
        CloseList();
        CloseElements(0);
        return html_;
    }

private:
    static constexpr size_t DeepestRow = 50;
    static constexpr size_t DeepestMark = 100;

    // A list item counts as its own cell, so isInCell stays true for it. A table row is in a cell
    // only from OpenCell to CloseCell.
    struct Row {
        bool isItem;
        bool hasCell = false;
        bool isInCell = false;
        bool hasList = false; // inside the cell: its items stand in one list
    };

    bool OnText(const YString& text) override
    {
        // Between the cells of a table there is no place for text.
        if (!IsInBlock())
            return false;
        WriteInline(EncodeEntities(text), text == " ");
        return false;
    }

    bool OnElement(const YString& name, YAttributeList& attributes, bool closing) override
    {
        if (Is(name, "tagset"))
            isDefining_ = !closing;
        else if (!isDefining_ && !HandleMark(name, closing) && !HandleParagraph(name, closing))
            HandleBlock(name, attributes, closing);
        return false;
    }

    bool HandleMark(const YString& name, bool closing)
    {
        const Mark* const mark =
            std::find_if(std::begin(Marks), std::end(Marks), [&](const Mark& each) { return Is(name, each.name); });
        if (mark == std::end(Marks))
            return false;
        if (!closing) {
            if (marks_.size() < DeepestMark)
                marks_.push_back(mark);
            return true;
        }
        // The innermost of its kind ends, whatever its name.
        const auto last = std::find_if(marks_.rbegin(), marks_.rend(), [&](const Mark* each) {
            return (each->kind == Mark::Color) == (mark->kind == Mark::Color);
        });
        // With b, name and i in force, an end of b takes away i, while b and name remain. An end
        // that finds no mark of its kind changes nothing.
        if (last != marks_.rend())
            marks_.erase(std::next(last).base());
        return true;
    }

    // Alignments and paragraph ends just ask for a break, which the next text carries out, so they
    // leave none behind the last text. An opened p breaks at once, and several in a row give
    // several breaks.
    bool HandleParagraph(const YString& name, bool closing)
    {
        const bool isAlignment = Is(name, "left") || Is(name, "center") || Is(name, "right") || Is(name, "justify");
        if (!isAlignment && !Is(name, "p"))
            return false;
        // Text that goes on behind the end of a paragraph begins another one.
        if (closing || isAlignment)
            needsBreak_ = hasText_;
        else if (IsInBlock())
            Break();
        return true;
    }

    void HandleBlock(const YString& name, const YAttributeList& attributes, bool closing)
    {
        const bool isItem = Is(name, "li");
        // An end closes the innermost row, be it an item or a table row. Openings between cells or
        // beyond the depth limit are dropped.
        if (isItem || Is(name, "tr")) {
            if (closing && !rows_.empty())
                CloseRow();
            else if (!closing && IsInBlock() && rows_.size() < DeepestRow)
                OpenRow(isItem);
        } else if (Is(name, "td")) {
            if (!rows_.empty())
                closing ? CloseCell() : OpenCell();
        } else if (Is(name, "hline") && !closing && IsInBlock()) {
            BeginBlock();
            html_ += "<hr />";
        } else if (Is(name, "img") && !closing && IsInBlock()) {
            if (FindSortedByName(attributes, "icon") >= 0)
                WriteInline("the", false);
        }
    }

    // --- Text

    bool IsInBlock() const { return rows_.empty() || rows_.back().isInCell; }

    void WriteInline(const YString& html, bool isBlank)
    {
        // A blank at the start of a line is dropped before it can end an open list, so blanks
        // between items don't split the list.
        if (isBlank && (!hasText_ || needsBreak_))
            return;
        CloseList();
        if (needsBreak_)
            Break();
        OpenElements();
        html_ += html;
        hasText_ = true;
    }

    // Elements that are still wanted stay open across the break; the others are closed before it.
    void Break()
    {
        CloseList();
        CloseElements(CountKept(FindElements()));
        html_ += "<br />";
        needsBreak_ = false;
        hasText_ = false;
    }

    // A heading can't stand inside a font, and the innermost one counts. Nothing gets bolder than bold.
    std::vector<const Mark*> FindElements() const
    {
        // Marks b, l1, b give l1 and then b: the heading moves to the front and the repeated b is
        // left out. Comparing pointers is enough, as they point into one table.
        std::vector<const Mark*> elements;
        for (const Mark* const mark : marks_) {
            const bool isNew = std::find(elements.begin(), elements.end(), mark) == elements.end();
            if (mark->kind != Mark::Heading && *mark->element && isNew)
                elements.push_back(mark);
        }
        const auto heading =
            std::find_if(marks_.rbegin(), marks_.rend(), [](const Mark* mark) { return mark->kind == Mark::Heading; });
        if (heading != marks_.rend())
            elements.insert(elements.begin(), *heading);
        return elements;
    }

    // Length of the common beginning. With b and i open and b and name wanted it is 1: i is
    // closed, b stays, and the span for name is opened.
    size_t CountKept(const std::vector<const Mark*>& elements) const
    {
        const auto end = std::mismatch(elements.begin(), elements.end(), open_.begin(), open_.end()).first;
        return static_cast<size_t>(end - elements.begin());
    }

    void OpenElements()
    {
        const std::vector<const Mark*> elements = FindElements();
        CloseElements(CountKept(elements));
        while (open_.size() < elements.size()) {
            const Mark& mark = *elements[open_.size()];
            html_ += YString("<") + mark.element;
            if (*mark.style)
                html_ += YString(" class=\"") + mark.style + "\"";
            html_ += ">";
            open_.push_back(&mark);
        }
    }

    void CloseElements(size_t kept)
    {
        for (; open_.size() > kept; open_.pop_back())
            html_ += YString("</") + open_.back()->element + ">";
    }

    // --- Tables and lists

    void BeginBlock()
    {
        // The marks stay in force, so the next text opens their elements again inside the new cell
        // or item.
        CloseList();
        CloseElements(0);
        needsBreak_ = false;
        hasText_ = false;
    }

    // Means the innermost row, or the page outside rows. Ask again after rows_ changes, as the
    // reference may then point to a row that was moved or removed.
    bool& HasList() { return rows_.empty() ? hasList_ : rows_.back().hasList; }

    void CloseList()
    {
        if (!HasList())
            return;
        CloseElements(0);
        html_ += "</ul>";
        HasList() = false;
    }

    void OpenRow(bool isItem)
    {
        // An item that follows another goes into the list already open, while a table row gets a
        // table of its own.
        if (!isItem || !HasList()) {
            BeginBlock();
            html_ += isItem ? "<ul>" : "<table>";
            HasList() = isItem;
        }
        if (isItem)
            html_ += "<li>";
        else
            html_ += "<tr>";
        // Pushed last, since HasList above must refer to the level around the new row.
        rows_.push_back({.isItem = isItem, .isInCell = isItem});
    }

    void OpenCell()
    {
        if (rows_.back().isItem)
            return;
        CloseCell();
        html_ += "<td>";
        rows_.back().hasCell = true;
        rows_.back().isInCell = true;
    }

    void CloseCell()
    {
        if (!rows_.back().isInCell || rows_.back().isItem)
            return;
        BeginBlock();
        html_ += "</td>";
        rows_.back().isInCell = false;
    }

    void CloseRow()
    {
        const bool isItem = rows_.back().isItem;
        if (isItem) {
            // Needs the row still on the stack, as it closes a list nested in this item.
            BeginBlock();
            html_ += "</li>";
        } else {
            CloseCell();
            html_ += rows_.back().hasCell ? "</tr></table>" : "<td></td></tr></table>";
        }
        rows_.pop_back();
    }

    YString html_;
    std::vector<const Mark*> marks_; // of the markup
    std::vector<const Mark*> open_;  // in the page
    std::vector<Row> rows_;
    bool hasList_ = false;
    bool hasText_ = false;    // in this line
    bool needsBreak_ = false; // before the next text
    bool isDefining_ = false;
};

} // namespace

YString ConvertSTMLToHTML(const YString& text)
{
    try {
        // A failure throws away the half-made page together with the Writer, and the whole text is
        // encoded instead.
        return Writer().Convert(text);
    } catch (const YException&) {
        return EncodeEntities(text);
    }
}
