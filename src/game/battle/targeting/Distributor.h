#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/session/ObjectManager.h"

namespace ZR_Core::Targeting {

/// Limits how many companions and NPCs attack the same target at once. The others wait until one of these leaves the
/// target or can't fight. Only works on the machine that runs the battle logic.
class Distributor : public base::Object {
public:
    INNER_ENUM(Role, int32_t, Unknown, Active, Passive)

    void Init(BattleController& battleController);
    void DeInit();
    void Tick();
    Role GetCharacterRole(const Character& character) const;
    /// True if the target can have one more attacker.
    bool CanBeActive(const Character& target) const;
    /// Changes the limit for targets that join the battle later. Targets that joined earlier return to their old limit
    /// within half a second.
    void OverrideMaxActiveOpponents(int32_t maxOpponents) { m_maxActiveOpponents = maxOpponents; }

private:
    /// A character, both as an attacker and as a target.
    struct Item : base::Object {
        Item(::Character& character, int32_t maxActiveOponents)
            : Character(&character), MaxActiveOponents(maxActiveOponents) {}
        void Tick();
        void LockOn(Item& target);
        void UnLock();
        void ReRoleOpponents();
        void ForceReRoleOpponents();
        bool CanFight() const;
        int32_t ActiveOpponents() const;
        bool HasFreeSlot() const { return ActiveOpponents() < MaxActiveOponents; }

        const base::Ptr<::Character> Character;
        const int32_t MaxActiveOponents;
        float TimeNextRerole = 0.5f; // seconds until its attackers' roles are assigned again
        base::Ptr<Item> Target;
        Distributor::Role Role = Role::Active;
        BXList<base::Ptr<Item>> Opponents; // its attackers
    };

    void Deregister(CharacterHuman& character);
    void OnLock(Character& character, Character& target);
    void OnUnLock(Character& character, Character& target);
    void ForceReRole(const Character& character);

    int32_t m_maxActiveOpponents = 2;
    BXDictionary<const Character*, base::Ref<Item>> m_characterItems;
    RegistrySubscriber<CharacterHuman> m_characters;
    std::unique_ptr<Subscriptions> m_subscriptions;
};

}
