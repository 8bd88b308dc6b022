#pragma once

#include "net/core/CmdDesc.h"

namespace ZR_MultiplayerCore {

/// Takes a message off what its sender may still say, or throws KickValidateException when he says far more than a
/// game does. `cost` is in messages: see base/Limits.h.
void RequireAllowance(const BX::Network::CmdDesc& message, int32_t cost = 1);

}
