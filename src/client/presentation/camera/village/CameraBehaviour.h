#pragma once

#include "client/presentation/camera/village/CameraInput.h"
#include "core/events/ViewSubscriptions.h"
#include "core/math/Mathf.h"
#include "core/math/Quaternion.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"

#include <numbers>

/// The topmost object above a camera, which its template began with.
engine::SceneObject& RootOf(engine::SceneObject& object);

/// Moves or turns the camera of the village on or below whose root it stands, as long as that is the main camera.
class CameraBehaviourBase : public engine::Component {
public:
    /// Overrides begin with the base's. Throws for a template without a camera.
    virtual void Init(CameraInput& input);
    virtual void DeInit();
    virtual void Tick() {}

    // On the way between two places or rotations. With `value` from 0 to 1, all of them go from one end to the other.

    template <class P> static P SimpleLerp(P from, P to, float value) {
        return Between(from, to, Mathf::Clamp01(value));
    }
    /// Slows down.
    template <class P> static P Sinerp(P from, P to, float value) {
        return Between(from, to, std::sin(Mathf::Clamp01(value) * QuarterTurn));
    }
    /// Speeds up.
    template <class P> static P Coserp(P from, P to, float value) {
        return Between(from, to, 1 - std::cos(Mathf::Clamp01(value) * QuarterTurn));
    }
    /// Does both.
    template <class P> static P HermiteLerp(P from, P to, float value) {
        value = Mathf::Clamp01(value);
        return Between(from, to, value * value * (3 - 2 * value));
    }
    RECORD(CameraBehaviourBase)

protected:
    engine::SceneObject& Eye() const { return m_camera->GetObject(); }

    engine::Handle<engine::Camera> m_camera;
    ViewSubscriptions m_inputs; // end with DeInit

private:
    static constexpr float QuarterTurn = std::numbers::pi_v<float> / 2;
    static Vector3f Between(Vector3f from, Vector3f to, float share) { return Vector3f::Lerp(from, to, share); }
    static Quaternion Between(Quaternion from, Quaternion to, float share);
};

/// Knows where its camera began, and where it looks: its look point, which the player moves, nears and goes round.
class CameraSettingsBehaviour final : public CameraBehaviourBase {
public:
    Vector3f VillageCenter; ///< where the scene has its "village_center"

    void Init(CameraInput& input) override;
    void Tick() override { UpdateLookPoint(); }
    void UpdateLookPoint() { m_lookPoint = GetLookPoint(Eye().Position(), Eye().Rotation()); }
    /// What a camera that stood there would look at.
    Vector3f GetLookPoint(Vector3f cameraPos, Quaternion cameraRot) const;
    /// Back to where it began.
    void SetDefault();

    Vector3f LookPoint() const noexcept { return m_lookPoint; }
    Vector3f StartPosition() const noexcept { return m_startPosition; }
    Quaternion StartRotation() const noexcept { return m_startRotation; }
    Vector3f StartLookPointPosition() const noexcept { return m_startLookPointPosition; }
    float MaxShift() const noexcept { return m_maxShift; }
    float MaxOverShift() const noexcept { return m_maxOverShift; }
    RECORD(CameraSettingsBehaviour)

private:
    float m_percentPoint = 0.2f; // how high the look point is, as a share of the camera's height
    // How far from the centre it may rest, and how far it may be dragged.
    float m_maxShift = 75, m_maxOverShift = 85;

    Vector3f m_startPosition, m_startLookPointPosition, m_lookPoint;
    Quaternion m_startRotation = Quaternion::identity;
};

/// Follows the gestures of the player. Ways on the screen are shares of its longer side.
class CameraBehaviour : public CameraBehaviourBase {
public:
    static constexpr int32_t NoTouch = -1;

    float StartShift() const noexcept { return m_startShift; }
    /// Whether that was more than a tremble.
    bool CheckStartShift(float shift) const { return std::abs(shift) > m_startShift; }
    RECORD(CameraBehaviour)

protected:
    /// How long a movement goes on whose last step went that far.
    void CalcInertiaTime(float dist);
    void StopInertia() noexcept { m_currentInertiaTime = m_inertiaTime = 0; }

    engine::Handle<CameraSettingsBehaviour> m_settings;
    float m_sensibility = 0.1f; // what a share of the screen does to the camera
    float m_startShift = 0.01f; // a gesture begins behind it
    // The last step from which on inertia is longest, and how many seconds that takes.
    float m_maxInertiaDist = 0.2f, m_maxInertiaTime = 0.6f;

    bool m_inProgress = false;
    float m_currentInertiaTime = 0, m_inertiaTime = 0; // how much of it is over
};

/// The fingers of a gesture that takes two. A third one counts for nothing.
struct FingerPair {
    struct Finger {
        int32_t Id = CameraBehaviour::NoTouch;
        Vector3f Place; ///< or how far it has moved, as the owner likes

        bool IsDown() const noexcept { return Id != CameraBehaviour::NoTouch; }
    };
    Finger First, Second;

    bool IsTwoFingersPressed() const noexcept { return First.IsDown() && Second.IsDown(); }
    bool IsOnlyOneFinger() const noexcept { return First.IsDown() != Second.IsDown(); }
    bool IsNoFingersPressed() const noexcept { return !First.IsDown() && !Second.IsDown(); }

    void Start(int32_t id, Vector3f place);
    void Move(int32_t id, Vector3f by);
    void Finish(int32_t id);
};
