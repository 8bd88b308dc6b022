#include "ui/ScreenTest.h"
#include "ui/kit/ItemView.h"
#include "ui/kit/PieceStates.h"
#include "ui/toggles/UISlideableToggleBehaviour.h"

namespace {

struct KitTest : ScreenTest {
    bool IsVisible(std::string_view name) const {
        return Screen->GetObject().FindInChildren(name)->IsActiveInHierarchy();
    }
};

TEST_F(KitTest, LockedWidgetsAreVisibleButCannotBePressed) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Touch; // ScreenTest uses a gamepad
    Show("", MakeWidget("sound", "kit/slide_toggle", {}));
    auto& toggle = GetComponent<ZR_Client::UI::Common::UISlideableToggleBehaviour>("sound");
    const auto isGrey = [&] { return bool(GetComponent<engine::Image>("knob").Material); };
    toggle.SetIsEnabled(false);
    Tap("sound");
    EXPECT_FALSE(toggle.Toggled());
    EXPECT_TRUE(IsVisible("sound") && isGrey());
    toggle.SetIsEnabled(true);
    Tap("sound");
    EXPECT_TRUE(toggle.Toggled());
    EXPECT_FALSE(isGrey());
}

TEST_F(KitTest, APieceShowsItsStateAndShortWaitsDoNotFlicker) {
    Show("", MakeWidget("friends", "kit/states", {}));
    auto& states = GetComponent<PieceStates>("friends");
    EXPECT_TRUE(IsVisible("ready"));
    states.Show(PieceState::Loading);
    Tick();
    EXPECT_FALSE(IsVisible("loading") || IsVisible("ready"));
    for (int i = 0; i < 20; ++i) Tick();
    EXPECT_TRUE(IsVisible("loading"));
    states.Show(PieceState::Failed, "No friends", "The connection is weak.");
    EXPECT_TRUE(IsVisible("failed"));
    EXPECT_FALSE(IsVisible("loading"));
    EXPECT_EQ(states.PartOf(PieceState::Failed)->Find("text")->Get<engine::Label>()->Text(), "No friends");
}

TEST_F(KitTest, ASlotOnlyShowsItsContents) {
    Show("", MakeWidget("slot", "kit/item_slot", {}));
    auto& slot = GetComponent<ItemView>("slot");
    EXPECT_FALSE(IsVisible("picture") || IsVisible("rank") || IsVisible("mark") || IsVisible("count"));
    slot.Show({.Picture = "icons/metal", .Quality = ItemQuality::Green, .Count = "31", .Rank = 2});
    slot.SetState(ItemState::Fits);
    EXPECT_TRUE(IsVisible("picture") && IsVisible("rank") && IsVisible("count") && IsVisible("fits"));
    EXPECT_EQ(GetComponent<engine::Image>("frame").Sprite->Name(), "slot_green");
}

}
