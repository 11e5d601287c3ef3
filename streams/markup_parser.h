#pragma once

#include "streams/xml_item.h"

class YTextReader;

// What the reader refuses, the writer refuses as well: else a file that was saved could never be loaded again.
namespace YMLLimits {
// Whoever walks a document calls himself for each level.
constexpr int Depth = 1000;
// Of elements and attributes together. Each may be written in four characters and costs a hundred bytes.
constexpr int Count = 2'000'000;
[[noreturn]] void ThrowTooDeep();
[[noreturn]] void ThrowTooMany();
// Both throw unless the name is read as it is written.
void CheckElementName(const YString& name);
void CheckAttributeName(const YString& name);
} // namespace YMLLimits

// Characters for the parser, line by line. The end of a line counts as white space; no word crosses it.
class YMLInput {
public:
    explicit YMLInput(YTextReader& reader) : reader_(&reader) {}
    explicit YMLInput(const YString& text) : line_(text) {}

    bool HasEnded() const { return ended_; }
    // A word, or the special character (< > " / ! =) that stands next, which isn't consumed. Empty at the end.
    YString ReadToken();
    // Zero when the next character isn't special.
    char16_t ReadSpecial();
    char16_t ReadNonBlank();
    // Takes the character when it is the next one that isn't blank.
    bool Skip(char16_t ch);
    // Each run of white space becomes one space. The end of the input counts as the delimiter.
    YString ReadTextUntil(char16_t delimiter);
    // These fail when the input ends first.
    YString ReadUntilChar(char16_t delimiter, bool collapse);
    YString ReadUntilString(const YString& terminator);
    void SetEncoding(const YString& name);

private:
    bool Fetch();
    bool SkipBlanks();
    bool ReadCollapsed(char16_t delimiter, YString& text);
    void AppendWords(int end, YString& text);

    YTextReader* reader_ = nullptr;
    YString line_;
    int position_ = 0;
    bool ended_ = false;
};

// Reads XML and the markup of styled texts, and forgives much: see what derives from it for what it delivers.
class YMLParser {
public:
    virtual ~YMLParser() = default;
    // False when there was no tag at all.
    bool Parse(YMLInput& input);

protected:
    // Each answers whether to stop. An element that is closed in its own tag arrives twice, first to open it.
    virtual bool OnElement(const YString& name, YAttributeList& attributes, bool closing) = 0;
    virtual bool OnText(const YString&) { return false; }

private:
    bool ReadTag(YMLInput& input);
    bool ReadElement(YMLInput& input);
    void ReadDeclaration(YMLInput& input);

    int count_ = 0; // elements and attributes
};

// & < > ' " and the line feed as entities, and back.
YString EncodeEntities(const YString& text);
YString DecodeEntities(const YString& text);
