#pragma once

#include "base/Record.h"
#include "game/battle/BattleKinds.h"

ENUM(ControlPointState, int32_t, Neutral, Capturing, Neutralizing, UnderControl, RestoringControl, ChangingControl)

namespace ZR_Core {

/// The state of a control point that both teams fight for. After a change, the scenario sends the new state to all
/// participants and clears HasStateChanges.
class ControlPointSyncData {
public:
    explicit ControlPointSyncData(uint8_t id = 0) : Id(id) {}

    uint8_t Id;
    float CaptureProgress = 0;
    bool HasStateChanges = false; ///< since it was last cleared

    bool IsDisabled() const { return m_isDisabled; }
    void SetIsDisabled(bool value) { Change(m_isDisabled, value); }
    bool IsContested() const { return m_isContested; } ///< both teams are present
    void SetIsContested(bool value) { Change(m_isContested, value); }
    ControlPointState CurrentState() const { return m_currentState; }
    void SetCurrentState(ControlPointState value) { Change(m_currentState, value); }
    TeamType ControllingTeam() const { return m_controllingTeam; }
    void SetControllingTeam(TeamType value) { Change(m_controllingTeam, value); }
    TeamType CapturingTeam() const { return m_capturingTeam; }
    void SetCapturingTeam(TeamType value) { Change(m_capturingTeam, value); }
    TeamType EffectiveTeam() const { return m_effectiveTeam; } ///< the team that the progress favours, or Neutral
    void SetEffectiveTeam(TeamType value) { Change(m_effectiveTeam, value); }

    void CopyFrom(const ControlPointSyncData& other) {
        *this = other;
        HasStateChanges = false;
    }
    WIRE_RECORD(ControlPointSyncData)

private:
    template <class T> void Change(T& member, T value) {
        if (std::exchange(member, value) != value) HasStateChanges = true;
    }

    bool m_isDisabled = false;
    bool m_isContested = false;
    ControlPointState m_currentState = ControlPointState::Neutral;
    TeamType m_controllingTeam = TeamType::Neutral;
    TeamType m_capturingTeam = TeamType::Neutral;
    TeamType m_effectiveTeam = TeamType::Neutral;
};

}
