#pragma once

#include "game/data/records/ChallengeRecords.h"
#include "game/data/records/VillageActions.h"
#include "standin/accounts/Players.h"

namespace StandIn {

/// Who has won a challenge.
struct Champion {
    int32_t BalanceID = 0;
    base::DateTime Finish;
    int32_t AccountID = 0;
    int32_t Score = 0;
    RECORD(Champion)
};
/// What a player has won in a season of them.
struct SeasonScore {
    int32_t AccountID = 0;
    int32_t Season = 0; ///< with its year
    int32_t Score = 0;
    RECORD(SeasonScore)
};
/// The last challenge of a kind, as it was when it ended.
struct EndedChallenge {
    ZR_Core::ChallengeDesc Challenge;
    BXList<ZR_Core::PersonalChallengeResultDesc> Results; ///< bots' aren't kept
    BXList<SeasonScore> Tokens;                           ///< that all have got for it
    RECORD(EndedChallenge)
};

/// The challenges of all players: which there are, who takes part, and who was the best. Each regular kind runs again
/// and again. While others see who has won, the next one is announced. Feasts come on their days of the year.
///
/// Bots take part too. What they have done by a certain moment follows from the challenge, and isn't kept.
class Contests : public base::Object {
public:
    using Result = ZR_Core::PersonalChallengeResultDesc;

    Contests(base::Ref<Store> store, base::Ref<Players> players);

    /// Tells all who are in their villages of a new challenge, or of one that has another status now.
    ActionNative<const ZR_Core::ChallengeDesc&, bool> EventChanged;

    /// Announces, begins and ends what is due. All times are the game's.
    void Tick();
    /// What developers ask for: those that run end later, or earlier.
    void MoveEnds(base::TimeSpan by);

    /// The challenges that a player's village begins with. What has gone is his to take, until it is forgotten.
    ZR_Core::ChallengesInitDesc Of(int32_t account) const;
    Result Join(int32_t account, int32_t challenge);
    void Put(const Result& result) { m_results.Put(IdOf(result.ChallengeID, result.AccountID), result); }
    void Forget(int32_t account, int32_t challenge) { m_results.Remove(IdOf(challenge, account)); }
    /// What he has now in those that he has joined.
    BXList<Result> AddBattle(int32_t account, const ZR_Core::VillageActionBattleEndData& battle);

    /// The account in first place, or 0 while nobody has points.
    int32_t LeaderOf(const ZR_Core::ChallengeDesc& challenge) const;
    /// The best ones, and those around `account`.
    BXList<ZR_Core::ZRChallengeLeaderboardDesc> Leaderboard(int32_t challenge, int32_t account) const;
    BXList<ZR_Core::ZRChallengeLastChampionsLeadearboardDesc> LastChampions() const;
    BXList<ZR_Core::ZRChallengeSeasonLeaderboardDesc> SeasonLeaderboard(ZR_Core::ChallengeSeasonType season,
                                                                        int32_t year) const;
    /// 0 for who has no points.
    int32_t PlaceIn(ZR_Core::ChallengeSeasonType season, int32_t year, int32_t account) const;

private:
    static int64_t IdOf(int32_t challenge, int32_t account) { return int64_t{challenge} << 32 | uint32_t(account); }
    static int32_t SeasonId(ZR_Core::ChallengeSeasonType season, int32_t year) { return year * 10 + int32_t(season); }

    void Announce(base::DateTime now);
    void Begin(ZR_Core::ChallengeDesc& challenge);
    void BeginAnew(ZR_Core::ChallengeDesc& challenge, base::DateTime now);
    BXList<Result> PlayersOf(const ZR_Core::ChallengeDesc& challenge) const;
    void ResumeEnded(base::DateTime now);
    void AddTokens(const SeasonScore& tokens);
    void Close(ZR_Core::ChallengeDesc& challenge);
    void Remove(ZR_Core::ChallengeDesc& challenge);
    /// The best ones first.
    std::vector<Result> ResultsOf(const ZR_Core::ChallengeDesc& challenge) const;
    std::vector<SeasonScore> ScoresOf(ZR_Core::ChallengeSeasonType season, int32_t year) const;

    const base::Ref<Players> m_players;
    Records<ZR_Core::ChallengeDesc> m_challenges;
    Records<Result> m_results;
    Records<EndedChallenge> m_ended; // by kind
    Records<Champion> m_champions;
    Records<SeasonScore> m_seasons;
    base::DateTime m_lastTick = base::DateTime::MaxValue;
};

}
