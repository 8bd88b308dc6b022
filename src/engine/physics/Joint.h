#pragma once

#include "engine/physics/Body.h"

class btTypedConstraint;

namespace engine {

/// Holds its object's body to the next body above, as a shoulder holds an arm. The two don't push each other. It works
/// while both are switched on and at least one of them falls freely.
class Joint : public Component {
public:
    Joint();
    ~Joint() override;

    /// How far the body turns in the one that holds it, in degrees about each axis. Both count from where the two are
    /// turned alike. About y it can't reach 90.
    Vector3f Lowest, Highest;

    // ---- For the engine

    /// As soon as both bodies are there. It keeps the distance that they have then.
    void Hold();
    void LetGo();
    RECORD(Joint)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

    std::unique_ptr<btTypedConstraint> m_hold;
};

}
