#pragma once

#include "engine/render/Camera.h"
#include "ui/panels/UIBehaviour.h"

namespace BX::Core::Engine::UILegacy {

ENUM(UISideAnchor, int32_t, Left, Right)

/// Keeps its object at a side of the screen, whatever size that has.
class UIAnchorBehaviour : public UIBehaviourBase {
public:
    engine::Handle<engine::Camera> ManualCamera; ///< none: that of the panel

    void OnInit() override;
    void Tick() override;
    /// Where the object belongs, in the world.
    virtual Vector3f GetAnchorPosition(const engine::Camera& camera) const;

    UISideAnchor Anchor() const noexcept { return m_anchor; }
    void SetAnchor(UISideAnchor anchor) noexcept { m_anchor = anchor; }
    float Offset() const noexcept { return m_offset; }
    void SetOffset(float offset) noexcept { m_offset = offset; }
    RECORD(UIAnchorBehaviour)

private:
    engine::Handle<engine::Camera> CameraUsed() const;
    void Place();

    bool m_useSafeArea = true;
    UISideAnchor m_anchor = UISideAnchor::Left;
    float m_offset = 0;                // to the right, in the world
    int32_t m_height = 0, m_width = 0; // of the camera's picture, when the object was last placed
};

}

using BX::Core::Engine::UILegacy::UIAnchorBehaviour;
