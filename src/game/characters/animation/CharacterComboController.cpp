/*
 * Matches attack inputs against the combos of the current mode, following them in parallel with
 * one cursor per combo. Process looks one attack ahead and stores the choice in m_nextAction;
 * GoToNextAction makes it the current attack, moves the cursors and notifies EventGoNextAction.
 * Until then, another Process can replace or drop the choice, because it leaves m_curAction of the
 * cursors alone. Init has to come first, since it fetches the combo description and builds the
 * cursors.
 */
#include "game/characters/animation/CharacterComboController.h"

#include "core/serialization/JsonSerializer.h"
#include "game/battle/IMainManager.h"
#include "game/characters/Character.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/effects/CharacterEffect.h"
#include "logging/Logger.h"

namespace {

// One below index 0, so that the first input is checked against action 0.
constexpr int32_t BeforeFirst = -1;
// Once in m_curAction, it stays until a reset: Process skips such a combo, as adding 1 would give
// the invalid index -1.
constexpr int32_t DroppedOut = -2;

bool HasComboChain(const Character& character) {
    return character.CharacterEffects.Exists(
        [](const auto& effect) { return effect->template Offers<ICharacterEffectComboChain>(); });
}

}

void CharacterComboController::Init(Character& character) {
    m_character = &character;
    m_desc = &CharacterLocomotionManager::Instance().GetComboControllerDesc(character.ViewType);
    m_modes.Clear();
    for (const Data::Mode& mode : m_desc->GetModes()) {
        BXList<ComboCursor>& combos = m_modes.Add({});
        // The cursors keep pointers into the description, which therefore has to outlive them.
        for (const Data::Combo& combo : mode.m_combos) combos.Add({BeforeFirst, BeforeFirst, &combo});
    }
    m_curMode = 0;
    ForceReset(/*isPenalty*/ true);
}

void CharacterComboController::DeInit() {
    m_character = nullptr;
    m_desc = nullptr;
    m_curAction = m_nextAction = nullptr;
    m_modes.Clear();
    m_punchCount.Clear();
}

// Returns the first usable entry for the input. One that requires a combo chain is usable while an
// effect of the character offers ICharacterEffectComboChain, or if `ignoresChain` is set.
const CharacterComboController::Data::ActionInput*
CharacterComboController::FindInput(const Data::Action& action, int32_t inputAction, bool ignoresChain) const {
    for (const Data::ActionInput& input : action.m_inputs)
        if (input.m_input == inputAction &&
            (ignoresChain || !input.m_requiresComboChain || HasComboChain(*m_character)))
            return &input;
    return nullptr;
}

bool CharacterComboController::Process(int32_t inputAction) {
    Cursor found; // the next attack, from the first combo that accepts the input; other matching combos continue too
    for (ComboCursor& combo : m_modes[m_curMode]) {
        const auto& actions = combo.m_desc->m_actions;
        if (combo.m_curAction == DroppedOut || combo.m_curAction >= actions.Count() - 1) continue;
        combo.m_nextAction = DroppedOut;
        int32_t next = combo.m_curAction + 1;
        const Data::ActionInput* input = FindInput(actions[next], inputAction, /*ignoresChain*/ false);
        // A jump is tried while no earlier combo has matched. From action 0, if action 1 refuses
        // the input and its m_mayJump is 2, action 2 is tried without the chain requirement.
        if (!input && !found.m_action && actions[next].m_mayJump >= 0) {
            next = actions[next].m_mayJump;
            input = FindInput(actions[next], inputAction, /*ignoresChain*/ true);
        }
        if (!input) continue;
        combo.m_nextAction = next;
        if (!found.m_action) found = {&combo, &actions[next], input};
    }
    // Without a match, an earlier choice is dropped, and the result is true if there was one.
    if (!found.m_action) return std::exchange(m_nextAction, nullptr) != nullptr;
    if (m_nextAction && *m_nextAction == found) return false;
    // Takes the reserve that m_curAction doesn't occupy, so the attack in progress stays intact.
    m_nextAction = m_curAction == &m_actionReserve1 ? &m_actionReserve2 : &m_actionReserve1;
    *m_nextAction = found;
    return true;
}

const CharacterComboController::Cursor* CharacterComboController::GoToNextAction(bool) {
    m_curAction = std::exchange(m_nextAction, nullptr);
    if (!m_curAction) return nullptr;
    m_history.Add(m_curAction->m_input->m_input);
    for (ComboCursor& combo : m_modes[m_curMode]) combo.m_curAction = combo.m_nextAction;
    m_lastActionType = m_curAction->m_action->m_type;
    EventGoNextAction.SafeInvoke(*m_curAction);
    return m_curAction;
}

void CharacterComboController::Reset(bool isPenalty) {
    if (GameProgram().IsRemoteBattleLogic())
        m_penalty = isPenalty;
    else
        ForceReset(isPenalty);
}

void CharacterComboController::ForceReset(bool isPenalty) {
    // Resets just the cursors of the current mode, so SwichMode has to set m_curMode first.
    for (ComboCursor& combo : m_modes[m_curMode]) combo.m_curAction = BeforeFirst;
    m_comboCounter = 0;
    m_curAction = m_nextAction = nullptr;
    m_punchCount.Clear();
    m_history.Clear();
    m_lastActionType = Data::ActionType::Number;
    m_penalty = isPenalty;
}

void CharacterComboController::SwichMode(int32_t mode) {
    m_curMode = mode;
    ForceReset(/*isPenalty*/ true);
}

void CharacterComboController::IncPunchCount(const Character& victim) {
    m_punchCount.Set(&victim, GetPunchCount(victim) + 1);
}
int32_t CharacterComboController::GetPunchCount(const Character& victim) const {
    const int32_t* count = m_punchCount.Find(&victim);
    return count ? *count : 0;
}

bool CharacterComboController::CheckVariability() const {
    const int32_t count = m_history.Count();
    // For the inputs 1, 2, 1 the result is false. Fewer than three inputs count as varied.
    return count < 3 || m_history[count - 1] != m_history[count - 3];
}

// Rebuilds the combo state by replaying the inputs, which also refills m_history and invokes
// EventGoNextAction for the attacks found. An empty list changes nothing and returns false.
bool CharacterComboController::ApplyRespawnData(const BXList<int32_t>& inputActions) {
    if (inputActions.empty()) return false;
    ForceReset(/*isPenalty*/ false);
    for (const int32_t input : inputActions)
        if (Process(input) && m_nextAction) GoToNextAction(/*force*/ false);
    return true;
}

void CharacterComboController::Log(const std::string& message) const {
    if (m_character->IsPlayer()) BX::Core::Logger::Log("ComboController: " + message);
}

std::string CharacterComboController::GetAdditionalAssertLog(const std::string& prefix) const {
    return base::Format("{0}. {1}; m_curMode={2}; m_history={3}", *m_character, prefix,
                        m_curMode == 1 ? "Torch" : "Sword", JsonSerializer::ToJson(m_history));
}
