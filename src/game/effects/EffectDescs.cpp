#include "game/effects/EffectDescs.h"

#include "base/Describe.h"
#include "base/Errors.h"

namespace ZR_Core {

DESCRIBE(DamageEffectDesc, Base<EffectBalanceDesc>, Damage)
DESCRIBE(HealthEffectDesc, Base<EffectBalanceDesc>, PercentHealthUp)
DESCRIBE(ExperienceEffectDesc, Base<EffectBalanceDesc>, PercentExperienceUp)
DESCRIBE(DetectionRangeEffectDesc, Base<EffectBalanceDesc>, DetectionRangeModifier)
DESCRIBE(HeadDefenceEffectDesc, Base<EffectBalanceDesc>, PercentDefenceUp)
DESCRIBE(MightEffectDesc, Base<EffectBalanceDesc>, PowerPercentage)
DESCRIBE(AdrenalinEffectDesc, Base<EffectBalanceDesc>, RespawnDecreaseTime)
DESCRIBE(FastExperienceEffectDesc, Base<EffectBalanceDesc>, ExperiencePercentage, CharacterDBID)
DESCRIBE(VampirismEffectDesc, Base<EffectBalanceDesc>, LifeStealPercentage)
DESCRIBE(AnimalPowerEffectDesc, Base<EffectBalanceDesc>, PowerPercentage, IsSummable)
DESCRIBE(LionEffectDesc, Base<EffectBalanceDesc>, ExtraDamagePercentage, IsSummable)
DESCRIBE(CoyoteEffectDesc, Base<EffectBalanceDesc>, RobReducePercentage, IsSummable)
DESCRIBE(BullEffectDesc, Base<EffectBalanceDesc>, PercentHealthUp)
DESCRIBE(ElephantEffectDesc, Base<EffectBalanceDesc>, DefencePercentage)
DESCRIBE(ReflectionEffectDesc, Base<EffectBalanceDesc>, ReflectDamagePercentage)
DESCRIBE(HealEffectDesc, Base<EffectBalanceDesc>, HealthToRegen)
DESCRIBE(RegenerationEffectDesc, Base<EffectBalanceDesc>, RegenInterval, RegenPercentage, RegenPunchPenalty)
DESCRIBE(ShieldEffectDesc, Base<EffectBalanceDesc>, AbsorbPercentage, RechargeDuration)
DESCRIBE(DewEffectDesc, Base<EffectBalanceDesc>, Radius, ExtraFireplaceCooldown)
DESCRIBE(SpiritDamageEffectDesc, Base<EffectBalanceDesc>, AttackPercent)
DESCRIBE(SpiritHealEffectDesc, Base<EffectBalanceDesc>, AttackToHealingPercent)
DESCRIBE(DoctorHealEffectDesc, Base<EffectBalanceDesc>, MaxHealthHealPercent)
DESCRIBE(LightningStrikeEffectDesc, Base<EffectBalanceDesc>, LightningDamage)
DESCRIBE(ContinuousEffectDesc, Base<EffectBalanceDesc>, Duration)
DESCRIBE(DamageBuffEffectDesc, Base<ContinuousEffectDesc>, PercentDamageUp, IsSummable, Category)
DESCRIBE(ValiantBuffEffectDesc, Base<DamageBuffEffectDesc>, ShieldValue, ScoreRatio)
DESCRIBE(DamageOverTimeEffectDesc, Base<ContinuousEffectDesc>, TotalDamageOverTimePercentage, Ticks)
DESCRIBE(CooldownEffectDesc, Base<ContinuousEffectDesc>, CooldownDecreasePercentage)
DESCRIBE(PowerEffectDesc, Base<ContinuousEffectDesc>, PowerPercentage)
DESCRIBE(AttackEffectDesc, Base<ContinuousEffectDesc>, DamagePercentage)
DESCRIBE(DefenceEffectDesc, Base<ContinuousEffectDesc>, DefencePercentage)
DESCRIBE(RobResourcesEffectDesc, Base<ContinuousEffectDesc>, RobbingMaterialPercentage, RobbingRunePercentage,
         RobbingSilverPercentage, RobbingGoldPercentage, ExtraGoldPercentage)
DESCRIBE(DetectorEffectDesc, Base<ContinuousEffectDesc>, ExtraSilverPercentage)
DESCRIBE(GreedEffectDesc, Base<ContinuousEffectDesc>, RobbingLootPercentage)
DESCRIBE(RevealEffectDesc, Base<ContinuousEffectDesc>, RevealRange)
DESCRIBE(SpeedUpEffectDesc, Base<ContinuousEffectDesc>, UsesUniqueAnimation, MovementAcceleratePercentage,
         AttackAcceleratePercentage)
DESCRIBE(SlowDownEffectDesc, Base<ContinuousEffectDesc>, MovementDeceleratePercentage, AttackDeceleratePercentage)
DESCRIBE(ViscosityEffectDesc, Base<SlowDownEffectDesc>, PROPERTY(MovementAcceleratePercentage))
DESCRIBE(StunEffectDesc, Base<ContinuousEffectDesc>, StunType)
DESCRIBE(VulnerabilityEffectDesc, Base<ContinuousEffectDesc>, ExtraDamagePercentage)
DESCRIBE(CorruptionDebuffEffectDesc, Base<VulnerabilityEffectDesc>, Damage)
DESCRIBE(InvulnerabilityEffectDesc, Base<ContinuousEffectDesc>, MissType)
DESCRIBE(PurificationEffectDesc, Base<ContinuousEffectDesc>, DispelCategories, DispelTypes)
DESCRIBE(ValhallaEffectDesc, Base<PurificationEffectDesc>, DamagePercentagePerHealthMissing)
DESCRIBE(HealOverTimeEffectDesc, Base<ContinuousEffectDesc>, HealthToRegen, Period)
DESCRIBE(GuardSpiritEffectDesc, Base<HealOverTimeEffectDesc>, ReflectDamagePercentage)
DESCRIBE(InvisibilityEffectDesc, Base<ContinuousEffectDesc>, PartialInvisibilityTime, DetectionReductionPercentage,
         DetectionReductionTorchPercentage, InvisibilityDamagePercentage)
DESCRIBE(RushEffectDesc, Base<ContinuousEffectDesc>, DamagePercentage, HealthPercentage, StepCount, DecreaseStepTime)
DESCRIBE(IrrepressibleEffectDesc, Base<ContinuousEffectDesc>, HealthPercentage, HealthDecreaseTime, HealthDecreaseSteps)
DESCRIBE(BladeMasterBuffEffectDesc, Base<ContinuousEffectDesc>, DamagePercent, MaxDamagePercent)
DESCRIBE(HammerExperienceEffectDesc, Base<ContinuousEffectDesc>, ExperiencePercent)
DESCRIBE(StoneEffectDesc, Base<EffectBalanceDesc>, StunChancePercentage, StunStone01Desc, IsSummable)
DESCRIBE(StunGlyphEffectDesc, Base<ContinuousEffectDesc>, StunChancePercentage, StunStun01Desc)
DESCRIBE(HawkeyeEffectDesc, Base<ContinuousEffectDesc>, AccelerationBalanceDesc, RevealBalanceDesc,
         PROPERTY(RevealRange))
DESCRIBE(DodgingEffectDesc, Base<ContinuousEffectDesc>, GuaranteedDodgeTime, DodgePercentage, DodgeReductionPerTrigger,
         InvulnerabilityDesc)
DESCRIBE(BlinkEffectDesc, Base<ContinuousEffectDesc>, Distance, BlinkTime, MinBlinkTime, BlinkHeight,
         AccelerationBalanceDesc)
DESCRIBE(BladeMasterEffectDesc, Base<ContinuousEffectDesc>, BuffBalanceDesc)
DESCRIBE(ProvocationEffectDesc, Base<EffectBalanceDesc>, UsageDistance, Duration, PostDuration, MagnetBalanceDesc)
DESCRIBE(HammerAuraEffectDesc, Base<SlowDownEffectDesc>, DamagePercentage, ScorePerTick, ScoreInterval,
         InvisibleEffectInterval, InvisibleEffect, InvisibleEffectOffset, ExperienceDesc)
DESCRIBE(HitEffectDesc, Base<EffectBalanceDesc>, NeedChangeRotateSpeedOnActiveAnimation, RotateSpeedOnActiveAnimation)
DESCRIBE(StrikeEffectDesc, Base<HitEffectDesc>, DamagePower)
DESCRIBE(CooldownStrikeEffectDesc, Base<StrikeEffectDesc>, CooldownDescrese, CooldownDecreaseBlock)
DESCRIBE(TrippleHitEffectDesc, Base<CooldownStrikeEffectDesc>, BlockPercentage)
DESCRIBE(LungeEffectDesc, Base<CooldownStrikeEffectDesc>, Distance, BlinkTime, MinBlinkTime, BlinkHeight)
DESCRIBE(LightningEffectDesc, Base<CooldownStrikeEffectDesc>, UsageDistance)
DESCRIBE(MasterHitEffectDesc, Base<CooldownStrikeEffectDesc>, DecelerationMasterHitDesc)
DESCRIBE(BackstabEffectDesc, Base<CooldownStrikeEffectDesc>, PoisonDesc)
DESCRIBE(ShieldBashEffectDesc, Base<CooldownStrikeEffectDesc>, DecelerationDesc)
DESCRIBE(StunningEffectDesc, Base<CooldownStrikeEffectDesc>, StunStunningDesc)
DESCRIBE(FearWaveEffectDesc, Base<CooldownStrikeEffectDesc>, BreakAttackRadius, VulnerabilityDesc)
DESCRIBE(ReapEffectDesc, Base<StrikeEffectDesc>, DecelerationMasterHitDesc)
DESCRIBE(JerkEffectDesc, Base<StrikeEffectDesc>, MaxActivationDistance, DistanceToTargetAfterJerk, MagnetPower,
         LoopAnimationRotateSpeed, DecelerationJerkDesc)
DESCRIBE(LoopedHitEffectDesc, Base<HitEffectDesc>, Duration, RotationSyncTime, RotationSmoothBaseSpeed,
         RotationSmoothLerpCoeff)
DESCRIBE(RamEffectDesc, Base<LoopedHitEffectDesc>, DamagePower, LoopAnimationRotateSpeed, SelectTargetSectorAngle,
         TargetMoveSpeed, WallAngleForBreak)
DESCRIBE(WhirligigEffectDesc, Base<LoopedHitEffectDesc>, DamagePower, BlockPercentage, CooldownDescrese,
         CooldownDecreaseBlock)
DESCRIBE(DeflectEffectDesc, Base<HitEffectDesc>, Duration)
DESCRIBE(CounterblowEffectDesc, Base<DeflectEffectDesc>, DamagePower)
DESCRIBE(ParryEffectDesc, Base<DeflectEffectDesc>, GuaranteedParryTime, StunChancePercentage, StunParryDesc)
DESCRIBE(SpearEffectDesc, Base<EffectBalanceDesc>, RotateSpeedOnActiveAnimation, DamagePower, Distance, SectorAngle,
         FlyTimeModifier, MeleeFlyTimeModifier, HeightModifier, MeleeHeightModifier, CooldownDescrese,
         CooldownDecreaseBlock)
DESCRIBE(AreaEffectDesc, Base<ZR_Core::EffectBalanceDesc>, TargetCategory, Radius, PulsationDistanceDelta,
         EffectBalanceDesc)
DESCRIBE(CooldownAreaEffectDesc, Base<AreaEffectDesc>, CooldownDescrese, CooldownDecreaseBlock)
DESCRIBE(LightningAreaEffectDesc, Base<AreaEffectDesc>, PreferCurrentTarget, PreferNearestTarget, TargetCountLimit)
DESCRIBE(EagernessEffectDesc, Base<AreaEffectDesc>, Duration, PROPERTY(AccelerationDesc))
DESCRIBE(SpiritEffectDesc, Base<AreaEffectDesc>, SpiritTravelTime, MaxTargets)
DESCRIBE(ValiantSpiritEffectDesc, Base<SpiritEffectDesc>, CooldownDescrese, CooldownDecreaseBlock)
DESCRIBE(EvilSpiritEffectDesc, Base<SpiritEffectDesc>, DamageInterval)
DESCRIBE(HealingSpiritEffectDesc, Base<SpiritEffectDesc>, HealingInterval)

ValhallaEffectDesc::ValhallaEffectDesc() {
    DispelCategories = DispelCategory::Positive;
    DispelTypes = DispelType::Regeneration;
}

HawkeyeEffectDesc::HawkeyeEffectDesc()
    : AccelerationBalanceDesc(EffectDescOf<SpeedUpEffectDesc>(::CharacterEffectType::AccelerationHawkeye)),
      RevealBalanceDesc(EffectDescOf<RevealEffectDesc>(::CharacterEffectType::HawkeyeReveal)) {
    SetRevealRange(120);
}

namespace {
using enum CharacterEffectType;

template <class T> base::Ref<EffectBalanceDesc> New() { return base::Make<T>(); }
/// An area, and the kind of effect that it has on each target.
template <class T, CharacterEffectType EachTarget> base::Ref<EffectBalanceDesc> NewArea() {
    auto area = base::Make<T>();
    area->EffectBalanceDesc = CreateEffectBalanceDesc(EachTarget);
    return area;
}
template <int32_t Range> base::Ref<EffectBalanceDesc> NewReveal() {
    auto reveal = base::Make<RevealEffectDesc>();
    reveal->RevealRange = Range;
    return reveal;
}
base::Ref<EffectBalanceDesc> NewShoulderSmash() {
    auto strike = base::Make<CooldownStrikeEffectDesc>();
    strike->CooldownDecreaseBlock = 0;
    return strike;
}

struct EffectKind {
    CharacterEffectType Type;
    base::Ref<EffectBalanceDesc> (*Make)();
};
constexpr EffectKind EffectKinds[] = {
    {None, New<EffectBalanceDesc>},

    // abilities, and what belongs to them
    {OneTimeDamage, New<DamageEffectDesc>},
    {CrownHit, New<CooldownStrikeEffectDesc>},
    {Counterblow, New<CounterblowEffectDesc>},
    {Stunning, New<StunningEffectDesc>},
    {Penetrating, New<CooldownStrikeEffectDesc>},
    {Dodging, New<DodgingEffectDesc>},
    {Ram, New<RamEffectDesc>},
    {TrippleHit, New<TrippleHitEffectDesc>},
    {Eagerness, NewArea<EagernessEffectDesc, AccelerationEagerness>},
    {AccelerationEagerness, New<SpeedUpEffectDesc>},
    {MasterHit, New<MasterHitEffectDesc>},
    {AccelerationMasterHit, New<SlowDownEffectDesc>},
    {Parry, New<ParryEffectDesc>},
    {Stealthiness, New<InvisibilityEffectDesc>},
    {Backstab, New<BackstabEffectDesc>},
    {BackstabPoison, New<DamageOverTimeEffectDesc>},
    {FearWave, New<FearWaveEffectDesc>},
    {VulnerabilityFearWave, New<VulnerabilityEffectDesc>},
    {Rush, New<RushEffectDesc>},
    {Whirligig, New<WhirligigEffectDesc>},
    {Jerk, New<JerkEffectDesc>},
    {AccelerationJerk, New<SlowDownEffectDesc>},
    {InvulnerabilityDodging, New<InvulnerabilityEffectDesc>},
    {StunParry, New<StunEffectDesc>},
    {StunStunning, New<StunEffectDesc>},
    {GuardSpirit, New<GuardSpiritEffectDesc>},
    {ValiantSpirit, NewArea<ValiantSpiritEffectDesc, ValiantSpiritAreaBuff>},
    {ValiantSpiritAreaBuff, New<ValiantBuffEffectDesc>},
    {Hawkeye, New<HawkeyeEffectDesc>},
    {AccelerationHawkeye, New<SpeedUpEffectDesc>},
    {Provocation, New<ProvocationEffectDesc>},
    {ProvocationMagnet, New<ContinuousEffectDesc>},
    {Spear, New<SpearEffectDesc>},
    {Lightning, New<LightningEffectDesc>},
    {HawkeyeReveal, NewReveal<120>},
    {Blink, New<BlinkEffectDesc>},
    {AccelerationBlink, New<SpeedUpEffectDesc>},
    {Lunge, New<LungeEffectDesc>},
    {BladeMaster, New<BladeMasterEffectDesc>},
    {BladeMasterBuff, New<BladeMasterBuffEffectDesc>},
    {Corruption, NewArea<CooldownAreaEffectDesc, CorruptionAreaDebuff>},
    {CorruptionAreaDebuff, New<CorruptionDebuffEffectDesc>},
    {Reap, New<ReapEffectDesc>},
    {AccelerationReap, New<SlowDownEffectDesc>},
    {ShoulderSmash, NewShoulderSmash},
    {Kick, New<StrikeEffectDesc>},
    {ShieldBash, New<ShieldBashEffectDesc>},
    {AccelerationShieldBash, New<SlowDownEffectDesc>},
    {LivingFortress, New<DefenceEffectDesc>},
    {WarCry, NewArea<CooldownAreaEffectDesc, WarCryBuff>},
    {WarCryBuff, New<PowerEffectDesc>},
    {Inspire, NewArea<AreaEffectDesc, InspireBuff>},
    {InspireBuff, New<PowerEffectDesc>},
    {HealingSpirit, NewArea<HealingSpiritEffectDesc, HealingSpiritAreaHeal>},
    {HealingSpiritAreaHeal, New<SpiritHealEffectDesc>},
    {EvilSpirit, NewArea<EvilSpiritEffectDesc, EvilSpiritAreaDamage>},
    {EvilSpiritAreaDamage, New<SpiritDamageEffectDesc>},

    // active glyphs
    {Life01, New<HealOverTimeEffectDesc>},
    {Life02, New<HealEffectDesc>},
    {Life03, New<HealEffectDesc>},
    {Attack01, New<AttackEffectDesc>},
    {Defence01, New<DefenceEffectDesc>},
    {Stun01, New<StunGlyphEffectDesc>},
    {Ability01, New<PowerEffectDesc>},
    {Radar01, NewReveal<1000>},
    {Wind01, New<SpeedUpEffectDesc>},
    {Ability02, New<PowerEffectDesc>},
    {Irrepressible, New<IrrepressibleEffectDesc>},
    {StunStun01, New<StunEffectDesc>},
    {Shell01, New<ContinuousEffectDesc>},
    {Purify01, New<PurificationEffectDesc>},
    {Viscosity01, NewArea<AreaEffectDesc, ViscosityAreaSlow01>},
    {ViscosityAreaSlow01, New<ViscosityEffectDesc>},
    {Greed01, New<GreedEffectDesc>},
    {Doctor, NewArea<AreaEffectDesc, DoctorAreaHeal>},
    {DoctorAreaHeal, New<DoctorHealEffectDesc>},
    {Valhalla, New<ValhallaEffectDesc>},
    {Lightning01, NewArea<LightningAreaEffectDesc, LightningAreaStrike01>},
    {Dew, New<DewEffectDesc>},
    {LightningAreaStrike01, New<LightningStrikeEffectDesc>},
    {Invisibility01, New<InvisibilityEffectDesc>},
    {Silence01, NewArea<AreaEffectDesc, SilenceArea01>},
    {SilenceArea01, New<ContinuousEffectDesc>},

    // passive glyphs
    {Lion01, New<LionEffectDesc>},
    {Bull01, New<BullEffectDesc>},
    {Elephant01, New<ElephantEffectDesc>},
    {BoostAbility01, New<CooldownEffectDesc>},
    {BoostAbility02, New<CooldownEffectDesc>},
    {Coyote01, New<CoyoteEffectDesc>},
    {Regeneration01, New<RegenerationEffectDesc>},
    {Puma01, New<AnimalPowerEffectDesc>},
    {Jaguar01, New<AnimalPowerEffectDesc>},
    {Stone01, New<StoneEffectDesc>},
    {StunStone01, New<StunEffectDesc>},
    {Reflection01, New<ReflectionEffectDesc>},
    {Athleticism01, New<SpeedUpEffectDesc>},
    {Vampirism, New<VampirismEffectDesc>},
    {Detector, New<DetectorEffectDesc>},
    {Shield, New<ShieldEffectDesc>},

    // drakkar heads
    {Health, New<HealthEffectDesc>},
    {Damage, New<DamageBuffEffectDesc>},
    {Experience, New<ExperienceEffectDesc>},
    {Perceptive, New<DetectionRangeEffectDesc>},
    {Speed, New<SpeedUpEffectDesc>},
    {Defence, New<HeadDefenceEffectDesc>},
    {Might, New<MightEffectDesc>},
    {Concentration, New<CooldownEffectDesc>},
    {Adrenalin, New<AdrenalinEffectDesc>},

    // cards and the hammer
    {MoreRobResources, New<RobResourcesEffectDesc>},
    {MoreExperience, New<FastExperienceEffectDesc>},
    {ThorHammerAura, New<HammerAuraEffectDesc>},
    {ThorHammerExperience, New<HammerExperienceEffectDesc>},

    // fatalities
    {FatalitySwordsman, New<CooldownStrikeEffectDesc>},
    {FatalitySpearman, New<CooldownStrikeEffectDesc>},
    {FatalityAxefighter, New<StunningEffectDesc>},
    {FatalityBerserk, New<WhirligigEffectDesc>},
    {FatalityStrider, New<SpearEffectDesc>},
    {FatalityBrynhild, New<StrikeEffectDesc>},
    {FatalityStirfus, New<BackstabEffectDesc>},
    {FatalityGunnar, New<MasterHitEffectDesc>},
    {FatalityIngvarr, New<LightningEffectDesc>},
    {FatalityRurik, New<StrikeEffectDesc>},
    {FatalitySvanhvit, New<StrikeEffectDesc>},
    {FatalityEogan, New<LungeEffectDesc>},
    {FatalityMurdoch, New<ReapEffectDesc>},
    {FatalityWeylin, NewShoulderSmash},
    {FatalityGalvin, New<ShieldBashEffectDesc>},
    {FatalityFergus, New<StrikeEffectDesc>},
};
}

base::Ref<EffectBalanceDesc> CreateEffectBalanceDesc(CharacterEffectType type) {
    const auto* kind = std::ranges::find(EffectKinds, type, &EffectKind::Type);
    if (kind == std::end(EffectKinds))
        throw base::NotImplementedException("Unknown CharacterEffectType " + base::EnumText(type));
    auto desc = kind->Make();
    desc->CharacterEffectType = type;
    return desc;
}

}
