/*
 * Holds the table that ties an effect type to its settings class and to the functions that read
 * values from it, such as the percentage, the damage or the cooldown decrease. Kind, With,
 * WithFactory and Area build the rows as constants; Effects turns them into a lookup table.
 * CreateEffectBalanceDesc finds a row, lets it make the object and writes the type into it.
 * CompareTo goes the other way and uses the type in the object to find the row that can read it.
 * The type in an object must therefore match its class.
 */
#include "game/data/balance/EffectDescKinds.h"

#include "core/math/Mathf.h"
#include "game/data/balance/EffectDescs.h"
#include "game/data/kinds/EffectTypes.h"

namespace ZR_Core {

namespace {

using enum CharacterEffectType;

// ---- Creating table rows from classes

template <class T>
concept HasCooldownDecrease = requires(const T& desc) {
    // Has to match the spelling of the field. After a rename in the class, the check would quietly
    // become false, and the rows would lose GetCooldownDecrease without a compile error.
    desc.CooldownDescrese;
};
template <class T>
concept HasDamagePower = requires(const T& desc) {
    desc.DamagePower;
};
template <class T>
concept HasDirectBalanceDesc = requires(const T& desc) {
    desc.DirectBalanceDesc();
};

// An unchecked downcast. It holds as long as a row's functions get objects whose type leads to
// that same row.
template <class Desc> const Desc& As(const EffectBalanceDesc& desc) { return static_cast<const Desc&>(desc); }

// Fills in the optional functions that Desc has the members for, so adding such a member to a
// class extends its rows without a change to the table. Percentage and IsSummable are left to
// With.
template <class Desc> constexpr EffectDescTypeInfo Kind(CharacterEffectType type) {
    EffectDescTypeInfo info{.Type = type, .RecordType = base::RecordTypeOf<Desc>};
    info.Make = []() -> base::Ref<EffectBalanceDesc> { return base::Make<Desc>(); };
    if constexpr (HasDirectBalanceDesc<Desc>)
        info.DirectBalanceDesc = [](const EffectBalanceDesc& desc) { return As<Desc>(desc).DirectBalanceDesc(); };
    // The check covers just CooldownDescrese; a class that has it must also have
    // CooldownDecreaseBlock, or this doesn't compile.
    if constexpr (HasCooldownDecrease<Desc>)
        info.GetCooldownDecrease = [](const EffectBalanceDesc& desc) {
            return CooldownDecrease{As<Desc>(desc).CooldownDescrese, As<Desc>(desc).CooldownDecreaseBlock};
        };
    if constexpr (HasDamagePower<Desc>)
        info.DamagePower = [](const EffectBalanceDesc& desc) { return As<Desc>(desc).DamagePower; };
    return info;
}

// Used in decltype, so it needs no body. It deduces the class from a member pointer:
// &RushEffectDesc::DamagePercentage gives RushEffectDesc. For an inherited field it gives the base
// class that declares it, so rows such as ValiantSpiritAreaBuff name their Desc explicitly.
template <class C, class M> C ClassOf(M C::*member);

/// For effects whose main value is a percentage.
template <auto Percentage, class Desc = decltype(ClassOf(Percentage))>
constexpr EffectDescTypeInfo With(CharacterEffectType type) {
    // Starts from the full Kind row, so an effect with a percentage keeps its other functions.
    EffectDescTypeInfo info = Kind<Desc>(type);
    info.Percentage = [](const EffectBalanceDesc& desc) { return static_cast<float>(As<Desc>(desc).*Percentage); };
    if constexpr (requires(const Desc& desc) { desc.IsSummable; })
        info.IsSummable = [](const EffectBalanceDesc& desc) { return As<Desc>(desc).IsSummable; };
    return info;
}

// Replaces Make in a copy of the row; the other functions still cast to the Desc given to Kind.
// The factory has to return that class or one derived from it.
constexpr EffectDescTypeInfo WithFactory(EffectDescTypeInfo info, base::Ref<EffectBalanceDesc> (*make)()) {
    info.Make = make;
    return info;
}

/// For areas, with the type of the effect on each target.
template <class Desc, CharacterEffectType EachTarget> constexpr EffectDescTypeInfo Area(CharacterEffectType type) {
    // The lambda runs when an area is created, not when the table is built, so it can look up
    // EachTarget in the finished table. EachTarget needs a row of its own, or creating the area
    // throws. For Eagerness, the result is an EagernessEffectDesc that contains a
    // SpeedUpEffectDesc of type AccelerationEagerness.
    return WithFactory(Kind<Desc>(type), []() -> base::Ref<EffectBalanceDesc> {
        auto area = base::Make<Desc>();
        // An EachTarget that leads back to the area's own type would recurse without end.
        area->EffectBalanceDesc = CreateEffectBalanceDesc(EachTarget);
        return area;
    });
}
// The range is a template argument because a plain function pointer can't carry a value:
// NewReveal<120> and NewReveal<1000> are two functions, for HawkeyeReveal and Radar01.
template <int32_t Range> base::Ref<EffectBalanceDesc> NewReveal() {
    auto reveal = base::Make<RevealEffectDesc>();
    reveal->RevealRange = Range;
    return reveal;
}
// Sets the block explicitly, whatever the default of the class, which CrownHit and Penetrating use
// as it is. ShoulderSmash and FatalityWeylin share this factory, so a change here affects both.
base::Ref<EffectBalanceDesc> NewShoulderSmash() {
    auto strike = base::Make<CooldownStrikeEffectDesc>();
    strike->CooldownDecreaseBlock = 0;
    return strike;
}

// ---- The table

constinit const EffectDescTypeInfo EffectDescKinds[] = {
    // Strikes.
    Kind<CooldownStrikeEffectDesc>(CrownHit),
    Kind<CooldownStrikeEffectDesc>(Penetrating),
    Kind<StunningEffectDesc>(Stunning),
    Kind<MasterHitEffectDesc>(MasterHit),
    Kind<BackstabEffectDesc>(Backstab),
    Kind<ShieldBashEffectDesc>(ShieldBash),
    WithFactory(Kind<CooldownStrikeEffectDesc>(ShoulderSmash), NewShoulderSmash),
    Kind<LungeEffectDesc>(Lunge),
    Kind<LightningEffectDesc>(Lightning),
    Kind<FearWaveEffectDesc>(FearWave),
    Kind<TrippleHitEffectDesc>(TrippleHit),
    Kind<WhirligigEffectDesc>(Whirligig),
    Kind<ReapEffectDesc>(Reap),
    Kind<StrikeEffectDesc>(Kick),
    Kind<JerkEffectDesc>(Jerk),
    Kind<RamEffectDesc>(Ram),
    Kind<SpearEffectDesc>(Spear),

    Kind<CooldownStrikeEffectDesc>(FatalitySwordsman),
    Kind<CooldownStrikeEffectDesc>(FatalitySpearman),
    Kind<StunningEffectDesc>(FatalityAxefighter),
    Kind<WhirligigEffectDesc>(FatalityBerserk),
    Kind<SpearEffectDesc>(FatalityStrider),
    Kind<StrikeEffectDesc>(FatalityBrynhild),
    Kind<BackstabEffectDesc>(FatalityStirfus),
    Kind<MasterHitEffectDesc>(FatalityGunnar),
    Kind<LightningEffectDesc>(FatalityIngvarr),
    Kind<StrikeEffectDesc>(FatalityRurik),
    Kind<StrikeEffectDesc>(FatalitySvanhvit),
    Kind<LungeEffectDesc>(FatalityEogan),
    Kind<ReapEffectDesc>(FatalityMurdoch),
    WithFactory(Kind<CooldownStrikeEffectDesc>(FatalityWeylin), NewShoulderSmash),
    Kind<ShieldBashEffectDesc>(FatalityGalvin),
    Kind<StrikeEffectDesc>(FatalityFergus),

    // Abilities with a duration.
    Kind<CounterblowEffectDesc>(Counterblow),
    Kind<ParryEffectDesc>(Parry),
    Kind<DodgingEffectDesc>(Dodging),
    Kind<InvisibilityEffectDesc>(Stealthiness),
    With<&RushEffectDesc::DamagePercentage>(Rush),
    Kind<BladeMasterEffectDesc>(BladeMaster),
    Kind<BladeMasterBuffEffectDesc>(BladeMasterBuff),
    With<&DefenceEffectDesc::DefencePercentage>(LivingFortress),
    Kind<GuardSpiritEffectDesc>(GuardSpirit),
    Kind<HawkeyeEffectDesc>(Hawkeye),
    Kind<BlinkEffectDesc>(Blink),
    Kind<ProvocationEffectDesc>(Provocation),

    // Effects that other effects start.
    Kind<DamageEffectDesc>(OneTimeDamage),
    Kind<DamageOverTimeEffectDesc>(BackstabPoison),
    With<&VulnerabilityEffectDesc::ExtraDamagePercentage>(VulnerabilityFearWave),
    Kind<InvulnerabilityEffectDesc>(InvulnerabilityDodging),
    Kind<ContinuousEffectDesc>(ProvocationMagnet),
    WithFactory(Kind<RevealEffectDesc>(HawkeyeReveal), NewReveal<120>),
    Kind<StunEffectDesc>(StunParry),
    Kind<StunEffectDesc>(StunStunning),
    Kind<StunEffectDesc>(StunStun01),
    Kind<StunEffectDesc>(StunStone01),
    Kind<SpeedUpEffectDesc>(AccelerationEagerness),
    Kind<SpeedUpEffectDesc>(AccelerationHawkeye),
    Kind<SpeedUpEffectDesc>(AccelerationBlink),
    Kind<SlowDownEffectDesc>(AccelerationMasterHit),
    Kind<SlowDownEffectDesc>(AccelerationJerk),
    Kind<SlowDownEffectDesc>(AccelerationReap),
    Kind<SlowDownEffectDesc>(AccelerationShieldBash),

    // Areas, each with its effect on everyone inside.
    Area<EagernessEffectDesc, AccelerationEagerness>(Eagerness),
    Area<ValiantSpiritEffectDesc, ValiantSpiritAreaBuff>(ValiantSpirit),
    With<&DamageBuffEffectDesc::PercentDamageUp, ValiantBuffEffectDesc>(ValiantSpiritAreaBuff),
    Area<CorruptionEffectDesc, CorruptionAreaDebuff>(Corruption),
    With<&VulnerabilityEffectDesc::ExtraDamagePercentage, CorruptionDebuffEffectDesc>(CorruptionAreaDebuff),
    Area<WarCryEffectDesc, WarCryBuff>(WarCry),
    With<&PowerEffectDesc::PowerPercentage>(WarCryBuff),
    Area<InspireEffectDesc, InspireBuff>(Inspire),
    With<&PowerEffectDesc::PowerPercentage>(InspireBuff),
    Area<HealingSpiritEffectDesc, HealingSpiritAreaHeal>(HealingSpirit),
    Kind<SpiritHealEffectDesc>(HealingSpiritAreaHeal),
    Area<EvilSpiritEffectDesc, EvilSpiritAreaDamage>(EvilSpirit),
    Kind<SpiritDamageEffectDesc>(EvilSpiritAreaDamage),
    Area<ViscosityAreaEffectDesc, ViscosityAreaSlow01>(Viscosity01),
    Kind<ViscosityEffectDesc>(ViscosityAreaSlow01),
    Area<DoctorEffectDesc, DoctorAreaHeal>(Doctor),
    Kind<DoctorHealEffectDesc>(DoctorAreaHeal),
    Area<LightningAreaEffectDesc, LightningAreaStrike01>(Lightning01),
    Kind<LightningStrikeEffectDesc>(LightningAreaStrike01),
    Area<SilenceEffectDesc, SilenceArea01>(Silence01),
    Kind<ContinuousEffectDesc>(SilenceArea01),

    // Glyphs that players activate.
    Kind<HealOverTimeEffectDesc>(Life01),
    Kind<HealEffectDesc>(Life02),
    Kind<HealEffectDesc>(Life03),
    With<&AttackEffectDesc::DamagePercentage>(Attack01),
    With<&DefenceEffectDesc::DefencePercentage>(Defence01),
    With<&PowerEffectDesc::PowerPercentage>(Ability01),
    With<&PowerEffectDesc::PowerPercentage>(Ability02),
    With<&StunGlyphEffectDesc::StunChancePercentage>(Stun01),
    WithFactory(Kind<RevealEffectDesc>(Radar01), NewReveal<1000>),
    Kind<SpeedUpEffectDesc>(Wind01),
    Kind<IrrepressibleEffectDesc>(Irrepressible),
    Kind<ContinuousEffectDesc>(Shell01),
    Kind<PurificationEffectDesc>(Purify01),
    Kind<GreedEffectDesc>(Greed01),
    Kind<ValhallaEffectDesc>(Valhalla),
    Kind<DewEffectDesc>(Dew),
    Kind<InvisibilityEffectDesc>(Invisibility01),

    // Glyphs in equipment. Of two with the same type, only the stronger one counts.
    With<&LionEffectDesc::ExtraDamagePercentage>(Lion01),
    With<&BullEffectDesc::PercentHealthUp>(Bull01),
    With<&ElephantEffectDesc::DefencePercentage>(Elephant01),
    With<&CoyoteEffectDesc::RobReducePercentage>(Coyote01),
    With<&AnimalPowerEffectDesc::PowerPercentage>(Puma01),
    With<&AnimalPowerEffectDesc::PowerPercentage>(Jaguar01),
    With<&ReflectionEffectDesc::ReflectDamagePercentage>(Reflection01),
    With<&VampirismEffectDesc::LifeStealPercentage>(Vampirism),
    With<&CooldownEffectDesc::CooldownDecreasePercentage>(BoostAbility01),
    With<&CooldownEffectDesc::CooldownDecreasePercentage>(BoostAbility02),
    With<&RegenerationEffectDesc::RegenPercentage>(Regeneration01),
    With<&StoneEffectDesc::StunChancePercentage>(Stone01),
    With<&SpeedUpEffectDesc::MovementAcceleratePercentage>(Athleticism01),
    With<&DetectorEffectDesc::ExtraSilverPercentage>(Detector),
    With<&ShieldEffectDesc::AbsorbPercentage>(Shield),

    // Figureheads.
    With<&HealthEffectDesc::PercentHealthUp>(Health),
    With<&DamageBuffEffectDesc::PercentDamageUp>(Damage),
    With<&ExperienceEffectDesc::PercentExperienceUp>(Experience),
    With<&DetectionRangeEffectDesc::DetectionRangeModifier>(Perceptive),
    With<&HeadDefenceEffectDesc::PercentDefenceUp>(Defence),
    With<&MightEffectDesc::PowerPercentage>(Might),
    Kind<SpeedUpEffectDesc>(Speed),
    Kind<CooldownEffectDesc>(Concentration),
    Kind<AdrenalinEffectDesc>(Adrenalin),

    // Cards, and Thor's hammer.
    Kind<RobResourcesEffectDesc>(MoreRobResources),
    With<&FastExperienceEffectDesc::ExperiencePercentage>(MoreExperience),
    Kind<HammerAuraEffectDesc>(ThorHammerAura),
    With<&HammerExperienceEffectDesc::ExperiencePercent>(ThorHammerExperience),
};

// The lookup table is built on the first call, and C++ makes that initialization thread-safe. The
// rows are constinit, so a call from another static initializer finds them complete.
const EffectTypeTable<EffectDescTypeInfo>& Effects() {
    static const EffectTypeTable<EffectDescTypeInfo> rows(EffectDescKinds);
    return rows;
}

}

const EffectDescTypeInfo* EffectDescTypeInfo::Find(CharacterEffectType type) { return Effects().Find(type); }
const EffectDescTypeInfo& EffectDescTypeInfo::Of(CharacterEffectType type) { return Effects().GetRow(type); }

base::Ref<EffectBalanceDesc> CreateEffectBalanceDesc(CharacterEffectType type) {
    // None has no row, so without this line it would end in the exception below. It gets the plain
    // base class with default fields.
    if (type == None) return base::Make<EffectBalanceDesc>();
    const EffectDescTypeInfo* info = EffectDescTypeInfo::Find(type);
    if (!info) throw base::NotImplementedException("Unknown CharacterEffectType " + base::EnumText(type));
    auto desc = info->Make();
    // Several types share a class, such as StunEffectDesc for StunParry and StunStone01, so Make
    // can't know the type. Without this line, the object couldn't be traced back to its row.
    desc->CharacterEffectType = type;
    return desc;
}

// Returns 1 if desc is stronger and -1 otherwise. Equal percentages give -1 in either order, so
// the result isn't fit for sorting. For two shields at 20 percent, recharge durations of 5 and 8
// give 1, and two durations of 5 give -1.
int32_t CompareTo(const EffectBalanceDesc& desc, const EffectBalanceDesc& other) {
    // 0 means that the types differ and the strengths can't be compared, not that the effects are
    // equally strong.
    if (desc.CharacterEffectType != other.CharacterEffectType) return 0;
    const EffectDescTypeInfo& info = EffectDescTypeInfo::Of(desc);
    // Kind doesn't set Percentage, so the effects must have a type whose row comes from With, as
    // Lion01 does and Speed doesn't.
    const float percentage = info.Percentage(desc), otherPercentage = info.Percentage(other);
    // Of two equally strong shields, the one that recharges faster stays.
    if (info.Type == Shield && Mathf::IsNear(percentage, otherPercentage))
        return As<ShieldEffectDesc>(desc).RechargeDuration < As<ShieldEffectDesc>(other).RechargeDuration ? 1 : -1;
    return percentage > otherPercentage ? 1 : -1;
}

}
