#pragma once

#include "engine/physics/Collider.h"
#include "engine/scene/IMover.h"

class btRigidBody;

namespace engine {

/// A rigid body: lets its object fall and be pushed, with the colliders on the object and its children. A kinematic
/// body is only moved by game code.
class Body : public Component, public IMover {
public:
    Body();
    ~Body() override;

    float Mass() const noexcept { return m_mass; }
    bool IsKinematic() const noexcept { return m_isKinematic; }
    void SetKinematic(bool isKinematic);
    bool HasGravity() const noexcept { return m_hasGravity; }
    void SetGravity(bool hasGravity);
    // The fraction of its speed that the body loses per second.
    float Drag() const noexcept { return m_drag; }
    void SetDrag(float drag);
    float AngularDrag() const noexcept { return m_angularDrag; }
    void SetAngularDrag(float drag);

    Vector3f Velocity() const;
    void SetVelocity(Vector3f metresPerSecond);
    Vector3f AngularVelocity() const;
    void SetAngularVelocity(Vector3f radiansPerSecond);
    /// A force that acts for one fixed step, an impulse, or a change of velocity independent of the mass.
    void AddForce(Vector3f newtons);
    void AddImpulse(Vector3f newtonSeconds);
    void AddVelocity(Vector3f metresPerSecond) { SetVelocity(Velocity() + metresPerSecond); }
    void AddTorqueImpulse(Vector3f impulse);
    void Sleep();

    // ---- For the engine

    /// The body in the physics library, or null while the component is disabled.
    btRigidBody* RigidBody() const;
    /// Move the body to where game code has moved its object, and the object to where physics has moved the body.
    void SyncFromObject();
    void SyncToObject();
    RECORD(Body)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;
    void ApplySettings();

    struct State;
    float m_mass = 1, m_drag = 0, m_angularDrag = 0.05f;
    bool m_isKinematic = false, m_hasGravity = true;
    std::unique_ptr<State> m_state; // set while it is enabled
};

}
