#pragma once

#include "client/hud/lineup/BattleCharacterSlotBehaviour.h"

/// Points at a companion until the player has found out that a long press selects how it fights.
class UIBattlePlayerAIModeHint final : public UIBehaviourBase {
public:
    static constexpr const char* AlreadyHandledHintPref = "AlreadyHandledHintPref";
    static constexpr float ShownTimer = 10; ///< seconds per battle

    void OnInit() override;
    void Tick() override;
    void SubscribeForHint(const BXList<engine::Handle<BattleCharacterSlotBehaviour>>& slots);
    void UnsubscribeForHint();
    /// Called when the player has opened the mode selector. The hint isn't shown on this device any more.
    static void ConfirmHint();
    RECORD(UIBattlePlayerAIModeHint)

private:
    bool IsShown() const { return GetObject().IsActive(); }
    void EnableHintIfNeeded();
    void OnChoiceListShown(bool isModeSelector);

    BXList<engine::Handle<engine::Image>> _hintConnectors; // one for each slot
    BXList<engine::Handle<BattleCharacterSlotBehaviour>> _trackedSlots;
    float _shownTimeLeft = ShownTimer;
    Subscriptions m_slotEvents;
};
