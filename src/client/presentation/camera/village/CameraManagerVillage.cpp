/*
 * Loads the village's cameras, keeps one of them active, and feeds it input and time each frame. A
 * loaded camera is initialised and then stays inactive until SetMainCamera switches to it. Tick
 * passes the input to the enabled behaviours of the main camera, advances its blur, and decides
 * whether the camera must redraw. Two counters gate this work: one for callers that have disabled
 * the input, one for screens that cover the village. All cameras share one CameraInput, so touches
 * are ended and started again around each switch.
 */
#include "client/presentation/camera/village/CameraManagerVillage.h"

#include "app/assets/AssetProvider.h"
#include "app/sound/SoundManager.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "base/Unhandled.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/routine/Time.h"
#include "logging/AotLog.h"

using Aldermoor::Logging::AotLog;
using Duskel::Async::Task;

DESCRIBE(CameraManagerVillage, Base<engine::Component>, EventMainCameraChanged, EventMoveLookPointStateChanged,
         m_cameraNames)

static const std::string CamerasFolder = "templates/cameras/";

Task<> CameraManagerVillage::InitAsync() {
    // Loads one after another, so the order of m_cameras follows that of m_cameraNames.
    for (const std::string& name : m_cameraNames) co_await LoadCameraAsync(name);
    m_boardLocks.Track(Method<&CameraManagerVillage::SetInputEnabled>(this));
    // Comes last, so that the object is registered as IVillageCamera only when its cameras are
    // loaded. DisposeAsync takes the registration back first.
    m_registered.emplace(*this);
}

Task<> CameraManagerVillage::DisposeAsync() {
    m_registered.reset();
    m_boardLocks.End();
    StopAllRoutines();
    for (const std::string& name : m_cameras.Keys()) UnloadCamera(name);
    return {};
}

// ---- Cameras

Task<CameraManagerVillage::Camera> CameraManagerVillage::LoadCameraAsync(std::string cameraName) {
    // The name is a by-value parameter because this coroutine can outlive the caller's string
    // while it waits for the asset.
    co_return InitCamera(*co_await AssetProvider::Instance().LoadSceneObjectAsync(CamerasFolder + cameraName),
                         cameraName);
}
CameraManagerVillage::Camera CameraManagerVillage::LoadCamera(const std::string& cameraName) {
    return InitCamera(*AssetProvider::Instance().LoadSceneObject(CamerasFolder + cameraName), cameraName);
}

CameraManagerVillage::Camera CameraManagerVillage::InitCamera(engine::SceneObject& cameraSceneObject,
                                                              const std::string& cameraName) {
    cameraSceneObject.SetName(std::string(StringExt::DeleteSuffix(cameraSceneObject.Name(), "(Clone)")));
    LoadedCamera& loaded =
        m_cameras.Add(cameraName, {cameraSceneObject.GetInChildren<engine::Camera>(engine::Inactive::Included)});
    // The behaviours look for their camera and read its position, so this needs the loaded
    // template, but not an active one: the searches include inactive objects.
    InitCameraBehaviours(loaded);
    RootOf(cameraSceneObject).SetActive(false);
    if (const auto effects = loaded.Camera->GetObject().Get<CameraInteriorPostEffects>()) effects->Init();
    return loaded.Camera;
}

void CameraManagerVillage::InitCameraBehaviours(LoadedCamera& loadedCamera) {
    const engine::SceneObject& root = RootOf(loadedCamera.Camera->GetObject());
    loadedCamera.Behaviours = root.GetAllInChildren<CameraBehaviourBase>(engine::Inactive::Included);
    // Behaviours stays complete, so that shutting down reaches disabled ones too.
    // CurrentBehaviours is the list that Tick uses, and it starts with all of them enabled.
    loadedCamera.CurrentBehaviours = loadedCamera.Behaviours;
    for (const auto& behaviour : loadedCamera.Behaviours) {
        behaviour->Init(m_input);
        if (const auto mover = engine::As<CameraMoveLookPointBehaviour>(behaviour))
            mover->EventMoveLookPointStateChanged +=
                ViewMethod<&CameraManagerVillage::OnMoveLookPointStateChanged>(this);
    }
}
void CameraManagerVillage::DeInitCameraBehaviours(LoadedCamera& loadedCamera) {
    for (const auto& behaviour : loadedCamera.Behaviours) {
        if (const auto mover = engine::As<CameraMoveLookPointBehaviour>(behaviour))
            mover->EventMoveLookPointStateChanged -=
                ViewMethod<&CameraManagerVillage::OnMoveLookPointStateChanged>(this);
        behaviour->DeInit();
    }
}

void CameraManagerVillage::UnloadCamera(const std::string& cameraName) {
    LoadedCamera& loaded = m_cameras[cameraName];
    // Done while the camera still exists, so that the blur, the audio listener and the main camera
    // handle are released before the object is destroyed. Afterwards there is no main camera until
    // SetMainCamera is called.
    if (loaded.Camera == m_mainCamera) DeactivateMainCamera();
    if (loaded.Camera) { // its scene may have been unloaded
        DeInitCameraBehaviours(loaded);
        engine::SceneObject& object = loaded.Camera->GetObject();
        if (const auto effects = object.Get<CameraInteriorPostEffects>()) effects->DeInit();
        engine::Destroy(RootOf(object));
    }
    // Last, because `loaded` refers to this entry.
    m_cameras.Remove(cameraName);
}

// ---- The main camera

/// Attaches the audio listener to the camera's object, or to the sound manager if `camera` is null.
static void MoveAudioListener(const engine::Handle<engine::SceneObject>& camera) {
    if (SoundManager::Inited()) SoundManager::Instance().ChangeMainCamera(camera);
}

void CameraManagerVillage::DeactivateMainCamera() {
    if (m_postEffects) m_postEffects->DisableBlur();
    // The listener leaves the camera's object before that is deactivated.
    MoveAudioListener(nullptr);
    if (m_mainCamera) {
        m_mainCamera->IsStatic = false;
        RootOf(m_mainCamera->GetObject()).SetActive(false);
    }
    m_mainCamera = nullptr;
}

CameraManagerVillage::Camera CameraManagerVillage::SetMainCamera(const std::string& cameraName) {
    const LoadedCamera* loaded = m_cameras.Find(cameraName);
    // A camera that isn't loaded yet is loaded synchronously here, so the call returns only when
    // it is ready.
    return SetMainCamera(loaded ? loaded->Camera : LoadCamera(cameraName));
}
CameraManagerVillage::Camera CameraManagerVillage::SetMainCamera(Camera mainCamera) {
    engine::SceneObject& object = mainCamera->GetObject();
    // Ends the running touches while the old camera is still the main one. CheckTouch below starts
    // them afresh for fingers still on the screen, so a gesture doesn't carry its old start
    // position over to the new camera.
    m_input.ResetInput();
    // Also drops a running camera animation, whose finish callback is then not called.
    StopAllRoutines();
    DeactivateMainCamera();
    m_mainCamera = mainCamera;
    RootOf(object).SetActive(true);
    MoveAudioListener(object);
    m_input.CheckTouch();
    m_postEffects = object.Get<CameraInteriorPostEffects>();
    RequestRedraw(); // its view may still be loading
    // Raised when the switch is complete, so listeners that ask for the main camera get the new
    // one.
    EventMainCameraChanged.SafeInvoke(mainCamera);
    return mainCamera;
}

void CameraManagerVillage::SetCameraDefault(std::string_view cameraName) {
    for (const auto& behaviour : m_cameras[cameraName].Behaviours) {
        // The settings aren't initialised again, since Init would record the camera's present
        // position as its initial one. The other behaviours are restarted instead.
        if (const auto settings = engine::As<CameraSettingsBehaviour>(behaviour)) {
            settings->SetDefault();
        } else {
            behaviour->DeInit();
            behaviour->Init(m_input);
        }
    }
}

const CameraManagerVillage::Behaviours& CameraManagerVillage::MainBehaviours() const {
    // Lets callers loop without a check when there is no main camera.
    static const Behaviours none;
    for (const auto& [name, loaded] : m_cameras)
        if (loaded.Camera == m_mainCamera) return loaded.CurrentBehaviours;
    return none;
}

void CameraManagerVillage::Tick() {
    base::Unhandled::RunVisual([this] { TickMainCamera(); });
    m_redrawTime -= engine::Time::RealFrameTime();
    // The image is kept only if a screen covers the village and the redraw time has run out. After
    // RequestRedraw, a covered village is therefore redrawn for 3 more seconds, while an uncovered
    // one is never static.
    if (m_mainCamera) m_mainCamera->IsStatic = m_postEffectsCounter > 0 && m_redrawTime <= 0;
}
void CameraManagerVillage::TickMainCamera() {
    if (IsCameraInputActive()) {
        m_input.Tick();
        // The list is fetched again in each pass and read by index, because a behaviour's
        // listeners may change it or switch the main camera, which would invalidate an iterator.
        for (int32_t i = 0; i < MainBehaviours().Count(); i++) { // listeners may disable behaviours
            const auto behaviour = MainBehaviours()[i];
            behaviour->Tick();
        }
    }
    // Outside the input check, so that the blur also fades while a screen has disabled the input.
    if (m_postEffects) m_postEffects->Tick();
}

// ---- Input

void CameraManagerVillage::DisableCameraInput() {
    AotLog::Debug("DisableCameraInput from {0} to {1}", m_inputDisableCount, m_inputDisableCount + 1);
    // Only the step from 0 to 1 ends the touches; later callers just raise the count.
    if (m_inputDisableCount++ == 0) m_input.ResetInput();
}
/// Does nothing if the input isn't disabled, as when a screen closes that was open before the cameras were loaded.
void CameraManagerVillage::EnableCameraInput() {
    if (IsCameraInputActive()) return;
    AotLog::Debug("EnableCameraInput from {0} to {1}", m_inputDisableCount, m_inputDisableCount - 1);
    // After two calls that disable the input, the first call here lowers the count from 2 to 1 and
    // changes nothing else. The second reaches 0 and picks up fingers already on the screen. A
    // held mouse button is picked up by the next Tick.
    if (--m_inputDisableCount == 0) m_input.CheckTouch();
}

// ---- For other code

engine::Handle<CameraMoveLookPointBehaviour> CameraManagerVillage::LookPointBehaviour() const {
    // Searches only the enabled behaviours. While the mover is disabled, or without a main camera,
    // MoveLookPointTo and ZoomCamera do nothing.
    for (const auto& behaviour : MainBehaviours())
        if (const auto mover = engine::As<CameraMoveLookPointBehaviour>(behaviour)) return mover;
    return {};
}
void CameraManagerVillage::MoveLookPointTo(Vector3f targetPos) {
    if (const auto mover = LookPointBehaviour()) mover->MoveLookPoint(targetPos, /*isImmediately*/ false);
}
void CameraManagerVillage::ZoomCamera(float distance) {
    if (const auto mover = LookPointBehaviour()) mover->ZoomCamera(distance, /*isImmediately*/ false);
}
void CameraManagerVillage::OnMoveLookPointStateChanged(CameraMoveLookPointBehaviour& behaviour,
                                                       CameraMoveLookPointBehaviour::State state) {
    EventMoveLookPointStateChanged.SafeInvoke(behaviour, state);
}

void CameraManagerVillage::PlayCameraAnimation(std::string animationName, FinishCallback finishCallback,
                                               ProcessCallback processCallback) {
    StartRoutine(PlayAnimAsync(std::move(animationName), std::move(finishCallback), std::move(processCallback)));
}
engine::Routine<> CameraManagerVillage::PlayAnimAsync(std::string animationName, FinishCallback finishCallback,
                                                      ProcessCallback processCallback) {
    // Needs a main camera. If its object has no Animation, the loop is skipped and the finish
    // callback is called at once.
    const auto animation = m_mainCamera->GetObject().Get<engine::Animation>();
    if (animation) animation->Play(animationName);
    while (animation && animation->IsMoving()) {
        processCallback.SafeInvoke(*animation, animationName);
        co_await engine::NextFrame();
    }
    finishCallback.SafeInvoke();
}

void CameraManagerVillage::SetActivePostEffects(bool isActive) {
    const int32_t previousCount = m_postEffectsCounter;
    // Never drops below zero, so a surplus call with false has no effect on later ones. For the
    // calls true, true, false, false the count goes 1, 2, 1, 0, and only the first and the last
    // get past the next check.
    m_postEffectsCounter = std::max(previousCount + (isActive ? 1 : -1), 0);
    if ((previousCount > 0) == (m_postEffectsCounter > 0)) return;
    // The larger value wins, so a longer time set by RequestRedraw isn't cut short. The default
    // fade of 0.25 seconds fits into the half second; a fade longer than that would need more time
    // here, or the image could stop before the blur is complete.
    m_redrawTime = std::max(m_redrawTime, 0.5f); // until the blur has faded in
    const auto outlines = OutlineManager::Instance();
    if (outlines) isActive ? outlines->PauseAll() : outlines->ResumeAll();
    // The count above is kept even without a main camera; only the fade is left out then.
    const auto effects = m_mainCamera ? m_mainCamera->GetObject().Get<CameraInteriorPostEffects>() : nullptr;
    if (effects) effects->ActivePostEffects(isActive);
}
