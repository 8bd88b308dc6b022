#pragma once

#include "engine/render/Camera.h"

namespace engine {

/// Makes metal reflect its surroundings. Draws the view from the probe's position, one side of a cube per frame. Each
/// camera uses the nearest probe.
class ReflectionProbe final : public Component {
public:
    int32_t Resolution = 64; // of each side, in pixels
    float Intensity = 1;
    LayerMask Layers{~0u};
    float FarPlane = 200;
    bool IsRealtime = false; // updates continuously, if the quality settings allow it

    /// Draws all sides again.
    void Refresh() noexcept { m_drawnSideCount = 0; }

    // ---- Used by the renderer

    /// All sides in one texture, see things.glsl. Null until all have been drawn once.
    base::Ref<const Texture> Picture() const { return m_hasDrawnAll ? m_picture : nullptr; }
    /// Draws the next side. Returns false if there is nothing to do.
    bool DrawNextSide();
    RECORD(ReflectionProbe)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

    static constexpr int32_t Sides = 6, Columns = 3;
    Handle<Camera> m_camera;
    base::Ref<Texture> m_picture;
    int32_t m_drawnSideCount = 0;
    bool m_hasDrawnAll = false;
};

}
