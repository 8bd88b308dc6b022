#pragma once

#include "game/battle/session/SessionInfo.h"
#include "net/connections/ServerNetworkConnection.h"
#include "net/core/CmdHandler.h"
#include "protocol/battle/Participants.h"

namespace ZR_MultiplayerCore {

/// Handles a message from this player, or from an unknown client if there is no sender. Returns the error, or an empty
/// text.
inline std::string HandleMessage(const BX::Network::CmdHandlerContainer& handlers,
                                 const base::Ref<BX::Network::CmdDesc>& message,
                                 base::Ptr<ZR_Core::SessionInfoPlayer> sender = nullptr) {
    const auto connection = base::Make<BX::Network::ServerNetworkConnection>();
    if (sender) SessionInfoPlayerFunctions::SetSessionInfoPlayer(*connection, base::Ref(sender.Get()));
    message->InitializeReceiveInfo({.Connection = base::Ref<BX::Network::NetworkConnection>(connection)});
    const auto result = handlers.Handle(message);
    if (!result.IsFailed()) return result.IsHandled() ? "" : "no handler";
    return base::ErrorMessage(result.Exceptions()[0]);
}

}
