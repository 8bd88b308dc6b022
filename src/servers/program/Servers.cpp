#include "servers/program/Servers.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "core/utils/DefaultCrypter.h"
#include "game/servers/SocialVerificators.h"
#include "net/core/LocalPort.h"
#include "net/core/Uri.h"
#include "servers/accounts/PushSender.h"
#include "servers/sites/AccountPages.h"
#include "servers/sites/AdvertSite.h"
#include "servers/sites/ComicsSite.h"
#include "servers/sites/WebAssetsSite.h"

namespace GameServers {

using ZR_MultiplayerCore::AuthorizeType;

/// The data that the servers store about themselves.
struct ServerState {
    int32_t Port = 0;
    RECORD(ServerState)
};
DESCRIBE(ServerState, Port)

static SignInServices ServicesFor(const Servers::Options& options, const ServerContent& content) {
    SignInServices services = content.External;
    for (auto& [type, service] : services)
        if (service.Address.empty() && !options.SimulatesExternalLogins) service.IsClosed = true;
    return services;
}

static Accounts::Settings SettingsOf(const Servers::Options& options, const ServerContent& content) {
    Accounts::Settings settings = options.Accounts;
    if (!options.LettersFolder.empty()) settings.Letters = base::Make<Letters>(options.LettersFolder, content.Letters);
    for (const Country& country : content.Countries)
        if (!country.Language.empty()) settings.Countries[country.Language] = country.Code;
    for (const auto& [type, service] : ServicesFor(options, content))
        if (service.IsClosed) settings.ClosedNetworks.insert(type);
    return settings;
}

Servers::Servers(Options options)
    : Content(options.Content / "server", options.StartsWithTutorial),
      Store(base::Make<GameServers::Store>(options.File, options.Thread)),
      Accounts(base::Make<GameServers::Accounts>(Store, SettingsOf(options, Content))),
      SimulatedNetworks(base::Make<GameServers::SimulatedNetworks>(Accounts, ServicesFor(options, Content))),
      Players(base::Make<GameServers::Players>(Accounts, Content.Bots)),
      Friends(base::Make<GameServers::Friends>(Accounts, Players)),
      Clans(base::Make<GameServers::Clans>(Store, Players, Content.ClanRules, Content.Clans)),
      Rankings(base::Make<GameServers::PlayerRankings>(Players, Clans)),
      StoredVillages(base::Make<GameServers::StoredVillages>(Accounts, Friends, Clans, Content.Village)),
      Master(base::Make<GameServers::MasterServer>(Accounts)),
      Realm(base::Make<GameServers::Realm>(Accounts, Friends, Clans, Players, StoredVillages)),
      Village(base::Make<GameServers::VillageServer>(
          Accounts, StoredVillages,
          VillageServer::Bulletin{Content.News, Content.Village.BattleHosts,
                                  base::Make<DataLossNews>(Store, Content.Losses)},
          Realm)),
      Reports(base::Make<GameServers::Reports>(Store, options.ReportsFolder)),
      Web(Accounts,
          {AccountRoutes(Accounts), ClanRoutes(Clans, Content.Countries), CountryRoutes(Players, Content.Countries),
           PlayerRoutes(Players), RankingRoutes(Rankings), SupportRoutes(Reports), VillageRoutes(Realm),
           FacebookRoutes(SimulatedNetworks), VKRoutes(SimulatedNetworks), AppleRoutes(SimulatedNetworks),
           PushRoutes(base::Make<PushSender>(Store, Content.News))}) {
    if (options.SetsGameTime) m_time.emplace(*Accounts->Time);
    BX::Core::DefaultCrypter::Install();
    ZR_Core::ZRCryptoUtils::SetPasswordPrivateKey(Content.PasswordPrivateKey);
    Realm->LessonDice = Content.LessonDice;
    Reports->RegisterHandlers(*Village);
    Accounts->EventDeleted += Method<&GameServers::Reports::DeletePlayerData>(Reports.Get());
    if (!options.Balance) options.Balance.emplace(options.Content / "balance");
    const BalanceSite& balance = *options.Balance;
    Master->Configuration = {.UpdateVersion = balance.Version(), .IsDownloadUpdateCompressed = true};
    BX::MasterServer::HostInfo host;
    host.PlayersLimit = std::numeric_limits<decltype(host.PlayersLimit)>::max();
    Master->AddHost(host);
    if (options.Battles) BeginBattles(options);
    if (options.HasSocialBots) SocialBots = base::Make<GameServers::SocialBots>(Realm, Content.SocialBots);
    Open(balance, options);
}

void Servers::BeginBattles(const Options& options) {
    GameServers::Battles::Settings settings = *options.Battles;
    if (!settings.Balance.empty()) options.Balance->WriteTo(settings.Balance); // battle hosts read it there
    if (const auto& friends = options.Friends)
        settings.Listen = base::Format("{0}:{1}", friends->Address, friends->Port + 1);
    Battles = base::Make<GameServers::Battles>(Realm, std::move(settings));
    Lobby = base::Make<GameServers::Lobby>(Realm, Battles,
                                           GameServers::Lobby::Settings{.WaitTimeout = options.LobbyTimeout,
                                                                        .BattleHosts = Content.Village.BattleHosts,
                                                                        .BalanceVersion = options.Balance->Version()});
    Realm->BattlePlayersCount = 0; // with any value, clients know that there is a lobby
    Master->FindBattle = [battles = Battles](int32_t account, const std::string& exitToken) {
        battles->Leave(account, exitToken); // does nothing if the token is invalid
        return battles->FindBattle(account);
    };
}

void Servers::Open(const BalanceSite& balance, const Options& options) {
    Gateway::Services services{{MasterServer::Path, Master}, {VillageServer::Path, Village}};
    if (Lobby) services.emplace(Lobby::Path, Lobby);
    Gateway::Sites sites = options.Sites;
    sites.insert({{"/", Web},
                  {BalanceSite::Path, balance},
                  {ComicsSite::Path, ComicsSite(options.Content / "generated/comics")},
                  {AdvertSite::Path, AdvertSite(options.Content)},
                  {AccountPages::Path, AccountPages(Accounts)},
                  {WebAssetsSite::Path, WebAssetsSite(options.Content)}});
    for (const char* path : SupportPages::Paths) sites.emplace(path, SupportPages(Store, Reports, Content.Support));
    SimulatedNetworkPages(SimulatedNetworks, Content.SimulatedPageTexts).AddTo(sites);
    Records<ServerState> storedState(Store, "habits"); // an old name; existing data uses it
    ServerState state = storedState.Find(1).value_or(ServerState());
    try {
        m_gateway.emplace(services, sites, options.Port.value_or(uint16_t(state.Port)));
    } catch (const BX::Network::PortTakenException&) {
        if (options.Port) throw;
        m_gateway.emplace(services, sites);
    }
    if (const auto& friends = options.Friends) {
        m_gateway->OpenToFriends(friends->Address, friends->Port, friends->Key);
        m_link = m_gateway->UrlForFriends() + friends->Key->Invite().ToPath();
    }
    if (Accounts->Letters) Accounts->Letters->ServerUrl = options.Friends ? m_gateway->UrlForFriends() : Url();
    ConfigureExternalServices();
    const int32_t port = BX::Network::Uri::Parse(Url()).Port;
    if (std::exchange(state.Port, port) == port) return;
    storedState.Put(1, state);
    Store->Save();
}

/// Sets where tokens of external services are verified.
void Servers::ConfigureExternalServices() const {
    using namespace ZR_Core;
    SimulatedNetworks->ServerUrl = Url();
    const auto addressOf = [this](AuthorizeType type) {
        const std::string& address = Content.External[type].Address;
        return address.empty() ? Url() + SimulatedNetworks::PathOf(type) : address;
    };
    FacebookVerificator::GraphUrl = addressOf(AuthorizeType::Facebook) + "/graph";
    FacebookVerificator::AppID = Content.External[AuthorizeType::Facebook].AppId;
    VKVerificator::OAuthUrl = VKVerificator::ApiUrl = addressOf(AuthorizeType::Vkontakte);
    const SignInService& vk = Content.External[AuthorizeType::Vkontakte];
    VKVerificator::Init(vk.AppId, vk.AppSecret);
    AppleVerificator::Url = addressOf(AuthorizeType::Apple);
    AppleVerificator::AppID = Content.External[AuthorizeType::Apple].AppId;
    const SignInService& gameCenter = Content.External[AuthorizeType::GameCenter];
    GameCenterVerificator::BundleId = gameCenter.AppId;
    GameCenterVerificator::CertificateHost = gameCenter.Address;
    GameCenterVerificator::Publisher = gameCenter.Publisher;
}

}
