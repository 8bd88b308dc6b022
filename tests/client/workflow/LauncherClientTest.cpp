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
        Program->WaitUntilLaunched();
    }
    void Restart() {
        ZRApplication::BeginRestart();
        Program->StepUntil([] { return !ZRApplication::Launched(); });
        Program->WaitUntilLaunched();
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

/// Whether it leaves no more memory in use than it found, some time soon. Some things are made once and stay, as what
/// each thread of the pool reads files with; what is left behind each time would grow for ever.
template <class Round> bool LeavesNothingBehind(Round round) {
    for (int i = 0; i < 15; ++i) {
        const size_t before = __sanitizer_get_current_allocated_bytes();
        round();
        const size_t after = __sanitizer_get_current_allocated_bytes();
        constexpr size_t chance = 5'000; // no two battles begin alike
        if (after <= before + chance) return true;
    }
    return false;
}

TEST_F(LauncherClientTest, RestartsAndQuitLeaveNothingBehind) {
    EXPECT_TRUE(LeavesNothingBehind([&] {
        Start();
        Aldermoor::Logging::AotLog::SetLogger({}); // its events wait in memory
        Restart();
        Program.reset();
    }));
    Start();
    EXPECT_TRUE(LeavesNothingBehind([&] { Restart(); })); // each with a battle that has just begun
}

}
}
