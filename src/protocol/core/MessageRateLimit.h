#pragma once

#include "base/Limits.h"
#include "net/core/CmdDesc.h"

namespace ZR_MultiplayerCore {

/// A rate limit for messages: it allows a burst, and then some messages per second. Each connection has its own until
/// the server knows the account. Then all connections of the account share one, so that reconnecting doesn't reset it.
class MessageRateLimit : public base::Object {
public:
    MessageRateLimit();
    /// False if the sender has exceeded the limit, which normal clients never reach.
    bool TryConsume(int32_t cost = 1);

private:
    static constexpr double PerSecond = base::Limits::MessagesPerSecond, MaxMessages = base::Limits::MessageBurst;
    double m_messagesLeft = MaxMessages;
    base::TimeSpan m_lastTime;
};

/// Counts a message towards its sender's limit. Throws KickValidateException if the limit is exceeded. `cost` is in
/// messages: see base/Limits.h.
void CheckMessageRate(const BX::Network::CmdDesc& message, int32_t cost = 1);

}
