#include "client/workflow/LauncherClient.h"

#include "app/Program.h"
#include "app/profile/Profile.h"
#include "client/workflow/MainManager.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/scene/World.h"
#include "logging/AotLog.h"

#include <gmock/gmock.h>
#include <sanitizer/allocator_interface.h>

namespace ZR_EngineLauncher::Client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct LauncherClientTest : testing::Test {
    void Start() {
        engine::Device::Current().Facts.Language = engine::SystemLanguage::English;
        Program.emplace();
        Program->Start();
        WaitUntilLaunched();
    }
    void Restart() {
        ZRApplication::BeginRestart();
        Program->StepUntil([] { return !ZRApplication::Launched(); });
        WaitUntilLaunched();
    }
    void WaitUntilLaunched() {
        Program->StepUntil([] { return ZRApplication::Launched(); });
    }
    std::optional<::Program<LauncherClient>> Program;
};

TEST_F(LauncherClientTest, GoesAsFarAsTheLoadingScreen) {
    Start();
    EXPECT_EQ(engine::Screen::Current().Title(), "Rimehold: Loading the village");
    std::string info;
    ZRApplication::AppendInfo(info);
    EXPECT_THAT(info, HasSubstr("\nUserID: 20001\nDeviceID: -1\nBattleID: -1\nLanguage: english\n"));

    std::vector<bool> told;
    const auto listen = [&](bool what) { told.push_back(what); };
    MainManager::Instance().EventApplicationPause += listen;
    MainManager::Instance().EventApplicationFocus += listen;
    engine::World::Current().Focus(false);
    engine::World::Current().Pause(true);
    EXPECT_THAT(told, ElementsAre(false, true));
    bool isSaved = false;
    MainManager::Instance().EventApplicationQuit += [&] { isSaved = !Profile::TryInstance(); };
    Program.reset();
    EXPECT_TRUE(isSaved);
}

TEST_F(LauncherClientTest, RestartsAndQuitLeaveNothingBehind) {
    const auto memory = [] { return __sanitizer_get_current_allocated_bytes(); };
    for (int i = 0; i < 2; ++i) { // some things are made once, and stay
        Start();
        Aldermoor::Logging::AotLog::SetLogger({}); // its events wait in memory
        Restart();
        Program.reset();
    }
    const size_t afterQuit = memory();
    Start();
    Restart();
    const size_t afterFirst = memory();
    for (int i = 0; i < 6; ++i) Restart(); // each with a battle that has just begun
    constexpr double Tolerance = 250'000;   // threads of the pool keep the memory that they read files with
    EXPECT_NEAR(memory(), afterFirst, Tolerance);
    Program.reset();
    EXPECT_NEAR(memory(), afterQuit, Tolerance);
}

}
}
