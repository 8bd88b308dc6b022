#pragma once

#include "client/presentation/camera/village/CameraInput.h"
#include "core/events/ViewSubscriptions.h"
#include "core/math/Mathf.h"
#include "core/math/Quaternion.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

#include <numbers>

/// The root object of a camera's template.
engine::SceneObject& RootOf(engine::SceneObject& object);

/// Moves or turns a camera of the village while that is the main camera. This component is on the root of the camera's
/// template or below.
class CameraBehaviourBase : public engine::Component {
public:
    /// Overrides must call the base implementation first. Throws if the template has no camera.
    virtual void Init(CameraInput& input);
    virtual void DeInit();
    virtual void Tick() {}

    // Interpolates between two positions or rotations. In all of these functions, `value` goes from 0 to 1.

    template <class P> static P SimpleLerp(P from, P to, float value) {
        return Interpolate(from, to, Mathf::Clamp01(value));
    }
    /// Eases out.
    template <class P> static P Sinerp(P from, P to, float value) {
        return Interpolate(from, to, std::sin(Mathf::Clamp01(value) * QuarterTurn));
    }
    /// Eases in.
    template <class P> static P Coserp(P from, P to, float value) {
        return Interpolate(from, to, 1 - std::cos(Mathf::Clamp01(value) * QuarterTurn));
    }
    /// Eases in and out.
    template <class P> static P HermiteLerp(P from, P to, float value) {
        value = Mathf::Clamp01(value);
        return Interpolate(from, to, value * value * (3 - 2 * value));
    }
    RECORD(CameraBehaviourBase)

protected:
    engine::SceneObject& Eye() const { return m_camera->GetObject(); }

    engine::Handle<engine::Camera> m_camera;
    ViewSubscriptions m_inputs; // cleared by DeInit

private:
    static constexpr float QuarterTurn = std::numbers::pi_v<float> / 2;
    static Vector3f Interpolate(Vector3f from, Vector3f to, float fraction) {
        return Vector3f::Lerp(from, to, fraction);
    }
    static Quaternion Interpolate(Quaternion from, Quaternion to, float fraction);
};

/// Remembers the initial position of its camera, and knows its look point: the point that the player moves, zooms to
/// and turns around.
class CameraSettingsBehaviour final : public CameraBehaviourBase {
public:
    Vector3f VillageCenter; ///< the position of "village_center" in the scene

    void Init(CameraInput& input) override;
    void Tick() override { UpdateLookPoint(); }
    void UpdateLookPoint() { m_lookPoint = GetLookPoint(Eye().Position(), Eye().Rotation()); }
    /// The look point of a camera with this position and rotation.
    Vector3f GetLookPoint(Vector3f cameraPos, Quaternion cameraRot) const;
    /// Returns to the initial position.
    void SetDefault();

    Vector3f LookPoint() const noexcept { return m_lookPoint; }
    Vector3f StartPosition() const noexcept { return m_startPosition; }
    Quaternion StartRotation() const noexcept { return m_startRotation; }
    Vector3f StartLookPointPosition() const noexcept { return m_startLookPointPosition; }
    float MaxShift() const noexcept { return m_maxShift; }
    float MaxOverShift() const noexcept { return m_maxOverShift; }
    RECORD(CameraSettingsBehaviour)

private:
    float m_percentPoint = 0.2f; // height of the look point, as a fraction of the camera's height
    // How far from the village's centre the look point may rest, and how far it may be dragged.
    float m_maxShift = 75, m_maxOverShift = 85;

    Vector3f m_startPosition, m_startLookPointPosition, m_lookPoint;
    Quaternion m_startRotation = Quaternion::identity;
};

/// Responds to the player's gestures. Distances on the screen are fractions of its longer side.
class CameraBehaviour : public CameraBehaviourBase {
public:
    static constexpr int32_t NoTouch = -1;

    float StartShift() const noexcept { return m_startShift; }
    /// True if the movement is large enough to start a gesture.
    bool CheckStartShift(float shift) const { return std::abs(shift) > m_startShift; }
    RECORD(CameraBehaviour)

protected:
    /// Sets how long the movement continues after a gesture. `dist` is the length of the gesture's last step.
    void CalcInertiaTime(float dist);
    void StopInertia() noexcept { m_currentInertiaTime = m_inertiaTime = 0; }

    engine::Handle<CameraSettingsBehaviour> m_settings;
    float m_sensibility = 0.1f; // how far a gesture across the screen's longer side moves or turns the camera
    float m_startShift = 0.01f; // movement after which a gesture begins
    // The movement continues for m_maxInertiaTime seconds if the last step was m_maxInertiaDist or longer. After a
    // shorter step, it ends sooner.
    float m_maxInertiaDist = 0.2f, m_maxInertiaTime = 0.6f;

    bool m_inProgress = false;
    float m_currentInertiaTime = 0, m_inertiaTime = 0; // elapsed, and total
};

/// The fingers of a two-finger gesture. A third one is ignored.
struct FingerPair {
    struct Finger {
        int32_t Id = CameraBehaviour::NoTouch;
        Vector3f Position; ///< in CameraRotateByTouchBehaviour, the distance moved since the last step

        bool IsDown() const noexcept { return Id != CameraBehaviour::NoTouch; }
    };
    Finger First, Second;

    bool IsTwoFingersPressed() const noexcept { return First.IsDown() && Second.IsDown(); }
    bool IsOnlyOneFinger() const noexcept { return First.IsDown() != Second.IsDown(); }
    bool IsNoFingersPressed() const noexcept { return !First.IsDown() && !Second.IsDown(); }

    void Start(int32_t id, Vector3f position);
    void Move(int32_t id, Vector3f offset);
    void Finish(int32_t id);
};
