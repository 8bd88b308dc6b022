#include "../../KillAtEachStep.h"
#include "../../TempFolder.h"
#include "async/ThreadSyncContext.h"
#include "core/utils/DefaultCrypter.h"
#include "protocol/metagame/TraderCommands.h"
#include "standin/village/VillageRows.h"
#include "village/TestVillage.h"

#include <fcntl.h>
#include <gmock/gmock.h>

namespace StandIn::test {
namespace {

/// With the village of one player.
class Host {
public:
    explicit Host(const std::string& file)
        : m_store(base::Make<Store>(file, base::Make<Duskel::Async::ThreadSyncContext>())) {}

    int32_t Found() const {
        const int32_t ann = m_accounts->Register({.Name = "Ann", .Password = "longship"}).Info.ID;
        m_realm->In(ann, [](HostVillage& village) {
            village.VillageController->ChangeResourceCount(ResourceType::Premium, 10'000, ResourceChangeReason::Clan);
        });
        return ann;
    }
    int32_t SilverOf(int32_t account) const {
        return m_realm->In(account, [](HostVillage& village) { return village.Packed().VillageDesc.Silver; });
    }
    /// `told` is called when the answer goes out.
    void BuySilver(const VillageHost& host, int32_t account, base::Action told) const {
        Store::Turn turn(*m_store);
        auto wish = CmdDesc::Get<CmdConvertResourceDesc>();
        wish->InitializeReceiveInfo({});
        wish->ResourceConversionPair = ResourceConversionPair::SilverForGold;
        wish->TargetResourceAmount = 100;
        for (const VillageRow& row : VillageRows())
            if (&row.Message() == &wish->TypeInfo())
                m_realm->In(account, [&](HostVillage& village) { row.Do({host, *m_realm, village, *wish}); });
        m_store->Tell(std::move(told));
        turn.Keep();
    }

private:
    const base::Ref<Store> m_store;
    const base::Ref<Accounts> m_accounts = base::Make<Accounts>(m_store, Accounts::Settings{.HashIterations = 1});
    const base::Ref<Friends> m_friends = base::Make<Friends>(m_accounts);
    const base::Ref<Players> m_players = base::Make<Players>(m_accounts);
    const base::Ref<Clans> m_clans = base::Make<Clans>(m_store, m_players);
    const base::Ref<Villages> m_villages = base::Make<Villages>(m_accounts, m_friends, m_clans, TestVillage::Stored());
    const base::Ref<Realm> m_realm = base::Make<Realm>(m_accounts, m_friends, m_clans, m_players, m_villages);
};

TEST(KilledHost, HasDoneWhatItToldAndNothingTwice) {
    const VillageWorld rules;
    const VillageHost host(base::Make<Accounts>()); // answers nobody
    BX::Core::DefaultCrypter::Install();
    const TempFolder folder;
    const std::string file = folder / "servers.db";
    const int32_t ann = Host(file).Found();
    int32_t before = Host(file).SilverOf(ann);
    int told[2];
    ASSERT_EQ(pipe2(told, O_NONBLOCK), 0);
    bool wasKilled = true;
    std::set<int32_t> untold;
    for (int step = 0; wasKilled; ++step) {
        wasKilled =
            RunKilledAtStep(step, [&] { Host(file).BuySilver(host, ann, [&] { (void)!write(told[1], "x", 1); }); });
        char answer;
        const int32_t count = read(told[0], &answer, 1) == 1 ? 100 : 0;
        const int32_t silver = Host(file).SilverOf(ann);
        untold.insert(silver - std::exchange(before, silver) - count);
    }
    EXPECT_EQ(untold, std::set({0, 100})); // it was written, and the answer didn't get out
    for (const int end : told) close(end);
}

}
}
