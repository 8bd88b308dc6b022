/*
 * Runs a battle host in the test process while players join it from processes of their own, and
 * checks that they see the same battle as the host. StartHost() has to come before StartPlayer(),
 * which passes the host's port on to the new process. From then on, RunUntil() drives the host,
 * and between its calls the battle stands still. Commands reach the players as messages, and their
 * answers come back as files in a shared folder, which the tests poll for inside RunUntil().
 */
#include "AnotherProcess.h"
#include "EnvironmentNumber.h"
#include "UnhandledErrors.h"
#include "app/Program.h"
#include "base/File.h"
#include "battlehost/HostManager.h"
#include "battlehost/TestSetup.h"
#include "client/battle/BattleState.h"
#include "client/battle/BattleTrack.h"
#include "client/battle/FramePacer.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/IMainManager.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/kinds/MultiHits.h"
#include "net/core/Uri.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/services/VoiceCommands.h"

#include <signal.h>
#include <sys/wait.h>

namespace ZR_MultiplayerCore {
namespace {

// Compares the times in both states pair by pair, leaving out those near the present. With a host
// time of 100, the pair 95 and 0 is zeroed on both sides, because 95 > 90, while 80 and 85 are
// compared and pass, being 5 s apart. Pointwise also fails if one side has more times than the
// other.
void CompareTimes(CmdStartGameDesc& host, CmdStartGameDesc& client) {
    constexpr float MaxDelay = 10; // a lost message delays the following ones, and a busy machine delays everything
    std::vector<float> hostTimes, clientTimes;
    ForEachTime(host, [&](float time) { hostTimes.push_back(time); });
    ForEachTime(client, [&](float time) { clientTimes.push_back(time); });
    // The host or the client may not know the latest events yet.
    for (size_t i = 0; i < std::min(hostTimes.size(), clientTimes.size()); ++i)
        if (std::max(hostTimes[i], clientTimes[i]) > host.CurrentBattleTime - MaxDelay)
            hostTimes[i] = clientTimes[i] = 0;
    EXPECT_THAT(clientTimes, testing::Pointwise(testing::FloatNear(MaxDelay), hostTimes));
    EXPECT_GT(client.CurrentBattleTime, host.CurrentBattleTime); // the host's state is saved first
}

/// The bearer of Thor's hammer gets points all the time, and the client's state is a little later.
void CompareHammerPoints(CmdStartGameDesc& host, CmdStartGameDesc& client) {
    constexpr float PointsPerSecond = 3, PointsAtOnce = 6;
    // A client state that is 2 s later may be up to 6 + 3 * 2 = 12 points ahead, but not a single
    // point behind. The cast drops fractions: 1.5 s allow 10 points.
    const auto maxDifference =
        int32_t(PointsAtOnce + PointsPerSecond * (client.CurrentBattleTime - host.CurrentBattleTime));
    for (int32_t i = 0; i < std::min(host.ScoreInfo.Count(), client.ScoreInfo.Count()); ++i) {
        int32_t& hostPoints = host.ScoreInfo[i].Scores[ActionType::ThorHammerOwnership];
        int32_t& clientPoints = client.ScoreInfo[i].Scores[ActionType::ThorHammerOwnership];
        EXPECT_THAT(clientPoints - hostPoints, testing::AllOf(testing::Ge(0), testing::Le(maxDifference)));
        // Zeroed through the references in both states, so that FindDifferences() doesn't report
        // again what was accepted here.
        hostPoints = clientPoints = 0;
    }
}

/// A battle host in this process. Its players run in their own processes, with a bad network: see RemotePlayer.
struct HostedBattleTest : testing::Test {
    // Kills all players first and reaps them afterwards, because WaitForExit() erases entries and
    // would break a loop over the map. SIGKILL also ends a process that a test has stopped. Host
    // is still empty if a test failed before StartHost().
    ~HostedBattleTest() override {
        for (const auto& [account, player] : PlayerProcesses) kill(player, SIGKILL);
        while (!PlayerProcesses.empty()) WaitForExit(PlayerProcesses.begin()->first);
        // The host only notices the disconnections while the clock runs.
        if (Host) RunUntil(30, [&] { return !Host->IsAnyPlayerConnected(); });
    }
    // Loads the balance first, so that both the setup and the host are made with it. The players
    // get the accounts from 20001 on.
    void StartHost(int32_t playerCount) {
        ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                           engine::Folders::Content / "balance");
        Host.emplace(MakeTestSetup(playerCount), *Program.Application);
    }
    // Starts a player's process, or starts it again after WaitForExit() or Kill(). While the old
    // process is still in the map, its ID would be overwritten and nobody could wait for it any
    // more. Account 20003 is number 3 and gets the key "in 3". The speed is passed on, so that the
    // clocks of both processes run equally fast.
    void StartPlayer(int32_t account) {
        const std::string number = std::to_string(account - 20000); // the player's, in MakeTestSetup
        const std::vector<std::string> variables = {"BATTLE_PORT=" +
                                                        std::to_string(BX::Network::Uri::Parse(Host->Url()).Port),
                                                    "BATTLE_KEY=in " + number,
                                                    "BATTLE_ACCOUNT=" + std::to_string(account),
                                                    "BATTLE_FOLDER=" + Folder.Path,
                                                    "BATTLE_SPEED=" + std::to_string(Speed),
                                                    "GTEST_TOTAL_SHARDS=1", // not sharded, even if this process is
                                                    "GTEST_SHARD_INDEX=0"};
        PlayerProcesses[account] = StartTestProcess("RemotePlayer.*", variables);
    }
    // Returns the raw status of waitpid(): 0 means that the process ended by itself with exit code
    // 0, while a kill or a failed test gives another value. This blocks without running host
    // frames, so the player must be able to end without further help from the host.
    int WaitForExit(int32_t account) {
        int status = 0;
        waitpid(PlayerProcesses.at(account), &status, 0);
        PlayerProcesses.erase(account);
        return status;
    }
    // The player has no chance to say goodbye, so the host still counts it as connected for a
    // while. Callers wait for !IsPlaying() before they go on.
    void Kill(int32_t account) {
        kill(PlayerProcesses.at(account), SIGKILL);
        WaitForExit(account);
    }
    // Runs host frames until the condition holds, and returns false after the given time or once
    // an unhandled error has turned up. The condition is checked before each frame, so one that
    // already holds costs no time. The seconds are those of the clock: at a speed of 4, 30 of them
    // take 7.5 real seconds. With a condition that is false, it simply waits.
    template <class F> bool RunUntil(double seconds, F condition) {
        for (const double end = Time.Clock.Elapsed().TotalSeconds() + seconds;
             Time.Clock.Elapsed().TotalSeconds() < end && Errors.empty();) {
            if (condition()) return true;
            Host->Frame(Time.WaitForFrame());
            // Only frames of the running battle are recorded. For client frames more than half a
            // second away from them, TrackDifferences gets an empty path and notes no position
            // error.
            if (Host->Battle().SessionState() == BattleSessionState::Battle) HostTrack.Add();
        }
        return false;
    }
    /// Returns null if the player has no hero in the battle.
    base::Ptr<CharacterHuman> FindHeroOf(int32_t account) const {
        // Looked up anew on each call, since a dead hero is followed by another one. The account
        // must belong to the battle.
        const uint32_t uid = Host->Battle().GetSessionInfoPlayerByAccount(account)->CharacterUID();
        return Host->Battle().BattleController->CharacterManager->TryGetCharacterHuman(uid);
    }
    // Waits for a living hero, as the player may be between two of them. A failed ASSERT_TRUE only
    // leaves this method: then no hit is dealt, and the calling test goes on.
    void KillHeroOf(int32_t account) {
        ASSERT_TRUE(RunUntil(100, [&] { return FindHeroOf(account) && !FindHeroOf(account)->Dead(); }));
        PunchInfo punch;
        punch.m_damageDone = 1e6f;
        FindHeroOf(account)->CallEventMPTakeHit(punch);
    }
    // This is the host's view: after a kill or a restart, it stays true until the host notices.
    bool IsPlaying(int32_t account) const {
        return Host->Clients().Find(account)->Stage == BattleClients::Stage::Playing;
    }
    /// Sends a command to a RemotePlayer, in a message that is otherwise used for the voice chat.
    void SendCommand(int32_t account, std::string text) {
        const auto message = CmdDesc::Get<CmdVivoxLoginTokenAnswerDesc>();
        message->Token = std::move(text);
        Host->Clients().SendToPlayer(account, message);
    }

    /// Compares each player's state of the battle with the host's, once a second.
    void CompareStates(int seconds) {
        // A round takes longer than a second, because CompareState() lets the battle run on while
        // it waits for each player's file. Players who are still loading are skipped. The names
        // count up through the whole test, so the file of an earlier round can't end a later wait,
        // and no name equals a command such as "restart".
        for (; seconds > 0; --seconds) {
            RunUntil(1, [] { return false; });
            for (const auto& [account, player] : PlayerProcesses)
                if (IsPlaying(account)) CompareState(account, std::to_string(++StateCount));
        }
    }
    void CompareState(int32_t account, const std::string& name) {
        const auto state = CmdDesc::Get<CmdStartGameDesc>();
        state->Populate(account);
        // Frozen as bytes before the next frame changes the battle. The client's state is read
        // from bytes too, so the format affects both sides in the same way.
        const base::Bytes bytes = Serialize(*state);
        const auto scores = CmdDesc::Get<CmdSyncTeamScoresDesc>(); // the host only sends them now and then
        scores->Team1Score = state->Team1Score;
        scores->Team2Score = state->Team2Score;
        scores->AccountScores = state->AccountScores;
        // Sent before the command, so that the client has these scores when it saves its state.
        Host->Clients().SendToPlayer(account, scores);
        SendCommand(account, name); // the client saves its state under this name
        // For the name 7 and the account 20001, this is "7-20001".
        const std::string path = Folder / (name + "-" + std::to_string(account));
        ASSERT_TRUE(RunUntil(100, [&] { return std::filesystem::exists(path); })) << account;
        const auto host = Deserialize<CmdStartGameDesc>(bytes),
                   client = Deserialize<CmdStartGameDesc>(base::ReadFile(path));
        // The tolerant comparisons come before the general one at the end, because
        // CompareHammerPoints() zeroes the points that it has accepted.
        CompareTimes(*host, *client);
        CompareHammerPoints(*host, *client);
        RemoveUnstableValues(*host);
        RemoveUnstableValues(*client);
        RemoveLocalValues(*host);
        RemoveLocalValues(*client);
        for (const auto& side : {host, client})
            for (auto& human : side->CharactersSyncData) human.Position = {}; // compared by TrackDifferences
        EXPECT_THAT(FindDifferences(*host, *client, 0.5), testing::IsEmpty()) << name << " of " << account;
    }
    /// Returns the messages that a player was shown, and their time in the battle.
    std::vector<std::pair<std::string, float>> ReadNews(int32_t account) const {
        // Can be polled while the player is still writing: a missing file gives an empty list, and
        // a last message without its time is left out. Each message must be a single word, as >>
        // stops at spaces.
        std::vector<std::pair<std::string, float>> news;
        std::ifstream file(Folder / ("news-" + std::to_string(account)));
        std::string text;
        for (float time = 0; file >> text >> time;) news.emplace_back(text, time);
        return news;
    }

    const double Speed = ::EnvironmentNumber("SPEED", 1);
    int StateCount = 0;
    BattleTrack HostTrack;
    TrackDifferences ViewDifferences;
    TempFolder Folder;
    // Initialized from Speed, which therefore has to be declared before it.
    FramePacer Time{Speed};
    ::Program<PlainLauncher> Program;
    UnhandledErrors Errors;
    // Declared after Program, and so destroyed before it, because the host was given its
    // application.
    std::optional<HostManager> Host;
    std::map<int32_t, pid_t> PlayerProcesses; // by account
};

// Takes the players through a late join, a restart, a killed process that comes back, and the
// death of a hero, and compares the states after these steps. Then the battle is ended, and the
// files that the players left behind are checked.
TEST_F(HostedBattleTest, IsTheSameForAllPlayersWhoJoinAndLeave) {
    constexpr int32_t Ann = 20001, Bob = 20002, Eve = 20003;
    StartHost(3);
    StartPlayer(Ann);
    StartPlayer(Bob);
    ASSERT_TRUE(RunUntil(300, [&] { return IsPlaying(Ann) && IsPlaying(Bob); }));
    ASSERT_TRUE(RunUntil(30, [&] { return Host->Battle().SessionState() == BattleSessionState::Battle; }));
    RunUntil(2, [] { return false; });
    CompareStates(5);
    StartPlayer(Eve); // joins late
    SendCommand(Ann, "restart");
    // The old connection has to be gone first. Otherwise, the next wait could take Ann's stage
    // from before the restart for that of the new connection. The same holds for Bob below.
    ASSERT_TRUE(RunUntil(30, [&] { return !IsPlaying(Ann); }));
    ASSERT_TRUE(RunUntil(300, [&] { return IsPlaying(Ann) && IsPlaying(Eve); }));
    CompareStates(5);
    Kill(Bob);
    ASSERT_TRUE(RunUntil(30, [&] { return !IsPlaying(Bob); }));
    StartPlayer(Bob);
    ASSERT_TRUE(RunUntil(300, [&] { return IsPlaying(Bob); }));
    // If Ann had no living hero left, KillHeroOf() would wait in vain for 100 s and fail.
    const bool haveAllFallen =
        Host->Battle().BattleController->DrakarManager->GetCharacterDrakar(Ann)->IsAllCharactersDead();
    if (!haveAllFallen) KillHeroOf(Ann);
    CompareStates(12); // usually long enough for the player's next hero to spawn

    Host->Battle().SessionController->SetTeamWin(TeamType::Team2, BattleEndReason::TeamSurrendered);
    ASSERT_TRUE(RunUntil(30, [&] { return Host->IsOver(); }));
    // Gives the players time to receive the end of the battle, because WaitForExit() runs no more
    // host frames.
    RunUntil(5, [] { return false; });
    for (const int32_t account : {Ann, Bob, Eve}) {
        EXPECT_EQ(WaitForExit(account), 0);
        // Read after the process has ended, so the file is complete.
        const auto end = Deserialize<CmdStartGameDesc>(base::ReadFile(Folder / ("end-" + std::to_string(account))));
        EXPECT_EQ(end->Team1Score, Host->Report()->Result.Team1TotalScore);
        EXPECT_EQ(end->Team2Score, Host->Report()->Result.Team2TotalScore);
        EXPECT_FALSE(end->Team1Won);
        EXPECT_TRUE(end->Team2Won);
    }
    // Checks the time of each such message that exists. A player who wasn't shown one passes.
    for (const int32_t account : {Ann, Bob, Eve})
        for (const auto& [text, time] : ReadNews(account))
            if (text == "BattleStarted") EXPECT_LT(time, 6) << account << " was told too late that the battle started";
    for (const int32_t account : {Ann, Bob}) // both were there at the start
        EXPECT_THAT(ReadNews(account), testing::Contains(testing::Key(std::string("welcome")))) << account;
    // A player may leave any number of tracks. Their differences add up in ViewDifferences, so the
    // limits below apply to all players together.
    for (const auto& file : std::filesystem::directory_iterator(Folder.Path))
        if (file.path().filename().string().starts_with("track"))
            ViewDifferences.Add(HostTrack, BattleTrack::Read(file.path()));
    // Of 1001 sorted values, the 99th percentile is the one at index 1000 * 99 / 100 = 990, so the
    // ten largest don't count.
    std::printf("errors: runners %.2f m, all %.2f m, own %.2f m; wrong targets %.2f %%, gliding %.2f %%, "
                "running in place %.2f %%\n",
                TrackDifferences::Percentile(ViewDifferences.RunnerPositionErrors, 99),
                TrackDifferences::Percentile(ViewDifferences.PositionErrors, 99.9),
                TrackDifferences::Percentile(ViewDifferences.OwnPositionErrors, 95),
                ViewDifferences.PercentOfFrames(ViewDifferences.WrongTargetFrames),
                ViewDifferences.PercentOfFrames(ViewDifferences.GlidingFrames),
                ViewDifferences.PercentOfFrames(ViewDifferences.RunningInPlaceFrames));
    // If a message is lost while a character turns, the client shows it running straight on until the next message.
    EXPECT_LT(TrackDifferences::Percentile(ViewDifferences.RunnerPositionErrors, 99), 1);
    EXPECT_LT(TrackDifferences::Percentile(ViewDifferences.PositionErrors, 99.9), 5);
    EXPECT_LT(TrackDifferences::Percentile(ViewDifferences.OwnPositionErrors, 95), 1.5);
    // Counted per character and frame: 3 wrong targets among 200 compared positions are 1.5 % and
    // pass.
    EXPECT_LT(ViewDifferences.PercentOfFrames(ViewDifferences.WrongTargetFrames), 2);
    EXPECT_LT(ViewDifferences.PercentOfFrames(ViewDifferences.GlidingFrames), 0.5);
    EXPECT_LT(ViewDifferences.PercentOfFrames(ViewDifferences.RunningInPlaceFrames), 0.5);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostedBattleTest, ReturningPlayersSeeThatATeamSurrenders) {
    constexpr int32_t Ann = 20001, Bob = 20002; // enemies
    StartHost(2);
    StartPlayer(Ann);
    StartPlayer(Bob);
    ASSERT_TRUE(RunUntil(300, [&] { return IsPlaying(Ann) && IsPlaying(Bob); }));
    SendCommand(Ann, "restart");
    // Waits for the loading stage and not just for the disconnection, so that the surrender
    // happens while Ann is coming back.
    ASSERT_TRUE(RunUntil(30, [&] { return Host->Clients().Find(Ann)->Stage == BattleClients::Stage::Loading; }));
    SessionController& sessionController = *Host->Battle().SessionController;
    sessionController.SetCharacterSurrender(Bob, true); // the bots of this player's team surrender too
    ASSERT_TRUE(RunUntil(300, [&] { return IsPlaying(Ann); }));
    ASSERT_TRUE(RunUntil(5, [&] { return bool(sessionController.TeamToSurrender); }));
    // Ann was away when Bob surrendered, so the message can't stem from before the restart.
    EXPECT_TRUE(RunUntil(10, [&] {
        return std::ranges::any_of(ReadNews(Ann),
                                   [](const auto& news) { return news.first == "TeamSubmittedToSurrender"; });
    }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// While a client hangs, it can't receive the host's disconnect message, but it must notice the disconnection soon
/// afterwards.
TEST_F(HostedBattleTest, AGameThatHungNoticesItsDisconnection) {
    constexpr int32_t Ann = 20001;
    StartHost(1);
    StartPlayer(Ann);
    ASSERT_TRUE(RunUntil(300, [&] { return IsPlaying(Ann); }));
    RunUntil(3, [] { return false; });
    // SIGSTOP freezes the process but leaves its connection open, so all that the host notices is
    // silence.
    kill(PlayerProcesses.at(Ann), SIGSTOP);
    ASSERT_TRUE(RunUntil(30, [&] { return !IsPlaying(Ann); }));
    RunUntil(15, [] { return false; });
    kill(PlayerProcesses.at(Ann), SIGCONT);
    const std::string lostFile = Folder / "lost-20001";
    // A file that is there already would make the next check meaningless.
    EXPECT_FALSE(std::filesystem::exists(lostFile));
    EXPECT_TRUE(RunUntil(7, [&] { return std::filesystem::exists(lostFile); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostedBattleTest, AStrikePressedDuringOrRightAfterAnAbilityFollowsIt) {
    constexpr int32_t Ann = 20001;
    StartHost(1);
    StartPlayer(Ann);
    ASSERT_TRUE(RunUntil(300, [&] { return IsPlaying(Ann); }));
    // Looks at the hero on the host, so a strike counts once the player's input has arrived there.
    // Between two heroes there is none, which counts as not striking.
    const auto isStriking = [&] {
        const auto hero = FindHeroOf(Ann);
        return hero && hero->Locomotion().GetCurComboTaskAction() == CharacterAction::Attack2;
    };
    for (const char* command : {"strike after abilities", "strike during abilities"}) {
        SendCommand(Ann, command); // the player presses Attack2 at no other time
        EXPECT_TRUE(RunUntil(60, isStriking)) << command;
        // The first strike has to end, or it would be taken for the answer to the second command.
        RunUntil(5, [&] { return !isStriking(); });
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// Otherwise, the winners would go on whirling or ramming instead of cheering.
TEST_F(HostedBattleTest, LongAttacksEndForAllPlayersOnceTheBattleIsDecided) {
    constexpr int32_t Ann = 20001;
    StartHost(1);
    StartPlayer(Ann);
    ASSERT_TRUE(RunUntil(300, [&] { return IsPlaying(Ann); }));
    // Looks through the effects of all characters, including those of bots, for an attack whose
    // loop has begun and that isn't finished. Effects of other kinds fail the cast and are
    // ignored.
    const auto isAnyoneWhirlingOrRamming = [&] {
        return Host->Battle().BattleController->CharacterEffectManager->Objects.Exists([](const auto& effect) {
            const auto* attacks = dynamic_cast<const CharacterEffectThreeHitWithLoop*>(effect.Get());
            return attacks && attacks->LoopAttackTask() && !attacks->Finished();
        });
    };
    // The test gives no command for this, but waits until some character begins such an attack by
    // itself.
    ASSERT_TRUE(RunUntil(120, isAnyoneWhirlingOrRamming));
    Host->Battle().SessionController->SetTeamWin(TeamType::Team1, BattleEndReason::AllDrakarsDead);
    RunUntil(0.5, [] { return false; });
    EXPECT_FALSE(isAnyoneWhirlingOrRamming());
    // The check above covers the host, and this one covers what Ann's client made of it.
    CompareStates(1);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostedBattleTest, CanBeLeftForGood) {
    constexpr int32_t Ann = 20001, Bob = 20002;
    StartHost(2);
    StartPlayer(Ann);
    StartPlayer(Bob);
    ASSERT_TRUE(RunUntil(300, [&] { return IsPlaying(Ann) && IsPlaying(Bob); }));
    RunUntil(5, [] { return false; });
    SendCommand(Bob, "leave");
    const std::string leftFile = Folder / "left-20002";
    ASSERT_TRUE(RunUntil(30, [&] { return std::filesystem::exists(leftFile); }));
    EXPECT_EQ(base::ReadTextFile(leftFile), "out 2"); // Bob's exit key: see MakeTestSetup
    EXPECT_EQ(WaitForExit(Bob), 0);
    EXPECT_TRUE(IsLeft(Session().GetSessionInfoPlayerByAccount(Bob)->CurrentState()));
    // WaitForExit() has removed Bob from the map, so just Ann's state is compared.
    CompareStates(3); // the other player continues
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
