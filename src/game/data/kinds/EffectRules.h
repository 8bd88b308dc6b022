#pragma once

#include "base/Enum.h"

ENUM(TargetSelectionType, int32_t, None, Owner, Target)

/// Why an effect ended. Every machine notices the reasons in AlreadySyncedAll by itself. For all others, the battle
/// host decides that the effect ends. BreakedByAbility includes BreakedByHit.
FLAGS(FinishMode, int32_t, Normal = 1, Duplicated = 2, CharacterDied = 4, DrakkarBreaked = 8, EffectDeregistered = 16,
      CharacterDeregistered = 32, BreakedByHit = 128, BreakedByAbility = 192, BreakedByDispel = 256, BreakedAll = 448,
      AlreadySyncedAll = 62)

constexpr bool HasTargetFlag(FinishMode baseMode, FinishMode flag) { return (baseMode & flag) == flag; }

/// Why something can't be activated now; empty if it can. HitDrop: a hit is throwing the character to the ground.
/// During a cooldown, only a part of a button is shaded, but the reasons in the masks always shade all of it.
FLAGS(ActivationFailReason, int32_t, EmptyStack = 1, OwnerDead = 2, OwnerDoesNotExist = 4, Cooldown = 8,
      Interaction = 16, DelayedCooldown = 32, PerformingAnimatedAbility = 64, HasAnimatedEffect = 128,
      HasSuperAbilityEffect = 256, BlockedByEffect = 512, Stunned = 1024, PerformingAttack = 2048, UnderAttack = 4096,
      HitDrop = 8192, UsingTorch = 16384, NotInInvisibleZone = 32768, WillBeDispelled = 65536, TooFarAway = 131072,
      PerformingRobbing = 262144, NoBurningFireplaceNearby = 524288, BlockedByBotSettings = 1048576,
      BlockedByMapSettings = 2097152, Silenced = 4194304, DisabledGlyphButtonMask = 3997703,
      DisabledAbilityButtonMask = 3473446)

/// When effects of a type can be activated, and how they interact with others. If a character gets two effects of the
/// same type, FinishSameEffects keeps the new one, and NotDuplicated the stronger one.
FLAGS(EffectRules, int32_t, FinishAfterOwnerDied = 1, FinishSameEffects = 2, NotDuplicated = 4,
      CanActivateWhileRobbing = 8, CanActivateInStun = 16, CanActivateInInteraction = 32, CanActivateInAttack = 64,
      CanActivateInHit = 128, CanActivateInHitDrop = 256, CanActivateInWithAnimatedEffect = 512, CanTargetSelf = 1024)
