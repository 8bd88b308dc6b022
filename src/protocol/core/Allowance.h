#pragma once

#include "base/Limits.h"
#include "net/core/CmdDesc.h"

namespace ZR_MultiplayerCore {

/// A rate limit for messages: it allows a burst, and then some messages per second. It belongs to a connection until
/// the server knows the account. Then it is shared with the account, so that reconnecting doesn't reset it.
class Allowance : public base::Object {
public:
    Allowance();
    /// False if the sender has exceeded the limit, which normal clients never reach.
    bool Take(int32_t cost = 1);

private:
    static constexpr double PerSecond = base::Limits::MessagesPerSecond, Most = base::Limits::MessagesAtOnce;
    double m_left = Most;
    base::TimeSpan m_last;
};

/// Counts a message towards its sender's limit. Throws KickValidateException if the limit is exceeded. `cost` is in
/// messages: see base/Limits.h.
void RequireAllowance(const BX::Network::CmdDesc& message, int32_t cost = 1);

}
