/*
 * Checks which events of a village session become pop-ups, which of them share one, and which are
 * dropped or withdrawn. Events arrive as client signals, as commands from the test host or as
 * direct calls on the pop-up process. The fixture mirrors the waiting pop-ups in PendingPopups,
 * and PopPopups drains them into texts for comparison. Because draining also deregisters them,
 * each result holds just what was registered since the previous drain.
 */
#include "app/profile/Profile.h"
#include "client/ITutorialFlow.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/NewsModel.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageSessionTest.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/RatingCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::RateAccountType;

namespace {

struct CompletePopupsTest : VillageSessionTest {
    CompletePopupsTest() {
        // Drained before the handlers are attached, so pop-ups from the set-up of the session show
        // up neither in PendingPopups nor in a test's first result.
        PopPopups();
        Popups.EventContinueProcessRegistered += [&](const auto& popup) { PendingPopups.push_back(popup); };
        Popups.EventContinueProcessDeregistered += [&](const auto& popup) { std::erase(PendingPopups, popup); };
    }
    /// Returns the texts of the pop-ups, such as "FriendInvite Bo 70001", with bars between entries that share a
    /// pop-up. The pop-ups count as shown afterwards.
    std::vector<std::string> PopPopups() {
        std::vector<std::string> texts;
        // Kept in a variable because starting and stopping take the same handler. It refers to the
        // local texts, so the collection has to be stopped before this method returns.
        const Handler<const CompleteProcessArgs::Popup&> add = [&](const auto& popup) {
            std::string text = base::EnumText(popup->Type);
            for (const MessageBoardArgs& args : popup->Args) {
                // Compares addresses rather than values, so even equal entries get a bar between
                // them: three entries give "VIPPointsAdded 3 | 2 | 1".
                if (&args != popup->Args.begin()) text += " |";
                for (size_t i = 0; i < args.Count(); ++i) text += " " + args.TextAt(i);
            }
            texts.push_back(text);
            // Deregistering also raises the event that removes the pop-up from PendingPopups,
            // which is why that list is empty after a drain.
            Popups.Deregister(popup);
        };
        Popups.StartCompleteProcessCollection(add, nullptr);
        Popups.StopCompleteProcessCollection(add, nullptr);
        return texts;
    }
    void SendRating(int32_t sender, RateAccountType type) {
        Host->SendToClient<CmdRateInfoDesc>([&](auto& message) {
            message.Info.Add({.SenderAccountID = sender, .Type = type, .SenderName = "P" + base::ToText(sender)});
        });
    }
    void SendReadyState(int32_t account, ZR::MetagameService::BattleGroupPlayerReadyState state) {
        Host->SendToClient<CmdReadyForBattleInBattleGroupSpecificAccountDesc>([&](auto& message) {
            message.AccountID = account;
            message.IsReady = state;
            message.PlayerName = "Bo";
        });
    }

    VillageCompleteProcessClient& Popups = *Session->VillageCompleteProcessClient;
    std::vector<CompleteProcessArgs::Popup> PendingPopups;
};

TEST_F(CompletePopupsTest, PointsShareAPopupButInvitationsDoNot) {
    // The newest amount is put first, so 1, 2, 3 reads "3 | 2 | 1". With the points in one pop-up,
    // two invitations and the blessing, four pop-ups are waiting.
    for (const int32_t points : {1, 2, 3}) Village().EventVIPPointsChanged.SafeInvoke(points);
    Session->EventInviteInBattleGroup.SafeInvoke(70001, 5, "Bo");
    Session->EventInviteInBattleGroup.SafeInvoke(70002, 6, "Ann");
    Village().EventBlessingOfferReceived.SafeInvoke(26); // hours: 1 day and 2 hours
    EXPECT_EQ(PendingPopups.size(), 4u);
    EXPECT_THAT(PopPopups(), ElementsAre("VIPPointsAdded 3 | 2 | 1", "BattleGroupInvite Bo 70001 5",
                                         "BattleGroupInvite Ann 70002 6", testing::StartsWith("BlessingStarted 1")));
    EXPECT_THAT(PendingPopups, IsEmpty());
}

TEST_F(CompletePopupsTest, RatingsOfTheSameTypeShareAPopup) {
    SendRating(1, RateAccountType::Like);
    SendRating(1, RateAccountType::LikeSupport);
    // Together with the first rating, four Likes come from two senders. The pop-up keeps one entry
    // per sender, with player 2 in front.
    for (const int32_t sender : {2, 1, 2}) SendRating(sender, RateAccountType::Like); // player 2 rates again
    SendRating(3, RateAccountType::DislikeWeakBattle);
    SendRating(4, RateAccountType::Neutral); // has no pop-up
    ASSERT_EQ(PendingPopups.size(), 3u);
    // A pop-up moves to the end when a rating is added to it.
    EXPECT_EQ(PendingPopups[0]->Args[0].At<ZR::MetagameService::RateInfo>(0).Type, RateAccountType::LikeSupport);
    EXPECT_EQ(PendingPopups[1]->Args[0].At<ZR::MetagameService::RateInfo>(0).SenderAccountID, 2);
    EXPECT_EQ(PendingPopups[1]->Args.Count(), 2) << "players 1 and 2 share a pop-up, with one rating each";
    EXPECT_EQ(PendingPopups[2]->Type, CompleteProcessPopupType::PlayerRespectDec);
}

TEST_F(CompletePopupsTest, AnAnsweredInvitationIsWithdrawn) {
    std::vector<int32_t> hiddenInvitations;
    // Answering has two effects to check: the waiting pop-up leaves the queue, and this event
    // names the account whose invitation has to be hidden.
    Popups.EventForceQuitPopup +=
        [&](int32_t account, int32_t, CompleteProcessPopupType) { hiddenInvitations.push_back(account); };
    Session->AddInviteFriendToMe(70001, "Bo");
    Session->AddInviteFriendToMe(70002, "Ann");
    Host->SendToClient<CmdAddFriendSpecificAccountDesc>([](auto& message) {
        message.FriendshipIniciatorAccountID = message.FriendAccountID = 70001;
        message.FriendName = "Bo";
    });
    EXPECT_THAT(PopPopups(), ElementsAre("FriendInvite Ann 70002", "FriendAdded Bo"));
    EXPECT_THAT(hiddenInvitations, ElementsAre(70001));
}

/// The result of the last battle arrives after the village.
TEST_F(CompletePopupsTest, NewDiceAreAnnouncedOnceAfterTheBattle) {
    const auto hero = Village().Arsenal().Characters().FindValue(
        [](auto& entry) { return entry.Value->CanIncreaseParamsCount == 0; });
    const auto endBattle = [&] {
        Host->SendToClient<CmdProcessVillageActionDesc>([&](auto& message) {
            const auto end = base::Make<VillageActionBattleEndData>();
            end->BattleRewardDesc.CharactersValor.Add(hero->DBID, {3'000});
            message.Actions.Add({Session->AccountID, end});
        });
        return PopPopups();
    };
    // A battle during the lesson yields no pop-up, yet doesn't use up the announcement: the second
    // battle still makes it. The third brings another 3'000 valor and stays silent.
    Popups.IsNeedCreatePopup = false; // in a lesson
    EXPECT_THAT(endBattle(), IsEmpty());
    Popups.IsNeedCreatePopup = true;
    EXPECT_THAT(endBattle(), ElementsAre(testing::StartsWith("CharacterLevelInc")));
    EXPECT_THAT(endBattle(), IsEmpty());
}

TEST_F(CompletePopupsTest, OnlyTheNewestStateOfAFriendCounts) {
    using State = ZR::MetagameService::BattleGroupPlayerReadyState;
    SendReadyState(70001, State::Ready);
    EXPECT_THAT(PopPopups(), IsEmpty()) << "the player has no group";
    Village().BattleGroupID = 5;
    SendReadyState(70001, State::Leave);
    EXPECT_THAT(PopPopups(), IsEmpty()) << "the group wasn't ready";
    SendReadyState(70001, State::Ready);
    SendReadyState(70002, State::Ready);
    SendReadyState(1001, State::Ready);         // a bot, which is always ready
    Session->BattleGroup.ReadyForBattle = true; // only then is there a pop-up when a member stops being ready
    // The Disconnect replaces the waiting Ready of 70001 and goes to the end of the queue, so
    // 70002 comes first although that player became ready later.
    SendReadyState(70001, State::Disconnect);
    EXPECT_THAT(PopPopups(), ElementsAre("FriendReadyToBattle Bo 70002", "FriendNotReadyToBattle Bo 70001"));
}

TEST_F(CompletePopupsTest, ErrorsAreShownExceptInTheTutorial) {
    Popups.IsNeedCreatePopup = false;
    Popups.ShowAdError();
    // Switched on again before the drain, to show that the error was discarded and not merely held
    // back.
    Popups.IsNeedCreatePopup = true;
    EXPECT_THAT(PopPopups(), IsEmpty());
    // The code picks the pop-up: 503 gives the maintenance text, 429 the general one. The two
    // don't share a pop-up.
    Popups.FailedConnectToLobbyServer(503);
    Popups.FailedConnectToLobbyServer(429);
    EXPECT_THAT(PopPopups(), ElementsAre("FailedConnectToLobbyServerMaintenance", "FailedConnectToLobbyServer"));
}

/// The player can't see the invitation during the lesson, but a friend is waiting for the answer.
TEST_F(CompletePopupsTest, OnlyAGroupInvitationSurvivesALesson) {
    struct PlayingTutorial final : ZR_Client::ITutorialFlow {
        void DelayLoadBattle(BattleMode, std::function<void()>) override {}
        void DelayLoadVillage(BattleMode, std::function<void()>) override {}
        void PlayTutorialInBattle(BattleMode) override {}
        void OnLoadingScreenHidden() override {}
        bool IsPackagePlaying() const override { return true; }
        BX::Core::Registered<ITutorialFlow> Registered{*this};
    };
    const PlayingTutorial lesson;
    // The flag makes no difference here: with the lesson in progress, the friend's invitation is
    // dropped even when the flag is true, and the group's is kept even when it is false.
    for (const bool isNeeded : {true, false}) {
        Popups.IsNeedCreatePopup = isNeeded;
        Session->AddInviteFriendToMe(70001, "Bo");
        Session->EventInviteInBattleGroup.SafeInvoke(70001, 5, "Bo");
        EXPECT_THAT(PopPopups(), ElementsAre("BattleGroupInvite Bo 70001 5"));
    }
}

TEST_F(CompletePopupsTest, BattlesShowTheirRewards) {
    ZR_Core::PlayerBattleRewardDesc reward{.IsWon = true};
    // Silver adds the premium bonus, 120 + 15 = 135, and the two stacks of materials are summed, 2
    // + 3 = 5. The battle points appear as fame, and lost trophies keep their minus sign.
    reward.BattleReward = {.Silver = 120, .PremiumBonusSilver = 15, .Trophies = -12, .BattlePoints = 40};
    for (const int32_t count : {2, 3}) reward.BattleReward.Materials.Add({.Count = count});
    Popups.OnBattleResult(reward);
    ASSERT_EQ(PendingPopups.size(), 1u);
    const MessageBoardArgs& args = PendingPopups[0]->Args[0];
    EXPECT_EQ(args.Count(), 8u); // the unused ones are empty
    EXPECT_EQ(args.TextAt(0) + args.TextAt(1) + args.TextAt(2) + args.TextAt(3) + args.TextAt(4) + args.TextAt(5),
              "The battle is won.\n- Silver: 135\n- Materials: 5\n- Fame: 40\n- Trophies: -12");
}

TEST_F(CompletePopupsTest, MaintenanceIsAnnouncedOnce) {
    ZR_Core::NewsLocalizedDesc news;
    news.EndTime = Environment->UtcNow().AddHours(3);
    news.SetNewsType(ZR_Core::NewsType::Maintenance);
    Session->NewsModel->UpdateNews({news}, {}, {});
    for (int i = 0; i < 2; ++i) Popups.HandleCommunicationsPanelHide();
    EXPECT_THAT(PopPopups(), ElementsAre(testing::StartsWith("MaintenanceWarning 3")));
}

/// Includes events from before the village was loaded.
TEST_F(CompletePopupsTest, TheVillageStartsWithPendingPopups) {
    Session->DeInit();
    const auto session = base::Make<VillageSessionClient>();
    auto village = TestVillage::LoadStored();
    village.PrevLastLogin = Environment->UtcNow().AddDays(-8); // after a week, players get a free blessing
    village.Characters[0].CanIncreaseParamsCount = 1;
    // The last login was 8 days ago, so the invitation from 9 days ago counts as seen and just the
    // one from 7 days ago may yield a pop-up.
    for (const int32_t days : {-9, -7}) // before and after the last visit
        village.ClanInvites.Add({.Timestamp = Environment->UtcNow().AddDays(days)});
    const int32_t challenge = ZR_Core::Managers::BalanceManager::Instance().Challenges.Keys()[0];
    village.ChallengesInitDesc.ChallengesToTakeReward.Add({challenge, {.ChampionReward = {24}}});
    session->Init(*Host, village.AccountInfo.ID);
    // Raised before the village is loaded and before the handler below is attached. It is still
    // expected among the notifications, so the process has to keep early pop-ups and register them
    // later.
    session->VillageCompleteProcessClient->ShowAdError();
    const auto answer = BX::Network::CmdDesc::Get<CmdGetVillageAnswerDesc>();
    static_cast<VillageSessionDesc&>(*answer) = village;
    std::vector<CompleteProcessPopupType> notifications;
    session->VillageCompleteProcessClient->EventContinueProcessRegistered +=
        [&](const auto& popup) { notifications.push_back(popup->Type); };
    session->InitControllers(*answer);
    session->InitFriends(*answer);
    session->PostInitControllers();
    using enum CompleteProcessPopupType;
    EXPECT_THAT(notifications,
                testing::IsSupersetOf({AdError, BlessingStarted, CharacterLevelInc, ChallengeRewardReceived}));
    // Counted separately because IsSupersetOf would also accept two of them.
    EXPECT_EQ(std::ranges::count(notifications, InviteToClan), 1);
    // Locals are destroyed in reverse order, so notifications goes before session. Shutting down
    // here ends the session while its handler can still use the vector.
    session->DeInit();
}

}
