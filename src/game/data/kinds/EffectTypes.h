#pragma once

#include "game/data/kinds/EffectGroups.h"

// Include this only in files that refer to specific effects, because each new effect causes these files to be
// recompiled. Other files include EffectGroups.h instead.

namespace ZR_Core::Enums {

/// All effects on characters: abilities from 0, active glyphs from 101, passive ones from 201, figureheads from 301,
/// cards from 401, Thor's hammer from 403, fatalities from 500. AccelerationMasterHit, AccelerationJerk,
/// AccelerationReap and AccelerationShieldBash slow their targets down. FatalitySvanhvit is the finishing move of
/// CharacterType::Witch.
ENUM_VALUES(CharacterEffectType, int32_t, None = -1, OneTimeDamage, CrownHit, Counterblow, Stunning, Penetrating,
            Dodging, Ram, TrippleHit, Eagerness, AccelerationEagerness, MasterHit, AccelerationMasterHit, Parry,
            Stealthiness, Backstab, BackstabPoison, FearWave, VulnerabilityFearWave, Rush, Whirligig, Jerk,
            AccelerationJerk, StuporJerk, InvulnerabilityDodging, StunParry, StunStunning, GuardSpirit, ValiantSpirit,
            ValiantSpiritAreaBuff, Hawkeye, AccelerationHawkeye, Provocation, ProvocationMagnet, Spear, Lightning,
            HawkeyeReveal, Blink, AccelerationBlink, Lunge, BladeMaster, BladeMasterBuff, Corruption,
            CorruptionAreaDebuff, Reap, AccelerationReap, ShoulderSmash, Kick, ShieldBash, AccelerationShieldBash,
            LivingFortress, WarCry, WarCryBuff, Inspire, InspireBuff, HealingSpirit = 71, HealingSpiritAreaHeal,
            EvilSpirit, EvilSpiritAreaDamage, Life01 = 101, Life02, Life03, Attack01, Attack02, Attack03, Defence01,
            Stun01, Ability01, Radar01, Wind01, Ability02, Irrepressible, StunStun01, Shell01, Purify01, Viscosity01,
            ViscosityAreaSlow01, Greed01, Doctor, DoctorAreaHeal, Valhalla, Lightning01, Dew, LightningAreaStrike01,
            Invisibility01, Silence01, SilenceArea01, Lion01 = 201, Bull01, Elephant01, BoostAbility01, BoostAbility02,
            Coyote01, Regeneration01, Puma01, Jaguar01, Stone01, StunStone01, Reflection01, Athleticism01, Vampirism,
            Detector, Shield, Health = 301, Damage, Experience, Perceptive, Speed, SpeederSpeed, Defence, Might,
            Concentration, Adrenalin, MoreRobResources = 401, MoreExperience, ThorHammerAura, ThorHammerExperience,
            FatalitySwordsman = 500, FatalitySpearman, FatalityAxefighter, FatalityBerserk, FatalityStrider,
            FatalityBrynhild, FatalityStirfus, FatalityGunnar, FatalityIngvarr, FatalityRurik, FatalitySvanhvit,
            FatalityEogan, FatalityMurdoch, FatalityWeylin, FatalityGalvin, FatalityFergus)

}
