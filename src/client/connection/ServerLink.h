#pragma once

#include "client/connection/PingTracker.h"
#include "protocol/core/NetworkNodeType.h"

/// A connection to one server, from the attempt to open it until its end. Whatever ends it (a refusal, an error or a
/// missing answer), the owner is informed once. If the owner has stopped it, there is no event.
class ServerLink : public base::Object {
public:
    struct End {
        std::string Details;
        std::optional<int64_t> StatusCode; ///< of a server that refused the connection
        bool WasOpen = false;              ///< the connection was open and has been lost
    };
    ActionNative<const End&> EventEnded;

    /// The name is for the log. A server that doesn't answer for `timeout` counts as disconnected.
    ServerLink(base::Ref<BX::Network::ClientNetworkConnection> connection, std::string name, base::TimeSpan timeout);

    const base::Ref<BX::Network::ClientNetworkConnection> Connection;
    int64_t PingTime() const { return m_pings->Time(); }

    void Open();
    /// May be called while the connection is still being opened. Finishes when the connection has been closed
    /// completely. Never throws.
    Duskel::Async::Task<> StopAsync();
    /// Ends the connection as if the server had ended it.
    void Fail(End end);

protected:
    /// A connection to one of the servers behind the gateway, with the profile's account.
    static base::Ref<BX::Network::ClientNetworkConnection> MakeConnection(std::string_view path,
                                                                          ZR_MultiplayerCore::NetworkNodeType server);

    /// Called when the first messages can be sent. An exception ends the connection.
    virtual void OnConnected() = 0;

private:
    Duskel::Async::FireAndForget OpenAsync();
    void OnDisconnected(const BX::Network::NetworkDisconnectInfo& info);
    void OnTimeout();

    const std::string m_name;
    const base::TimeSpan m_timeout;
    base::Ref<PingTracker> m_pings;
    bool m_hasEnded = false;
};
