#include "net/core/HostLookup.h"

#include "async/TaskFunctions.h"
#include "base/Errors.h"
#include "base/ThreadPool.h"

#include <arpa/inet.h>
#include <netdb.h>

namespace BX::Network {

namespace {
using Addresses = std::vector<IpAddress>;

std::optional<IpAddress> AddressOf(const addrinfo& info) {
    char text[NI_MAXHOST];
    if (getnameinfo(info.ai_addr, info.ai_addrlen, text, sizeof text, nullptr, 0, NI_NUMERICHOST) != 0) return {};
    return IpAddress::TryParse(text);
}

/// Blocks the thread.
Addresses LookUp(const std::string& host) {
    const addrinfo hints{.ai_family = AF_UNSPEC, .ai_socktype = SOCK_STREAM};
    addrinfo* found = nullptr;
    if (const int error = getaddrinfo(host.c_str(), nullptr, &hints, &found))
        throw base::IOException(gai_strerror(error));
    const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> owner(found, freeaddrinfo);
    Addresses addresses;
    for (; found; found = found->ai_next)
        if (const auto address = AddressOf(*found)) addresses.push_back(*address);
    if (addresses.empty()) throw base::IOException("The host has no address that can be used");
    return addresses;
}
}

Duskel::Async::Task<Addresses> LookUpHostAsync(std::string host, base::CancellationToken token) {
    const Duskel::Async::TaskCompletionSource<Addresses> found;
    base::ThreadPool::Post([found, host = std::move(host)] {
        try {
            found.SetResult(LookUp(host));
        } catch (...) {
            found.SetException(std::current_exception());
        }
    });
    return Duskel::Async::WithCancellation(found.Task(), token);
}

}
