/*
 * Serves canned HTTP replies from a background thread, one connection after another. The
 * constructor opens the listening socket and starts the thread, which reads a request, records it,
 * reports it to the callback, chooses the reply and then closes or keeps the connection. The
 * thread fills the recorded requests without a lock, so they are to be read after Stop has joined
 * it. The callback runs on that thread too.
 */
#pragma once

#include <arpa/inet.h>
#include <atomic>
#include <functional>
#include <map>
#include <netinet/in.h>
#include <poll.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

// Answers requests on the loopback address from a table of paths, and keeps what it received. A path that is not in the
// table gets no answer at all while the server lives. Like common servers it refuses a request with a line that ends in
// a bare line feed.
//
// A reply to "/reset..." ends with the loss of the connection, one to "/silent..." never ends.
class WebServer {
public:
    using Replies = std::map<std::string, std::string>;

    // Requests that hold one of the marked texts get its reply, whatever their path.
    explicit WebServer(Replies replies, Replies markedReplies = {},
                       std::function<void(const std::string&)> onRequest = {})
        : replies_(std::move(replies)), markedReplies_(std::move(markedReplies)), onRequest_(std::move(onRequest))
    {
        listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        // The port in the address is still zero, so the system picks a free one; getsockname then
        // reads it back for the clients.
        bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        // Listening starts before the constructor returns, so a client that connects at once waits
        // in the queue even if the thread hasn't run yet.
        listen(listener_, 8);
        thread_ = std::thread([this] { Serve(); });
    }
    ~WebServer() { Stop(); }
    WebServer(const WebServer&) = delete;
    WebServer& operator=(const WebServer&) = delete;

    // The requests can be read afterwards.
    void Stop()
    {
        // The thread uses the listener and the silent connections, so it must be joined before
        // they are closed. A second call, such as the destructor's after an explicit one, finds
        // nothing left to join or close.
        stopping_ = true;
        if (thread_.joinable())
            thread_.join();
        for (int& handle : silent_)
            close(handle);
        silent_.clear();
        if (listener_ >= 0)
            close(listener_);
        listener_ = -1;
    }

    uint16_t port = 0;
    std::vector<std::string> requests;

private:
    void Serve()
    {
        while (!stopping_) {
            pollfd entry{listener_, POLLIN, 0};
            // The timeout of 10 ms lets an idle thread notice the stop flag soon.
            if (poll(&entry, 1, 10) <= 0)
                continue;
            const int connection = accept(listener_, nullptr, nullptr);
            const std::string request = Receive(connection);
            requests.push_back(request);
            if (onRequest_)
                onRequest_(request);
            // From "GET /a?b=1 HTTP/1.1" this takes "/a": the path starts behind the first blank
            // and ends at the next blank or question mark.
            const size_t start = request.find(' ') + 1;
            const std::string path = request.substr(start, request.find_first_of(" ?", start) - start);
            const auto reply = replies_.find(path);
            std::string bytes = HasBareLineFeed(request)  ? "HTTP/1.1 400 Bad Request\r\n\r\n"
                                : reply == replies_.end() ? ""
                                                          : reply->second;
            // A mark overrides both the table and the refusal. If several marks match, the last
            // one in the map's sorted order wins.
            for (const auto& [mark, marked] : markedReplies_) {
                if (request.find(mark) != std::string::npos)
                    bytes = marked;
            }
            for (size_t sent = 0; sent < bytes.size();) {
                // send may take only part of the bytes, hence the loop. MSG_NOSIGNAL turns a
                // client that has hung up into an error instead of a SIGPIPE that would end the
                // test program.
                const ssize_t count = send(connection, bytes.data() + sent, bytes.size() - sent, MSG_NOSIGNAL);
                if (count <= 0)
                    break;
                sent += static_cast<size_t>(count);
            }
            // The path alone decides this, so a marked reply to a path outside the table also
            // leaves its connection open until Stop.
            if (reply == replies_.end() || path.starts_with("/silent")) {
                silent_.push_back(connection);
                continue;
            }
            // Lingering for zero seconds makes close reset the connection instead of ending it in
            // the orderly way.
            const linger lost{1, 0};
            if (path.starts_with("/reset"))
                setsockopt(connection, SOL_SOCKET, SO_LINGER, &lost, sizeof lost);
            close(connection);
        }
    }

    static std::string Receive(int connection)
    {
        std::string request;
        char block[4096];
        // A bare line feed ends the reading early, because such a request is refused without
        // waiting for the rest.
        while (!IsComplete(request) && !HasBareLineFeed(request)) {
            const ssize_t count = recv(connection, block, sizeof block, 0);
            if (count <= 0)
                break;
            request.append(block, static_cast<size_t>(count));
        }
        return request;
    }

    static bool HasBareLineFeed(const std::string& request)
    {
        // Only the header is checked, as a body may hold bare line feeds. While the blank line
        // hasn't arrived, find returns npos and everything so far counts as header.
        const std::string header = request.substr(0, request.find("\r\n\r\n"));
        for (size_t line = header.find('\n'); line != std::string::npos; line = header.find('\n', line + 1)) {
            if (line == 0 || header[line - 1] != '\r')
                return true;
        }
        return false;
    }

    static bool IsComplete(const std::string& request)
    {
        const size_t end = request.find("\r\n\r\n");
        const size_t length = request.find("Content-Length: ");
        if (end == std::string::npos)
            return false;
        // Without a length field, length is npos and so greater than end: the request is complete
        // with its header. Otherwise the body must have arrived: with end at 100 and
        // "Content-Length: 5", at least 109 bytes are needed. The 16 skips the field's name, colon
        // and blank.
        return length > end || request.size() - end - 4 >= std::stoul(request.substr(length + 16));
    }

    Replies replies_;
    Replies markedReplies_;
    std::function<void(const std::string&)> onRequest_;
    int listener_ = -1;
    std::vector<int> silent_;
    std::atomic<bool> stopping_ = false;
    std::thread thread_;
};
