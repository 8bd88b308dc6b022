#pragma once

#include "engine/scene/Component.h"

/// On a button that leads back inside of a screen, as from a hero to all of them. Whoever leaves the screen, with keys
/// or a gamepad too, takes this step first.
class StepBack final : public engine::Component {
public:
    /// False when the player is where he has come in.
    static bool Take(const engine::SceneObject& screen);
    RECORD(StepBack)

private:
    bool IsPossible() const;

    bool m_staysInHalf = false; // else it leads to another one, from which the player may not have come
};
