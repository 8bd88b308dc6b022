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

/// How a hero's weapons look: better recipes have grander ones. The first look is that of his template.
struct WeaponLooks {
    int32_t Right = 1, Left = 1;
    bool operator==(const WeaponLooks&) const = default;

    /// Nothing in a hand looks like what he begins with.
    static WeaponLooks Of(const ZR_Core::EquipmentItemDesc* right, const ZR_Core::EquipmentItemDesc* left);
    static int32_t Of(const ZR_Core::EquipmentItemDesc& item);

    /// The joint that holds it.
    static std::string_view HandOf(bool isRight) { return isRight ? "hand_weapon_r" : "hand_weapon_l"; }

    /// Loads what a player's heroes will hold, so that no battle waits for it.
    static void Prepare(const ZR_Core::AccountGameplayInfo& player);
    /// Gives it to one weapon of a hero.
    static void Show(engine::Renderer& weapon, CharacterViewType hero, bool isRight, int32_t look);
    /// To all that he holds, in the village or on a screen.
    void ShowOn(engine::SceneObject& model, CharacterViewType hero) const;
};
