/*
 * Takes the client's battle search from the first request to a battle, a failure or the player's
 * leaving, with the test in the role of the lobby. Answers sets what the start request gets back,
 * SendToClient delivers later messages, and WaitForEvent returns the events gathered since the
 * previous wait. Comparing that whole list shows that nothing else was reported, for instance a
 * second failure. The last tests deal with penalties and with groups, whose members must all be
 * ready before a search starts.
 */
#include "client/lobby/BattleSearchTest.h"

#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/metagame/SocialHandlers.h"
#include "village/session/GameTime.h"

namespace {

using BX::Network::CmdDesc;
using BX::Network::IpAddress;
using namespace ZR_MultiplayerCore;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR::MetagameService::LobbyState;

TEST_F(BattleSearchTest, LeadsFromTheQueueIntoABattle) {
    // A token left from an earlier battle must be gone once the new search has started.
    Profile::Instance().AuthenticationSettings.BattleExitToken = "left early";
    // Each demand for more pings makes the client measure and ask again, so three answers mean
    // three requests.
    Answers = {StartBattleAnswerType::NeedMorePings, StartBattleAnswerType::NeedMorePings,
               StartBattleAnswerType::Started};
    StartSearch();
    EXPECT_THAT(WaitForEvent("started"), ElementsAre("pings", "pings", "started"));
    EXPECT_EQ(Profile::Instance().AuthenticationSettings.BattleExitToken, "");
    ASSERT_EQ(Requests.size(), 3);
    EXPECT_THAT(Requests[0], testing::HasSubstr("\"IsRatedBattle\":true"));
    EXPECT_EQ(Search().LastBattleQueueReadyCount, 1);

    SendToClient<CmdBattleTeamsCreatedDesc>([&](auto& message) {
        message.Teams = MakeTeams();
        message.Timer = 15'000;
        message.BattleHostClusterName = "Local";
    });
    EXPECT_THAT(WaitForEvent("teams"), ElementsAre("teams"));
    const auto& search = *Search().Current();
    // The timer of 15'000 ms becomes an end time 15 seconds after the current game time.
    EXPECT_EQ(search.BattlePrepareTimeEnd, TimeManager::Time + 15);
    EXPECT_THAT(search.ReadyPlayers.Keys(), ElementsAre(2)); // the bot
    EXPECT_EQ(Search().GetLocalQueueClient().UniqueID, 1);
    EXPECT_FALSE(Search().ShouldApplyBattleQueuePunishment()); // there is no penalty if all others are bots

    Search().ReadyForBattle(true);
    // The lobby must have the player's answer before it confirms it below. Client 1 is the player.
    RunUntil([&] { return ReceivedMessages.back() == "CmdReadyForBattleDesc"; });
    SendToClient<CmdPlayerReadyForBattleDesc>([](auto& message) {
        message.QueuePlayerId = 1;
        message.IsReady = true;
    });
    SendToClient<CmdTeamsReadyForBattleDesc>([&](auto& message) {
        message.Teams = MakeTeams();
        message.Teams[0][0].DeltaTrophiesWin = 30;
        message.Team1WinChance = 60;
    });
    // The two messages were sent without a wait between them, so the list also shows that they are
    // handled in the order of sending.
    EXPECT_THAT(WaitForEvent("ready"), ElementsAre("answered", "ready"));
    EXPECT_TRUE(search.ReadyPlayers.Find(1));
    EXPECT_EQ(Search().GetLocalQueueClient().DeltaTrophiesWin, 30);
    // The reference was taken before these messages, so the running search is updated in place.
    EXPECT_EQ(search.Team1WinChance, 60);

    // A friend who belongs to the player's group closes the game. The battle starts without them.
    const auto handle = []<class H>(H handler, auto fill) {
        // The message type is taken from the handler's own Desc, so one helper serves both
        // handlers. The reference must be removed because dereferencing yields one.
        handler.Desc = CmdDesc::Get<std::remove_reference_t<decltype(*handler.Desc)>>();
        fill(*handler.Desc);
        handler.Execute();
    };
    handle(CmdBattleGroupReadyForBattle(),
           [](auto& message) { message.State = BattleGroupReadyState::SomeoneDisconnected; });
    handle(CmdBattleGroupAdminChanged(), [](auto& message) { message.ToAccountID = 1; });
    EXPECT_TRUE(Search().IsSearchingForBattle());
    EXPECT_THAT(Events, IsEmpty());

    SendToClient<CmdFindBattleHostAnswerDesc>([](auto& message) {
        message.TeamsReady = LobbyState::Success;
        message.BattleHostInfo.IpAddres = IpAddress::Parse("127.0.0.1");
        message.BattleHostInfo.Port = 1; // a port without a server
        message.BattleHostInfo.SecretKey = "key";
    });
    EXPECT_THAT(WaitForEvent("battle"), ElementsAre("battle"));
    // The handover to the battle ends the search, and the host's key is kept in the settings.
    EXPECT_FALSE(Search().IsSearchingForBattle());
    EXPECT_EQ(Profile::Instance().AuthenticationSettings.SecretBattleKey, "key");
}

TEST_F(BattleSearchTest, CanTakeSeveralMinutes) {
    StartSearch();
    WaitForEvent("started");
    AdvanceTime(std::chrono::minutes(4));
    // The client has no time limit of its own that would end the search within these four minutes.
    EXPECT_THAT(Events, IsEmpty());
    EXPECT_TRUE(Search().IsSearchingForBattle());
}

TEST_F(BattleSearchTest, EndsOnceWhateverTheLobbySends) {
    using enum StartBattleAnswerType;
    // Expects "failed" as the one event, so a search that had reported "started" first, or had
    // failed twice, would not pass.
    const auto expectFailure = [this](const char* reason) {
        StartSearch();
        EXPECT_THAT(WaitForEvent("failed"), ElementsAre("failed")) << reason;
        EXPECT_FALSE(Search().IsSearchingForBattle()) << reason;
    };
    Answers = {PunishmentInProcess};
    expectFailure("The player has a penalty.");
    EXPECT_TRUE(Search().Queue.IsPenaltyActive()) << "the battle button must show the remaining time";
    Answers = {InvalidPlayerCountForSelectedArenaSubTypes};
    expectFailure("The group is too large.");
    Answers = {StartBattleAnswerType(77)};
    expectFailure("The answer is unknown.");
    Answers = {NotStarted};
    // Doesn't use the helper because this answer reports the lack of clusters before the failure.
    StartSearch();
    EXPECT_THAT(WaitForEvent("failed"), ElementsAre("no clusters", "failed"));
    // Answers still holds NotStarted, yet "no clusters" isn't expected: the version check ends the
    // search before that answer matters. The result must be set back afterwards, or the searches
    // below would end here too.
    ConnectResult = CanConnectResult::OldVersion;
    expectFailure("The client's version is too old.");
    ConnectResult = CanConnectResult::Allow;
    Answers = {Started};
    for (const LobbyState state : {LobbyState::LeavePlayer, LobbyState::HostNotFound, LobbyState::Undefined}) {
        StartSearch();
        WaitForEvent("started");
        SendToClient<CmdFindBattleHostAnswerDesc>([=](auto& message) { message.TeamsReady = state; });
        EXPECT_THAT(WaitForEvent("failed"), ElementsAre("failed")) << base::EnumText(state);
    }
    StartSearch();
    WaitForEvent("started");
    for (const auto& client : Lobby->Connection->ClientConnections()) Duskel::Async::Ignore(client->DisposeAsync());
    EXPECT_THAT(WaitForEvent("failed"), ElementsAre("failed"));
    // The board can come later than the event, so it is awaited separately.
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::LobbyServerBecameUnavailable);
    Hide();
    // Comes last because no search can reach the lobby with this address.
    Profile::Instance().AuthenticationSettings.ServerSettings->ApiGatewayUrl = "http://127.0.0.1:1";
    expectFailure("There is no server.");
    // Counts over all the failures above, so it also shows that the other reasons brought up no
    // board.
    EXPECT_EQ(BoardsShown, 1) << "the player only sees a board if the connection to the lobby was lost";
    EXPECT_EQ(SessionEnds, 0); // the village session continues
}

TEST_F(BattleSearchTest, LeavingIsReportedToTheLobbyOnlyFromTheQueue) {
    StartSearch();
    // The search hasn't reported "started" yet, so the player isn't in the lobby's queue and there
    // is nothing to tell the lobby.
    Search().LeaveAnyBattleQueue();
    EXPECT_THAT(WaitForEvent("left"), ElementsAre("failed", "left"));
    EXPECT_EQ(std::ranges::count(ReceivedMessages, "CmdLeaveBattleQueueDesc"), 0);
    StartSearch();
    WaitForEvent("started");
    Search().LeaveAnyBattleQueue();
    // The second call reports "left" again, but it must not send a second message, as the first
    // one has already taken the player out of the queue.
    Search().LeaveAnyBattleQueue();
    RunUntil([&] { return std::ranges::count(ReceivedMessages, "CmdLeaveBattleQueueDesc") > 0; });
    EXPECT_THAT(WaitForEvent("left"), ElementsAre("failed", "left", "left"));
    EXPECT_EQ(std::ranges::count(ReceivedMessages, "CmdLeaveBattleQueueDesc"), 1);
}

TEST_F(BattleSearchTest, ASecondSearchReplacesTheFirst) {
    for (int i = 0; i < 2; ++i) {
        StartSearch();
        WaitForEvent("started");
    }
    // The first search's connection closes some time after the second has started, so the test
    // waits until one is left.
    RunUntil([&] { return Lobby->Connection->ClientConnections().size() == 1; });
    // The count belongs to the current search: it is 1 and not 2 after two searches, and 0 after
    // leaving.
    EXPECT_EQ(Search().LastBattleQueueReadyCount, 1);
    Search().LeaveAnyBattleQueue();
    WaitForEvent("left");
    EXPECT_EQ(Search().LastBattleQueueReadyCount, 0);
}

TEST_F(BattleSearchTest, KnowsItsDurationAndPenalties) {
    BattleQueueController& queue = Search().Queue;
    int changes = 0;
    queue.EventPenaltyStateChanged += [&] { ++changes; };
    // This penalty ended a second ago, so taking it over changes nothing and raises no event.
    queue.SyncPenalty(GameTime().AddSeconds(-1));
    EXPECT_EQ(changes, 0);
    queue.ApplyPenalty();
    EXPECT_TRUE(queue.IsPenaltyActive());
    AdvanceTime(std::chrono::seconds(61));
    EXPECT_FALSE(queue.IsPenaltyActive());
    // One change when the penalty began and one when it ran out within the 61 seconds.
    EXPECT_EQ(changes, 2);

    // After some time, the search is considered long, except for novices.
    auto& league = *VillageSessionClient::Current()->SeasonController->LeagueController;
    const bool isNovice = league.League()->IsNovice();
    queue.StartQueue();
    const int32_t usualTime = league.League()->MinTimeForBattleAwait + BattleQueueController::AdvancedTimeSyncError;
    // Exactly at the limit the search isn't long yet; one more second makes it so. For a novice
    // even 61 seconds don't.
    AdvanceTime(std::chrono::seconds(isNovice ? 60 : usualTime));
    EXPECT_FALSE(queue.IsAdvancedTimeActive());
    AdvanceTime(std::chrono::seconds(1));
    EXPECT_EQ(queue.IsAdvancedTimeActive(), !isNovice);
}

TEST_F(BattleSearchTest, AGroupSearchesWhenAllAreReady) {
    auto& village = *VillageSessionClient::Current();
    const int32_t me = village.AccountID;
    ZR_Core::BattleGroupDesc group;
    group.BattleGroupID = 5;
    group.Players.Add(me, {.AccountID = me});
    group.Players.Add(me + 1, {.AccountID = me + 1});
    village.SetBattleGroup(group);
    const auto notify = [&](BattleGroupReadyState state) {
        CmdBattleGroupReadyForBattle handler;
        handler.Desc = CmdDesc::Get<CmdBattleGroupReadyForBattleDesc>();
        handler.Desc->State = state;
        handler.Execute();
    };
    // Marks the player as ready and waits for the group. If all the others are ready already, the
    // search starts at once.
    const auto getReady = [&] {
        Search().TryInitBattleGroupReadyForBattleController({ArenaType::Nemeton}, BattleMode::Rating);
    };
    getReady();
    EXPECT_TRUE(village.IsPlayerReadyForBattleInBattleGroup(me));
    EXPECT_TRUE(Search().IsAnyControllerInProcess());
    // Must take back the player's readiness as well, or the group could start while this player
    // has left.
    Search().LeaveAnyBattleQueue(); // the group's queue
    EXPECT_FALSE(village.IsPlayerReadyForBattleInBattleGroup(me));
    EXPECT_FALSE(Search().IsAnyControllerInProcess());

    getReady();
    // Ends the waiting without a new attempt, unlike the disconnection below, after which the
    // lobby is entered again.
    notify(BattleGroupReadyState::SomeoneHasBadPings);
    EXPECT_FALSE(Search().IsAnyControllerInProcess());
    EXPECT_EQ(LobbiesEntered, 0);
    getReady();
    notify(BattleGroupReadyState::SomeoneDisconnected);
    EXPECT_EQ(LobbiesEntered, 1)
        << "this player is still ready, so the client must call StartBattleLobby, which waits for the group again";
    getReady();
    // One ready player isn't enough; the search waits for the group's message.
    EXPECT_EQ(SearchesStarted, 0);
    notify(BattleGroupReadyState::Ready);
    EXPECT_EQ(SearchesStarted, 1);
    EXPECT_THAT(RequestedArenas, testing::ElementsAre(ArenaType::Nemeton));
    // The first search has left the members' readiness as it was, so this call starts the second
    // one without another message and leaves no controller waiting.
    getReady(); // the whole group is still ready
    EXPECT_EQ(SearchesStarted, 2);
    EXPECT_FALSE(Search().IsAnyControllerInProcess());

    group.ReadyForBattle = true; // the others search without this player
    village.SetBattleGroup(group);
    getReady();
    // Still 2, so no search was added. The player gets a message board instead, which may take
    // some frames to appear.
    EXPECT_EQ(SearchesStarted, 2);
    RunUntil([&] { return BoardsShown == 1; });
}

}
