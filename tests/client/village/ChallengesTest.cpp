#include "app/profile/Profile.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageSessionTest.h"
#include "protocol/metagame/ChallengeCommands.h"

using namespace BX::Challenges::Core;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;

namespace {

/// A challenge that the player can join.
struct ChallengesTest : VillageSessionTest {
    ChallengesTest() {
        Challenges.EventChallengeAttemptChanged += [&](int32_t, int32_t result) { Record("best ", result); };
        Challenges.EventChallengeGuaranteePointsChanged += [&](int32_t, int32_t points) { Record("points ", points); };
        Challenges.EventChallengeViewChanged += [&](bool hasUnseen) { Record("unseen ", hasUnseen); };
        AddChallenge(Id);
    }
    void Record(const char* what, int32_t value) { Log.push_back(what + base::ToText(value)); }
    std::vector<std::string> PopLog() { return std::exchange(Log, {}); }
    void AddChallenge(int32_t id) {
        Host->SendToClient<CmdAddChallengeDesc>([&](auto& message) {
            message.ChallengeDesc = ChallengeDesc::Create(Balance, ChallengeStatus::Active, Environment->UtcNow(),
                                                          Environment->UtcNow().AddDays(3));
            message.ChallengeDesc.ID = id;
        });
    }
    void SetStatus(int32_t id, ChallengeStatus status) {
        Host->SendToClient<CmdChangeChallengeStatusDesc>([&](auto& message) {
            message.ChallengeID = id;
            message.ChallengeStatus = status;
        });
    }
    void AnswerJoin(ChallengeJoiningResult result, int32_t id = Id) {
        Host->SendToClient<CmdJoinChallengeAnswerDesc>([&](auto& answer) {
            answer.ChallengeID = id;
            answer.JoiningResult = result;
            answer.ChallengeResultDesc.ChallengeID = id;
        });
    }
    void SendScore(int32_t total, const BXList<int32_t>& best) {
        Host->SendToClient<CmdUpdateChallengesResultsDesc>([&](auto& message) {
            for (const int32_t id : {404, Id}) // the client doesn't know challenge 404
                message.ChallengesResultsDescs.Add({.ChallengeID = id,
                                                    .BestResults = best,
                                                    .TotalScore = total,
                                                    .GuaranteedReward = Balance.GuaranteedReward.begin()->Value});
        });
    }

    static constexpr int32_t Id = 77;
    const ZR_Core::ChallengeBalanceDesc& Balance = *BalanceManager::Instance().Challenges.begin()->Value;
    ChallengeControllerClient& Challenges = PlayerChallenges();
    std::vector<std::string> Log;
};

TEST_F(ChallengesTest, JoiningIsPaidOnce) {
    const auto& cost = Balance.JoiningCost;
    Village().ChangeResourceCount(cost.Type, cost.Cost, ResourceChangeReason::Tutorial);
    const int32_t money = Village().GetResourceCount(cost.Type);
    for (const auto result : {ChallengeJoiningResult::NotEnoughLevel, ChallengeJoiningResult::Success}) {
        const auto answer = Challenges.JoinChallengeAsync(Id);
        for (int i = 0; i < 2; ++i) AnswerJoin(result);
        RunPendingWork();
        EXPECT_EQ(answer.GetResult(), result);
        EXPECT_EQ(Challenges.IsJoined(Id), result == ChallengeJoiningResult::Success);
    }
    EXPECT_EQ(Village().GetResourceCount(cost.Type), money - cost.Cost);
}

TEST_F(ChallengesTest, EachRequestGetsItsOwnAnswer) {
    base::CancellationSource cancellation;
    const auto leaderboard1 = Challenges.GetChallengeLeaderboardAsync(1),
               leaderboard2 = Challenges.GetChallengeLeaderboardAsync(2),
               cancelled = Challenges.GetChallengeLeaderboardAsync(2, cancellation.Token());
    cancellation.Cancel();
    std::vector<int32_t> places;
    Challenges.GetPlaceInSeasonLeaderboardAsync(2025, ChallengeSeasonType::Winter,
                                                [&](int32_t place) { places.push_back(place); });
    for (const int32_t id : {3, 2, 2})
        Host->SendToClient<CmdGetChallengeLeaderboardAnswerDesc>([&](auto& message) {
            message.ChallengeID = id;
            message.ChallengeResults.Add({});
        });
    for (const auto season : {ChallengeSeasonType::Summer, ChallengeSeasonType::Winter})
        Host->SendToClient<CmdGetPlaceInSeasonLeaderboardAnswerDesc>([&](auto& message) {
            message.Year = 2025;
            message.SeasonType = season;
            message.Place = int32_t(season);
        });
    RunPendingWork();
    EXPECT_EQ(leaderboard2.GetResult().Count(), 1);
    EXPECT_THROW(cancelled.GetResult(), base::OperationCanceledException);
    EXPECT_THAT(places, ElementsAre(2)); // from the answer for winter
    EXPECT_FALSE(leaderboard1.IsCompleted());
}

TEST_F(ChallengesTest, PendingRequestsFailWhenTheHostDisconnects) {
    const auto pendingRequest = Challenges.JoinChallengeAsync(Id);
    Host->CloseConnection();
    const auto newRequest = Challenges.GetLastChampionsLeaderboardAsync();
    RunPendingWork();
    EXPECT_THROW(pendingRequest.GetResult(), BX::Network::CommandRequestException);
    EXPECT_THROW(newRequest.GetResult(), BX::Network::CommandRequestException);
}

TEST_F(ChallengesTest, ResultsReportWhatHasChanged) {
    AnswerJoin(ChallengeJoiningResult::Success);
    std::vector<int32_t> points;
    for (const auto& [score, reward] : Balance.GuaranteedReward) points.push_back(score);
    std::ranges::sort(points);
    ASSERT_GE(points.size(), 3u);
    PopLog();
    SendScore(points[0] - 1, {5});
    EXPECT_THAT(PopLog(), ElementsAre("best 5"));
    SendScore(points[1], {5});
    EXPECT_THAT(PopLog(), IsEmpty()) << "no event for the player's first reward";
    SendScore(points[2], {7, 5, 6});
    EXPECT_THAT(PopLog(), ElementsAre("best 7", "points " + base::ToText(points[2])));
    SendScore(points[0], {5, 6, 7});
    EXPECT_THAT(PopLog(), ElementsAre("points 0")); // 0: the player has fallen back to a lower reward
}

TEST_F(ChallengesTest, EachRewardIsGivenOnce) {
    AnswerJoin(ChallengeJoiningResult::Success);
    SendScore(1, {});
    const auto describeWealth = [&] {
        return base::RecordText(Village().PlayerStatisticDesc) + base::ToText(Village().Silver());
    };
    int32_t changes = 0;
    Village().EventSilverChanged += [&](int32_t, int32_t, const auto&) { ++changes; };
    Village().EventGoldChanged += [&](int32_t, int32_t, const auto&) { ++changes; };
    Host->PopMessages();
    Challenges.TakeChallengeReward(Id);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(R"(CmdTakeChallengeRewardDesc {"ChallengeID":77})"));
    const int32_t changesBefore = changes;
    const std::string wealth = describeWealth();
    SetStatus(Id, ChallengeStatus::Removed);
    EXPECT_EQ(changes, changesBefore);
    EXPECT_EQ(describeWealth(), wealth);
    EXPECT_FALSE(Challenges.IsJoined(Id));
    SetStatus(Id, ChallengeStatus::Closed); // ignored, since the challenge has been removed
}

/// Players who joined without fighting get nothing, and those who have claimed the reward know it already.
TEST_F(ChallengesTest, OnlyUnclaimedRewardsAreAnnounced) {
    std::vector<std::string> notifications;
    Session->VillageCompleteProcessClient->EventContinueProcessRegistered += [&](const auto& popup) {
        if (popup->Type == CompleteProcessPopupType::ChallengeRewardReceived)
            notifications.push_back(popup->Args[0].TextAt(1));
    };
    for (const auto& [hasFought, hasTaken] : {std::pair(false, false), {true, true}, {true, false}}) {
        EXPECT_THAT(notifications, IsEmpty());
        if (!Challenges.Challenges().ContainsKey(Id)) AddChallenge(Id);
        AnswerJoin(ChallengeJoiningResult::Success);
        if (hasFought) SendScore(10, {10});
        if (hasTaken) Challenges.TakeChallengeReward(Id);
        SetStatus(Id, ChallengeStatus::Removed);
    }
    EXPECT_THAT(notifications, ElementsAre("For your points: 500 silver"));
}

TEST_F(ChallengesTest, ThePlayerLearnsTheNewLeaderOfEachChallenge) {
    constexpr int32_t other = Id + 1;
    AddChallenge(other);
    for (const int32_t id : {Id, other}) AnswerJoin(ChallengeJoiningResult::Success, id);
    std::vector<std::string> leaders; // in the pop-ups that are waiting
    auto& popups = *Session->VillageCompleteProcessClient;
    popups.EventContinueProcessRegistered += [&](const auto& popup) { leaders.push_back(popup->Args[0].TextAt(1)); };
    popups.EventContinueProcessDeregistered +=
        [&](const auto& popup) { std::erase(leaders, popup->Args[0].TextAt(1)); };
    Challenges.EventLeadershipLoss.SafeInvoke(Id, {1, "Bo"});
    Challenges.EventLeadershipLoss.SafeInvoke(other, {2, "Ida"});
    Challenges.EventLeadershipLoss.SafeInvoke(Id, {3, "Ann"});
    EXPECT_THAT(leaders, ElementsAre("Ida", "Ann"));
}

/// A battle may begin before the pop-up is shown. Then the next login shows it.
TEST_F(ChallengesTest, TheEndOfAChallengeIsAnnouncedUntilThePlayerSeesIt) {
    AnswerJoin(ChallengeJoiningResult::Success);
    auto& popups = *Session->VillageCompleteProcessClient;
    CompleteProcessArgs::Popup end;
    popups.EventContinueProcessRegistered += [&](const auto& popup) { end = popup; };
    SetStatus(Id, ChallengeStatus::Closed);
    const auto& announced = Profile::Instance().MiscSettings.ClosedChallenges;
    EXPECT_FALSE(announced.Contains(Id));
    popups.Deregister(end);
    EXPECT_TRUE(announced.Contains(Id));
}

TEST_F(ChallengesTest, NewAndClosedChallengesAreUnseenAtFirst) {
    AnswerJoin(ChallengeJoiningResult::Success);
    EXPECT_THAT(PopLog(), ElementsAre("unseen 1"));
    Challenges.ViewChallenge(Id);
    EXPECT_THAT(PopLog(), ElementsAre("unseen 0"));
    SetStatus(Id, ChallengeStatus::Closed);
    EXPECT_THAT(PopLog(), ElementsAre("unseen 1"));
    Challenges.ViewChallenges();
    EXPECT_THAT(PopLog(), ElementsAre("unseen 0"));
}

}
