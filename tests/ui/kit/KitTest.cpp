#include "ui/ScreenTest.h"
#include "ui/kit/ItemView.h"
#include "ui/kit/PieceStates.h"
#include "ui/toggles/UISlideableToggleBehaviour.h"

namespace {

struct KitTest : ScreenTest {
    bool IsSeen(std::string_view name) const { return Screen->GetObject().FindBelow(name)->IsActiveInHierarchy(); }
};

TEST_F(KitTest, WhatIsLockedStaysToBeSeenAndCannotBePressed) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
    Show("", Widget("sound", "kit/slide_toggle", {}));
    auto& toggle = Get<ZR_Client::UI::Common::UISlideableToggleBehaviour>("sound");
    const auto isGrey = [&] { return bool(Get<engine::Image>("knob").Material); };
    toggle.SetIsEnabled(false);
    Tap("sound");
    EXPECT_FALSE(toggle.Toggled());
    EXPECT_TRUE(IsSeen("sound") && isGrey());
    toggle.SetIsEnabled(true);
    Tap("sound");
    EXPECT_TRUE(toggle.Toggled());
    EXPECT_FALSE(isGrey());
}

TEST_F(KitTest, APieceShowsItsStateAndShortWaitsDoNotFlicker) {
    Show("", Widget("friends", "kit/states", {}));
    auto& states = Get<PieceStates>("friends");
    EXPECT_TRUE(IsSeen("ready"));
    states.Show(PieceState::Loading);
    Tick();
    EXPECT_FALSE(IsSeen("loading") || IsSeen("ready"));
    for (int i = 0; i < 20; ++i) Tick();
    EXPECT_TRUE(IsSeen("loading"));
    states.Show(PieceState::Failed, "No friends", "The connection is weak.");
    EXPECT_TRUE(IsSeen("failed"));
    EXPECT_FALSE(IsSeen("loading"));
    EXPECT_EQ(states.PartOf(PieceState::Failed)->Find("text")->Get<engine::Label>()->Text(), "No friends");
}

TEST_F(KitTest, ASlotShowsOnlyWhatItHas) {
    Show("", Widget("slot", "kit/item_slot", {}));
    auto& slot = Get<ItemView>("slot");
    EXPECT_FALSE(IsSeen("picture") || IsSeen("rank") || IsSeen("mark") || IsSeen("count"));
    slot.Show({.Picture = "icons/metal", .Quality = ItemQuality::Green, .Count = "31", .Rank = 2});
    slot.SetState(ItemState::Fits);
    EXPECT_TRUE(IsSeen("picture") && IsSeen("rank") && IsSeen("count") && IsSeen("fits"));
    EXPECT_EQ(Get<engine::Image>("frame").Sprite->Name(), "slot_green");
}

}
