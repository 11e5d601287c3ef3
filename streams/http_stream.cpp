/*
 * Speaks HTTP over the TCP connection that the class inherits. Open prepares a POST with its
 * fields in the body, OpenQuery a GET with them in the query; both connect at once but send
 * nothing. SendRequest then writes the request, reads the reply's header and follows redirects,
 * after which GetHeader and Read give access to the reply. Reading the header has to stop exactly
 * at the empty line, because Read takes the body from the same connection.
 */
#include "streams/http_stream.h"

#include "core/characters.h"
#include "core/format.h"
#include "core/path.h"
#include "core/sorted_names.h"
#include "core/utf8.h"
#include "streams/text_reader.h"
#include "streams/text_writer.h"

#include <algorithm>

namespace {

constexpr int MaximumHeaderSize = 64 << 10;
constexpr int64_t MaximumBodySize = 128 << 20;

[[noreturn]] void ThrowHTTPError(const YString& message)
{
    throw YException(Translate(message), YException::HTTP);
}

// The reply up to its body, byte by byte: a server that never stops doesn't fill the memory.
class HeaderStream : public YStream {
public:
    explicit HeaderStream(YTCPClient& connection) : connection_(connection) {}
    int Read(void* buffer, int count) override
    {
        // Charges what is asked for, not what arrives. When the allowance is used up the answer is
        // 0, which looks like the end of the stream to the reader above.
        left_ -= count;
        // Names the base class to get past YHTTPStream::Read, which would count these bytes as
        // part of the body.
        return left_ < 0 ? 0 : connection_.YTCPClient::Read(buffer, count);
    }

private:
    YTCPClient& connection_;
    int left_ = MaximumHeaderSize;
};

void AppendEscaped(YString& text, uint8_t byte)
{
    text.Append('%');
    text.Append(static_cast<char16_t>(HexDigit(byte >> 4)));
    text.Append(static_cast<char16_t>(HexDigit(byte & 15)));
}

// Bytes of 8-bit texts, which may have been widened with their sign, stay single bytes.
template<class Stays>
YString Escape(const YString& text, Stays&& stays)
{
    YString result;
    YUTF8Encoder encoder;
    for (int i = 0; i < text.Length(); ++i) {
        const char16_t ch = text[i];
        // Characters in this range are real wide ones and become UTF-8: U+20AC gives the bytes E2,
        // 82 and AC. From 0xFF80 on it is a byte widened with its sign, so 0xFF95 gives %95.
        if (ch >= 0x100 && ch < 0xFF80) {
            encoder.Feed(ch, [&](uint8_t byte) { AppendEscaped(result, byte); });
            continue;
        }
        // Starts afresh, so that nothing left in the encoder from a wide character runs into a
        // later one.
        encoder = {};
        if (stays(ch))
            result.Append(ch);
        else
            AppendEscaped(result, static_cast<uint8_t>(ch));
    }
    return result;
}

YString EscapeFormValue(const YString& value)
{
    YString result = value;
    // Has to come first: after the others it would escape their percent signs too and turn "%26"
    // into "%2526".
    result.ReplaceCharacter('%', "%25");
    result.ReplaceCharacter('&', "%26");
    result.ReplaceCharacter('+', "%2B");
    return result;
}

int FindFirstOf(const YString& text, const YString& characters)
{
    int i = 0;
    while (i < text.Length() && characters.Find(text[i]) < 0)
        ++i;
    return i;
}

// Where the address begins behind "http://"; 0 when there is no scheme. One that stands in a query doesn't count.
int SkipScheme(const YString& url)
{
    const int scheme = url.FindNoCase("://");
    return scheme >= 0 && scheme < FindFirstOf(url, "/?#") ? scheme + 3 : 0;
}

} // namespace

YHTTPStream::URL YHTTPStream::SplitURL(const YString& url)
{
    const YString address = url.Mid(SkipScheme(url));
    const int end = FindFirstOf(address, "/?#");
    URL result{address.Mid(0, end), address.Mid(end), 80};
    if (result.path[0] != '/')
        result.path = "/" + result.path;
    const int colon = result.host.Find(':');
    if (colon >= 0) {
        const auto port = static_cast<uint16_t>(result.host.Mid(colon + 1).ToInteger());
        result.port = port ? port : 80;
        result.host = result.host.Mid(0, colon);
    }
    return result;
}

void YHTTPStream::Connect(const YString& host, const YString& path, uint16_t port)
{
    // Set before connecting, so a failed attempt doesn't leave the status of an earlier reply.
    status_ = -1;
    YTCPClient::Open(port, host);
    url_ = {host, path, port};
    query_.Clear();
    body_.Clear();
}

void YHTTPStream::OpenQuery(const YString& host, const YString& path, const Fields& fields, uint16_t port)
{
    method_ = Method::Get;
    Connect(host, path, port);
    for (int i = 0; i < fields.Count(); ++i)
        query_ += (i > 0 ? "&" : "") + fields[i]->name + "=" + URLEncode(fields[i]->value);
}

void YHTTPStream::Open(const YString& host, const YString& path, const Fields& fields, uint16_t port)
{
    method_ = Method::Post;
    Connect(host, path, port);
    for (int i = 0; i < fields.Count(); ++i)
        body_.WriteString((i > 0 ? "&" : "") + fields[i]->name + "=" + EscapeFormValue(fields[i]->value));
}

bool YHTTPStream::SendRequest(int redirectsLeft)
{
    WriteRequest();
    ReadReplyHeader();
    // The first digit tells the kind: 302 / 100 is 3, a redirect, and 204 / 100 is 2, a success. A
    // redirect that comes when none are left makes the answer false.
    if (redirectsLeft < 1 || status_ / 100 != 3)
        return status_ / 100 == 2;
    Redirect();
    return SendRequest(redirectsLeft - 1);
}

void YHTTPStream::WriteRequest()
{
    YTextWriter writer(*this, "utf-8");
    // The path is escaped before the query is added, because the query's values are encoded
    // already.
    YString path = EscapeURLPath(url_.path);
    if (method_ == Method::Get) {
        if (!query_.IsEmpty())
            path += "?" + query_;
        writer.Write(Format("GET {0} HTTP/1.0\r\n", path));
    } else {
        writer.Write(Format("POST {0} HTTP/1.0\r\n", path));
        writer.Write("Content-Type: application/x-www-form-urlencoded\r\n");
        writer.Write(Format("Content-Length: {0}\r\n", body_.GetSize()));
    }
    writer.Write(Format("Host: {0}:{1}\r\n", url_.host, url_.port));
    writer.Write("Connection: Close\r\n\r\n");
    writer.Close();
    // Filling the body left its position at the end, and so does sending it, which happens again
    // after a redirect. For a GET the body is empty.
    body_.Seek(0, FromBeginning);
    body_.CopyTo(*this);
}

void YHTTPStream::ReadReplyHeader()
{
    HeaderStream header(*this);
    YTextReader reader(header, "utf-8", 1);
    YString line;
    if (!reader.ReadLine(line))
        ThrowHTTPError("Invalid HTTP reply header.");
    const int space = line.Find(' ');
    if (space < 0)
        ThrowHTTPError("Invalid HTTP reply header line.");
    // "HTTP/1.0 404 Not Found" has its first space at 8: the status is read from 9 to 11, and the
    // reason is the rest from 12 on, trimmed.
    status_ = static_cast<int>(line.Mid(space + 1, 3).ToInteger());
    reason_ = line.Mid(space + 4);
    reason_.Trim();
    // Zero stands for an unknown length, which Read then handles by its own limit.
    contentLength_ = 0;
    received_ = 0;
    replyHeaders_.Clear();

    for (;;) {
        if (!reader.ReadLine(line))
            ThrowHTTPError("YHTTPStream reading HTTP reply header.");
        if (line.IsEmpty())
            break;
        const int colon = line.Find(':');
        if (colon < 0)
            ThrowHTTPError("YHTTPStream invalid HTTP reply header line.");
        YAttribute entry{line.Mid(0, colon), line.Mid(colon + 1)};
        entry.name.Trim();
        entry.value.Trim();
        if (YString::CompareNoCase(entry.name, "Content-length") == 0)
            contentLength_ = std::max<int64_t>(entry.value.ToInteger(), 0);
        replyHeaders_.Add(std::make_unique<YAttribute>(std::move(entry)));
    }
    // GetHeader searches by name in sorted order, so the headers must be sorted before anyone asks
    // for one.
    replyHeaders_.Sort([](const auto& a, const auto& b) { return YString::CompareNoCase(a.name, b.name); });
}

// The fields of a query are lost on the way; a body stays.
void YHTTPStream::Redirect()
{
    // Refers to an entry of the reply's headers, which stay in place until the next reply is read.
    // Without this header GetHeader throws.
    const YString& location = GetHeader("Location");
    if (SkipScheme(location) > 0)
        url_ = SplitURL(location);
    else if (location[0] == '/')
        url_.path = location;
    else
        url_.path = CombinePaths(ExtractFileDirectory(url_.path), location);
    if (url_.path[0] != '/')
        url_.path = "/" + url_.path;
    query_.Clear();
    // The request asked the server to close the connection, so even the same host needs a new one.
    YTCPClient::Open(url_.port, url_.host);
}

const YString& YHTTPStream::GetHeader(const YString& name) const
{
    const int index = FindSortedByName(replyHeaders_, name);
    if (index < 0)
        ThrowHTTPError("Requested HTTP header not found.");
    return replyHeaders_[index]->value;
}

int YHTTPStream::Read(void* buffer, int count)
{
    // Without a length, one byte beyond the limit may be read; its arrival shows that the body is
    // too large, and the check below throws.
    const int64_t end = contentLength_ > 0 ? contentLength_ : MaximumBodySize + 1;
    const int wanted = static_cast<int>(std::min<int64_t>(count, end - received_));
    // The end of the body is reported as -1, a request for nothing as 0.
    if (wanted <= 0)
        return count > 0 ? -1 : 0;
    const int result = YTCPClient::Read(buffer, wanted);
    received_ += std::max(result, 0);
    // With a known length a short read is an error. Without one, the closing of the connection
    // marks the end of the body, so a short read is accepted only then.
    const bool brokenOff = result < wanted && (contentLength_ > 0 || !WasClosed());
    if (brokenOff || received_ > MaximumBodySize)
        throw YException(Translate("Could not read required data from stream."), YException::InvalidData);
    return result;
}

YString URLEncode(const YString& text)
{
    return Escape(text, [](char16_t ch) {
        return (ch >= '0' && ch <= '9') || (ch >= 'A' && ch <= 'Z') || (ch >= 'a' && ch <= 'z');
    });
}

YString EscapeURLPath(const YString& text)
{
    // Percent signs stay, so a path that is escaped already isn't escaped twice: "/a b%20c"
    // becomes "/a%20b%20c". Spaces and line breaks, which would break up the request line, are
    // escaped.
    return Escape(text, [](char16_t ch) { return ch > 32 && ch < 128; });
}
