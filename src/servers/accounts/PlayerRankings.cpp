/*
 * Builds each leaderboard anew from the current cards and clans, without keeping results between
 * calls. The methods collect entries, filter them, sort them in descending order and take ranks
 * from the positions. Entries with equal values therefore get different current ranks, whereas
 * FindPreviousRank gives them the same one.
 */
#include "servers/accounts/PlayerRankings.h"

#include "game/balance/BalanceManager.h"
#include "village/session/GameTime.h"

namespace GameServers {

using namespace ClanRecords;

static constexpr size_t MaxLeaderboardSize = 100;

// The sort is stable, so entries with equal values keep their order from the source and don't swap
// ranks between calls if that order stays the same.
template <class T, class Value> static void SortDescending(std::vector<T>& entries, Value value) {
    std::ranges::stable_sort(entries, std::greater(), value);
}
/// Returns the rank at the end of the last season. For new players and clans, returns their current rank, because they
/// have neither risen nor fallen.
template <class T> static int32_t FindPreviousRank(const std::vector<T>& entries, const T& entry, int32_t currentRank) {
    if (entry.LastTrophies == 0) return currentRank;
    const auto wasBetter = [&](const T& other) { return other.LastTrophies > entry.LastTrophies; };
    // Last-season values of 500, 400 and 400 give the ranks 1, 2 and 2. The result is relative to
    // the list passed in, so that list must already be filtered like the current ranking.
    return 1 + static_cast<int32_t>(std::ranges::count_if(entries, wasBetter));
}

std::vector<PlayerCard> PlayerRankings::GetPlayers(int32_t account, bool isGlobal) const {
    std::vector<PlayerCard> players = m_players->All();
    // An unknown account falls back to a default card, so its national list holds only players
    // without a country.
    const std::string country = m_players->Find(account).value_or(PlayerCard()).CountryCode;
    if (!isGlobal) std::erase_if(players, [&](const PlayerCard& player) { return player.CountryCode != country; });
    return players;
}

/// Players become inactive some days after their last battle, or after their last visit if they have never finished a
/// battle.
static bool IsInactive(const PlayerCard& player) {
    const int32_t days = Balance().LeagueDesc->CountOfDaysToBecomeInactive;
    const bool hasFought = player.InactiveTime != base::DateTime();
    // InactiveTime is already the deadline, but LastOnline still needs the days added: with 14
    // days, a last visit on the 1st counts until the 15th.
    return (hasFought ? player.InactiveTime : player.LastOnline.AddDays(days)) < GameTime();
}

BXList<ZR_Core::LeaderboardPlayerInfo> PlayerRankings::BestPlayers(int32_t account, bool isGlobal,
                                                                   bool isTrophies) const {
    std::vector<PlayerCard> players = GetPlayers(account, isGlobal);
    std::erase_if(players, IsInactive);
    SortDescending(players, isTrophies ? &PlayerCard::Trophies : &PlayerCard::Metascore);
    // Equals the size of the list if the account isn't in it; the check in the loop then keeps
    // isNear false.
    const auto ownIndex = std::ranges::find(players, account, &PlayerCard::AccountId) - players.begin();
    BXList<ZR_Core::LeaderboardPlayerInfo> best;
    for (int32_t rank = 1; rank <= std::ssize(players); ++rank) {
        const PlayerCard& player = players[rank - 1];
        // With 3 top places, 2 neighbours on each side and an own rank of 10, the list holds ranks
        // 1 to 3 and 8 to 12.
        const bool isNear =
            ownIndex < std::ssize(players) && std::abs(rank - 1 - ownIndex) <= Rules().LeaderboardUpDownPlayersCount;
        if (rank > Rules().LeaderboardTopPlayersCount && !isNear) continue;
        // Only trophies are compared with the last season. By metascore, both ranks are equal, so
        // nobody seems to have moved.
        const int32_t previousRank = isTrophies ? FindPreviousRank(players, player, rank) : rank;
        best.Add({player, player.CountryCode, previousRank, rank});
    }
    return best;
}

int32_t PlayerRankings::RankOf(int32_t account) const {
    // The list always includes the account's own entry unless it was filtered out, so a rank far
    // below the top is found too.
    for (const auto& player : BestPlayers(account, /*isGlobal*/ true, /*isTrophies*/ false))
        if (player.BaseInfo.AccountId == account) return player.CurrentPosition;
    return 0;
}

BXList<ZR_Core::PreviousSeasonLeader> PlayerRankings::PreviousLeaders(int32_t account, bool isGlobal) const {
    std::vector<PlayerCard> players = GetPlayers(account, isGlobal);
    SortDescending(players, &PlayerCard::LastTrophies);
    BXList<ZR_Core::PreviousSeasonLeader> leaders;
    // Inactive players stay in this list. Those with zero trophies sort last, so skipping them
    // leaves no gaps in the positions.
    for (const PlayerCard& player : players)
        if (leaders.size() < MaxLeaderboardSize && player.LastTrophies > 0)
            leaders.Add({player.AccountId, leaders.Count() + 1, player.Name, player.LastTrophies});
    return leaders;
}

std::vector<int32_t> PlayerRankings::LastTrophies() const {
    std::vector<int32_t> trophies;
    for (const PlayerCard& player : m_players->All()) trophies.push_back(player.LastTrophies);
    std::ranges::sort(trophies, std::greater());
    return trophies;
}

BXList<ClanLeaderboardData> PlayerRankings::BestClans(int32_t account, bool isGlobal, bool isCurrent) const {
    const std::string country = m_players->Find(account).value_or(PlayerCard()).CountryCode;
    std::vector<DetailedClanDto> clans;
    for (const Clan& clan : m_clans->All())
        if (isGlobal || clan.Info.CountryCode == country) clans.push_back(m_clans->Detailed(clan));
    if (!isCurrent) std::erase_if(clans, [](const DetailedClanDto& clan) { return clan.LastTrophies == 0; });
    SortDescending(clans, isCurrent ? &DetailedClanDto::Trophies : &DetailedClanDto::LastTrophies);
    BXList<ClanLeaderboardData> best;
    for (const DetailedClanDto& clan : clans) {
        const int32_t rank = best.Count() + 1;
        // The limit applies only to the output. FindPreviousRank still compares all the clans, so
        // a previous rank can be above 100.
        if (best.size() < MaxLeaderboardSize) best.Add({rank, FindPreviousRank(clans, clan, rank), clan});
    }
    return best;
}

}
