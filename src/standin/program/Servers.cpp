#include "standin/program/Servers.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "core/utils/DefaultCrypter.h"
#include "game/servers/SocialVerificators.h"
#include "net/core/LocalPort.h"
#include "net/core/Uri.h"
#include "standin/accounts/Pushes.h"
#include "standin/sites/AccountPages.h"
#include "standin/sites/AdvertSite.h"
#include "standin/sites/ComicsSite.h"
#include "standin/sites/LookSite.h"

namespace StandIn {

using ZR_MultiplayerCore::AuthorizeType;

/// The data that the servers store about themselves.
struct Habits {
    int32_t Port = 0;
    RECORD(Habits)
};
DESCRIBE(Habits, Port)

static OutsideServices ServicesFor(const Servers::Options& options, const ServerContent& content) {
    OutsideServices services = content.Outside;
    for (auto& [type, service] : services)
        if (service.Address.empty() && !options.HasPlayedLogins) service.IsClosed = true;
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
    : Content(options.Content / "server", options.TeachesNewcomers),
      Store(base::Make<StandIn::Store>(options.File, options.Thread)),
      Accounts(base::Make<StandIn::Accounts>(Store, SettingsOf(options, Content))),
      Outsiders(base::Make<StandIn::Outsiders>(Accounts, ServicesFor(options, Content))),
      Players(base::Make<StandIn::Players>(Accounts, Content.Bots)),
      Friends(base::Make<StandIn::Friends>(Accounts, Players)),
      Clans(base::Make<StandIn::Clans>(Store, Players, Content.ClanRules, Content.Clans)),
      Ratings(base::Make<StandIn::Ratings>(Players, Clans)),
      StoredVillages(base::Make<StandIn::StoredVillages>(Accounts, Friends, Clans, Content.Village)),
      Master(base::Make<StandIn::MasterServer>(Accounts)),
      Realm(base::Make<StandIn::Realm>(Accounts, Friends, Clans, Players, StoredVillages)),
      Village(base::Make<StandIn::VillageServer>(
          Accounts, StoredVillages,
          VillageServer::Bulletin{Content.News, Content.Village.BattleHosts, base::Make<Losses>(Store, Content.Losses)},
          Realm)),
      Reports(base::Make<StandIn::Reports>(Store, options.ReportsFolder)),
      Web(Accounts, {AccountRows(Accounts), ClanRows(Clans, Content.Countries), CountryRows(Players, Content.Countries),
                     PlayerRows(Players), RatingRows(Ratings), SupportRows(Reports), VillageWebRows(Realm),
                     FacebookRows(Outsiders), VKRows(Outsiders), AppleRows(Outsiders),
                     PushRows(base::Make<Pushes>(Store, Content.News))}) {
    if (options.KeepTime) m_time.emplace(*Accounts->Time);
    BX::Core::DefaultCrypter::Install();
    ZR_Core::ZRCryptoUtils::SetPasswordPrivateKey(Content.PasswordPrivateKey);
    Realm->LessonDice = Content.LessonDice;
    Reports->AddTo(*Village);
    Accounts->EventDeleted += Method<&StandIn::Reports::Forget>(Reports.Get());
    if (!options.Balance) options.Balance.emplace(options.Content / "balance");
    const BalanceSite& balance = *options.Balance;
    Master->Configuration = {.UpdateVersion = balance.Version(), .IsDownloadUpdateCompressed = true};
    BX::MasterServer::HostInfo host;
    host.PlayersLimit = std::numeric_limits<decltype(host.PlayersLimit)>::max();
    Master->AddHost(host);
    if (options.Battles) BeginBattles(options);
    if (options.HasPeople) People = base::Make<StandIn::People>(Realm, Content.People);
    Open(balance, options);
}

void Servers::BeginBattles(const Options& options) {
    Battles::Settings settings = *options.Battles;
    if (!settings.Balance.empty()) options.Balance->WriteTo(settings.Balance);
    if (const auto& friends = options.Friends)
        settings.Listen = base::Format("{0}:{1}", friends->Address, friends->Port + 1);
    const auto battles = base::Make<Battles>(Realm, std::move(settings));
    Lobby = base::Make<StandIn::Lobby>(Realm, battles,
                                       StandIn::Lobby::Settings{.Patience = options.LobbyPatience,
                                                                .BattleHosts = Content.Village.BattleHosts,
                                                                .BalanceVersion = options.Balance->Version()});
    Realm->PlayersInBattles = 0;
    Master->BattleOf = [battles](int32_t account, const std::string& exitToken) {
        battles->Leave(account, exitToken);
        return battles->Of(account);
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
                  {LookSite::Path, LookSite(options.Content)}});
    for (const char* path : SupportPages::Paths) sites.emplace(path, SupportPages(Store, Reports, Content.Support));
    OutsidePages(Outsiders, Content.OutsidePages).AddTo(sites);
    Records<Habits> habits(Store, "habits");
    Habits mine = habits.Find(1).value_or(Habits());
    try {
        m_gateway.emplace(services, sites, options.Port.value_or(uint16_t(mine.Port)));
    } catch (const BX::Network::PortTakenException&) {
        if (options.Port) throw;
        m_gateway.emplace(services, sites);
    }
    if (const auto& friends = options.Friends) {
        m_gateway->OpenToFriends(friends->Address, friends->Port, friends->Key);
        m_link = m_gateway->UrlForFriends() + friends->Key->Invite().ToPath();
    }
    if (Accounts->Letters) Accounts->Letters->ServerUrl = options.Friends ? m_gateway->UrlForFriends() : Url();
    KnowOutsideServices();
    const int32_t used = BX::Network::Uri::Parse(Url()).Port;
    if (std::exchange(mine.Port, used) == used) return;
    habits.Put(1, mine);
    Store->Save();
}

/// Sets where tokens of external services are verified.
void Servers::KnowOutsideServices() const {
    using namespace ZR_Core;
    Outsiders->ServerUrl = Url();
    const auto addressOf = [this](AuthorizeType type) {
        const std::string& address = Content.Outside[type].Address;
        return address.empty() ? Url() + Outsiders::PathOf(type) : address;
    };
    FacebookVerificator::GraphUrl = addressOf(AuthorizeType::Facebook) + "/graph";
    FacebookVerificator::AppID = Content.Outside[AuthorizeType::Facebook].AppId;
    VKVerificator::OAuthUrl = VKVerificator::ApiUrl = addressOf(AuthorizeType::Vkontakte);
    const OutsideService& vk = Content.Outside[AuthorizeType::Vkontakte];
    VKVerificator::Init(vk.AppId, vk.AppSecret);
    AppleVerificator::Url = addressOf(AuthorizeType::Apple);
    AppleVerificator::AppID = Content.Outside[AuthorizeType::Apple].AppId;
    const OutsideService& gameCenter = Content.Outside[AuthorizeType::GameCenter];
    GameCenterVerificator::BundleId = gameCenter.AppId;
    GameCenterVerificator::CertificateHost = gameCenter.Address;
    GameCenterVerificator::Publisher = gameCenter.Publisher;
}

}
