#pragma once

#include "app/effects/EffectManager.h"
#include "client/presentation/camera/BattleCameraSettings.h"
#include "client/presentation/camera/IntellectualCameraController.h"
#include "client/presentation/camera/MessageBoardLocks.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/Singleton.h"
#include "engine/animation/Animation.h"
#include "game/battle/session/BattleController.h"

/// A button on the screen that holds a finger for the camera.
struct ICameraLock {
    virtual ~ICameraLock() = default;
    virtual int32_t FingerId() const = 0;
    virtual bool Pressed() const = 0;
};

/// Has all cameras of a battle. One of them is the main camera: it draws and hears, and its controller moves it.
///
///     cameras.SetMainCamera(CameraManager::CameraType::Spectator);
///     cameras.SetMainCamera({.CameraType = CameraManager::CameraType::Animated, .StartClip = "gate", .Tag = place});
class CameraManager : public base::Object, public IEffectCamera, public BX::Core::SingletonManual<CameraManager> {
public:
    /// With None nobody sees or hears anything.
    INNER_ENUM(CameraType, int32_t, Intellectual, Spectator, Robbing, Host, Animated = 5, Moving, Free, None = 127)

    /// What one template has.
    struct CameraInfo : base::Object {
        CameraManager::CameraType CameraType{};
        engine::Handle<engine::SceneObject> CameraHolder; // its root
        engine::Handle<engine::Animation> Animation;
        BXList<engine::Handle<engine::Camera>> Cameras;
        engine::Handle<::CameraController> CameraController;
    };
    struct ActivateCameraInfo {
        std::string CameraHolder; ///< in place of the type
        CameraManager::CameraType CameraType{};
        std::string CameraName; ///< of one in the template; all without it
        std::string StartClip;
        engine::Handle<engine::SceneObject> Tag; ///< the holder goes there
        Vector3f TagPos;                         ///< or there, unless it is zero
        Quaternion TagRotation = Quaternion::identity;
        bool CopyTransformFromPrevCamera = false;
    };

    ActionNative<engine::Handle<engine::Camera>> EventMainCameraChanged;
    std::optional<int32_t> StickTouchFingerId; ///< the finger that steers in this frame
    /// Houses, rocks and others that the main camera is in. They come and go by themselves.
    BXList<engine::Handle<engine::ITriggerListener>> CollidedVisibleObjects;
    BXList<engine::Handle<ICameraLock>> CameraLockers; ///< the same
    engine::Handle<engine::Camera> MainCamera;
    base::Ref<CameraInfo> MainCameraInfo;

    void Init(BattleController& battleController);
    void DeInit();
    void Tick();
    void LateTick();

    /// Throws when there is no such template.
    base::Ref<CameraInfo> LoadCamera(CameraType cameraType, const std::string& cameraHolder, bool collectEffects);
    void SetMainCamera(const ActivateCameraInfo& request);
    void SetMainCamera(CameraType cameraType, bool copyTransformFromPrevCamera = false) {
        SetMainCamera({.CameraType = cameraType, .CopyTransformFromPrevCamera = copyTransformFromPrevCamera});
    }
    const engine::Handle<engine::Camera>& GetMainCamera() const noexcept { return MainCamera; }
    /// None while nobody sees the battle.
    engine::Handle<engine::Camera> WatchingCamera() const { return IsMain(CameraType::None) ? nullptr : MainCamera; }
    bool IsMain(CameraType type) const { return MainCameraInfo && MainCameraInfo->CameraType == type; }
    bool IsCanTick() const;
    const BXList<base::Ref<CameraInfo>>& Cameras() const noexcept { return m_cameras; }
    const engine::Handle<::IntellectualCameraController>& IntellectualCameraController() const noexcept {
        return m_intellectualCameraController;
    }

    void SetTargetCharacter(base::Ref<ICameraTarget> cameraTarget);
    bool IsTargetPlayer(const Character& character) const;
    /// Counts: whoever has switched it off switches it on again.
    void EnableInput(bool enable) { m_intellectualCameraController->SetInputEnabled(enable); }
    bool IsEnabledStateController() const { return m_intellectualCameraController->InputEnabled(); }
    bool IsLockFinger(int32_t fingerId) const;
    /// Whether the fighter whom the camera follows stands before it.
    bool ObjectIsInvisible(Vector3f objectPos) const;

    std::optional<Vector3f> MainCameraPosition() const override;
    RECORD(CameraManager)

private:
    void ApplyQuality(const CameraInfo& info, bool collectEffects) const;
    void ShowPlayersShip(Drakar& ship);
    void Listen() const; // where the main camera is
    void LeaveThings();
    void ShowFollowed(const CharacterHuman& character);
    void OnCharacterRegistered(ICharacterView& view);
    void OnSoulChanged(base::Ptr<CharacterHuman> from, CharacterHuman& to);

    base::Ref<BattleCameraSettings> _battleCameraSettings;
    base::Ptr<CharacterHuman> m_player;
    engine::Handle<::IntellectualCameraController> m_intellectualCameraController;
    BXList<base::Ref<CameraInfo>> m_cameras;
    EffectManager::Reference m_ashEffect;
    engine::Handle<engine::SceneObject> m_camerasRoot;
    int32_t m_targetCharacterAccountID = -1;
    MessageBoardLocks m_boardLocks;
    ViewSubscriptions m_subscriptions;
    std::optional<BX::Core::Registered<IEffectCamera>> m_registered;
};
