#pragma once

#include "client/presentation/weapons/WeaponRenderer.h"
#include "game/battle/session/BattleController.h"

/// Renders all weapons of a battle, including dropped ones for a while.
class WeaponsRenderer final : public base::Object {
public:
    using View = engine::Handle<WeaponRenderer>;

    BXDictionary<base::Ptr<Weapon>, View> Weapons;
    BXList<View> WeaponRenderers; ///< the same, in order of registration

    void Init(::BattleController& battleController);
    void DeInit();
    void Tick();

    /// Null for a weapon that isn't shown.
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
    engine::Handle<engine::SceneObject> m_weaponsHolder; // the parent of new and dropped weapons
    base::Ptr<::BattleController> m_battleController;
};
