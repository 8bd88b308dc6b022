/*
 * Checks how Input spreads reported events over frames. A frame can show only one change of a key,
 * button or finger, so a release that follows its press in the same frame waits for the next one,
 * and later events of that device wait behind it. The queue must neither lose short taps nor grow
 * when presses come faster than frames. The other tests cover the axes, which combine keys, mouse
 * and gamepad, and the mode in which the mouse acts as a finger.
 */
#include "engine/input/Input.h"

#include "engine/Headless.h"
#include "engine/device/Screen.h"

namespace engine {
namespace {

using testing::ElementsAre;
using enum TouchPhase;

MATCHER_P2(IsTouch, finger, phase, "") { return arg.FingerId == finger && arg.Phase == phase; }

struct InputTest : Headless {
    Input& Devices = Input::Current();
    // Refers to the list inside Input, so it shows the state of the latest frame without being
    // fetched again.
    const BXList<Touch>& Touches = Devices.Touches();

    /// Runs a frame with all these events.
    template <class... Events> void RunFrame(Events... events) {
        (Devices.Report(events), ...);
        App->Step(0.1);
    }
};

TEST_F(InputTest, EveryTapIsReportedHoweverShort) {
    RunFrame(FingerDown{700, {10, 20}}, FingerUp{700}, FingerDown{701, {50, 60}});
    EXPECT_THAT(Touches, ElementsAre(IsTouch(0, Began)));
    RunFrame();
    // Finger 0 still occupies its ID in the frame in which it ends, so the second finger gets 1.
    EXPECT_THAT(Touches, ElementsAre(IsTouch(0, Ended), IsTouch(1, Began)));
    RunFrame(FingerMove{701, {53, 60}}, FingerMove{701, {53, 64}});
    EXPECT_THAT(Touches, ElementsAre(IsTouch(1, Moved)));
    // Both moves are merged into one: from (50, 60) to (53, 64).
    EXPECT_TRUE(Touches[0].Delta.Equals({3, 4}));
    RunFrame(FingerDown{702, {}});
    EXPECT_THAT(Touches, ElementsAre(IsTouch(1, Stationary), IsTouch(0, Began))) << "finger IDs are reused";
    RunFrame(FingerUp{701, /*IsCancelled*/ true});
    EXPECT_THAT(Touches, ElementsAre(IsTouch(1, Cancelled), IsTouch(0, Stationary)));
    EXPECT_FLOAT_EQ(Touches[0].DeltaTime, 0.2f) << "the finger last moved two frames ago";

    RunFrame(KeyChange{Key::A, true}, KeyChange{Key::A, false}, MouseClick{MouseButton::Right, true});
    EXPECT_TRUE(Devices.Keys().IsHeld(Key::A));
    EXPECT_TRUE(Devices.Mouse().WentDown(MouseButton::Right)) << "mouse buttons aren't delayed by keys";
    // The release from the previous call is still waiting, so the queue is now up, down, up, and
    // it takes three frames to deliver.
    RunFrame(KeyChange{Key::A, true}, KeyChange{Key::A, false});
    EXPECT_FALSE(Devices.Keys().IsHeld(Key::A)) << "the first release is reported before the second press";
    RunFrame();
    EXPECT_TRUE(Devices.Keys().WentDown(Key::A));
    RunFrame();
    EXPECT_TRUE(Devices.Keys().WentUp(Key::A));

    // Each frame reports six changes but shows one. Of the 36 changes, 30 would still be waiting
    // after the loop, enough for three seconds at 0.1 seconds per frame, so the surplus has to be
    // dropped.
    for (const bool isHeld : {true, false, true, false, true, false}) {
        for (int press = 0; press < 3; ++press)
            for (const bool isDown : {true, false}) Devices.Report(KeyChange{Key::A, isDown});
        RunFrame();
        EXPECT_EQ(Devices.Keys().IsHeld(Key::A), isHeld) << "there are several presses in each frame";
    }
    RunFrame();
    RunFrame();
    RunFrame();
    EXPECT_FALSE(Devices.Keys().IsHeld(Key::A)) << "old events aren't delivered seconds later";
    EXPECT_FALSE(Devices.Keys().WentUp(Key::A));

    // RightStick has the highest number, and must fit into the arrays of buttons.
    RunFrame(PadChange{PadPart::RightStick, 1}, PadChange{PadPart::A, 1}, PadChange{PadPart::A, 0});
    EXPECT_EQ(Devices.RawAxis("ButtonA"), 1);
    RunFrame();
    EXPECT_EQ(Devices.RawAxis("ButtonA"), 0);
}

TEST_F(InputTest, AMouseButtonIsReleasedBeforeItsNextPress) {
    for (const MouseButton button : base::EnumValues<MouseButton>()) {
        RunFrame(MouseClick{button, true});
        // The button is still held from the line above, so this frame shows the release and the
        // next one the press.
        RunFrame(MouseClick{button, false}, MouseClick{button, true});
        EXPECT_FALSE(Devices.Mouse().IsHeld(button)) << base::EnumText(button);
        RunFrame();
        EXPECT_TRUE(Devices.Mouse().WentDown(button)) << base::EnumText(button);
    }
}

TEST_F(InputTest, OnASlowMachineEachClickKeepsItsPosition) {
    const MouseClick down{MouseButton::Left, true}, up{MouseButton::Left, false};
    Devices.Report(MouseMove{{10, 0}, {}});
    // Moves wait in the queue as well. If they were applied at once, both clicks would appear to
    // happen at x = 30.
    for (const auto& event :
         std::vector<InputEvent>{down, up, MouseMove{{20, 0}, {}}, down, up, MouseMove{{30, 0}, {}}})
        Devices.Report(event);
    for (const float x : {10.f, 20.f}) {
        RunFrame();
        EXPECT_TRUE(Devices.Mouse().WentDown(MouseButton::Left));
        EXPECT_EQ(Devices.MousePosition().X, x);
        RunFrame();
        EXPECT_TRUE(Devices.Mouse().WentUp(MouseButton::Left));
        EXPECT_EQ(Devices.MousePosition().X, x);
    }
    RunFrame();
    EXPECT_EQ(Devices.MousePosition().X, 30);
}

TEST_F(InputTest, PressesFasterThanTheFrameRateAreNotDelayed) {
    // Reports two full presses in each of 25 frames, which is twice as many changes as 50 frames
    // could show.
    const auto press = [&](InputEvent down, InputEvent up) {
        for (int32_t frame = 0; frame < 25; ++frame) {
            for (const auto& event : {down, up, down, up}) Devices.Report(event);
            RunFrame();
        }
    };
    press(MouseClick{MouseButton::Left, true}, MouseClick{MouseButton::Left, false});
    press(PadChange{PadPart::RightShoulder, 1}, PadChange{PadPart::RightShoulder, 0});
    press(FingerDown{7, {}}, FingerUp{7});
    int32_t frames = 0;
    // The key is reported after all those presses and must not wait until they have been shown one
    // by one.
    for (Devices.Report(KeyChange{Key::Digit1, true}); !Devices.Keys().IsHeld(Key::Digit1); ++frames) RunFrame();
    EXPECT_LE(frames, 4);
    // A few frames without events have to be enough for everything to be released.
    for (int32_t i = 0; i < 4; ++i) RunFrame();
    EXPECT_FALSE(Devices.Mouse().IsHeld(MouseButton::Left));
    EXPECT_EQ(Devices.RawAxis("BattleAttack"), 0);
    EXPECT_THAT(Touches, testing::IsEmpty());
}

TEST_F(InputTest, AxesFollowKeysStickAndMouse) {
    // Returns the raw value and the smoothed one.
    const auto read = [&](const char* name) { return std::pair(Devices.RawAxis(name), Devices.Axis(name)); };
    RunFrame(KeyChange{Key::A, true});
    EXPECT_EQ(read("Horizontal").first, -1);
    EXPECT_NEAR(read("Horizontal").second, -0.333f, 0.01f) << "the smoothed value grows over several frames";
    // This axis isn't smoothed, so both values are the same at once.
    EXPECT_EQ(read("BattleMoveX"), std::pair(-1.f, -1.f));
    // 0.19 lies just within the part of the stick's range that is ignored, which ends at 0.2.
    RunFrame(KeyChange{Key::A, false}, PadChange{PadPart::LeftStickX, 0.19f}, MouseMove{{5, 5}, {30, 0}});
    EXPECT_EQ(read("Horizontal"), std::pair(0.f, 0.f));
    EXPECT_EQ(read("PrimaryAxisX"), std::pair(0.f, 0.f)) << "small movements of a stick are ignored";
    EXPECT_FLOAT_EQ(read("Mouse X").first, 3) << "0.1 for each pixel";
    RunFrame(PadChange{PadPart::LeftStickX, 1}, PadChange{PadPart::None, 1});
    EXPECT_EQ(read("BattleMoveX"), std::pair(1.f, 1.f));
    EXPECT_EQ(read("Mouse X").first, 0) << "an unknown gamepad button doesn't move the axes that have no gamepad part";
    RunFrame(PadChange{PadPart::LeftStickX, 0}, PadChange{PadPart::Left, 1});
    EXPECT_EQ(read("PrimaryAxisX").first, -1) << "the D-pad moves the selection too";
    EXPECT_EQ(read("BattleMoveX").first, 0) << "the D-pad doesn't move the hero";
    RunFrame(PadChange{PadPart::LeftStickX, 1}, PadChange{PadPart::Left, 0});
    RunFrame(PadChange{PadPart::RightStickX, 1});
    // A frame lasts 0.1 seconds, so 70% of the width per second makes 0.07 of it per frame.
    EXPECT_FLOAT_EQ(read("BattleMoveCameraX").first, 0.07f * float(Screen::Current().Size().X))
        << "the stick acts like a mouse that moves by 70% of the screen's width per second";
    RunFrame(MouseClick{MouseButton::Left, true}, PadChange{PadPart::LeftTrigger, 0.6f});
    EXPECT_EQ(read("BattleAttack").first, 1);
    EXPECT_FLOAT_EQ(read("BattleBlock").first, 0.5f); // (0.6 - 0.2) / 0.8, because the first 0.2 are ignored
    // The stick was never reported as centred, so the change of gamepads itself has to reset its
    // parts.
    RunFrame(PadsChange{});
    EXPECT_EQ(read("BattleMoveX").first, 0) << "the gamepad was disconnected while the stick was tilted";
    // An unknown name is an error and doesn't read as 0.
    EXPECT_THROW(Devices.Axis("Jump"), base::ArgumentException);
}

TEST(MouseAsFinger, CountsAsATouchOnly) {
    // Needs an application with other options than the fixture creates, so this test makes its
    // own.
    Application application({.IsHeadless = true, .IsMouseFinger = true});
    Input& input = Input::Current();
    input.Report(MouseMove{{10, 10}, {}});
    input.Report(MouseClick{MouseButton::Left, true});
    application.Step(0.1);
    EXPECT_THAT(input.Touches(), ElementsAre(IsTouch(0, Began)));
    // The click is taken by the touch. If the mouse reported it too, one click would act twice.
    EXPECT_FALSE(input.Mouse().AnyWentDown());
    EXPECT_TRUE(input.IsMobile());
}

}
}
