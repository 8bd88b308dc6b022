#include "client/village/BattlePassControllerClient.h"
#include "client/village/MissingMoney.h"
#include "client/village/actions/BuildingActions.h"
#include "client/village/actions/CardActions.h"
#include "client/village/actions/ChatActions.h"
#include "client/village/actions/CraftActions.h"
#include "client/village/actions/FriendActions.h"
#include "client/village/actions/GroupActions.h"
#include "engine/ui/InputField.h"
#include "game/data/balance/CardBalance.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/ChatChannels.h"
#include "game/data/kinds/PlayerLooks.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/SmileyCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/StoredReplays.h"
#include "screens/FilledVillageTest.h"
#include "screens/challenges/PersonalChallengesTab.h"
#include "screens/chat/CommunicationsPanel.h"
#include "screens/friends/BattleHistory.h"
#include "screens/profile/ProfileAccountSubpanel.h"
#include "screens/profile/ProfileCollection.h"
#include "screens/profile/ProfilePlayerSubpanel.h"
#include "screens/rankings/Leaderboards.h"
#include "screens/rankings/LeaguesTab.h"
#include "screens/shared/ContextButtonSettingsUtils.h"
#include "screens/shared/players/PlayerCard.h"
#include "screens/shrine/ShrineGlyphCraftView.h"
#include "screens/smithy/EquipmentCraftSubpanel.h"
#include "screens/tasks/BattlePassPanel.h"
#include "screens/trader/KnorrAmmunition.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Videzevud.h"
#include "village/items/InventoryJunk.h"

namespace {

using namespace ZR_Client::UI::Village;
using namespace ZR_MultiplayerCore;
using testing::Contains;

struct RequestsTest;

/// A request to the village host during which the player has to wait.
struct RequestCase {
    const char* Message;
    void (*Press)(RequestsTest&);
    /// Only set if the answer can contain an error. Otherwise the host ends the connection.
    void (*Refuse)(TestVillageHost&) = nullptr;
};

struct RequestsTest : FilledVillageTest, testing::WithParamInterface<RequestCase> {
    static constexpr std::string_view PanelFolder = "templates/scripts/ui/panels/";

    template <class P = Panel> P& Open(const char* screen) {
        return dynamic_cast<P&>(FilledVillageTest::Open(std::string(PanelFolder) + screen));
    }
    template <class T> static T& Find(const Panel& screen) {
        return *screen.GetObject().GetInChildren<T>(engine::Inactive::Included);
    }
    /// Confirms the open board.
    void ConfirmBoard() {
        WaitForBoard();
        Tap(0);
        RunFrames(5);
    }
    /// Waits until the host receives this message.
    std::string WaitForMessage(std::string_view message) {
        std::string found;
        StepUntil([&, this] {
            for (const std::string& text : Host->PopMessages())
                if (text.starts_with(message)) found = text;
            return !found.empty();
        });
        return found;
    }
    /// Waits for this request, and answers it.
    void WaitAndAnswer(std::string_view request) { EXPECT_TRUE(AnswerRequest(WaitForMessage(request))); }
    /// Shows the player's emotes, and those for sale.
    Panel& OpenEmotes() {
        Panel& emotes = Open("VillageSubpanels/ProfileCollection");
        Host->SendToClient<CmdGetSmileysAnswerDesc>([](auto& answer) {
            answer.AllPlayerSmileys = {SmileyType::Laugh, SmileyType::Cry};
            answer.UsedPlayerSmileys = {SmileyType::Laugh};
            answer.BuyableSmileys = {SmileyType::Cool};
        });
        StepUntil([&] { return emotes.GetObject().GetAllInChildren<ProfileCollectionSmiley>().Count() == 3; });
        RunFrames(5);
        return emotes;
    }

    void Press() {
        Host->PopMessages();
        GetParam().Press(*this);
        WaitForMessage(GetParam().Message);
    }
};

TEST_P(RequestsTest, ThePlayerCanContinueWhateverTheHostDoes) {
    Press();
    if (GetParam().Refuse) {
        Environment->Clock.Advance(std::chrono::seconds(30)); // a slow answer
        RunFrames(5);
        GetParam().Refuse(*Host);
        RunPendingWork();
        WaitForBoard();
        EXPECT_TRUE(Boards().CurrentMessage()) << "the player must be told why";
        while (Boards().CurrentMessage()) Hide();
        EXPECT_TRUE(IsInputFree());
        Press();
    }
    Host->CloseConnection(); // the host refuses the request, or hasn't answered for a long time
    RunFrames(5);
    Boards().ShowDisconnectMessage(MakeLogger("restarts"), ""); // in the game, MultiPlayerManager does this
    WaitForBoard();
    EXPECT_TRUE(IsInputFree());
    while (Boards().CurrentMessage() && GetShownType() != UIMessageBoardType::Disconnected &&
           GetShownType() != UIMessageBoardType::NoInternetConnection)
        Hide();
    engine::CallLog::PopLines();
    Tap(0);
    EXPECT_THAT(engine::CallLog::PopLines(), Contains("restarts"));
}

const RequestCase RequestCases[] = {
    {"CmdChangeNameDesc",
     [](RequestsTest& test) {
         test.Village().SetFreeRenameCount(1);
         test.Open<ProfilePlayerSubpanel>("VillageSubpanels/ProfilePlayer").OnChangeNameClick();
         test.WaitForBoard();
         RequestsTest::Board().GetObject().GetInChildren<InputFieldAdapter>()->SetText("Sigrun");
         test.ConfirmBoard();
     },
     [](TestVillageHost& host) {
         host.SendToClient<CmdChangeNameAnswerDesc>([](auto& answer) { answer.Answer = TextMessage::WrongPlayerName; });
     }},
    {"CmdDeleteAccountDesc",
     [](RequestsTest& test) {
         test.Open<ProfileAccountSubpanel>("VillageSubpanels/ProfileAccount").OnDeleteAccountClick();
         test.WaitForBoard();
         RequestsTest::Board().GetObject().GetInChildren<ZRInputField>()->SetText("DELETE");
         test.ConfirmBoard();
     },
     [](TestVillageHost& host) {
         host.SendToClient<CmdDeleteAccountAnswerDesc>(
             [](auto& answer) { answer.DisallowReason = DeleteAccountDisallowReason::ClanLeader; });
     }},
    {"CmdGetSmileysDesc", [](RequestsTest& test) { test.Open("VillageSubpanels/ProfileCollection"); }},
    {"CmdBuySmileyDesc",
     [](RequestsTest& test) {
         test.OpenEmotes().GetObject().GetAllInChildren<ProfileCollectionSmiley>()[2]->OnBuyClick();
         test.ConfirmBoard();
     }},
    {"CmdAddWithReplacementToSmileysUsedInBattleDesc",
     [](RequestsTest& test) {
         Panel& emotes = test.OpenEmotes();
         emotes.GetObject().GetAllInChildren<ProfileCollectionSmiley>()[1]->OnUseClick();
         const auto worn = emotes.GetObject().Find("content/ready/worn")->Child(0).Get<RequestsTest::Control>();
         worn->Down();
         worn->ClickAndRelease();
     }},
    {"CmdGetLeaderboardDesc",
     [](RequestsTest& test) {
         test.Open<LeaderboardsPanel>("SubpanelsContainer/LeaderboardsPanel")
             .ForceShow(LeaderboardType::PlayerByTrophies);
     }},
    {"CmdGetPreviousSeasonLeadersDesc",
     [](RequestsTest& test) {
         test.Open<LeaderboardsPanel>("SubpanelsContainer/LeaderboardsPanel")
             .ForceShow(LeaderboardType::PlayerByTrophies);
         test.WaitAndAnswer("CmdGetLeaderboardDesc");
     }},
    {"CmdGetPlayerStatisticInfoDesc",
     [](RequestsTest& test) {
         VillageSubpanels::ShowStatistics(test.Open("SubpanelsContainer/LeaderboardsPanel"),
                                          StatisticsOpenerType::Leaderboard, 77, nullptr);
     }},
    {"CmdUpdatePlayerStatisticDesc",
     [](RequestsTest& test) {
         VillageSubpanels::ShowStatistics(test.Open("SubpanelsContainer/LeaderboardsPanel"),
                                          StatisticsOpenerType::Leaderboard, 77, nullptr);
         test.WaitForMessage("CmdGetPlayerStatisticInfoDesc");
         test.Host->SendToClient<CmdGetPlayerStatisticInfoAnswerDesc>();
     }},
    {"CmdTakeLeagueRewardDesc",
     [](RequestsTest& test) {
         const Panel& screen = test.Open("SubpanelsContainer/LeaderboardsPanel");
         test.RunFrames(5);
         screen.GetObject().GetAllInChildren<LeagueIntermediateRewardBehaviour>()[3]->OnRewardTakeClicked();
         test.ConfirmBoard();
     }},
    {"CmdTakeBattlePassRewardDesc",
     [](RequestsTest& test) {
         test.Open<BattlePassPanel>("VillageOverlayUpperContainer/BattlePassPanel")
             .Rewards()[0]
             ->OnFreeRewardTakeClicked();
         test.ConfirmBoard();
     }},
    {"CmdBattlePassOpenNextLevelDesc",
     [](RequestsTest& test) {
         PlayerBattlePass().LastUnlockedLevel = 7;
         RequestsTest::Find<BattlePassSkipLevelBehaviour>(test.Open("VillageOverlayUpperContainer/BattlePassPanel"))
             .OnSkipButtonClick();
         test.ConfirmBoard();
     }},
    {"CmdTakeBattlePassCacheDesc",
     [](RequestsTest& test) {
         PlayerBattlePass().PrevSeasonCache = 300;
         BattlePassProgressBehaviour::Open(test.Open("UIVillageFrontend/MainVillagePanel"));
         test.ConfirmBoard();
     }},
    {"CmdJoinChallengeDesc",
     [](RequestsTest& test) {
         test.Village().AddBattlePoints(20'000);
         auto& challenges = RequestsTest::Find<PersonalChallengesTab>(test.Open("SubpanelsContainer/ChallengesPanel"));
         challenges.JoinTheChallengeClick(); // joining is free, and needs no confirmation
     }},
    {"CmdBuyCardDesc",
     [](RequestsTest& test) { PlayerActions::BuyCard(test.AddCardOffer(), ZR_Core::CardCostType::Silver); }},
    {"CmdBuyEquipmentDesc",
     [](RequestsTest& test) {
         const Panel& arms = test.Open("VillageSubpanels/KnorrAmmunition");
         test.WaitAndAnswer("CmdGetKnorrEquipmentDesc");
         test.WaitForScreens();
         RequestsTest::Find<KnorrStoreItemBehaviour>(arms).EventOnBuyButtonClick.SafeInvoke();
         test.ConfirmBoard();
     }},
    {"CmdStartSmithingProcessDesc",
     [](RequestsTest& test) {
         auto& forge = test.Open<EquipmentCraftSubpanel>("VillageSubpanels/SmithCraft");
         forge.SetQuality(MaterialQuality::Trash);
         test.Village().InventoryJunk->AddMaterials(forge.Desc().Materials);
         forge.OnCraftActiveClick();
         test.ConfirmBoard();
     }},
    {"CmdCancelProductionProcessDesc",
     [](RequestsTest& test) {
         test.Open("VillageSubpanels/SmithProcesses");
         PlayerActions::CancelProductionProcess(0);
     }},
    {"CmdDestroyEquipmentItemDesc",
     [](RequestsTest& test) { PlayerActions::DestroyItem(test.Village().InventoryEquip->Inventory().begin()->Key); }},
    {"CmdCollectVidezevudOfferingsDesc",
     [](RequestsTest& test) {
         test.Village().Videzevud().SyncChestsState({{.State = ChestState::Closed}}, 1, base::TimeSpan::FromHours(5));
         PanelExtentions::DoOnceAsync(test.Open("UIVillageFrontend/VidezevudPanel"),
                                      [] { return PlayerActions::CollectChest(0); });
     }},
    {"CmdStartRunespellProcessDesc",
     [](RequestsTest& test) {
         for (const RuneType type : base::EnumValues<RuneType>()) test.Village().InventoryJunk->AddRunes(type, 50);
         const Panel& shrine = test.Open("UIVillageFrontend/ShrinePanel");
         RequestsTest::Find<ShrineGlyphCraftView>(shrine).OnCraftClick();
     },
     [](TestVillageHost& host) {
         host.SendToClient<CmdStartRunespellProcessAnswerDesc>(
             [](auto& answer) { answer.DisallowReason = NotAllowedToStartRunespellReason::NotEnoughMoney; });
     }},
    {"CmdInviteFriendDesc", [](RequestsTest& test) { PlayerActions::InviteFriend(77); },
     [](TestVillageHost& host) {
         host.SendToClient<CmdFriendOperationAnswerDesc>([](auto& answer) {
             answer.OperationType = FriendOperationType::Invite;
             answer.OperationResult = FriendOperationResult::TooManyFriends;
             answer.FriendId = 77;
         });
     }},
    {"CmdAddFriendDesc", [](RequestsTest& test) { PlayerActions::AddFriendFromClient(77); },
     [](TestVillageHost& host) {
         host.SendToClient<CmdFriendOperationAnswerDesc>([](auto& answer) {
             answer.OperationType = FriendOperationType::Add;
             answer.OperationResult = FriendOperationResult::TargetPlayerHasTooManyFriends;
         });
     }},
    {"CmdInviteInBattleGroupDesc", [](RequestsTest& test) { PlayerActions::InviteToBattleGroup(77, "Ylva"); }},
    {"CmdGetReplayRequestDesc",
     [](RequestsTest& test) {
         auto& battles = test.Open<BattleHistoryPanel>("SubpanelsContainer/BattleHistoryPanel");
         battles.UpdateInfo({}, {{.BattleId = 7, .ArenaType = ArenaType::Trollheim}});
         RequestsTest::Find<ReplayBehaviour>(battles).Watch();
     },
     [](TestVillageHost& host) {
         host.SendToClient<CmdGetReplayAnswerDesc>(
             [](auto& answer) { answer.ResponseCode = CmdGetReplayResponseCode::ReplayDeleted; });
     }},
    {"CmdShareReplayRegionChatRequestDesc", [](RequestsTest& test) { (void)PlayerActions::SharedReplay("Look!", 7); }},
    {"CmdGetAdditionalInfoFriendDesc",
     [](RequestsTest& test) {
         test.Session->Friends.FriendIds = {77};
         test.Subpanels().ShowPanel(PanelType::CommunicationsPanel);
     }},
    {"CmdFindFriendsByNameDesc",
     [](RequestsTest& test) {
         test.Session->Friends.FriendIds.Clear();
         auto& chats = test.Open<CommunicationsPanel>("SubpanelsContainer/CommunicationsPanel");
         chats.OpenChatSubpanel(ChatChannelType::FriendList);
         test.WaitForScreens();
         const engine::SceneObject& search = *chats.GetObject().FindInChildren("results")->Parent();
         search.Find("name/line")->Get<engine::InputField>()->SetText("Ylva");
         test.TapOn(chats, *search.Find("name/find"));
     },
     [](TestVillageHost& host) { host.SendToClient<CmdFindFriendsByNameAnswerDesc>(); }},
    {"CmdGetPlayerReplayInfosRequestDesc",
     [](RequestsTest& test) {
         test.Open("SubpanelsContainer/LeaderboardsPanel");
         test.Session->PlayerDesc.IsModerator = true;
         ContextButtonSettingsUtils::TryGetBattleHistoryButtonSettings({.AccountId = 77})->Callback.SafeInvoke();
     }},
    {"CmdGetBlackListDesc",
     [](RequestsTest& test) {
         test.Open<CommunicationsPanel>("SubpanelsContainer/CommunicationsPanel")
             .OpenChatSubpanel(ChatChannelType::BlackList);
     }},
    {"CmdConvertResourceDesc",
     [](RequestsTest& test) {
         ShowNotEnoughResourceMessage(ResourceType::Silver, 100, "", nullptr);
         test.ConfirmBoard();
     }},
};
INSTANTIATE_TEST_SUITE_P(Of, RequestsTest, testing::ValuesIn(RequestCases),
                         [](const auto& request) { return std::string(request.param.Message); });

}
