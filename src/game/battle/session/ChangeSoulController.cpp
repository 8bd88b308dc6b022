/*
 * Moves a player into the body of a companion and keeps a cooldown for each account. ChangeSoul
 * exchanges the two session records, hands over both bodies, starts the cooldown and raises the
 * event. Tick drops expired cooldowns and reports them. The validity checks are separate, and
 * ChangeSoul doesn't repeat them, so callers ask first. Init must run before the rest, as it
 * supplies the clock and the cooldown length.
 */
#include "game/battle/session/ChangeSoulController.h"

#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core::Controllers {

void ChangeSoulController::Init(BattleController& battleController) {
    m_battleController = &battleController;
    m_changeSoulTime = GameProgram().BattleSettings()->ChangeSoulTime;
    m_lastChangeSoulActions.Clear();
}

void ChangeSoulController::Tick() {
    // The search restarts after each removal, because removing an entry or running a listener can
    // change the dictionary.
    const auto hasEnded = [this](const auto& entry) { return GetRemainingChangeSoulTime(entry.Key) <= 0; };
    while (true) {
        const auto ended = std::ranges::find_if(m_lastChangeSoulActions, hasEnded);
        if (ended == m_lastChangeSoulActions.end()) return;
        // Copied because the entry is about to go. Removing it before the event lets a listener
        // start a new cooldown for the account without losing it.
        const int32_t account = ended->Key;
        m_lastChangeSoulActions.Remove(account);
        EventSoulChangeTimerFinished.SafeInvoke(account);
    }
}

float ChangeSoulController::GetRemainingChangeSoulTime(int32_t accountID) const {
    const float* last = m_lastChangeSoulActions.Find(accountID);
    // With a cooldown of 10 s set at 100, the result is 6 at 104 and negative after 110 until Tick
    // removes the entry. Callers therefore test for <= 0.
    return last ? m_changeSoulTime - (m_battleController->CurrBattleTime() - *last) : 0;
}

void ChangeSoulController::SetChangeSoulTimer(int32_t accountID) {
    const float now = m_battleController->CurrBattleTime();
    m_lastChangeSoulActions.Set(accountID, now);
    EventChangeSoulTimerSet.SafeInvoke(accountID, now);
}

bool ChangeSoulController::IsCharacterValidToChangeSoul(const CharacterHuman& character) const {
    return !character.NeedDeregister && character.Alive && !character.StateController().IsMoveToPoint();
}

bool ChangeSoulController::CanChangeSoul(const SessionInfoPlayer& player) const {
    return GetRemainingChangeSoulTime(player.AccountID) <= 0;
}

bool ChangeSoulController::CanChangeSoul(const SessionInfoAI& companion) const {
    // CharacterValid guards the dereference in the next operand. The cooldown belongs to the
    // account, so one change blocks all of its companions.
    return companion.CharacterValid() &&
           m_battleController->CharacterManager->GetCharacterHuman(companion.CharacterUID())->Alive &&
           GetRemainingChangeSoulTime(companion.AccountID) <= 0;
}

namespace {

CharacterControlType ControlTypeFor(const SessionInfoPlayer& player) {
    if (player.IsBot()) return CharacterControlType::Bot;
    // In a replay nobody is local, so players who aren't bots become remote.
    const bool isLocal = !GameProgram().IsReplay() && GameProgram().Session()->IsLocalSessionInfo(player);
    return isLocal ? CharacterControlType::LocalPlayer : CharacterControlType::RemotePlayer;
}

/// Each slot takes over the state and the character of the other.
void SwapSlots(SessionInfoPlayer& player, SessionInfoAI& companion) {
    // Saved because the setters below overwrite the companion's values.
    const uint32_t newBody = companion.CharacterUID();
    const bool exists = companion.CharacterExist();
    std::swap(player.CurrentGameState, companion.CurrentGameState);
    companion.SetCharacterExist(player.CharacterExist());
    player.SetCharacterExist(exists);
    companion.SetCharacterUID(player.CharacterUID());
    player.SetCharacterUID(newBody);
}

}

void ChangeSoulController::ChangeSoul(SessionInfoPlayer& player, SessionInfoAI& companion) {
    TargetController& targets = *m_battleController->TargetController;
    // Both bodies are looked up before SwapSlots exchanges the UIDs. The new one must exist; the
    // previous one may be gone.
    CharacterHuman& newBody = *targets.GetUidTarget<CharacterHuman>(companion.CharacterUID());
    const auto previousBody = targets.TryGetUidTarget<CharacterHuman>(player.CharacterUID());
    newBody.StateController().ResetLoopStates();
    newBody.ControlType = ControlTypeFor(player);
    SwapSlots(player, companion);
    // A dead body counts as alive until it is removed.
    newBody.ChangeSoul(player, /*previousWasAlive*/ static_cast<bool>(previousBody));
    newBody.Locomotion().ModeNormal->m_needApplyFirstDestination = true;
    if (previousBody) {
        previousBody->StateController().ResetLoopStates();
        previousBody->Locomotion().ModeNormal->GamepadLockActive = false; // the player may have been aiming
        if (!GameProgram().IsReplay())
            previousBody->ControlType = CharacterControlType::PlayerAI;
        else if (previousBody->Alive) // in replays, bodies that a player has left still count as players
            previousBody->ControlType = CharacterControlType::RemotePlayer;
        previousBody->ChangeSoul(companion, /*previousWasAlive*/ true);
        // Otherwise the player would go on targeting the body just left, which now belongs to the
        // companion.
        if (newBody.Target().Get() == previousBody.Get())
            m_battleController->LockManager->UnLock(newBody, /*resetRunToTarget*/ true);
    }
    SetChangeSoulTimer(newBody.AccountID());
    // Raised last, with the swap complete and the cooldown running. previousBody may be null.
    EventSoulChanged.SafeInvoke(previousBody, newBody);
}

}
