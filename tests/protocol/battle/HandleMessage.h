#pragma once

#include "game/battle/session/SessionInfo.h"
#include "net/connections/ServerNetworkConnection.h"
#include "net/core/CmdHandler.h"
#include "protocol/battle/Participants.h"

namespace ZR_MultiplayerCore {

/// Handles a message as if `sender` had sent it, or an unknown client if it's null. Returns the error, or an empty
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
