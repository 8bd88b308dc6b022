#include "ui/locks/InputLocker.h"

#include "engine/physics/Collider.h"
#include "ui/ScreenTest.h"
#include "ui/boards/UIMessageBoard.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// A part of the screen whose panels a test shows.
struct TestPlace final : engine::Component, IPanelContainer {
    BXList<engine::Handle<Panel>> Panels;

    void Add(Panel& panel) {
        Panels.Add(panel);
        EventPanelShowInternal.SafeInvoke(*this, panel);
    }
    void Take(Panel& panel) {
        EventPanelHideInternal.SafeInvoke(*this, panel);
        Panels.Remove(panel);
    }
    bool IsActive() const override { return !Panels.empty(); }
    BXList<engine::Handle<Panel>> ShownPanels() const override { return Panels; }
    BXList<LoadedPanel> LoadedPanels() const override { return {}; }
};

struct InputLockerTest : ScreenTest {
    InputLockerTest() {
        Show("", Widget("axe", "kit/button", {-200, 0}) + Widget("bow", "kit/button", {200, 0}) +
                     Widget("key", "kit/button", {0, 200}));
        PanelContainerRegistrator::Instance().RegisterPanelContainer({&Place, &Place});
    }
    ~InputLockerTest() override {
        Locker.UnlockInput();
        PanelContainerRegistrator::Instance().DeregisterPanelContainer({&Place, &Place});
    }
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
    Locker.SetColliderStateExternal(Get<Control>("axe"), false);
    EXPECT_THAT(Tap("axe"), IsEmpty());

    for (const char* name : {"axe", "bow"}) { // as keys and gamepads do
        Get<Control>(name).Down();
        Get<Control>(name).Lift();
    }
    EXPECT_THAT(engine::Diary::Take(), IsEmpty());
    Locker.UnlockInput();
    EXPECT_THAT(Tap("bow"), ElementsAre("bow?", "bow"));
}

TEST_F(InputLockerTest, EachColliderIsAsItWasOnceTheLockHasGone) {
    Locker.LockInput();
    ColliderOf("bow").SetOn(false);
    Locker.SetColliderStateExternal(ColliderOf("key"), true); // before its screen opens
    Place.Add(*Screen);
    EXPECT_FALSE(ColliderOf("axe").IsOn());
    EXPECT_TRUE(ColliderOf("key").IsOn());
    ColliderOf("bow").SetOn(true); // it was still setting itself up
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

}
