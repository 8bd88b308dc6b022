/*
 * Keeps one shared fatality state per account and connects it to the players, characters and
 * phases of the battle. A registered player creates the state, CreateAbility hands it to the
 * fatalities of that account's characters, and character registration enters them in its list.
 * Init must come before the other calls that rely on these registrations, and DeInit undoes it
 * while the session and the character manager still exist.
 */
#include "game/effects/fatality/FatalityController.h"

#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core::Controllers {

void FatalityController::Init(BattleController& battleController) {
    m_battleController = &battleController;
    BattleSessionBase& session = *GameProgram().Session();
    m_subscriptions.Add(session.EventSessionStateChanged, Method<&FatalityController::OnSessionStateChanged>(this));
    // Players are collected before characters, because a character whose account has no state yet
    // would be skipped in OnCharacterRegistered.
    session.StartCollectionSessionInfoPlayer(Method<&FatalityController::OnSessionInfoPlayerRegistered>(this),
                                             Method<&FatalityController::OnSessionInfoPlayerDeregister>(this));
    battleController.CharacterManager->StartObjectCollection(Method<&FatalityController::OnCharacterRegistered>(this),
                                                             Method<&FatalityController::OnCharacterDeregister>(this));
}

void FatalityController::DeInit() {
    BattleSessionBase& session = *GameProgram().Session();
    // Undoes Init in reverse order, with the same pairs of methods. m_battleController is still
    // needed here and is therefore cleared last.
    m_battleController->CharacterManager->StopObjectCollection(
        Method<&FatalityController::OnCharacterRegistered>(this),
        Method<&FatalityController::OnCharacterDeregister>(this));
    session.StopCollectionSessionInfoPlayer(Method<&FatalityController::OnSessionInfoPlayerRegistered>(this),
                                            Method<&FatalityController::OnSessionInfoPlayerDeregister>(this));
    m_subscriptions.Clear();
    m_battleController = nullptr;
}

/// The cooldown starts with the battle. Until then, ActivationTime follows the clock.
void FatalityController::Tick() {
    if (GameProgram().Session()->SessionState() != BattleSessionState::WaitStartBattle) return;
    // The setting is in milliseconds and is cast before the division to keep fractions: 5500
    // becomes 5.5.
    const float start = float(GameProgram().BattleSettings()->TimeToStartBattle) / 1000;
    // With a start at 5.5, a tick at 3 stores 3 and a late tick at 5.7 stores 5.5, so the cooldown
    // doesn't begin later than the battle.
    for (const auto& [account, state] : m_stateByAccountId)
        state->ActivationTime = std::min(TimeManager::BattleHostTime(), start);
}

void FatalityController::OnSessionStateChanged(BattleSessionState state) {
    for (const auto& [account, fatalityState] : m_stateByAccountId) fatalityState->HandleSessionState(state);
}

void FatalityController::OnSessionInfoPlayerRegistered(SessionInfoPlayer& sessionInfo) {
    m_stateByAccountId.Add(sessionInfo.AccountID, base::Make<FatalitySessionState>());
}

void FatalityController::OnSessionInfoPlayerDeregister(SessionInfoPlayer& sessionInfo) {
    m_stateByAccountId[sessionInfo.AccountID]->Dispose();
    // The reference must be stored before the entry is removed, since a Fatality keeps only a Ptr
    // to its state.
    m_removedStates.Add(m_stateByAccountId[sessionInfo.AccountID]);
    m_stateByAccountId.Remove(sessionInfo.AccountID);
}

void FatalityController::OnCharacterRegistered(CharacterHuman& character) {
    const auto* state = m_stateByAccountId.Find(character.AccountID());
    // Characters without an account state have no fatality from CreateAbility, so both conditions
    // are tested.
    if (state && character.Fatality) (*state)->HandleCharacterRegistration(/*registered*/ true, character);
}

void FatalityController::OnCharacterDeregister(CharacterHuman& character) {
    const auto* state = m_stateByAccountId.Find(character.AccountID());
    if (state && character.Fatality) (*state)->HandleCharacterRegistration(/*registered*/ false, character);
}

base::Ref<Fatality> FatalityController::CreateAbility(CharacterHuman& characterHuman) {
    const auto* state = m_stateByAccountId.Find(characterHuman.AccountID());
    if (!state) return nullptr;
    // The kind of finishing move comes from the balance entry for the character's appearance.
    const auto balance = Managers::BalanceManager::Instance().GetCharacterBalance(characterHuman.ViewType);
    return base::Make<Fatality>(characterHuman, **state, balance->Fatality);
}

void FatalityController::SyncActivationTimes(BXDictionary<int32_t, float>& activationTimeByAccount, bool applyTimes) {
    // When times are taken over, the dictionary is the input and must not be cleared.
    if (!applyTimes) activationTimeByAccount.Clear();
    for (const auto& [account, state] : m_stateByAccountId) {
        // An account that is absent from the incoming dictionary keeps its time, and incoming
        // entries for unknown accounts are ignored.
        if (!applyTimes)
            activationTimeByAccount.Add(account, state->ActivationTime);
        else if (const float* time = activationTimeByAccount.Find(account))
            state->ActivationTime = *time;
    }
}

}
