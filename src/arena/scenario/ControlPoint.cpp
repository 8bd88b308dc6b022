/*
 * Decides which team holds a control point and awards score for holding it. Where the battle logic
 * is local, Tick samples at intervals which teams are in range and feeds that to a state machine;
 * on each tick it also moves the capture progress, and progress that reaches its target settles
 * the next state. Scoring and the listener's notification follow, except with remote logic, where
 * Sync delivers the states instead. The steps communicate through m_syncData and _teamsInRadius;
 * _lastTeamInRadius names the sole team only while that set has exactly one member.
 */
#include "arena/scenario/ControlPoint.h"

#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/CharacterManager.h"

namespace Vevozu::Engine {

DESCRIBE(ControlPointSettings, Base<engine::Asset>, _neutralsPreventCapture, _scorePerTick,
         _minControlPointToEnableScoring, _totalControlPointsScoreModifier, _scoreInterval, _updateInterval,
         _captureTime, _changeControlTime, _neutralizationTime, _radius)
DESCRIBE(ControlPointIndicatorSettings, Base<engine::Asset>, _allyColor, _enemyColor, _neutralColor, _spinEffectAlpha)
DESCRIBE(ControlPoint, Base<engine::Component>, _settings, _center, _id)

using enum ControlPointState;

Vevozu::Engine::ScenarioManager& ControlPoint::Scenario() {
    // The cast relies on the scene controller handing out the engine's own ScenarioManager, as
    // SceneController does.
    return static_cast<Vevozu::Engine::ScenarioManager&>(*GameProgram().SceneController()->ScenarioManager());
}

bool ControlPoint::IsIdle() const {
    return m_syncData.CurrentState() == Neutral || m_syncData.CurrentState() == UnderControl;
}

bool ControlPoint::InCaptureRange(Vector3f position) const {
    // Compares squares to avoid a root. The limit is exclusive: with radius 5, a squared distance
    // of 25 is outside. It is measured from this object, not from Center().
    return (GetObject().Position() - position).sqrMagnitude() < _settings->Radius() * _settings->Radius();
}

bool ControlPoint::IsEnabledNow() const {
    return !m_syncData.IsDisabled() && GameProgram().Session()->SessionState() == BattleSessionState::Battle;
}

// ---- Each tick

void ControlPoint::Tick() {
    if (GameProgram().IsLocalBattleLogic()) {
        _updateTimeLeft -= TimeManager::DeltaTime;
        if (_updateTimeLeft <= 0) {
            // Restarts the full interval and drops any overshoot, so updates fall on whole ticks:
            // with 0.5 s and ticks of 0.2 s, one comes every 0.6 s. The timer starts at 0, so the
            // first tick already updates.
            _updateTimeLeft = _settings->UpdateInterval();
            if (IsEnabledNow()) {
                UpdatePresence();
                UpdateOwnership();
            }
        }
    }
    UpdateProgress();
    // With remote logic HasStateChanges stays set here, for ConsumeStateChanges to pick up.
    if (GameProgram().IsRemoteBattleLogic()) return;
    UpdateScore();
    // The flag is cleared before the listener runs, so a change made by the listener is reported
    // on the next tick.
    if (!std::exchange(m_syncData.HasStateChanges, false)) return;
    if (const auto listener = Scenario().Listener) listener->OnControlPointStateChanged(m_syncData);
}

void ControlPoint::UpdatePresence() {
    _teamsInRadius.clear();
    for (const auto& character : GameProgram().BattleController()->CharacterManager->Objects) {
        const TeamType team = character->TeamUID();
        // One living character is enough for a team, so its other members are skipped before the
        // range test.
        if (character->Dead() || IsPresent(team)) continue;
        if (team == TeamType::Neutral && !_settings->NeutralsPreventCapture()) continue;
        if (!InCaptureRange(character->Position())) continue;
        _lastTeamInRadius = team;
        _teamsInRadius.insert(team);
    }
    if (_teamsInRadius.size() == 1) {
        const TeamType onlyTeam = *_teamsInRadius.begin();
        // Neutrals alone, or a lone team that may not capture, count as nobody. Beside another
        // team they stay in the set and make the point contested.
        if (onlyTeam == TeamType::Neutral || !Scenario().CanCaptureControlPoints(onlyTeam)) _teamsInRadius.clear();
    }
    m_syncData.SetIsContested(_teamsInRadius.size() >= 2);
}

/// Lets the only team at the point capture it.
void ControlPoint::StartCapture(ControlPointState state) {
    m_syncData.SetEffectiveTeam(_lastTeamInRadius);
    m_syncData.SetCapturingTeam(_lastTeamInRadius);
    m_syncData.SetCurrentState(state);
}

void ControlPoint::UpdateOwnership() {
    const size_t teams = _teamsInRadius.size();
    const bool isCapturerPresent = IsPresent(m_syncData.CapturingTeam()), isOwnerPresent = IsPresent(ControllingTeam());
    switch (m_syncData.CurrentState()) {
    case Neutral:
        if (teams == 1) StartCapture(Capturing);
        break;
    case Capturing:
        // A contested point keeps its state, as does one where the capturer is alone. If it is
        // empty or only another team is there, the capture is undone.
        if (teams > 1 || (teams == 1 && isCapturerPresent)) break;
        m_syncData.SetEffectiveTeam(TeamType::Neutral);
        m_syncData.SetCurrentState(Neutralizing);
        break;
    case Neutralizing:
        // Only the original capturer, alone, can resume, and it continues from the progress left.
        // Another team has to wait until the progress is back at 0, where UpdateProgress starts
        // its capture.
        if (teams != 1 || !isCapturerPresent) break;
        m_syncData.SetEffectiveTeam(_lastTeamInRadius);
        m_syncData.SetCurrentState(Capturing);
        break;
    case UnderControl:
    case RestoringControl:
        // StartCapture leaves the progress as it is, so taking a point that is being restored at
        // 0.4 continues from 0.4.
        if (teams == 1 && !isOwnerPresent) StartCapture(ChangingControl);
        break;
    case ChangingControl:
        // Reached with nobody there or only the owner: either way control drifts back to the
        // owner.
        if (teams > 1 || (teams == 1 && !isOwnerPresent)) break;
        m_syncData.SetEffectiveTeam(ControllingTeam());
        m_syncData.SetCurrentState(RestoringControl);
        break;
    }
}

bool ControlPoint::MoveProgress(float target, float speed) {
    const float step = speed * TimeManager::DeltaTime, distance = target - m_syncData.CaptureProgress;
    // Clamping keeps the progress from passing the target. With a capture time of 10 s the speed
    // is 0.1, so a tick of 0.5 s moves 0.05; from 0.98 it moves only the remaining 0.02.
    m_syncData.CaptureProgress += std::clamp(distance, -step, step);
    return Mathf::IsNear(m_syncData.CaptureProgress, target);
}

void ControlPoint::UpdateProgress() {
    // Contesting freezes the progress rather than reversing it.
    if (m_syncData.IsContested() || m_syncData.IsDisabled() || IsIdle()) return;
    const ControlPointState state = m_syncData.CurrentState();
    const bool isTaking = state == Capturing || state == ChangingControl;
    const float speed = state == Capturing      ? _settings->CaptureSpeed()
                        : state == Neutralizing ? _settings->NeutralizationSpeed()
                                                : _settings->ChangeControlSpeed();
    // With remote logic the progress merely waits at its target until Sync brings the outcome.
    if (!MoveProgress(isTaking ? 1 : 0, speed) || GameProgram().IsRemoteBattleLogic()) return;
    if (isTaking) {
        // A new owner waits a full interval for its first score. A restored owner keeps its
        // remaining time, since UpdateScore counts down only under control.
        _scoreTimeLeft = _settings->ScoreInterval();
        Capture(m_syncData.CapturingTeam());
    } else if (state == RestoringControl) {
        Capture(ControllingTeam());
    } else if (_teamsInRadius.size() == 1 && _lastTeamInRadius != TeamType::Neutral) {
        StartCapture(Capturing); // the other team starts immediately
    } else {
        Capture(TeamType::Neutral);
    }
}

void ControlPoint::UpdateScore() {
    if (m_syncData.CurrentState() != UnderControl || m_syncData.IsDisabled() || _settings->ScorePerTick() < 1) return;
    const TeamType team = ControllingTeam();
    const int32_t minPoints = MinControlPointToEnableScoring();
    if (minPoints > 0 && Scenario().PointsUnderControl(team) < minPoints) {
        // Holding too few points restarts the timer, so a full interval has to pass after the
        // minimum is reached. A minimum of 0 turns this condition off.
        _scoreTimeLeft = _settings->ScoreInterval();
        return;
    }
    _scoreTimeLeft -= TimeManager::DeltaTime;
    if (_scoreTimeLeft > 0) return;
    _scoreTimeLeft = _settings->ScoreInterval();
    // With a score of 2 per tick and a modifier of 3, a team holding all points gets 6, otherwise
    // 2.
    const int32_t factor = Scenario().AreAllPointsUnderControl(team) ? _settings->TotalControlPointsScoreModifier() : 1;
    GameProgram().BattleController()->ScoreController->AddTeamScore(factor * _settings->ScorePerTick(), team,
                                                                    ActionType::ControlPointOwnership);
}

// ---- Ownership

void ControlPoint::SetControllingTeam(TeamType team) {
    // An unchanged owner raises no event, for instance when control has been restored.
    if (ControllingTeam() == team) return;
    m_syncData.SetControllingTeam(team);
    EventControllingTeamChanged.SafeInvoke(*this);
}

void ControlPoint::Capture(TeamType team) {
    // An owned point rests at 0, so the next attempt to take it counts up from there.
    m_syncData.CaptureProgress = 0;
    m_syncData.SetCapturingTeam(team);
    // Subscribers run before the state is set below: they see the new owner but still the previous
    // CurrentState.
    SetControllingTeam(team);
    m_syncData.SetCurrentState(team == TeamType::Neutral ? Neutral : UnderControl);
}

void ControlPoint::Sync(const ZR_Core::ControlPointSyncData& data, bool isInitial) {
    const TeamType owner = data.ControllingTeam(), previousOwner = ControllingTeam();
    m_syncData.CopyFrom(data);
    // Keeps this point's own id, whatever id the data carried.
    m_syncData.Id = _id;
    m_syncData.HasStateChanges = true; // until the renderer has shown them
    // Raised after the copy, so subscribers see the received state in full.
    if (owner != previousOwner && !isInitial) EventControllingTeamChanged.SafeInvoke(*this);
}

ZR_Core::ControlPointSyncData ControlPoint::ToSyncData() const {
    ZR_Core::ControlPointSyncData data(_id);
    data.CopyFrom(m_syncData);
    return data;
}

}
