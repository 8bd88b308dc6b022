#pragma once

#include "engine/physics/Body.h"

class btTypedConstraint;

namespace engine {

/// Connects its object's body to the next body above it in the hierarchy, as a shoulder connects an arm. The two don't
/// collide with each other. It works while both are enabled and at least one of them isn't kinematic.
class Joint : public Component {
public:
    Joint();
    ~Joint() override;

    /// The range of the rotation relative to the parent body, in degrees about each axis. Zero means that both have the
    /// same orientation. The range about y must stay below 90.
    Vector3f Lowest, Highest;

    // ---- For the engine

    /// Called in every step: connects the bodies as soon as both exist, keeping their current distance.
    void Connect();
    void Disconnect();
    RECORD(Joint)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

    std::unique_ptr<btTypedConstraint> m_constraint;
};

}
