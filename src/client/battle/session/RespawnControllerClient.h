#pragma once

#include "game/characters/respawn/RespawnController.h"

/// What the player's screen knows of the places in his lineup.
class RespawnControllerClient : public RespawnControllerBase {
public:
    ActionNative<int32_t> EventLocalRespawnTimerFinished; ///< the next hero may come into that slot

    void Init(BattleController& battleController, const ZR_Core::BattleSettingsDesc& battleSettings,
              SessionInfoPlayer& localSessionInfo);
    void DeInit() override;
    void Tick();
    /// Whether the time of the player's choice for this place hasn't run out yet.
    bool IsSlotReserved(int32_t slotIndex) const { return _reservedLocalSlots.Contains(slotIndex); }

protected:
    /// A battle host sees to the others.
    bool NeedProcess(int32_t accountID) const override;
    void OnSlotReserved(int32_t accountID, int32_t slotIndex) override;

private:
    using RespawnControllerBase::Init;

    BXList<int32_t> _reservedLocalSlots; // one may stand here twice
    base::Ptr<SessionInfoPlayer> _localSessionInfo;
};
