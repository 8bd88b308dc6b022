/*
 * Starts server processes and checks how LocalServers deals with what an earlier game left behind:
 * servers that are still running and data in an old folder. Starts are asynchronous, so the tests
 * step the program until the task has completed and then call GetResult, which throws if the start
 * failed. The singleton is freed at the end of each test, so the next one begins with a new
 * instance.
 */
#include "client/connection/LocalServers.h"

#include "app/Program.h"
#include "base/File.h"
#include "engine/device/Folders.h"

#include <gtest/gtest.h>
#include <signal.h>

/// The servers may still be saving their data when the next game starts.
TEST(LocalServersTest, WaitForTheServersOfTheLastGame) {
    Program<PlainLauncher> program;
    const auto previousServers = base::Make<base::ChildProcess>(
        "rimehold-servers", std::vector<std::string>{LocalServers::Folder(), "--content", engine::Folders::Content});
    const auto firstLine = previousServers->ReadLineAsync(base::ChildProcess::NoTimeout);
    // The first line of output shows that the previous servers are up; before that, the folder
    // might still be free and the start below could succeed.
    program.StepUntil([&] { return firstLine.IsCompleted(); });
    LocalServers& servers = LocalServers::Instance();

    // Without time to wait, the start fails.
    const base::TimeSpan timeout = std::exchange(LocalServers::SavingTimeout, {});
    const auto failure = servers.StartAsync();
    program.StepUntil([&] { return failure.IsCompleted(); });
    EXPECT_THAT([&] { failure.GetResult(); },
                testing::ThrowsMessage<base::Exception>(testing::StartsWith("Other servers are already using")));
    EXPECT_EQ(servers.StartupStep(), "");

    // Otherwise, the new servers start as soon as the previous ones have ended.
    LocalServers::SavingTimeout = timeout;
    const auto start = servers.StartAsync();
    program.StepUntil([&] { return servers.StartupStep() == "save"; });
    // The start has to keep trying for this long instead of failing while the previous servers
    // still run.
    const auto waitEnd = std::chrono::steady_clock::now() + std::chrono::seconds(6); // for several attempts
    program.StepUntil([&] { return std::chrono::steady_clock::now() > waitEnd; });
    EXPECT_FALSE(start.IsCompleted());
    previousServers->End(SIGTERM);
    program.StepUntil([&] { return start.IsCompleted(); });
    start.GetResult();
    EXPECT_EQ(servers.StartupStep(), "");
    LocalServers::FreeInstance();
}

TEST(LocalServersTest, StartOnceAndKeepTheDataOfOlderVersions) {
    Program<PlainLauncher> program;
    const auto oldFolder = engine::Folders::PersistentData / "servers"; // older versions stored the servers' data here
    create_directories(oldFolder);
    base::WriteFile(oldFolder / "village", {});
    const auto start = LocalServers::Instance().StartAsync();
    program.StepUntil([&] { return start.IsCompleted(); });
    start.GetResult();
    EXPECT_TRUE(exists(LocalServers::Folder() / "village")) << "the data from the old folder was moved there";

    const std::string url = LocalServers::Instance().Url();
    const auto secondStart = LocalServers::Instance().StartAsync();
    // The second call must complete without starting other servers, which the unchanged address
    // shows.
    program.StepUntil([&] { return secondStart.IsCompleted(); });
    EXPECT_EQ(LocalServers::Instance().Url(), url) << "the servers are still running";
    LocalServers::FreeInstance();
}
