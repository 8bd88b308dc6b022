/*
 * Presses random inputs on the three battle screens while the input is locked, first on the
 * battle's own panel and again after the map has opened. Unlocking must then bring a reaction,
 * which shows that the empty results came from the lock.
 */
#include "client/hud/ShownBattle.h"
#include "client/hud/menu/BattleSubpanels.h"
#include "ui/locks/InputLocker.h"
#include "ui/locks/RandomInput.h"

#include <gmock/gmock.h>

namespace {

using LockedBattleTest = ShownBattle;

/// See LockedScreensTest for all other screens.
TEST_F(LockedBattleTest, ThePlayerCanOnlyUseWhatTheTutorialHasUnlocked) {
    TakeControl();
    InputLocker locker;
    locker.LockInput();
    // Each call builds a new RandomInput and subscribes to the slots' current instances, so the
    // second call also covers the panel that ShowMiniMap has opened.
    const auto pressAndGetReactingWidgets = [&](int32_t presses) {
        RandomInput input;
        for (const ZR_Client::UI::ContainerSlot* slot :
             {&UIManager::UIFrontend, &UIManager::UIBattleHeader, &UIManager::UIBattleInScene})
            input.SubscribeTo(slot->Instance()->GetObject());
        return input.PressAndGetReactingWidgets(presses, [&] {
            Step();
            locker.Tick();
        });
    };
    EXPECT_THAT(pressAndGetReactingWidgets(2'000), testing::IsEmpty());
    Frontend().ShowMiniMap(MapActionType::GetTogether);
    ASSERT_TRUE(RunUntil(LoadingTimeout,
                         [] { return FindPanel<BattleSubpanels>() && IsShow(FindPanel<BattleSubpanels>()->State()); }));
    EXPECT_THAT(pressAndGetReactingWidgets(2'000), testing::IsEmpty());
    locker.UnlockInput();
    EXPECT_TRUE(RunUntil(10, [&] { return !pressAndGetReactingWidgets(10).empty(); }))
        << "no widget reacts after the input was unlocked";
}

}
