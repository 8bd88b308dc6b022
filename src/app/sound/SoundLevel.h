#pragma once

#include "base/Enum.h"

/// The pools of audio sources. Each has a limited number of simultaneous sounds.
ENUM(SoundLevel, int32_t, InterfaceLevel, MainThemeLevel, BuildingThemeLevel, BuildingSoundEffectsLevel,
     VillageAmbientLevel, BattleAmbientLevel, BattleSoundsLevel, BattleFootstepLevel, BattleCharacterLevel,
     VillageSeaAmbientLevel, BattleSoundsWaterLevel, BattleSoundsWindLevel, BuildingSoundEffectsLoopLevel,
     BattleCharacterAbilityLevel, BattleCharacterAbilityLoopLevel, InterfaceLoopLevel, BattleWeaponLevel,
     BattleRobberyLevel, TutorialLevel, SmilesLevel, BattleThemeLevel, BattleIndication, BattleNarration)

/// The categories of sounds that players can switch on and off, and whose volume they can set.
ENUM(AudioType, int32_t, Music, Sound, Narration)

/// The material of a weapon, which determines the sound of a block.
ENUM(WeaponMaterialType, int32_t, Metal, Wood)
