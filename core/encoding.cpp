#include "core/encoding.h"

#include "core/code_pages.h"
#include "core/exception.h"
#include "core/format.h"
#include "core/utf8.h"
#include "streams/stream.h"
#include "streams/text_reader.h"
#include "streams/text_writer.h"

#include <string>

namespace YEncoding {
namespace {

// What all codecs do alike. A Kind has a name and makes a decoder, which is fed bytes, and an encoder, which is fed
// characters; both pass on what is complete.
template<class Kind>
class CodecOf final : public Codec {
public:
    constexpr explicit CodecOf(Kind kind = Kind()) : kind_(kind) {}

    YString GetName() const override { return kind_.GetName(); }

    YString Decode(std::string_view bytes) const override
    {
        std::u16string characters;
        characters.reserve(bytes.size());
        bool ended = false;
        auto decoder = kind_.MakeDecoder();
        for (size_t i = 0; i < bytes.size() && !ended; ++i) {
            decoder.Feed(static_cast<uint8_t>(bytes[i]), [&](char16_t ch) {
                ended = ch == 0;
                if (!ended)
                    characters.push_back(ch);
            });
        }
        return YString::InitFromUTF16(characters);
    }

    YSharedBufferPtr Encode(const YString& text, bool terminated) const override
    {
        std::string bytes;
        auto encoder = kind_.MakeEncoder();
        const auto put = [&](uint8_t byte) { bytes.push_back(static_cast<char>(byte)); };
        for (int i = 0; i < text.Length(); ++i)
            encoder.Feed(kind_.ForBuffer(text[i]), put);
        if (terminated)
            encoder.Feed(0, put);
        return {bytes.data(), static_cast<int64_t>(bytes.size())};
    }

    void ReadHeader(YStream& stream) const override { kind_.ReadHeader(stream); }
    void WriteHeader(YStream& stream) const override { kind_.WriteHeader(stream); }

    bool ReadLine(YTextReader& reader, YString& line) const override
    {
        std::u16string characters;
        bool ended = false;
        const auto put = [&](char16_t ch) {
            if (ch == '\n' || ch == 0)
                ended = true;
            else if (ch != '\r')
                characters.push_back(ch);
        };
        auto decoder = kind_.MakeDecoder();
        for (;;) {
            if constexpr (requires { decoder.IsBetweenCharacters(); }) {
                if (decoder.IsBetweenCharacters())
                    reader.ReadPlainCharacters(characters);
            }
            const int byte = reader.ReadByte();
            if (byte < 0)
                break;
            decoder.Feed(static_cast<uint8_t>(byte), put);
            if (ended)
                break;
        }
        line = YString::InitFromUTF16(characters);
        return ended || !line.IsEmpty();
    }

    void Write(YBufferedWriter& writer, const YString& text) const override
    {
        auto encoder = kind_.MakeEncoder();
        for (int i = 0; i < text.Length(); ++i)
            encoder.Feed(text[i], [&](uint8_t byte) { writer.Put(byte); });
    }

private:
    Kind kind_;
};

struct AnyKind {
    void ReadHeader(YStream&) const {}
    void WriteHeader(YStream&) const {}
    // A whole text may be encoded more gently than one that is written to a stream.
    char16_t ForBuffer(char16_t ch) const { return ch; }
};

struct ASCII : AnyKind {
    struct Decoder {
        template<class Put>
        void Feed(uint8_t byte, Put&& put)
        {
            put(static_cast<char16_t>(static_cast<int8_t>(byte)));
        }
    };
    struct Encoder {
        template<class Put>
        void Feed(char16_t ch, Put&& put)
        {
            put(static_cast<uint8_t>(ch));
        }
    };
    YString GetName() const { return "ascii"; }
    char16_t ForBuffer(char16_t ch) const { return BaseLetter(ch); }
    Decoder MakeDecoder() const { return {}; }
    Encoder MakeEncoder() const { return {}; }
};

struct UTF8 : AnyKind {
    YString GetName() const { return "utf8"; }
    YUTF8Decoder MakeDecoder() const { return {}; }
    YUTF8Encoder MakeEncoder() const { return {}; }
};

struct UTF16 : AnyKind {
    struct Decoder {
        template<class Put>
        void Feed(uint8_t byte, Put&& put)
        {
            if (low < 0) {
                low = byte;
                return;
            }
            put(static_cast<char16_t>(low | byte << 8));
            low = -1;
        }
        int low = -1;
    };
    struct Encoder {
        template<class Put>
        void Feed(char16_t ch, Put&& put)
        {
            put(static_cast<uint8_t>(ch));
            put(static_cast<uint8_t>(ch >> 8));
        }
    };
    YString GetName() const { return "utf16"; }
    void ReadHeader(YStream& stream) const
    {
        uint8_t mark[2];
        stream.ReadExact(mark, 2);
        if (mark[0] != 0xFF || mark[1] != 0xFE)
            throw YException(Translate("Invalid UTF8 header."));
    }
    void WriteHeader(YStream& stream) const { stream.Write("\xFF\xFE", 2); }
    Decoder MakeDecoder() const { return {}; }
    Encoder MakeEncoder() const { return {}; }
};

struct Table : AnyKind {
    constexpr explicit Table(const YCodePage* page = nullptr) : page(page) {}
    struct Decoder {
        template<class Put>
        void Feed(uint8_t byte, Put&& put)
        {
            put(page.Decode(byte));
        }
        const YCodePage& page;
    };
    struct Encoder {
        template<class Put>
        void Feed(char16_t ch, Put&& put)
        {
            if (const int byte = page.FindByte(ch); byte >= 0)
                put(static_cast<uint8_t>(byte));
        }
        const YCodePage& page;
    };
    YString GetName() const { return page->GetName(); }
    Decoder MakeDecoder() const { return {*page}; }
    Encoder MakeEncoder() const { return {*page}; }
    const YCodePage* page;
};

constexpr CodecOf<ASCII> TheASCIICodec;
constexpr CodecOf<UTF8> TheUTF8Codec;
constexpr CodecOf<UTF16> TheUTF16Codec;

const Codec* FindTableCodec(const YString& name)
{
    static const CodecOf<Table>* const codecs = [] {
        auto* made = new CodecOf<Table>[CodePageCount];
        for (int i = 0; i < CodePageCount; ++i)
            made[i] = CodecOf<Table>(Table(&GetCodePage(i)));
        return made;
    }();
    for (int i = 0; i < CodePageCount; ++i) {
        if (GetCodePage(i).HasName(name))
            return &codecs[i];
    }
    return nullptr;
}

} // namespace

const Codec& GetCodec(const YString& name)
{
    const auto isNamed = [&](const char* candidate) { return YString::CompareNoCase(name, candidate) == 0; };
    if (name.IsEmpty())
        return TheASCIICodec;
    if (isNamed("utf8") || isNamed("utf-8"))
        return TheUTF8Codec;
    if (isNamed("utf16") || isNamed("utf-16"))
        return TheUTF16Codec;
    if (const Codec* codec = FindTableCodec(name))
        return *codec;
    throw YException(Format(Translate("No codec found for encoding {0}."), name));
}

} // namespace YEncoding
