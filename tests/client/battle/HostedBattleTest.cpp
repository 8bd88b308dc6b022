#include "Wish.h"
#include "app/Program.h"
#include "base/File.h"
#include "base/Unhandled.h"
#include "battlehost/HostManager.h"
#include "battlehost/TestOrder.h"
#include "client/battle/BattleState.h"
#include "client/battle/Pace.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/IMainManager.h"
#include "game/characters/CharacterManager.h"
#include "net/core/Uri.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/services/VoiceCommands.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

namespace ZR_MultiplayerCore {
namespace {

/// Without what each program counts or plays for itself.
void TidyMore(CmdStartGameDesc& state) {
    Tidy(state);
    state.StartBattleTime = 0;
    for (auto& human : state.CharactersSyncData) {
        if (human.ControlType == CharacterControlType::LocalPlayer)
            human.ControlType = CharacterControlType::RemotePlayer;
        human.ComboActionCurrentTime = 0;
        human.ActiveActions.Clear();
        human.AppliedComboActions.Clear();
    }
    for (auto& hero : state.StatisticsInfo)
        for (auto& [type, count] : hero.Info)
            if (base::EnumName(type).starts_with("TotalPlayed") ||
                type == ZR_Core::StatisticsActionType::TotalMetersMoved)
                count = 0;                                                                  // seconds and steps
    for (auto& hero : state.ScoreInfo) hero.Scores.Remove(ActionType::ThorHammerOwnership); // for each second
    for (auto& account : state.LootInfo.AccountLootInfos) // half of the dead lose some, and only the host knows who
        account.TotalLootSilverCount = 0;
    for (auto& [hero, aboard] : state.DrakkarCharacterStates) // nobody hears what others plan
        if (aboard == DrakarCharacterState::PreparingToSpawn) aboard = DrakarCharacterState::Wait;
    for (auto& breakable : state.BreakableInfos) breakable.BusyBreakableTargetPoints.Clear(); // bots choose them
    state.SimpleBreakableStates.Clear(); // fences and jugs fall wherever somebody runs into them
    state.ThrowingInfos.Clear();
    state.ThrowedWeaponsInfos.Clear(); // they fly a little later
}

/// A battle host in this process. Its players have processes of their own: see RemotePlayer.
struct HostedBattleTest : testing::Test {
    ~HostedBattleTest() override {
        for (const auto& [account, player] : Players) kill(player, SIGKILL);
        while (!Players.empty()) Wait(Players.begin()->first);
        if (Host) RunUntil(30, [&] { return !Host->IsAnybodyHere(); }); // time stands still after that
    }
    void Begin(int32_t players) {
        ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                           engine::Folders::Content / "balance");
        Host.emplace(TestOrder(players), *Application.Application);
        for (int32_t i = 1; i <= players; ++i) Start(i);
    }
    void Start(int32_t number) {
        const std::vector<std::string> variables = {
            "BATTLE_PORT=" + std::to_string(BX::Network::Uri::Parse(Host->Url()).Port),
            "BATTLE_KEY=in " + std::to_string(number), "BATTLE_ACCOUNT=" + std::to_string(20000 + number),
            "BATTLE_FOLDER=" + Folder.Path, "BATTLE_SPEED=" + std::to_string(Speed)};
        std::vector<char*> environment;
        for (const std::string& variable : variables) environment.push_back(const_cast<char*>(variable.c_str()));
        for (char** variable = environ; *variable; ++variable) environment.push_back(*variable);
        environment.push_back(nullptr);
        char program[] = "/proc/self/exe", disabled[] = "--gtest_also_run_disabled_tests",
             filter[] = "--gtest_filter=RemotePlayer.*";
        char* const arguments[] = {program, disabled, filter, nullptr};
        if (posix_spawn(&Players[20000 + number], program, nullptr, nullptr, arguments, environment.data()) != 0)
            throw std::runtime_error("The player can't be started.");
    }
    int Wait(int32_t account) {
        int status = 0;
        waitpid(Players.at(account), &status, 0);
        Players.erase(account);
        return status;
    }
    template <class F> bool RunUntil(double seconds, F condition) {
        for (const double end = Time.Clock.Elapsed().TotalSeconds() + seconds;
             Time.Clock.Elapsed().TotalSeconds() < end && Errors.empty();) {
            if (condition()) return true;
            Host->Frame(Time.Next());
        }
        return false;
    }
    bool AreAllPlaying() const { return Host->Audience().AreAll(BattleAudience::Stage::Playing); }

    /// Everybody writes down what he has of the battle now.
    void Compare() {
        const std::string name = "state" + std::to_string(++States);
        std::map<int32_t, base::Bytes> states;
        std::set<uint32_t> seen;
        for (const auto& human : Battle().CharacterManager->Objects)
            if (human->Detected() == (TeamType::Team1 | TeamType::Team2)) seen.insert(human->UID());
        for (const auto& [account, player] : Players) {
            const auto state = CmdDesc::Get<CmdStartGameDesc>();
            state->Populate(account);
            states[account] = Written(*state);
            const auto scores = CmdDesc::Get<CmdSyncTeamScoresDesc>(); // they are told now and then
            scores->Team1Score = state->Team1Score;
            scores->Team2Score = state->Team2Score;
            scores->AccountScores = state->AccountScores;
            Host->Audience().Tell(scores);
        }
        const auto mark = CmdDesc::Get<CmdVivoxLoginTokenAnswerDesc>();
        mark->Token = name;
        Host->Audience().Tell(mark);
        for (const auto& [account, bytes] : states) {
            const std::string path = Folder / (name + "-" + std::to_string(account));
            ASSERT_TRUE(RunUntil(20, [&] { return std::filesystem::exists(path); })) << account;
            const auto host = Read<CmdStartGameDesc>(bytes);
            const auto client = Read<CmdStartGameDesc>(base::ReadFile(path));
            TidyMore(*host);
            TidyMore(*client);
            ComparePlaces(*host, *client, seen);
            EXPECT_NEAR(host->CurrentBattleTime, std::exchange(client->CurrentBattleTime, 0), 0.5);
            host->CurrentBattleTime = 0;
            EXPECT_THAT(Differences(*host, *client, 0.5), testing::IsEmpty()) << name << " " << account;
        }
    }

    static void ComparePlaces(CmdStartGameDesc& host, CmdStartGameDesc& client, const std::set<uint32_t>& seen) {
        for (int32_t i = 0; i < host.CharactersSyncData.Count() && i < client.CharactersSyncData.Count(); ++i) {
            auto &there = host.CharactersSyncData[i], &here = client.CharactersSyncData[i];
            const float distance = Vector3f::Distance(there.Position, here.Position);
            if (distance > 1 && seen.contains(there.UID))
                std::printf("%s %u: %f m at %f\n", there.IsNPC() ? "NPC" : "hero", there.UID, distance,
                            host.CurrentBattleTime);
            there.Position = here.Position = {};
        }
    }

    const double Speed = Wish("SPEED", 2);
    int States = 0;
    TempFolder Folder;
    Pace Time{Speed};
    Program<PlainLauncher> Application;
    std::vector<std::string> Errors;
    base::Unhandled::Subscription ErrorSubscription =
        base::Unhandled::Subscribe([this](auto, const auto& error) { Errors.push_back(base::ErrorText(error)); });
    std::optional<HostManager> Host;
    std::map<int32_t, pid_t> Players; // by account
};

TEST_F(HostedBattleTest, IsTheSameForAll) {
    Begin(Wish("PLAYERS", 1));
    ASSERT_TRUE(RunUntil(60, [&] { return AreAllPlaying(); }));
    RunUntil(5, [] { return false; }); // for the countdown
    while (Host->Battle().SessionState() != BattleSessionState::BattleFinishing) {
        RunUntil(1, [] { return false; });
        Compare();
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
