/*
 * Carries a character along a timed curve while its navigation agent is switched off.
 * StartMovement and SyncMovement record the path through Begin; HandleSpringboardMovement must
 * then be called repeatedly, and derives each position from battle time alone. At EndTime,
 * CompleteMovement puts the character on the end point and enables the agent again. SlideForward
 * first probes for walls, then starts such a movement itself.
 */
#include "game/characters/locomotion/SpringboardController.h"

#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/EngineCharacter.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core {

void SpringboardController::Begin(Vector3f endPosition, float startTime, float endTime, float minTime, float height,
                                  bool isSliding) {
    IsSliding = isSliding;
    StartPosition = m_character->Position();
    EndPosition = endPosition;
    StartTime = startTime;
    EndTime = endTime;
    TotalTime = endTime - startTime;
    MinTime = minTime;
    Height = height;
    // A new movement may replace a running one: it starts from the current position, and the agent
    // is already off.
    if (!std::exchange(IsOnSpringboard, true)) m_character->NavMeshAgent->SetEnabled(false);
}

void SpringboardController::StartMovement(Vector3f endPosition, float minTime, float baseTime, float height,
                                          bool isSliding) {
    const float now = TimeManager::BattleHostTime();
    Begin(endPosition, now, now + baseTime, minTime, height, isSliding);
    // Raised after Begin, so that handlers find the new path and times in the fields.
    m_character->EventMPSpringboardJump.SafeInvoke(*m_character);
}

void SpringboardController::SyncMovement(Vector3f endPosition, float startTime, float endTime, float minTime,
                                         float height, bool isSliding) {
    const float now = TimeManager::BattleHostTime();
    // A late message can't start the flight in the past or cut it below `minTime`. At time 10, a
    // flight from 9.5 to 10.2 with a `minTime` of 0.5 runs from 10 to 10.5.
    Begin(endPosition, Mathf::Max(now, startTime), Mathf::Max(now + minTime, endTime), minTime, height, isSliding);
}

bool SpringboardController::HandleSpringboardMovement() {
    if (!IsOnSpringboard) return false;
    const float now = TimeManager::BattleHostTime();
    // Tested before the division below, so a movement of zero duration that starts now lands at
    // once.
    if (now >= EndTime) {
        CompleteMovement();
        return true;
    }
    // A cubic curve that leaves the ground and returns to it vertically.
    const float t = Mathf::Clamp01((now - StartTime) / TotalTime), left = 1 - t;
    // Both upper control points are `Height` above the start, whatever the height of the end. On
    // level ground the peak is at 3/4 of this: 3 for a `Height` of 4.
    const Vector3f aboveStart = StartPosition + Vector3f::up * Height;
    const Vector3f aboveEnd = {EndPosition.X, aboveStart.Y, EndPosition.Z};
    m_character->Relocate(left * left * left * StartPosition + 3 * left * left * t * aboveStart +
                          3 * left * t * t * aboveEnd + t * t * t * EndPosition);
    return true;
}

void SpringboardController::CompleteMovement() {
    // Repeated calls do nothing.
    if (!std::exchange(IsOnSpringboard, false)) return;
    IsSliding = false;
    m_character->Relocate(EndPosition);
    m_character->NavMeshAgent->SetEnabled(true);
    m_character->Locomotion().ModeNormal->m_needApplyFirstDestination = true;
}

void SpringboardController::SlideForward(float distance, float minBlinkTime, float blinkTime, float blinkHeight,
                                         bool useTargetDirection) {
    if (IsOnSpringboard) return;
    const Vector3f start = m_character->Position();
    const Vector3f direction = useTargetDirection ? m_character->TargetDirection : m_character->Direction();
    ICharacterController& body = *m_character->CharacterController;
    const auto ignoreOthers = [&](bool ignore) {
        for (const auto& other : GameProgram().BattleController()->CharacterManager->Humans())
            if (m_character != other) body.IgnoreCollision(*other->CharacterController, ignore);
    };

    // Moves the character along the path to find out where walls stop it. The first Teleport is needed because `start`
    // is a cached position: the navigation agent may have moved the character since.
    ignoreOthers(true);
    m_character->Teleport(start, m_character->Rotation());
    // A distance of 0.5 gives steps of 0.2, 0.2 and 0.1. The test for near zero drops a remainder
    // that is only a rounding error.
    for (float left = distance; left > 0 && !Mathf::IsNearZero(left); left -= SlideStep)
        m_character->Move(direction * Mathf::Min(left, SlideStep));
    ignoreOthers(false);
    const Vector3f end = m_character->Position();
    // Back to the start, because Begin takes the current position as StartPosition.
    m_character->Teleport(start, m_character->Rotation());
    StartMovement(end, minBlinkTime, blinkTime, blinkHeight, /*isSliding*/ true);
}

}

// ---- The normal mode, which owns the controller

bool CharacterModeControllerHumanNormal::WasFallingRecently() const {
    // CompleteMovement leaves EndTime as it is, so the grace time counts from the planned end even
    // if the movement was completed early.
    return m_springboardController->IsOnSpringboard ||
           TimeManager::BattleHostTime() < m_springboardController->EndTime + SpringboardGraceTime;
}
