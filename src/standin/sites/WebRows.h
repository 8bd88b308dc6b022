#pragma once

#include "standin/accounts/Ratings.h"
#include "standin/sites/WebService.h"

// The requests that the web service answers, by subject. Each path is an entry in a table.

namespace StandIn {

class Outsiders;
class Pushes;
class Realm;
class Reports;

struct Country {
    std::string Code;
    std::string Name;
    std::string RegionGroup;
    std::string Language; ///< new players with this language are assigned to the country; empty for no players
    RECORD(Country)
};

std::vector<WebRow> AccountRows(base::Ref<Accounts> accounts);
std::vector<WebRow> ClanRows(base::Ref<Clans> clans, std::vector<Country> countries);
std::vector<WebRow> CountryRows(base::Ref<Players> players, std::vector<Country> countries);
std::vector<WebRow> PlayerRows(base::Ref<Players> players);
std::vector<WebRow> RatingRows(base::Ref<Ratings> ratings);
/// Actions in villages that don't go through the village server.
std::vector<WebRow> VillageWebRows(base::Ref<Realm> realm);
// External services, as far as the servers simulate them.
std::vector<WebRow> FacebookRows(base::Ref<Outsiders> people);
std::vector<WebRow> VKRows(base::Ref<Outsiders> people);
std::vector<WebRow> AppleRows(base::Ref<Outsiders> people);
std::vector<WebRow> PushRows(base::Ref<Pushes> pushes);
/// Receives the reports of clients, including those for analytics services.
std::vector<WebRow> SupportRows(base::Ref<Reports> reports);

}
