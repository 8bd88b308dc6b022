#pragma once

#include "client/connection/ServerLink.h"
#include "protocol/login/Handshakes.h"

/// The connection to the lobby, where players are brought together for battles. It tells the lobby who comes.
class LobbyServer final : public ServerLink {
public:
    static constexpr const char* Path = "lobby/sessions/client-session";

    /// Connects to that of the profile's server, with the account of the profile.
    LobbyServer();

    // In this order.
    ActionNative<> EventConnected;
    ActionNative<> EventLetIn; ///< he may ask for a battle now

private:
    void OnConnected() override;
    void OnCanConnectToLobbyServer(ZR_MultiplayerCore::CmdConnectLobbyServerAnswerDesc& answer);
};
