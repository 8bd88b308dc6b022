#pragma once

#include "client/connection/PingTracker.h"
#include "protocol/core/NetworkNodeType.h"

/// A connection to one server, from the attempt to open it to its end. Whatever ends it, the owner hears so once: a
/// refusal, an error, silence. He hears nothing when he has stopped it himself.
class ServerLink : public base::Object {
public:
    struct End {
        std::string Details;
        std::optional<int64_t> StatusCode; ///< of a server that didn't let us in
        bool WasOpen = false;              ///< there was a connection, and it is lost
    };
    ActionNative<const End&> EventEnded;

    /// The name is for the log. A server that doesn't answer for so long counts as gone.
    ServerLink(base::Ref<BX::Network::ClientNetworkConnection> connection, std::string name, base::TimeSpan patience);

    const base::Ref<BX::Network::ClientNetworkConnection> Connection;
    int64_t PingTime() const { return m_pings->Time(); }

    void Open();
    /// May be called while it still opens. Ends when nothing of the connection is left, and never fails.
    Duskel::Async::Task<> StopAsync();
    /// Ends it as if the server had.
    void Fail(End end);

protected:
    /// A connection to one of the servers behind the gateway, with the account of the profile.
    static base::Ref<BX::Network::ClientNetworkConnection> MakeConnection(std::string_view path,
                                                                          ZR_MultiplayerCore::NetworkNodeType server);

    /// The first messages may be sent. What it throws ends the connection.
    virtual void OnConnected() = 0;

private:
    Duskel::Async::FireAndForget OpenAsync();
    void OnDisconnected(const BX::Network::NetworkDisconnectInfo& info);
    void OnSilence();

    const std::string m_name;
    const base::TimeSpan m_patience;
    base::Ref<PingTracker> m_pings;
    bool m_hasEnded = false;
};
