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
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::RateAccountType;

namespace {

struct CompletePopupsTest : VillageSessionTest {
    CompletePopupsTest() {
        Take();
        Popups.EventContinueProcessRegistered += [&](const auto& popup) { Waiting.push_back(popup); };
        Popups.EventContinueProcessDeregistered += [&](const auto& popup) { std::erase(Waiting, popup); };
    }
    /// Returns "FriendInvite Bo 70001", for example, with bars between entries that share a pop-up. They count as shown
    /// afterwards.
    std::vector<std::string> Take() {
        std::vector<std::string> texts;
        const Handler<const CompleteProcessArgs::Popup&> add = [&](const auto& popup) {
            std::string text = base::EnumText(popup->Type);
            for (const MessageBoardArgs& args : popup->Args) {
                if (&args != popup->Args.begin()) text += " |";
                for (size_t i = 0; i < args.Count(); ++i) text += " " + args.TextAt(i);
            }
            texts.push_back(text);
            Popups.Deregister(popup);
        };
        Popups.StartCompleteProcessCollection(add, nullptr);
        Popups.StopCompleteProcessCollection(add, nullptr);
        return texts;
    }
    void Rate(int32_t sender, RateAccountType type) {
        Host->Say<CmdRateInfoDesc>([&](auto& message) {
            message.Info.Add({.SenderAccountID = sender, .Type = type, .SenderName = "P" + base::ToText(sender)});
        });
    }
    void Ready(int32_t account, ZR::MetagameService::BattleGroupPlayerReadyState state) {
        Host->Say<CmdReadyForBattleInBattleGroupSpecificAccountDesc>([&](auto& message) {
            message.AccountID = account;
            message.IsReady = state;
            message.PlayerName = "Bo";
        });
    }

    VillageCompleteProcessClient& Popups = *Session->VillageCompleteProcessClient;
    std::vector<CompleteProcessArgs::Popup> Waiting;
};

TEST_F(CompletePopupsTest, ThingsOfOneKindShareAPopup) {
    for (const int32_t points : {1, 2, 3}) Village().EventVIPPointsChanged.SafeInvoke(points);
    Session->EventInviteInBattleGroup.SafeInvoke(70001, 5, "Bo");
    Session->EventInviteInBattleGroup.SafeInvoke(70002, 6, "Ann");
    Village().EventBlessingOfferReceived.SafeInvoke(26);
    EXPECT_EQ(Waiting.size(), 4u);
    EXPECT_THAT(Take(), ElementsAre("VIPPointsAdded 3 | 2 | 1", "BattleGroupInvite Bo 70001 5",
                                    "BattleGroupInvite Ann 70002 6", testing::StartsWith("BlessingStarted 1")));
    EXPECT_THAT(Waiting, IsEmpty());
}

TEST_F(CompletePopupsTest, WhatAPlayerThinksNowReplacesWhatHeThought) {
    Rate(1, RateAccountType::Like);
    Rate(1, RateAccountType::LikeSupport);
    Rate(2, RateAccountType::Like);
    Rate(2, RateAccountType::Like);
    Rate(3, RateAccountType::DislikeWeakBattle);
    Rate(4, RateAccountType::Neutral);
    ASSERT_EQ(Waiting.size(), 3u);
    EXPECT_EQ(Waiting[0]->Args[0].At<ZR::MetagameService::RateInfo>(0).Type, RateAccountType::LikeSupport);
    EXPECT_EQ(Waiting[1]->Args[0].At<ZR::MetagameService::RateInfo>(0).SenderAccountID, 2);
    EXPECT_EQ(Waiting[2]->Type, CompleteProcessPopupType::PlayerRespectDec);
}

TEST_F(CompletePopupsTest, AnAnsweredInvitationIsWithdrawn) {
    std::vector<int32_t> hidden;
    Popups.EventForceQuitPopup +=
        [&](int32_t account, int32_t, CompleteProcessPopupType) { hidden.push_back(account); };
    Session->AddInviteFriendToMe(70001, "Bo");
    Session->AddInviteFriendToMe(70002, "Ann");
    Host->Say<CmdAddFriendSpecificAccountDesc>([](auto& message) {
        message.FriendshipIniciatorAccountID = message.FriendAccountID = 70001;
        message.FriendName = "Bo";
    });
    EXPECT_THAT(Take(), ElementsAre("FriendInvite Ann 70002", "FriendAdded Bo"));
    EXPECT_THAT(hidden, ElementsAre(70001));
}

TEST_F(CompletePopupsTest, OnlyTheNewestStateOfAFriendCounts) {
    using State = ZR::MetagameService::BattleGroupPlayerReadyState;
    Ready(70001, State::Ready);
    EXPECT_THAT(Take(), IsEmpty()) << "the player has no group";
    Village().BattleGroupID = 5;
    Ready(70001, State::Leave);
    EXPECT_THAT(Take(), IsEmpty()) << "nobody was ready";
    Ready(70001, State::Ready);
    Ready(70002, State::Ready);
    Ready(1001, State::Ready); // a bot, which is always ready
    Session->BattleGroup.ReadyForBattle = true;
    Ready(70001, State::Disconnect);
    EXPECT_THAT(Take(), ElementsAre("FriendReadyToBattle Bo 70002", "FriendNotReadyToBattle Bo 70001"));
}

TEST_F(CompletePopupsTest, NothingIsToldInTheTutorialOrOfAFormerBattle) {
    Popups.IsNeedCreatePopup = false;
    Popups.ShowAdError();
    Popups.IsNeedCreatePopup = true;
    EXPECT_THAT(Take(), IsEmpty());
    Popups.FailedConnectToLobbyServer(503);
    Popups.FailedConnectToLobbyServer(429);
    EXPECT_THAT(Take(), ElementsAre("FailedConnectToLobbyServerMaintenance", "FailedConnectToLobbyServer"));
}

/// The player can't see it yet, but a friend is waiting for the answer.
TEST_F(CompletePopupsTest, OnlyACallOfAFriendOutlastsALesson) {
    struct Lesson final : ZR_Client::ITutorialFlow {
        void DelayLoadBattle(BattleMode, std::function<void()>) override {}
        void DelayLoadVillage(BattleMode, std::function<void()>) override {}
        void PlayTutorialInBattle(BattleMode) override {}
        void OnLoadingScreenHidden() override {}
        bool IsPackagePlaying() const override { return true; }
        BX::Core::Registered<ITutorialFlow> Registered{*this};
    };
    const Lesson lesson;
    for (const bool isNeeded : {true, false}) {
        Popups.IsNeedCreatePopup = isNeeded;
        Session->AddInviteFriendToMe(70001, "Bo");
        Session->EventInviteInBattleGroup.SafeInvoke(70001, 5, "Bo");
        EXPECT_THAT(Take(), ElementsAre("BattleGroupInvite Bo 70001 5"));
    }
}

TEST_F(CompletePopupsTest, BattlesTellWhatTheyGave) {
    ZR_Core::PlayerBattleRewardDesc reward{.IsWon = true};
    reward.BattleReward = {.Silver = 120, .PremiumBonusSilver = 15, .Trophies = -12, .BattlePoints = 40};
    for (const int32_t count : {2, 3}) reward.BattleReward.Materials.Add({.Count = count});
    Popups.OnBattleResult(reward);
    ASSERT_EQ(Waiting.size(), 1u);
    const MessageBoardArgs& args = Waiting[0]->Args[0];
    EXPECT_EQ(args.Count(), 8u);
    EXPECT_EQ(args.TextAt(0) + args.TextAt(1) + args.TextAt(2) + args.TextAt(3) + args.TextAt(4) + args.TextAt(5),
              "The battle is won.\n- Silver: 135\n- Materials: 5\n- Valor: 40\n- Trophies: -12");
}

TEST_F(CompletePopupsTest, MaintenanceIsAnnouncedOnce) {
    ZR_Core::NewsLocalizedDesc news;
    news.EndTime = World->UtcNow().AddHours(3);
    news.SetNewsType(ZR_Core::NewsType::Maintenance);
    Session->NewsModel->UpdateNews({news}, {}, {});
    for (int i = 0; i < 2; ++i) Popups.HandleCommunicationsPanelHide();
    EXPECT_THAT(Take(), ElementsAre(testing::StartsWith("MaintenanceWarning 3")));
}

/// Includes events from before the village was loaded, and what the player received while they were away for a week.
TEST_F(CompletePopupsTest, TheVillageBeginsWithWhatHasWaited) {
    Session->DeInit();
    const auto session = base::Make<VillageSessionClient>();
    auto village = TestVillage::Stored();
    village.PrevLastLogin = World->UtcNow().AddDays(-8);
    village.Characters[0].CanIncreaseParamsCount = 1;
    const int32_t contest = ZR_Core::Managers::BalanceManager::Instance().Challenges.Keys()[0];
    village.ChallengesInitDesc.ChallengesToTakeReward.Add({contest, {.ChampionReward = {24}}});
    session->Init(*Host, village.AccountInfo.ID);
    session->VillageCompleteProcessClient->ShowAdError();
    const auto answer = BX::Network::CmdDesc::Get<CmdGetVillageAnswerDesc>();
    static_cast<VillageSessionDesc&>(*answer) = village;
    std::vector<CompleteProcessPopupType> told;
    session->VillageCompleteProcessClient->EventContinueProcessRegistered +=
        [&](const auto& popup) { told.push_back(popup->Type); };
    session->InitControllers(*answer);
    session->PostInitControllers();
    using enum CompleteProcessPopupType;
    EXPECT_THAT(told, testing::IsSupersetOf({AdError, BlessingStarted, CharacterLevelInc, ChallengeRewardReceived}));
    session->DeInit();
}

}
