/*
 * Runs abilities that strike with a weapon attack, with most differences between them held in one
 * table. CharacterEffectStrike looks up its row in Init, and its other methods answer from that
 * row, so none of them may be called earlier. The lunge adds a slide forward at a marker in the
 * animation, and lightning finds out whether its attack hit or missed. The fear wave collects the
 * enemies around its owner when its attack starts, then breaks their attacks and makes them
 * vulnerable in a separate step.
 */
#include "game/effects/kinds/Strikes.h"

#include "base/FindRow.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/locomotion/LocomotionUtils.h"
#include "game/data/balance/EffectDescKinds.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/ICharacterEffectListener.h"
#include "game/effects/InBattle.h"

#pragma clang diagnostic ignored "-Wc99-designator" // the rows only name the members that have a default value

using namespace effects;
using ZR_Core::Utils::DistanceHelper;

// Returns a row of a static table, so callers can keep the reference for as long as they like. A
// new kind of strike needs a row here before CharacterEffectStrike can run it.
const StrikeRules& StrikeRules::Of(CharacterEffectType type) {
    using enum CharacterEffectType;
    using enum HitChange;
    // The usual changes, which shock only targets that don't block. Rows that differ add to them
    // or spell out their own set: Stunning ignores the block's damage reduction but forces no
    // shock, and FearWave leaves the blocking animation in place.
    constexpr HitChange DefaultChanges =
        ReplaceBlockingAnimation | AlwaysShockWhenNotBlocked | BlockDamageReductionIgnored;
    constexpr HitChange Shocking = DefaultChanges | AlwaysShockWhenBlocked;
    constexpr auto Super = CharacterAction::SuperAbility, Plain = CharacterAction::Ability;
    // These have to match the task names in the character's animations. The code below also
    // compares with "Ability 1 End" and looks up "Ability 2" directly, so a renamed task must be
    // changed there too.
    constexpr std::string_view First = "Ability 1", Right = "Ability 1 Right Hand", End = "Ability 1 End",
                               Second = "Ability 2";
    // clang-format off
    static constexpr StrikeRules Rows[] = {
        //                                                combo  waits  hits
        {Lunge,               {First, Right, End}, Super, true,  true,  Shocking},
        {FatalityEogan,       {First, Right, End}, Super, true,  true,  Shocking},
        {MasterHit,           {First, Right},      Super, true,  true,  DefaultChanges, .CastsSecondary = true},
        {FatalityGunnar,      {First, Right},      Super, true,  true,  DefaultChanges},
        {ShieldBash,          {First},             Super, true,  true,  DefaultChanges, .CastsSecondary = true},
        {FatalityGalvin,      {First},             Super, true,  true,  DefaultChanges},
        {Stunning,            {First, Right},      Super, true,  true,  BlockDamageReductionIgnored, .CastsSecondary = true, .ChangesEarlierHits = true},
        {FatalityAxefighter,  {First, Right},      Super, true,  true,  BlockDamageReductionIgnored, .ChangesEarlierHits = true},
        {Penetrating,         {First, Right},      Super, true,  true,  Shocking | BlockResetsHitType},
        {FatalitySpearman,    {First, Right},      Super, true,  true,  Shocking | BlockResetsHitType},
        {Backstab,            {Right},             Super, true,  true,  Shocking | BlockResetsHitType, .CastsSecondary = true, .IsSingleTarget = true},
        {FatalityStirfus,     {Right},             Super, true,  true,  Shocking | BlockResetsHitType, .IsSingleTarget = true},
        {CrownHit,            {First, Right},      Super, true,  true,  Shocking, .IsSingleTarget = true},
        {FatalitySwordsman,   {First, Right},      Super, true,  true,  Shocking, .IsSingleTarget = true},
        {ShoulderSmash,       {First},             Super, false, false, DefaultChanges | BlockResetsHitType, .IsSingleTarget = true},
        {FatalityWeylin,      {First},             Super, false, false, DefaultChanges | BlockResetsHitType, .IsSingleTarget = true},
        {Lightning,           {Second},            Plain, false, false, DefaultChanges | BlockResetsHitType, .IsSingleTarget = true},
        {FatalityIngvarr,     {Second},            Plain, false, false, DefaultChanges | BlockResetsHitType, .IsSingleTarget = true},
        {Kick,                {Second},            Plain, false, false, DefaultChanges | BlockResetsHitType, .IsSingleTarget = true},
        {Reap,                {Second},            Plain, false, true,  DefaultChanges | BlockResetsHitType, .CastsSecondary = true},
        {FatalityMurdoch,     {Second},            Plain, false, true,  DefaultChanges | BlockResetsHitType},
        {FatalityRurik,       {First, Right, End}, Super, true,  true,  Shocking, .IsSingleTarget = true},
        {FatalityBrynhild,    {Second},            Plain, false, false, Shocking, .IsSingleTarget = true},
        {FatalitySvanhvit,    {Second},            Plain, false, false, Shocking, .IsSingleTarget = true},
        {FatalityFergus,      {Second},            Plain, false, false, Shocking, .IsSingleTarget = true},
        {FearWave,            {First},             Super, false, false, AlwaysShockWhenBlocked | AlwaysShockWhenNotBlocked | BlockDamageReductionIgnored, .IsUndeflected = false},
    };
    // clang-format on
    return base::FindRow(Rows, &StrikeRules::Type, type);
}

// ---- All strikes

void CharacterEffectStrike::Init(IConfigurationPoint& point) {
    // Reads the type from the point and sets the rules and capabilities before the base Init, so
    // that overridden methods which need m_rules, such as GetTasksName, already work if they are
    // called from there.
    m_rules = &StrikeRules::Of(PointAs<ActivateDesc>(point).BalanceDesc()->CharacterEffectType);
    // One class covers all rows, so these two capabilities are switched on for each object and not
    // through its type.
    if (m_rules->IsSingleTarget) m_capabilities |= Capabilities::Bit<ICharacterEffectHitSingleTarget>;
    if (m_rules->IsUndeflected) m_capabilities |= Capabilities::Bit<ICharacterEffectUndeflected>;
    CharacterEffectSingleHit::Init(point);
}

BXList<std::string_view> CharacterEffectStrike::GetTasksName() const {
    BXList<std::string_view> names;
    // Rows with fewer tasks than the array has room for leave empty entries, which are skipped:
    // Backstab yields just "Ability 1 Right Hand".
    for (const std::string_view name : m_rules->Tasks)
        if (!name.empty()) names.Add(name);
    return names;
}

float CharacterEffectStrike::DamagePower() const {
    // Outside the active part of the attack the strike adds no power, so other hits by the owner
    // gain nothing from it.
    return IsAttackEffectActive() ? EffectDescTypeInfo::Of(Desc()).DamagePower(Desc()) : 0;
}

HitChange CharacterEffectStrike::HitChanges() const {
    // Rows with ChangesEarlierHits apply their changes even before the attack becomes active; for
    // the others, hits outside that time stay as they are.
    return m_rules->ChangesEarlierHits || IsAttackEffectActive() ? m_rules->HitChanges : HitChange{};
}

// Returns whether the secondary effect is to be cast. Only strikes that have one say yes, only
// while their attack is active, and not on a machine whose battle logic is remote.
bool CharacterEffectStrike::ProcessSecondaryCharacterEffect(Character&, PunchInfo& triggerPunch) {
    if (!m_rules->CastsSecondary || IsRemoteBattleLogic() || !IsAttackEffectActive()) return false;
    // Replaces all flags of the triggering hit, so whatever was set on it before is lost.
    if (CharacterEffectType() == ::CharacterEffectType::Stunning)
        triggerPunch.m_punchInfoFlags = PunchInfoFlags::IgnoreAnimationChecks | PunchInfoFlags::IgnorePowerComparison;
    return true;
}

bool CharacterEffectStrike::SkipAttackRotation() const {
    using enum ::CharacterEffectType;
    // These two strikes turn freely until their first hit and then hold their direction for the
    // rest of the attack.
    return AlreadyAppliedCharacterHit &&
           (CharacterEffectType() == Penetrating || CharacterEffectType() == FatalitySpearman);
}

bool CharacterEffectStrike::StartAttackTask() {
    if (CharacterEffectType() != ::CharacterEffectType::FatalityRurik)
        return CharacterEffectSingleHit::StartAttackTask();
    // Skips to the last of the three strikes.
    m_task = LocomotionUtils::PlayFirstAttackNow(*m_owner, m_rules->Action);
    // Moves on at most twice after the first task and stops early at the final one: "Ability 1",
    // then "Ability 1 Right Hand", then "Ability 1 End". If a next attack can't be played, m_task
    // keeps the last one that could.
    for (int32_t plays = 1; plays < 3 && m_task && m_task->GetName() != "Ability 1 End"; plays++)
        if (const auto next = LocomotionUtils::PlayNextAttack(*m_owner, m_rules->Action)) m_task = next;
    return CatchUpAttackTask();
}

/// For strikes that reach farther than the weapon.
template <auto MaxDistance>
static bool IsWithin(const EffectBalanceDesc& desc, const Character& owner, const CharacterHuman& enemy) {
    // The type of the description is deduced from the member pointer, so the template needs only
    // the member as its argument. The cast is unchecked: the caller has to pass a description of
    // the kind that the member belongs to.
    const auto valueOf = [&]<class Desc>(float Desc::*member) { return static_cast<const Desc&>(desc).*member; };
    return Vector3f::Distance(owner.Position(), enemy.Position()) <= valueOf(MaxDistance);
}

// ---- Lunge

bool CharacterEffectLungeBase::IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner) {
    // Measures with the length of the slide, since the lunge carries its owner towards enemies
    // that the weapon alone can't reach.
    return HasEnemyInReach(IsWithin<&ZR_Core::LungeEffectDesc::Distance>, desc, owner);
}

bool CharacterEffectLungeBase::StartAttackTask() {
    const bool isStarted = CharacterEffectStrike::StartAttackTask();
    // Read after the base has started the attack, because CurTask() belongs to the new strike only
    // from then on.
    if (const auto weapon = m_owner->MainWeapon(); weapon && weapon->CurTask())
        m_sliderMarker = weapon->CurTask()->GetMarkers().GetMarkerFrame("mrk_slide_start");
    return isStarted;
}

void CharacterEffectLungeBase::Tick() {
    const auto weapon = m_owner->MainWeapon();
    // The slide starts only once per lunge, on the machine with the local battle logic and while
    // the weapon is really playing the attack.
    if (!IsLocalBattleLogic() || m_lungeStarted || !m_task || !weapon || !weapon->IsPlayingAttackTask()) return;
    // The slide waits until the animation has passed the marker: with a marker at 0.3, it is still
    // held back at 0.3 and starts on the first tick after that.
    if (weapon->CurTask()->GetCurrentTime() <= m_sliderMarker) return; // both from 0 to 1
    m_lungeStarted = true;
    const auto& desc = DescAs<ZR_Core::LungeEffectDesc>();
    m_owner->Locomotion().ModeNormal->SpringboardController().SlideForward(
        desc.Distance, desc.MinBlinkTime, desc.BlinkTime, desc.BlinkHeight, /*useTargetDirection*/ true);
}

bool CharacterEffectLungeBase::IsNeedChangeTargetDir() const {
    // Stays true after the slide has ended, because the remembered direction is kept.
    return m_lastLungeDirection || m_owner->Locomotion().ModeNormal->SpringboardController().IsOnSpringboard;
}

// Supplies a direction, not a target, so the result is null in every case. During the slide it
// follows the path of the slide and remembers it; afterwards it returns the remembered direction,
// and before the first slide the owner's target direction.
base::Ref<ITarget> CharacterEffectLungeBase::TryFoundDirectionTarget(Vector3f& effectTargetDir) {
    const SpringboardController& springboard = m_owner->Locomotion().ModeNormal->SpringboardController();
    if (springboard.IsOnSpringboard) {
        Vector3f offset = springboard.EndPosition - springboard.StartPosition;
        // Height is dropped so that a slide up or down a slope doesn't tilt the strike: from (1,
        // 0, 2) to (4, 1, 6) gives (3, 0, 4).
        offset.Y = 0;
        m_lastLungeDirection = offset;
    }
    effectTargetDir = m_lastLungeDirection.value_or(m_owner->TargetDirection);
    return nullptr;
}

// ---- Lightning

void CharacterEffectLightningBase::ChangeListener(ICharacterEffectListener& listener, bool isSet) {
    CharacterEffectStrike::ChangeListener(listener, isSet);
    SetSubscribed(EventMPMissed, Method<&ICharacterEffectListener::OnCharacterEffectLightningMissed>(&listener), isSet);
}

void CharacterEffectLightningBase::Init(IConfigurationPoint& point) {
    CharacterEffectStrike::Init(point);
    // The same task that the table lists for lightning. Its ID lets OnCharacterPunch tell this
    // attack from the owner's other hits.
    m_attackTaskId = m_owner->Locomotion().GetDesc().GetTaskIDByName("Ability 2");
    m_subscriptions.Add(m_owner->EventCharacterPunch, Method<&CharacterEffectLightningBase::OnCharacterPunch>(this));
}

void CharacterEffectLightningBase::DeInit() {
    m_subscriptions.Clear();
    CharacterEffectStrike::DeInit();
}

void CharacterEffectLightningBase::OnCharacterPunch(Character&, Character& victim, PunchInfo& punch) {
    if (punch.m_attackTaskId != m_attackTaskId) return;
    // Unsubscribes before raising the event, so that only the first hit of the attack is reported
    // even if it strikes several characters.
    m_subscriptions.Clear();
    m_attackSuccesfull = true;
    EventAttackSuccesfull.SafeInvoke(*this, victim, punch);
}

bool CharacterEffectLightningBase::ProcessAnimations() {
    const bool isAnimating = CharacterEffectStrike::ProcessAnimations();
    // The attack has missed if the weapon is already deactivated while the strike is active and no
    // hit was seen. This only proposes the miss; OnMissed records it, which ends the proposals.
    // The reported point lies one unit short of the full distance: with a UsageDistance of 6, it
    // is 5 units ahead of the owner.
    if (!m_attackMissed && !m_attackSuccesfull && EffectState == State::Running && IsAttackEffectActive() &&
        m_owner->RightWeapon && m_owner->RightWeapon->IsAlreadyDeactivated())
        EventMPMissed.SafeInvoke(*this,
                                 m_owner->Position() +
                                     m_owner->Direction() * (DescAs<ZR_Core::LightningEffectDesc>().UsageDistance - 1));
    return isAnimating;
}

// Sets the flag before the event, so that handlers already see the attack as missed.
void CharacterEffectLightningBase::OnMissed(Vector3f position) {
    m_attackMissed = true;
    EventAttackMissed.SafeInvoke(*this, position);
}

bool CharacterEffectLightningBase::IsPulsationActive(const EffectBalanceDesc& desc, const Character& owner) {
    return HasEnemyInReach(IsWithin<&ZR_Core::LightningEffectDesc::UsageDistance>, desc, owner);
}

// ---- Fear wave

void CharacterEffectFearWave::ChangeListener(ICharacterEffectListener& listener, bool isSet) {
    CharacterEffectStrike::ChangeListener(listener, isSet);
    SetSubscribed(EventNeedBreakAllEnemyAttacksAndApplyEffect,
                  Method<&ICharacterEffectListener::OnNeedBreakAllEnemyAttacksAndApplyEffect>(&listener), isSet);
}

bool CharacterEffectFearWave::StartAttackTask() {
    // If the attack can't start, no enemy is affected.
    if (!CharacterEffectStrike::StartAttackTask()) return false;
    if (!IsLocalBattleLogic()) return true;
    Characters enemies;
    // Only valid characters that aren't allies count, and an enemy exactly at the radius is still
    // included.
    for (const auto& human : Battle().CharacterManager->Objects)
        if (human->IsValid() && !CharacterHelper::CharactersAreAlly(*m_owner, *human) &&
            DistanceHelper::Distance(*m_owner, *human) <= DescAs<ZR_Core::FearWaveEffectDesc>().BreakAttackRadius)
            enemies.Add(human.Get());
    // Nobody is hit at this point. The event passes on the list, even an empty one, and
    // BreakAllEnemyAttacksAndApplyEffect does the work with the characters it is given.
    EventNeedBreakAllEnemyAttacksAndApplyEffect.SafeInvoke(*this, enemies);
    return true;
}

void CharacterEffectFearWave::BreakAllEnemyAttacksAndApplyEffect(const Characters& characters, float activateTime) {
    PunchInfo shout = NewHit(PunchType::BreakAttack, m_owner, 0);
    // The hit and the vulnerability share the given time, not the local current time, so a call
    // that comes late doesn't delay the effect.
    shout.m_punchTime = activateTime;
    shout.m_isAbilityAttack = true;
    for (const auto& character : characters) {
        if (!character) { // it doesn't exist here, but gets the effect on other machines
            // Takes the ID that the effect on this character has on other machines, so that the
            // effects on the characters after it keep matching IDs. Skipping the entry without
            // this would shift them all by one.
            Battle().CharacterEffectManager->ReserveEffectId();
            continue;
        }
        // The hit comes before the cast, so the shout itself doesn't meet the vulnerability that
        // it brings.
        character->TakeHit(shout);
        Cast(DescAs<ZR_Core::FearWaveEffectDesc>().VulnerabilityDesc, character->UID(), activateTime);
    }
}
