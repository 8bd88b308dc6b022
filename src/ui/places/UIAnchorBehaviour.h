#pragma once

#include "engine/render/Camera.h"
#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

ENUM(UISideAnchor, int32_t, Left, Right)

/// Anchors its object to a side of the screen, whatever size the screen has.
class UIAnchorBehaviour : public UIBehaviourBase {
public:
    engine::Handle<engine::Camera> ManualCamera; ///< null: the camera of the panel

    void OnInit() override;
    void Tick() override;
    /// Returns the object's target position in world space.
    virtual Vector3f GetAnchorPosition(const engine::Camera& camera) const;

    UISideAnchor Anchor() const noexcept { return m_anchor; }
    void SetAnchor(UISideAnchor anchor) noexcept { m_anchor = anchor; }
    float Offset() const noexcept { return m_offset; }
    void SetOffset(float offset) noexcept { m_offset = offset; }
    RECORD(UIAnchorBehaviour)

private:
    engine::Handle<engine::Camera> UsedCamera() const;
    void UpdatePosition();

    bool m_useSafeArea = true;
    UISideAnchor m_anchor = UISideAnchor::Left;
    float m_offset = 0;                // to the right, in world units
    int32_t m_height = 0, m_width = 0; // the camera's viewport when the object was last positioned
};

}

using BX::Core::Engine::UILegacy::UIAnchorBehaviour;
