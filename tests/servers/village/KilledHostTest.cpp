/*
 * Runs a player's requests against servers whose state lives in one database file, and looks at
 * that file while a request is still being handled. StoredHost loads the realm from the file and
 * handles either a web request or a message. ExpectAtomic lets a child process do this, compares
 * the stored rows between its steps, and learns through a pipe whether the answer was sent. Hosts
 * pass state to each other through the file, so whatever a request needs must be saved before it
 * is checked.
 */
#include "EnvironmentNumber.h"
#include "KillAtEachStep.h"
#include "TempFolder.h"
#include "core/utils/DefaultCrypter.h"
#include "servers/StoredRealm.h"
#include "servers/sites/WebRoutes.h"
#include "servers/village/AllVillageRequests.h"
#include "servers/village/Transactions.h"

#include <fcntl.h>
#include <gmock/gmock.h>

namespace GameServers::test {
namespace {

/// The stored players, with a host that handles their requests.
class StoredHost : public StoredRealm {
public:
    using StoredRealm::StoredRealm;

    // The returned login outlives this host: its ID and token are used with later hosts that load
    // the same file.
    Accounts::Login AddAccount() const {
        const auto ann = m_accounts->Register({.Name = "Ann", .Password = "longship"});
        m_realm->Tick(); // starts the challenges
        m_realm->Enter(ann.Info.ID, *CmdDesc::Get<CmdGetVillageAnswerDesc>());
        return ann;
    }
    /// Changes a player's village.
    template <class F> auto ChangeVillage(int32_t account, F action) const {
        // The action gets the realm as well as the village, because the Prepare functions of the
        // transactions take both.
        return RunAndSave([&](Realm& realm) {
            return realm.Villages->Modify(account, [&](HostVillage& village) { return action(village, realm); });
        });
    }
    /// Handles a request. `onAnswered` is called when the answer is sent.
    void HandleRequest(const Accounts::Login& player, const ClientRequest& clientRequest,
                       base::Action onAnswered) const {
        // The header goes into a copy, as the caller's request is const.
        if (const auto* httpRequest = std::get_if<base::HttpRequest>(&clientRequest)) {
            base::HttpRequest request = *httpRequest;
            request.Headers.Add("Authorization", "Bearer " + player.Info.Token);
            // A refused web request doesn't report an answer, so ExpectAtomic fails for it instead
            // of taking it for a request without effect.
            if (m_web.Answer(request).Code < BadRequest) onAnswered();
            return;
        }
        CmdDesc& command = *std::get<base::Ref<CmdDesc>>(clientRequest);
        // Must be open before the handler runs, so that what the handler saves in the store
        // becomes visible with one commit.
        Store::StoreTransaction transaction(*m_store);
        command.InitializeReceiveInfo({});
        // A row matches if it refers to the same type descriptor object, so addresses are compared
        // and not names. If no row matches, nothing changes, and ExpectAtomic fails because it
        // demands a change.
        for (const VillageRequestHandler& row : AllVillageRequests())
            if (&row.Message() == &command.TypeInfo())
                m_realm->Villages->Modify(player.Info.ID, [&](HostVillage& village) {
                    row.Handle({m_villageServer, *m_realm, village, command});
                });
        // Has to be registered before the commit. The answer then counts as sent after the changes
        // are stored, which is the order that ExpectAtomic checks.
        m_store->RunAfterCommit(std::move(onAnswered));
        transaction.Commit();
    }

private:
    const WebService m_web{m_accounts, {ClanRoutes(m_clans, {}), VillageRoutes(m_realm)}};
    const VillageServer m_villageServer{m_accounts}; // has no clients
};

/// Messages that aren't tested here. Most of them only query, mark or rearrange things. Those of the tutorial have
/// their own tests, and the last message is an answer, which only the host may send.
const std::set<std::string_view> HarmlessMessages = {"CmdMoveCharactersDesc",
                                                     "CmdSetRaidProgressDesc",
                                                     "CmdRenameCharacterDesc",
                                                     "CmdEquipItemDesc",
                                                     "CmdSwapItemsDesc",
                                                     "CmdSetGlyphDesc",
                                                     "CmdSetupDrakkarHeadDesc",
                                                     "CmdSetupRingDesc",
                                                     "CmdAddWithReplacementToSmileysUsedInBattleDesc",
                                                     "CmdViewPersonalOfferDesc",
                                                     "CmdViewInstantOfferDesc",
                                                     "CmdViewIapDesc",
                                                     "CmdViewOfferDesc",
                                                     "CmdViewNewSeasonDesc",
                                                     "CmdWatchAdOfferDesc",
                                                     "CmdRefreshAdsDesc",
                                                     "CmdGetKnorrEquipmentDesc",
                                                     "CmdGetSmileysDesc",
                                                     "CmdGetSeasonDesc",
                                                     "CmdGetBattlePassDesc",
                                                     "CmdGetLeagueDesc",
                                                     "CmdGetChallengeLeaderboardDesc",
                                                     "CmdGetLastChampionsLeaderboardDesc",
                                                     "CmdGetSeasonLeaderboardDesc",
                                                     "CmdGetPlaceInSeasonLeaderboardDesc",
                                                     "CmdPlayTutorialPackageDesc",
                                                     "CmdFinishTutorialScreenDesc",
                                                     "CmdFinishTutorialScreenTrainingBattleDesc",
                                                     "CmdFinishProductionProcessInstantlyTutorialDesc",
                                                     "CmdCollectVidezevudOfferingsAnswerDesc"};

/// Servers that are killed while they handle a player's request.
class KilledHost : public testing::Test {
protected:
    KilledHost() {
        BX::Core::DefaultCrypter::Install();
        // Each StoredHost in this fixture is a temporary that ends with its statement. The next
        // one starts from the file, as servers do after a restart.
        m_ann = StoredHost(m_file).AddAccount();
        // Returns true because ChangeVillage needs a result.
        StoredHost(m_file).ChangeVillage(m_ann.Info.ID,
                                         [](HostVillage& village, Realm&) { return MakeRich(village), true; });
        // Without O_NONBLOCK, HasAnswered would wait forever at a step where the child process
        // hasn't answered yet.
        if (pipe2(m_answerPipe, O_NONBLOCK) != 0) throw std::runtime_error("No pipe.");
    }
    ~KilledHost() override {
        for (const int end : m_answerPipe) close(end);
    }

    /// Handles the request in a child process, and checks at each step what would remain if the process were killed:
    /// either all changes of the request or none must be saved, and all of them if the player has received the answer.
    void ExpectAtomic(const ClientRequest& clientRequest) {
        // The request has to be prepared and saved by now, or its preparation would count as a
        // change of the request.
        const Rows before = ReadStoredRows();
        // The first stored state that differs from the one before. Any later state must equal it:
        // if a request saved a village and then a clan in two commits, the rows would go from A to
        // B to C, and C would fail the comparison with B.
        std::optional<Rows> changedRows;
        bool isAnswered = false;
        InspectEachStep(
            [&] {
                // The host is created inside the child process. Variables that are set there don't
                // reach the test, so the answer is reported as one byte in the pipe.
                StoredHost(m_file).HandleRequest(m_ann, clientRequest,
                                                 [this] { (void)!write(m_answerPipe[1], "x", 1); });
            },
            [&] {
                // The steps are counted across all requests of a test, so the interval falls on
                // different steps of each. If the first request had 72 steps, the check after its
                // 70th would be at the 5th step of the next request, where the count is 77.
                if (++m_steps % m_stepInterval != 0) return;
                Rows storedRows = ReadStoredRows();
                if (!changedRows && storedRows != before) changedRows = storedRows;
                EXPECT_TRUE(storedRows == (changedRows ? *changedRows : before));
                // Accumulates, because HasAnswered takes the byte out of the pipe and returns
                // false at the next step.
                isAnswered |= HasAnswered();
                EXPECT_TRUE(changedRows || !isAnswered);
                // Remembers that some step fell between saving and answering, for the check at the
                // end of the first test.
                m_wasAnswerLost |= changedRows && !isAnswered;
            });
        // The answer may arrive after the last inspected step, so the pipe is read once more. This
        // also leaves it empty for the next request.
        EXPECT_TRUE(isAnswered || HasAnswered());
        const Rows after = ReadStoredRows();
        // A request that changes nothing would pass the checks above without testing anything, so
        // it fails here. If no inspected step saw the change, there is no earlier state to compare
        // with, and value_or makes the second condition true.
        EXPECT_TRUE(after != before && after == changedRows.value_or(after));
    }

    const TestEnvironment m_environment;
    const TempFolder m_folder;
    const std::string m_file = m_folder / "servers.db";
    Accounts::Login m_ann;
    const int m_stepInterval = EnvironmentNumber("EACH", 0) ? 1 : 7;
    int m_steps = 0;
    bool m_wasAnswerLost = false; // the changes were saved, but the answer was lost

private:
    using Rows = std::vector<Database::Row>;
    /// Returns what new servers would load.
    Rows ReadStoredRows() const {
        // Opening a database can change its files, so a copy is opened. Committed changes may
        // still be in the write-ahead log, which is why the file that ends in -wal is copied too.
        const std::string copy = m_folder / "copy.db";
        for (const char* part : {"", "-wal"})
            if (std::filesystem::exists(m_file + part)) std::filesystem::copy_file(m_file + part, copy + part);
        // The fixed order makes two results comparable as plain vectors.
        Rows rows = Database(copy).Run("SELECT kind, id, key, record FROM records ORDER BY kind, id");
        // copy_file throws if its target exists, so the copy has to be gone before the next step
        // is inspected.
        std::filesystem::remove(copy);
        return rows;
    }
    // Takes the byte out of the pipe, so it returns true once for each answer. An empty pipe makes
    // read return -1.
    bool HasAnswered() const {
        char answer;
        return read(m_answerPipe[0], &answer, 1) == 1;
    }
    // Element 0 is the end to read from, element 1 the end to write to.
    int m_answerPipe[2]; // from the child process that handles the request
};

/// EACH=1 in the environment tests all steps, and not only every seventh. Each request has about 70.
TEST_F(KilledHost, SavesAllChangesOfARequestOrNone) {
    std::set<std::string_view> tried;
    for (const Transaction& transaction : GetTransactions()) {
        // Prepares the village and saves it. The transactions share one file, so each starts from
        // what the previous ones left.
        const ClientRequest clientRequest = StoredHost(m_file).ChangeVillage(m_ann.Info.ID, transaction.Prepare);
        // Message is empty for some transactions, and those aren't recorded by name.
        if (transaction.Message) tried.insert(transaction.Message().Name());
        const auto* httpRequest = std::get_if<base::HttpRequest>(&clientRequest);
        SCOPED_TRACE(httpRequest ? httpRequest->Url : std::get<base::Ref<CmdDesc>>(clientRequest)->ToString());
        ExpectAtomic(clientRequest);
    }
    EXPECT_TRUE(m_wasAnswerLost) << "no step between saving and answering was checked";
    // Two booleans that differ mean that the message is in exactly one of the sets. A new handler
    // in these lists therefore fails the test until it is tried or listed as harmless, and so does
    // a message that is in both.
    for (const auto& rows : {BuildingRequests(), HeroRequests(), TradeRequests(), RewardRequests()})
        for (const VillageRequestHandler& row : rows)
            EXPECT_NE(tried.contains(row.Message().Name()), HarmlessMessages.contains(row.Message().Name()))
                << row.Message().Name() << " must be either in GetTransactions or in HarmlessMessages";
}

/// Either both players have the other one as a friend, or neither does.
TEST_F(KilledHost, KeepsFriendshipsMutual) {
    const int32_t bob = StoredHost(m_file).RunAndSave(
        [](Realm& realm) { return realm.Accounts->Register({.Name = "Bob", .Password = "longship"}).Info.ID; });
    const auto expectAtomicForBob = [&](auto request) {
        SCOPED_TRACE(request->TypeInfo().Name());
        request->AccountID = bob; // Ann sends the request
        ExpectAtomic(base::Ref<CmdDesc>(request));
    };
    const auto friendsOf = [&](int32_t account) {
        return StoredHost(m_file).RunAndSave(
            [=](Realm& realm) { return realm.Friends->GetFriendships(account).Friends.FriendIds; });
    };
    // This invitation is stored outside of the checked requests, so that the first of them leads
    // to a friendship on both sides.
    StoredHost(m_file).RunAndSave([&](Realm& realm) { return realm.Friends->Invite(bob, m_ann.Info.ID); });
    expectAtomicForBob(CmdDesc::Get<CmdAddFriendDesc>());
    EXPECT_TRUE(friendsOf(m_ann.Info.ID).Contains(bob) && friendsOf(bob).Contains(m_ann.Info.ID));
    // The order matters, because each request must change something: there has to be a friendship
    // to remove, and the last invitation comes when the two are no longer friends.
    expectAtomicForBob(CmdDesc::Get<CmdRemoveFriendDesc>());
    expectAtomicForBob(CmdDesc::Get<CmdInviteFriendDesc>());
}

/// Wherever the servers are killed, gold may only go to its recipients, or be spent on what it pays for.
TEST_F(KilledHost, KeepsTheGoldOfAClanConsistent) {
    const int32_t ann = m_ann.Info.ID;
    const int32_t bob = StoredHost(m_file).RunAndSave(
        [](Realm& realm) { return realm.Accounts->Register({.Name = "Bob", .Password = "longship"}).Info.ID; });
    // Uses the given realm and doesn't load one, so that sumGold reads both players and the clans
    // from the same state.
    const auto goldOf = [](Realm& realm, int32_t account) {
        return realm.Villages->Modify(account, [](HostVillage& village) {
            int32_t gold = village.VillageController->Gold();
            // Gold from the clan is a bonus until the player was notified.
            for (const auto& [id, bonus] : village.ReceivedBonuses)
                if (bonus.Reason == ReasonType::ClanGold) gold += bonus.RewardCount();
            return gold;
        });
    };
    // Adds up all places where the gold can be. A transfer between them leaves the sum unchanged,
    // and a payment lowers it by its price.
    const auto sumGold = [&] {
        return StoredHost(m_file).RunAndSave([&](Realm& realm) {
            int32_t gold = goldOf(realm, ann) + goldOf(realm, bob);
            for (const Clan& clan : realm.Clans->All()) gold += clan.Bank.Balance;
            return gold;
        });
    };
    // The price is what may vanish from the sum. It is 0 for requests that merely move gold or
    // don't cost anything.
    const auto expectPrice = [&](int32_t price, const char* method, const std::string& path, const auto& body) {
        SCOPED_TRACE(method + path);
        const int32_t previousGold = sumGold();
        ExpectAtomic(base::HttpRequest{.Method = method,
                                       .Url = "/metagame/clans" + path,
                                       .Body = base::ToBytes(base::AsBytes(base::ToJson(body)))});
        EXPECT_EQ(sumGold(), previousGold - price);
    };
    expectPrice(500, "POST", "",
                ClanRecords::CreateClanRequest{.Name = "Riders",
                                               .InvitePolicy = ClanRecords::ClanInvitePolicyDto::UseJoinRequests,
                                               .CountryCode = "gb"});
    expectPrice(500, "PATCH", "/current", ClanRecords::ModifyClanRequest{.Name = "Ravens"});
    // The clan was created with UseJoinRequests, so Bob's attempt to join leaves a request whose
    // ID is needed below. Ann's deposit fills the bank for the gifts.
    const auto request = StoredHost(m_file).RunAndSave([&](Realm& realm) {
        realm.Clans->Join(bob, {.ClanId = realm.Clans->FindByMember(ann)->Info.Id});
        realm.Clans->Deposit(ann, 700);
        return realm.Clans->FindByMember(ann)->Requests[0].Id;
    });
    expectPrice(0, "POST", "/current/join-requests/accepted/" + std::to_string(request), /*ignored body*/ 0);
    // Of the 700 that Ann deposited, 300 + 200 = 500 are given away, so 200 must remain in the
    // bank. Reading the balance through Bob also needs him to be a member by then.
    ClanRecords::ClanBankTransactionDto gifts;
    gifts.Transfers = {{ann, 300}, {bob, 200}};
    expectPrice(0, "POST", "/current/bank/distributions", gifts);
    EXPECT_EQ(StoredHost(m_file).RunAndSave([&](Realm& realm) { return realm.Clans->GetOwn(bob).Bank.Balance; }), 200);
}

}
}
