/*
 * Plays whole searches for a battle against the servers, with a shell script as the battle host. A
 * Seeker connects to the lobby, asks for a battle and keeps what it hears as short words in News,
 * and the tests wait for these words. When a test writes a report, the script copies it into the
 * battle's folder and ends. The servers then book the reward and delete the folder, which tells a
 * test that the booking is done. Tests move the clock themselves, with Pass or while they wait in
 * Until.
 */
#include "../../TempFolder.h"
#include "base/File.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/lobby/QueueCommands.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/FriendCommands.h"
#include "standin/village/HostClient.h"
#include "village/buildings/VillageController.h"
#include "village/session/GameTime.h"

#include <gmock/gmock.h>

namespace StandIn::test {
namespace {

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;

/// A script replaces the battle hosts. It ends a battle when the test says so.
struct BattleFolder {
    BattleFolder() {
        // The script prints the address at which clients would reach it, then looks every 10 ms
        // for the file "report" beside it. It copies that file into the battle's folder, its first
        // argument. While a file "result" exists it stays alive after that, so a test can hold a
        // battle between its report and its end.
        WriteProgram("echo rudp://127.0.0.1:4321/\n"
                     "until [ -e " +
                     (Folder / "report") +
                     " ]; do sleep 0.01; done\n"
                     "cp " +
                     (Folder / "report") + " $1/report\nwhile [ -e " + (Folder / "result") +
                     " ]; do sleep 0.01; done\n");
    }
    void WriteProgram(const std::string& lines) const {
        base::WriteFile(Program(), base::AsBytes("#!/bin/sh\n" + lines));
        // The servers start this file as a program, so it must be executable.
        std::filesystem::permissions(Program(), std::filesystem::perms::owner_all);
    }
    std::string Program() const { return Folder / "host"; }
    std::filesystem::path Battles() const { return Folder / "battles"; }
    std::filesystem::path Of(int32_t battle) const { return Battles() / std::to_string(battle); }
    /// Reports that the player has won this much silver.
    void Report(int32_t battle, int32_t account, int32_t silver, BattleMode mode = {}) const {
        const auto end = base::Make<ZR_Core::VillageActionBattleEndData>();
        end->BattleID = battle;
        end->BattleRewardDesc.When = GameTime();
        // Only reports of the weekly mode are victories, because its daily reward needs one. In
        // other modes the silver is all that a test expects.
        end->BattleRewardDesc.IsWon = mode == BattleMode::WeeklyMod;
        end->BattleRewardDesc.BattleMode = mode;
        end->BattleRewardDesc.BattleReward.Silver = silver;
        BattleReport report;
        report.BattleID = battle;
        report.Actions.Add({account, end});
        // The script waits for this file, so writing it ends the battle. It stays there
        // afterwards, and a later battle would end at once if it isn't removed.
        report.Write(Folder.Path);
    }
    const TempFolder Folder;
};

// The order of the bases matters: BattleFolder is built before World, whose servers get its paths,
// and is destroyed after it.
struct LobbyTest : testing::Test, BattleFolder, World {
    // There is room for two battles at once, which the test with the cancelled searches relies on.
    LobbyTest() : World(StandIn::Battles::Settings{.Folder = Battles(), .Program = Program(), .Most = 2}) {}

    /// A player in the queue, and the messages that they receive.
    struct Seeker {
        // The handlers are set before the greeting, because the lobby may refuse the player at
        // once, and tests read News right after the construction. They keep a pointer to this
        // object, so a Seeker must stay where it was built. The exit token is needed by a player
        // who comes back while a battle still holds them.
        Seeker(World& world, const Accounts::Login& player, const std::string& exitToken = "")
            : Player(player), Lobby(world, world.Servers->Url(), player, StandIn::Lobby::Path) {
            // These two messages may come, but an empty word keeps them out of News, so that tests
            // can compare the whole list.
            Hear<CmdBattleQueueSizeChangedDesc>([](auto&) { return ""; });
            Hear<CmdPlayerReadyForBattleDesc>([](auto&) { return ""; });
            // Teams that are ready need no consent: a player among bots hears "ready teams". Where
            // several people meet they hear "teams", and each has to answer with SayReady.
            Hear<CmdBattleTeamsCreatedDesc>([this](auto& message) {
                Teams = message.Teams;
                return message.TeamsReady ? "ready teams" : "teams";
            });
            Hear<CmdTeamsReadyForBattleDesc>([this](auto& message) {
                Teams = message.Teams;
                return "all are ready";
            });
            // The word is the name of the result, such as "Success" or "HostNotFound". After a
            // success, Battle holds the host's address and this player's own key.
            Hear<CmdFindBattleHostAnswerDesc>([this](auto& message) {
                Battle = message.BattleHostInfo;
                return base::EnumText(message.TeamsReady);
            });
            Lobby.On<CmdDisconnectDesc>([this](auto& message) { News.push_back(base::EnumText(message.Error)); });
            Lobby.Await<CmdConnectLobbyServerAnswerDesc, CmdCanConnectLobbyServerDesc>([&](auto& hello) {
                hello.PlayerId = player.Info.ID;
                hello.Token = player.Info.Token;
                hello.ProtocolVersion = CmdDesc::Version;
                hello.BattleExitToken = exitToken;
            });
        }
        template <class M, class F> void Hear(F tell) {
            Lobby.On<M>([this, tell](M& message) {
                if (const std::string news = tell(message); !news.empty()) News.push_back(news);
            });
        }
        // Returns the lobby's first answer, which says whether the search has begun and not
        // whether a battle was found; that comes later as news. Without an answer the result is
        // the default value of the enum.
        StartBattleAnswerType Ask(BXList<ArenaType> arenas = {ArenaType::Breendalen},
                                  const std::string& cluster = "Local",
                                  BattleMode mode = BattleMode::RealtimeMultiplayer) {
            const auto answer = Lobby.Await<CmdStartBattleAnswerDesc, CmdStartBattleDesc>([&](auto& wish) {
                wish.ArenaTypes = arenas;
                // The named cluster must be the only one, or a test with an unknown cluster would
                // prove nothing.
                wish.BattleHostsPings.Clear();
                wish.BattleHostsPings.Add(cluster, 5);
                wish.UseWeeklyMod = mode == BattleMode::WeeklyMod;
                wish.IsRatedBattle = mode == BattleMode::Rating;
            });
            return answer ? answer->AnswerType : StartBattleAnswerType();
        }
        void SayReady(bool isReady) {
            Lobby.Send<CmdReadyForBattleDesc>([=](auto& answer) { answer.IsReady = isReady; });
        }
        // Empties News. Call it before waiting for a word that was heard before, or UntilHeard
        // returns at once.
        std::vector<std::string> Take() { return std::exchange(News, {}); }

        const Accounts::Login Player;
        Line Lobby;
        std::vector<std::string> News;
        QueueTeams Teams;
        ZR_Core::ClientBattleInfo Battle;
    };

    /// The clock advances while this waits.
    template <class F> void Until(F hasCome) {
        // Each check that fails moves the clock by 100 ms and sleeps 2 ms of real time, in which
        // the script can work. A condition that counts to 20 fails 19 times and so lets 1.9
        // seconds pass on the clock.
        RunUntil([&] {
            if (hasCome()) return true;
            Pass(std::chrono::milliseconds(100));
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            return false;
        });
    }
    void UntilHeard(const Seeker& seeker, const std::string& news) {
        // Looks through all the news since the last Take, so the word may have come before this
        // call.
        Until([&] { return std::ranges::count(seeker.News, news) > 0; });
    }
    int32_t SilverOf(const Accounts::Login& player) const { return VillageOf(player).VillageDesc.Silver; }
    /// Returns the silver that Ann gets for her first battle, if the host reports 70.
    int32_t PayOfReport() {
        const int32_t before = SilverOf(m_ann);
        Report(1, m_ann.Info.ID, 70);
        // The folder disappears after the report has been booked, so this is the moment from which
        // the silver is due.
        Until([&] { return !std::filesystem::exists(Of(1)); });
        // The silver waits until she is in her village. This connection brings her there for a
        // moment, and Sync lets the servers finish before the silver is read again.
        Line(*this, m_ann).Sync();
        return SilverOf(m_ann) - before;
    }
    const Accounts::Login m_ann = Join("Ann"), m_bob = Join("Bob");
};

TEST_F(LobbyTest, APlayerWhoCannotReachTheBattleShowsItsKeyAndGoesHome) {
    Seeker ann(*this, m_ann);
    ann.Ask();
    UntilHeard(ann, "Success");
    // With an empty key the question is just whether a battle holds her. With the key of that
    // battle she says that she has been sent there and gives it up, so the next call finds none.
    EXPECT_TRUE(Servers->Master->BattleOf(m_ann.Info.ID, ""));
    EXPECT_FALSE(Servers->Master->BattleOf(m_ann.Info.ID, ann.Battle.SecretKey));
}

TEST_F(LobbyTest, BotsFillABattleWhoseEndIsBookedOnce) {
    Seeker ann(*this, m_ann);
    // The servers have no cluster of this name, so her pings don't help them to choose a host.
    EXPECT_EQ(ann.Ask({}, "elsewhere"), StartBattleAnswerType::NeedMorePings);
    EXPECT_EQ(ann.Ask({ArenaType::Nemeton}), // the level of her village is too low
              StartBattleAnswerType::InvalidPlayerCountForSelectedArenaSubTypes);
    EXPECT_EQ(ann.Ask(), StartBattleAnswerType::Started);
    UntilHeard(ann, "Success");
    EXPECT_THAT(ann.Take(), ElementsAre("ready teams", "all are ready", "Success"));
    ASSERT_EQ(ann.Teams.Count(), 2);
    // Two teams of three have six places. She takes one, and bots must take the other five.
    EXPECT_EQ(ann.Teams[0].Count(), 3);
    // What the lobby shows about each player, bots included, must agree with their account.
    for (const auto& team : ann.Teams)
        for (const auto& client : team)
            EXPECT_EQ(client.PlayerDesc->LeagueDesc.Trophies,
                      Servers->Players->Find(client.PlayerDesc->AccountID)->Trophies);
    EXPECT_EQ(ann.Battle.Port, 4321);
    // The order is what the servers leave in the battle's folder for the host. The first battle
    // has the number 1.
    const BattleOrder order = BattleOrder::Read(Of(1));
    EXPECT_EQ(order.Bots.Count(), 5);
    for (const auto& bot : order.Bots) {
        // Bots must be people with an account, because players can look them up after the battle.
        const auto person = Servers->Players->Find(bot.AccountID);
        ASSERT_TRUE(person) << bot.Name << " is nobody of the region";
        EXPECT_EQ(bot.Level,
                  ZR_Core::Managers::BalanceManager::Instance().GetPlayerLevelByPoints(person->BattlePoints));
        EXPECT_LE(bot.Level, 2) << bot.Name << " is no match for who begins";
    }
    // She asks from her village and not from the lobby, as she does after a battle. The bots count
    // as companions too.
    const auto companions =
        Line(*this, m_ann).Await<CmdFindFriendsByBattleAnswerDesc, CmdFindFriendsByBattleDesc>([](auto&) {});
    ASSERT_TRUE(companions);
    EXPECT_EQ(companions->AccountsIDs.Count(), 5) << "nobody finds again beside whom she has fought";
    EXPECT_EQ(order.BalanceVersion, Servers->Master->Configuration.UpdateVersion) << "she can't see it again";
    EXPECT_EQ(order.FatalityEnabled, ExtraOfAll.FatalityEnabled) << "she can't see it again";
    // The host can know her only if the order has the same key that the lobby sent to her.
    EXPECT_EQ(order.Players[0].GameplayInfo->SecretKey, ann.Battle.SecretKey);
    EXPECT_FALSE(order.Players[0].GameplayInfo->Characters.empty());

    // She must return to the battle, unless she has left it.
    EXPECT_EQ(Servers->Master->BattleOf(m_ann.Info.ID, "wrong")->SecretKey, ann.Battle.SecretKey);
    // Without the exit token the lobby sends her away, since her battle goes on. The token is in
    // the order, from which the next connection takes it.
    EXPECT_THAT(Seeker(*this, m_ann).Take(), ElementsAre("NeedRelogin"));
    Seeker again(*this, m_ann, order.Players[0].ExitSecretKey);
    EXPECT_EQ(again.Ask(), StartBattleAnswerType::Started);
    // Otherwise this search would lead to a second battle, and the folder of battles wouldn't be
    // empty at the end.
    again.Lobby.Send<CmdLeaveBattleQueueDesc>();

    const int32_t before = SilverOf(m_ann);
    Report(1, m_ann.Info.ID, 70);
    Until([&] { return !std::filesystem::exists(Of(1)); });
    // At the first visit the village still has the old silver and the 70 come as a separate gain.
    // At the second they are part of the village and nothing is left to gain. The sum is the same
    // both times, so nothing is lost or paid twice.
    for (const bool knowsIt : {false, true}) { // her client is killed before it has shown the reward
        Line village(*this, m_ann);
        village.Sync();
        EXPECT_EQ(village.Village->VillageDesc.Silver, before + (knowsIt ? 70 : 0));
        EXPECT_EQ(*village.SilverWon, knowsIt ? 0 : 70);
    }
    EXPECT_EQ(SilverOf(m_ann), before + 70);
    // The folder exists again, as if the servers had been killed before they deleted it.
    std::filesystem::create_directories(Of(1));
    std::filesystem::copy(Folder / "report", Of(1) / "report");
    // The checks follow without any wait, so the constructor alone must see that this report was
    // booked before, and delete the folder.
    const StandIn::Battles restarted(Servers->Realm, {.Folder = Battles()});
    EXPECT_EQ(SilverOf(m_ann), before + 70);
    EXPECT_TRUE(std::filesystem::is_empty(Battles()));
}

/// The token that confirms this is on the device on which she left the battle.
TEST_F(LobbyTest, WhoHasLeftABattlePlaysOnWithAnotherDevice) {
    Seeker ann(*this, m_ann);
    ann.Ask();
    UntilHeard(ann, "Success");
    // While the battle holds her, a connection without the exit token is refused.
    EXPECT_THAT(Seeker(*this, m_ann).Take(), ElementsAre("NeedRelogin"));
    // Does what a host does when she leaves: it notes her account in the battle's folder.
    LeftBattle::Write(Of(1), m_ann.Info.ID);
    // The servers learn of the note only when they look into the folder, so this has to wait.
    Until([&] { return !Servers->Master->BattleOf(m_ann.Info.ID, ""); });
    // This time no token is given, and none is needed.
    Seeker again(*this, m_ann);
    EXPECT_EQ(again.Ask(), StartBattleAnswerType::Started);
}

TEST_F(LobbyTest, ABattleOfTheServersLastRunIsBookedWhenItEnds) {
    std::filesystem::create_directories(Of(9));
    // Stands for a host that still runs. It must exist before the new Battles looks at the folder,
    // which would otherwise seem to belong to a battle that has ended.
    std::optional<BattleAtWork> host(std::in_place, Of(9));
    const auto battles = base::Make<StandIn::Battles>(Servers->Realm, StandIn::Battles::Settings{.Folder = Battles()});
    const auto lobby = base::Make<StandIn::Lobby>(Servers->Realm, battles, StandIn::Lobby::Settings());
    Report(9, m_ann.Info.ID, 70);
    // No script runs for this battle, so the test copies the report itself. It must be there
    // before the host ends, since a battle that ends without a report pays nobody.
    std::filesystem::copy(Folder / "report", Of(9) / "report");
    host.reset();
    Until([&] { return !std::filesystem::exists(Of(9)); }); // while nobody searches for another battle
    Line village(*this, m_ann);
    village.Sync();
    EXPECT_EQ(*village.SilverWon, 70);
}

/// The machine was asleep, or its date was changed.
struct HoursLater final : ITimeController {
    using GameClock = BX::Core::SingletonManual<ITimeController>;
    // Replaces the clock of the whole process for as long as this object lives, and the destructor
    // puts the former one back.
    HoursLater() { GameClock::SetInstance(this); }
    ~HoursLater() override { GameClock::SetInstance(Before.Get()); }
    base::DateTime UtcNow() const override { return Before->UtcNow().AddHours(3); }
    // Initialised before the constructor's body runs, so it is the former clock. If it were read
    // after SetInstance, it would be this object, and UtcNow would call itself without end.
    const base::Ptr<ITimeController> Before = GameClock::Instance();
};

TEST_F(LobbyTest, ABattleGoesOnWhenTheClockJumps) {
    Seeker ann(*this, m_ann);
    ann.Ask();
    UntilHeard(ann, "Success");
    // From here on the game's time is three hours ahead, and goes on from there as the clock
    // beneath it advances.
    const HoursLater now;
    // Gives the servers 19 steps of the clock to notice the jump and, if they were wrong, to end
    // the battle.
    Until([ticks = 0]() mutable { return ++ticks == 20; });
    ASSERT_TRUE(std::filesystem::exists(Of(1))) << "it was ended";
    // The battle must not only exist but still be able to pay.
    EXPECT_EQ(PayOfReport(), 70);
}

TEST_F(LobbyTest, WhoHasLostHisPasswordLosesHisBattleToo) {
    // The thief has the same login as she, so both are one account to the servers.
    Seeker thief(*this, m_ann);
    thief.Ask();
    UntilHeard(thief, "Success");
    // The device to which her token belongs, as opposed to 0, which is no device.
    const int64_t hers = *Servers->Accounts->DeviceOf(m_ann.Info.ID, m_ann.Info.Token);
    for (const int64_t device : {int64_t(0), hers}) { // she has opened a link from an e-mail, or is in her village
        // The event is raised directly, without a change of the password. The servers must answer
        // it with a new key in the battle's folder, so that the host can stop accepting the one
        // that the thief has.
        Servers->Accounts->EventLoggedOut.SafeInvoke(m_ann.Info.ID, device);
        const auto key = NewBattleKey::Take(Of(1), m_ann.Info.ID);
        ASSERT_TRUE(key) << device;
        EXPECT_NE(*key, thief.Battle.SecretKey);
    }
}

TEST_F(LobbyTest, AReportMayWaitLongForRoomOnTheDisk) {
    Seeker ann(*this, m_ann);
    ann.Ask();
    UntilHeard(ann, "Success");
    // Marks the running battle from the host's side as decided, with its report still to come.
    // After this the servers must wait longer than they would for a host that is silent.
    const BattleAtWork host(Of(1));
    host.SetDecided();
    // The clock jumps by ten minutes at once, and the ticks after it give the servers the chance
    // to act on that.
    Pass(std::chrono::minutes(10));
    Until([ticks = 0]() mutable { return ++ticks == 20; });
    ASSERT_TRUE(std::filesystem::exists(Of(1))) << "it was ended";
    EXPECT_EQ(PayOfReport(), 70);
}

TEST_F(LobbyTest, WhoReadsWhatHeHasWonIsntAway) {
    Seeker ann(*this, m_ann);
    ann.Ask();
    UntilHeard(ann, "Success");
    // Reads the account anew at each call, since the servers change it in between.
    const auto card = [&] { return Servers->Players->Find(m_ann.Info.ID).value(); };
    // The file must exist before the report is written. Otherwise the script could copy the report
    // and end before anybody has read the result.
    base::WriteFile(Folder / "result", base::Bytes());
    Report(1, m_ann.Info.ID, 70);
    // Counts only the checks at which the report is in the battle's folder, and stops at the 21st.
    // This gives the servers about two seconds on the clock to book it while the host still runs.
    Until([&, booked = 0]() mutable { return std::filesystem::exists(Of(1) / "report") && ++booked > 20; });
    EXPECT_TRUE(card().IsInBattle);
    // Lets the script end, and with it the battle.
    std::filesystem::remove(Folder / "result");
    Until([&] { return !std::filesystem::exists(Of(1)); });
    // The servers need some ticks to note that the battle is over before the two minutes pass, and
    // some more afterwards to act on them.
    Until([ticks = 0]() mutable { return ++ticks == 20; });
    Pass(std::chrono::minutes(2));
    Until([ticks = 0]() mutable { return ++ticks == 20; });
    EXPECT_TRUE(card().IsInBattle) << "she is connected to nobody while she reads";
    // Now more than four minutes have passed since the battle's end, and she has connected to
    // nobody, so she must count as away.
    Pass(std::chrono::minutes(2));
    Until([&] { return !card().IsOnline; });
    // Her last time online must move on with the battle. The moment of her login, right after the
    // account was made, would be too early.
    EXPECT_GT(card().LastOnline, Servers->Accounts->Find(m_ann.Info.ID)->Info.CreateDate.AddSeconds(2)) << "her login";
}

TEST_F(LobbyTest, TheWeekHasItsOwnTeamsAndReward) {
    VillageWorld& world = *World::m_keepsClock.World;
    world.Adjust(&ZR_Core::Managers::BalanceManager::WeeklyBattleModsSettings, [](auto& weeks) {
        // The week's map has two players in a team, so four places and three bots. It is also an
        // arena for which her village is too low in other modes, so the week must ignore that
        // limit.
        weeks.WeeklyMaps = {{ArenaType::Nemeton, {{ZR_Core::BattleModType::PlayerCount, "2"}}}};
    });
    Seeker ann(*this, m_ann);
    EXPECT_EQ(ann.Ask({}, "Local", BattleMode::WeeklyMod), StartBattleAnswerType::Started);
    UntilHeard(ann, "Success");
    EXPECT_EQ(ann.Teams[0].Count(), 2);
    const BattleOrder order = BattleOrder::Read(Of(1));
    EXPECT_EQ(order.Bots.Count(), 3);
    // The host learns the week's arena and its rules from the order.
    EXPECT_EQ(order.Mods->ArenaType, ArenaType::Nemeton);

    // Each round ends the battle that the round before has started. After battle 1 the reward of
    // 1000 is there, and after battle 2 there must still be just this one.
    for (const int32_t battle : {1, 2}) { // the first victory of a day has a reward
        Report(battle, m_ann.Info.ID, 0, BattleMode::WeeklyMod);
        Until([&] { return !std::filesystem::exists(Of(battle)); });
        Line(*this, m_ann).Sync(); // the reward waits until she is in her village
        const auto bonuses = VillageOf(m_ann).Bonuses;
        ASSERT_EQ(bonuses.Count(), 1);
        EXPECT_EQ(bonuses[0].RewardCount(), 1000);
        ann.Take();
        // The script of the next battle would find the old report and end at once.
        std::filesystem::remove(Folder / "report");
        // Starts the battle for the next round; the one started in the last round is left running.
        ann.Ask({}, "Local", BattleMode::WeeklyMod);
        UntilHeard(ann, "Success");
    }
}

TEST_F(LobbyTest, WhoSpoilsABattleForOthersIsPunished) {
    Seeker ann(*this, m_ann), bob(*this, m_bob);
    // Brings both into one battle: she wants a certain arena, and he names none. Since two people
    // have to agree, both hear "teams" and not "ready teams".
    const auto gather = [&] {
        EXPECT_EQ(ann.Ask(), StartBattleAnswerType::Started);
        EXPECT_EQ(bob.Ask({}), StartBattleAnswerType::Started);
        UntilHeard(ann, "teams");
        UntilHeard(bob, "teams");
    };
    gather();
    ann.SayReady(true);
    bob.SayReady(false);
    // His refusal ends the attempt for her too, but only he has to wait before he searches again.
    UntilHeard(ann, "LeavePlayer");
    EXPECT_EQ(ann.Ask(), StartBattleAnswerType::Started);
    EXPECT_EQ(bob.Ask(), StartBattleAnswerType::PunishmentInProcess);
    const Line village(*this, m_bob);
    // The village must know the end of the punishment as well, not just the lobby.
    EXPECT_GT(village.Village->LobbyPunishmentTime, World::m_keepsClock.World->UtcNow());
    // If she stayed in the queue, she could get a battle with bots while the punishment passes.
    ann.Lobby.Send<CmdLeaveBattleQueueDesc>();

    // Just over a minute, after which he may search again.
    Pass(std::chrono::seconds(61));
    // Both have heard "teams" before, and the next gather would take the old word for the new one.
    ann.Take();
    bob.Take();
    gather();
    ann.SayReady(true);
    // This time he says nothing. When the time to answer runs out, silence is punished like a
    // refusal.
    UntilHeard(ann, "TimeLeft");
    EXPECT_EQ(bob.Ask(), StartBattleAnswerType::PunishmentInProcess);

    Pass(std::chrono::seconds(61));
    ann.Take();
    bob.Take();
    gather();
    ann.SayReady(true);
    bob.SayReady(true);
    UntilHeard(bob, "Success");
    // Both go to the same battle, but a key belongs to one player.
    EXPECT_NE(ann.Battle.SecretKey, bob.Battle.SecretKey);
}

TEST_F(LobbyTest, WhoChangesHisMindInTheLastMomentIsFree) {
    Seeker bob(*this, m_bob);
    bob.Ask();
    // His battle takes one of the two places, so her cancelled battles all need the other.
    UntilHeard(bob, "Success");
    Seeker ann(*this, m_ann);
    // She changes her mind each time when the teams are ready and a host is about to start. In
    // rounds 0, 2 and 4 she leaves the queue, in the others she just asks again. If one of these
    // battles kept its place, her last search would find no room.
    for (int i = 0; i < 6; ++i) { // there is space for one more battle
        ann.Ask();
        UntilHeard(ann, "all are ready");
        ann.Take();
        if (i % 2 == 0) ann.Lobby.Send<CmdLeaveBattleQueueDesc>(); // or she just starts another search
    }
    ann.Lobby.Send<CmdLeaveBattleQueueDesc>();
    ann.Lobby.Sync(); // otherwise her next connection could be faster
    Seeker again(*this, m_ann);
    EXPECT_EQ(again.Ask(), StartBattleAnswerType::Started);
    UntilHeard(again, "Success"); // and no messages of the first battle
    // The whole list is compared, so a late message of a cancelled battle would show.
    EXPECT_THAT(again.Take(), ElementsAre("ready teams", "all are ready", "Success"));
    // Of all the battles that she has asked for, the last one counts.
    EXPECT_EQ(Servers->Master->BattleOf(m_ann.Info.ID, "")->SecretKey, again.Battle.SecretKey);
    // She has a battle to go to but searches once more, which must give her a new one.
    EXPECT_EQ(again.Ask(), StartBattleAnswerType::Started) << "instead of going there";
    UntilHeard(again, "Success");
    ASSERT_TRUE(Servers->Master->BattleOf(m_bob.Info.ID, "")) << "he had no part in it";
}

TEST_F(LobbyTest, AGroupFightsOnOneSide) {
    Line anns(*this, m_ann), bobs(*this, m_bob);
    const auto cid = Join("Cid");
    std::vector<std::string> heard;
    // Both connections write into one list, so two entries mean that each member has heard the
    // news.
    for (Line* line : {&anns, &bobs}) {
        line->IgnoreTheRest();
        line->On<CmdBattleGroupReadyForBattleDesc>([&](auto& news) { heard.push_back(base::EnumText(news.State)); });
    }
    const int32_t group =
        anns.Await<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})->BattleGroup.BattleGroupID;
    // Joins a group by invitation, in this order.
    Servers->Realm->Groups->Invite(m_ann.Info.ID, m_bob.Info.ID);
    Servers->Realm->Groups->Join(m_bob.Info.ID, group);
    // Makes the whole group ready and empties the list. It has to be called again after each
    // attempt, because an attempt uses up the readiness whether or not it succeeds.
    const auto getReady = [&] {
        for (Line* line : {&anns, &bobs})
            line->Send<CmdPlayerReadyForBattleInBattleGroupDesc>([&](auto& wish) {
                wish.BattleGroupID = group;
                wish.IsReady = BattleGroupPlayerReadyState::Ready;
            });
        RunUntil([&] { return heard.size() == 2; });
        EXPECT_THAT(std::exchange(heard, {}), ElementsAre("Ready", "Ready"));
    };
    getReady();
    Seeker ann(*this, m_ann), other(*this, cid);
    // Groups can't fight rated battles. The refusal ends their readiness, which both hear.
    EXPECT_EQ(ann.Ask({}, "Local", BattleMode::Rating),
              StartBattleAnswerType::InvalidPlayerCountForSelectedArenaSubTypes);
    RunUntil([&] { return heard.size() == 2; });
    heard.clear();
    getReady();
    // She alone enters the lobby. The search begins but waits for the other member until the time
    // is over, and then both are told who was missing.
    ann.Ask();
    UntilHeard(ann, "TimeLeft"); // Bob doesn't join
    RunUntil([&] { return heard.size() == 2; });
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("SomeoneConnectTimeout", "SomeoneConnectTimeout"));

    getReady();
    // With enough battles behind them they aren't new any more, so that trophies of 0 in the teams
    // are due to the group and not hidden by what beginners get.
    for (const auto* player : {&m_ann, &m_bob, &cid})
        Servers->Realm->Villages->In(player->Info.ID, [](HostVillage& village) { // new players get some in each battle
            village.VillageController->AddPlayerStatistics(StatisticsActionType::TotalBattles, 100);
        });
    Seeker bob(*this, m_bob);
    // Each Take comes before the search, so that "teams" can only be the news of this attempt.
    const auto gather = [&] {
        for (Seeker* seeker : {&other, &bob, &ann}) {
            seeker->Take();
            EXPECT_EQ(seeker->Ask(), StartBattleAnswerType::Started);
        }
        UntilHeard(ann, "teams");
    };
    gather();
    // A stranger's refusal ends the battle, though the group has done nothing wrong.
    other.SayReady(false);
    RunUntil([&] { return heard.size() == 2; });
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("StartBattle", "StartBattle"))
        << "their games would stop, and one of them before the lobby says that they go on";
    // The stranger has to wait out the punishment before all three can meet again.
    Pass(std::chrono::seconds(61));
    getReady();
    gather();
    for (Seeker* seeker : {&other, &bob, &ann}) seeker->SayReady(true);
    for (const Seeker* seeker : {&other, &bob, &ann}) UntilHeard(*seeker, "Success");
    // None of the earlier attempts has reached a host, so this is still battle 1.
    const BattleOrder order = BattleOrder::Read(Of(1));
    std::map<int32_t, TeamType> sides;
    for (const auto& player : order.Players) {
        sides[player.SessionInfo->AccountID] = player.SessionInfo->TeamUID;
        // The group's ID must be on its two members and not on the stranger, so both sides of the
        // comparison are true or both false.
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
    // The battle has used up the readiness, and for another one they must agree again.
    EXPECT_FALSE(Servers->Realm->Groups->Find(group)->Desc.ReadyForBattle);
}

TEST_F(LobbyTest, TheRegionsPeopleFightBesideWhomTheyCameWith) {
    Line anns(*this, m_ann);
    bool isReady = false;
    anns.On<CmdBattleGroupReadyForBattleDesc>(
        [&](auto& news) { isReady = news.State == BattleGroupReadyState::Ready; });
    anns.IgnoreTheRest();
    BattleGroups& groups = *Servers->Realm->Groups;
    const int32_t id =
        anns.Await<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})->BattleGroup.BattleGroupID;
    // Any bot of the region will do, as it has an account like a player.
    const int32_t bot = Servers->Players->Bots()[3].AccountId;
    groups.Invite(m_ann.Info.ID, bot);
    groups.Join(bot, id);
    // A bot can join but not lead, since it can't begin a search.
    EXPECT_FALSE(groups.SetLeader(m_ann.Info.ID, bot));
    // Only she says that she is ready. The bot has no client that could, so the group must become
    // ready without its word.
    anns.Send<CmdPlayerReadyForBattleInBattleGroupDesc>([&](auto& wish) {
        wish.BattleGroupID = id;
        wish.IsReady = BattleGroupPlayerReadyState::Ready;
    });
    RunUntil([&] { return isReady; });
    Seeker ann(*this, m_ann);
    EXPECT_EQ(ann.Ask(), StartBattleAnswerType::Started);
    UntilHeard(ann, "Success");
    const auto has = [](const auto& team, int32_t account) {
        return team.Exists([=](const auto& client) { return client.PlayerDesc->AccountID == account; });
    };
    for (const auto& team : ann.Teams) {
        EXPECT_EQ(team.Count(), 3);
        // In her team both are found, in the other one neither, so the two answers must agree in
        // each.
        EXPECT_EQ(has(team, bot), has(team, m_ann.Info.ID));
    }
    // The bot she came with is one of the five and takes no extra place.
    EXPECT_EQ(BattleOrder::Read(Of(1)).Bots.Count(), 5);
    EXPECT_FALSE(groups.Find(id)->Desc.ReadyForBattle);
    Servers->Realm->Companions->Leave(m_ann.Info.ID);
    EXPECT_FALSE(groups.Find(id)) << "nobody is left who could lead it";
}

TEST_F(LobbyTest, WhoeverIsLeftOfAGroupFightsAlone) {
    Line anns(*this, m_ann), bobs(*this, m_bob);
    std::vector<std::string> heard;
    anns.On<CmdLeaveBattleGroupSpecificAccountDesc>([&](auto&) { heard.push_back("left"); });
    anns.On<CmdBattleGroupReadyForBattleDesc>([&](auto& news) { heard.push_back(base::EnumText(news.State)); });
    for (Line* line : {&anns, &bobs}) line->IgnoreTheRest();
    const int32_t group =
        anns.Await<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})->BattleGroup.BattleGroupID;
    Servers->Realm->Groups->Invite(m_ann.Info.ID, m_bob.Info.ID);
    Servers->Realm->Groups->Join(m_bob.Info.ID, group);
    anns.Send<CmdPlayerReadyForBattleInBattleGroupDesc>([&](auto& wish) {
        wish.BattleGroupID = group;
        wish.IsReady = BattleGroupPlayerReadyState::Ready;
    });
    // Her word must have reached the group before he leaves, or the news could come in another
    // order.
    RunUntil([&] { return Servers->Realm->Groups->Find(group)->Desc.Players[m_ann.Info.ID].ReadyForBattle; });
    bobs.Await<CmdLeaveBattleGroupAnswerDesc, CmdLeaveBattleGroupDesc>([](auto&) {});
    RunUntil([&] { return heard.size() == 2; });
    // He was the only one who wasn't ready. When he is gone, those who are left are all ready, so
    // she hears this without doing anything again.
    EXPECT_THAT(heard, ElementsAre("left", "Ready"));
    Seeker ann(*this, m_ann);
    EXPECT_EQ(ann.Ask(), StartBattleAnswerType::Started);
}

TEST_F(LobbyTest, WhoClosesHisGameHoldsUpNobody) {
    // Held in an optional, so that reset closes the connection as a closed game would.
    std::optional<Line> anns(std::in_place, *this, m_ann);
    Line bobs(*this, m_bob);
    for (Line* line : {&*anns, &bobs}) line->IgnoreTheRest();
    const int32_t id =
        anns->Await<CmdCreateBattleGroupAnswerDesc, CmdCreateBattleGroupDesc>([](auto&) {})->BattleGroup.BattleGroupID;
    Servers->Realm->Groups->Invite(m_ann.Info.ID, m_bob.Info.ID);
    Servers->Realm->Groups->Join(m_bob.Info.ID, id);
    // Asks the servers at each call. If the group is gone, the result is an empty one, and the
    // checks fail instead of reading nothing.
    const auto group = [&] { return Servers->Realm->Groups->Find(id).value_or(BattleGroup()).Desc; };
    anns.reset();
    // The lead passes to him when her connection ends, but she stays a member.
    RunUntil([&] { return group().AdminPlayerID == m_bob.Info.ID; });
    bobs.Send<CmdPlayerReadyForBattleInBattleGroupDesc>([&](auto& wish) {
        wish.BattleGroupID = id;
        wish.IsReady = BattleGroupPlayerReadyState::Ready;
    });
    // She is away and can't answer, so his word alone makes the group ready.
    RunUntil([&] { return group().ReadyForBattle; });
    Seeker bob(*this, m_bob);
    EXPECT_EQ(bob.Ask(), StartBattleAnswerType::Started);

    std::optional<Line> again(std::in_place, *this, m_ann);
    // She gets her place back but not the lead.
    EXPECT_EQ(again->Village->BattleGroup.AdminPlayerID, m_bob.Info.ID);
    EXPECT_TRUE(again->Village->BattleGroup.Players.ContainsKey(m_ann.Info.ID)) << "she has her place";
    Seeker ann(*this, m_ann);
    // The group is already in a search that began without her, so she can neither join it nor
    // begin another.
    EXPECT_EQ(ann.Ask(), StartBattleAnswerType::NotStarted) << "this time he goes alone";
    again.reset();
    // The servers notice a closed connection with a delay, and the next check is about the time
    // after it.
    RunUntil([&] { return !Servers->Realm->Clients->IsHere(m_ann.Info.ID); });
    EXPECT_TRUE(group().ReadyForBattle);
    // Called directly, so that no hour has to pass. His search must survive that she leaves the
    // group altogether.
    Servers->Realm->Companions->Leave(m_ann.Info.ID); // she has been away for an hour
    EXPECT_TRUE(group().ReadyForBattle);
    UntilHeard(bob, "Success");
}

TEST_F(LobbyTest, ABattleWithoutAHostIsNone) {
    WriteProgram("echo There is no room.\n");
    Seeker ann(*this, m_ann);
    ann.Ask();
    // The script's line is no address, so the servers can't send anybody there.
    UntilHeard(ann, "HostNotFound");
    EXPECT_EQ(ann.Ask(), StartBattleAnswerType::Started);
    // A battle that is killed pays nobody, and releases its players.
    WriteProgram("echo rudp://127.0.0.1:4321/\nsleep 0.5\n");
    // The address is enough for a success. Half a second later the script ends without a report.
    UntilHeard(ann, "Success");
    Until([&] { return !Servers->Master->BattleOf(m_ann.Info.ID, ""); });
    Until([&] { return std::filesystem::is_empty(Battles()); });
}

}
}
