#include "ui/touch/Clickers.h"

#include "app/utils/Assert.h"
#include "base/Describe.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(RaycastClicker::Desc, m_clickDistance, m_layers)

RaycastClicker::RaycastClicker(const Desc& desc, engine::Handle<engine::Camera> camera)
    : Camera(std::move(camera)), m_distance(desc.m_clickDistance) {
    for (const std::string& layer : desc.m_layers) AddLayer(layer);
}

const BXList<ControlHit>& RaycastClicker::GetAllControls(Vector3f screenPosition) {
    m_controls.Clear();
    if (Camera && Camera->IsActiveAndEnabled()) FindControls(screenPosition);
    return m_controls;
}

Vector3f RaycastClicker::ScreenToWorldPoint(Vector3f screenPosition) const {
    return Camera ? Camera->ScreenToWorld(screenPosition) : Vector3f();
}

float RaycastClicker::Depth() const {
    if (Camera) return Camera->Depth;
    Assert::Throw("Camera is null!");
    return -1;
}

void Raycast2DClicker::FindControls(Vector3f screenPosition) {
    const Vector3f point = ScreenToWorldPoint(screenPosition);
    const int32_t count = engine::Physics2D::RayInto({point.X, point.Y}, {}, m_distance, m_layerMask, m_allHits);
    AddControls(std::span<const engine::RayHit2D>(m_allHits.data(), count));
}

void Raycast3DClicker::FindControls(Vector3f screenPosition) {
    const engine::Ray ray = Camera->RayThrough({screenPosition.X, screenPosition.Y});
    const int32_t count = engine::Physics::RayInto({ray.Origin, ray.Direction, m_distance, m_layerMask}, m_allHits);
    AddControls(std::span<const engine::RayHit>(m_allHits.data(), count));
}

}
