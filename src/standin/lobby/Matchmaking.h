#pragma once

#include "base/DateTime.h"
#include "game/data/metagame/BattleResults.h"
#include "game/data/records/BattleHostRecords.h"

namespace StandIn {

/// What the week changes in an arena.
using WeeklyRules = std::optional<ZR_Core::BattleModsArenaDesc>;

/// Players who fight on one side: a group, or somebody alone.
struct Party {
    std::vector<int32_t> Players; ///< accounts
    BXList<ArenaType> Arenas;     ///< where they want to
    BattleMode Mode{};
    WeeklyRules Rules;
    base::TimeSpan Waited;
    int32_t Trophies = 0; ///< of the best
};

/// A battle that can begin as soon as bots take the places that are left.
struct Matchup {
    ArenaType Arena{};
    BattleMode Mode{};
    WeeklyRules Rules;
    std::vector<int32_t> Teams[2];
};

/// Brings those together who want the same, the nearest in trophies first. None while it is worth to wait for more.
std::optional<Matchup> Match(std::vector<Party> waiting, base::TimeSpan patience);
/// How many places there are on a side.
int32_t PlacesIn(ArenaType arena, const WeeklyRules& rules);

}
