/*
 * Lets the battle logic move and query a character through an engine capsule. Position, rotation
 * and activity go to the scene object that carries the capsule, while size, movement and
 * collisions go to the capsule itself. Turning the capsule or its object on and off is counted, so
 * several callers can disable it independently.
 */
#pragma once

#include "arena/bridge/CountedSwitch.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/scene/SceneObject.h"
#include "game/battle/session/EngineCharacter.h"

namespace Vevozu::Engine {

using ZR_Core::Interfaces::ICharacterController;

/// The capsule of a character, as used by the logic of a battle.
class EngineCharacterController final : public ICharacterController {
public:
    EngineCharacterController(engine::CapsuleMover& controller, ::Character& character)
        : Controller(controller), Character(&character) {}

    const engine::Handle<engine::CapsuleMover> Controller;
    const base::Ptr<::Character> Character;

    Vector3f Position() const override { return Object().Position(); }
    void SetPosition(Vector3f position) override { Object().SetPosition(position); }
    Quaternion Rotation() const override { return Object().Rotation(); }
    void SetRotation(Quaternion rotation) override { Object().SetRotation(rotation); }
    bool Enabled() const override { return m_enabled.IsOn(); }
    // Reaches the engine only when the counted state flips. After two calls with false the counter
    // is -2; the first true gives -1 and changes nothing, the second gives 0 and turns the capsule
    // on. An extra true counts as well: from 1, a single false leaves it on.
    void SetEnabled(bool enabled) override {
        if (m_enabled.Set(enabled)) Controller->SetOn(enabled);
    }
    // Reports the counted state without asking the engine, so a change made directly on the scene
    // object doesn't show here.
    bool SceneObjectActiveSelf() const override { return m_active.IsOn(); }
    void SetSceneObjectActiveSelf(bool active) override {
        if (m_active.Set(active)) Object().SetActive(active);
    }
    // Asks the engine instead, so inactive parents count too.
    bool SceneObjectActiveInHierarchy() const override { return Object().IsActiveInHierarchy(); }

    // The cast keeps the number, so the engine's side bits must match the values of
    // CollisionFlags. The same holds for Move.
    CollisionFlags collisionFlags() const override { return CollisionFlags(Controller->Sides()); }
    Vector3f center() const override { return Controller->Center(); }
    void SetCenter(Vector3f center) override { Controller->SetCenter(center); }
    bool detectCollisions() const override { return Controller->StopsOthers; }
    void SetDetectCollisions(bool detect) override { Controller->StopsOthers = detect; }
    float height() const override { return Controller->Height(); }
    void SetHeight(float height) override { Controller->SetHeight(height); }
    bool isGrounded() const override { return Controller->IsGrounded(); }
    float radius() const override { return Controller->Radius(); }
    void SetRadius(float radius) override { Controller->SetRadius(radius); }
    float slopeLimit() const override { return Controller->SlopeLimit; }
    void SetSlopeLimit(float degrees) override { Controller->SlopeLimit = degrees; }
    float stepOffset() const override { return Controller->StepHeight; }
    void SetStepOffset(float offset) override { Controller->StepHeight = offset; }
    Vector3f velocity() const override { return Controller->Velocity(); }
    Vector3f forward() const override { return Object().Forward(); }
    Vector3f right() const override { return Object().Right(); }
    CollisionFlags Move(Vector3f motion) override { return CollisionFlags(Controller->Move(motion)); }
    bool SimpleMove(Vector3f speed) override { return Controller->SimpleMove(speed); }
    void IgnoreCollision(ICharacterController& other, bool ignore) override;
    /// Asks the character's renderer, which is the ExternalTagContainer. Without a renderer, uses the capsule.
    Vector3f GetPositionByTag(CharacterTags tag) const override;

private:
    engine::SceneObject& Object() const { return Controller->GetObject(); }

    // Both start at 0, which means on, without telling the engine. They agree with it only if the
    // object and the capsule are on at construction.
    CountedSwitch m_active, m_enabled;
};

}
