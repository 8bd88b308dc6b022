#include "screens/AnyScreen.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/RandomHands.h"
#include "ui/locks/TestPlace.h"

namespace {

using testing::IsEmpty;

/// Somebody who presses whatever there is, while the tutorial leads him.
struct LockedScreensTest : AnyScreen {
    /// All that lie in a folder of their container. Those of a battle have a test of their own.
    static std::vector<std::string> AllScreens() {
        std::vector<std::string> screens;
        for (const std::string& path : engine::Resources::PathsIn("templates/scripts/ui/panels"))
            if (SourceOf(path) && path.find("/UIFrontend/") == path.npos && path.find("/UIBattle") == path.npos)
                screens.push_back(path);
        return screens;
    }
    std::set<std::string> Reached() {
        return Hands.Reached(5'000, [this] {
            App->Step(0.02);
            Locker.Tick();
        });
    }

    TestPlace Place;
    InputLocker Locker;
    RandomHands Hands;
};

TEST_F(LockedScreensTest, APlayerReachesOnlyWhatTheTutorialHasOpened) {
    int32_t openedAndReached = 0;
    for (const std::string& path : AllScreens()) {
        SCOPED_TRACE(path);
        const engine::Handle screen(Open(path));
        if (screen == Screen) Place.Add(*screen);
        Locker.LockInput();
        Frames(3);
        Hands.Listen(screen->GetObject());
        EXPECT_THAT(Reached(), IsEmpty());

        const auto button = screen->GetObject().GetBelow<ZR_Client::UI::Common::SelectableItem>();
        if (screen != Screen && button && button->Control()) { // others lead where there is nothing here
            const std::string opened = SceneBehaviourExtensions::GetPath(button->Control());
            Locker.SetColliderStateExternal(*button->Control(), true);
            const auto reached = Reached();
            EXPECT_THAT(reached, testing::IsSubsetOf({opened}));
            openedAndReached += !reached.empty();
        }
        Locker.UnlockInput();
        if (screen && screen == Screen) Place.Take(*screen);
    }
    EXPECT_GT(openedAndReached, 5) << "nobody pressed it";
}

}
