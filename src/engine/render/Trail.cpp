#include "engine/render/Trail.h"

#include "base/Describe.h"
#include "engine/render/DrawList.h"
#include "engine/render/FlatLook.h"
#include "engine/routine/Time.h"
#include "engine/scene/SceneObject.h"

namespace engine {

DESCRIBE(Trail, Base<Renderer>, Foot, Tip, Time, Sprite, Color, EndColor, IsGlow)

void Trail::OnEngineDisabled() {
    Renderer::OnEngineDisabled();
    m_edges.clear();
}

void Trail::OnLate() {
    if (engine::Time::FrameTime() == 0) return; // the game is paused: edges would be added, but none would expire
    for (Edge& edge : m_edges) edge.Age += engine::Time::FrameTime();
    // Keeps one expired edge as the end of the trail.
    while (m_edges.size() > 1 && m_edges[m_edges.size() - 2].Age >= Time) m_edges.pop_back();
    const SceneObject& object = GetObject();
    m_edges.insert(m_edges.begin(), {object.PointToWorld(Foot), object.PointToWorld(Tip)});
    BuildMesh();
}

/// Interpolates with a spline, since blades turn far from one frame to the next.
static Vector3f Between(Vector3f before, Vector3f from, Vector3f to, Vector3f after, float t) {
    const Vector3f startTangent = (to - before) * 0.5f, endTangent = (after - from) * 0.5f;
    const float t2 = t * t, t3 = t2 * t;
    return from * (2 * t3 - 3 * t2 + 1) + startTangent * (t3 - 2 * t2 + t) + to * (3 * t2 - 2 * t3) +
           endTangent * (t3 - t2);
}

void Trail::BuildMesh() {
    constexpr int32_t Steps = 5; // between two edges
    m_mesh->Vertices.clear();
    m_mesh->Parts.resize(1);
    m_mesh->Parts[0].clear();
    for (size_t i = 0; i + 1 < m_edges.size(); ++i) {
        const Edge &from = m_edges[i], &to = m_edges[i + 1];
        const Edge &before = m_edges[i ? i - 1 : 0], &after = m_edges[std::min(i + 2, m_edges.size() - 1)];
        for (int32_t step = 0; step < Steps; ++step) {
            const float t = float(step) / Steps;
            AddToMesh({Between(before.Foot, from.Foot, to.Foot, after.Foot, t),
                       Between(before.Tip, from.Tip, to.Tip, after.Tip, t), from.Age + (to.Age - from.Age) * t});
        }
    }
    if (m_edges.size() > 1) AddToMesh(m_edges.back());
    m_box = {m_edges[0].Foot, {}};
    for (const Mesh::Vertex& vertex : m_mesh->Vertices) m_box.Enclose(vertex.Position);
}

void Trail::AddToMesh(const Edge& edge) {
    const float fraction = std::min(edge.Age / Time, 1.0f);
    const auto at = [&](float engine::Color::*part) {
        return uint16_t(Mathf::Clamp01(1 + (EndColor.*part - 1) * fraction) * 0xFFFF);
    };
    const std::array color{at(&engine::Color::Red), at(&engine::Color::Green), at(&engine::Color::Blue),
                           at(&engine::Color::Opacity)};
    const uint32_t next = uint32_t(m_mesh->Vertices.size());
    m_mesh->Vertices.push_back({.Position = edge.Foot, .Color = color, .TexCoord = {1 - fraction, 0}});
    m_mesh->Vertices.push_back({.Position = edge.Tip, .Color = color, .TexCoord = {1 - fraction, 1}});
    if (next == 0) return;
    for (const uint32_t corner : {next - 2, next - 1, next, next - 1, next + 1, next})
        m_mesh->Parts[0].push_back(corner);
}

void Trail::Draw(DrawList& list) const {
    if (!Sprite || !Sprite->Texture || m_edges.size() < 2) return;
    Tint tint = TintOf(Color, FirstMaterial(), Block());
    tint.IsGlow = IsGlow;
    list.AddFlatMesh({}, *m_mesh, 0, Sprite->Texture.Get(), tint);
}

}
