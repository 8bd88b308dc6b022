#pragma once

#include "game/data/balance/Characters.h"
#include "game/data/balance/Equipment.h"
#include "game/data/records/Tutorial.h"

namespace ZR_Core {

/// The village that the servers give a player for a screen of the tutorial.
struct TutorialVillageDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "host_tutorial_player";
    int32_t PackageID = 0;
    int32_t ScreenID = 0;
    int32_t Silver = 0;
    int32_t Gold = 0;
    int32_t AdditionalCharacterSlotsCount = 0;
    int32_t DrakkarHeadId = 0;
    BXList<MaterialDesc> Materials;
    BXList<RuneDesc> Runes;
    BXList<GlyphDesc> Glyphs;
    SmithyDesc SmithDesc;
    ZR_Core::ShrineDesc ShrineDesc;
    ZR_Core::GreatHallDesc GreatHallDesc;
    ZR_Core::ArsenalDesc ArsenalDesc;
    ZR_Core::DrakkarDesc DrakkarDesc;
    ZR_Core::KnorrDesc KnorrDesc;
    ZR_Core::VidezevudDesc VidezevudDesc;
    ZR_Core::LocketDesc LocketDesc;
    int32_t Valor = 0;
    int32_t BoughtCharactersCount = 0;
    BXList<BalanceCharacterDesc> Characters;
    BXList<BalanceEquipmentItemDesc> EquipmentItems;
    RECORD(TutorialVillageDesc)

    /// Makes it the village of a new player. The screen stays.
    void CopyFrom(const PlayerBalanceDesc& playerBalance, const BXList<StartCharactersBalanceDesc>& startCharacters);
};

}
