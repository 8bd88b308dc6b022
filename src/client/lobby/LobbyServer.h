#pragma once

#include "client/connection/ServerLink.h"
#include "protocol/login/Handshakes.h"

/// The connection to the lobby, which brings players together for battles. It identifies the player to the lobby.
class LobbyServer final : public ServerLink {
public:
    static constexpr const char* Path = "lobby/sessions/client-session";

    /// Uses the server and the account of the profile. Call Open to connect.
    LobbyServer();

    // Raised in this order.
    ActionNative<> EventConnected;
    ActionNative<> EventAdmitted; ///< the player may request a battle now

private:
    void OnConnected() override;
    void OnCanConnectToLobbyServer(ZR_MultiplayerCore::CmdConnectLobbyServerAnswerDesc& answer);
};
