/*
 * Gives the description structs of EffectDescs.h their entries: the base, the members that the
 * struct adds and, for localizable ones, a unit and display words. It also defines the
 * constructors of ValhallaEffectDesc and HawkeyeEffectDesc, which fill in defaults on fields of a
 * base or of a nested description. An entry names its base instead of repeating inherited members,
 * so a field belongs in the entry of the struct that declares it. Nested effects appear as members
 * that hold a whole description, and often also as single values that the outer struct reads from
 * it. A member renamed or removed in the header must change here too.
 */
#include "game/data/balance/EffectDescs.h"

#include "base/ComputedProperty.h"
#include "game/data/kinds/EffectTypes.h"

// LocalizableInfo.h explains the words in quotes, such as "main".

namespace ZR_Core {

// The form of a member in an entry follows its declaration in the header. A bare name is a data
// field. COMPUTED names a getter without a setter, such as GreedDuration, whose value follows from
// other fields. PROPERTY names a getter that has a partner with the prefix Set, such as
// RevealRange and SetRevealRange, so the value can also be written. Localizable can wrap any of
// the three. The entry of AreaEffectDesc writes its base as ZR_Core::EffectBalanceDesc because
// that struct also has a field named EffectBalanceDesc, which hides the type inside the struct.
DESCRIBE(DamageEffectDesc, Base<EffectBalanceDesc>, Localizable(Damage, "unit_points main"))
DESCRIBE(HealthEffectDesc, Base<EffectBalanceDesc>, Localizable(PercentHealthUp, "unit_percent main"))
DESCRIBE(ExperienceEffectDesc, Base<EffectBalanceDesc>, Localizable(PercentExperienceUp, "unit_percent main"))
DESCRIBE(DetectionRangeEffectDesc, Base<EffectBalanceDesc>, Localizable(DetectionRangeModifier, "unit_percent main"))
DESCRIBE(HeadDefenceEffectDesc, Base<EffectBalanceDesc>, Localizable(PercentDefenceUp, "unit_percent main"))
DESCRIBE(MightEffectDesc, Base<EffectBalanceDesc>, Localizable(PowerPercentage, "unit_percent main"))
DESCRIBE(AdrenalinEffectDesc, Base<EffectBalanceDesc>, Localizable(RespawnDecreaseTime, "unit_percent main"))
DESCRIBE(FastExperienceEffectDesc, Base<EffectBalanceDesc>, Localizable(ExperiencePercentage, "unit_percent main"),
         CharacterDBID)
DESCRIBE(VampirismEffectDesc, Base<EffectBalanceDesc>, Localizable(LifeStealPercentage, "unit_percent main"))
DESCRIBE(AnimalPowerEffectDesc, Base<EffectBalanceDesc>, Localizable(PowerPercentage, "unit_percent main"), IsSummable)
DESCRIBE(LionEffectDesc, Base<EffectBalanceDesc>, Localizable(ExtraDamagePercentage, "unit_percent main"), IsSummable)
DESCRIBE(CoyoteEffectDesc, Base<EffectBalanceDesc>, Localizable(RobReducePercentage, "unit_percent main"), IsSummable)
DESCRIBE(BullEffectDesc, Base<EffectBalanceDesc>, Localizable(PercentHealthUp, "unit_percent main"))
DESCRIBE(ElephantEffectDesc, Base<EffectBalanceDesc>, Localizable(DefencePercentage, "unit_percent main"))
DESCRIBE(ReflectionEffectDesc, Base<EffectBalanceDesc>, Localizable(ReflectDamagePercentage, "unit_percent main"))
DESCRIBE(HealEffectDesc, Base<EffectBalanceDesc>, Localizable(HealthToRegen, "unit_percent main"))
DESCRIBE(RegenerationEffectDesc, Base<EffectBalanceDesc>, Localizable(RegenInterval, "unit_seconds"),
         Localizable(RegenPercentage, "unit_percent main"), Localizable(RegenPunchPenalty, "unit_seconds"))
DESCRIBE(ShieldEffectDesc, Base<EffectBalanceDesc>, Localizable(AbsorbPercentage, "unit_percent main"),
         Localizable(RechargeDuration, "unit_seconds"))
DESCRIBE(DewEffectDesc, Base<EffectBalanceDesc>, Localizable(Radius, "unit_meters"),
         Localizable(ExtraFireplaceCooldown, "unit_seconds main"))
DESCRIBE(SpiritDamageEffectDesc, Base<EffectBalanceDesc>, Localizable(AttackPercent, "unit_percent main"))
DESCRIBE(SpiritHealEffectDesc, Base<EffectBalanceDesc>, Localizable(AttackToHealingPercent, "unit_percent main"))
DESCRIBE(DoctorHealEffectDesc, Base<EffectBalanceDesc>, Localizable(MaxHealthHealPercent, "unit_percent main"))
DESCRIBE(LightningStrikeEffectDesc, Base<EffectBalanceDesc>, Localizable(LightningDamage, "unit_points main"))
DESCRIBE(ContinuousEffectDesc, Base<EffectBalanceDesc>, Localizable(Duration, "unit_seconds"))
// Category has no effect: each type of damage buff has a fixed one.
DESCRIBE(DamageBuffEffectDesc, Base<ContinuousEffectDesc>, Localizable(PercentDamageUp, "unit_percent main"),
         IsSummable, Category)
DESCRIBE(ValiantBuffEffectDesc, Base<DamageBuffEffectDesc>, Localizable(ShieldValue, "unit_points"), ScoreRatio)
DESCRIBE(DamageOverTimeEffectDesc, Base<ContinuousEffectDesc>,
         Localizable(TotalDamageOverTimePercentage, "unit_percent"), Ticks)
DESCRIBE(CooldownEffectDesc, Base<ContinuousEffectDesc>, Localizable(CooldownDecreasePercentage, "unit_percent main"))
DESCRIBE(PowerEffectDesc, Base<ContinuousEffectDesc>, Localizable(PowerPercentage, "unit_percent main"))
DESCRIBE(AttackEffectDesc, Base<ContinuousEffectDesc>, Localizable(DamagePercentage, "unit_percent main"))
DESCRIBE(DefenceEffectDesc, Base<ContinuousEffectDesc>, Localizable(DefencePercentage, "unit_percent main limited"))
DESCRIBE(RobResourcesEffectDesc, Base<ContinuousEffectDesc>,
         Localizable(RobbingMaterialPercentage, "unit_percent main"),
         Localizable(RobbingRunePercentage, "unit_percent"), Localizable(RobbingSilverPercentage, "unit_percent"),
         Localizable(RobbingGoldPercentage, "unit_percent"), Localizable(ExtraGoldPercentage, "unit_percent"))
DESCRIBE(DetectorEffectDesc, Base<ContinuousEffectDesc>, Localizable(ExtraSilverPercentage, "unit_percent main"))
DESCRIBE(GreedEffectDesc, Base<ContinuousEffectDesc>, Localizable(RobbingLootPercentage, "unit_percent main"),
         COMPUTED(GreedDuration))
DESCRIBE(RevealEffectDesc, Base<ContinuousEffectDesc>, Localizable(RevealRange, "unit_meters main"))
DESCRIBE(SpeedUpEffectDesc, Base<ContinuousEffectDesc>, UsesUniqueAnimation,
         Localizable(MovementAcceleratePercentage, "unit_percent main"),
         Localizable(AttackAcceleratePercentage, "unit_percent"))
DESCRIBE(SlowDownEffectDesc, Base<ContinuousEffectDesc>, Localizable(MovementDeceleratePercentage, "unit_percent main"),
         Localizable(AttackDeceleratePercentage, "unit_percent"))
DESCRIBE(ViscosityEffectDesc, Base<SlowDownEffectDesc>, PROPERTY(MovementAcceleratePercentage))
DESCRIBE(StunEffectDesc, Base<ContinuousEffectDesc>, StunType)
DESCRIBE(VulnerabilityEffectDesc, Base<ContinuousEffectDesc>, Localizable(ExtraDamagePercentage, "unit_percent main"))
DESCRIBE(CorruptionDebuffEffectDesc, Base<VulnerabilityEffectDesc>, Localizable(Damage, "unit_points"))
DESCRIBE(InvulnerabilityEffectDesc, Base<ContinuousEffectDesc>, MissType)
DESCRIBE(PurificationEffectDesc, Base<ContinuousEffectDesc>, DispelCategories, DispelTypes)
DESCRIBE(ValhallaEffectDesc, Base<PurificationEffectDesc>,
         Localizable(DamagePercentagePerHealthMissing, "unit_percent main"))
DESCRIBE(HealOverTimeEffectDesc, Base<ContinuousEffectDesc>, Localizable(HealthToRegen, "unit_percent"), Period)
DESCRIBE(GuardSpiritEffectDesc, Base<HealOverTimeEffectDesc>,
         Localizable(ReflectDamagePercentage, "unit_percent main fixed"), COMPUTED(HealthFrequency))
DESCRIBE(InvisibilityEffectDesc, Base<ContinuousEffectDesc>, PartialInvisibilityTime, DetectionReductionPercentage,
         DetectionReductionTorchPercentage, Localizable(InvisibilityDamagePercentage, "unit_percent main fixed"))
DESCRIBE(RushEffectDesc, Base<ContinuousEffectDesc>, Localizable(DamagePercentage, "unit_percent main fixed"),
         Localizable(HealthPercentage, "unit_percent"), StepCount, DecreaseStepTime)
DESCRIBE(IrrepressibleEffectDesc, Base<ContinuousEffectDesc>, Localizable(HealthPercentage, "unit_percent main"),
         Localizable(HealthDecreaseTime, "unit_seconds"), HealthDecreaseSteps)
DESCRIBE(BladeMasterBuffEffectDesc, Base<ContinuousEffectDesc>, Localizable(DamagePercent, "unit_percent main"),
         Localizable(MaxDamagePercent, "unit_percent"))
DESCRIBE(HammerExperienceEffectDesc, Base<ContinuousEffectDesc>, Localizable(ExperiencePercent, "unit_percent main"))
DESCRIBE(StoneEffectDesc, Base<EffectBalanceDesc>, Localizable(StunChancePercentage, "unit_percent main"),
         Localizable(StunStone01Desc, ""), IsSummable)
DESCRIBE(StunGlyphEffectDesc, Base<ContinuousEffectDesc>, Localizable(StunChancePercentage, "unit_percent main"),
         StunStun01Desc)
DESCRIBE(HawkeyeEffectDesc, Base<ContinuousEffectDesc>, AccelerationBalanceDesc, RevealBalanceDesc,
         Localizable(PROPERTY(RevealRange), "unit_meters"), Localizable(COMPUTED(RadarRevealDuration), "unit_seconds"),
         Localizable(COMPUTED(MovementAcceleratePercentage), "unit_percent main fixed"),
         Localizable(COMPUTED(AccelerationDuration), "unit_seconds"))
DESCRIBE(DodgingEffectDesc, Base<ContinuousEffectDesc>, GuaranteedDodgeTime,
         Localizable(DodgePercentage, "unit_percent main limited"), DodgeReductionPerTrigger, InvulnerabilityDesc)
DESCRIBE(BlinkEffectDesc, Base<ContinuousEffectDesc>, Localizable(Distance, "unit_meters"), BlinkTime, MinBlinkTime,
         BlinkHeight, AccelerationBalanceDesc,
         Localizable(COMPUTED(MovementAcceleratePercentage), "unit_percent main fixed"),
         Localizable(COMPUTED(AccelerationDuration), "unit_seconds"))
DESCRIBE(BladeMasterEffectDesc, Base<ContinuousEffectDesc>, BuffBalanceDesc,
         Localizable(COMPUTED(DamagePercent), "unit_percent main fixed"),
         Localizable(COMPUTED(MaxDamagePercent), "unit_percent"))
DESCRIBE(ProvocationEffectDesc, Base<EffectBalanceDesc>, Localizable(UsageDistance, "unit_meters main fixed"),
         Localizable(Duration, "unit_seconds"), PostDuration, MagnetBalanceDesc)
DESCRIBE(HammerAuraEffectDesc, Base<SlowDownEffectDesc>, Localizable(DamagePercentage, "unit_percent"), ScorePerTick,
         ScoreInterval, InvisibleEffectInterval, InvisibleEffect, InvisibleEffectOffset, ExperienceDesc)
DESCRIBE(HitEffectDesc, Base<EffectBalanceDesc>, NeedChangeRotateSpeedOnActiveAnimation, RotateSpeedOnActiveAnimation)
DESCRIBE(StrikeEffectDesc, Base<HitEffectDesc>, Localizable(DamagePower, "unit_points main weapon"))
DESCRIBE(CooldownStrikeEffectDesc, Base<StrikeEffectDesc>, CooldownDescrese, CooldownDecreaseBlock)
DESCRIBE(TrippleHitEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(BlockPercentage, "unit_percent"))
DESCRIBE(LungeEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(Distance, "unit_meters"), BlinkTime, MinBlinkTime,
         BlinkHeight)
DESCRIBE(LightningEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(UsageDistance, "unit_meters"))
DESCRIBE(MasterHitEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(DecelerationMasterHitDesc, ""))
DESCRIBE(BackstabEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(PoisonDesc, ""))
DESCRIBE(ShieldBashEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(DecelerationDesc, ""))
DESCRIBE(StunningEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(StunStunningDesc, ""))
DESCRIBE(FearWaveEffectDesc, Base<CooldownStrikeEffectDesc>, Localizable(BreakAttackRadius, "unit_meters"),
         Localizable(VulnerabilityDesc, ""))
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
         Localizable(StunChancePercentage, "unit_percent main limited"), Localizable(StunParryDesc, ""))
DESCRIBE(SpearEffectDesc, Base<EffectBalanceDesc>, RotateSpeedOnActiveAnimation,
         Localizable(DamagePower, "unit_points main weapon"), Localizable(Distance, "unit_meters"), SectorAngle,
         FlyTimeModifier, MeleeFlyTimeModifier, HeightModifier, MeleeHeightModifier, CooldownDescrese,
         CooldownDecreaseBlock)
DESCRIBE(AreaEffectDesc, Base<ZR_Core::EffectBalanceDesc>, TargetCategory, Localizable(Radius, "unit_meters"),
         PulsationDistanceDelta, EffectBalanceDesc)
DESCRIBE(CooldownAreaEffectDesc, Base<AreaEffectDesc>, CooldownDescrese, CooldownDecreaseBlock)
DESCRIBE(CorruptionEffectDesc, Base<CooldownAreaEffectDesc>, Localizable(COMPUTED(DamagePower), "unit_points main"),
         Localizable(COMPUTED(ExtraDamagePercentage), "unit_percent"), Localizable(COMPUTED(Duration), "unit_seconds"))
DESCRIBE(WarCryEffectDesc, Base<CooldownAreaEffectDesc>, Localizable(COMPUTED(PowerPercentage), "unit_percent main"),
         Localizable(COMPUTED(Duration), "unit_seconds"))
DESCRIBE(InspireEffectDesc, Base<AreaEffectDesc>, Localizable(COMPUTED(PowerPercentage), "unit_percent main"),
         Localizable(COMPUTED(Duration), "unit_seconds"))
DESCRIBE(DoctorEffectDesc, Base<AreaEffectDesc>, Localizable(COMPUTED(MaxHealthHealPercent), "unit_percent main"))
DESCRIBE(ViscosityAreaEffectDesc, Base<AreaEffectDesc>,
         Localizable(COMPUTED(MovementAcceleratePercentage), "unit_percent main"),
         Localizable(COMPUTED(AreaEffectDuration), "unit_seconds"))
DESCRIBE(SilenceEffectDesc, Base<AreaEffectDesc>, Localizable(COMPUTED(Duration), "unit_seconds main"))
DESCRIBE(LightningAreaEffectDesc, Base<AreaEffectDesc>, PreferCurrentTarget, PreferNearestTarget, TargetCountLimit,
         Localizable(COMPUTED(LightningDamage), "unit_points main"))
DESCRIBE(EagernessEffectDesc, Base<AreaEffectDesc>, Localizable(Duration, "unit_seconds"), PROPERTY(AccelerationDesc),
         COMPUTED(AccelerationDuration), Localizable(COMPUTED(MovementAcceleratePercentage), "unit_percent main fixed"),
         Localizable(COMPUTED(AttackAcceleratePercentage), "unit_percent"), COMPUTED(CastDistance))
DESCRIBE(SpiritEffectDesc, Base<AreaEffectDesc>, SpiritTravelTime, MaxTargets)
DESCRIBE(ValiantSpiritEffectDesc, Base<SpiritEffectDesc>, CooldownDescrese, CooldownDecreaseBlock,
         Localizable(COMPUTED(ShieldValue), "unit_points main"), Localizable(COMPUTED(DamagePercent), "unit_percent"))
DESCRIBE(EvilSpiritEffectDesc, Base<SpiritEffectDesc>, Localizable(DamageInterval, "unit_seconds"),
         Localizable(COMPUTED(DamagePercent), "unit_percent main"))
DESCRIBE(HealingSpiritEffectDesc, Base<SpiritEffectDesc>, Localizable(HealingInterval, "unit_seconds"),
         Localizable(COMPUTED(HealingPercent), "unit_percent main"))

ValhallaEffectDesc::ValhallaEffectDesc() {
    // Both fields belong to PurificationEffectDesc, so the initialiser list of this constructor
    // can't name them. The base constructor first leaves them value-initialised, then the body
    // assigns them. They are only defaults: the fields stay ordinary members of the description,
    // and a value assigned after construction replaces the one set here.
    DispelCategories = DispelCategory::Positive;
    // An effect has to match both fields to be removed, so this line narrows the one above. A
    // positive effect of another type stays, and so does a Regeneration effect outside the
    // Positive category. Change the two as a pair: if one assignment were dropped, that field
    // would keep the zero value from the base, and the other alone wouldn't describe the same set
    // of effects.
    DispelTypes = DispelType::Regeneration;
}

// Makes a separate pair of nested descriptions for each Hawkeye description, so a change to one
// Hawkeye doesn't reach another. They are initialised in the order of their declaration in the
// struct, the acceleration first, but neither needs the other. The leading :: is required: inside
// this class, CharacterEffectType alone means the field inherited from EffectBalanceDesc, not the
// enumeration. The type passed in must fit the class, since MakeEffectDesc stores it without
// comparing the two.
HawkeyeEffectDesc::HawkeyeEffectDesc()
    : AccelerationBalanceDesc(MakeEffectDesc<SpeedUpEffectDesc>(::CharacterEffectType::AccelerationHawkeye)),
      RevealBalanceDesc(MakeEffectDesc<RevealEffectDesc>(::CharacterEffectType::HawkeyeReveal)) {
    // Hawkeye has no range field of its own: the setter writes to RevealBalanceDesc->RevealRange.
    // It therefore has to run after the initialiser list has made that description. From then on,
    // RevealRange() and the nested field both give 120 metres, while a RevealEffectDesc made
    // elsewhere starts with 0. The other nested values, such as both durations and the
    // acceleration, keep their default of 0 until they are set.
    SetRevealRange(120);
}

}
