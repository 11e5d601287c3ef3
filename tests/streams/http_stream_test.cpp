/*
 * Runs the HTTP and TCP clients against small local servers and compares requests, replies and
 * failures. A WebServer answers from a table of paths, and the test reads the requests it
 * recorded. Get performs one query and puts the status and the body, or the failure, into one
 * string, so a table of paths can cover redirects and broken replies. The other tests cover the
 * splitting and encoding of addresses, stopping a thread that waits for a server, and connections
 * that cannot be made.
 */
#include "core/thread.h"
#include "streams/http_stream.h"
#include "tests/support/failure.h"
#include "tests/support/web_server.h"

#include <gtest/gtest.h>

namespace {

// The elements of an initializer list are constant, so each is copied into an object that the
// result owns.
YHTTPStream::Fields MakeFields(std::initializer_list<YAttribute> fields)
{
    YHTTPStream::Fields result;
    for (const YAttribute& field : fields)
        result.Add(std::make_unique<YAttribute>(field));
    return result;
}

// The status, and the body or the failure.
std::string Get(const WebServer& server, const YString& path, int redirects = 1)
{
    YHTTPStream stream;
    // Keeps the cases short in which the server does not answer.
    stream.SetTimeout(200);
    YMemoryStream body;
    const std::string failure = FailureOf([&] {
        stream.OpenQuery("127.0.0.1", path, {}, server.port);
        stream.SendRequest(redirects);
        stream.CopyTo(body);
    });
    // The status outlives a failure, so a reply whose header is fine but whose body breaks off
    // gives "200 256 ...".
    return std::to_string(stream.GetStatus()) + " " +
           (failure == "nothing" ? body.ReadAllAsString(true).ToStdString() : failure);
}

} // namespace

TEST(HTTPStream, SendsFieldsAsDeclared)
{
    // The reply promises two bytes and sends four. The client must stop after "ok" and then report
    // the end with -1. The reason loses its trailing blank but keeps the inner ones, and header
    // names match in either case.
    WebServer server(
        WebServer::Replies{{"/a%20b", "HTTP/1.0 200 Very  fine \r\nX-Test:  a b  \r\ncontent-length: 2\r\n\r\nokay"}});
    YHTTPStream get;
    get.OpenQuery("127.0.0.1", "/a b", MakeFields({{"a", "x y"}, {"b", "1/2"}}), server.port);
    EXPECT_TRUE(get.SendRequest());
    EXPECT_EQ(get.GetReason(), "Very  fine");
    EXPECT_EQ(get.GetHeader("x-test"), "a b");
    EXPECT_EQ(get.GetSize(), 2);
    char body[4];
    EXPECT_EQ(get.Read(body, 4), 2);
    EXPECT_EQ(get.Read(body, 4), -1);

    // Open sends the fields in the body of a POST, where OpenQuery puts them into the address of a
    // GET. Encoded they are "a=x%26y&b=1", the 11 bytes of Content-Length.
    YHTTPStream post;
    post.Open("127.0.0.1", "/a b", MakeFields({{"a", "x&y"}, {"b", "1"}}), server.port);
    EXPECT_TRUE(post.SendRequest());
    server.Stop();
    const std::string end = "Host: 127.0.0.1:" + std::to_string(server.port) + "\r\nConnection: Close\r\n\r\n";
    EXPECT_EQ(server.requests.at(0), "GET /a%20b?a=x%20y&b=1%2F2 HTTP/1.0\r\n" + end);
    EXPECT_EQ(server.requests.at(1), "POST /a%20b HTTP/1.0\r\nContent-Type: application/x-www-form-urlencoded\r\n"
                                     "Content-Length: 11\r\n" +
                                         end + "a=x%26y&b=1");
}

TEST(HTTPStream, ServesWhatTheServerSends)
{
    const auto redirect = [](const std::string& target) {
        return "HTTP/1.0 302 Found\r\nLocation: " + target + "\r\n\r\n";
    };
    const std::string okay = "HTTP/1.0 200 OK\r\n\r\n";
    // A second server, so that a redirect with a full address has to change the port too.
    const WebServer other(WebServer::Replies{{"/", okay + "other"}});
    const WebServer server(WebServer::Replies{
        {"/dir/next.php", okay + "next"},
        {"/next.php", okay + "top"},
        {"/login", okay + "login"},
        {"/dir/relative", redirect("next.php")},
        {"/dir/absolute", redirect("/next.php")},
        {"/dir/query", redirect("/login?from=http://a")},
        {"/dir/full", redirect("http://127.0.0.1:" + std::to_string(other.port))},
        {"/dir/twice", redirect("relative")},
        {"/missing", "HTTP/1.0 404 Not here\r\n\r\nsorry"},
        {"/cut", "HTTP/1.0 200 OK\r\nContent-length: 10\r\n\r\n12345"},
        {"/reset", okay + "12345"},
        {"/silent-body", okay + "12345"},
        {"/cut-header", "HTTP/1.0 200 OK\r\nA: b\r\n"},
        {"/endless", "HTTP/1.0 200 OK\r\nA: " + std::string(100000, 'b')},
        {"/nothing", ""},
    });
    // With one redirect allowed, "/dir/twice" stops at the second 302 and returns it with its
    // empty body; with two it arrives at "next". Names without a slash are resolved against
    // "/dir/". A body that ends early is a failure with status 200, as the header was already
    // read. "/silent" is not in the table above, and without a status line the status stays at -1.
    const struct {
        const char *path, *result;
    } cases[] = {
        {"/dir/relative", "200 next"},
        {"/dir/absolute", "200 top"},
        {"/dir/query", "200 login"},
        {"/dir/full", "200 other"},
        {"/dir/twice", "302 "},
        {"/missing", "404 sorry"},
        {"/cut", "200 256 Could not read required data from stream."},
        {"/reset", "200 256 Could not read required data from stream."},
        {"/silent-body", "200 256 Could not read required data from stream."},
        {"/cut-header", "200 513 YHTTPStream reading HTTP reply header."},
        {"/endless", "200 513 YHTTPStream reading HTTP reply header."},
        {"/nothing", "-1 513 Invalid HTTP reply header."},
        {"/silent", "-1 513 Invalid HTTP reply header."},
    };
    for (const auto& [path, result] : cases)
        EXPECT_EQ(Get(server, path), result) << path;
    EXPECT_EQ(Get(server, "/dir/twice", 2), "200 next");
}

TEST(HTTPStream, SplitsAddresses)
{
    const struct {
        const char *url, *host, *path;
        int port;
    } cases[] = {
        {"http://a.example:8080/a/b", "a.example", "/a/b", 8080},
        {"a.example", "a.example", "/", 80},
        {"a.example:0/x", "a.example", "/x", 80},
        {"a.example/login?from=http://b", "a.example", "/login?from=http://b", 80},
        {"http://a.example?b", "a.example", "/?b", 80},
    };
    for (const auto& [url, host, path, port] : cases) {
        const YHTTPStream::URL parts = YHTTPStream::SplitURL(url);
        EXPECT_EQ(parts.host, host);
        EXPECT_EQ(parts.path, path);
        EXPECT_EQ(parts.port, port);
    }
    // Characters below 256 take one byte, so U+00E9 becomes %E9, while higher ones are written as
    // UTF-8: U+0141 becomes %C5%81. Escaping a path keeps "/" and "?" as they are.
    EXPECT_EQ(URLEncode(YString::FromUTF8("a \xC3\xA9\xC5\x81\xF0\x9F\x98\x80")), "a%20%E9%C5%81%F0%9F%98%80");
    EXPECT_EQ(EscapeURLPath(YString::FromUTF8("/a?b \xC5\x81")), "/a?b%20%C5%81");
}

// Nobody waits for a thread that waits for a server.
TEST(HTTPStreamThreads, AreCancelled)
{
    struct Request : YThread {
        explicit Request(uint16_t port) : port(port) {}
        // The thread uses the members, so it has to end before they are destroyed.
        ~Request() override { Stop(); }
        int Thread() override
        {
            YHTTPStream stream;
            failure = FailureOf([&] {
                stream.OpenQuery("127.0.0.1", "/silent", {}, port);
                // Set just before the call that waits, as nothing can be reported from inside it.
                isWaiting = true;
                stream.SendRequest();
            });
            return 0;
        }
        uint16_t port;
        std::atomic<bool> isWaiting = false;
        std::string failure;
    };
    const WebServer server(WebServer::Replies{});
    Request request(server.port);
    request.Start();
    while (!request.isWaiting)
        std::this_thread::yield();
    // Gives the thread time to get from the flag into the waiting itself.
    YSleep(20);
    const auto start = std::chrono::steady_clock::now();
    request.Stop();
    // The server stays silent, so only the stop can end the request this soon.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
    // Read only after Stop, when the thread no longer writes it.
    EXPECT_EQ(request.failure, "512 Not all data have been received.");
}

TEST(TCPClient, TellsWhyItCannotConnect)
{
    uint16_t port;
    {
        // Lives just long enough to get a port; once it is gone, nobody listens there.
        const WebServer server(WebServer::Replies{});
        port = server.port;
    }
    YTCPClient client;
    EXPECT_EQ(FailureOf([&] { client.Open(port, "127.0.0.1"); }),
              "512 Could not connect to a TCP server (host 127.0.0.1, port " + std::to_string(port) + ", code -1).");
    // Closing after a failed Open is allowed, and reading then finds no connection.
    client.Close();
    char byte;
    EXPECT_EQ(FailureOf([&] { client.Read(&byte, 1); }), "512 The network socket stream has not been initialized.");
    EXPECT_EQ(FailureOf([&] { client.Open(80, "no such host"); }),
              "512 Could not resolve network name \"no such host\".");
}
