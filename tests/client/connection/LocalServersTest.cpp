#include "client/connection/LocalServers.h"

#include "app/Program.h"
#include "app/profile/Profile.h"
#include "base/File.h"
#include "engine/device/Folders.h"

#include <gtest/gtest.h>
#include <signal.h>

/// The servers of the previous game are still saving their data.
TEST(LocalServersTest, WaitForTheServersOfTheLastGame) {
    Program<PlainLauncher> program;
    const auto last = base::Make<base::ChildProcess>(
        "rimehold-servers", std::vector<std::string>{LocalServers::Folder(), "--content", engine::Folders::Content});
    const auto isUp = last->ReadLineAsync(base::ChildProcess::NoTimeout);
    program.StepUntil([&] { return isUp.IsCompleted(); });
    LocalServers& servers = LocalServers::Instance();
    const base::TimeSpan timeout = std::exchange(LocalServers::SavingTimeout, {});
    const auto failure = servers.StartAsync();
    program.StepUntil([&] { return failure.IsCompleted(); });
    EXPECT_THAT([&] { failure.GetResult(); },
                testing::ThrowsMessage<base::Exception>(testing::StartsWith("Other servers are already using")));
    EXPECT_EQ(servers.StartupStep(), "");

    LocalServers::SavingTimeout = timeout;
    const auto start = servers.StartAsync();
    program.StepUntil([&] { return servers.StartupStep() == "save"; });
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(6);
    program.StepUntil([&] { return std::chrono::steady_clock::now() > end; });
    EXPECT_FALSE(start.IsCompleted());
    last->End(SIGTERM);
    program.StepUntil([&] { return start.IsCompleted(); });
    start.GetResult();
    EXPECT_EQ(servers.StartupStep(), "");
    LocalServers::FreeInstance();
}

/// Otherwise, the player couldn't log in again.
TEST(LocalServersTest, BattlesOfEndedServersAreForgotten) {
    Program<PlainLauncher> program;
    auto& account = Profile::Instance().AuthenticationSettings;
    account.BattlePort = 7777;
    const auto previous = engine::Folders::PersistentData / "servers";
    create_directories(previous);
    base::WriteFile(previous / "village", {});
    const auto start = LocalServers::Instance().StartAsync();
    program.StepUntil([&] { return start.IsCompleted(); });
    start.GetResult();
    EXPECT_EQ(account.BattlePort, -1);
    EXPECT_TRUE(exists(LocalServers::Folder() / "village")) << "the previous data has been moved there";

    account.BattlePort = 7778;
    const auto secondStart = LocalServers::Instance().StartAsync();
    program.StepUntil([&] { return secondStart.IsCompleted(); });
    EXPECT_EQ(account.BattlePort, 7778) << "the servers are still running";
    LocalServers::FreeInstance();
}
