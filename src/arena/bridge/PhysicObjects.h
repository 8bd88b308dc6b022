#pragma once

#include "engine/animation/Animation.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Keys.h"

// The engine's counterparts of objects of the battle: the components of their templates.

namespace Vevozu::Engine {

/// A collider that the logic moves. Reports characters that enter and leave it, except NPCs.
class PhysicObjectBase : public engine::Component, public virtual ICollider, public engine::ITriggerListener {
public:
    engine::Handle<engine::Collider> Controller;

    Vector3f Position() const override { return Controller->GetObject().Position(); }
    void SetPosition(Vector3f position) override { Controller->GetObject().SetPosition(position); }
    Quaternion Rotation() const override { return Controller->GetObject().Rotation(); }
    void SetRotation(Quaternion rotation) override { Controller->GetObject().SetRotation(rotation); }
    bool Enabled() const override { return Controller->IsOn(); }
    void SetEnabled(bool enabled) override { Controller->SetOn(enabled); }

    void OnTriggerEnter(engine::Collider& other) override { RaiseForCharacter(EventTriggerCharacterEnter, other); }
    void OnTriggerExit(engine::Collider& other) override { RaiseForCharacter(EventTriggerCharacterExit, other); }
    RECORD(PhysicObjectBase)

protected:
    void InitCollider();
    void DeInitCollider();

private:
    static void RaiseForCharacter(const ActionNative<::Character&>& event, const engine::Collider& other);
};

class PhysicBreakableController : public PhysicObjectBase, public virtual IPhysicBreakable {
public:
    void Init() override;
    void DeInit() override { DeInitCollider(); }
    bool FitsSector(const ::Character& character, float sectorRange, float sectorAngle) const override;
    /// True if an attack reaches the object. `angle` is in degrees to each side.
    virtual bool FitsSector(Vector3f position, Vector3f direction, float range, float angle) const;
    Vector3f HitPosition() const override { return Controller->Box().Center; }
    /// Only gates have target points.
    TargetPoints CreateBreakableTargetPoints() const override { return {}; }
    RECORD(PhysicBreakableController)

protected:
    Vector3f m_position;
};

/// The collider of a gate is a box.
class PhysicBreakableGateController final : public PhysicBreakableController {
public:
    using PhysicBreakableController::FitsSector;
    bool FitsSector(Vector3f position, Vector3f direction, float range, float angle) const override;
    /// A row of points in front of each of its long sides.
    TargetPoints CreateBreakableTargetPoints() const override;
    RECORD(PhysicBreakableGateController)
};

class PhysicInteractivObjectController : public PhysicObjectBase,
                                         public virtual ZR_Core::Interactive::IPhysicInteractiv {
public:
    void Init() override { InitCollider(); }
    void DeInit() override { DeInitCollider(); }
    RECORD(PhysicInteractivObjectController)
};

/// A gate that a key opens.
class PhysicKeyGateController final : public PhysicInteractivObjectController,
                                      public virtual ZR_Core::Interactive::IPhysicKeyGate {
public:
    void Opened() override { SetOpen(true); }
    void Closed() override { SetOpen(false); }
    RECORD(PhysicKeyGateController)

private:
    void SetOpen(bool isOpen);

    engine::Handle<engine::Animation> _animation;
    base::Ref<engine::AnimationClip> _openAnimation, _closeAnimation;
    BXList<engine::Handle<engine::NavigationObstacle>> m_obstacles; // enabled while the gate is closed
};

class PhysicDrakarController final : public PhysicObjectBase {
public:
    void Init() { InitCollider(); }
    void DeInit() { DeInitCollider(); }
    RECORD(PhysicDrakarController)
};

/// Only lets the robber and the building's guards through its door.
class PhysicRobBuildingController final : public engine::Component {
public:
    base::Ptr<ZR_Core::Rob::RobBuilding> RobBuilding;

    void Init(ZR_Core::Rob::RobBuilding& building);
    void DeInit();
    RECORD(PhysicRobBuildingController)

private:
    void OnEnter(ZR_Core::Rob::RobBuilding&, ::Character& character) {
        UpdateCollision(character, /*isNoCollision*/ true);
    }
    void OnLeave(ZR_Core::Rob::RobBuilding&, ::Character& character) {
        UpdateCollision(character, /*isNoCollision*/ false);
    }
    void OnStartFinishingRobbingBuilding() { m_oneWayCollision->SetActive(true); }
    static void UpdateCollision(const ::Character& character, bool isNoCollision);

    engine::Handle<engine::SceneObject> m_oneWayCollision; // blocks the open doorway after a robbery
    Subscriptions m_subscriptions;
};

}
