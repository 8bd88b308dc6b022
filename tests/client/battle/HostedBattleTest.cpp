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
#include "net/core/Uri.h"
#include "protocol/services/VoiceCommands.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

namespace ZR_MultiplayerCore {
namespace {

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
        for (const auto& [account, player] : Players) {
            const auto state = CmdDesc::Get<CmdStartGameDesc>();
            state->Populate(account);
            states[account] = Written(*state);
        }
        const auto mark = CmdDesc::Get<CmdVivoxLoginTokenAnswerDesc>();
        mark->Token = name;
        Host->Audience().Tell(mark);
        for (const auto& [account, bytes] : states) {
            const std::string path = Folder / (name + "-" + std::to_string(account));
            ASSERT_TRUE(RunUntil(20, [&] { return std::filesystem::exists(path); })) << account;
            const auto host = Read<CmdStartGameDesc>(bytes);
            const auto client = Read<CmdStartGameDesc>(base::ReadFile(path));
            Tidy(*host);
            Tidy(*client);
            EXPECT_THAT(Differences(*host, *client, 0.1), testing::IsEmpty()) << name << " " << account;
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
    for (int i = 0; i < 10 && !HasFailure(); ++i) {
        RunUntil(5, [] { return false; });
        Compare();
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
