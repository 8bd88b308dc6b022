/*
 * Supplies condition nodes for a bot's behaviour tree: each answers OnUpdate with Success or
 * Failure, and some leave a result behind for other nodes. SelectNextTarget and IsBlockedByGate
 * both write to Controller->NextTarget, so whichever of them runs last decides the selection. The
 * block and hit conditions collect events through subscriptions made on character registration,
 * and OnUpdate then judges the state gathered since. The ability conditions share one chooser,
 * which filters the usable abilities by situation and publishes the chosen type in a shared
 * variable. Several conditions have a cooldown, during which they repeat a stored answer instead
 * of computing a new one.
 */
#include "arena/bots/BotTasks.h"
#include "base/Describe.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/targeting/Distributor.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/Abilities.h"
#include "game/effects/CharacterEffectArea.h"
#include "game/effects/kinds/Jerk.h"
#include "game/effects/kinds/MultiHits.h"
#include "game/effects/kinds/Spear.h"

// How bots select their targets, when they block, and which abilities they use.

namespace Vevozu::Engine::AI {

using BX::Core::RandomUtils;

// Compares the distance between two references with a limit. SelectNextTarget also calls
// IsValidRange directly, which neither consults nor starts the cooldown of this condition.
struct InRange final : CharacterConditional {
    INNER_ENUM(Operation, int32_t, Greater, Less)
    Operation _operation{};
    TargetReferenceType _fromReference{}, _toReference{};
    SharedFloat::Field _range;

    TreeStatus OnUpdate() override {
        // Repeats the last result during the cooldown. Before the first evaluation that is
        // Failure.
        if (IsOnCooldown()) return _lastStatus;
        StartCooldown();
        return _lastStatus = SuccessIf(IsValidRange());
    }
    bool IsValidRange() const {
        const auto from = Controller->SelectReference(_fromReference), to = Controller->SelectReference(_toReference);
        // A missing reference or an invalid position fails both operations, so Greater isn't
        // simply the opposite of Less here.
        if (!from || !to || !from->HasValidPosition() || !to->HasValidPosition()) return false;
        const float distance = DistanceBetween(*from, *to);
        // Both comparisons include the limit: with a range of 5, a distance of exactly 5 satisfies
        // Greater as well as Less.
        return _operation == Operation::Greater ? distance >= _range.Get()
                                                : _operation == Operation::Less && distance <= _range.Get();
    }
    RECORD(InRange)

private:
    // Prefers the overload that takes a character, whichever side the character is on. If only the
    // second target is one, the arguments are swapped, which relies on the distance being the same
    // in both directions. CalcDist is left for pairs without a character.
    static float DistanceBetween(const ITarget& from, const ITarget& to) {
        using ZR_Core::Utils::DistanceHelper;
        if (const auto* character = dynamic_cast<const ::Character*>(&from))
            return DistanceHelper::Distance(*character, to);
        if (const auto* character = dynamic_cast<const ::Character*>(&to))
            return DistanceHelper::Distance(*character, from);
        return DistanceHelper::CalcDist(from, to);
    }
    TreeStatus _lastStatus = TreeStatus::Failure;
};
DESCRIBE(InRange, Base<CharacterConditional>, _operation, _fromReference, _toReference, _range)

/// Selects the next target. The task SetNextTargetAsCurrent then makes it the current one. If that hasn't happened when
/// the tree checks this condition again during another task (see DirectlyEvaluating), the selection is dropped.
class SelectNextTarget final : public CharacterConditional {
public:
    TreeStatus OnUpdate() override {
        // This comes before anything else, so while the other task is active a pending selection
        // is neither dropped nor replaced.
        if (_blockedByTask && _blockedByTask->Activated()) return TreeStatus::Failure;
        base::Ref<ITarget>& next = Controller->NextTarget;
        // During the cooldown, the answer is whether a selection is still pending. The dropping
        // below therefore can't happen before the cooldown has ended, which leaves the tree time
        // to take over the selection.
        if (IsOnCooldown()) return SuccessIf(bool(next));
        if (next && !DirectlyEvaluating()) {
            next = nullptr;
            return TreeStatus::Failure;
        }
        if (!Session().CanSetTarget(Character())) return TreeStatus::Failure;
        if (_characterRangeCheck && !_characterRangeCheck->IsValidRange()) return TreeStatus::Failure;
        const auto reference = Controller->SelectReference(_selectorReference);
        if (!reference || !reference->HasValidPosition()) return TreeStatus::Failure;
        // Starts only now, so that the early exits above are checked again on the next update.
        // From here on even a search without a result has to wait for the cooldown, because the
        // searches go through all characters and possibly all breakables.
        StartCooldown();
        const base::Ptr<ITarget> found =
            _onlyMasterTarget.Get() ? FindMasterTarget() : FindTarget(reference->Position());
        if (!found || !IsNear(*found)) return TreeStatus::Failure;
        // Without _setSameTarget, the condition succeeds only if the target would change. Finding
        // the current target again counts as a failure.
        if (!_setSameTarget && Target() == found.Get()) return TreeStatus::Failure;
        next = base::Ref(found.Get());
        return TreeStatus::Success;
    }
    RECORD(SelectNextTarget)

private:
    /// Returns the target of the master's attack, or null. The bot follows its master.
    base::Ptr<ITarget> FindMasterTarget() const {
        if (!Master() || !Master()->StateIsAttacking() || !TargetIsValid(*Master())) return nullptr;
        ITarget* target = Master()->Target().Get();
        const auto* human = dynamic_cast<const CharacterHuman*>(target);
        const bool isEnemy = human && !CharacterHelper::CharactersAreAlly(Character(), *human);
        if (!isEnemy && !dynamic_cast<const BreakableBase*>(target)) return nullptr;
        return Character().IsCanAttack(target) ? target : nullptr;
    }
    // Characters take precedence: a breakable is considered only if no character qualifies,
    // however near the breakable is.
    base::Ptr<ITarget> FindTarget(Vector3f source) const {
        if (const auto character = FindCharacterTarget(source)) return character;
        return _checkForBreakables ? FindBreakableTarget(source) : nullptr;
    }

    /// The nearest visible character that the bot may attack.
    base::Ptr<CharacterHuman> FindCharacterTarget(Vector3f source) const {
        const CharacterHuman& bot = Character();
        const float maxRange = _maxSearchRange.Get();
        base::Ptr<CharacterHuman> best;
        float bestRange = std::numeric_limits<float>::max();
        for (const auto& candidate : Battle().CharacterManager->Humans()) {
            if (CharacterHelper::CharactersAreAlly(bot, *candidate) || candidate->NeedDeregister) continue;
            const float fromSource = Vector3f::Distance(source, candidate->Position());
            const float fromBot = Vector3f::Distance(bot.Position(), candidate->Position());
            const float range = ApplyTorchModifier(*candidate, fromBot);
            // The cheap distance checks come first, and visibility, attack permission and attacker
            // slots are asked only for candidates that could still win. At equal range the later
            // candidate replaces the earlier one.
            if (fromSource > maxRange || ApplyTorchModifier(*candidate, fromSource) > maxRange || fromBot > maxRange ||
                range > bestRange || !CanSee(*candidate, range) || !bot.IsCanAttack(candidate) ||
                !HasFreeAttackSlot(*candidate))
                continue;
            best = candidate;
            bestRange = range;
        }
        return best;
    }
    // NPC bots see by distance: with a search range of 20 and a modifier of 0.5, the other
    // character is visible up to 10. The range passed in already includes the torch modifier.
    // Other bots depend on detection instead, and need every bit of their team's mask to be set in
    // Detected().
    bool CanSee(const CharacterHuman& other, float range) const {
        const CharacterHuman& bot = Character();
        if (bot.IsNPC()) return range <= _maxSearchRange.Get() * other.InvisibilityRangeModifier;
        return (other.Detected() & bot.TeamUID()) == bot.TeamUID() && other.InvisibilityRangeModifier > 0;
    }
    /// With _checkForActiveRoles, returns false if the other character already has enough attackers, or if the bot is
    /// one of them.
    bool HasFreeAttackSlot(const CharacterHuman& other) const {
        // Excluding the current target makes the bot look for somebody else, even if its present
        // target is the nearest.
        return !_checkForActiveRoles || (Target() != &other && Battle().Distributor->CanBeActive(other));
    }
    // Changes how far away a torch bearer seems. With a multiplier of 0.5 and an addend of 2, a
    // distance of 10 counts as 7, so that character is preferred to one without a torch at 8.
    float ApplyTorchModifier(const CharacterHuman& other, float range) const {
        const auto weapon = other.MainWeapon();
        const bool hasTorch = _checkForTorchMods && weapon && weapon->IsTorch();
        return hasTorch ? range * _torchRangeMult.Get() + _torchRangeMod.Get() : range;
    }

    // As with characters, the source limits the search and the bot's own position decides which is
    // nearest. All comparisons use squared distances, so the maximum has to be squared, too.
    base::Ptr<BreakableBase> FindBreakableTarget(Vector3f source) const {
        base::Ptr<BreakableBase> best;
        float bestSquaredRange = std::numeric_limits<float>::max();
        for (const auto& breakable : Battle().BreakableManager->Objects) {
            if (!breakable->IsValid()) continue;
            const Vector3f position = breakable->Position();
            const float squaredRange = (position - Character().Position()).sqrMagnitude();
            const float maxRange = _maxSearchRange.Get();
            if ((position - source).sqrMagnitude() > maxRange * maxRange || squaredRange > bestSquaredRange) continue;
            best = breakable;
            bestSquaredRange = squaredRange;
        }
        return best;
    }

    /// True if the path to the target is short enough.
    bool IsNear(const ITarget& target) const {
        float length = 0;
        return _maxPathLength.Get() <= 0 ||
               (Scenario().Zones().LengthPathToTarget(Character().Position(), target.Position(), length) &&
                length <= _maxPathLength.Get());
    }

    SharedFloat::Field _maxSearchRange, _maxPathLength, _torchRangeMult, _torchRangeMod;
    SharedBool::Field _onlyMasterTarget;
    bool _checkForTorchMods = false, _checkForActiveRoles = false, _checkForBreakables = false, _setSameTarget = false;
    TargetReferenceType _selectorReference{};
    engine::Handle<InRange> _characterRangeCheck;
    engine::Handle<CharacterDecorator> _blockedByTask;
};
DESCRIBE(SelectNextTarget, Base<CharacterConditional>, _maxSearchRange, _maxPathLength, _torchRangeMult, _torchRangeMod,
         _onlyMasterTarget, _checkForTorchMods, _checkForActiveRoles, _checkForBreakables, _setSameTarget,
         _selectorReference, _characterRangeCheck, _blockedByTask)

/// True if a gate blocks the character's path, and has to be destroyed first.
class IsBlockedByGate final : public CharacterConditional {
public:
    // Has two modes that work together through _wasBlocked: a check during another task records
    // whether a gate is in the way, and the next direct evaluation consumes that record and
    // selects the gate.
    TreeStatus OnUpdate() override {
        const bool isBlocked = Character().NavMeshAgent->HasPartialPath();
        // While another task runs, such as a movement, this only checks whether to interrupt it.
        if (!DirectlyEvaluating()) return SuccessIf(_wasBlocked = isBlocked && FindGate());
        // The interrupted movement has already dropped its path. So the result of the previous check counts, too.
        if (!std::exchange(_wasBlocked, false) && !isBlocked) return TreeStatus::Failure;
        // Searches again instead of keeping the gate from the earlier check, since the gates and
        // the bot's position may have changed. If no gate is left, this also clears any previous
        // selection.
        Controller->NextTarget = base::Ref(FindGate().Get());
        return SuccessIf(bool(Controller->NextTarget));
    }
    RECORD(IsBlockedByGate)

private:
    /// The nearest gate that the character can reach.
    base::Ptr<ITarget> FindGate() const {
        if (!Session().CanSetTarget(Character())) return {};
        base::Ptr<ITarget> nearest;
        float shortest = std::numeric_limits<float>::max(), length = 0;
        for (const auto& gate : Battle().BreakableManager->Objects) {
            if (gate->Desc->BreakableType() != BreakableViewType::Gate || !Character().IsCanAttack(gate) ||
                !Scenario().Zones().LengthPathToTarget(Character().Position(), gate->Position(), length) ||
                length >= shortest)
                continue;
            nearest = gate.Get();
            shortest = length;
        }
        return nearest;
    }
    bool _wasBlocked = false;
};
DESCRIBE(IsBlockedByGate, Base<CharacterConditional>)

/// Watches up to four attackers that have locked on to the bot. Evaluates each of their attacks once, when it begins.
class ShouldBlockAttack final : public CharacterConditional {
public:
    TreeStatus OnUpdate() override {
        // The stored decision stays valid for the whole cooldown, so a triggered block keeps
        // succeeding until the next evaluation.
        if (IsOnCooldown()) return SuccessIf(_blockTriggered);
        _blockTriggered = false;
        if (!IsBlockAvailable()) return TreeStatus::Failure;
        // Stops at the first attack that triggers a block. Attacks in later slots stay unevaluated
        // and get their own chance in a later update.
        _blockTriggered =
            std::ranges::any_of(_trackedAttacks, [&](AttackInfo& attack) { return IsBlockTriggered(attack); });
        StartCooldown();
        return SuccessIf(_blockTriggered);
    }
    void OnTreeComplete() override { _trackedAttacks = {}; }
    RECORD(ShouldBlockAttack)

private:
    struct AttackInfo {
        base::Ptr<::Character> Attacker; // null: unused
        int32_t AttackTaskId = 0;        // the last evaluated attack
        float AttackTime = 0;            // its start time
        bool IsProcessed = false;
        /// True from the beginning of an attack until the weapon starts to do damage.
        bool HasEffectiveAttack() const {
            const auto weapon = Attacker ? Attacker->MainWeapon() : nullptr;
            return weapon && weapon->IsStartingToAttack();
        }
    };

    // The slots are emptied in both cases, so no attacker is carried over from one registration to
    // the next. The events are subscribed to only when the character is being registered.
    void HandleCharacterRegistration(bool registered) override {
        _trackedAttacks = {};
        if (!registered) return;
        LockManager& locks = *Battle().LockManager;
        m_subscriptions.Add(locks.EventLock, Method<&ShouldBlockAttack::OnLock>(this));
        m_subscriptions.Add(locks.EventUnLock, Method<&ShouldBlockAttack::OnUnLock>(this));
    }
    // Passing null finds an unused slot, because an empty slot has a null Attacker.
    AttackInfo* Find(const ::Character* attacker) {
        const auto found =
            std::ranges::find_if(_trackedAttacks, [&](auto& attack) { return attack.Attacker == attacker; });
        return found == _trackedAttacks.end() ? nullptr : &*found;
    }
    // The lock manager reports locks on any character, so those on others are filtered out, as are
    // allies and attackers already tracked. If all four slots are taken, a further attacker is
    // ignored.
    void OnLock(::Character& attacker, ::Character& target) {
        if (&target != &Character() || CharacterHelper::CharactersAreAlly(attacker, target) || Find(&attacker)) return;
        if (AttackInfo* free = Find(nullptr)) *free = {&attacker};
    }
    // Resets the whole slot, including the record of the last evaluated attack, which makes it
    // available to another attacker.
    void OnUnLock(::Character& attacker, ::Character& target) {
        AttackInfo* attack = &target == &Character() ? Find(&attacker) : nullptr;
        if (attack) *attack = {};
    }

    // Checks only the bot's own condition, before any attack is looked at. Attacks that begin
    // while blocking is impossible therefore aren't marked as processed, and can still be
    // evaluated if the bot recovers in time.
    bool IsBlockAvailable() const {
        const CharacterHuman& bot = Character();
        if (CantBlock(bot.ViewType) || !bot.CanSetState(::CharacterAction::Block, 1) || bot.IsHitImmune() ||
            bot.IsStunned() || (bot.ViewType == CharacterViewType::Berserk && bot.HasEffect(CharacterEffectType::Rush)))
            return false;
        return _blockWhileAttacking.Get() || !bot.StateIsAttacking();
    }
    bool IsBlockTriggered(AttackInfo& attack) const {
        // Has to stay first: it ensures that the attacker and its main weapon, which are
        // dereferenced below, aren't null.
        if (!attack.HasEffectiveAttack()) return false;
        const ::Character& attacker = *attack.Attacker;
        if (_isMainTargetOnly.Get() && Target() != &attacker) return false;
        const float range = _range.Get();
        // Returns without marking the attack, so an attacker who comes into range while the attack
        // is still starting is evaluated then.
        if ((attacker.Position() - Character().Position()).sqrMagnitude() > range * range) return false;
        const CharacterTask& task = *attacker.MainWeapon()->CurTask();
        // The ID alone isn't enough, because the same task can be started again. A later start
        // time under the same ID counts as a new attack.
        if (attack.IsProcessed && attack.AttackTaskId == task.GetID() && task.StartTime <= attack.AttackTime)
            return false;
        // Recorded before the random draw, so a failed draw counts as well. Otherwise each update
        // would draw again: with a chance of 0.3, three draws would already block about 66% of the
        // attacks.
        attack = {attack.Attacker, task.GetID(), task.StartTime, true};
        return RandomUtils::GetRandomNumber() < _chance.Get();
    }

    SharedFloat::Field _chance, _range;
    SharedBool::Field _isMainTargetOnly, _blockWhileAttacking;
    bool _blockTriggered = false;
    std::array<AttackInfo, 4> _trackedAttacks;
};
DESCRIBE(ShouldBlockAttack, Base<CharacterConditional>, _chance, _range, _isMainTargetOnly, _blockWhileAttacking)

struct HasTakenDirectHitRecently final : CharacterConditional {
    float _timeThreshold = 0; // seconds

    // With a threshold of 2 and a hit at time 10, this succeeds until just before 12. Each further
    // direct hit restarts the period.
    TreeStatus OnUpdate() override { return SuccessIf(TimeManager::BattleHostTime() < _lastHitTime + _timeThreshold); }
    RECORD(HasTakenDirectHitRecently)

private:
    void HandleCharacterRegistration(bool registered) override {
        // Makes the sum in OnUpdate zero, so a newly registered character doesn't count as
        // recently hit, whatever the threshold is.
        _lastHitTime = -_timeThreshold;
        if (registered)
            m_subscriptions.Add(Character().EventTakeHit, Method<&HasTakenDirectHitRecently::OnTakeHit>(this));
    }
    void OnTakeHit(Punchable&, base::Ptr<const PunchInfo> hit) {
        if (IsDirectHit(Character(), hit)) _lastHitTime = TimeManager::BattleHostTime();
    }
    float _lastHitTime = 0;
};
DESCRIBE(HasTakenDirectHitRecently, Base<CharacterConditional>, _timeThreshold)

// ---- Abilities

struct HasActivatableAbility final : CharacterConditional {
    // Asks only whether some ability can be used, not whether it would help. AbilityChooser adds
    // that question by passing a predicate.
    TreeStatus OnUpdate() override { return SuccessIf(FindUsableAbility(Character())); }
    RECORD(HasActivatableAbility)
};
DESCRIBE(HasActivatableAbility, Base<CharacterConditional>)

/// Selects an ability that is useful in the current situation.
class AbilityChooser : public CharacterConditional {
public:
    TreeStatus OnUpdate() override {
        const Ability* ability =
            FindUsableAbility(Character(), [this](const Ability& candidate) { return IsUsefulNow(candidate); });
        // Set only on success. After a failure the variable still holds an earlier choice, so it
        // should be read only when this condition has succeeded.
        if (ability) _abilityTypeToActivate.Set(ability->EffectType());
        return SuccessIf(ability);
    }

protected:
    // Decides for each usable ability whether the situation suits it. Types without a case are
    // refused, so a new ability is never chosen until it gets a case here or in an override.
    virtual bool IsUsefulNow(const Ability& ability) const {
        const CharacterHuman& owner = Character();
        switch (ability.EffectType()) {
        case CharacterEffectType::Eagerness: return MayUseEagerness(owner, ability, _minEagernessTargetCount.Get());
        case CharacterEffectType::Stealthiness: return true;
        case CharacterEffectType::Jerk: return MayUseJerk(owner, ability);
        case CharacterEffectType::Spear:
        case CharacterEffectType::FatalityStrider: return MayUseSpear(owner, ability);
        default: return false;
        }
    }
    /// Null if the ability is of another type.
    template <class T> static const T* DescAs(const Ability& ability) {
        return dynamic_cast<const T*>(&ability.EffectDesc());
    }
    // Runs the effect's own target search in advance, so that the ability isn't spent without a
    // target. NPCs aren't considered worth it.
    static bool MayUseSpear(const CharacterHuman& owner, const Ability& ability) {
        const auto* desc = DescAs<ZR_Core::SpearEffectDesc>(ability);
        if (!desc) return false;
        const auto target =
            base::As<CharacterHuman>(CharacterEffectSpearBase::FindTarget(*desc, owner, /*findNearest*/ true));
        return target && !target->IsNPC();
    }
    static bool MayUseJerk(const CharacterHuman& owner, const Ability& ability) {
        const auto* desc = DescAs<ZR_Core::JerkEffectDesc>(ability);
        const auto target = desc ? CharacterEffectJerk::FindClosestTarget(owner, desc->MaxActivationDistance) : nullptr;
        constexpr float Lowering = 1.5f; // the character runs to the target, so low obstacles count, too
        // Only the bot's end of the line is lowered. If its detection point is at a height of 1.8,
        // the line starts at 0.3 and rises to the target's detection point.
        return target &&
               !Scenario().Zones().HasLocationHit(owner.TagDetected() - Vector3f::up * Lowering, target->TagDetected());
    }
    // Unlike the spear and jerk checks, this doesn't search for a target but requires the current
    // one to be a human. It must be in the sector in front of the owner, closer than the range,
    // and not hidden behind the location's geometry. The descriptor is needed only to confirm the
    // type.
    static bool MayUseRam(const CharacterHuman& owner, const Ability& ability, float range) {
        constexpr float Angle = 20;
        const auto* target = dynamic_cast<const CharacterHuman*>(owner.Target().Get());
        return DescAs<ZR_Core::RamEffectDesc>(ability) && target &&
               CharacterEffectRam::IsTargetInSector(owner, *target, Angle) &&
               Vector3f::Distance(owner.Position(), target->Position()) < range &&
               !Scenario().Zones().HasLocationHit(owner.TagDetected(), target->TagDetected());
    }
    /// Eagerness is saved for a dangerous enemy, or for many targets.
    static bool MayUseEagerness(const CharacterHuman& owner, const Ability& ability, int32_t minTargetCount) {
        const auto* desc = DescAs<ZR_Core::EagernessEffectDesc>(ability);
        if (!desc) return false;
        const float detectDistance = Session().BattleSettings().DetectDistance;
        int32_t total = 0;
        for (const auto& human : Battle().CharacterManager->Humans()) {
            if (!human->IsAliveHuman()) continue;
            const bool isDangerous = !human->IsNPC() || IsLancelot(human->ViewType);
            if (isDangerous && !CharacterHelper::CharactersAreAlly(owner, *human) &&
                HasAnyFlag(human->Detected(), owner.TeamUID()) &&
                (human->Position() - owner.Position()).sqrMagnitude() < detectDistance * detectDistance)
                return true;
            // A character who is dangerous but undetected or too far away isn't skipped, and can
            // still count as an ordinary target.
            total += CharacterEffectArea::CanBeTarget(*desc, owner, *human, /*distanceDelta*/ 0);
        }
        return total >= minTargetCount;
    }

    SharedCharacterEffectType::Field _abilityTypeToActivate;
    SharedInt::Field _minEagernessTargetCount;
};

struct HasActivatableAbilityOutsideCombat final : AbilityChooser {
    RECORD(HasActivatableAbilityOutsideCombat)
};
// AbilityChooser has no description of its own, so its fields are listed here and in the
// description of the other derived type. A field added to the base has to be added to both.
DESCRIBE(HasActivatableAbilityOutsideCombat, Base<CharacterConditional>, _abilityTypeToActivate,
         _minEagernessTargetCount)

struct HasActivatableAbilityWithSpecialMechanics final : AbilityChooser {
    SharedFloat::Field _ramUsageRange;
    // Handles Ram itself, because only this type has a range for it, and leaves all other
    // abilities to the base. In the other derived type Ram is therefore never chosen.
    bool IsUsefulNow(const Ability& ability) const override {
        if (ability.EffectType() == CharacterEffectType::Ram)
            return MayUseRam(Character(), ability, _ramUsageRange.Get());
        return AbilityChooser::IsUsefulNow(ability);
    }
    RECORD(HasActivatableAbilityWithSpecialMechanics)
};
DESCRIBE(HasActivatableAbilityWithSpecialMechanics, Base<CharacterConditional>, _abilityTypeToActivate, _ramUsageRange,
         _minEagernessTargetCount)

}
