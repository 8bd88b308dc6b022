#pragma once

#include "engine/assets/Sprite.h"
#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"

namespace engine {

/// The trail of a moving edge, such as that of a blade. The right side of its sprite is at the current position of the
/// edge, and the left side at the oldest one.
class Trail final : public Renderer {
public:
    // The ends of the edge, in object space.
    Vector3f Foot, Tip{0, 1, 0};
    float Time = 0.2f; // in seconds, until the trail has vanished

    base::Ref<engine::Sprite> Sprite;
    engine::Color Color;
    engine::Color EndColor{1, 1, 1, 0}; // multiplied by the start colour
    bool IsGlow = false;                // additive blending

    Bounds Box() const override { return m_box; }
    void Draw(DrawList& list) const override;
    RECORD(Trail)

private:
    struct Edge {
        Vector3f Foot, Tip;
        float Age = 0;
    };
    void OnEngineDisabled() override;
    void OnLate() override;
    void BuildMesh();
    void AddToMesh(const Edge& edge);

    std::vector<Edge> m_edges; // from the newest to the oldest
    base::Ref<Mesh> m_mesh = base::Make<Mesh>();
    Bounds m_box;
};

}
