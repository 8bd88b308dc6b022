/*
 * Describes the balance records of the effects field by field and sets starting values for two of
 * them. A DESCRIBE entry names a record, the record it derives from and the fields it adds, so an
 * inherited field is listed once, at the base that declares it. Fields that hold the record of
 * another effect stand in the same lists as plain figures. The two constructors at the end run
 * while CreateEffectBalanceDesc makes such a record, before that function stamps the effect type
 * on it. HawkeyeEffectDesc asks for the records of two more effects while it is being built.
 */
#include "game/effects/EffectDescs.h"

#include "base/Describe.h"

namespace ZR_Core {

// A base stands above the records that derive from it. No record gets more than one field tagged
// main, counting what it inherits: ValiantBuffEffectDesc has PercentDamageUp as main through
// DamageBuffEffectDesc, so its own ShieldValue carries only a unit. Field names matter beyond this
// list, because EffectKinds.cpp tests records for CooldownDescrese, DamagePower and IsSummable by
// exactly these spellings. AreaEffectDesc has to write its base as ZR_Core::EffectBalanceDesc,
// since it also has a field called EffectBalanceDesc that would hide the type.
DESCRIBE(DamageEffectDesc, Base<EffectBalanceDesc>, Damage)
DESCRIBE(HealthEffectDesc, Base<EffectBalanceDesc>, Localizable(PercentHealthUp, "unit_percent main"))
DESCRIBE(ExperienceEffectDesc, Base<EffectBalanceDesc>, Localizable(PercentExperienceUp, "unit_percent main"))
DESCRIBE(DetectionRangeEffectDesc, Base<EffectBalanceDesc>, Localizable(DetectionRangeModifier, "unit_percent main"))
DESCRIBE(HeadDefenceEffectDesc, Base<EffectBalanceDesc>, Localizable(PercentDefenceUp, "unit_percent main"))
DESCRIBE(MightEffectDesc, Base<EffectBalanceDesc>, Localizable(PowerPercentage, "unit_percent main"))
DESCRIBE(AdrenalinEffectDesc, Base<EffectBalanceDesc>, Localizable(RespawnDecreaseTime, "unit_percent main"))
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
DESCRIBE(ContinuousEffectDesc, Base<EffectBalanceDesc>, Localizable(Duration, "unit_seconds"))
DESCRIBE(DamageBuffEffectDesc, Base<ContinuousEffectDesc>, Localizable(PercentDamageUp, "unit_percent main"),
         IsSummable, Category)
DESCRIBE(ValiantBuffEffectDesc, Base<DamageBuffEffectDesc>, Localizable(ShieldValue, "unit_points"), ScoreRatio)
DESCRIBE(DamageOverTimeEffectDesc, Base<ContinuousEffectDesc>,
         Localizable(TotalDamageOverTimePercentage, "unit_percent"), Ticks)
DESCRIBE(CooldownEffectDesc, Base<ContinuousEffectDesc>, Localizable(CooldownDecreasePercentage, "unit_percent main"))
DESCRIBE(PowerEffectDesc, Base<ContinuousEffectDesc>, Localizable(PowerPercentage, "unit_percent main"))
DESCRIBE(AttackEffectDesc, Base<ContinuousEffectDesc>, DamagePercentage)
DESCRIBE(DefenceEffectDesc, Base<ContinuousEffectDesc>, Localizable(DefencePercentage, "unit_percent main"))
DESCRIBE(RobResourcesEffectDesc, Base<ContinuousEffectDesc>, RobbingMaterialPercentage, RobbingRunePercentage,
         RobbingSilverPercentage, RobbingGoldPercentage, ExtraGoldPercentage)
DESCRIBE(DetectorEffectDesc, Base<ContinuousEffectDesc>, ExtraSilverPercentage)
DESCRIBE(GreedEffectDesc, Base<ContinuousEffectDesc>, RobbingLootPercentage)
DESCRIBE(RevealEffectDesc, Base<ContinuousEffectDesc>, Localizable(RevealRange, "unit_meters"))
DESCRIBE(SpeedUpEffectDesc, Base<ContinuousEffectDesc>, UsesUniqueAnimation,
         Localizable(MovementAcceleratePercentage, "unit_percent main"),
         Localizable(AttackAcceleratePercentage, "unit_percent"))
DESCRIBE(SlowDownEffectDesc, Base<ContinuousEffectDesc>, Localizable(MovementDeceleratePercentage, "unit_percent"),
         Localizable(AttackDeceleratePercentage, "unit_percent"))
DESCRIBE(ViscosityEffectDesc, Base<SlowDownEffectDesc>, PROPERTY(MovementAcceleratePercentage))
DESCRIBE(StunEffectDesc, Base<ContinuousEffectDesc>, StunType)
DESCRIBE(VulnerabilityEffectDesc, Base<ContinuousEffectDesc>, Localizable(ExtraDamagePercentage, "unit_percent main"))
DESCRIBE(CorruptionDebuffEffectDesc, Base<VulnerabilityEffectDesc>, Localizable(Damage, "unit_points"))
DESCRIBE(InvulnerabilityEffectDesc, Base<ContinuousEffectDesc>, MissType)
DESCRIBE(PurificationEffectDesc, Base<ContinuousEffectDesc>, DispelCategories, DispelTypes)
DESCRIBE(ValhallaEffectDesc, Base<PurificationEffectDesc>, DamagePercentagePerHealthMissing)
DESCRIBE(HealOverTimeEffectDesc, Base<ContinuousEffectDesc>, HealthToRegen, Period)
DESCRIBE(GuardSpiritEffectDesc, Base<HealOverTimeEffectDesc>, Localizable(ReflectDamagePercentage, "unit_percent main"))
DESCRIBE(InvisibilityEffectDesc, Base<ContinuousEffectDesc>, PartialInvisibilityTime, DetectionReductionPercentage,
         DetectionReductionTorchPercentage, Localizable(InvisibilityDamagePercentage, "unit_percent main"))
DESCRIBE(RushEffectDesc, Base<ContinuousEffectDesc>, Localizable(DamagePercentage, "unit_percent main"),
         Localizable(HealthPercentage, "unit_percent"), StepCount, DecreaseStepTime)
DESCRIBE(IrrepressibleEffectDesc, Base<ContinuousEffectDesc>, HealthPercentage, HealthDecreaseTime, HealthDecreaseSteps)
DESCRIBE(BladeMasterBuffEffectDesc, Base<ContinuousEffectDesc>, Localizable(DamagePercent, "unit_percent main"),
         Localizable(MaxDamagePercent, "unit_percent"))
DESCRIBE(HammerExperienceEffectDesc, Base<ContinuousEffectDesc>, ExperiencePercent)
DESCRIBE(StoneEffectDesc, Base<EffectBalanceDesc>, StunChancePercentage, StunStone01Desc, IsSummable)
DESCRIBE(StunGlyphEffectDesc, Base<ContinuousEffectDesc>, StunChancePercentage, StunStun01Desc)
DESCRIBE(HawkeyeEffectDesc, Base<ContinuousEffectDesc>, Localizable(AccelerationBalanceDesc, "main"),
         Localizable(RevealBalanceDesc, ""), PROPERTY(RevealRange))
DESCRIBE(DodgingEffectDesc, Base<ContinuousEffectDesc>, GuaranteedDodgeTime,
         Localizable(DodgePercentage, "unit_percent main"), DodgeReductionPerTrigger, InvulnerabilityDesc)
DESCRIBE(BlinkEffectDesc, Base<ContinuousEffectDesc>, Localizable(Distance, "unit_meters main"), BlinkTime,
         MinBlinkTime, BlinkHeight, Localizable(AccelerationBalanceDesc, ""))
DESCRIBE(BladeMasterEffectDesc, Base<ContinuousEffectDesc>, Localizable(BuffBalanceDesc, "main"))
DESCRIBE(ProvocationEffectDesc, Base<EffectBalanceDesc>, Localizable(UsageDistance, "unit_meters"),
         Localizable(Duration, "unit_seconds main"), PostDuration, MagnetBalanceDesc)
DESCRIBE(HammerAuraEffectDesc, Base<SlowDownEffectDesc>, DamagePercentage, ScorePerTick, ScoreInterval,
         InvisibleEffectInterval, InvisibleEffect, InvisibleEffectOffset, ExperienceDesc)
DESCRIBE(HitEffectDesc, Base<EffectBalanceDesc>, NeedChangeRotateSpeedOnActiveAnimation, RotateSpeedOnActiveAnimation)
DESCRIBE(StrikeEffectDesc, Base<HitEffectDesc>, Localizable(DamagePower, "unit_points main weapon"))
DESCRIBE(CooldownStrikeEffectDesc, Base<StrikeEffectDesc>, CooldownDescrese, CooldownDecreaseBlock)
DESCRIBE(TrippleHitEffectDesc, Base<CooldownStrikeEffectDesc>, BlockPercentage)
DESCRIBE(LungeEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(Distance, "unit_meters"), BlinkTime, MinBlinkTime,
         BlinkHeight)
DESCRIBE(LightningEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(UsageDistance, "unit_meters"))
DESCRIBE(MasterHitEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(DecelerationMasterHitDesc, ""))
DESCRIBE(BackstabEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(PoisonDesc, ""))
DESCRIBE(ShieldBashEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(DecelerationDesc, ""))
DESCRIBE(StunningEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(StunStunningDesc, ""))
DESCRIBE(FearWaveEffectDesc, Base<CooldownStrikeEffectDesc>, BreakAttackRadius, Localizable(VulnerabilityDesc, ""))
DESCRIBE(ReapEffectDesc, Base<StrikeEffectDesc>, Localizable(DecelerationMasterHitDesc, ""))
DESCRIBE(JerkEffectDesc, Base<StrikeEffectDesc>, Localizable(MaxActivationDistance, "unit_meters"),
         DistanceToTargetAfterJerk, MagnetPower, LoopAnimationRotateSpeed, Localizable(DecelerationJerkDesc, ""))
DESCRIBE(LoopedHitEffectDesc, Base<HitEffectDesc>, Localizable(Duration, "unit_seconds"), RotationSyncTime,
         RotationSmoothBaseSpeed, RotationSmoothLerpCoeff)
DESCRIBE(RamEffectDesc, Base<LoopedHitEffectDesc>, Localizable(DamagePower, "unit_points main weapon"),
         LoopAnimationRotateSpeed, SelectTargetSectorAngle, TargetMoveSpeed, WallAngleForBreak)
DESCRIBE(WhirligigEffectDesc, Base<LoopedHitEffectDesc>, Localizable(DamagePower, "unit_points main weapon"),
         BlockPercentage, CooldownDescrese, CooldownDecreaseBlock)
DESCRIBE(DeflectEffectDesc, Base<HitEffectDesc>, Localizable(Duration, "unit_seconds"))
DESCRIBE(CounterblowEffectDesc, Base<DeflectEffectDesc>, Localizable(DamagePower, "unit_points main weapon"))
DESCRIBE(ParryEffectDesc, Base<DeflectEffectDesc>, GuaranteedParryTime,
         Localizable(StunChancePercentage, "unit_percent main"), Localizable(StunParryDesc, ""))
DESCRIBE(SpearEffectDesc, Base<EffectBalanceDesc>, RotateSpeedOnActiveAnimation,
         Localizable(DamagePower, "unit_points main weapon"), Localizable(Distance, "unit_meters"), SectorAngle,
         FlyTimeModifier, MeleeFlyTimeModifier, HeightModifier, MeleeHeightModifier, CooldownDescrese,
         CooldownDecreaseBlock)
DESCRIBE(AreaEffectDesc, Base<ZR_Core::EffectBalanceDesc>, TargetCategory, Localizable(Radius, "unit_meters"),
         PulsationDistanceDelta, Localizable(EffectBalanceDesc, "main"))
DESCRIBE(CooldownAreaEffectDesc, Base<AreaEffectDesc>, CooldownDescrese, CooldownDecreaseBlock)
DESCRIBE(LightningAreaEffectDesc, Base<AreaEffectDesc>, PreferCurrentTarget, PreferNearestTarget, TargetCountLimit)
DESCRIBE(EagernessEffectDesc, Base<AreaEffectDesc>, Duration, PROPERTY(AccelerationDesc))
DESCRIBE(SpiritEffectDesc, Base<AreaEffectDesc>, SpiritTravelTime, MaxTargets)
DESCRIBE(ValiantSpiritEffectDesc, Base<SpiritEffectDesc>, CooldownDescrese, CooldownDecreaseBlock)
DESCRIBE(EvilSpiritEffectDesc, Base<SpiritEffectDesc>, DamageInterval)
DESCRIBE(HealingSpiritEffectDesc, Base<SpiritEffectDesc>, HealingInterval)

ValhallaEffectDesc::ValhallaEffectDesc() {
    // Both fields belong to PurificationEffectDesc, and a constructor can't name members of its
    // base in its initializer list, so they are assigned in the body. By then the base constructor
    // has run, and these values replace whatever it left there. A plain PurificationEffectDesc, as
    // made for Purify01, isn't touched by this.
    DispelCategories = DispelCategory::Positive;
    // Positive with Regeneration is the same pair that Healing in EffectKinds.cpp puts on rows
    // such as Life01, Life02 and DoctorAreaHeal. If those rows move to another DispelType, this
    // value doesn't follow by itself and has to be changed with them. The Valhalla row itself is
    // marked by Buff, so it carries a different type from the one named here.
    DispelTypes = DispelType::Regeneration;
}

// Both nested records are requested by effect type, and the class in angle brackets has to match
// the class in that type's row: AccelerationHawkeye is a SpeedUp row built on SpeedUpEffectDesc,
// and HawkeyeReveal is built on RevealEffectDesc. Change the type and the class together. The
// leading :: is needed because EffectBalanceDesc has a field called CharacterEffectType, and
// inside this class that name would be found before the global enum. Neither of the two requested
// records contains a Hawkeye record again, so the construction comes to an end.
HawkeyeEffectDesc::HawkeyeEffectDesc()
    : AccelerationBalanceDesc(EffectDescOf<SpeedUpEffectDesc>(::CharacterEffectType::AccelerationHawkeye)),
      RevealBalanceDesc(EffectDescOf<RevealEffectDesc>(::CharacterEffectType::HawkeyeReveal)) {
    // Runs in the body, when both nested records have already been initialized. The HawkeyeReveal
    // row makes its record with NewReveal<120>, so the same figure is written in two places. They
    // are separate literals: changing one to 150 leaves the other at 120.
    SetRevealRange(120);
}

}
