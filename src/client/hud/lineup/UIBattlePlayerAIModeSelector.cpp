#include "client/hud/lineup/UIBattlePlayerAIModeSelector.h"

#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/TimeManager.h"

DESCRIBE(UIBattlePlayerAIModeItem, Base<engine::Component>, _mode, _selectionFrame)
DESCRIBE(UIBattlePlayerAIModeIconEntry, _mode, _sprite)
DESCRIBE(UIBattlePlayerAIModeSelector, Base<SlotPopUp>, _showSound, _scrollListAnimation, _scrollListOpeningAnimation,
         _modeItems, m_timeToChoose)

bool UIBattlePlayerAIModeSelector::IsAvailable() {
    const BattleSessionBase& session = *GameProgram().Session();
    const BattleMode mode = session.BattleMode();
    return (mode == BattleMode::RealtimeMultiplayer || mode == BattleMode::Rating || mode == BattleMode::WeeklyMod) &&
           ZR_Core::Managers::BalanceManager::Instance().CanUsePlayerAIModes(
               session.LocalPlayerGameplayInfo().PlayerTotalBattles);
}

void UIBattlePlayerAIModeSelector::Tick() {
    SlotPopUp::Tick();
    m_timeToChooseLeft -= ZR_Core::Managers::TimeManager::DeltaTime;
    if (IsShown() && m_timeToChooseLeft <= 0) HideSelection(/*isImmediate*/ false);
}

void UIBattlePlayerAIModeSelector::ShowSelection(CompanionMode mode) {
    UpdateCurrentSelection(mode);
    Show(_scrollListAnimation.Get(), _scrollListOpeningAnimation, _showSound);
}
void UIBattlePlayerAIModeSelector::UpdateCurrentSelection(CompanionMode mode) {
    for (const auto& item : _modeItems) item->SetSelected(item->Mode() == mode);
    m_timeToChooseLeft = m_timeToChoose;
}
