#include "client/presentation/weapons/WeaponLooks.h"

#include "base/Text.h"
#include "engine/render/MeshRenderer.h"
#include "engine/resources/Resources.h"
#include "game/balance/BalanceManager.h"

using ZR_Core::EquipmentItemDesc;

int32_t WeaponLooks::Of(const EquipmentItemDesc& item) {
    const auto* const recipe = ZR_Core::Managers::BalanceManager::Instance().AllRecipes.Find(item.BalanceID);
    return recipe ? (*recipe)->ViewType : 1; // somebody may have what isn't made any more
}
WeaponLooks WeaponLooks::Of(const EquipmentItemDesc* right, const EquipmentItemDesc* left) {
    return {right ? Of(*right) : 1, left ? Of(*left) : 1};
}

void WeaponLooks::Show(engine::Renderer& weapon, CharacterViewType hero, bool isRight, int32_t look) {
    auto* const shown = dynamic_cast<engine::MeshRenderer*>(&weapon);
    const auto mesh = engine::Resources::Load<engine::Mesh>(
        base::Format("models/weapons/{0}/weapon_{1}_{2}", base::ToLower(base::EnumText(hero)),
                     isRight ? "right" : "left", base::ToText(look, "D2")));
    if (shown && mesh) shown->Mesh = mesh;
}

void WeaponLooks::ShowOn(engine::SceneObject& model, CharacterViewType hero) const {
    for (const bool isRight : {true, false})
        if (const auto hand = model.FindBelow(isRight ? "hand_weapon_r" : "hand_weapon_l"))
            if (const auto weapon = hand->GetBelow<engine::MeshRenderer>(engine::Inactive::Included))
                Show(*weapon, hero, isRight, isRight ? Right : Left);
}
