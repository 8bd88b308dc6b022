#pragma once

#include "protocol/login/Authorization.h"
#include "protocol/login/Handshakes.h"
#include "protocol/metagame/Registration.h"

// Handlers for the answers to logins and handshakes, and for a few other messages. Most only raise an event.

namespace ZR_MultiplayerCore {

struct HostAnswers {
    static void Register();
};

struct CmdAuthorizeAnswer : CmdEventHandler<CmdAuthorizeAnswerDesc> {
    void Execute() override;
};
struct CmdConnectHostAnswer : CmdEventHandler<CmdConnectHostAnswerDesc> {};
struct CmdSyncGameTimeHost : CmdEventHandler<CmdSyncGameTimeHostDesc> {};
struct CmdCommunicationServerAvailable : CmdEventHandler<CmdCommunicationServerAvailableDesc> {};
struct CmdConnectLobbyServerAnswer : CmdEventHandler<CmdConnectLobbyServerAnswerDesc> {};
struct CmdSyncGameTime : CmdEventHandler<BX::Network::CmdSyncGameTimeDesc> {};

/// Answers the host's request for the profile of this device.
struct CmdGetProfile : BX::Network::CmdHandler<CmdGetProfileDesc> {
    void Execute() override;
};

}
