/*
 * Runs the complete client without a player and checks its life cycle: the start up to the loading
 * screen, the delivery of reports to the local servers, and many restarts in one process. The
 * fixture holds the game in an optional, so a test decides when it is created and destroyed. Tests
 * advance it with StepUntil and judge it through its singletons, the report files and the
 * resources of the process. The restart test compares samples taken at the same point, after each
 * login.
 */
#include "client/workflow/LauncherClient.h"

#include "EnvironmentNumber.h"
#include "TextsIn.h"
#include "app/Program.h"
#include "app/crashes/ZRCrashReporter.h"
#include "app/profile/Profile.h"
#include "client/DisabledTutorial.h"
#include "client/connection/LocalServers.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/workflow/MainManager.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/scene/World.h"
#include "logging/AotLog.h"
#include "protocol/core/CmdEventHandler.h"

#include <filesystem>

#include <gmock/gmock.h>
#include <sanitizer/allocator_interface.h>

namespace ZR_EngineLauncher::Client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct LauncherClientTest : testing::Test {
    void Start() {
        // Set before the game is created, so that the title and the info don't depend on the
        // language of the machine.
        engine::Device::Current().Facts.Language = engine::SystemLanguage::English;
        Program.emplace();
        Program->Start();
        Program->WaitUntilLaunched();
    }
    std::optional<::Program<LauncherClient>> Program;
};

TEST_F(LauncherClientTest, StartsUpToTheLoadingScreen) {
    Start();
    EXPECT_EQ(engine::Screen::Current().Title(), "Rimehold: Loading the village");
    std::string info;
    ZRApplication::AppendInfo(info);
    // The IDs are still -1 here, because no login has happened yet.
    EXPECT_THAT(info, HasSubstr("\nUserID: -1\nDeviceID: -1\nBattleID: -1\nLanguage: english\n"));

    std::vector<bool> notifications;
    const auto listen = [&](bool value) { notifications.push_back(value); };
    MainManager::Instance().EventApplicationPause += listen;
    MainManager::Instance().EventApplicationFocus += listen;
    engine::World::Current().Focus(false);
    engine::World::Current().Pause(true);
    // One listener serves both events, so this also checks their order: losing the focus gives
    // false, then pausing gives true.
    EXPECT_THAT(notifications, ElementsAre(false, true));
    bool hasProfile = false; // subscribers of EventApplicationQuit still write to the profile
    MainManager::Instance().EventApplicationQuit += [&] { hasProfile = Profile::TryInstance(); };
    // Ends the game in the middle of the test, so that the effect of the quit event can be checked
    // afterwards.
    Program.reset();
    EXPECT_TRUE(hasProfile);
}

/// The player stays in the village, and no battle starts.
struct NoAutomaticBattle final : DisabledTutorial {
    void DelayLoadBattle(BattleMode, std::function<void()>) override {}
    void DelayLoadVillage(BattleMode, std::function<void()>) override {}
};

/// Resources that each start of the game could leak.
struct ResourceUse {
    // Counting opens the folder, which adds an entry of its own to the open files. Each sample has
    // it, so comparisons aren't affected.
    static int64_t CountEntries(const char* folder) {
        return std::distance(std::filesystem::directory_iterator(folder), {});
    }
    // The initializers do the measuring, so creating a ResourceUse takes a sample.
    int64_t Bytes = int64_t(__sanitizer_get_current_allocated_bytes());
    int64_t Threads = CountEntries("/proc/self/task"), Files = CountEntries("/proc/self/fd");
};

/// The servers write the reports to files, for the developers.
TEST_F(LauncherClientTest, ReportsReachTheServers) {
    const NoAutomaticBattle noBattle;
    Program.emplace();
    // This has to happen between creating and starting the game, and Start() leaves no gap for it.
    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;
    Program->Start();
    Program->WaitUntilLaunched();
    ZRCrashReporter::Instance().SaveClientCrashLog("Something odd");
    const std::filesystem::path reports = LocalServers::Folder() / "reports";
    // Each pair has a folder below the reports and a text that must occur in one of its files.
    const std::pair<const char*, const char*> expected[] = {{"crashes", "Something odd"},
                                                            {"crashes", "\nDeviceInfo:\n"},
                                                            {"devices", "\"Platform\": \"Linux\""},
                                                            {"", " send_first_run "}};
    const auto hasArrived = [&](const auto& report) {
        const auto containsReport = [&](const auto& text) { return text.find(report.second) != std::string::npos; };
        return std::ranges::any_of(ReadTextsIn(reports / report.first), containsReport);
    };
    // The time limit is part of the condition below, so a missing report ends the wait and is then
    // named by its own expectation.
    const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    Program->StepUntil(
        [&] { return std::ranges::all_of(expected, hasArrived) || std::chrono::steady_clock::now() > deadline; });
    for (const auto& report : expected) EXPECT_TRUE(hasArrived(report)) << report.second;
}

TEST_F(LauncherClientTest, RestartsWithLoginLeaveNothingBehind) {
    const NoAutomaticBattle noBattle;
    Start();
    Aldermoor::Logging::AotLog::SetLogger({}); // otherwise its events would use memory
    const auto waitForLogin = [&] {
        Program->StepUntil([] {
            return ZRApplication::Launched() && MultiPlayerManager::Instance().VillageSession() &&
                   MainManager::Instance().CurrentGameState() == GameState::VillageLoading;
        });
    };
    waitForLogin();
    const int32_t player = Profile::Instance().AuthenticationSettings.PlayerID;
    EXPECT_GT(player, 0);
    std::vector<ResourceUse> uses;
    // RESTARTS must be at least 2, because the growth is computed between neighboring samples.
    for (int restarts = EnvironmentNumber("RESTARTS", 50); restarts > 0; --restarts) {
        ZRApplication::BeginRestart( // all listeners must have unsubscribed
            [] { EXPECT_NO_THROW(ZR_MultiplayerCore::StaticEvents::ValidateStaticEventExecute()); });
        // Waits for the old run to end first. Otherwise, its login could still satisfy
        // waitForLogin.
        Program->StepUntil([] { return !ZRApplication::Launched(); });
        waitForLogin();
        uses.emplace_back();
    }
    // A restart must log in the same player again and not register a new one.
    EXPECT_EQ(Profile::Instance().AuthenticationSettings.PlayerID, player);
    // The first restarts may still fill caches.
    const ResourceUse &before = uses[uses.size() / 5], &after = uses.back();
    EXPECT_NEAR(after.Files, before.Files, 3); // connections may still be closing
    EXPECT_NEAR(after.Threads, before.Threads, 2);
    std::vector<int64_t> growth; // some restarts allocate memory that is kept, but only once
    for (size_t i = 1; i < uses.size(); ++i) growth.push_back(uses[i].Bytes - uses[i - 1].Bytes);
    // Finds the median without sorting everything: 50 samples give 49 differences, and the one at
    // index 24 counts. A few large allocations can't move it, but a leak in most restarts does.
    std::ranges::nth_element(growth, growth.begin() + growth.size() / 2);
    EXPECT_LT(growth[growth.size() / 2], 5'000);
}

}
}
