#include "engine/Headless.h"
#include "engine/app/MainThread.h"
#include "engine/device/Screen.h"
#include "engine/routine/Time.h"

#include <SDL.h>

namespace engine {
namespace {

using testing::ElementsAre;

struct Listener : Component {
    int32_t FramesLeft = 100;
    RECORD(Listener)

private:
    void OnFrame() override {
        if (--FramesLeft == 0) Application::Quit();
    }
    void OnPause(bool isPaused) override { Diary::Add(isPaused ? "paused" : "resumed"); }
    void OnFocus(bool hasFocus) override { Diary::Add(hasFocus ? "focused" : "left"); }
    void OnQuit() override { Diary::Add("quit " + std::to_string(Application::IsQuitting())); }
    void OnDestroyed() override { Diary::Add("destroyed"); }
};
DESCRIBE(Listener, Base<Component>)

struct Freed : Component {
    ~Freed() override { Diary::Add(MainThread::IsCurrent() ? "freed here" : "freed elsewhere"); }
    RECORD(Freed)
};
DESCRIBE(Freed, Base<Component>)

TEST(Application, RunsUntilItIsToldToQuit) {
    Application application({.IsHeadless = true});
    Scene::Create("a").Add<Listener>().FramesLeft = 3;
    application.Run();
    EXPECT_EQ(Time::Frame(), 3);
    EXPECT_THAT(Diary::Take(), ElementsAre("quit 1"));
    EXPECT_TRUE(Application::IsQuitting());
    EXPECT_THROW(Application({.IsHeadless = true}), base::InvalidOperationException);
}

TEST(Application, StartsAnewAsOftenAsTestsLike) {
    Diary::Take();
    for (int i = 0; i < 100; ++i) {
        Application application({.IsHeadless = true});
        EXPECT_FALSE(Application::IsQuitting());
        EXPECT_EQ(Scene::Roots().Count(), 0);
        Scene::Create("a").Add<Listener>();
        application.Step(0.02);
        EXPECT_EQ(Time::Frame(), 1);
    }
    EXPECT_EQ(Diary::Take().size(), 200);
    EXPECT_THROW(Time::Frame(), base::InvalidOperationException);
}

void Push(SDL_WindowEventID change) {
    SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = static_cast<uint8_t>(change)}};
    SDL_PushEvent(&event);
}

TEST(Application, HearsFromItsWindowWhatTheUserDoes) {
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "dummy");
    Application application({.Size = {640, 480}});
    Scene::Create("a").Add<Listener>();
    application.Step(0);
    Diary::Take();
    Push(SDL_WINDOWEVENT_FOCUS_LOST);
    Push(SDL_WINDOWEVENT_MINIMIZED);
    application.Step(0);
    EXPECT_FALSE(Application::HasFocus());
    Push(SDL_WINDOWEVENT_RESTORED);
    Push(SDL_WINDOWEVENT_FOCUS_GAINED);
    application.Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("paused", "left", "resumed", "focused"));

    SDL_SetWindowSize(SDL_GetWindowFromID(1), 800, 600); // as the user would
    SDL_Event close{.type = SDL_QUIT};
    SDL_PushEvent(&close);
    application.Run();
    EXPECT_EQ(Screen::Current().Size(), (Vector2i{800, 600}));
    EXPECT_THAT(Diary::Take(), ElementsAre("quit 1"));
}

struct MainThreadWork : Headless {};

TEST_F(MainThreadWork, GetsWhatOthersHandOverOnceAFrame) {
    std::thread([] {
        EXPECT_FALSE(MainThread::IsCurrent());
        EXPECT_THROW(Application::Quit(), base::InvalidOperationException);
        MainThread::HandOver([] {
            Diary::Add("first");
            MainThread::HandOver([] { Diary::Add("second"); });
            throw base::Exception("third");
        });
    }).join();
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("first"));
    EXPECT_THAT(Errors, ElementsAre("third"));
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("second"));
}

TEST_F(MainThreadWork, MemoryGoesOnTheMainThreadWhoeverLetsGoLast) {
    base::Ref<Freed> held(&Scene::Create("a").Add<Freed>());
    DestroyNow(held->Object());
    App->Step(0);
    EXPECT_THROW(held->Object(), base::NullReferenceException) << "its object has gone before it";
    std::thread([held = std::move(held)]() mutable { held = nullptr; }).join();
    EXPECT_THAT(Diary::Take(), ElementsAre());
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("freed here"));
}

}
}
