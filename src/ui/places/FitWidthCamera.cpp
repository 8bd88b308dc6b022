/*
 * Widens what a camera shows on narrow displays by dividing its view size by a scale of at most 1.
 * The values found on creation are kept, and each frame computes from them rather than from the
 * camera's current ones, so the effect doesn't add up.
 */
#include "ui/places/FitWidthCamera.h"

#include "base/Describe.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

#include <numbers>

namespace BX::Core::Engine {

DESCRIBE(FitWidthCamera, Base<engine::Component>, _narrowestAspect)

void FitWidthCamera::OnCreated() {
    const auto camera = GetObject().Get<engine::Camera>();
    m_orthographicSize = camera->OrthographicSize;
    m_fieldOfView = camera->FieldOfView;
    OnFrame();
}

void FitWidthCamera::OnFrame() {
    constexpr float HalfDegree = std::numbers::pi_v<float> / 360;
    const auto camera = GetObject().Get<engine::Camera>();
    camera->OrthographicSize = m_orthographicSize / ViewScale();
    // The tangent of the half angle, not the angle, is proportional to the visible size. At a
    // scale of 0.75, 60 degrees become about 75.2, not 80.
    camera->FieldOfView = std::atan(std::tan(m_fieldOfView * HalfDegree) / ViewScale()) / HalfDegree;
}

float FitWidthCamera::ViewScale() const {
    return std::min(GetObject().Get<engine::Camera>()->Aspect() / _narrowestAspect, 1.0f);
}

}
