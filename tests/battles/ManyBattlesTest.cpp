#include "base/ThreadPool.h"
#include "client/battle/WholeBattle.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/village/VillageRenderer.h"
#include "core/utils/RandomUtils.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"

#include <filesystem>
#include <latch>

#include <sanitizer/allocator_interface.h>

// Most of these tests need AddressSanitizer, which counts the allocated memory. Release builds run battles in other
// tests.
#if __has_feature(address_sanitizer)

namespace {

struct ManyBattlesTest : WholeBattle {
    /// Resources that a battle could leak.
    struct ResourceUse {
        size_t Bytes = __sanitizer_get_current_allocated_bytes();
        int32_t Components = engine::Scene::FindAll<engine::Component>(engine::Inactive::Included).Count();
        int64_t Threads = std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
    };

    /// Starts all threads of the pool. Otherwise, they would start during some battle, and look like a leak.
    static void StartThreadPool() {
        const ptrdiff_t workers = std::max(4u, std::thread::hardware_concurrency()); // as in base::ThreadPool
        const auto allHaveStarted = std::make_shared<std::latch>(workers + 1);
        for (ptrdiff_t i = 0; i < workers; i++)
            base::ThreadPool::Post([allHaveStarted] { allHaveStarted->arrive_and_wait(); });
        allHaveStarted->arrive_and_wait();
    }
    void RunFor(double seconds) {
        RunUntil(seconds, [] { return false; });
    }
    /// Disconnects a gamepad while its stick is held.
    void DisconnectGamepad() {
        engine::Input& devices = engine::Input::Current();
        devices.Report(engine::PadsChange{{"pad"}});
        devices.Report(engine::PadChange{engine::PadPart::LeftStickY, 1});
        RunFor(2);
        devices.Report(engine::PadsChange{});
        RunFor(1);
    }
    void SwitchAwayFromWindow() {
        engine::World::Current().Focus(false);
        engine::World::Current().Pause(true);
        RunFor(1);
        engine::World::Current().Pause(false);
        engine::World::Current().Focus(true);
    }
    void ResizeWindow() {
        for (const Vector2i size : {Vector2i{800, 600}, {1920, 1080}, {1280, 720}}) {
            engine::Screen::Current().SetSize(size, /*isFullScreen*/ false);
            RunFor(0.5);
        }
    }

    void VisitBuildings() {
        auto& buildings = *VillageRenderer::Instance()->VillageBuildingsRenderer;
        const auto all = buildings.ExteriorRenderers();
        for (const auto& [type, exterior] : all) {
            buildings.ShowVillageBuilding(type);
            RunFor(0.3);
        }
        buildings.HideActiveBuilding(/*switchToMainCamera*/ true);
    }

    void FightWithInterruptions() {
        EXPECT_TRUE(RunUntil(60, [] { return IsBattleInState(BattleSessionState::Battle); }));
        RunFor(10);
        DisconnectGamepad();
        SwitchAwayFromWindow();
        ResizeWindow();
        BX::Core::RandomUtils::Seed(1); // so that all later battles have the same heroes
        auto& session = *GameProgram().Session();
        session.SessionController->SetTeamWin(session.GetEnemyTeam(), BattleEndReason::AllDrakarsDead);
        Village.StartsBattles = false;
        EXPECT_TRUE(RunUntil(60, IsVillageShown));
        VisitBuildings();
        Village.StartsBattles = true;
        WaitUntilLoaded();
    }
};

/// Runs ten battles, and opens all buildings in between. BATTLES in the environment changes the number, to two or more.
TEST_F(ManyBattlesTest, LeaveMemoryAndThreadsAsTheyWere) {
    StartThreadPool();
    WaitUntilLoaded();
    FightWithInterruptions(); // the first battle allocates what is kept
    const ResourceUse initialUse;
    std::vector<int64_t> growth;
    size_t previousBytes = initialUse.Bytes;
    for (int battles = EnvironmentNumber("BATTLES", 10); battles > 1 && Errors.empty(); battles--) {
        FightWithInterruptions();
        const ResourceUse currentUse;
        growth.push_back(int64_t(currentUse.Bytes) - int64_t(std::exchange(previousBytes, currentUse.Bytes)));
        EXPECT_EQ(currentUse.Threads, initialUse.Threads);
        EXPECT_NEAR(currentUse.Components, initialUse.Components, 30); // a pop-up may be on the screen
    }
    ASSERT_THAT(Errors, testing::IsEmpty());
    // Clips and models are kept from their first use on. A real leak would grow with every battle.
    EXPECT_LT(previousBytes, initialUse.Bytes + 5'000'000) << testing::PrintToString(growth);
    std::ranges::sort(growth);
    EXPECT_LT(growth[growth.size() / 4], 20'000) << testing::PrintToString(growth);
}

/// A key that is pressed before a frame already moves the hero in that frame.
TEST_F(ManyBattlesTest, KeysTakeEffectInTheNextFrame) {
    WaitUntilLoaded();
    InputController& input = *MainManager::Instance()->InputController();
    ASSERT_TRUE(RunUntil(60, [&] { return IsBattleInState(BattleSessionState::Battle) && input.Player(); }));
    SetBotPlaying(false);
    RunFor(2);
    const auto& hero = BattleRenderer::Instance().CharactersRenderer->GetControllerItem(*input.Player()).GetObject();
    const auto getPose = [&] { return std::pair(hero.Position(), hero.Rotation() * Vector3f::forward); };
    const auto initialPose = getPose();
    Step();
    ASSERT_EQ(getPose(), initialPose) << "the hero must stand still without input";
    engine::Input::Current().Report(engine::KeyChange{engine::Key::W, true});
    Step();
    EXPECT_NE(getPose(), initialPose);
}

thread_local int64_t AllocationCount = 0;

/// Triggers, raycasts and bots once allocated a thousand times per frame, until they reused their lists.
TEST_F(ManyBattlesTest, MostFramesNeedFewAllocations) {
    static const int installed = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t) { ++AllocationCount; }, [](const volatile void*) {});
    ASSERT_GT(installed, 0);
    WaitUntilLoaded();
    EXPECT_TRUE(RunUntil(60, [] { return IsBattleInState(BattleSessionState::Battle); }));
    RunFor(15);
    std::vector<int64_t> counts;
    RunUntil(10, [&] {
        counts.push_back(std::exchange(AllocationCount, 0));
        return false;
    });
    std::ranges::sort(counts);
    EXPECT_LT(counts[counts.size() / 2], 200); // usually, somebody attacks, is hit or speaks
}

}

#endif
