#pragma once

#include "servers/Gateway.h"
#include "servers/Reports.h"
#include "servers/accounts/MasterServer.h"
#include "servers/lobby/Lobby.h"
#include "servers/program/ServerContent.h"
#include "servers/sites/BalanceSite.h"
#include "servers/village/Realm.h"
#include "servers/village/SocialBots.h"
#include "servers/village/VillageServer.h"

namespace GameServers {

/// All servers of the game behind one address:
///
///     const GameServers::Servers servers({.Content = "content"});     in memory, on any free port
///     servers.Url()
class Servers {
public:
    struct Options {
        std::filesystem::path Content;
        /// The servers also simulate the external services that can be used to log in. Anybody who opens their pages
        /// can sign in there as any user, so this is only for playing alone.
        bool SimulatesExternalLogins = true;
        /// New accounts begin with the content of content/server/newcomer/.
        bool StartsWithTutorial = false;
        std::filesystem::path File = Store::InMemory;
        /// The folder for the reports of clients. If not set, reports are discarded.
        std::filesystem::path ReportsFolder = {};
        /// The folder for e-mails to players, which are saved instead of sent. If not set, there are no e-mails.
        std::filesystem::path LettersFolder = {};
        /// If not set, the port of the previous run, or any free one if that is taken. If the address changes, clients
        /// lose the data that belongs to the old one.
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
        std::optional<GameServers::Battles::Settings> Battles = {};
        /// Bots answer players and talk to them. Otherwise they are only names.
        bool HasSocialBots = false;
        /// The servers' clock is also the game time of this process.
        bool SetsGameTime = false;
        /// Sites by path, which override the servers' own.
        Gateway::Sites Sites = {};
        base::TimeSpan LobbyTimeout = GameServers::Lobby::Settings().WaitTimeout;
    };
    explicit Servers(Options options);

    /// "http://127.0.0.1:40123"
    const std::string& Url() const noexcept { return m_gateway->Url(); }
    /// The link with which friends start their game, or empty.
    const std::string& Link() const noexcept { return m_link; }
    /// Closes all connections and saves, which needs Options::Thread. The destructor waits until this is done. So
    /// before destroying the servers on that thread, let this task finish: otherwise the destructor waits forever.
    Duskel::Async::Task<> StopAsync() { return m_gateway->StopAsync(); }

    const ServerContent Content;
    const base::Ref<GameServers::Store> Store;
    const base::Ref<GameServers::Accounts> Accounts;
    const base::Ref<GameServers::SimulatedNetworks> SimulatedNetworks;
    const base::Ref<GameServers::Players> Players;
    const base::Ref<GameServers::Friends> Friends;
    const base::Ref<GameServers::Clans> Clans;
    const base::Ref<GameServers::PlayerRankings> Rankings;
    const base::Ref<GameServers::StoredVillages> StoredVillages;
    const base::Ref<GameServers::MasterServer> Master;
    const base::Ref<GameServers::Realm> Realm;
    const base::Ref<GameServers::VillageServer> Village;
    const base::Ref<GameServers::Reports> Reports;
    base::Ref<GameServers::Battles> Battles;       ///< may be null
    base::Ref<GameServers::Lobby> Lobby;           ///< null without battles
    base::Ref<GameServers::SocialBots> SocialBots; ///< may be null
    const base::Ref<GameServers::GroupChatNotifier> GroupNews =
        base::Make<GameServers::GroupChatNotifier>(Realm, Content.GroupNews);
    const WebService Web;

private:
    void BeginBattles(const Options& options);
    void ConfigureExternalServices() const;
    void Open(const BalanceSite& balance, const Options& options);
    std::optional<BX::Core::Registered<ITimeController>> m_time;
    std::optional<Gateway> m_gateway;
    std::string m_link;
};

}
