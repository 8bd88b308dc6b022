#include "client/hud/lineup/UIBattlePlayerAIModeSelector.h"

#include "base/Describe.h"
#include "client/input/InputController.h"
#include "client/workflow/IMainManagerClient.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(UIBattlePlayerAIModeItem, Base<engine::Component>, _mode, _selectionFrame)
DESCRIBE(UIBattlePlayerAIModeIconEntry, _mode, _sprite)
DESCRIBE(UIBattlePlayerAIModeSelector, Base<GamepadBase>, _hideTime, _showSound, _scrollListAnimation,
         _scrollListOpeningAnimation, _modeItems)

bool UIBattlePlayerAIModeSelector::IsAvailable() {
    const BattleSessionBase& session = *Main().Session();
    const BattleMode mode = session.BattleMode();
    return (mode == BattleMode::RealtimeMultiplayer || mode == BattleMode::Rating || mode == BattleMode::WeeklyMod) &&
           ZR_Core::Managers::BalanceManager::Instance().CanUsePlayerAIModes(
               session.LocalPlayerGameplayInfo().PlayerTotalBattles);
}

void UIBattlePlayerAIModeSelector::Init(::Panel& owner) {
    GamepadBase::Init(owner);
    m_popUp.Reset(GetObject());
}
void UIBattlePlayerAIModeSelector::DeInit() {
    if (IsSelectorShown()) HideSelection(true);
    m_popUp.Reset(GetObject());
    GamepadBase::DeInit();
}
void UIBattlePlayerAIModeSelector::Tick() {
    GamepadBase::Tick();
    if (m_popUp.Tick()) FinishHide();
}

void UIBattlePlayerAIModeSelector::ShowSelection(CompanionMode mode) {
    UpdateCurrentSelection(mode);
    if (!m_popUp.Show(GetObject(), _scrollListAnimation.Get(), _scrollListOpeningAnimation, _showSound)) return;
    EventModeSelectorShowBegin.SafeInvoke(true);
    EventShow.SafeInvoke(*this);
    MainManager::Instance()->InputController()->SetAISelection(true); // he can't steer meanwhile
}
void UIBattlePlayerAIModeSelector::HideSelection(bool isImmediate) {
    if (m_popUp.Hide(isImmediate ? 0 : _hideTime)) FinishHide();
}
void UIBattlePlayerAIModeSelector::FinishHide() {
    if (const auto input = MainManager::Instance()->InputController()) input->SetAISelection(false);
    EventHide.SafeInvoke(*this);
    GetObject().SetActive(false);
    EventModeSelectorHideEnded.SafeInvoke(true);
}
void UIBattlePlayerAIModeSelector::UpdateCurrentSelection(CompanionMode mode) {
    for (const auto& item : _modeItems) item->SetSelected(item->Mode() == mode);
}
Selectable UIBattlePlayerAIModeSelector::GetStartSelectableItem() {
    return _modeItems.empty() ? nullptr : _modeItems[0]->GetObject().Get<ISelectableItem>();
}
