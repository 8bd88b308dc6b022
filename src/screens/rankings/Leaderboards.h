/*
 * Declares a player ranking that keeps its loaded entries, and two tabs that differ in their
 * answer to IsTrophy. The base class drives them through the protected overrides, which all work
 * on the same stored list. The trophies tab extends the refresh with the previous season's
 * leaders.
 */
#pragma once

#include "screens/shared/players/Leaderboard.h"

/// The ranking of players, by trophies or by metascore.
class PlayerLeaderboardBehaviour : public LeaderboardBehaviour {
public:
    RECORD(PlayerLeaderboardBehaviour)

protected:
    virtual bool IsTrophy() const = 0;
    Task<int32_t> GetLeaderboardAsync(bool isGlobal, base::CancellationToken token) override;
    void Bind(ILeaderboardItem& row, int32_t index) override;
    // The rank comes from the entry and not from the index. The index must be below the count that
    // GetLeaderboardAsync returned.
    int32_t GetRank(int32_t index) const override { return m_players[index].CurrentPosition; }
    bool IsLocalItem(const ILeaderboardItem& row) const override;

private:
    // Replaced as a whole by each load that isn't cancelled.
    LeaderboardControllerClient::Players m_players;
};

/// The best players of the previous season.
class PlayerLeadersBehaviour final : public LeadersBehaviour {
public:
    RECORD(PlayerLeadersBehaviour)

protected:
    Duskel::Async::Task<Leaders> GetLeaders(bool isGlobal, base::CancellationToken token) override;
};

class LeaderboardPlayersTrophiesTab final : public PlayerLeaderboardBehaviour {
public:
    RECORD(LeaderboardPlayersTrophiesTab)

protected:
    bool IsTrophy() const override { return true; }
    Task<> RefreshAsync(base::CancellationToken token) override;

private:
    engine::Handle<PlayerLeadersBehaviour> _leadersBehaviour;
};

class LeaderboardPlayersMetascoreTab final : public PlayerLeaderboardBehaviour {
public:
    RECORD(LeaderboardPlayersMetascoreTab)

protected:
    bool IsTrophy() const override { return false; }
};
