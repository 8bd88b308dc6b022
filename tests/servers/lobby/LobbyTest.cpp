#include "TempFolder.h"
#include "base/File.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/lobby/QueueCommands.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/StoredReplays.h"
#include "servers/village/HostClient.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"

#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;

/// A folder with a script that replaces the battle hosts. Each battle ends when the test writes a report. After that,
/// the script keeps running as long as the file "result" exists.
struct TestBattleFolder {
    TestBattleFolder() {
        WriteProgram("echo rudp://127.0.0.1:4321/\n"
                     "until [ -e " +
                     (Folder / "report") +
                     " ]; do sleep 0.01; done\n"
                     "cp " +
                     (Folder / "report") + " $1/report\nwhile [ -e " + (Folder / "result") +
                     " ]; do sleep 0.01; done\n");
    }
    void WriteProgram(const std::string& lines) const {
        base::WriteFile(HostScript(), base::AsBytes("#!/bin/sh\n" + lines));
        std::filesystem::permissions(HostScript(), std::filesystem::perms::owner_all);
    }
    std::string HostScript() const { return Folder / "host"; }
    std::filesystem::path Battles() const { return Folder / "battles"; }
    std::filesystem::path FolderOf(int32_t battle) const { return Battles() / std::to_string(battle); }
    /// Reports that the player has earned this much silver. Weekly battles are reported as won, because only
    /// victories bring their reward.
    void WriteReport(int32_t battle, int32_t account, int32_t silver, BattleMode mode = {}) const {
        const auto end = base::Make<ZR_Core::VillageActionBattleEndData>();
        end->BattleID = battle;
        end->BattleRewardDesc.When = GameTime();
        end->BattleRewardDesc.IsWon = mode == BattleMode::WeeklyMod;
        end->BattleRewardDesc.BattleMode = mode;
        end->BattleRewardDesc.BattleReward.Silver = silver;
        BattleReport report;
        report.BattleID = battle;
        report.Actions.Add({account, end});
        report.Write(Folder.Path);
    }
    const TempFolder Folder;
};

struct LobbyTest : testing::Test, TestBattleFolder, TestServers {
    LobbyTest()
        : TestServers(GameServers::Battles::Settings{.Folder = Battles(), .Program = HostScript(), .MaxBattles = 2}) {}

    /// A player in the queue, and the messages that they receive.
    struct QueuedPlayer {
        QueuedPlayer(TestServers& servers, const Accounts::Login& player, const std::string& exitToken = "")
            : Player(player), Lobby(servers, servers.Servers->Url(), player, GameServers::Lobby::Path) {
            RecordMessages<CmdBattleQueueSizeChangedDesc>([](auto&) { return ""; });
            RecordMessages<CmdPlayerReadyForBattleDesc>([](auto&) { return ""; });
            RecordMessages<CmdBattleTeamsCreatedDesc>([this](auto& message) {
                Teams = message.Teams;
                return message.TeamsReady ? "ready teams" : "teams";
            });
            RecordMessages<CmdTeamsReadyForBattleDesc>([this](auto& message) {
                Teams = message.Teams;
                return "all are ready";
            });
            RecordMessages<CmdFindBattleHostAnswerDesc>([this](auto& message) {
                Battle = message.BattleHostInfo;
                return base::EnumText(message.TeamsReady);
            });
            Lobby.HandleMessages<CmdDisconnectDesc>(
                [this](auto& message) { Received.push_back(base::EnumText(message.Error)); });
            Lobby.SendAndWait<CmdConnectLobbyServerAnswerDesc, CmdCanConnectLobbyServerDesc>([&](auto& request) {
                request.PlayerId = player.Info.ID;
                request.Token = player.Info.Token;
                request.ProtocolVersion = CmdDesc::Version;
                request.BattleExitToken = exitToken;
            });
        }
        /// `describe` returns an empty text for messages that don't matter.
        template <class M, class F> void RecordMessages(F describe) {
            Lobby.HandleMessages<M>([this, describe](M& message) {
                if (const std::string text = describe(message); !text.empty()) Received.push_back(text);
            });
        }
        /// An empty list stands for all arenas.
        StartBattleAnswerType StartSearch(BXList<ArenaType> arenas = {ArenaType::Breendalen},
                                          const std::string& cluster = "Local",
                                          BattleMode mode = BattleMode::RealtimeMultiplayer) {
            const auto answer = Lobby.SendAndWait<CmdStartBattleAnswerDesc, CmdStartBattleDesc>([&](auto& request) {
                request.ArenaTypes = arenas;
                request.BattleHostsPings.Clear();
                request.BattleHostsPings.Add(cluster, 5);
                request.UseWeeklyMod = mode == BattleMode::WeeklyMod;
                request.IsRatedBattle = mode == BattleMode::Rating;
            });
            return answer ? answer->AnswerType : StartBattleAnswerType();
        }
        void SendReadyState(bool isReady) {
            Lobby.Send<CmdReadyForBattleDesc>([=](auto& answer) { answer.IsReady = isReady; });
        }
        std::vector<std::string> PopReceived() { return std::exchange(Received, {}); }

        const Accounts::Login Player;
        ServerConnection Lobby;
        std::vector<std::string> Received;
        QueueTeams Teams;
        ZR_Core::ClientBattleInfo Battle;
    };

    /// Advances the clock until the condition is true.
    template <class F> void RunUntilTrue(F condition) {
        RunUntil([&] {
            if (condition()) return true;
            AdvanceTime(std::chrono::milliseconds(100));
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            return false;
        });
    }
    void RunUntilReceived(const QueuedPlayer& player, const std::string& message) {
        RunUntilTrue([&] { return std::ranges::count(player.Received, message) > 0; });
    }
    /// Gives the servers time to react.
    void RunForTwoSeconds() {
        RunUntilTrue([ticks = 0]() mutable { return ++ticks > 20; });
    }
    int32_t GetSilver(const Accounts::Login& player) const { return GetVillage(player).VillageDesc.Silver; }
    /// Ends Ann's battle with a report that she has earned 70 silver, and returns how much she gets.
    int32_t EndBattleAndGetSilver() {
        const int32_t before = GetSilver(m_ann);
        WriteReport(1, m_ann.Info.ID, 70);
        RunUntilTrue([&] { return !std::filesystem::exists(FolderOf(1)); });
        ServerConnection(*this, m_ann).Sync();
        return GetSilver(m_ann) - before;
    }
    const Accounts::Login m_ann = AddPlayer("Ann"), m_bob = AddPlayer("Bob");
};

TEST_F(LobbyTest, PlayersWhoCannotReachTheirBattleCanLeaveItWithItsKey) {
    QueuedPlayer ann(*this, m_ann);
    ann.StartSearch();
    RunUntilReceived(ann, "Success");
    EXPECT_TRUE(Servers->Master->FindBattle(m_ann.Info.ID, /*exitToken*/ ""));
    EXPECT_FALSE(Servers->Master->FindBattle(m_ann.Info.ID, /*exitToken*/ ann.Battle.SecretKey));
}

TEST_F(LobbyTest, BotsFillABattleThatIsSettledOnce) {
    QueuedPlayer ann(*this, m_ann);
    EXPECT_EQ(ann.StartSearch({}, "elsewhere"), StartBattleAnswerType::NeedMorePings);
    EXPECT_EQ(ann.StartSearch({ArenaType::Nemeton}), // her level is too low
              StartBattleAnswerType::InvalidPlayerCountForSelectedArenaSubTypes);
    EXPECT_EQ(ann.StartSearch(), StartBattleAnswerType::Started);
    RunUntilReceived(ann, "Success");
    EXPECT_THAT(ann.PopReceived(), ElementsAre("ready teams", "all are ready", "Success"));
    ASSERT_EQ(ann.Teams.Count(), 2);
    EXPECT_EQ(ann.Teams[0].Count(), 3);
    for (const auto& team : ann.Teams)
        for (const auto& client : team)
            EXPECT_EQ(client.PlayerDesc->LeagueDesc.Trophies,
                      Servers->Players->Find(client.PlayerDesc->AccountID)->Trophies);
    EXPECT_EQ(ann.Battle.Port, 4321);
    const BattleSetup setup = BattleSetup::Read(FolderOf(1));
    EXPECT_EQ(setup.Bots.Count(), 5);
    for (const auto& bot : setup.Bots) {
        const auto person = Servers->Players->Find(bot.AccountID);
        ASSERT_TRUE(person) << bot.Name << " isn't one of the region's bots";
        EXPECT_EQ(bot.Level,
                  ZR_Core::Managers::BalanceManager::Instance().GetPlayerLevelByPoints(person->BattlePoints));
        EXPECT_LE(bot.Level, 2) << bot.Name << " is too strong for a new player";
    }
    const auto otherPlayers =
        ServerConnection(*this, m_ann)
            .SendAndWait<CmdFindFriendsByBattleAnswerDesc, CmdFindFriendsByBattleDesc>([](auto&) {});
    ASSERT_TRUE(otherPlayers);
    EXPECT_EQ(otherPlayers->AccountsIDs.Count(), 5) << "otherwise players couldn't find each other again";
    EXPECT_EQ(setup.BalanceVersion, Servers->Master->Configuration.UpdateVersion)
        << "otherwise she couldn't watch the replay";
    EXPECT_EQ(setup.FatalityEnabled, CommonAccountExtra.FatalityEnabled) << "otherwise she couldn't watch the replay";
    EXPECT_EQ(setup.Players[0].GameplayInfo->SecretKey, ann.Battle.SecretKey);
    EXPECT_FALSE(setup.Players[0].GameplayInfo->Characters.empty());

    // She must return to the battle, unless she has left it.
    EXPECT_EQ(Servers->Master->FindBattle(m_ann.Info.ID, "wrong")->SecretKey, ann.Battle.SecretKey);
    EXPECT_THAT(QueuedPlayer(*this, m_ann).PopReceived(), ElementsAre("NeedRelogin"));
    QueuedPlayer secondLogin(*this, m_ann, setup.Players[0].ExitSecretKey);
    EXPECT_EQ(secondLogin.StartSearch(), StartBattleAnswerType::Started);
    secondLogin.Lobby.Send<CmdLeaveBattleQueueDesc>();

    const int32_t previousSilver = GetSilver(m_ann);
    WriteReport(1, m_ann.Info.ID, 70);
    RunUntilTrue([&] { return !std::filesystem::exists(FolderOf(1)); });
    // At the first login, her client receives the reward as a result to show, but is killed before it shows it. At the
    // second login, the reward is already part of the village.
    for (const bool isSecondLogin : {false, true}) {
        ServerConnection village(*this, m_ann);
        village.Sync();
        EXPECT_EQ(village.Village->VillageDesc.Silver, previousSilver + (isSecondLogin ? 70 : 0));
        EXPECT_EQ(*village.SilverWon, isSecondLogin ? 0 : 70);
    }
    EXPECT_EQ(GetSilver(m_ann), previousSilver + 70);

    // The folder exists again, as if the servers had been killed before they deleted it.
    std::filesystem::create_directories(FolderOf(1));
    std::filesystem::copy(Folder / "report", FolderOf(1) / "report");
    const GameServers::Battles restarted(Servers->Realm, {.Folder = Battles()});
    EXPECT_EQ(GetSilver(m_ann), previousSilver + 70);
    EXPECT_TRUE(std::filesystem::is_empty(Battles()));
}

/// Only the device on which a player has left a battle has the token that confirms it.
TEST_F(LobbyTest, PlayersWhoLeftABattleCanJoinAnotherOnADifferentDevice) {
    QueuedPlayer ann(*this, m_ann);
    ann.StartSearch();
    RunUntilReceived(ann, "Success");
    EXPECT_THAT(QueuedPlayer(*this, m_ann).PopReceived(), ElementsAre("NeedRelogin"));
    LeftBattle::Write(FolderOf(1), m_ann.Info.ID);
    RunUntilTrue([&] { return !Servers->Master->FindBattle(m_ann.Info.ID, ""); });
    QueuedPlayer otherDevice(*this, m_ann);
    EXPECT_EQ(otherDevice.StartSearch(), StartBattleAnswerType::Started);
}

/// A battle with one player, whose host was started before the servers.
static void WriteRunningBattle(const std::filesystem::path& folder, int32_t account) {
    BattleSetup setup;
    setup.Players.Add({});
    setup.Players[0].SessionInfo->AccountID = account;
    setup.Players[0].GameplayInfo->SecretKey = "let me in";
    std::filesystem::create_directories(folder);
    setup.Write(folder);
    base::WriteFile(BattleSetup::AddressFile(folder), base::AsBytes("rudp://127.0.0.1:4321/"));
}

TEST_F(LobbyTest, PlayersReturnToABattleFromBeforeARestartUntilItIsSettled) {
    WriteRunningBattle(FolderOf(9), m_ann.Info.ID);
    std::optional<BattleFolderLock> host(std::in_place, FolderOf(9));
    const auto battles =
        base::Make<GameServers::Battles>(Servers->Realm, GameServers::Battles::Settings{.Folder = Battles()});
    const auto lobby = base::Make<GameServers::Lobby>(Servers->Realm, battles, GameServers::Lobby::Settings());
    const auto battle = battles->FindBattle(m_ann.Info.ID);
    ASSERT_TRUE(battle);
    EXPECT_EQ(battle->Port, 4321);
    EXPECT_EQ(battle->SecretKey, "let me in");
    Servers->Accounts->EventLoggedOut.SafeInvoke(m_ann.Info.ID, 0);
    const std::string key = battles->FindBattle(m_ann.Info.ID)->SecretKey;
    EXPECT_NE(key, "let me in") << "after a new password, the old key must not work";
    EXPECT_EQ(key, BattleSetup::Read(FolderOf(9)).Players[0].GameplayInfo->SecretKey);
    WriteReport(9, m_ann.Info.ID, 70);
    std::filesystem::copy(Folder / "report", FolderOf(9) / "report");
    host.reset();
    RunUntilTrue([&] { return !std::filesystem::exists(FolderOf(9)); }); // although no player is in the lobby
    ServerConnection village(*this, m_ann);
    village.Sync();
    EXPECT_EQ(*village.SilverWon, 70);
}

TEST_F(LobbyTest, PlayersCanLeaveABattleFromBeforeARestartAndItsHostMayHang) {
    WriteRunningBattle(FolderOf(9), m_ann.Info.ID);
    const BattleFolderLock host(FolderOf(9));
    const auto restart = [&] {
        return base::Make<GameServers::Battles>(Servers->Realm, GameServers::Battles::Settings{.Folder = Battles()});
    };
    EXPECT_FALSE(restart()->Leave(m_ann.Info.ID, "wrong"));
    EXPECT_TRUE(restart()->Leave(m_ann.Info.ID, "let me in"));
    const auto battles = restart();
    EXPECT_FALSE(battles->FindBattle(m_ann.Info.ID));
    battles->Tick();
    EXPECT_FALSE(battles->IsEmpty());
    AdvanceTime(std::chrono::minutes(10));
    battles->Tick();
    EXPECT_TRUE(battles->IsEmpty());
    EXPECT_FALSE(std::filesystem::exists(FolderOf(9)));
}

/// A clock that has jumped, because the machine was asleep or its date was changed.
struct ShiftedClock final : ITimeController {
    using GameClock = BX::Core::SingletonManual<ITimeController>;
    ShiftedClock() { GameClock::SetInstance(this); }
    ~ShiftedClock() override { GameClock::SetInstance(PreviousClock.Get()); }
    base::DateTime UtcNow() const override { return PreviousClock->UtcNow().AddHours(3); }
    const base::Ptr<ITimeController> PreviousClock = GameClock::Instance();
};

TEST_F(LobbyTest, TheLatestReplaysCanBeWatched) {
    ServerConnection village(*this, m_ann);
    const auto watch = [&](int32_t battle) {
        const auto answer = village.SendRequest<CmdGetReplayRequestDesc>([=](auto& r) { r.BattleID = battle; });
        EXPECT_EQ(answer->ResponseCode, answer->ReplayData.empty() ? CmdGetReplayResponseCode::ReplayDeleted
                                                                   : CmdGetReplayResponseCode::Success);
        return answer->ReplayData;
    };
    const auto endBattleAndRestart = [&](int32_t battle) {
        std::filesystem::create_directories(FolderOf(battle));
        BattleReport{.BattleID = battle}.Write(FolderOf(battle));
        BattleReport::WriteReplay(FolderOf(battle), base::Bytes{uint8_t(battle)});
        GameServers::Battles(Servers->Realm, {.Folder = Battles()});
    };
    Servers->Store->Put("replays", 1, "", "{}"); // by a previous version
    for (const int32_t battle : {1, 2}) endBattleAndRestart(battle);
    EXPECT_THAT(Servers->Store->FindIds("replays"), testing::IsEmpty());
    for (const uint8_t battle : {1, 2, 2}) EXPECT_EQ(watch(battle), base::Bytes{battle});
    const auto answer = village.SendRequest<CmdGetReplayViewsRequestDesc>([](auto& r) { r.BattleIDs = {1, 2, 3}; });
    ASSERT_EQ(answer->Views.Count(), 2);
    EXPECT_EQ(answer->Views[0].Views, 1);
    EXPECT_EQ(answer->Views[1].Views, 2);

    for (int32_t battle = 3; battle <= 100; ++battle)
        base::File(Folder / "replays/" + std::to_string(battle), base::File::Access::Replace);
    base::File(Folder / "replays/5000", base::File::Access::Replace); // from before the database was lost
    endBattleAndRestart(101);
    for (const int32_t battle : {1, 5000}) EXPECT_EQ(watch(battle), base::Bytes());
    for (const uint8_t battle : {2, 101}) EXPECT_EQ(watch(battle), base::Bytes{battle});
}

TEST_F(LobbyTest, ABattleContinuesWhenTheClockJumps) {
    QueuedPlayer ann(*this, m_ann);
    ann.StartSearch();
    RunUntilReceived(ann, "Success");
    const ShiftedClock clock;
    RunForTwoSeconds();
    ASSERT_TRUE(std::filesystem::exists(FolderOf(1))) << "the battle was stopped";
    EXPECT_EQ(EndBattleAndGetSilver(), 70);
}

TEST_F(LobbyTest, ANewPasswordAlsoEndsAccessToTheBattle) {
    QueuedPlayer thief(*this, m_ann);
    thief.StartSearch();
    RunUntilReceived(thief, "Success");
    const int64_t annsDevice = *Servers->Accounts->DeviceOf(m_ann.Info.ID, m_ann.Info.Token);
    // Ann changes the password with a link from an e-mail, which logs out all devices. Then she changes it in her
    // village, and her own device stays logged in.
    for (const int64_t exceptDevice : {int64_t(0), annsDevice}) {
        Servers->Accounts->EventLoggedOut.SafeInvoke(m_ann.Info.ID, exceptDevice);
        const std::string key = Servers->Master->FindBattle(m_ann.Info.ID, "")->SecretKey;
        EXPECT_NE(key, std::exchange(thief.Battle.SecretKey, key)) << exceptDevice;
        EXPECT_EQ(key, BattleSetup::Read(FolderOf(1)).Players[0].GameplayInfo->SecretKey) << "the battle host reads it";
    }
}

TEST_F(LobbyTest, AReportCanWaitLongForSpaceOnTheDisk) {
    QueuedPlayer ann(*this, m_ann);
    ann.StartSearch();
    RunUntilReceived(ann, "Success");
    const BattleFolderLock host(FolderOf(1));
    host.SetDecided(); // the battle is over, but its report isn't saved yet
    AdvanceTime(std::chrono::minutes(10));
    RunForTwoSeconds();
    ASSERT_TRUE(std::filesystem::exists(FolderOf(1))) << "the battle was stopped";
    EXPECT_EQ(EndBattleAndGetSilver(), 70);
}

TEST_F(LobbyTest, PlayersWhoViewTheirResultsAreNotAway) {
    QueuedPlayer ann(*this, m_ann);
    ann.StartSearch();
    RunUntilReceived(ann, "Success");
    const auto card = [&] { return Servers->Players->Find(m_ann.Info.ID).value(); };
    base::WriteFile(Folder / "result", base::Bytes()); // keeps the battle's process running after the report
    WriteReport(1, m_ann.Info.ID, 70);
    RunUntilTrue([&] { return std::filesystem::exists(FolderOf(1) / "report"); });
    RunForTwoSeconds();
    EXPECT_TRUE(card().IsInBattle);
    std::filesystem::remove(Folder / "result");
    RunUntilTrue([&] { return !std::filesystem::exists(FolderOf(1)); });
    RunForTwoSeconds();
    AdvanceTime(std::chrono::minutes(2));
    RunForTwoSeconds();
    EXPECT_TRUE(card().IsInBattle) << "she still reads the results, although her client isn't connected";
    AdvanceTime(std::chrono::minutes(2));
    RunUntilTrue([&] { return !card().IsOnline; });
    EXPECT_GT(card().LastOnline, Servers->Accounts->Find(m_ann.Info.ID)->Info.CreateDate.AddSeconds(2))
        << "only her login was recorded";
}

TEST_F(LobbyTest, TheWeeklyModeHasItsOwnTeamsAndReward) {
    TestEnvironment& environment = *TestServers::m_clockVillage.Environment;
    environment.ChangeBalance(&ZR_Core::Managers::BalanceManager::WeeklyBattleModsSettings, [](auto& weeks) {
        weeks.WeeklyMaps = {{ArenaType::Nemeton, {{ZR_Core::BattleModType::PlayerCount, "2"}}}};
    });
    QueuedPlayer ann(*this, m_ann);
    EXPECT_EQ(ann.StartSearch({}, "Local", BattleMode::WeeklyMod), StartBattleAnswerType::Started);
    RunUntilReceived(ann, "Success");
    EXPECT_EQ(ann.Teams[0].Count(), 2);
    const BattleSetup setup = BattleSetup::Read(FolderOf(1));
    EXPECT_EQ(setup.Bots.Count(), 3);
    EXPECT_EQ(setup.Mods->ArenaType, ArenaType::Nemeton);

    for (const int32_t battle : {1, 2}) { // only the first victory of a day has a reward
        WriteReport(battle, m_ann.Info.ID, 0, BattleMode::WeeklyMod);
        RunUntilTrue([&] { return !std::filesystem::exists(FolderOf(battle)); });
        ServerConnection(*this, m_ann).Sync(); // the reward waits until she is in her village
        const auto bonuses = GetVillage(m_ann).Bonuses;
        ASSERT_EQ(bonuses.Count(), 1);
        EXPECT_EQ(bonuses[0].RewardCount(), 1000);
        ann.PopReceived();
        std::filesystem::remove(Folder / "report");
        ann.StartSearch({}, "Local", BattleMode::WeeklyMod);
        RunUntilReceived(ann, "Success");
    }
}

TEST_F(LobbyTest, PlayersWhoSpoilABattleArePenalized) {
    QueuedPlayer ann(*this, m_ann), bob(*this, m_bob);
    const auto gather = [&] {
        EXPECT_EQ(ann.StartSearch(), StartBattleAnswerType::Started);
        EXPECT_EQ(bob.StartSearch({}), StartBattleAnswerType::Started);
        RunUntilReceived(ann, "teams");
        RunUntilReceived(bob, "teams");
    };
    gather();
    ann.SendReadyState(true);
    bob.SendReadyState(false);
    RunUntilReceived(ann, "LeavePlayer");
    EXPECT_EQ(ann.StartSearch(), StartBattleAnswerType::Started);
    EXPECT_EQ(bob.StartSearch(), StartBattleAnswerType::PunishmentInProcess);
    const ServerConnection village(*this, m_bob);
    EXPECT_GT(village.Village->LobbyPunishmentTime, TestServers::m_clockVillage.Environment->UtcNow());
    ann.Lobby.Send<CmdLeaveBattleQueueDesc>();

    AdvanceTime(std::chrono::seconds(61));
    ann.PopReceived();
    bob.PopReceived();
    gather();
    ann.SendReadyState(true);
    RunUntilReceived(ann, "TimeLeft");
    EXPECT_EQ(bob.StartSearch(), StartBattleAnswerType::PunishmentInProcess);

    AdvanceTime(std::chrono::seconds(61));
    ann.PopReceived();
    bob.PopReceived();
    gather();
    ann.SendReadyState(true);
    bob.SendReadyState(true);
    RunUntilReceived(bob, "Success");
    EXPECT_NE(ann.Battle.SecretKey, bob.Battle.SecretKey);
}

TEST_F(LobbyTest, PlayersGetNoPenaltyIfTheLobbyCloses) {
    QueuedPlayer ann(*this, m_ann), bob(*this, m_bob);
    ann.StartSearch();
    bob.StartSearch();
    RunUntilReceived(ann, "teams");
    RunUntil(Servers->Lobby->StopAsync());
    for (const auto& player : {m_ann, m_bob})
        EXPECT_LE(ServerConnection(*this, player).Village->LobbyPunishmentTime,
                  TestServers::m_clockVillage.Environment->UtcNow());
}

TEST_F(LobbyTest, PlayersCanCancelAtTheLastMomentWithoutAPenalty) {
    QueuedPlayer bob(*this, m_bob);
    bob.StartSearch();
    RunUntilReceived(bob, "Success");
    QueuedPlayer ann(*this, m_ann);
    for (int i = 0; i < 6; ++i) { // there is space for only one more battle, so cancelled ones must end
        ann.StartSearch();
        RunUntilReceived(ann, "all are ready");
        ann.PopReceived();
        if (i % 2 == 0) ann.Lobby.Send<CmdLeaveBattleQueueDesc>(); // otherwise, she just starts another search
    }
    ann.Lobby.Send<CmdLeaveBattleQueueDesc>();
    ann.Lobby.Sync(); // so that this message arrives before her next login
    QueuedPlayer annsNextLogin(*this, m_ann);
    EXPECT_EQ(annsNextLogin.StartSearch(), StartBattleAnswerType::Started);
    RunUntilReceived(annsNextLogin, "Success");
    EXPECT_THAT(annsNextLogin.PopReceived(), ElementsAre("ready teams", "all are ready", "Success"))
        << "only messages of the latest battle should arrive";
    EXPECT_EQ(Servers->Master->FindBattle(m_ann.Info.ID, "")->SecretKey, annsNextLogin.Battle.SecretKey);
    EXPECT_EQ(annsNextLogin.StartSearch(), StartBattleAnswerType::Started)
        << "she can search for another battle instead of going to this one";
    RunUntilReceived(annsNextLogin, "Success");
    ASSERT_TRUE(Servers->Master->FindBattle(m_bob.Info.ID, "")) << "Bob's battle goes on";
}

TEST_F(LobbyTest, AGroupFightsOnOneSide) {
    ServerConnection annsConnection(*this, m_ann), bobsConnection(*this, m_bob);
    const auto cid = AddPlayer("Cid");
    std::vector<std::string> received;
    for (ServerConnection* connection : {&annsConnection, &bobsConnection}) {
        connection->IgnoreOtherMessages();
        connection->HandleMessages<CmdBattleGroupReadyForBattleDesc>(
            [&](auto& message) { received.push_back(base::EnumText(message.State)); });
    }
    const int32_t group =
        annsConnection.SendAndWait<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})
            ->BattleGroup.BattleGroupID;
    Servers->Realm->Groups->Invite(m_ann.Info.ID, m_bob.Info.ID);
    Servers->Realm->Groups->Join(m_bob.Info.ID, group);
    const auto getReady = [&] {
        for (ServerConnection* connection : {&annsConnection, &bobsConnection})
            connection->Send<CmdPlayerReadyForBattleInBattleGroupDesc>([&](auto& request) {
                request.BattleGroupID = group;
                request.IsReady = BattleGroupPlayerReadyState::Ready;
            });
        RunUntil([&] { return received.size() == 2; });
        EXPECT_THAT(std::exchange(received, {}), ElementsAre("Ready", "Ready"));
    };

    // Groups can't fight for trophies.
    getReady();
    QueuedPlayer ann(*this, m_ann), other(*this, cid);
    EXPECT_EQ(ann.StartSearch({}, "Local", BattleMode::Rating),
              StartBattleAnswerType::InvalidPlayerCountForSelectedArenaSubTypes);
    RunUntil([&] { return received.size() == 2; });
    received.clear();

    // Bob doesn't join the search.
    getReady();
    ann.StartSearch();
    RunUntilReceived(ann, "TimeLeft");
    RunUntil([&] { return received.size() == 2; });
    EXPECT_THAT(std::exchange(received, {}), ElementsAre("SomeoneConnectTimeout", "SomeoneConnectTimeout"));

    // An enemy isn't ready for the battle.
    getReady();
    // Beginners get trophies in every battle. These players shouldn't get any, so they have already fought 100.
    for (const auto* player : {&m_ann, &m_bob, &cid})
        Servers->Realm->Villages->Modify(player->Info.ID, [](HostVillage& village) {
            village.VillageController->AddPlayerStatistics(StatisticsActionType::TotalBattles, 100);
        });
    QueuedPlayer bob(*this, m_bob);
    const auto gather = [&] {
        for (QueuedPlayer* player : {&other, &bob, &ann}) {
            player->PopReceived();
            EXPECT_EQ(player->StartSearch(), StartBattleAnswerType::Started);
        }
        RunUntilReceived(ann, "teams");
    };
    gather();
    other.SendReadyState(false);
    RunUntil([&] { return received.size() == 2; });
    EXPECT_THAT(std::exchange(received, {}), ElementsAre("StartBattle", "StartBattle"))
        << "with any other state, their clients would stop searching";

    // Everybody is ready.
    AdvanceTime(std::chrono::seconds(61));
    getReady();
    gather();
    for (QueuedPlayer* player : {&other, &bob, &ann}) player->SendReadyState(true);
    for (const QueuedPlayer* player : {&other, &bob, &ann}) RunUntilReceived(*player, "Success");
    const BattleSetup setup = BattleSetup::Read(FolderOf(1));
    std::map<int32_t, TeamType> sides;
    for (const auto& player : setup.Players) {
        sides[player.SessionInfo->AccountID] = player.SessionInfo->TeamUID;
        EXPECT_EQ(player.GameplayInfo->BattleGroupID == group, player.SessionInfo->AccountID != cid.Info.ID);
    }
    EXPECT_EQ(sides.size(), 3);
    EXPECT_EQ(sides[m_ann.Info.ID], sides[m_bob.Info.ID]);
    EXPECT_NE(sides[m_ann.Info.ID], sides[cid.Info.ID]);
    for (const auto& team : ann.Teams)
        for (const auto& client : team)
            if (!client.IsBot) {
                EXPECT_EQ(client.DeltaTrophiesWin, 0) << "groups don't fight for trophies";
                EXPECT_EQ(client.PlayerDesc->BattleGroupID == group, client.PlayerDesc->AccountID != cid.Info.ID);
            }
    EXPECT_FALSE(Servers->Realm->Groups->Find(group)->Desc.ReadyForBattle);
}

TEST_F(LobbyTest, BotsFightOnTheSideOfTheirGroup) {
    ServerConnection annsConnection(*this, m_ann);
    bool isReady = false;
    annsConnection.HandleMessages<CmdBattleGroupReadyForBattleDesc>(
        [&](auto& message) { isReady = message.State == BattleGroupReadyState::Ready; });
    annsConnection.IgnoreOtherMessages();
    BattleGroups& groups = *Servers->Realm->Groups;
    const int32_t id =
        annsConnection.SendAndWait<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})
            ->BattleGroup.BattleGroupID;
    const int32_t bot = Servers->Players->Bots()[3].AccountId;
    groups.Invite(m_ann.Info.ID, bot);
    groups.Join(bot, id);
    EXPECT_FALSE(groups.SetLeader(m_ann.Info.ID, bot));
    annsConnection.Send<CmdPlayerReadyForBattleInBattleGroupDesc>([&](auto& request) {
        request.BattleGroupID = id;
        request.IsReady = BattleGroupPlayerReadyState::Ready;
    });
    RunUntil([&] { return isReady; });
    QueuedPlayer ann(*this, m_ann);
    EXPECT_EQ(ann.StartSearch(), StartBattleAnswerType::Started);
    RunUntilReceived(ann, "Success");
    const auto has = [](const auto& team, int32_t account) {
        return team.Exists([=](const auto& client) { return client.PlayerDesc->AccountID == account; });
    };
    for (const auto& team : ann.Teams) {
        EXPECT_EQ(team.Count(), 3);
        EXPECT_EQ(has(team, bot), has(team, m_ann.Info.ID));
    }
    EXPECT_EQ(BattleSetup::Read(FolderOf(1)).Bots.Count(), 5);
    EXPECT_FALSE(groups.Find(id)->Desc.ReadyForBattle);
    Servers->Realm->GroupActions->Leave(m_ann.Info.ID);
    EXPECT_FALSE(groups.Find(id)) << "no member is left who could lead the group";
}

TEST_F(LobbyTest, TheLastMemberOfAGroupFightsAlone) {
    ServerConnection annsConnection(*this, m_ann), bobsConnection(*this, m_bob);
    std::vector<std::string> received;
    annsConnection.HandleMessages<CmdLeaveBattleGroupSpecificAccountDesc>([&](auto&) { received.push_back("left"); });
    annsConnection.HandleMessages<CmdBattleGroupReadyForBattleDesc>(
        [&](auto& message) { received.push_back(base::EnumText(message.State)); });
    for (ServerConnection* connection : {&annsConnection, &bobsConnection}) connection->IgnoreOtherMessages();
    const int32_t group =
        annsConnection.SendAndWait<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})
            ->BattleGroup.BattleGroupID;
    Servers->Realm->Groups->Invite(m_ann.Info.ID, m_bob.Info.ID);
    Servers->Realm->Groups->Join(m_bob.Info.ID, group);
    annsConnection.Send<CmdPlayerReadyForBattleInBattleGroupDesc>([&](auto& request) {
        request.BattleGroupID = group;
        request.IsReady = BattleGroupPlayerReadyState::Ready;
    });
    RunUntil([&] { return Servers->Realm->Groups->Find(group)->Desc.Players[m_ann.Info.ID].ReadyForBattle; });
    bobsConnection.SendAndWait<CmdLeaveBattleGroupAnswerDesc, CmdLeaveBattleGroupDesc>([](auto&) {});
    RunUntil([&] { return received.size() == 2; });
    EXPECT_THAT(received, ElementsAre("left", "Ready"));
    QueuedPlayer ann(*this, m_ann);
    EXPECT_EQ(ann.StartSearch(), StartBattleAnswerType::Started);
}

TEST_F(LobbyTest, PlayersWhoCloseTheirGameDoNotDelayOthers) {
    std::optional<ServerConnection> annsConnection(std::in_place, *this, m_ann);
    ServerConnection bobsConnection(*this, m_bob);
    for (ServerConnection* connection : {&*annsConnection, &bobsConnection}) connection->IgnoreOtherMessages();
    const int32_t id =
        annsConnection->SendAndWait<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})
            ->BattleGroup.BattleGroupID;
    Servers->Realm->Groups->Invite(m_ann.Info.ID, m_bob.Info.ID);
    Servers->Realm->Groups->Join(m_bob.Info.ID, id);
    const auto group = [&] { return Servers->Realm->Groups->Find(id).value_or(BattleGroup()).Desc; };
    annsConnection.reset();
    RunUntil([&] { return group().AdminPlayerID == m_bob.Info.ID; });
    bobsConnection.Send<CmdPlayerReadyForBattleInBattleGroupDesc>([&](auto& request) {
        request.BattleGroupID = id;
        request.IsReady = BattleGroupPlayerReadyState::Ready;
    });
    RunUntil([&] { return group().ReadyForBattle; });
    QueuedPlayer bob(*this, m_bob);
    EXPECT_EQ(bob.StartSearch(), StartBattleAnswerType::Started);

    std::optional<ServerConnection> annsNextConnection(std::in_place, *this, m_ann);
    EXPECT_EQ(annsNextConnection->Village->BattleGroup.AdminPlayerID, m_bob.Info.ID);
    EXPECT_TRUE(annsNextConnection->Village->BattleGroup.Players.ContainsKey(m_ann.Info.ID))
        << "she keeps her place in the group";
    QueuedPlayer ann(*this, m_ann);
    EXPECT_EQ(ann.StartSearch(), StartBattleAnswerType::NotStarted) << "the group fights without her";
    annsNextConnection.reset();
    RunUntil([&] { return !Servers->Realm->OnlinePlayers->IsInVillage(m_ann.Info.ID); });
    EXPECT_TRUE(group().ReadyForBattle);
    Servers->Realm->GroupActions->Leave(m_ann.Info.ID); // as if she had been away for an hour
    EXPECT_TRUE(group().ReadyForBattle);
    RunUntilReceived(bob, "Success");
}

TEST_F(LobbyTest, ABattleWithoutAHostIsCancelled) {
    WriteProgram("echo There is no room.\n");
    QueuedPlayer ann(*this, m_ann);
    ann.StartSearch();
    RunUntilReceived(ann, "HostNotFound");
    EXPECT_EQ(ann.StartSearch(), StartBattleAnswerType::Started);
    // If a battle's process is killed, its players get no rewards, and can search for another battle.
    WriteProgram("echo rudp://127.0.0.1:4321/\nsleep 0.5\n");
    RunUntilReceived(ann, "Success");
    RunUntilTrue([&] { return !Servers->Master->FindBattle(m_ann.Info.ID, ""); });
    RunUntilTrue([&] { return std::filesystem::is_empty(Battles()); });
}

}
}
