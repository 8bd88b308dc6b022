#pragma once

#include "standin/accounts/Ratings.h"
#include "standin/sites/WebService.h"

// What clients can ask of the web service, by subject. Each path is a row of a table.

namespace StandIn {

class Outsiders;
class Pushes;
class Realm;
class Reports;

struct Country {
    std::string Code;
    std::string Name;
    std::string RegionGroup;
    std::string Language; ///< of new players who count as its people; empty for none
    RECORD(Country)
};

std::vector<WebRow> AccountRows(base::Ref<Accounts> accounts);
std::vector<WebRow> ClanRows(base::Ref<Clans> clans, std::vector<Country> countries);
std::vector<WebRow> CountryRows(base::Ref<Players> players, std::vector<Country> countries);
std::vector<WebRow> PlayerRows(base::Ref<Players> players);
std::vector<WebRow> RatingRows(base::Ref<Ratings> ratings);
/// What players do in their villages without the village host.
std::vector<WebRow> VillageWebRows(base::Ref<Realm> realm);
// Other services, as far as the servers play them.
std::vector<WebRow> FacebookRows(base::Ref<Outsiders> people);
std::vector<WebRow> VKRows(base::Ref<Outsiders> people);
std::vector<WebRow> AppleRows(base::Ref<Outsiders> people);
std::vector<WebRow> PushRows(base::Ref<Pushes> pushes);
/// Takes what clients report, also to services that count what players do.
std::vector<WebRow> SupportRows(base::Ref<Reports> reports);

}
