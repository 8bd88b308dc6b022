#pragma once

#include "async/LightweightTask.h"
#include "base/Bytes.h"
#include "net/core/IpAddress.h"

namespace BX::Network {

/// A non-blocking socket, which is closed by the destructor. Only for the network thread, except for Abort.
class Socket {
public:
    /// Takes over an open socket.
    explicit Socket(int handle);
    /// Opens a new socket for this kind of address.
    static int OpenTcp(const IpAddress& address);
    Socket(const Socket&) = delete;
    ~Socket();

    int Handle() const noexcept { return m_handle; }

    /// Starts connecting. The result is known once the socket is writable; then call CheckConnected, which throws if it
    /// failed.
    void Connect(const IpAddress& address, uint16_t port);
    void CheckConnected() const;

    /// Returns the number of bytes read: 0 at the end of the stream, and nullopt if there is nothing to read; then wait
    /// until the socket is readable.
    std::optional<size_t> TryRead(std::span<uint8_t> buffer);
    /// Returns the number of bytes written, or nullopt if the buffer is full.
    std::optional<size_t> TryWrite(base::ByteView bytes);

    /// Completes when the socket is readable. May complete too early, so try again.
    Duskel::Async::Task<> WhenReadable() {
        return std::exchange(m_isWoken, false) ? Duskel::Async::Task<>() : m_readable.Next();
    }
    /// Completes when the socket is writable.
    Duskel::Async::Task<> WhenWritable() { return m_writable.Next(); }

    /// Completes the current or next WhenReadable early, so that the waiting code can do something else.
    void Wake() noexcept {
        m_isWoken = true;
        m_readable.Raise();
    }
    /// Completes WhenReadable after this time at the latest. Replaces the time of an earlier call.
    void WakeAfter(std::chrono::milliseconds time);

    /// Shuts the connection down in both directions, which ends all waits. Thread-safe.
    void Abort() noexcept;

private:
    friend class NetworkThread;
    class Signal {
    public:
        Duskel::Async::Task<> Next();
        void Raise() noexcept { m_task->TryComplete(); }

    private:
        base::Ref<Duskel::Async::EmptyLightweightTask> m_task = Duskel::Async::EmptyLightweightTask::Completed();
    };

    void OnEvents(uint32_t events) noexcept;

    const int m_handle;
    bool m_isDrained = false; // the last read has emptied the buffer
    bool m_isEnding = false;  // the connection is closing: no further events announce unread data
    bool m_isWoken = false;
    std::optional<std::chrono::steady_clock::time_point> m_alarm;
    Signal m_readable, m_writable;
};

/// Throws an IOException with the system's message.
[[noreturn]] void ThrowSocketError(int error);

}
