#pragma once

#include "engine/scene/SceneObject.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/records/EquipmentRecords.h"

namespace engine {
class Renderer;
}
namespace ZR_Core {
class AccountGameplayInfo;
}

/// The look of a hero's weapons: better recipes have grander looks. The hero's template contains the first look.
struct WeaponLooks {
    int32_t Right = 1, Left = 1;
    bool operator==(const WeaponLooks&) const = default;

    /// An empty hand has the look of the initial weapon.
    static WeaponLooks ForItems(const ZR_Core::EquipmentItemDesc* right, const ZR_Core::EquipmentItemDesc* left);
    static int32_t GetItemLook(const ZR_Core::EquipmentItemDesc& item);

    /// The joint that holds the weapon.
    static std::string_view HandOf(bool isRight) { return isRight ? "hand_weapon_r" : "hand_weapon_l"; }

    /// Preloads the weapons of a player's heroes, so that battles don't have to wait for them.
    static void Prepare(const ZR_Core::AccountGameplayInfo& player);
    /// Applies the look to one weapon of a hero.
    static void Show(engine::Renderer& weapon, CharacterViewType hero, bool isRight, int32_t look);
    /// Applies the looks to all weapons of a model, in the village or on a screen.
    void ShowOn(engine::SceneObject& model, CharacterViewType hero) const;
};
