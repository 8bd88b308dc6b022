#pragma once

#include "client/presentation/camera/CameraController.h"
#include "client/presentation/camera/CameraTarget.h"
#include "client/presentation/camera/FollowCameraInput.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/animation/Curve.h"
#include "engine/render/Camera.h"

class CameraManager;

/// Follows a character: turns around it as the player wants, moves back to show its enemies, stays in front of hills,
/// and hides walls and other objects in between. The distance depends on the pitch, which increases as the camera looks
/// further down.
class IntellectualCameraController final : public CameraController {
public:
    INNER_ENUM(CharacterMode, int32_t, Normal, Fight)

    base::Ptr<const CameraManager> Manager;
    base::Ref<ITarget> TargetSceneObject; ///< followed instead of a character that is robbing a building
    float ChangeSoulSpeed = 1;

    /// Throws ArgumentException if it already follows a target.
    void Init(base::Ref<ICameraTarget> cameraTarget, bool applyDefaultAngle);
    void DeInit(bool resetSoulChange);
    bool IsInited() const noexcept { return m_isInited; }
    void Tick() override;
    void LateTick() override;
    /// Also resets the pitch to its default.
    void SetTransform(const engine::SceneObject& objectFrom) override;

    void ApplyDefaultAngle();
    void RelocateInstantly();
    void SetTargetPlayer(base::Ref<ICameraTarget> cameraTarget);
    /// Plays a zoom, and switches to another character during it.
    void ChangeSoul(CharacterHuman& target);
    /// Plays the same zoom, but doesn't switch.
    void SetChangeSoulZoom();
    /// Turns towards the point, and `angle` degrees further.
    void ChangeLookPoint(Vector3f point, float angle);
    /// Looks further down, which also moves the camera up and away from the target. Does nothing if it would look
    /// straight down or up.
    void ChangeDirectionByZoom(float degrees);
    // These have no effect at the moment: nothing reads the speed.
    void SetRotationSpeed(float speed) noexcept { m_rotationSpeed = speed; }
    void ResetRotationSpeed() noexcept { m_rotationSpeed = 1; }
    static void Log(std::string_view message);

    /// Calls are counted: each one that disables the input needs one that enables it again.
    void SetInputEnabled(bool isEnabled) noexcept { m_disableCounter += isEnabled ? -1 : 1; }
    bool InputEnabled() const;

    const base::Ref<ICameraTarget>& CameraTarget() const noexcept { return m_cameraTarget; }
    engine::Handle<ICharacterView> RenderPlayer() const;
    bool IsRendererValid() const { return bool(RenderPlayer()); }
    bool IsCoreValid() const { return m_cameraTarget && m_cameraTarget->IsRegistered(); }
    Vector3f CurrentViewPoint() const noexcept { return m_currentViewPoint; }
    float CurrentAngle() const noexcept { return m_currentAngle; }
    CharacterMode Mode() const noexcept { return m_mode; }
    const BXList<engine::Handle<ICharacterView>>& FightingCharacters() const noexcept { return m_fightingCharacters; }
    RECORD(IntellectualCameraController)

private:
    // Steps of a frame.
    void UpdateActualPosition();
    void UpdateFightingCharacters();
    void DetectCollisions(); // hides what blocks the view
    void HideBetween(Vector3f position, Vector3f eye);
    void Turn();
    static bool IsBattleDecided();
    bool IsFinalCloseUp() const;
    void FindFinalTarget();
    float OpennessFrom(Vector3f toCamera) const;
    float AngleToBestView() const;
    Vector2f TurnAfterBattle();
    void UpdateCloseUp();
    void MoveViewPoint();
    void LimitPitch();
    void UpdateDeviation();
    Vector3f LimitByTerrain(Vector3f cameraPosition, float distance) const;
    void TickSoulChange();

    void PlaceBehindTarget(float pitch);
    void EndSoulChange();
    void OnCharacterDeregister(CharacterHuman& character);

    // Set by designers.
    engine::Handle<engine::Camera> m_camera;
    Vector3f m_viewPointOffset{0, 1, 0}; // from the target's feet
    float m_defaultAngle = 30;
    engine::Curve m_viewPointDistanceByDegrees; // by pitch; the ends of this curve limit the pitch
    float m_viewPointSmoothTime = 0.1f;
    engine::Curve m_distanceOffsetLimit; // how far the camera can move back to show enemies, by pitch
    float m_deviationSmoothSpeed = 10;
    float m_collisionOffset = 1;       // distance to the terrain
    engine::LayerMask m_collisionMask; // the terrain: walls don't stop the camera, but are hidden
    float m_cameraSensitivityX = 10, m_cameraSensitivityY = 10;
    float m_rotationSpeedLimit = 30; // degrees per frame
    engine::Curve m_changeSoulFoV;   // factor of the field of view
    float m_baseFoV = 60;

    bool m_isInited = false;
    base::Ref<ICameraTarget> m_cameraTarget;
    engine::Handle<ICameraPostEffects> m_postEffects;
    engine::Handle<FollowCameraInput> m_input;
    int32_t m_disableCounter = 0;
    float m_upBorderAngle = 80, m_downBorderAngle = -10; // the largest and smallest pitch

    Vector3f m_actualPosition; // of the target
    Vector3f m_currentViewPoint, m_viewPointVelocity;
    Vector3f m_direction = Vector3f::forward; // towards the view point
    float m_currentAngle = 0;                 // the pitch in degrees
    float m_smoothedDeviation = 0;            // how far the camera has moved back to show enemies
    float m_distanceFactor = 1;               // factor of the camera's distance
    float m_heightFactor = 1;                 // factor of the view point's height
    std::optional<float> m_angleToBestView;   // remaining degrees, once the battle is decided
    float m_rotationSpeed = 1;
    BXList<engine::Handle<ICharacterView>> m_fightingCharacters;
    CharacterMode m_mode = CharacterMode::Normal;
    std::array<engine::RayHit, 50> m_raycastHits;

    bool m_changeSoul = false; // true while the zoom runs
    float m_changeSoulCurrentTime = 0;
    float m_changeSoulSwithTargetTime = 0; // when the zoom reaches this time, the camera follows the other character
    base::Ref<ICameraTarget> m_changeSoulCameraTarget;
    ViewSubscriptions m_subscriptions;
};
