#pragma once

#include "servers/accounts/Clans.h"
#include "servers/accounts/Friends.h"
#include "village/session/VillageSessionDesc.h"

namespace GameServers {

/// The villages of all accounts, in the form in which sessions load and save them.
class StoredVillages : public base::Object {
public:
    /// New players get a copy of `first`.
    StoredVillages(base::Ref<Accounts> accounts, base::Ref<Friends> friends, base::Ref<Clans> clans,
                   VillageSessionDesc first)
        : m_accounts(std::move(accounts)), m_friends(std::move(friends)), m_clans(std::move(clans)),
          m_villages(m_accounts->Store, "villages"), m_first(std::move(first)) {}

    /// Returns a player's village. Creates one if there is none, or if it can't be read any more. The account, friends
    /// and invitations come from their own records, because others may have changed them since the village was saved.
    VillageSessionDesc Load(int32_t account);
    /// Returns a new ID for a hero, an item or a card.
    int64_t NewId() { return m_accounts->Store->NewId("things", FirstThing); }
    /// Saves a village, and updates what others see of the player.
    void Save(int32_t account, const VillageSessionDesc& village);
    void Remove(int32_t account) { m_villages.Remove(account); }

private:
    static constexpr int64_t FirstThing = 1'000'000;
    VillageSessionDesc MakeFirstVillage();

    const base::Ref<Accounts> m_accounts;
    const base::Ref<Friends> m_friends;
    const base::Ref<Clans> m_clans;
    Records<VillageSessionDesc> m_villages;
    const VillageSessionDesc m_first;
};

}
