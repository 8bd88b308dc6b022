#pragma once

#include "standin/accounts/Clans.h"
#include "standin/accounts/Friends.h"
#include "village/session/VillageSessionDesc.h"

namespace StandIn {

/// The villages of all accounts, as a session begins with them and packs them again.
class StoredVillages : public base::Object {
public:
    /// New players get a village like `first`.
    StoredVillages(base::Ref<Accounts> accounts, base::Ref<Friends> friends, base::Ref<Clans> clans,
                   VillageSessionDesc first)
        : m_accounts(std::move(accounts)), m_friends(std::move(friends)), m_clans(std::move(clans)),
          m_villages(m_accounts->Store, "villages"), m_first(std::move(first)) {}

    /// The village of a player. Who has none gets a new one, and so does who has one that can't be read any more. What
    /// others may have changed meanwhile comes from those who keep it: account, friends and invitations.
    VillageSessionDesc Load(int32_t account);
    /// A new number for a hero, an item or a card.
    int64_t NewId() { return m_accounts->Store->NewId("things", FirstThing); }
    /// Keeps a village, and tells the accounts what others see of the player.
    void Save(int32_t account, const VillageSessionDesc& village);
    void Forget(int32_t account) { m_villages.Remove(account); }

private:
    static constexpr int64_t FirstThing = 1'000'000;
    VillageSessionDesc New();

    const base::Ref<Accounts> m_accounts;
    const base::Ref<Friends> m_friends;
    const base::Ref<Clans> m_clans;
    Records<VillageSessionDesc> m_villages;
    const VillageSessionDesc m_first;
};

}
