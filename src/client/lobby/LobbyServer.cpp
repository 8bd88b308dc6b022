/*
 * Introduces the player to the lobby as soon as the connection is open and turns the lobby's
 * verdict into EventAdmitted or a failure of the link.
 */
#include "client/lobby/LobbyServer.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/profile/Profile.h"

using namespace BX::Network;
using namespace ZR_MultiplayerCore;

LobbyServer::LobbyServer()
    : ServerLink(MakeConnection(Path, NetworkNodeType::LobbyServer), "LobbyServer", std::chrono::seconds(90)) {}

// The answer's handler is added before the request is sent. EventConnected only means that the
// request is on its way, not that the player is admitted.
void LobbyServer::OnConnected() {
    Connection->DoAddHandler<CmdConnectLobbyServerAnswerDesc>(/*validate*/ {},
                                                              Method<&LobbyServer::OnCanConnectToLobbyServer>(this),
                                                              /*oneOff*/ true); // removes the handler after one message
    const auto& account = Profile::Instance().AuthenticationSettings;
    auto request = CmdDesc::Get<CmdCanConnectLobbyServerDesc>();
    request->PlayerId = account.PlayerID;
    request->Token = account.PlayerToken;
    request->BattleExitToken = account.BattleExitToken;
    request->ProtocolVersion = CmdDesc::Version;
    request->BundleVersion = BXInfoHelperCombo::BundleVersion();
    Connection->Send(std::move(request));
    EventConnected.SafeInvoke();
}

void LobbyServer::OnCanConnectToLobbyServer(CmdConnectLobbyServerAnswerDesc& answer) {
    // Cleared and saved even if the lobby refuses, or the next connection would send a used token.
    Profile::Instance().AuthenticationSettings.BattleExitToken.clear(); // it is only valid once
    Profile::Instance().SaveAuthenticationSettings();
    if (answer.CanConnect == CanConnectResult::Allow) return EventAdmitted.SafeInvoke();
    // The refusal came over an open connection, so FindBattleController reports a disconnection,
    // not a failed connection.
    Fail({.Details = "Could not connect to host because answer " + base::EnumText(answer.CanConnect), .WasOpen = true});
}
