/*
 * Presses random input on screens while an InputLocker is locked, and collects the paths of the
 * widgets that react. One test opens every screen and expects no reaction at all; the other
 * unlocks a single toggle and expects a reaction from this one alone. The input is locked and a
 * few frames run before the random input subscribes to a screen.
 */
#include "screens/ScreenTemplateTest.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/RandomInput.h"
#include "ui/locks/TestPanelContainer.h"

namespace {

using testing::IsEmpty;

/// Random input on all screens while the tutorial guides the player.
struct LockedScreensTest : ScreenTemplateTest {
    std::set<std::string> PressAndGetReactingWidgets() {
        // The locker has to be ticked by hand along with the app; the fixture does it nowhere
        // else.
        return Input.PressAndGetReactingWidgets(10'000, [this] {
            App->Step(0.02);
            Locker.Tick();
        });
    }

    void PressEverywhere(Panel& screen) {
        if (&screen == Screen.Get()) Container.AddPanel(screen); // it was opened without a container
        Locker.LockInput();
        RunFrames(3);
        Input.SubscribeTo(screen.GetObject());
        EXPECT_THAT(PressAndGetReactingWidgets(), IsEmpty());
        // A press may also open a message board instead of making a widget of this screen react,
        // so this is checked separately.
        EXPECT_FALSE(Boards().CurrentMessage()) << GetShownTypeName();
        Locker.UnlockInput();
        if (&screen == Screen.Get()) Container.RemovePanel(screen);
    }

    TestPanelContainer Container;
    InputLocker Locker;
    RandomInput Input;
};

TEST_F(LockedScreensTest, ThePlayerCannotUseWhatTheTutorialHasNotUnlocked) {
    for (const std::string& path : AllScreens()) {
        SCOPED_TRACE(path);
        try {
            PressEverywhere(Open(path));
        } catch (const std::exception& error) {
            ADD_FAILURE() << "The screen failed, maybe because it needs a battle: " << error.what();
            // An exception skips the end of PressEverywhere, so the input stays locked and the
            // panel may stay in the container. The remaining screens would start from this state,
            // so the test ends here.
            return;
        }
    }
}

TEST_F(LockedScreensTest, ThePlayerCanUseWhatTheTutorialHasUnlocked) {
    Panel& screen = Open("templates/scripts/ui/panels/SubpanelsContainer/RegionSelectionPanel");
    Locker.LockInput();
    RunFrames(3);
    Input.SubscribeTo(screen.GetObject());
    const auto unlocked = screen.GetObject().Find("window/best/toggle")->Get<Control>();
    Locker.SetColliderStateExternal(*unlocked, /*enabled*/ true);
    // The set must hold exactly this path: the test fails if the toggle doesn't react, and also if
    // another widget does.
    EXPECT_THAT(PressAndGetReactingWidgets(), testing::ElementsAre(SceneBehaviourExtensions::GetPath(unlocked)));
}

}
