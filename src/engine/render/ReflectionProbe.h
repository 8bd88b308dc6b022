#pragma once

#include "engine/render/Camera.h"

namespace engine {

/// Lets metal mirror what stands around it: looks around from its object's place, one side in each frame. Of several,
/// the nearest to a camera counts for it.
class ReflectionProbe final : public Component {
public:
    int32_t Resolution = 64; // of each side, in pixels
    float Intensity = 1;
    LayerMask Layers{~0u};
    float FarPlane = 200;
    bool IsRealtime = false; // goes on looking, where the quality allows it

    /// Looks around anew.
    void Refresh() noexcept { m_seenSides = 0; }

    // ---- For the drawing

    /// All sides in one, see things.glsl. None until it has seen all of them once.
    base::Ref<const Texture> Picture() const { return m_hasSeenAll ? m_picture : nullptr; }
    /// Draws the next side. False when there is nothing to do.
    bool LookOn();
    RECORD(ReflectionProbe)

private:
    void OnEngineEnabled() final;
    void OnEngineDisabled() final;

    static constexpr int32_t Sides = 6, Columns = 3;
    Handle<Camera> m_eye;
    base::Ref<Texture> m_picture;
    int32_t m_seenSides = 0;
    bool m_hasSeenAll = false;
};

}
