/*
 * Enlarges a camera's view on narrow displays, so that the visible width stays that of the
 * narrowest intended aspect. Each frame starts from the values stored on creation, so repeated
 * calls give the same result.
 */
#include "ui/places/WidthKeeper.h"

#include "base/Describe.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

#include <numbers>

namespace BX::Core::Engine {

DESCRIBE(WidthKeeper, Base<engine::Component>, _narrowestAspect)

void WidthKeeper::OnCreated() {
    const auto camera = GetObject().Get<engine::Camera>();
    m_orthographicSize = camera->OrthographicSize;
    m_fieldOfView = camera->FieldOfView;
    OnFrame();
}

void WidthKeeper::OnFrame() {
    constexpr float HalfDegree = std::numbers::pi_v<float> / 360;
    const auto camera = GetObject().Get<engine::Camera>();
    camera->OrthographicSize = m_orthographicSize / Share();
    // The visible size grows with the tangent of the half angle: at a share of 0.5, 60 degrees
    // become about 98.2.
    camera->FieldOfView = std::atan(std::tan(m_fieldOfView * HalfDegree) / Share()) / HalfDegree;
}

float WidthKeeper::Share() const {
    return std::min(GetObject().Get<engine::Camera>()->Aspect() / _narrowestAspect, 1.0f);
}

}
