/*
 * Turns markup from a stream, a string or the clipboard into a tree of items. XMLParser receives
 * tags and text from its base class and keeps the innermost open element in head_, going down on
 * an opening tag and up on a closing one. Load fills a separate item and exchanges contents at the
 * end, so that an exception leaves the target alone. LoadMaybeCompressed tries inflating first and
 * falls back to plain reading from the same position.
 */
#include "core/buffer.h"
#include "core/clipboard.h"
#include "core/format.h"
#include "streams/document_inflater.h"
#include "streams/markup_parser.h"
#include "streams/memory_stream.h"
#include "streams/text_reader.h"
#include "streams/xml_item.h"

#include <utility>

namespace {

// Builds the items of a document; an element that isn't closed at the end still counts.
class XMLParser : public YMLParser {
public:
    explicit XMLParser(YXMLItem& root) : root_(root) {}
    bool HasOpenElements() const { return head_; }

protected:
    bool OnElement(const YString& name, YAttributeList& attributes, bool closing) override
    {
        return closing ? Close(name) : Open(name, attributes);
    }

    bool OnText(const YString& text) override
    {
        YString trimmed = text;
        trimmed.Trim();
        if (trimmed.IsEmpty())
            return false;
        // No element is open ahead of the root, so text other than blanks is an error there.
        if (!head_)
            throw YException(Translate("Text outside of any element."));
        head_->AppendText(trimmed);
        return false;
    }

private:
    bool Open(const YString& name, YAttributeList& attributes)
    {
        // The root counts as 1, so as many elements as the limit says may be open at once.
        if (++depth_ > YMLLimits::Depth)
            YMLLimits::ThrowTooDeep();
        YMLLimits::CheckElementName(name);
        for (int i = 0; i < attributes.Count(); ++i)
            YMLLimits::CheckAttributeName(attributes[i]->name);
        if (head_) {
            head_ = &head_->AddSubItem(name);
        } else {
            // The first element is the root itself and replaces the name that Load gave it.
            head_ = &root_;
            root_.SetName(name);
        }
        head_->TakeAttributes(std::move(attributes));
        return false;
    }

    bool Close(const YString& name)
    {
        // Case doesn't matter: a closing ITEM ends an element opened as item. With no open element
        // any closing tag is refused.
        if (!head_ || YString::CompareNoCase(head_->GetName(), name) != 0)
            ThrowInvalidFileContents("Invalid closing element name.");
        --depth_;
        head_ = head_ == &root_ ? nullptr : head_->GetParent();
        // True when the tag closed the root; other tags, and text, answer false.
        return !head_;
    }

    YXMLItem& root_;
    YXMLItem* head_ = nullptr;
    int depth_ = 0;
};

// Nothing when the stream isn't compressed, or breaks off.
YXMLItem::Extent LoadCompressed(YXMLItem& item, YStream& stream)
{
    try {
        YDocumentInflater inflated(stream);
        const YXMLItem::Extent extent = item.Load(inflated);
        // The checksum stands behind the last element.
        char rest[1024];
        // A block that comes back short marks the end. An exception on the way makes the answer
        // Nothing, even though the item has been filled by then.
        while (inflated.Read(rest, sizeof rest) == sizeof rest) {
        }
        return extent;
    } catch (const YException&) {
        return YXMLItem::Extent::Nothing;
    }
}

} // namespace

YXMLItem::Extent YXMLItem::Load(YStream& stream)
{
    YXMLItem loaded(name_);
    YTextReader reader(stream, "utf-8", 1 << 14);
    YMLInput input(reader);
    XMLParser parser(loaded);
    const bool hasTags = parser.Parse(input);
    if (hasTags && loaded.name_.IsEmpty())
        throw YException(Translate("The XML does not contain any elements."));
    // Stands ahead of the test for tags, so a stream without any still replaces the old contents.
    ExchangeContents(loaded);
    if (!hasTags)
        return Extent::Nothing;
    return parser.HasOpenElements() ? Extent::Beginning : Extent::Whole;
}

YXMLItem::Extent YXMLItem::LoadMaybeCompressed(YStream& stream)
{
    const int64_t start = stream.GetPosition();
    // An attempt can fail after part of the tree was built, so it gets an item of its own.
    YXMLItem loaded(name_);
    if (const Extent extent = LoadCompressed(loaded, stream); extent != Extent::Nothing) {
        ExchangeContents(loaded);
        return extent;
    }
    stream.Seek(start, YStream::FromBeginning);
    return Load(stream);
}

void YXMLItem::LoadFromString(const YString& text)
{
    YMemoryStream stream(text.ToUTF8(false));
    Load(stream);
}

void YXMLItem::LoadFromClipboard(uint32_t format)
{
    YMemoryStream stream;
    YClipboard::GetStream(format, stream);
    Load(stream);
}
