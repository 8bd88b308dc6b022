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

#if __has_feature(address_sanitizer) // it counts the allocated memory; release builds run battles too

namespace {

struct ManyBattlesTest : WholeBattle {
    /// Resources that a battle could leak.
    struct ResourceUse {
        size_t Bytes = __sanitizer_get_current_allocated_bytes();
        int32_t Components = engine::Scene::FindAll<engine::Component>(engine::Inactive::Included).Count();
        int64_t Threads = std::distance(std::filesystem::directory_iterator("/proc/self/task"), {});
    };

    /// Otherwise, the pool would start its default threads in whichever battle needs them first.
    static void StartThreadPool() {
        const ptrdiff_t workers = std::max(4u, std::thread::hardware_concurrency());
        const auto allAreThere = std::make_shared<std::latch>(workers + 1);
        for (ptrdiff_t i = 0; i < workers; i++)
            base::ThreadPool::Post([allAreThere] { allAreThere->arrive_and_wait(); });
        allAreThere->arrive_and_wait();
    }
    void Play(double seconds) {
        RunUntil(seconds, [] { return false; });
    }
    /// The stick is still held when the gamepad is disconnected.
    void DisconnectGamepad() {
        engine::Input& devices = engine::Input::Current();
        devices.Report(engine::PadsChange{{"pad"}});
        devices.Report(engine::PadChange{engine::PadPart::LeftStickY, 1});
        Play(2);
        devices.Report(engine::PadsChange{});
        Play(1);
    }
    void SwitchAwayFromWindow() {
        engine::World::Current().Focus(false);
        engine::World::Current().Pause(true);
        Play(1);
        engine::World::Current().Pause(false);
        engine::World::Current().Focus(true);
    }
    void ResizeWindow() {
        for (const Vector2i size : {Vector2i{800, 600}, {1920, 1080}, {1280, 720}}) {
            engine::Screen::Current().SetSize(size, false);
            Play(0.5);
        }
    }

    void VisitBuildings() {
        auto& buildings = *VillageRenderer::Instance()->VillageBuildingsRenderer;
        const auto all = buildings.ExteriorRenderers();
        for (const auto& [type, exterior] : all) {
            buildings.ShowVillageBuilding(type);
            Play(0.3);
        }
        buildings.HideActiveBuilding(true);
    }

    void FightWithInterruptions() {
        EXPECT_TRUE(RunUntil(60, [] { return IsBattleInState(BattleSessionState::Battle); }));
        Play(10);
        DisconnectGamepad();
        SwitchAwayFromWindow();
        ResizeWindow();
        BX::Core::RandomUtils::Seed(1); // each battle has the same heroes
        auto& session = *GetMainManager().Session();
        session.SessionController->SetTeamWin(session.GetEnemyTeam(), BattleEndReason::AllDrakarsDead);
        Village.StartsBattles = false;
        EXPECT_TRUE(RunUntil(60, IsVillageShown));
        VisitBuildings();
        Village.StartsBattles = true;
        WaitUntilLoaded();
    }
};

/// Runs ten battles, and opens all buildings in between. BATTLES in the environment changes the number.
TEST_F(ManyBattlesTest, LeaveMemoryAndThreadsAsTheyWere) {
    StartThreadPool();
    WaitUntilLoaded();
    FightWithInterruptions(); // the first one allocates what is kept
    const ResourceUse first;
    std::vector<int64_t> growth;
    size_t before = first.Bytes;
    for (int battles = EnvironmentNumber("BATTLES", 10); battles > 1 && Errors.empty(); battles--) {
        FightWithInterruptions();
        const ResourceUse left;
        growth.push_back(int64_t(left.Bytes) - int64_t(std::exchange(before, left.Bytes)));
        EXPECT_EQ(left.Threads, first.Threads);
        EXPECT_NEAR(left.Components, first.Components, 30); // a pop-up may be on the screen
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
    // Clips and models are kept from their first use on. A real leak would grow with every battle.
    EXPECT_LT(before, first.Bytes + 5'000'000) << testing::PrintToString(growth);
    std::ranges::sort(growth);
    EXPECT_LT(growth[growth.size() / 4], 20'000) << testing::PrintToString(growth);
}

/// A key that is pressed before a frame already moves the hero in that frame.
TEST_F(ManyBattlesTest, KeysAreSeenInTheNextFrame) {
    WaitUntilLoaded();
    InputController& input = *MainManager::Instance()->InputController();
    ASSERT_TRUE(RunUntil(60, [&] { return IsBattleInState(BattleSessionState::Battle) && input.Player(); }));
    SetBotPlaying(false);
    Play(2);
    const auto& hero = BattleRenderer::Instance().CharactersRenderer->GetControllerItem(*input.Player()).GetObject();
    const auto place = [&] { return std::pair(hero.Position(), hero.Rotation() * Vector3f::forward); };
    const auto before = place();
    Step();
    ASSERT_EQ(place(), before) << "the hero stands still";
    engine::Input::Current().Report(engine::KeyChange{engine::Key::W, true});
    Step();
    EXPECT_NE(place(), before);
}

thread_local int64_t AllocationCount = 0;

/// Triggers, raycasts and bots once allocated a thousand times per frame, until they reused their lists.
TEST_F(ManyBattlesTest, FramesWithoutEventsNeedNoAllocations) {
    static const int installed = __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t) { ++AllocationCount; }, [](const volatile void*) {});
    ASSERT_GT(installed, 0);
    WaitUntilLoaded();
    EXPECT_TRUE(RunUntil(60, [] { return IsBattleInState(BattleSessionState::Battle); }));
    Play(15);
    std::vector<int64_t> counts;
    RunUntil(10, [&] {
        counts.push_back(std::exchange(AllocationCount, 0));
        return false;
    });
    std::ranges::sort(counts);
    EXPECT_LT(counts[counts.size() / 2], 200); // somebody attacks, is hit or speaks
}

}

#endif
