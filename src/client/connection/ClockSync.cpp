#include "client/connection/ClockSync.h"

#include "base/Clock.h"

using BX::Network::CmdDesc;
using BX::Network::CmdSyncGameTimeDesc;

base::Ref<CmdSyncGameTimeDesc> ClockSync::MakeRequest() const {
    auto request = CmdDesc::Get<CmdSyncGameTimeDesc>();
    request->ClientTime = m_clock();
    return request;
}

/// Calculates as if the messages hadn't waited on either machine. The answer is assumed to take half the round trip.
bool ClockSync::AddSample(const CmdSyncGameTimeDesc& answer) {
    const base::TimeSpan waited = base::Clock::Device().UtcNow() - answer.ReceiveInfo().Timestamp; // in the queue
    const base::DateTime received = m_clock() - waited - answer.HostSlowdown;
    const base::TimeSpan halfWay =
        base::TimeSpan::FromMilliseconds((received - answer.ClientTime).TotalMilliseconds() * 0.5);
    const base::TimeSpan clockOffset = answer.HostTime - answer.HostSlowdown + halfWay - received;
    // The first exchange is slower than the others, so it doesn't count.
    if (++m_answers > 1) m_sum += clockOffset.TotalSeconds();
    return m_answers >= Exchanges;
}
