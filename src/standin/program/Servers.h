#pragma once

#include "standin/Gateway.h"
#include "standin/Reports.h"
#include "standin/accounts/MasterServer.h"
#include "standin/lobby/Lobby.h"
#include "standin/program/ServerContent.h"
#include "standin/sites/BalanceSite.h"
#include "standin/village/People.h"
#include "standin/village/Realm.h"
#include "standin/village/VillageServer.h"

namespace StandIn {

/// All servers of the game behind one address:
///
///     const StandIn::Servers servers({.Content = "content"});     in memory, on any free port
///     servers.Url()
class Servers {
public:
    struct Options {
        std::filesystem::path Content;
        /// The servers also simulate the external services that can be used to log in. Anybody who opens their pages
        /// can sign in there as any user, so this is only for playing alone.
        bool HasPlayedLogins = true;
        /// New accounts begin with the content of content/server/newcomer/.
        bool TeachesNewcomers = false;
        std::filesystem::path File = Store::InMemory;
        /// The folder for what clients report. If empty, reports are discarded.
        std::filesystem::path ReportsFolder = {};
        std::filesystem::path LettersFolder = {}; ///< if empty, players get no letters
        /// If not set, the port of the last run, or any free one if that is taken. Clients lose the data that belongs
        /// to another address.
        std::optional<uint16_t> Port = {};
        /// Friends on other machines can play too, at an address of this one.
        struct FriendsPort {
            std::string Address;
            uint16_t Port = 0; ///< the TCP port. Battles and voice chat use the next eight UDP ports
            base::Ref<BX::Network::WebSockets::ServerKey> Key;
        };
        std::optional<FriendsPort> Friends = {};
        base::Ref<base::SyncContext> Thread = BX::Network::NetworkThread::Instance();
        Accounts::Settings Accounts = {};
        /// If not set, it is created from the content.
        std::optional<BalanceSite> Balance = {};
        /// If not set, there are no battles against others.
        std::optional<StandIn::Battles::Settings> Battles = {};
        /// Bots answer players and talk to them. Otherwise they are only names.
        bool HasPeople = false;
        /// The servers' clock is also the game time of this process.
        bool KeepTime = false;
        /// Sites by path, which override the servers' own.
        Gateway::Sites Sites = {};
        base::TimeSpan LobbyPatience = StandIn::Lobby::Settings().Patience;
    };
    explicit Servers(Options options);

    /// "http://127.0.0.1:40123"
    const std::string& Url() const noexcept { return m_gateway->Url(); }
    /// The link with which friends start their game, or empty.
    const std::string& Link() const noexcept { return m_link; }
    /// Closes all connections and saves. If Thread is a thread that can block, this must run on it before the
    /// destructor.
    Duskel::Async::Task<> StopAsync() { return m_gateway->StopAsync(); }

    const ServerContent Content;
    const base::Ref<StandIn::Store> Store;
    const base::Ref<StandIn::Accounts> Accounts;
    const base::Ref<StandIn::Outsiders> Outsiders;
    const base::Ref<StandIn::Players> Players;
    const base::Ref<StandIn::Friends> Friends;
    const base::Ref<StandIn::Clans> Clans;
    const base::Ref<StandIn::Ratings> Ratings;
    const base::Ref<StandIn::StoredVillages> StoredVillages;
    const base::Ref<StandIn::MasterServer> Master;
    const base::Ref<StandIn::Realm> Realm;
    const base::Ref<StandIn::VillageServer> Village;
    const base::Ref<StandIn::Reports> Reports;
    base::Ref<StandIn::Lobby> Lobby;   ///< null without battles
    base::Ref<StandIn::People> People; ///< may be null
    const base::Ref<StandIn::GroupNews> GroupNews = base::Make<StandIn::GroupNews>(Realm, Content.GroupNews);
    const WebService Web;

private:
    void BeginBattles(const Options& options);
    void KnowOutsideServices() const;
    void Open(const BalanceSite& balance, const Options& options);
    std::optional<BX::Core::Registered<ITimeController>> m_time;
    std::optional<Gateway> m_gateway;
    std::string m_link;
};

}
