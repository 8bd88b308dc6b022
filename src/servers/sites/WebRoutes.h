#pragma once

#include "servers/accounts/PlayerRankings.h"
#include "servers/sites/WebService.h"

// The requests that the web service answers, by subject.

namespace GameServers {

class SimulatedNetworks;
class PushSender;
class Realm;
class Reports;

struct Country {
    std::string Code;
    std::string Name;
    std::string RegionGroup;
    std::string Language; ///< new players with this language are assigned to the country; can be empty
    RECORD(Country)
};

std::vector<WebRoute> AccountRoutes(base::Ref<Accounts> accounts);
std::vector<WebRoute> ClanRoutes(base::Ref<Clans> clans, std::vector<Country> countries);
std::vector<WebRoute> CountryRoutes(base::Ref<Players> players, std::vector<Country> countries);
std::vector<WebRoute> PlayerRoutes(base::Ref<Players> players);
std::vector<WebRoute> RankingRoutes(base::Ref<PlayerRankings> rankings);
/// Actions in villages and battle groups that clients request from the web service, not from the village host.
std::vector<WebRoute> VillageRoutes(base::Ref<Realm> realm);
// External services, as far as the servers simulate them.
std::vector<WebRoute> FacebookRoutes(base::Ref<SimulatedNetworks> networks);
std::vector<WebRoute> VKRoutes(base::Ref<SimulatedNetworks> networks);
std::vector<WebRoute> AppleRoutes(base::Ref<SimulatedNetworks> networks);
std::vector<WebRoute> PushRoutes(base::Ref<PushSender> sender);
/// Receives the reports of clients, including those for analytics services.
std::vector<WebRoute> SupportRoutes(base::Ref<Reports> reports);

}
