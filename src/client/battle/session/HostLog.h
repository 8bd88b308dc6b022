#pragma once

#include "core/utils/Singleton.h"
#include "game/battle/score/BattleResultCalculator.h"
#include "game/data/records/BattleMessages.h"

/// Sends events for analytics to the village host. The class that has the connection registers itself as
/// SingletonManual<IHostLog>.
struct IHostLog {
    virtual ~IHostLog() = default;
    virtual void SendLogEventToHost(ZR_Core::LogEventData event) = 0;
};

/// Creates events for analytics, also for battles that run on this device, and sends them to the village host.
/// Without a host, the events go to the program's own log.
struct HostLog {
    using Data = std::vector<std::pair<const char*, base::Json>>;
    static void SendLogEventToHost(std::string eventName, const Data& data = {});
    static ZR_Core::LogEventData MakeEvent(std::string eventName, const Data& data);

    /// Logs that the loading screen has disappeared.
    static void LogScreenLoading() { SendLogEventToHost("loading_screen_hided"); }
    /// `composition` has the IDs of the heroes on the player's ship.
    static void LogSelfHostedBattleStarted(ArenaType arenaType, const Team& team, int32_t totalPlayers,
                                           const BXList<int32_t>& composition);

    using PlayerResult = ZR_Core::Analytics::BattleResultCalculator::PlayerResultData;
    static void LogSelfHostedCombatDetails(const PlayerResult& player, int32_t battlePoints);
    static void LogSelfHostedCombatResults(const ZR_Core::BattleResultDesc& battle, const PlayerResult& player,
                                           int32_t battlePoints);
};
