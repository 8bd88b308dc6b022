/*
 * Maps lessons, the players' positions in them, training battle results and the initial village to
 * database columns and JSON. A lesson is stored with its screens as a list, while
 * TutorialScreenDict is left out of the description. OnDeserialization builds that dictionary from
 * the list, so it has to run after the screens are loaded and again if the list changes.
 */
#include "game/data/records/Tutorial.h"

#include "base/Describe.h"
#include "base/Wire.h"

namespace ZR_Core {

DESCRIBE(TutorialScreenDesc, ID, NextID, Rewards)

DESCRIBE(TutorialPackageDesc, Table("game_settings.tutorial_packages", "DeleteAll, Insert, SelectAll, MultipleInsert"),
         Column(ID, "tp_id Integer key"), Column(StartScreenID, "tp_start_screen_id Integer"),
         Column(TutorialScreenDescs, "tp_tutorial_screen_descs Jsonb"),
         Column(RequiredTask, "tp_required_task Integer"), Column(StartType, "tp_start_type Text"),
         Column(CanReUse, "tp_can_re_use Boolean"), Column(SortingID, "tp_sorting_id Integer"),
         Column(RequiredCharactersCount, "tp_required_characters_count Integer"))

void TutorialPackageDesc::OnDeserialization() {
    // Makes the method repeatable: without this, a second call would add the same IDs again and
    // throw.
    TutorialScreenDict.Clear();
    // The dictionary holds its own copies, so later edits to a screen in the list don't reach it.
    // With the IDs 1, 2, 2 the third Add throws and leaves screens 1 and 2 in the dictionary.
    for (const TutorialScreenDesc& screen : TutorialScreenDescs) TutorialScreenDict.Add(screen.ID, screen);
}

// The account and the lesson form the key together, so a player has one row for each lesson, not
// one row in all.
DESCRIBE(TutorialDataDesc, Table("player_data.tutorial_data", "UpdateSingleByKey, MultipleUpdateByKey"),
         Column(AccountID, "td_account_id Integer key"), Column(PackageID, "td_package_id Integer key"),
         Column(CurrentScreenID, "td_current_screen_id Integer"))
WIRE(TutorialDataDesc, AccountID, PackageID, CurrentScreenID)

DESCRIBE(TutorialBattleData, BattleResult, PlayerBattleResult, BattleEndData)
WIRE_JSON(TutorialBattleData)

DESCRIBE(PlayerBalanceDesc, Table("game_settings.player", "DeleteAll, Insert, SelectAll, MultipleInsert"),
         Column(OneRow, "p_one_row Integer key"), Column(Silver, "p_silver Integer"),
         Column(AdditionalCharacterSlotsCount, "p_additional_character_slots_count Integer"),
         Column(DrakkarHeadId, "p_drakkar_head_id Integer"), Column(Gold, "p_gold Integer"),
         Column(Materials, "p_materials Jsonb"), Column(Runes, "p_runes Jsonb"), Column(Glyphs, "p_glyphs Jsonb"),
         Column(SmithDesc, "p_smithy Jsonb"), Column(ShrineDesc, "p_shrine Jsonb"),
         Column(GreatHallDesc, "p_greathall Jsonb"), Column(ArsenalDesc, "p_arsenal Jsonb"),
         Column(DrakkarDesc, "p_drakkar Jsonb"), Column(KnorrDesc, "p_knorr Jsonb"),
         Column(VidezevudDesc, "p_videzevud Jsonb"), Column(LocketDesc, "p_locket Jsonb"),
         Column(Valor, "p_valor Integer"), Column(Avatar, "p_avatar Integer"),
         Column(NeedAddCharacters, "p_need_add_characters Boolean"),
         Column(FirstCharacterAlreadyBought, "p_bought_characters_count Integer"),
         Column(OpenedComicEpisodes, "p_comic_episodes Jsonb"), Column(AvatarUrl, "p_avatar_url Text"))

}
