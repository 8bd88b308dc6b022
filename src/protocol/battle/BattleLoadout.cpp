#include "protocol/battle/BattleLoadout.h"

#include "logging/AotLog.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/InventoryEquip.h"
#include "village/session/SeasonControllers.h"
#include "village/session/SmileyControllerBase.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"

using ZR_Core::AccountGameplayInfo;

/// Returns one glyph for each slot. The glyph's ID is -1 if the slot is empty.
static BXList<GlyphDesc> LocketOf(const InventoryEquip& equipment) {
    BXList<GlyphDesc> glyphs;
    for (const auto& glyph : equipment.LocketGlyphs())
        glyphs.Add(glyph ? glyph->Desc() : GlyphDesc{.Count = 0, .BalanceID = -1});
    return glyphs;
}

/// The effects of the active cards. Each only affects its hero.
static BXList<base::Ref<EffectBalanceDesc>> CardEffectsOf(const CardsControllerBase& cards) {
    BXList<base::Ref<EffectBalanceDesc>> effects;
    for (const auto& [id, card] : cards.ActiveCards()) try {
            effects.Add(CardsHelper::GetDirectBalanceDesc(*card));
        } catch (const base::Exception&) {
            Aldermoor::Logging::AotLog::Warning(std::current_exception(),
                                                "The balance no longer contains the card {ID}.", card->SettingsID);
        }
    return effects;
}

base::Ref<AccountGameplayInfo> MakeBattleLoadout(const VillageSessionBase& session) {
    const VillageController& village = *session.VillageController;
    const InventoryEquip& equipment = *village.InventoryEquip;
    const ZR_Core::PlayerDesc& player = session.PlayerDesc;
    const auto gameplay = base::Make<AccountGameplayInfo>();
    for (const auto& [id, hero] : village.Arsenal().DrakkarCharacters()) {
        gameplay->Characters.Add(*hero);
        gameplay->CharactersEquipment.Set(id, equipment.GetCharacterEquipment(id));
        gameplay->CharactersDefaultEquipment.Set(id, equipment.GetCharacterDefaultEquipment(id));
        gameplay->CharactersEquippedItems.Set(id, equipment.GetCharacterItems(id));
    }
    if (const auto& head = village.Drakkar().CurrentHead()) gameplay->DrakkarHeadType = head->Type;
    gameplay->DrakarLevel = village.Drakkar().Level();
    gameplay->LocketDescs = LocketOf(equipment);
    gameplay->CharacterEffectByCards = CardEffectsOf(session.CardsController());
    gameplay->GlyphsLevel = village.Shrine().Level();
    gameplay->CurrentResources = {{ResourceType::Premium, village.Gold()}, {ResourceType::Silver, village.Silver()}};
    gameplay->IsPremiumAccount = village.IsPremiumAccount();
    gameplay->PlayerTotalBattles = session.LeagueController().TotalBattles();
    gameplay->Avatar = {.Type = player.Avatar, .Url = player.AvatarUrl};
    gameplay->VIPRingType = village.Knorr().CurrentRingType();
    gameplay->AccountLevel = village.Level();
    gameplay->PlayerTrophies = session.LeagueController().Trophies();
    gameplay->DeltaTrophiesWin = gameplay->DeltaTrophiesDefeat = 0; // TrophiesCalculator sets them for each battle
    gameplay->PlayerVIPPoints = village.VIPPoints();
    gameplay->Metascore = MetascoreOf(village, village.Arsenal().DrakkarCharacters().Values());
    for (const auto building : {VillageBuildingType::Smithy, VillageBuildingType::Shrine})
        gameplay->BuildingAvailability.Add(int32_t(building),
                                           session.TutorialController->IsBuildingAvailable(building));
    gameplay->Smileys = session.SmileyController->UsedPlayerSmileys;
    return gameplay;
}
