#pragma once

#include "base/Enum.h"

namespace ZR_Core {

/// Parts of a frame that code can mark with ZRProfiler::BeginSample, so that the developer tools measure them.
/// Normally, none is marked.
ENUM(ProfilerSample, int32_t, TickableManager, MainManagerLateTick, MainManagerTick, UIManagerTick,
     MultiPlayerManagerLateTick, MultiPlayerManagerTick, ProcessCmd, VillageSessionTick, VillageControllerTick,
     CameraManagerLateTick, GameSessionClientTick, GameSessionBaseTick, BattleControllerTick, CharacterManagerTick,
     CharacterTick, CharacterFactTick, WeaponManagerTick, ThrowingManagerTick, DrakarManagerTick, BreakableManagerTick,
     InteractivObjectsManagerTick, LootControllerTick, LockManagerTick, DistributorTick, RobBuildingControllerTick,
     BattleTimeManagerTick, ChangeSoulControllerTick, MapActionControllerTick, BattleSmileTick, FireAlertTick,
     BattleControllerLateTick, BattleRendererTick, CameraManagerTick, WeaponsRendererTick, CharactersRendererTick,
     CharacterEffectRenderersTick, DrakarsRendererTick, BreakablesRendererTick, DoorRenderersTick,
     InteractivObjectsRendererTick, OutlineManagerTick, FakeShadowManagerTick, DelayRendererControllerTick,
     DecalManagerTick, MinimapTaskControllerTick, PathDrawerControllerTick, InputRendererTick, BattleRendererLateTick,
     WeaponsRendererLateTick, CharactersRendererLateTick, CharacterEffectRenderersLateTick, DrakarsRendererLateTick,
     BreakablesRendererLateTick, DoorRenderersLateTick, InteractivObjectsRendererLateTick,
     VisibleObjectsControllerLateTick, CharacterEffectsCasts, NavMeshSetDestination, LootRandomization, MCNTick,
     MCNBaseTick, ProcessMCNTick, CharacterHumanIsValid, BattleInfoControllerTick, Teleport,
     Number) // number of samples

// Hardly any code uses these names, so a lost one would go unnoticed.
static_assert(static_cast<int32_t>(ProfilerSample::Number) == 65);

}
