/*
 * Looks up IPv4 hosts and runs a TCP connection with limited waits. Open makes the socket
 * non-blocking, so the system's calls return at once and the waiting happens in WaitFor, which
 * polls in short pieces to notice a thread that has to stop. Receive and Send share Repeat, which
 * waits until the socket is ready and then tries the transfer. Open has to come before Connect,
 * and Connect before a transfer.
 */
#include "platform/socket.h"

#include "core/thread.h"

#include <algorithm>
#include <arpa/inet.h>
#include <cerrno>
#include <chrono>
#include <memory>
#include <netdb.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace platform {

namespace {

constexpr int LongestPiece = 50; // milliseconds until a wait asks again whether its thread has to stop

sockaddr_in MakeAddress(uint32_t address, uint16_t port)
{
    sockaddr_in result{};
    result.sin_family = AF_INET;
    result.sin_port = htons(port);
    result.sin_addr.s_addr = address;
    return result;
}

} // namespace

std::optional<HostEntry> LookUpHost(const YString& name)
{
    addrinfo wanted{};
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_flags = AI_CANONNAME;
    addrinfo* found = nullptr;
    if (getaddrinfo(name.ToStdString().c_str(), nullptr, &wanted, &found) != 0 || !found)
        return {};
    // Frees the whole list on return; the name and address are copied out before. Only the first
    // entry is used, the one that carries the canonical name.
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, &freeaddrinfo);
    const auto* const address = reinterpret_cast<const sockaddr_in*>(found->ai_addr);
    return HostEntry{found->ai_canonname ? YString::FromUTF8(found->ai_canonname) : name, address->sin_addr.s_addr};
}

YString LookUpHostName(uint32_t address)
{
    const sockaddr_in target = MakeAddress(address, 0);
    char name[NI_MAXHOST];
    // NI_NAMEREQD makes an address without a name fail; otherwise its numbers would come back as
    // the name.
    const int result = getnameinfo(reinterpret_cast<const sockaddr*>(&target), sizeof target, name, sizeof name,
                                   nullptr, 0, NI_NAMEREQD);
    return result == 0 ? YString::FromUTF8(name) : YString();
}

std::optional<YString> GetOwnHostName()
{
    // One byte more than the system may fill, so a name cut short still ends in zero.
    char name[257] = {};
    if (gethostname(name, sizeof name - 1) != 0)
        return {};
    return YString::FromUTF8(name);
}

std::optional<uint32_t> ParseAddress(const YString& text)
{
    const uint32_t address = inet_addr(text.ToStdString().c_str());
    if (address == INADDR_NONE)
        return {};
    return address;
}

bool Socket::Open()
{
    Close();
    handle_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | SOCK_NONBLOCK, IPPROTO_TCP);
    return IsOpen();
}

void Socket::Close()
{
    if (IsOpen())
        close(handle_);
    handle_ = -1;
}

bool Socket::WaitFor(short event, int milliseconds) const
{
    using Clock = std::chrono::steady_clock;
    const auto end = Clock::now() + std::chrono::milliseconds(milliseconds);
    while (!YThread::MustStop()) {
        // Rounded up, so that a rest of 0.3 ms waits 1 ms instead of spinning. 120 ms become waits
        // of about 50, 50 and 20.
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
        pollfd entry{handle_, event, 0};
        const int result = poll(&entry, 1, static_cast<int>(std::clamp<int64_t>(left, 0, LongestPiece)));
        // Errors and hang-ups count as ready too; the call that follows finds out which it was.
        if (result > 0)
            return true;
        // Nothing came, and the piece just waited covered all that was left. After a signal the
        // loop goes on with the time that remains.
        if ((result == 0 && left <= LongestPiece) || (result < 0 && errno != EINTR))
            return false;
    }
    return false;
}

bool Socket::Connect(uint32_t address, uint16_t port, int milliseconds)
{
    const sockaddr_in target = MakeAddress(address, port);
    if (connect(handle_, reinterpret_cast<const sockaddr*>(&target), sizeof target) == 0)
        return true;
    if ((errno != EINPROGRESS && errno != EINTR) || !WaitFor(POLLOUT, milliseconds))
        return false;
    // Writable only means that the attempt is over; SO_ERROR tells whether it succeeded.
    int failure = 0;
    socklen_t size = sizeof failure;
    return getsockopt(handle_, SOL_SOCKET, SO_ERROR, &failure, &size) == 0 && failure == 0;
}

template<class Transfer>
int Socket::Repeat(short event, int milliseconds, Transfer&& transfer) const
{
    while (WaitFor(event, milliseconds)) {
        const ssize_t result = transfer();
        if (result >= 0)
            return static_cast<int>(result);
        // The socket may no longer be ready when the transfer is tried, so EAGAIN waits again.
        if (errno != EINTR && errno != EAGAIN)
            break;
    }
    return -1;
}

int Socket::Receive(void* buffer, int count, int milliseconds)
{
    return Repeat(POLLIN, milliseconds, [&] { return recv(handle_, buffer, static_cast<size_t>(count), 0); });
}

int Socket::Send(const void* data, int count, int milliseconds)
{
    // Without the flag, a peer that is gone ends the host.
    return Repeat(POLLOUT, milliseconds, [&] { return send(handle_, data, static_cast<size_t>(count), MSG_NOSIGNAL); });
}

} // namespace platform
