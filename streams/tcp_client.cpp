/*
 * Connects to a server by name or number and carries a stream over the socket. Open resolves the
 * host and connects; Write and Read then loop, since a socket may take or deliver less than asked
 * at a time. The timeout is handed to each of these socket calls, not to a whole Read or Write, so
 * a slow transfer can last longer. Failures are thrown as YException::Network, except that Read
 * reports a lost connection by its count.
 */
#include "streams/tcp_client.h"

#include "core/format.h"
#include "core/thread.h"

namespace {

[[noreturn]] void ThrowNetworkError(const YString& message)
{
    throw YException(message, YException::Network);
}

// Numbers need no look-up, which can take many seconds.
uint32_t FindAddress(const YString& host)
{
    if (const auto address = platform::ParseAddress(host))
        return *address;
    YNetEntity server;
    server.ResolveName(host);
    return server.GetAddress();
}

} // namespace

void YNetEntity::ResolveName(const YString& name)
{
    const auto entry = platform::LookUpHost(name);
    if (!entry)
        ThrowNetworkError(Format(Translate("Could not resolve network name \"{0}\"."), name));
    name_ = entry->name;
    address_ = entry->address;
}

void YNetEntity::ResolveHost()
{
    const auto name = platform::GetOwnHostName();
    if (!name)
        ThrowNetworkError(Translate("Could not resolve host network name."));
    ResolveName(*name);
}

void YNetEntity::SetAddress(uint32_t address)
{
    address_ = address;
    name_ = platform::LookUpHostName(address);
}

void YTCPClient::Open(uint16_t port, const YString& host)
{
    wasClosed_ = false;
    if (!socket_.Open())
        ThrowNetworkError(Translate("Could not create TCP socket."));
    const uint32_t address = FindAddress(host);
    // Port 0 keeps port_, which an earlier Open has to have set.
    if (port != 0)
        port_ = port;
    if (socket_.Connect(address, port_, timeout_))
        return;
    // The first number of the address is in the lowest byte: 0x0100007F reads 127.0.0.1.
    const YString numbers =
        Format("{0}.{1}.{2}.{3}", address & 255, address >> 8 & 255, address >> 16 & 255, address >> 24);
    ThrowNetworkError(
        Format(Translate("Could not connect to a TCP server (host {0}, port {1}, code {2})."), numbers, port_, -1));
}

void YTCPClient::Write(const void* data, int count)
{
    if (!socket_.IsOpen())
        ThrowNetworkError(Translate("Could not write to socket stream."));
    // If 600 of 1000 bytes are sent, the next round sends the 400 that remain.
    for (int total = 0; total < count;) {
        const int sent = socket_.Send(static_cast<const char*>(data) + total, count - total, timeout_);
        if (sent <= 0)
            ThrowNetworkError(Translate(total == 0 ? "All data were not sent before target disconnected."
                                                   : "Not all data have been sent."));
        total += sent;
    }
}

int YTCPClient::Read(void* buffer, int count)
{
    if (!socket_.IsOpen())
        ThrowNetworkError(Translate("The network socket stream has not been initialized."));
    int total = 0;
    while (total < count) {
        const int received = socket_.Receive(static_cast<char*>(buffer) + total, count - total, timeout_);
        if (received <= 0) {
            // A thread that has to stop gets an exception, so that the short count isn't taken for
            // the end of the data.
            if (YThread::MustStop())
                ThrowNetworkError(Translate("Not all data have been received."));
            // Receiving 0 bytes means that the other side closed the connection; a negative result
            // is a failure. What arrived before is still returned.
            wasClosed_ = received == 0;
            return total > 0 ? total : -1;
        }
        total += received;
    }
    return total;
}
