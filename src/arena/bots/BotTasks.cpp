/*
 * Describes the shared variables and the common task classes of the bots' trees, and implements
 * small helpers and a few tasks that work without a character. Two templates hold the logic for
 * setting and comparing a variable; the structs derived from them fix its type and get
 * descriptions of their own. The helpers keep no state apart from one empty list, and look at
 * their arguments or the active scenario when they are called.
 */
#include "arena/bots/BotTasks.h"

#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "game/effects/Abilities.h"

namespace Vevozu::Engine::AI {

DESCRIBE_SHARED(SharedBattleCommandType)
DESCRIBE_SHARED(SharedCharacterEffectType)
DESCRIBE_SHARED(SharedCharacterViewType)
DESCRIBE_SHARED(SharedCompanionMode)
// These variables only have values during a battle, so designers can't set them.
DESCRIBE(SharedBreakableGate::Field, Variable)
DESCRIBE(SharedBreakableGate, Base<engine::TreeVariable>)
DESCRIBE(SharedCharacter::Field, Variable)
DESCRIBE(SharedCharacter, Base<engine::TreeVariable>)

DESCRIBE(CharacterAction, Base<engine::TreeAction>, _executionCooldownMin, _executionCooldownMax)
DESCRIBE(CharacterConditional, Base<engine::TreeConditional>, _executionCooldownMin, _executionCooldownMax,
         _resetCooldownOnStart)
DESCRIBE(CharacterDecorator, Base<engine::TreeDecorator>)
DESCRIBE(SessionAction, Base<engine::TreeAction>)
DESCRIBE(SessionConditional, Base<engine::TreeConditional>)

const BXList<engine::Handle<ControlPoint>>& ControlPoints() {
    // Static because the function returns a reference, which must stay valid after the call.
    static const BXList<engine::Handle<ControlPoint>> none;
    return ScenarioSettings::Active ? ScenarioSettings::Active->_controlPoints : none;
}

Ability* FindUsableAbility(const CharacterHuman& character, const std::function<bool(const Ability&)>& isWanted) {
    // CanActivate is tested first, so the caller's filter only sees abilities that can be
    // activated now. The result is a plain pointer, which doesn't keep the ability alive.
    const auto* found = character.Abilities.Find(
        [&](const base::Ref<Ability>& ability) { return ability->CanActivate() && isWanted(*ability); });
    return found ? found->Get() : nullptr;
}

/// `hit` is null if the damage wasn't caused by a hit.
bool IsDirectHit(const ::Character& victim, base::Ptr<const PunchInfo> hit) {
    // The null check must come first. Bleeding caused by an earlier hit of another character has
    // that enemy but still gives false, because of its type.
    return hit && hit->m_enemy != &victim && hit->m_type != PunchType::Bleeding && hit->m_type != PunchType::Reflection;
}

// ---- Tasks for any tree

template <class Variable> class SetShared : public engine::TreeAction {
public:
    TreeStatus OnUpdate() override {
        // The value is read when the task runs, so a later change of TargetValue has no effect
        // until the task runs again.
        TargetVariable.Set(TargetValue.Get());
        return TreeStatus::Success;
    }

protected:
    typename Variable::Field TargetValue, TargetVariable;
};
template <class Shared> class CompareShared : public engine::TreeConditional {
public:
    TreeStatus OnUpdate() override { return SuccessIf(Variable.Get() == CompareTo.Get()); }

protected:
    typename Shared::Field Variable, CompareTo;
};

struct SetSharedBattleCommandType final : SetShared<SharedBattleCommandType> {
    RECORD(SetSharedBattleCommandType)
};
struct SetSharedCompanionMode final : SetShared<SharedCompanionMode> {
    SetSharedCompanionMode() { TargetValue.Value = TargetVariable.Value = CompanionMode::Undefined; }
    RECORD(SetSharedCompanionMode)
};
struct CompareSharedBattleCommandType final : CompareShared<SharedBattleCommandType> {
    RECORD(CompareSharedBattleCommandType)
};
struct CompareSharedCompanionMode final : CompareShared<SharedCompanionMode> {
    // Both sides start equal, so the comparison succeeds until one of them gets another mode.
    CompareSharedCompanionMode() { Variable.Value = CompareTo.Value = CompanionMode::Undefined; }
    RECORD(CompareSharedCompanionMode)
};
// The fields come from the templates, so a field added to a template must be listed for each of
// its structs here.
DESCRIBE(SetSharedBattleCommandType, Base<engine::TreeAction>, TargetValue, TargetVariable)
DESCRIBE(SetSharedCompanionMode, Base<engine::TreeAction>, TargetValue, TargetVariable)
DESCRIBE(CompareSharedBattleCommandType, Base<engine::TreeConditional>, Variable, CompareTo)
DESCRIBE(CompareSharedCompanionMode, Base<engine::TreeConditional>, Variable, CompareTo)

/// True if the flag or the point has been set.
struct IsVariableSet final : engine::TreeConditional {
    SharedBool::Field Flag;
    SharedVector3::Field Point;
    // Zero stands for "not set". With a false flag, (0, 0, 0) fails and (0, 0, 5) succeeds.
    TreeStatus OnUpdate() override { return SuccessIf(Flag.Get() || Point.Get() != Vector3f::zero); }
    RECORD(IsVariableSet)
};
DESCRIBE(IsVariableSet, Base<engine::TreeConditional>, Flag, Point)

struct WaitForBattleStart final : engine::TreeAction {
    TreeStatus OnUpdate() override {
        // Any state other than Battle keeps the task running, so it never fails.
        return Session().SessionState() == BattleSessionState::Battle ? TreeStatus::Success : TreeStatus::Running;
    }
    RECORD(WaitForBattleStart)
};
DESCRIBE(WaitForBattleStart, Base<engine::TreeAction>)

}
