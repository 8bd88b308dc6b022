#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/ScreenTest.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/TutorialUniqueComponent.h"
#include "ui/texts/ZRText.h"

namespace {

using engine::CallLog;
using testing::ElementsAre;
using testing::IsEmpty;

/// Returns the value that the test sets.
class TestCondition final : public TutorialCondition {
public:
    bool ConditionValue() const override { return Value; }
    static inline bool Value = false;
    RECORD(TestCondition)
};
DESCRIBE(TestCondition, Base<TutorialCondition>)

/// Records the states of each step, such as "hello Shown".
struct StepsTest : ScreenTest, ITutorialManager {
    StepsTest() { BX::Core::SingletonManual<ITutorialManager>::SetInstance(this); }
    ~StepsTest() override {
        if (ScreenPlayer) ScreenPlayer->Stop();
        BX::Core::SingletonManual<ITutorialManager>::SetInstance(nullptr);
    }
    Duskel::Async::Task<> FinishTutorialScreenAsync(TutorialScreenPlayer& screen, bool force,
                                                    std::optional<ZR_Core::TutorialBattleData>) override {
        CallLog::Add(force ? "skipped" : "finished");
        screen.Stop();
        return {};
    }
    engine::Handle<TutorialScreenPlayer> CurrentScreen() const override { return ScreenPlayer; }
    ::InputLocker& InputLocker() override { return Locker; }

    static std::string MakeStep(const std::string& name, const std::string& type, const std::string& fields = "",
                                const std::string& after = "", const std::string& state = "Hidden") {
        const std::string start = after.empty() ? ""
                                                : R"("m_showAfterTutorialSettings": { "m_action": "@)" + after +
                                                      R"(", "m_state": ")" + state + "\" }, ";
        return R"({ "name": ")" + name + R"(", "components": [{ "type": ")" + type + "\", " + start + fields + " }] },";
    }
    std::vector<std::string> Play(const std::string& steps) {
        engine::DesignFile file;
        const auto design = engine::ReadTemplate(
            R"({ "active": false, "components": [{ "type": "TutorialScreenPlayer" }], "children": [)" + steps + "] }",
            file);
        EXPECT_THAT(file.Errors, IsEmpty());
        ScreenPlayer = engine::Instantiate(*design).Get<TutorialScreenPlayer>();
        for (const auto& action :
             ScreenPlayer->GetObject().GetAllInChildren<TutorialAction>(engine::Inactive::Included))
            action->EventStateChange += [name = action->Name()](TutorialAction::States state) {
                if (state != TutorialAction::States::Default) CallLog::Add(name + " " + base::EnumText(state));
            };
        ScreenPlayer->Play();
        return CallLog::PopLines();
    }
    std::vector<std::string> Wait(int32_t frames = 1) {
        while (frames-- > 0) {
            App->Step(0.02);
            ScreenPlayer->Tick();
        }
        return CallLog::PopLines();
    }
    TutorialAction& FindStep(const char* name) const {
        return *ScreenPlayer->GetObject().FindInChildren(name)->Get<TutorialAction>();
    }

    ::InputLocker Locker;
    engine::Handle<TutorialScreenPlayer> ScreenPlayer;
};

TEST_F(StepsTest, StepsFollowEachOtherToTheEndOfTheScreen) {
    auto& camera = *UIManager::Instance().GetObject().FindInChildren("ComicsCamera")->Get<engine::Camera>();
    camera.SetOn(false); // as in a battle
    EXPECT_THAT(Play(MakeStep("hello", "EmptyTutorialAction") +
                     MakeStep("pause", "WaitTimeTutorialAction", R"("m_waitTime": 0.05)", "hello")),
                ElementsAre("hello Showing"));
    EXPECT_TRUE(camera.IsOn());
    EXPECT_TRUE(FindStep("hello").GetObject().IsActive());
    EXPECT_FALSE(FindStep("pause").GetObject().IsActive());
    EXPECT_THAT(Wait(), ElementsAre("hello Shown", "hello Hiding"));
    EXPECT_THAT(Wait(), ElementsAre("hello Hidden", "pause Showing", "pause Shown"))
        << "the next step starts in the same frame";
    EXPECT_FALSE(FindStep("hello").GetObject().IsActive());
    EXPECT_THAT(Wait(5), ElementsAre("pause Hiding", "pause Hidden", "finished"));
    EXPECT_FALSE(ScreenPlayer->IsPlaying());
    EXPECT_FALSE(camera.IsOn());
    ScreenPlayer->Tick(); // does nothing any more
}

/// All steps are checked before the first one starts, so "hello" is never shown.
TEST_F(StepsTest, AStepCanSkipItsScreen) {
    EXPECT_THAT(Play(MakeStep("hello", "EmptyTutorialAction") +
                     MakeStep("done", "CheckScreenFinishedTutorialAction", R"("_finished": true)", "hello")),
                ElementsAre("skipped"));
}

TEST_F(StepsTest, AScreenEndsOnceEvenIfItsLastStepNeverStarted) {
    Play(MakeStep("hello", "WaitTimeTutorialAction") + MakeStep("later", "EmptyTutorialAction", "", "hello", "Shown"));
    ScreenPlayer->ForceFinish();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("hello Hidden", "finished"));
}

TEST_F(StepsTest, StepsWaitForOthers) {
    Play(MakeStep("a", "WaitTimeTutorialAction", R"("m_waitTime": 0.04)") +
         MakeStep("b", "WaitTimeTutorialAction", R"("m_waitTime": 9)") +
         MakeStep("any", "WaitTutorialActionsHiddenTutorialAction",
                  R"("m_tutorialActions": ["@a", "@b"], "m_waitForAnyAction": true)") +
         MakeStep("all", "WaitTutorialActionsHiddenTutorialAction", R"("m_tutorialActions": ["@a", "@b"])") +
         MakeStep("end", "ForceHideActionsTutorialAction", R"("m_tutorialActions": ["@b"])", "any"));
    const auto states = Wait(10);
    EXPECT_THAT(std::vector(std::ranges::find(states, "b Hidden"), states.end()), testing::Contains("all Hiding"));
    EXPECT_FALSE(ScreenPlayer->IsPlaying());
}

TEST_F(StepsTest, AConditionChoosesTheBranch) {
    for (const bool value : {true, false}) {
        TestCondition::Value = value;
        Play(
            MakeStep(
                "if", "IfTutorialAction",
                R"("_tutorialCondition": "@condition", "_trueTutorialAction": "@yes", "_falseTutorialAction": "@no")") +
            MakeStep("yes", "WaitTimeTutorialAction", "", "never") +
            MakeStep("no", "WaitTimeTutorialAction", "", "never") +
            MakeStep("never", "WaitTimeTutorialAction", R"("m_waitTime": 99)") +
            R"({ "name": "condition", "components": [{ "type": "TestCondition" }] })");
        Wait(2);
        EXPECT_EQ(FindStep("yes").IsShown(), value);
        EXPECT_EQ(FindStep("no").IsShown(), !value);
        ScreenPlayer->Stop();
    }
}

TEST_F(StepsTest, ALoopRestartsWhenItsStepsEndInTheWrongOrder) {
    Play(
        MakeStep("later", "WaitTimeTutorialAction", R"("m_waitTime": 0.04)") +
        MakeStep("earlier", "WaitTimeTutorialAction", R"("m_waitTime": 0.1)") +
        MakeStep("again", "WaitTimeTutorialAction", "", "never") +
        MakeStep("never", "WaitTimeTutorialAction", R"("m_waitTime": 9)") +
        MakeStep(
            "loop", "WhileTutorialAction",
            R"("m_earlierTutorialAction": "@earlier", "m_laterTutorialAction": "@later", "m_tutorialActionForStart": "@again")"));
    Wait(12);
    EXPECT_TRUE(FindStep("again").IsShown());
    EXPECT_TRUE(FindStep("loop").IsShown());
}

TEST_F(StepsTest, InputIsOnlyPossibleWhileAStepAllowsIt) {
    Locker.LockInput();
    Play(MakeStep("hello", "WaitTimeTutorialAction", R"("m_waitTime": 0.1)") +
         MakeStep("free", "UnlockInputLockerTutorialAction",
                  R"("m_hideAfterTutorialSettings": { "m_action": "@hello", "m_state": "Hidden" })") +
         MakeStep("stay", "WaitTimeTutorialAction", R"("m_waitTime": 9)"));
    Wait(2);
    EXPECT_FALSE(Locker.IsLocked());
    Wait(8);
    EXPECT_TRUE(Locker.IsLocked());
}

/// A step raises the event of its new state before it acts. A handler of this event may end the step.
TEST_F(StepsTest, AStepThatHasEndedDoesNotAct) {
    Locker.LockInput();
    Play(MakeStep("free", "UnlockInputLockerTutorialAction",
                  R"("m_hideAfterTutorialSettings": { "m_action": "@next", "m_state": "Showing" })") +
         MakeStep("next", "WaitTimeTutorialAction", "", "free", "Shown"));
    EXPECT_THAT(Wait(), ElementsAre("free Shown", "next Showing", "free Hiding", "next Shown"));
    EXPECT_TRUE(Locker.IsLocked());
}

/// Loops can restart a step while it is shown.
TEST_F(StepsTest, AStepUndoesItsEffectsBeforeItRestarts) {
    const auto keys = base::Make<TutorialComponentsContainer>();
    Locker.LockInput();
    Play(MakeStep("wait", "WaitUniqueComponentTutorialAction", R"("m_uniqueKey": "smithy")") +
         MakeStep("free", "UnlockInputLockerTutorialAction",
                  R"("m_hideAfterTutorialSettings": { "m_action": "@wait", "m_state": "Hidden" })") +
         MakeStep("stay", "WaitTimeTutorialAction", R"("m_waitTime": 9)"));
    Wait();
    for (const char* step : {"wait", "free"}) FindStep(step).ForceStartShow();
    EXPECT_TRUE(Locker.IsLocked());
    Wait();
    EXPECT_FALSE(Locker.IsLocked());
    ScreenPlayer->Stop();
    EXPECT_TRUE(Locker.IsLocked());
    EXPECT_FALSE(keys->EventRegistered); // no step listens any more
    EXPECT_FALSE(keys->EventDeregister);
}

TEST_F(StepsTest, AStepWaitsForAWidget) {
    const auto keys = base::Make<TutorialComponentsContainer>();
    Play(MakeStep("wait", "WaitUniqueComponentTutorialAction", R"("m_uniqueKey": "smithy")") +
         MakeStep("stay", "WaitTimeTutorialAction", R"("m_waitTime": 9)"));
    Wait(2);
    EXPECT_TRUE(FindStep("wait").IsShown());
    auto& smithy = engine::Scene::Create("smithy").Add<TutorialUniqueComponent>();
    keys->Register("forge", smithy);
    EXPECT_TRUE(FindStep("wait").IsShown());
    keys->Register("smithy", smithy);
    EXPECT_TRUE(FindStep("wait").IsHiding());
}

TEST_F(StepsTest, ACounterShowsTheProgress) {
    Play(
        MakeStep("a", "WaitTimeTutorialAction", R"("m_waitTime": 0.02)") +
        MakeStep("b", "WaitTimeTutorialAction", R"("m_waitTime": 0.3)") +
        MakeStep("c", "WaitTimeTutorialAction", R"("m_waitTime": 9)") +
        R"({ "name": "count", "components": [{ "type": "Rectangle" }, { "type": "ZRText" }, { "type": "CounterTutorialAction",
              "m_tutorialActions": ["@a", "@b", "@c"], "m_text": "@count", "m_localizationKey": "lbl_another_enemy", "m_ignoreAlreadyCompletedTargets": true,
              "m_showAfterTutorialSettings": { "m_action": "@a", "m_state": "Hidden" },
              "m_hideAfterTutorialSettings": { "m_action": "@c", "m_state": "Hidden" } }] })");
    const auto text = [&] { return FindStep("count").GetObject().Get<ZRText>()->Text(); };
    Wait(6);
    const std::string firstText = text();
    EXPECT_THAT(firstText, testing::HasSubstr("2")) << "only b and c count, because a has ended before";
    Wait(20);
    EXPECT_NE(text(), firstText);
}

}
