#pragma once

#include "base/DateTime.h"
#include "game/data/metagame/BattleResults.h"
#include "game/data/records/BattleHostRecords.h"

namespace GameServers {

/// The weekly changes to the rules of an arena.
using WeeklyRules = std::optional<ZR_Core::BattleModsArenaDesc>;

/// Players who fight on the same side: a group or a single player.
struct Party {
    std::vector<int32_t> Players; ///< accounts
    BXList<ArenaType> Arenas;     ///< the arenas they have selected
    BattleMode Mode{};
    WeeklyRules Rules;
    base::TimeSpan Waited;
    int32_t Trophies = 0; ///< of the player who represents the group
};

/// A battle that can start once bots have filled the remaining slots.
struct Matchup {
    ArenaType Arena{};
    BattleMode Mode{};
    WeeklyRules Rules;
    std::vector<int32_t> Teams[2];
};

/// Matches players who want the same battle, preferring similar trophies. Returns nullopt if no battle would be full
/// and all players have waited for less than `timeout`.
std::optional<Matchup> Match(std::vector<Party> waiting, base::TimeSpan timeout);
/// The number of slots on each side.
int32_t SlotsPerSide(ArenaType arena, const WeeklyRules& rules);

}
