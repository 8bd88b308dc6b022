#include "TempFolder.h"
#include "base/ChildProcess.h"
#include "base/EndSignal.h"
#include "base/File.h"
#include "base/Text.h"
#include "battlehost/BattleClient.h"
#include "battlehost/TestSetup.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "net/connections/MainThread.h"
#include "protocol/battle/CourseCommands.h"

#include <gmock/gmock.h>

namespace {
using testing::HasSubstr;
using testing::StartsWith;

std::string ReadFirstLine(base::ChildProcess& host) {
    const auto line = host.ReadLineAsync(std::chrono::seconds(60));
    while (!line.IsCompleted()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return line.GetResult();
}
std::string RunAndReadFirstLine(const std::string& folder) {
    base::ChildProcess host("rimehold-battle-host", {folder});
    return ReadFirstLine(host);
}

/// The battle is for one player: account 20001, with the key "in 1".
void WriteSetup(const std::string& folder) {
    ZR_Core::Managers::BalanceManager::InitInstance();
    ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(), "content/balance");
    MakeTestSetup(1).Write(folder);
    ZR_Core::Managers::BalanceManager::FreeInstance();
}

/// Replaces her key, as the lobby does after a change of the password.
void WriteNewKey(const std::string& folder) {
    const BattleSetup setup = BattleSetup::Read(folder);
    setup.Players[0].GameplayInfo->SecretKey = "new";
    setup.Write(folder);
}

/// Writes the game's balance, with battles of the given length.
void WriteBalance(const std::filesystem::path& folder, const std::string& seconds) {
    std::filesystem::copy("content/balance", folder, std::filesystem::copy_options::recursive);
    const std::filesystem::path rules = folder / "battle_settings.json";
    const std::string text =
        base::Replace(base::ReadTextFile(rules), "\"BattleTime\": 210", "\"BattleTime\": " + seconds);
    base::WriteFile(rules, base::AsBytes(text));
}

TEST(BattleHostProgram, PrintsItsAddressOrWhyItCannotStart) {
    TempFolder folder;
    EXPECT_THAT(RunAndReadFirstLine(folder.Path), HasSubstr("Failed to run the battle")); // there is no setup
    WriteSetup(folder.Path);
    EXPECT_THAT(RunAndReadFirstLine(folder.Path), StartsWith("rudp://127.0.0.1:"));
    EXPECT_FALSE(BattleReport::Read(folder.Path)); // the host was stopped before the battle started
}

TEST(BattleHostProgram, RewardsAreReportedOnceTheBattleIsDecided) {
    const TempFolder folder;
    WriteSetup(folder.Path);
    WriteBalance(folder / "balance", "0.02"); // the battle ends as soon as it has started
    std::optional<base::ChildProcess> host;
    host.emplace("rimehold-battle-host", std::vector<std::string>{folder.Path, "--balance", folder / "balance"});
    const std::string url = ReadFirstLine(*host);
    BX::Network::test::MainThread thread;
    ZR_MultiplayerCore::BattleClient ann(url, 20001, "in 1");
    bool hasEnded = false;
    ann.Connection->AddHandler<ZR_MultiplayerCore::CmdTeamWinDesc>([&](auto&) { hasEnded = true; });
    thread.RunUntil([&] { return ann.IsPlaying() || ann.IsDisconnected(); });
    thread.RunUntil([&] { return hasEnded || ann.IsDisconnected(); });
    host.reset(); // kills the host, seconds before it would have ended
    const auto report = BattleReport::Read(folder.Path);
    ASSERT_TRUE(report);
    EXPECT_EQ(report->Actions[0].AccountID, 20001);
    EXPECT_FALSE(std::filesystem::exists(folder.Path + "/replay"))
        << "the replay is written later, when the host has finished the battle";
}

TEST(BattleHostProgram, WritesItsReportAsSoonAsTheDiskAllowsIt) {
    const TempFolder folder;
    const std::filesystem::path report = folder / "report";
    WriteSetup(folder.Path);
    WriteBalance(folder / "balance", "0.02");
    std::filesystem::create_directory(report); // so that no file can be created there
    base::ChildProcess host("rimehold-battle-host", {folder.Path, "--balance", folder / "balance"});
    const std::string url = ReadFirstLine(host);
    {
        BX::Network::test::MainThread thread;
        ZR_MultiplayerCore::BattleClient ann(url, 20001, "in 1");
        bool hasEnded = false;
        ann.Connection->AddHandler<ZR_MultiplayerCore::CmdTeamWinDesc>([&](auto&) { hasEnded = true; });
        thread.RunUntil([&] { return hasEnded || ann.IsDisconnected(); });
        EXPECT_TRUE(hasEnded);
    }
    EXPECT_TRUE(BattleFolderLock::IsDecidedIn(folder.Path)) << "otherwise the lobby would end the battle";
    std::filesystem::remove(report);
    while (BattleFolderLock::IsHeld(folder.Path)) std::this_thread::sleep_for(std::chrono::milliseconds(20));
    EXPECT_TRUE(BattleReport::Read(folder.Path));
    EXPECT_FALSE(base::ReadFile(folder.Path + "/replay").empty());
}

TEST(BattleHostProgram, ANewPasswordDisconnectsDevicesWithTheOldOne) {
    const TempFolder folder;
    WriteSetup(folder.Path);
    base::ChildProcess host("rimehold-battle-host", {folder.Path});
    const std::string url = ReadFirstLine(host);
    BX::Network::test::MainThread thread;
    using ZR_MultiplayerCore::BattleClient;
    const BattleClient thief(url, 20001, "in 1");
    thread.RunUntil([&] { return thief.IsPlaying(); });
    WriteNewKey(folder.Path);
    thread.RunUntil([&] { return thief.IsDisconnected(); });
    const BattleClient thiefsNextAttempt(url, 20001, "in 1"), owner(url, 20001, "new");
    thread.RunUntil([&] { return thiefsNextAttempt.IsDisconnected() && owner.IsPlaying(); });
}

TEST(BattleHostProgram, ReportsWhichPlayersHaveLeftForGood) {
    const TempFolder folder;
    WriteSetup(folder.Path);
    base::ChildProcess host("rimehold-battle-host", {folder.Path});
    const std::string url = ReadFirstLine(host);
    BX::Network::test::MainThread thread;
    const ZR_MultiplayerCore::BattleClient ann(url, 20001, "in 1");
    thread.RunUntil([&] { return ann.IsPlaying() || ann.IsDisconnected(); });
    EXPECT_FALSE(LeftBattle::Exists(folder.Path, 20001));
    auto message = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdLeaveBattleDesc>();
    message->AccountID = 20001;
    ann.Connection->Send(std::move(message));
    thread.RunUntil([&] { return LeftBattle::Exists(folder.Path, 20001) || ann.IsDisconnected(); });
    EXPECT_TRUE(LeftBattle::Exists(folder.Path, 20001));
}

TEST(BattleHostProgram, DevelopersSwitchOnChecksInTheEnvironment) {
    const TempFolder folder;
    WriteSetup(folder.Path);
    constexpr const char* Variable = "NEED_VALIDATE_HEALTH_EQUALITY";
    setenv(Variable, "1", 1);
    base::ChildProcess host("rimehold-battle-host", {folder.Path});
    unsetenv(Variable);
    const std::string url = ReadFirstLine(host);
    BX::Network::test::MainThread thread;
    const ZR_MultiplayerCore::BattleClient ann(url, 20001, "in 1");
    bool areClientsChecking = false;
    ann.Connection->AddHandler<ZR_MultiplayerCore::CmdConnectAnswerDesc>(
        [&](auto& welcome) { areClientsChecking = welcome.NeedValidateHealthEquality; });
    thread.RunUntil([&] { return ann.IsPlaying() || ann.IsDisconnected(); });
    EXPECT_TRUE(areClientsChecking);
}

TEST(BattleHostProgram, AcceptsOtherMachinesOnlyWithAKey) {
    const TempFolder folder;
    WriteSetup(folder.Path);
    const int port = 10'000 + getpid() % 20'000;
    base::ChildProcess host("rimehold-battle-host", {folder.Path, "--listen", "127.0.0.2:" + std::to_string(port)});
    const std::string url = ReadFirstLine(host);
    EXPECT_EQ(url, base::Format("rudp://127.0.0.2:{0}/", port + 1)) << "the voice relay has the first port";
    BX::Network::test::MainThread thread;
    using ZR_MultiplayerCore::BattleClient;
    const BattleClient stranger(url, 20001, "in 1"); // knows the key, but doesn't encrypt the connection with it
    const BattleClient ann({.Url = url, .Secret = "in 1"}, 20001, "in 1");
    thread.RunUntil([&] { return ann.IsPlaying(); });
    EXPECT_FALSE(stranger.Result());
    WriteNewKey(folder.Path);
    thread.RunUntil([&] { return ann.IsDisconnected(); });
    const BattleClient thief({.Url = url, .Secret = "in 1"}, 20001, "new"),
        owner({.Url = url, .Secret = "new"}, 20001, "new");
    thread.RunUntil([&] { return owner.IsPlaying(); });
    EXPECT_FALSE(thief.Result());
}

/// When the player closes the game, the servers on this machine end too, and notify their battle hosts.
TEST(BattleHostProgram, FinishesTheBattleAfterTheServersHaveEnded) {
    for (const bool canFight : {true, false}) {
        const TempFolder folder;
        WriteSetup(folder.Path);
        const BattleSetup setup = BattleSetup::Read(folder.Path);
        if (!canFight) setup.Players[0].GameplayInfo->Characters.Clear();
        setup.Write(folder.Path);
        base::ChildProcess host("rimehold-battle-host", {folder.Path, "--speed", "20"});
        const std::string url = ReadFirstLine(host);
        {
            BX::Network::test::MainThread thread;
            const ZR_MultiplayerCore::BattleClient ann(url, 20001, "in 1");
            thread.RunUntil([&] { return ann.IsPlaying() || ann.IsDisconnected(); });
        }
        EXPECT_TRUE(BattleFolderLock::IsHeld(folder.Path));
        EXPECT_FALSE(BattleFolderLock::IsDecidedIn(folder.Path));
        host.End(base::ParentEndSignal);
        const auto latest = std::chrono::steady_clock::now() + std::chrono::minutes(2);
        while (BattleFolderLock::IsHeld(folder.Path) && std::chrono::steady_clock::now() < latest)
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        const auto report = BattleReport::Read(folder.Path);
        ASSERT_TRUE(report);
        EXPECT_EQ(report->Actions[0].AccountID, 20001);
        EXPECT_EQ(report->Result.EndReason == BattleEndReason::TeamSurrendered, canFight)
            << "she can't win by quitting, but if her heroes are dead, her team fights on";
    }
}

}
