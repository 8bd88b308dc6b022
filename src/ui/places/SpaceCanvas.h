#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/Bounds.h"

namespace ZR_Client::UI::Common {

/// A canvas that lies in the scene and knows its area. What is anchored to it is told when that changes. One camera
/// shows all of them.
class SpaceCanvas : public engine::Component {
public:
    virtual void Init(engine::Handle<engine::Camera> camera) { s_camera = std::move(camera); }
    static const engine::Handle<engine::Camera>& GetCamera() noexcept { return s_camera; }

    const engine::Bounds& GetBounds() const noexcept { return m_bounds; }
    void SetBoundsExtends(float x, float y, float z) { m_bounds.Extents = {x, y, z}; }
    /// Calls OnParentBoundsChange, with this object, on all components here and below.
    void UpdateBounds();
    RECORD(SpaceCanvas)

protected:
    engine::Bounds m_bounds;

private:
    [[clang::no_destroy]] static inline engine::Handle<engine::Camera> s_camera;
};

/// As large as what the camera sees, and in its middle. No template has one yet.
class MainCanvas final : public SpaceCanvas {
public:
    void Init(engine::Handle<engine::Camera> camera) override;
    RECORD(MainCanvas)
};

}
