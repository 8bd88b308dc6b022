/*
 * Keeps a budget of messages that refills with time, and refuses a sender whose budget is used up.
 */
#include "protocol/core/Allowance.h"

#include "base/Clock.h"
#include "net/connections/NetworkConnection.h"
#include "protocol/core/ValidateException.h"

namespace ZR_MultiplayerCore {

Allowance::Allowance() : m_last(base::Clock::Device().Elapsed()) {}

bool Allowance::Take(int32_t cost) {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    // With 50 left and a refill of 20 per second, 1.5 seconds add 30 and give 80, unless Most is
    // lower. m_last moves on even if the call then fails, so no time is credited twice.
    m_left = std::min(m_left + (now - std::exchange(m_last, now)).TotalSeconds() * PerSecond, Most);
    if (m_left < cost) return false;
    m_left -= cost;
    return true;
}

void RequireAllowance(const BX::Network::CmdDesc& message, int32_t cost) {
    // If the connection no longer exists, nothing is counted and the message passes.
    const auto sender = message.ReceiveInfo().Connection.Lock();
    if (sender && !sender->Data.Get<Allowance>()->Take(cost))
        throw KickValidateException(message, DisconnectMessage::NotValidated, "Nobody plays so fast");
}

}
