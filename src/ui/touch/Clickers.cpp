/*
 * Turns a screen position into the list of controls whose colliders lie there. GetAllControls
 * clears the shared list and calls FindControls, which queries 2D or 3D physics and passes the
 * hits to AddControls; colliders without a Control are dropped. Only the 2D search takes masks
 * into account.
 */
#include "ui/touch/Clickers.h"

#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Rectangle.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(RaycastClicker::Desc, m_clickDistance, m_layers)

RaycastClicker::RaycastClicker(const Desc& desc, engine::Handle<engine::Camera> camera)
    : Camera(std::move(camera)), m_distance(desc.m_clickDistance) {
    for (const std::string& layer : desc.m_layers) AddLayer(layer);
}

const BXList<ControlHit>& RaycastClicker::GetAllControls(Vector3f screenPosition) {
    m_controls.Clear();
    // FindControls runs only with an active camera, so its overrides can use Camera without a
    // check.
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

/// Masks don't affect canvases that have their own sorting order.
static bool IgnoresMasks(const engine::SceneObject& object) {
    const auto canvas = object.Get<engine::Canvas>();
    return canvas && canvas->SortsItself;
}
static bool IsHiddenByMask(const engine::SceneObject& object, Vector3f point) {
    if (IgnoresMasks(object)) return false;
    for (auto above = object.Parent(); above; above = above->Parent()) {
        if (above->Get<engine::Mask>()) {
            const auto corners = above->Get<engine::Rectangle>()->WorldCorners();
            const Vector3f lower = corners[0], upper = corners[2];
            // With corners (0, 0) and (4, 2), the point (5, 1) is hidden, while (4, 1) on the edge
            // isn't. Z plays no part.
            if (point.X < lower.X || point.X > upper.X || point.Y < lower.Y || point.Y > upper.Y) return true;
        }
        // This check comes after the mask test, so a mask on the canvas object itself still clips
        // its content, while masks further up don't.
        if (IgnoresMasks(*above)) return false;
    }
    return false;
}

void Raycast2DClicker::FindControls(Vector3f screenPosition) {
    const Vector3f point = ScreenToWorldPoint(screenPosition);
    // Without a direction, the ray only tests this point.
    const int32_t count = engine::Physics2D::RayInto({point.X, point.Y}, {}, m_distance, m_layerMask, m_allHits);
    const std::span hits(m_allHits.data(), count);
    // The visible hits move to the front in their old order; the returned range is the leftover
    // tail, so its start marks the end of the visible ones.
    const auto hidden = std::ranges::remove_if(
        hits, [&](const engine::RayHit2D& hit) { return IsHiddenByMask(hit.Collider->GetObject(), point); });
    AddControls(std::span<const engine::RayHit2D>(hits.begin(), hidden.begin()));
}

void Raycast3DClicker::FindControls(Vector3f screenPosition) {
    const engine::Ray ray = Camera->RayThrough({screenPosition.X, screenPosition.Y});
    // The array limits a query to MaxHits results, so controls beyond 15 hits aren't reported.
    const int32_t count = engine::Physics::CastRayInto({ray.Origin, ray.Direction, m_distance, m_layerMask}, m_allHits);
    AddControls(std::span<const engine::RayHit>(m_allHits.data(), count));
}

}
