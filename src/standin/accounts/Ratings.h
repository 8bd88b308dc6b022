#pragma once

#include "game/data/records/SocialRecords.h"
#include "standin/accounts/Clans.h"

namespace StandIn {

/// Knows who is the best, of all players or of those of one country.
class Ratings : public base::Object {
public:
    Ratings(base::Ref<Players> players, base::Ref<Clans> clans)
        : m_players(std::move(players)), m_clans(std::move(clans)) {}

    /// The best players by trophies, or else by strength, and those around `account`. The country is that player's.
    /// Players who haven't fought for long are left out.
    BXList<ZR_Core::LeaderboardPlayerInfo> BestPlayers(int32_t account, bool isGlobal, bool isTrophies) const;
    /// By strength, among all players; 0 for one who is left out.
    int32_t RankOf(int32_t account) const;
    BXList<ZR_Core::PreviousSeasonLeader> PreviousLeaders(int32_t account, bool isGlobal) const;
    /// What all players had at the end of the last season, the most first.
    std::vector<int32_t> LastTrophies() const;
    BXList<ClanRecords::ClanLeaderboardData> BestClans(int32_t account, bool isGlobal, bool isCurrent) const;

private:
    std::vector<PlayerCard> PlayersOf(int32_t account, bool isGlobal) const;

    const base::Ref<Players> m_players;
    const base::Ref<Clans> m_clans;
};

}
