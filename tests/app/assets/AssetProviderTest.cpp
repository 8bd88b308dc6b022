/*
 * Checks how the asset provider loads pictures and templates: directly, through a task, through a
 * routine stepped by hand, or as a prioritized request with callbacks. The fixture installs its
 * own synchronization context, and asynchronous loads advance only while a test ticks that context
 * and steps the app. Depending on the call and its parameters, a missing asset gives an exception,
 * an empty result or an error callback, and the tests pin down which.
 */
#include "app/assets/AssetProvider.h"

#include "WaitUntil.h"
#include "async/ThreadSyncContext.h"
#include "base/Thread.h"
#include "core/diagnostics/Guards.h"
#include "engine/Headless.h"
#include "engine/assets/Sprite.h"
#include "engine/scene/Scene.h"

#include <gmock/gmock.h>

namespace BX::Core::Engine::test {

using engine::Handle;
using engine::Sprite;
using engine::Texture;

// The last part of BoardPath is the name of this class, so the two must change together.
struct Board : engine::Component {
    RECORD(Board)
};
DESCRIBE(Board, Base<engine::Component>)

namespace {

const std::string Shield = "gui/shield";
const std::string BoardPath = "templates/scripts/Board"; // has no file: the engine generates it from the class

struct AssetProviderTest : engine::Headless {
    template <class IsDone> void StepUntil(IsDone isDone) {
        WaitUntil(isDone, [&] {
            base::Thread::Sleep(std::chrono::milliseconds(1)); // gives other threads time
            Context->Tick();
            App->Step(0.02);
        });
    }
    // GetResult is called only after completion, so it never has to block the thread that does the
    // ticking. If the task failed, it throws the task's error, which the tests for missing assets
    // rely on.
    template <class T> T Await(const Duskel::Async::Task<T>& task) {
        StepUntil([&] { return task.IsCompleted(); });
        return task.GetResult();
    }
    const base::Ref<Duskel::Async::ThreadSyncContext> Context = base::Make<Duskel::Async::ThreadSyncContext>();
    // Must stay below Context: it is built from it and has to be undone before the context goes
    // away.
    const base::SyncContextScope Scope{Context};
    AssetProvider& Provider = AssetProvider::Instance();
};

TEST_F(AssetProviderTest, KeepsCachedAssets) {
    // Nothing holds the first sprite once its id is read, so only the cache can save it from
    // ReleaseUnused. A difference of 0 means that the second load returned the same object.
    const auto getIdChange = [&](LoadingParams params) {
        const int32_t oldId = Provider.LoadAsset<Sprite>(Shield, params)->Id();
        engine::Resources::ReleaseUnused();
        return Provider.LoadAsset<Sprite>(Shield)->Id() - oldId;
    };
    EXPECT_NE(getIdChange(LoadingParams::Default), 0);
    EXPECT_EQ(getIdChange(LoadingParams::DefaultCached), 0);
    EXPECT_THROW(Provider.LoadAsset<Texture>(Shield), BX::Core::AssertionException)
        << "a path must have a single type of asset";
    // This also forgets that the path was loaded as a sprite, so the same path can now give a
    // texture.
    Provider.ClearCache();
    EXPECT_TRUE(Provider.LoadAsset<Texture>(Shield));
}

TEST_F(AssetProviderTest, ReportsMissingAssets) {
    EXPECT_THROW(Provider.LoadAsset<Sprite>(""), BX::Core::AssertionException);
    EXPECT_FALSE(Provider.LoadAsset<Sprite>("ab", LoadingParams::DefaultUnimportant));
    try {
        Provider.LoadSceneObject("ab");
        FAIL();
    } catch (const base::Exception& error) {
        // The codes are joined without a separator: 97 for "a" and 98 for "b" give "9798".
        EXPECT_EQ(error.Message(), "Resource loading failed. Path: ab\n9798"); // with the codes of its characters
    }
    // A missing asset gives an empty result here even with default parameters, whereas a missing
    // scene object throws unless its load is marked unimportant.
    EXPECT_FALSE(Await(Provider.LoadAssetAsync<Sprite>("ab")));
    EXPECT_FALSE(Await(Provider.LoadSceneObjectAsync("ab", LoadingParams::DefaultUnimportant)));
    EXPECT_THROW(Await(Provider.LoadSceneObjectAsync("ab")), base::Exception);
}

TEST_F(AssetProviderTest, PutsCopiesOfTemplatesIntoTheScene) {
    engine::SceneObject& holder = engine::Scene::Create("holder");
    holder.SetPosition({1, 2, 3});
    const Handle<Board> board = Provider.LoadSceneObject<Board>(
        BoardPath, {}, {.Enabled = false, .Parent = holder, .WorldPositionStays = false});
    EXPECT_EQ(board->GetObject().Parent(), Handle(holder));
    // With WorldPositionStays off, the copy keeps its offset from the holder, which is zero, and
    // lands at (1, 2, 3). The load below leaves the option out, and its copy stays at the origin.
    EXPECT_EQ(board->GetObject().Position(), holder.Position());
    EXPECT_FALSE(board->GetObject().IsActive());
    EXPECT_EQ(Provider.LoadSceneObject(BoardPath, {}, {.Parent = holder})->Position(), Vector3f());

    const Handle<Board> other = Await(Provider.LoadSceneObjectAsync<Board>(BoardPath));
    EXPECT_TRUE(other->GetObject().IsActiveInHierarchy());
    auto routine = Provider.LoadSceneObjectAsyncIterator<Board>(BoardPath);
    StepUntil([&] { return !routine.Step(); });
    // Each load puts a new copy into the scene, even for the same path.
    EXPECT_NE(routine.Value(), other);
}

TEST_F(AssetProviderTest, PreloadsAndReportsTheResultUnlessCancelled) {
    std::string notifications;
    const auto start = [&](const std::string& path, base::CancellationToken token, Priority priority = Priority::Low) {
        Provider.StartAssetLoading<Sprite>(
            path, LoadingParams::DefaultCached, priority,
            [&](const base::Ref<Sprite>& sprite) { notifications += sprite->Name() + "\n"; },
            [&](const std::string& error) { notifications += error + "\n"; }, token);
    };
    base::CancellationSource cancelled;
    start(Shield, cancelled.Token());
    cancelled.Cancel();
    start("ab", {});
    // Not even the failure is reported from within the call; callbacks come once the program is
    // stepped.
    EXPECT_EQ(notifications, "");
    start(Shield, {});
    StepUntil([&] { return notifications.find("shield") != notifications.npos; });
    // "shield" appears once although it was requested twice, because the cancelled request calls
    // neither callback.
    EXPECT_EQ(notifications, "Resource loading failed. Path: ab\nshield\n");

    notifications.clear();
    for (const char* first : {"a", "b", "c", "d"}) start(first, {}); // the provider loads four assets at a time
    start("later", {});
    // The first four requests take all the places, so this one and "later" both have to wait, and
    // the higher priority goes first.
    start("urgent", {}, Priority::High);
    StepUntil([&] { return notifications.find("later") != notifications.npos; });
    // If "urgent" were absent, find would return npos, the largest value, and the check would fail
    // as well.
    EXPECT_LT(notifications.find("urgent"), notifications.find("later"));
}

}
}
