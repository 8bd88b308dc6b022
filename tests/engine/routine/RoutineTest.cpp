#include "engine/Headless.h"
#include "engine/routine/Request.h"
#include "engine/routine/Time.h"

namespace engine {
namespace {

using testing::ElementsAre;

/// A local variable of a routine that records its destruction.
struct Farewell {
    std::string Text;
    ~Farewell() { Diary::Add(Text); }
};

struct Load : Request {
    using Request::Complete;
};

struct Actor : Component {
    std::function<void()> Do;
    base::Ref<Load> Pending = base::Make<Load>();
    RoutineHandle Other;

    Routine<> Count(std::string name, int32_t frames) {
        const Farewell farewell{name + " is cleaned up"};
        for (int32_t i = 0; i < frames; ++i) {
            Diary::Add(name + " " + std::to_string(i));
            co_await NextFrame();
        }
        Diary::Add(name + " ends");
    }
    Routine<> Wait(double seconds) {
        co_await Seconds(seconds);
        Diary::Add("woke in frame " + std::to_string(Time::Frame()));
    }
    Routine<int32_t> Sum(int32_t a, int32_t b) { co_return a + b; }
    Routine<int32_t> Yield(int32_t count) {
        for (int32_t i = 1; i < count; ++i) co_yield i;
        co_return count;
    }
    Routine<> Nest() {
        const int32_t sum = co_await Sum(1, 2);
        co_await Count("inner", 1);
        Diary::Add("outer " + std::to_string(sum));
    }
    Routine<> Fail() {
        co_await NextFrame();
        throw base::Exception("lost");
    }
    Routine<> Catch() {
        try {
            co_await Fail();
        } catch (const base::Exception& error) {
            Diary::Add("caught " + error.Message());
        }
    }
    Routine<> Fixed(int32_t steps) {
        for (int32_t i = 0; i < steps; ++i) {
            co_await NextFixedStep();
            Diary::Add("fixed " + std::to_string(i));
        }
        co_await NextFrame();
        Diary::Add("frame " + std::to_string(Time::Frame()));
    }
    Routine<> WaitForOthers() {
        co_await Pending;
        Diary::Add("loaded");
        const Farewell farewell{"waiter is cleaned up"};
        co_await Other;
        Diary::Add("other ended");
    }
    Routine<> EndItself() {
        const Farewell farewell{"suicide is cleaned up"};
        co_await NextFrame();
        DestroyNow(GetObject());
        Diary::Add("last words");
        co_await NextFrame();
        Diary::Add("never");
    }
    RECORD(Actor)

private:
    void OnFrame() override {
        if (Do) std::exchange(Do, nullptr)();
    }
};
DESCRIBE(Actor, Base<Component>)

struct Routines : Headless {
    SceneObject& Stage = Scene::Create("stage");
    Actor& Player = Stage.Add<Actor>();
};

TEST_F(Routines, RunToTheirFirstWaitAtOnceThenTakeOneStepAFrame) {
    auto made = Player.Count("a", 2);
    EXPECT_THAT(Diary::Take(), ElementsAre());
    const RoutineHandle routine = Player.StartRoutine(std::move(made));
    EXPECT_THAT(Diary::Take(), ElementsAre("a 0"));
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("a 1"));
    EXPECT_TRUE(routine.IsRunning());
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("a ends", "a is cleaned up"));
    EXPECT_FALSE(routine.IsRunning());
}

TEST_F(Routines, AWaitThatBeginsBeforeTheirTurnInAFrameEndsInTheNext) {
    Player.Do = [&] { Player.StartRoutine(Player.Count("a", 2)); };
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("a 0"));
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("a 1"));
    Player.StopAllRoutines();
    Diary::Take();
}

TEST_F(Routines, GoOnInTheSameStepWhenANestedOneEnds) {
    Player.StartRoutine(Player.Nest());
    EXPECT_THAT(Diary::Take(), ElementsAre("inner 0"));
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("inner ends", "inner is cleaned up", "outer 3"));
}

TEST_F(Routines, StopWithTheirObjectButNotWithTheirComponentsSwitch) {
    const auto start = [&] {
        const auto routine = Player.StartRoutine(Player.Count("a", 9));
        Diary::Take();
        return routine;
    };
    start().Stop();
    EXPECT_THAT(Diary::Take(), ElementsAre("a is cleaned up"));
    start();
    Player.SetOn(false);
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("a 1"));
    Stage.SetActive(false);
    EXPECT_THAT(Diary::Take(), ElementsAre("a is cleaned up"));
    Stage.SetActive(true);
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre());
    start();
    DestroyNow(Player);
    EXPECT_THAT(Diary::Take(), ElementsAre("a is cleaned up"));
}

TEST_F(Routines, MayDestroyTheirOwnObject) {
    Player.StartRoutine(Player.EndItself());
    App->Step(0);
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("last words", "suicide is cleaned up"));
}

TEST_F(Routines, AnErrorEndsOneOnly) {
    Player.StartRoutine(Player.Fail());
    Player.StartRoutine(Player.Catch());
    Player.StartRoutine(Player.Count("a", 1));
    App->Step(0);
    EXPECT_THAT(Errors, ElementsAre("lost"));
    EXPECT_THAT(Diary::Take(), ElementsAre("a 0", "caught lost", "a ends", "a is cleaned up"));
}

TEST_F(Routines, WaitByTheClockOfTheGame) {
    Player.StartRoutine(Player.Wait(1));
    Time::SetScale(0);
    App->Step(5);
    Time::SetScale(4);
    App->Step(0.24);
    EXPECT_THAT(Diary::Take(), ElementsAre());
    App->Step(0.01);
    EXPECT_THAT(Diary::Take(), ElementsAre("woke in frame 3"));
}

TEST_F(Routines, WaitForFixedSteps) {
    Player.StartRoutine(Player.Fixed(3));
    App->Step(0.041);
    EXPECT_THAT(Diary::Take(), ElementsAre("fixed 0", "fixed 1"));
    App->Step(0.02);
    EXPECT_THAT(Diary::Take(), ElementsAre("fixed 2"));
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("frame 3"));
}

TEST_F(Routines, WaitForLoadsAndForEachOther) {
    Player.Other = Player.StartRoutine(Player.Count("a", 2));
    const RoutineHandle waiter = Player.StartRoutine(Player.WaitForOthers());
    App->Step(0);
    Player.Pending->Complete();
    Diary::Take();
    App->Step(0);
    EXPECT_THAT(Diary::Take(),
                ElementsAre("a ends", "a is cleaned up", "loaded", "other ended", "waiter is cleaned up"));
    EXPECT_FALSE(waiter.IsRunning());
}

TEST_F(Routines, WhoWaitsForAStoppedOneWaitsForEver) {
    Player.Pending->Complete();
    Player.Other = Player.StartRoutine(Player.Count("a", 2));
    const RoutineHandle waiter = Player.StartRoutine(Player.WaitForOthers());
    Player.Other.Stop();
    Diary::Take();
    App->Step(0);
    App->Step(0);
    EXPECT_TRUE(waiter.IsRunning());
    App.reset();
    EXPECT_THAT(Diary::Take(), ElementsAre("waiter is cleaned up"));
}

TEST_F(Routines, CanBeSteppedByHand) {
    auto routine = Player.Yield(3);
    std::vector<int32_t> values{routine.Value()};
    while (routine.Step()) values.push_back(routine.Value());
    EXPECT_THAT(values, ElementsAre(0, 1, 2));
    EXPECT_EQ(routine.Value(), 3);
    auto failing = Player.Fail();
    EXPECT_TRUE(failing.Step());
    EXPECT_THROW(failing.Step(), base::Exception);
    EXPECT_FALSE(failing.Step());
}

}
}
