#pragma once

#include "core/collections/BXList.h"
#include "engine/physics/Body.h"

class CharacterRenderer;

/// Lets a fighter's bones fall, or follow his clips.
class CharacterRagdollController {
public:
    /// Finds the bodies of his bones. They follow his clips.
    void Init(CharacterRenderer& renderer);
    void DeInit() { m_rigidbodies.Clear(); }
    /// The limbs go on as fast as his clips have moved them.
    void EnableRagdoll();
    void DisableRagdoll();
    bool IsEnabled() const noexcept { return m_isEnabled; }

private:
    std::vector<Vector3f> Speeds() const;
    void SetFalling(bool isFalling);

    engine::Handle<CharacterRenderer> m_renderer;
    BXList<engine::Handle<engine::Body>> m_rigidbodies;
    bool m_isEnabled = false;
};
