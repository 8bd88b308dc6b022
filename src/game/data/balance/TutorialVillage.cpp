/*
 * Maps a tutorial village to its table and fills one from the balance of a new player. CopyFrom
 * first overwrites the whole inherited StartVillage part, then resets what a tutorial village must
 * not take over, and rebuilds the character list.
 */
#include "game/data/balance/TutorialVillage.h"

#include "base/Describe.h"

namespace ZR_Core {

DESCRIBE(TutorialVillageDesc, Table("game_settings.tutorial_player", "DeleteAll, Insert, SelectAll"),
         Column(PackageID, "tp_package_id Integer"), Column(ScreenID, "tp_screen_id Integer"),
         Column(Silver, "tp_silver Integer"), Column(Gold, "tp_gold Integer"),
         Column(AdditionalCharacterSlotsCount, "tp_additional_character_slots_count Integer"),
         Column(DrakkarHeadId, "tp_drakkar_head_id Integer"), Column(Materials, "tp_materials Jsonb"),
         Column(Runes, "tp_runes Jsonb"), Column(Glyphs, "tp_glyphs Jsonb"), Column(SmithDesc, "tp_smithy Jsonb"),
         Column(ShrineDesc, "tp_shrine Jsonb"), Column(GreatHallDesc, "tp_greathall Jsonb"),
         Column(ArsenalDesc, "tp_arsenal Jsonb"), Column(DrakkarDesc, "tp_drakkar Jsonb"),
         Column(KnorrDesc, "tp_knorr Jsonb"), Column(VidezevudDesc, "tp_videzevud Jsonb"),
         Column(LocketDesc, "tp_locket Jsonb"), Column(Valor, "tp_valor Integer"),
         Column(BoughtCharactersCount, "tp_bought_characters_count Integer"), Column(Characters, "tp_haracters Jsonb"),
         Column(EquipmentItems, "tp_equipment_items Jsonb"))

void TutorialVillageDesc::CopyFrom(const PlayerBalanceDesc& playerBalance,
                                   const BXList<StartCharactersBalanceDesc>& startCharacters) {
    // Has to come first: it also overwrites KnorrDesc, so sack counts zeroed before it would come
    // back.
    StartVillage::operator=(playerBalance);
    BoughtCharactersCount = 0;
    KnorrDesc.MaterialsSackCount = KnorrDesc.RunesSackCount = 0;
    Characters.Clear();
    // Adds one entry per unit of Count, so a Count of 3 gives three characters of the same type
    // and a Count of 0 gives none.
    for (const StartCharactersBalanceDesc& start : startCharacters)
        for (int32_t i = 0; i < start.Count; ++i) Characters.Add({.Type = start.CharacterType});
    EquipmentItems.Clear();
}

}
