/*
 * Finds a village camera for the components that move it, works out the point it looks at, and
 * keeps the time and finger state that gestures need. Init looks the camera up from the root of
 * the template, and Eye() dereferences it, so code that uses Eye() may run only between Init and
 * DeInit. The settings component records its start values once, in Init, and derives the look
 * point again from the camera's current position and rotation in each Tick.
 */
#include "client/presentation/camera/village/CameraBehaviour.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "core/diagnostics/Guards.h"
#include "core/math/Rotation.h"
#include "engine/scene/Scene.h"

using BX::Core::ReferenceTypeGuard;
using BX::Core::Engine::InitUtils;

DESCRIBE(CameraBehaviourBase, Base<engine::Component>)
DESCRIBE(CameraSettingsBehaviour, Base<CameraBehaviourBase>, m_percentPoint, m_maxShift, m_maxOverShift)
DESCRIBE(CameraBehaviour, Base<CameraBehaviourBase>, m_settings, m_sensibility, m_startShift, m_maxInertiaDist,
         m_maxInertiaTime)

engine::SceneObject& RootOf(engine::SceneObject& object) {
    const auto parent = object.Parent();
    return parent ? RootOf(*parent) : object;
}

void CameraBehaviourBase::Init(CameraInput&) {
    InitUtils::ValidateInit(*this);
    m_camera = RootOf(GetObject()).GetInChildren<engine::Camera>(engine::Inactive::Included);
    ReferenceTypeGuard::ShouldNotBeNull(m_camera, "m_camera");
}
void CameraBehaviourBase::DeInit() {
    InitUtils::ValidateDeInit(*this);
    // The manager's SetCameraDefault calls DeInit and then Init on the same object. Subscriptions
    // left here would remain beside the new ones.
    m_inputs.Clear();
    m_camera = nullptr;
}

/// Takes the shorter way round.
Quaternion CameraBehaviourBase::Interpolate(Quaternion from, Quaternion to, float fraction) {
    // A quaternion and its negative are the same rotation. If the dot product is negative, `to`
    // lies on the far side, and negating it gives the shorter arc. The weighted sum isn't of unit
    // length, hence Normalize.
    return Quaternion::Normalize(from * (1 - fraction) + (Quaternion::Dot(from, to) < 0 ? -to : to) * fraction);
}

// ---- The look point

void CameraSettingsBehaviour::Init(CameraInput& input) {
    CameraBehaviourBase::Init(input);
    m_startPosition = Eye().Position();
    m_startRotation = Eye().Rotation();
    UpdateLookPoint();
    m_startLookPointPosition = m_lookPoint;
    const auto center = engine::Scene::Find("village_center");
    ReferenceTypeGuard::ShouldNotBeNull(center, "village_center");
    VillageCenter = center->Position();
}

Vector3f CameraSettingsBehaviour::GetLookPoint(Vector3f cameraPos, Quaternion cameraRot) const {
    constexpr float Degree = std::numbers::pi_v<float> / 180;
    const Vector3f angles = BX::Core::ToEulerAngles(cameraRot);
    // Follows the view ray down to the height of the look point. At height 50, with m_percentPoint
    // 0.2 and a pitch of 45 degrees, the ray drops 40 and so runs 40 horizontally; the point is at
    // height 10. The flatter the pitch, the further away the point, without limit towards 0
    // degrees.
    const float horizontalDistance = cameraPos.Y * (1 - m_percentPoint) * std::tan((90 - angles.X) * Degree);
    const float yaw = angles.Y * Degree;
    return {cameraPos.X + horizontalDistance * std::sin(yaw), cameraPos.Y * m_percentPoint,
            cameraPos.Z + horizontalDistance * std::cos(yaw)};
}

void CameraSettingsBehaviour::SetDefault() {
    // The look point isn't changed here; it follows at the next UpdateLookPoint.
    Eye().SetPosition(m_startPosition);
    Eye().SetRotation(m_startRotation);
}

// ---- Gestures

void CameraBehaviour::CalcInertiaTime(float dist) {
    m_currentInertiaTime = 0;
    // With the default limits of 0.2 and 0.6 seconds, a last step of 0.05 gives 0.15 seconds, and
    // 0.2 or more gives the full 0.6.
    m_inertiaTime = m_maxInertiaTime * std::min(std::abs(dist) / m_maxInertiaDist, 1.f);
}

// Takes the first free slot. If First is lifted, Second keeps its slot and the next new finger
// becomes First.
void FingerPair::Start(int32_t id, Vector3f position) {
    if (!First.IsDown())
        First = {id, position};
    else if (!Second.IsDown())
        Second = {id, position};
}
void FingerPair::Move(int32_t id, Vector3f offset) {
    for (Finger* finger : {&First, &Second})
        if (finger->Id == id) finger->Position += offset;
}
void FingerPair::Finish(int32_t id) {
    for (Finger* finger : {&First, &Second})
        if (finger->Id == id) *finger = {};
}
