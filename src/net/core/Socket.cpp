/*
 * Wraps a non-blocking socket that is registered in the network thread's epoll set. Events are
 * edge-triggered, so a caller reads or writes until it gets nullopt and then waits for the
 * matching signal, which OnEvents raises. An alarm raises the readable signal too, so waking up
 * doesn't prove that there is data. The flags and the alarm list have no lock here.
 */
#include "net/core/Socket.h"

#include "base/Errors.h"
#include "net/core/NetworkThread.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <sys/epoll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace BX::Network {

namespace {
/// Returns nullopt if the operation would block.
std::optional<size_t> ToByteCount(ssize_t result) {
    // Zero is a result too: on a stream, it means that the peer has finished sending.
    if (result >= 0) return result;
    if (errno == EAGAIN || errno == EWOULDBLOCK || errno == EINTR) return std::nullopt;
    ThrowSocketError(errno);
}
}

void ThrowSocketError(int error) { throw base::IOException(std::generic_category().message(error)); }

int Socket::OpenTcp(const IpAddress& address) {
    const int family = address.Bytes().size() == 4 ? AF_INET : AF_INET6;
    const int handle = socket(family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (handle < 0) ThrowSocketError(errno);
    return handle;
}

Socket::Socket(int handle) : m_handle(handle) {
    fcntl(m_handle, F_SETFD, FD_CLOEXEC); // child processes shouldn't inherit it
    int type = 0;
    socklen_t size = sizeof type;
    getsockopt(m_handle, SOL_SOCKET, SO_TYPE, &type, &size);
    // The network thread casts this pointer back when an event arrives, so the socket has to stay
    // at its address.
    epoll_event event{.events = EPOLLIN | EPOLLRDHUP | EPOLLET, .data = {.ptr = this}};
    if (type != SOCK_DGRAM) event.events |= EPOLLOUT; // datagram sockets would raise it after each sent datagram
    epoll_ctl(NetworkThread::Instance()->m_sockets, EPOLL_CTL_ADD, m_handle, &event);
}

Socket::~Socket() {
    // Closing alone doesn't stop the events if a child process that is just being started has a copy of the handle.
    epoll_ctl(NetworkThread::Instance()->m_sockets, EPOLL_CTL_DEL, m_handle, nullptr);
    // The list holds raw pointers, and RaiseAlarms would otherwise use a destroyed socket.
    if (m_alarm) std::erase(NetworkThread::Instance()->m_alarms, this);
    close(m_handle);
}

void Socket::Connect(const IpAddress& address, uint16_t port) {
    const base::ByteView bytes = address.Bytes();
    sockaddr_in6 ipv6Name{.sin6_family = AF_INET6, .sin6_port = htons(port)};
    auto& ipv4Name = reinterpret_cast<sockaddr_in&>(ipv6Name); // the port has the same offset in both structures
    if (bytes.size() == 4) ipv4Name.sin_family = AF_INET;
    std::memcpy(bytes.size() == 4 ? static_cast<void*>(&ipv4Name.sin_addr) : &ipv6Name.sin6_addr, bytes.data(),
                bytes.size());
    // EINPROGRESS is normal for a non-blocking socket. The writable signal tells when the attempt
    // has ended, and CheckConnected how.
    if (connect(m_handle, reinterpret_cast<const sockaddr*>(&ipv6Name), sizeof ipv6Name) != 0 && errno != EINPROGRESS)
        ThrowSocketError(errno);
}

void Socket::CheckConnected() const {
    int error = 0;
    socklen_t size = sizeof error;
    getsockopt(m_handle, SOL_SOCKET, SO_ERROR, &error, &size);
    sockaddr_storage peer;
    size = sizeof peer;
    // Without a pending error, the socket may still be unconnected; getpeername then fails with
    // ENOTCONN.
    if (error == 0 && getpeername(m_handle, reinterpret_cast<sockaddr*>(&peer), &size) != 0) error = errno;
    if (error != 0) ThrowSocketError(error);
}

std::optional<size_t> Socket::TryRead(std::span<uint8_t> buffer) {
    if (std::exchange(m_isDrained, false)) return std::nullopt;
    const std::optional<size_t> size = ToByteCount(recv(m_handle, buffer.data(), buffer.size(), 0));
    // On a stream, a short read means that the kernel's buffer is empty: after 1000 bytes into a
    // buffer of 4096, the next call returns nullopt without a system call. Once the connection is
    // ending, no further event may come, so reading must go on until recv reports the end.
    m_isDrained = size && *size < buffer.size() && !m_isEnding;
    return size;
}

std::optional<size_t> Socket::TryWrite(base::ByteView bytes) {
    // May accept fewer bytes than given; the caller has to send the rest.
    return ToByteCount(send(m_handle, bytes.data(), bytes.size(), MSG_NOSIGNAL));
}

void Socket::WakeAfter(std::chrono::milliseconds time) {
    // A socket with an alarm is already listed, so a second call just moves the time.
    if (!m_alarm) NetworkThread::Instance()->m_alarms.push_back(this);
    m_alarm = std::chrono::steady_clock::now() + time;
}

// Leaves the handle open for the destructor. The hang-up event that follows wakes waiting readers
// and writers.
void Socket::Abort() noexcept { shutdown(m_handle, SHUT_RDWR); }

void Socket::OnEvents(uint32_t events) noexcept {
    if (events & (EPOLLRDHUP | EPOLLHUP | EPOLLERR)) m_isEnding = true;
    // New data may have arrived since the short read, so the next TryRead has to ask the kernel.
    m_isDrained = false;
    if (m_isEnding || events & EPOLLIN) m_readable.Raise();
    if (m_isEnding || events & EPOLLOUT) m_writable.Raise();
}

Duskel::Async::Task<> Socket::Signal::Next() {
    // Makes the same task pending again instead of creating one, so a signal serves one wait at a
    // time.
    m_task->Reuse();
    return *m_task;
}

}
