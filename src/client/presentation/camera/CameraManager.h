#pragma once

#include "app/effects/EffectManager.h"
#include "client/presentation/camera/BattleCameraSettings.h"
#include "client/presentation/camera/IntellectualCameraController.h"
#include "client/presentation/camera/MessageBoardLocks.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/Singleton.h"
#include "engine/animation/Animation.h"
#include "game/battle/session/BattleController.h"

/// An on-screen button: the finger that presses it doesn't turn the camera.
struct ICameraLock {
    virtual ~ICameraLock() = default;
    virtual int32_t FingerId() const = 0;
    virtual bool Pressed() const = 0;
};

/// Owns all cameras of a battle. One of them is the main camera: it renders the scene and listens to its sounds, and
/// its controller moves it.
///
///     cameras.SetMainCamera(CameraManager::CameraType::Spectator);
///     cameras.SetMainCamera({.CameraType = CameraManager::CameraType::Animated, .StartClip = "gate", .Tag = place});
class CameraManager : public base::Object, public IEffectCamera, public BX::Core::SingletonManual<CameraManager> {
public:
    /// Intellectual is the follow camera. Host isn't used: battle hosts show nothing. With None, the battle is neither
    /// seen nor heard.
    INNER_ENUM(CameraType, int32_t, Intellectual, Spectator, Robbing, Host, Animated = 5, Moving, Free, None = 127)

    /// The contents of one camera template.
    struct CameraInfo : base::Object {
        CameraManager::CameraType CameraType{};
        engine::Handle<engine::SceneObject> CameraHolder; // its root
        engine::Handle<engine::Animation> Animation;
        BXList<engine::Handle<engine::Camera>> Cameras;
        engine::Handle<::CameraController> CameraController;
    };
    struct ActivateCameraInfo {
        std::string CameraHolder; ///< name of a template; overrides the type
        CameraManager::CameraType CameraType{};
        std::string CameraName; ///< one camera of the template; if empty, all of them
        std::string StartClip;
        engine::Handle<engine::SceneObject> Tag; ///< the holder is moved there
        Vector3f TagPos;                         ///< used if there is no Tag, unless it is zero
        Quaternion TagRotation = Quaternion::identity;
        bool CopyTransformFromPrevCamera = false;
    };

    ActionNative<engine::Handle<engine::Camera>> EventMainCameraChanged;
    std::optional<int32_t> StickTouchFingerId; ///< the finger on the movement stick in this frame
    /// Houses, rocks and other objects that the main camera is inside. They add and remove themselves.
    BXList<engine::Handle<engine::ITriggerListener>> CollidedVisibleObjects;
    BXList<engine::Handle<ICameraLock>> CameraLockers; ///< these add and remove themselves, too
    engine::Handle<engine::Camera> MainCamera;
    base::Ref<CameraInfo> MainCameraInfo;

    void Init(BattleController& battleController);
    void DeInit();
    void Tick();
    void LateTick();

    /// Loads the camera template `cameraHolder`, or throws if it doesn't exist. With `useArenaEffects`, sun shafts and
    /// post-processing are those of the arena.
    base::Ref<CameraInfo> LoadCamera(CameraType cameraType, const std::string& cameraHolder, bool useArenaEffects);
    void SetMainCamera(const ActivateCameraInfo& request);
    void SetMainCamera(CameraType cameraType, bool copyTransformFromPrevCamera = false) {
        SetMainCamera({.CameraType = cameraType, .CopyTransformFromPrevCamera = copyTransformFromPrevCamera});
    }
    const engine::Handle<engine::Camera>& GetMainCamera() const noexcept { return MainCamera; }
    /// Null while the battle isn't shown.
    engine::Handle<engine::Camera> WatchingCamera() const { return IsMain(CameraType::None) ? nullptr : MainCamera; }
    bool IsMain(CameraType type) const { return MainCameraInfo && MainCameraInfo->CameraType == type; }
    bool IsCanTick() const;
    const BXList<base::Ref<CameraInfo>>& Cameras() const noexcept { return m_cameras; }
    const engine::Handle<::IntellectualCameraController>& IntellectualCameraController() const noexcept {
        return m_intellectualCameraController;
    }

    void SetTargetCharacter(base::Ref<ICameraTarget> cameraTarget);
    bool IsTargetPlayer(const Character& character) const;
    /// Calls are counted: each one that disables the input needs one that enables it again.
    void EnableInput(bool enable) { m_intellectualCameraController->SetInputEnabled(enable); }
    /// True if the player can move the follow camera.
    bool IsEnabledStateController() const { return m_intellectualCameraController->InputEnabled(); }
    bool IsLockFinger(int32_t fingerId) const;
    /// An estimate: points on the camera's side of the followed character count as invisible, since most of them are
    /// behind the camera.
    bool ObjectIsInvisible(Vector3f objectPos) const;

    std::optional<Vector3f> MainCameraPosition() const override;
    RECORD(CameraManager)

private:
    void ApplyQuality(const CameraInfo& info, bool useArenaEffects) const;
    void ShowPlayerShip(Drakar& ship);
    void MoveAudioListener() const; // moves the listener to the main camera
    void ExitVisibleObjects();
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
