/*
 * Holds one constant row for each kind of effect and answers questions about effects from these
 * rows. A row is put together at compile time: Kind fills in the makers and whatever the balance
 * record and effect class support, then wrappers such as Dispelled, MadeBy and Bonus take the row
 * by value and return it with a few fields changed. At run time EffectKind::Find maps a type to
 * its row, and CreateEffectBalanceDesc calls the row's maker and stamps the type on the result.
 * Makers of areas call CreateEffectBalanceDesc again for the effect on their targets, so a single
 * request can pass through the table twice.
 */
#include "game/effects/EffectKinds.h"

#include "base/Errors.h"
#include "game/effects/kinds/Bonuses.h"
#include "game/effects/kinds/Casts.h"
#include "game/effects/kinds/Conditions.h"
#include "game/effects/kinds/Damage.h"
#include "game/effects/kinds/Deflects.h"
#include "game/effects/kinds/Dodging.h"
#include "game/effects/kinds/Healing.h"
#include "game/effects/kinds/Invisibility.h"
#include "game/effects/kinds/Jerk.h"
#include "game/effects/kinds/MultiHits.h"
#include "game/effects/kinds/Provocation.h"
#include "game/effects/kinds/Shields.h"
#include "game/effects/kinds/Spear.h"
#include "game/effects/kinds/Stances.h"
#include "game/effects/kinds/Strikes.h"
#include "game/effects/kinds/ThorHammer.h"

#include <array>

namespace ZR_Core {

namespace {

using enum CharacterEffectType;
using enum EffectRules;
using Category = CharacterEffectCategory;
// NoOne can't be called None here, because the using enum above already brings in None as a
// CharacterEffectType.
constexpr auto NoOne = TargetSelectionType::None, Owner = TargetSelectionType::Owner,
               Target = TargetSelectionType::Target;
// Short names for the rows. They reach a row only through Dispelled, so a row without that wrapper
// keeps the default category of EffectKind.
constexpr auto Positive = DispelCategory::Positive, Negative = DispelCategory::Negative;

// ---- When

/// Always but in a stun, in an interaction and under attack.
constexpr EffectRules Usual =
    CanActivateWhileRobbing | CanActivateInAttack | CanActivateInHitDrop | CanActivateInWithAnimatedEffect;
// Still excludes a stun, because CanActivateInStun is in neither Usual nor the two added flags.
constexpr EffectRules Quick = Usual | CanActivateInHit | CanActivateInInteraction;
// Not a superset of Quick, whatever the name suggests: it adds the stun but lacks
// CanActivateInInteraction. An effect that needs both has to add the flag in its own row.
constexpr EffectRules AnyTime = Usual | CanActivateInStun | CanActivateInHit;
// Clears a single bit and keeps the rest of AnyTime, so a flag added to Usual or AnyTime arrives
// here too.
constexpr EffectRules NotRobbing = AnyTime & ~CanActivateWhileRobbing;
/// With an animation of their own.
constexpr EffectRules Attack = CanActivateWhileRobbing | CanActivateInAttack | CanActivateInHit;
// Differs from Attack in one flag: it has CanActivateInHitDrop where Attack has CanActivateInHit.
// Neither contains CanActivateInWithAnimatedEffect, which Usual does.
constexpr EffectRules Cast = CanActivateWhileRobbing | CanActivateInAttack | CanActivateInHitDrop;

// ---- How a row is made of its classes

template <class T>
concept HasCooldownDecrease = requires(const T& desc) {
    // The spelling has to be that of the field. If a record renamed it, the concept would turn
    // false without an error and Kind would leave GetCooldownDecrease unset for that record.
    desc.CooldownDescrese;
};
template <class T>
concept HasDamagePower = requires(const T& desc) {
    // Tests for the field and not for a base class, so WhirligigEffectDesc, SpearEffectDesc and
    // CounterblowEffectDesc qualify although they don't derive from StrikeEffectDesc.
    desc.DamagePower;
};
template <class T>
concept HasDirectBalanceDesc = requires(const T& desc) {
    // Holds only if the method can be called on a const record, which is how Kind calls it.
    desc.DirectBalanceDesc();
};
// Taking the address checks that the effect class has such a member without calling it. Kind then
// stores it as a plain function, so the member has to be static.
template <class T>
concept HasPulsation = requires {
    &T::IsPulsationActive;
};

// An unchecked downcast. It is valid only if the record was made by a row whose class is Desc or
// derives from it, which is why the functions in a row may be given only records of that row's
// type.
template <class Desc> const Desc& As(const EffectBalanceDesc& desc) { return static_cast<const Desc&>(desc); }

// Returns the base type, so that New<Desc> has the same signature for all records and can be
// stored directly in MakeBalanceDesc.
template <class T> base::Ref<EffectBalanceDesc> New() { return base::Make<T>(); }

/// An area, and the kind of effect that it has on each target.
template <class T, CharacterEffectType EachTarget> base::Ref<EffectBalanceDesc> NewArea() {
    // The area's own type isn't set here. CreateEffectBalanceDesc does that once this maker has
    // returned.
    auto area = base::Make<T>();
    // Looks up the table at run time, so EachTarget needs a row of its own or this throws. For
    // WarCry the nested type is WarCryBuff, whose row makes a PowerEffectDesc. A row must not lead
    // back to its own area, or the two makers would call each other without end.
    area->EffectBalanceDesc = CreateEffectBalanceDesc(EachTarget);
    return area;
}
// The range is a template argument because a row stores a plain function pointer, which can't
// carry a value. NewReveal<120> and NewReveal<1000> are therefore two separate functions, used by
// HawkeyeReveal and Radar01.
template <int32_t Range> base::Ref<EffectBalanceDesc> NewReveal() {
    auto reveal = base::Make<RevealEffectDesc>();
    reveal->RevealRange = Range;
    return reveal;
}
base::Ref<EffectBalanceDesc> NewShoulderSmash() {
    auto strike = base::Make<CooldownStrikeEffectDesc>();
    // Replaces the default that the record's class would give. Kind's GetCooldownDecrease passes
    // it on as the second figure, so that figure is 0 for ShoulderSmash and FatalityWeylin until
    // something else writes the field.
    strike->CooldownDecreaseBlock = 0;
    return strike;
}

// Every row starts here, directly or through one of the helpers below. Effect decides what is run
// and Desc what is read, and the two are paired only by the row that names them.
template <class Effect, class Desc>
constexpr EffectKind Kind(CharacterEffectType type, Category category, TargetSelectionType target, EffectRules rules) {
    // Fields that aren't named keep the defaults of EffectKind, including the optional functions
    // that the conditions below may skip.
    EffectKind kind{.Type = type, .Category = category, .TargetSelectionType = target, .Rules = rules};
    // The return type is spelled out because the lambda would otherwise return a reference to
    // Effect itself and not fit the common function pointer. It captures nothing, for the same
    // reason.
    kind.MakeEffect = []() -> base::Ref<CharacterEffect> { return base::Make<Effect>(); };
    // Only the default maker. MadeBy may replace it afterwards.
    kind.MakeBalanceDesc = New<Desc>;
    kind.BalanceDescType = base::RecordTypeOf<Desc>;
    // SyncData is looked up in the effect class, so a class without one of its own uses the one it
    // inherits. Every class named in a row must have one, or the row doesn't compile.
    kind.MakeSyncData = []() -> base::Ref<EffectSyncData> { return base::Make<typename Effect::SyncData>(); };
    kind.SyncDataType = base::RecordTypeOf<typename Effect::SyncData>;
    // Always set, unlike the optional functions below: an effect class has to provide or inherit a
    // CantActivateReason.
    kind.CantActivateReason = Effect::CantActivateReason;
    // The test is made at compile time. For a class without the member this assignment isn't
    // compiled at all, so the missing name is no error.
    if constexpr (HasPulsation<Effect>) kind.IsPulsationActive = Effect::IsPulsationActive;
    // The record's own method does the work. The lambda only casts back to Desc, which is known
    // here but no longer once the row is stored.
    if constexpr (HasDirectBalanceDesc<Desc>)
        kind.DirectBalanceDesc = [](const EffectBalanceDesc& desc) { return As<Desc>(desc).DirectBalanceDesc(); };
    // The concept asks only for CooldownDescrese, but the lambda reads CooldownDecreaseBlock as
    // well. A record that has the first must have the second too, or its row doesn't compile.
    if constexpr (HasCooldownDecrease<Desc>)
        kind.GetCooldownDecrease = [](const EffectBalanceDesc& desc) {
            return CooldownDecrease{As<Desc>(desc).CooldownDescrese, As<Desc>(desc).CooldownDecreaseBlock};
        };
    // Reads the field anew on each call, so a figure changed in the record after its creation is
    // seen.
    if constexpr (HasDamagePower<Desc>)
        kind.DamagePower = [](const EffectBalanceDesc& desc) { return As<Desc>(desc).DamagePower; };
    return kind;
}

// Sets category and type together. If it is applied twice, the outer call wins, as each call
// overwrites both fields.
constexpr EffectKind Dispelled(EffectKind kind, DispelCategory category, DispelType type) {
    kind.DispelCategory = category;
    kind.DispelType = type;
    return kind;
}

// Replaces the maker alone. BalanceDescType and the functions that cast to Desc stay as Kind set
// them, so make has to produce the same class as the row names: NewShoulderSmash returns a
// CooldownStrikeEffectDesc, as its rows do.
constexpr EffectKind MadeBy(EffectKind kind, base::Ref<EffectBalanceDesc> (*make)()) {
    kind.MakeBalanceDesc = make;
    return kind;
}

// Has no body, because it is used only inside decltype. It yields the class that declares the
// member, which can be a base of the row's record: ValiantSpiritAreaBuff names a field of
// DamageBuffEffectDesc while its record is a ValiantBuffEffectDesc.
template <class C, class M> C ClassOf(M C::*member);

/// With the one figure that counts, in per cent.
template <auto Percentage> constexpr EffectKind With(EffectKind kind) {
    using Desc = decltype(ClassOf(Percentage));
    // The cast to float lets fields of different number types share one signature. CompareTo ranks
    // two records by this value. If the class that declares the field also has IsSummable, that
    // becomes readable through the row as well.
    kind.Percentage = [](const EffectBalanceDesc& desc) { return static_cast<float>(As<Desc>(desc).*Percentage); };
    if constexpr (requires(const Desc& desc) { desc.IsSummable; })
        kind.IsSummable = [](const EffectBalanceDesc& desc) { return As<Desc>(desc).IsSummable; };
    return kind;
}
/// Offered as each of these.
template <auto Percentage, class... I> constexpr EffectKind Bonus(EffectKind kind) {
    // The figure is set first and the offers are added to the result, so a Bonus row has what a
    // With row has.
    kind = With<Percentage>(kind);
    // Combines one bit per interface: Might ends up with the bits of ICharacterEffectAbilityPower
    // and ICharacterEffectSuperAbilityPower. At least one interface must be given, since folding
    // an empty list with | doesn't compile. Earlier offers are replaced, not extended.
    kind.Offers = (effects::Capabilities::Bit<I> | ...);
    return kind;
}

template <class Effect, class Desc>
constexpr EffectKind Fatality(CharacterEffectType type, CharacterEffectType original, Category category,
                              EffectRules rules = Attack) {
    // Effect and record are chosen anew and not copied from the original's row. FatalityRurik
    // stands for TrippleHit but uses a plain StrikeEffectDesc, so it has no BlockPercentage.
    EffectKind kind = Kind<Effect, Desc>(type, category, Owner, rules);
    // The link back to the ability it stands for: FatalityEogan keeps Lunge here while its own
    // Type remains FatalityEogan.
    kind.OriginalEffectType = original;
    return kind;
}

// ---- The table

using PassiveBonus = CharacterEffectPassiveBonus;
using TimedBonus = CharacterEffectTimedBonus;

// Desc comes first so that a row can leave out the effect class, as Reap does, and name it only
// where it differs, as Lunge does.
template <class Desc, class Effect = CharacterEffectStrike>
constexpr EffectKind Strike(CharacterEffectType type, Category category) {
    return Kind<Effect, Desc>(type, category, Owner, Attack);
}
// Runs the same effect class as SlowDown. The record and the dispel category tell the two apart.
constexpr EffectKind SpeedUp(CharacterEffectType type) {
    return Dispelled(Kind<CharacterEffectAcceleration, SpeedUpEffectDesc>(type, Category::None, Target, Usual),
                     Positive, DispelType::Speed);
}
// Negative, but with the same DispelType::Speed as SpeedUp, so the type alone doesn't separate
// help from harm.
constexpr EffectKind SlowDown(CharacterEffectType type) {
    return Dispelled(Kind<CharacterEffectAcceleration, SlowDownEffectDesc>(type, Category::None, Target, Usual),
                     Negative, DispelType::Speed);
}
// The rules are a parameter because the stuns differ: StunParry uses Usual, while StunStone01 uses
// AnyTime and so may also activate during a stun.
constexpr EffectKind Stun(CharacterEffectType type, EffectRules rules) {
    return Dispelled(Kind<CharacterEffectStun, StunEffectDesc>(type, Category::None, Target, rules), Negative,
                     DispelType::Stun);
}
// For a row that needs another DispelType, such as Wind01 with Speed, call Dispelled directly.
constexpr EffectKind Buff(EffectKind kind) { return Dispelled(kind, Positive, DispelType::Buff); }
constexpr EffectKind Debuff(EffectKind kind) { return Dispelled(kind, Negative, DispelType::Debuff); }
// The pair matches the defaults that ValhallaEffectDesc sets for its own dispelling, so keep the
// two in step.
constexpr EffectKind Healing(EffectKind kind) { return Dispelled(kind, Positive, DispelType::Regeneration); }

/// As long as its owner has the thing that brings it.
template <class Effect, class Desc>
constexpr EffectKind Passive(CharacterEffectType type, Category category, EffectRules rules = Usual) {
    // Nothing in the row marks it as passive. It is an ordinary Kind aimed at Owner, and its
    // behaviour comes from the effect class.
    return Kind<Effect, Desc>(type, category, Owner, rules);
}
template <class Effect, class Desc> constexpr EffectKind SpellGlyph(CharacterEffectType type) {
    // NotDuplicated is added here for the whole group. Athleticism01 goes through Passive, because
    // it needs AnyTime, and has to add the flag itself.
    return Passive<Effect, Desc>(type, Category::SpellGlyph, Usual | NotDuplicated);
}
template <class Effect, class Desc>
constexpr EffectKind BattleGlyph(CharacterEffectType type, EffectRules rules = AnyTime) {
    // Rules passed by a row replace AnyTime and aren't added to it, so Silence01 has to write
    // NotRobbing | CanTargetSelf in full.
    return Passive<Effect, Desc>(type, Category::BattleGlyph, rules);
}

// clang-format off
constinit const EffectKind EffectKinds[] = {
    // Strikes.
    Strike<CooldownStrikeEffectDesc>(CrownHit, Category::SuperAbility),
    Strike<CooldownStrikeEffectDesc>(Penetrating, Category::SuperAbility),
    Strike<StunningEffectDesc>(Stunning, Category::SuperAbility),
    Strike<MasterHitEffectDesc>(MasterHit, Category::SuperAbility),
    Strike<BackstabEffectDesc>(Backstab, Category::SuperAbility),
    Strike<ShieldBashEffectDesc>(ShieldBash, Category::SuperAbility),
    MadeBy(Strike<CooldownStrikeEffectDesc>(ShoulderSmash, Category::SuperAbility), NewShoulderSmash),
    Strike<LungeEffectDesc, CharacterEffectLungeBase>(Lunge, Category::SuperAbility),
    Strike<LightningEffectDesc, CharacterEffectLightningBase>(Lightning, Category::SuperAbility),
    Strike<FearWaveEffectDesc, CharacterEffectFearWave>(FearWave, Category::SuperAbility),
    Strike<TrippleHitEffectDesc, CharacterEffectTrippleHit>(TrippleHit, Category::SuperAbility),
    Strike<WhirligigEffectDesc, CharacterEffectWhirligigBase>(Whirligig, Category::SuperAbility),
    Strike<ReapEffectDesc>(Reap, Category::Ability),
    Strike<StrikeEffectDesc>(Kick, Category::Ability),
    Strike<JerkEffectDesc, CharacterEffectJerk>(Jerk, Category::Ability),
    Strike<RamEffectDesc, CharacterEffectRam>(Ram, Category::Ability),
    Kind<CharacterEffectSpearBase, SpearEffectDesc>(Spear, Category::SuperAbility, Owner, Attack | CanActivateInHitDrop),

    Fatality<CharacterEffectStrike, CooldownStrikeEffectDesc>(FatalitySwordsman, CrownHit, Category::SuperAbility),
    Fatality<CharacterEffectStrike, CooldownStrikeEffectDesc>(FatalitySpearman, Penetrating, Category::SuperAbility),
    Fatality<CharacterEffectStrike, StunningEffectDesc>(FatalityAxefighter, Stunning, Category::SuperAbility),
    Fatality<CharacterEffectWhirligigBase, WhirligigEffectDesc>(FatalityBerserk, Whirligig, Category::SuperAbility),
    Fatality<CharacterEffectSpearBase, SpearEffectDesc>(FatalityStrider, Spear, Category::SuperAbility, Attack | CanActivateInHitDrop),
    Fatality<CharacterEffectStrike, StrikeEffectDesc>(FatalityBrynhild, Jerk, Category::Ability),
    Fatality<CharacterEffectStrike, BackstabEffectDesc>(FatalityStirfus, Backstab, Category::SuperAbility),
    Fatality<CharacterEffectStrike, MasterHitEffectDesc>(FatalityGunnar, MasterHit, Category::SuperAbility),
    Fatality<CharacterEffectLightningBase, LightningEffectDesc>(FatalityIngvarr, Lightning, Category::SuperAbility),
    Fatality<CharacterEffectStrike, StrikeEffectDesc>(FatalityRurik, TrippleHit, Category::SuperAbility),
    Fatality<CharacterEffectStrike, StrikeEffectDesc>(FatalitySvanhvit, ValiantSpirit, Category::Ability),
    Fatality<CharacterEffectLungeBase, LungeEffectDesc>(FatalityEogan, Lunge, Category::SuperAbility),
    Fatality<CharacterEffectStrike, ReapEffectDesc>(FatalityMurdoch, Reap, Category::Ability),
    MadeBy(Fatality<CharacterEffectStrike, CooldownStrikeEffectDesc>(FatalityWeylin, ShoulderSmash, Category::SuperAbility), NewShoulderSmash),
    Fatality<CharacterEffectStrike, ShieldBashEffectDesc>(FatalityGalvin, ShieldBash, Category::SuperAbility),
    Fatality<CharacterEffectStrike, StrikeEffectDesc>(FatalityFergus, WarCry, Category::SuperAbility),

    // Abilities that last.
    Buff(Kind<CharacterEffectCounterblow, CounterblowEffectDesc>(Counterblow, Category::Ability, Owner, Usual | CanActivateInHit | FinishSameEffects)),
    Buff(Kind<CharacterEffectParry, ParryEffectDesc>(Parry, Category::Ability, Owner, Usual | CanActivateInHit | FinishSameEffects)),
    Buff(Kind<CharacterEffectDodging, DodgingEffectDesc>(Dodging, Category::Ability, Owner, Quick | FinishSameEffects)),
    Buff(Kind<CharacterEffectStealthiness, InvisibilityEffectDesc>(Stealthiness, Category::Ability, Owner, AnyTime)),
    Buff(Bonus<&RushEffectDesc::DamagePercentage, ICharacterEffectDamage>(Kind<CharacterEffectRush, RushEffectDesc>(Rush, Category::Ability, Owner, Quick))),
    Buff(Kind<CharacterEffectBladeMaster, BladeMasterEffectDesc>(BladeMaster, Category::Ability, Owner, Usual | CanActivateInHit)),
    Buff(Kind<CharacterEffectBladeMasterBuff, BladeMasterBuffEffectDesc>(BladeMasterBuff, Category::Ability, Owner, Usual | CanActivateInHit)),
    Buff(Bonus<&DefenceEffectDesc::DefencePercentage, ICharacterEffectDefence>(Kind<CharacterEffectLivingFortress, DefenceEffectDesc>(LivingFortress, Category::Ability, Owner, Usual))),
    Kind<CharacterEffectGuardSpirit, GuardSpiritEffectDesc>(GuardSpirit, Category::Ability, Owner, AnyTime),
    Kind<CharacterEffectHawkeye, HawkeyeEffectDesc>(Hawkeye, Category::Ability, Owner, Quick),
    Kind<CharacterEffectBlink, BlinkEffectDesc>(Blink, Category::Ability, Owner, Quick),
    Dispelled(Kind<CharacterEffectProvocation, ProvocationEffectDesc>(Provocation, Category::Ability, Owner, Quick), Positive, DispelType::Provocation),

    // What the effects of others bring.
    Kind<CharacterEffectInstant, DamageEffectDesc>(OneTimeDamage, Category::None, Target, Usual),
    Dispelled(Kind<CharacterEffectDamageOverTime, DamageOverTimeEffectDesc>(BackstabPoison, Category::SuperAbility, Target, Usual), Negative, DispelType::DoT),
    Debuff(Bonus<&VulnerabilityEffectDesc::ExtraDamagePercentage, ICharacterEffectExtraDamage>(Kind<CharacterEffectFearWaveVulnerability, VulnerabilityEffectDesc>(VulnerabilityFearWave, Category::None, Target, Usual))),
    Kind<CharacterEffectInvulnerability, InvulnerabilityEffectDesc>(InvulnerabilityDodging, Category::None, Target, Usual),
    Dispelled(Kind<CharacterEffectProvocationMagnet, ContinuousEffectDesc>(ProvocationMagnet, Category::None, Target, Usual | FinishSameEffects), Negative, DispelType::Provocation),
    Buff(MadeBy(Kind<CharacterEffectReveal, RevealEffectDesc>(HawkeyeReveal, Category::None, Owner, Quick), NewReveal<120>)),
    Stun(StunParry, Usual),
    Stun(StunStunning, Usual),
    Stun(StunStun01, AnyTime),
    Stun(StunStone01, AnyTime),
    SpeedUp(AccelerationEagerness),
    SpeedUp(AccelerationHawkeye),
    SpeedUp(AccelerationBlink),
    SlowDown(AccelerationMasterHit),
    SlowDown(AccelerationJerk),
    SlowDown(AccelerationReap),
    SlowDown(AccelerationShieldBash),

    // Areas, each with what it does to everybody in it.
    MadeBy(Kind<CharacterEffectEagerness, EagernessEffectDesc>(Eagerness, Category::Ability, Owner, Attack | CanTargetSelf), NewArea<EagernessEffectDesc, AccelerationEagerness>),
    MadeBy(Kind<CharacterEffectValiantSpirit, ValiantSpiritEffectDesc>(ValiantSpirit, Category::SuperAbility, Owner, Cast), NewArea<ValiantSpiritEffectDesc, ValiantSpiritAreaBuff>),
    Buff(Bonus<&DamageBuffEffectDesc::PercentDamageUp, ICharacterEffectDamage>(Kind<CharacterEffectValiantSpiritAreaBuff, ValiantBuffEffectDesc>(ValiantSpiritAreaBuff, Category::SuperAbility, Target, Usual | FinishSameEffects))),
    MadeBy(Kind<CharacterEffectAbilityCast, CorruptionEffectDesc>(Corruption, Category::SuperAbility, Owner, Cast), NewArea<CorruptionEffectDesc, CorruptionAreaDebuff>),
    Debuff(Bonus<&VulnerabilityEffectDesc::ExtraDamagePercentage, ICharacterEffectExtraDamage>(Kind<CharacterEffectCorruptionAreaDebuff, CorruptionDebuffEffectDesc>(CorruptionAreaDebuff, Category::None, Target, Usual))),
    MadeBy(Kind<CharacterEffectAbilityCast, WarCryEffectDesc>(WarCry, Category::SuperAbility, Owner, Cast | CanTargetSelf), NewArea<WarCryEffectDesc, WarCryBuff>),
    Buff(Bonus<&PowerEffectDesc::PowerPercentage, ICharacterEffectSuperAbilityPower>(Kind<TimedBonus, PowerEffectDesc>(WarCryBuff, Category::SuperAbility, Target, Usual))),
    MadeBy(Kind<CharacterEffectAbilityCast, InspireEffectDesc>(Inspire, Category::Ability, Owner, Cast | CanTargetSelf), NewArea<InspireEffectDesc, InspireBuff>),
    Buff(Bonus<&PowerEffectDesc::PowerPercentage, ICharacterEffectAbilityPower>(Kind<TimedBonus, PowerEffectDesc>(InspireBuff, Category::Ability, Target, Usual))),
    MadeBy(Passive<CharacterEffectSpiritVolleys, HealingSpiritEffectDesc>(HealingSpirit, Category::PassiveAbility), NewArea<HealingSpiritEffectDesc, HealingSpiritAreaHeal>),
    Healing(Kind<CharacterEffectInstant, SpiritHealEffectDesc>(HealingSpiritAreaHeal, Category::None, Target, Usual)),
    MadeBy(Passive<CharacterEffectSpiritVolleys, EvilSpiritEffectDesc>(EvilSpirit, Category::PassiveAbility), NewArea<EvilSpiritEffectDesc, EvilSpiritAreaDamage>),
    Kind<CharacterEffectInstant, SpiritDamageEffectDesc>(EvilSpiritAreaDamage, Category::None, Target, Usual),
    MadeBy(BattleGlyph<CharacterEffectArea, ViscosityAreaEffectDesc>(Viscosity01, NotRobbing), NewArea<ViscosityAreaEffectDesc, ViscosityAreaSlow01>),
    Dispelled(Kind<CharacterEffectAcceleration, ViscosityEffectDesc>(ViscosityAreaSlow01, Category::BattleGlyph, Target, Usual), Negative, DispelType::Speed),
    MadeBy(BattleGlyph<CharacterEffectArea, DoctorEffectDesc>(Doctor, NotRobbing), NewArea<DoctorEffectDesc, DoctorAreaHeal>),
    Healing(Kind<CharacterEffectInstant, DoctorHealEffectDesc>(DoctorAreaHeal, Category::None, Target, Usual)),
    MadeBy(BattleGlyph<CharacterEffectLightning01, LightningAreaEffectDesc>(Lightning01, NotRobbing), NewArea<LightningAreaEffectDesc, LightningAreaStrike01>),
    Kind<CharacterEffectInstant, LightningStrikeEffectDesc>(LightningAreaStrike01, Category::None, Target, Usual),
    MadeBy(BattleGlyph<CharacterEffectArea, SilenceEffectDesc>(Silence01, NotRobbing | CanTargetSelf), NewArea<SilenceEffectDesc, SilenceArea01>),
    Debuff(Kind<CharacterEffectSilence, ContinuousEffectDesc>(SilenceArea01, Category::BattleGlyph, Target, Usual)),

    // Glyphs that a player uses.
    Healing(BattleGlyph<CharacterEffectHealthTimeRegen, HealOverTimeEffectDesc>(Life01)),
    Healing(BattleGlyph<CharacterEffectInstant, HealEffectDesc>(Life02)),
    Healing(BattleGlyph<CharacterEffectLife03, HealEffectDesc>(Life03, NotRobbing)),
    Buff(Bonus<&AttackEffectDesc::DamagePercentage, ICharacterEffectDamage>(BattleGlyph<TimedBonus, AttackEffectDesc>(Attack01))),
    Buff(Bonus<&DefenceEffectDesc::DefencePercentage, ICharacterEffectDefence>(BattleGlyph<TimedBonus, DefenceEffectDesc>(Defence01))),
    Buff(Bonus<&PowerEffectDesc::PowerPercentage, ICharacterEffectSuperAbilityPower>(BattleGlyph<TimedBonus, PowerEffectDesc>(Ability01))),
    Buff(Bonus<&PowerEffectDesc::PowerPercentage, ICharacterEffectAbilityPower>(BattleGlyph<TimedBonus, PowerEffectDesc>(Ability02))),
    Buff(With<&StunGlyphEffectDesc::StunChancePercentage>(BattleGlyph<CharacterEffectStun01, StunGlyphEffectDesc>(Stun01))),
    Buff(MadeBy(BattleGlyph<CharacterEffectReveal, RevealEffectDesc>(Radar01), NewReveal<1000>)),
    Dispelled(BattleGlyph<CharacterEffectAcceleration, SpeedUpEffectDesc>(Wind01), Positive, DispelType::Speed),
    Buff(BattleGlyph<CharacterEffectIrrepressible, IrrepressibleEffectDesc>(Irrepressible)),
    Buff(BattleGlyph<CharacterEffectShell01, ContinuousEffectDesc>(Shell01)),
    BattleGlyph<CharacterEffectPurification, PurificationEffectDesc>(Purify01),
    Buff(BattleGlyph<CharacterEffectLootModifier, GreedEffectDesc>(Greed01)),
    Buff(BattleGlyph<CharacterEffectValhalla, ValhallaEffectDesc>(Valhalla, NotRobbing)),
    BattleGlyph<CharacterEffectDew, DewEffectDesc>(Dew, NotRobbing),
    BattleGlyph<CharacterEffectInvisibility, InvisibilityEffectDesc>(Invisibility01),

    // Glyphs in equipment. Of two alike only the stronger works.
    Bonus<&LionEffectDesc::ExtraDamagePercentage, ICharacterEffectDamage>(SpellGlyph<PassiveBonus, LionEffectDesc>(Lion01)),
    Bonus<&BullEffectDesc::PercentHealthUp, ICharacterEffectHealth>(SpellGlyph<PassiveBonus, BullEffectDesc>(Bull01)),
    Bonus<&ElephantEffectDesc::DefencePercentage, ICharacterEffectDefence>(SpellGlyph<PassiveBonus, ElephantEffectDesc>(Elephant01)),
    Bonus<&CoyoteEffectDesc::RobReducePercentage, ICharacterEffectRobReduce>(SpellGlyph<PassiveBonus, CoyoteEffectDesc>(Coyote01)),
    Bonus<&AnimalPowerEffectDesc::PowerPercentage, ICharacterEffectSuperAbilityPower>(SpellGlyph<PassiveBonus, AnimalPowerEffectDesc>(Puma01)),
    Bonus<&AnimalPowerEffectDesc::PowerPercentage, ICharacterEffectAbilityPower>(SpellGlyph<PassiveBonus, AnimalPowerEffectDesc>(Jaguar01)),
    Bonus<&ReflectionEffectDesc::ReflectDamagePercentage, ICharacterEffectReflectDamage>(SpellGlyph<PassiveBonus, ReflectionEffectDesc>(Reflection01)),
    Bonus<&VampirismEffectDesc::LifeStealPercentage, ICharacterEffectVampirism>(SpellGlyph<PassiveBonus, VampirismEffectDesc>(Vampirism)),
    With<&CooldownEffectDesc::CooldownDecreasePercentage>(SpellGlyph<CharacterEffectAbilityCooldown, CooldownEffectDesc>(BoostAbility01)),
    With<&CooldownEffectDesc::CooldownDecreasePercentage>(SpellGlyph<CharacterEffectAbilityCooldown, CooldownEffectDesc>(BoostAbility02)),
    With<&RegenerationEffectDesc::RegenPercentage>(SpellGlyph<CharacterEffectRegeneration01, RegenerationEffectDesc>(Regeneration01)),
    With<&StoneEffectDesc::StunChancePercentage>(SpellGlyph<CharacterEffectStone01, StoneEffectDesc>(Stone01)),
    With<&SpeedUpEffectDesc::MovementAcceleratePercentage>(Dispelled(Passive<CharacterEffectSpeeder, SpeedUpEffectDesc>(Athleticism01, Category::SpellGlyph, AnyTime | NotDuplicated), Positive, DispelType::Speed)),
    With<&DetectorEffectDesc::ExtraSilverPercentage>(SpellGlyph<CharacterEffectLootModifier, DetectorEffectDesc>(Detector)),
    With<&ShieldEffectDesc::AbsorbPercentage>(SpellGlyph<CharacterEffectShield, ShieldEffectDesc>(Shield)),

    // Drakkar heads.
    Bonus<&HealthEffectDesc::PercentHealthUp, ICharacterEffectHealth>(Passive<PassiveBonus, HealthEffectDesc>(Health, Category::DrakkarHead)),
    Bonus<&DamageBuffEffectDesc::PercentDamageUp, ICharacterEffectDamage>(Passive<TimedBonus, DamageBuffEffectDesc>(Damage, Category::DrakkarHead)),
    Bonus<&ExperienceEffectDesc::PercentExperienceUp, ICharacterEffectExperience>(Passive<PassiveBonus, ExperienceEffectDesc>(Experience, Category::DrakkarHead)),
    Bonus<&DetectionRangeEffectDesc::DetectionRangeModifier, ICharacterEffectRadarReveal>(Passive<PassiveBonus, DetectionRangeEffectDesc>(Perceptive, Category::DrakkarHead)),
    Bonus<&HeadDefenceEffectDesc::PercentDefenceUp, ICharacterEffectDefence>(Passive<PassiveBonus, HeadDefenceEffectDesc>(Defence, Category::DrakkarHead)),
    Bonus<&MightEffectDesc::PowerPercentage, ICharacterEffectAbilityPower, ICharacterEffectSuperAbilityPower>(Passive<PassiveBonus, MightEffectDesc>(Might, Category::DrakkarHead)),
    Dispelled(Kind<CharacterEffectSpeeder, SpeedUpEffectDesc>(Speed, Category::DrakkarHead, Target, Usual), Positive, DispelType::Speed),
    Passive<CharacterEffectAbilityCooldown, CooldownEffectDesc>(Concentration, Category::DrakkarHead),
    Kind<CharacterEffect, AdrenalinEffectDesc>(Adrenalin, Category::DrakkarHead, NoOne, Usual), // the ship asks for it

    // Cards, and Thor's hammer.
    Passive<CharacterEffectLootModifier, RobResourcesEffectDesc>(MoreRobResources, Category::Card),
    Bonus<&FastExperienceEffectDesc::ExperiencePercentage, ICharacterEffectExperience>(Passive<PassiveBonus, FastExperienceEffectDesc>(MoreExperience, Category::Card)),
    Passive<CharacterEffectThorHammerAura, HammerAuraEffectDesc>(ThorHammerAura, Category::ThorHammer),
    Bonus<&HammerExperienceEffectDesc::ExperiencePercent, ICharacterEffectExperience>(Passive<CharacterEffectThorHammerExperience, HammerExperienceEffectDesc>(ThorHammerExperience, Category::ThorHammer)),
};
// clang-format on

constexpr size_t TypeCount = static_cast<size_t>(FatalityFergus) + 1;

}

// Gives null for a type without a row, which leaves the choice of error to the caller.
const EffectKind* EffectKind::Find(CharacterEffectType type) {
    // Built once, on the first call, and then shared. The table is constinit and therefore ready
    // before any dynamic initialization, so this may be called from the constructors of other
    // static objects.
    static const auto byType = [] {
        std::array<const EffectKind*, TypeCount> kinds{};
        // The type is used as the index without a check, so FatalityFergus, from which TypeCount
        // is taken, must stay the highest type in the table. If two rows had the same type, the
        // later one would win.
        for (const EffectKind& kind : EffectKinds) kinds[static_cast<size_t>(kind.Type)] = &kind;
        return kinds;
    }();
    // A negative value turns into a huge unsigned one, so the single comparison below rejects it
    // along with values that are too high.
    const auto index = static_cast<size_t>(type);
    return index < TypeCount ? byType[index] : nullptr;
}

// For callers that can't go on without a row. The reference stays valid for the whole run, as it
// points into the constant table.
const EffectKind& EffectKind::Of(CharacterEffectType type) {
    if (const EffectKind* kind = Find(type)) return *kind;
    throw base::InvalidOperationException("Unknown CharacterEffectType " + base::EnumText(type));
}

// The entry point for new records. It has to be used instead of a row's maker wherever the type
// matters, because the makers leave the type of the record they return unset.
base::Ref<EffectBalanceDesc> CreateEffectBalanceDesc(CharacterEffectType type) {
    // None has no row, so it is answered before the lookup and gives a bare base record. Without
    // this line it would end in the exception below.
    if (type == None) return base::Make<EffectBalanceDesc>();
    const EffectKind* kind = EffectKind::Find(type);
    // Uses Find and not Of, so an unknown type is reported here as not implemented and not as an
    // invalid operation.
    if (!kind) throw base::NotImplementedException("Unknown CharacterEffectType " + base::EnumText(type));
    auto desc = kind->MakeBalanceDesc();
    // One class serves many types, so the maker can't know which is meant: CrownHit and
    // Penetrating both get a CooldownStrikeEffectDesc and differ only by this field. A nested
    // record has already received its own type from the inner call.
    desc->CharacterEffectType = type;
    return desc;
}

// Ranks two records of the same type, with 1 if desc is the stronger. A result of 0 means that the
// types differ and can't be ranked, not that the records are equally strong.
int32_t CompareTo(const EffectBalanceDesc& desc, const EffectBalanceDesc& other) {
    if (desc.CharacterEffectType != other.CharacterEffectType) return 0;
    const EffectKind& kind = EffectKind::Of(desc);
    // Both figures are read through one row, which is valid because the types have just been found
    // equal. The row must have been given a Percentage by With or Bonus.
    const float mine = kind.Percentage(desc), its = kind.Percentage(other);
    // Near and not equal, as the figures are floats. With 20 per cent absorbed by both, a
    // RechargeDuration of 10 against 15 gives 1, and the other way round -1. If the percentages
    // differ clearly, the recharge doesn't count.
    if (kind.Type == Shield && Mathf::IsNear(mine, its)) // the one that is full again earlier
        return As<ShieldEffectDesc>(desc).RechargeDuration < As<ShieldEffectDesc>(other).RechargeDuration ? 1 : -1;
    // The larger figure wins: 12 against 8 gives 1, and 8 against 12 gives -1. For a field where
    // less is better, this order would have to be turned round.
    return mine > its ? 1 : -1;
}

}
