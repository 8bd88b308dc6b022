/*
 * Gathers three kinds of measurements in one PlayerBattleInfo and hands it to the link at
 * intervals. Tick drives everything: it advances the native ping, asks the link for the
 * connection's ping, runs the frame counter, and sends the report when it is due. Frame rates come
 * in through the counter's event.
 */
#include "client/battle/session/PlayerBattleInfoController.h"

#include "base/Clock.h"

using base::DateTime;

static DateTime Now() { return base::Clock::Device().UtcNow(); }

PlayerBattleInfoController::PlayerBattleInfoController(IBattleHostLink& link, int32_t sendIntervalSeconds)
    : m_link(link), m_sendInterval(sendIntervalSeconds), m_address(link.Address()),
      m_updatePingStartTime(Now().AddSeconds(30)) {
    m_fpsCounter.EventFPSChanged += Method<&PlayerBattleInfoController::OnFramerate>(this);
}

void PlayerBattleInfoController::Tick() {
    const DateTime now = Now();
    UpdateNativePing(now);
    UpdateSMPing(now);
    m_fpsCounter.Tick();
    if ((now - m_lastBattleInfoSended).TotalSeconds() > m_sendInterval) SendBattleInfo(now);
}

/// Lost pings aren't recorded. They are followed by the same pause as others.
void PlayerBattleInfoController::UpdateNativePing(DateTime now) {
    constexpr double Pause = 3;
    if (m_address.empty()) return;
    if (!m_nativePing) {
        // The first value of m_timeToSendPing is the end of the initial half minute, so native
        // pings need no IsMeasuring check.
        if (now > m_timeToSendPing) m_nativePing.emplace(m_address);
        return;
    }
    if (!m_nativePing->IsDone()) return;
    if (m_nativePing->Time() >= 0) m_info.NativePings.Add({m_nativePing->Time(), m_link.Reachability()});
    m_timeToSendPing = now.AddSeconds(Pause);
    m_nativePing.reset();
}

/// SM pings are measured over the game's connection, unlike native ones.
void PlayerBattleInfoController::UpdateSMPing(DateTime now) {
    constexpr double UpdateInterval = 10;
    if (!IsMeasuring(now) || now < m_smPingUpdateTime) return;
    const std::optional<int32_t> ping = m_link.Ping();
    // The update time stays as it was, so the next tick asks again instead of waiting 10 seconds.
    if (!ping) return;
    m_smPingUpdateTime = now.AddSeconds(UpdateInterval);
    m_info.SMPings.Add({*ping, m_link.Reachability()});
    m_link.SendPing(*ping);
}

void PlayerBattleInfoController::OnFramerate() {
    if (IsMeasuring(Now())) m_info.Framerates.Add(static_cast<int32_t>(m_fpsCounter.FPS));
}

void PlayerBattleInfoController::SendBattleInfo(DateTime now) {
    m_link.SendBattleInfo(m_info);
    // Emptied after sending, so that no measurement is reported twice.
    m_info = {};
    m_lastBattleInfoSended = now;
}
