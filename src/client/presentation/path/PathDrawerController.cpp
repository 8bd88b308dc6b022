#include "client/presentation/path/PathDrawerController.h"

#include "base/Describe.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharacterQuality.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/objects/interactives/ControlPointRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/TimeManager.h"
#include "game/data/metagame/BattleResults.h"

using engine::Navigation;

DESCRIBE(PathDrawerController, m_maxArrowsCount, m_arrow, m_minDistance, m_arrowMagnitude, m_offsetPerSecond,
         m_walkableCost, m_roadCost)
DESCRIBE(ArrowPointerController, Base<engine::Component>, m_renderer, m_minDistance)

static constexpr float TrailHeight = 2.5f; // metres above the sea; the arrows are projected onto the ground

// ---- A battle begins and ends

/// True if the trail also leads to the current objective. Only beginners need that.
static bool IsGuided() {
    const BattleSessionBase& session = *GameProgram().Session();
    if (session.BattleMode() == BattleMode::Training) return true;
    if (!ZR::MetagameService::IsMultiplayer(session.BattleMode())) return false;
    const auto* const player = session.PlayersGameplayInfo.Find(session.GetLocalPlayerSessionInfo().AccountID);
    return player && (*player)->IsBeginner();
}

void PathDrawerController::Init() {
    Enable = true;
    m_walkableLayerIndex = Navigation::AreaNumber("Walkable");
    m_roadLayerIndex = Navigation::AreaNumber("Road");
    m_navMeshPath = {};
    if (m_arrow) m_arrow->SetActive(false);
    FinishPositions.Clear();
    EnableMinimapTasks = IsGuided();
    BattleRenderer::Instance().MinimapTaskController().StartSceneObjectCollection(
        ViewMethod<&PathDrawerController::OnMapTaskEffectRegister>(this),
        ViewMethod<&PathDrawerController::OnMapTaskEffectDeregister>(this));
}

void PathDrawerController::DeInit() {
    BattleRenderer::Instance().MinimapTaskController().StopSceneObjectCollection(
        ViewMethod<&PathDrawerController::OnMapTaskEffectRegister>(this),
        ViewMethod<&PathDrawerController::OnMapTaskEffectDeregister>(this));
    FinishPositions.Clear();
    for (const auto& arrow : m_arrowPool) engine::Destroy(arrow);
    m_arrowPool.Clear();
    m_navMeshPath = {};
}

void PathDrawerController::OnMapTaskEffectRegister(ISceneObject& sceneObject, bool) {
    m_minimapTaskPositions.Set(&sceneObject, sceneObject.Position());
}
void PathDrawerController::OnMapTaskEffectDeregister(ISceneObject& sceneObject, bool) {
    m_minimapTaskPositions.Remove(&sceneObject);
}

// ---- Destinations

const engine::Handle<CharacterRendererHuman>& PathDrawerController::CharacterRenderer() {
    return CharactersRenderer::Instance()->PlayerRenderer();
}

template <class F> void PathDrawerController::ForEachDestination(F visit) const {
    for (const Vector3f& position : FinishPositions) visit(position);
    if (!EnableMinimapTasks) return;
    for (const auto& [object, position] : m_minimapTaskPositions) visit(position);
    for (const auto& point : BattleRenderer::Instance().ControlPointRenderers)
        if (!point->IsAllyTeamControlling()) visit(point->GetObject().Position());
}

Vector3f PathDrawerController::GetNearestPosition() const {
    constexpr float MaxDistance = 5;
    if (!CharacterRenderer()) return {};
    const Vector3f from = CharacterRenderer()->GetActualPosition();
    Vector3f nearest = from;
    float minimum = std::numeric_limits<float>::max();
    ForEachDestination([&](Vector3f position) {
        const float distance = (position - from).sqrMagnitude();
        if (distance >= minimum) return;
        minimum = distance;
        nearest = position;
    });
    return Navigation::NearestPoint(nearest, MaxDistance).value_or(nearest);
}

bool PathDrawerController::ShouldDrawPath() const {
    const bool isTutorial = !FinishPositions.empty(); // tutorials mention the trail, so it is shown on any machine
    if (!Enable || !(isTutorial || CharacterQuality().EnablePathDrawer) || !CharacterRenderer()) return false;
    bool hasDestination = false;
    ForEachDestination([&](Vector3f) { hasDestination = true; });
    if (!hasDestination) return false;
    const CharacterHuman& character = CharacterRenderer()->Character();
    return character.IsRegistered() && character.Alive && !character.StateIsRobbing() &&
           !IsAnyFinish(GameProgram().Session()->SessionState());
}

static float SqrDistanceOnMap(Vector3f a, Vector3f b) {
    const float x = a.X - b.X, z = a.Z - b.Z;
    return x * x + z * z;
}

bool PathDrawerController::CanUseLastPath(Vector3f finishPos, float sqrDistToFinishPos) const {
    constexpr float SqrMinDistForRecalc = 4;
    if (m_navMeshPath.Corners.Count() < 2 || !m_lastFinishPos.Equals(finishPos)) return false;
    const CharacterHuman& character = CharacterRenderer()->Character();
    if (character.StateIsStanding()) return true;
    const int32_t frames = CharacterModeControllerHumanNormal::GetEveryFrameBySqrDistance(sqrDistToFinishPos);
    if (TimeManager::FrameCount() - m_pathCalculatedFrame >= frames) return false;
    return SqrDistanceOnMap(m_pathCalculatedCharacterPos, character.Position()) <= SqrMinDistForRecalc;
}

void PathDrawerController::FindPath(Vector3f from, Vector3f finishPos) {
    engine::AreaMask areas{0};
    std::array<std::pair<int32_t, float>, 2> costs{
        {{m_walkableLayerIndex, m_walkableCost}, {m_roadLayerIndex, m_roadCost}}};
    for (auto& [area, cost] : costs) {
        if (area < 0) continue;
        areas.Bits |= 1u << area;
        const float defaultCost = Navigation::AreaCost(area);
        Navigation::SetAreaCost(area, std::exchange(cost, defaultCost)); // `costs` keeps the default, to restore it
    }
    if (!Navigation::FindPath(from, finishPos, areas, m_navMeshPath)) m_navMeshPath.Clear();
    for (const auto& [area, defaultCost] : costs)
        if (area >= 0) Navigation::SetAreaCost(area, defaultCost);
    m_pathCalculatedCharacterPos = from;
    m_pathCalculatedFrame = TimeManager::FrameCount();
    m_lastFinishPos = finishPos;
}

// ---- The trail

void PathDrawerController::Tick() {
    if (!ShouldDrawPath()) return DrawInPoints({});
    m_currentOffset = std::fmod(m_currentOffset + engine::Time::FrameTime() * m_offsetPerSecond, m_arrowMagnitude);
    const Vector3f finish = GetNearestPosition(), from = CharacterRenderer()->GetActualPosition();
    const float sqrDistance = (finish - from).sqrMagnitude();
    if (sqrDistance < m_minDistance * m_minDistance) {
        m_lastFinishPos = {};
        return DrawInPoints({});
    }
    if (CanUseLastPath(finish, sqrDistance))
        m_navMeshPath.Corners[0] = from;
    else
        FindPath(from, finish);
    if (m_navMeshPath.Corners.Count() >= 2) { // without a path, the last trail stays
        FindPoints(m_navMeshPath.Corners, finish);
        DrawInPoints(m_points);
    }
}

namespace {
/// A Bézier curve from the first point to the last; the others attract it.
class Bezier {
public:
    void Add(Vector3f point) {
        m_points[m_count++] = point;
        m_coefficients[0] = 1;
        for (size_t i = 1; i < m_count; i++) m_coefficients[i] = m_coefficients[i - 1] * float(m_count - i) / float(i);
    }
    bool IsFull() const { return m_count == m_points.size(); }

    /// `t` is from 0 to 1.
    Vector3f GetPosition(float t) const {
        std::array<float, MaxPoints> inversePowers; // powers of 1 - t
        inversePowers[0] = 1;
        for (size_t i = 1; i < m_count; i++) inversePowers[i] = inversePowers[i - 1] * (1 - t);
        Vector3f position;
        float power = 1;
        for (size_t i = 0; i < m_count; i++, power *= t)
            position += m_points[i] * (m_coefficients[i] * power * inversePowers[m_count - 1 - i]);
        return position;
    }

private:
    static constexpr size_t MaxPoints = 10;

    std::array<Vector3f, MaxPoints> m_points;
    std::array<float, MaxPoints> m_coefficients; // binomial, one for each point
    size_t m_count = 0;
};
}

void PathDrawerController::FindPoints(const BXList<Vector3f>& corners, Vector3f finishPos) {
    constexpr float StepsPerArrow = 100;
    Bezier curve;
    curve.Add(corners[0]);
    float length = 0;
    for (int32_t i = 1; i < corners.Count() && !curve.IsFull(); i++) {
        if (length >= 2 * m_arrowMagnitude * float(m_maxArrowsCount)) break;
        curve.Add(corners[i]);
        length += Vector3f::Distance(corners[i - 1], corners[i]);
    }

    const float step = m_arrowMagnitude / (length * StepsPerArrow);
    float t = 0;
    Vector3f last = corners[0];
    const auto proceed = [&](float distance) { // horizontal distance; returns false at the end of the curve
        for (const Vector3f start = last; t < 1; t += step) {
            last = curve.GetPosition(t);
            if (SqrDistanceOnMap(last, start) >= distance * distance) return true;
        }
        return false;
    };
    m_points.Clear();
    proceed(m_currentOffset);
    while (m_points.Count() < m_maxArrowsCount && proceed(m_arrowMagnitude)) {
        const float x = last.X - finishPos.X, z = last.Z - finishPos.Z;
        if (4 * x * x + z * z < m_arrowMagnitude * m_arrowMagnitude) break; // close enough; x counts double
        m_points.Add({last.X, TrailHeight, last.Z});
    }
    if (m_points.Count() < m_maxArrowsCount) m_points.Add({finishPos.X, TrailHeight, finishPos.Z});
}

void PathDrawerController::DrawInPoints(std::span<const Vector3f> points) {
    const int32_t count = m_arrow && !points.empty() ? int32_t(points.size()) - 1 : 0;
    while (m_arrowPool.Count() < count) m_arrowPool.Add(engine::Instantiate(*m_arrow, {.Parent = m_arrow->Parent()}));
    for (int32_t i = 0; i < m_arrowPool.Count(); i++) {
        engine::SceneObject& arrow = *m_arrowPool[i];
        if (i < count) {
            arrow.SetPosition(points[i]);
            // In the template, the arrow points backwards.
            arrow.SetRotation(Quaternion::LookRotation(points[i] - points[i + 1]));
        }
        arrow.SetActive(i < count);
    }
}

// ---- The single arrow

void ArrowPointerController::OnLate() {
    auto* const battle = BattleRenderer::TryInstance();
    if (!battle) return;
    const Vector3f destination = battle->PathDrawerController().GetNearestPosition();
    const bool isFar = (destination - GetObject().Position()).sqrMagnitude() > m_sqrDistance;
    m_renderer->SetActive(isFar);
    if (isFar) GetObject().LookAt(destination);
}
