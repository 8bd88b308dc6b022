#pragma once

#include "async/LightweightTask.h"
#include "base/Bytes.h"
#include "net/core/IpAddress.h"

namespace BX::Network {

/// A socket that never blocks, closed with this object. All but Abort is for the network thread.
class Socket {
public:
    /// Takes over an open one.
    explicit Socket(int handle);
    /// A new one, for addresses like this.
    static int OpenTcp(const IpAddress& address);
    Socket(const Socket&) = delete;
    ~Socket();

    int Handle() const noexcept { return m_handle; }

    /// Begins to connect. It is decided once the socket is writable; then CheckConnected throws if it failed.
    void Connect(const IpAddress& address, uint16_t port);
    void CheckConnected() const;

    /// How many bytes have come: 0 at the end, and none while there is nothing to read; then wait until it is readable.
    std::optional<size_t> TryRead(std::span<uint8_t> into);
    /// How many bytes have gone, or none while there is no room.
    std::optional<size_t> TryWrite(base::ByteView bytes);

    /// Ends when something can be read, or written. It may end too early, so the caller tries again.
    Duskel::Async::Task<> WhenReadable() {
        return std::exchange(m_isWoken, false) ? Duskel::Async::Task<>() : m_readable.Next();
    }
    Duskel::Async::Task<> WhenWritable() { return m_writable.Next(); }

    /// Ends the wait until it is readable, or the next one, for who has other work for the one who waits.
    void Wake() noexcept {
        m_isWoken = true;
        m_readable.Raise();
    }
    /// Ends that wait after this time at the latest. It counts from now, in place of what was said before.
    void WakeAfter(std::chrono::milliseconds time);

    /// Ends the connection in both directions: whoever waits finds it closed. Any thread.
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
    bool m_isDrained = false; // the last read took all there was
    bool m_isEnding = false;  // no event will tell of what is still to be read
    bool m_isWoken = false;
    std::optional<std::chrono::steady_clock::time_point> m_alarm;
    Signal m_readable, m_writable;
};

/// Throws IOException with the system's reason.
[[noreturn]] void ThrowSocketError(int error);

}
