#include "village/session/VillageSessionBase.h"

// The player's battle group and his friends: what the host and the metagame service report.

void VillageSessionBase::SetBattleGroup(const BattleGroupDesc& desc) { BattleGroup = desc; }
void VillageSessionBase::LeaveBattleGroup(int32_t playerID) { BattleGroup.Players.Remove(playerID); }
void VillageSessionBase::SetBattleGroupReadyForBattle(ZR::MetagameService::BattleGroupReadyState) {}
void VillageSessionBase::AddInviteInBattleGroup(int32_t, int32_t, int32_t) {}
