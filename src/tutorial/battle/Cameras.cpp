#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/FlyingCameras.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/camera/village/CameraMoveBehaviour.h"
#include "client/presentation/camera/village/CameraRotateBehaviours.h"
#include "client/presentation/camera/village/CameraZoomBehaviour.h"
#include "tutorial/steps/Bases.h"
#include "ui/locks/TutorialTargets.h"

// Steps that control the camera, in battle and in the village. Steps that act in OnShowing do so immediately, all
// others after their showing time.

// ---- In battle

static CameraManager& BattleCameras() { return BattleRenderer::Instance().CameraManager(); }
/// The camera that follows the player's hero.
static IntellectualCameraController& GetFollowCamera() { return *BattleCameras().IntellectualCameraController(); }
/// Does nothing if the battle is over.
static void ReturnToHero() {
    if (BattleRenderer::TryInstance() && !BattleCameras().IsMain(CameraManager::CameraType::Intellectual))
        BattleCameras().SetMainCamera(CameraManager::CameraType::Intellectual);
}

/// Plays a camera animation and waits until the camera follows the player's hero again.
class CameraAnimationTutorialAction final : public WaitUntilStep {
    void OnShown() override {
        BattleCameras().SetMainCamera(
            {.CameraType = CameraManager::CameraType::Animated, .StartClip = m_clipName, .Tag = m_tag});
    }
    bool IsDone() override { return BattleCameras().IsMain(CameraManager::CameraType::Intellectual); }
    void Release() override { ReturnToHero(); }
    RECORD(CameraAnimationTutorialAction)

private:
    engine::Handle<engine::SceneObject> m_tag; // where the clip is played
    std::string m_clipName;
};
DESCRIBE(CameraAnimationTutorialAction, Base<WaitUntilStep>, m_tag, m_clipName)

/// Moves the camera smoothly to a position, and then instantly back to the hero.
class CameraMovingTutorialAction final : public TutorialAction {
    void OnShown() override {
        const Vector3f from = MainCameraController<IntellectualCameraController>().CurrentViewPoint();
        BattleCameras().SetMainCamera(
            {.CameraType = CameraManager::CameraType::Moving, .Tag = BattleCameras().MainCameraInfo->CameraHolder});
        auto& camera = MainCameraController<MovingCameraController>();
        m_shownSubscriptions.Add(camera.EventFinishMoving, [this] { StartHide(); });
        camera.StartFlying(from, m_finishViewPoint, m_finishViewPointHeight, m_climbHeight, m_downhillHeight);
    }
    void Release() override { ReturnToHero(); }
    RECORD(CameraMovingTutorialAction)

private:
    /// Throws NullReferenceException if another type of camera is active.
    template <class T> static T& MainCameraController() {
        return *engine::As<T>(BattleCameras().MainCameraInfo->CameraController);
    }

    Vector3f m_finishViewPoint;
    float m_finishViewPointHeight = 4, m_climbHeight = 10, m_downhillHeight = 10;
};
DESCRIBE(CameraMovingTutorialAction, Base<TutorialAction>, m_finishViewPoint, m_finishViewPointHeight, m_climbHeight,
         m_downhillHeight)

/// Turns the camera towards a point.
class LookCameraToPointTutorialAction final : public InstantStep {
    void Do() override {
        GetFollowCamera().SetRotationSpeed(m_speed);
        RestoreAtEnd([] {
            if (BattleRenderer::TryInstance()) GetFollowCamera().ResetRotationSpeed();
        });
        GetFollowCamera().ChangeLookPoint(m_point->Position(), m_angle);
    }
    RECORD(LookCameraToPointTutorialAction)

private:
    engine::Handle<engine::SceneObject> m_point;
    float m_angle = 0; // degrees to turn past the point
    float m_speed = 1; // the camera stores it, but doesn't use it
};
DESCRIBE(LookCameraToPointTutorialAction, Base<InstantStep>, m_point, m_angle, m_speed)

class ResetCameraRotationSpeedTutorialAction final : public InstantStep {
    void Do() override { GetFollowCamera().ResetRotationSpeed(); }
    RECORD(ResetCameraRotationSpeedTutorialAction)
};
DESCRIBE(ResetCameraRotationSpeedTutorialAction, Base<InstantStep>)

/// Waits until the player has turned the camera to the point, regardless of the height.
class LookToPointTutorialAction final : public WaitUntilStep {
    bool IsDone() override {
        const Vector3f position = BattleCameras().MainCamera->WorldToViewport(m_point->Position());
        const float deviation = position.X - 0.5f;
        return position.Z > 0 && deviation * deviation < m_sqrInaccuracy;
    }
    RECORD(LookToPointTutorialAction)

private:
    engine::Handle<engine::SceneObject> m_point;
    float m_sqrInaccuracy = 0.01f; // the square of a fraction of the picture's width
};
DESCRIBE(LookToPointTutorialAction, Base<WaitUntilStep>, m_point, m_sqrInaccuracy)

class SetMainCameraTutorialAction final : public InstantStep {
    void OnShowing() override {
        BattleCameras().SetMainCamera(m_cameraType);
        RestoreAtEnd(ReturnToHero);
    }
    RECORD(SetMainCameraTutorialAction)

private:
    CameraManager::CameraType m_cameraType = CameraManager::CameraType::None;
};
DESCRIBE(SetMainCameraTutorialAction, Base<InstantStep>, m_cameraType)

// ---- In the village

/// Moves the camera, and waits until it stops.
class VillageCameraStep : public TutorialAction {
public:
    RECORD(VillageCameraStep)

protected:
    virtual void Move(CameraManagerVillage& cameras) = 0;

private:
    void OnShown() override {
        using State = CameraMoveLookPointBehaviour::State;
        m_shownSubscriptions.Add(CameraManagerVillage::Instance().EventMoveLookPointStateChanged,
                                 [this](CameraMoveLookPointBehaviour&, State state) {
                                     if (state == State::Idle) StartHide();
                                 });
        Move(CameraManagerVillage::Instance());
    }
};
DESCRIBE(VillageCameraStep, Base<TutorialAction>)

class MoveVillageCameraTutorialAction final : public VillageCameraStep {
    void Move(CameraManagerVillage& cameras) override {
        cameras.MoveLookPointTo(TutorialKeyTracker::Find<TutorialMarkerTarget>(m_uniqueKey).Tag()->Position());
    }
    RECORD(MoveVillageCameraTutorialAction)

private:
    std::string m_uniqueKey;
};
DESCRIBE(MoveVillageCameraTutorialAction, Base<VillageCameraStep>, m_uniqueKey)

class ZoomVillageCameraTutorialAction final : public VillageCameraStep {
    void Move(CameraManagerVillage& cameras) override { cameras.ZoomCamera(m_distance); }
    RECORD(ZoomVillageCameraTutorialAction)

private:
    float m_distance = 1;
};
DESCRIBE(ZoomVillageCameraTutorialAction, Base<VillageCameraStep>, m_distance)

/// Returns the camera to its initial position.
class SetDefaultVillageCameraTutorialAction final : public InstantStep {
    void OnShowing() override { CameraManagerVillage::Instance().SetCameraDefault(m_cameraName); }
    RECORD(SetDefaultVillageCameraTutorialAction)

private:
    std::string m_cameraName;
};
DESCRIBE(SetDefaultVillageCameraTutorialAction, Base<InstantStep>, m_cameraName)

/// Sets whether the player can move, zoom and turn the camera. Everything is enabled again at the end of the
/// tutorial screen.
class SetVillageCameraStateTutorialAction final : public InstantStep {
    void Do() override {
        Set<CameraMoveBehaviour>(m_moveEnabled);
        Set<CameraZoomBehaviour>(m_zoomEnabled);
        Set<CameraRotateByMouseBehaviour>(m_rotateEnabled);
        Set<CameraRotateByTouchBehaviour>(m_rotateEnabled);
    }
    template <class T> void Set(bool isEnabled) const {
        auto& cameras = CameraManagerVillage::Instance();
        if (isEnabled) return cameras.EnableCameraBehaviour<T>(m_cameraName);
        cameras.DisableCameraBehaviour<T>(m_cameraName);
        RestoreAtEnd([camera = m_cameraName] {
            if (CameraManagerVillage::Inited()) CameraManagerVillage::Instance().EnableCameraBehaviour<T>(camera);
        });
    }
    RECORD(SetVillageCameraStateTutorialAction)

private:
    bool m_moveEnabled = true, m_zoomEnabled = true, m_rotateEnabled = true;
    std::string m_cameraName = "camera_village";
};
DESCRIBE(SetVillageCameraStateTutorialAction, Base<InstantStep>, m_moveEnabled, m_zoomEnabled, m_rotateEnabled,
         m_cameraName)
