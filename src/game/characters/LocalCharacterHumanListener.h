/*
 * Turns the callbacks of ICharacterHumanListener into direct calls on the object concerned: the
 * state controller, the session, the health controller, the house or the normal locomotion mode.
 * Nothing is queued and no reply is awaited, so the call that makes the change has been made when
 * the callback returns. Code that raises a callback must therefore expect the character's state to
 * differ right after it. The class has no state of its own.
 */
#pragma once

#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHuman.h"

/// Answers each proposal immediately, as in a battle that runs only in this program.
class LocalCharacterHumanListener : public ICharacterHumanListener {
public:
    // These have already happened. They only need to be sent to other machines.
    void OnSignificantChangeMove(CharacterHuman&, Vector2f, bool, bool) override {}
    void OnProcessNextAction(CharacterHuman&, int32_t) override {}
    void OnComboReset(CharacterHuman&) override {}
    void OnBreakMoveToTarget(Character&) override {}
    void OnSpringboardJump(CharacterHuman&) override {}
    void OnLoggingHealthCallstacks(Character&, const CharacterHealthController::HealthLogInfo&) override {}

    void OnReachMovePoint(CharacterHuman& human) override { human.StateController().SetReachMoveToPoint(); }
    void OnSetCharacterState(CharacterHuman& human, CharacterAction action, float value) override {
        human.StateController().SetState(action, value);
    }
    // The session handles both ends of an interaction. Only the end carries a result, which is
    // passed on unchanged.
    void OnBeginProcessInteract(CharacterHuman& human, InteractiveObject& object) override {
        Session().BeginProcessInteract(human, object);
    }
    void OnEndProcessInteract(CharacterHuman& human, InteractiveObject& object, bool isSuccess) override {
        Session().EndProcessInteract(human, object, isSuccess);
    }
    void OnDropFire(CharacterHuman& human) override { human.TryDropFire(/*createTorch*/ true); }
    // The caller decides between running and walking here, unlike in OnAutoRunToTarget, which
    // always runs.
    void OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, bool run) override {
        Session().SetTarget(human, target, run);
    }
    // The amount is passed on as it is. Any limit has to be applied by the health controller.
    void OnIncreaseHealth(Character& character, float count) override {
        character.HealthController->IncreaseHealth(count);
    }
    void OnTakeHit(Punchable& victim, PunchInfo& punch) override { victim.TakeHit(punch); }
    // This handler and the next three are defined in the .cpp file because they need the concrete
    // effect types and the effect clock.
    void OnDodgeTriggered(CharacterEffect& effect, Character& attacker, CharacterHuman& human) override;
    void OnCounterblowTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                                CharacterHuman& human) override;
    void OnParryTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                          CharacterHuman& human) override;
    void OnCastCharacterEffect(Character& attacker, Character& target, CharacterEffect& effect) override;
    // Passes on both the change and the resulting value, so the target doesn't have to derive one
    // from the other.
    void OnAbsorbChanged(Character& target, float delta, float final) override { target.ModifyAbsorb(delta, final); }
    void OnCharacterDead(Character& target, const PunchInfo& punch) override { target.OnDead(punch); }
    void OnThrowStart(CharacterHuman& human) override { ModeOf(human).OnThrowStart(false); } // not by an ability
    // Mind the order: the callback has the reason first, but the mode takes the success flag
    // first.
    void OnThrowWeapon(CharacterHuman& human, ThrowEndReason reason, bool isSuccess) override {
        ModeOf(human).OnThrowedWeapon(isSuccess, reason);
    }
    void OnSetStateThrow(CharacterHuman& human) override { ModeOf(human).OnSetStateThrow(human); }
    void OnAutoRunToTarget(CharacterHuman& human) override { ModeOf(human).RunToTarget(/*run*/ true); }
    // The start of a robbery goes to the house, while the later stages (door break, enter and
    // leave) go to the robber's locomotion mode.
    void OnRobbingStart(CharacterHuman& human, RobBuilding& house) override {
        house.StartRobbing(human, nullptr); // without a host's data about the house
    }
    void OnRobbingDoorBreak(CharacterHuman& human, RobBuilding& house) override {
        ModeOf(human).OnRobbingDoorBreak(house);
    }
    void OnRobbingHouseEnter(CharacterHuman& human, RobBuilding& house) override {
        ModeOf(human).OnRobbingHouseEnter(house);
    }
    void OnRobbingHouseLeave(CharacterHuman& human, RobBuilding& house) override {
        ModeOf(human).OnRobbingHouseLeave(house);
    }
    /// Raises the target's event only if the hero that the player controls has missed.
    void OnAttackMissed(Character& attacker, Character& target, MissType type) override {
        if (attacker.IsLocalPlayer()) target.OnAttackMissed(type);
    }

protected:
    // Dereferences ModeNormal without a check, so the human's locomotion must have this mode
    // before any handler that uses it is called.
    static CharacterModeControllerHumanNormal& ModeOf(CharacterHuman& human) { return *human.Locomotion().ModeNormal; }
};
