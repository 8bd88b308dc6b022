/*
 * Plays the host's part for challenges by sending messages to the client through Host. Begin adds
 * one set of challenges and joins the player to two of them, and SendAllAnswers later supplies
 * leaderboards that agree with this. Times are relative to Now, and the rows of the leaderboards
 * are computed from their place, so the results are the same in each run.
 */
#pragma once

#include "client/village/VillageSessionTest.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/ChallengeCommands.h"

/// Running, ended and upcoming challenges, and a host that sends their leaderboards.
struct TestChallenges {
    using ChallengeDesc = ZR_Core::ChallengeDesc;
    using ChallengeStatus = ZR_Core::ChallengeStatus;
    // These are the ids of the challenges, not their keys in the balance: Weekly is 2 but comes
    // from entry 5.
    enum Id : int32_t { Daily = 1, Weekly, Feast, Ended, Upcoming }; ///< in the order of the screen

    TestVillageHost& Host;
    const int32_t Player;
    // Fixed when this object is made, so later messages keep the same base even if the test's
    // clock moves on.
    const base::DateTime Now;
    // Below 5 the player drops out of the leaderboards, because FillLeader puts them in place 5.
    // Above 70 the third best result in SendAllAnswers would be negative.
    int32_t LeaderCount = 30;

    void Begin() const {
        Add(Daily, 1, ChallengeStatus::Active, -3, 17);
        Add(Weekly, 5, ChallengeStatus::Active, -50, 94);
        Add(Feast, 3, ChallengeStatus::Active, -100, 404);
        Add(Ended, 4, ChallengeStatus::Closed, -22, -2);
        Add(Upcoming, 7, ChallengeStatus::Planned, 30, 750);
        // Daily and Feast stay unjoined, and SendAllAnswers depends on that. For Ended, the best
        // results 4 + 3 + 3 add up to the CurrentScore of 10.
        Join(Weekly);
        Join(Ended, {.BestResults = {4, 3, 3}, .CurrentScore = 10, .TotalScore = 17, .GuaranteedReward = {1, 3}});
    }
    /// Adds a challenge from the balance. Its start and end are relative to the current time.
    void Add(int32_t id, int32_t balanceId, ChallengeStatus status, double startHours, double endHours) const {
        // The status isn't derived from the hours, so callers must keep them consistent: Ended is
        // Closed and has two negative values, Upcoming is Planned and has two positive ones.
        Host.SendToClient<BX::Challenges::Core::CmdAddChallengeDesc>([&](auto& message) {
            const auto& balance = *ZR_Core::Managers::BalanceManager::Instance().Challenges[balanceId];
            message.ChallengeDesc =
                ChallengeDesc::Create(balance, status, Now.AddHours(startHours), Now.AddHours(endHours));
            message.ChallengeDesc.ID = id;
        });
    }
    void Join(int32_t id, ZR_Core::PersonalChallengeResultDesc result = {}) const {
        Host.SendToClient<BX::Challenges::Core::CmdJoinChallengeAnswerDesc>([&](auto& answer) {
            answer.ChallengeID = id;
            answer.JoiningResult = ZR_Core::ChallengeJoiningResult::Success;
            answer.ChallengeResultDesc = result;
            // Both ids are set after the result is copied, so callers can leave them out.
            answer.ChallengeResultDesc.ChallengeID = id;
            answer.ChallengeResultDesc.AccountID = Player;
        });
    }
    void SetStatus(int32_t id, ChallengeStatus status) const {
        Host.SendToClient<BX::Challenges::Core::CmdChangeChallengeStatusDesc>([&](auto& message) {
            message.ChallengeID = id;
            message.ChallengeStatus = status;
        });
    }

    /// Sends all leaderboards. Those that the client hasn't requested have no effect.
    void SendAllAnswers() const {
        for (const int32_t id : {Daily, Weekly, Feast, Ended, Upcoming})
            Host.SendToClient<BX::Challenges::Core::CmdGetChallengeLeaderboardAnswerDesc>([&](auto& answer) {
                answer.ChallengeID = id;
                // The answer is still sent, but without rows, as this challenge hasn't started.
                if (id == Upcoming) return;
                for (int32_t place = 1; place <= LeaderCount; ++place) {
                    auto& row = answer.ChallengeResults.Add({});
                    row.ChallengeID = id;
                    row.BestResults = {90 - place, 80 - place, 70 - place};
                    // Equals the sum of the three best results: in place 5, 85 + 75 + 65 is 225,
                    // and so is 240 - 15. Change both lines together.
                    row.CurrentScore = 240 - 3 * place;
                    row.TotalScore = 1'400 - place;
                    FillLeader(row, place, id != Daily && id != Feast); // the player hasn't joined those two
                }
            });
        Host.SendToClient<BX::Challenges::Core::CmdGetLastChampionsLeaderboardAnswerDesc>([&](auto& answer) {
            for (const int32_t balanceId : {3, 7, 1, 4, 1, 5}) {
                // Some tests remove entries of the balance. The host doesn't send champions of missing challenges.
                if (!ZR_Core::Managers::BalanceManager::Instance().Challenges.ContainsKey(balanceId)) continue;
                auto& row = answer.LastChampionsDescs.Add({});
                row.ChallengeBalanceID = balanceId;
                row.ChallengeFinishTime = Now.AddDays(-balanceId);
                row.ChallengeCurrentScore = 214;
                FillLeader(row, balanceId, /*includesPlayer*/ false);
            }
        });
        for (const int32_t year : {Now.Year() - 1, Now.Year()})
            for (const auto season : base::EnumValues<ZR_Core::ChallengeSeasonType>())
                Host.SendToClient<BX::Challenges::Core::CmdGetSeasonLeaderboardAnswerDesc>([&](auto& answer) {
                    answer.Season = season;
                    answer.Year = year;
                    // Stops at 20 rows, even with the default LeaderCount of 30.
                    for (int32_t place = 1; place <= std::min(LeaderCount, 20); ++place) {
                        auto& row = answer.SeasonLeaderboardDescs.Add({});
                        row.TotalScore = 300 - place;
                        FillLeader(row, place, /*includesPlayer*/ true);
                    }
                });
    }

private:
    void FillLeader(auto& row, int32_t number, bool includesPlayer) const {
        // Number 5 is the player if they're included; otherwise an account is 1,000 plus the
        // number, such as 1,007. Numbers divisible by 3 have no clan, so screens get both cases.
        row.AccountID = includesPlayer && number == 5 ? Player : 1'000 + number;
        row.PlayerName = "Ragnhild of Hrafnsta";
        row.PlayerClanName = number % 3 ? "The Wolves of Winter" : "";
        // Skipped at compile time for rows without a Place, for which an ordinary if wouldn't
        // compile.
        if constexpr (requires { row.Place; }) row.Place = number;
    }
};
