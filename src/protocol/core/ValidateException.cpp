/*
 * Builds the exceptions for invalid commands. Given a command, both classes put its name before
 * the comment; the kicking one also derives the close status and text from the reason.
 */
#include "protocol/core/ValidateException.h"

namespace ZR_MultiplayerCore {

static std::string NotValidated(const BX::Network::CmdDesc& command, std::string_view comment) {
    return base::Format("NotValidated {0}: {1}", command.TypeInfo().Name(), comment);
}

ValidateException::ValidateException(const BX::Network::CmdDesc& command, std::string_view comment)
    : BX::Network::ValidateException(NotValidated(command, comment)) {}

KickValidateException::KickValidateException(DisconnectMessage reason, std::string message, int32_t accountID)
    : Rejected(ToCloseStatus(reason), DescriptionOf(reason), std::move(message)), Reason(reason), AccountID(accountID) {
}

// The message starts with "NotValidated" whatever `reason` is, so handlers must look at Reason.
KickValidateException::KickValidateException(const BX::Network::CmdDesc& command, DisconnectMessage reason,
                                             std::string_view comment, int32_t accountID)
    : KickValidateException(reason, NotValidated(command, comment), accountID) {}

}
