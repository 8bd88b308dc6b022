#pragma once

#include "game/data/records/ChallengeRecords.h"
#include "game/data/records/VillageActions.h"
#include "servers/accounts/Players.h"

namespace GameServers {

/// The winner of a challenge.
struct Champion {
    int32_t BalanceID = 0;
    base::DateTime Finish;
    int32_t AccountID = 0;
    int32_t Score = 0;
    RECORD(Champion)
};
/// The tokens that a player has won in a challenge season. Players call them points.
struct SeasonScore {
    int32_t AccountID = 0;
    int32_t Season = 0; ///< combined with the year
    int32_t Score = 0;
    RECORD(SeasonScore)
};
/// The last challenge of a kind, in its state at the end. If a wrong clock has ended it too early, it can be resumed.
struct EndedChallenge {
    ZR_Core::ChallengeDesc Challenge;
    BXList<ZR_Core::PersonalChallengeResultDesc> Results; ///< without those of bots, which aren't stored
    BXList<SeasonScore> Tokens;                           ///< the tokens that the participants have won
    RECORD(EndedChallenge)
};

/// The challenges of all players: which ones exist, who takes part, and who is in the lead. Regular challenges repeat:
/// while the winners of one are shown, the next is announced. Feasts, which the balance calls specific, take place on
/// fixed days of the year.
///
/// Bots take part too. Their scores are calculated from the challenge and the time, and aren't stored.
class ChallengeService : public base::Object {
public:
    using Result = ZR_Core::PersonalChallengeResultDesc;

    ChallengeService(base::Ref<Store> store, base::Ref<Players> players);

    /// A challenge is new (true) or has another status (false).
    ActionNative<const ZR_Core::ChallengeDesc&, bool> EventChanged;

    /// Announces, starts and ends challenges when they are due. All times are game time.
    void Tick();
    /// For developers: moves the end of the running challenges.
    void ShiftEndTimes(base::TimeSpan by);

    /// Returns the challenges for a player's village. Includes removed ones as long as they have rewards for the
    /// player.
    ZR_Core::ChallengesInitDesc GetPlayerChallenges(int32_t account) const;
    Result Join(int32_t account, int32_t challenge);
    void Put(const Result& result) { m_results.Put(IdOf(result.ChallengeID, result.AccountID), result); }
    void DeleteResult(int32_t account, int32_t challenge) { m_results.Remove(IdOf(challenge, account)); }
    /// Returns the results that have changed, in challenges that the player has joined.
    BXList<Result> AddBattle(int32_t account, const ZR_Core::VillageActionBattleEndData& battle);

    /// Returns the account in first place, or 0 if no player has scored yet.
    int32_t LeaderOf(const ZR_Core::ChallengeDesc& challenge) const;
    /// Returns the best players, and those around `account`.
    BXList<ZR_Core::ZRChallengeLeaderboardDesc> Leaderboard(int32_t challenge, int32_t account) const;
    BXList<ZR_Core::ZRChallengeLastChampionsLeadearboardDesc> LastChampions() const;
    BXList<ZR_Core::ZRChallengeSeasonLeaderboardDesc> SeasonLeaderboard(ZR_Core::ChallengeSeasonType season,
                                                                        int32_t year) const;
    /// Returns 0 for a player without tokens.
    int32_t SeasonRank(ZR_Core::ChallengeSeasonType season, int32_t year, int32_t account) const;

private:
    static int64_t IdOf(int32_t challenge, int32_t account) { return int64_t{challenge} << 32 | uint32_t(account); }
    static int32_t SeasonId(ZR_Core::ChallengeSeasonType season, int32_t year) { return year * 10 + int32_t(season); }

    void Announce(base::DateTime now);
    void Begin(ZR_Core::ChallengeDesc& challenge);
    void Restart(ZR_Core::ChallengeDesc& challenge, base::DateTime now);
    BXList<Result> StoredResultsOf(const ZR_Core::ChallengeDesc& challenge) const;
    void ResumeEnded(base::DateTime now);
    void AddTokens(const SeasonScore& tokens);
    void Close(ZR_Core::ChallengeDesc& challenge);
    void Remove(ZR_Core::ChallengeDesc& challenge);
    /// Includes the results of bots. Sorted from best to worst.
    std::vector<Result> ResultsOf(const ZR_Core::ChallengeDesc& challenge) const;
    std::vector<SeasonScore> ScoresOf(ZR_Core::ChallengeSeasonType season, int32_t year) const;

    const base::Ref<Players> m_players;
    Records<ZR_Core::ChallengeDesc> m_challenges;
    Records<Result> m_results;
    Records<EndedChallenge> m_endedChallenges; // by kind
    Records<Champion> m_champions;
    Records<SeasonScore> m_seasons;
    base::DateTime m_lastTick = base::DateTime::MaxValue; // so that the first Tick calls ResumeEnded
};

}
