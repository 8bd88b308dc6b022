#include "protocol/core/MessageRateLimit.h"

#include "base/Clock.h"
#include "net/connections/NetworkConnection.h"
#include "protocol/core/ValidateException.h"

namespace ZR_MultiplayerCore {

MessageRateLimit::MessageRateLimit() : m_lastTime(base::Clock::Device().Elapsed()) {}

bool MessageRateLimit::TryConsume(int32_t cost) {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    m_left = std::min(m_left + (now - std::exchange(m_lastTime, now)).TotalSeconds() * PerSecond, MaxMessages);
    if (m_left < cost) return false;
    m_left -= cost;
    return true;
}

void CheckMessageRate(const BX::Network::CmdDesc& message, int32_t cost) {
    const auto sender = message.ReceiveInfo().Connection.Lock();
    if (sender && !sender->Data.Get<MessageRateLimit>()->TryConsume(cost))
        throw KickValidateException(message, DisconnectMessage::NotValidated, "Too many messages");
}

}
