#include "protocol/core/Allowance.h"

#include "base/Clock.h"
#include "base/Limits.h"
#include "net/connections/NetworkConnection.h"
#include "protocol/core/ValidateException.h"

namespace ZR_MultiplayerCore {

namespace {
class Allowance : public base::Object {
public:
    bool Take(int32_t cost) {
        const base::TimeSpan now = base::Clock::Device().Elapsed();
        m_left = std::min(m_left + (now - std::exchange(m_last, now)).TotalSeconds() * PerSecond, Most);
        return (m_left -= cost) >= 0;
    }

private:
    static constexpr double PerSecond = base::Limits::MessagesPerSecond, Most = base::Limits::MessagesAtOnce;
    double m_left = Most;
    base::TimeSpan m_last = base::Clock::Device().Elapsed();
};
}

void RequireAllowance(const BX::Network::CmdDesc& message, int32_t cost) {
    const auto sender = message.ReceiveInfo().Connection.Lock();
    if (sender && !sender->Data.Get<Allowance>()->Take(cost))
        throw KickValidateException(message, DisconnectMessage::NotValidated, "Nobody plays so fast");
}

}
