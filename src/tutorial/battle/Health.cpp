#include "app/launch/MainManagerBase.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"

// Steps that control health, shock, stun and blocking.

/// From now on, the character's health never falls below m_healthPercent.
class FreezeCharacterHealthTutorialAction final : public InstantStep {
    void Do() override {
        const auto fighter = m_respawnContainer->Character();
        if (fighter && fighter->IsValid() && fighter->Alive)
            fighter->HealthController->MinHealthPercent = m_healthPercent;
    }
    RECORD(FreezeCharacterHealthTutorialAction)

private:
    TutorialCharacter m_respawnContainer;
    float m_healthPercent = 0; // 1: full health
};
DESCRIBE(FreezeCharacterHealthTutorialAction, Base<InstantStep>, m_respawnContainer, m_healthPercent)

/// Sets the character's maximum health and heals it completely.
class SetCharacterMaxHealthTutorialAction final : public InstantStep {
    void Do() override {
        auto& health = *m_respawnContainer->Character()->HealthController;
        health.SetMaxHealthFunc([maximum = m_health] { return maximum; });
        health.SetInitialValue(m_health);
    }
    RECORD(SetCharacterMaxHealthTutorialAction)

private:
    TutorialCharacter m_respawnContainer;
    float m_health = 0;
};
DESCRIBE(SetCharacterMaxHealthTutorialAction, Base<InstantStep>, m_respawnContainer, m_health)

class ReachTargetHealthThresholdTutorialAction final : public WaitUntilStep {
    bool IsDone() override {
        const auto& health = *_targetContainer->CharacterHuman()->HealthController;
        return health.GetCurrentHealthInPercent() < _thresholdPercentage;
    }
    RECORD(ReachTargetHealthThresholdTutorialAction)

private:
    TutorialCharacter _targetContainer;
    float _thresholdPercentage = 0; // 100: full health
};
DESCRIBE(ReachTargetHealthThresholdTutorialAction, Base<WaitUntilStep>, _targetContainer, _thresholdPercentage)

/// Keeps the player's last hero alive. Instead of dying, the hero is healed in several steps.
class ActivatePlayerGodModeTutorialAction final : public OverrideStep {
    void Apply() override {
        m_shownSubscriptions.Add(PlayerInput().EventPlayerChanged,
                                 [this](base::Ptr<CharacterHuman>) { TrySetLastCharacter(); });
        m_drakar = Battle().DrakarManager->GetCharacterDrakar(Session().AccountID());
        m_currentHealingCount = 0;
        TrySetLastCharacter();
    }
    void TickShown() override {
        if (!m_lastCharacter || m_currentHealingCount <= 0 ||
            (m_startHealingAction && !m_startHealingAction->IsHidden()))
            return;
        m_timeForNextHealing -= TimeManager::DeltaTime;
        if (m_timeForNextHealing > 0) return;
        m_timeForNextHealing += m_healingInterval;
        m_currentHealingCount--;
        m_lastCharacter->HealthController->IncreaseHealth(m_currentIncreaseHealth);
    }
    void Revert() override { // the minimum health stays set
        m_healthSubscriptions.Clear();
        m_lastCharacter = nullptr;
        m_drakar = nullptr;
    }
    RECORD(ActivatePlayerGodModeTutorialAction)

private:
    /// If any heroes are still waiting in the ship, this isn't the last one.
    void TrySetLastCharacter() {
        if (m_drakar->Characters.Exists([](const auto& hero) { return hero->State() == DrakarCharacterState::Wait; }))
            return;
        m_healthSubscriptions.Clear();
        if (m_lastCharacter) m_lastCharacter->HealthController->MinHealthPercent = 0;
        m_lastCharacter = PlayerInput().Player();
        if (!m_lastCharacter) return;
        HealthController& health = *m_lastCharacter->HealthController;
        health.MinHealthPercent = m_healthPercent;
        m_healthSubscriptions.Add(health.EventHealthChange, [this](HealthController& changed, float,
                                                                   base::Ptr<const PunchInfo>) { OnHealth(changed); });
    }
    void OnHealth(const HealthController& health) {
        if (std::abs(health.CurrentHealth() - m_healthPercent * health.MaxHealth()) >= 0.01f) return;
        m_timeForNextHealing = 0;
        m_currentHealingCount = m_healingCount;
        m_currentIncreaseHealth = (health.MaxHealth() - health.CurrentHealth()) / float(m_healingCount);
        if (m_actionAfterFirstDead->IsDefault()) m_actionAfterFirstDead->ForceStartShow();
    }

    engine::Handle<TutorialAction> m_actionAfterFirstDead; // starts when the hero would have died for the first time
    engine::Handle<TutorialAction> m_startHealingAction;   // healing waits until this step has ended; optional
    float m_healthPercent = 0.01f;                         // the minimum health; 1: full health
    float m_healingInterval = 0.3f;                        // seconds
    int32_t m_healingCount = 10;

    base::Ptr<Drakar> m_drakar;
    base::Ptr<CharacterHuman> m_lastCharacter;
    Subscriptions m_healthSubscriptions;
    int32_t m_currentHealingCount = 0; // how many more times the hero is healed
    float m_currentIncreaseHealth = 0, m_timeForNextHealing = 0;
};
DESCRIBE(ActivatePlayerGodModeTutorialAction, Base<OverrideStep>, m_actionAfterFirstDead, m_startHealingAction,
         m_healthPercent, m_healingInterval, m_healingCount)

// ---- Shock: for a while after a hit, a character must finish its reaction to the hit before it can act. While a
// character is immune, usual hits don't interrupt it.

/// Freezes the character's shock, so that it neither grows nor wears off.
class FreezeCharacterShockState final : public TutorialActionWithHideSettings {
    void OnShown() override {
        const float now = TimeManager::BattleHostTime();
        m_deltas = Times().ConvertAll([now](const float* time) { return now - *time; });
        m_shownSubscriptions.Add(MainManager::Instance()->EventApplicationPause, [this](bool isPaused) {
            if (!isPaused) TickShown(); // before the next frame, since the battle's clock didn't stop
        });
    }
    void TickShown() override {
        const float now = TimeManager::BattleHostTime();
        const auto times = Times();
        for (size_t i = 0; i < times.size(); ++i) *times[i] = now - m_deltas[i];
    }
    RECORD(FreezeCharacterShockState)

private:
    BXList<float*> Times() const {
        auto& state = *_targetContainer->CharacterHuman()->Locomotion().State;
        return {&state.m_shockTimeStart, &state.m_shockTimeEnd, &state.m_hitImmuneTimeStart, &state.m_hitImmuneTimeEnd};
    }

    TutorialCharacter _targetContainer;
    BXList<float> m_deltas; // how long ago each of Times() was; negative for future ones
};
DESCRIBE(FreezeCharacterShockState, Base<TutorialActionWithHideSettings>, _targetContainer)

class FreezeCharacterStunState final : public TutorialActionWithHideSettings {
    void TickShown() override {
        CharacterHuman& fighter = *_targetContainer->CharacterHuman();
        fighter.SetStunningTime(fighter.StunningTime() + TimeManager::DeltaTime);
    }
    RECORD(FreezeCharacterStunState)

private:
    TutorialCharacter _targetContainer;
};
DESCRIBE(FreezeCharacterStunState, Base<TutorialActionWithHideSettings>, _targetContainer)

namespace {
const CharacterLocomotionStateHuman& StateOf(const TutorialCharacter& fighter) {
    return *fighter->CharacterHuman()->Locomotion().State;
}
bool HasPassed(float time) { return time <= TimeManager::BattleHostTime(); }
/// The fraction of the time span that has passed.
float ElapsedFraction(float start, float end) { return (TimeManager::BattleHostTime() - start) / (end - start); }
}

class CharacterShockStateThresholdTutorialAction final : public WaitUntilStep {
    bool IsDone() override {
        const auto& state = StateOf(_targetContainer);
        return !HasPassed(state.m_shockTimeEnd) &&
               ElapsedFraction(state.m_shockTimeStart, state.m_shockTimeEnd) > _shockThreshold;
    }
    RECORD(CharacterShockStateThresholdTutorialAction)

private:
    TutorialCharacter _targetContainer;
    float _shockThreshold = 0; // a fraction of the duration, as in the two steps below
};
DESCRIBE(CharacterShockStateThresholdTutorialAction, Base<WaitUntilStep>, _targetContainer, _shockThreshold)

/// Waits for a given fraction of the phase in which a shocked character could block. The current rules don't allow it.
class CharacterShockBlockStateThresholdTutorialAction final : public WaitUntilStep {
    bool IsDone() override {
        const auto& rules = Rules();
        const auto& state = StateOf(_targetContainer);
        const float start = state.m_shockTimeStart + rules.CharacterShockedUnblockableTime;
        return !HasPassed(state.m_shockTimeEnd) &&
               ElapsedFraction(start, start + rules.CharacterHitBlockableTime) > _blockThreshold;
    }
    RECORD(CharacterShockBlockStateThresholdTutorialAction)

private:
    TutorialCharacter _targetContainer;
    float _blockThreshold = 0;
};
DESCRIBE(CharacterShockBlockStateThresholdTutorialAction, Base<WaitUntilStep>, _targetContainer, _blockThreshold)

class CharacterShockImmunityStateThresholdTutorialAction final : public WaitUntilStep {
    bool IsDone() override {
        const auto& state = StateOf(_targetContainer);
        return !HasPassed(state.m_hitImmuneTimeEnd) &&
               ElapsedFraction(state.m_hitImmuneTimeStart, state.m_hitImmuneTimeEnd) > _immunityThreshold;
    }
    RECORD(CharacterShockImmunityStateThresholdTutorialAction)

private:
    TutorialCharacter _targetContainer;
    float _immunityThreshold = 0;
};
DESCRIBE(CharacterShockImmunityStateThresholdTutorialAction, Base<WaitUntilStep>, _targetContainer, _immunityThreshold)

class CharacterIsShockImmuneTutorialAction final : public WaitUntilStep {
    bool IsDone() override {
        return _targetContainer->CharacterHuman()->Locomotion().ModeNormal->IsHitImmuneTimeActive();
    }
    RECORD(CharacterIsShockImmuneTutorialAction)

private:
    TutorialCharacter _targetContainer;
};
DESCRIBE(CharacterIsShockImmuneTutorialAction, Base<WaitUntilStep>, _targetContainer)

// ---- Blocking

/// Makes a character block continuously.
class ForceCharacterBlockTutorialAction final : public OverrideStep {
    void Apply() override { TickShown(); }
    void TickShown() override {
        const auto fighter = GetCharacter();
        if (!fighter) return;
        if (_addImmunity) {
            auto& state = *fighter->Locomotion().State;
            state.m_shockTimeStart = state.m_shockTimeEnd = 0;
            state.m_hitImmuneTimeStart = TimeManager::BattleHostTime();
            state.m_hitImmuneTimeEnd = state.m_hitImmuneTimeStart + _immunityTime;
        }
        SetBlock(*fighter, 1);
    }
    void Revert() override {
        if (const auto fighter = GetCharacter()) SetBlock(*fighter, 0);
    }
    RECORD(ForceCharacterBlockTutorialAction)

private:
    /// Null if the character can't block any more.
    engine::Handle<CharacterHuman> GetCharacter() const {
        const auto fighter = _targetContainer->CharacterHuman();
        return fighter && fighter->IsValid() && fighter->Alive ? fighter : nullptr;
    }
    static void SetBlock(CharacterHuman& fighter, float value) {
        if (fighter.IsLocalPlayer())
            PlayerInput().SetState(CharacterAction::Block, value);
        else
            fighter.StateController().SetState(CharacterAction::Block, value);
    }

    TutorialCharacter _targetContainer;
    bool _addImmunity = true; // ends shocks, and usual hits don't interrupt the character
    float _immunityTime = 1;  // how long it lasts after the step's last frame, in seconds
};
DESCRIBE(ForceCharacterBlockTutorialAction, Base<OverrideStep>, _targetContainer, _addImmunity, _immunityTime)

/// Waits until the character blocks.
class ActivateBlockTutorialAction final : public WaitUntilStep {
    bool IsDone() override { return _blockUserContainer->CharacterHuman()->StateIsBlocking(); }
    RECORD(ActivateBlockTutorialAction)

private:
    TutorialCharacter _blockUserContainer;
};
DESCRIBE(ActivateBlockTutorialAction, Base<WaitUntilStep>, _blockUserContainer)
