#include "app/profile/Profile.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/FriendActions.h"
#include "game/battle/replay/Replay.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/ChatChannels.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/StoredReplays.h"
#include "screens/FilledVillageTest.h"
#include "screens/PlayerMenus.h"
#include "screens/account/NetworkStatus.h"
#include "screens/chat/ChatSubpanel.h"
#include "screens/chat/CommunicationsPanel.h"
#include "screens/friends/BattleHistory.h"
#include "screens/friends/BlackListPlayersTab.h"
#include "screens/friends/FriendsTabs.h"
#include "screens/friends/InviteFriendsButton.h"
#include "screens/friends/ProfileGroupView.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/navigation/GamepadSubpanelBehaviour.h"
#include "ui/screens/PanelType.h"
#include "village/session/GameTime.h"

using namespace ZR_MultiplayerCore;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

struct FriendsTest : FilledVillageTest {
    ChatSubpanel& Open(ChatChannelType channel) {
        auto& screen = ShowSubpanel<CommunicationsPanel>(PanelType::CommunicationsPanel);
        screen.OpenChatSubpanel(channel);
        WaitForScreens();
        return *screen.GetObject().GetInChildren<ChatSubpanel>(engine::Inactive::Included);
    }
    static ZR_Core::ExtendedPlayerInfo MakeFriendInfo(int32_t account, int32_t points, bool isOnline) {
        return {.AccountId = account,
                .Name = "Player " + std::to_string(account),
                .IsOnline = isOnline,
                .LastOnline = GameTime().AddMinutes(-points), // one minute per point
                .CanBeInvited = true,
                .BattlePoints = points};
    }
    void SendFriendList(FriendListType list, const BXList<ZR_Core::ExtendedPlayerInfo>& players) {
        Host->SendToClient<CmdGetAdditionalInfoFriendAnswerDesc>([&](auto& answer) {
            answer.ListType = list;
            answer.Infos = players;
        });
        WaitForScreens();
    }
    /// Opens the list with all of these players. It opens only after the host has sent their data.
    const ChatSubpanel& OpenFriends(const BXList<ZR_Core::ExtendedPlayerInfo>& players) {
        Subpanels().ShowPanel(PanelType::CommunicationsPanel);
        StepUntil([&] {
            return testing::Matches(Contains(HasSubstr("CmdGetAdditionalInfoFriendDesc")))(Host->PopMessages());
        });
        SendFriendList(FriendListType::Friends, players);
        auto& screen = dynamic_cast<CommunicationsPanel&>(*Subpanels().CurrentPanel());
        screen.OpenChatSubpanel(ChatChannelType::FriendList);
        const ChatSubpanel& chat = *screen.GetObject().GetInChildren<ChatSubpanel>(engine::Inactive::Included);
        StepUntil([&] { return int32_t(GetShownFriends(chat).size()) == players.Count(); });
        RunFrames(3);
        return chat;
    }
    /// Returns the friends from top to bottom, with 0 for each invitation.
    static std::vector<int32_t> GetShownFriends(const Panel& screen) {
        std::vector<int32_t> friends;
        for (const auto& item : screen.GetObject().FindInChildren("known")->GetInChildren<ZRScrollList>()->Items())
            friends.push_back(item->GetObject().Get<FriendsPlayerScrollItem>()
                                  ? item->GetObject().Get<FriendsPlayerScrollItem>()->FriendID()
                                  : 0);
        return friends;
    }
    /// Returns how long each friend has been away, or an empty text if they are online.
    static std::vector<std::string> GetAwayTexts(const Panel& screen) {
        std::vector<std::string> away;
        for (const auto& item : screen.GetObject().FindInChildren("known")->GetInChildren<ZRScrollList>()->Items()) {
            const auto label = item->GetObject().Find("offline");
            away.emplace_back(label && label->IsActive() ? base::TrimEnd(label->Get<ZRText>()->Text()) : "");
        }
        return away;
    }
};

TEST_F(FriendsTest, InvitationsComeFirstFollowedByOnlineFriends) {
    Session->Friends.FriendIds = {1, 2, 3, 4};
    Session->AddInviteFriendToMe(9, "Dagfinn");
    Subpanels().ShowPanel(PanelType::CommunicationsPanel);
    StepUntil(
        [&] { return testing::Matches(Contains(HasSubstr("CmdGetAdditionalInfoFriendDesc")))(Host->PopMessages()); });
    EXPECT_FALSE(IsInputFree()) << "the player has to wait for the friends' data";
    SendFriendList(FriendListType::Friends,
                   {MakeFriendInfo(1, 100, /*isOnline*/ true), MakeFriendInfo(2, 300, /*isOnline*/ true),
                    MakeFriendInfo(3, 200, /*isOnline*/ true), MakeFriendInfo(4, 1, /*isOnline*/ false),
                    MakeFriendInfo(9, 10, /*isOnline*/ true)});
    EXPECT_TRUE(IsInputFree());
    auto& screen = dynamic_cast<CommunicationsPanel&>(*Subpanels().CurrentPanel());
    screen.OpenChatSubpanel(ChatChannelType::FriendList);
    const ChatSubpanel& chat = *screen.GetObject().GetInChildren<ChatSubpanel>(engine::Inactive::Included);
    StepUntil([&] { return GetShownFriends(chat).size() == 5; });
    // Of the friends who are online, the one with the fewest points comes first.
    EXPECT_THAT(GetShownFriends(chat), ElementsAre(0, 1, 3, 2, 4));
    EXPECT_THAT(GetAwayTexts(chat), ElementsAre("", "", "", "", "Away 1 min"));
    SavePicture("Friends");

    Host->PopMessages();
    TapOn(chat, *chat.GetObject().GetInChildren<FriendsInviteScrollItem>()->GetObject().Find("accept"));
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdAddFriendDesc")));
    Host->SendToClient<CmdFriendOperationAnswerDesc>([](auto& answer) { answer.FriendId = 9; });
    SendFriendList(FriendListType::Friends, {MakeFriendInfo(9, 10, /*isOnline*/ true)});
    EXPECT_THAT(GetShownFriends(chat), ElementsAre(9, 1, 3, 2, 4));
    PlayerActions::RemoveFriendFromClient(3, "Player 3");
    EXPECT_THAT(GetShownFriends(chat), ElementsAre(9, 1, 2, 4));

    Host->PopMessages();
    StepUntil( // the list is refreshed regularly
        [&] { return testing::Matches(Contains(HasSubstr("CmdGetAdditionalInfoFriendDesc")))(Host->PopMessages()); });
    EXPECT_TRUE(IsInputFree()) << "the player doesn't have to wait while the list is refreshed";
    SendFriendList(FriendListType::Friends,
                   {MakeFriendInfo(1, 60, /*isOnline*/ false), MakeFriendInfo(2, 300, /*isOnline*/ true),
                    MakeFriendInfo(3, 200, /*isOnline*/ true), MakeFriendInfo(4, 50, /*isOnline*/ true),
                    MakeFriendInfo(9, 10, /*isOnline*/ true)});
    EXPECT_THAT(GetShownFriends(chat), ElementsAre(9, 1, 2, 4))
        << "the rows must not move while the player points at them, and friend 3 must not return";
    EXPECT_THAT(GetAwayTexts(chat), ElementsAre("", "Away 1 h", "", ""));
}

TEST_F(FriendsTest, ADoubleClickAnswersOnlyOneInvitation) {
    for (const int32_t sender : {8, 9}) Session->AddInviteFriendToMe(sender, "Player " + std::to_string(sender));
    const ChatSubpanel& chat =
        OpenFriends({MakeFriendInfo(8, 10, /*isOnline*/ true), MakeFriendInfo(9, 20, /*isOnline*/ true)});
    // The next invitation moves up when the first has been answered.
    const auto getButton = [&]() -> auto& {
        return *chat.GetObject().GetInChildren<FriendsInviteScrollItem>()->GetObject().Find("decline");
    };
    const Vector3f place = getButton().Position();
    Environment->Clock.Advance(std::chrono::seconds(1)); // another test may have answered an invitation
    Host->PopMessages();
    TapOn(chat, getButton());
    EXPECT_LT(Vector3f::Distance(getButton().Position(), place), 0.01f);
    TapOn(chat, getButton());
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdRejectFriendDesc")));
    Environment->Clock.Advance(std::chrono::seconds(1));
    TapOn(chat, getButton());
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdRejectFriendDesc")));
}

TEST_F(FriendsTest, TheInvitationOfADeletedAccountDisappears) {
    Session->AddInviteFriendToMe(8, "Dagfinn");
    const ChatSubpanel& chat = OpenFriends({MakeFriendInfo(8, 10, /*isOnline*/ true)});
    Host->SendToClient<CmdRejectFriendSpecificAccountDesc>([](auto& message) { message.FriendAccountID = 8; });
    StepUntil([&] { return !chat.GetObject().GetInChildren<FriendsInviteScrollItem>(); });
}

TEST_F(FriendsTest, TheInvitationOfAnIgnoredPlayerIsDeclined) {
    Session->AddInviteFriendToMe(8, "Dagfinn");
    const ChatSubpanel& chat = OpenFriends({MakeFriendInfo(8, 10, /*isOnline*/ true)});
    Host->PopMessages();
    PlayerActions::AddToBlackList(8); // as the menu of a chat message does
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdAddToBlackListDesc"), HasSubstr("CmdRejectFriendDesc")));
    RunFrames(3);
    EXPECT_FALSE(chat.GetObject().GetInChildren<FriendsInviteScrollItem>());
}

TEST_F(FriendsTest, AGamepadDeclinesOneInvitationAfterTheOther) {
    for (const int32_t account : {7, 8, 9}) Session->AddInviteFriendToMe(account, "Dagfinn");
    Subpanels().ShowPanel(PanelType::CommunicationsPanel);
    StepUntil(
        [&] { return testing::Matches(Contains(HasSubstr("CmdGetAdditionalInfoFriendDesc")))(Host->PopMessages()); });
    SendFriendList(FriendListType::Friends,
                   {MakeFriendInfo(7, 1, /*isOnline*/ true), MakeFriendInfo(8, 1, /*isOnline*/ true),
                    MakeFriendInfo(9, 1, /*isOnline*/ true)});
    auto& screen = dynamic_cast<CommunicationsPanel&>(*Subpanels().CurrentPanel());
    screen.OpenChatSubpanel(ChatChannelType::FriendList);
    const ChatSubpanel& chat = *screen.GetObject().GetInChildren<ChatSubpanel>(engine::Inactive::Included);
    StepUntil([&] { return GetShownFriends(chat).size() == 3; });
    UseGamepad(true);
    for (const float position : {-1.f, 0.f})
        MovePad(engine::PadPart::LeftStickY, position); // from the tabs to the chat
    RunFrames(3);
    chat.GetObject().Get<GamepadSubpanelBehaviour>()->SelectIn(
        *chat.GetObject().GetInChildren<FriendsInviteScrollItem>()->GetObject().Find("decline"));
    for (const size_t left : {2, 1, 0}) {
        Environment->Clock.Advance(std::chrono::seconds(1));
        for (int press = 0; press < 2; ++press) {
            for (const float force : {1.f, 0.f}) MovePad(engine::PadPart::A, force);
            RunFrames(3);
            EXPECT_EQ(Session->Invites.Invites.Count(), left) << "a double press only declines one";
        }
    }
}

/// The second press may hit the middle of the menu that has just opened: for moderators, "Remove from friends".
TEST_F(FriendsTest, ASecondPressChoosesNothingFromAFriendsMenu) {
    Session->Friends.FriendIds = {1, 2};
    Session->PlayerDesc.IsModerator = true;
    const ChatSubpanel& chat =
        OpenFriends({MakeFriendInfo(1, 200, /*isOnline*/ false), MakeFriendInfo(2, 100, /*isOnline*/ false)});
    const auto& row = chat.GetObject()
                          .FindInChildren("known")
                          ->GetInChildren<ZRScrollList>()
                          ->Items()[1]
                          ->GetObject(); // halfway down the screen
    TapOn(chat, *row.Find("more"));
    WaitForScreens();
    EXPECT_THAT(GetOptions(*row.Get<ContextMenuOpener>()), Contains("Remove from friends"));
    SavePicture("FriendsMenu");
    TapOn(chat, *row.Find("more"));
    WaitForScreens();
    EXPECT_FALSE(row.Get<ContextMenuOpener>()->IsMenuOpened());
    EXPECT_TRUE(Session->HasFriend(2));
    EXPECT_FALSE(VillageSubpanels::Current()) << "the second press doesn't open the statistics either";
}

/// Without friends, the search is shown first.
TEST_F(FriendsTest, TheListOpensFromTheSearch) {
    Session->Friends.FriendIds.Clear();
    const ChatSubpanel& chat = Open(ChatChannelType::FriendList);
    const auto isListShown = [&] { return chat.GetObject().FindInChildren("known")->IsActiveInHierarchy(); };
    EXPECT_FALSE(isListShown());
    Session->AddFriend(5);
    // As the pop-up about the new friend does:
    dynamic_cast<CommunicationsPanel&>(*Subpanels().CurrentPanel()).OpenChatSubpanel(ChatChannelType::FriendList);
    EXPECT_TRUE(isListShown());
}

TEST_F(FriendsTest, AFriendIsInvitedToTheGroupOnlyOnce) {
    Session->Friends.FriendIds = {1};
    const ChatSubpanel& chat = OpenFriends({MakeFriendInfo(1, 10, /*isOnline*/ true)});
    const auto getOptions = [&] {
        auto& menu = *chat.GetObject().GetInChildren<FriendsPlayerScrollItem>()->GetObject().Get<ContextMenuOpener>();
        TapOn(chat, *menu.GetObject().Find("more"));
        WaitForScreens();
        const auto options = GetOptions(menu);
        menu.Hide();
        WaitForScreens();
        return options;
    };
    EXPECT_THAT(getOptions(), Contains("Add to the group"));
    Session->AddOutcomingInviteToBattleGroup(1);
    EXPECT_THAT(getOptions(), testing::Not(Contains("Add to the group"))) << "it would do nothing";
}

TEST_F(FriendsTest, APlayerFindsOthers) {
    Session->Friends.FriendIds.Clear();
    const ChatSubpanel& chat = Open(ChatChannelType::FriendList);
    const engine::SceneObject& search = *chat.GetObject().FindInChildren("results")->Parent();
    SavePicture("FriendsSearch");
    const auto find = [&](const char* name) {
        search.Find("name/line")->Get<engine::InputField>()->SetText(name);
        Host->PopMessages();
        TapOn(chat, *search.Find("name/find"));
        return Host->PopMessages();
    };
    EXPECT_THAT(find("Yl"), testing::IsEmpty());
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::SearchFriendIncorrect);
    Hide();
    EXPECT_THAT(find("Ylva"), ElementsAre(HasSubstr("CmdFindFriendsByNameDesc")));
    Host->SendToClient<CmdFindFriendsByNameAnswerDesc>();
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::SearchFriendNotFound);
    Hide();
    find("Ylva");
    Host->SendToClient<CmdFindFriendsByNameAnswerDesc>([](auto& answer) { answer.AccountsIDs = {5, 6}; });
    auto fighter = MakeFriendInfo(5, 10, /*isOnline*/ true);
    fighter.IsInBattle = true;
    SendFriendList(FriendListType::Search, {fighter, MakeFriendInfo(6, 10, /*isOnline*/ false)});
    EXPECT_EQ(search.GetAllInChildren<FriendsPlayerScrollItem>().Count(), 2);
    SavePicture("FriendsFound");
    auto& menu = *search.GetAllInChildren<FriendsPlayerScrollItem>()[0]->GetObject().Get<ContextMenuOpener>();
    TapOn(chat, *menu.GetObject().Find("more"));
    WaitForScreens();
    EXPECT_THAT(GetOptions(menu),
                testing::AllOf(Contains("Add as a friend"), testing::Not(Contains("Add to the group"))));
    menu.Hide();

    // When the player returns from somebody's statistics, the results are shown again. The test opens the options
    // instead of the statistics.
    search.GetAllInChildren<FriendsPlayerScrollItem>()[0]->EventShowStatistics.SafeInvoke();
    ShowSubpanel<ZRPanel>(PanelType::OptionsPanel);
    Host->PopMessages();
    Subpanels().Back();
    StepUntil([&] { return testing::Matches(Contains(HasSubstr("[5,6]")))(Host->PopMessages()); });
    const auto& chats = *Subpanels().CurrentPanel()->GetObject().GetInChildren<ChatSubpanel>();
    EXPECT_EQ(chats.SelectedChannelItem()->Type(), ChatChannelType::FriendList);
}

TEST_F(FriendsTest, PlayersWithoutASocialNetworkMustLinkOneBeforeInviting) {
    const ChatSubpanel& chat = Open(ChatChannelType::FriendList);
    TapOn(chat, chat.GetObject().GetInChildren<InviteFriendsButton>()->GetObject());
    WaitForScreens();
    ASSERT_TRUE(Subpanels().CurrentPanel());
    EXPECT_TRUE(
        Subpanels().CurrentPanel()->GetObject().GetInChildren<ZR_Client::UI::Village::ProfileSocialNetworksSubpanel>());
}

TEST_F(FriendsTest, APlayerCanBeRemovedFromTheIgnoreList) {
    Session->PlayerDesc.BlackListedAccountIds = {5, 6};
    ChatSubpanel& chat = Open(ChatChannelType::Region);
    chat.TrySelectChannel(ChatChannelType::BlackList);
    auto rogue = MakeFriendInfo(5, 100, /*isOnline*/ true);
    rogue.Name = MaliciousName;
    rogue.Trophies = 1'234'567;
    Host->SendToClient<CmdGetBlackListAnswerDesc>([&](auto& answer) {
        answer.Entries = {rogue, MakeFriendInfo(6, 10, /*isOnline*/ false)};
    });
    WaitForScreens();
    SavePicture("BlackList");
    ExpectPlainText(chat.GetObject());
    const auto rows = chat.GetObject().GetAllInChildren<BlackListPlayerScrollItem>();
    ASSERT_EQ(rows.Count(), 2);
    EXPECT_TRUE(rows[0]->GetObject().Find("line")->IsActive());
    EXPECT_FALSE(rows[1]->GetObject().Find("line")->IsActive()) << "there is no line below the last row";
    EXPECT_EQ(rows[0]->GetObject().Find("who/figures/trophies/text")->Get<ZRText>()->Text(), "1 234 567");
    TapOn(chat, rows[0]->GetObject());
    TapOn(chat, *rows[0]->GetObject().Find("more"));
    WaitForScreens();
    Host->PopMessages();
    ChooseOption(*this, *rows[0]->GetObject().Get<ContextMenuOpener>(), "Stop ignoring");
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdRemoveFromBlackListDesc {\"AccountID\":5")));
    EXPECT_FALSE(rows[0]->GetObject().IsActive());
    EXPECT_THAT(Session->PlayerDesc.BlackListedAccountIds, ElementsAre(6));
}

/// The header shows two members, and an invited player who hasn't answered yet.
TEST_F(FriendsTest, TheGroupIsShownNextToThePlayer) {
    FilledVillageTest::Open("templates/scripts/ui/panels/UIVillageFrontend/MainVillagePanel");
    const Panel& header = *UIManager::VillageHeader.Instance()->CurrentPanel();
    auto& group = *header.GetObject().GetInChildren<ProfileGroupView>(engine::Inactive::Included);
    EXPECT_FALSE(group.GetObject().IsActive());
    const int32_t me = Session->AccountID;
    Village().BattleGroupID = 5;
    Session->BattleGroup.BattleGroupID = 5;
    Session->BattleGroup.AdminPlayerID = me;
    Session->BattleGroup.Players.Add(me, {.AccountID = me});
    group.UpdateBattleGroup();
    EXPECT_TRUE(group.GetObject().GetAllInChildren<ProfileGroupMemberView>().empty())
        << "the player is the only member";
    Host->SendToClient<CmdChangeNameAnswerDesc>([](auto& answer) { answer.NewName = "Sigrun"; });
    EXPECT_EQ(header.GetObject().FindInChildren("own")->Get<ZRText>()->Text(), "Sigrun");
    for (const int32_t player : {20006, 20007}) Session->BattleGroup.Players.Add(player, {.AccountID = player});
    Host->PopMessages();
    Session->AddOutcomingInviteToBattleGroup(8);
    group.UpdateBattleGroup();
    const auto messages = Host->PopMessages();
    EXPECT_THAT(messages, ElementsAre(HasSubstr("[20006,20007,8]")))
        << "the data of all three players must be requested only once";
    auto rogue = MakeFriendInfo(20006, 100, /*isOnline*/ true);
    rogue.Name = MaliciousName;
    SendFriendList(FriendListType::BattleGroup,
                   {MakeFriendInfo(8, 10, /*isOnline*/ true), rogue, MakeFriendInfo(20007, 10, /*isOnline*/ false)});
    SavePicture("Group");
    EXPECT_TRUE(IsInputFree());
    ExpectPlainText(group.GetObject());
    const auto members = group.GetObject().GetAllInChildren<ProfileGroupMemberView>();
    ASSERT_EQ(members.Count(), 3);
    const auto names = [&] {
        std::vector<std::string> texts;
        for (const auto& member : members)
            texts.push_back(member->GetObject().Find("active/name")->Get<ZRText>()->Text());
        return texts;
    };
    const auto isShown = [&](int32_t member, const char* label) {
        return members[member]->GetObject().Find("active")->Find(label)->IsActive();
    };
    EXPECT_THAT(names(), ElementsAre(MaliciousName, "Player 20007", "Player 8"));
    EXPECT_TRUE(isShown(1, "offline") && isShown(2, "invited"));
    EXPECT_FALSE(isShown(0, "offline") || isShown(0, "invited"));
    ZR::MetagameService::SessionStateContainer state;
    state.AccountId = 20006;
    state.State = ZR::MetagameService::SessionState::Offline;
    Session->ChangeSpecificAccountSessionState(state);
    EXPECT_TRUE(isShown(0, "offline"));
    state.State = ZR::MetagameService::SessionState::Online;
    Session->ChangeSpecificAccountSessionState(state);
    const auto getLevel = [&] {
        return members[0]->GetObject().Find("active/avatar/level/number")->Get<ZRText>()->Text();
    };
    const std::string previousLevel = getLevel();
    rogue.BattlePoints = 1'000'000;
    SendFriendList(FriendListType::BattleGroup,
                   {MakeFriendInfo(8, 10, /*isOnline*/ true), rogue, MakeFriendInfo(20007, 10, /*isOnline*/ false)});
    EXPECT_NE(getLevel(), previousLevel) << "the member has reached a new level";

    EXPECT_THAT(Session->OfflineGroupMembers, ElementsAre(20007));
    header.GetObject().Find("canvas/popups")->SetActive(false); // the pop-ups would cover the menu
    const auto openMenu = [&](int32_t member) -> const ContextMenuOpener& {
        TapOn(header, members[member]->GetObject());
        WaitForScreens();
        return *members[member]->GetObject().Get<ContextMenuOpener>();
    };
    EXPECT_THAT(GetOptions(openMenu(0)), testing::IsSupersetOf({"Remove from the group", "Make the group's leader"}));
    EXPECT_THAT(GetOptions(openMenu(1)), testing::Not(Contains("Make the group's leader"))) << "the player is offline";
    openMenu(0);
    SavePicture("GroupMenu");
    ChooseOption(*this, *members[0]->GetObject().Get<ContextMenuOpener>(), "Remove from the group");
    StepUntil([] { return IsInputFree(); }); // even if the host doesn't answer
    const auto& invited = openMenu(2);
    EXPECT_THAT(GetOptions(invited), ElementsAre("Withdraw the invitation"));
    Session->BattleGroup.AdminPlayerID = 20007; // another player has become the leader while the menu was open
    ChooseOption(*this, invited, "Withdraw the invitation");
    EXPECT_TRUE(Session->HasOutcomingInviteToBattleGroup(8));
    EXPECT_THAT(GetOptions(openMenu(0)), testing::Not(Contains("Remove from the group")));
}

TEST_F(FriendsTest, BattlesCanBeSeenAgain) {
    ShowSubpanel(PanelType::CommunicationsPanel);
    auto& battles = ShowSubpanel<BattleHistoryPanel>(PanelType::BattleHistoryPanel);
    ZR::MetagameService::BattleResult battle{.BattleId = 7,
                                             .Date = Environment->Clock.UtcNow(),
                                             .ArenaType = ArenaType::Trollheim,
                                             .Team1Win = true,
                                             .Team1DrakkarScore = 600, // 300 for each ship
                                             .Team2DrakkarScore = 299,
                                             .Team1TotalScore = 1200,
                                             .Team2TotalScore = 800,
                                             .Team1Accounts = {1},
                                             .Team2Accounts = {2},
                                             .CmdVersion = BX::Network::CmdDesc::Version,
                                             .BalanceVersion = Profile::Instance().AuthenticationSettings.UpdateVersion,
                                             .ReplaysVersion = ReplayVersion,
                                             .AccountExtra = Profile::Instance().MiscSettings.AccountExtra};
    auto old = battle;
    old.Date = battle.Date.AddDays(-1);
    old.ReplaysVersion = 5;
    battles.UpdateInfo(MakeFriendInfo(2, 0, /*isOnline*/ true), {old, battle});
    WaitForScreens();
    SavePicture("BattleHistory");
    const auto rows = battles.GetObject().GetAllInChildren<ReplayBehaviour>();
    ASSERT_EQ(rows.Count(), 2);
    EXPECT_EQ(rows[0]->GetObject().Find("result")->Get<ZRText>()->Text(), "Defeat");
    const auto score = engine::ParsedText::Read(rows[0]->GetObject().Find("info")->Get<ZRText>()->Text());
    EXPECT_EQ(std::string(score.Letters.begin(), score.Letters.end()), "Trollheim. Ships burned 0-2. Valour 800-1\xA0"
                                                                       "200.")
        << "the player's own team comes first";
    for (const bool isOld : {false, true}) {
        EXPECT_EQ(rows[isOld]->GetObject().Find("watch")->IsActive(), !isOld);
        EXPECT_EQ(rows[isOld]->GetObject().Find("unavailable")->IsActive(), isOld);
    }
    Host->PopMessages();
    TapOn(battles, *rows[0]->GetObject().Find("watch"));
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdGetReplayRequestDesc")));
    Host->SendToClient<CmdGetReplayAnswerDesc>([](auto& answer) {
        answer.ResponseCode = CmdGetReplayResponseCode::Success;
        answer.ReplayData = {1, 2, 3}; // a damaged replay
    });
    WaitForScreens();
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::InvalidReplay);
    EXPECT_TRUE(IsVisible(battles.State()));
    Hide();
    battles.OnBackButtonClick();
    WaitForScreens();
    EXPECT_TRUE(engine::As<CommunicationsPanel>(Subpanels().CurrentPanel()));
}

}
