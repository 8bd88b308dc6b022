#include "game/balance/BalanceManager.h"
#include "game/data/records/SocialRecords.h"

// What the records of players ask the balance.

namespace ZR_Core {

using Managers::BalanceManager;

int32_t CharacterDesc::Level() const { return BalanceManager::Instance().GetCharacterLevelByValor(Valor); }

void CharacterDesc::AddValor(int32_t valor) {
    const int32_t level = Level();
    Valor += valor;
    const int32_t gained = Level() - level;
    if (gained <= 0) return;
    CanIncreaseParamsCount += gained;
    EventLevelIncreased.SafeInvoke(gained);
}

int32_t EquipmentItemDesc::GetStatModifier() const {
    return BalanceManager::Instance().AllRecipes[BalanceID]->GetStatModifier(MainMaterial);
}

int32_t BattleGroupDesc::MaxPlayers() const {
    int32_t most = 0;
    if (ReadyForBattle)
        for (const auto& settings : BalanceManager::Instance().GetBattleSettingsDescs(ArenaTypes))
            most = std::max(most, settings->MaxPlayersPerTeam);
    return most > 0 ? most : 3;
}

}
