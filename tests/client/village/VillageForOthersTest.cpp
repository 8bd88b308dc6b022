/*
 * Checks that the player info which battles read through IBattleVillage follows the village: after
 * a hero is moved away and a locket glyph removed, the next request shows both changes.
 */
#include "client/battle/session/IBattleVillage.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionTest.h"
#include "client/village/actions/HeroActions.h"
#include "game/data/kinds/EffectTypes.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/InventoryEquip.h"

namespace {

TEST_F(VillageSessionTest, BattlesUseThePlayersCurrentHeroesAndEquipment) {
    const auto& battles = *BX::Core::SingletonManual<IBattleVillage>::Instance();
    // Asks anew at each call; a stored result could hide whether later changes arrive.
    const auto crew = [&] { return battles.LocalPlayer().GameplayInfo; };
    const int32_t count = crew()->Characters.Count(), metascore = crew()->Metascore;
    EXPECT_EQ(crew()->LocketDescs[0].CharacterEffectType(), CharacterEffectType::Life01);

    const auto hero = Village().Arsenal().DrakkarCharacters().begin()->Value;
    PlayerActions::MoveCharacters({}, {hero->DBID});
    Village().InventoryEquip->SetLocketGlyph(0, nullptr);
    EXPECT_EQ(crew()->Characters.Count(), count - 1);
    // The total must fall by exactly the share of the removed hero.
    EXPECT_EQ(crew()->Metascore, metascore - MetascoreOf(Village(), *hero));
    EXPECT_EQ(crew()->LocketDescs[0].BalanceID, -1);
    const auto gameplayInfo = crew();
    EXPECT_EQ(gameplayInfo->DeltaTrophiesWin, 0) << "training battles don't change trophies";
    // Each remaining hero must still have an entry with equipment under its DBID.
    for (const auto& other : gameplayInfo->Characters)
        EXPECT_FALSE(gameplayInfo->CharactersEquippedItems[other.DBID].empty()) << other.Name;
}

}
