#pragma once

#include "engine/assets/Sprite.h"
#include "engine/render/Mesh.h"
#include "engine/render/Renderer.h"

namespace engine {

/// What an edge leaves behind in the air, such as that of a blade: its picture lies between where the edge is and where
/// it was, from right to left.
class Trail final : public Renderer {
public:
    // The ends of the edge, seen from the object.
    Vector3f Foot, Tip{0, 1, 0};
    float Time = 0.2f; // in seconds, after which nothing is left

    base::Ref<engine::Sprite> Sprite;
    engine::Color Color;
    engine::Color EndColor{1, 1, 1, 0}; // multiplied with the first
    bool IsGlow = false;                // it adds light to what lies behind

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
    void Weave();
    void AddToMesh(const Edge& edge);

    std::vector<Edge> m_edges; // the newest first
    base::Ref<Mesh> m_mesh = base::Make<Mesh>();
    Bounds m_box;
};

}
