/*
 * Kills a host at one step after another while it grants one player three wishes, and checks that
 * the store on disk always matches what was told. It first records the village before and after
 * each wish, then repeats the whole run on a fresh copy of the file until a run gets to its end
 * alive. The number of the recorded village found afterwards says how many wishes were done, and
 * the bytes in a pipe say how many answers went out.
 */
#include "../../KillAtEachStep.h"
#include "../../TempFolder.h"
#include "async/ThreadSyncContext.h"
#include "core/utils/DefaultCrypter.h"
#include "protocol/metagame/ProductionCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/TraderCommands.h"
#include "standin/village/HostClient.h"
#include "standin/village/VillageRows.h"

#include <fcntl.h>
#include <gmock/gmock.h>

namespace StandIn::test {
namespace {

/// With the village of one player.
class Host {
public:
    explicit Host(const std::string& file)
        : m_store(base::Make<Store>(file, base::Make<Duskel::Async::ThreadSyncContext>())) {}

    // Registers Ann, so it is called once for a file; the copies made from it already know her.
    int32_t Found() const {
        const int32_t ann = m_accounts->Register({.Name = "Ann", .Password = "longship"}).Info.ID;
        m_realm->Enter(ann, *CmdDesc::Get<CmdGetVillageAnswerDesc>());
        return ann;
    }
    std::string VillageOf(int32_t account) const { return base::RecordText(m_villages->Load(account)); }
    template <class F> auto In(int32_t account, F look) const { return m_realm->In(account, look); }
    /// `told` is called when the answer goes out.
    void Do(const VillageHost& host, int32_t account, CmdDesc& wish, base::Action told) const {
        // The answer is handed to the store within the turn, before Keep, so that a kill between
        // the two is among the steps tried.
        Store::Turn turn(*m_store);
        wish.InitializeReceiveInfo({});
        for (const VillageRow& row : VillageRows())
            if (&row.Message() == &wish.TypeInfo())
                m_realm->In(account, [&](HostVillage& village) { row.Do({host, *m_realm, village, wish}); });
        m_store->Tell(std::move(told));
        turn.Keep();
    }

private:
    // Members are made in this order, and each needs some of those above it.
    const base::Ref<Store> m_store;
    const base::Ref<Accounts> m_accounts = base::Make<Accounts>(m_store, Accounts::Settings{.HashIterations = 1});
    const base::Ref<Friends> m_friends = base::Make<Friends>(m_accounts);
    const base::Ref<Players> m_players = base::Make<Players>(m_accounts);
    const base::Ref<Clans> m_clans = base::Make<Clans>(m_store, m_players);
    const base::Ref<Villages> m_villages = base::Make<Villages>(m_accounts, m_friends, m_clans, TestVillage::Stored());
    const base::Ref<Realm> m_realm = base::Make<Realm>(m_accounts, m_friends, m_clans, m_players, m_villages);
};

template <class M, class F> base::Ref<CmdDesc> Wish(F fill) {
    auto wish = CmdDesc::Get<M>();
    fill(*wish);
    return wish;
}

TEST(KilledHost, HasDoneWhatItToldAndNothingTwice) {
    const VillageWorld rules;
    const VillageHost host(base::Make<Accounts>()); // answers nobody
    BX::Core::DefaultCrypter::Install();
    const TempFolder folder;
    const std::string file = folder / "servers.db", copy = folder / "copy.db";
    const int32_t ann = Host(file).Found();
    const RecipeDesc item = Host(file).In(ann, ItemToForge);
    const base::Ref<CmdDesc> wishes[] = {
        Wish<CmdTakeDailyRewardDesc>([](auto& wish) {
            wish.Day = 1;
            wish.RewardActivateDesc.SetType(RewardType::ChangeResourceCount);
        }),
        Wish<CmdConvertResourceDesc>([](auto& wish) {
            wish.ResourceConversionPair = ResourceConversionPair::SilverForGold;
            wish.TargetResourceAmount = 100;
        }),
        Wish<CmdStartSmithingProcessDesc>([&](auto& wish) {
            wish.BalanceID = item.ID;
            wish.MainMaterialQuality = item.MainMaterialQuality();
        }),
    };
    const auto copyFile = [&] {
        // SQLite's side files from a killed run would not belong to the fresh copy, and copy_file
        // throws if its target exists.
        for (const char* part : {"", "-wal", "-shm"}) std::filesystem::remove(copy + part);
        std::filesystem::copy_file(file, copy);
    };
    std::vector<std::string> villages{Host(file).VillageOf(ann)}; // after each wish
    copyFile();
    for (const auto& wish : wishes) {
        Host(copy).Do(host, ann, *wish, [] {});
        villages.push_back(Host(copy).VillageOf(ann));
        // If a wish changed nothing, the search below would find the earlier village and count one
        // wish too few.
        ASSERT_NE(villages.back(), villages[villages.size() - 2]);
    }

    int told[2];
    // This process keeps the writing end open, so a blocking read would hang after a kill before
    // the first answer. Here it returns -1, which counts as 0.
    ASSERT_EQ(pipe2(told, O_NONBLOCK), 0);
    bool wasKilled = true;
    std::set<int64_t> untold;
    for (int step = 0; wasKilled; ++step) {
        copyFile();
        wasKilled = RunKilledAtStep(step, [&] {
            const Host mine(copy);
            for (const auto& wish : wishes) mine.Do(host, ann, *wish, [&] { (void)!write(told[1], "x", 1); });
        });
        char answers[std::size(wishes)];
        const int64_t count = std::max<ssize_t>(read(told[0], answers, sizeof answers), 0);
        const auto found = std::ranges::find(villages, Host(copy).VillageOf(ann));
        ASSERT_NE(found, villages.end()) << step;
        // If the third village is found (two wishes done) and one byte was read, this inserts 1.
        // An answer sent before its wish was stored would give -1.
        untold.insert(found - villages.begin() - count);
    }
    EXPECT_EQ(untold, std::set<int64_t>({0, 1})); // one was written, and the answer didn't get out
    for (const int end : told) close(end);
}

}
}
