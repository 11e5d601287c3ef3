#pragma once

#include "platform/socket.h"
#include "streams/stream.h"

// A machine in the network.
class YNetEntity {
public:
    void ResolveName(const YString& name);
    // This machine.
    void ResolveHost();
    void SetAddress(uint32_t address);
    const YString& GetName() const { return name_; }
    uint32_t GetAddress() const { return address_; }

private:
    YString name_;
    uint32_t address_ = 0;
};

// A TCP connection to a server. Reading and writing wait for the other side, but not for ever: then the connection
// counts as lost. On a YThread that has to stop, everything but the look-up of a name fails within a moment.
class YTCPClient : public YStream {
public:
    // Port 0: the one of the connection before.
    void Open(uint16_t port, const YString& host);
    void Close() { socket_.Close(); }
    bool IsOpen() override { return socket_.IsOpen(); }

    void Write(const void* data, int count) override;
    // Fewer bytes than asked when the connection has ended, then -1.
    int Read(void* buffer, int count) override;

    // Whether the other side has closed the connection; else it broke off.
    bool WasClosed() const { return wasClosed_; }

    void SetTimeout(int milliseconds) { timeout_ = milliseconds; }

private:
    platform::Socket socket_;
    uint16_t port_ = 0;
    int timeout_ = 30000;
    bool wasClosed_ = false;
};
