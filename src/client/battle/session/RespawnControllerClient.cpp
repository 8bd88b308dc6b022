/*
 * Tracks which slots the local player has filled, and tells the screen when one is free again.
 * OnSlotReserved adds a slot, and Tick removes it when the timer after the hero's death has run
 * out. Tick and OnSlotReserved need the local player, so they may only run between Init and
 * DeInit.
 */
#include "client/battle/session/RespawnControllerClient.h"

#include "game/battle/IMainManager.h"
#include "game/battle/session/SessionInfo.h"

void RespawnControllerClient::Init(BattleController& battleController,
                                   const ZR_Core::BattleSettingsDesc& battleSettings,
                                   SessionInfoPlayer& localSessionInfo) {
    _localSessionInfo = &localSessionInfo;
    RespawnControllerBase::Init(*GameProgram().Session(), battleController, battleSettings);
}

void RespawnControllerClient::DeInit() {
    _localSessionInfo = nullptr;
    _reservedLocalSlots.Clear();
    RespawnControllerBase::DeInit();
}

void RespawnControllerClient::Tick() {
    const int32_t account = _localSessionInfo->AccountID;
    // Goes backwards, because RemoveAt moves the later slots down.
    for (int32_t i = _reservedLocalSlots.Count() - 1; i >= 0; i--) {
        const int32_t slot = _reservedLocalSlots[i];
        // A slot without a death timer stays reserved.
        if (!HasDeathTimer(account, slot) || GetRemainingRespawnTime(account, slot) > 0) continue;
        // IsSlotReserved still returns true for this slot while the handlers run.
        EventLocalRespawnTimerFinished.SafeInvoke(slot);
        _reservedLocalSlots.RemoveAt(i);
    }
}

bool RespawnControllerClient::NeedProcess(int32_t accountID) const {
    return RespawnControllerBase::NeedProcess(accountID) &&
           (GameProgram().IsLocalBattleLogic() || (_localSessionInfo && accountID == _localSessionInfo->AccountID));
}

void RespawnControllerClient::OnSlotReserved(int32_t accountID, int32_t slotIndex) {
    if (accountID == _localSessionInfo->AccountID) _reservedLocalSlots.Add(slotIndex);
}
