#pragma once

#include "base/Limits.h"
#include "net/core/CmdDesc.h"

namespace ZR_MultiplayerCore {

/// What somebody may still say, in messages: many at once, and later some in each second. It belongs to a connection,
/// until a server knows whose that is: then it shares that of the account, or who connects anew could say all of it
/// again.
class Allowance : public base::Object {
public:
    Allowance();
    /// False when he says far more than a game does.
    bool Take(int32_t cost = 1);

private:
    static constexpr double PerSecond = base::Limits::MessagesPerSecond, Most = base::Limits::MessagesAtOnce;
    double m_left = Most;
    base::TimeSpan m_last;
};

/// Takes a message off what its sender may still say, or throws KickValidateException. `cost` is in messages: see
/// base/Limits.h.
void RequireAllowance(const BX::Network::CmdDesc& message, int32_t cost = 1);

}
