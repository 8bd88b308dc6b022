#pragma once

#include "net/core/CmdDesc.h"

namespace ZR_MultiplayerCore {

/// Takes a message off what its sender may still say, or throws KickValidateException when he says far more than a
/// game does. Some cost a server as much as hundreds of others.
void RequireAllowance(const BX::Network::CmdDesc& message, int32_t cost = 1);

/// What a password costs that is checked or chosen: it is hashed, which takes long, and others who log in wait.
inline constexpr int32_t PasswordCost = 300;

}
