#include "engine/routine/Routine.h"

#include "engine/Headless.h"
#include "engine/app/MainThread.h"
#include "engine/routine/Request.h"
#include "engine/routine/Time.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// Says goodbye when a routine's locals are cleaned up.
struct Farewell {
    ~Farewell() { Diary::Add("bye"); }
};

struct Download : Request {
    using Request::Complete;
};

struct Actor : Component {
    Routine<> Frames(int count) {
        const Farewell farewell;
        for (int i = 0; i < count; ++i) {
            Diary::Add("frame " + std::to_string(Time::Frame()));
            co_await NextFrame();
        }
        Diary::Add("end");
    }
    Routine<> After(double seconds) {
        co_await Seconds(seconds);
        Diary::Add("time " + std::to_string(static_cast<int>(Time::Game() * 100 + 0.5)));
    }
    Routine<> FixedSteps() {
        for (;;) {
            co_await NextFixedStep();
            Diary::Add("fixed");
        }
    }
    Routine<int> Count(int to) {
        for (int i = 0; i < to; ++i) co_yield i;
        co_return to;
    }
    Routine<> Sum() {
        Diary::Add("sum " + std::to_string(co_await Count(0) + co_await Count(2)));
    }
    Routine<> Broken() {
        co_await NextFrame();
        throw base::Exception("broken");
    }
    Routine<> Careful() {
        try {
            co_await Broken();
        } catch (const base::Exception& error) {
            Diary::Add(error.Message());
        }
    }
    Routine<> Downloading(base::Ref<Download> download) {
        co_await download;
        Diary::Add("downloaded");
    }
    Routine<> AfterAnother(RoutineHandle other) {
        co_await other;
        Diary::Add("another has ended");
    }
    Routine<> Suicide() {
        const Farewell farewell;
        DestroyNow(Object());
        Diary::Add("still here as " + Name());
        co_await NextFrame();
        Diary::Add("never");
    }
    RECORD(Actor)
};
DESCRIBE(Actor, Base<Component>)

struct Routines : Headless {
    Actor& Act = Scene::Create("actor").Add<Actor>();
    ~Routines() override {
        App.reset();
        Diary::Take();
    }
};

TEST_F(Routines, RunToTheFirstWaitAtOnceThenOneStepAFrame) {
    App->Step(0);
    Routine<> routine = Act.Frames(2);
    EXPECT_THAT(Diary::Take(), IsEmpty());
    const RoutineHandle handle = Act.StartRoutine(std::move(routine));
    EXPECT_THAT(Diary::Take(), ElementsAre("frame 1"));
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("frame 2"));
    EXPECT_TRUE(handle.IsRunning());
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("end", "bye"));
    EXPECT_FALSE(handle.IsRunning());
}

struct Starter : Component {
    void OnFrame() override {
        if (Time::Frame() == 1) Object().Get<Actor>()->StartRoutine(Object().Get<Actor>()->Frames(1));
    }
    RECORD(Starter)
};
DESCRIBE(Starter, Base<Component>)

TEST_F(Routines, ThatBeginInAFrameTakeTheirNextStepInAnother) {
    Act.Object().Add<Starter>();
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("frame 1"));
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("end", "bye"));
}

TEST_F(Routines, WaitForGameTimeFixedStepsAndRequests) {
    Act.StartRoutine(Act.After(0.1));
    Time::SetScale(0);
    App->Step(10);
    Time::SetScale(2);
    App->Step(0.04);
    EXPECT_THAT(Diary::Take(), IsEmpty());
    App->Step(0.01);
    EXPECT_THAT(Diary::Take(), ElementsAre("time 10"));
    Time::SetScale(1);

    const RoutineHandle fixed = Act.StartRoutine(Act.FixedSteps());
    App->Step(0.01);
    EXPECT_THAT(Diary::Take(), IsEmpty());
    App->Step(0.05);
    EXPECT_THAT(Diary::Take(), ElementsAre("fixed", "fixed", "fixed"));
    RoutineHandle(fixed).Stop();

    const auto download = base::Make<Download>();
    Act.StartRoutine(Act.Downloading(download));
    App->Step(0.02);
    std::thread([=] { MainThread::HandOver([=] { download->Complete(); }); }).join();
    EXPECT_FALSE(download->IsDone());
    App->Step(0.02);
    EXPECT_THAT(Diary::Take(), ElementsAre("downloaded"));
}

TEST_F(Routines, ANestedOneThatNeedsNoWaitCostsNoFrame) {
    Act.StartRoutine(Act.Sum());
    App->Step(0);
    EXPECT_THAT(Diary::Take(), IsEmpty());
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("sum 2"));
}

TEST_F(Routines, AreSteppedByHand) {
    Routine<int> count = Act.Count(2);
    EXPECT_TRUE(count.Step());
    EXPECT_EQ(count.Value(), 0);
    EXPECT_TRUE(count.Step());
    EXPECT_FALSE(count.Step());
    EXPECT_EQ(count.Value(), 2);
    EXPECT_FALSE(count.Step());

    Routine<> broken = Act.Broken();
    broken.Step();
    EXPECT_THROW(broken.Step(), base::Exception);
    EXPECT_TRUE(broken.IsDone());
}

TEST_F(Routines, AStoppedOneCleansUpAndRunsNoMore) {
    RoutineHandle handle = Act.StartRoutine(Act.Frames(9));
    Act.StartRoutine(Act.AfterAnother(handle));
    handle.Stop();
    EXPECT_THAT(Diary::Take(), ElementsAre("frame 0", "bye"));
    App->Step(0);
    EXPECT_THAT(Diary::Take(), IsEmpty()) << "who waits for it waits for ever";

    Act.StartRoutine(Act.Frames(9));
    Act.StartRoutine(Act.Frames(9));
    Act.StopAllRoutines();
    EXPECT_THAT(Diary::Take(), ElementsAre("frame 1", "frame 1", "bye", "bye"));
}

TEST_F(Routines, EndWithTheirObjectButNotWithTheSwitchOfTheirComponent) {
    Act.StartRoutine(Act.Frames(9));
    Act.SetEnabled(false);
    App->Step(0);
    EXPECT_THAT(Diary::Take(), ElementsAre("frame 0", "frame 1"));
    Act.Object().SetActive(false);
    EXPECT_THAT(Diary::Take(), ElementsAre("bye"));
    EXPECT_FALSE(Act.StartRoutine(Act.Frames(1)).IsRunning());
    EXPECT_THAT(Diary::Take(), IsEmpty());

    Act.Object().SetActive(true);
    Act.StartRoutine(Act.Suicide());
    EXPECT_THAT(Diary::Take(), ElementsAre("still here as actor", "bye"));
}

TEST_F(Routines, AnErrorEndsOneRoutineOnly) {
    Act.StartRoutine(Act.Broken());
    Act.StartRoutine(Act.Careful());
    Act.StartRoutine(Act.Frames(1));
    Diary::Take();
    App->Step(0);
    EXPECT_THAT(Errors, ElementsAre("broken"));
    EXPECT_THAT(Diary::Take(), ElementsAre("broken", "end", "bye"));
}

}
}
