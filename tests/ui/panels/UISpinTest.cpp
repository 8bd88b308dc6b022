/*
 * Blocks and unblocks the user interface through one shared spinner, and checks when taps get
 * through and when the animation appears. A block can come from a plain call, a counter, a lock or
 * a scope object, and these overlap, so most checks are about which of them still holds it. The
 * spinner is a singleton, so every test ends without a block.
 */
#include "ui/panels/UISpin.h"

#include "base/ManualClock.h"
#include "engine/ui/CanvasTest.h"
#include "engine/ui/Toggle.h"

namespace {

struct UISpinTest : engine::CanvasTest {
    UISpinTest() { UISpinUnimportant::Instance().Show(); }
    bool IsRotating() const { return Spin.GetObject().Find("lock/holder")->IsActiveInHierarchy(); }
    /// The spinner for loading in the background.
    static bool IsQuietSpinnerShown() { return UISpinUnimportant::Instance().GetObject().Find("spin")->IsActive(); }
    UISpin& Spin = UISpin::Instance();
};

TEST_F(UISpinTest, AllCallersShareOneBlock) {
    Spin.BlockUI();
    Spin.BlockUI(UISpin::Mode::Immediate);
    EXPECT_EQ(Spin.CurrentMode(), UISpin::Mode::Default) << "input was already blocked";
    Spin.UnblockUI();
    EXPECT_FALSE(Spin.IsUIBlock());

    Spin.IncreaseBlockUI();
    Spin.IncreaseBlockUI();
    // The plain call leaves the counter at 2, so it takes both decreases below to end the block.
    Spin.UnblockUI();
    Spin.DecreaseBlockUI();
    EXPECT_TRUE(Spin.IsUIBlock()) << "one counted caller is left";
    Spin.DecreaseBlockUI();
    EXPECT_FALSE(Spin.IsUIBlock());

    Spin.BlockUI(UISpin::Mode::Default, /*isLocked*/ true);
    Spin.IncreaseBlockUI();
    // The counter is back at 0 here, so what still holds the block is the locked call.
    Spin.DecreaseBlockUI();
    Spin.UnblockUI(/*unlock*/ false, /*checkLock*/ true); // respects the lock
    EXPECT_TRUE(Spin.IsUIBlock()) << "the block is locked";
    Spin.UnblockUI(/*unlock*/ true, /*checkLock*/ true); // removes the lock first
    EXPECT_FALSE(Spin.IsUIBlock());

    Spin.IncreaseBlockUI();
    Spin.BlockUI(UISpin::Mode::Default, /*isLocked*/ true);
    // Without arguments, the call lifts the lock but not the counted block. That is why a single
    // decrease is enough below.
    Spin.UnblockUI();
    EXPECT_TRUE(Spin.IsUIBlock()) << "one counted caller is left";
    Spin.DecreaseBlockUI();
    EXPECT_FALSE(Spin.IsUIBlock()) << "the lock has already ended";
}

TEST_F(UISpinTest, FingersReachNothingBehindABlock) {
    const auto toggle = Show(R"({ "name": "tick", "components": [ { "type": "Rectangle" }, { "type": "Image" },
                                { "type": "Toggle" } ] })")
                            .Get<engine::Toggle>();
    Tap({});
    EXPECT_TRUE(toggle->IsChecked());
    Spin.BlockUI();
    Tap({});
    EXPECT_TRUE(toggle->IsChecked());
    Spin.UnblockUI();
    Tap({});
    EXPECT_FALSE(toggle->IsChecked());
}

TEST_F(UISpinTest, ABlockEndsWithItsScope) {
    {
        const UIBlock block;
        EXPECT_TRUE(Spin.IsUIBlock());
    }
    EXPECT_FALSE(Spin.IsUIBlock());
    {
        const UIBlock forgotten;
        // The counter goes from 1 to 0 here, and the destructor that follows must not take it to
        // -1.
        Spin.ResetCountedBlocks();
    }
    EXPECT_EQ(Spin.BlockCount(), 0) << "the reset has already removed this block from the counter";
}

TEST_F(UISpinTest, TheSpinnerShowsAfterItsDelay) {
    base::ManualClock clock;
    const auto wait = [&](base::TimeSpan time) {
        clock.Advance(time);
        App->Step(0.02);
    };
    const auto delay = base::TimeSpan::FromSeconds(Spin.TimeToShow()), moment = base::TimeSpan::FromMilliseconds(1);
    EXPECT_TRUE(IsQuietSpinnerShown());
    Spin.BlockUI();
    // Time is moved by hand: first to 1 ms before the delay, then by another 2 ms to 1 ms after
    // it.
    wait(delay - moment);
    EXPECT_FALSE(IsRotating());
    EXPECT_FALSE(IsQuietSpinnerShown());
    wait(moment + moment);
    EXPECT_TRUE(IsRotating());
    Spin.UnblockUI();
    Spin.BlockUI(UISpin::Mode::Immediate);
    // The immediate mode skips the delay, but the spinner still needs the next frame to appear.
    EXPECT_FALSE(IsRotating());
    wait(moment);
    EXPECT_TRUE(IsRotating());
    Spin.UnblockUI();
    EXPECT_FALSE(IsRotating());
    EXPECT_TRUE(IsQuietSpinnerShown());
}

}
