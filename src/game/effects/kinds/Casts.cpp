/*
 * Ties area effects to an animation of their owner. The first call of ProcessAnimations starts the
 * task named in the rules, and later calls wait for its marker, at which the targets are selected
 * under local battle logic. Some effects then finish with the task, while valiant spirit and
 * eagerness decide in their own Tick, because what they started can last longer. The lightning
 * glyph has no such task and only orders and limits the targets of its area.
 */
#include "game/effects/kinds/Casts.h"

#include "base/FindRow.h"
#include "game/characters/CharacterHuman.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/Abilities.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/InBattle.h"

#pragma clang diagnostic ignored "-Wc99-designator" // the rows only name the members that have a default value

using namespace effects;

// Each type built on CharacterEffectCast needs a row, since Rules() looks it up by type. The rows
// are static, so the returned reference stays valid.
const CastRules& CastRules::Of(CharacterEffectType type) {
    using enum CharacterEffectType;
    using IDs = CharacterTaskIDsHuman;
    static constexpr CastRules Rows[] = {
        {Corruption, &IDs::SuperAbility, "mrk_attack_left_end", .EndsWithTask = true},
        {WarCry, &IDs::SuperAbility, "mrk_attack_right_end", .EndsWithTask = true},
        {Inspire, &IDs::SuperAbility, "mrk_attack_right_end", .EndsWithTask = true},
        {ValiantSpirit, &IDs::SuperAbility, "mrk_attack_right_end", .IsBreakable = true},
        {Eagerness, &IDs::Ability, "mrk_activate_ability", .IsBreakable = true},
    };
    return base::FindRow(Rows, &CastRules::Type, type);
}

template <class Area> void CharacterEffectCast<Area>::Init(IConfigurationPoint& point) {
    Area::Init(point);
    // The row only says which task ID to use; its value comes from the owner's own TaskIDs. The
    // priority is raised here because the task itself starts later, in ProcessAnimations.
    RaisePriority(*this->m_owner, (*this->m_owner->Locomotion().TaskIDs).*Rules().Task);
    if (Rules().IsBreakable && this->IsNew()) StopRunToTarget(*this->m_owner);
}

template <class Area> void CharacterEffectCast<Area>::DeInit() {
    this->m_task = nullptr;
    Area::DeInit();
}

// Needs m_task, so it may be called only after ProcessAnimations has found the task.
template <class Area> float CharacterEffectCast<Area>::MarkerTime() const {
    const AnimMarkers& markers = this->m_task->GetMarkers();
    // Only Eagerness can lack the marker. It then takes effect halfway through the animation.
    return this->CharacterEffectType() == CharacterEffectType::Eagerness ? markers.GetMarkerFrame(Rules().Marker, 0.5f)
                                                                         : markers.GetMarkerFrame(Rules().Marker);
}

// Returns true while the animation goes on, and false when it is over, a hit has broken the effect
// or the owner lacks the task.
template <class Area> bool CharacterEffectCast<Area>::ProcessAnimations() {
    CharacterLocomotionHuman& locomotion = this->m_owner->Locomotion();
    if (!this->m_task) {
        this->m_task = locomotion.FindTask((*locomotion.TaskIDs).*Rules().Task);
        if (!this->m_task) {
            this->Finish(FinishMode::Normal); // the owner doesn't have this task
            return false;
        }
        // Protects the task from others of lower priority, until a hit breaks the effect: see ReactToBreak.
        if (this->CharacterEffectType() == CharacterEffectType::ValiantSpirit) this->m_task->SetCanBreak(false);
        locomotion.TaskDispatcher().PlayTask(*this->m_task, /*queued*/ false);
        this->EventStartCharacterTask.SafeInvoke(*this, *this->m_task);
        return true;
    }
    // A hit can break the effect only until it has been applied; after that, this block is
    // skipped.
    if (IsLocalBattleLogic() && !this->AppliedOnce) {
        if (Rules().IsBreakable && this->BreakIfHit()) return false;
        // Compares with "at or after", because a frame can step over the marker: with the marker
        // at 0.40 and frames at 0.38 and 0.43, the targets are selected at 0.43.
        if (MarkerTime() <= this->m_task->GetCurrentTime())
            this->EventAreaTargetsSelected.SafeInvoke(*this, this->SelectTargets());
    }
    // Checked after the marker, so that a long frame that jumps to the end of the animation still
    // selects the targets.
    if (!this->m_task->IsFinished()) return true;
    if (Rules().EndsWithTask) this->Finish(FinishMode::Normal);
    return false;
}

template <class Area> void CharacterEffectCast<Area>::OnFinished(FinishMode removeMode, float finishTime) {
    CharacterEffectExtensions::CooldownStart(*this, finishTime);
    // Uses m_task, so it has to run before DeInit clears it.
    ReactToBreak(*this->m_owner, removeMode, this->m_task);
    Area::OnFinished(removeMode, finishTime);
}

// The member functions are defined in this source file, so each area type in use must be
// instantiated here, or linking fails.
template class CharacterEffectCast<CharacterEffectArea>;
template class CharacterEffectCast<CharacterEffectSpirit>;

bool CharacterEffectAbilityCast::AnimationInProcess() const {
    return m_task ? !m_task->IsFinished() : CharacterEffectType() != ::CharacterEffectType::Corruption;
}

void CharacterEffectAbilityCast::OnAreaTargetsSelected(const Targets& targets) {
    // Fixed before the base call, so that effects cast on the first targets can't change the
    // factor for the later ones. A bonus of 0.2 gives 1.2.
    m_power = 1 + GetBonusPower();
    CharacterEffectCast::OnAreaTargetsSelected(targets);
}

template <class Desc>
static base::Ref<EffectBalanceDesc> Strengthened(const EffectBalanceDesc& desc, float Desc::*figure, float power) {
    // Works on a copy, because multiplying the balance's own figure would make it grow with each
    // cast. The cast to Desc is unchecked, so the caller must pick the real type. A figure of 40
    // and a power of 1.2 give 48.
    const auto stronger = base::Make<Desc>(static_cast<const Desc&>(desc));
    (*stronger).*figure *= power;
    return stronger;
}

base::Ptr<CharacterEffect> CharacterEffectAbilityCast::ProccessTarget(CharacterHuman& target) {
    const EffectBalanceDesc& desc = *AreaDesc().EffectBalanceDesc;
    const bool isCorruption = CharacterEffectType() == ::CharacterEffectType::Corruption;
    return Cast(isCorruption ? Strengthened(desc, &ZR_Core::CorruptionDebuffEffectDesc::Damage, m_power)
                             : Strengthened(desc, &ZR_Core::PowerEffectDesc::PowerPercentage, m_power),
                target.UID(), ActivationTime());
}

// ---- Valiant spirit

/// Ends when the animation is over and no spirit is on its way.
void CharacterEffectValiantSpirit::Tick() {
    CharacterEffectCast::Tick();
    // AppliedOnce keeps the effect alive until its targets have been selected. HandleActiveTargets
    // stands before IsTaskOver so that it also runs while the animation is still playing.
    if (IsLocalBattleLogic() && AppliedOnce && HandleActiveTargets() && IsTaskOver()) Finish(FinishMode::Normal);
}

void CharacterEffectValiantSpiritAreaBuff::HandleEffectChange(bool added) {
    // Only a new effect fills the shield; its removal leaves both figures alone. A shield value of
    // 200 with a bonus of 0.5 gives 300.
    if (added && IsNew())
        m_currentAbsorb = m_maxAbsorb = DescAs<ZR_Core::ValiantBuffEffectDesc>().ShieldValue * (1 + GetBonusPower());
    CharacterEffectTimedBonus::HandleEffectChange(added);
}

// ---- Eagerness

ActivationFailReason CharacterEffectEagerness::CantActivateReason(const EffectBalanceDesc& desc,
                                                                  const CharacterHuman& owner) {
    using enum ActivationFailReason;
    // The reasons are flags and are collected, so the caller learns of all that apply and not just
    // the first.
    auto reasons = CharacterEffect::CantActivateReason(desc, owner);
    if (owner.Locomotion().State->IsDustFallDown()) reasons |= HitDrop;
    if (owner.IsStunned()) reasons |= Stunned;
    // Checks the acceleration that eagerness would give, not eagerness itself: if the owner would
    // lose it at once, the activation is pointless.
    const auto& acceleration = *static_cast<const ZR_Core::EagernessEffectDesc&>(desc).AccelerationDesc();
    if (CharacterEffectManager::IsDispelled(acceleration, owner)) reasons |= WillBeDispelled;
    return reasons;
}

float CharacterEffectEagerness::Duration() const {
    return DescAs<ZR_Core::EagernessEffectDesc>().Duration * (1 + GetBonusPower());
}

void CharacterEffectEagerness::Tick() {
    // IsTaskOver is also true without a task, so the check of m_task keeps the effect from ending
    // before its animation starts. If the owner got no acceleration, the end of the animation is
    // enough.
    if (m_task && IsTaskOver() && (!m_selfEffect || m_selfEffect->Finished())) Finish(FinishMode::Normal);
}

base::Ptr<CharacterEffect> CharacterEffectEagerness::ProccessTarget(CharacterHuman& target) {
    const auto effect = CharacterEffectCast::ProccessTarget(target);
    // Tick waits for the owner's acceleration only; those of allies aren't tracked.
    if (m_owner == &target) m_selfEffect = effect;
    return effect;
}

// ---- Lightning glyph

CharacterEffectArea::Targets CharacterEffectLightning01::SelectTargets() const {
    const auto& desc = DescAs<ZR_Core::LightningAreaEffectDesc>();
    Targets targets = CharacterEffectArea::SelectTargets();
    const ITarget* current = desc.PreferCurrentTarget ? m_owner->Target().Get() : nullptr;
    // The current target comes first, then the others by distance if the balance wants that. The
    // sort is stable, so targets that rank equal keep their order. With the current target at
    // distance 8, others at 5 and 3 and a limit of 2, the result is the current target and the one
    // at 3.
    std::stable_sort(targets.begin(), targets.end(), [&](const auto& x, const auto& y) {
        // A sort needs "false" when an element is compared with itself, but the next line would
        // return true for the current target.
        if (x == y) return false;
        if (current && (x.Get() == current || y.Get() == current)) return x.Get() == current;
        return desc.PreferNearestTarget && Vector3f::Distance(m_owner->Position(), x->Position()) <
                                               Vector3f::Distance(m_owner->Position(), y->Position());
    });
    // A negative limit counts as 0, which leaves no targets.
    const int32_t limit = Mathf::Max(desc.TargetCountLimit, 0);
    return targets.Count() > limit ? targets.GetRange(0, limit) : targets;
}
