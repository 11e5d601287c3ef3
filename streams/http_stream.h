#pragma once

#include "core/containers.h"
#include "streams/memory_stream.h"
#include "streams/tcp_client.h"
#include "streams/xml_item.h"

// One request to a web server; afterwards the stream reads the body of the reply.
class YHTTPStream : public YTCPClient {
public:
    using Fields = YList<YAttribute>;
    struct URL {
        YString host;
        YString path;
        uint16_t port;
    };
    static URL SplitURL(const YString& url);

    // Connects for a GET with the fields in the query.
    void OpenQuery(const YString& host, const YString& path, const Fields& fields, uint16_t port);
    // Connects for a POST with the fields in the body.
    void Open(const YString& host, const YString& path, const Fields& fields, uint16_t port);
    // True when the server answers with success. Follows so many redirects.
    bool SendRequest(int redirectsLeft = 1);

    int GetStatus() const { return status_; }
    const YString& GetReason() const { return reason_; }
    // Throws "Requested HTTP header not found.".
    const YString& GetHeader(const YString& name) const;
    // As announced; 0 when the server doesn't tell.
    int64_t GetSize() override { return contentLength_; }
    // Throws when the reply breaks off.
    int Read(void* buffer, int count) override;

private:
    enum class Method { Get, Post };

    void Connect(const YString& host, const YString& path, uint16_t port);
    void WriteRequest();
    void ReadReplyHeader();
    void Redirect();

    Method method_ = Method::Get;
    URL url_;
    YString query_;
    YMemoryStream body_;

    Fields replyHeaders_;
    int status_ = -1;
    YString reason_;
    int64_t contentLength_ = 0;
    int64_t received_ = 0;
};

YString URLEncode(const YString& text);
// Leaves what has a meaning in paths.
YString EscapeURLPath(const YString& text);
