/*
 * Tells whether the account of the current session has used a slot; an account without entries
 * yields false.
 */
#include "game/characters/respawn/RespawnControllerReplay.h"

#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

bool RespawnControllerReplay::IsSlotReserved(int32_t slotIndex) const {
    const auto* slots = m_reservedSlots.Find(GameProgram().Session()->AccountID());
    return slots && slots->contains(slotIndex);
}
