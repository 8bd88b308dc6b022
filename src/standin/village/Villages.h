#pragma once

#include "standin/accounts/Accounts.h"
#include "village/session/VillageSessionDesc.h"

namespace StandIn {

/// The villages of all accounts, as a session begins with them and packs them again.
class Villages : public base::Object {
public:
    /// New players get a village like `first`.
    Villages(base::Ref<Accounts> accounts, VillageSessionDesc first)
        : m_accounts(std::move(accounts)), m_villages(m_accounts->Store, "villages"), m_first(std::move(first)) {}

    /// Who has none gets a new one, and so does who has one that can't be read any more.
    VillageSessionDesc Load(int32_t account);
    /// Also tells the accounts what others see of the player.
    void Save(int32_t account, const VillageSessionDesc& village);

private:
    const base::Ref<Accounts> m_accounts;
    Records<VillageSessionDesc> m_villages;
    const VillageSessionDesc m_first;
};

}
