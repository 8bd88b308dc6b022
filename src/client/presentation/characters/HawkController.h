#pragma once

#include "client/presentation/characters/CharacterPetController.h"
#include "core/events/Event.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/animation/Animation.h"
#include "game/battle/combat/Punchable.h"

/// A hawk that sits on its owner. When something happens to the owner, it takes off and circles above for a while.
class HawkController final : public CharacterPetController {
public:
    INNER_FLAGS(TakeOffReasons, int32_t, EnemyInRange = 1, TakingHits = 2, HawkeyeUsed = 4, OwnerDied = 8,
                OwnerStartedRobbing = 16)
    INNER_ENUM(HawkState, int32_t, Stationary, TakingOff, Landing, Flying)

    HawkState State() const noexcept { return m_state; }
    void Init(CharacterRendererHuman& ownerRenderer) override;
    void DeInit() override;
    void LateTick() override;
    RECORD(HawkController)

private:
    // Reasons to take off.
    void OnTaskStarted(CharacterHuman& owner, CharacterTask& task);
    void OnOwnerPunched(Character& victim, Character& attacker, PunchInfo&);
    void OnOwnerDead(Character&, const PunchInfo&) { TakeOffFor(TakeOffReasons::OwnerDied); }
    void OnOwnerEffectChanged(Punchable&, CharacterEffect& effect, bool isAdded);
    void TakeOffFor(TakeOffReasons reason) {
        if (HasAnyFlag(m_takeOffReasons, reason)) TryTakeoff();
    }
    void TryTakeoff();
    /// Only checks at intervals; otherwise returns `answerBetweenChecks`.
    bool IsEnemyInRange(bool answerBetweenChecks);

    // Each frame.
    void Sit();
    void TakeOff();
    void Fly();
    bool WantsToLand();
    void Land();
    void TouchDown();
    void Settle();

    float Height() const { return GetObject().Position().Y; }
    void UpdateCircleSpeed();
    void FollowOwner(float smoothTime);
    void MoveAlongCircle();
    // Turn by `part` of the remaining angle; 1 turns all the way.
    void FaceAlongCircle(float part);
    void Face(Vector3f direction, float part);

    void PlaySampled(const std::string& name, float part, float fade);

    TakeOffReasons m_takeOffReasons =
        TakeOffReasons::EnemyInRange | TakeOffReasons::TakingHits | TakeOffReasons::HawkeyeUsed;
    engine::Handle<engine::Animation> m_hawkAnimation;
    std::string m_animRunFrontStart = "h_str_run_front_start", m_animRunFront = "h_str_run_front";
    std::string m_animIdleWait = "h_str_idle_wait", m_animStart = "h_start", m_animEnd = "h_end";
    std::string m_animFlying = "h_flying";
    // In metres and seconds.
    float m_flySpeed = 20, m_minFlyTime = 6, m_flyHeight = 4, m_landingHeight = 1, m_takeoffHeight = 2;
    float m_takeoffTime = 8, m_scoutRadius = 6;
    // While the hawk lands, these multiply the speeds at which its circle shrinks, it sinks, and it circles.
    float m_rLandMod = 1, m_hLandMod = 1, m_cLandMod = 1.4f;
    float m_enemyCheckTime = 0.3f;

    bool m_hasHawkeyeEffect = false;
    float m_circleSpeed = 0.7853982f; // radians per second
    float m_currentRadius = 0.1f, m_circleGrowSpeed = 2, m_climbSpeed = 6;
    double m_nextLandingTime = 0, m_nextEnemyCheck = 0;
    float m_currentAngle = 0, m_yPos = 0;
    float m_animFlyTime = 4;     // the first half of the landing clip, in which the hawk still flies
    float m_landingTimeLeft = 0; // until the end of that half
    Vector3f m_spiralCenter, m_smoothVelocity;
    HawkState m_state{};
    ViewSubscriptions m_subscriptions;
};
