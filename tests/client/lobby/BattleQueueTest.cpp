/*
 * Plays a found battle from the appearance of the queue screen until the battle is ready or
 * cancelled. FindBattle starts a search and sends the teams as the lobby would; the tests then
 * press buttons or send further lobby messages, and look at the widgets, the message boards and
 * the messages that the lobby received. Messages and screens arrive asynchronously, so the helpers
 * first wait for the client's event and then until nothing is loading any more. Checks made before
 * that could see the previous state.
 */
#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleSearchTest.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/SocialHandlers.h"
#include "screens/queue/BattleQueuePanel.h"
#include "screens/shared/VillageOverlayUpperContainer.h"

namespace {

using namespace ZR_MultiplayerCore;
using testing::HasSubstr;
using ZR::MetagameService::LobbyState;

/// The screen on which players confirm a battle. One of the enemies has a hidden name.
struct BattleQueueTest : BattleSearchTest {
    using enum UIMessageBoardType;
    BattleQueueTest() {
        // Queue() reads the current panel of this container, so it must exist before a battle is
        // found.
        UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera());
        Environment->ChangeBalance(&ZR_Core::Managers::BalanceManager::GeneralSettings,
                                   [](auto& rules) { rules.LobbyPunishmentForCancelGame = 90; });
        // The tags in the name let a test see that it is shown letter by letter and isn't taken
        // for formatting.
        PlayerSession().SetPlayerName("Ann <b>the Bold</b>");
        // The player is no longer a novice.
        ::Village().PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 60);
    }
    ~BattleQueueTest() override {
        UIManager::VillageOverlayUpperContainer.Free();
        // Checked after the container is freed, so that errors which arise while the screens are
        // taken down count too.
        EXPECT_THAT(Errors, testing::IsEmpty());
    }

    void FindBattle() {
        StartSearch();
        WaitForEvent("started");
        SendToClient<CmdBattleTeamsCreatedDesc>([&](auto& message) {
            message.Teams = MakeFoundTeams();
            // In milliseconds; the screen shows 15 seconds.
            message.Timer = 15'000;
            message.BattleHostClusterName = "Local";
        });
        // Waiting for stillness alone could succeed before the message arrives, while nothing is
        // loading yet.
        WaitForEvent("teams");
        WaitUntilStable();
    }
    // Adds a second client to each team and then swaps the teams. Client 4 is the player's
    // teammate. Client 3 joins the enemies with nothing but an ID, and the screen shows the
    // "hidden" widget for it.
    QueueTeams MakeFoundTeams() {
        QueueTeams teams = MakeTeams();
        ZR_Core::QueueClient unknownPlayer;
        unknownPlayer.UniqueID = 3;
        ZR_Core::PlayerDesc teammate;
        teammate.AccountID = 77;
        teammate.Name = "Hakon the Long-winded";
        teammate.LeagueDesc.Trophies = 1302;
        teammate.BattleGroupID = 4;
        ZR_Core::QueueClient queuedTeammate(teammate, 5610);
        queuedTeammate.UniqueID = 4;
        teams[0].Add(queuedTeammate);
        teams[1].Add(unknownPlayer);
        return {teams[1], teams[0]}; // the player is in the second team
    }
    /// Waits until the screens have stopped changing. Other threads load them, and get little time on a busy machine.
    void WaitUntilStable() {
        int stableFrames = 0, rounds = 0;
        // Stable means 31 frames in a row without loading. A single frame with loading sets the
        // count back to zero, so a short gap between two screens doesn't end the wait.
        const auto isStable = [&] {
            const bool isChanging =
                Boards().IsLoadingPanel() || VillageOverlayUpperContainer::Current()->IsNextPanelLoading();
            stableFrames = isChanging ? 0 : stableFrames + 1;
            return stableFrames > 30;
        };
        // Each round moves the clock by 20 ms, so with one request in 25 rounds the host is asked
        // about every 500 ms of that time.
        WaitUntil(isStable, [&] {
            // The clock runs so fast that the host would seem disconnected if it didn't answer now and then.
            if (++rounds % 25 == 0)
                WaitForResult(Servers().SendToHostRequestAsync(BX::Network::CmdDesc::Get<PingRequest>()));
            Environment->Clock.Advance(std::chrono::milliseconds(20));
            TickServers();
            RunFrames(1);
            // Counts over all waits of a test, so a test that measures one part must set the
            // counter to zero first.
            if (Queue() && !Queue()->GetObject().Find("buttons")->IsActive() && !UIManager::IsUIBlock())
                FramesWithoutSpinner++;
        });
    }
    /// Frames without buttons and without a spinner, in which the player can read why the battle was cancelled.
    int FramesWithoutSpinner = 0;
    // Null if there is no current panel or if it is another one, so tests also use it to ask
    // whether the queue is open. GetWidget, GetText and Press need it to be open.
    static BattleQueuePanel* Queue() {
        return dynamic_cast<BattleQueuePanel*>(VillageOverlayUpperContainer::Current()->CurrentPanel().Get());
    }
    static engine::SceneObject& GetWidget(const std::string& path) { return *Queue()->GetObject().Find(path); }
    static std::string GetText(const std::string& path) { return GetWidget(path).Get<ZRText>()->Text(); }
    // Goes the way of a real touch: the button's position is projected to the screen, and frames
    // run between finger down and finger up so that they are seen one after the other. The server
    // ticks at the end give the answer time to travel.
    void Press(const std::string& button) {
        const Vector3f position = Queue()->Camera()->WorldToScreen(GetWidget("buttons/" + button).Position());
        engine::Input::Current().Report(engine::FingerDown{1, {position.X, position.Y}});
        RunFrames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFrames(3);
        for (int i = 0; i < 20; ++i) TickServers();
    }
    // Plays the lobby's word about one client, who is named by the ID in the queue: 1 is the
    // player, 3 the hidden enemy and 4 the teammate. Pressing a button doesn't replace it, since
    // the screen waits for the lobby.
    void SendReadyState(uint32_t player, bool isReady) {
        SendToClient<CmdPlayerReadyForBattleDesc>([=](auto& message) {
            message.QueuePlayerId = player;
            message.IsReady = isReady;
        });
        WaitForEvent("answered");
        WaitUntilStable();
    }
    void EndSearch(LobbyState state) {
        SendToClient<CmdFindBattleHostAnswerDesc>([=](auto& message) { message.TeamsReady = state; });
        WaitForEvent("failed");
        WaitUntilStable();
    }
    /// Waits until the player's answer has reached the lobby. Returns how often it was sent.
    int64_t CountReadyAnswers() {
        const auto count = [this] { return std::ranges::count(ReceivedMessages, "CmdReadyForBattleDesc"); };
        RunUntil([&] { return count() > 0; });
        return count();
    }
};

TEST_F(BattleQueueTest, AllPlayersConfirmTheBattle) {
    UIManager::Instance().ShowComicsContainer();
    for (const auto board : {ChatBanned, PasswordChanged}) Boards().ShowMessage(board);
    FindBattle();
    EXPECT_FALSE(UIManager::ComicsContainer) << "otherwise a story would cover the queue";
    EXPECT_FALSE(Boards().CurrentMessage()) << "a queued board must not appear either";
    ASSERT_TRUE(Queue());
    SavePicture("Queue");
    EXPECT_THAT(GetText("middle/time/text"), HasSubstr("15"));
    EXPECT_EQ(GetText("own/players/player_0/name"), "Ann <b>the Bold</b>");
    EXPECT_FALSE(GetWidget("own/players/player_0/name").Get<ZRText>()->Style().HasTags);
    EXPECT_TRUE(GetWidget("enemies/players/player_1/hidden").IsActive());
    Press("accept");
    // The buttons stay until the lobby confirms, so a second press is possible, but it must not
    // send a second answer.
    Press("accept");
    EXPECT_EQ(CountReadyAnswers(), 1);
    EXPECT_TRUE(GetWidget("buttons").IsActive()) << "the lobby hasn't confirmed the answer yet";
    SendReadyState(1, /*isReady*/ true);
    EXPECT_FALSE(GetWidget("buttons").IsActive());
    EXPECT_TRUE(GetWidget("own/players/player_0/ready").IsActive());
    EXPECT_FALSE(GetWidget("own/players/player_1/ready").IsActive());

    SendToClient<CmdTeamsReadyForBattleDesc>([&](auto& message) {
        message.Teams = MakeFoundTeams();
        message.Teams[1][0].DeltaTrophiesWin = 28;
        message.Teams[1][0].DeltaTrophiesDefeat = -19;
        // The player's team has index 1, so the chance shown as the player's own is
        // Team2WinChance, 52 and not 48.
        message.Team1WinChance = 48;
        message.Team2WinChance = 52;
    });
    WaitForEvent("ready");
    WaitUntilStable();
    SavePicture("QueueReady");
    EXPECT_EQ(GetText("own/chance"), "52%");
    EXPECT_EQ(GetText("middle/trophies/win/number"), "+28");
    EXPECT_EQ(GetText("middle/trophies/lose/number"), "-19");
    EXPECT_TRUE(GetWidget("middle/trophies").IsActive()) << "the battle is rated";
}

TEST_F(BattleQueueTest, PlayersAreToldWhyTheBattleIsCancelled) {
    // The player declines.
    FindBattle();
    Press("decline");
    WaitUntilStable();
    // Pressing the button brings up a question first. The answer is counted after button 0 of this
    // board has been tapped.
    EXPECT_EQ(GetShownType(), RejectStartBattle);
    Tap(/*button*/ 0);
    for (int i = 0; i < 20; ++i) TickServers();
    EXPECT_EQ(CountReadyAnswers(), 1);
    SendReadyState(1, /*isReady*/ false);
    // The client picks the reason by the ID in the message: 1 is the player, while 4 further below
    // leads to the board about another player.
    EXPECT_EQ(GetShownType(), MatchIsCanceledByPlayerPressedCancel);
    EXPECT_TRUE(Search().Queue.IsPenaltyActive());
    EndSearch(LobbyState::LeavePlayer);
    Hide();
    EXPECT_FALSE(Queue());

    // Another player declines.
    FindBattle();
    EXPECT_TRUE(Boards().MustWait(ChatBanned)) << "the board would cover the player's buttons";
    SendReadyState(4, /*isReady*/ false);
    EXPECT_FALSE(Boards().MustWait(ChatBanned));
    EXPECT_EQ(GetShownType(), MatchIsCanceledByOtherPlayerPressedCancel);
    EndSearch(LobbyState::LeavePlayer);
    Hide();

    // Somebody doesn't answer in time.
    for (const bool hasAnswered : {false, true}) {
        FindBattle();
        if (hasAnswered) SendReadyState(1, /*isReady*/ true);
        // Earlier waits have counted too, so the count starts anew before the lobby's last word.
        // More than 30 frames of 20 ms leave the player over 0.6 seconds to read the reason.
        FramesWithoutSpinner = 0;
        EndSearch(LobbyState::TimeLeft);
        EXPECT_GT(FramesWithoutSpinner, 30);
        // TimeLeft names nobody. The client tells the two cases apart by whether the lobby has
        // confirmed the player's own readiness before.
        EXPECT_EQ(GetShownType(), hasAnswered ? MatchIsCanceledByOtherPlayerNotConfirmedReadiness
                                              : MatchIsCanceledByPlayerNotConfirmedReadiness);
        Hide();
        EXPECT_FALSE(Queue());
    }
}

/// The village host and the lobby use two connections, so their messages can arrive in any order.
TEST_F(BattleQueueTest, AGroupContinuesToSearchWhicheverMessageComesFirst) {
    const int32_t me = PlayerSession().AccountID;
    ZR_Core::BattleGroupDesc group;
    group.BattleGroupID = 5;
    for (const int32_t player : {me, 77}) group.Players.Add(player, {.AccountID = player});
    PlayerSession().SetBattleGroup(group);
    // Runs the handler directly instead of sending through a connection, so the test alone decides
    // whether the message comes before or after the lobby's answer.
    const auto sendGroupMessage = [] {
        CmdBattleGroupReadyForBattle handler;
        handler.Desc = BX::Network::CmdDesc::Get<CmdBattleGroupReadyForBattleDesc>();
        handler.Desc->State = BattleGroupReadyState::StartBattle;
        handler.Execute();
    };
    for (const bool isLobbyFirst : {true, false}) {
        FindBattle();
        SendReadyState(3, /*isReady*/ false);
        Hide();
        if (!isLobbyFirst) sendGroupMessage();
        EndSearch(LobbyState::LeavePlayer);
        if (isLobbyFirst) sendGroupMessage();
        WaitUntilStable();
        // Exactly one new search must follow in either order, neither none nor two. The exchange
        // sets the counter back for the second round.
        EXPECT_EQ(std::exchange(LobbiesEntered, 0), 1) << isLobbyFirst;
    }
}

TEST_F(BattleQueueTest, ClosesWhenTheSearchFails) {
    FindBattle();
    ASSERT_TRUE(Queue());
    // Cuts the connection from the lobby's side. The client gets no message about the end and has
    // to notice the loss itself.
    for (const auto& client : Lobby->Connection->ClientConnections()) Duskel::Async::Ignore(client->DisposeAsync());
    WaitForEvent("failed");
    WaitUntilStable();
    EXPECT_FALSE(Queue());

    StartSearch();
    WaitForEvent("started");
    // Unlike FindBattle, this doesn't wait for the teams, so the search ends while their screen is
    // on its way. The screen must not open afterwards.
    SendToClient<CmdBattleTeamsCreatedDesc>([&](auto& message) { message.Teams = MakeFoundTeams(); });
    SendToClient<CmdFindBattleHostAnswerDesc>([](auto& message) { message.TeamsReady = LobbyState::LeavePlayer; });
    WaitForEvent("failed"); // while the screen is still loading
    WaitUntilStable();
    EXPECT_FALSE(Queue());
}

}
