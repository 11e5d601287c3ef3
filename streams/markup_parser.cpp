/*
 * Reads markup from a line reader or a string and hands text and elements to a derived parser; the
 * other half checks names and turns characters into entities and back. Parse takes turns between
 * the text up to a "<" and the tag behind it, and a handler that answers true ends it. All reading
 * goes through one line and a position in it, and Fetch brings in the next line when that one is
 * used up. The reading methods that look for a word or a sign skip blanks first, so tags may be
 * spread over several lines.
 */
#include "streams/markup_parser.h"

#include "core/characters.h"
#include "core/sorted_names.h"
#include "streams/stream.h"
#include "streams/text_reader.h"

#include <algorithm>
#include <array>
#include <string>
#include <string_view>

namespace {

// The name stands without its "&" and ";", which EncodeEntities adds and DecodeEntities steps
// over.
struct Entity {
    char16_t character;
    std::u16string_view name;
};

// The names must be in lower case, since BeginsWithName lowers only the text it compares them
// with.
constexpr std::array<Entity, 6> Entities = {{
    {u'&', u"amp"},
    {u'<', u"lt"},
    {u'>', u"gt"},
    {u'\'', u"apos"},
    {u'"', u"quot"},
    {u'\n', u"#10"},
}};

// These characters end a word just as blanks do. "?" isn't one of them, so "?xml" is read as a
// single name.
bool IsSpecial(char16_t ch)
{
    return std::u16string_view(u"<>\"/!=").find(ch) != std::u16string_view::npos;
}

bool BeginsWithName(std::u16string_view text, std::u16string_view name)
{
    return text.size() >= name.size() &&
           std::equal(name.begin(), name.end(), text.begin(), [](char16_t a, char16_t b) { return a == LowerCase(b); });
}

// The entity whose name the text begins with. Other numbers than that of the line feed stay as they are written.
const Entity* FindEntity(std::u16string_view text)
{
    for (const Entity& entity : Entities) {
        if (BeginsWithName(text, entity.name)) {
            // "#10" is also the beginning of "#100". A further digit means another number, so
            // "&#100;" stays as it is while "&#10;" becomes a line feed.
            const bool isLongerNumber =
                entity.name[0] == '#' && text.size() > entity.name.size() && IsDigit(text[entity.name.size()]);
            return isLongerNumber ? nullptr : &entity;
        }
    }
    return nullptr;
}

// A half of a surrogate pair alone, which no encoding writes.
bool HasBrokenPair(const YString& text)
{
    bool isOpen = false;
    for (int i = 0; i < text.Length(); ++i) {
        const bool isFirst = text[i] >= 0xD800 && text[i] < 0xDC00;
        const bool isSecond = text[i] >= 0xDC00 && text[i] < 0xE000;
        // A second half must follow a first half and nothing else may. The one comparison catches
        // both a second half on its own and a first half followed by something else.
        if (isSecond != isOpen)
            return true;
        isOpen = isFirst;
    }
    // Still open here means that the text ends with a first half.
    return isOpen;
}

} // namespace

void YMLLimits::ThrowTooDeep()
{
    ThrowInvalidFileContents("Elements are nested too deeply.");
}

void YMLLimits::ThrowTooMany()
{
    ThrowInvalidFileContents("Too many elements and attributes.");
}

// A name that begins with "?" is passed on as a lone "?", which is refused. ReadElement would take
// such an element for an instruction and not deliver it.
void YMLLimits::CheckElementName(const YString& name)
{
    CheckAttributeName(name[0] == '?' ? "?" : name);
}

void YMLLimits::CheckAttributeName(const YString& name)
{
    constexpr char16_t ByteOrderMark = 0xFEFF; // readers drop it
    // A lone "?" can't be a name because ReadElement takes it for the end of a tag. Blanks and
    // special characters would split the name into several tokens.
    bool isName = !name.IsEmpty() && !(name == "?") && !HasBrokenPair(name);
    for (int i = 0; i < name.Length() && isName; ++i)
        isName = !IsBlank(name[i]) && !IsSpecial(name[i]) && name[i] != ByteOrderMark;
    if (!isName)
        ThrowInvalidFileContents("Invalid name of an element or attribute.");
}

// The line feed is encoded too, because ReadTextUntil would otherwise give it back as a space.
YString EncodeEntities(const YString& text)
{
    std::u16string encoded;
    for (int i = 0; i < text.Length(); ++i) {
        const char16_t ch = text[i];
        const Entity* found = nullptr;
        for (const Entity& entity : Entities) {
            if (entity.character == ch)
                found = &entity;
        }
        if (found)
            (encoded += '&').append(found->name) += ';';
        else
            encoded += ch;
    }
    return YString::InitFromUTF16(encoded);
}

// What has been decoded isn't looked at again, so "&amp;lt;" becomes "&lt;" and not "<". An "&"
// that begins no known entity is copied like other characters.
YString DecodeEntities(const YString& text)
{
    if (text.Find('&') < 0)
        return text;
    const std::u16string encoded = text.ToStdU16String();
    std::u16string decoded;
    for (size_t i = 0; i < encoded.size();) {
        const Entity* entity = nullptr;
        if (encoded[i] == '&')
            entity = FindEntity(std::u16string_view(encoded).substr(i + 1));
        if (entity) {
            decoded += entity->character;
            // The 2 covers the "&" and the character behind the name: "&lt;" moves on by 2 + 2 =
            // 4.
            i += entity->name.size() + 2;
        } else {
            decoded += encoded[i++];
        }
    }
    return YString::InitFromUTF16(decoded);
}

// Makes sure that a character stands at the position; false at the end of the input.
bool YMLInput::Fetch()
{
    // This is a loop because an empty line has no character to offer either. Without a reader, the
    // string given at the start is the only line.
    while (position_ >= line_.Length()) {
        if (!reader_ || !reader_->ReadLine(line_)) {
            // With an empty line and position 0, SkipBlanks reports no skipped blanks when it is
            // called again after the end.
            line_.Clear();
            position_ = 0;
            ended_ = true;
            return false;
        }
        position_ = 0;
    }
    return true;
}

// Stops at a character or at the end; answers whether it skipped anything.
bool YMLInput::SkipBlanks()
{
    // A position behind the last character of a line means that a line end is being passed, which
    // counts as a blank. At position 0 nothing has been read from the line, so there is none.
    bool skipped = position_ > 0 && position_ >= line_.Length();
    while (Fetch() && IsBlank(line_[position_])) {
        ++position_;
        skipped = true;
    }
    return skipped;
}

YString YMLInput::ReadToken()
{
    SkipBlanks();
    if (ended_)
        return {};
    const int start = position_;
    // The special character stays in place so that ReadSpecial can take it next.
    if (IsSpecial(line_[start]))
        return YString::FromCharacter(line_[start]);
    while (position_ < line_.Length() && !IsBlank(line_[position_]) && !IsSpecial(line_[position_]))
        ++position_;
    return line_.Mid(start, position_ - start);
}

// Zero also stands for the end of the input. An ordinary character isn't consumed, so ReadToken
// can read the word that begins with it.
char16_t YMLInput::ReadSpecial()
{
    SkipBlanks();
    return !ended_ && IsSpecial(line_[position_]) ? line_[position_++] : u'\0';
}

char16_t YMLInput::ReadNonBlank()
{
    SkipBlanks();
    return ended_ ? u'\0' : line_[position_++];
}

bool YMLInput::Skip(char16_t ch)
{
    SkipBlanks();
    if (ended_ || line_[position_] != ch)
        return false;
    ++position_;
    return true;
}

// Answers whether the delimiter was there.
bool YMLInput::ReadCollapsed(char16_t delimiter, YString& text)
{
    for (;;) {
        const bool skipped = SkipBlanks();
        // Blanks right before the end of the input add no space, since this comes before the space
        // is appended.
        if (ended_)
            return false;
        const int start = position_;
        // With "<" as delimiter, "a  b <" gives "a b ": the run before the delimiter leaves its
        // space as well. Blanks between two tags therefore arrive as a text of one space.
        if (skipped || (!text.IsEmpty() && line_[start] != delimiter))
            text.Append(u' ');
        while (position_ < line_.Length() && !IsBlank(line_[position_]) && line_[position_] != delimiter)
            ++position_;
        text.Append(line_.Mid(start, position_ - start));
        if (position_ < line_.Length() && line_[position_] == delimiter) {
            ++position_;
            return true;
        }
    }
}

YString YMLInput::ReadTextUntil(char16_t delimiter)
{
    YString text;
    ReadCollapsed(delimiter, text);
    return text;
}

YString YMLInput::ReadUntilChar(char16_t delimiter, bool collapse)
{
    YString text;
    // An input with nothing left gives an empty text. Only one that ends after at least one more
    // character fails.
    if (!Fetch())
        return text;
    if (collapse) {
        if (!ReadCollapsed(delimiter, text))
            ThrowInvalidFileContents("No ending delimiter found.");
        return text;
    }
    // Nothing is changed within a line, and nothing is put between the pieces of two lines.
    while (Fetch()) {
        const int end = line_.Find(delimiter, position_);
        text.Append(line_.Mid(position_, (end < 0 ? line_.Length() : end) - position_));
        position_ = end < 0 ? line_.Length() : end + 1;
        if (end >= 0)
            return text;
    }
    ThrowInvalidFileContents("No ending delimiter found.");
}

// The words of the line from the position to the end, each behind a space.
void YMLInput::AppendWords(int end, YString& text)
{
    while (position_ < end) {
        const int start = position_;
        while (position_ < end && !IsBlank(line_[position_]))
            ++position_;
        // If the stretch begins with blanks, the first round finds no word and adds no space.
        // Words of a later line get their space here too, because the text isn't empty by then.
        if (!text.IsEmpty() && position_ > start)
            text.Append(u' ');
        text.Append(line_.Mid(start, position_ - start));
        while (position_ < end && IsBlank(line_[position_]))
            ++position_;
    }
}

YString YMLInput::ReadUntilString(const YString& terminator)
{
    YString text;
    if (!Fetch())
        return text;
    do {
        // The search covers one line at a time, so the terminator has to stand whole in a line.
        // Upper and lower case are alike.
        const int found = line_.FindNoCase(terminator, position_);
        AppendWords(found < 0 ? line_.Length() : found, text);
        if (found >= 0) {
            position_ = found + terminator.Length();
            return text;
        }
    } while (Fetch());
    ThrowInvalidFileContents("No ending delimiter found.");
}

void YMLInput::SetEncoding(const YString& name)
{
    if (reader_)
        reader_->SetEncoding(name);
}

bool YMLParser::Parse(YMLInput& input)
{
    // The flag turns true once a first tag has been read. A handler that stops at the text before
    // it makes the answer false.
    for (bool hasTags = false;; hasTags = true) {
        const YString text = DecodeEntities(input.ReadTextUntil('<'));
        if (!text.IsEmpty() && OnText(text))
            return hasTags;
        // The end is checked after the text, so that text behind the last tag is still delivered.
        if (input.HasEnded())
            return hasTags;
        if (ReadTag(input))
            return true;
    }
}

// What follows a "<"; answers whether to stop.
bool YMLParser::ReadTag(YMLInput& input)
{
    switch (input.ReadSpecial()) {
    // No special character follows, so this is the name of an element, or the end of the input, on
    // which ReadElement throws.
    case 0:
        return ReadElement(input);
    case '/': {
        const YString name = input.ReadToken();
        if (input.ReadSpecial() != '>')
            ThrowInvalidFileContents("Invalid closing element syntax.");
        YAttributeList none;
        return OnElement(name, none, true);
    }
    case '!':
        ReadDeclaration(input);
        return false;
    // For something like "<>" or "<=" the two characters are dropped and reading goes on with
    // text.
    default:
        return false;
    }
}

// Comments and document types are passed over; the text of a CDATA section is text.
void YMLParser::ReadDeclaration(YMLInput& input)
{
    switch (input.ReadNonBlank()) {
    case '-':
        input.ReadUntilString("-->");
        break;
    case '[': {
        const YString kind = input.ReadTextUntil('[');
        YString text = input.ReadUntilString("]]>");
        text.Trim();
        // This text isn't decoded, so "&lt;" in a CDATA section stays as written. Its runs of
        // white space have become single spaces.
        if (YString::CompareNoCase(kind, "CDATA") == 0 && !text.IsEmpty())
            OnText(text);
        break;
    }
    default:
        input.ReadUntilChar('>', true);
    }
}

bool YMLParser::ReadElement(YMLInput& input)
{
    const YString name = input.ReadToken();
    if (name.IsEmpty())
        ThrowInvalidFileContents("No element name found.");

    const bool isInstruction = name[0] == '?';
    // Counting goes on in a copy, which is stored only for elements that are delivered; an
    // instruction leaves count_ as it was. An element with three attributes adds 4. The limit is
    // checked before each attribute is stored, so one huge tag can't exceed it.
    int count = count_;
    const auto countOne = [&] {
        if (++count > YMLLimits::Count)
            YMLLimits::ThrowTooMany();
    };
    countOne();
    YAttributeList attributes;
    bool isEmpty = false;  // closed in its own tag
    bool isClosed = false; // the tag only closes it
    // At the end of the input ReadSpecial gives zero and ReadToken an empty name, and the missing
    // "=" then throws, so the loop can't run on forever.
    for (char16_t special; (special = input.ReadSpecial()) != '>';) {
        if (special == '/') {
            if (input.ReadSpecial() != '>')
                ThrowInvalidFileContents("Invalid element finishing sequence.");
            isEmpty = true;
            break;
        }
        if (special)
            ThrowInvalidFileContents("Special character found where attribute expected.");
        const YString attribute = input.ReadToken();
        if (attribute == "?") {
            if (input.ReadSpecial() != '>')
                ThrowInvalidFileContents("Invalid special element sequence.");
            isClosed = true;
            break;
        }
        // An attribute needs a value: in "<a b>" the ">" stands where "=" is expected.
        if (input.ReadSpecial() != '=')
            ThrowInvalidFileContents("Invalid character found where attribute expected.");
        countOne();
        YString value;
        // Single quotes enclose a value only in instructions. Elsewhere they are ordinary
        // characters of a word.
        if (isInstruction && input.Skip('\''))
            value = input.ReadUntilChar('\'', false);
        else
            value = input.ReadSpecial() == '"' ? input.ReadUntilChar('"', false) : input.ReadToken();
        // Decoding comes after the closing quote has been found, so a "&quot;" within the value
        // doesn't end it.
        attributes.Add(std::make_unique<YAttribute>(YAttribute{attribute, DecodeEntities(value)}));
    }
    // FindSortedByName below relies on this order, and the handlers receive the attributes in it.
    attributes.SortAdded();

    if (isInstruction) {
        const int encoding = FindSortedByName(attributes, "encoding");
        if (encoding >= 0)
            input.SetEncoding(attributes[encoding]->value);
        return false;
    }
    count_ = count;
    // "<b/>" calls OnElement first with false and then with true, both times with the same list.
    // If the first call stops, the second isn't made. "<b ?>" makes only the closing call.
    if (isEmpty && OnElement(name, attributes, false))
        return true;
    return OnElement(name, attributes, isEmpty || isClosed);
}
