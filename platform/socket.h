#pragma once

#include "core/string.h"

#include <cstdint>
#include <optional>

namespace platform {

// IPv4 addresses in the order in which they are written: the first number is the lowest byte.
struct HostEntry {
    YString name;
    uint32_t address;
};
std::optional<HostEntry> LookUpHost(const YString& name);
// Empty when nobody knows the address.
YString LookUpHostName(uint32_t address);
std::optional<YString> GetOwnHostName();
// The numbers of an address, as "127.0.0.1".
std::optional<uint32_t> ParseAddress(const YString& text);

// One TCP connection. Nothing here waits longer than the given time, and on a YThread that has to stop nothing waits.
class Socket {
public:
    Socket() = default;
    ~Socket() { Close(); }
    Socket(const Socket&) = delete;
    Socket& operator=(const Socket&) = delete;

    bool Open();
    void Close();
    bool IsOpen() const { return handle_ >= 0; }
    bool Connect(uint32_t address, uint16_t port, int milliseconds);
    // Both answer how many bytes went through at once; 0 when the other side has closed the connection, -1 when it is
    // lost or the time is over.
    int Receive(void* buffer, int count, int milliseconds);
    int Send(const void* data, int count, int milliseconds);

private:
    bool WaitFor(short event, int milliseconds) const;
    template<class Transfer>
    int Repeat(short event, int milliseconds, Transfer&& transfer) const;

    int handle_ = -1;
};

} // namespace platform
