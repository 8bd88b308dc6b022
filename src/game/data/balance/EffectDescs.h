/*
 * Declares a tree of records under EffectBalanceDesc: ContinuousEffectDesc adds a duration, while
 * HitEffectDesc and AreaEffectDesc start the branches for hits and areas. Records that start a
 * particular effect create its nested description through MakeEffectDesc, which also stores the
 * effect type, whereas an area begins without one and has to be given it. Getters on the outer
 * record mostly read nested fields through NestedValue at the time of the call, so they keep no
 * copy that could go stale. The entries in EffectDescs.cpp name the same members and have to
 * change along with them.
 */
#pragma once

#include "game/data/balance/EffectBalance.h"
#include "game/data/kinds/EffectTypes.h"

// The settings for each effect type, defined by designers. Percentages are 0 to 100, times are in seconds and distances
// in metres. Effects that another effect starts are part of its description. DirectBalanceDesc is the effect that a
// hit casts on its target. If several effects change the same value, they usually add up. But of those whose IsSummable
// is false, only the strongest counts.

namespace ZR_Core {

/// A value of a nested effect description; 0 if there is none.
template <class Desc, class Figure> Figure NestedValue(base::Ptr<const EffectBalanceDesc> part, Figure Desc::*figure) {
    // The cast gives null both for a missing part and for a part of another class, so either case
    // ends in 0. Desc is deduced from the member pointer and is the class that declares the field,
    // not the one written before the name. For example, &SpeedUpEffectDesc::Duration has the type
    // float ContinuousEffectDesc::*, so it reads the duration of any continuous effect, while
    // &SpeedUpEffectDesc::MovementAcceleratePercentage needs a real SpeedUpEffectDesc.
    const auto* desc = dynamic_cast<const Desc*>(part.Get());
    return desc ? desc->*figure : Figure{};
}

// Simple effects without a duration.

struct DamageEffectDesc : EffectBalanceDesc {
    int32_t Damage = 0;
    RECORD(DamageEffectDesc)
};
struct HealthEffectDesc : EffectBalanceDesc {
    int32_t PercentHealthUp = 0;
    RECORD(HealthEffectDesc)
};
struct ExperienceEffectDesc : EffectBalanceDesc {
    int32_t PercentExperienceUp = 0;
    RECORD(ExperienceEffectDesc)
};
struct DetectionRangeEffectDesc : EffectBalanceDesc {
    // DetectionRangeFraction() gives this as a signed fraction: 25 becomes 0.25 and -25 becomes
    // -0.25. It is the change alone, without the 1 for the unchanged range.
    float DetectionRangeModifier = 0;
    RECORD(DetectionRangeEffectDesc)
    float DetectionRangeFraction() const { return DetectionRangeModifier / 100; }
};
struct HeadDefenceEffectDesc : EffectBalanceDesc {
    float PercentDefenceUp = 0;
    RECORD(HeadDefenceEffectDesc)
};
struct MightEffectDesc : EffectBalanceDesc {
    float PowerPercentage = 0;
    RECORD(MightEffectDesc)
};
struct AdrenalinEffectDesc : EffectBalanceDesc {
    // RespawnTimeMultiplier() turns the reduction into a factor: the default 20 gives 1 - 20 / 100
    // = 0.8. A value of 100 gives 0, and anything above it a negative factor, so keep it between 0
    // and 100.
    float RespawnDecreaseTime = 20; // in percent
    RECORD(AdrenalinEffectDesc)
    float RespawnTimeMultiplier() const { return 1 - RespawnDecreaseTime / 100; }
};
struct FastExperienceEffectDesc : EffectBalanceDesc {
    float ExperiencePercentage = 0;
    int32_t CharacterDBID = 0; // the only character that has the effect
    RECORD(FastExperienceEffectDesc)
};
struct VampirismEffectDesc : EffectBalanceDesc {
    float LifeStealPercentage = 0;
    RECORD(VampirismEffectDesc)
};
struct AnimalPowerEffectDesc : EffectBalanceDesc {
    float PowerPercentage = 0;
    // With effects of 10 and 15, false lets only the 15 count, while true allows the sum of 25.
    // Descriptions without such a field count as summable, because a null IsSummable in
    // EffectDescTypeInfo means true.
    bool IsSummable = false;
    RECORD(AnimalPowerEffectDesc)
};
struct LionEffectDesc : EffectBalanceDesc {
    float ExtraDamagePercentage = 0;
    bool IsSummable = false;
    RECORD(LionEffectDesc)
};
struct CoyoteEffectDesc : EffectBalanceDesc {
    float RobReducePercentage = 0;
    bool IsSummable = false;
    RECORD(CoyoteEffectDesc)
};
struct BullEffectDesc : EffectBalanceDesc {
    float PercentHealthUp = 0;
    RECORD(BullEffectDesc)
};
struct ElephantEffectDesc : EffectBalanceDesc {
    float DefencePercentage = 0;
    RECORD(ElephantEffectDesc)
};
struct ReflectionEffectDesc : EffectBalanceDesc {
    float ReflectDamagePercentage = 0;
    RECORD(ReflectionEffectDesc)
};
struct HealEffectDesc : EffectBalanceDesc {
    float HealthToRegen = 0; // percentage of the maximum health
    RECORD(HealEffectDesc)
};
struct RegenerationEffectDesc : EffectBalanceDesc {
    float RegenInterval = 0;
    float RegenPercentage = 0;   // per interval
    float RegenPunchPenalty = 0; // seconds by which a hit delays it
    RECORD(RegenerationEffectDesc)
};
struct ShieldEffectDesc : EffectBalanceDesc {
    float AbsorbPercentage = 0;
    float RechargeDuration = 0;
    RECORD(ShieldEffectDesc)
};
struct DewEffectDesc : EffectBalanceDesc {
    float Radius = 0;
    float ExtraFireplaceCooldown = 0;
    RECORD(DewEffectDesc)
};
struct SpiritDamageEffectDesc : EffectBalanceDesc {
    float AttackPercent = 0;
    RECORD(SpiritDamageEffectDesc)
};
struct SpiritHealEffectDesc : EffectBalanceDesc {
    float AttackToHealingPercent = 0;
    RECORD(SpiritHealEffectDesc)
};
struct DoctorHealEffectDesc : EffectBalanceDesc {
    float MaxHealthHealPercent = 0;
    RECORD(DoctorHealEffectDesc)
};
struct LightningStrikeEffectDesc : EffectBalanceDesc {
    float LightningDamage = 0;
    RECORD(LightningStrikeEffectDesc)
};

// Effects with a duration.

struct ContinuousEffectDesc : EffectBalanceDesc {
    // Code that reads a duration through this class reaches only its descendants. Some other
    // descriptions, such as ProvocationEffectDesc, LoopedHitEffectDesc and DeflectEffectDesc,
    // declare a Duration of their own, which NestedValue doesn't find through
    // ContinuousEffectDesc.
    float Duration = 0;
    RECORD(ContinuousEffectDesc)
};
struct DamageBuffEffectDesc : ContinuousEffectDesc {
    // ValiantSpiritEffectDesc::DamagePercent() returns this value as int32_t. If this field became
    // a float, that getter would still compile but drop the fraction, so change both types
    // together.
    int32_t PercentDamageUp = 0;
    bool IsSummable = false;
    CharacterEffectCategory Category{};
    RECORD(DamageBuffEffectDesc)
};
struct ValiantBuffEffectDesc : DamageBuffEffectDesc {
    float ShieldValue = 0;
    float ScoreRatio = 0; // the caster also gets this share of the points that the buffed ally gets for kills
    RECORD(ValiantBuffEffectDesc)
};
struct DamageOverTimeEffectDesc : ContinuousEffectDesc {
    // This is the sum over the whole effect, not the share of one tick: with 60, a hit of 200
    // leads to 120 further damage in total, whatever the value of Ticks.
    float TotalDamageOverTimePercentage = 0; // of the damage of a hit
    int32_t Ticks = 0;
    RECORD(DamageOverTimeEffectDesc)
};
struct CooldownEffectDesc : ContinuousEffectDesc {
    float CooldownDecreasePercentage = 0;
    RECORD(CooldownEffectDesc)
};
struct PowerEffectDesc : ContinuousEffectDesc {
    float PowerPercentage = 0;
    RECORD(PowerEffectDesc)
};
struct AttackEffectDesc : ContinuousEffectDesc {
    float DamagePercentage = 0;
    RECORD(AttackEffectDesc)
};
struct DefenceEffectDesc : ContinuousEffectDesc {
    float DefencePercentage = 0;
    RECORD(DefenceEffectDesc)
};
struct RobResourcesEffectDesc : ContinuousEffectDesc {
    float RobbingMaterialPercentage = 0;
    float RobbingRunePercentage = 0;
    float RobbingSilverPercentage = 0;
    float RobbingGoldPercentage = 0;
    float ExtraGoldPercentage = 0;
    RECORD(RobResourcesEffectDesc)
};
struct DetectorEffectDesc : ContinuousEffectDesc {
    float ExtraSilverPercentage = 0;
    RECORD(DetectorEffectDesc)
};
struct GreedEffectDesc : ContinuousEffectDesc {
    float RobbingLootPercentage = 0;
    // A second name for the inherited Duration, without a setter. To change it, set Duration.
    float GreedDuration() const { return Duration; }
    RECORD(GreedEffectDesc)
};
struct RevealEffectDesc : ContinuousEffectDesc {
    float RevealRange = 0;
    RECORD(RevealEffectDesc)
};
struct SpeedUpEffectDesc : ContinuousEffectDesc {
    bool UsesUniqueAnimation = false;
    float MovementAcceleratePercentage = 0;
    float AttackAcceleratePercentage = 0;
    RECORD(SpeedUpEffectDesc)
};
struct SlowDownEffectDesc : ContinuousEffectDesc {
    float MovementDeceleratePercentage = 0;
    float AttackDeceleratePercentage = 0;
    RECORD(SlowDownEffectDesc)
};
/// The balance files give the slowdown as MovementAcceleratePercentage.
struct ViscosityEffectDesc : SlowDownEffectDesc {
    // Reads the inherited field without changing its sign. Despite the word Accelerate, a positive
    // value here means slower movement: 30 is a slowdown of 30 percent.
    float MovementAcceleratePercentage() const { return MovementDeceleratePercentage; }
    // Stores the number in MovementDeceleratePercentage, so both names share one value and the
    // later write wins. Code that knows only SlowDownEffectDesc thus sees what was set under this
    // name.
    void SetMovementAcceleratePercentage(float percentage) { MovementDeceleratePercentage = percentage; }
    RECORD(ViscosityEffectDesc)
};

struct StunEffectDesc : ContinuousEffectDesc {
    StunningType StunType = StunningType::Default;
    RECORD(StunEffectDesc)
};
struct VulnerabilityEffectDesc : ContinuousEffectDesc {
    // An integer, unlike the percentages in most continuous effects.
    // CorruptionEffectDesc::ExtraDamagePercentage() returns the same type, and would cut off
    // fractions if only this field became a float.
    int32_t ExtraDamagePercentage = 0;
    RECORD(VulnerabilityEffectDesc)
};
struct CorruptionDebuffEffectDesc : VulnerabilityEffectDesc {
    float Damage = 0;
    RECORD(CorruptionDebuffEffectDesc)
};

struct InvulnerabilityEffectDesc : ContinuousEffectDesc {
    // The field has the name of its type, so the type needs the prefix ZR_Core:: here. Without it,
    // MissType inside the struct means the field.
    ZR_Core::MissType MissType = ZR_Core::MissType::None;
    RECORD(InvulnerabilityEffectDesc)
};
/// Removes effects that match both the categories and the types.
struct PurificationEffectDesc : ContinuousEffectDesc {
    // Both filters start value-initialised, so a plain PurificationEffectDesc has to be given its
    // categories and types. ValhallaEffectDesc does this in its constructor.
    DispelCategory DispelCategories{};
    DispelType DispelTypes{};
    RECORD(PurificationEffectDesc)
};
struct ValhallaEffectDesc : PurificationEffectDesc {
    ValhallaEffectDesc();
    float DamagePercentagePerHealthMissing = 0;
    RECORD(ValhallaEffectDesc)
};
struct HealOverTimeEffectDesc : ContinuousEffectDesc {
    float HealthToRegen = 0; // percentage of the maximum health, in total
    // The time between two portions, in seconds. GuardSpiritEffectDesc divides by it, so it needs
    // a value above 0 there, and the default is 0.
    float Period = 0;
    RECORD(HealOverTimeEffectDesc)
};
struct GuardSpiritEffectDesc : HealOverTimeEffectDesc {
    float ReflectDamagePercentage = 0;
    // The reciprocal of the inherited Period: 0.5 seconds gives 2 portions per second, and 4
    // seconds give 0.25. Set Period before calling this.
    float HealthFrequency() const { return 1 / Period; } // portions per second
    RECORD(GuardSpiritEffectDesc)
};
struct InvisibilityEffectDesc : ContinuousEffectDesc {
    float PartialInvisibilityTime = 2;
    float DetectionReductionPercentage = 99;
    float DetectionReductionTorchPercentage = 95;
    float InvisibilityDamagePercentage = 20;
    RECORD(InvisibilityEffectDesc)
};
/// Its owner deals more damage and has a shield. Afterwards, the shield costs the owner health, in steps.
struct RushEffectDesc : ContinuousEffectDesc {
    float DamagePercentage = 0;
    float HealthPercentage = 0;
    int32_t StepCount = 0;
    float DecreaseStepTime = 0;
    RECORD(RushEffectDesc)
};
struct IrrepressibleEffectDesc : ContinuousEffectDesc {
    float HealthPercentage = 25;
    float HealthDecreaseTime = 8;
    int32_t HealthDecreaseSteps = 4;
    RECORD(IrrepressibleEffectDesc)
};
struct BladeMasterBuffEffectDesc : ContinuousEffectDesc {
    // DamageMultiplier() gives the bonus of one hit as a fraction: 5 becomes 0.05, not 1.05.
    float DamagePercent = 0; // per hit
    float MaxDamagePercent = 0;
    RECORD(BladeMasterBuffEffectDesc)
    float DamageMultiplier() const { return DamagePercent / 100; }
    // The limit as a fraction, on the same scale as DamageMultiplier(): 20 becomes 0.2. Unlike
    // RespawnTimeMultiplier(), neither includes the 1 for the unchanged value, so a caller that
    // needs a whole factor must add it.
    float MaxDamageMultiplier() const { return MaxDamagePercent / 100; }
};
struct HammerExperienceEffectDesc : ContinuousEffectDesc {
    int32_t ExperiencePercent = 0;
    RECORD(HammerExperienceEffectDesc)
};

// Effects that include other effects.

/// `T` must be the description class for this type.
template <class T> base::Ref<T> MakeEffectDesc(CharacterEffectType type) {
    // Makes a new object on each call. As the field initialisers below call this during
    // construction, every outer description starts with nested ones of its own.
    auto desc = base::Make<T>();
    // The C++ class can't stand in for this field, because one class serves several types:
    // StunEffectDesc is used for StunStone01, StunStun01, StunStunning and StunParry.
    // EffectDescTypeInfo::Of picks its row by this field alone, so a description without it, or
    // with a type of another class, would be handled by the wrong row or none.
    desc->CharacterEffectType = type;
    return desc;
}

struct StoneEffectDesc : EffectBalanceDesc {
    float StunChancePercentage = 0;
    // The prefix :: is needed in these initialisers, because inside a description
    // CharacterEffectType is the inherited field that holds the type.
    base::Ref<StunEffectDesc> StunStone01Desc = MakeEffectDesc<StunEffectDesc>(::CharacterEffectType::StunStone01);
    bool IsSummable = false;
    // Returns the same object as the field, seen through its base class. Changes made through the
    // result therefore change this description.
    base::Ref<EffectBalanceDesc> DirectBalanceDesc() const { return StunStone01Desc; }
    RECORD(StoneEffectDesc)
};
struct StunGlyphEffectDesc : ContinuousEffectDesc {
    float StunChancePercentage = 0;
    base::Ref<StunEffectDesc> StunStun01Desc = MakeEffectDesc<StunEffectDesc>(::CharacterEffectType::StunStun01);
    base::Ref<EffectBalanceDesc> DirectBalanceDesc() const { return StunStun01Desc; }
    RECORD(StunGlyphEffectDesc)
};
struct HawkeyeEffectDesc : ContinuousEffectDesc {
    // Creates both nested descriptions and sets the reveal range, so the getters and the setter
    // below can be used right after construction.
    HawkeyeEffectDesc();
    base::Ref<SpeedUpEffectDesc> AccelerationBalanceDesc;
    base::Ref<RevealEffectDesc> RevealBalanceDesc;
    // The reveal and the acceleration each have their own duration, and Hawkeye inherits a third
    // one from ContinuousEffectDesc. None of them is derived from another, so setting one leaves
    // the other two as they are.
    float RadarRevealDuration() const { return NestedValue(RevealBalanceDesc, &RevealEffectDesc::Duration); }
    float AccelerationDuration() const { return NestedValue(AccelerationBalanceDesc, &SpeedUpEffectDesc::Duration); }
    float MovementAcceleratePercentage() const {
        return NestedValue(AccelerationBalanceDesc, &SpeedUpEffectDesc::MovementAcceleratePercentage);
    }
    // Reads the nested description directly, without NestedValue. Unlike the getters above, which
    // give 0 for a missing part, this one and its setter need RevealBalanceDesc to be present.
    float RevealRange() const { return RevealBalanceDesc->RevealRange; }
    void SetRevealRange(float range) { RevealBalanceDesc->RevealRange = range; }
    RECORD(HawkeyeEffectDesc)
};
struct DodgingEffectDesc : ContinuousEffectDesc {
    float GuaranteedDodgeTime = 0.5f;
    float DodgePercentage = 0;
    // With a DodgePercentage of 80 and 50 here, the chance goes from 80 to 40 and then to 20. A
    // value of 100 keeps the chance constant, while the default 0 leaves none after the first
    // dodge.
    float DodgeReductionPerTrigger = 0; // despite its name, the percentage of the chance that remains after each dodge
    base::Ref<InvulnerabilityEffectDesc> InvulnerabilityDesc =
        MakeEffectDesc<InvulnerabilityEffectDesc>(::CharacterEffectType::InvulnerabilityDodging);
    RECORD(DodgingEffectDesc)
};
struct BlinkEffectDesc : ContinuousEffectDesc {
    float Distance = 0;
    // LungeEffectDesc declares the same blink fields with the same defaults, but the two structs
    // share no base that holds them. A new default here doesn't affect the lunge.
    float BlinkTime = 0.2f;
    float MinBlinkTime = 0.15f;
    float BlinkHeight = 0.5f;
    base::Ref<SpeedUpEffectDesc> AccelerationBalanceDesc =
        MakeEffectDesc<SpeedUpEffectDesc>(::CharacterEffectType::AccelerationBlink);
    float AccelerationDuration() const { return NestedValue(AccelerationBalanceDesc, &SpeedUpEffectDesc::Duration); }
    float MovementAcceleratePercentage() const {
        return NestedValue(AccelerationBalanceDesc, &SpeedUpEffectDesc::MovementAcceleratePercentage);
    }
    RECORD(BlinkEffectDesc)
};
struct BladeMasterEffectDesc : ContinuousEffectDesc {
    base::Ref<BladeMasterBuffEffectDesc> BuffBalanceDesc =
        MakeEffectDesc<BladeMasterBuffEffectDesc>(::CharacterEffectType::BladeMasterBuff);
    // The values live in the buff description, which is the effect with the type BladeMasterBuff.
    // This description only passes them on, so tune them in BuffBalanceDesc.
    float DamagePercent() const { return NestedValue(BuffBalanceDesc, &BladeMasterBuffEffectDesc::DamagePercent); }
    float MaxDamagePercent() const {
        return NestedValue(BuffBalanceDesc, &BladeMasterBuffEffectDesc::MaxDamagePercent);
    }
    RECORD(BladeMasterEffectDesc)
};
struct ProvocationEffectDesc : EffectBalanceDesc {
    float UsageDistance = 0;
    // Declared here because this struct derives directly from EffectBalanceDesc. It is separate
    // from the Duration of MagnetBalanceDesc, and setting one doesn't change the other.
    float Duration = 0;
    float PostDuration = 0; // after Duration: the time in which the owner's extra defence fades
    // Uses ContinuousEffectDesc itself, as the magnet needs no setting here beyond a duration.
    base::Ref<ContinuousEffectDesc> MagnetBalanceDesc =
        MakeEffectDesc<ContinuousEffectDesc>(::CharacterEffectType::ProvocationMagnet);
    RECORD(ProvocationEffectDesc)
};
struct HammerAuraEffectDesc : SlowDownEffectDesc {
    float DamagePercentage = 0;
    int32_t ScorePerTick = 1;
    float ScoreInterval = 2;
    float InvisibleEffectInterval = 0.5f;
    std::string InvisibleEffect; // shows enemies where an invisible owner is
    float InvisibleEffectOffset = 0.5f;
    // A separate effect with its own type and its own Duration. The Duration that the aura
    // inherits through SlowDownEffectDesc doesn't set it.
    base::Ref<HammerExperienceEffectDesc> ExperienceDesc =
        MakeEffectDesc<HammerExperienceEffectDesc>(::CharacterEffectType::ThorHammerExperience);
    RECORD(HammerAuraEffectDesc)
};

// Hits. Their effects named Acceleration... slow the target down.

struct HitEffectDesc : EffectBalanceDesc {
    bool NeedChangeRotateSpeedOnActiveAnimation = false;
    float RotateSpeedOnActiveAnimation = 5.5f;
    RECORD(HitEffectDesc)
};
struct StrikeEffectDesc : HitEffectDesc {
    // Only descendants of this struct share this field. RamEffectDesc, WhirligigEffectDesc,
    // CounterblowEffectDesc and SpearEffectDesc have a DamagePower of their own, so a cast to
    // StrikeEffectDesc doesn't cover every hit with damage.
    float DamagePower = 0;
    RECORD(StrikeEffectDesc)
};
/// A strike whose cooldown gets shorter by these times when its owner hits another character, or blocks a hit.
struct CooldownStrikeEffectDesc : StrikeEffectDesc {
    float CooldownDescrese = 0;
    // Blocking shortens the cooldown by 1 second unless the balance data says otherwise, while
    // hitting has no such default. CooldownAreaEffectDesc starts with 0 for both.
    float CooldownDecreaseBlock = 1;
    RECORD(CooldownStrikeEffectDesc)
};
struct TrippleHitEffectDesc : CooldownStrikeEffectDesc {
    // At 30, a blocked hit of 200 still deals 60. The default 0 lets nothing through.
    int32_t BlockPercentage = 0; // percentage of the damage that passes a block
    RECORD(TrippleHitEffectDesc)
};
struct LungeEffectDesc : CooldownStrikeEffectDesc {
    float Distance = 0;
    float BlinkTime = 0.2f;
    float MinBlinkTime = 0.15f;
    float BlinkHeight = 0.5f;
    RECORD(LungeEffectDesc)
};
struct LightningEffectDesc : CooldownStrikeEffectDesc {
    float UsageDistance = 0;
    RECORD(LightningEffectDesc)
};
struct MasterHitEffectDesc : CooldownStrikeEffectDesc {
    base::Ref<SlowDownEffectDesc> DecelerationMasterHitDesc =
        MakeEffectDesc<SlowDownEffectDesc>(::CharacterEffectType::AccelerationMasterHit);
    base::Ref<EffectBalanceDesc> DirectBalanceDesc() const { return DecelerationMasterHitDesc; }
    RECORD(MasterHitEffectDesc)
};
struct BackstabEffectDesc : CooldownStrikeEffectDesc {
    base::Ref<DamageOverTimeEffectDesc> PoisonDesc =
        MakeEffectDesc<DamageOverTimeEffectDesc>(::CharacterEffectType::BackstabPoison);
    base::Ref<EffectBalanceDesc> DirectBalanceDesc() const { return PoisonDesc; }
    RECORD(BackstabEffectDesc)
};
struct ShieldBashEffectDesc : CooldownStrikeEffectDesc {
    base::Ref<SlowDownEffectDesc> DecelerationDesc =
        MakeEffectDesc<SlowDownEffectDesc>(::CharacterEffectType::AccelerationShieldBash);
    base::Ref<EffectBalanceDesc> DirectBalanceDesc() const { return DecelerationDesc; }
    RECORD(ShieldBashEffectDesc)
};
struct StunningEffectDesc : CooldownStrikeEffectDesc {
    base::Ref<StunEffectDesc> StunStunningDesc = MakeEffectDesc<StunEffectDesc>(::CharacterEffectType::StunStunning);
    base::Ref<EffectBalanceDesc> DirectBalanceDesc() const { return StunStunningDesc; }
    RECORD(StunningEffectDesc)
};
struct FearWaveEffectDesc : CooldownStrikeEffectDesc {
    float BreakAttackRadius = 10;
    // There is no DirectBalanceDesc() in this struct, so code that needs the vulnerability has to
    // read this field.
    base::Ref<VulnerabilityEffectDesc> VulnerabilityDesc =
        MakeEffectDesc<VulnerabilityEffectDesc>(::CharacterEffectType::VulnerabilityFearWave);
    RECORD(FearWaveEffectDesc)
};
struct ReapEffectDesc : StrikeEffectDesc {
    /// An old name: this is Reap's own slowdown, not that of MasterHit.
    base::Ref<SlowDownEffectDesc> DecelerationMasterHitDesc =
        MakeEffectDesc<SlowDownEffectDesc>(::CharacterEffectType::AccelerationReap);
    // Gives the slowdown of type AccelerationReap. The field has the same name and class as the
    // one in MasterHitEffectDesc, so only the stored type tells the two effects apart.
    base::Ref<EffectBalanceDesc> DirectBalanceDesc() const { return DecelerationMasterHitDesc; }
    RECORD(ReapEffectDesc)
};
struct JerkEffectDesc : StrikeEffectDesc {
    float MaxActivationDistance = 10;
    float DistanceToTargetAfterJerk = 0;
    float MagnetPower = 0;
    float LoopAnimationRotateSpeed = 0;
    base::Ref<SlowDownEffectDesc> DecelerationJerkDesc =
        MakeEffectDesc<SlowDownEffectDesc>(::CharacterEffectType::AccelerationJerk);
    base::Ref<EffectBalanceDesc> DirectBalanceDesc() const { return DecelerationJerkDesc; }
    RECORD(JerkEffectDesc)
};
/// A hit whose animation has a start, a loop that lasts for Duration, and an end.
struct LoopedHitEffectDesc : HitEffectDesc {
    // Not the Duration of ContinuousEffectDesc: a looped hit is a HitEffectDesc, and its length
    // has to be read through this struct.
    float Duration = 0;
    float RotationSyncTime = 0.2f;
    float RotationSmoothBaseSpeed = 30;
    float RotationSmoothLerpCoeff = 2;
    RECORD(LoopedHitEffectDesc)
};
struct RamEffectDesc : LoopedHitEffectDesc {
    float DamagePower = 0;
    float LoopAnimationRotateSpeed = 2;
    float SelectTargetSectorAngle = 40;
    // At 0.5, a character that should have moved 2 metres counts as stuck below 1 metre. The
    // default 1 tolerates no shortfall at all.
    float TargetMoveSpeed = 1; // the character is stuck if it moves less than this fraction of the expected distance
    float WallAngleForBreak = 40;
    RECORD(RamEffectDesc)
};
struct WhirligigEffectDesc : LoopedHitEffectDesc {
    float DamagePower = 0;
    int32_t BlockPercentage = 0;
    // Repeats the pair from CooldownStrikeEffectDesc, with the same defaults, because this struct
    // comes from LoopedHitEffectDesc. A change to the pair there has to be made here as well if
    // both should stay alike.
    float CooldownDescrese = 0;
    float CooldownDecreaseBlock = 1;
    RECORD(WhirligigEffectDesc)
};
struct DeflectEffectDesc : HitEffectDesc {
    float Duration = 0;
    RECORD(DeflectEffectDesc)
};
struct CounterblowEffectDesc : DeflectEffectDesc {
    float DamagePower = 0;
    RECORD(CounterblowEffectDesc)
};
struct ParryEffectDesc : DeflectEffectDesc {
    float GuaranteedParryTime = 0.5f;
    float StunChancePercentage = 0;
    // Not offered through a DirectBalanceDesc(), unlike the stun of StunningEffectDesc.
    // StunChancePercentage belongs to the parry, while the length and kind of the stun are set in
    // this nested description.
    base::Ref<StunEffectDesc> StunParryDesc = MakeEffectDesc<StunEffectDesc>(::CharacterEffectType::StunParry);
    RECORD(ParryEffectDesc)
};
/// The flight modifiers are interpolated between the melee values and those of a throw at Distance.
struct SpearEffectDesc : EffectBalanceDesc {
    float RotateSpeedOnActiveAnimation = 5.5f;
    float DamagePower = 0;
    float Distance = 0;
    float SectorAngle = 0;
    float FlyTimeModifier = 0.7f;
    float MeleeFlyTimeModifier = 0;
    float HeightModifier = 0.4f;
    float MeleeHeightModifier = 0;
    // The spear starts with 3 seconds here, where the strikes start with 0. It has its own copy of
    // the field because it derives directly from EffectBalanceDesc.
    float CooldownDescrese = 3;
    float CooldownDecreaseBlock = 1;
    RECORD(SpearEffectDesc)
};

// Areas.

FLAGS(TargetCategory, int32_t, Allies = 1, Enemies = 2)

struct AreaEffectDesc : EffectBalanceDesc {
    // From here on, the names TargetCategory and, below, EffectBalanceDesc mean fields inside this
    // struct and its descendants. The types of the same name therefore need the prefix ZR_Core::.
    ZR_Core::TargetCategory TargetCategory{};
    float Radius = 0;
    float PulsationDistanceDelta = 0;                        // added to Radius to decide whether the button pulses
    // Null until it is assigned, as this struct can't know which class fits. The getters of the
    // descendants then return 0 rather than fail. They do the same if the description is of a
    // class without the requested field, so a wrong class shows up as zeros.
    base::Ref<ZR_Core::EffectBalanceDesc> EffectBalanceDesc; // applied to each target
    RECORD(AreaEffectDesc)

protected:
    // Lets descendants name just the field they want from the effect on each target. The class to
    // cast to follows from the member pointer, as in NestedValue.
    template <class Desc, class Figure> Figure TargetEffectValue(Figure Desc::*figure) const {
        return NestedValue(EffectBalanceDesc, figure);
    }
};
struct CooldownAreaEffectDesc : AreaEffectDesc {
    float CooldownDescrese = 0;
    float CooldownDecreaseBlock = 0;
    RECORD(CooldownAreaEffectDesc)
};
struct CorruptionEffectDesc : CooldownAreaEffectDesc {
    // Needs a CorruptionDebuffEffectDesc, because Damage is declared there. The two getters below
    // accept more: the extra damage comes from any VulnerabilityEffectDesc, and the duration from
    // any ContinuousEffectDesc.
    float DamagePower() const { return TargetEffectValue(&CorruptionDebuffEffectDesc::Damage); }
    int32_t ExtraDamagePercentage() const {
        return TargetEffectValue(&CorruptionDebuffEffectDesc::ExtraDamagePercentage);
    }
    float Duration() const { return TargetEffectValue(&CorruptionDebuffEffectDesc::Duration); }
    RECORD(CorruptionEffectDesc)
};
struct WarCryEffectDesc : CooldownAreaEffectDesc {
    // Works only if the effect on the targets is a PowerEffectDesc. MightEffectDesc has a field of
    // the same name but is an unrelated class, so it would give 0.
    float PowerPercentage() const { return TargetEffectValue(&PowerEffectDesc::PowerPercentage); }
    float Duration() const { return TargetEffectValue(&PowerEffectDesc::Duration); }
    RECORD(WarCryEffectDesc)
};
struct InspireEffectDesc : AreaEffectDesc {
    float PowerPercentage() const { return TargetEffectValue(&PowerEffectDesc::PowerPercentage); }
    float Duration() const { return TargetEffectValue(&PowerEffectDesc::Duration); }
    RECORD(InspireEffectDesc)
};
struct DoctorEffectDesc : AreaEffectDesc {
    float MaxHealthHealPercent() const { return TargetEffectValue(&DoctorHealEffectDesc::MaxHealthHealPercent); }
    RECORD(DoctorEffectDesc)
};
struct ViscosityAreaEffectDesc : AreaEffectDesc {
    float MovementAcceleratePercentage() const {
        // Reads the field that really holds the value, since MovementAcceleratePercentage is a
        // pair of methods in ViscosityEffectDesc and has no member to point to. The result is
        // positive for a slowdown.
        return TargetEffectValue(&ViscosityEffectDesc::MovementDeceleratePercentage);
    }
    float AreaEffectDuration() const { return TargetEffectValue(&ViscosityEffectDesc::Duration); }
    RECORD(ViscosityAreaEffectDesc)
};
struct SilenceEffectDesc : AreaEffectDesc {
    // Asks for the general class, so any effect with an inherited duration works here, not just
    // one kind.
    float Duration() const { return TargetEffectValue(&ContinuousEffectDesc::Duration); }
    RECORD(SilenceEffectDesc)
};
struct LightningAreaEffectDesc : AreaEffectDesc {
    bool PreferCurrentTarget = true;
    bool PreferNearestTarget = true;
    int32_t TargetCountLimit = 1;
    float LightningDamage() const { return TargetEffectValue(&LightningStrikeEffectDesc::LightningDamage); }
    RECORD(LightningAreaEffectDesc)
};
struct EagernessEffectDesc : AreaEffectDesc {
    // The area's own time. AccelerationDuration() is the time of the effect on each target, and
    // the two are set separately.
    float Duration = 0;
    // An alias for the effect on each target.
    const base::Ref<ZR_Core::EffectBalanceDesc>& AccelerationDesc() const { return EffectBalanceDesc; }
    // Replaces the target effect itself, so the three getters below read from the new description
    // at once. They give 0 if it isn't a SpeedUpEffectDesc, except that the duration needs only a
    // ContinuousEffectDesc.
    void SetAccelerationDesc(base::Ref<ZR_Core::EffectBalanceDesc> desc) { EffectBalanceDesc = std::move(desc); }
    float AccelerationDuration() const { return TargetEffectValue(&SpeedUpEffectDesc::Duration); }
    float MovementAcceleratePercentage() const {
        return TargetEffectValue(&SpeedUpEffectDesc::MovementAcceleratePercentage);
    }
    float AttackAcceleratePercentage() const {
        return TargetEffectValue(&SpeedUpEffectDesc::AttackAcceleratePercentage);
    }
    // Follows Radius and has no setter, so the distance of the cast and the size of the area can't
    // differ.
    float CastDistance() const { return Radius; }
    RECORD(EagernessEffectDesc)
};
// The two virtual methods are the rules for choosing targets, which descendants override one at a
// time. By default, healthy targets are allowed and those with the least health come first.
// ValiantSpiritEffectDesc keeps both rules, EvilSpiritEffectDesc drops the order by health, and
// HealingSpiritEffectDesc leaves out healthy targets.
struct SpiritEffectDesc : AreaEffectDesc {
    float SpiritTravelTime = 0;
    int32_t MaxTargets = 4;
    RECORD(SpiritEffectDesc)
    virtual bool CanAffectHealthyTargets() const { return true; }
    /// If true, the targets with the least health come first, then the nearest.
    virtual bool SortTargetsByHealth() const { return true; }
};
struct ValiantSpiritEffectDesc : SpiritEffectDesc {
    float CooldownDescrese = 0;
    float CooldownDecreaseBlock = 0;
    float ShieldValue() const { return TargetEffectValue(&ValiantBuffEffectDesc::ShieldValue); }
    // Comes from the DamageBuffEffectDesc part of the buff, so it also works for a plain damage
    // buff. ShieldValue() then gives 0, as only ValiantBuffEffectDesc has a shield.
    int32_t DamagePercent() const { return TargetEffectValue(&ValiantBuffEffectDesc::PercentDamageUp); }
    RECORD(ValiantSpiritEffectDesc)
};
struct EvilSpiritEffectDesc : SpiritEffectDesc {
    float DamageInterval = 0;
    float DamagePercent() const { return TargetEffectValue(&SpiritDamageEffectDesc::AttackPercent); }
    // Turns off only the order by health. CanAffectHealthyTargets() keeps its default, so targets
    // with full health stay eligible.
    bool SortTargetsByHealth() const override { return false; }
    RECORD(EvilSpiritEffectDesc)
};
struct HealingSpiritEffectDesc : SpiritEffectDesc {
    float HealingInterval = 0;
    float HealingPercent() const { return TargetEffectValue(&SpiritHealEffectDesc::AttackToHealingPercent); }
    // Keeps targets that have nothing to heal from taking one of the MaxTargets places. The
    // inherited order still puts those with the least health first.
    bool CanAffectHealthyTargets() const override { return false; }
    RECORD(HealingSpiritEffectDesc)
};

}
