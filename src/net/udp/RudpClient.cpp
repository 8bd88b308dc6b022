/*
 * Turns a configured URL into a connected transport. The URL is checked once at construction;
 * ConnectAsync then resolves the host and tries the addresses one after another until
 * RudpTransportHost connects to one. Failures to connect are collected and thrown together at the
 * end, while a failed lookup ends the attempt immediately.
 */
#include "net/udp/RudpClient.h"

#include "base/Json.h"
#include "net/core/HostLookup.h"
#include "net/core/NetExceptions.h"
#include "net/core/Uri.h"
#include "net/udp/RudpTransportHost.h"

namespace BX::Network::Rudp {

using base::Format;
using base::Ref;
using Duskel::Async::Task;

namespace {
// Runs in the initializer of m_configuration, so a client with an unsuitable URL is never
// constructed.
RudpConfiguration Verified(RudpConfiguration configuration) {
    const Uri uri = Uri::Parse(configuration.Url);
    if (uri.Scheme != "rudp")
        throw base::ArgumentException(Format("Url '{0}': scheme is not {1}.", configuration.Url, "rudp"), "url");
    if (uri.Target != "/")
        throw base::ArgumentException(Format("Url '{0}': path and query is not supported.", configuration.Url), "url");
    return configuration;
}

bool IsIPv4(const IpAddress& address) { return address.Bytes().size() == 4; }
}

RudpClient::RudpClient(RudpConfiguration configuration)
    : m_configuration(Verified(std::move(configuration))),
      m_logger(Aldermoor::Logging::AotLog::ForContext<RudpClient>()) {}

Task<Ref<INetTransport>> RudpClient::ConnectAsync(base::CancellationToken token) {
    const Uri server = Uri::Parse(ConnectUrl());
    const std::vector<IpAddress> addresses = co_await ResolveHostAsync(server.Host, token);
    std::vector<std::exception_ptr> failures;
    for (const IpAddress& address : addresses) {
        const std::string url = RudpTransportHost::UrlOf(address, server.Port);
        m_logger.Information("Connecting to {Url}.", url);
        try {
            // The `co_await` has to stay inside the `try`: returning the task itself would let its
            // exception bypass the handler. Exceptions of other types aren't caught and skip the
            // remaining addresses.
            co_return co_await RudpTransportHost::ConnectAsync(m_configuration, address, server.Port, token);
        } catch (const NetworkConnectException&) {
            failures.push_back(std::current_exception());
            m_logger.Warning(failures.back(), "Failed to connect to {Url}.", url);
        }
    }
    // Also reached if the lookup returned no addresses; the inner exception is then an empty
    // aggregate.
    throw NetworkConnectException(Format("Failed to connect to {0}.", ConnectUrl()),
                                  std::make_exception_ptr(AggregateException(std::move(failures))));
}

Task<std::vector<IpAddress>> RudpClient::ResolveHostAsync(std::string host, base::CancellationToken token) {
    // A literal address needs no lookup.
    if (const auto address = IpAddress::TryParse(host)) co_return std::vector{*address};
    try {
        const std::vector<IpAddress> found = co_await LookUpHostAsync(host, token);
        std::vector<IpAddress> addresses;
        // Two passes put IPv4 first and keep the lookup's order within each family: IPv6 A, IPv4
        // B, IPv6 C becomes B, A, C.
        std::ranges::copy_if(found, std::back_inserter(addresses), IsIPv4);
        std::ranges::copy_if(found, std::back_inserter(addresses), std::not_fn(IsIPv4));
        base::Json::Array texts;
        for (const IpAddress& address : addresses) texts.emplace_back(address.ToString());
        m_logger.Information("Resolved {Host} to {@IPs}.", host, base::Json(std::move(texts)));
        co_return addresses;
    } catch (const base::IOException& error) {
        // Converted so that callers of ConnectAsync get the same exception type for a failed
        // lookup as for a failed connection.
        throw NetworkConnectException(
            Format("Failed to resolve host name '{0}': network error '{1}' occurred.", host, error.Message()),
            std::current_exception());
    }
}

Ref<ClientNetworkConnection> CreateRudpClientConnection(RudpConfiguration configuration) {
    return base::Make<ClientNetworkConnection>(base::Make<RudpClient>(std::move(configuration)));
}

}
