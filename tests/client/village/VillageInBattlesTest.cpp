/*
 * Takes the player info from IBattleVillage before and after changing the village, and compares
 * the two. The expected values are derived from the first reading, so the test doesn't depend on
 * how many heroes the stored village has.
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

/// Battles have no access to the village. They get what they need through IBattleVillage.
TEST_F(VillageSessionTest, BattlesUseThePlayersCurrentHeroesAndEquipment) {
    const auto& battleVillage = *BX::Core::SingletonManual<IBattleVillage>::Instance();
    const auto getPlayerInfo = [&] { return battleVillage.LocalPlayer().GameplayInfo; };
    // Copies plain numbers before the changes, as the lambda returns the current state whenever it
    // is called.
    const int32_t heroCount = getPlayerInfo()->Characters.Count(), metascore = getPlayerInfo()->Metascore;
    EXPECT_EQ(getPlayerInfo()->LocketDescs[0].CharacterEffectType(), CharacterEffectType::Life01);

    // The hero is taken from those on the ship, so that moving it must lower the count by one.
    const auto hero = Village().Arsenal().DrakkarCharacters().begin()->Value;
    PlayerActions::MoveCharacters({}, {hero->DBID}); // away from the ship
    Village().InventoryEquip->SetLocketGlyph(0, nullptr);
    EXPECT_EQ(getPlayerInfo()->Characters.Count(), heroCount - 1);
    EXPECT_EQ(getPlayerInfo()->Metascore, metascore - MetascoreOf(Village(), *hero));
    // A slot without a glyph is reported with the BalanceID -1.
    EXPECT_EQ(getPlayerInfo()->LocketDescs[0].BalanceID, -1);
    const auto playerInfo = getPlayerInfo();
    EXPECT_EQ(playerInfo->DeltaTrophiesWin, 0) << "training battles don't change trophies";
    for (const auto& character : playerInfo->Characters)
        EXPECT_FALSE(playerInfo->CharactersEquippedItems[character.DBID].empty()) << character.Name;
}

}
