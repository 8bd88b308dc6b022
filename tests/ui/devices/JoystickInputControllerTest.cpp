#include "ui/devices/JoystickInputController.h"

#include "engine/template/DesignFile.h"
#include "ui/devices/GamepadTest.h"
#include "ui/manager/UIManager.h"

#include <gmock/gmock.h>

namespace {

using engine::CallLog;
using engine::PadPart;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Client::UI::NavigationReference;

struct JoystickInputControllerTest : GamepadTest {
    JoystickInputControllerTest() {
        GetPad().EventButtonDown += [](const std::string& name) { CallLog::Add("+" + name); };
        GetPad().EventButtonUp += [](const std::string& name) { CallLog::Add("-" + name); };
        GetPad().EventTriggerMoved += [](const std::string& name, Vector3i to) { CallLog::Add(name + to.ToString()); };
        GetPad().EventJoystickMoved += [](const std::string& x, const std::string&, Vector3i to) {
            CallLog::Add(x + std::to_string(to.X) + std::to_string(to.Y)); // "PrimaryAxisX10": X is 1, Y is 0
        };
    }
};

TEST_F(JoystickInputControllerTest, AHeldStickRepeatsItsFirstDirection) {
    EXPECT_THAT(MovePad(PadPart::LeftStickX, 1), ElementsAre("PrimaryAxisX10"));
    EXPECT_THAT(Step(0.6f), IsEmpty()) << "repeating starts after 0.7 seconds";
    MovePad(PadPart::LeftStickY, -1);
    MovePad(PadPart::LeftStickX, 0);
    EXPECT_THAT(Step(0.5f), ElementsAre("PrimaryAxisX10", "PrimaryAxisX10")) << "the stick was never released";
    EXPECT_THAT(MovePad(PadPart::LeftStickY, 0), ElementsAre("PrimaryAxisX00"));
    EXPECT_THAT(MovePad(PadPart::Triggers, -1), ElementsAre("Triggers(0, 0, -1)"));
}

TEST_F(JoystickInputControllerTest, KeysArePolledWhileTheyAreNeeded) {
    const auto press = [&](bool isDown) {
        engine::Input::Current().Report(engine::KeyChange{engine::Key::D, isDown});
        return Step();
    };
    const auto call = [](auto operation) { EXPECT_TRUE((GetPad().*operation)("SecondaryAxisX", "SecondaryAxisY")); };
    call(&JoystickInputController::RegisterJoystickKeyboard);
    call(&JoystickInputController::RegisterJoystickKeyboard);
    EXPECT_THAT(press(true), ElementsAre("SecondaryAxisX10"));
    call(&JoystickInputController::DeregisterJoystickKeyboard);
    EXPECT_THAT(press(false), ElementsAre("SecondaryAxisX00"));
    call(&JoystickInputController::DeregisterJoystickKeyboard);
    EXPECT_THAT(press(true), IsEmpty());
    EXPECT_FALSE(GetPad().RegisterTriggers("ButtonA")) << "ButtonA isn't a trigger";
}

TEST_F(JoystickInputControllerTest, NoEventsAreRaisedWhileInputIsBlocked) {
    {
        const UIBlock block;
        EXPECT_THAT(MovePad(PadPart::A, 1), IsEmpty());
        EXPECT_THAT(MovePad(PadPart::A, 0), IsEmpty());
        MovePad(PadPart::A, 1);
        MovePad(PadPart::LeftStickX, 1);
    }
    EXPECT_THAT(Step(2), IsEmpty()) << "presses that start while input is blocked are never reported";
    EXPECT_THAT(MovePad(PadPart::A, 0), IsEmpty());
    EXPECT_THAT(MovePad(PadPart::LeftStickX, 0), ElementsAre("PrimaryAxisX00"))
        << "a stick's return to the centre is always reported";
    EXPECT_THAT(MovePad(PadPart::A, 1), ElementsAre("+ButtonA"));
    EXPECT_THAT(MovePad(PadPart::A, 0), ElementsAre("-ButtonA"));
}

TEST(NavigationReference, AButtonStaysBlockedUntilTheLastRuleIsRemoved) {
    const auto reference = base::Make<NavigationReference>();
    engine::DesignFile file{.FindAsset = [&](auto, auto&) { return reference; }};
    const auto read = [&] {
        return base::As<NavigationReference::Rule>(engine::ReadDataAsset(
            R"({ "type": "JoystickButtonBlocked", "_buttonName": "ButtonB", "_reference": "res:navigation" })", file));
    };
    const auto rule = read(), other = read();
    EXPECT_THAT(file.Errors, IsEmpty());
    const JoystickButton button("ButtonB");
    for (const auto& [modified, isApplied, isBlocked] : {std::tuple{rule, true, true},
                                                         {other, true, true},
                                                         {other, true, true},
                                                         {rule, false, true},
                                                         {other, false, true},
                                                         {other, false, false}}) {
        modified->Modify(isApplied);
        EXPECT_EQ(reference->IsBlocked(button), isBlocked);
    }
    rule->Modify(true);
    reference->CancelAll();
    EXPECT_FALSE(reference->IsBlocked(button));
}

}
