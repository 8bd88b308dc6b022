/*
 * Tests how routines, the coroutines that a component runs, advance with the frames of a headless
 * application. `Actor` supplies the coroutines. The tests start or step them, drive the time with
 * `App->Step`, and compare the lines left in the shared `CallLog`. `PopLines` also empties that
 * log, so an expectation covers just what happened since the previous call. Locals that log their
 * destruction show when a coroutine's frame is freed, whether it ended or was stopped.
 */
#include "engine/Headless.h"
#include "engine/routine/Request.h"
#include "engine/routine/Time.h"

namespace engine {
namespace {

using testing::ElementsAre;

/// A local variable of a routine that records its destruction.
struct DestructionLogger {
    std::string Text;
    // Runs when the coroutine finishes, but also when its suspended frame is destroyed. A stopped
    // routine thus leaves this line without its "ends" line.
    ~DestructionLogger() { CallLog::Add(Text); }
};

/// A request that the test completes.
struct Load : Request {
    using Request::Complete;
};

struct Actor : Component {
    std::function<void()> Do;
    base::Ref<Load> Pending = base::Make<Load>();
    // `WaitForOthers` reads this only after `Pending` has completed, so a test must assign it by
    // then.
    RoutineHandle AwaitedRoutine;

    // Takes the name by value because the coroutine outlives the call: a reference to a temporary
    // string would dangle after the first wait. `Count("a", 2)` logs "a 0" when started, "a 1" one
    // step later and "a ends" after another.
    Routine<> Count(std::string name, int32_t frames) {
        const DestructionLogger logger{name + " is cleaned up"};
        for (int32_t i = 0; i < frames; ++i) {
            CallLog::Add(name + " " + std::to_string(i));
            co_await NextFrame();
        }
        CallLog::Add(name + " ends");
    }
    Routine<> Wait(double seconds) {
        co_await Seconds(seconds);
        CallLog::Add("continues in frame " + std::to_string(Time::Frame()));
    }
    Routine<int32_t> Sum(int32_t a, int32_t b) { co_return a + b; }
    // Yields 1 to `count - 1` and returns `count`, so the last value arrives together with the end
    // of the routine.
    Routine<int32_t> Yield(int32_t count) {
        for (int32_t i = 1; i < count; ++i) co_yield i;
        co_return count;
    }
    Routine<> AwaitNested() {
        // `Sum` never waits, so the first step goes straight on into `Count` and logs "inner 0".
        const int32_t sum = co_await Sum(1, 2);
        co_await Count("inner", 1);
        CallLog::Add("outer " + std::to_string(sum));
    }
    Routine<> Fail() {
        // Moves the exception out of `StartRoutine` and into the following step.
        co_await NextFrame();
        throw base::Exception("lost");
    }
    Routine<> Catch() {
        try {
            // An exception of the awaited routine is thrown again at this point, so an ordinary
            // `catch` sees it.
            co_await Fail();
        } catch (const base::Exception& error) {
            CallLog::Add("caught " + error.Message());
        }
    }
    Routine<> Fixed(int32_t steps) {
        for (int32_t i = 0; i < steps; ++i) {
            co_await NextFixedStep();
            CallLog::Add("fixed " + std::to_string(i));
        }
        co_await NextFrame();
        CallLog::Add("frame " + std::to_string(Time::Frame()));
    }
    Routine<> WaitForOthers() {
        co_await Pending;
        CallLog::Add("loaded");
        // Declared after the first wait: the line about cleaning up appears only if the routine
        // got past `Pending`.
        const DestructionLogger logger{"waiter is cleaned up"};
        co_await AwaitedRoutine;
        CallLog::Add("other ended");
    }
    Routine<> DestroyOwner() {
        const DestructionLogger logger{"routine is cleaned up"};
        co_await NextFrame();
        // Destroys the owner of the routine that is running right now. The routine can go on as
        // far as its next wait, but is not resumed from there.
        DestroyNow(GetObject());
        CallLog::Add("object is destroyed");
        co_await NextFrame();
        CallLog::Add("must not be reached");
    }
    RECORD(Actor)

private:
    void OnFrame() override {
        // `Do` is emptied before the call, so an action runs in one frame only and may assign
        // another for a later frame.
        if (Do) std::exchange(Do, nullptr)();
    }
};
DESCRIBE(Actor, Base<Component>)

struct Routines : Headless {
    SceneObject& Object = Scene::Create("stage");
    Actor& Runner = Object.Add<Actor>();
};

TEST_F(Routines, RunToTheirFirstWaitImmediatelyThenOneStepPerFrame) {
    // Calling the coroutine only creates it. Its body begins in `StartRoutine`, which runs it up
    // to the first wait.
    auto unstarted = Runner.Count("a", 2);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
    const RoutineHandle routine = Runner.StartRoutine(std::move(unstarted));
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a 0"));
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a 1"));
    EXPECT_TRUE(routine.IsRunning());
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a ends", "a is cleaned up"));
    EXPECT_FALSE(routine.IsRunning());
}

TEST_F(Routines, StartedDuringAFrameContinueInTheNextOne) {
    // The action runs inside `OnFrame`, so "a 0" is logged in the middle of a step. That same step
    // must not continue the routine as well.
    Runner.Do = [&] { Runner.StartRoutine(Runner.Count("a", 2)); };
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a 0"));
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a 1"));
    // The routine still waits after "a 1". Stopping it and dropping its last line keeps the shared
    // log empty for the next test.
    Runner.StopAllRoutines();
    CallLog::PopLines();
}

TEST_F(Routines, ContinueInTheSameStepWhenANestedRoutineEnds) {
    Runner.StartRoutine(Runner.AwaitNested());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("inner 0"));
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("inner ends", "inner is cleaned up", "outer 3"));
}

TEST_F(Routines, StopWithTheirObjectButNotWhenTheirComponentIsDisabled) {
    const auto start = [&] {
        const auto routine = Runner.StartRoutine(Runner.Count("a", 9));
        CallLog::PopLines();
        return routine;
    };
    start().Stop();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a is cleaned up"));
    start();
    // Disabling just the component leaves the routine running, so "a 1" follows.
    Runner.SetOn(false);
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a 1"));
    Object.SetActive(false);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a is cleaned up"));
    // Deactivating the object has destroyed the routine, so activating it again brings nothing
    // back.
    Object.SetActive(true);
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
    start();
    DestroyNow(Runner);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a is cleaned up"));
}

TEST_F(Routines, CanDestroyTheirOwnObject) {
    Runner.StartRoutine(Runner.DestroyOwner());
    App->Step(0);
    // The first step destroys the object; this one shows that the routine is not resumed.
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("object is destroyed", "routine is cleaned up"));
}

TEST_F(Routines, AnErrorEndsOnlyOneRoutine) {
    Runner.StartRoutine(Runner.Fail());
    Runner.StartRoutine(Runner.Catch());
    Runner.StartRoutine(Runner.Count("a", 1));
    App->Step(0);
    // `Fail` runs twice but is reported once, because `Catch` handles the second exception itself.
    // The third routine continues in the same step regardless.
    EXPECT_THAT(Errors, ElementsAre("lost"));
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a 0", "caught lost", "a ends", "a is cleaned up"));
}

TEST_F(Routines, WaitInGameTime) {
    Runner.StartRoutine(Runner.Wait(1));
    // At scale 0 the 5 seconds add nothing. At scale 4, 0.24 seconds count as 0.96, which is short
    // of 1, and the last 0.01 adds the missing 0.04 in frame 3.
    Time::SetScale(0);
    App->Step(5);
    Time::SetScale(4);
    App->Step(0.24);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
    App->Step(0.01);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("continues in frame 3"));
}

TEST_F(Routines, WaitForFixedSteps) {
    Runner.StartRoutine(Runner.Fixed(3));
    // Holds two fixed steps of 0.02 seconds and leaves 0.001. The next 0.02 make 0.021, enough for
    // the third.
    App->Step(0.041);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("fixed 0", "fixed 1"));
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("fixed 2"));
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("frame 3"));
}

TEST_F(Routines, WaitForLoadsAndForEachOther) {
    Runner.AwaitedRoutine = Runner.StartRoutine(Runner.Count("a", 2));
    const RoutineHandle waiter = Runner.StartRoutine(Runner.WaitForOthers());
    App->Step(0);
    Runner.Pending->Complete();
    // Drops all lines up to here, including any that `Complete` could cause. "loaded" must
    // therefore come from the next step, where the awaited routine has already ended and the
    // waiter passes both waits at once.
    CallLog::PopLines();
    App->Step(0);
    EXPECT_THAT(CallLog::PopLines(),
                ElementsAre("a ends", "a is cleaned up", "loaded", "other ended", "waiter is cleaned up"));
    EXPECT_FALSE(waiter.IsRunning());
}

TEST_F(Routines, WaitingForAStoppedRoutineNeverEnds) {
    // With the load complete beforehand, the waiter passes its first wait on starting and already
    // waits for the other routine when that is stopped.
    Runner.Pending->Complete();
    Runner.AwaitedRoutine = Runner.StartRoutine(Runner.Count("a", 2));
    const RoutineHandle waiter = Runner.StartRoutine(Runner.WaitForOthers());
    Runner.AwaitedRoutine.Stop();
    CallLog::PopLines();
    App->Step(0);
    App->Step(0);
    EXPECT_TRUE(waiter.IsRunning());
    // Nothing resumes the waiter any more, so its frame is freed only with the application.
    App.reset();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("waiter is cleaned up"));
}

TEST_F(Routines, CanBeSteppedByHand) {
    auto routine = Runner.Yield(3);
    std::vector<int32_t> values{routine.Value()}; // 0 before the first step
    while (routine.Step()) values.push_back(routine.Value());
    EXPECT_THAT(values, ElementsAre(0, 1, 2));
    EXPECT_EQ(routine.Value(), 3);
    auto failing = Runner.Fail();
    EXPECT_TRUE(failing.Step());
    // A routine stepped by hand throws to its caller. After that it counts as ended, and another
    // step gives false.
    EXPECT_THROW(failing.Step(), base::Exception);
    EXPECT_FALSE(failing.Step());
}

}
}
