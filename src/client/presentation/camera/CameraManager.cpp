/*
 * Loads the camera templates of a battle under one root and decides which of them shows it. Init
 * starts with the overview camera, or the host's, and subscribes to ships, characters and soul
 * changes. When a followed character appears or changes, the view passes to the follow camera or
 * to the robbery. Requests to switch end in SetMainCamera, which sets the main camera and its
 * info, moves the audio listener and raises the event. Tick and LateTick then drive the controller
 * of the main camera and return to the follow camera when a clip or a robbery view ends. Init must
 * run first, because the follow controller is used without a check.
 */
#include "client/presentation/camera/CameraManager.h"

#include "app/assets/AssetProvider.h"
#include "app/sound/SoundManager.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "engine/physics/Collider.h"
#include "engine/render/PictureEffect.h"
#include "engine/scene/Scene.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/world/Drakar.h"

using BX::Core::SingletonManual;

DESCRIBE(CameraController, Base<engine::Component>)
DESCRIBE(BattleCameraSettings::ArenaSpecificSettings, Profile, SunColor, SunThreshold)
DESCRIBE(BattleCameraSettings::ArenaPostProcessProfile, ArenaType, Settings)
DESCRIBE(BattleCameraSettings, Base<engine::Asset>, _defaultSettings, _arenaProfiles)
DESCRIBE(CameraManager, _battleCameraSettings)

void CameraController::SetTransform(const engine::SceneObject& objectFrom) {
    GetObject().SetPosition(objectFrom.Position());
    GetObject().SetRotation(objectFrom.Rotation());
}

const BattleCameraSettings::ArenaSpecificSettings& BattleCameraSettings::FindProfile(ArenaType arenaType) const {
    // The first entry for the arena wins if there are several; an arena without an entry gets the
    // default settings.
    const auto found = std::ranges::find(_arenaProfiles, arenaType, &ArenaPostProcessProfile::ArenaType);
    return found != _arenaProfiles.end() ? found->Settings : _defaultSettings;
}

// ---- The cameras of a battle

void CameraManager::Init(BattleController& battleController) {
    m_camerasRoot = engine::Scene::Create("CamerasRoot");
    m_registered.emplace(*this);

    const auto follow = LoadCamera(CameraType::Intellectual, "camera_intellectual", /*useArenaEffects*/ true);
    m_intellectualCameraController = engine::As<::IntellectualCameraController>(follow->CameraController);
    m_intellectualCameraController->Manager = this;
    if (EffectManager::Inited()) {
        EffectManager& effects = EffectManager::Instance();
        m_ashEffect = effects.PlayEffect(effects.GetEffectId("arena_ash"), follow->CameraHolder, m_ashEffect);
    }
    // Only the follow camera gets these distances; ApplyQuality has already set the far plane and
    // depths of each loaded camera.
    if (const auto quality = SingletonManual<ICameraQuality>::Instance())
        for (const auto& camera : follow->Cameras) camera->LayerDistances = quality->GetCameraLayerDistances();

    // The lower-case name of the arena is part of the template's name, so each arena that is
    // played needs its own overview template, or loading fails here.
    const std::string arena = base::ToLower(base::EnumText(GameProgram().Session()->ArenaType()));
    LoadCamera(CameraType::Spectator, "camera_battle_spectator_" + arena, /*useArenaEffects*/ true);
    LoadCamera(CameraType::Robbing, "camera_robbing", /*useArenaEffects*/ true);
    LoadCamera(CameraType::Animated, "camera_animated", /*useArenaEffects*/ true);
    LoadCamera(CameraType::Moving, "camera_moving", /*useArenaEffects*/ true);
    LoadCamera(CameraType::Free, "camera_free", /*useArenaEffects*/ true);
    // This entry has no holder and no cameras. Choosing None therefore matches it, deactivates the
    // holders of all others and leaves MainCamera null.
    m_cameras.Add(base::Make<CameraInfo>());
    m_cameras[m_cameras.Count() - 1]->CameraType = CameraType::None;
    // Of the host's template, only the camera named "Main Camera" stays in the list, so
    // SetMainCamera can't choose or switch any other.
    if (GameProgram().IsHost())
        LoadCamera(CameraType::Host, "camera_host", /*useArenaEffects*/ false)
            ->Cameras.RemoveAll([](const auto& camera) { return camera->GetObject().Name() != "Main Camera"; });
    // Must come before the characters are handled below: if the followed one is already there, its
    // camera replaces this first view.
    SetMainCamera(GameProgram().IsHost() ? CameraType::Host : CameraType::Spectator);
    DrakarManager& ships = *battleController.DrakarManager; // in battles with other players they are added later
    // Ships that already exist raise no further event, so they are handled here and later ones
    // through the subscription.
    for (const auto& ship : ships.Objects) ShowPlayerShip(*ship);
    m_subscriptions.Add(ships.EventObjectRegistered, Method<&CameraManager::ShowPlayerShip>(this));

    if (const auto stage = SingletonManual<ICameraStage>::Instance()) {
        for (int32_t i = 0; i < stage->Characters().Count(); i++) OnCharacterRegistered(*stage->Characters()[i]);
        m_subscriptions.Add(stage->EventCharacterRegistered, Method<&CameraManager::OnCharacterRegistered>(this));
    }
    m_subscriptions.Add(battleController.ChangeSoulController->EventSoulChanged,
                        Method<&CameraManager::OnSoulChanged>(this));
    // EnableInput goes straight to the follow controller, so tracking may start only once that
    // camera is loaded.
    m_boardLocks.Track(Method<&CameraManager::EnableInput>(this));
}

void CameraManager::DeInit() {
    if (m_ashEffect && m_ashEffect->IsValid()) m_ashEffect->Unlink();
    // The controller sits on a holder below the root, so it is shut down while that object still
    // exists.
    if (m_intellectualCameraController && m_intellectualCameraController->IsInited())
        m_intellectualCameraController->DeInit(/*resetSoulChange*/ true);
    m_subscriptions.Clear();
    m_boardLocks.End();
    // Cleared before the listener is moved, so that the listener is taken off the camera before
    // the root and its cameras are destroyed.
    MainCamera = nullptr;
    MainCameraInfo = nullptr;
    MoveAudioListener();
    m_registered.reset();
    if (m_camerasRoot) {
        // Effects such as the ash hang below the camera holders. They are stopped first, since
        // destroying the root takes its children with it.
        if (EffectManager::Inited()) EffectManager::Instance().StopAllChildEffects(*m_camerasRoot);
        engine::Destroy(*m_camerasRoot);
    }
    m_cameras.Clear();
    m_player = nullptr;
    m_targetCharacterAccountID = -1;
}

base::Ref<CameraManager::CameraInfo> CameraManager::LoadCamera(CameraType cameraType, const std::string& cameraHolder,
                                                               bool useArenaEffects) {
    const auto holder = BX::Core::Engine::AssetProvider::Instance().LoadSceneObject(
        "templates/cameras/" + cameraHolder, {.FailActionType = ::FailActionType::Crash});
    // SetMainCamera compares ActivateCameraInfo::CameraHolder with this name, so it has to be
    // exactly the template's name.
    holder->SetName(cameraHolder);
    holder->SetParent(m_camerasRoot);
    const auto info = base::Make<CameraInfo>();
    info->CameraType = cameraType;
    info->CameraHolder = holder;
    info->Animation = holder->Get<engine::Animation>();
    // Inactive cameras are included because SetMainCamera switches single cameras on and off later
    // and can only reach those in this list.
    info->Cameras = holder->GetAllInChildren<engine::Camera>(engine::Inactive::Included);
    info->CameraController = holder->Get<::CameraController>();
    ApplyQuality(*info, useArenaEffects);
    m_cameras.Add(info);
    return info;
}

/// In modes with burning ships, the overview camera (Spectator) may stand before one team's ships. If the player's ship
/// is on the other side, the camera moves there: both shores look the same.
void CameraManager::ShowPlayerShip(Drakar& ship) {
    const bool canBurn =
        HasAnyFlag(GameProgram().BattleSettings()->WinCondition, ZR_Core::WinCondition::AllDrakkarsDead);
    // Only the ship of the session's own account moves the camera; the ships of others are
    // ignored.
    if (!canBurn || ship.AccountID != GameProgram().Session()->AccountID()) return;
    for (const auto& info : m_cameras) {
        if (info->CameraType != CameraType::Spectator) continue;
        engine::SceneObject& holder = *info->CameraHolder;
        const Vector3f position = holder.Position(), angles = holder.EulerAngles();
        // A product below zero means opposite sides of X = 0. With the camera at X = -30 and the
        // ship at 12 it is -360, so the camera moves to 30. A second call then gets 360 and
        // changes nothing, so repeated calls are harmless.
        if (position.X * ship.Position().X >= 0) continue;
        holder.SetPosition({-position.X, position.Y, position.Z});
        // Mirroring across the plane X = 0 keeps the rotation about X and reverses those about Y
        // and Z: angles of (20, 90, 0) become (20, -90, 0).
        holder.SetEulerAngles({angles.X, -angles.Y, -angles.Z});
    }
}

void CameraManager::ApplyQuality(const CameraInfo& info, bool useArenaEffects) const {
    const auto quality = SingletonManual<ICameraQuality>::Instance();
    // Without a settings asset, the defaults of the struct apply: its sun colours and no
    // post-processing profile.
    const auto arena = _battleCameraSettings ? _battleCameraSettings->FindProfile(GameProgram().Session()->ArenaType())
                                             : BattleCameraSettings::ArenaSpecificSettings();
    for (const auto& camera : info.Cameras) {
        if (quality) {
            camera->FarPlane = quality->FarClipPlane();
            camera->HasDepths = quality->HasDepths();
        }
        // Far plane and depths are set for every camera of the template, but the arena's look only
        // on request; the host's camera goes without it.
        if (!useArenaEffects) continue;
        if (const auto shafts =
                camera->GetObject().GetInChildren<engine::SunShaftsEffect>(engine::Inactive::Included)) {
            shafts->Color = arena.SunColor;
            shafts->Threshold = arena.SunThreshold;
        }
        if (const auto postProcessing =
                camera->GetObject().GetInChildren<engine::PostProcessing>(engine::Inactive::Included))
            postProcessing->Profile = arena.Profile;
    }
}

static void MoveHolder(engine::SceneObject& holder, const CameraManager::ActivateCameraInfo& request) {
    // A Tag wins over TagPos. A TagPos of practically zero length counts as not given, and
    // TagRotation is then ignored too, so the holder stays where it is. To place a camera at the
    // origin, pass a Tag.
    if (request.Tag) {
        holder.SetPosition(request.Tag->Position());
        holder.SetRotation(request.Tag->Rotation());
    } else if (request.TagPos.magnitude() >= 1e-6f) {
        holder.SetPosition(request.TagPos);
        holder.SetRotation(request.TagRotation);
    }
}

/// Plays the clip from the start. Without a name, the default clip continues.
static void PlayClip(engine::Animation& animation, const std::string& clip) {
    if (clip.empty()) {
        if (!animation.IsPlaying()) animation.Play();
        return;
    }
    // Rewinding makes a clip that is requested again while it plays start over instead of carrying
    // on.
    animation.Rewind(clip);
    animation.Play(clip);
}

void CameraManager::SetMainCamera(const ActivateCameraInfo& request) {
    // Taken before MainCamera is cleared below. It is the object of the camera itself, not its
    // holder, so the new controller starts from the actual viewpoint.
    const engine::Handle<engine::SceneObject> previous =
        request.CopyTransformFromPrevCamera && MainCamera ? &MainCamera->GetObject() : nullptr;
    // Objects around the old camera are released only if the type or the named camera changes;
    // asking again for the same view keeps them. It has to happen here, because ExitVisibleObjects
    // reads the old MainCameraInfo.
    if (MainCameraInfo &&
        (MainCameraInfo->CameraType != request.CameraType ||
         (!request.CameraName.empty() && MainCamera && MainCamera->GetObject().Name() != request.CameraName)))
        ExitVisibleObjects();

    MainCamera = nullptr;
    MainCameraInfo = nullptr;
    // The loop doesn't stop at a match, since every other holder has to be deactivated. If several
    // entries match, the last one becomes MainCameraInfo.
    for (const auto& info : m_cameras) {
        const auto& holder = info->CameraHolder;
        const bool matches = request.CameraHolder.empty() ? info->CameraType == request.CameraType
                                                          : holder && holder->Name() == request.CameraHolder;
        if (holder) holder->SetActive(matches);
        if (!matches) continue;
        MainCameraInfo = info;
        if (previous && info->CameraController) info->CameraController->SetTransform(*previous);
        for (const auto& camera : info->Cameras) {
            const bool isOn = request.CameraName.empty() || camera->GetObject().Name() == request.CameraName;
            camera->GetObject().SetActive(isOn);
            camera->SetOn(isOn);
            // Without a CameraName all cameras of the template are on, and the last in the list
            // becomes the main one.
            if (isOn) MainCamera = camera;
        }
    }
    // Comes before the early return, so that the listener also leaves the old camera when no entry
    // matched.
    MoveAudioListener();

    if (!MainCameraInfo) return;
    // Runs after SetTransform, so a Tag or TagPos overrides the transform copied from the previous
    // camera.
    if (const auto& holder = MainCameraInfo->CameraHolder) MoveHolder(*holder, request);
    if (const auto& animation = MainCameraInfo->Animation) PlayClip(*animation, request.StartClip);
    // Listeners must accept a null camera: None has an entry, so the event is raised for it. A
    // request that matches nothing raises no event.
    EventMainCameraChanged.SafeInvoke(MainCamera);
}

void CameraManager::MoveAudioListener() const {
    if (SoundManager::Inited())
        SoundManager::Instance().ChangeMainCamera(MainCamera ? &MainCamera->GetObject() : nullptr);
}

void CameraManager::ExitVisibleObjects() {
    const auto& holder = MainCameraInfo->CameraHolder;
    const auto collider = holder ? holder->GetInChildren<engine::Collider>() : nullptr;
    // A camera without a collider can't have entered an object's trigger, so there is nothing to
    // leave.
    if (!collider) return;
    const auto objects = CollidedVisibleObjects; // a copy: they remove themselves from the list
    for (int32_t i = objects.Count() - 1; i >= 0; i--)
        if (objects[i]) objects[i]->OnTriggerExit(*collider);
}

std::optional<Vector3f> CameraManager::MainCameraPosition() const {
    if (!MainCamera) return {};
    return MainCamera->GetObject().Position();
}

// ---- Each frame

bool CameraManager::IsCanTick() const {
    // With None or after the end of the battle the controllers stand still, and the last view
    // stays as it is.
    return MainCameraInfo && !IsMain(CameraType::None) &&
           GameProgram().Session()->SessionState() != BattleSessionState::BattleFinished;
}

void CameraManager::Tick() {
    if (!IsCanTick()) return;
    if (const auto& controller = MainCameraInfo->CameraController) controller->Tick();
    if (!IsMain(CameraType::Robbing)) return;
    const auto input = MainManager::Inited() ? MainManager::Instance()->InputController() : nullptr;
    // A click or tap returns to the follow camera. Replays return at once.
    if (GameProgram().IsReplay() || (input && input->NeedChangeCamera()))
        SetMainCamera(CameraType::Intellectual, /*copyTransformFromPrevCamera*/ true);
}

void CameraManager::LateTick() {
    // When the clip of another camera ends, the follow camera takes over. Its own clips only fade the flash that a hit
    // causes at the picture's edges.
    const bool isFollowing = IsMain(CameraType::Intellectual);
    // Checked before IsCanTick, so a finished clip hands over even when the controllers no longer
    // tick. Templates without an animation, or with one that still plays, are left alone. After
    // the switch, the follow controller gets its LateTick in this same call.
    if (!isFollowing && MainCameraInfo && MainCameraInfo->Animation && !MainCameraInfo->Animation->IsPlaying())
        SetMainCamera(CameraType::Intellectual);
    if (!IsCanTick()) return;
    if (const auto& controller = MainCameraInfo->CameraController) controller->LateTick();
    if (IsMain(CameraType::Robbing)) m_intellectualCameraController->LateTick(); // it takes over after the robbery
    // Holds for one frame only: the code that handles the stick has to set it again in each frame
    // in which a finger is on it.
    StickTouchFingerId.reset();
}

// ---- The followed character

bool CameraManager::IsTargetPlayer(const Character& character) const {
    if (GameProgram().IsReplay())
        return character.IsPlayer() && character.AccountID() == GameProgram().Session()->AccountID();
    // The second case covers a followed player who isn't the local one: once account 42 is the
    // target, a new character of account 42 is followed as well.
    return character.IsLocalPlayer() || (character.IsPlayer() && character.AccountID() == m_targetCharacterAccountID);
}

void CameraManager::SetTargetCharacter(base::Ref<ICameraTarget> cameraTarget) {
    auto& follow = *m_intellectualCameraController;
    // A controller that still follows someone is shut down before it gets a new target.
    if (follow.IsInited()) follow.DeInit(/*resetSoulChange*/ true);
    follow.Init(cameraTarget, /*applyDefaultAngle*/ true);
    m_targetCharacterAccountID = cameraTarget->AccountID();
    // A robbery in progress is shown at once. A target that reports one must therefore have a
    // CharacterHuman, which is dereferenced here.
    if (cameraTarget->StateIsRobbing()) {
        ShowFollowed(*cameraTarget->CharacterHuman());
    } else {
        SetMainCamera(CameraType::Intellectual);
        follow.RelocateInstantly();
    }
}

void CameraManager::ShowFollowed(const CharacterHuman& character) {
    const auto stage = SingletonManual<ICameraStage>::Instance();
    // Without a stage nobody can run the robbery view, so the follow camera is used even then.
    if (character.StateIsRobbing() && stage)
        stage->RunCameraRobbing(character);
    else
        SetMainCamera(CameraType::Intellectual);
}

void CameraManager::OnCharacterRegistered(ICharacterView& view) {
    CharacterHuman& character = view.Character();
    if (!character.IsRegistered() || !IsTargetPlayer(character)) return;
    m_player = &character;
    SetTargetCharacter(base::Make<HumanCharacterCameraTarget>(character));
}

void CameraManager::OnSoulChanged(base::Ptr<CharacterHuman> from, CharacterHuman& to) {
    if (!IsTargetPlayer(to)) return;
    m_player = &to;
    // A controller that is already running changes over to the new character; only one without a
    // target is initialised from scratch, with the default angle.
    if (m_intellectualCameraController->IsInited())
        m_intellectualCameraController->ChangeSoul(to);
    else
        m_intellectualCameraController->Init(base::Make<HumanCharacterCameraTarget>(to), /*applyDefaultAngle*/ true);
    m_targetCharacterAccountID = to.AccountID();
    ShowFollowed(to);
}

bool CameraManager::ObjectIsInvisible(Vector3f objectPos) const {
    if (!m_player || !MainCamera) return false;
    // Heights are ignored, so the camera's tilt doesn't matter. With the player at the origin and
    // the camera looking along +Z, an object at Z = -5 gives an offset of 5 along +Z and an angle
    // of 0: invisible. At Z = 5 the angle is 180, and at Z = -1.5 the object is too near: both
    // count as visible.
    Vector3f offset = m_player->Position() - objectPos, ahead = MainCamera->GetObject().Forward();
    offset.Y = ahead.Y = 0;
    // True if the object is on the camera's side of the player, and so probably behind the camera.
    return offset.magnitude() > 2 && Vector3f::Angle(offset, ahead) < 45;
}

// ---- The player's input

bool CameraManager::IsLockFinger(int32_t fingerId) const {
    // The first lock that has this finger decides, even if it isn't pressed; later ones aren't
    // asked. Empty handles are skipped.
    for (const auto& lock : CameraLockers)
        if (lock && lock->FingerId() == fingerId) return lock->Pressed();
    return false;
}
