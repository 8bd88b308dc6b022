#pragma once

#include "async/ThreadSyncContext.h"
#include "servers/program/ServerContent.h"
#include "servers/village/Realm.h"
#include "village/TestVillage.h"

namespace GameServers::test {

/// The players' data as servers load it from their file, for tests that kill the servers.
class StoredRealm {
public:
    explicit StoredRealm(const std::string& file)
        : m_store(base::Make<Store>(file, base::Make<Duskel::Async::ThreadSyncContext>())) {}

    /// Calls `action` with the realm, saves the changes, and returns the action's result.
    template <class F> auto RunAndSave(F action) const {
        Store::StoreTransaction transaction(*m_store);
        const auto result = action(*m_realm);
        transaction.Commit();
        m_store->Save();
        return result;
    }

protected:
    const base::Ref<Store> m_store;
    const base::Ref<Accounts> m_accounts = base::Make<Accounts>(m_store, Accounts::Settings{.HashIterations = 1});
    const base::Ref<Players> m_players = base::Make<Players>(m_accounts);
    const base::Ref<Friends> m_friends = base::Make<Friends>(m_accounts, m_players);
    const base::Ref<Clans> m_clans = base::Make<Clans>(m_store, m_players, ServerContent("content/server").ClanRules);
    const base::Ref<StoredVillages> m_villages =
        base::Make<StoredVillages>(m_accounts, m_friends, m_clans, TestVillage::LoadStored());
    const base::Ref<Realm> m_realm = base::Make<Realm>(m_accounts, m_friends, m_clans, m_players, m_villages);
};

}
