/*
 * Declares the reader that builds items straight into a container supplied by its owner, with the
 * parser's callbacks kept private. Besides the document it keeps only what is open at the moment:
 * looks, rows, the paragraph, and the tag sets recorded so far. The document is held by reference
 * and must outlive the reader.
 */
#pragma once

#include "richtext/stml_paragraph.h"
#include "richtext/stml_table.h"
#include "streams/markup_parser.h"

// Builds a document from its markup. Tags needn't be closed in order, or at all.
class YSTMLReader final : private YMLParser {
public:
    YSTMLReader(YSTMLContainer& document, bool isSingleLine) : document_(document), isSingleLine_(isSingleLine) {}

    // Throws when the text is no markup.
    void Read(const YString& text);

private:
    using Attributes = std::vector<YAttribute>;
    // Owns copies of the name and attributes, so that a tag set can replay it long after it was
    // parsed.
    struct Tag {
        YString name;
        Attributes attributes;
        bool isClosing;
    };
    struct TagSet {
        YString name;
        std::vector<Tag> tags;
    };
    // Both pointers are borrowed: the items belong to the document's tree.
    struct OpenRow {
        YSTMLTableRow* row;
        YSTMLContainer* container; // that holds it
    };

    bool OnElement(const YString& name, YAttributeList& attributes, bool closing) override;
    bool OnText(const YString& text) override;

    void Handle(const Tag& tag);
    bool HandleTagSet(const Tag& tag);
    bool HandleLook(const Tag& tag);
    bool HandleParagraph(const Tag& tag);
    bool HandleTable(const Tag& tag);
    bool HandleObject(const Tag& tag);
    void Replay(const Tag& tag);

    void StartParagraph();
    void StartRun();
    void OpenTableRow(const Tag& tag);
    void OpenCell(const Tag& tag);
    void OpenListItem(const Tag& tag);
    YSTMLTableCell& AddCell();
    void CloseRow();

    YSTMLContainer& document_;
    bool isSingleLine_;

    // The last entry of each stack is in force; an empty one means the default look.
    std::vector<YStdFont> fonts_;
    std::vector<YStdColor> colors_;
    std::vector<uint8_t> alphas_;
    int highlights_ = 0;
    YSTMLParagraph::Alignment alignment_ = YSTMLParagraph::Alignment::Justify;

    YSTMLContainer* container_ = nullptr; // null between the cells of a row
    // Null when the next text has to start a paragraph of its own.
    YSTMLParagraph* paragraph_ = nullptr;
    std::vector<OpenRow> rows_;

    std::vector<TagSet> tagSets_;
    bool isRecording_ = false;
    int replayDepth_ = 0;
    int replayedTags_ = 0;
};
