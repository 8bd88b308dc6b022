#include "client/workflow/StoredVillage.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "base/RecordJson.h"
#include "engine/device/Folders.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using BX::Core::SingletonManual;
using ZR_Core::AccountGameplayInfo;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(StoredVillageAnswer, AccountInfo, PlayerInfo, VillageDesc, Characters, PlayerCharactersEquipment,
         PlayerCharactersDefaultEquipment, PlayerCharactersEquipmentItems, TutorialData, Region, BattleHosts)

StoredVillage::StoredVillage() {
    base::ReadJsonFile(m_answer.AsRecord(), engine::Folders::Content / "server/village");
    SingletonManual<IBattleVillage>::SetInstance(this);
}

StoredVillage::~StoredVillage() { SingletonManual<IBattleVillage>::SetInstance(nullptr); }

int32_t StoredVillage::LeagueNumber() const {
    const ZR_Core::VillageDesc& village = m_answer.VillageDesc;
    return BalanceManager::Instance().GetLeagueNumber(village.TotalBattles, village.LeagueDesc.Trophies);
}

// ---- What the player brings into a battle

/// An empty slot has a glyph too, of no kind.
static BXList<ZR_Core::GlyphDesc> GlyphsOf(const ZR_Core::VillageDesc& village) {
    BXList<ZR_Core::GlyphDesc> glyphs;
    for (const CharacterEffectType type : village.LocketDesc.Slots()) {
        const auto* owned = village.Glyphs.Find([&](const auto& glyph) { return glyph.CharacterEffectType() == type; });
        glyphs.Add(owned ? *owned : ZR_Core::GlyphDesc{.Count = 0, .BalanceID = -1});
    }
    return glyphs;
}

IBattleVillage::Player StoredVillage::LocalPlayer() const {
    const ZR_Core::VillageDesc& village = m_answer.VillageDesc;
    const ZR_Core::PlayerDesc& player = m_answer.PlayerInfo;
    const auto gameplay = base::Make<AccountGameplayInfo>();
    for (const auto& character : m_answer.Characters)
        if (character.OnDrakkar) gameplay->Characters.Add(character);
    for (const auto& worn : m_answer.PlayerCharactersEquipment) {
        gameplay->CharactersEquipment.Set(worn.CharacterID, worn);
        BXDictionary<int32_t, ZR_Core::EquipmentItemDesc> items;
        for (const auto& item : m_answer.PlayerCharactersEquipmentItems)
            if (worn.GetEquipmentItemsIDs().Contains(item.DBID)) items.Set(item.DBID, item);
        gameplay->CharactersEquippedItems.Set(worn.CharacterID, std::move(items));
    }
    for (const auto& usual : m_answer.PlayerCharactersDefaultEquipment)
        gameplay->CharactersDefaultEquipment.Set(usual.CharacterID, usual);

    gameplay->DrakkarHeadType = village.DrakkarDesc.CurrentHeadType;
    gameplay->DrakarLevel = village.DrakkarDesc.Level();
    gameplay->LocketDescs = GlyphsOf(village);
    gameplay->GlyphsLevel = village.ShrineDesc.Level();
    gameplay->CurrentResources = {{ResourceType::Premium, village.Gold}, {ResourceType::Silver, village.Silver}};
    gameplay->IsPremiumAccount = village.VidezevudDesc.PremiumAccountEndTime >= base::Clock::Device().UtcNow();
    gameplay->PlayerTotalBattles = village.TotalBattles;
    gameplay->Avatar = {.Type = player.Avatar, .Url = player.AvatarUrl};
    gameplay->AccountLevel = BalanceManager::Instance().GetPlayerLevelByPoints(village.BattlePoints);
    gameplay->PlayerTrophies = village.LeagueDesc.Trophies;
    gameplay->PlayerVIPPoints = village.VIPPoints;
    for (const auto building : {VillageBuildingType::Smithy, VillageBuildingType::Shrine})
        gameplay->BuildingAvailability.Add(int32_t(building), true);
    gameplay->Smileys = village.SmileyDesc.UsedPlayerSmileys;
    return {.AccountID = player.AccountID,
            .Name = player.Name,
            .IsBattlePassPremium = player.BattlePassDesc.IsPremium,
            .GameplayInfo = gameplay};
}

void StoredVillage::OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) {
    const auto& battle = results.BattleResultDesc;
    AotLog::Information("The battle has ended: {Reason}, team 1 won: {Team1}, team 2 won: {Team2}.",
                        results.BattleEndReason(), battle.Team1Win, battle.Team2Win);
}

}
