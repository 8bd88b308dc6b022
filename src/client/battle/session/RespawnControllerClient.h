#pragma once

#include "game/characters/respawn/RespawnController.h"

/// The slots in the player's lineup, for the player's screen.
class RespawnControllerClient : public RespawnControllerBase {
public:
    ActionNative<int32_t> EventLocalRespawnTimerFinished; ///< the next hero can use this slot

    void Init(BattleController& battleController, const ZR_Core::BattleSettingsDesc& battleSettings,
              SessionInfoPlayer& localSessionInfo);
    void DeInit() override;
    void Tick();
    /// True from the player's choice of a hero for this slot until the respawn timer after that hero's death finishes.
    bool IsSlotReserved(int32_t slotIndex) const { return _reservedLocalSlots.Contains(slotIndex); }

protected:
    /// In online battles, the battle host handles the other players.
    bool NeedProcess(int32_t accountID) const override;
    void OnSlotReserved(int32_t accountID, int32_t slotIndex) override;

private:
    using RespawnControllerBase::Init; // otherwise, some compilers warn that the other Init hides it

    BXList<int32_t> _reservedLocalSlots; // may have duplicates
    base::Ptr<SessionInfoPlayer> _localSessionInfo;
};
