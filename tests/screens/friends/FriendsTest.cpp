#include "app/profile/Profile.h"
#include "client/village/VillageSessionClient.h"
#include "game/battle/replay/Replay.h"
#include "protocol/metagame/StoredReplays.h"
#include "screens/LivelyVillage.h"
#include "screens/chat/ChatSubpanel.h"
#include "screens/chat/CommunicationsPanel.h"
#include "screens/friends/BattleHistory.h"
#include "screens/friends/BlackListPlayersTab.h"
#include "screens/friends/FriendsTabs.h"

using namespace ZR_MultiplayerCore;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct FriendsTest : LivelyVillage {
    ChatSubpanel& Open(ChatChannelType channel) {
        auto& screen = ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel);
        screen.OpenChatSubpanel(channel);
        WaitForScreens();
        return *screen.GetObject().GetBelow<ChatSubpanel>(engine::Inactive::Included);
    }
    static ZR_Core::ExtendedPlayerInfo Card(int32_t account, int32_t points, bool isOnline) {
        return {.AccountId = account,
                .Name = "Player " + std::to_string(account),
                .IsOnline = isOnline,
                .CanBeInvited = true,
                .BattlePoints = points};
    }
    void SayCards(FriendListType list, const BXList<ZR_Core::ExtendedPlayerInfo>& cards) {
        Host->Say<CmdGetAdditionalInfoFriendAnswerDesc>([&](auto& answer) {
            answer.ListType = list;
            answer.Infos = cards;
        });
        WaitForScreens();
    }
    /// From the top.
    static std::vector<int32_t> Friends(const Panel& screen) {
        std::vector<int32_t> friends;
        for (const auto& item : screen.GetObject().FindBelow("known")->GetBelow<ZRScrollList>()->Items())
            friends.push_back(item->GetObject().Get<FriendsPlayerScrollItem>()
                                  ? item->GetObject().Get<FriendsPlayerScrollItem>()->FriendID()
                                  : 0);
        return friends;
    }
};

TEST_F(FriendsTest, InvitationsComeFirstAndThenWhoIsThere) {
    Session->Friends.FriendIds = {1, 2, 3, 4};
    Session->AddInviteFriendToMe(9, "Dagfinn");
    Subpanels().ShowPanel(PanelType::CommunicationsPanel);
    StepUntil([&] { return testing::Matches(Contains(HasSubstr("CmdGetAdditionalInfoFriendDesc")))(Host->Told()); });
    EXPECT_FALSE(IsInputFree()) << "their cards are on their way";
    SayCards(FriendListType::Friends,
             {Card(1, 100, true), Card(2, 300, true), Card(3, 200, true), Card(4, 50, false), Card(9, 10, true)});
    EXPECT_TRUE(IsInputFree());
    auto& screen = dynamic_cast<CommunicationsPanel&>(*Subpanels().CurrentPanel());
    screen.OpenChatSubpanel(ChatChannelType::FriendList);
    const ChatSubpanel& chat = *screen.GetObject().GetBelow<ChatSubpanel>(engine::Inactive::Included);
    StepUntil([&] { return Friends(chat).size() == 5; });
    EXPECT_THAT(Friends(chat), ElementsAre(0, 1, 3, 2, 4));
    TakePicture("Friends");

    Host->Told();
    TapOn(chat, *chat.GetObject().GetBelow<FriendsInviteScrollItem>()->GetObject().Find("accept"));
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdAddFriendDesc")));
    Host->Say<CmdFriendOperationAnswerDesc>([](auto& answer) { answer.FriendId = 9; });
    SayCards(FriendListType::Friends, {Card(9, 10, true)});
    EXPECT_THAT(Friends(chat), ElementsAre(9, 1, 3, 2, 4));
    Session->RemoveFriendFromClient(3, "Player 3");
    EXPECT_THAT(Friends(chat), ElementsAre(9, 1, 2, 4));
}

TEST_F(FriendsTest, APlayerFindsOthers) {
    Session->Friends.FriendIds.Clear();
    const ChatSubpanel& chat = Open(ChatChannelType::FriendList);
    const engine::SceneObject& search = *chat.GetObject().FindBelow("results")->Parent();
    TakePicture("FriendsSearch");
    const auto find = [&](const char* name) {
        search.Find("name/line")->Get<engine::InputField>()->SetText(name);
        Host->Told();
        TapOn(chat, *search.Find("name/find"));
        return Host->Told();
    };
    EXPECT_THAT(find("Yl"), testing::IsEmpty());
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::SearchFriendIncorrect);
    Hide();
    EXPECT_THAT(find("Ylva"), ElementsAre(HasSubstr("CmdFindFriendsByNameDesc")));
    Host->Say<CmdFindFriendsByNameAnswerDesc>();
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::SearchFriendNotFound);
    Hide();
    find("Ylva");
    Host->Say<CmdFindFriendsByNameAnswerDesc>([](auto& answer) { answer.AccountsIDs = {5, 6}; });
    SayCards(FriendListType::Search, {Card(5, 10, true), Card(6, 10, false)});
    EXPECT_EQ(search.GetAllBelow<FriendsPlayerScrollItem>().Count(), 2);
    TakePicture("FriendsFound");
}

TEST_F(FriendsTest, BattlesCanBeSeenAgain) {
    auto& battles = ShowSubpanel<BattleHistoryPanel>(PanelType::BattleHistoryPanel);
    ZR::MetagameService::BattleResult battle{.BattleId = 7,
                                             .Date = World->Clock.UtcNow(),
                                             .ArenaType = ArenaType::Trollheim,
                                             .Team1Win = true,
                                             .Team1DrakkarScore = 250,
                                             .Team2DrakkarScore = 99,
                                             .Team1Accounts = {1},
                                             .Team2Accounts = {2},
                                             .CmdVersion = BX::Network::CmdDesc::Version,
                                             .BalanceVersion = Profile::Instance().AuthenticationSettings.UpdateVersion,
                                             .ReplaysVersion = ReplayVersion,
                                             .AccountExtra = Profile::Instance().MiscSettings.AccountExtra};
    auto old = battle;
    old.Date = battle.Date.AddDays(-1);
    old.ReplaysVersion = 5;
    battles.UpdateInfo(Card(2, 0, true), {old, battle});
    WaitForScreens();
    TakePicture("BattleHistory");
    const auto rows = battles.GetObject().GetAllBelow<ReplayBehaviour>();
    ASSERT_EQ(rows.Count(), 2);
    EXPECT_EQ(rows[0]->GetObject().Find("result")->Get<ZRText>()->Text(), "Defeat");
    EXPECT_FALSE(rows[1]->GetObject().Find("watch")->IsActive());
    Host->Told();
    TapOn(battles, *rows[0]->GetObject().Find("watch"));
    EXPECT_THAT(Host->Told(), Contains(HasSubstr("CmdGetReplayRequestDesc")));
    Host->Say<CmdGetReplayAnswerDesc>([](auto& answer) {
        answer.ResponseCode = CmdGetReplayResponseCode::Success;
        answer.ReplayData = {1, 2, 3}; // damaged
    });
    WaitForScreens();
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::InvalidReplay);
    EXPECT_TRUE(IsVisible(battles.State()));
}

}
