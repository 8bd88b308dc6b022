#pragma once

#include "game/data/records/SocialRecords.h"
#include "servers/accounts/Clans.h"

namespace GameServers {

/// The rankings of players and clans, worldwide or in one country.
class PlayerRankings : public base::Object {
public:
    PlayerRankings(base::Ref<Players> players, base::Ref<Clans> clans)
        : m_players(std::move(players)), m_clans(std::move(clans)) {}

    /// Returns the best players by trophies or by metascore, and those with ranks close to that of `account`. If
    /// `isGlobal` is false, ranks only the players from the country of `account`. Players who haven't fought for a long
    /// time are left out.
    BXList<ZR_Core::LeaderboardPlayerInfo> BestPlayers(int32_t account, bool isGlobal, bool isTrophies) const;
    /// The rank by metascore among all players; 0 for a player who is left out of the rankings.
    int32_t RankOf(int32_t account) const;
    BXList<ZR_Core::PreviousSeasonLeader> PreviousLeaders(int32_t account, bool isGlobal) const;
    /// The trophies of all players at the end of the last season, in descending order.
    std::vector<int32_t> LastTrophies() const;
    /// Returns the best clans by their current trophies or, if `isCurrent` is false, by those at the end of the last
    /// season.
    BXList<ClanRecords::ClanLeaderboardData> BestClans(int32_t account, bool isGlobal, bool isCurrent) const;

private:
    /// Returns all players, or only those from the country of `account`.
    std::vector<PlayerCard> GetPlayers(int32_t account, bool isGlobal) const;

    const base::Ref<Players> m_players;
    const base::Ref<Clans> m_clans;
};

}
