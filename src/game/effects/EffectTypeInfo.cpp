/*
 * Builds one constant row per effect type and answers lookups by type. A row starts in Kind, which
 * turns an effect class into function pointers for making the effect, making its sync data and
 * checking its activation. Wrappers such as Offering, Dispelled and Healing then take the row by
 * value and return it with more fields set. The finished rows form EffectKinds, which Table()
 * indexes on first use; Find and Of read that index. Offering needs a row that still knows its
 * class, so it has to be applied before the wrappers that return a plain EffectTypeInfo.
 */
#include "game/effects/EffectTypeInfo.h"

#include "game/data/balance/EffectDescKinds.h"
#include "game/data/kinds/EffectTypes.h"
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
#include "game/effects/kinds/ThorHammerAura.h"
#include "game/effects/kinds/TrippleHit.h"

namespace ZR_Core {

namespace {

using enum CharacterEffectType;
using enum EffectRules;
using Category = CharacterEffectCategory;
// Short names for the target column of the table. NoTarget is used by the Adrenalin row alone; the
// helpers below fill in Owner or Target themselves wherever their signature has no target
// parameter.
constexpr auto NoTarget = TargetSelectionType::None, Owner = TargetSelectionType::Owner,
               Target = TargetSelectionType::Target;
// Dispelled writes one of these into a row. A row that never passes through it keeps the empty
// category that EffectTypeInfo starts with, as GuardSpirit and Purify01 do.
constexpr auto Positive = DispelCategory::Positive, Negative = DispelCategory::Negative;

// ---- Activation rules

/// Can be activated unless the owner is stunned, interacts with an object or is being hit. While a hit throws the owner
/// to the ground, effects need both CanActivateInHit and CanActivateInHitDrop.
constexpr EffectRules DefaultRules =
    CanActivateWhileRobbing | CanActivateInAttack | CanActivateInHitDrop | CanActivateInWithAnimatedEffect;
// Adds being hit and interacting with an object to the default situations, but not being stunned.
// Because DefaultRules already has CanActivateInHitDrop, adding CanActivateInHit completes the
// pair needed while the owner is thrown down.
constexpr EffectRules Quick = DefaultRules | CanActivateInHit | CanActivateInInteraction;
// Adds stun and hits, but not CanActivateInInteraction, so this is not a superset of Quick: Blink
// with Quick can start during an interaction, while Stealthiness with EvenStunned has no flag for
// that.
constexpr EffectRules EvenStunned = DefaultRules | CanActivateInStun | CanActivateInHit;
// The mask clears a single flag and leaves five: in attack, in hit drop, with an animated effect,
// in stun and in hit. Combining this with DefaultRules again would bring the cleared flag back, so
// rows add only other flags to it, as Silence01 does with CanTargetSelf.
constexpr EffectRules NotRobbing = EvenStunned & ~CanActivateWhileRobbing;
// The next two are for effects with their own animation.
constexpr EffectRules Attack = CanActivateWhileRobbing | CanActivateInAttack | CanActivateInHit;
// Differs from Attack in one flag: CanActivateInHitDrop takes the place of CanActivateInHit. Both
// leave out CanActivateInWithAnimatedEffect, which DefaultRules has.
constexpr EffectRules Cast = CanActivateWhileRobbing | CanActivateInAttack | CanActivateInHitDrop;

// ---- Creating table rows from classes

template <class T>
concept HasPulsation = requires {
    &T::IsPulsationActive;
};

/// A table row that still knows its effect class.
template <class Effect> struct TypeInfoOf : EffectTypeInfo {};

// Makes the basic row that the other helpers extend. The class supplies the behaviour and the type
// is the key, so several rows may share a class: Greed01, Detector and MoreRobResources all run
// CharacterEffectLootModifier. Dispel fields, Offers, IsWasted and OriginalEffectType keep their
// defaults here. The class has to provide SyncData and CantActivateReason, its own or inherited;
// this holds for CharacterEffect too, which the Adrenalin row uses directly.
template <class Effect>
constexpr TypeInfoOf<Effect> Kind(CharacterEffectType type, Category category, TargetSelectionType target,
                                  EffectRules rules) {
    // The outer braces initialize TypeInfoOf and the inner ones its EffectTypeInfo base. Fields
    // that are not named keep the default values from the header.
    TypeInfoOf<Effect> info{{.Type = type, .Category = category, .TargetSelectionType = target, .Rules = rules}};
    // The explicit return type is needed: the lambda has to match a function pointer that returns
    // a Ref to the base class, and without it the Ref would be to Effect. It also may not capture
    // anything, or it would not convert to a function pointer.
    info.MakeEffect = []() -> base::Ref<CharacterEffect> { return base::Make<Effect>(); };
    info.MakeSyncData = []() -> base::Ref<EffectSyncData> { return base::Make<typename Effect::SyncData>(); };
    // Has to name the same SyncData as MakeSyncData above. Otherwise the record type would
    // describe a different class from the object that is made.
    info.SyncDataType = base::RecordTypeOf<typename Effect::SyncData>;
    // There is no test for this member, so an effect class without one fails to compile instead of
    // leaving a null pointer in its row.
    info.CantActivateReason = Effect::CantActivateReason;
    // The check is optional. For a class without it, the branch is discarded before the missing
    // name matters and the pointer stays null, so callers have to test it before the call.
    if constexpr (HasPulsation<Effect>) info.IsPulsationActive = Effect::IsPulsationActive;
    return info;
}

// Works on its own copy and overwrites both fields, so with nested calls the outermost one wins.
// Passing a TypeInfoOf row in converts it to its base and the effect class is lost, which is why
// rows read Buff(Offering<...>(Kind<...>(...))): with the two wrappers swapped, Offering could not
// deduce Effect and the row would not compile.
constexpr EffectTypeInfo Dispelled(EffectTypeInfo info, DispelCategory category, DispelType type) {
    info.DispelCategory = category;
    info.DispelType = type;
    return info;
}

/// Sets what the effect's value applies to, for example ICharacterEffectDamage for the damage.
template <class... I, class Effect> constexpr EffectTypeInfo Offering(TypeInfoOf<Effect> info) {
    // The interfaces are written out by the caller and Effect is deduced from the argument. The
    // check covers each interface in the list, so for Might the class PassiveBonus has to derive
    // from both the ability power and the super ability power interface.
    static_assert((std::is_base_of_v<I, Effect> && ...),
                  "The effect class lacks this interface: see CharacterEffectBonus in kinds/Bonuses.h");
    // Joins one bit per interface. Might gets two bits, so its single value applies to both
    // powers. An empty list does not compile, because a fold over | has no result for zero
    // operands. Since the result no longer knows its class, several interfaces have to be named in
    // one call.
    info.Offers = (effects::Capabilities::Bit<I> | ...);
    return info;
}

// A fatality is a row of its own, linked to its ability only by OriginalEffectType. Class,
// category and rules are not copied from the original's row and have to be given here:
// FatalityBrynhild refers to Jerk but runs CharacterEffectStrike. FatalityStrider passes Attack |
// CanActivateInHitDrop to have the same rules as Spear.
template <class Effect>
constexpr EffectTypeInfo Fatality(CharacterEffectType type, CharacterEffectType original, Category category,
                                  EffectRules rules = Attack) {
    EffectTypeInfo info = Kind<Effect>(type, category, Owner, rules);
    // Any value other than NoEffect makes IsFatality() true for the row, so this assignment is
    // what marks it as a fatality.
    info.OriginalEffectType = original;
    return info;
}

// ---- The table

using PassiveBonus = CharacterEffectPassiveBonus;
using TimedBonus = CharacterEffectTimedBonus;

// For rows that target the owner and use the Attack rules. Without a template argument they run
// CharacterEffectStrike, as Kick does; Strike<CharacterEffectRam> selects another class. Spear
// calls Kind directly because it needs CanActivateInHitDrop as well.
template <class Effect = CharacterEffectStrike>
constexpr EffectTypeInfo Strike(CharacterEffectType type, Category category) {
    return Kind<Effect>(type, category, Owner, Attack);
}
// Speeding up and slowing down share the class and the dispel type. The row itself says which of
// the two it is only through the dispel category, so a type listed under the wrong helper would be
// dispelled with the wrong group.
constexpr EffectTypeInfo SpeedUp(CharacterEffectType type) {
    return Dispelled(Kind<CharacterEffectAcceleration>(type, Category::None, Target, DefaultRules), Positive,
                     DispelType::Speed);
}
// The negative counterpart of SpeedUp, also with Category::None. ViscosityAreaSlow01 writes out
// the same combination because its category is BattleGlyph.
constexpr EffectTypeInfo SlowDown(CharacterEffectType type) {
    return Dispelled(Kind<CharacterEffectAcceleration>(type, Category::None, Target, DefaultRules), Negative,
                     DispelType::Speed);
}
// The rules are a parameter because the stuns differ: StunParry and StunStunning take
// DefaultRules, while StunStun01 and StunStone01 take EvenStunned, which adds CanActivateInStun
// and CanActivateInHit.
constexpr EffectTypeInfo Stun(CharacterEffectType type, EffectRules rules) {
    return Dispelled(Kind<CharacterEffectStun>(type, Category::None, Target, rules), Negative, DispelType::Stun);
}
// Sets only how the effect is dispelled; target, category and rules stay as they were. The result
// is a plain row, so this has to be the outer call around Offering.
constexpr EffectTypeInfo Buff(EffectTypeInfo info) { return Dispelled(info, Positive, DispelType::Buff); }
constexpr EffectTypeInfo Debuff(EffectTypeInfo info) { return Dispelled(info, Negative, DispelType::Debuff); }

// The default IsWasted check for healing rows. It needs an owner whose HealthController is set. It
// is not constexpr, but the table can still be built at compile time because only its address is
// stored.
bool IsOwnerAtFullHealth(const CharacterHuman& owner) { return owner.HealthController->IsFull(); }
// Life03 replaces the default check with its own CharacterEffectLife03::IsWasted. The other
// healing rows are judged by the health of the owner alone.
constexpr EffectTypeInfo Healing(EffectTypeInfo info, bool (*isWasted)(const CharacterHuman&) = IsOwnerAtFullHealth) {
    // Has to be set before the return, since Dispelled copies the row and a later change to info
    // would not reach the result.
    info.IsWasted = isWasted;
    return Dispelled(info, Positive, DispelType::Regeneration);
}

/// The effect lasts as long as the owner has the item or passive ability that provides it.
template <class Effect>
constexpr TypeInfoOf<Effect> Passive(CharacterEffectType type, Category category, EffectRules rules = DefaultRules) {
    // Keeps the class in the returned type, so that Offering can still be applied, as in the rows
    // for figureheads.
    return Kind<Effect>(type, category, Owner, rules);
}
// Fixes the rules to DefaultRules plus NotDuplicated. Athleticism01 also needs EvenStunned, so its
// row calls Passive and has to repeat NotDuplicated itself.
template <class Effect> constexpr TypeInfoOf<Effect> SpellGlyph(CharacterEffectType type) {
    return Passive<Effect>(type, Category::SpellGlyph, DefaultRules | NotDuplicated);
}
// The default rules allow activation while stunned, hit or robbing. Rows that must not start
// during robbing pass NotRobbing, as Valhalla and the area glyphs do.
template <class Effect>
constexpr TypeInfoOf<Effect> BattleGlyph(CharacterEffectType type, EffectRules rules = EvenStunned) {
    return Kind<Effect>(type, Category::BattleGlyph, Owner, rules);
}

// clang-format off
constinit const EffectTypeInfo EffectKinds[] = {
    // Strikes.
    Strike(CrownHit, Category::SuperAbility),
    Strike(Penetrating, Category::SuperAbility),
    Strike(Stunning, Category::SuperAbility),
    Strike(MasterHit, Category::SuperAbility),
    Strike(Backstab, Category::SuperAbility),
    Strike(ShieldBash, Category::SuperAbility),
    Strike(ShoulderSmash, Category::SuperAbility),
    Strike<CharacterEffectLungeBase>(Lunge, Category::SuperAbility),
    Strike<CharacterEffectLightningBase>(Lightning, Category::SuperAbility),
    Strike<CharacterEffectFearWave>(FearWave, Category::SuperAbility),
    Strike<CharacterEffectTrippleHit>(TrippleHit, Category::SuperAbility),
    Strike<CharacterEffectWhirligigBase>(Whirligig, Category::SuperAbility),
    Strike(Reap, Category::Ability),
    Strike(Kick, Category::Ability),
    Strike<CharacterEffectJerk>(Jerk, Category::Ability),
    Strike<CharacterEffectRam>(Ram, Category::Ability),
    Kind<CharacterEffectSpearBase>(Spear, Category::SuperAbility, Owner, Attack | CanActivateInHitDrop),

    Fatality<CharacterEffectStrike>(FatalitySwordsman, CrownHit, Category::SuperAbility),
    Fatality<CharacterEffectStrike>(FatalitySpearman, Penetrating, Category::SuperAbility),
    Fatality<CharacterEffectStrike>(FatalityAxefighter, Stunning, Category::SuperAbility),
    Fatality<CharacterEffectWhirligigBase>(FatalityBerserk, Whirligig, Category::SuperAbility),
    Fatality<CharacterEffectSpearBase>(FatalityStrider, Spear, Category::SuperAbility, Attack | CanActivateInHitDrop),
    Fatality<CharacterEffectStrike>(FatalityBrynhild, Jerk, Category::Ability),
    Fatality<CharacterEffectStrike>(FatalityStirfus, Backstab, Category::SuperAbility),
    Fatality<CharacterEffectStrike>(FatalityGunnar, MasterHit, Category::SuperAbility),
    Fatality<CharacterEffectLightningBase>(FatalityIngvarr, Lightning, Category::SuperAbility),
    Fatality<CharacterEffectStrike>(FatalityRurik, TrippleHit, Category::SuperAbility),
    Fatality<CharacterEffectStrike>(FatalitySvanhvit, ValiantSpirit, Category::Ability),
    Fatality<CharacterEffectLungeBase>(FatalityEogan, Lunge, Category::SuperAbility),
    Fatality<CharacterEffectStrike>(FatalityMurdoch, Reap, Category::Ability),
    Fatality<CharacterEffectStrike>(FatalityWeylin, ShoulderSmash, Category::SuperAbility),
    Fatality<CharacterEffectStrike>(FatalityGalvin, ShieldBash, Category::SuperAbility),
    Fatality<CharacterEffectStrike>(FatalityFergus, WarCry, Category::SuperAbility),

    // Abilities with a duration.
    Buff(Kind<CharacterEffectCounterblow>(Counterblow, Category::Ability, Owner, DefaultRules | CanActivateInHit | FinishSameEffects)),
    Buff(Kind<CharacterEffectParry>(Parry, Category::Ability, Owner, DefaultRules | CanActivateInHit | FinishSameEffects)),
    Buff(Kind<CharacterEffectDodging>(Dodging, Category::Ability, Owner, Quick | FinishSameEffects)),
    Buff(Kind<CharacterEffectStealthiness>(Stealthiness, Category::Ability, Owner, EvenStunned)),
    Buff(Offering<ICharacterEffectDamage>(Kind<CharacterEffectRush>(Rush, Category::Ability, Owner, Quick))),
    Buff(Kind<CharacterEffectBladeMaster>(BladeMaster, Category::Ability, Owner, DefaultRules | CanActivateInHit)),
    Buff(Kind<CharacterEffectBladeMasterBuff>(BladeMasterBuff, Category::Ability, Owner, DefaultRules | CanActivateInHit)),
    Buff(Offering<ICharacterEffectDefence>(Kind<CharacterEffectLivingFortress>(LivingFortress, Category::Ability, Owner, DefaultRules))),
    Kind<CharacterEffectGuardSpirit>(GuardSpirit, Category::Ability, Owner, EvenStunned),
    Kind<CharacterEffectHawkeye>(Hawkeye, Category::Ability, Owner, Quick),
    Kind<CharacterEffectBlink>(Blink, Category::Ability, Owner, Quick),
    Dispelled(Kind<CharacterEffectProvocation>(Provocation, Category::Ability, Owner, Quick), Positive, DispelType::Provocation),

    // Effects that other effects start.
    Kind<CharacterEffectInstant>(OneTimeDamage, Category::None, Target, DefaultRules),
    Dispelled(Kind<CharacterEffectDamageOverTime>(BackstabPoison, Category::SuperAbility, Target, DefaultRules), Negative, DispelType::DoT),
    Debuff(Offering<ICharacterEffectExtraDamage>(Kind<CharacterEffectFearWaveVulnerability>(VulnerabilityFearWave, Category::None, Target, DefaultRules))),
    Kind<CharacterEffectInvulnerability>(InvulnerabilityDodging, Category::None, Target, DefaultRules),
    Dispelled(Kind<CharacterEffectProvocationMagnet>(ProvocationMagnet, Category::None, Target, DefaultRules | FinishSameEffects), Negative, DispelType::Provocation),
    Buff(Kind<CharacterEffectReveal>(HawkeyeReveal, Category::None, Owner, Quick)),
    Stun(StunParry, DefaultRules),
    Stun(StunStunning, DefaultRules),
    Stun(StunStun01, EvenStunned),
    Stun(StunStone01, EvenStunned),
    SpeedUp(AccelerationEagerness),
    SpeedUp(AccelerationHawkeye),
    SpeedUp(AccelerationBlink),
    SlowDown(AccelerationMasterHit),
    SlowDown(AccelerationJerk),
    SlowDown(AccelerationReap),
    SlowDown(AccelerationShieldBash),

    // Areas, each with its effect on characters inside.
    Kind<CharacterEffectEagerness>(Eagerness, Category::Ability, Owner, Attack | CanTargetSelf),
    Kind<CharacterEffectValiantSpirit>(ValiantSpirit, Category::SuperAbility, Owner, Cast),
    Buff(Offering<ICharacterEffectDamage>(Kind<CharacterEffectValiantSpiritAreaBuff>(ValiantSpiritAreaBuff, Category::SuperAbility, Target, DefaultRules | FinishSameEffects))),
    Kind<CharacterEffectAbilityCast>(Corruption, Category::SuperAbility, Owner, Cast),
    Debuff(Offering<ICharacterEffectExtraDamage>(Kind<CharacterEffectCorruptionAreaDebuff>(CorruptionAreaDebuff, Category::None, Target, DefaultRules))),
    Kind<CharacterEffectAbilityCast>(WarCry, Category::SuperAbility, Owner, Cast | CanTargetSelf),
    Buff(Offering<ICharacterEffectSuperAbilityPower>(Kind<TimedBonus>(WarCryBuff, Category::SuperAbility, Target, DefaultRules))),
    Kind<CharacterEffectAbilityCast>(Inspire, Category::Ability, Owner, Cast | CanTargetSelf),
    Buff(Offering<ICharacterEffectAbilityPower>(Kind<TimedBonus>(InspireBuff, Category::Ability, Target, DefaultRules))),
    Passive<CharacterEffectSpiritVolleys>(HealingSpirit, Category::PassiveAbility),
    Healing(Kind<CharacterEffectInstant>(HealingSpiritAreaHeal, Category::None, Target, DefaultRules)),
    Passive<CharacterEffectSpiritVolleys>(EvilSpirit, Category::PassiveAbility),
    Kind<CharacterEffectInstant>(EvilSpiritAreaDamage, Category::None, Target, DefaultRules),
    BattleGlyph<CharacterEffectArea>(Viscosity01, NotRobbing),
    Dispelled(Kind<CharacterEffectAcceleration>(ViscosityAreaSlow01, Category::BattleGlyph, Target, DefaultRules), Negative, DispelType::Speed),
    BattleGlyph<CharacterEffectArea>(Doctor, NotRobbing),
    Healing(Kind<CharacterEffectInstant>(DoctorAreaHeal, Category::None, Target, DefaultRules)),
    BattleGlyph<CharacterEffectLightning01>(Lightning01, NotRobbing),
    Kind<CharacterEffectInstant>(LightningAreaStrike01, Category::None, Target, DefaultRules),
    BattleGlyph<CharacterEffectArea>(Silence01, NotRobbing | CanTargetSelf),
    Debuff(Kind<CharacterEffectSilence>(SilenceArea01, Category::BattleGlyph, Target, DefaultRules)),

    // Glyphs that players activate.
    Healing(BattleGlyph<CharacterEffectHealthTimeRegen>(Life01)),
    Healing(BattleGlyph<CharacterEffectInstant>(Life02)),
    Healing(BattleGlyph<CharacterEffectLife03>(Life03, NotRobbing), CharacterEffectLife03::IsWasted),
    Buff(Offering<ICharacterEffectDamage>(BattleGlyph<TimedBonus>(Attack01))),
    Buff(Offering<ICharacterEffectDefence>(BattleGlyph<TimedBonus>(Defence01))),
    Buff(Offering<ICharacterEffectSuperAbilityPower>(BattleGlyph<TimedBonus>(Ability01))),
    Buff(Offering<ICharacterEffectAbilityPower>(BattleGlyph<TimedBonus>(Ability02))),
    Buff(BattleGlyph<CharacterEffectStun01>(Stun01)),
    Buff(BattleGlyph<CharacterEffectReveal>(Radar01)),
    Dispelled(BattleGlyph<CharacterEffectAcceleration>(Wind01), Positive, DispelType::Speed),
    Buff(BattleGlyph<CharacterEffectIrrepressible>(Irrepressible)),
    Buff(BattleGlyph<CharacterEffectShell01>(Shell01)),
    BattleGlyph<CharacterEffectPurification>(Purify01),
    Buff(BattleGlyph<CharacterEffectLootModifier>(Greed01)),
    Buff(BattleGlyph<CharacterEffectValhalla>(Valhalla, NotRobbing)),
    BattleGlyph<CharacterEffectDew>(Dew, NotRobbing),
    BattleGlyph<CharacterEffectInvisibility>(Invisibility01),

    // Glyphs in equipment. Of two with the same type, only the stronger one counts.
    Offering<ICharacterEffectDamage>(SpellGlyph<PassiveBonus>(Lion01)),
    Offering<ICharacterEffectHealth>(SpellGlyph<PassiveBonus>(Bull01)),
    Offering<ICharacterEffectDefence>(SpellGlyph<PassiveBonus>(Elephant01)),
    Offering<ICharacterEffectRobReduce>(SpellGlyph<PassiveBonus>(Coyote01)),
    Offering<ICharacterEffectSuperAbilityPower>(SpellGlyph<PassiveBonus>(Puma01)),
    Offering<ICharacterEffectAbilityPower>(SpellGlyph<PassiveBonus>(Jaguar01)),
    Offering<ICharacterEffectReflectDamage>(SpellGlyph<PassiveBonus>(Reflection01)),
    Offering<ICharacterEffectVampirism>(SpellGlyph<PassiveBonus>(Vampirism)),
    SpellGlyph<CharacterEffectAbilityCooldown>(BoostAbility01),
    SpellGlyph<CharacterEffectAbilityCooldown>(BoostAbility02),
    SpellGlyph<CharacterEffectRegeneration01>(Regeneration01),
    SpellGlyph<CharacterEffectStone01>(Stone01),
    Dispelled(Passive<CharacterEffectSpeeder>(Athleticism01, Category::SpellGlyph, EvenStunned | NotDuplicated), Positive, DispelType::Speed),
    SpellGlyph<CharacterEffectLootModifier>(Detector),
    SpellGlyph<CharacterEffectShield>(Shield),

    // Figureheads.
    Offering<ICharacterEffectHealth>(Passive<PassiveBonus>(Health, Category::DrakkarHead)),
    Offering<ICharacterEffectDamage>(Passive<TimedBonus>(Damage, Category::DrakkarHead)), // figureheads never time out
    Offering<ICharacterEffectExperience>(Passive<PassiveBonus>(Experience, Category::DrakkarHead)),
    Offering<ICharacterEffectRadarReveal>(Passive<PassiveBonus>(Perceptive, Category::DrakkarHead)),
    Offering<ICharacterEffectDefence>(Passive<PassiveBonus>(Defence, Category::DrakkarHead)),
    Offering<ICharacterEffectAbilityPower, ICharacterEffectSuperAbilityPower>(Passive<PassiveBonus>(Might, Category::DrakkarHead)),
    Dispelled(Kind<CharacterEffectSpeeder>(Speed, Category::DrakkarHead, Target, DefaultRules), Positive, DispelType::Speed),
    Passive<CharacterEffectAbilityCooldown>(Concentration, Category::DrakkarHead),
    Kind<CharacterEffect>(Adrenalin, Category::DrakkarHead, NoTarget, DefaultRules), // the ship applies it

    // Cards, and Thor's hammer.
    Passive<CharacterEffectLootModifier>(MoreRobResources, Category::Card),
    Offering<ICharacterEffectExperience>(Passive<PassiveBonus>(MoreExperience, Category::Card)),
    Passive<CharacterEffectThorHammerAura>(ThorHammerAura, Category::ThorHammer),
    Offering<ICharacterEffectExperience>(Passive<CharacterEffectThorHammerExperience>(ThorHammerExperience, Category::ThorHammer)),
};
// clang-format on

const EffectTypeTable<EffectTypeInfo>& Table() {
    // Built by the first call and then kept until the program ends; if several threads arrive at
    // once, one builds it and the others wait. EffectKinds is constinit, so its rows are ready
    // even if that first call comes from the initialization of another global.
    static const EffectTypeTable<EffectTypeInfo> rows(EffectKinds);
    return rows;
}

}

// For callers that may hold a type without a row, such as NoEffect; they have to test the result.
const EffectTypeInfo* EffectTypeInfo::Find(CharacterEffectType type) { return Table().Find(type); }
// For callers that rely on the row being there. The overload that takes a description ends up here
// too, so an unknown type in a description throws as well.
const EffectTypeInfo& EffectTypeInfo::Of(CharacterEffectType type) { return Table().GetRow(type); }

}
