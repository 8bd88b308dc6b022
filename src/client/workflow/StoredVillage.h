#pragma once

#include "client/battle/session/IBattleVillage.h"
#include "game/data/records/Tutorial.h"
#include "game/data/records/VillageRecords.h"

namespace ZR_Client {

/// What content/server/village/ holds: the answer of a village host to who logs in.
struct StoredVillageAnswer {
    ZR_Core::AccountDesc AccountInfo;
    ZR_Core::PlayerDesc PlayerInfo;
    ZR_Core::VillageDesc VillageDesc;
    BXList<ZR_Core::CharacterDesc> Characters;
    BXList<ZR_Core::CharacterEquipmentDesc> PlayerCharactersEquipment;
    BXList<ZR_Core::CharacterDefaultEquipmentDesc> PlayerCharactersDefaultEquipment;
    BXList<ZR_Core::EquipmentItemDesc> PlayerCharactersEquipmentItems;
    BXList<ZR_Core::TutorialDataDesc> TutorialData;
    ZR_Core::RegionDesc Region;
    BXDictionary<std::string, std::string> BattleHosts; ///< addresses by cluster
    RECORD(StoredVillageAnswer)
};

/// A village without a server, for battles on this device.
class StoredVillage final : public base::Object, public IBattleVillage {
public:
    /// Reads the files. Throws when they are missing or broken.
    StoredVillage();
    ~StoredVillage() override;

    const StoredVillageAnswer& Answer() const noexcept { return m_answer; }
    Player LocalPlayer() const override;
    int32_t SeasonNumber() const override { return m_answer.VillageDesc.SeasonDesc.Number; }
    int32_t LeagueNumber() const override;
    void OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) override;

private:
    StoredVillageAnswer m_answer;
};

}
