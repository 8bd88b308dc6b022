/*
 * Plays a race between two heroes for one bag of loot, to check that its contents go to a single
 * character. Both heroes lock the bag as their target and run, and the battle advances step by
 * step until the bag is gone. The loot controller has to be initialised before the bag is created,
 * and is shut down at the end.
 */
#include "game/battle/loot/LootObject.h"

#include "game/battle/Fight.h"
#include "game/battle/loot/LootController.h"

#include <gtest/gtest.h>

namespace ZR_Core::Interactive {
namespace {

/// Two heroes run to the same bag. The one who comes too late loses the target.
TEST(LootObject, GoesToTheFirstCharacterThatReachesIt) {
    Fight fight;
    ::BattleController& battle = fight.Battle();
    Subscriptions factories; // objects can't be created without a handler
    factories.Add(InteractiveObject::CreateControllerFunc, [](auto&&...) {});
    factories.Add(InteractiveObject::DestroyControllerFunc, [](auto&&...) {});
    CharacterHuman& nearHero = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    // Starts 14 m from the bag, while the other hero has only 6 m to run.
    CharacterHuman& farHero = fight.Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, 20}, {0, 0, -1});
    battle.LootController->Init(battle);

    LootRespawnData bagData;
    bagData.UID = NoUID;
    bagData.Position = {0, 0, 6};
    bagData.SilverCount = 70;
    bagData.Runes.Add({RuneType::Special, 2});
    const auto bag = battle.InteractivObjectManager->Create(bagData);
    for (CharacterHuman* hero : {&nearHero, &farHero}) {
        battle.LockManager->Lock(*hero, base::Ref<ITarget>(bag.Get()));
        hero->Locomotion().ModeNormal->RunToTarget(/*run*/ true);
    }
    // The time limit ends the loop if nobody picks up the bag.
    while (bag->IsValid() && fight.Now < 20) {
        fight.Run(Fight::Step);
        // Checked after each step, because the bag has an interacting character only for part of
        // the time.
        if (bag->InteractingCharacter) EXPECT_EQ(bag->InteractingCharacter.Get(), &nearHero);
    }
    EXPECT_TRUE(battle.InteractivObjectManager->Objects.empty());
    // The loser must not keep a target that no longer exists.
    EXPECT_FALSE(farHero.Target());
    EXPECT_EQ(battle.LootController->GetCountTotalSilver(nearHero.AccountID()), 70);
    EXPECT_EQ(battle.LootController->GetTotalCollectedRunesCount(nearHero.AccountID()), 2);
    EXPECT_EQ(battle.LootController->GetCountTotalSilver(farHero.AccountID()), 0);
    battle.LootController->DeInit();
}

}
}
