#pragma once

#include "game/characters/CharacterConfiguration.h"

/// Attacks a character's target for him while it is in reach. The normal mode takes its proposals.
class AutoAttackController : public base::Object {
public:
    enum class State : uint8_t { None, AutoAttack, BreakedAttack };
    static constexpr CharacterAction AutoAttackAction = CharacterAction::Attack1;

    ActionNative<> EventNeedMoveToTarget;
    ActionNative<> EventWantLock;

    void Init(CharacterHuman& character);
    void DeInit();
    void Tick();
    bool Enabled() const;
    /// What it proposes now; Number for nothing. Each proposal is taken once.
    CharacterAction TakeAutoAttackAction();
    void SetEnableAutoAttack(bool value);
    void BreakAutoAttack();
    void OnLockOnSameTarget();
    State CurrentState() const { return m_currentState; }

    bool ForceAutoAttack = false; ///< nothing interrupts it
    bool AutoLockActive = false;  ///< the normal mode changes the target itself
    bool Obstructed = false;      ///< something stands between him and his target

    /// How far beyond its reach a weapon still attacks.
    static float CalculateAutoAttackDistance(const Character& character);

private:
    static constexpr float InteractAssumption = 2.5f;
    static constexpr int32_t MaxSkippedRaycastCount = 5;

    base::Ptr<CharacterHuman> m_character;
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
