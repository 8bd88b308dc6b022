/*
 * Carries out what the behaviour tree decides in a fight: attacks, strafing, blocking, abilities,
 * glyphs and reactions to hits. Input and state changes go to the listener through Report, and
 * tasks that hold an input, such as a block, release it in OnEnd. Tasks that react to hits
 * subscribe to the character's events at registration. Some act in the handler; others store a
 * flag or a time for a later update and clear it when the task or the tree ends.
 */
#include "arena/bots/BotTasks.h"
#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/characters/TargetTerrain.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/Abilities.h"

// How a bot fights, and how it reacts to hits. HandleInactiveUpdate is called in every tick, whether or not the tree is
// running the task.

namespace Vevozu::Engine::AI {

using Action = ::CharacterAction; // a character's input. Without "::", CharacterAction is the base class of tasks
using BX::Core::RandomUtils;

/// Attacks, and randomly continues the combo.
class AttackCurrentTarget final : public CharacterAction {
public:
    void OnBegin() override {
        _currentAttack = 0;
        _comboStarted = false;
    }
    // The first update after the cooldown attacks. After that, the run ends when the combo has
    // played out or when a roll against FSMAttackChance decides against another attack.
    TreeStatus OnUpdate() override {
        if (IsOnCooldown()) return TreeStatus::Running;
        if (_currentAttack == 0) return Attack();
        const CharacterComboController& combo = Character().ComboController();
        if (_comboStarted && !combo.GetCurAction() && !combo.GetNextAction()) return TreeStatus::Success;
        // The next attack is already queued, so nothing is decided until the combo has taken it
        // over.
        if (combo.GetNextAction()) return TreeStatus::Running;
        constexpr auto& Chances = ZR_Core::Managers::BalanceManager::FSMAttackChance;
        const size_t attack = size_t(_currentAttack - 1);
        // The table holds the percentage for going on after each attack. With 70, a number below
        // 30 ends the run, and the others lead to another attack.
        if (attack < Chances.size() && RandomUtils::GetRandomNumber(0, 100) < 100 - Chances[attack])
            return TreeStatus::Success;
        _comboStarted = true;
        // Once the table is used up, no more attacks are added, and the task waits for the combo
        // to end.
        return attack < Chances.size() ? Attack() : TreeStatus::Running;
    }
    void OnEnd() override {
        // A run that ended while it was still waiting for the cooldown made no attack, so it
        // doesn't start the cooldown again.
        if (_currentAttack > 0) StartCooldown();
        Report(&ICharacterBehaviourListener::OnSetState, Character(), Action::Attack1, 0.0f);
        Report(&ICharacterBehaviourListener::OnSetIsRunToTarget, Character(), false);
    }
    RECORD(AttackCurrentTarget)

private:
    TreeStatus Attack() {
        if (Character().CanSetState(Action::Attack1, 1))
            Report(&ICharacterBehaviourListener::OnSetState, Character(), Action::Attack1, 1.0f);
        // Counts the attempt even if the character couldn't attack, so the next roll uses the next
        // entry of the table.
        _currentAttack++;
        return TreeStatus::Running;
    }

    bool _comboStarted = true;
    int32_t _currentAttack = 0; // attacks in this run
};
DESCRIBE(AttackCurrentTarget, Base<CharacterAction>)

/// Faces the target for a while.
class LookAtTarget : public CharacterAction {
public:
    void OnBegin() override {
        _randomWaitTimeLeft = RandomUtils::GetRandomNumber(_randomWaitMinTime, _randomWaitMaxTime);
        Report(&ICharacterBehaviourListener::OnCharacterNeedRotateToTarget, Character(), true);
    }
    // Only reads the time; HandleInactiveUpdate counts it down.
    TreeStatus OnUpdate() override { return _randomWaitTimeLeft > 0 ? TreeStatus::Running : TreeStatus::Success; }
    void OnEnd() override { Report(&ICharacterBehaviourListener::OnCharacterNeedRotateToTarget, Character(), false); }
    RECORD(LookAtTarget)

private:
    void HandleInactiveUpdate() override { CountDown(_randomWaitTimeLeft); }
    float _randomWaitMinTime = 0, _randomWaitMaxTime = 0, _randomWaitTimeLeft = 0; // seconds
};
DESCRIBE(LookAtTarget, Base<CharacterAction>, _randomWaitMinTime, _randomWaitMaxTime)

/// Steps aside while facing the target, usually to the other side than last time.
class StrafeNearTarget final : public LookAtTarget {
public:
    void OnBegin() override {
        LookAtTarget::OnBegin();
        // 0 means that the bot hasn't strafed yet, so the first side is random. Later, a roll of 0
        // keeps the side and the others change it.
        if (_lastStrafeDirection == 0)
            _lastStrafeDirection = RandomUtils::GetRandomNumber(0, 2) == 1 ? -1 : 1;
        else if (RandomUtils::GetRandomNumber(0, 4) != 0)
            _lastStrafeDirection = -_lastStrafeDirection;
        Report(&ICharacterBehaviourListener::OnSetState, Character(), Action::Strafe, float(_lastStrafeDirection));
    }
    void OnEnd() override {
        Report(&ICharacterBehaviourListener::OnSetState, Character(), Action::Strafe, 0.0f);
        LookAtTarget::OnEnd();
    }
    RECORD(StrafeNearTarget)

private:
    // Kept between runs, since the next run chooses its side from it. The sign is the side.
    int32_t _lastStrafeDirection = 0;
};
DESCRIBE(StrafeNearTarget, Base<LookAtTarget>)

/// Holds up the shield for the duration of a cooldown.
struct BlockEveryAttack final : CharacterAction {
    void OnBegin() override {
        Report(&ICharacterBehaviourListener::OnSetState, Character(), Action::Block, 1.0f);
        // The cooldown serves as the timer of the block: OnUpdate holds the shield up as long as
        // it runs.
        StartCooldown();
    }
    TreeStatus OnUpdate() override {
        // Hit immunity, a stun or a state that doesn't allow blocking ends the block early.
        const bool canBlock =
            Character().CanSetState(Action::Block, 1) && !Character().IsHitImmune() && !Character().IsStunned();
        return canBlock && IsOnCooldown() ? TreeStatus::Running : TreeStatus::Success;
    }
    void OnEnd() override {
        Report(&ICharacterBehaviourListener::OnSetState, Character(), Action::Block, 0.0f);
        // The block is over, so its timer must not look like a cooldown to checks such as
        // CharacterTaskOnCooldown.
        ResetCooldown();
    }
    RECORD(BlockEveryAttack)
};
DESCRIBE(BlockEveryAttack, Base<CharacterAction>)

// ---- Abilities and glyphs

class ActivateAnyAbility : public CharacterAction {
public:
    // Makes the choice once, at the start; OnUpdate then only tells whether an ability was found.
    // Subclasses narrow the search by overriding IsWanted.
    void OnBegin() override {
        _activatedAbility =
            FindUsableAbility(Character(), [this](const Ability& ability) { return IsWanted(ability); });
        if (_activatedAbility) Report(&ICharacterBehaviourListener::OnActivateAbility, Character(), *_activatedAbility);
    }
    TreeStatus OnUpdate() override { return SuccessIf(bool(_activatedAbility)); }
    void OnEnd() override { _activatedAbility = nullptr; }
    RECORD(ActivateAnyAbility)

private:
    virtual bool IsWanted(const Ability&) const { return true; }
    base::Ptr<Ability> _activatedAbility;
};
DESCRIBE(ActivateAnyAbility, Base<CharacterAction>)

struct ActivateSpecificAbility final : ActivateAnyAbility {
    SharedCharacterEffectType::Field _abilityTypeToActivate;
    RECORD(ActivateSpecificAbility)

private:
    bool IsWanted(const Ability& ability) const override {
        return ability.EffectType() == _abilityTypeToActivate.Get();
    }
};
DESCRIBE(ActivateSpecificAbility, Base<ActivateAnyAbility>, _abilityTypeToActivate)

/// Activates the glyphs one after another. A bot that replaces a player doesn't use the player's glyphs.
class ActivateAnyGlyph final : public CharacterAction {
public:
    TreeStatus OnUpdate() override {
        if (IsOnCooldown() || !_playerGameplayInfo) return TreeStatus::Failure;
        // Starts before the search, so the bot also waits for the cooldown after a search that
        // found no usable glyph.
        StartCooldown();
        const auto& locket = _playerGameplayInfo->Locket;
        for (int32_t i = 0; i < locket.Count(); i++) {
            // Starts at the slot that was activated last and wraps around: with 4 slots and index
            // 2, the order is 2, 3, 0, 1. The last glyph is passed over if it can't be activated
            // or is wasted. An empty locket skips the loop, so there is no division by zero.
            const int32_t slot = (_lastActivatedIndex + i) % locket.Count();
            if (!locket[slot] || !locket[slot]->CanActivate() || locket[slot]->IsWasted()) continue;
            _lastActivatedIndex = slot;
            Report(&ICharacterBehaviourListener::OnActivateGlyph, Character(), *locket[slot], slot);
            return TreeStatus::Success;
        }
        _lastActivatedIndex = 0;
        return TreeStatus::Failure;
    }
    RECORD(ActivateAnyGlyph)

private:
    // Also clears the pointer on deregistration. While it is null, OnUpdate fails and uses no
    // glyph.
    void HandleCharacterRegistration(bool registered) override {
        const bool isBotAccount = registered && Character().IsBotAccountCharacter();
        const auto* info = isBotAccount ? Session().PlayersGameplayInfo.Find(Character().AccountID()) : nullptr;
        _playerGameplayInfo = info ? base::Ptr<AccountGameplayInfo>(*info) : nullptr; // only set for bot accounts
    }
    base::Ptr<AccountGameplayInfo> _playerGameplayInfo;
    int32_t _lastActivatedIndex = 0;
};
DESCRIBE(ActivateAnyGlyph, Base<CharacterAction>)

// ---- Reactions to hits. The first two work whichever task of the tree is running.

/// Makes the character immune for a while, some time after a hit.
class UseCustomHitImmunity final : public CharacterAction {
public:
    // Nothing is left to do when the tree runs the task: the event handler schedules the immunity,
    // and HandleInactiveUpdate starts it.
    TreeStatus OnUpdate() override { return TreeStatus::Success; }
    void OnTreeComplete() override { _scheduledHitImmunityStart = None; }
    RECORD(UseCustomHitImmunity)

private:
    static constexpr float None = -1;
    void HandleCharacterRegistration(bool registered) override {
        if (registered) m_subscriptions.Add(Character().EventTakeHit, Method<&UseCustomHitImmunity::OnTakeHit>(this));
    }
    // Hits are ignored while an immunity lasts or a start is already scheduled, so further hits
    // don't postpone it. With the defaults, a hit at 10 seconds schedules the start for 12, and
    // the immunity then lasts until about 16.
    void OnTakeHit(Punchable&, base::Ptr<const PunchInfo> hit) {
        const float now = TimeManager::BattleHostTime();
        const bool isImmune = Character().Locomotion().State->m_hitImmuneTimeEnd >= now;
        if (hit && hit->m_isNeedReactOnAttack && !isImmune && _scheduledHitImmunityStart == None)
            _scheduledHitImmunityStart = now + _immuneDelayAfterHit;
    }
    void HandleInactiveUpdate() override {
        const float now = TimeManager::BattleHostTime();
        if (_scheduledHitImmunityStart == None || _scheduledHitImmunityStart >= now) return;
        // Without this, the immunity would be reported again in the next tick, and no later hit
        // could schedule a new one.
        _scheduledHitImmunityStart = None;
        Report(&ICharacterBehaviourListener::OnHitImmunityChanged, Character(), now, now + _hitImmuneDuration);
    }

    float _hitImmuneDuration = 4, _immuneDelayAfterHit = 2; // seconds
    float _scheduledHitImmunityStart = None;
};
DESCRIBE(UseCustomHitImmunity, Base<CharacterAction>, _hitImmuneDuration, _immuneDelayAfterHit)

/// The fewer guards a priest has left, the more likely it is to drop the grail.
class DropGrailWhenHit final : public CharacterAction {
public:
    TreeStatus OnUpdate() override { return TreeStatus::Success; }
    void OnTreeComplete() override { _totalLifetimeFollowers = 0; }
    RECORD(DropGrailWhenHit)

private:
    void HandleCharacterRegistration(bool registered) override {
        if (registered)
            m_subscriptions.Add(Character().EventCharacterPunched, Method<&DropGrailWhenHit::OnPunched>(this));
    }
    // Counts the followers that join and ignores those that leave, so a replacement for a dead
    // guard raises the total too.
    void HandleFollowerRegistration(IFormationUnit&, bool registered) override {
        _totalLifetimeFollowers += registered ? 1 : 0;
    }
    void OnPunched(::Character&, ::Character&, PunchInfo&) {
        if (Character().IsHaveGrail() && RandomUtils::GetRandomNumber() < DropChance())
            Report(&ICharacterBehaviourListener::OnDropGrail, Character());
    }
    // The share of the guards so far that are no longer alive in the formation. With 4 guards and
    // 1 alive, it is (4 - 1) / 4 = 0.75; with all 4 alive, it is 0. Without a formation or
    // followers, the chance is 1, which also avoids a division by zero.
    float DropChance() const {
        const auto formation = Controller->BehaviourManager.NpcFormations.TryGetNpcFormation(*Controller);
        if (!formation || _totalLifetimeFollowers == 0) return 1;
        const auto alive =
            formation->Followers().FindAll([](const auto& follower) { return follower->Character().Alive; });
        return float(_totalLifetimeFollowers - alive.Count()) / float(_totalLifetimeFollowers);
    }

    int32_t _totalLifetimeFollowers = 0;
};
DESCRIBE(DropGrailWhenHit, Base<CharacterAction>)

class WaitForDirectHitTaken final : public CharacterAction {
public:
    TreeStatus OnUpdate() override { return _hitTaken ? TreeStatus::Success : TreeStatus::Running; }
    void OnEnd() override { _hitTaken = false; }
    RECORD(WaitForDirectHitTaken)

private:
    void HandleCharacterRegistration(bool registered) override {
        if (registered) m_subscriptions.Add(Character().EventTakeHit, Method<&WaitForDirectHitTaken::OnTakeHit>(this));
    }
    void OnTakeHit(Punchable&, base::Ptr<const PunchInfo> hit) {
        // Hits count only while the task is waiting, and a later indirect hit doesn't clear the
        // flag.
        _hitTaken |= IsRunning() && IsDirectHit(Character(), hit);
    }
    bool _hitTaken = false;
};
DESCRIBE(WaitForDirectHitTaken, Base<CharacterAction>)

/// Remembers whether the character was hit while this task's branch was running. With _abortOnHit, a hit aborts the
/// branch.
class WatchForDirectHit final : public CharacterDecorator {
public:
    // IsBranchActive can read this, so a tree can also respond to a hit without _abortOnHit.
    bool Activated() const override { return Evaluating() && _hitTaken; }
    TreeStatus OnUpdate() override {
        if (!_abortOnHit || !_hitTaken) return CharacterDecorator::OnUpdate();
        // The children are stopped before the task fails, so that they don't go on after the
        // branch has been left.
        AbortChildren();
        return TreeStatus::Failure;
    }
    void OnEnd() override {
        _hitTaken = false;
        CharacterDecorator::OnEnd();
    }
    RECORD(WatchForDirectHit)

private:
    TreeStatus Decorate(TreeStatus status) const override {
        // Covers children that finish with Success although a hit came in: the branch still fails.
        return _abortOnHit && _hitTaken ? TreeStatus::Failure : status;
    }
    void HandleCharacterRegistration(bool registered) override {
        if (registered) m_subscriptions.Add(Character().EventTakeHit, Method<&WatchForDirectHit::OnTakeHit>(this));
    }
    void OnTakeHit(Punchable&, base::Ptr<const PunchInfo> hit) {
        _hitTaken |= Evaluating() && IsDirectHit(Character(), hit);
    }
    bool _abortOnHit = false, _hitTaken = false;
};
DESCRIBE(WatchForDirectHit, Base<CharacterDecorator>, _abortOnHit)

/// Keeps the focus on the point of the command while this task's branch is running.
struct MaintainCommandFocus final : CharacterDecorator {
    RECORD(MaintainCommandFocus)

private:
    // Works beside the children of the branch, so the focus returns to the point if something
    // changes it, and follows a new command.
    void HandleInactiveUpdate() override {
        const auto& command = Controller->ActiveCommand;
        if (!Evaluating() || !command) return;
        const Vector3f point = command->SampledPoint;
        if (Focus() && Focus()->IsTerrain() && Focus()->Position() == point) return;
        const base::Ref<ITarget> target = base::Make<TargetTerrain>(point);
        // A bot that was targeting the old focus also gets the new target, while one that targets
        // something else keeps it. The comparison needs the old focus, so it must come before the
        // assignment below.
        if (Target() && Target() == Focus() && Session().CanSetTarget(Character(), target))
            Controller->SetTarget(target, /*runToTarget*/ true);
        Focus() = target;
    }
};
DESCRIBE(MaintainCommandFocus, Base<CharacterDecorator>)

// ---- Small tasks

struct WaitForInteractionEnd final : CharacterAction {
    TreeStatus OnUpdate() override {
        return Character().Locomotion().IsIntercatWithSomeThing() ? TreeStatus::Running : TreeStatus::Success;
    }
    RECORD(WaitForInteractionEnd)
};
/// The character no longer continues the orders that a player has given it.
struct CancelTaskPreservation final : CharacterAction {
    TreeStatus OnUpdate() override {
        // ActivateCompanion sets the flag anew when the companion tree is next activated.
        Controller->MayPreserveHumanTasks = false;
        return TreeStatus::Success;
    }
    RECORD(CancelTaskPreservation)
};
struct CompleteActiveCommand final : CharacterAction {
    TreeStatus OnUpdate() override {
        // Marks the command but leaves it in place; checks such as IsExecutingCommand test the
        // flag. Without a command, the task fails.
        if (Controller->ActiveCommand) Controller->ActiveCommand->Completed = true;
        return SuccessIf(bool(Controller->ActiveCommand));
    }
    RECORD(CompleteActiveCommand)
};
/// Copies the character's companion mode to a shared variable of the tree.
struct SetCurrentCompanionMode final : CharacterAction {
    SharedCompanionMode::Field _activeCompanionMode;
    TreeStatus OnUpdate() override {
        // A single copy: later changes of the character's mode don't reach the variable until the
        // task runs again.
        _activeCompanionMode.Set(Character().CompanionMode);
        return TreeStatus::Success;
    }
    RECORD(SetCurrentCompanionMode)
};
struct SetCharacterActive final : CharacterAction {
    bool _active = false;
    TreeStatus OnUpdate() override {
        // The task succeeds once the listener has been told, without checking the character's
        // state.
        Report(&ICharacterBehaviourListener::OnCharacterEnabled, Character(), _active);
        return TreeStatus::Success;
    }
    RECORD(SetCharacterActive)
};
DESCRIBE(WaitForInteractionEnd, Base<CharacterAction>)
DESCRIBE(CancelTaskPreservation, Base<CharacterAction>)
DESCRIBE(CompleteActiveCommand, Base<CharacterAction>)
DESCRIBE(SetCurrentCompanionMode, Base<CharacterAction>, _activeCompanionMode)
DESCRIBE(SetCharacterActive, Base<CharacterAction>, _active)

}
