/*
 * Limits messages with an allowance that is refilled from the elapsed time whenever a message
 * arrives, so it needs no timer.
 */
#include "protocol/core/MessageRateLimit.h"

#include "base/Clock.h"
#include "net/connections/NetworkConnection.h"
#include "protocol/core/ValidateException.h"

namespace ZR_MultiplayerCore {

MessageRateLimit::MessageRateLimit() : m_lastTime(base::Clock::Device().Elapsed()) {}

bool MessageRateLimit::TryConsume(int32_t cost) {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    // The exchange stores the new time even if the message is then refused, so no interval is
    // credited twice.
    m_messagesLeft =
        std::min(m_messagesLeft + (now - std::exchange(m_lastTime, now)).TotalSeconds() * PerSecond, MaxMessages);
    // A refused message costs nothing: with 2 left and a cost of 3, the 2 stay.
    if (m_messagesLeft < cost) return false;
    m_messagesLeft -= cost;
    return true;
}

void CheckMessageRate(const BX::Network::CmdDesc& message, int32_t cost) {
    // Null once the connection is gone; the message then isn't counted.
    const auto sender = message.ReceiveInfo().Connection.Lock();
    if (sender && !sender->Data.Get<MessageRateLimit>()->TryConsume(cost))
        throw KickValidateException(message, DisconnectMessage::NotValidated, "Too many messages");
}

}
