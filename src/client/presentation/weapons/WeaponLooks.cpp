/*
 * Turns the recipe of an equipped weapon into a look number, and that number into a mesh on the
 * model. The balance data gives the look; hero type, hand and look together give the path of the
 * mesh. Prepare starts loading the same paths that Show asks for later, so both must build them
 * with MeshPath and use the same loading parameters.
 */
#include "client/presentation/weapons/WeaponLooks.h"

#include "app/assets/AssetProvider.h"
#include "base/Text.h"
#include "engine/render/MeshRenderer.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/AccountGameplayInfo.h"

using ZR_Core::EquipmentItemDesc;

// Null if the balance has no recipe for the item. The result points to an entry that is itself a
// pointer, hence the double access in the callers.
static auto* FindRecipe(const EquipmentItemDesc& item) {
    return ZR_Core::Managers::BalanceManager::Instance().AllRecipes.Find(item.BalanceID);
}

int32_t WeaponLooks::GetItemLook(const EquipmentItemDesc& item) {
    const auto* const recipe = FindRecipe(item);
    return recipe ? (*recipe)->ViewType : 1; // players may own items that can't be made any more
}
WeaponLooks WeaponLooks::ForItems(const EquipmentItemDesc* right, const EquipmentItemDesc* left) {
    return {right ? GetItemLook(*right) : 1, left ? GetItemLook(*left) : 1};
}

// The look is padded to two digits: look 3 in the right hand ends in "weapon_right_03".
static std::string MeshPath(CharacterViewType hero, bool isRight, int32_t look) {
    return base::Format("models/weapons/{0}/weapon_{1}_{2}", base::ToLower(base::EnumText(hero)),
                        isRight ? "right" : "left", base::ToText(look, "D2"));
}

void WeaponLooks::Prepare(const ZR_Core::AccountGameplayInfo& player) {
    for (const auto& [heroID, items] : player.CharactersEquippedItems) {
        const auto* const owner = player.Characters.Find([id = heroID](const auto& hero) { return hero.DBID == id; });
        // The path needs the hero's type, so items of a hero that isn't in the list are skipped.
        if (!owner) continue;
        for (const auto& [id, item] : items) {
            const auto* const recipe = FindRecipe(item);
            // Other equipment has no mesh here. Without a recipe both tests fail, so the recipe is
            // never read when null.
            const bool isRight = recipe && (*recipe)->ItemType == EquipmentItemType::RightWeapon;
            if (isRight || (recipe && (*recipe)->ItemType == EquipmentItemType::LeftWeapon))
                AssetProvider::Instance().StartAssetLoading<engine::Mesh>(
                    MeshPath(owner->Type, isRight, (*recipe)->ViewType), LoadingParams::DefaultCachedUnimportant,
                    Priority::Medium);
        }
    }
}

void WeaponLooks::Show(engine::Renderer& weapon, CharacterViewType hero, bool isRight, int32_t look) {
    auto* const renderer = dynamic_cast<engine::MeshRenderer*>(&weapon);
    const auto mesh = AssetProvider::Instance().LoadAsset<engine::Mesh>(MeshPath(hero, isRight, look),
                                                                        LoadingParams::DefaultCachedUnimportant);
    // If the mesh didn't load, or this is another kind of renderer, the weapon keeps its present
    // mesh.
    if (renderer && mesh) renderer->Mesh = mesh;
}

void WeaponLooks::ShowOn(engine::SceneObject& model, CharacterViewType hero) const {
    // A missing joint or an empty hand is skipped. Inactive weapons are included, so a hidden one
    // has the right look when it appears.
    for (const bool isRight : {true, false})
        if (const auto hand = model.FindInChildren(HandOf(isRight)))
            if (const auto weapon = hand->GetInChildren<engine::MeshRenderer>(engine::Inactive::Included))
                Show(*weapon, hero, isRight, isRight ? Right : Left);
}
