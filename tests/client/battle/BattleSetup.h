#pragma once

#include "engine/render/Terrain.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/session/BattleController.h"
#include "game/characters/CharacterHuman.h"

// For tests that set up a situation in a complete battle.

/// Puts a torch into the hero's hand.
inline void GiveTorch(CharacterHuman& hero) {
    hero.AttachTorch(*GetMainManager().BattleController()->WeaponManager->CreateWeapon(
        EquipmentItemType::AnyHandWeapon, ZR_Core::WeaponInfo(NoUID, WeaponType::Torch), hero.ViewType));
}

/// Returns the position on the terrain; its height is ignored.
inline Vector3f OnGround(Vector3f position) {
    position.Y = engine::Terrain::Active()->HeightAt(position);
    return position;
}
inline Vector3f OnGround(float x, float z) { return OnGround({x, 0, z}); }
