/*
 * Drives a launcher through start, restart, pause, quit and failure, and compares the order of the
 * calls with a recorded log. The test launcher and its manager write a line for each step, and a
 * test changes the launch or the quit through static callbacks. Control moves only when a test
 * steps the program, so the state between two frames can be checked. Destroying the program is
 * what quits it.
 */
#include "app/launch/Launcher.h"

#include "UnhandledErrors.h"
#include "app/Program.h"
#include "app/launch/MainManagerBase.h"
#include "app/singletons/EngineAsync.h"
#include "async/TaskCompletionSource.h"
#include "base/ManualClock.h"
#include "engine/device/Screen.h"
#include "engine/scene/World.h"

#include <gmock/gmock.h>
#include <sanitizer/allocator_interface.h>

namespace Vevozu::Engine::test {

using BX::Core::SingletonManual;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;
using engine::CallLog;
using testing::ElementsAre;
using testing::IsEmpty;

/// Has a subscription and an endless asynchronous function. Restarting and quitting must remove both.
class Manager final : public MainManagerBase<Manager> {
public:
    // Static, so it outlives the managers and would still hold a subscription that one of them
    // left behind.
    static inline ActionNative<> Event;

    GameState CurrentGameState() const override { return GameState::Connecting; }
    bool IsHost() const override { return false; }
    bool IsLocalBattleLogic() const override { return true; }
    bool IsRemoteBattleLogic() const override { return false; }
    bool IsReplay() const override { return false; }

private:
    Task<> InitAsync() override {
        co_await MainManagerBase::InitAsync();
        CallLog::Add("create");
        m_subscriptions.Add(Event, [] {});
        // Started without being awaited, so it runs beside the manager and has no end of its own.
        WaitForever();
        // Stretches the creation over a frame, so it doesn't complete at once.
        co_await EngineAsync::Update();
    }
    Task<> DisposeAsync() override {
        CallLog::Add("dispose");
        m_subscriptions.Clear();
        return MainManagerBase::DisposeAsync();
    }
    FireAndForget WaitForever() {
        for (;;) co_await EngineAsync::Update();
    }
    void Tick() override { CallLog::Add("tick"); }
    void LateTick() override {}

    Subscriptions m_subscriptions;
};

class TestLauncher final : public PlainLauncher {
public:
    /// What the game does when the program quits.
    static inline std::function<Task()> Quit;
    // Static, because the program creates the launcher itself and a test has no object to set this
    // on.
    static inline std::function<Task()> Launch;
    RECORD(TestLauncher)

private:
    void InitStaticSettings() override { CallLog::Add("settings"); }
    // Without a callback, a default task lets the launch go on immediately.
    Task HandleLaunch() override { return Launch ? Launch() : Task(); }
    Task CreateMainManagerAsync() override { return Manager::CreateInstanceAsync(); }
    Task DisposeMainManagerAsync() override { return Manager::DisposeInstanceAsync(); }
    Task QuitApplicationAsync() override { return Quit ? Quit() : Task(); }
    void HandleAwake() override { CallLog::Add("awake"); }
    void HandlePause(bool isPaused) override { CallLog::Add(isPaused ? "pause" : "resume"); }
    void OnDestroyed() override {
        Manager::ReleaseInstance();
        Launcher::OnDestroyed();
    }
};
DESCRIBE(TestLauncher, Base<engine::Component>)

namespace {

struct LauncherTest : testing::Test {
    LauncherTest() {
        CallLog::PopLines();
        // The callbacks may refer to local variables of the previous test, so they must not
        // survive it.
        TestLauncher::Quit = TestLauncher::Launch = nullptr;
    }
    void Start() {
        Program.emplace();
        Program->Start();
    }

    // Declared before the program, so it still collects errors while the program is destroyed.
    UnhandledErrors Errors{base::ErrorMessage};
    std::optional<::Program<TestLauncher>> Program;
};

TEST_F(LauncherTest, StartsTheMainManagerAndReplacesIt) {
    Start();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("awake"));
    // Starting only wakes the launcher. The settings and the manager follow in later frames.
    EXPECT_FALSE(ZRApplication::Launched());
    Program->WaitUntilLaunched();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("settings", "create"));
    EXPECT_EQ(engine::Screen::Current().SleepTimeout(), engine::Screen::NeverSleep);
    EXPECT_EQ(SingletonManual<IMainManager>::Instance().Get(), &Manager::Instance());
    Program->Step();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("tick"));

    // The action runs when the old manager is gone and the new one doesn't exist yet, so it sees
    // no manager and the system's sleep setting.
    ZRApplication::BeginRestart([] {
        CallLog::Add("between");
        EXPECT_FALSE(SingletonManual<IMainManager>::Instance());
        EXPECT_EQ(engine::Screen::Current().SleepTimeout(), engine::Screen::SystemSetting);
    });
    // A restart is already pending, so this request and its action are ignored.
    ZRApplication::BeginRestart([] { CallLog::Add("dropped"); });
    Program->StepUntil([] { return !ZRApplication::Launched(); });
    Program->WaitUntilLaunched();
    // The first tick shows that the old manager gets another frame after the request.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("tick", "dispose", "between", "create"));
    EXPECT_THAT(Errors, IsEmpty());
}

// Linux lists one directory per thread of the process here.
size_t ThreadCount() { return std::ranges::distance(std::filesystem::directory_iterator("/proc/self/task")); }

TEST_F(LauncherTest, RestartsAndQuitLeaveNothingBehind) {
    const auto run = [this](int restarts) {
        Start();
        Program->WaitUntilLaunched();
        for (int i = 0; i < restarts; ++i) {
            ZRApplication::BeginRestart();
            Program->StepUntil([] { return !ZRApplication::Launched(); });
            Program->WaitUntilLaunched();
        }
        // Clears the log, whose length depends on the number of restarts, so that it doesn't
        // distort the memory count. The step then adds the same single tick in each run.
        CallLog::PopLines();
        Program->Step();
    };
    struct ResourceUse {
        size_t Running = 0, AfterQuit = 0, Threads = 0;
    };
    const auto memory = [] { return __sanitizer_get_current_allocated_bytes(); };
    const auto measure = [&](int restarts) {
        ResourceUse use;
        run(restarts);
        use.Running = memory();
        Program.reset();
        use.AfterQuit = memory();
        use.Threads = ThreadCount();
        return use;
    };
    ResourceUse before, after;
    // Each pass shifts the last result into `before`. At the end, `before` is the third run with 1
    // restart and `after` the run with 100, so anything kept per restart makes them differ.
    for (const int restarts : {1, 1, 1, 100}) // the first two runs also make one-time allocations, such as symbol names
        before = std::exchange(after, measure(restarts));
    EXPECT_EQ(after.Running, before.Running);
    EXPECT_EQ(after.AfterQuit, before.AfterQuit);
    EXPECT_EQ(after.Threads, before.Threads);
    // An event converts to true while it has subscribers.
    EXPECT_FALSE(Manager::Event);
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(LauncherTest, RequestsDuringTheLaunchWaitForItsEnd) {
    Duskel::Async::TaskCompletionSource<> launchEnd;
    // The launch hangs until the test completes this task.
    TestLauncher::Launch = [&] { return launchEnd.Task(); };
    Start();
    Program->Step();
    ZRApplication::BeginRestart([] { CallLog::Add("restart"); });
    engine::World::Current().Pause(true); // the game isn't notified during a launch
    for (int i = 0; i < 3; ++i) Program->Step();
    // Neither the restart nor the pause has had an effect, although frames went by.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("awake", "settings"));
    launchEnd.SetResult();
    Program->WaitUntilLaunched();
    engine::World::Current().Pause(false);
    Program->StepUntil([] { return !ZRApplication::Launched(); });
    Program->WaitUntilLaunched();
    // There is no "pause", since it came during the launch, but the later "resume" is reported.
    // The restart that was requested during the launch follows after it.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("create", "resume", "tick", "tick", "dispose", "restart", "create"));
}

TEST_F(LauncherTest, CanQuitDuringTheLaunch) {
    Duskel::Async::TaskCompletionSource<> launchEnd;
    TestLauncher::Launch = [&] { return launchEnd.Task(); };
    TestLauncher::Quit = [] {
        CallLog::Add("quit");
        ZRApplication::BeginRestart([] { CallLog::Add("restart"); }); // does nothing, because the program is quitting
        return Task<>();
    };
    // With 0 frames the program quits before the settings are applied, so "settings" is missing
    // the first time. With 1 or 5 frames it quits while the launch hangs.
    for (int frames : {0, 1, 5}) {
        Start();
        for (int i = 0; i < frames; ++i) Program->Step();
        Program.reset();
    }
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("awake", "quit", "awake", "settings", "quit", "awake", "settings", "quit"));
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(LauncherTest, WaitsUpToThreeSecondsForTheGameToEnd) {
    base::ManualClock clock;
    Duskel::Async::TaskCompletionSource<> never;
    TestLauncher::Quit = [&] {
        // Posted instead of called, so the clock moves after the wait has begun. Three seconds
        // pass at once, and the test doesn't take that long.
        base::SyncContext::Current()->Post([&] { clock.Advance(std::chrono::seconds(3)); });
        return never.Task();
    };
    Start();
    Program->WaitUntilLaunched();
    Program.reset();
    EXPECT_THAT(Errors, IsEmpty());

    // An error ends the wait, and is reported.
    TestLauncher::Quit = []() -> Task<> { throw base::Exception("jammed"); };
    // Nothing advances the clock this time, so only the error can end the wait.
    Start();
    Program->WaitUntilLaunched();
    Program.reset();
    EXPECT_THAT(Errors, ElementsAre("Callback thrown an exception of type base.Exception."));
}

TEST_F(LauncherTest, AFailedLaunchEndsTheProgram) {
    TestLauncher::Launch = []() -> Task<> { throw base::Exception("no texts"); };
    Start();
    // The error has to make the application quit by itself; the test doesn't ask for it.
    Program->StepUntil([] { return engine::Application::IsQuitting(); });
    EXPECT_FALSE(ZRApplication::Launched());
    EXPECT_THAT(Errors, ElementsAre("Callback thrown an exception of type base.Exception."));
}

}
}
