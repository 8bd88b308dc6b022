/*
 * Runs the archive manager in a headless program against a small set of archives that the fixture
 * writes as JSON files. The fixture adds the files, creates the program, initializes the manager
 * and only then subscribes to its events, so the recorded downloads and progress come from the
 * test's own requests. Tests either hand a routine to the shared runner or step it themselves,
 * with a frame of the program between steps. They check when archives are unloaded, how failures
 * are reported and retried, and how assets are picked by name.
 */
#include "app/assets/AssetBundleManager.h"

#include "app/Program.h"
#include "app/TestContent.h"
#include "app/singletons/RoutineRunner.h"

#include <gmock/gmock.h>

namespace {

using BX::Core::Engine::RoutineRunner;
using testing::ElementsAre;

// The fixture never calls Program::Start, so this launcher only fills the template parameter.
struct ArchiveLauncher final : PlainLauncher {
    RECORD(ArchiveLauncher)
};
DESCRIBE(ArchiveLauncher, Base<engine::Component>)

/// An arena that needs two other archives. A second arena lacks one of its archives.
struct AssetBundleManagerTest : testing::Test {
    AssetBundleManagerTest() {
        // Both arenas need "rocks". "pillars" is listed here but gets no files below, which is
        // what makes loading "arenas/rome" fail.
        Add("manifest/AssetArchiveManifest", R"({"type": "AssetArchiveManifest", "Dependencies":
            {"arenas/paris": ["rocks", "trees"], "arenas/rome": ["rocks", "pillars"]}})");
        Add("arenas/paris/paris", R"({"name": "Paris"})");
        Add("arenas/paris/bridge", R"({"name": "Bridge"})");
        // The last part of a path names the asset and the rest names the archive: "rocks/rock" is
        // the asset "rock" in the archive "rocks".
        for (const std::string name : {"arenas/rome/rome", "rocks/rock", "trees/tree"}) Add(name, R"({"name": "any"})");
        Program.emplace();
        Run(Manager().InitAsync());
        Subscription.Add(Manager().EventStartAssetBundleLoading,
                         [this](std::string path) { StartedDownloads.push_back(path); });
        Subscription.Add(Manager().EventUpdateAssetBundleLoading, [this](std::string path, float progress) {
            // Reports of the dependencies would mix with those of the arena, and the test could
            // not expect one rising series.
            if (path.starts_with("arenas")) Progress.push_back(progress);
        });
    }
    // This body runs before the members are destroyed, so the manager is freed while the program
    // and its content still exist.
    ~AssetBundleManagerTest() override { AssetBundleManager::FreeInstance(); }
    static AssetBundleManager& Manager() { return AssetBundleManager::Instance(); }
    // Steps the program until the routine ends. An error in a frame ends the program, and
    // StepUntil then throws it here.
    void Run(engine::AnyRoutine routine) {
        const auto running = RoutineRunner::Instance().StartRoutine(std::move(routine));
        Program->StepUntil([&] { return !running.IsRunning(); });
    }
    std::vector<std::string> LoadedBundles() const {
        std::vector<std::string> paths;
        for (const auto& [path, reference] : Manager().AssetBundleReferences()) paths.push_back(path);
        return paths;
    }

    // Must stay above Program: the content folder is swapped before the program starts and is
    // restored only after the program is gone.
    const TestContent Content;
    std::optional<::Program<ArchiveLauncher>> Program;
    std::vector<std::string> StartedDownloads;
    std::vector<float> Progress;
    Subscriptions Subscription;

private:
    void Add(const std::string& path, std::string_view content) const {
        Content.Add("generated/streaming/archives/" + path + ".json", content);
    }
};

TEST_F(AssetBundleManagerTest, DependenciesStayLoadedWhileTheirObjectExists) {
    engine::Handle<engine::SceneObject> paris;
    Manager().StartSceneObjectLoading<>("arenas/paris", {.ProgressBarParams = {0, 1}}, {}, Priority::High,
                                        [&](const engine::Handle<engine::SceneObject>& loaded) { paris = loaded; });
    Program->StepUntil([&] { return bool(paris); });
    EXPECT_EQ(paris->Name(), "Paris(Clone)");
    EXPECT_THAT(StartedDownloads, ElementsAre("arenas/paris", "rocks", "trees"));
    EXPECT_TRUE(std::ranges::is_sorted(Progress));
    EXPECT_EQ(Progress.back(), 1);
    EXPECT_EQ(Manager().AssetBundleRequestCounts().Count(), 0);

    Program->Application->Step(1.1); // unused archives are unloaded every second
    // The object is a copy, so it no longer needs the archive that it comes from.
    EXPECT_THAT(LoadedBundles(), ElementsAre("rocks", "trees"));
    // The copy is what kept "rocks" and "trees" loaded. The step after this gives the manager time
    // for another round of unloading.
    engine::DestroyNow(*paris);
    Program->Application->Step(1.1);
    EXPECT_THAT(LoadedBundles(), ElementsAre());
}

TEST_F(AssetBundleManagerTest, FailedLoadsAreReportedAndRetriedLater) {
    std::vector<std::string> errors;
    // With this setting a failure goes to the error callback and the routine ends normally, so Run
    // returns instead of throwing.
    const LoadingParams callbackForErrors{.FailActionType = FailActionType::Callback};
    const auto load = [&](const std::string& path) {
        Run(Manager().LoadAssetBundleAsyncExtended(
            path, callbackForErrors, {}, [](const base::Ref<engine::Archive>&) { ADD_FAILURE(); },
            [&](const std::string& error) { errors.push_back(error); }));
    };
    load("arenas/rome");
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_THAT(errors[0], testing::StartsWith("'pillars' is missing."));
    StartedDownloads.clear();
    load("arenas/oslo");
    load("arenas/oslo"); // fails without another download
    // One error from "arenas/rome" and two from "arenas/oslo": the second attempt is reported
    // although it downloads nothing.
    EXPECT_EQ(errors.size(), 3u);
    // After this step the failure no longer blocks the path, so the third attempt downloads again
    // and makes two downloads in total.
    Program->Application->Step(1.1);
    load("arenas/oslo");
    EXPECT_THAT(StartedDownloads, ElementsAre("arenas/oslo", "arenas/oslo"));
    EXPECT_THROW(Manager().UnloadAssetBundle(""), base::ArgumentNullException);
    EXPECT_THROW(Manager().UnloadAssetBundle("arenas/oslo/none"), base::KeyNotFoundException);
}

TEST_F(AssetBundleManagerTest, LoadsAllAssetsOrOneByName) {
    auto objects = Manager().LoadSceneObjectsAsync<>(BXList<std::string>{"arenas/paris", "rocks"});
    while (objects.Step()) Program->Step();
    EXPECT_EQ(objects.Value().Count(), 3); // Paris, its bridge and the rock
    auto bridge = Manager().LoadAssetAsyncIterator<engine::SceneObject>("arenas/paris", {.SyncAssetLoading = true},
                                                                        {.AssetName = "bridge"});
    while (bridge.Step()) Program->Step();
    // The asset is requested by its file name, "bridge", while the object takes its name,
    // "Bridge", from the JSON.
    EXPECT_EQ(bridge.Value()->Name(), "Bridge");
    auto none = Manager().LoadAssetAsyncIterator<engine::SceneObject>("arenas/paris", {}, {.AssetName = "none"});
    // The archive exists but has no such asset. The whole loop is inside the check because the
    // error comes out of a step of the routine.
    EXPECT_THROW(while (none.Step()) Program->Step(), base::InvalidOperationException);
}

}
