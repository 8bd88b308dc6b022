#include "servers/lobby/Matchmaking.h"

#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"

namespace GameServers {

int32_t SlotsPerSide(ArenaType arena, const WeeklyRules& rules) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    if (balance.GetBattleSettingsDescs({arena}).empty()) return 0;
    const BattleMode mode = rules ? BattleMode::WeeklyMod : BattleMode::RealtimeMultiplayer;
    return balance.GetBattleSettingsModded(arena, mode, rules)->Modded->MaxPlayersPerTeam;
}

/// Adds each party to the side with fewer players if there are enough slots.
static Matchup AssignTeams(const std::vector<Party>& parties, ArenaType arena) {
    Matchup battle{arena, parties[0].Mode, parties[0].Rules, {}};
    const int32_t slots = SlotsPerSide(arena, battle.Rules);
    for (const Party& party : parties) {
        auto& side = battle.Teams[battle.Teams[0].size() > battle.Teams[1].size()];
        if (std::ssize(side) + std::ssize(party.Players) <= slots)
            side.insert(side.end(), party.Players.begin(), party.Players.end());
    }
    return battle;
}

static int32_t CountPlayers(const Matchup& battle) {
    return static_cast<int32_t>(battle.Teams[0].size() + battle.Teams[1].size());
}

std::optional<Matchup> Match(std::vector<Party> waiting, base::TimeSpan timeout) {
    std::ranges::sort(waiting, std::greater(), &Party::Waited);
    for (const Party& first : waiting) {
        std::vector<Matchup> best; // the matchups with the most players
        for (const ArenaType arena : first.Arenas) {
            std::vector<Party> others = waiting;
            std::erase_if(others, [&](const Party& party) {
                return party.Mode != first.Mode || !party.Arenas.Contains(arena) || party.Players == first.Players;
            });
            std::ranges::sort(others, {},
                              [&](const Party& party) { return std::abs(party.Trophies - first.Trophies); });
            others.insert(others.begin(), first);
            Matchup battle = AssignTeams(others, arena);
            if (!best.empty() && CountPlayers(battle) < CountPlayers(best[0])) continue;
            if (!best.empty() && CountPlayers(battle) > CountPlayers(best[0])) best.clear();
            best.push_back(std::move(battle));
        }
        if (best.empty()) continue;
        const Matchup& chosen = BX::Core::RandomUtils::GetRandomElement(best);
        if (first.Waited >= timeout || CountPlayers(chosen) == 2 * SlotsPerSide(chosen.Arena, chosen.Rules))
            return chosen;
    }
    return {};
}

}
