#include "client/hud/lineup/UIBattlePlayerAIModeHint.h"

#include "base/Describe.h"
#include "core/storage/ILocalPrefs.h"
#include "game/battle/session/TimeManager.h"

using BX::Core::Engine::LocalPrefs;

DESCRIBE(UIBattlePlayerAIModeHint, Base<UIBehaviourBase>, _hintConnectors)

static bool IsHandled() { return LocalPrefs().GetInt(UIBattlePlayerAIModeHint::AlreadyHandledHintPref, -1) == 1; }

void UIBattlePlayerAIModeHint::ConfirmHint() {
    if (IsHandled()) return;
    LocalPrefs().SetInt(AlreadyHandledHintPref, 1);
    LocalPrefs().Save();
}

void UIBattlePlayerAIModeHint::OnInit() {
    for (const auto& connector : _hintConnectors) connector->SetOn(false);
    GetObject().SetActive(false);
}

void UIBattlePlayerAIModeHint::SubscribeForHint(const BXList<engine::Handle<BattleCharacterSlotBehaviour>>& slots) {
    if (IsHandled() || !UIBattlePlayerAIModeSelector::IsAvailable()) return;
    _trackedSlots = slots;
    for (const auto& slot : _trackedSlots) {
        m_slotEvents.Add(
            slot->EventCharacterChoiceListShowBegin,
            [this](BattleCharacterSlotBehaviour&, bool isModeSelector) { OnChoiceListShown(isModeSelector); });
        m_slotEvents.Add(slot->EventCharacterChoiceListHideEnded,
                         [this](BattleCharacterSlotBehaviour&, bool) { EnableHintIfNeeded(); });
        m_slotEvents.Add(slot->EventCharacterSet, [this](BattleCharacterSlotBehaviour&) { EnableHintIfNeeded(); });
    }
}

void UIBattlePlayerAIModeHint::UnsubscribeForHint() {
    m_slotEvents.Clear();
    _trackedSlots.Clear();
}

void UIBattlePlayerAIModeHint::Tick() {
    if (!IsShown()) return;
    _shownTimeLeft -= ZR_Core::Managers::TimeManager::DeltaTime;
    if (_shownTimeLeft <= 0) GetObject().SetActive(false);
}

void UIBattlePlayerAIModeHint::EnableHintIfNeeded() {
    if (_shownTimeLeft <= 0 || IsShown()) return;
    int32_t hintedSlot = -1;
    for (int32_t i = 0; i < _trackedSlots.Count(); i++) {
        if (_trackedSlots[i]->AnySelectorShown()) return;
        const auto character = _trackedSlots[i]->Character();
        if (character && !character->IsLocalPlayer()) hintedSlot = i;
    }
    if (hintedSlot < 0) return;
    for (int32_t i = 0; i < _hintConnectors.Count(); i++) _hintConnectors[i]->SetOn(i == hintedSlot);
    GetObject().SetActive(true);
}

void UIBattlePlayerAIModeHint::OnChoiceListShown(bool isModeSelector) {
    if (!IsShown()) return;
    GetObject().SetActive(false);
    if (isModeSelector) UnsubscribeForHint();
}
