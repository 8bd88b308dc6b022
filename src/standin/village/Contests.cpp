/*
 * Runs challenges from their start to their removal, and keeps the scores that players earn in
 * them. Tick closes and removes what has run out, then begins what is missing, and listeners hear
 * of it through EventChanged. AddBattle feeds the results of those who have joined; Close ranks
 * them and turns places into rewards, tokens and season scores. The row of a champion outlives its
 * challenge, so that Of can still tell the kind of a challenge whose reward waits to be taken.
 */
#include "standin/village/Contests.h"

#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "village/contests/ChallengePeriods.h"
#include "village/contests/ChallengeSeasons.h"
#include "village/session/GameTime.h"

#include <numeric>

namespace StandIn {

using namespace ZR_Core;
using base::DateTime;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(Champion, BalanceID, Finish, AccountID, Score)
DESCRIBE(SeasonScore, AccountID, Season, Score)

Contests::Contests(base::Ref<Store> store, base::Ref<Players> players)
    : m_players(std::move(players)), m_challenges(store, "challenges"), m_results(store, "challenge results"),
      m_champions(store, "challenge champions"), m_seasons(store, "challenge seasons") {}

static const ChallengesSettingsDesc& Settings() { return *BalanceManager::Instance().ChallengesSettings; }

// ---- They come and go

void Contests::Begin(const ChallengeBalanceDesc& kind, DateTime start, DateTime finish) {
    ChallengeDesc challenge = ChallengeDesc::Create(kind, ChallengeStatus::Active, start, finish);
    challenge.ID = static_cast<int32_t>(m_challenges.NewId());
    m_challenges.Put(challenge.ID, challenge);
    EventChanged.SafeInvoke(challenge, true);
}

void Contests::BeginWhatIsDue(DateTime now) {
    // A challenge of the kind blocks a new one whatever its status, so after a closed one the next
    // begins once Remove has taken it away.
    const std::vector<ChallengeDesc> known = m_challenges.All();
    for (const auto& [id, kind] : BalanceManager::Instance().Challenges) {
        const auto isOfKind = [&](const ChallengeDesc& challenge) { return challenge.BalanceID == id; };
        if (kind->IsDisabled || std::ranges::any_of(known, isOfKind)) continue;
        if (const auto* regular = dynamic_cast<const ChallengeRegularSettings*>(kind->RegularitySettings.Get())) {
            const auto& period = Settings().RegularChallengePeriodSettings[regular->PeriodType];
            Begin(*kind, now, AddPeriod(now, period.PeriodType, period.PeriodCount));
        } else if (const auto* feast = dynamic_cast<const ChallengeSpecificSettings*>(kind->RegularitySettings.Get())) {
            // A feast keeps its own dates even when it is noticed late, while a regular challenge
            // counts from the tick that begins it. At Finish itself a feast no longer begins.
            if (feast->Period.Start <= now && now < feast->Period.Finish)
                Begin(*kind, feast->Period.Start, feast->Period.Finish);
        }
    }
}

/// How long others can see who has won.
static base::TimeSpan TimeClosed(const ChallengeDesc& challenge) {
    const auto& settings = *challenge.BalanceDesc().RegularitySettings;
    if (const auto* feast = dynamic_cast<const ChallengeSpecificSettings*>(&settings))
        return base::TimeSpan::FromDays(feast->DaysToKeepClosed);
    const auto& regular = dynamic_cast<const ChallengeRegularSettings&>(settings);
    return std::chrono::seconds(Settings().RegularChallengePeriodSettings[regular.PeriodType].PauseSeconds);
}

void Contests::Tick() {
    const DateTime now = GameTime();
    for (const ChallengeDesc& challenge : m_challenges.All()) {
        // Close and TimeClosed read the balance of the kind, so without it the challenge stays as
        // it is until a later tick finds the kind again.
        if (!BalanceManager::Instance().Challenges.ContainsKey(challenge.BalanceID)) continue; // lost for now
        if (challenge.Status == ChallengeStatus::Active && challenge.FinishDate <= now) Close(challenge);
        // Goes by the dates and not by the status, so after a long gap both steps happen in one
        // tick, Close first. With an end at 12:00 and a pause of 3600 seconds, a first tick at
        // 12:30 closes, and one at 14:00 closes and removes.
        if (challenge.FinishDate + TimeClosed(challenge) <= now) Remove(challenge);
    }
    // Comes after the loop, so a kind whose challenge was just removed can begin again in this
    // tick.
    BeginWhatIsDue(now);
}

void Contests::MoveEnds(base::TimeSpan by) {
    for (ChallengeDesc challenge : m_challenges.All()) {
        if (challenge.Status != ChallengeStatus::Active) continue;
        challenge.FinishDate = challenge.FinishDate + by;
        m_challenges.Put(challenge.ID, challenge);
    }
    Tick();
}

/// The reward of the last row that the number reaches.
static BXList<int32_t> RewardFor(const BXDictionary<int32_t, BXList<int32_t>>& rows, int32_t score) {
    BXList<int32_t> reward;
    // Later rows overwrite earlier ones, so this relies on rows in ascending order. With rows at
    // 10, 50 and 100, a score of 60 gives the row of 50, and 5 gives an empty list.
    for (const auto& [least, rewards] : rows)
        if (score >= least) reward = rewards;
    return reward;
}

void Contests::Close(ChallengeDesc challenge) {
    challenge.Status = ChallengeStatus::Closed;
    const ChallengeBalanceDesc& kind = challenge.BalanceDesc();
    const TokensSettingsDesc& tokens = challenge.TokensSettings();
    // The season is that of the finish date and not of the present moment, so a late tick still
    // credits the season in which the challenge ended.
    const ChallengeSeasonDesc season = ChallengeSeasonUtils::GetCurrentSeason(challenge.FinishDate);
    int32_t place = 0;
    for (Result& result : ResultsOf(challenge.ID)) {
        // The results come best first, so the first one without points ends the ranking: from
        // there on nobody gets a place, tokens or a season score.
        if (result.CurrentScore <= 0) break;
        ++place;
        if (const auto* reward = kind.ChampionReward.Find(place)) {
            result.ChampionReward = *reward;
            challenge.Champions.Add(place, result.AccountID);
        }
        if (place == 1)
            m_champions.Put(challenge.ID,
                            {challenge.BalanceID, challenge.FinishDate, result.AccountID, result.CurrentScore});
        const auto* more =
            tokens.TokensByPlace.Find([&](auto& row) { return row.MinPlace <= place && place <= row.MaxPlace; });
        // The bounds of a row are inclusive. With 5 guaranteed tokens and 20 more for places 1 to
        // 3, third place gets 25 and fourth gets 5.
        result.Tokens = tokens.GuaranteedTokens + (more ? more->Tokens : 0);
        Put(result);
        const int32_t seasonId = SeasonId(season.SeasonType, season.SeasonYear());
        // Tokens add up over the season in one row per account. Its key has the season's number
        // where results have the challenge's: the year times ten plus the season, so season 2 of
        // 2030 is 20302.
        SeasonScore score = m_seasons.Find(IdOf(seasonId, result.AccountID)).value_or(SeasonScore());
        m_seasons.Put(IdOf(seasonId, result.AccountID), {result.AccountID, seasonId, score.Score + result.Tokens});
    }
    m_challenges.Put(challenge.ID, challenge);
    EventChanged.SafeInvoke(challenge, false);
}

void Contests::Remove(ChallengeDesc challenge) {
    challenge.Status = ChallengeStatus::Removed;
    EventChanged.SafeInvoke(challenge, false); // villages that open meanwhile still have it
    m_challenges.Remove(challenge.ID);
    // Asked for after the event, so what listeners have forgotten is gone already. Results with a
    // reward not yet taken stay, and Of finds them there.
    for (const Result& result : ResultsOf(challenge.ID))
        if (result.RewardTaken() || result.GetReward().empty()) Forget(result.AccountID, challenge.ID);
}

// ---- Who takes part

ChallengesInitDesc Contests::Of(int32_t account) const {
    ChallengesInitDesc mine;
    for (const ChallengeDesc& challenge : m_challenges.All())
        mine.Challenges.Add({challenge, m_results.Find(IdOf(challenge.ID, account))});
    for (const Result& result : m_results.All())
        if (result.AccountID == account && !m_challenges.Find(result.ChallengeID))
            if (const auto champion = m_champions.Find(result.ChallengeID)) // there is one wherever there are rewards
                mine.ChallengesToTakeReward.Add({champion->BalanceID, result}); // clients know no more than its kind
    return mine;
}

Contests::Result Contests::Join(int32_t account, int32_t challenge) {
    Result result;
    result.ChallengeID = challenge;
    result.AccountID = account;
    // This empty result is what marks the account as taking part: AddBattle counts a battle where
    // it finds one.
    Put(result);
    return result;
}

/// What a battle counts in a contest of the type.
static int32_t ScoreOf(const ChallengeDesc& challenge, const PlayerBattleRewardDesc& battle) {
    const BattleRewardDesc& pay = battle.BattleReward;
    switch (challenge.RegularChallengeType()) {
        using enum RegularChallengeType;
    case Robbery: return battle.BattleStatistics.BuildingsByOneCharacters;
    case Efficiency: return battle.BattleStatistics.Kills;
    // Whole division drops the rest: 250 silver count 2, and 99 count 0, which AddBattle skips.
    case Earnings: return pay.Silver / 100;
    default: return pay.Valor / 10; // feasts too
    }
}

BXList<Contests::Result> Contests::AddBattle(int32_t account, const PlayerBattleRewardDesc& battle) {
    BXList<Result> changed;
    for (const ChallengeDesc& challenge : m_challenges.All()) {
        std::optional<Result> result = m_results.Find(IdOf(challenge.ID, account));
        const int32_t score = result && challenge.Status == ChallengeStatus::Active ? ScoreOf(challenge, battle) : 0;
        // This also skips challenges that he hasn't joined, so below here the result holds a
        // value.
        if (score <= 0) continue;
        const ChallengeBalanceDesc& kind = challenge.BalanceDesc();
        result->BestResults.Add(score);
        std::ranges::sort(result->BestResults, std::greater());
        // The list grows by one at a time, so dropping one entry is enough. With BestResultsCount
        // 3, a 6 added to 9, 7 and 4 pushes out the 4: CurrentScore becomes 22, while TotalScore
        // still grows by 6.
        if (result->BestResults.Count() > kind.BestResultsCount) result->BestResults.RemoveAt(kind.BestResultsCount);
        result->CurrentScore = std::accumulate(result->BestResults.begin(), result->BestResults.end(), 0);
        result->TotalScore += score;
        if (!result->GuaranteedRewardTaken)
            result->GuaranteedReward = RewardFor(kind.GuaranteedReward, result->TotalScore);
        Put(*result);
        changed.Add(*result);
    }
    return changed;
}

// ---- Who was the best

std::vector<Contests::Result> Contests::ResultsOf(int32_t challenge) const {
    std::vector<Result> results = m_results.All();
    std::erase_if(results, [&](const Result& result) { return result.ChallengeID != challenge; });
    // Negating the score puts the highest first, and the account number breaks ties: of accounts 7
    // and 4 with 30 points each, 4 is ahead. Close and Leaderboard both number places by this
    // order, so they agree.
    std::ranges::sort(results, {}, [](auto& result) { return std::pair(-result.CurrentScore, result.AccountID); });
    return results;
}

template <class Row> static void Describe(Row& row, const Players& players, int32_t account) {
    const PlayerCard player = players.Find(account).value_or(PlayerCard());
    row.AccountID = account;
    row.PlayerName = player.Name;
    row.PlayerClanName = player.ClanName.value_or("");
    row.PlayerAvatarType = player.AvatarType;
    row.PlayerAvatarURL = player.AvatarUrl;
    row.PlayerCurrentRingType = player.CurrentRingType;
}

BXList<ZRChallengeLeaderboardDesc> Contests::Leaderboard(int32_t challenge) const {
    BXList<ZRChallengeLeaderboardDesc> rows;
    for (const Result& result : ResultsOf(challenge)) {
        if (rows.Count() == Settings().CommonSettings.LeaderboardPlacesCount) break;
        ZRChallengeLeaderboardDesc& row = rows.Add({});
        static_cast<Result&>(row) = result;
        // Counted after the row was added, so places begin at 1. Unlike Close, this also lists
        // those without points.
        row.Place = rows.Count();
        Describe(row, *m_players, result.AccountID);
    }
    return rows;
}

BXList<ZRChallengeLastChampionsLeadearboardDesc> Contests::LastChampions() const {
    std::vector<Champion> champions = m_champions.All();
    std::ranges::sort(champions, std::greater(), [](auto& one) { return std::pair(one.Finish, one.BalanceID); });
    BXList<ZRChallengeLastChampionsLeadearboardDesc> rows;
    for (const Champion& champion : champions) {
        if (rows.Count() == Settings().CommonSettings.HallOfGloryLastChampionsRegularChallengesLimit) break;
        auto& row = rows.Add({});
        row.ChallengeBalanceID = champion.BalanceID;
        row.ChallengeFinishTime = champion.Finish;
        row.ChallengeCurrentScore = champion.Score;
        Describe(row, *m_players, champion.AccountID);
    }
    return rows;
}

BXList<ZRChallengeSeasonLeaderboardDesc> Contests::SeasonLeaderboard(ChallengeSeasonType season, int32_t year) const {
    std::vector<SeasonScore> scores = m_seasons.All();
    std::erase_if(scores, [&](const SeasonScore& score) { return score.Season != SeasonId(season, year); });
    std::ranges::sort(scores, {}, [](auto& score) { return std::pair(-score.Score, score.AccountID); });
    BXList<ZRChallengeSeasonLeaderboardDesc> rows;
    for (const SeasonScore& score : scores) {
        if (rows.Count() == Settings().CommonSettings.HallOfGlorySeasonsTotalChampionsCount) break;
        auto& row = rows.Add({});
        row.Place = rows.Count();
        row.TotalScore = score.Score;
        Describe(row, *m_players, score.AccountID);
    }
    return rows;
}

// Reads the rows of the leaderboard, so an account below its last row gets 0 too, like one without
// a score.
int32_t Contests::PlaceIn(ChallengeSeasonType season, int32_t year, int32_t account) const {
    for (const auto& row : SeasonLeaderboard(season, year))
        if (row.AccountID == account) return row.Place;
    return 0;
}

}
