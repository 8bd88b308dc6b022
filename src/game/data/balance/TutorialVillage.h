#pragma once

#include "game/data/balance/Characters.h"
#include "game/data/balance/EquipmentBalance.h"
#include "game/data/records/Tutorial.h"

namespace ZR_Core {

/// A village that servers can give a player for a tutorial screen. The local servers don't do this.
struct TutorialVillageDesc : BX::Core::IBalanceDesc, StartVillage {
    static constexpr const char* FileBaseName = "host_tutorial_player";
    int32_t PackageID = 0;
    int32_t ScreenID = 0;
    int32_t BoughtCharactersCount = 0;
    BXList<BalanceCharacterDesc> Characters;
    BXList<BalanceEquipmentItemDesc> EquipmentItems;
    RECORD(TutorialVillageDesc)

    /// Copies the start village of a new player, but without sacks. Keeps PackageID and ScreenID.
    void CopyFrom(const PlayerBalanceDesc& playerBalance, const BXList<StartCharactersBalanceDesc>& startCharacters);
};

}
