#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/Bounds.h"

namespace ZR_Client::UI::Common {

/// A canvas in the scene with a known area. Anchored objects are notified when the area changes. All canvases of this
/// type are rendered by the same camera.
class SpaceCanvas : public engine::Component {
public:
    virtual void Init(engine::Handle<engine::Camera> camera) { s_camera = std::move(camera); }
    static const engine::Handle<engine::Camera>& GetCamera() noexcept { return s_camera; }

    const engine::Bounds& GetBounds() const noexcept { return m_bounds; }
    void SetBoundsExtends(float x, float y, float z) { m_bounds.Extents = {x, y, z}; }
    /// Calls OnParentBoundsChange, with this object as its argument, on all components of the object and those below
    /// it.
    void UpdateBounds();
    RECORD(SpaceCanvas)

protected:
    engine::Bounds m_bounds;

private:
    [[clang::no_destroy]] static inline engine::Handle<engine::Camera> s_camera;
};

/// Covers exactly the area that the camera shows. Not used by any template yet.
class MainCanvas final : public SpaceCanvas {
public:
    void Init(engine::Handle<engine::Camera> camera) override;
    RECORD(MainCanvas)
};

}
