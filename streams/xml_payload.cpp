/*
 * Carries binary data and whole documents in the text of an item, and blends two trees. Writing
 * ends in WriteHexData, where bytes pass through an optional deflating layer into hexadecimal
 * digits; the readers stack the same layers the other way round. Documents take a detour through a
 * memory stream. RandomMix uses none of this and works on the trees alone.
 */
#include "core/buffer.h"
#include "core/exception.h"
#include "core/random.h"
#include "streams/document_inflater.h"
#include "streams/hex_stream.h"
#include "streams/memory_stream.h"
#include "streams/xml_item.h"
#include "streams/zlib_stream.h"

void YXMLItem::SetHexData(const void* data, int count, bool compressed)
{
    YMemoryStream stream(YSharedBufferPtr::Borrow(data, count));
    WriteHexData(stream, compressed);
}

void YXMLItem::GetHexData(void* data, int count, bool compressed) const
{
    YMemoryStream digits(text_.ToUTF8(false));
    YHexaStream bytes(digits);
    if (!compressed)
        bytes.Read(data, count);
    else if (YZLibStream(bytes, YZLibStream::Direction::Decompress).Read(data, count) < count)
        throw YException("Value doesn't have correct format.");
}

void YXMLItem::WriteHexData(YStream& stream, bool compressed)
{
    if (!compressed) {
        text_ = stream.ReadAllAsHex(true);
        return;
    }
    // SetHexDocument hands over a stream that it has just written, so copying has to go back to
    // the beginning first.
    stream.Seek(0, YStream::FromBeginning);
    YMemoryStream digits;
    YHexaStream bytes(digits);
    YZLibStream deflated(bytes, YZLibStream::Direction::Compress);
    stream.CopyTo(deflated);
    // The digits are complete only when the compressed data has its end, so this comes before the
    // buffer is taken.
    deflated.Terminate();
    digits.Compact();
    text_ = YString::InitFromBytes(digits.GetSharedBuffer().Bytes());
}

void YXMLItem::ReadHexData(YStream& stream, bool compressed) const
{
    const int64_t start = stream.GetPosition();
    YMemoryStream digits(text_.ToUTF8(false));
    YHexaStream bytes(digits);
    if (compressed)
        YDocumentInflater(bytes).CopyTo(stream);
    else
        bytes.CopyTo(stream);
    // Goes back to the position found on entry rather than to 0, so a stream that already held
    // something works too.
    stream.Seek(start, YStream::FromBeginning);
}

void YXMLItem::SetHexDocument(const YXMLItem& document, bool compressed)
{
    YMemoryStream stream;
    document.Save(stream);
    WriteHexData(stream, compressed);
}

void YXMLItem::GetHexDocument(YXMLItem& document, bool compressed) const
{
    YMemoryStream stream;
    ReadHexData(stream, compressed);
    document.Load(stream);
}

namespace {

bool TossCoin()
{
    return DrawRandom() & 1;
}

} // namespace

// The order of the draws belongs to the result: the same random state gives the same blend.
void YXMLItem::RandomMix(YXMLItem& other)
{
    if (TossCoin())
        text_ = other.text_;

    for (int i = 0; i < subItems_.Count(); ++i) {
        YXMLItem& child = *subItems_[i];
        YXMLItem* partner = other.FindSubItem(child.name_);
        if (!partner)
            continue;
        // A remainder of 0 keeps the child as it is, 1 replaces it with a copy of the partner, and
        // 2 to 7 blend the two further down.
        const int choice = DrawRandom() % 8;
        if (choice == 1)
            child = *partner;
        else if (choice > 1)
            child.RandomMix(*partner);
        // A partner is used once: the next child of the same name meets the next item of that
        // name, and the loop below sees just those without a counterpart here.
        partner->DeleteFromParent();
    }
    for (int i = 0; i < other.subItems_.Count(); ++i) {
        if (TossCoin())
            AddSubItem(std::make_unique<YXMLItem>(*other.subItems_[i]));
    }
    for (int i = 0; i < other.attributes_.Count(); ++i) {
        if (TossCoin())
            SetAttribute(other.attributes_[i]->name, other.attributes_[i]->value);
    }
}
