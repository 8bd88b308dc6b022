#pragma once

#include "core/events/Event.h"
#include "engine/assets/Asset.h"
#include "engine/scene/Color.h"
#include "engine/scene/SceneObject.h"
#include "game/battle/world/ControlPoints.h"

#include <set>

namespace Vevozu::Engine {

class ScenarioManager;

/// How a control point is captured. Made by designers; times are in seconds and positive.
class ControlPointSettings final : public engine::Asset {
public:
    bool NeutralsPreventCapture() const noexcept { return _neutralsPreventCapture; }
    int32_t ScorePerTick() const noexcept { return _scorePerTick; }
    int32_t MinControlPointToEnableScoring() const noexcept { return _minControlPointToEnableScoring; }
    int32_t TotalControlPointsScoreModifier() const noexcept { return _totalControlPointsScoreModifier; }
    float ScoreInterval() const noexcept { return _scoreInterval; }
    float UpdateInterval() const noexcept { return _updateInterval; }
    float Radius() const noexcept { return _radius; }
    // Progress per second.
    float CaptureSpeed() const noexcept { return 1 / _captureTime; }
    float ChangeControlSpeed() const noexcept { return 1 / _changeControlTime; }
    float NeutralizationSpeed() const noexcept { return 1 / _neutralizationTime; }
    RECORD(ControlPointSettings)

private:
    bool _neutralsPreventCapture = false;
    int32_t _scorePerTick = 0;                    // for each _scoreInterval
    int32_t _minControlPointToEnableScoring = 0;  // the control points that a team needs to score
    int32_t _totalControlPointsScoreModifier = 1; // the factor for a team with all control points
    float _scoreInterval = 1, _updateInterval = 0.5f;
    float _captureTime = 10;        // to capture a free point
    float _changeControlTime = 10;  // to capture the other team's point, or to undo an unfinished capture of it
    float _neutralizationTime = 10; // to undo an unfinished capture of a free point
    float _radius = 5;
};

/// The colours of a control point.
class ControlPointIndicatorSettings final : public engine::Asset {
public:
    engine::Color AllyColor() const noexcept { return _allyColor; }
    engine::Color EnemyColor() const noexcept { return _enemyColor; }
    engine::Color NeutralColor() const noexcept { return _neutralColor; }
    float SpinEffectAlpha() const noexcept { return _spinEffectAlpha; }
    RECORD(ControlPointIndicatorSettings)

private:
    engine::Color _allyColor{0, 0, 1, 1}, _enemyColor{1, 0, 0, 1}, _neutralColor;
    float _spinEffectAlpha = 0.2f;
};

/// A place that a team captures by being there alone. If the battle's logic runs on a host, the clients' control points
/// only extrapolate between the received states.
class ControlPoint final : public engine::Component {
public:
    ActionNative<ControlPoint&> EventControllingTeamChanged;

    void Tick();
    /// Gives the point to a team immediately; Neutral makes it free.
    void Capture(TeamType team);
    /// Applies a state from the host. The initial state raises no event.
    void Sync(const ZR_Core::ControlPointSyncData& data, bool isInitial);
    ZR_Core::ControlPointSyncData ToSyncData() const;
    bool InCaptureRange(Vector3f position) const;

    uint8_t Id() const noexcept { return _id; }
    const engine::SceneObject& Center() const { return _center ? *_center : GetObject(); }
    const ZR_Core::ControlPointSyncData& State() const noexcept { return m_syncData; }
    TeamType ControllingTeam() const { return m_syncData.ControllingTeam(); }
    bool IsIdle() const;
    int32_t MinControlPointToEnableScoring() const { return _settings->MinControlPointToEnableScoring(); }
    /// Returns true once after a change. Called by the renderer of the point.
    bool ConsumeStateChanges() { return std::exchange(m_syncData.HasStateChanges, false); }
    void SetDisabled(bool isDisabled) { m_syncData.SetIsDisabled(isDisabled); }
    RECORD(ControlPoint)

private:
    void OnCreated() override { m_syncData = ZR_Core::ControlPointSyncData(_id); }
    static Vevozu::Engine::ScenarioManager& Scenario();
    bool IsEnabledNow() const;
    bool IsPresent(TeamType team) const { return _teamsInRadius.contains(team); }
    void UpdatePresence();
    void UpdateOwnership();
    void StartCapture(ControlPointState state);
    void UpdateProgress();
    void UpdateScore();
    /// Returns true when the target is reached.
    bool MoveProgress(float target, float speed);
    void SetControllingTeam(TeamType team);

    base::Ref<ControlPointSettings> _settings;
    engine::Handle<engine::SceneObject> _center;
    uint8_t _id = 0;
    std::set<TeamType> _teamsInRadius;
    TeamType _lastTeamInRadius = TeamType::Neutral;
    ZR_Core::ControlPointSyncData m_syncData;
    float _updateTimeLeft = 0;
    float _scoreTimeLeft = 0;
};

}
