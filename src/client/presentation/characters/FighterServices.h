#pragma once

#include "client/presentation/battle/RendererObject.h"
#include "core/utils/Singleton.h"
#include "game/battle/combat/PunchInfo.h"

class CharacterRenderer;

// What the pictures of fighters ask of others. Each of these is registered as a SingletonManual by whoever can answer.

/// What the player's quality settings allow. Without them fighters have all that they can have.
struct ICharacterQuality {
    virtual ~ICharacterQuality() = default;
    /// How many bodies lie about.
    virtual int32_t DeadPoolSize() const { return 8; }
    /// For how many seconds the next one stays before it goes.
    virtual float DelayToDisappearingDead() const { return 0.1f; }
    virtual bool EnableHeadLookController() const { return true; }
    virtual bool DisablePets() const { return false; }
    /// Paths tell the player where to go, in place of arrows.
    virtual bool EnablePathDrawer() const { return true; }

    static const ICharacterQuality& Current() {
        static const ICharacterQuality everything;
        const auto settings = BX::Core::SingletonManual<ICharacterQuality>::Instance();
        return settings ? *settings : everything;
    }
};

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
