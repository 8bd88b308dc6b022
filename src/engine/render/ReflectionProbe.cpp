/*
 * Draws the surroundings of a probe into one texture, one side of a cube with each call of
 * DrawNextSide. The texture and a camera are made when first needed, and m_drawnSideCount says
 * which side is next. Disabling the probe destroys the camera but keeps the texture and the count.
 */
#include "engine/render/ReflectionProbe.h"

#include "base/Describe.h"
#include "engine/render/Drawing.h"
#include "engine/render/Quality.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"

namespace engine {

DESCRIBE(ReflectionProbe, Base<Component>, Resolution, Intensity, Layers, FarPlane, IsRealtime)

void ReflectionProbe::OnEngineEnabled() { Drawing::Current().Add(*this); }
void ReflectionProbe::OnEngineDisabled() {
    Drawing::Current().Remove(*this);
    if (m_camera) Destroy(m_camera->GetObject());
    m_camera = nullptr;
}

bool ReflectionProbe::DrawNextSide() {
    const bool isContinuous = IsRealtime && Quality::Current().RealtimeReflectionProbes;
    if (m_drawnSideCount == Sides && !isContinuous) return false;
    // After a full round the count is 6, which becomes 0 here, so a continuous probe starts over.
    m_drawnSideCount %= Sides;
    const int32_t length = std::clamp(Resolution, 1, 1024); // files may contain any number
    // Three columns and two rows: a length of 64 gives 192 by 128 pixels. A later change of
    // Resolution doesn't affect an existing picture.
    if (!m_picture) m_picture = base::Make<Texture>(Vector2i{length * Columns, length * Sides / Columns});
    if (!m_camera) {
        m_camera = Scene::Create("eye", GetObject()).Add<Camera>();
        m_camera->SetOn(false); // it only draws on demand
        m_camera->Target = m_picture;
        m_camera->FieldOfView = 90;
        m_camera->ViewportSize = {1.0f / Columns, float(Columns) / Sides};
    }
    // Right, left, up, down, forward, back. The second vector points to the top of the picture.
    static constexpr std::pair<Vector3f, Vector3f> Directions[Sides] = {
        {{1, 0, 0}, {0, 1, 0}},  {{-1, 0, 0}, {0, 1, 0}}, {{0, 1, 0}, {0, 0, -1}},
        {{0, -1, 0}, {0, 0, 1}}, {{0, 0, 1}, {0, 1, 0}},  {{0, 0, -1}, {0, 1, 0}}};
    const int32_t side = m_drawnSideCount++;
    m_camera->Layers = Layers;
    m_camera->FarPlane = FarPlane;
    // Side 4, for example, is in column 1 of row 1, so its corner is at 1/3 and 1/2.
    m_camera->ViewportCorner = {float(side % Columns) / Columns, float(side / Columns) * Columns / Sides};
    m_camera->GetObject().SetPosition(GetObject().Position());
    m_camera->GetObject().SetRotation(Quaternion::LookRotation(Directions[side].first, Directions[side].second));
    const SimpleQuality simpleQuality; // lowers the quality until the end of this function
    m_camera->Draw();
    // Once true, it stays true, so Picture still returns the texture while sides are drawn again.
    m_hasDrawnAll |= m_drawnSideCount == Sides;
    return true;
}

}
