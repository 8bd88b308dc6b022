#pragma once

#include "base/Enum.h"

/// Which pool of sources a sound is played on. Each has a place for so many sounds at once.
ENUM(SoundLevel, int32_t, InterfaceLevel, MainThemeLevel, BuildingThemeLevel, BuildingSoundEffectsLevel,
     VillageAmbientLevel, BattleAmbientLevel, BattleSoundsLevel, BattleFootstepLevel, BattleCharacterLevel,
     VillageSeaAmbientLevel, BattleSoundsWaterLevel, BattleSoundsWindLevel, BuildingSoundEffectsLoopLevel,
     BattleCharacterAbilityLevel, BattleCharacterAbilityLoopLevel, InterfaceLoopLevel, BattleWeaponLevel,
     BattleRobberyLevel, TutorialLevel, SmilesLevel, BattleThemeLevel, BattleIndication, BattleNarration)

/// What of the player's switches and volumes counts for a sound.
ENUM(AudioType, int32_t, Music, Sound, Narration)

/// What weapons are made of, as far as one hears it when they meet.
ENUM(WeaponMaterialType, int32_t, Metal, Wood)
