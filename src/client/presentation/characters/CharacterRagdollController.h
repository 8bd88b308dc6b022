#pragma once

#include "core/collections/BXList.h"
#include "engine/physics/Body.h"

class CharacterRenderer;

/// Lets a character's bones fall, or follow its clips.
class CharacterRagdollController {
public:
    /// Finds the bodies of the bones, and lets them follow the clips.
    void Init(CharacterRenderer& renderer);
    void DeInit() { m_rigidbodies.Clear(); }
    /// The limbs keep the velocity that the clips gave them.
    void EnableRagdoll();
    void DisableRagdoll();
    bool IsEnabled() const noexcept { return m_isEnabled; }

private:
    std::vector<Vector3f> Velocities() const;
    void SetFalling(bool isFalling);

    engine::Handle<CharacterRenderer> m_renderer;
    BXList<engine::Handle<engine::Body>> m_rigidbodies;
    bool m_isEnabled = false;
};
