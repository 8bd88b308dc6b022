#pragma once

#include "client/hud/lineup/BattleCharacterSlotBehaviour.h"

/// Points at a companion until the player has found out, once on this device, that a long press lets him say how that
/// one fights.
class UIBattlePlayerAIModeHint final : public UIBehaviourBase {
public:
    static constexpr const char* AlreadyHandledHintPref = "AlreadyHandledHintPref";
    static constexpr float ShownTimer = 10; ///< seconds in a battle

    void OnInit() override;
    void Tick() override;
    void SubscribeForHint(const BXList<engine::Handle<BattleCharacterSlotBehaviour>>& slots);
    void UnsubscribeForHint();
    /// The player has found out.
    static void ConfirmHint();
    RECORD(UIBattlePlayerAIModeHint)

private:
    bool IsShown() const { return GetObject().IsActive(); }
    void EnableHintIfNeeded();
    void OnShowBegin(bool isModeSelector);

    BXList<engine::Handle<engine::Image>> _hintConnectors; // to each slot
    BXList<engine::Handle<BattleCharacterSlotBehaviour>> _trackedSlots;
    float _shownTimeLeft = ShownTimer;
    Subscriptions m_slotEvents;
};
