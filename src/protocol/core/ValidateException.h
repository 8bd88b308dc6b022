#pragma once

#include "net/core/CmdDesc.h"
#include "net/core/HandleFailure.h"
#include "protocol/core/DisconnectMessage.h"

// The exceptions that handlers throw for invalid commands.

namespace ZR_MultiplayerCore {

/// The command is ignored. Unless the server tolerates invalid commands, it also kicks the sender, with the reason
/// NotValidated.
class ValidateException : public BX::Network::ValidateException {
public:
    ValidateException(const BX::Network::CmdDesc& command, std::string_view comment);
};

/// The server kicks the sender.
class KickValidateException : public BX::Network::HandleFailure::Rejected {
public:
    KickValidateException(DisconnectMessage reason, std::string message, int32_t accountID = -1);
    KickValidateException(const BX::Network::CmdDesc& command, DisconnectMessage reason, std::string_view comment,
                          int32_t accountID = -1);

    const DisconnectMessage Reason;
    const int32_t AccountID; ///< the sender's account, or -1 if not given
};

}
