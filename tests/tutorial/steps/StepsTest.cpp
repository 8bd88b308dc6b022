#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/TutorialScreenPlayer.h"
#include "ui/ScreenTest.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/TutorialUniqueComponent.h"
#include "ui/texts/ZRText.h"

namespace {

using engine::Diary;
using testing::ElementsAre;
using testing::IsEmpty;

/// Returns the value that the test sets.
class ConditionOfTest final : public TutorialCondition {
public:
    bool ConditionValue() const override { return Value; }
    static inline bool Value = false;
    RECORD(ConditionOfTest)
};
DESCRIBE(ConditionOfTest, Base<TutorialCondition>)

/// Records the states of each step, such as "hello Shown".
struct StepsTest : ScreenTest, ITutorialManager {
    StepsTest() { BX::Core::SingletonManual<ITutorialManager>::SetInstance(this); }
    ~StepsTest() override {
        if (Played) Played->Stop();
        BX::Core::SingletonManual<ITutorialManager>::SetInstance(nullptr);
    }
    Duskel::Async::Task<> FinishTutorialScreenAsync(TutorialScreenPlayer& screen, bool force,
                                                    std::optional<ZR_Core::TutorialBattleData>) override {
        Diary::Add(force ? "left out" : "finished");
        screen.Stop();
        return {};
    }
    engine::Handle<TutorialScreenPlayer> CurrentScreen() const override { return Played; }
    ::InputLocker& InputLocker() override { return Locker; }

    static std::string Step(const std::string& name, const std::string& type, const std::string& fields = "",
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
        EXPECT_THAT(file.Mistakes, IsEmpty());
        Played = engine::Instantiate(*design).Get<TutorialScreenPlayer>();
        for (const auto& action : Played->GetObject().GetAllBelow<TutorialAction>(engine::Inactive::Included))
            action->EventStateChange += [name = action->Name()](TutorialAction::States state) {
                if (state != TutorialAction::States::Default) Diary::Add(name + " " + base::EnumText(state));
            };
        Played->Play();
        return Diary::Take();
    }
    std::vector<std::string> Wait(int32_t frames = 1) {
        while (frames-- > 0) {
            App->Step(0.02);
            Played->Tick();
        }
        return Diary::Take();
    }
    TutorialAction& At(const char* name) const { return *Played->GetObject().FindBelow(name)->Get<TutorialAction>(); }

    ::InputLocker Locker;
    engine::Handle<TutorialScreenPlayer> Played;
};

TEST_F(StepsTest, OneFollowsTheOtherToTheEndOfTheScreen) {
    auto& camera = *UIManager::Instance().GetObject().FindBelow("ComicsCamera")->Get<engine::Camera>();
    camera.SetOn(false); // as in a battle
    EXPECT_THAT(Play(Step("hello", "EmptyTutorialAction") +
                     Step("pause", "WaitTimeTutorialAction", R"("m_waitTime": 0.05)", "hello")),
                ElementsAre("hello Showing"));
    EXPECT_TRUE(camera.IsOn());
    EXPECT_TRUE(At("hello").GetObject().IsActive());
    EXPECT_FALSE(At("pause").GetObject().IsActive());
    EXPECT_THAT(Wait(), ElementsAre("hello Shown", "hello Hiding"));
    EXPECT_THAT(Wait(), ElementsAre("hello Hidden", "pause Showing", "pause Shown"))
        << "later ones have their turn too";
    EXPECT_FALSE(At("hello").GetObject().IsActive());
    EXPECT_THAT(Wait(5), ElementsAre("pause Hiding", "pause Hidden", "finished"));
    EXPECT_FALSE(Played->IsPlaying());
    EXPECT_FALSE(camera.IsOn());
    Played->Tick();
}

TEST_F(StepsTest, AScreenIsLeftOutWhenAStepSaysSo) {
    EXPECT_THAT(Play(Step("hello", "EmptyTutorialAction") +
                     Step("done", "CheckScreenFinishedTutorialAction", R"("_finished": true)", "hello")),
                ElementsAre("left out"));
}

TEST_F(StepsTest, ItEndsOnceAlsoWhenTheLastStepNeverBegan) {
    Play(Step("hello", "WaitTimeTutorialAction") + Step("later", "EmptyTutorialAction", "", "hello", "Shown"));
    Played->ForceFinish();
    EXPECT_THAT(Diary::Take(), ElementsAre("hello Hidden", "finished"));
}

TEST_F(StepsTest, StepsWaitForOthers) {
    Play(Step("a", "WaitTimeTutorialAction", R"("m_waitTime": 0.04)") +
         Step("b", "WaitTimeTutorialAction", R"("m_waitTime": 9)") +
         Step("any", "WaitTutorialActionsHiddenTutorialAction",
              R"("m_tutorialActions": ["@a", "@b"], "m_waitForAnyAction": true)") +
         Step("all", "WaitTutorialActionsHiddenTutorialAction", R"("m_tutorialActions": ["@a", "@b"])") +
         Step("end", "ForceHideActionsTutorialAction", R"("m_tutorialActions": ["@b"])", "any"));
    Wait(10);
    EXPECT_FALSE(Played->IsPlaying());
}

TEST_F(StepsTest, AConditionChoosesTheWay) {
    for (const bool value : {true, false}) {
        ConditionOfTest::Value = value;
        Play(
            Step(
                "if", "IfTutorialAction",
                R"("_tutorialCondition": "@condition", "_trueTutorialAction": "@yes", "_falseTutorialAction": "@no")") +
            Step("yes", "WaitTimeTutorialAction", "", "never") + Step("no", "WaitTimeTutorialAction", "", "never") +
            Step("never", "WaitTimeTutorialAction", R"("m_waitTime": 99)") +
            R"({ "name": "condition", "components": [{ "type": "ConditionOfTest" }] })");
        Wait(2);
        EXPECT_EQ(At("yes").IsShown(), value);
        EXPECT_EQ(At("no").IsShown(), !value);
        Played->Stop();
    }
}

TEST_F(StepsTest, ALoopBeginsAgainWhenItsStepsEndInTheWrongOrder) {
    Play(
        Step("later", "WaitTimeTutorialAction", R"("m_waitTime": 0.04)") +
        Step("earlier", "WaitTimeTutorialAction", R"("m_waitTime": 0.1)") +
        Step("again", "WaitTimeTutorialAction", "", "never") +
        Step("never", "WaitTimeTutorialAction", R"("m_waitTime": 9)") +
        Step(
            "loop", "WhileTutorialAction",
            R"("m_earlierTutorialAction": "@earlier", "m_laterTutorialAction": "@later", "m_tutorialActionForStart": "@again")"));
    Wait(12);
    EXPECT_TRUE(At("again").IsShown());
    EXPECT_TRUE(At("loop").IsShown());
}

TEST_F(StepsTest, InputIsFreeOnlyWhileAStepSaysSo) {
    Locker.LockInput();
    Play(Step("hello", "WaitTimeTutorialAction", R"("m_waitTime": 0.1)") +
         Step("free", "UnlockInputLockerTutorialAction",
              R"("m_hideAfterTutorialSettings": { "m_action": "@hello", "m_state": "Hidden" })") +
         Step("stay", "WaitTimeTutorialAction", R"("m_waitTime": 9)"));
    Wait(2);
    EXPECT_FALSE(Locker.IsLocked());
    Wait(8);
    EXPECT_TRUE(Locker.IsLocked());
}

/// Other subscribers are notified about a new state first, and may end the step that has just reached it.
TEST_F(StepsTest, AStepThatHasEndedTakesNoHold) {
    Locker.LockInput();
    Play(Step("free", "UnlockInputLockerTutorialAction",
              R"("m_hideAfterTutorialSettings": { "m_action": "@next", "m_state": "Showing" })") +
         Step("next", "WaitTimeTutorialAction", "", "free", "Shown"));
    EXPECT_THAT(Wait(), ElementsAre("free Shown", "next Showing", "free Hiding", "next Shown"));
    EXPECT_TRUE(Locker.IsLocked());
}

/// As in loops.
TEST_F(StepsTest, AStepThatBeginsAnewLetsGoFirst) {
    const auto keys = base::Make<TutorialComponentsContainer>();
    Locker.LockInput();
    Play(Step("wait", "WaitUniqueComponentTutorialAction", R"("m_uniqueKey": "smithy")") +
         Step("free", "UnlockInputLockerTutorialAction",
              R"("m_hideAfterTutorialSettings": { "m_action": "@wait", "m_state": "Hidden" })") +
         Step("stay", "WaitTimeTutorialAction", R"("m_waitTime": 9)"));
    Wait();
    for (const char* step : {"wait", "free"}) At(step).ForceStartShow();
    EXPECT_TRUE(Locker.IsLocked());
    Wait();
    EXPECT_FALSE(Locker.IsLocked());
    Played->Stop();
    EXPECT_TRUE(Locker.IsLocked());
    EXPECT_FALSE(keys->EventRegistered);
    EXPECT_FALSE(keys->EventDeregister);
}

TEST_F(StepsTest, AStepWaitsForAWidget) {
    const auto keys = base::Make<TutorialComponentsContainer>();
    Play(Step("wait", "WaitUniqueComponentTutorialAction", R"("m_uniqueKey": "smithy")") +
         Step("stay", "WaitTimeTutorialAction", R"("m_waitTime": 9)"));
    Wait(2);
    EXPECT_TRUE(At("wait").IsShown());
    auto& smithy = engine::Scene::Create("smithy").Add<TutorialUniqueComponent>();
    keys->Register("forge", smithy);
    EXPECT_TRUE(At("wait").IsShown());
    keys->Register("smithy", smithy);
    EXPECT_TRUE(At("wait").IsHiding());
}

TEST_F(StepsTest, ACounterTellsWhatIsDone) {
    Play(
        Step("a", "WaitTimeTutorialAction", R"("m_waitTime": 0.02)") +
        Step("b", "WaitTimeTutorialAction", R"("m_waitTime": 0.3)") +
        Step("c", "WaitTimeTutorialAction", R"("m_waitTime": 9)") +
        R"({ "name": "count", "components": [{ "type": "Rectangle" }, { "type": "ZRText" }, { "type": "CounterTutorialAction",
              "m_tutorialActions": ["@a", "@b", "@c"], "m_text": "@count", "m_localizationKey": "lbl_another_enemy", "m_ignoreAlreadyCompletedTargets": true,
              "m_showAfterTutorialSettings": { "m_action": "@a", "m_state": "Hidden" },
              "m_hideAfterTutorialSettings": { "m_action": "@c", "m_state": "Hidden" } }] })");
    const auto text = [&] { return At("count").GetObject().Get<ZRText>()->Text(); };
    Wait(6);
    const std::string before = text();
    EXPECT_THAT(before, testing::HasSubstr("2"));
    Wait(20);
    EXPECT_NE(text(), before);
}

}
