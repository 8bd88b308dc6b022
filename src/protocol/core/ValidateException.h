#pragma once

#include "net/core/CmdDesc.h"
#include "net/core/HandleFailure.h"
#include "protocol/core/DisconnectMessage.h"

// What a handler throws that finds a command wrong.

namespace ZR_MultiplayerCore {

/// The command is ignored. A server that kicks for it says NotValidated.
class ValidateException : public BX::Network::ValidateException {
public:
    ValidateException(const BX::Network::CmdDesc& command, std::string_view comment);
};

/// A server throws the sender out.
class KickValidateException : public BX::Network::HandleFailure::Rejected {
public:
    KickValidateException(DisconnectMessage reason, std::string message, int32_t accountID = -1);
    KickValidateException(const BX::Network::CmdDesc& command, DisconnectMessage reason, std::string_view comment,
                          int32_t accountID = -1);

    const DisconnectMessage Reason;
    const int32_t AccountID; ///< or -1
};

}
