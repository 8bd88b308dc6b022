#include "game/battle/loot/LootObject.h"

#include "game/battle/Fight.h"
#include "game/battle/loot/LootController.h"

#include <gtest/gtest.h>

namespace ZR_Core::Interactive {
namespace {

/// Characters that come too late choose something else.
TEST(LootObject, GoesToTheFirstCharacterThatReachesIt) {
    Fight fight;
    ::BattleController& battle = fight.Battle();
    Subscriptions makers;
    makers.Add(InteractiveObject::CreateControllerFunc, [](auto&&...) {});
    makers.Add(InteractiveObject::DestroyControllerFunc, [](auto&&...) {});
    CharacterHuman& near = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterHuman& far = fight.Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, 20}, {0, 0, -1});
    battle.LootController->Init(battle);

    LootRespawnData dropped;
    dropped.UID = NoUID;
    dropped.Position = {0, 0, 6};
    dropped.SilverCount = 70;
    dropped.Runes.Add({RuneType::Special, 2});
    const auto bag = battle.InteractivObjectManager->Create(dropped);
    for (CharacterHuman* hero : {&near, &far}) {
        battle.LockManager->Lock(*hero, base::Ref<ITarget>(bag.Get()));
        hero->Locomotion().ModeNormal->RunToTarget(true);
    }
    while (bag->IsValid() && fight.Now < 20) {
        fight.Run(Fight::Step);
        if (bag->InteractingCharacter) EXPECT_EQ(bag->InteractingCharacter.Get(), &near);
    }
    EXPECT_TRUE(battle.InteractivObjectManager->Objects.empty());
    EXPECT_FALSE(far.Target());
    EXPECT_EQ(battle.LootController->GetCountTotalSilver(near.AccountID()), 70);
    EXPECT_EQ(battle.LootController->GetTotalCollectedRunesCount(near.AccountID()), 2);
    EXPECT_EQ(battle.LootController->GetCountTotalSilver(far.AccountID()), 0);
    battle.LootController->DeInit();
}

}
}
