/*
 * Defines routes for accounts, countries, players, rankings and support. Each function captures
 * the object that does the work and returns rows; most handlers only translate between requests
 * and that object's calls. A missing player or country and malformed JSON are thrown as a Refusal.
 * The rows marked Everybody are the country list and those of the support and analytics services.
 */
#include "servers/sites/WebRoutes.h"

#include "base/Describe.h"
#include "base/Guid.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "servers/Reports.h"

namespace GameServers {

using namespace ZR::MetagameService;
using Q = const WebServiceRequest&;

DESCRIBE(Country, Code, Name, RegionGroup, Language)

std::vector<WebRoute> AccountRoutes(base::Ref<Accounts> accounts) {
    // The expiry is converted to UTC before its ticks are sent, so the number doesn't depend on
    // the server's time zone.
    const auto renew = [accounts](Q q) {
        const ZR_Core::AccountDesc account = accounts->Renew(q.AccountId, q.Token).Info;
        return base::Json(base::Json::Object{{"AccountId", account.ID},
                                             {"Token", account.Token},
                                             {"Expires", account.Expires.ToUniversalTime().Ticks()}});
    };
    return {{"POST", "/master/accounts/tokens", renew}};
}

std::vector<WebRoute> CountryRoutes(base::Ref<Players> players, std::vector<Country> countries) {
    const auto current = [=](Q q) {
        // An unknown player is treated like an empty card, whose country code then has to be in
        // the list or the answer is NotFound.
        const std::string code = players->Find(q.AccountId).value_or(PlayerCard()).CountryCode;
        const auto country = std::ranges::find(countries, code, &Country::Code);
        if (country == countries.end()) throw Refusal(NotFound);
        return *country;
    };
    return {{"GET", "/metagame/countries", [=](Q) { return countries; }, WebRoute::Everybody},
            {"GET", "/metagame/countries/current", current}};
}

std::vector<WebRoute> PlayerRoutes(base::Ref<Players> players) {
    // Both routes below share this lookup, so an unknown player gives NotFound even for the online
    // status, not "offline".
    const auto get = [players](Q q) {
        const std::optional<PlayerCard> player = players->Find(static_cast<int32_t>(q.PathNumbers[0]));
        if (!player) throw Refusal(NotFound);
        return *player;
    };
    return {{"GET", "/metagame/sessions/is-online/{0}", [=](Q q) { return AccountStatus{get(q).IsOnline}; }},
            {"GET", "/metagame/player/{0}", [=](Q q) { return PlayerInfoDto{get(q).VillageLevel}; }}};
}

std::vector<WebRoute> RankingRoutes(base::Ref<PlayerRankings> rankings) {
    const auto clans = [rankings](Q q) {
        return rankings->BestClans(q.AccountId, q.Get("isGlobal", true), q.Get("current", true));
    };
    return {{"GET", "/metagame/ratings/seasons/clans-leaderboard", clans}};
}

static base::Json ReadEvent(Q q) {
    try {
        return base::Json::Parse(q.Body);
    } catch (const base::FormatException& error) {
        throw Refusal(BadRequest, error.Message());
    }
}

/// The support service and the analytics services. The received data is stored with the reports.
std::vector<WebRoute> SupportRoutes(base::Ref<Reports> reports) {
    using Members = base::Json::Object;
    std::vector<WebRoute> rows;
    // Adds the same handler for GET and POST. The handler copies the action and the answer
    // function, because the arguments are often temporaries that are gone after this call.
    const auto add = [&](
                         const std::string& action, const std::function<Members()>& answer = [] { return Members(); }) {
        const auto storeReport = [=](Q q) {
            // A request without a body still gets its answer, but leaves no report.
            if (!q.Body.empty()) reports->HandleRequest(action, ReadParameters(q.Body));
            base::Json json(answer());
            json.Set("ErrorCode", 0);
            return json;
        };
        for (const char* method : {"GET", "POST"})
            rows.emplace_back(method, "/support/service/" + action, storeReport, WebRoute::Everybody);
    };
    add("is_maintenance_server", [] { return Members{{"maintenance_current", false}}; });
    add("get_log_parameters", [] { return Members{{"MemoryLogInterval", -1}}; }); // negative: clients send nothing
    // The answer is a function and not a fixed value, so each request gets a new id.
    add("send_accept_privacy_policy", [] {
        return Members{{"PrivacyPolicyEventId", base::Guid::NewGuid().ToString()}};
    });
    for (const char* report :
         {"send_first_run", "log_event", "send_download_balance_start", "send_more_message_board", "send_player_log"})
        add(report);
    for (const std::string service : {"analytics", "attribution", "facebook"}) {
        // ReadEvent runs first, so a body that isn't valid JSON is refused and never stored.
        const auto storeEvent = [=](Q q) { reports->StoreEvent(service, ReadEvent(q)); };
        rows.emplace_back("POST", "/outside/" + service + "/events", storeEvent, WebRoute::Everybody);
    }
    return rows;
}

}
