/*
 * Checks the way from one level to the next: scene names, the pictures a level may use, the splash
 * scale, and loading itself. The loading tests run a whole program on two small levels, with
 * components that write each call to the shared CallLog. A load goes on only while the program
 * steps, so tests step it until the task completes and then compare the log, line by line and in
 * order. Reading the log also empties it, so each check covers what happened since the last one.
 */
#include "app/loading/LoadingScreen.h"

#include "app/Program.h"
#include "app/TestContent.h"
#include "app/benchmark/BenchmarkManager.h"
#include "app/loading/LoadingScreenView.h"
#include "app/loading/SceneTypeUtils.h"
#include "app/utils/SplashScreenUtils.h"
#include "async/TaskFunctions.h"
#include "engine/render/SpriteRenderer.h"
#include "game/data/kinds/Arenas.h"

#include <gmock/gmock.h>

using BX::Core::Engine::TickableManager;
using engine::CallLog;
using testing::ElementsAre;

/// Logs what the loading screen asks it to do.
class DiaryView : public ZR_Client::Shared::LoadingScreenView {
    void Show(LoadingScreen::ViewType type, BattleMode) override { CallLog::Add("show " + base::EnumText(type)); }
    void Hide() override { CallLog::Add("hide"); }
    void UnloadInactiveResources() override { CallLog::Add("unload"); }
    // Logs nothing, so the expected lists below don't show whether it was called.
    void HACKUnloadBack() override {}
    RECORD(DiaryView)
};
DESCRIBE(DiaryView, Base<engine::Component>)

/// An object in a level.
class Guest : public engine::Component {
    // The line holds the scene name at that moment, so "guest in hill" also shows that the scene
    // had changed before its objects started.
    void OnStarted() override { CallLog::Add("guest in " + engine::Scene::Name()); }
    void OnDestroyed() override { CallLog::Add("guest goes"); }
    RECORD(Guest)
};
DESCRIBE(Guest, Base<engine::Component>)

class OwnBenchmark : public ZR_Client::Shared::BenchmarkManager {
    engine::Routine<> LoadBenchmarkAsync() override {
        // The line comes a frame later, so it appears only if the loader runs the routine to its
        // end.
        co_await engine::NextFrame();
        CallLog::Add("benchmark");
    }
    RECORD(OwnBenchmark)
};
DESCRIBE(OwnBenchmark, Base<engine::Component>)

class LoadingLauncher final : public PlainLauncher {
    Task HandleLaunch() override { return LoadingScreen::CreateInstanceAsync(); }
    RECORD(LoadingLauncher)
};
DESCRIBE(LoadingLauncher, Base<engine::Component>)

namespace {

TEST(SceneTypeUtils, EachLevelIsAScene) {
    EXPECT_EQ(SceneTypeUtils::ToSceneName(SceneType::PlayerVillage), "player_village_optimized");
    EXPECT_EQ(SceneTypeUtils::ToSceneName(ArenaType::Nemeton), "nemeton_optimized");
    // Goes through the whole enum: an arena without a scene type of the same name fails here.
    for (const ArenaType arena : base::EnumValues<ArenaType>())
        EXPECT_EQ(base::EnumName(SceneTypeUtils::ToSceneType(arena)), base::EnumName(arena));
    // Arenas can be combined as flags, but a combination has no single scene. A cast also lets in
    // numbers that aren't scene types, so these functions must throw.
    EXPECT_THROW(SceneTypeUtils::ToSceneName(ArenaType::Lindisfarne | ArenaType::Paris), base::Exception);
    EXPECT_THROW(SceneTypeUtils::ToSceneName(SceneType(8)), base::Exception);
    EXPECT_THROW(SceneTypeUtils::IsBattleScene(SceneType(8)), base::Exception);
    EXPECT_EQ(SceneTypeUtils::BattleSceneTypes().Count(), 7);
    EXPECT_EQ(SceneTypeUtils::TryGetSceneTypeByHostSceneName("player_village_Host"), SceneType::PlayerVillage);
    // Scene names end in "_optimized", so the bare name finds nothing. That is an empty result,
    // not an exception.
    EXPECT_EQ(SceneTypeUtils::TryGetSceneTypeByName("player_village"), std::nullopt);
    EXPECT_EQ(LoadingScreen::TryGetInvalidAtlasNameForScene("nemeton_optimized"), "atlas_village");
}

struct LevelAssetsTest : engine::Headless {};

TEST_F(LevelAssetsTest, VillagePicturesInBattlesAreReported) {
    const auto texture = base::Make<engine::Texture>(Vector2i(8, 8));
    // The name only begins with "atlas_village", so the check must match a part of the name.
    texture->SetName("atlas_village_2");
    engine::Scene::Create("roof").Add<engine::SpriteRenderer>().Sprite = base::Make<engine::Sprite>(texture);
    EXPECT_NO_THROW(LoadingScreen::CheckLevelAssets("player_village_optimized"));
    try {
        LoadingScreen::CheckLevelAssets("paris_optimized");
        FAIL();
    } catch (const base::Exception& error) {
        EXPECT_EQ(error.Message(), "Invalid texture detected! atlas_village_2. Path /roof (engine.SpriteRenderer)\n");
    }
}

TEST(SplashScreenUtils, PicturesGrowOnWiderScreens) {
    const auto getScaleOn = [](Vector2i size) {
        // SplashScreenCoef takes no size. It depends on this object, which must live until the
        // call returns.
        const engine::Screen screen(size);
        return SplashScreenUtils::SplashScreenCoef();
    };
    EXPECT_EQ(getScaleOn({1280, 720}), 1);
    EXPECT_EQ(getScaleOn({1024, 768}), 1);
    // The scale is the aspect ratio divided by 16:9, but at least 1: 2400 / 1200 = 2, and 2 / (16
    // / 9) = 1.125. The narrower 1024 x 768 stays at 1.
    EXPECT_FLOAT_EQ(getScaleOn({2400, 1200}), 1.125f);
}

/// A game with two levels.
struct LoadingScreenTest : testing::Test {
    LoadingScreenTest() {
        Content.Add("scenes/loading.json", R"({"objects": []})");
        for (const std::string level : {"harbour", "hill"})
            Content.Add("generated/streaming/scenes/" + level + "/" + level + ".json",
                        R"({"objects": [{"name": "Guest", "components": [{"type": "Guest"}]}]})");
        AddTemplate("LoadingScreenView", "DiaryView");
        AddTemplate("BenchmarkManager", "OwnBenchmark");
        Start();
    }
    // Also restarts a running program. Lines logged during the launch are dropped, so that a test
    // sees only its own.
    void Start() {
        Program.reset();
        Program.emplace();
        Program->Start();
        Program->WaitUntilLaunched();
        CallLog::PopLines();
    }
    void Await(const Duskel::Async::Task<>& task) {
        Program->StepUntil([&] { return task.IsCompleted(); });
        // Throws the exception of a failed load, which would otherwise go unnoticed.
        task.GetResult();
    }

    // Declared before the program, so it is destroyed after it.
    const TestContent Content;
    std::optional<::Program<LoadingLauncher>> Program;

private:
    void AddTemplate(const std::string& name, const std::string& component) const {
        Content.Add("resources/templates/scripts/" + name + ".json",
                    R"({"components": [{"type": ")" + component + R"("}]})");
    }
};

TEST_F(LoadingScreenTest, ReplacesOneLevelWithAnother) {
    LoadingScreen& screen = LoadingScreen::Instance();
    Await(screen.LoadAsync("harbour"));
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("show Village", "unload", "guest in harbour"));
    EXPECT_TRUE(TickableManager::Enabled);

    screen.CurrentViewType = LoadingScreen::ViewType::Training;
    screen.CurrentBattleMode = BattleMode::Benchmark;
    LoadingScreen::DebugSuspendBattleStarting = true;
    const auto loading = screen.LoadAsync("hill");
    EXPECT_THROW(screen.LoadAsync("harbour").GetResult(), BX::Core::AssertionException);
    // Takes at least 50 steps, and more until the loading scene is reached. The extra steps would
    // reveal a load that ignores the suspension.
    for (int i = 0; i < 50 || engine::Scene::Name() != "loading"; ++i) Program->Step();
    EXPECT_FALSE(TickableManager::Enabled);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("show Training", "unload", "guest goes"));
    LoadingScreen::DebugSuspendBattleStarting = false;
    Await(loading);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("guest in hill", "benchmark"));
}

TEST_F(LoadingScreenTest, TheProgramCanEndWhileALevelLoads) {
    // Each round ends the program at another stage of the load, and then a new one must launch.
    for (const std::string scene : {"", "loading", "hill"}) {
        Ignore(LoadingScreen::Instance().LoadAsync("hill"));
        Program->StepUntil([&] { return engine::Scene::Name() == scene; });
        Start();
    }
}

TEST_F(LoadingScreenTest, AfterAMissingLevelTheNextOneCanBeLoaded) {
    LoadingScreen& screen = LoadingScreen::Instance();
    try {
        // The fixture has no content for this level, so the load gets stuck in the loading scene
        // and Await throws.
        Await(screen.LoadAsync("valley"));
        ADD_FAILURE();
    } catch (const base::Exception& error) {
        EXPECT_EQ(error.Message(), "Invalid active scene 'loading'. Scene 'valley' isn't loaded!");
    }
    // A failed load leaves ticking disabled. Only the next successful load turns it on again.
    EXPECT_FALSE(TickableManager::Enabled);
    Await(screen.LoadAsync("hill"));
    EXPECT_TRUE(TickableManager::Enabled);
}

}
