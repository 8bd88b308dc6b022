/*
 * Acts directly on a character that each step reaches through a TutorialCharacter, which has to
 * yield an existing character by the time the step runs. Most steps write their change once in Do
 * and take nothing back themselves. Two last longer: one holds the character in place until
 * Revert, and the other turns it a little further on each call of IsDone until the turn is
 * complete.
 */
#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/world/Fires.h"
#include "game/effects/kinds/Dodging.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"

// Steps that control a character's weapons, state, position and direction.

/// Keeps a character in place, even if it is pushed.
class ImmobilizeTargetTutorialAction final : public OverrideStep {
    void Apply() override {
        GetCharacter().Locomotion().Immobilized = true;
        // TickShown measures every displacement from this position, so it has to be taken before
        // the first tick.
        _originalPosition = GetCharacter().Position();
    }
    // Move gets an offset here, not a position. With the original position at X = 2 and the
    // character pushed to X = 5, the offset is -3; without a push it is zero.
    void TickShown() override { GetCharacter().Move(_originalPosition - GetCharacter().Position()); }
    void Revert() override { GetCharacter().Locomotion().Immobilized = false; }
    RECORD(ImmobilizeTargetTutorialAction)

private:
    CharacterHuman& GetCharacter() const { return *_targetContainer->CharacterHuman(); }

    TutorialCharacter _targetContainer;
    Vector3f _originalPosition;
};
DESCRIBE(ImmobilizeTargetTutorialAction, Base<OverrideStep>, _targetContainer)

class SetWeaponPowerTutorialAction final : public InstantStep {
    void Do() override {
        const Character& fighter = *m_respawnContainer->Character();
        // Either hand can be empty. Both weapons get the full m_power; it isn't split between
        // them.
        for (const auto& weapon : {fighter.RightWeapon, fighter.LeftWeapon})
            if (weapon) weapon->SetDamage(m_power);
    }
    RECORD(SetWeaponPowerTutorialAction)

private:
    TutorialCharacter m_respawnContainer;
    float m_power = 0;
};
DESCRIBE(SetWeaponPowerTutorialAction, Base<InstantStep>, m_respawnContainer, m_power)

/// Sets the chance of the character's first dodge effect, if it has one.
class SetDodgingChanceTutorialAction final : public InstantStep {
    void Do() override {
        // The return ends the search, so a second dodge effect keeps its chance.
        for (const auto& effect : m_respawnContainer->Character()->CharacterEffects)
            if (auto* dodging = dynamic_cast<CharacterEffectDodging*>(effect.Get()))
                return dodging->SetDodgeChance(m_dodgeChance);
    }
    RECORD(SetDodgingChanceTutorialAction)

private:
    TutorialCharacter m_respawnContainer;
    double m_dodgeChance = 1;
};
DESCRIBE(SetDodgingChanceTutorialAction, Base<InstantStep>, m_respawnContainer, m_dodgeChance)

class AttachTorchTutorialAction final : public InstantStep {
    void Do() override { ZR_Core::Interactive::GiveTorch(*_targetContainer->CharacterHuman()); }
    RECORD(AttachTorchTutorialAction)

private:
    TutorialCharacter _targetContainer;
};
DESCRIBE(AttachTorchTutorialAction, Base<InstantStep>, _targetContainer)

/// Simulates pressing or releasing a button for the character.
class SetCharacterStateTutorialAction final : public InstantStep {
    // Written once. This step doesn't reset the state itself when it is over.
    void Do() override { m_respawnContainer->CharacterHuman()->StateController().SetState(m_action, m_value); }
    RECORD(SetCharacterStateTutorialAction)

private:
    TutorialCharacter m_respawnContainer;
    CharacterAction m_action = CharacterAction::Attack1;
    bool m_value = true;
};
DESCRIBE(SetCharacterStateTutorialAction, Base<InstantStep>, m_respawnContainer, m_action, m_value)

/// A disabled character disappears until it is enabled again.
class SetEnabledCharacterStateTutorialAction final : public InstantStep {
    void Do() override { _container->Character()->SetActive(_state); }
    RECORD(SetEnabledCharacterStateTutorialAction)

private:
    TutorialCharacter _container;
    bool _state = false;
};
DESCRIBE(SetEnabledCharacterStateTutorialAction, Base<InstantStep>, _container, _state)

class LookCharacterToPointTutorialAction final : public WaitUntilStep {
    // Fixes both ends of the turn once, so a point that moves later isn't followed. The point
    // needs some horizontal distance from the character, or the offset has no direction.
    void OnShown() override {
        const Character& fighter = *m_container->Character();
        Vector3f offset = m_point->Position() - fighter.Position();
        // Keeps the turn level: a point at (3, 5, 4) seen from (0, 1, 0) gives the direction (3,
        // 0, 4).
        offset.Y = 0;
        m_currentRotateTime = 0;
        m_startRotation = fighter.Rotation();
        m_finishRotation = Quaternion::LookRotation(offset);
    }
    // Advances the turn as well as testing for its end, so it has to run once per frame. With
    // m_rotateTime 0 the first call is already done, and the division by it is not reached.
    bool IsDone() override {
        m_currentRotateTime += engine::Time::FrameTime();
        const bool isDone = m_currentRotateTime >= m_rotateTime;
        m_container->Character()->SetRotation(isDone ? m_finishRotation
                                                     : Interpolate(m_currentRotateTime / m_rotateTime));
        return isDone;
    }
    RECORD(LookCharacterToPointTutorialAction)

private:
    /// Interpolates along the shorter rotation.
    Quaternion Interpolate(float fraction) const {
        // A quaternion and its negative are the same rotation. A negative dot product means that a
        // plain blend would go the long way round, so the end is negated.
        const float sign = Quaternion::Dot(m_startRotation, m_finishRotation) < 0 ? -1 : 1;
        // A weighted sum of two different unit quaternions is shorter than 1, so it is normalized
        // to be a rotation again.
        return Quaternion::Normalize(m_startRotation * (1 - fraction) + m_finishRotation * (fraction * sign));
    }

    TutorialCharacter m_container;
    engine::Handle<engine::SceneObject> m_point;
    float m_rotateTime = 0, m_currentRotateTime = 0; // seconds
    Quaternion m_startRotation = Quaternion::identity, m_finishRotation = Quaternion::identity;
};
DESCRIBE(LookCharacterToPointTutorialAction, Base<WaitUntilStep>, m_container, m_point, m_rotateTime)
