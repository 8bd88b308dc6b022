#pragma once

#include "client/presentation/battle/RendererObject.h"
#include "client/presentation/quality/QualityManager.h"
#include "core/utils/Singleton.h"
#include "game/battle/combat/PunchInfo.h"

class CharacterRenderer;

// What the pictures of fighters ask of others. Each of these is registered as a SingletonManual by whoever can answer.

/// What the player's settings allow fighters.
inline const QualityValues& FighterQuality() {
    static const QualityValues none;
    return QualityManager::Inited() ? QualityManager::Instance().Settings() : none;
}

/// What shows a weapon: a component.
struct IWeaponView {
    virtual ~IWeaponView() = default;
    virtual engine::SceneObject& ShownObject() const = 0;
    virtual const engine::Handle<engine::Renderer>& MainRenderer() const = 0;
    virtual void Attach(CharacterRenderer& character) = 0;
    virtual void Detach(CharacterRenderer& character) = 0;
    /// Stays where it is, or falls down.
    virtual void SetDetachedPhysics(bool isStuck) = 0;
    /// What a hit with it looks and sounds like.
    virtual void PlayAttackEffect(const PunchInfo& punch, CharacterRenderer& victim) = 0;
};

/// All weapons of a battle.
struct IWeaponViews {
    virtual ~IWeaponViews() = default;
    virtual engine::Handle<IWeaponView> FindView(const Weapon& weapon) const = 0;

    /// None while nothing shows that weapon.
    static engine::Handle<IWeaponView> Find(base::Ptr<const Weapon> weapon) {
        const auto views = BX::Core::SingletonManual<IWeaponViews>::Instance();
        return views && weapon ? views->FindView(*weapon) : nullptr;
    }
};
