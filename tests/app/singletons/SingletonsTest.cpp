/*
 * Checks the life of singletons and the coroutines that wait for frames. Some singletons are
 * created on first use. Others are created and disposed of by their owner, with asynchronous steps
 * in between. Instances that are ready get ticks through the TickableManager, and the tests read
 * from the shared CallLog which calls came in which order. App->Step runs one frame of the given
 * length, and nothing that waits for a frame goes on without it.
 */
#include "WaitUntil.h"
#include "app/singletons/EngineAsync.h"
#include "app/singletons/RoutineRunner.h"
#include "app/singletons/SingletonSceneObjectManual.h"
#include "app/singletons/SingletonTickable.h"
#include "async/ThreadSyncContext.h"
#include "engine/Headless.h"

#include <gmock/gmock.h>

namespace BX::Core::Engine::test {

using engine::CallLog;
using testing::ElementsAre;

// Has no code to register itself for ticks. That comes with the base class, whose Init and DeInit
// must therefore be called by the overrides.
class Keeper : public SingletonSceneObject<Keeper>, public ITickable, public ILateTickable {
public:
    int32_t Keys = 3;
    RECORD(Keeper)

private:
    void Init() override {
        SingletonSceneObject::Init();
        CallLog::Add("init");
    }
    void DeInit() override {
        SingletonSceneObject::DeInit();
        CallLog::Add("deinit");
    }
    void Tick() override { CallLog::Add("tick"); }
    void LateTick() override { CallLog::Add("late"); }
};
DESCRIBE(Keeper, Base<engine::Component>, Keys)

namespace {

struct SceneSingletonTest : engine::Headless {};

TEST_F(SceneSingletonTest, IsCreatedOnFirstUseAndTicksUntilItIsFreed) {
    EXPECT_EQ(Keeper::TryInstance(), nullptr);
    EXPECT_EQ(Keeper::GetCommponentOnly().Keys, 3); // reads the template
    // Reading the template must not create the instance.
    EXPECT_EQ(Keeper::TryInstance(), nullptr);
    Keeper& keeper = Keeper::Instance();
    EXPECT_EQ(&Keeper::Instance(), &keeper);
    EXPECT_EQ(keeper.GetObject().Parent()->Name(), "GOSingletons_DontDestroyOnLoad");
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("init", "tick", "late"));
    // This switch is shared by everything that ticks, so it is turned on again right after the
    // step.
    TickableManager::Enabled = false;
    App->Step(0.02);
    TickableManager::Enabled = true;
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());

    Keeper::FreeInstance();
    App->Step(0.02);
    // A freed instance gets no tick in the frame in which it goes.
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("deinit"));
    // Instance() has to create a new object here, hence the "init" before "deinit". DestroyNow
    // doesn't wait for the next step.
    engine::DestroyNow(Keeper::Instance().GetObject());
    EXPECT_EQ(Keeper::TryInstance(), nullptr);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("init", "deinit"));

    Keeper::Instance();
    CallLog::PopLines();
    // DeInit isn't called on this way out, so it can't be relied on for work that must be done
    // before the program ends.
    App.reset();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre()) << "nothing is freed when the program quits";
}

// Not an object in the scene, so nobody registers or deregisters it. It is registered by reference
// and must be deregistered before it is destroyed.
struct Worker : ITickable {
    explicit Worker(std::string name) : Name(std::move(name)) {}
    void Tick() override {
        // Logged before the action, so the line is there even if the action throws or removes this
        // worker.
        CallLog::Add(Name);
        if (Then) Then();
    }
    std::string Name;
    std::function<void()> Then;
};

TEST_F(SceneSingletonTest, TickersCanBeAddedAndRemovedDuringATick) {
    Worker a("a"), b("b"), c("c"), late("late");
    for (Worker* worker : {&a, &b, &c}) TickableManager::Register(*worker);
    // While b ticks, the list loses two entries and gains one. The worker c must not be skipped
    // when the others move up, and the new one still ticks in the same frame.
    b.Then = [&] {
        TickableManager::Deregister(a);
        TickableManager::Deregister(b);
        TickableManager::Register(late);
    };
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("a", "b", "c", "late"));
    // The removed worker comes after c in the list, so it must not tick in this frame any more.
    c.Then = [&] { TickableManager::Deregister(late); };
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("c"));
    // The list is now c, a. The exception doesn't leave Step but is collected in Errors.
    c.Then = [] { throw base::Exception("bug"); };
    TickableManager::Register(a);
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("c")) << "after an error, the other objects don't tick";
    EXPECT_THAT(Errors, ElementsAre("bug"));
    // The two that are still registered are local variables, so they have to be removed here.
    TickableManager::Deregister(a);
    TickableManager::Deregister(c);
}

struct Store : SingletonManualAsync<Store>, ITickable {
    void Tick() override { CallLog::Add("tick"); }

private:
    Duskel::Async::Task<> InitAsync() override { co_await EngineAsync::Update(); }
    Duskel::Async::Task<> DisposeAsync() override { return {}; }
};

struct EngineAsyncTest : engine::Headless {
    // Declared before the scope that uses it, and so destroyed after it.
    const base::Ref<Duskel::Async::ThreadSyncContext> Context = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope Scope{Context};
};

TEST_F(EngineAsyncTest, AServiceTicksOnceItIsReady) {
    EXPECT_THROW(Store::Instance(), AssertionException);
    const auto creation = Store::CreateInstanceAsync();
    // The instance counts as ready only when InitAsync has finished. That takes the first step,
    // and the tick comes with the second.
    EXPECT_FALSE(Store::Inited());
    App->Step(0.02);
    ASSERT_TRUE(creation.IsCompleted());
    App->Step(0.02);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("tick"));
    Store::DisposeInstanceAsync().GetResult();
    EXPECT_FALSE(Store::Inited());
}

class Guard : public SingletonSceneObjectManual<Guard, std::string>, public ITickable {
    RECORD(Guard)

private:
    Duskel::Async::Task<> InitAsync(std::string name) override {
        co_await EngineAsync::Update();
        // Thrown after the wait, when the object is already in the scene.
        if (name.empty()) throw base::Exception("no name");
        CallLog::Add("init " + name);
    }
    Duskel::Async::Task<> DisposeAsync() override {
        CallLog::Add("dispose");
        return {};
    }
    void Tick() override { CallLog::Add("tick"); }
};
DESCRIBE(Guard, Base<engine::Component>)

TEST_F(EngineAsyncTest, AServiceInTheSceneIsCreatedAndEndedByItsOwner) {
    // Steps the application, which ends waits for a frame, and then the context, which runs the
    // continuations posted to it.
    const auto await = [this](const Duskel::Async::Task<>& task) {
        WaitUntil([&] { return task.IsCompleted(); },
                  [&] {
                      App->Step(0.02);
                      Context->Tick();
                  });
        task.GetResult();
    };
    EXPECT_THROW(Guard::Instance(), AssertionException);
    EXPECT_THROW(Guard::DisposeInstanceAsync().GetResult(), AssertionException);
    await(Guard::CreateInstanceAsync("Ulf"));
    EXPECT_THROW(Guard::CreateInstanceAsync("Leif").GetResult(), AssertionException);
    // The handle turns false when the object is destroyed, whereas a plain reference would dangle.
    const engine::Handle<Guard> guard = Guard::Instance();
    EXPECT_EQ(guard->GetObject().Parent()->Name(), "GOSingletons_DontDestroyOnLoad");
    App->Step(0.02);
    await(Guard::DisposeInstanceAsync());
    EXPECT_FALSE(Guard::Inited());
    App->Step(0.02);
    EXPECT_FALSE(guard);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("init Ulf", "tick", "dispose"));

    EXPECT_THROW(await(Guard::CreateInstanceAsync("")), base::Exception);
    EXPECT_TRUE(Guard::Inited()) << "the instance stays, but isn't updated";
    App->Step(0.02);
    // The owner must remove an instance whose creation has failed. Destroying its object directly
    // doesn't call DisposeAsync, so the log stays empty.
    engine::DestroyNow(Guard::Instance().GetObject());
    EXPECT_FALSE(Guard::Inited());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre());
}

engine::Routine<> TwoFrames() {
    co_await engine::NextFrame();
    co_await engine::NextFrame();
}
// The caller's string must live until the coroutine has ended, as it is written to after each
// wait.
Duskel::Async::Task<> RunSteps(std::string* progress) {
    co_await EngineAsync::Run(TwoFrames());
    *progress += "routine ";
    co_await EngineAsync::FixedUpdate();
    *progress += "fixed ";
}

TEST_F(EngineAsyncTest, ACoroutineResumesInTheFrameInWhichItsWaitEnds) {
    std::string progress;
    const auto steps = RunSteps(&progress);
    App->Step(0.001);
    EXPECT_EQ(progress, "");
    App->Step(0.001);
    EXPECT_EQ(progress, "routine ");
    // A step of 0.02 seconds is long enough to include a fixed update.
    App->Step(0.02);
    EXPECT_EQ(progress, "routine fixed ");
    EXPECT_TRUE(steps.IsCompleted());
}

TEST_F(EngineAsyncTest, StoppingAllRoutinesEndsPendingWaits) {
    const auto waiting = EngineAsync::Update();
    RoutineRunner::Instance().StopAllRoutines();
    App->Step(0.02);
    // A wait that can no longer end fails with an exception, so its awaiter doesn't hang.
    EXPECT_THROW(waiting.GetResult(), Duskel::Async::TaskAbandonedException);

    // A new routine also stops the previous routine with the same ID.
    const auto first = RoutineRunner::Instance().StartRoutine(TwoFrames(), 7);
    const auto second = RoutineRunner::Instance().StartRoutine(TwoFrames(), 7);
    EXPECT_FALSE(first.IsRunning());
    EXPECT_TRUE(second.IsRunning());
}

}
}
