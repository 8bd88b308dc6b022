#pragma once

#include "client/presentation/weapons/WeaponRenderer.h"
#include "game/battle/session/BattleController.h"

/// Shows all weapons of a battle, and for a while those that are left behind.
class WeaponsRenderer final : public base::Object {
public:
    using View = engine::Handle<WeaponRenderer>;

    BXDictionary<base::Ptr<Weapon>, View> Weapons;
    BXList<View> WeaponRenderers; ///< the same, in the order of their registration

    void Init(::BattleController& battleController);
    void DeInit();
    void Tick();

    /// None for a weapon that isn't shown.
    View GetRenderer(const Weapon& weapon) const {
        const View* const found = Weapons.Find(const_cast<Weapon*>(&weapon));
        return found ? *found : nullptr;
    }
    static std::string GetTemplatePath(const Weapon& weapon);

private:
    void OnWeaponRegistered(Weapon& weapon);
    void OnWeaponDeregistered(Weapon& weapon);
    void OnWeaponDropped(Weapon& weapon);

    BXList<View> m_weaponsForDestroy;
    engine::Handle<engine::SceneObject> m_weaponsHolder; // of those that nobody has
    base::Ptr<::BattleController> m_battleController;
};
