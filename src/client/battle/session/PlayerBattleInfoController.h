#pragma once

#include "app/utils/FPSCounter.h"
#include "base/DateTime.h"
#include "client/PingTimeout.h"
#include "game/battle/queue/ConnectionStatistics.h"

#include <optional>

/// The device's measurements since its last report to the battle host.
struct PlayerBattleInfo {
    BXList<ZR_Core::PingInfo> NativePings; ///< from pings to the host's machine
    BXList<ZR_Core::PingInfo> SMPings;     ///< measured over the game's connection
    BXList<int32_t> Framerates;
};

/// The connection to the battle host, for measurements. Implemented by the class that has the connection.
struct IBattleHostLink {
    virtual ~IBattleHostLink() = default;
    /// Empty if it isn't known.
    virtual std::string Address() const = 0;
    /// In milliseconds. Empty while the connection isn't measured.
    virtual std::optional<int32_t> Ping() const = 0;
    virtual ZR_Core::NetworkReachability Reachability() const = 0;
    /// Reports the last measured ping.
    virtual void SendPing(int32_t milliseconds) = 0;
    virtual void SendBattleInfo(const PlayerBattleInfo& info) = 0;
};

/// Measures the connection and the frame rate during a battle on a host, and reports them regularly. Ignores the first
/// half minute, when much is still loading.
class PlayerBattleInfoController : public base::Object {
public:
    PlayerBattleInfoController(IBattleHostLink& link, int32_t sendIntervalSeconds);
    void Tick();

private:
    bool IsMeasuring(base::DateTime now) const { return now >= m_updatePingStartTime; }
    void UpdateNativePing(base::DateTime now);
    void UpdateSMPing(base::DateTime now);
    void OnFramerate();
    void SendBattleInfo(base::DateTime now);

    IBattleHostLink& m_link;
    const int32_t m_sendInterval; // seconds
    const std::string m_address;
    const base::DateTime m_updatePingStartTime;
    base::DateTime m_timeToSendPing = m_updatePingStartTime;
    base::DateTime m_smPingUpdateTime, m_lastBattleInfoSended;
    std::optional<PingTimeout> m_nativePing; // not set during the pause between two pings
    FPSCounter m_fpsCounter{1};
    PlayerBattleInfo m_info;
};
