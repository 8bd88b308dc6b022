/*
 * Connects the clan requests to Clans: a table pairs a method and path with a lambda that reads
 * the request, calls Clans and returns the reply. Paths with a number right after "clans" name the
 * clan by its ID. Those with "current" there use the clan of the requesting account, except for
 * joining, where the body names the clan. The functions before the table filter and sort search
 * results and put replies together.
 */
#include "base/Text.h"
#include "servers/sites/WebRoutes.h"
#include "servers/village/Chats.h"

namespace GameServers {

using namespace ClanRecords;

namespace {
/// Returns whether the player can join immediately, without being accepted by a member.
bool CanJoin(const DetailedClanDto& clan, const WebServiceRequest& search, const Clans& clans) {
    // The limits differ at their edges: a clan with exactly the maximum number of members has no
    // place left, but a player with exactly the minimum trophies may join.
    return clan.InvitePolicy == ClanInvitePolicyDto::Open && clan.MembersCount < clans.Configuration.MembersMaxCount &&
           clan.MinTrophies <= clans.TrophiesOf(search.AccountId);
}

/// Returns whether the clan matches the search.
bool MatchesSearch(const DetailedClanDto& clan, const WebServiceRequest& search, const Clans& clans,
                   const std::vector<Country>& countries) {
    // Both names are compared in lower case. An empty search text matches every clan, because find
    // then returns 0.
    const auto name = base::ToLower(search.Get<std::string>("searchedName"));
    const auto country = search.Get<std::string>("countryCode"), region = search.Get<std::string>("regionGroup");
    // The region is known only through the country. A clan whose country isn't in the list
    // therefore matches no particular region, but it still appears in searches without one.
    const auto clanCountry = std::ranges::find(countries, clan.CountryCode, &Country::Code);
    // The defaults 0 and INT32_MAX keep absent limits from excluding clans by size. "minTrophies"
    // is compared with the trophies that the clan demands of new members, not with those it has.
    return base::ToLower(clan.Name).find(name) != std::string::npos &&
           clan.MembersCount >= search.Get("minMembersCount", 0) &&
           clan.MembersCount <= search.Get("maxMembersCount", INT32_MAX) &&
           clan.MinTrophies >= search.Get("minTrophies", 0) && (country.empty() || clan.CountryCode == country) &&
           (region.empty() || (clanCountry != countries.end() && clanCountry->RegionGroup == region)) &&
           (CanJoin(clan, search, clans) || !search.Get("availableForPlayerToJoin", false));
}

/// Returns the clans that match a search: first those that the player can join immediately, then the others. In both
/// groups, the clan with the most trophies comes first.
BXList<DetailedClanDto> Search(const WebServiceRequest& search, const Clans& clans,
                               const std::vector<Country>& countries) {
    BXList<DetailedClanDto> found;
    // The detailed form is made before filtering, because the filter and the sorting read it
    // instead of the Clan.
    for (const Clan& clan : clans.All())
        if (const DetailedClanDto detailed = clans.Detailed(clan); MatchesSearch(detailed, search, clans, countries))
            found.Add(detailed);
    // Pairs compare their first part first and true is greater than false: (true, 100) comes
    // before (false, 5000). Clans with equal pairs keep their order from All().
    std::ranges::stable_sort(found, std::greater(), [&](const DetailedClanDto& clan) {
        return std::pair(CanJoin(clan, search, clans), clan.Trophies);
    });
    return found;
}

ClanStartPageDto StartPage(const Clans& clans, const Clan& clan) {
    return {clans.Detailed(clan), clans.DetailedMembers(clan)};
}

/// Returns the invitation for one account, in the format of the "by-account" requests.
Reply FindInvitation(int32_t account, const BXList<ClanInvitation>& invitations) {
    // Find returns a pointer, which is null if the account has no invitation in the list. That
    // case becomes a NotFound refusal.
    const auto* found = invitations.Find([&](auto& invitation) { return invitation.AccountId == account; });
    if (!found) throw Refusal(NotFound);
    return ClanInviteDto{found->Id, found->AccountId, found->Timestamp};
}
}

// The routes are used after this function has returned, so the lambdas capture the reference to
// the clans and the list of countries by value.
std::vector<WebRoute> ClanRoutes(base::Ref<Clans> clans, std::vector<Country> countries) {
    using Q = const WebServiceRequest&;
    // The number in place of "{0}", narrowed for clan and account IDs. Routes for IDs of
    // invitations and join requests pass PathNumbers[0] on without this cast.
    const auto number = [](Q q) { return static_cast<int32_t>(q.PathNumbers[0]); };
    const auto get = [=](Q q) { return clans->Get(number(q)); };
    const auto getOwnClan = [=](Q q) { return clans->GetOwn(q.AccountId); };
    const auto join = [=](Q q) {
        const auto request = q.Read<JoinToClanRequest>();
        // The status tells the client what happened: Created if the player is a member now,
        // Accepted if not. The clan is fetched after Join, so that the reply includes its effect.
        const bool isMember = clans->Join(q.AccountId, request);
        return Reply(clans->Get(request.ClanId).Info, isMember ? Created : Accepted);
    };
    // Some routes look alike but differ in whose data they use. "invites/by-account" searches the
    // invitations that the account in the path has received, while "current/invites/by-account"
    // searches those of the requester's own clan. Accepting and declining a join request share
    // AnswerRequest and differ only in the flag. The chat channel is the clan's ID added to
    // FirstClanChannel, so clan 7 gets FirstClanChannel + 7, and each clan ID has its own channel.
    return {
        {"GET", "/metagame/clans/configuration", [=](Q) { return clans->Configuration; }, WebRoute::Everybody},
        {"GET", "/metagame/clans", [=](Q q) { return Search(q, *clans, countries); }},
        {"POST", "/metagame/clans",
         [=](Q q) { return Reply(clans->Create(q.AccountId, q.Read<CreateClanRequest>()).Info, Created); }},

        {"GET", "/metagame/clans/{0}", [=](Q q) { return get(q).Info; }},
        {"GET", "/metagame/clans/{0}/detailed", [=](Q q) { return clans->Detailed(get(q)); }},
        {"GET", "/metagame/clans/{0}/members", [=](Q q) { return get(q).Members; }},
        {"GET", "/metagame/clans/{0}/members/detailed", [=](Q q) { return clans->DetailedMembers(get(q)); }},
        {"GET", "/metagame/clans/{0}/start", [=](Q q) { return StartPage(*clans, get(q)); }},

        {"GET", "/metagame/clans/current", [=](Q q) { return getOwnClan(q).Info; }},
        {"POST", "/metagame/clans/current", join},
        {"PATCH", "/metagame/clans/current", [=](Q q) { clans->Modify(q.AccountId, q.Read<ModifyClanRequest>()); }},
        {"DELETE", "/metagame/clans/current", [=](Q q) { clans->Leave(q.AccountId); }},
        {"GET", "/metagame/clans/current/start", [=](Q q) { return StartPage(*clans, getOwnClan(q)); }},
        {"GET", "/metagame/clans/current/chat",
         [=](Q q) { return ClanChatDto{Chats::FirstClanChannel + getOwnClan(q).Info.Id}; }},

        {"GET", "/metagame/clans/current/members/current", [=](Q q) { return *getOwnClan(q).Find(q.AccountId); }},
        {"PATCH", "/metagame/clans/current/members/{0}",
         [=](Q q) { clans->ChangeRank(q.AccountId, number(q), q.Read<ClanMemberModifyDto>().Rank); }},
        {"DELETE", "/metagame/clans/current/members/{0}", [=](Q q) { clans->Expel(q.AccountId, number(q)); }},
        {"POST", "/metagame/clans/current/members/leader",
         [=](Q q) { clans->ChangeLeader(q.AccountId, q.Read<ChangeLeaderRequest>().AccountId); }},

        {"GET", "/metagame/clans/invites", [=](Q q) { return clans->InvitationsTo(q.AccountId); }},
        {"GET", "/metagame/clans/invites/by-account/{0}",
         [=](Q q) { return FindInvitation(number(q), clans->InvitationsTo(number(q))); }},
        {"DELETE", "/metagame/clans/invites/{0}", [=](Q q) { clans->RemoveInvitation(q.AccountId, q.PathNumbers[0]); }},
        {"GET", "/metagame/clans/current/invites", [=](Q q) { return clans->OwnInvitations(q.AccountId); }},
        {"GET", "/metagame/clans/current/invites/by-account/{0}",
         [=](Q q) { return FindInvitation(number(q), getOwnClan(q).Invitations); }},
        {"POST", "/metagame/clans/current/invites",
         [=](Q q) { clans->Invite(q.AccountId, q.Read<InviteToClanRequest>().AccountId); }},

        {"GET", "/metagame/clans/current/join-requests/accepted/{0}",
         [=](Q q) { return clans->GetAnswer(q.AccountId, q.PathNumbers[0]); }},
        {"POST", "/metagame/clans/current/join-requests/accepted/{0}",
         [=](Q q) { clans->AnswerRequest(q.AccountId, q.PathNumbers[0], /*isAccepted*/ true); }},
        {"DELETE", "/metagame/clans/current/join-requests/{0}",
         [=](Q q) { clans->AnswerRequest(q.AccountId, q.PathNumbers[0], /*isAccepted*/ false); }},

        {"GET", "/metagame/clans/current/bank", [=](Q q) { return getOwnClan(q).Bank; }},
        {"POST", "/metagame/clans/current/bank/distributions",
         [=](Q q) { clans->Distribute(q.AccountId, q.Read<ClanBankTransactionDto>()); }},
    };
}

}
