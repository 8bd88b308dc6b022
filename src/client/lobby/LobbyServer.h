#pragma once

#include "client/connection/ServerLink.h"
#include "protocol/login/Handshakes.h"

/// The connection to the lobby, which brings players together for battles. It identifies the player to the lobby.
class LobbyServer final : public ServerLink {
public:
    static constexpr const char* Path = "lobby/sessions/client-session";

    /// Connects to the lobby of the profile's server, with the profile's account.
    LobbyServer();

    // Raised in this order.
    ActionNative<> EventConnected;
    ActionNative<> EventAdmitted; ///< the player may request a battle now

private:
    void OnConnected() override;
    void OnCanConnectToLobbyServer(ZR_MultiplayerCore::CmdConnectLobbyServerAnswerDesc& answer);
};
