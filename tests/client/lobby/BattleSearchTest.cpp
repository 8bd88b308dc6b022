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
    Profile::Instance().AuthenticationSettings.BattleExitToken = "left early";
    Answers = {StartBattleAnswerType::NeedMorePings, StartBattleAnswerType::NeedMorePings,
               StartBattleAnswerType::Started};
    Begin();
    EXPECT_THAT(NewsUntil("started"), ElementsAre("pings", "pings", "started"));
    EXPECT_EQ(Profile::Instance().AuthenticationSettings.BattleExitToken, "");
    ASSERT_EQ(Wishes.size(), 3);
    EXPECT_THAT(Wishes[0], testing::HasSubstr("\"IsRatedBattle\":true"));
    EXPECT_EQ(Search().LastBattleQueueReadyCount, 1);

    Say<CmdBattleTeamsCreatedDesc>([&](auto& message) {
        message.Teams = Teams();
        message.Timer = 15'000;
        message.BattleHostClusterName = "Local";
    });
    EXPECT_THAT(NewsUntil("teams"), ElementsAre("teams"));
    const auto& search = *Search().Current();
    EXPECT_EQ(search.BattlePrepareTimeEnd, TimeManager::Time + 15);
    EXPECT_THAT(search.ReadyPlayers.Keys(), ElementsAre(2));
    EXPECT_EQ(Search().GetLocalQueueClient().UniqueID, 1);
    EXPECT_FALSE(Search().ShouldApplyBattleQueuePunishment()); // bots aren't penalised

    Search().ReadyForBattle(true);
    RunUntil([&] { return Told.back() == "CmdReadyForBattleDesc"; });
    Say<CmdPlayerReadyForBattleDesc>([](auto& message) {
        message.QueuePlayerId = 1;
        message.IsReady = true;
    });
    Say<CmdTeamsReadyForBattleDesc>([&](auto& message) {
        message.Teams = Teams();
        message.Teams[0][0].DeltaTrophiesWin = 30;
        message.Team1WinChance = 60;
    });
    EXPECT_THAT(NewsUntil("ready"), ElementsAre("answered", "ready"));
    EXPECT_TRUE(search.ReadyPlayers.Find(1));
    EXPECT_EQ(Search().GetLocalQueueClient().DeltaTrophiesWin, 30);
    EXPECT_EQ(search.Team1WinChance, 60);

    Say<CmdFindBattleHostAnswerDesc>([](auto& message) {
        message.TeamsReady = LobbyState::Success;
        message.BattleHostInfo.IpAddres = IpAddress::Parse("127.0.0.1");
        message.BattleHostInfo.Port = 1; // a port without a server
        message.BattleHostInfo.SecretKey = "key";
    });
    EXPECT_THAT(NewsUntil("battle"), ElementsAre("battle"));
    EXPECT_FALSE(Search().IsSearchingForBattle());
    EXPECT_EQ(Profile::Instance().AuthenticationSettings.SecretBattleKey, "key");
}

TEST_F(BattleSearchTest, MayTakeItsTime) {
    Begin();
    NewsUntil("started");
    Pass(std::chrono::minutes(4));
    EXPECT_THAT(News, IsEmpty());
    EXPECT_TRUE(Search().IsSearchingForBattle());
}

TEST_F(BattleSearchTest, EndsOnceWhateverTheLobbyDoes) {
    using enum StartBattleAnswerType;
    const auto fails = [this](const char* what) {
        Begin();
        EXPECT_THAT(NewsUntil("failed"), ElementsAre("failed")) << what;
        EXPECT_FALSE(Search().IsSearchingForBattle()) << what;
    };
    Answers = {PunishmentInProcess};
    fails("He is punished.");
    EXPECT_TRUE(Search().Queue.IsPenaltyActive()) << "and sees how long";
    Answers = {InvalidPlayerCountForSelectedArenaSubTypes};
    fails("The group is too large.");
    Answers = {StartBattleAnswerType(77)};
    fails("Nobody knows the answer.");
    Answers = {NotStarted};
    Begin();
    EXPECT_THAT(NewsUntil("failed"), ElementsAre("no clusters", "failed"));
    Greeting = CanConnectResult::OldVersion;
    fails("He isn't let in.");
    Greeting = CanConnectResult::Allow;
    Answers = {Started};
    for (const LobbyState state : {LobbyState::LeavePlayer, LobbyState::HostNotFound, LobbyState::Undefined}) {
        Begin();
        NewsUntil("started");
        Say<CmdFindBattleHostAnswerDesc>([=](auto& message) { message.TeamsReady = state; });
        EXPECT_THAT(NewsUntil("failed"), ElementsAre("failed")) << base::EnumText(state);
    }
    Begin();
    NewsUntil("started");
    for (const auto& client : Lobby->Connection->ClientConnections()) Duskel::Async::Ignore(client->DisposeAsync());
    EXPECT_THAT(NewsUntil("failed"), ElementsAre("failed"));
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::LobbyServerBecameUnavailable);
    Hide();
    Profile::Instance().AuthenticationSettings.ServerSettings->ApiGatewayUrl = "http://127.0.0.1:1";
    fails("Nobody is there.");
    EXPECT_EQ(BoardsShown, 1) << "the lobby has gone";
    EXPECT_EQ(Ends, 0); // the village session continues
}

TEST_F(BattleSearchTest, WhoLeavesTellsTheLobbyIfHeStoodInTheQueue) {
    Begin();
    Search().LeaveAnyBattleQueue();
    EXPECT_THAT(NewsUntil("left"), ElementsAre("failed", "left"));
    EXPECT_EQ(std::ranges::count(Told, "CmdLeaveBattleQueueDesc"), 0);
    Begin();
    NewsUntil("started");
    Search().LeaveAnyBattleQueue();
    Search().LeaveAnyBattleQueue();
    RunUntil([&] { return std::ranges::count(Told, "CmdLeaveBattleQueueDesc") > 0; });
    EXPECT_THAT(NewsUntil("left"), ElementsAre("failed", "left", "left"));
    EXPECT_EQ(std::ranges::count(Told, "CmdLeaveBattleQueueDesc"), 1);
}

TEST_F(BattleSearchTest, ASecondOneTakesThePlaceOfTheFirst) {
    for (int i = 0; i < 2; ++i) {
        Begin();
        NewsUntil("started");
    }
    RunUntil([&] { return Lobby->Connection->ClientConnections().size() == 1; });
    EXPECT_EQ(Search().LastBattleQueueReadyCount, 1);
    Search().LeaveAnyBattleQueue();
    NewsUntil("left");
    EXPECT_EQ(Search().LastBattleQueueReadyCount, 0);
}

TEST_F(BattleSearchTest, KnowsHowLongItTakesAndWhoIsPunished) {
    BattleQueueController& queue = Search().Queue;
    int changes = 0;
    queue.EventPenaltyStateChanged += [&] { ++changes; };
    queue.SyncPenalty(GameTime().AddSeconds(-1));
    EXPECT_EQ(changes, 0);
    queue.ApplyPenalty();
    EXPECT_TRUE(queue.IsPenaltyActive());
    Pass(std::chrono::seconds(61));
    EXPECT_FALSE(queue.IsPenaltyActive());
    EXPECT_EQ(changes, 2);

    auto& league = *VillageSessionClient::Current()->SeasonController->LeagueController;
    queue.StartQueue();
    const int32_t wait = league.League()->IsNovice() ? 1'000'000 : league.League()->MinTimeForBattleAwait + 2;
    Pass(std::chrono::seconds(std::min(wait, 60)));
    EXPECT_FALSE(queue.IsAdvancedTimeActive());
    Pass(std::chrono::seconds(1));
    EXPECT_EQ(queue.IsAdvancedTimeActive(), !league.League()->IsNovice());
}

TEST_F(BattleSearchTest, AGroupSearchesWhenAllAreReady) {
    auto& village = *VillageSessionClient::Current();
    const int32_t me = village.AccountID;
    ZR_Core::BattleGroupDesc group;
    group.BattleGroupID = 5;
    group.Players.Add(me, {.AccountID = me});
    group.Players.Add(me + 1, {.AccountID = me + 1});
    village.SetBattleGroup(group);
    const auto tell = [&](BattleGroupReadyState state) {
        CmdBattleGroupReadyForBattle handler;
        handler.Desc = CmdDesc::Get<CmdBattleGroupReadyForBattleDesc>();
        handler.Desc->State = state;
        handler.Execute();
    };
    const auto wait = [&] {
        Search().TryInitBattleGroupReadyForBattleController({ArenaType::Nemeton}, BattleMode::Rating);
    };
    wait();
    EXPECT_TRUE(village.IsPlayerReadyForBattleInBattleGroup(me));
    EXPECT_TRUE(Search().IsAnyControllerInProcess());
    Search().LeaveAnyBattleQueue(); // the group's queue
    EXPECT_FALSE(village.IsPlayerReadyForBattleInBattleGroup(me));
    EXPECT_FALSE(Search().IsAnyControllerInProcess());

    wait();
    tell(BattleGroupReadyState::SomeoneHasBadPings);
    EXPECT_FALSE(Search().IsAnyControllerInProcess());
    EXPECT_EQ(LobbiesEntered, 0);
    wait();
    tell(BattleGroupReadyState::SomeoneDisconnected); // but the player still wants to
    EXPECT_EQ(LobbiesEntered, 1);
    wait();
    EXPECT_EQ(SearchesStarted, 0);
    tell(BattleGroupReadyState::Ready);
    EXPECT_EQ(SearchesStarted, 1);
    EXPECT_THAT(ArenasSought, testing::ElementsAre(ArenaType::Nemeton));
    wait(); // all members are ready already
    EXPECT_EQ(SearchesStarted, 2);
    EXPECT_FALSE(Search().IsAnyControllerInProcess());

    group.ReadyForBattle = true; // the others search without this player
    village.SetBattleGroup(group);
    wait();
    EXPECT_EQ(SearchesStarted, 2);
    RunUntil([&] { return BoardsShown == 1; });
}

}
