/*
 * Checks the application's main loop: the order of callbacks within a frame, how it ends, how time
 * advances, and how work from other threads reaches the main thread. An Observer component writes
 * a line to CallLog for each callback, and the tests compare these lines after stepping or running
 * the application. Tests that need an exact duration pass it to Step or move a ManualClock, which
 * Run measures. The last two tests use an offscreen window and push SDL events into it, since
 * input and window changes arrive that way.
 */
#include "base/ManualClock.h"
#include "engine/Headless.h"
#include "engine/Offscreen.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"
#include "engine/routine/MainThread.h"
#include "engine/routine/MainThreadWork.h"
#include "engine/routine/Time.h"
#include "engine/scene/World.h"
#include "engine/ui/CanvasEvents.h"
#include "engine/ui/InputField.h"

#include <SDL.h>
#include <signal.h>

namespace engine {
namespace {

using testing::ElementsAre;

/// Records its callbacks. OnFrame also calls `Do`.
struct Observer : Component {
    std::function<void()> Do;
    Routine<> Watch() {
        for (;;) {
            // Waits before the first line, so the routine logs nothing in the frame in which it
            // starts.
            co_await NextFrame();
            CallLog::Add("routine");
        }
    }
    RECORD(Observer)

private:
    void OnStarted() override { StartRoutine(Watch()); }
    void OnFixed() override { CallLog::Add("fixed"); }
    void OnFrame() override {
        CallLog::Add("frame");
        MainThread::Post([] { CallLog::Add("work"); });
        if (Do) Do();
    }
    void OnLate() override { CallLog::Add("late"); }
    void OnPause(bool isPaused) override { CallLog::Add(isPaused ? "paused" : "resumed"); }
    void OnFocus(bool hasFocus) override { CallLog::Add(hasFocus ? "focus" : "no focus"); }
    // Quitting must already be known when this runs, since components may ask for it here.
    void OnQuit() override { CallLog::Add(Application::IsQuitting() ? "quit" : "quit too early"); }
    void OnDestroyed() override { CallLog::Add("destroyed"); }
};
DESCRIBE(Observer, Base<Component>)

struct ApplicationTest : Headless {
    Observer& FrameObserver = Scene::Create("observer").Add<Observer>();
    ~ApplicationTest() override {
        // Ends the application before the log is emptied. As a member of the base class it would
        // otherwise be destroyed later, and its "destroyed" lines would remain in the log.
        App.reset();
        CallLog::PopLines();
    }
};

TEST_F(ApplicationTest, AFrameHasOneOrder) {
    App->Step(0);
    // Drops the lines of the first frame, in which the observer starts and its routine isn't
    // waiting yet.
    CallLog::PopLines();
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("fixed", "frame", "work", "routine", "late"));
}

TEST_F(ApplicationTest, NoFrameFollowsQuit) {
    FrameObserver.Do = [] { Application::Quit(); };
    // Run has no limit here, so it returns only because of Quit. The current frame is still
    // completed, up to "late".
    App->Run();
    EXPECT_EQ(Time::Frame(), 1);
    App->Step(0);
    EXPECT_EQ(Time::Frame(), 1);
    EXPECT_TRUE(Scene::Find("/observer")) << "objects exist until the end";
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("frame", "work", "late", "quit"));
    App.reset();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("destroyed"));
    EXPECT_TRUE(Application::IsQuitting());
}

TEST_F(ApplicationTest, ALongFrameAdvancesTheGameByAThirdOfASecond) {
    base::ManualClock clock;
    FrameObserver.Do = [&] {
        if (Time::Frame() == 2) EXPECT_FLOAT_EQ(Time::FrameTime(), 1 / 3.0f); // Run allows no more
        // Frame 1 moves the clock by five seconds, and frame 2 is the first to measure them.
        clock.Advance(std::chrono::seconds(5));
    };
    App->Run(3);
    EXPECT_EQ(Time::Frame(), 3);
}

/// While the game loads, drawing gets a quarter of the time. All frames take equally long here, so every fourth one is
/// drawn. With software rendering, drawing a picture takes two frames, so it is every eighth frame.
TEST_F(ApplicationTest, ShowsFewerFramesWhileLoading) {
    // The tests change this fact in place, and it outlives the applications that are created
    // below.
    bool& hasGraphicsChip = Device::Current().Facts.HasGraphicsChip;
    const bool hadGraphicsChip = hasGraphicsChip;
    for (const auto& [hasChip, frames] : {std::pair(true, 3 * 4), {false, 3 * 8}}) {
        hasGraphicsChip = hasChip;
        // Each case needs a new application, whose frame count starts from 0: 12 frames for three
        // pictures with a graphics chip, 24 without.
        App.reset();
        App.emplace(ApplicationOptions{.IsHeadless = true});
        base::ManualClock clock;
        Scene::Create("loading").Add<Observer>().Do = [&] {
            clock.Advance(std::chrono::milliseconds(100));
            // Announces more work in every frame, so that the game counts as loading during the
            // whole run.
            MainThreadWork::Expect(std::chrono::milliseconds(1));
        };
        App->Run(3); // until 3 pictures have been drawn
        EXPECT_EQ(Time::Frame(), frames) << "graphics chip: " << hasChip;
        // Without this, work would still be expected when the next clock starts from 0.
        MainThreadWork::Expect(base::TimeSpan() - clock.Elapsed());
    }
    hasGraphicsChip = hadGraphicsChip;
}

TEST_F(ApplicationTest, EndsWhenTheSystemAsks) {
    signal(SIGHUP, SIG_IGN); // as nohup does
    // The ignored SIGHUP of frame 1 must not end the game, but SIGTERM in frame 2 does, long
    // before the limit of 100.
    FrameObserver.Do = [] { raise(Time::Frame() == 1 ? SIGHUP : SIGTERM); };
    App->Run(100);
    EXPECT_EQ(Time::Frame(), 2);
    // Signal settings belong to the whole process, so later tests would ignore SIGHUP as well.
    signal(SIGHUP, SIG_DFL);
}

TEST_F(ApplicationTest, EndsNormallyWhenTheTerminalIsClosed) {
    // If the first signal brought back the default action, the second would kill the process
    // before the frame has ended.
    FrameObserver.Do = [] {
        raise(SIGHUP); // from the shell
        raise(SIGHUP); // from the system
    };
    App->Run(100);
    EXPECT_EQ(Time::Frame(), 1);
}

TEST_F(ApplicationTest, PauseAndFocusReachAllComponentsThatWereEverActive) {
    FrameObserver.GetObject().SetActive(false);
    SceneObject& neverActive = Scene::Create("never active");
    neverActive.SetActive(false);
    neverActive.Add<Observer>();
    World::Current().Pause(true);
    World::Current().Pause(false);
    World::Current().Focus(false);
    // All three lines come from FrameObserver, which was active before it was switched off. An
    // observer that was never active would double them.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("paused", "resumed", "no focus"));
}

TEST_F(ApplicationTest, OtherThreadsCanPostWork) {
    std::thread other([] {
        // Time and Quit are reserved for the main thread and throw elsewhere, while Post accepts
        // work from any thread.
        EXPECT_THROW(Time::Frame(), base::InvalidOperationException);
        EXPECT_THROW(Application::Quit(), base::InvalidOperationException);
        // An exception must not stop the work behind it: it ends up in Errors, and "this frame" is
        // still logged.
        MainThread::Post([] { throw base::Exception("lost"); });
        MainThread::Post([] {
            // Work posted by other work waits for the next frame. Otherwise work that posts itself
            // again would never let a frame end.
            MainThread::Post([] { CallLog::Add("next frame"); });
            CallLog::Add("this frame");
        });
    });
    other.join();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
    // Without the observer, the log contains only the lines of the posted work.
    DestroyNow(FrameObserver);
    CallLog::PopLines();
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("this frame"));
    EXPECT_THAT(Errors, ElementsAre("lost"));
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("next frame"));
}

TEST_F(ApplicationTest, OnlyOneRunsAtATime) {
    EXPECT_THROW(Application(ApplicationOptions{.IsHeadless = true}), base::InvalidOperationException);
    App.reset();
    App.emplace(ApplicationOptions{.IsHeadless = true});
    // A new application takes over neither the quitting state nor the objects of the one before.
    EXPECT_FALSE(Application::IsQuitting());
    EXPECT_EQ(Scene::Roots().Count(), 0);
}

TEST_F(ApplicationTest, ClocksFollowTheTimeScale) {
    App->Step(0.5);
    EXPECT_EQ(Time::FrameTime(), 0.5f);
    Time::SetScale(2);
    // A new scale applies from the next frame; the running one keeps its time. The next step then
    // gives 0.25 * 2 = 0.5 of game time, so the game clock is at 1.
    EXPECT_EQ(Time::FrameTime(), 0.5f);
    App->Step(0.25);
    EXPECT_EQ(Time::FrameTime(), 0.5f);
    EXPECT_EQ(Time::RealFrameTime(), 0.25f);
    EXPECT_EQ(Time::Game(), 1);
    World::Current().Load("village", {});
    // Loading a scene restarts only this clock; the game clock stays at 1.
    EXPECT_EQ(Time::SinceSceneLoad(), 0);
    Time::SetScale(0);
    // With a scale of 0 the game stands still, but real time still advances by the full second.
    App->Step(1);
    EXPECT_EQ(Time::Game(), 1);
    EXPECT_EQ(Time::RealFrameTime(), 1);
    EXPECT_THROW(Time::SetScale(-1), base::ArgumentOutOfRangeException);
}

/// Records the thread on which it is destroyed.
struct Freed : Component {
    ~Freed() override { CallLog::Add(MainThread::IsCurrent() ? "freed here" : "freed elsewhere"); }
    RECORD(Freed)
};
DESCRIBE(Freed, Base<Component>)

TEST_F(ApplicationTest, ObjectsAreDestroyedOnTheMainThreadWhicheverThreadReleasesThem) {
    DestroyNow(FrameObserver.GetObject());
    // The reference keeps the component's memory after its object is gone, so the test decides
    // where the last release happens.
    base::Ref<Freed> held(&Scene::Create("a").Add<Freed>());
    DestroyNow(held->GetObject());
    App->Step(0);
    EXPECT_THROW(held->GetObject(), base::NullReferenceException) << "its object is destroyed first";
    CallLog::PopLines();
    // Moving the reference into the thread makes that thread the last owner. After join, the
    // release has certainly happened, yet nothing may be freed before the next frame.
    std::thread([held = std::move(held)]() mutable { held = nullptr; }).join();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("freed here"));
}

// SDL copies the event into its queue, so a pointer to the parameter is enough.
void Push(SDL_Event event) { SDL_PushEvent(&event); }
void Push(SDL_WindowEventID change) {
    SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = static_cast<uint8_t>(change)}};
    SDL_PushEvent(&event);
}

TEST(ApplicationWindow, ReportsInput) {
    Offscreen offscreen({640, 480});
    Application& application = *offscreen.App;
    Scene::Create("a").Add<Observer>();
    const auto runFrame = [&] {
        // Empties the log first, so that the result holds the lines of this frame only.
        CallLog::PopLines();
        application.Step(0);
        return CallLog::PopLines();
    };
    runFrame();
    const Input& input = Input::Current();
    // On a French keyboard, the A key is where an English one has Q.
    Push({.key = {.type = SDL_KEYDOWN, .keysym = {SDL_SCANCODE_Q, SDLK_a, KMOD_LCTRL, 0}}});
    Push({.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_RIGHT}});
    runFrame();
    // Held keys go by their place on the keyboard, but shortcuts go by the letter: the same event
    // holds Q and selects all.
    EXPECT_TRUE(input.Keys().IsHeld(Key::Q));
    EXPECT_EQ(input.Typed(), std::string{TypedText::SelectAll});
    // A Russian keyboard also reports the letter of a shortcut. The player releases Ctrl in the same frame.
    Push({.key = {.type = SDL_KEYDOWN, .keysym = {SDL_SCANCODE_A, SDL_Keycode(0x444), KMOD_LCTRL, 0}}});
    Push({.text = {.type = SDL_TEXTINPUT, .text = "ф"}});
    Push({.key = {.type = SDL_KEYUP, .keysym = {SDL_SCANCODE_LCTRL, SDLK_LCTRL, KMOD_NONE, 0}}});
    Push({.text = {.type = SDL_TEXTINPUT, .text = "ы"}});
    runFrame();
    // "ф" belongs to the shortcut and is dropped, while "ы" comes after Ctrl was released and
    // counts as typed. This depends on handling the events in their order, not on the keys at the
    // end of the frame.
    EXPECT_EQ(input.Typed(), TypedText::SelectAll + std::string("ы"));
    EXPECT_TRUE(input.Mouse().IsHeld(MouseButton::Right));
    for (int i = 0; i < 2; ++i) { // to full screen and back
        Push({.key = {.type = SDL_KEYDOWN, .keysym = {SDL_SCANCODE_RETURN, SDLK_RETURN, KMOD_LALT, 0}}});
        runFrame();
        EXPECT_FALSE(input.Keys().IsHeld(Key::Return)) << "Alt+Enter must press no button";
        EXPECT_EQ(input.Typed(), "");
    }
    Push(SDL_WINDOWEVENT_FOCUS_LOST);
    Push(SDL_WINDOWEVENT_MINIMIZED);
    // The matcher ignores the order and further lines, such as "frame".
    EXPECT_THAT(runFrame(), testing::IsSupersetOf({"paused", "no focus"}));
    EXPECT_FALSE(input.Mouse().IsHeld(MouseButton::Right))
        << "the button may be released while another window has the focus";
    EXPECT_FALSE(Application::HasFocus());
    Push(SDL_WINDOWEVENT_RESTORED);
    Push(SDL_WINDOWEVENT_FOCUS_GAINED);
    EXPECT_THAT(runFrame(), testing::IsSupersetOf({"resumed", "focus"}));

    SDL_SetWindowSize(SDL_GetWindowFromID(1), 800, 600);
    SDL_Event close{.type = SDL_QUIT};
    SDL_PushEvent(&close);
    EXPECT_THAT(runFrame(), testing::Contains("quit"));
    // The frame that handles the request to quit also takes over the new window size.
    EXPECT_EQ(Screen::Current().Size(), (Vector2i{800, 600}));
}

TEST(ApplicationWindow, HeldKeysRepeatInTextFields) {
    Offscreen offscreen({640, 480});
    auto& field = Scene::Create("field").Add<InputField>();
    field.SetText("axes");
    CanvasEvents::Current().Select(field.GetObject());
    const auto hold = [&](SDL_Scancode key) {
        // One press and two repeats, all within one frame, must act three times.
        for (const uint8_t repeat : {0, 1, 1})
            Push({.key = {.type = SDL_KEYDOWN, .repeat = repeat, .keysym = {.scancode = key}}});
        Push({.key = {.type = SDL_KEYUP, .keysym = {.scancode = key}}});
        offscreen.App->Step(0);
    };
    hold(SDL_SCANCODE_LEFT);
    // The caret was behind the four letters, and three steps to the left bring it to 1. Delete
    // then removes the three letters after it.
    EXPECT_EQ(field.Caret(), 1);
    hold(SDL_SCANCODE_DELETE);
    EXPECT_EQ(field.Text(), "a");
    field.SetText("axes");
    field.SetCaret(0);
    hold(SDL_SCANCODE_RIGHT);
    EXPECT_EQ(field.Caret(), 3);
}

}
}
