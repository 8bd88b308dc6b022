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
        /// The servers also play services with whose accounts players log in. Whoever opens their pages can be anybody
        /// there: that is for trying it alone.
        bool HasPlayedLogins = true;
        /// New accounts begin with what content/server/newcomer/ says.
        bool TeachesNewcomers = false;
        std::filesystem::path File = Store::InMemory;
        /// What clients report lies there. Without one it is forgotten.
        std::filesystem::path ReportsFolder = {};
        std::filesystem::path LettersFolder = {}; ///< without one, players get no letters
        /// Where there is none, it is the port of last time, or any free one when somebody has taken that. Clients
        /// forget what belongs to another address.
        std::optional<uint16_t> Port = {};
        /// Friends on other machines can play too, at an address of this one.
        struct FriendsPort {
            std::string Address;
            uint16_t Port = 0; ///< of TCP. Battles and voices have the next eight, of UDP
            base::Ref<BX::Network::WebSockets::ServerKey> Key;
        };
        std::optional<FriendsPort> Friends = {};
        base::Ref<base::SyncContext> Thread = BX::Network::NetworkThread::Instance();
        Accounts::Settings Accounts = {};
        /// Where there is none, the balance is made of the content.
        std::optional<BalanceSite> Balance = {};
        /// Where there are none, nobody can fight against others.
        std::optional<StandIn::Battles::Settings> Battles = {};
        /// Bots answer players and talk to them. Without it they are only names.
        bool HasPeople = false;
        /// Their time is that of the game in this process.
        bool KeepTime = false;
        /// Sites by their paths, in place of the servers' own.
        Gateway::Sites Sites = {};
        base::TimeSpan LobbyPatience = StandIn::Lobby::Settings().Patience;
    };
    explicit Servers(Options options);

    /// "http://127.0.0.1:40123"
    const std::string& Url() const noexcept { return m_gateway->Url(); }
    /// What friends start their game with, or empty.
    const std::string& Link() const noexcept { return m_link; }
    /// Closes all connections and saves. To be run on Thread before the end, if that is a thread that can block.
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
    base::Ref<StandIn::People> People; ///< or null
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
