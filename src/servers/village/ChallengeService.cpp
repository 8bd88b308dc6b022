/*
 * Moves challenges through the states planned, active, closed and removed, adds up the scores of
 * battles, and builds the leaderboards. Tick drives the states: it compares the dates of the
 * stored challenges with the game time and then lets Announce create the next ones. Join stores an
 * empty result, AddBattle raises it, and Close turns the final order into rewards, tokens and a
 * champion. Rankings are computed for each request from the stored results and freshly calculated
 * ones of bots, so nothing has to be updated when a bot scores. Changes are made to local objects
 * and take effect in the stores with Put.
 */
#include "servers/village/ChallengeService.h"

#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "village/challenges/ChallengePeriods.h"
#include "village/challenges/ChallengeSeasons.h"
#include "village/session/Calendar.h"
#include "village/session/GameTime.h"

#include <map>
#include <numeric>
#include <random>

namespace GameServers {

using namespace ZR_Core;
using base::DateTime;
using BX::Core::DateTimePeriod;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(EndedChallenge, Challenge, Results, Tokens)
DESCRIBE(Champion, BalanceID, Finish, AccountID, Score)
DESCRIBE(SeasonScore, AccountID, Season, Score)

ChallengeService::ChallengeService(base::Ref<Store> store, base::Ref<Players> players)
    : m_players(std::move(players)), m_challenges(store, "challenges"), m_results(store, "challenge results"),
      m_endedChallenges(store, "ended challenges"), m_champions(store, "challenge champions"),
      m_seasons(store, "challenge seasons") {}

static const ChallengesSettingsDesc& Settings() { return *BalanceManager::Instance().ChallengesSettings; }

// ---- Schedule

/// How long the winners are shown after the end.
static base::TimeSpan TimeClosed(const ChallengeBalanceDesc& balanceDesc) {
    if (const auto* feast = dynamic_cast<const ChallengeSpecificSettings*>(balanceDesc.RegularitySettings.Get()))
        return base::TimeSpan::FromDays(feast->DaysToKeepClosed);
    // The pointer cast above gives null for other settings, whereas this reference cast throws
    // std::bad_cast. A third type of settings would therefore need its own branch here and in
    // NextPeriod.
    const auto& regular = dynamic_cast<const ChallengeRegularSettings&>(*balanceDesc.RegularitySettings);
    return std::chrono::seconds(Settings().RegularChallengePeriodSettings[regular.PeriodType].PauseSeconds);
}

/// Returns when the next challenge of a kind runs: feasts on fixed dates, others after the last one and a pause.
static DateTimePeriod NextPeriod(const ChallengeBalanceDesc& balanceDesc, const ChallengeDesc* last, DateTime now) {
    // Feasts ignore `last`, as their dates depend only on the yearly period and `now`.
    if (const auto* feast = dynamic_cast<const ChallengeSpecificSettings*>(balanceDesc.RegularitySettings.Get()))
        return GetYearlyPeriod(feast->Period, now);
    const auto& regular = dynamic_cast<const ChallengeRegularSettings&>(*balanceDesc.RegularitySettings);
    const auto& period = Settings().RegularChallengePeriodSettings[regular.PeriodType];
    // If the last challenge finished at 12:00 and the pause is one hour, the next starts at 13:00.
    // If it's already 15:00, it starts at 15:00, so missed periods aren't made up for.
    const DateTime start = last ? std::max(now, last->FinishDate + TimeClosed(balanceDesc)) : now;
    return {start, AddPeriod(start, period.PeriodType, period.PeriodCount)};
}

// Adds at most one challenge of each kind per call. It is stored before the event is raised, so
// that handlers already find it.
void ChallengeService::Announce(DateTime now) {
    const std::vector<ChallengeDesc> existing = m_challenges.All();
    for (const auto& [id, kind] : BalanceManager::Instance().Challenges) {
        const bool isRegular = kind->RegularityType() == ChallengeRegularityType::Regular;
        // A closed regular challenge doesn't block its successor, which can thus be planned while
        // the winners are shown. In all other cases, one stored challenge is enough to block
        // another of its kind.
        const auto preventsNext = [&](const ChallengeDesc& candidate) {
            return candidate.BalanceID == id && !(isRegular && candidate.Status == ChallengeStatus::Closed);
        };
        if (kind->IsDisabled || std::ranges::any_of(existing, preventsNext)) continue;
        // Whatever is found here is a closed regular challenge, since any other would have been
        // skipped above. Its finish date determines the next start.
        const auto last = std::ranges::find(existing, id, &ChallengeDesc::BalanceID);
        const DateTimePeriod period = NextPeriod(*kind, last == existing.end() ? nullptr : &*last, now);
        // Feasts are announced some days before the start. The winners are shown for the same time after the end.
        if (!isRegular && now < period.Start - TimeClosed(*kind)) continue;

        // A period that has already started skips Planned and Begin, so handlers get a single
        // event for it, with isNew set.
        const auto status = period.Start <= now ? ChallengeStatus::Active : ChallengeStatus::Planned;
        ChallengeDesc challenge = ChallengeDesc::Create(*kind, status, period.Start, period.Finish);
        // Has to be set before Put, as it's the key of the record. It also seeds the random
        // numbers in ResultOf, so each new challenge gets different bot scores.
        challenge.ID = static_cast<int32_t>(m_challenges.NewId());
        m_challenges.Put(challenge.ID, challenge);
        EventChanged.SafeInvoke(challenge, /*isNew*/ true);
    }
}

void ChallengeService::Begin(ChallengeDesc& challenge) {
    challenge.Status = ChallengeStatus::Active;
    m_challenges.Put(challenge.ID, challenge);
    EventChanged.SafeInvoke(challenge, /*isNew*/ false);
}

/// Restarts the challenge with its full duration, since the players have paid for that.
void ChallengeService::Restart(ChallengeDesc& challenge, DateTime now) {
    // The finish has to be set first, because the duration is read from the old start. A challenge
    // from day 10 to day 13 that is restarted on day 2 then runs until day 5.
    challenge.FinishDate = now + (challenge.FinishDate - challenge.StartDate);
    challenge.StartDate = now;
    m_challenges.Put(challenge.ID, challenge);
}

// Unlike ResultsOf, this is unsorted, omits bots and keeps the results of deleted accounts.
BXList<ChallengeService::Result> ChallengeService::StoredResultsOf(const ChallengeDesc& challenge) const {
    return BX::Core::ToBXList(m_results.All()).FindAll([&](auto& result) {
        return result.ChallengeID == challenge.ID;
    });
}

/// Resumes challenges that were ended too early by a clock that was ahead. Players keep their results, and no reward is
/// paid twice.
void ChallengeService::ResumeEnded(DateTime now) {
    for (auto& [challenge, results, tokens] : m_endedChallenges.All()) {
        // Resumes only challenges whose period contains the new time. The finish itself is
        // excluded, since Tick would close the challenge again at once.
        if (now < challenge.StartDate || now >= challenge.FinishDate) continue;
        for (Result& result : results) {
            const auto unclaimed = m_results.Find(IdOf(challenge.ID, result.AccountID)); // not set if all was claimed
            // If the stored result is gone, a reward that wasn't empty must have been claimed. An
            // empty one was never paid, so it isn't marked as taken.
            result.GuaranteedRewardTaken =
                unclaimed ? unclaimed->GuaranteedRewardTaken : !result.GuaranteedReward.empty();
            result.ChampionRewardTaken = unclaimed ? unclaimed->ChampionRewardTaken : !result.ChampionReward.empty();
            // Has to come after the line above, which still reads the reward. The places are open
            // again, and Close will assign them anew.
            result.ChampionReward.Clear();
            Put(result);
        }
        // Takes the tokens back by adding them with the opposite sign: 25 won tokens become -25.
        // Otherwise they would count twice after the next Close.
        for (const SeasonScore& score : tokens) AddTokens({score.AccountID, score.Season, -score.Score});
        m_champions.Remove(challenge.ID);
        m_endedChallenges.Remove(challenge.BalanceID);
        // Close made this copy before it changed the status and the champions, so storing it makes
        // the challenge active again, even if it has been removed in the meantime.
        m_challenges.Put(challenge.ID, challenge);
        EventChanged.SafeInvoke(challenge, /*isNew*/ true);
    }
}

// A missing record counts as 0. A sum of 0 or less deletes the record: with 25 stored and -25
// added, the player has no entry left and SeasonRank returns 0.
void ChallengeService::AddTokens(const SeasonScore& tokens) {
    const int64_t id = IdOf(tokens.Season, tokens.AccountID);
    const int32_t score = m_seasons.Find(id).value_or(SeasonScore()).Score + tokens.Score;
    if (score > 0)
        m_seasons.Put(id, {tokens.AccountID, tokens.Season, score});
    else
        m_seasons.Remove(id);
}

void ChallengeService::Tick() {
    using enum ChallengeStatus;
    const DateTime now = GameTime();
    // The exchange stores the new time and returns the previous one. It has to run before the
    // loop, so that resumed challenges and any successors they already have are checked in the
    // same tick.
    if (now < std::exchange(m_lastTick, now)) ResumeEnded(now); // the clock was set back
    for (ChallengeDesc& challenge : m_challenges.All()) {
        const auto* kind = BalanceManager::Instance().Challenges.Find(challenge.BalanceID);
        if (!kind) continue;                                  // the current balance doesn't contain it
        // Announce never plans further ahead than TimeClosed. With a pause of one hour and the
        // time 12:00, a start at 13:00 is normal, but one at 14:00 is not. The successor of a
        // challenge that ResumeEnded has just brought back is recognized in this way too.
        if (challenge.StartDate - TimeClosed(**kind) > now) { // it was announced by a wrong clock
            if (challenge.Status == Active && !StoredResultsOf(challenge).empty())
                Restart(challenge, now);
            else
                Remove(challenge);
            continue;
        }
        // Each call updates the status in `challenge`, so the checks build on each other and their
        // order matters. After a long downtime, a planned challenge can begin, close and be
        // removed in one tick, with an event for each step.
        if (challenge.Status == Planned && challenge.StartDate <= now) Begin(challenge);
        if (challenge.Status == Active && challenge.FinishDate <= now) Close(challenge);
        if (challenge.Status == Closed && challenge.FinishDate + TimeClosed(**kind) <= now) Remove(challenge);
    }
    // Comes last, so that a kind whose challenge has just been closed or removed can get its
    // successor in the same tick.
    Announce(now);
}

void ChallengeService::ShiftEndTimes(base::TimeSpan by) {
    for (ChallengeDesc challenge : m_challenges.All()) {
        if (challenge.Status != ChallengeStatus::Active) continue;
        challenge.FinishDate = challenge.FinishDate + by;
        m_challenges.Put(challenge.ID, challenge);
    }
    // Closes challenges at once if their end has been moved into the past.
    Tick();
}

/// Returns the reward for the highest threshold that the score reaches.
static BXList<int32_t> RewardFor(const BXDictionary<int32_t, BXList<int32_t>>& rows, int32_t score) {
    BXList<int32_t> reward;
    // Relies on ascending thresholds, since the last match wins. With rows for 10, 50 and 100, a
    // score of 60 first takes the row for 10 and then replaces it with the one for 50. A score of
    // 5 gives an empty reward.
    for (const auto& [minScore, rewards] : rows)
        if (score >= minScore) reward = rewards;
    return reward;
}

void ChallengeService::Close(ChallengeDesc& challenge) {
    // Copied before anything changes, because ResumeEnded needs the challenge in its active state.
    EndedChallenge ended{.Challenge = challenge};
    challenge.Status = ChallengeStatus::Closed;
    const ChallengeBalanceDesc& balanceDesc = challenge.BalanceDesc();
    const TokensSettingsDesc& tokens = challenge.TokensSettings();
    // Uses the finish date and not the current time, so that a late tick still books the tokens in
    // the season in which the challenge ended.
    const ChallengeSeasonDesc season = ChallengeSeasonUtils::GetCurrentSeason(challenge.FinishDate);
    int32_t rank = 0;
    for (Result& result : ResultsOf(challenge)) {
        // The results are sorted by score, so no one after this has points either. Participants
        // without points get no rank, champion reward or tokens.
        if (result.CurrentScore <= 0) break;
        ++rank;
        if (const auto* reward = balanceDesc.ChampionReward.Find(rank)) {
            result.ChampionReward = *reward;
            challenge.Champions.Add(rank, result.AccountID);
        }
        if (rank == 1)
            m_champions.Put(challenge.ID,
                            {challenge.BalanceID, challenge.FinishDate, result.AccountID, result.CurrentScore});
        const auto* rankTokens =
            tokens.TokensByPlace.Find([&](auto& row) { return row.MinPlace <= rank && rank <= row.MaxPlace; });
        // With 5 guaranteed tokens and a row of 20 for places 1 to 3, rank 2 gets 25 tokens and
        // rank 4 gets 5.
        result.Tokens = tokens.GuaranteedTokens + (rankTokens ? rankTokens->Tokens : 0);
        // Bots take up ranks and earn tokens like players, but their results must stay out of the
        // store: ResultsOf calculates them and would list them twice.
        if (!ZR_Core::IsBotAccount(result.AccountID)) Put(result);
        const int32_t seasonId = SeasonId(season.SeasonType, season.SeasonYear());
        // The list in `ended` records what was booked, so that ResumeEnded can take back exactly
        // these amounts.
        AddTokens(ended.Tokens.Add({result.AccountID, seasonId, result.Tokens}));
    }
    // Has to be read after the loop, so that it includes the champion rewards, from which
    // ResumeEnded derives what has been claimed.
    ended.Results = StoredResultsOf(challenge);
    // The key is the kind, so this replaces the previous ended challenge of the same kind.
    m_endedChallenges.Put(challenge.BalanceID, ended);
    m_challenges.Put(challenge.ID, challenge);
    EventChanged.SafeInvoke(challenge, /*isNew*/ false);
}

void ChallengeService::Remove(ChallengeDesc& challenge) {
    challenge.Status = ChallengeStatus::Removed;
    // Comes before the removal: handlers may load villages, which must still contain the challenge.
    EventChanged.SafeInvoke(challenge, /*isNew*/ false);
    m_challenges.Remove(challenge.ID);
    // Results with an unclaimed reward outlive the challenge. GetPlayerChallenges then returns
    // them in ChallengesToTakeReward.
    for (const Result& result : m_results.All())
        if (result.ChallengeID == challenge.ID && (result.RewardTaken() || result.GetReward().empty()))
            DeleteResult(result.AccountID, challenge.ID);
}

// ---- Participants

ChallengesInitDesc ChallengeService::GetPlayerChallenges(int32_t account) const {
    ChallengesInitDesc playerChallenges;
    // The result is empty for challenges that the player hasn't joined.
    for (const ChallengeDesc& challenge : m_challenges.All())
        playerChallenges.Challenges.Add({challenge, m_results.Find(IdOf(challenge.ID, account))});
    for (const Result& result : m_results.All())
        if (result.AccountID == account && !m_challenges.Find(result.ChallengeID))
            if (const auto champion = m_champions.Find(result.ChallengeID)) // exists for every challenge with rewards
                playerChallenges.ChallengesToTakeReward.Add(
                    {champion->BalanceID, result}); // clients don't know the challenge itself any more
    return playerChallenges;
}

// Callers have to make sure that the player hasn't joined yet, since Put replaces a stored result
// and the score would start again from zero.
ChallengeService::Result ChallengeService::Join(int32_t account, int32_t challenge) {
    Result result;
    result.ChallengeID = challenge;
    result.AccountID = account;
    Put(result);
    return result;
}

/// Returns the points for a battle in this type of challenge.
static int32_t ScoreOf(const ChallengeDesc& challenge, const VillageActionBattleEndData& battle) {
    // The divisions below round down: 1,250 silver give 12 points, and 9 valor give none.
    // AddBattle ignores battles without points.
    const BattleRewardDesc& reward = battle.BattleRewardDesc.BattleReward;
    switch (challenge.RegularChallengeType()) {
        using enum RegularChallengeType;
    case Robbery: {
        const int64_t* const houses = battle.DeltaStatistics.Find(StatisticsActionType::TotalRobbedBuildings);
        return houses ? static_cast<int32_t>(*houses) : 0;
    }
    case Efficiency: return battle.BattleRewardDesc.BattleStatistics.Kills;
    case Earnings: return reward.Silver / 100;
    default: return reward.Valor / 10; // including feasts
    }
}

// Keeps two sums: CurrentScore covers only the best battles and decides the rank, while TotalScore
// covers all battles and decides the guaranteed reward.
static void AddScore(PersonalChallengeResultDesc& result, int32_t score, const ChallengeBalanceDesc& balanceDesc) {
    result.BestResults.Add(score);
    std::ranges::sort(result.BestResults, std::greater());
    // One entry is added per call, so removing one is enough. If three results count and 8 is
    // added to 9, 7 and 4, the 4 is dropped: CurrentScore rises from 20 to 24, but TotalScore by
    // 8.
    if (result.BestResults.Count() > balanceDesc.BestResultsCount)
        result.BestResults.RemoveAt(balanceDesc.BestResultsCount);
    result.CurrentScore = std::accumulate(result.BestResults.begin(), result.BestResults.end(), 0);
    result.TotalScore += score;
}

BXList<ChallengeService::Result> ChallengeService::AddBattle(int32_t account,
                                                             const VillageActionBattleEndData& battle) {
    BXList<Result> changed;
    for (const ChallengeDesc& challenge : m_challenges.All()) {
        std::optional<Result> result = m_results.Find(IdOf(challenge.ID, account));
        // Stays 0 if the player hasn't joined or the challenge isn't active, so that the next line
        // skips it.
        const int32_t score = result && challenge.Status == ChallengeStatus::Active ? ScoreOf(challenge, battle) : 0;
        if (score <= 0) continue;
        const ChallengeBalanceDesc& balanceDesc = challenge.BalanceDesc();
        AddScore(*result, score, balanceDesc);
        // If ResumeEnded has resumed the challenge, the player may have claimed a reward already. The next one is still
        // paid in full.
        BXList<int32_t> reward = RewardFor(balanceDesc.GuaranteedReward, result->TotalScore);
        if (reward != result->GuaranteedReward) result->GuaranteedRewardTaken = false;
        result->GuaranteedReward = std::move(reward);
        Put(*result);
        changed.Add(*result);
    }
    return changed;
}

// ---- Bots

/// The average score in one battle.
static double AverageScore(const ChallengeDesc& challenge) {
    // These are points as ScoreOf returns them, after its divisions: 1.8 corresponds to 180 silver
    // and 28 to 280 valor. A change to a divisor there needs a matching change here.
    switch (challenge.RegularChallengeType()) {
        using enum RegularChallengeType;
    case Robbery: return 0.7;
    case Efficiency: return 2.5;
    case Earnings: return 1.8;
    default: return 28;
    }
}

/// Returns nullopt if the bot doesn't take part. Bots with more trophies are slightly better, but the results vary.
static std::optional<PersonalChallengeResultDesc> ResultOf(const PlayerCard& bot, const ChallengeDesc& challenge,
                                                           DateTime now) {
    // The fixed seed gives the same sequence for a bot and a challenge in every call, which is why
    // results needn't be stored. Adding or reordering draws would change the scores in running
    // challenges.
    std::mt19937 random(static_cast<uint32_t>(challenge.ID) * 10'000 + static_cast<uint32_t>(bot.AccountId));
    const auto draw = [&](double from, double to) {
        return from + (to - from) * double(random()) / double(random.max());
    };
    // About half of the bots sit out each challenge.
    if (draw(0, 1) < 0.5) return {};
    // Ranges upwards from 1.1: a bot with 3,500 trophies has 1.6, and one with 7,000 has 2.1.
    const double skill = 1.1 + bot.Trophies / 7'000.0;
    const double hours = draw(4, 20); // the average time between two battles

    PersonalChallengeResultDesc result;
    result.ChallengeID = challenge.ID;
    result.AccountID = bot.AccountId;
    const DateTime end = std::min(now, challenge.FinishDate);
    // Replays all battles from the start up to `end`. A later call repeats the same battles and
    // may append new ones, so a bot's score never drops while time moves forward. After the
    // finish, it stays constant. With a skill of 1.6, a battle in an Efficiency challenge gives
    // 2.5 * 1.6 = 4 points on average, and less than 8 or, rarely, exactly 8.
    for (DateTime battle = challenge.StartDate.AddHours(draw(0, hours)); battle < end;
         battle = battle.AddHours(hours * draw(0.5, 1.5)))
        if (const auto score = static_cast<int32_t>(AverageScore(challenge) * skill * draw(0, 2)); score > 0)
            AddScore(result, score, challenge.BalanceDesc());
    return result.TotalScore > 0 ? std::optional(result) : std::nullopt;
}

// ---- Leaderboards

/// Sorts by score in descending order. With equal scores, players come before bots.
static auto OrderOf(int32_t score, int32_t account) { return std::tuple(-score, IsBotAccount(account), account); }

std::vector<ChallengeService::Result> ChallengeService::ResultsOf(const ChallengeDesc& challenge) const {
    std::vector<Result> results = m_results.All();
    std::erase_if(results, [&](const Result& result) {
        return result.ChallengeID != challenge.ID || !m_players->Find(result.AccountID); // or a deleted account
    });
    for (const PlayerCard& bot : m_players->Bots())
        if (auto result = ResultOf(bot, challenge, GameTime())) results.push_back(std::move(*result));
    // The account as the last key makes the order unambiguous, so tied participants keep their
    // places from one call to the next.
    std::ranges::sort(results, {}, [](auto& result) { return OrderOf(result.CurrentScore, result.AccountID); });
    return results;
}

int32_t ChallengeService::LeaderOf(const ChallengeDesc& challenge) const {
    const std::vector<Result> results = ResultsOf(challenge);
    // Someone who has joined but not scored can be first in the list, which doesn't count as a
    // lead.
    return results.empty() || results[0].CurrentScore <= 0 ? 0 : results[0].AccountID;
}

// An unknown account gets the values of an empty card. Callers filter out such accounts
// beforehand.
template <class Row> static void FillPlayerInfo(Row& row, const Players& players, int32_t account) {
    const PlayerCard player = players.Find(account).value_or(PlayerCard());
    row.AccountID = account;
    row.PlayerName = player.Name;
    row.PlayerAvatarType = player.AvatarType;
    row.PlayerAvatarURL = player.AvatarUrl;
    row.PlayerCurrentRingType = player.CurrentRingType;
}

BXList<ZRChallengeLeaderboardDesc> ChallengeService::Leaderboard(int32_t challenge, int32_t account) const {
    const auto stored = m_challenges.Find(challenge);
    if (!stored) return {}; // it has just been removed
    const std::vector<Result> results = ResultsOf(*stored);
    // Equals the number of results if the account doesn't take part. Then no row counts as near,
    // and only the top places are returned.
    const auto ownIndex = std::ranges::find(results, account, &Result::AccountID) - results.begin();
    const auto& lengths = Settings().CommonSettings;
    BXList<ZRChallengeLeaderboardDesc> rows;
    for (int32_t i = 0; i < std::ssize(results); ++i) {
        // With 10 top places, 2 places up and down, and the player in place 21, the rows are
        // places 1 to 10 and 19 to 23.
        const bool isNear =
            ownIndex < std::ssize(results) && std::abs(i - ownIndex) <= lengths.LeaderboardUpDownPlacesCount;
        if (i >= lengths.LeaderboardPlacesCount && !isNear) continue;
        ZRChallengeLeaderboardDesc& row = rows.Add({});
        // Copies only the part that the row inherits from Result. The place and the player's
        // details follow.
        static_cast<Result&>(row) = results[i];
        row.Place = row.CurrentScore > 0 ? i + 1 : 0; // no rank without points
        FillPlayerInfo(row, *m_players, row.AccountID);
    }
    return rows;
}

BXList<ZRChallengeLastChampionsLeadearboardDesc> ChallengeService::LastChampions() const {
    const auto& limits = Settings().CommonSettings;
    const DateTime firstFeast = GameTime().AddMonths(-limits.HallOfGloryLastChampionsSpecificChallengesMonthLimit);
    std::vector<Champion> champions = m_champions.All();
    // Newest first, so that the limit for regular challenges below keeps the latest champions. The
    // kind settles equal finish times.
    std::ranges::sort(champions, std::greater(),
                      [](auto& champion) { return std::pair(champion.Finish, champion.BalanceID); });
    std::map<int32_t, int32_t> regular; // limited for each kind, since the daily ones would push out all others
    BXList<ZRChallengeLastChampionsLeadearboardDesc> rows;
    for (const Champion& champion : champions) {
        const auto* kind = BalanceManager::Instance().Challenges.Find(champion.BalanceID);
        // Comes before the counting, so that skipped champions don't use up the limit of their
        // kind.
        if (!kind || !m_players->Find(champion.AccountID))
            continue; // clients wouldn't know the challenge or the player either
        const bool isRegular = (*kind)->RegularityType() == ChallengeRegularityType::Regular;
        // With a limit of 5, the sixth champion of a regular kind is left out. Feasts aren't
        // counted, but have to be recent enough.
        if (isRegular ? ++regular[champion.BalanceID] > limits.HallOfGloryLastChampionsRegularChallengesLimit
                      : champion.Finish < firstFeast)
            continue;
        auto& row = rows.Add({});
        row.ChallengeBalanceID = champion.BalanceID;
        row.ChallengeFinishTime = champion.Finish;
        row.ChallengeCurrentScore = champion.Score;
        FillPlayerInfo(row, *m_players, champion.AccountID);
    }
    return rows;
}

std::vector<SeasonScore> ChallengeService::ScoresOf(ChallengeSeasonType season, int32_t year) const {
    std::vector<SeasonScore> scores = m_seasons.All();
    std::erase_if(scores, [&](const SeasonScore& score) {
        return score.Season != SeasonId(season, year) || !m_players->Find(score.AccountID);
    });
    std::ranges::sort(scores, {}, [](auto& score) { return OrderOf(score.Score, score.AccountID); });
    return scores;
}

BXList<ZRChallengeSeasonLeaderboardDesc> ChallengeService::SeasonLeaderboard(ChallengeSeasonType season,
                                                                             int32_t year) const {
    BXList<ZRChallengeSeasonLeaderboardDesc> rows;
    for (const SeasonScore& score : ScoresOf(season, year)) {
        if (rows.Count() == Settings().CommonSettings.HallOfGlorySeasonsTotalChampionsCount) break;
        auto& row = rows.Add({});
        // The row has already been added, so the count is its place, starting with 1.
        row.Place = rows.Count();
        row.TotalScore = score.Score;
        FillPlayerInfo(row, *m_players, score.AccountID);
    }
    return rows;
}

// Searches the full list and not just the rows of SeasonLeaderboard, so players below its limit
// get their rank too.
int32_t ChallengeService::SeasonRank(ChallengeSeasonType season, int32_t year, int32_t account) const {
    const std::vector<SeasonScore> scores = ScoresOf(season, year);
    const auto ownScore = std::ranges::find(scores, account, &SeasonScore::AccountID);
    return ownScore == scores.end() ? 0 : static_cast<int32_t>(ownScore - scores.begin()) + 1;
}

}
