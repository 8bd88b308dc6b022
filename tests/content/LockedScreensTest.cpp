#include "screens/AnyScreen.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/RandomHands.h"
#include "ui/locks/TestPlace.h"

namespace {

using testing::IsEmpty;

/// Random input on all screens while the tutorial guides the player.
struct LockedScreensTest : AnyScreen {
    std::set<std::string> Reached() {
        return Hands.Reached(10'000, [this] {
            App->Step(0.02);
            Locker.Tick();
        });
    }

    void PressEverywhere(Panel& screen) {
        if (&screen == Screen.Get()) Place.Add(screen);
        Locker.LockInput();
        Frames(3);
        Hands.Listen(screen.GetObject());
        EXPECT_THAT(Reached(), IsEmpty());
        EXPECT_FALSE(Boards().CurrentMessage()) << base::EnumText(Shown());
        Locker.UnlockInput();
        if (&screen == Screen.Get()) Place.Take(screen);
    }

    TestPlace Place;
    InputLocker Locker;
    RandomHands Hands;
};

TEST_F(LockedScreensTest, APlayerReachesNothingThatTheTutorialHasNotOpened) {
    for (const std::string& path : AllScreens()) {
        SCOPED_TRACE(path);
        try {
            PressEverywhere(Open(path));
        } catch (const std::exception& error) {
            ADD_FAILURE() << "It can't be opened in a village alone: " << error.what();
            return;
        }
    }
}

TEST_F(LockedScreensTest, HeReachesWhatItHasOpened) {
    Panel& screen = Open("templates/scripts/ui/panels/SubpanelsContainer/RegionSelectionPanel");
    Locker.LockInput();
    Frames(3);
    Hands.Listen(screen.GetObject());
    const auto opened = screen.GetObject().Find("window/best/toggle")->Get<Control>();
    Locker.SetColliderStateExternal(*opened, true);
    EXPECT_THAT(Reached(), testing::ElementsAre(SceneBehaviourExtensions::GetPath(opened)));
}

}
