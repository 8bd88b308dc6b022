/*
 * Checks that an icon ends up with the picture requested last, that cancelled or failed requests
 * leave it empty, and that destroying it during a load is an error. Asynchronous requests finish
 * only while the fixture ticks its context and steps the app; SetSprite takes effect at once.
 */
#include "app/assets/SpriteLoading.h"

#include "WaitUntil.h"
#include "async/ThreadSyncContext.h"
#include "base/Thread.h"
#include "engine/Headless.h"
#include "engine/assets/Sprite.h"

namespace {

struct SpriteLoadingTest : engine::Headless {
    template <class IsDone> void StepUntil(IsDone isDone) {
        WaitUntil(isDone, [&] {
            base::Thread::Sleep(std::chrono::milliseconds(1)); // gives other threads time
            Context->Tick();
            App->Step(0.02);
        });
    }
    const base::Ref<Duskel::Async::ThreadSyncContext> Context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope Scope{Context};
    engine::Image& Icon = engine::Scene::Create("icon").Add<engine::Image>();
};

TEST_F(SpriteLoadingTest, ShowsTheLastRequestedPicture) {
    std::string notifications;
    const auto start = [&](const std::string& path, base::CancellationToken token = {}) {
        // The callback runs after this lambda has returned, so it keeps its own copy of the path.
        SpriteLoading::SetSpriteAsync(engine::Handle(Icon), path, token,
                                      [&notifications, path] { notifications += path; });
    };
    start("gui/axe");
    EXPECT_FALSE(Icon.IsOn()) << "the icon is hidden until its picture has loaded";
    start("gui/shield");
    StepUntil([&] { return !notifications.empty(); });
    // The wait stops at the first notification, so this also shows that the replaced request for
    // the axe did not report before the shield.
    EXPECT_EQ(notifications, "gui/shield");
    EXPECT_TRUE(Icon.IsOn());
    EXPECT_EQ(Icon.Sprite, SpriteLoading::LoadSprite("gui/shield"));

    base::CancellationSource cancelled;
    cancelled.Cancel();
    start("gui/shield", cancelled.Token()); // this picture is cached by now, so it would appear immediately
    // The call removes the shield shown so far, even though its token was cancelled beforehand.
    EXPECT_FALSE(Icon.Sprite);
    SpriteLoading::SetSprite(engine::Handle(Icon), "gui/shield");
    EXPECT_TRUE(Icon.Sprite);
    SpriteLoading::SetSprite(engine::Handle(Icon), "ab"); // there is no such picture
    EXPECT_FALSE(Icon.Sprite);
}

TEST_F(SpriteLoadingTest, ADestroyedTargetIsAnError) {
    SpriteLoading::SetSpriteAsync(engine::Handle(Icon), "gui/shield");
    // The request holds a handle rather than a reference, so it can tell that the icon is gone.
    engine::DestroyNow(Icon);
    // The condition is never true, so only an exception can end the wait.
    EXPECT_THROW(StepUntil([] { return false; }), base::Exception);
}

}
