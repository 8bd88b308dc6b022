/*
 * Loads the player rankings and hands them to the rows of the shared leaderboard.
 * GetLeaderboardAsync stores the list and returns its length, and Bind and GetRank later read the
 * same list by index. IsTrophy chooses both the ranking that is requested and the way a row shows
 * it. The trophies tab also refreshes the leaders of the previous season.
 */
#include "screens/rankings/Leaderboards.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/SeasonControllerClient.h"

using Duskel::Async::Task;

DESCRIBE(PlayerLeaderboardBehaviour, Base<LeaderboardBehaviour>)
DESCRIBE(LeaderboardPlayersTrophiesTab, Base<PlayerLeaderboardBehaviour>, _leadersBehaviour)
DESCRIBE(LeaderboardPlayersMetascoreTab, Base<PlayerLeaderboardBehaviour>)
DESCRIBE(PlayerLeadersBehaviour, Base<LeadersBehaviour>)

// ---- Player ranking

Task<int32_t> PlayerLeaderboardBehaviour::GetLeaderboardAsync(bool isGlobal, base::CancellationToken token) {
    auto players = co_await PlayerSeason().LeaderboardController->GetLeaderboardsAsync(isGlobal, IsTrophy(), token);
    // Checked before the assignment, so that a cancelled request can't replace the list behind the
    // rows.
    token.ThrowIfCancellationRequested();
    m_players = std::move(players);
    co_return m_players.Count();
}

void PlayerLeaderboardBehaviour::Bind(ILeaderboardItem& row, int32_t index) {
    dynamic_cast<LeaderboardPlayerScrollItem&>(row).SetPlayerInfo(m_players[index], IsTrophy());
}

bool PlayerLeaderboardBehaviour::IsLocalItem(const ILeaderboardItem& row) const {
    return dynamic_cast<const LeaderboardPlayerScrollItem&>(row).IsLocalPlayer();
}

Task<> LeaderboardPlayersTrophiesTab::RefreshAsync(base::CancellationToken token) {
    co_await PlayerLeaderboardBehaviour::RefreshAsync(token);
    // Reached only if the ranking was refreshed without an exception. The task doesn't await the
    // leaders.
    _leadersBehaviour->BeginRefresh(IsGlobal());
}

// ---- Previous season

Task<LeadersBehaviour::Leaders> PlayerLeadersBehaviour::GetLeaders(bool isGlobal, base::CancellationToken token) {
    return isGlobal ? LeaderboardControllerClient::GetPreviousSeasonLeadersAsync(token)
                    : LeaderboardControllerClient::GetLocalPreviousSeasonLeadersAsync(token);
}
