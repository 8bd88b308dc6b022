/*
 * Follows the session's state from Init to DeInit, so that emotes and commands are no longer
 * relayed once the battle has finished.
 */
#include "game/battle/signals/BattleSmileyController.h"

#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

namespace ZR_Core::Controllers {

void BattleSmileyController::Init() {
    m_subscriptions.Add(GameProgram().Session()->EventSessionStateChanged,
                        Method<&BattleSmileyController::OnSessionStateChanged>(this));
}

void BattleSmileyController::DeInit() { m_subscriptions.Clear(); }

}
