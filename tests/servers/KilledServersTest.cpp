#include "KillAtEachStep.h"
#include "TempFolder.h"
#include "async/ThreadSyncContext.h"
#include "base/Describe.h"
#include "core/utils/DefaultCrypter.h"
#include "servers/sites/WebRoutes.h"

#include <fcntl.h>
#include <gmock/gmock.h>

namespace GameServers {
namespace {

struct Purse {
    int32_t Gold = 0;
    RECORD(Purse)
};
DESCRIBE(Purse, Gold)

/// Servers with a clan whose only member is Ann.
class TestClanServers {
public:
    explicit TestClanServers(const std::string& file)
        : m_store(base::Make<Store>(file, base::Make<Duskel::Async::ThreadSyncContext>())) {
        BX::Core::DefaultCrypter::Install();
        m_clans->ChangeResource = [this](int32_t account, ResourceType, int32_t count) {
            m_purses.Put(account, {m_purses.Find(account).value_or(Purse()).Gold + count});
            return true;
        };
    }
    Accounts::Login CreateClan() {
        const auto ann = m_accounts->Register({.Name = "Ann", .Password = "secret"});
        m_clans->Create(ann.Info.ID, {.Name = "Anns", .CountryCode = "gb"});
        m_clans->Deposit(ann.Info.ID, 1'000'000);
        return ann;
    }
    /// Returns true if the servers confirm that they have given Ann gold of the clan.
    bool GiveGold(const Accounts::Login& ann) const {
        base::HttpRequest request{.Method = "POST", .Url = "/metagame/clans/current/bank/distributions"};
        request.Headers.Add("Authorization", "Bearer " + ann.Info.Token);
        const std::string gift = "{\"Transfers\": {\"" + std::to_string(ann.Info.ID) + "\": 1}}";
        request.Body = base::ToBytes(base::AsBytes(gift));
        return m_web.Answer(request).Code == 200;
    }
    int32_t GetClanGold(const Accounts::Login& ann) const { return m_clans->GetOwn(ann.Info.ID).Bank.Balance; }
    int32_t GetPlayerGold(const Accounts::Login& ann) const { return m_purses.Find(ann.Info.ID)->Gold; }

private:
    const base::Ref<Store> m_store;
    const base::Ref<Accounts> m_accounts = base::Make<Accounts>(m_store, Accounts::Settings{.HashIterations = 1});
    const base::Ref<Clans> m_clans = base::Make<Clans>(
        m_store, base::Make<Players>(m_accounts),
        ClanRecords::ClanConfigurationData{
            .MembersMaxCount = 5, .MemberRanks = {{ClanRankType::Leader, {ClanRecords::ClanMemberRole::HandleBank}}}});
    const WebService m_web{m_accounts, {ClanRoutes(m_clans, {})}};
    Records<Purse> m_purses{m_store, "purses"};
};

TEST(KilledServers, KeepConfirmedChangesAndRepeatNone) {
    const TempFolder folder;
    const std::string file = folder / "servers.db";
    const Accounts::Login ann = TestClanServers(file).CreateClan();
    int32_t previousGold = TestClanServers(file).GetPlayerGold(ann),
            totalGold = previousGold + TestClanServers(file).GetClanGold(ann);
    int pipeEnds[2];
    ASSERT_EQ(pipe2(pipeEnds, O_NONBLOCK), 0);
    const auto serve = [&] {
        const TestClanServers bank(file);
        for (int i = 0; i < 2; ++i)
            if (bank.GiveGold(ann)) (void)!write(pipeEnds[1], "x", 1);
    };
    bool wasKilled = true;
    std::set<int32_t> unconfirmedGold;
    for (int step = 0; wasKilled; ++step) {
        wasKilled = RunAndKillAtStep(step, serve);
        char answers[3];
        const auto answerCount = static_cast<int32_t>(std::max<ssize_t>(read(pipeEnds[0], answers, sizeof answers), 0));
        const TestClanServers bank(file);
        const int32_t receivedGold = bank.GetPlayerGold(ann) - std::exchange(previousGold, bank.GetPlayerGold(ann));
        unconfirmedGold.insert(receivedGold - answerCount);
        ASSERT_EQ(bank.GetPlayerGold(ann) + bank.GetClanGold(ann), totalGold) << step;
    }
    EXPECT_EQ(unconfirmedGold, std::set({0, 1})); // 1: a payment was saved, but its answer was lost
    for (const int end : pipeEnds) close(end);
}

TEST(KilledServers, SaveANewAccountCompletelyOrNotAtAll) {
    using ZR_MultiplayerCore::AuthorizeType;
    constexpr int32_t AnnsID = 20'001; // the first account always gets this ID
    BX::Core::DefaultCrypter::Install();
    const TempFolder folder;
    const Identity facebook{FindNetwork(AuthorizeType::Facebook), "7"}, vk{FindNetwork(AuthorizeType::Vkontakte), "8"};
    const auto openAccounts = [&](int step) {
        const auto store =
            base::Make<Store>(folder / std::to_string(step), base::Make<Duskel::Async::ThreadSyncContext>());
        return base::Make<Accounts>(store, Accounts::Settings{.HashIterations = 1});
    };
    std::set<std::string> savedLinks;
    bool wasKilled = true;
    for (int step = 0; wasKilled; ++step) {
        openAccounts(step); // creates the file
        wasKilled = RunAndKillAtStep(step, [&] {
            const auto accounts = openAccounts(step);
            const auto runAndSave = [&](auto change) {
                Store::StoreTransaction transaction(*accounts->Store);
                change();
                transaction.Commit();
                accounts->Store->Save();
            };
            runAndSave(
                [&] { accounts->Register({.Name = "Ann", .Password = "secret", .ExternalIdentity = facebook}); });
            runAndSave([&] { accounts->LinkNetwork(AnnsID, vk); });
        });
        const auto accounts = openAccounts(step);
        const auto ann = accounts->Find(AnnsID).value_or(Account()).Info;
        EXPECT_EQ(accounts->LogIn(facebook).Info.ID, ann.ID) << step;
        EXPECT_EQ(accounts->LogIn(vk).Info.ID, ann.VKID.empty() ? 0 : ann.ID) << step;
        savedLinks.insert(ann.FacebookID + " " + ann.VKID);
    }
    EXPECT_EQ(savedLinks, std::set<std::string>({" ", "7 ", "7 8"})); // no account, one link, and both
}

}
}
