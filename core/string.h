#pragma once

#include <atomic>
#include <cstdint>
#include <iosfwd>
#include <string>
#include <string_view>

class YCharFilter;
class YSharedBufferPtr;
class YStringList;

// The one text type: a literal that is only pointed at, or UTF-16 text that copies share until one of them writes.
class YString {
public:
    constexpr YString() = default;
    // Keeps the pointer: for literals only. Text from a buffer goes through InitFromCString.
    constexpr YString(const char* literal)
        : literal_(literal ? literal : ""), length_(static_cast<int>(std::char_traits<char>::length(literal_)))
    {
    }
    YString(const YString& other) noexcept;
    YString(YString&& other) noexcept;
    constexpr ~YString()
    {
        if (block_)
            ReleaseBlock();
    }
    YString& operator=(const YString& other) noexcept;
    YString& operator=(YString&& other) noexcept;

    static YString InitFromCString(const char* text);
    static YString InitFromBytes(std::string_view bytes);
    static YString InitFromUTF16(const char16_t* text);
    static YString InitFromUTF16(std::u16string_view text);
    static YString FromUTF8(std::string_view bytes);
    static YString FromCharacter(char16_t ch);

    int Length() const { return length_; }
    bool IsEmpty() const { return length_ == 0; }
    bool IsLiteral() const { return !block_; }
    // Bytes of a literal are widened with their sign. At the length stands a zero.
    char16_t operator[](int index) const
    {
        return block_ ? Characters()[index] : static_cast<char16_t>(static_cast<signed char>(literal_[index]));
    }

    void Clear();
    // Makes the text writable, with room for n characters including the zero at its end.
    void Reserve(int64_t n);
    void Set(int index, char16_t ch);

    void Append(const YString& text);
    void Append(char16_t ch);
    void AppendCString(const char* text);
    void AppendLineFeed();
    void AppendRepeated(char16_t ch, int count);
    void AppendCharacters(const char16_t* characters, int count);
    YString& operator+=(const YString& text)
    {
        Append(text);
        return *this;
    }
    void InsertCharacter(int index, char16_t ch);
    void Insert(int index, const YString& text);
    void Delete(int index, int count);
    YString Mid(int index, int count = 2147483647) const;

    int Find(char16_t ch, int start = 0) const;
    int FindLast(char16_t ch, int start = 2147483647) const;
    int FindNoCase(const YString& needle, int start = 0) const;
    int ReplaceCharacter(char16_t ch, const YString& replacement);
    int ReplaceAll(const YString& find, const YString& replacement);
    void Split(char16_t separator, YStringList& list) const;
    void SplitNoCase(const YString& separator, YStringList& list) const;

    void TrimLeft();
    void TrimRight();
    void Trim();
    void TrimLeftDigits();
    void TrimRightDigits();
    void RemoveControlCharacters();
    void RemoveBlanks();
    void ControlCharactersToSpaces();
    void ApplyFilter(const YCharFilter& filter);
    YString ToUpper() const;
    YString ToLower() const;
    uint32_t Hash() const;

    // Both fold accents; they compare from the given places on, at most count characters.
    static int Compare(const YString& a, int startA, const YString& b, int startB, int count);
    static int CompareNoCase(const YString& a, int startA, const YString& b, int startB, int count);
    static int Compare(const YString& a, const YString& b) { return Compare(a, 0, b, 0, 2147483647); }
    static int CompareNoCase(const YString& a, const YString& b) { return CompareNoCase(a, 0, b, 0, 2147483647); }
    // Exactly the same characters: no folding of accents or case.
    bool operator==(const YString& other) const;
    bool IsAllDigits() const;
    int WordMatchScore(const YString& other) const;

    YSharedBufferPtr ToNarrow(bool terminated) const;
    YSharedBufferPtr ToWide(bool terminated) const;
    YSharedBufferPtr ToUTF8(bool terminated) const;
    // UTF-8 for files, C libraries and messages of tests.
    std::string ToStdString() const;
    std::u16string ToStdU16String() const;
    uint32_t ToFourCC() const;

    static YString FromInteger(int64_t value, int radix = 10, int width = 0, char16_t fill = ' ');
    static YString FromUnsignedInteger(uint64_t value, int radix = 10, int width = 0, char16_t fill = ' ');
    // 0 to 9 decimals: that many digits behind the point; 10 to 99: that many significant digits.
    static YString FromDouble(double value, int decimals);
    int64_t ToInteger(int radix = 10, int* consumed = nullptr) const;
    // What doesn't begin with a number is 0, and nothing of it is consumed.
    double ToDouble(int* consumed = nullptr) const;

private:
    struct Block {
        std::atomic<int32_t> references;
        int32_t capacity; // in characters, the zero at the end included
    };

    char16_t* Characters() const { return reinterpret_cast<char16_t*>(block_ + 1); }
    void CopyCharacters(int index, int count, char16_t* target) const;
    // Moves the end of the text away and answers the place for count new characters.
    char16_t* OpenGap(int index, int count);
    void ReleaseBlock();

    const char* literal_ = "";
    Block* block_ = nullptr;
    int32_t length_ = 0;
};

YString operator+(const YString& a, const YString& b);
YString operator+(const char* a, const YString& b);
// "a - b"; when one of them is empty, the other.
YString JoinWithDash(const YString& a, const YString& b);
// The letter without its accent.
char16_t BaseLetter(char16_t ch);
// For the messages of tests.
void PrintTo(const YString& text, std::ostream* out);
