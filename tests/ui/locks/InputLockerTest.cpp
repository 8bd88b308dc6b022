#include "ui/locks/InputLocker.h"

#include "engine/physics/Collider.h"
#include "ui/locks/TestPlace.h"
#include "ui/navigation/GamepadWidgets.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct InputLockerTest : ScreenTest {
    InputLockerTest() {
        Show("", Widget("axe", "kit/button", {-200, 0}) + Widget("bow", "kit/button", {200, 0}) +
                     Widget("key", "kit/button", {0, 200}));
    }
    ~InputLockerTest() override { Locker.UnlockInput(); }
    std::vector<std::string> Press(engine::PadPart button) {
        Move(button, 1);
        return Move(button, 0);
    }
    engine::Collider2D& ColliderOf(const char* name) const { return Get<engine::Collider2D>(name); }

    TestPlace Place;
    InputLocker Locker;
};

TEST_F(InputLockerTest, ThePlayerPressesOnlyWhatTheTutorialHasOpened) {
    Place.Add(*Screen);
    Locker.LockInput();
    Locker.LockInput();
    EXPECT_THAT(Tap("axe"), IsEmpty());
    Locker.SetColliderStateExternal(Get<Control>("axe"), true);
    EXPECT_THAT(Tap("axe"), ElementsAre("axe?", "axe"));
    EXPECT_THAT(Tap("bow"), IsEmpty());
    const auto isFaint = [&](const char* name) {
        return Get<Control>(name).GetObject().Get<engine::CanvasGroup>()->Opacity < 1;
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
    Locker.SetColliderStateExternal(Get<Control>("axe"), false);
    EXPECT_THAT(Tap("axe"), IsEmpty());
    wait();
    EXPECT_FALSE(isFaint("bow")) << "he looks at what he has won";

    for (const char* name : {"axe", "bow"}) { // as keys and gamepads do
        Get<Control>(name).Down();
        Get<Control>(name).Lift();
    }
    EXPECT_THAT(engine::Diary::Take(), IsEmpty());
    Locker.UnlockInput();
    EXPECT_THAT(Tap("bow"), ElementsAre("bow?", "bow"));
    EXPECT_FALSE(isFaint("bow"));
}

TEST_F(InputLockerTest, ItTellsWhoeverPressesElsewhere) {
    Place.Add(*Screen);
    Locker.EventRefused += [] { engine::Diary::Add("refused"); };
    Locker.LockInput();
    Locker.SetColliderStateExternal(Get<Control>("axe"), true);
    const auto press = [&](engine::InputEvent down, engine::InputEvent up) {
        for (const auto& event : {down, up}) {
            engine::Input::Current().Report(event);
            Tick();
            Locker.Tick();
        }
        return engine::Diary::Take();
    };
    const auto tap = [&](const char* name) {
        const Vector3f at = UIManager::Instance().UICamera()->WorldToScreen(Get<Control>(name).GetObject().Position());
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
    EXPECT_THAT(tap("bow"), IsEmpty()) << "as the second press of somebody in a hurry";
    wait();
    Get<Control>("axe").GetObject().Move({0, 1, 0});
    EXPECT_THAT(tap("bow"), IsEmpty()) << "the axe may have been there when he began";
    wait();
    EXPECT_THAT(press(engine::KeyChange{engine::Key::Escape, true}, engine::KeyChange{engine::Key::Escape, false}),
                ElementsAre("refused"));
    const auto pressA = [&] {
        return press(engine::PadChange{engine::PadPart::A, 1}, engine::PadChange{engine::PadPart::A, 0});
    };
    EXPECT_THAT(pressA(), ElementsAre("refused")) << "a gamepad has chosen what is closed";
    wait();
    Get<Control>("axe").Down();
    EXPECT_THAT(pressA(), IsEmpty()) << "it presses what is open";
    Get<Control>("axe").Release();
    Locker.UnlockInput();
    EXPECT_THAT(tap("key"), ElementsAre("key?", "key"));

    engine::Input::Current().Report(engine::FingerDown{1, {1, 1}});
    Tick();
    Locker.Tick();
    Locker.LockInput();
    EXPECT_THAT(press(engine::FingerMove{1, {1, 1}}, engine::FingerUp{1}), IsEmpty()) << "it began before the lock";
}

TEST_F(InputLockerTest, EachColliderIsAsItWasOnceTheLockHasGone) {
    Locker.LockInput();
    ColliderOf("bow").SetOn(false);
    Locker.SetColliderStateExternal(ColliderOf("key"), true); // before its screen opens
    Place.Add(*Screen);
    EXPECT_FALSE(ColliderOf("axe").IsOn());
    EXPECT_TRUE(ColliderOf("key").IsOn());
    ColliderOf("bow").SetOn(true); // it was still initialising
    Locker.Tick();
    EXPECT_FALSE(ColliderOf("bow").IsOn());
    Place.Take(*Screen);
    for (const char* name : {"axe", "bow", "key"}) EXPECT_TRUE(ColliderOf(name).IsOn()) << name;
    ColliderOf("bow").SetOn(false);
    Place.Add(*Screen);
    Locker.Tick();
    ColliderOf("bow").SetOn(true);
    Locker.UnlockInput();
    EXPECT_FALSE(ColliderOf("bow").IsOn()) << "as it was";
    EXPECT_TRUE(ColliderOf("axe").IsOn());
}

TEST_F(InputLockerTest, WhatStandsInTheSceneStaysOn) {
    auto& collider = Get<Control>("axe").GetObject().Add<engine::BoxCollider>();
    collider.SetOn(false);
    Place.Add(*Screen);
    Locker.LockInput();
    Locker.Tick();
    collider.SetOn(true);
    Locker.UnlockInput();
    EXPECT_TRUE(collider.IsOn());
}

TEST_F(InputLockerTest, SoDoWidgetsOfACanvas) {
    Screen->DeInit();
    Show("", Widget("slider", "kit/slider", {0, 200}) + Widget("options", "kit/option_switch", {0, -100}));
    auto& slider = Get<engine::Slider>("slider");
    Get<engine::Button>("next").EventClicked += [] { engine::Diary::Add("next"); };
    const float before = slider.Value();
    const auto use = [&] {
        Tap("slider");
        UseGamepad(true);
        Get<SliderAdapter>("slider").SetSelectionState(SelectionState::Selected);
        Move(engine::PadPart::RightStickX, 1);
        Tick();
        Move(engine::PadPart::RightStickX, 0);
        UseGamepad(false);
        return Tap("next");
    };
    Place.Add(*Screen);
    Locker.LockInput();
    EXPECT_THAT(use(), IsEmpty());
    EXPECT_EQ(slider.Value(), before);
    Locker.UnlockInput();
    EXPECT_THAT(use(), ElementsAre("next"));
    EXPECT_NE(slider.Value(), before);
}

}
