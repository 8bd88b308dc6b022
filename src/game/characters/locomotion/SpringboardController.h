#pragma once

#include "game/battle/session/ITarget.h"

namespace ZR_Core {

/// Carries a character through the air, or along the ground.
class SpringboardController : public base::Object {
public:
    explicit SpringboardController(CharacterHuman& character) : m_character(&character) {}
    void Dispose() { m_character = nullptr; }

    // Points in battle time.
    float StartTime = 0;
    float EndTime = 0;
    // Durations in seconds.
    float MinTime = 0; ///< the flight takes at least this long if this machine learns of it late
    float TotalTime = 0;

    float Height = 0;
    bool IsOnSpringboard = false;
    bool IsSliding = false;
    Vector3f StartPosition;
    Vector3f EndPosition;

    /// Starts a movement that takes `baseTime` seconds.
    void StartMovement(Vector3f endPosition, float minTime, float baseTime, float height, bool isSliding);
    /// Starts a flight that was decided on another machine.
    void SyncMovement(Vector3f endPosition, float startTime, float endTime, float minTime, float height,
                      bool isSliding);
    /// A quick dash ("blink") over this distance, or as far as walls allow.
    void SlideForward(float distance, float minBlinkTime, float blinkTime, float blinkHeight, bool useTargetDirection);
    /// Returns true while it carries the character, and in the frame of the landing.
    bool HandleSpringboardMovement();
    void CompleteMovement();

private:
    static constexpr float SlideStep = 0.2f;

    void Begin(Vector3f endPosition, float startTime, float endTime, float minTime, float height, bool isSliding);

    base::Ptr<CharacterHuman> m_character;
};

}
