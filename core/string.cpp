/*
 * Implements the text type on two kinds of storage: a literal read in place, or a counted heap
 * block with its characters right behind the header. Copies share the block. Writing goes through
 * Reserve, which gives the text a block of its own, and insertions open a gap there before filling
 * it. Methods that rewrite much of a text build a second one and move it in. Searches that ignore
 * case lower the needle once and the text as they go.
 */
#include "core/string.h"

#include "core/buffer.h"
#include "core/char_filter.h"
#include "core/characters.h"
#include "core/containers.h"
#include "core/utf8.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <new>
#include <ostream>

namespace {

constexpr int NoLimit = 2147483647;

constexpr char16_t Widened(char ch)
{
    // A byte 0xE9 becomes 0xFFE9, as in operator[], so a literal reads the same after it is copied
    // into a block.
    return static_cast<char16_t>(static_cast<signed char>(ch));
}
constexpr bool IsBlankOrDigit(char16_t ch)
{
    return IsBlank(ch) || IsDigit(ch);
}

template<class Condition>
void TrimLeftIf(YString& text, Condition condition)
{
    int count = 0;
    while (count < text.Length() && condition(text[count]))
        ++count;
    // One Delete for the whole run moves the rest once. With a count of 0 it returns before
    // Reserve, so an untouched text stays a literal or shared.
    text.Delete(0, count);
}

template<class Condition>
void TrimRightIf(YString& text, Condition condition)
{
    int length = text.Length();
    while (length > 0 && condition(text[length - 1]))
        --length;
    text.Delete(length, text.Length() - length);
}

template<class Condition>
void RemoveIf(YString& text, Condition condition)
{
    YString kept;
    for (int i = 0; i < text.Length(); ++i) {
        if (!condition(text[i]))
            kept.Append(text[i]);
    }
    // Without a removal the text keeps its storage, shared or literal.
    if (kept.Length() != text.Length())
        text = std::move(kept);
}

template<class Map>
YString Mapped(const YString& text, Map map)
{
    YString result;
    // One more for the zero at the end; the sum is 64 bits wide so that it can't overflow.
    result.Reserve(text.Length() + int64_t{1});
    for (int i = 0; i < text.Length(); ++i)
        result.Append(map(text[i]));
    return result;
}

// The needle is in lower case.
int FindLowered(const YString& text, const YString& needle, int start)
{
    const int length = needle.Length();
    // An empty needle counts as not found. ReplaceAll and SplitNoCase rely on this: a match of
    // length 0 would keep them at the same place for ever.
    if (length == 0)
        return -1;
    for (int i = start; i <= text.Length() - length; ++i) {
        int same = 0;
        while (same < length && needle[same] == LowerCase(text[i + same]))
            ++same;
        if (same == length)
            return i;
    }
    return -1;
}

} // namespace

YString::YString(const YString& other) noexcept : literal_(other.literal_), block_(other.block_), length_(other.length_)
{
    // Relaxed is enough, as other already holds a reference and the block can't go meanwhile.
    if (block_)
        block_->references.fetch_add(1, std::memory_order_relaxed);
}

YString::YString(YString&& other) noexcept : literal_(other.literal_), block_(other.block_), length_(other.length_)
{
    // The source has to forget the block, or its destructor would give back a reference it no
    // longer owns.
    other.literal_ = "";
    other.block_ = nullptr;
    other.length_ = 0;
}

YString& YString::operator=(const YString& other) noexcept
{
    // The copy takes its reference before the old block is let go, so assigning a text to itself
    // works. After the swap, the copy's destructor releases the old block.
    YString copy(other);
    return *this = std::move(copy);
}

YString& YString::operator=(YString&& other) noexcept
{
    // The old contents pass to other and are released when it is destroyed or assigned to.
    std::swap(literal_, other.literal_);
    std::swap(block_, other.block_);
    std::swap(length_, other.length_);
    return *this;
}

void YString::ReleaseBlock()
{
    // Whoever brings the count to 0 frees the block. The ordering makes the other owners' accesses
    // finish before that.
    if (block_->references.fetch_sub(1, std::memory_order_acq_rel) == 1)
        std::free(block_);
    block_ = nullptr;
}

YString YString::InitFromCString(const char* text)
{
    return text ? InitFromBytes(text) : YString();
}

YString YString::InitFromBytes(std::string_view bytes)
{
    YString result;
    result.Reserve(static_cast<int64_t>(bytes.size()) + 1);
    // The text ends at the first zero byte. Without one, find gives npos and substr keeps all
    // bytes.
    for (const char byte : bytes.substr(0, bytes.find('\0')))
        result.Append(Widened(byte));
    return result;
}

YString YString::InitFromUTF16(const char16_t* text)
{
    return text ? InitFromUTF16(std::u16string_view(text)) : YString();
}

YString YString::InitFromUTF16(std::u16string_view text)
{
    // The length and the zero behind it must together fit an int.
    if (text.size() >= static_cast<size_t>(NoLimit))
        ThrowOutOfMemory();
    YString result;
    result.AppendCharacters(text.data(), static_cast<int>(text.size()));
    return result;
}

YString YString::FromUTF8(std::string_view bytes)
{
    YString result;
    result.Reserve(static_cast<int64_t>(bytes.size()) + 1);
    const auto append = [&](char16_t ch) {
        // Zero characters are left out, so the text holds none before its end.
        if (ch)
            result.Append(ch);
    };
    YUTF8Decoder decoder;
    for (const char byte : bytes) {
        decoder.Feed(static_cast<uint8_t>(byte), append);
        // The decoder gets the zero byte too before the loop ends.
        if (!byte)
            break;
    }
    return result;
}

YString YString::FromCharacter(char16_t ch)
{
    YString result;
    result.Append(ch);
    return result;
}

void YString::Clear()
{
    *this = YString();
}

void YString::Reserve(int64_t n)
{
    // A literal has no block and counts as not writable. The acquire pairs with the release in
    // ReleaseBlock: once the count reads 1, former owners are done with the characters.
    const bool unshared = block_ && block_->references.load(std::memory_order_acquire) == 1;
    if (unshared && n <= block_->capacity)
        return;
    if (n > NoLimit)
        ThrowOutOfMemory();

    // The block's size in bytes is rounded up to a power of two, so appending one character at a
    // time seldom reallocates. With a header of 8 bytes, n = 10 needs 28 bytes, gets 32 and has a
    // capacity of 12.
    const size_t bytes = std::bit_ceil(sizeof(Block) + sizeof(char16_t) * static_cast<size_t>(std::max<int64_t>(n, 1)));
    const auto capacity = static_cast<int32_t>(
        std::min<size_t>((bytes - sizeof(Block)) / sizeof(char16_t), static_cast<size_t>(NoLimit)));
    // A block with one owner may be resized in place or moved; its characters go along and the
    // length stays.
    if (unshared) {
        void* grown = std::realloc(static_cast<void*>(block_), bytes);
        if (!grown)
            ThrowOutOfMemory();
        block_ = static_cast<Block*>(grown);
        block_->capacity = capacity;
        return;
    }

    void* memory = std::malloc(bytes);
    if (!memory)
        ThrowOutOfMemory();
    Block* block = new (memory) Block{1, capacity};
    auto* characters = reinterpret_cast<char16_t*>(block + 1);
    // A literal or shared text is cut when n has no room for it, so callers that want to keep the
    // text must ask for at least its length + 1.
    const int kept = static_cast<int>(std::min<int64_t>(length_, capacity - 1));
    CopyCharacters(0, kept, characters);
    characters[kept] = 0;
    // Not earlier: the characters just copied may have come from this block.
    if (block_)
        ReleaseBlock();
    block_ = block;
    length_ = kept;
}

void YString::Set(int index, char16_t ch)
{
    if (index < 0 || index >= length_)
        return;
    // The size doesn't change, but the text needs a block that no copy shares.
    Reserve(length_ + int64_t{1});
    Characters()[index] = ch;
}

void YString::CopyCharacters(int index, int count, char16_t* target) const
{
    if (block_)
        std::copy_n(Characters() + index, count, target);
    else
        std::transform(literal_ + index, literal_ + index + count, target, Widened);
}

char16_t* YString::OpenGap(int index, int count)
{
    // index must lie between 0 and the length. The reserve comes first because it may move the
    // block.
    Reserve(int64_t{length_} + count + 1);
    char16_t* gap = Characters() + index;
    // The zero at the end moves too, hence the + 1. The gap keeps old contents until the caller
    // fills it.
    std::memmove(gap + count, gap, sizeof(char16_t) * static_cast<size_t>(length_ - index + 1));
    length_ += count;
    return gap;
}

void YString::Append(const YString& text)
{
    Insert(length_, text);
}

void YString::Append(char16_t ch)
{
    // Room for the new character and the zero.
    Reserve(length_ + int64_t{2});
    Characters()[length_++] = ch;
    Characters()[length_] = 0;
}

void YString::AppendCString(const char* text)
{
    Append(InitFromCString(text));
}

void YString::AppendLineFeed()
{
    Append(u'\n');
}

void YString::AppendRepeated(char16_t ch, int count)
{
    if (count > 0)
        std::fill_n(OpenGap(length_, count), count, ch);
}

void YString::AppendCharacters(const char16_t* characters, int count)
{
    // The characters must not lie in this text's own block, since OpenGap can move or free it
    // before they are read.
    if (count > 0)
        std::copy_n(characters, count, OpenGap(length_, count));
}

// An index outside the text is moved to its nearer end.
void YString::InsertCharacter(int index, char16_t ch)
{
    *OpenGap(std::clamp(index, 0, length_), 1) = ch;
}

void YString::Insert(int index, const YString& text)
{
    // Opening the gap would shift the characters still to be read. The copy holds a reference, so
    // Reserve builds a new block and leaves the old one intact.
    if (&text == this) {
        Insert(index, YString(text));
        return;
    }
    if (!text.IsEmpty())
        text.CopyCharacters(0, text.length_, OpenGap(std::clamp(index, 0, length_), text.length_));
}

void YString::Delete(int index, int count)
{
    // An index outside the text deletes nothing; it isn't moved to the nearer end as in Insert.
    if (index < 0 || index >= length_)
        return;
    count = std::min(count, length_ - index);
    if (count <= 0)
        return;
    // Shrinking needs no room, but literals and shared blocks must not be written to.
    Reserve(length_ + int64_t{1});
    char16_t* gap = Characters() + index;
    std::memmove(gap, gap + count, sizeof(char16_t) * static_cast<size_t>(length_ - index - count + 1));
    length_ -= count;
}

YString YString::Mid(int index, int count) const
{
    if (index < 0 || index >= length_)
        return {};
    count = std::min(count, length_ - index);
    if (count <= 0)
        return {};
    // With the whole text asked for, index is 0 and the storage can be shared. Shorter pieces are
    // copied.
    if (count == length_)
        return *this;
    YString result;
    CopyCharacters(index, count, result.OpenGap(0, count));
    return result;
}

int YString::Find(char16_t ch, int start) const
{
    for (int i = std::max(start, 0); i < length_; ++i) {
        if ((*this)[i] == ch)
            return i;
    }
    return -1;
}

int YString::FindLast(char16_t ch, int start) const
{
    int i = std::min(start, length_ - 1);
    while (i >= 0 && (*this)[i] != ch)
        --i;
    // A negative start also answers -1.
    return std::max(i, -1);
}

int YString::FindNoCase(const YString& needle, int start) const
{
    return FindLowered(*this, needle.ToLower(), std::max(start, 0));
}

int YString::ReplaceCharacter(char16_t ch, const YString& replacement)
{
    YString result;
    int count = 0;
    for (int i = 0; i < length_; ++i) {
        if ((*this)[i] == ch) {
            result.Append(replacement);
            ++count;
        } else {
            result.Append((*this)[i]);
        }
    }
    if (count > 0)
        *this = std::move(result);
    return count;
}

// Ignores case and doesn't search the replacements again: "Aba" with "a" replaced by "aa" becomes
// "aabaa", and the answer is 2.
int YString::ReplaceAll(const YString& find, const YString& replacement)
{
    const YString needle = find.ToLower();
    YString result;
    int count = 0;
    int copied = 0;
    for (int found = FindLowered(*this, needle, 0); found >= 0; found = FindLowered(*this, needle, copied)) {
        result.Append(Mid(copied, found - copied));
        result.Append(replacement);
        copied = found + needle.Length();
        ++count;
    }
    if (count > 0) {
        result.Append(Mid(copied));
        *this = std::move(result);
    }
    return count;
}

// Separators at the start are skipped, those in between can give empty pieces, and one at the end
// adds nothing: ",a,,b," gives "a", "" and "b".
void YString::Split(char16_t separator, YStringList& list) const
{
    const YString text = *this; // it may be an entry of the list
    int start = 0;
    while (start < text.length_ && text[start] == separator)
        ++start;
    while (start < text.length_) {
        const int end = text.Find(separator, start);
        if (end < 0) {
            list.Add(text.Mid(start));
            return;
        }
        list.Add(text.Mid(start, end - start));
        start = end + 1;
    }
}

// Unlike Split, a separator at the start gives an empty first piece: "xAx" split at "x" gives ""
// and "A". An empty separator leaves the text in one piece.
void YString::SplitNoCase(const YString& separator, YStringList& list) const
{
    const YString text = *this; // it may be an entry of the list
    const YString needle = separator.ToLower();
    int start = 0;
    while (start < text.length_) {
        const int end = FindLowered(text, needle, start);
        if (end < 0) {
            list.Add(text.Mid(start));
            return;
        }
        list.Add(text.Mid(start, end - start));
        start = end + needle.length_;
    }
}

void YString::TrimLeft()
{
    TrimLeftIf(*this, IsBlank);
}

void YString::TrimRight()
{
    TrimRightIf(*this, IsBlank);
}

void YString::Trim()
{
    // Cutting the end first leaves TrimLeft fewer characters to move.
    TrimRight();
    TrimLeft();
}

void YString::TrimLeftDigits()
{
    TrimLeftIf(*this, IsBlankOrDigit);
}

void YString::TrimRightDigits()
{
    TrimRightIf(*this, IsBlankOrDigit);
}

void YString::RemoveControlCharacters()
{
    // Tab (9) and line feed (10) stay.
    RemoveIf(*this, [](char16_t ch) { return (ch >= 1 && ch <= 8) || (ch >= 11 && ch <= 31); });
}

void YString::RemoveBlanks()
{
    RemoveIf(*this, IsBlank);
}

// IsBlank decides what becomes a space; the length stays the same.
void YString::ControlCharactersToSpaces()
{
    *this = Mapped(*this, [](char16_t ch) { return IsBlank(ch) ? u' ' : ch; });
}

void YString::ApplyFilter(const YCharFilter& filter)
{
    RemoveIf(*this, [&](char16_t ch) { return !filter.Accept(ch); });
}

YString YString::ToUpper() const
{
    return Mapped(*this, UpperCase);
}

YString YString::ToLower() const
{
    return Mapped(*this, LowerCase);
}

// Texts that differ only in case get the same hash. From 16 characters on, few of them count: a
// length of 40 gives end = 8, so i is 0 and 4. Equal hashes therefore don't mean equal texts.
uint32_t YString::Hash() const
{
    const bool isLong = length_ >= 16;
    const int end = isLong ? std::min(length_ / 4, 8) : length_;
    uint32_t hash = 0;
    for (int i = 0; i < end; i += isLong ? 4 : 1)
        hash ^= static_cast<uint32_t>(static_cast<int8_t>(LowerCase((*this)[i]))) << i;
    return hash;
}

YSharedBufferPtr YString::ToNarrow(bool terminated) const
{
    // A literal is already narrow and ends in a zero, so its bytes serve without a copy.
    if (IsLiteral())
        return YSharedBufferPtr::Borrow(literal_, length_ + int64_t{terminated});
    YSharedBufferPtr result(length_ + int64_t{terminated});
    uint8_t* bytes = result.MakeUnique();
    // Characters that are still above 255 without their accent keep just their low byte.
    for (int i = 0; i < length_; ++i)
        bytes[i] = static_cast<uint8_t>(BaseLetter((*this)[i]));
    return result;
}

YSharedBufferPtr YString::ToWide(bool terminated) const
{
    const int64_t size = 2 * (length_ + int64_t{terminated});
    // The address handed over lies in the block, which is freed with its last owner.
    if (!IsLiteral())
        return YSharedBufferPtr::Borrow(Characters(), size);
    YSharedBufferPtr result(size);
    uint8_t* bytes = result.MakeUnique();
    for (int i = 0; i < length_; ++i) {
        const char16_t ch = (*this)[i];
        std::memcpy(bytes + 2 * i, &ch, 2);
    }
    return result;
}

YSharedBufferPtr YString::ToUTF8(bool terminated) const
{
    const std::string bytes = ToStdString();
    // c_str has a zero behind the last byte, so the extra byte can be read.
    return {bytes.c_str(), static_cast<int64_t>(bytes.size()) + terminated};
}

std::string YString::ToStdString() const
{
    std::string bytes;
    bytes.reserve(static_cast<size_t>(length_));
    // One encoder serves the whole text because a surrogate pair spans two characters.
    YUTF8Encoder encoder;
    for (int i = 0; i < length_; ++i)
        encoder.Feed((*this)[i], [&](uint8_t byte) { bytes.push_back(static_cast<char>(byte)); });
    return bytes;
}

std::u16string YString::ToStdU16String() const
{
    std::u16string characters(static_cast<size_t>(length_), 0);
    CopyCharacters(0, length_, characters.data());
    return characters;
}

uint32_t YString::ToFourCC() const
{
    uint32_t code = 0;
    // The first character goes into the lowest byte: "RIFF" gives 0x46464952. A shorter text
    // leaves the upper bytes 0.
    for (int i = 0; i < std::min(length_, 4); ++i)
        code |= static_cast<uint32_t>((*this)[i] & 0xFF) << (8 * i);
    return code;
}

YString operator+(const YString& a, const YString& b)
{
    // Shares a's block until Append writes, which leaves a as it was.
    YString result = a;
    result.Append(b);
    return result;
}

YString operator+(const char* a, const YString& b)
{
    return YString(a) + b;
}

YString JoinWithDash(const YString& a, const YString& b)
{
    if (a.IsEmpty() || b.IsEmpty())
        return a.IsEmpty() ? b : a;
    return a + " - " + b;
}

void PrintTo(const YString& text, std::ostream* out)
{
    *out << '"' << text.ToStdString() << '"';
}
