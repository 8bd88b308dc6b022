#include "client/presentation/camera/IntellectualCameraController.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/camera/MathCamera.h"
#include "engine/physics/Collider.h"
#include "engine/routine/Time.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/locomotion/CharacterLocomotion.h"
#include "game/characters/locomotion/CharacterModeControllerHumanNormal.h"
#include "logging/Logger.h"

using BX::Core::SingletonManual;

DESCRIBE(IntellectualCameraController, Base<CameraController>, m_camera, m_viewPointOffset, m_defaultAngle,
         m_viewPointDistanceByDegrees, m_viewPointSmoothTime, m_distanceOffsetLimit, m_deviationSmoothSpeed,
         m_collisionOffset, m_collisionMask, m_cameraSensitivityX, m_cameraSensitivityY, m_rotationSpeedLimit,
         m_changeSoulFoV, ChangeSoulSpeed, m_baseFoV)

namespace {

constexpr float Never = std::numeric_limits<float>::infinity();
constexpr float MaxPitch = 89; // beyond it the camera would lose its heading

/// A critically damped spring: gets close to the target in about `time` seconds.
Vector3f SmoothDamp(Vector3f from, Vector3f to, Vector3f& velocity, float time, float seconds) {
    const float omega = 2 / std::max(time, 0.0001f), decay = std::exp(-omega * seconds);
    const Vector3f offset = from - to, change = (velocity + offset * omega) * seconds;
    velocity = (velocity - change * omega) * decay;
    return to + (offset + change) * decay;
}

Vector3f Flat(Vector3f direction) { return Vector3f(direction.X, 0, direction.Z).normalized(); }

/// In portrait format, the view is as wide as on a square display, and taller.
float FieldOfViewOn(const engine::Camera& camera, float fieldOfView) {
    const MathCamera rotated(1 / std::min(camera.Aspect(), 1.0f), fieldOfView);
    return rotated.HorizontalCameraAngle() * 180 / std::numbers::pi_v<float>;
}

}

// ---- The target

void IntellectualCameraController::Init(base::Ref<ICameraTarget> cameraTarget, bool applyDefaultAngle) {
    BX::Core::Engine::InitUtils::ValidateInit(*this);
    m_isInited = true;
    m_cameraTarget = std::move(cameraTarget);
    m_downBorderAngle = m_viewPointDistanceByDegrees.First().Time;
    m_upBorderAngle = m_viewPointDistanceByDegrees.Last().Time;
    m_postEffects = m_camera->GetObject().Get<ICameraPostEffects>();
    if (m_postEffects) m_cameraTarget->InitializeCameraPostEffects(*m_postEffects);
    if (applyDefaultAngle) ApplyDefaultAngle();
    m_fightingCharacters.Clear();
    m_input = GetObject().Get<FollowCameraInput>();
    if (m_input && Manager) m_input->Init(*Manager, m_cameraTarget->AccountID());
    m_subscriptions.Add(GameProgram().BattleController()->CharacterManager->EventObjectDeregister,
                        Method<&IntellectualCameraController::OnCharacterDeregister>(this));
}

void IntellectualCameraController::DeInit(bool resetSoulChange) {
    BX::Core::Engine::InitUtils::ValidateDeInit(*this);
    m_isInited = false;
    m_subscriptions.Clear();
    if (m_postEffects) m_cameraTarget->DeInitializeCameraPostEffects(*m_postEffects);
    if (resetSoulChange) EndSoulChange();
}

engine::Handle<ICharacterView> IntellectualCameraController::RenderPlayer() const {
    return m_cameraTarget ? m_cameraTarget->CharacterRenderer() : nullptr;
}

void IntellectualCameraController::PlaceBehindTarget(float pitch) {
    const Quaternion rotation = m_cameraTarget->GetRotation() * Quaternion::AngleAxis(pitch, Vector3f::right);
    m_direction = rotation * Vector3f::forward;
    GetObject().SetRotation(rotation);
    GetObject().SetPosition(m_currentViewPoint - m_direction * m_viewPointDistanceByDegrees.At(pitch));
}
void IntellectualCameraController::ApplyDefaultAngle() {
    if (!IsRendererValid() || !IsCoreValid()) return;
    m_currentAngle = m_defaultAngle;
    m_currentViewPoint = m_cameraTarget->GetActualPosition() + m_viewPointOffset;
    PlaceBehindTarget(m_currentAngle);
}
void IntellectualCameraController::RelocateInstantly() {
    SetChangeSoulZoom();
    UpdateActualPosition();
    m_currentViewPoint = m_actualPosition + m_viewPointOffset;
    if (IsRendererValid() || m_cameraTarget->IsStaticPoint()) PlaceBehindTarget(m_currentAngle);
}
void IntellectualCameraController::SetTargetPlayer(base::Ref<ICameraTarget> cameraTarget) {
    m_currentViewPoint = m_actualPosition + m_viewPointOffset;
    m_cameraTarget = std::move(cameraTarget);
    if (IsRendererValid() || m_cameraTarget->IsStaticPoint()) PlaceBehindTarget(m_currentAngle);
}
void IntellectualCameraController::SetTransform(const engine::SceneObject& objectFrom) {
    ApplyDefaultAngle();
    CameraController::SetTransform(objectFrom);
}

void IntellectualCameraController::ChangeLookPoint(Vector3f point, float angle) {
    if (m_input) m_input->EndTurn();
    m_direction = Quaternion::LookRotation(Flat(point - m_actualPosition)) *
                  Quaternion::AngleAxis(m_currentAngle, Vector3f::right) * Quaternion::AngleAxis(angle, Vector3f::up) *
                  Vector3f::forward;
}

void IntellectualCameraController::ChangeDirectionByZoom(float degrees) {
    m_currentViewPoint = m_actualPosition + m_viewPointOffset;
    if (std::abs(m_currentAngle + degrees) > 89.9f) return;
    m_currentAngle += degrees;
    m_direction =
        Quaternion::LookRotation(m_direction) * Quaternion::AngleAxis(degrees, Vector3f::right) * Vector3f::forward;
}

bool IntellectualCameraController::InputEnabled() const {
    return m_disableCounter == 0 && Manager && Manager->IsMain(CameraManager::CameraType::Intellectual);
}

void IntellectualCameraController::Log(std::string_view message) {
    BX::Core::Logger::Log("IntellectualCamera", message);
}

// ---- Each frame

void IntellectualCameraController::Tick() {
    CameraController::Tick();
    if (m_postEffects) m_postEffects->Tick();
}

void IntellectualCameraController::LateTick() {
    if (!m_isInited) return;
    if (!m_changeSoul) m_camera->FieldOfView = FieldOfViewOn(*m_camera, m_baseFoV); // the window may have changed
    UpdateActualPosition();
    FindFinalTarget();
    UpdateFightingCharacters();
    DetectCollisions();
    Turn();
    UpdateCloseUp();
    MoveViewPoint();
    LimitPitch();
    UpdateDeviation();
    const float distance = (m_viewPointDistanceByDegrees.At(m_currentAngle) + m_smoothedDeviation) * m_distanceFactor;
    GetObject().SetPosition(LimitByTerrain(m_currentViewPoint - m_direction * distance, distance));
    GetObject().LookAlong(m_direction);
    Manager->MainCamera->FocusPoint = m_actualPosition + Vector3f::up;
    if (m_changeSoul) TickSoulChange();
}

void IntellectualCameraController::UpdateActualPosition() {
    const auto renderer = RenderPlayer();
    if (IsCoreValid() && m_cameraTarget->StateIsRobbing() && TargetSceneObject)
        m_actualPosition = TargetSceneObject->Position();
    else if (renderer && !renderer->Disappearing() && !renderer->PreparedForDeregister())
        m_actualPosition = renderer->GetActualPosition();
    else if (m_cameraTarget->IsStaticPoint())
        m_actualPosition = m_cameraTarget->Position();
}

void IntellectualCameraController::UpdateFightingCharacters() {
    m_fightingCharacters.Clear();
    const auto stage = SingletonManual<ICameraStage>::Instance();
    if (!stage || !IsCoreValid() || !m_cameraTarget->IsValid()) {
        m_mode = CharacterMode::Normal;
        return;
    }
    const auto& settings = Rules();
    // For the camera, a fight ends at a slightly larger distance than it begins.
    const float radius =
        m_mode == CharacterMode::Fight ? settings.FightModeDistanceLeave : settings.FightModeDistanceEnter;
    const Vector3f center = m_cameraTarget->Position();
    for (const auto& view : stage->Characters()) {
        if (!view || !view->IsRenderVisible() || view->PreparedForDeregister()) continue;
        const CharacterHuman& other = view->Character();
        if (other.TeamUID() != m_cameraTarget->TeamUID() && other.IsValid() &&
            (other.Position() - center).sqrMagnitude() <= radius * radius)
            m_fightingCharacters.Add(view);
    }
    const int32_t minEnemiesInFight = GameProgram().BattleSettings()->EnemyCount;
    m_mode = m_fightingCharacters.Count() >= minEnemiesInFight ? CharacterMode::Fight : CharacterMode::Normal;
}

void IntellectualCameraController::DetectCollisions() {
    const engine::SceneObject& camera = Manager->MainCamera->GetObject(); // a robbery has its own camera
    const Vector3f eye = camera.Position();
    for (const auto& fighter : m_fightingCharacters) HideBetween(fighter->GetActualPosition(), eye);
    // Walls are hidden even after the player's character has died. This includes walls beside the camera, which would
    // fill one side of the image.
    for (const float metres : {0.0f, -1.5f, 1.5f, -3.5f, 3.5f})
        HideBetween(m_actualPosition, eye + camera.Right() * metres);
}
void IntellectualCameraController::HideBetween(Vector3f position, Vector3f eye) {
    static const engine::LayerMask NoCollisionMask = engine::LayerMask::Of({"NoCollision", "CharacterCollisionOnly"});
    const auto stage = SingletonManual<ICameraStage>::Instance();
    if (!stage) return;
    for (const auto& [from, to] :
         {std::pair(position, eye), std::pair(eye, position)}) { // rays don't hit what they start in
        const auto ray = engine::Physics::Cast::Between(from, to, NoCollisionMask);
        const int32_t count = engine::Physics::CastRayInto(ray, m_raycastHits);
        for (int32_t i = 0; i < count; i++) stage->HideObject(*m_raycastHits[i].Collider);
    }
}

bool IntellectualCameraController::IsBattleDecided() {
    return GameProgram().Session()->SessionState() == BattleSessionState::BattleFinishing;
}
/// True if the final view shows the face of the followed character: the player's character or, if it is dead, a
/// survivor. The followed character then turns to the camera, see VictoryScene.
bool IntellectualCameraController::IsFinalCloseUp() const {
    return IsBattleDecided() && IsCoreValid() && m_cameraTarget->IsValid();
}

/// If the player's character is dead, the final view shows a survivor: an ally, or otherwise an enemy who has won.
void IntellectualCameraController::FindFinalTarget() {
    const auto stage = SingletonManual<ICameraStage>::Instance();
    if (!stage || GameProgram().IsReplay() || !IsBattleDecided() || IsFinalCloseUp()) return;
    if (IsCoreValid() && m_cameraTarget->StateIsRobbing()) return; // the character is about to come out of the house
    const Team& playersTeam = GameProgram().Session()->GetPlayerTeam();
    base::Ptr<CharacterHuman> nearest;
    // Whether it is an enemy, and the squared distance. If the player's team has won, no enemy is chosen.
    std::pair bestRank(!playersTeam.IsTeamWin, Never);
    for (const auto& view : stage->Characters()) {
        if (!view || view->PreparedForDeregister()) continue;
        CharacterHuman& other = view->Character();
        const bool isEnemy = other.TeamUID() != playersTeam.TeamUID;
        if (!other.IsRegistered() || !other.IsValid() || other.IsNPC()) continue;
        const std::pair rank(isEnemy, (other.Position() - m_actualPosition).sqrMagnitude());
        if (rank >= bestRank) continue;
        bestRank = rank;
        nearest = &other;
    }
    if (!nearest) return;
    m_cameraTarget = base::Make<HumanCharacterCameraTarget>(*nearest);
    UpdateActualPosition();
    m_currentViewPoint = m_actualPosition + m_viewPointOffset;
    PlaceBehindTarget(m_currentAngle);
}

/// How well a camera in that direction sees the character: the fraction of open space around and behind it. Negative if
/// something blocks the view of its face.
float IntellectualCameraController::OpennessFrom(Vector3f toCamera) const {
    static const engine::LayerMask Obstacles = engine::LayerMask::Of(
        {"Terrain", "Location", "Controller", "Default", "NoCollision", "CharacterCollisionOnly"});
    constexpr float HeadRadius = 0.5f, CameraDistance = 4.7f, RayRadius = 0.25f, RaySpacing = 1.2f, OpenDistance = 14;
    const Vector3f face = m_actualPosition + Vector3f::up * 1.5f;
    if (engine::Physics::CastSphere({face + toCamera * HeadRadius, toCamera, CameraDistance - HeadRadius, Obstacles},
                                    RayRadius))
        return -1;
    const Vector3f eye = face + toCamera * CameraDistance, sideways = Vector3f::Cross(toCamera, Vector3f::up);
    float average = 0, lowest = 1;                  // a wall along one side is worse than one behind the character
    constexpr std::array Rays{-3, -2, -1, 1, 2, 3}; // from one edge of the image to the other
    for (const int ray : Rays) {
        const Vector3f direction = (face + sideways * (float(ray) * RaySpacing) - eye).normalized();
        const auto hit = engine::Physics::CastRay({eye, direction, OpenDistance, Obstacles});
        const float openness = hit ? Vector3f::Distance(hit->Point, eye) / OpenDistance : 1;
        average += openness / float(Rays.size());
        lowest = std::min(lowest, openness);
    }
    return (average + lowest) / 2;
}

/// Returns by how many degrees the camera has to turn to see the character best. Prefers small turns to slightly better
/// views.
float IntellectualCameraController::AngleToBestView() const {
    constexpr float Step = 20, CostPerDegree = 0.3f / 180;
    float bestTurn = 0, bestScore = -2;
    for (float angle = 0; angle <= 180; angle += Step)
        for (const float turn : {angle, -angle}) {
            const Vector3f toCamera = Quaternion::AngleAxis(turn, Vector3f::up) * -Flat(m_direction);
            const float score = OpennessFrom(toCamera) - angle * CostPerDegree;
            if (score <= bestScore) continue;
            bestScore = score;
            bestTurn = turn;
        }
    return bestTurn;
}

/// Once the battle is decided, the camera slowly circles the followed character and moves down to its face. Returns the
/// turns to the side and down, in degrees.
Vector2f IntellectualCameraController::TurnAfterBattle() {
    if (!IsBattleDecided()) return {};
    constexpr float Speed = 14, CloseUpSpeed = 3; // degrees per second
    constexpr float CloseUpPitch = 3;
    const float seconds = engine::Time::FrameTime(), fraction = std::min(3 * seconds, 1.0f);
    if (!IsFinalCloseUp()) return {Speed * seconds, 0};
    if (!m_angleToBestView) m_angleToBestView = AngleToBestView();
    const float turn = *m_angleToBestView * fraction;
    *m_angleToBestView -= turn;
    return {turn + CloseUpSpeed * seconds, (CloseUpPitch - m_currentAngle) * fraction};
}

void IntellectualCameraController::Turn() {
    if (!m_input) return;
    const auto [turn, zoom] = m_input->Tick(InputEnabled());
    if (zoom != 0) ChangeDirectionByZoom(zoom);
    const float limit = m_rotationSpeedLimit;
    const Vector2f afterBattle = TurnAfterBattle();
    const float yaw = std::clamp(turn.X * m_cameraSensitivityX, -limit, limit) + afterBattle.X;
    const float wantedPitch = m_currentAngle - std::clamp(turn.Y * m_cameraSensitivityY, -limit, limit) + afterBattle.Y;
    const float pitchChange = std::clamp(wantedPitch, -MaxPitch, MaxPitch) - m_currentAngle;
    m_direction = (Quaternion::LookRotation(Quaternion::AngleAxis(yaw, Vector3f::up) * m_direction) *
                   Quaternion::AngleAxis(pitchChange, Vector3f::right) * Vector3f::forward)
                      .normalized();
}

/// Moves the camera closer to the player's character before the battle, during a finishing move, after the character's
/// death, and once the battle is decided. The final view shows the face, with space for the outcome below it.
void IntellectualCameraController::UpdateCloseUp() {
    struct View {
        float Distance, Height;
        float Speed = 0.6f; // of the distance, per second; the height changes three times as fast
    };
    constexpr View Usual{1, 1}, AtStart{0.6f, 0.6f}, Face{0.58f, 0.6f}, Fallen{0.75f, 0.1f}, Finish{0.6f, 0.8f, 1.6f};
    const bool isWaiting = GameProgram().Session()->SessionState() == BattleSessionState::WaitStartBattle;
    const View view = isWaiting                                                  ? AtStart
                      : IsFinalCloseUp()                                         ? Face
                      : !IsCoreValid()                                           ? Usual
                      : m_cameraTarget->CharacterHuman()->Dead()                 ? Fallen
                      : IsMakingFinishingMove(*m_cameraTarget->CharacterHuman()) ? Finish
                                                                                 : Usual;
    const float step = isWaiting ? 1 : view.Speed * engine::Time::FrameTime();
    m_distanceFactor += std::clamp(view.Distance - m_distanceFactor, -step, step);
    m_heightFactor += std::clamp(view.Height - m_heightFactor, -3 * step, 3 * step);
}

void IntellectualCameraController::MoveViewPoint() {
    const Vector3f viewPoint = m_actualPosition + m_viewPointOffset * m_heightFactor;
    if (IsCoreValid() && m_cameraTarget->Locomotion()->ModeNormal->SpringboardController().IsOnSpringboard)
        m_currentViewPoint = viewPoint;
    else
        m_currentViewPoint = SmoothDamp(m_currentViewPoint, viewPoint, m_viewPointVelocity, m_viewPointSmoothTime,
                                        engine::Time::FrameTime());
}

void IntellectualCameraController::LimitPitch() {
    const Vector3f flatDirection = Flat(m_direction);
    const float pitch = Vector3f::Angle(flatDirection, m_direction) * (m_direction.Y > 0 ? -1.0f : 1.0f);
    m_currentAngle = std::min(std::max(pitch, m_downBorderAngle), m_upBorderAngle);
    if (m_currentAngle != pitch)
        m_direction =
            Quaternion::AngleAxis(m_currentAngle, Vector3f::Cross(flatDirection, Vector3f::down)) * flatDirection;
}

/// The deviation is how far the camera moves back to show enemies that are close.
void IntellectualCameraController::UpdateDeviation() {
    float deviation = 0;
    const Vector3f angles = GetObject().EulerAngles();
    const MathCamera view(m_camera->Aspect(), FieldOfViewOn(*m_camera, m_baseFoV));
    for (const auto& fighter : m_fightingCharacters)
        deviation =
            std::max(deviation, view.GetCameraDeviation(fighter->Character().Position(), m_currentViewPoint, angles));
    deviation = std::min(deviation, m_distanceOffsetLimit.At(m_currentAngle));
    const float step = m_deviationSmoothSpeed * engine::Time::FrameTime();
    m_smoothedDeviation += std::clamp(deviation - m_smoothedDeviation, -step, step);
}

Vector3f IntellectualCameraController::LimitByTerrain(Vector3f cameraPosition, float distance) const {
    const engine::Physics::Cast toCamera{m_currentViewPoint, -m_direction, distance, m_collisionMask};
    const auto ray = engine::Physics::CastRay(toCamera);
    if (!ray) return cameraPosition;
    float freeDistance = Vector3f::Distance(ray->Point, m_currentViewPoint);
    const auto sphere = engine::Physics::CastSphere(toCamera, m_collisionOffset);
    if (sphere && Vector3f::Distance(sphere->Point, m_currentViewPoint) < freeDistance)
        freeDistance = Vector3f::Dot(sphere->Point - m_currentViewPoint, -m_direction);
    // Close to a hill, the camera would otherwise end up in front of its target.
    return m_currentViewPoint - m_direction * std::max(freeDistance - m_collisionOffset, freeDistance / 2);
}

// ---- Switching to another character

void IntellectualCameraController::ChangeSoul(CharacterHuman& target) {
    EndSoulChange();
    m_changeSoulCameraTarget = base::Make<HumanCharacterCameraTarget>(target);
    m_changeSoul = true;
    const auto& keys = m_changeSoulFoV.Keys;
    m_changeSoulSwithTargetTime = std::ranges::max_element(keys, {}, &engine::Curve::Key::Value)->Time;
}
void IntellectualCameraController::SetChangeSoulZoom() {
    m_changeSoul = true;
    m_changeSoulCameraTarget = m_cameraTarget;
    m_changeSoulCurrentTime = 0;
    m_changeSoulSwithTargetTime = Never;
    m_camera->FieldOfView = FieldOfViewOn(*m_camera, m_baseFoV) * m_changeSoulFoV.At(0);
}
void IntellectualCameraController::EndSoulChange() {
    if (m_changeSoul) m_camera->FieldOfView = FieldOfViewOn(*m_camera, m_baseFoV);
    m_changeSoul = false;
    m_changeSoulCurrentTime = 0;
    m_changeSoulCameraTarget = nullptr;
}
void IntellectualCameraController::TickSoulChange() {
    m_changeSoulCurrentTime += engine::Time::FrameTime() * ChangeSoulSpeed;
    m_camera->FieldOfView = FieldOfViewOn(*m_camera, m_baseFoV) * m_changeSoulFoV.At(m_changeSoulCurrentTime);
    if (m_changeSoulCurrentTime >= m_changeSoulSwithTargetTime) {
        DeInit(/*resetSoulChange*/ false);
        Init(m_changeSoulCameraTarget, /*applyDefaultAngle*/ false);
        m_changeSoulSwithTargetTime = Never;
    }
    if (m_changeSoulCurrentTime >= m_changeSoulFoV.Last().Time) EndSoulChange();
}
void IntellectualCameraController::OnCharacterDeregister(CharacterHuman& character) {
    if (m_changeSoul && m_changeSoulCameraTarget->CharacterHuman() == &character) EndSoulChange();
}
