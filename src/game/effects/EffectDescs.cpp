#include "game/effects/EffectDescs.h"

#include "base/Describe.h"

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

}
