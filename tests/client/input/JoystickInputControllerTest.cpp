/*
 * Feeds raw gamepad and key changes into the engine's input and compares the events that the
 * gamepad controller raises with what is expected. The fixture's handlers write each event into
 * the diary as a short string, Set and Wait let frames pass so that the change is noticed, and
 * taking the diary also empties it, so each check covers what happened since the one before. The
 * last test needs no controller: it reads rules from design data and applies them to a shared
 * reference.
 */
#include "client/input/JoystickInputController.h"

#include "client/input/CursorController.h"
#include "engine/Headless.h"
#include "engine/input/Input.h"
#include "engine/template/DesignFile.h"
#include "ui/manager/UIManager.h"

#include <gmock/gmock.h>

namespace {

using engine::Diary;
using engine::Input;
using engine::PadChange;
using engine::PadPart;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Client::UI::NavigationReference;

struct JoystickInputControllerTest : engine::Headless {
    JoystickInputControllerTest() {
        // Created before the gamepad controller and disposed after it, so that it exists during
        // the gamepad controller's whole life.
        CursorController::CreateInstanceAsync().GetResult();
        JoystickInputController::CreateInstanceAsync().GetResult();
        Pad().EventButtonDown += [](const std::string& name) { Diary::Add("+" + name); };
        Pad().EventButtonUp += [](const std::string& name) { Diary::Add("-" + name); };
        Pad().EventTriggerMoved += [](const std::string& name, Vector3i to) { Diary::Add(name + to.ToString()); };
        // X and Y follow the axis name without a separator: "PrimaryAxisX10" means X = 1 and Y =
        // 0.
        Pad().EventJoystickMoved += [](const std::string& x, const std::string&, Vector3i to) {
            Diary::Add(x + std::to_string(to.X) + std::to_string(to.Y));
        };
    }
    ~JoystickInputControllerTest() override {
        JoystickInputController::DisposeInstanceAsync().GetResult();
        CursorController::DisposeInstanceAsync().GetResult();
    }
    static JoystickInputController& Pad() { return JoystickInputController::Instance(); }
    void Set(PadPart part, float value) {
        Input::Current().Report(PadChange{part, value});
        Wait(0.02f);
    }
    /// The cursor's controller sees first what the player uses, and the gamepad is polled a frame later at most.
    void Wait(float seconds) {
        // The tolerance keeps rounding errors from adding a frame: 0.1 seconds give five steps of
        // 0.02. The step of zero length after the loop lets the gamepad be polled once more
        // without moving the time.
        for (float time = 0; time < seconds - 0.001f; time += 0.02f) App->Step(0.02);
        App->Step(0);
    }
};

TEST_F(JoystickInputControllerTest, AHeldStickRepeatsWhereItWentFirst) {
    Set(PadPart::LeftStickX, 1);
    EXPECT_THAT(Diary::Take(), ElementsAre("PrimaryAxisX10"));
    Wait(0.6f);
    EXPECT_THAT(Diary::Take(), IsEmpty());
    Set(PadPart::LeftStickY, -1);
    Set(PadPart::LeftStickX, 0);
    // Only the Y axis is deflected now, yet the repeats still name the first direction. None came
    // in the first 0.6 seconds, and two come in the next 0.54.
    Wait(0.5f);
    EXPECT_THAT(Diary::Take(), ElementsAre("PrimaryAxisX10", "PrimaryAxisX10"));
    Set(PadPart::LeftStickY, 0);
    EXPECT_THAT(Diary::Take(), ElementsAre("PrimaryAxisX00"));
    Set(PadPart::Triggers, -1);
    EXPECT_THAT(Diary::Take(), ElementsAre("Triggers(0, 0, -1)"));
}

TEST_F(JoystickInputControllerTest, KeysArePolledAsLongAsSomebodyNeedsThem) {
    const auto press = [&](bool isDown) {
        Input::Current().Report(engine::KeyChange{engine::Key::D, isDown});
        Wait(0.1f);
        return Diary::Take();
    };
    const auto use = [](auto operation) { EXPECT_TRUE((Pad().*operation)("PrimaryAxisX", "PrimaryAxisY")); };
    use(&JoystickInputController::RegisterJoystickKeyboard);
    // Registrations are counted: after two of them, the first deregistration leaves the keys
    // polled and the second one ends it.
    use(&JoystickInputController::RegisterJoystickKeyboard);
    EXPECT_THAT(press(true), ElementsAre("PrimaryAxisX10"));
    use(&JoystickInputController::DeregisterJoystickKeyboard);
    EXPECT_THAT(press(false), ElementsAre("PrimaryAxisX00"));
    use(&JoystickInputController::DeregisterJoystickKeyboard);
    EXPECT_THAT(press(true), IsEmpty());
    EXPECT_FALSE(Pad().RegisterTriggers("ButtonA")) << "it is a button";
}

TEST_F(JoystickInputControllerTest, NothingIsToldWhileInputIsBlocked) {
    {
        const UIBlock block;
        Set(PadPart::A, 1);
        Set(PadPart::A, 0);
    }
    // The block is gone by now, so this also shows that the press isn't delivered late.
    Wait(0.1f);
    EXPECT_THAT(Diary::Take(), IsEmpty());
    Set(PadPart::A, 1);
    Set(PadPart::A, 0);
    EXPECT_THAT(Diary::Take(), ElementsAre("+ButtonA", "-ButtonA"));
}

TEST(NavigationReference, AButtonStaysBlockedUntilTheLastRuleIsTakenBack) {
    const auto reference = base::Make<NavigationReference>();
    // Whatever name is asked for, the same reference is returned, so both rules act on one object.
    engine::DesignFile file{.FindAsset = [&](auto, auto&) { return reference; }};
    const auto read = [&] {
        return base::As<NavigationReference::Rule>(engine::ReadDataAsset(
            R"({ "type": "JoystickButtonBlocked", "_buttonName": "ButtonB", "_reference": "res:navigation" })", file));
    };
    const auto rule = read(), other = read();
    EXPECT_THAT(file.Mistakes, IsEmpty());
    const JoystickButton button("ButtonB");
    // Each application counts, even a repeated one of the same rule: the count goes 1, 2, 3, 2, 1,
    // 0, and the button is free only at 0.
    for (const auto& [modified, isApplied, isBlocked] :
         {std::tuple{rule, true, true}, {other, true, true}, {other, true, true}, {rule, false, true},
          {other, false, true}, {other, false, false}}) {
        modified->Modify(isApplied);
        EXPECT_EQ(reference->IsBlocked(button), isBlocked);
    }
    rule->Modify(true);
    reference->CancelAll();
    EXPECT_FALSE(reference->IsBlocked(button));
}

}
