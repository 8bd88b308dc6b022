#include "client/connection/LocalServers.h"

#include "app/Program.h"
#include "app/profile/Profile.h"
#include "base/File.h"
#include "engine/device/Folders.h"

#include <gtest/gtest.h>

/// Nobody would let the player in again.
TEST(LocalServersTest, TakeTheirBattlesWithThem) {
    Program<PlainLauncher> program;
    auto& account = Profile::Instance().AuthenticationSettings;
    account.BattlePort = 7777;
    const auto former = engine::Folders::PersistentData / "servers";
    create_directories(former);
    base::WriteFile(former / "village", {});
    const auto start = LocalServers::Instance().StartAsync();
    program.StepUntil([&] { return start.IsCompleted(); });
    start.GetResult();
    EXPECT_EQ(account.BattlePort, -1);
    EXPECT_TRUE(exists(LocalServers::Folder() / "village")) << "what players had before lies there now";

    account.BattlePort = 7778;
    const auto again = LocalServers::Instance().StartAsync();
    program.StepUntil([&] { return again.IsCompleted(); });
    EXPECT_EQ(account.BattlePort, 7778) << "they still run";
    LocalServers::FreeInstance();
}
