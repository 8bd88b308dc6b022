/*
 * Shows a marker in one of two ways: at a point on the ground for a limited time, or attached to
 * an opponent until that target is lost. The matching Spawn places and activates the object, and
 * Tick does nothing while it is inactive. For opponents, the event handlers compare targets with
 * m_opponent and hide the flag through ResetOpponentAndDetach.
 */
#include "client/presentation/selection/Flag.h"

#include "base/Describe.h"
#include "client/presentation/utils/LookToCameraBehaviour.h"
#include "engine/routine/Time.h"
#include "game/battle/session/TargetController.h"

DESCRIBE(Flag, Base<engine::Component>, m_visibleTime, m_opponentFlag)

void Flag::Init(BattleController& battleController) {
    m_battleEvents.Add(battleController.TargetController->EventBeforeObjectDeregister,
                       Method<&Flag::OnBeforeTargetDeregister>(this));
    GetObject().SetActive(false);
    m_effectIndicator = GetObject().FindInChildren("effect_indicator");
    // Remembered because Tick may move the indicator away from its place in the flag.
    if (m_effectIndicator) m_localPositionEffect = m_effectIndicator->LocalPosition();
    m_behaviours = GetObject().GetAllInChildren<UIBehaviourBase>(engine::Inactive::Included);
    for (const auto& behaviour : m_behaviours) {
        behaviour->UIBehaviour::Init(); // UIBehaviourBase::Init would need a panel
        if (const auto turning = engine::As<LookToCameraBehaviour>(behaviour)) turning->StartRotation();
    }
}

void Flag::DeInit() {
    m_battleEvents.Clear();
    m_playerEvents.Clear();
    for (const auto& behaviour : m_behaviours) {
        if (const auto turning = engine::As<LookToCameraBehaviour>(behaviour)) turning->StopRotation();
        behaviour->DeInit();
    }
    m_behaviours.Clear();
    m_opponent = nullptr;
}

void Flag::SetPlayer(base::Ptr<CharacterHuman> player) {
    // Drops the previous player's event, so that their target changes no longer affect this flag.
    m_playerEvents.Clear();
    if (!m_opponentFlag) return;
    if (player)
        m_playerEvents.Add(player->EventChangeTarget, Method<&Flag::OnMPChangeTarget>(this));
    else
        ResetOpponentAndDetach();
}

void Flag::Spawn(Vector3f position) {
    GetObject().SetActive(false); // restarts its effects
    GetObject().SetPosition(position);
    GetObject().SetActive(true);
    m_hideTime = engine::Time::Game() + m_visibleTime;
}

void Flag::Spawn(const Tag& tagOpponent, ITarget& opponent, std::optional<Vector3f> pos) {
    GetObject().SetActive(false);
    // Kept as a plain pointer, which is why OnBeforeTargetDeregister has to clear it before the
    // target goes away.
    m_opponent = &opponent;
    m_currentPositionEffect = pos;
    GetObject().SetParent(tagOpponent);
    GetObject().SetLocalPosition({});
    // Undoes the move that Tick may have made for an earlier opponent.
    if (m_effectIndicator) m_effectIndicator->SetLocalPosition(m_localPositionEffect);
    GetObject().SetActive(true);
}

void Flag::Tick() {
    if (!GetObject().IsActive()) return;
    for (const auto& behaviour : m_behaviours) behaviour->Tick();
    // An opponent's flag has no time limit.
    if (!m_opponentFlag && engine::Time::Game() >= m_hideTime) return GetObject().SetActive(false);
    // Set again on each tick, because the indicator would otherwise move along with the opponent.
    if (m_effectIndicator && m_currentPositionEffect) m_effectIndicator->SetPosition(*m_currentPositionEffect);
}

/// In online battles, the flag appears before the character has released its previous target.
void Flag::OnMPChangeTarget(Character&, base::Ptr<ITarget> oldTarget, base::Ptr<ITarget> newTarget) {
    // With the flag on B, a change from A to B keeps it, and so does A to none, which is the late
    // release of the old target. B to none and B to C remove it.
    const bool isLost = newTarget ? newTarget != m_opponent : oldTarget == m_opponent;
    if (GetObject().IsActive() && isLost) ResetOpponentAndDetach();
}
void Flag::OnBeforeTargetDeregister(ITarget& target) {
    if (m_opponent == &target) ResetOpponentAndDetach();
}
void Flag::ResetOpponentAndDetach() {
    m_opponent = nullptr;
    // Detached so that the flag does not remain a child of the opponent's object and share its
    // fate.
    GetObject().SetParent(nullptr);
    GetObject().SetActive(false);
}
