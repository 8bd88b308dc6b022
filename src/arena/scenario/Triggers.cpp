/*
 * Reacts to colliders that enter, stay in or leave a place in the arena. A one-shot trigger tells
 * its subscribers about the first player and then switches itself off, while a group listens to
 * its members' events to switch them all off together. A springboard tests a touching character
 * and then starts its movement to the end of the link that begins nearest to it. Init must run
 * before a trigger fires, because it finds the collider that gets switched off.
 */
#include "arena/scenario/Triggers.h"

#include "arena/bridge/PhysicCharactersController.h"
#include "base/Describe.h"
#include "engine/app/Application.h"
#include "engine/template/Instantiate.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/locomotion/CharacterModeControllerHumanNormal.h"

using Vevozu::Engine::PhysicCharactersController;

DESCRIBE(Trigger, Base<engine::Component>)
DESCRIBE(TriggerMonk, Base<Trigger>)
DESCRIBE(TriggerGroupMonk, Base<TriggerMonk>, m_monkTriggers)
DESCRIBE(CollisionTrigger, Base<engine::Component>)
DESCRIBE(NoCollisionTrigger, Base<engine::Component>)
DESCRIBE(SpringboardTrigger, Base<engine::Component>, _boundLinks)

void Trigger::Init() { m_trigger = GetObject().Get<engine::Collider>(); }

// Activated is set before the event, so subscribers already see it as true. The trigger switches
// itself off only after they have run, which also covers a group trigger that isn't in its own
// list.
void TriggerMonk::TriggerLogic(engine::Collider& collider) {
    const auto character = PhysicCharactersController::CharacterOf(collider);
    if (!character || !character->IsPlayer()) return;
    Activated = true;
    EventTrigger.SafeInvoke(collider);
    SetOn(false);
    SetEnabled(false); // the collider
}

void TriggerGroupMonk::Init() {
    Trigger::Init();
    for (const auto& member : m_monkTriggers) member->EventTrigger += Method<&TriggerGroupMonk::OnTrigger>(this);
}
void TriggerGroupMonk::DeInit() {
    for (const auto& member : m_monkTriggers) member->EventTrigger -= Method<&TriggerGroupMonk::OnTrigger>(this);
}
// Also reaches the member that fired. Activated stays false on the others, so it still tells which
// one was entered.
void TriggerGroupMonk::OnTrigger(engine::Collider&) {
    for (const auto& member : m_monkTriggers) {
        member->SetOn(false);
        member->SetEnabled(false);
    }
}

void CollisionTrigger::OnTriggerExit(engine::Collider& other) {
    if (!dynamic_cast<engine::CapsuleMover*>(&other)) return;
    engine::SceneObject& object = other.GetObject();
    engine::Destroy(object.Get<Vevozu::Engine::CharacterCollision>());
    // The mover can be among these capsules, so it is skipped and stays on the object.
    for (const auto& capsule : object.GetAll<engine::CapsuleCollider>())
        if (!engine::As<engine::CapsuleMover>(capsule)) engine::Destroy(capsule);
}

// ---- Springboards

/// The host decides for its clients. Characters underneath don't jump. A jump can interrupt the slide of an ability,
/// but not another jump.
void SpringboardTrigger::TryJump(engine::Collider& collider) const {
    if (engine::Application::IsQuitting()) return;
    auto* character = dynamic_cast<CharacterHuman*>(PhysicCharactersController::CharacterOf(collider).Get());
    if (!character || GameProgram().IsRemoteBattleLogic()) return;
    const auto& mode = character->Locomotion().ModeNormal;
    if (&character->Locomotion().GetActiveModeController() != mode.Get()) return;
    const SpringboardController& springboard = mode->SpringboardController();
    // Jump starts its movement with isSliding false, so the stay events during the flight end here
    // and don't restart it.
    if (springboard.IsOnSpringboard && !springboard.IsSliding) return;
    // Compares the lower edges: with the trigger's at 2.0, a collider whose lower edge is at 1.9
    // is refused, and one at exactly 2.0 may jump.
    if (collider.Box().Min().Y < GetObject().Get<engine::BoxCollider>()->Box().Min().Y) return;
    Jump(*character);
}

void SpringboardTrigger::Jump(CharacterHuman& character) const {
    const engine::NavigationLink* nearest = nullptr;
    float nearestDistance = std::numeric_limits<float>::max();
    for (const auto& link : _boundLinks) {
        const float distance = (link->Start->Position() - character.Position()).sqrMagnitude();
        // Squared distances give the same order as real ones: 4 beats 9 just as 2 beats 3. On a
        // tie the earlier link stays.
        if (distance < nearestDistance) std::tie(nearest, nearestDistance) = std::pair(&*link, distance);
    }
    // Without links there is nowhere to jump to.
    if (!nearest) return;
    const auto& settings = Rules();
    character.Locomotion().ModeNormal->SpringboardController().StartMovement(
        nearest->End->Position(), settings.MinSpringboardTime, settings.BaseSpringboardTime,
        settings.SpringboardJumpHeight, /*isSliding*/ false);
}
