#pragma once

#include "engine/render/Camera.h"
#include "engine/scene/Bounds.h"

namespace ZR_Client::UI::Common {

/// A canvas in the scene with a known area, to which objects can be anchored. All canvases of this type are rendered by
/// the same camera.
class SpaceCanvas : public engine::Component {
public:
    virtual void Init(engine::Handle<engine::Camera> camera) { s_camera = std::move(camera); }
    static const engine::Handle<engine::Camera>& GetCamera() noexcept { return s_camera; }

    const engine::Bounds& GetBounds() const noexcept { return m_bounds; }
    void SetBoundsExtends(float x, float y, float z) { m_bounds.Extents = {x, y, z}; }
    /// Tells the anchored objects that the area has changed: calls OnParentBoundsChange, with the canvas as its
    /// argument, on all components of the canvas and of the objects below it.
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
