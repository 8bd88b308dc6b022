#include "game/balance/BalanceManager.h"
#include "game/data/metagame/Battles.h"
#include "game/data/records/SocialRecords.h"

// What the records of players ask the balance.

namespace ZR_Core {

using Managers::BalanceManager;

int32_t CharacterDesc::Level() const { return BalanceManager::Instance().GetCharacterLevelByValor(Valor); }

int32_t CharacterDesc::AddValor(int32_t valor) {
    const int32_t level = Level();
    Valor += valor;
    const int32_t gained = std::max(Level() - level, 0);
    CanIncreaseParamsCount += gained;
    return gained;
}

int32_t EquipmentItemDesc::GetStatModifier() const {
    return BalanceManager::Instance().AllRecipes[BalanceID]->GetStatModifier(MainMaterial);
}

int32_t BattleGroupDesc::MaxPlayers() const {
    int32_t most = 0;
    for (const ArenaType arena : ZR::MetagameService::ArenaTypesEnabled())
        if (ReadyForBattle && ArenaTypes.Contains(arena))
            most = std::max(most, BalanceManager::Instance().BattleSettings[arena]->MaxPlayersPerTeam);
    return most > 0 ? most : 3;
}

}
