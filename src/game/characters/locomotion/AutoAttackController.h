#pragma once

#include "core/events/Event.h"
#include "core/math/SmallVectors.h"
#include "game/battle/combat/CharacterConfiguration.h"

/// Decides when a character attacks its target automatically. The character's normal mode
/// (CharacterModeControllerHumanNormal) carries out the attacks.
class AutoAttackController : public base::Object {
public:
    enum class State : uint8_t { None, AutoAttack, BreakedAttack };
    static constexpr CharacterAction AutoAttackAction = CharacterAction::Attack1;

    ActionNative<> EventNeedMoveToTarget;
    ActionNative<> EventWantLock; ///< the target is defeated, and the character needs another one

    void Init(CharacterHuman& character);
    void DeInit();
    void Tick();
    /// True for characters that a player controls, and for all others while their attacks are forced. False for all
    /// once the battle is decided, or heroes would fight on in the final view.
    bool Enabled() const;
    /// The attack that the last Tick chose, or Number if there is none. Returns it only once.
    CharacterAction TakeAutoAttackAction();
    /// The tutorial forbids automatic attacks while the player mustn't fight.
    void SetEnableAutoAttack(bool value);
    void BreakAutoAttack();
    void OnLockOnSameTarget();
    State CurrentState() const { return m_currentState; }
    /// True if nothing can interrupt the attacks.
    bool ForceAutoAttack() const { return m_forceAutoAttack; }
    void SetForceAutoAttack(bool value);

    bool AutoLockActive = false; ///< set while the normal mode itself changes the target
    bool Obstructed = false;     ///< there is an obstacle between the character and its target

    /// The `extraReach` of automatic attacks for CharacterHelper::IsCanInteract.
    static float CalculateAutoAttackDistance(const Character& character);

private:
    static constexpr float ExtraReachFactor = 2.5f;
    static constexpr int32_t MaxSkippedRaycastCount = 5;

    void Interrupt();
    CharacterAction CalcAutoAttackAction();
    /// Returns true if the character has to move closer.
    bool ProcessAutoMovement();
    void OnAttackStarted(Character& character);
    void OnAttackEnd(Character& character);
    void OnTaskStarted(CharacterTask& task, CharacterAction action);
    void OnTaskEnded(CharacterHuman& character, CharacterTask& task);
    void OnChangeTarget(Character& character, base::Ptr<ITarget> oldTarget, base::Ptr<ITarget> newTarget);
    void OnUnLockFinished(CharacterHuman& character, base::Ptr<ITarget> lastTarget, bool wasRunningToTarget);
    void OnSignificantChangeMove(CharacterHuman& character, Vector2f move, bool moveByStick, bool resetsRun);

    base::Ptr<CharacterHuman> m_character;
    Subscriptions m_subscriptions;
    bool m_forceAutoAttack = false;
    base::Ref<ITarget> m_opponent;
    State m_currentState = State::None;
    bool m_enableAutoAttack = true;
    bool m_isManualAttack = false;
    bool m_isNextManualAttack = false;
    State m_stateBeforeBlock = State::None;
    CharacterAction m_lastStartedTask = CharacterAction::Number;
    CharacterAction m_currentAutoAttackAction = CharacterAction::Number;
    int32_t m_skippedRaycastsLeft = 0;
};
