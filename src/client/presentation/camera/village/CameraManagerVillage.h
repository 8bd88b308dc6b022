#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "client/presentation/camera/MessageBoardLocks.h"
#include "client/presentation/camera/village/CameraInteriorPostEffects.h"
#include "client/presentation/camera/village/CameraMoveLookPointBehaviour.h"
#include "core/utils/ITickable.h"
#include "engine/animation/Animation.h"
#include "ui/manager/UIServices.h"

/// Owns all cameras of the village, by the names of their templates in "templates/cameras/". One of them is the main
/// camera: it renders the village, listens to its sounds, and responds to the player's input.
///
///     auto& cameras = CameraManagerVillage::Instance();
///     cameras.SetMainCamera("camera_village");
///     cameras.DisableCameraInput(); // needs an EnableCameraInput() later
class CameraManagerVillage final : public BX::Core::Engine::SingletonSceneObjectManual<CameraManagerVillage>,
                                   public BX::Core::ITickable,
                                   public ZR_Client::UI::IVillageCamera {
public:
    using Camera = engine::Handle<engine::Camera>;
    using Behaviours = BXList<engine::Handle<CameraBehaviourBase>>;
    struct LoadedCamera {
        CameraManagerVillage::Camera Camera;
        CameraManagerVillage::Behaviours Behaviours; ///< all behaviours of its template
        CameraManagerVillage::Behaviours CurrentBehaviours;
    };
    using FinishCallback = BX::Core::Handler<>;
    using ProcessCallback = BX::Core::Handler<engine::Animation&, std::string>;

    ZRAction<Camera> EventMainCameraChanged;
    ActionNative<CameraMoveLookPointBehaviour&, CameraMoveLookPointBehaviour::State> EventMoveLookPointStateChanged;

    // ---- Cameras

    /// The cameras in the order in which they were loaded.
    const BXDictionary<std::string, LoadedCamera>& Cameras() const noexcept { return m_cameras; }
    Duskel::Async::Task<Camera> LoadCameraAsync(std::string cameraName);
    Camera LoadCamera(const std::string& cameraName);
    void UnloadCamera(const std::string& cameraName);
    /// Throws KeyNotFoundException if the camera isn't loaded, as do the functions below that take its name, except for
    /// SetMainCamera.
    const Camera& GetCamera(std::string_view cameraName) const { return m_cameras[cameraName].Camera; }
    Camera GetMainCamera() const override { return m_mainCamera; }
    /// Loads the camera if necessary.
    Camera SetMainCamera(const std::string& cameraName);
    Camera SetMainCamera(Camera mainCamera);
    /// Moves the camera back to its initial position.
    void SetCameraDefault(std::string_view cameraName);
    template <class T> void DisableCameraBehaviour(std::string_view cameraName) {
        m_cameras[cameraName].CurrentBehaviours.RemoveAll(Is<T>);
    }
    template <class T> void EnableCameraBehaviour(std::string_view cameraName) {
        LoadedCamera& camera = m_cameras[cameraName];
        for (const auto& behaviour : camera.Behaviours.FindAll(Is<T>))
            if (!camera.CurrentBehaviours.Contains(behaviour)) camera.CurrentBehaviours.Add(behaviour);
    }

    // ---- Input. Calls are counted: each one that disables it needs one that enables it again.

    void DisableCameraInput();
    void EnableCameraInput();
    void SetInputEnabled(bool isEnabled) override { isEnabled ? EnableCameraInput() : DisableCameraInput(); }
    /// How many callers have disabled the input.
    int32_t CountEnableCamera() const noexcept { return m_inputDisableCount; }
    bool IsCameraInputActive() const noexcept { return m_inputDisableCount == 0; }
    CameraInput& Input() noexcept { return m_input; }

    // ---- What the main camera does for other code

    void MoveLookPointTo(Vector3f targetPos);
    void ZoomCamera(float distance);
    /// `finishCallback` isn't called if the clip is interrupted, for example by another main camera.
    void PlayCameraAnimation(std::string animationName, FinishCallback finishCallback = nullptr,
                             ProcessCallback processCallback = nullptr);
    void StopCameraAnimation() { StopAllRoutines(); }
    /// Called when a screen starts or stops covering the village. Calls are counted. A covered village is rarely
    /// redrawn: see RequestRedraw.
    void SetActivePostEffects(bool isActive) override;
    /// Called when something in the village looks different. Redraws the village for three seconds even if a screen
    /// covers it, because parts of the village may still be visible.
    static void RequestRedraw() {
        if (Inited()) Instance().m_redrawTime = 3;
    }

    void Tick() override;
    RECORD(CameraManagerVillage)

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;
    Camera InitCamera(engine::SceneObject& cameraSceneObject, const std::string& cameraName);
    void InitCameraBehaviours(LoadedCamera& loadedCamera);
    void DeInitCameraBehaviours(LoadedCamera& loadedCamera);
    void DeactivateMainCamera();
    void TickMainCamera();
    /// The enabled behaviours of the main camera.
    const Behaviours& MainBehaviours() const;
    engine::Handle<CameraMoveLookPointBehaviour> LookPointBehaviour() const;
    engine::Routine<> PlayAnimAsync(std::string animationName, FinishCallback finishCallback,
                                    ProcessCallback processCallback);
    void OnMoveLookPointStateChanged(CameraMoveLookPointBehaviour& behaviour,
                                     CameraMoveLookPointBehaviour::State state);

    template <class T> static bool Is(const engine::Handle<CameraBehaviourBase>& behaviour) {
        return dynamic_cast<const T*>(behaviour.Get());
    }

    BXList<std::string> m_cameraNames; // of the cameras to load at the start

    BXDictionary<std::string, LoadedCamera> m_cameras;
    Camera m_mainCamera;
    CameraInput m_input;
    int32_t m_inputDisableCount = 0;
    engine::Handle<CameraInteriorPostEffects> m_postEffects;
    int32_t m_postEffectsCounter = 0;
    float m_redrawTime = 0; // seconds for which even a covered village is redrawn every frame
    MessageBoardLocks m_boardLocks;
    std::optional<BX::Core::Registered<ZR_Client::UI::IVillageCamera>> m_registered;
};
