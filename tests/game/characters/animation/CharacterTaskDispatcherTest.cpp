/*
 * Checks when the task dispatcher switches from one animation task to the next, and with which
 * blend time. The fixture writes a small animation system, loads it into a TaskLocomotion and
 * gives that to a real dispatcher. Play files a request, and Step then lets the dispatcher and the
 * current task advance together, so a requested switch shows after a tick at the earliest. Tests
 * read the outcome from the current task and from what TaskLocomotion recorded. Expected tick
 * counts follow from 0.1 seconds per tick and 2 seconds per animation.
 */
#include "AnimationData.h"
#include "game/battle/session/TimeManager.h"
#include "game/characters/CharacterHuman.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using Priority = CharacterTask::Priority;

/// A locomotion that only has tasks, and records the dispatcher's events.
struct TaskLocomotion : CharacterLocomotion {
    // The description comes from the manager, so the binary file must be saved before this runs.
    // InitTasks then creates the tasks that the dispatcher works on.
    explicit TaskLocomotion(CharacterHuman& human) {
        Character = &human;
        m_desc = &CharacterLocomotionManager::Instance().GetLocomotionDesc(CharacterViewType::Swordsman);
        InitTasks();
        // Keeps the duration of the latest blend, from which the tests see which damper was used.
        EventTaskCrossFade += [this](CharacterHuman&, CharacterTask&, float seconds) { SwitchingTime = seconds; };
    }
    void OnTaskStarted(CharacterTask& task) override { StartedTasks.push_back(task.GetName()); }
    void OnTaskEnd(CharacterTask&) override {}
    void OnDispatherStateChanged() override {}
    void OnLoopTaskLooped(CharacterTask&) override { LoopCount++; }

    std::vector<std::string> StartedTasks;
    float SwitchingTime = 0;
    int LoopCount = 0;
};

/// Four tasks of two seconds each. Walk and Strike have a zone, from 0.4 to 0.8 seconds, in which a transit to Sit can
/// start: a transition with its own animation. The data contains times as fractions of a task.
struct DispatcherTest : AnimationData {
    // The order matters: animations and XML are written, the binary file is made from them, and
    // after that the locomotion can load it and the dispatcher can take its tasks. With 2 seconds
    // per animation, the marker at 0.25 lets Sit start at 0.5 seconds after a transit.
    DispatcherTest() {
        WriteAnimations("start_0 0, start_1 0.5, transit_start_0 0.2, transit_end_0 0.4", "from_transit_0 0.25");
        std::string tasks;
        for (const auto& [name, type, path] : {std::tuple{"Stand", "Looped", "first"},
                                               {"Walk", "Looped", "first"},
                                               {"Strike", "Single", "first"},
                                               {"Sit", "Single", "second"}})
            tasks += base::Format("<Task Name='{0}' type='{1}' LoadingPolicy='Auto'><Params><CanBreak Value='true'/>"
                                  "</Params><Groups><Group Name='Other'/></Groups>"
                                  "<Animations><Animation path='{2}'/></Animations></Task>",
                                  name, type, path);
        const std::string transit = R"(<Params><CanBreak Value="true"/></Params>
            <CurveDamperBegin><SwitchingTime Value="0.3"/></CurveDamperBegin>
            <CurveDamperEnd><SwitchingTime Value="0.5"/></CurveDamperEnd>)";
        // Transits fade in over 0.3 seconds and out over 0.5, and switches without a relation use
        // the default of 0.2. The three values differ, so SwitchingTime tells which one was
        // applied.
        Write("swordsman/animation_system.xml",
              R"(<AnimationSystem><DefaultCurveDamper><SwitchingTime Value="0.2"/></DefaultCurveDamper>
              <Layers><Layer Name="General"><Tasks>)" +
                  tasks + R"(</Tasks><InitTask Name="Stand"/><Relations>
              <Relation From="Walk" To="Sit" type="Transit" path="between">)" +
                  transit + R"(</Relation><Relation From="Strike" To="Sit" type="Transit" path="between">)" + transit +
                  R"(</Relation></Relations></Layer></Layers></AnimationSystem>)");
        const auto source = base::Make<CharacterLocomotionDesc>();
        source->InitFromXML(CharacterViewType::Swordsman);
        source->SaveAsBin();
        Human = base::Make<CharacterHuman>();
        Tasks = base::Make<TaskLocomotion>(*Human);
        Dispatcher = base::Make<CharacterTaskDispatcher>(*Tasks);
        // Starts the initial task, so Stand is already running when a test begins.
        Dispatcher->Init();
        Stand = Tasks->Tasks()[0], Walk = Tasks->Tasks()[1], Strike = Tasks->Tasks()[2], Sit = Tasks->Tasks()[3];
    }
    /// Runs ticks of 0.1 seconds.
    void Step(int ticks = 1) {
        TimeManager::DeltaTime = 0.1f;
        while (ticks--) {
            // The dispatcher comes first, so it decides by the time that the task reached in the
            // previous tick, and a task that it starts now advances by 0.1 seconds in the same
            // tick.
            Dispatcher->Tick();
            Dispatcher->GetCurrentTask()->Tick();
        }
    }
    bool Play(const base::Ref<CharacterTask>& task, bool queued = false) { return Dispatcher->PlayTask(*task, queued); }
    std::string CurrentTaskName() const { return Dispatcher->GetCurrentTask()->GetName(); }

    base::Ref<CharacterHuman> Human;
    base::Ref<TaskLocomotion> Tasks;
    base::Ref<CharacterTaskDispatcher> Dispatcher;
    base::Ref<CharacterTask> Stand, Walk, Strike, Sit;
};

TEST_F(DispatcherTest, AWaitingRequestIsReplacedAccordingToItsPriority) {
    EXPECT_TRUE(Play(Stand)); // it is already running
    EXPECT_FALSE(Dispatcher->GetNextTask());
    EXPECT_TRUE(Play(Walk));
    // Walk and Strike still have the same priority here, which is not enough for a queued request.
    EXPECT_FALSE(Play(Strike, /*queued*/ true)); // a queued request only replaces those of lower priority
    EXPECT_TRUE(Play(Strike));
    Sit->SetPriority(Priority::Low);
    EXPECT_TRUE(Play(Sit)); // although its priority is lower, because Strike can be interrupted
    Sit->SetCanBreak(false);
    Walk->SetPriority(Priority::BelowNormal);
    EXPECT_TRUE(Play(Walk)); // its priority is higher than that of Sit
    Walk->SetCanBreak(false);
    EXPECT_FALSE(Play(Sit));
    // Nothing has been switched until here, the requests just replaced one another. This tick
    // starts the one that is left.
    Step();
    EXPECT_EQ(CurrentTaskName(), "Walk");
}

TEST_F(DispatcherTest, AQueuedRequestWaitsForTheEnd) {
    Play(Strike);
    Step(5);
    Play(Stand, /*queued*/ true);
    // After 5 + 13 ticks Strike is at 1.8 seconds, but the dispatcher last saw it at 1.7. The
    // remaining 0.3 seconds were still longer than the default blend of 0.2.
    Step(13);
    EXPECT_EQ(CurrentTaskName(), "Strike");
    Step(2); // the rest is shorter than the blend
    EXPECT_EQ(CurrentTaskName(), "Stand");

    Stand->SetCanBreak(false);
    Walk->SetPriority(Priority::Low);
    Play(Walk, /*queued*/ true);
    // Three seconds contain one loop end, at 2 seconds, but not the next one at 4.
    Step(30);
    EXPECT_EQ(CurrentTaskName(), "Stand"); // a loop doesn't end
    EXPECT_EQ(Tasks->LoopCount, 1);
    Stand->SetCanBreak(true);
    Step();
    EXPECT_EQ(CurrentTaskName(), "Walk");
}

TEST_F(DispatcherTest, ATaskStartsWithTheRequestedTimeAndSpeed) {
    Strike->SetNormalizedTime(0.3f);
    Strike->SetSpeed(1.4f);
    Play(Strike);
    // Ticks the dispatcher alone, so that the task doesn't advance and its start time can be
    // compared exactly.
    Dispatcher->Tick();
    EXPECT_FLOAT_EQ(Strike->NormalizedTime(), 0.3f);
    EXPECT_EQ(Strike->Speed(), 1.4f);
    // At a speed of 1.4, 20 ticks cover 2.8 seconds, more than the 1.4 that remain after the start
    // at 0.6.
    Step(20);
    EXPECT_TRUE(Strike->IsFinished());

    // The time and speed only apply to one request, even if it is refused.
    Play(Stand);
    Step();
    Strike->SetNormalizedTime(0.5f);
    Play(Walk);
    // Refused because Walk is already waiting with the same priority. The refusal must still use
    // up the start time of 0.5, or the next request would begin there.
    EXPECT_FALSE(Play(Strike, /*queued*/ true));
    Step();
    Play(Strike);
    Dispatcher->Tick();
    EXPECT_EQ(CurrentTaskName(), "Strike");
    EXPECT_EQ(Strike->Time(), 0);
    EXPECT_EQ(Strike->Speed(), 1);
}

TEST_F(DispatcherTest, ATransitStartsInItsZone) {
    Play(Walk);
    Step();
    Play(Sit);
    // 1 + 3 ticks bring Walk to 0.4 seconds, but the dispatcher last saw it at 0.3. The transit
    // therefore starts in the following tick.
    Step(3);
    EXPECT_EQ(CurrentTaskName(), "Walk"); // the transit starts at 0.4 seconds
    Step();
    EXPECT_TRUE(Dispatcher->StateIsTransiting());
    EXPECT_FLOAT_EQ(Tasks->SwitchingTime, 0.3f);
    // The transit lasts 2 seconds and hands over 0.5 seconds early for the blend, at 1.5 seconds.
    // After 14 more ticks the dispatcher has seen it at 1.4.
    Step(14);
    EXPECT_TRUE(Dispatcher->StateIsTransiting());
    Step(2);
    EXPECT_EQ(CurrentTaskName(), "Sit");
    EXPECT_FLOAT_EQ(Tasks->SwitchingTime, 0.5f);
    EXPECT_NEAR(Sit->NormalizedTime(), 0.3f, 0.06f); // it started at 25%
    // The transit itself doesn't count as the previous task.
    EXPECT_TRUE(Dispatcher->GetPrevTask() == Walk.Get());
}

TEST_F(DispatcherTest, ATransitCanBeInterrupted) {
    Play(Walk);
    Step(4);
    Play(Sit);
    Step(2);
    ASSERT_TRUE(Dispatcher->StateIsTransiting());
    Play(Strike);
    Step();
    EXPECT_EQ(CurrentTaskName(), "Strike");
    // No relation leads from the transit to Strike, so the default blend applies instead of the
    // 0.5 seconds of the transit's regular end.
    EXPECT_FLOAT_EQ(Tasks->SwitchingTime, 0.2f);
}

TEST_F(DispatcherTest, AfterTheZoneTheNextTaskWaitsForTheEnd) {
    Play(Strike);
    // Strike is now at 1 second, beyond the end of the zone at 0.8, and it doesn't loop, so the
    // zone won't come again. Sit has to wait for the end at 2 seconds, which 12 more ticks pass.
    Step(10); // past the zone
    Play(Sit);
    Step(12); // until Strike ends
    EXPECT_EQ(CurrentTaskName(), "Sit");
}

TEST_F(DispatcherTest, ASnapshotRestoresTheTask) {
    // The task starts directly, without a tick of the dispatcher. The time is a fraction, so 0.5
    // of 2 seconds gives 1. Stand is in the list because Init started it.
    Dispatcher->ApplySyncData(*Strike, 0.5f);
    EXPECT_EQ(Strike->Time(), 1);
    EXPECT_THAT(Tasks->StartedTasks, ElementsAre("Stand", "Strike"));
}

}
