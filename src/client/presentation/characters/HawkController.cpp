/*
 * Moves a pet hawk through a cycle of sitting, spiralling up, circling and spiralling down. Events
 * of the owner and the search for enemies lead to TryTakeoff, which acts only on a sitting or
 * landing hawk; LateTick then runs the step of the current state. The airborne states share a
 * centre that trails the owner, a radius, an angle and a height. A step changes these first, then
 * MoveAlongCircle turns them into a position, and only then is the hawk turned, because its
 * direction depends on that position.
 */
#include "client/presentation/characters/HawkController.h"

#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/presentation/characters/CharacterRendererHuman.h"
#include "core/math/SmoothDamp.h"
#include "core/utils/RandomUtils.h"
#include "engine/routine/Time.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffect.h"

using engine::Time;

DESCRIBE(HawkController, Base<CharacterPetController>, m_takeOffReasons, m_hawkAnimation, m_animRunFrontStart,
         m_animRunFront, m_animIdleWait, m_animStart, m_animEnd, m_animFlying, m_flySpeed, m_minFlyTime, m_flyHeight,
         m_landingHeight, m_takeoffHeight, m_takeoffTime, m_scoutRadius, m_rLandMod, m_hLandMod, m_cLandMod,
         m_enemyCheckTime)

void HawkController::Init(CharacterRendererHuman& ownerRenderer) {
    CharacterPetController::Init(ownerRenderer);
    // With a radius of 6, a height of 4 and a time of 8, the circle grows by 0.75 m/s and the hawk
    // climbs by 0.5 m/s. Later changes to those settings don't reach these speeds.
    m_circleGrowSpeed = m_scoutRadius / m_takeoffTime;
    m_climbSpeed = m_flyHeight / m_takeoffTime;
    m_nextLandingTime = m_nextEnemyCheck = Time::Game();
    m_currentAngle = 0;
    m_spiralCenter = OwnerTag->Position();
    // Land and TouchDown divide by this, so the landing clip must exist and have a length above
    // zero.
    m_animFlyTime = m_hawkAnimation->State(m_animEnd)->Length() / 2;
    m_subscriptions.Add(Owner().Locomotion().EventTaskStarted, Method<&HawkController::OnTaskStarted>(this));
    m_subscriptions.Add(Owner().EventCharacterPunched, Method<&HawkController::OnOwnerPunched>(this));
    m_subscriptions.Add(Owner().EventDead, Method<&HawkController::OnOwnerDead>(this));
    m_subscriptions.Add(Owner().EventCharacterEffectChanged, Method<&HawkController::OnOwnerEffectChanged>(this));
}
void HawkController::DeInit() {
    m_subscriptions.Clear();
    CharacterPetController::DeInit();
}

// ---- Reasons to take off

void HawkController::OnTaskStarted(CharacterHuman& owner, CharacterTask& task) {
    const CharacterTaskIDsHuman& ids = *owner.Locomotion().TaskIDs;
    if (task.GetID() == ids.RobbingStart) TakeOffFor(TakeOffReasons::OwnerStartedRobbing);
    // A take-off just above has already changed the state, so its clip isn't replaced by one for
    // sitting.
    if (m_state != HawkState::Stationary) return;
    m_hawkAnimation->Play(task.GetID() == ids.MoveStart ? m_animRunFrontStart
                          : task.GetID() == ids.Move    ? m_animRunFront
                                                        : m_animIdleWait);
}

void HawkController::OnOwnerPunched(Character& victim, Character& attacker, PunchInfo&) {
    if (&victim != &attacker) TakeOffFor(TakeOffReasons::TakingHits);
}

void HawkController::OnOwnerEffectChanged(Punchable&, CharacterEffect& effect, bool) {
    if (effect.CharacterEffectType() == CharacterEffectType::Hawkeye)
        m_hasHawkeyeEffect = Owner().HasEffect(CharacterEffectType::Hawkeye);
    // Runs for a change of any effect, so while Hawkeye lasts, another effect that comes or goes
    // can also send the hawk up again.
    if (m_hasHawkeyeEffect) TakeOffFor(TakeOffReasons::HawkeyeUsed);
}

// All callers share one timer. Between checks, Sit and Land pass false, so that they don't take
// off without a fresh result, while WantsToLand passes true, so that the hawk stays up until a
// check finds nobody.
bool HawkController::IsEnemyInRange(bool answerBetweenChecks) {
    // The owner is deregistered after its death.
    if (Time::Game() < m_nextEnemyCheck || !Owner().IsRegistered()) return answerBetweenChecks;
    m_nextEnemyCheck = Time::Game() + m_enemyCheckTime;
    return std::ranges::any_of(GameProgram().BattleController()->CharacterManager->Objects,
                               [this](const auto& other) { return IsNearEnemy(Owner(), *other); });
}

/// Starts the clip at `part` of its length, for example in its first wing beat, so that the pose is right immediately.
void HawkController::PlaySampled(const std::string& name, float part, float fade) {
    const auto clip = m_hawkAnimation->State(name);
    if (!clip) return;
    clip->SetNormalizedTime(part);
    if (fade > 0)
        m_hawkAnimation->CrossFade(name, fade);
    else
        m_hawkAnimation->Play(name);
    m_hawkAnimation->Sample();
}

void HawkController::TryTakeoff() {
    // A reason that arises in the air is dropped here, so it doesn't postpone the landing time
    // either.
    if (m_state != HawkState::Stationary && m_state != HawkState::Landing) return;
    // An interrupted landing keeps its angle, radius and centre, so the hawk climbs on from where
    // it is.
    if (m_state == HawkState::Landing) {
        m_hawkAnimation->CrossFade(m_animFlying);
    } else {
        PlaySampled(m_animStart, 0.25f, 0);
        m_currentAngle = BX::Core::RandomUtils::GetRandomNumber(0.0f, 360.0f); // radians, but any value will do
        m_spiralCenter = GetObject().Position();
    }
    GetObject().SetParent(OwnerRenderer->GetObject().Parent());
    m_state = HawkState::TakingOff;
    // Otherwise the next landing would start in TouchDown, without its approach.
    m_landingTimeLeft = 0;
    m_nextLandingTime = Time::Game() + m_minFlyTime;
}

// ---- Each frame

void HawkController::LateTick() {
    switch (m_state) {
    case HawkState::Stationary: return Sit();
    case HawkState::TakingOff: return TakeOff();
    case HawkState::Landing: return Land();
    case HawkState::Flying: return Fly();
    }
}

void HawkController::UpdateCircleSpeed() {
    constexpr float MinSpeed = 0.2617994f, MaxSpeed = 6.2831855f; // 15 and 360 degrees per second
    // At a radius of 6 and a speed of 20 this gives 3.3 radians per second. Below a radius of
    // about 3.2 the upper limit applies, also at 0, where the quotient is infinite.
    m_circleSpeed = std::clamp(m_flySpeed / m_currentRadius, MinSpeed, MaxSpeed);
}
void HawkController::FollowOwner(float smoothTime) {
    m_spiralCenter = SmoothDamp(m_spiralCenter, OwnerTag->Position(), m_smoothVelocity, smoothTime, Time::FrameTime());
}
void HawkController::MoveAlongCircle() {
    GetObject().SetPosition({m_spiralCenter.X + std::sin(m_currentAngle) * m_currentRadius, m_yPos,
                             m_spiralCenter.Z + std::cos(m_currentAngle) * m_currentRadius});
}
void HawkController::Face(Vector3f direction, float part) {
    // Keeps the hawk level. Without a horizontal direction, as in the centre of the circle, it
    // keeps its rotation.
    direction.Y = 0;
    if (direction.sqrMagnitude() < 1e-6f) return;
    GetObject().SetRotation(
        Quaternion::SLerpUnclamped(GetObject().Rotation(), Quaternion::LookRotation(direction), std::min(part, 1.0f)));
}
void HawkController::FaceAlongCircle(float part) {
    // At angle 0 the hawk is on the +Z side of the centre, and the cross product points to +X,
    // which is where a growing angle takes it.
    Face(Vector3f::Cross(m_spiralCenter - GetObject().Position(), Vector3f::up), part);
}

void HawkController::Sit() {
    if (HasAnyFlag(m_takeOffReasons, TakeOffReasons::EnemyInRange) && IsEnemyInRange(/*answerBetweenChecks*/ false))
        return TryTakeoff();
    Face(OwnerRenderer->GetDirection(), 2 * Time::FrameTime());
    const Vector3f position = GetObject().LocalPosition();
    // Removes what is left of the distance to the owner's tag after Settle has attached the hawk
    // to it.
    if (!position.Equals({}))
        GetObject().SetLocalPosition(SmoothDamp(position, {}, m_smoothVelocity, 0.1f, Time::FrameTime()));
}

void HawkController::TakeOff() {
    const float seconds = Time::FrameTime();
    // While low, the hawk spreads out and climbs faster but circles more slowly, and faces away
    // from the centre. With the default settings the radius grows by 3.75 m/s, from 0 to 6 in 1.6
    // seconds.
    const bool isLow = Height() - m_spiralCenter.Y < m_takeoffHeight;
    UpdateCircleSpeed();
    m_currentRadius = std::clamp(m_currentRadius + (isLow ? 5 : 1) * m_circleGrowSpeed * seconds, 0.0f, m_scoutRadius);
    m_currentAngle += (isLow ? 0.4f : 1) * seconds * m_circleSpeed;
    if (Owner().IsRegistered() && Owner().Alive) FollowOwner(0.5f);
    // Starts from the actual height, because m_yPos isn't updated while the hawk sits.
    m_yPos = std::clamp(Height() + (isLow ? 2 : 1) * m_climbSpeed * seconds, m_spiralCenter.Y,
                        m_spiralCenter.Y + m_flyHeight);
    MoveAlongCircle();
    if (isLow)
        Face(GetObject().Position() - m_spiralCenter, 10 * seconds);
    else
        FaceAlongCircle(10 * seconds);
    if (!m_hawkAnimation->IsPlaying(m_animStart) && !m_hawkAnimation->IsPlaying(m_animFlying))
        m_hawkAnimation->CrossFade(m_animFlying);
    // Only the radius decides this; Fly climbs the rest of the way.
    if (m_currentRadius >= m_scoutRadius) m_state = HawkState::Flying;
}

void HawkController::Fly() {
    const float seconds = Time::FrameTime();
    UpdateCircleSpeed();
    m_currentAngle += seconds * m_circleSpeed;
    // Once the owner is dead or deregistered, the hawk circles above the last centre.
    if (Owner().IsRegistered() && Owner().Alive) FollowOwner(0.5f);
    const float targetHeight = m_spiralCenter.Y + m_flyHeight, climb = m_climbSpeed * seconds;
    // The limit at the target height keeps the hawk from overshooting it and swinging up and down
    // when the owner changes level.
    if (m_yPos > targetHeight)
        m_yPos = std::clamp(Height() - climb, targetHeight, targetHeight + m_flyHeight);
    else if (m_yPos < targetHeight)
        m_yPos = std::clamp(Height() + climb, m_spiralCenter.Y, targetHeight);
    MoveAlongCircle();
    FaceAlongCircle(1);
    if (!WantsToLand()) return;
    m_state = HawkState::Landing;
    m_rLandMod = m_hLandMod = m_cLandMod = 1; // shrinks its circle, sinks and circles at the usual speeds
}

bool HawkController::WantsToLand() {
    const CharacterHuman& owner = Owner();
    if (!owner.IsRegistered() || owner.Dead() || owner.Locomotion().State->IsRobbing() ||
        owner.HasEffect(CharacterEffectType::Hawkeye))
        return false;
    // The enemy check comes last, so it doesn't use up the shared timer before the minimum flying
    // time is over.
    return Time::Game() > m_nextLandingTime && !IsEnemyInRange(/*answerBetweenChecks*/ true);
}

void HawkController::Land() {
    const float seconds = Time::FrameTime();
    const float height = Height() - OwnerTag->Position().Y;
    UpdateCircleSpeed();
    m_currentRadius = std::clamp(m_currentRadius - m_rLandMod * m_circleGrowSpeed * seconds, 0.0f, m_scoutRadius);
    m_currentAngle += seconds * m_circleSpeed * m_cLandMod;
    FollowOwner(0.1f);
    m_yPos =
        std::clamp(Height() - m_hLandMod * m_climbSpeed * seconds, m_spiralCenter.Y, m_spiralCenter.Y + m_flyHeight);
    MoveAlongCircle();
    // Unlike in Sit, an enemy interrupts the landing even if EnemyInRange isn't among the reasons
    // to take off.
    if (IsEnemyInRange(/*answerBetweenChecks*/ false)) {
        TryTakeoff();
    } else if (m_landingTimeLeft > 0) {
        TouchDown();
    } else if (!m_hawkAnimation->IsPlaying(m_animEnd)) {
        FaceAlongCircle(1);
        if (height > m_landingHeight) return;
        PlaySampled(m_animEnd, 0, 0.3f);
        m_landingTimeLeft = m_animFlyTime; // radius and height reach 0 in the middle of the clip
        // Chosen so that the remaining distances are covered in exactly that time. For a radius of
        // 1.5, a height of 1 and 1 second, with growth and climb speeds of 0.75 and 0.5, both
        // factors become 2.
        m_rLandMod = m_currentRadius / m_animFlyTime / m_circleGrowSpeed;
        m_hLandMod = height / m_animFlyTime / m_climbSpeed;
        m_cLandMod = 0.8f;
    }
}

void HawkController::TouchDown() {
    const float seconds = Time::FrameTime();
    m_landingTimeLeft -= seconds;
    // Falls from 0.8 to 0 in two thirds of the landing time, so the hawk comes straight in for the
    // last third.
    m_cLandMod = std::clamp(m_cLandMod - 1.2f / m_animFlyTime * seconds, 0.0f, 1.0f);
    if (m_landingTimeLeft <= 0) return Settle();
    // If the next frame is as long as this one, it will end the landing, so the hawk starts to
    // turn the way its owner faces; Sit completes the turn.
    const bool isLastFrame = m_landingTimeLeft < seconds;
    Face(isLastFrame ? OwnerRenderer->GetDirection() : OwnerTag->Position() - GetObject().Position(), 10 * seconds);
}

void HawkController::Settle() {
    // Fades over the second half of the landing clip. The idle clip then stays until the owner's
    // next task starts.
    m_hawkAnimation->CrossFade(m_animIdleWait, m_animFlyTime);
    m_state = HawkState::Stationary;
    m_landingTimeLeft = m_currentAngle = m_currentRadius = 0;
    m_spiralCenter = OwnerTag->Position();
    GetObject().SetParent(OwnerTag);
}
