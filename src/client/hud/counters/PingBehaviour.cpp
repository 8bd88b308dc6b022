/*
 * Measures the ping about once a second and shows it only while the connection is bad or has just
 * recovered. Tick takes the ping from the battle host's connection, colours the label, lets
 * UpdateState move between Good, Bad and Normal, and then picks the matching indicator.
 * UpdateIndicator depends on that state, so it has to run after UpdateState.
 */
#include "client/hud/counters/PingBehaviour.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/battle/session/IBattleHostConnection.h"
#include "core/utils/Singleton.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(PingBehaviour, Base<UIBehaviourBase>, m_badConnectionLabel, m_pingLabel, m_greenPingColor, m_yellowPingColor,
         m_redPingColor, m_greenPingIndicator, m_yellowPingIndicator, m_redPingIndicator, m_yellowPingBounce,
         m_redPingBounce, m_desapearTime)

/// Not set without a connection.
static std::optional<int32_t> MeasuredPing() {
    const auto host = BX::Core::SingletonManual<IBattleHostConnection>::Instance();
    return host ? host->Ping() : std::nullopt;
}

void PingBehaviour::OnInit() {
    m_pingLabelText = StringExt::Translate("lbl_ping_value");
    m_state = ConnectionState::Good;
    m_lastUpdate.reset();
    m_badConnectionLabel->GetObject().SetActive(false);
    m_pingLabel->GetObject().SetActive(false);
    UpdateIndicator();
    // A battle whose logic runs locally has no remote host to measure, so the display stays off
    // and Tick returns at once.
    SetActive(GameProgram().IsRemoteBattleLogic());
}

void PingBehaviour::SetActive(bool isActive) {
    m_isActive = isActive;
    GetObject().SetActive(isActive);
}

int32_t PingBehaviour::PingValue() { return MeasuredPing().value_or(0); }

engine::Color PingBehaviour::ColorOf(int32_t ping) const {
    // With the default bounds, up to 49 is green, 50 to 119 is yellow, and 120 or more is red.
    return ping < m_yellowPingBounce ? m_greenPingColor : ping < m_redPingBounce ? m_yellowPingColor : m_redPingColor;
}

void PingBehaviour::UpdateIndicator() {
    const engine::Color color = PingColor();
    bool isDone = m_state == ConnectionState::Good; // a good connection needs no indicator
    for (const auto& [indicator, indicatorColor] :
         {std::pair(m_greenPingIndicator, m_greenPingColor), std::pair(m_yellowPingIndicator, m_yellowPingColor),
          std::pair(m_redPingIndicator, m_redPingColor)}) {
        indicator->GetObject().SetActive(!isDone && indicatorColor == color);
        // Lets at most one indicator show: if two colours are set to the same value, the first
        // match wins.
        isDone |= indicatorColor == color;
    }
}

void PingBehaviour::Tick() {
    if (!m_isActive) return;
    // This also clears m_isActive, so the display doesn't return by itself when a ping is
    // available again; SetActive or OnInit has to switch it on.
    if (!MeasuredPing()) return SetActive(false);
    const double now = engine::Time::SinceStart();
    // The clock counts in seconds, hence the division of the milliseconds. An empty m_lastUpdate
    // lets the first tick through.
    if (m_lastUpdate && now - *m_lastUpdate < m_updateTime / 1000) return;
    m_lastUpdate = now;
    if (GameProgram().Session()->SessionState() == BattleSessionState::BattleFinished) return;

    const int32_t ping = PingValue();
    m_pingLabel->SetStyleColor(ColorOf(ping));
    m_pingLabel->SetText(StringExt::SetMessageArgs(m_pingLabelText, ping));
    const bool isGreen = ping < m_yellowPingBounce;
    UpdateState(isGreen, !isGreen && ping >= m_redPingBounce, now);
    UpdateIndicator();
}

/// Only a red ping shows the display, and only green ones hide it.
void PingBehaviour::UpdateState(bool isGreen, bool isRed, double now) {
    if (m_state == ConnectionState::Good && !isRed) return;
    // A yellow ping is enough to restart the wait. With 8 seconds: green at 12 starts it, yellow
    // at 15 returns to Bad, green at 16 starts it again, and the display disappears at 24.
    if (!isGreen) {
        m_state = ConnectionState::Bad;
    } else if (m_state == ConnectionState::Bad) {
        m_state = ConnectionState::Normal;
        m_greenSince = now;
    } else if (now - m_greenSince >= m_desapearTime) {
        m_state = ConnectionState::Good;
    }
    m_pingLabel->GetObject().SetActive(m_state != ConnectionState::Good);
    // Follows the current ping alone, so this label goes at the first ping that isn't red, while
    // the ping label stays until the state is Good.
    m_badConnectionLabel->GetObject().SetActive(isRed);
}
