/*
 * Times one ICMP echo on a thread pool thread. The constructor posts the job and returns at once.
 * The job and the object share an Answer, so the object may be destroyed while the job still runs,
 * and callers poll the atomics in it.
 */
#include "engine/web/IcmpPing.h"

#include "base/Clock.h"
#include "base/ThreadPool.h"

#include <netdb.h>
#include <netinet/icmp6.h>
#include <netinet/ip_icmp.h>
#include <poll.h>
#include <unistd.h>

namespace engine {

struct IcmpPing::Answer : base::Object {
    std::atomic<bool> IsDone = false;
    std::atomic<int32_t> Milliseconds = None;
};

namespace {
constexpr int TimeoutMs = 5000;

struct Socket {
    explicit Socket(int family)
        : Handle(socket(family, SOCK_DGRAM | SOCK_CLOEXEC, family == AF_INET6 ? int(IPPROTO_ICMPV6) : IPPROTO_ICMP)) {}
    ~Socket() {
        if (Handle >= 0) close(Handle);
    }
    const int Handle;
};

/// The system fills in the checksum and the identifier, and only delivers the reply that belongs to this socket.
bool SendRequest(const Socket& socket, const addrinfo& to) {
    // The other seven bytes of the echo header are zero, and no payload follows.
    const uint8_t request[8] = {uint8_t(to.ai_family == AF_INET6 ? ICMP6_ECHO_REQUEST : ICMP_ECHO)};
    // Connecting a datagram socket sends nothing; it only sets the peer for send and recv. It also
    // fails if the socket couldn't be created.
    return connect(socket.Handle, to.ai_addr, to.ai_addrlen) == 0 &&
           send(socket.Handle, request, sizeof request, 0) == sizeof request;
}

bool ReceiveAnswer(const Socket& socket) {
    pollfd wait{.fd = socket.Handle, .events = POLLIN};
    uint8_t answer[64];
    // A timeout gives 0 and an error -1, and both count as no answer.
    return poll(&wait, 1, TimeoutMs) == 1 && recv(socket.Handle, answer, sizeof answer, 0) > 0;
}

int32_t MeasurePing(const std::string& host) {
    const addrinfo hints{.ai_socktype = SOCK_DGRAM};
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), nullptr, &hints, &found) != 0) return IcmpPing::None;
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, &freeaddrinfo);
    const Socket socket(found->ai_family);
    // Taken after the name lookup, so that the lookup isn't measured.
    const base::TimeSpan start = base::Clock::Device().Elapsed();
    if (!SendRequest(socket, *found) || !ReceiveAnswer(socket)) return IcmpPing::None;
    return int32_t((base::Clock::Device().Elapsed() - start).TotalMilliseconds());
}
}

IcmpPing::IcmpPing(std::string host) : m_host(std::move(host)), m_answer(base::Make<Answer>()) {
    base::ThreadPool::Post([host = m_host, answer = m_answer] {
        answer->Milliseconds = MeasurePing(host);
        // Set last, so that whoever sees true also sees the final time.
        answer->IsDone = true;
    });
}

bool IcmpPing::IsDone() const noexcept { return m_answer->IsDone; }
int32_t IcmpPing::Milliseconds() const noexcept { return m_answer->Milliseconds; }

}
