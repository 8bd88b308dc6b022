#include "ui/locks/InputLocker.h"

#include "engine/physics/Collider.h"
#include "ui/locks/TestPanelContainer.h"
#include "ui/navigation/GamepadWidgets.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct InputLockerTest : ScreenTest {
    InputLockerTest() {
        Show("", MakeWidget("axe", "kit/button", {-200, 0}) + MakeWidget("bow", "kit/button", {200, 0}) +
                     MakeWidget("key", "kit/button", {0, 200}));
    }
    ~InputLockerTest() override { Locker.UnlockInput(); }
    engine::Collider2D& GetCollider(const char* name) const { return GetComponent<engine::Collider2D>(name); }

    TestPanelContainer Container;
    InputLocker Locker;
};

TEST_F(InputLockerTest, ThePlayerCanOnlyPressWidgetsUnlockedByTheTutorial) {
    Container.AddPanel(*Screen);
    Locker.LockInput();
    Locker.LockInput(); // has no further effect
    EXPECT_THAT(Tap("axe"), IsEmpty());
    Locker.SetColliderStateExternal(GetComponent<Control>("axe"), /*enabled*/ true);
    EXPECT_THAT(Tap("axe"), ElementsAre("axe?", "axe")); // hovered, then clicked
    EXPECT_THAT(Tap("bow"), IsEmpty());
    const auto isFaint = [&](const char* name) {
        return GetComponent<Control>(name).GetObject().Get<engine::CanvasGroup>()->Opacity < 1;
    };
    const auto wait = [&] {
        for (int i = 0; i < 20; ++i) {
            Tick();
            Locker.Tick();
        }
    };
    wait();
    EXPECT_TRUE(isFaint("bow"));
    EXPECT_FALSE(isFaint("axe"));
    Locker.SetColliderStateExternal(GetComponent<Control>("axe"), /*enabled*/ false);
    EXPECT_THAT(Tap("axe"), IsEmpty());
    wait();
    EXPECT_FALSE(isFaint("bow")) << "nothing is dimmed while the player can't press anything";

    for (const char* name : {"axe", "bow"}) { // as keys and gamepads do
        GetComponent<Control>(name).Down();
        GetComponent<Control>(name).ClickAndRelease();
    }
    EXPECT_THAT(engine::CallLog::PopLines(), IsEmpty());
    Locker.UnlockInput();
    EXPECT_THAT(Tap("bow"), ElementsAre("bow?", "bow"));
    EXPECT_FALSE(isFaint("bow"));
}

TEST_F(InputLockerTest, PressesElsewhereAreReported) {
    Container.AddPanel(*Screen);
    Locker.EventRefused += [] { engine::CallLog::Add("refused"); };
    Locker.LockInput();
    Locker.SetColliderStateExternal(GetComponent<Control>("axe"), /*enabled*/ true);
    const auto press = [&](engine::InputEvent down, engine::InputEvent up) {
        for (const auto& event : {down, up}) {
            engine::Input::Current().Report(event);
            Tick();
            Locker.Tick();
        }
        return engine::CallLog::PopLines();
    };
    const auto tap = [&](const char* name) {
        const Vector3f at =
            UIManager::Instance().UICamera()->WorldToScreen(GetComponent<Control>(name).GetObject().Position());
        return press(engine::FingerDown{1, {at.X, at.Y}}, engine::FingerUp{1});
    };
    const auto wait = [&] {
        for (int i = 0; i < 60; ++i) {
            Tick();
            Locker.Tick();
        }
    };
    wait();
    EXPECT_THAT(tap("bow"), ElementsAre("refused"));
    EXPECT_THAT(tap("axe"), ElementsAre("axe?", "axe"));
    EXPECT_THAT(tap("bow"), IsEmpty()) << "this may be the second press of a double click on the axe";
    wait();
    GetComponent<Control>("axe").GetObject().Move({0, 1, 0});
    EXPECT_THAT(tap("bow"), IsEmpty()) << "the axe has just moved, so the player may have aimed at it";
    wait();
    EXPECT_THAT(press(engine::KeyChange{engine::Key::Escape, true}, engine::KeyChange{engine::Key::Escape, false}),
                ElementsAre("refused"));
    const auto pressA = [&] {
        return press(engine::PadChange{engine::PadPart::A, 1}, engine::PadChange{engine::PadPart::A, 0});
    };
    EXPECT_THAT(pressA(), ElementsAre("refused")) << "the press hasn't reached an unlocked widget";
    wait();
    GetComponent<Control>("axe").Down();
    EXPECT_THAT(pressA(), IsEmpty()) << "the press has reached an unlocked widget";
    GetComponent<Control>("axe").Release();
    Locker.UnlockInput();
    EXPECT_THAT(tap("key"), ElementsAre("key?", "key"));

    engine::Input::Current().Report(engine::FingerDown{1, {1, 1}});
    Tick();
    Locker.Tick();
    Locker.LockInput();
    EXPECT_THAT(press(engine::FingerMove{1, {1, 1}}, engine::FingerUp{1}), IsEmpty())
        << "the press started before the lock";
}

TEST_F(InputLockerTest, CollidersAreRestoredWhenTheLockEnds) {
    Locker.LockInput();
    GetCollider("bow").SetOn(false);
    Locker.SetColliderStateExternal(GetCollider("key"), /*enabled*/ true); // before its screen opens
    Container.AddPanel(*Screen);
    EXPECT_FALSE(GetCollider("axe").IsOn());
    EXPECT_TRUE(GetCollider("key").IsOn());
    GetCollider("bow").SetOn(true); // as if the widget had still been initialising
    Locker.Tick();
    EXPECT_FALSE(GetCollider("bow").IsOn());
    Container.RemovePanel(*Screen);
    for (const char* name : {"axe", "bow", "key"}) EXPECT_TRUE(GetCollider(name).IsOn()) << name;
    GetCollider("bow").SetOn(false);
    Container.AddPanel(*Screen);
    Locker.Tick();
    GetCollider("bow").SetOn(true);
    Locker.UnlockInput();
    EXPECT_FALSE(GetCollider("bow").IsOn()) << "the collider was disabled when its screen was locked";
    EXPECT_TRUE(GetCollider("axe").IsOn());
}

TEST_F(InputLockerTest, A3DColliderStaysEnabledIfItWasEnabledDuringTheLock) {
    auto& collider = GetComponent<Control>("axe").GetObject().Add<engine::BoxCollider>();
    collider.SetOn(false);
    Container.AddPanel(*Screen);
    Locker.LockInput();
    Locker.Tick();
    collider.SetOn(true);
    Locker.UnlockInput();
    EXPECT_TRUE(collider.IsOn());
}

TEST_F(InputLockerTest, WidgetsOfACanvasAreLockedToo) {
    Screen->DeInit();
    Show("", MakeWidget("slider", "kit/slider", {0, 200}) + MakeWidget("options", "kit/option_switch", {0, -100}));
    auto& slider = GetComponent<engine::Slider>("slider");
    GetComponent<engine::Button>("next").EventClicked += [] { engine::CallLog::Add("next"); };
    const float before = slider.Value();
    const auto use = [&] {
        Tap("slider");
        UseGamepad(true);
        GetComponent<SliderAdapter>("slider").SetSelectionState(SelectionState::Selected);
        MovePad(engine::PadPart::RightStickX, 1);
        Tick();
        MovePad(engine::PadPart::RightStickX, 0);
        UseGamepad(false);
        return Tap("next");
    };
    Container.AddPanel(*Screen);
    Locker.LockInput();
    EXPECT_THAT(use(), IsEmpty());
    EXPECT_EQ(slider.Value(), before);
    Locker.UnlockInput();
    EXPECT_THAT(use(), ElementsAre("next"));
    EXPECT_NE(slider.Value(), before);
}

}
