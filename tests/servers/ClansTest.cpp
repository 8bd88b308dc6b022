/*
 * Tests the rules of clans with the requests that players send: who may join, invite, promote,
 * remove and lead, what happens to the gold, and how searches and rankings are sorted. Each test
 * gets its own servers and three new accounts from the fixture. Requests are passed straight to
 * the web service, and answers come back as text with the status code in front, so one comparison
 * covers both. For bots, deposits and news, tests call the clans directly. Tests about waiting
 * times also move a manual clock, and must renew tokens afterwards.
 */
#include "base/ManualClock.h"
#include "servers/program/Servers.h"

#include <gmock/gmock.h>

namespace GameServers {
namespace {

using namespace ClanRecords;
using testing::HasSubstr;
using testing::StartsWith;

/// Players who use the web service, without a network.
struct ClansTest : testing::Test {
    struct Player {
        int32_t Id;
        std::string Token;
    };
    Player AddPlayer(const std::string& name) {
        const auto login = AllServers.Accounts->Register({.Name = name, .Password = "secret"});
        return {login.Info.ID, login.Info.Token};
    }

    /// Returns the status code and the text of the answer, such as "200 {...}" or "422 ClanIsFull".
    std::string SendRequest(const Player& player, const std::string& method, const std::string& path,
                            const std::string& body = "") {
        base::HttpRequest request{.Method = method, .Url = path, .Body = base::ToBytes(base::AsBytes(body))};
        request.Headers.Add("Authorization", "Bearer " + player.Token);
        const base::HttpResponse answer = AllServers.Web.Answer(request);
        // The space is there even if the text is empty: "200 " is a success without content.
        // Callers that parse the text skip the code and the space with substr(4).
        return std::to_string(answer.Code) + " " + std::string(answer.Text());
    }
    // The path follows the slash directly. An empty one addresses the list of clans, where new
    // clans are posted, and one that starts with "?" searches it.
    std::string SendClanRequest(const Player& player, const std::string& method, const std::string& path,
                                const std::string& body = "") {
        return SendRequest(player, method, "/metagame/clans/" + path, body);
    }
    void JoinClan(const Player& player, int32_t clan) {
        EXPECT_THAT(SendClanRequest(player, "POST", "current", "{\"ClanId\": " + std::to_string(clan) + "}"),
                    StartsWith("201"));
    }
    // The raw string ends with the opening quote of the policy, and the last literal closes it.
    // The returned ID is the one that the server gave to the clan.
    int32_t CreateClan(const Player& leader, const std::string& policy = "Open") {
        const std::string answer = SendClanRequest(leader, "POST", "",
                                                   R"({"Name": "Wave Riders", "EmblemGuid":
            "00000001-0000-0000-0000-000000000000", "WelcomeMessage": "Hi", "CountryCode": "gb", "InvitePolicy": ")" +
                                                       policy + "\"}");
        EXPECT_THAT(answer, StartsWith("201"));
        return base::FromJson<ClanDto>(answer.substr(4)).Id;
    }
    std::string ChangeRank(const Player& by, const Player& target, const std::string& rank) {
        return SendClanRequest(by, "PATCH", "current/members/" + std::to_string(target.Id),
                               "{\"Rank\": \"" + rank + "\"}");
    }

    // Must be declared before the players, because members are initialized in this order and
    // AddPlayer registers them with these servers. A single hash iteration keeps the registrations
    // fast.
    Servers AllServers{{.Content = "content", .Accounts = {.HashIterations = 1}}};
    const Player Ann = AddPlayer("Ann"), Bob = AddPlayer("Bob"), Cid = AddPlayer("Cid");
};

TEST_F(ClansTest, PlayersSeeTheirOwnClan) {
    EXPECT_THAT(SendRequest({}, "GET", "/metagame/clans/configuration"), StartsWith("200 {\"CreateClanCost\":500"));
    EXPECT_THAT(SendClanRequest(Ann, "GET", "current"), StartsWith("404"));
    JoinClan(Ann, 1);
    EXPECT_THAT(SendClanRequest(Ann, "GET", "current"), HasSubstr("Hearth and Axe"));
    EXPECT_THAT(SendClanRequest(Ann, "GET", "current/chat"), "200 {\"ChannelId\":100001}");
    EXPECT_THAT(SendClanRequest({}, "GET", "current"), "401 ");
    EXPECT_THAT(SendClanRequest(Ann, "GET", "current/nothing"), "404 ");
}

TEST_F(ClansTest, RanksDecideWhatMembersCanDo) {
    const int32_t clan = CreateClan(Ann);
    JoinClan(Bob, clan);
    JoinClan(Cid, clan);
    const std::string bob = std::to_string(Bob.Id), cid = std::to_string(Cid.Id);
    // Bob is still a plain member, so both attempts fail because of his own rank (403). The 422
    // below are different: there the player may change ranks, but not to this one.
    EXPECT_THAT(ChangeRank(Bob, Cid, "Recruiter"), StartsWith("403"));
    EXPECT_THAT(SendClanRequest(Bob, "DELETE", "current/members/" + cid), StartsWith("403"));
    // Not even the leader can give this rank like the others. It has to be handed over with
    // "members/leader", as further below.
    EXPECT_EQ(ChangeRank(Ann, Bob, "Leader"), "422 RankIsOutOfRange");
    EXPECT_EQ(ChangeRank(Ann, Bob, "CoLeader"), "200 ");
    // A co-leader can't give his own rank to others, nor change the rank of a player above him.
    EXPECT_EQ(ChangeRank(Bob, Cid, "CoLeader"), "422 RankIsOutOfRange");
    EXPECT_THAT(ChangeRank(Bob, Ann, "Member"), StartsWith("403"));
    EXPECT_EQ(SendClanRequest(Bob, "DELETE", "current/members/" + cid), "200 ");
    EXPECT_THAT(SendClanRequest(Bob, "DELETE", "current/members/" + cid), StartsWith("404"));
    // Co-leaders may edit the welcome message, but not the name.
    EXPECT_THAT(SendClanRequest(Bob, "PATCH", "current", R"({"Name": "Bobs"})"), StartsWith("403"));
    EXPECT_EQ(SendClanRequest(Bob, "PATCH", "current", R"({"WelcomeMessage": "Hello"})"), "200 ");
    EXPECT_THAT(SendClanRequest(Ann, "PATCH", "current", R"({"Name": " x"})"),
                StartsWith("400 {\"Errors\":[\"The name "));

    // "DELETE current" leaves the clan. Leaders must hand it over first, unless they are alone in it.
    EXPECT_EQ(SendClanRequest(Ann, "DELETE", "current"), "422 ClanIsNotEmpty");
    EXPECT_EQ(SendClanRequest(Ann, "POST", "current/members/leader", "{\"AccountId\": " + bob + "}"), "200 ");
    EXPECT_EQ(SendClanRequest(Ann, "DELETE", "current"), "200 ");
    // Bob is the leader now, but also the last member, so he can go without a successor.
    EXPECT_EQ(SendClanRequest(Bob, "DELETE", "current"), "200 ");
    EXPECT_THAT(SendClanRequest(Bob, "GET", std::to_string(clan)), StartsWith("404")); // the last member has left
}

TEST_F(ClansTest, MisleadingAndOverlongTextsAreRejected) {
    CreateClan(Ann);
    EXPECT_THAT(SendClanRequest(Ann, "PATCH", "current", R"({"WelcomeMessage": "Hail,\nfriends!"})"),
                StartsWith("200"));
    // The raw strings keep the backslashes, so it's the JSON parser that turns the codes into
    // characters. Among them are a zero-width space, Hangul fillers that look blank, a mark that
    // reverses the text, the name of an existing clan in other case, a no-break space, two spaces
    // in a row, and accents without a letter. The surrogates D834 DD73 stand for U+1D173, an
    // invisible musical control: 10000 + 34 * 400 + 173, in hexadecimal. The last text is simply
    // too long.
    for (const std::string& change : std::vector<std::string>{
             R"("Name": "Wave\u200BRiders")", R"("Name": "Wave\nRiders")", R"("Name": "\u3164\u3164\u3164")",
             R"("Name": "\u202EsrediR")", R"("Name": "Hearth AND axe")", R"("Name": "Wave\u00A0Riders")",
             R"("Name": "Wave  Riders")", R"("Name": "\uD834\uDD73\uD834\uDD73\uD834\uDD73")",
             R"("Name": "\u0301\u0301\u0301")", R"("WelcomeMessage": ")" + std::string(5000, 'x') + "\""})
        EXPECT_THAT(SendClanRequest(Ann, "PATCH", "current", "{" + change + "}"), StartsWith("400"))
            << change.substr(0, 40);
}

TEST_F(ClansTest, AreNeverWithoutALeaderForLong) {
    base::ManualClock clock;
    Player leader = AddPlayer("Eve"), successor = AddPlayer("Fay");
    const int32_t clan = CreateClan(leader);
    JoinClan(successor, clan);
    const auto bots = AllServers.Players->Bots();
    const auto bot = std::ranges::find_if(
        bots, [this](const auto& card) { return !AllServers.Clans->FindByMember(card.AccountId); });
    ASSERT_NE(bot, bots.end());
    AllServers.Clans->Join(bot->AccountId, {.ClanId = clan});
    // The bot has the highest rank after the leader, but bots never become leaders: the clan's gold belongs to players.
    AllServers.Clans->ChangeRank(leader.Id, bot->AccountId, ClanRankType::CoLeader);
    EXPECT_THROW(AllServers.Clans->ChangeLeader(leader.Id, bot->AccountId), Refusal);
    std::vector<std::string> news;
    // Subscribed after the bot has joined and been promoted, so news of that isn't in the list.
    // What is recorded is the type of the object behind the reference, because the checks below
    // look for names of classes.
    AllServers.Clans->EventNews +=
        [&](const GameServers::Clan&, const auto& what) { news.push_back(base::TypeName(typeid(*what))); };
    const auto openClanScreen = [this](Player& player) {
        player.Token = AllServers.Accounts->Renew(player.Id).Info.Token;
        EXPECT_THAT(SendClanRequest(player, "GET", "current/start"), StartsWith("200"));
    };
    const auto getRank = [&](const Player& player) { return AllServers.Clans->Get(clan).Find(player.Id)->Rank; };
    for (const auto wrongBy : {std::chrono::days(22), -std::chrono::days(22)}) { // the clock is wrong for one visit
        // First 22 days ahead, then back to the true date. The leader seems to have been away for
        // more than 21 days, but a single visit brings no more than a warning.
        clock.ShiftDate(wrongBy);
        openClanScreen(successor);
        EXPECT_EQ(getRank(leader), ClanRankType::Leader);
    }
    EXPECT_THAT(std::exchange(news, {}), testing::ElementsAre(HasSubstr("ClanLeaderWasNotActive")));

    // The days before each visit. The leader visits the clan once, after 0 days; all other visits are the successor's.
    // The clan is warned when the leader has been away for 14 days, and gets another leader after 21.
    for (const int days : {15, 2, 0, 13, 2, 2, 5}) {
        clock.Advance(std::chrono::days(days));
        openClanScreen(days == 0 ? leader : successor);
    }
    // Counted from the start, the successor comes on day 15 (first warning) and 17 (already
    // warned). The leader comes on day 17 too, so the absence begins again: 13 days on day 30 are
    // too few, 15 on day 32 bring the second warning, 17 on day 34 bring nothing new, and 22 on
    // day 39 cost the rank.
    EXPECT_THAT(news, testing::ElementsAre(HasSubstr("ClanLeaderWasNotActive"), HasSubstr("ClanLeaderWasNotActive"),
                                           HasSubstr("AfterInactivity")));
    EXPECT_EQ(getRank(successor), ClanRankType::Leader);

    // Now only a bot stays with the new leader.
    EXPECT_EQ(SendClanRequest(successor, "DELETE", "current"), "422 ClanIsNotEmpty");
    // The former leader has lost the rank but not the membership, and is the one who still kept
    // the successor from leaving.
    AllServers.Clans->Leave(leader.Id);
    // A bot doesn't count as somebody to hand the clan over to. The clan ends with its last
    // player, and the bot is free again.
    EXPECT_EQ(SendClanRequest(successor, "DELETE", "current"), "200 ");
    EXPECT_THAT(SendClanRequest(successor, "GET", std::to_string(clan)), StartsWith("404"));
    EXPECT_FALSE(AllServers.Clans->FindByMember(bot->AccountId));

    // Tokens last for an hour, and the clock has been moved by weeks.
    const Player visitor{Ann.Id, AllServers.Accounts->Renew(Ann.Id).Info.Token};
    JoinClan(visitor, 1); // a clan of bots, whose leader never counts as away
    EXPECT_THAT(SendClanRequest(visitor, "GET", "current"), StartsWith("200"));
    EXPECT_THAT(SendClanRequest(visitor, "GET", "1/members"),
                HasSubstr("{\"AccountId\":1003,\"ClanId\":1,\"Rank\":\"Leader\"}"));
}

TEST_F(ClansTest, ClansDecideWhoCanJoin) {
    const int32_t clan = CreateClan(Ann, "UseJoinRequests");
    const std::string joinRequest = "{\"ClanId\": " + std::to_string(clan) + ", \"Message\": \"Please\"}";
    std::vector<int64_t> requests;
    AllServers.Clans->EventNews +=
        [&](const GameServers::Clan&, const base::Ref<ZR::MetagameService::Chats::ChatMediaContentDto>& news) {
            // News of other kinds gives null here and is skipped. The IDs are kept in the order of
            // the requests. Refused requests must not add to them, or at(1) wouldn't be Cid's.
            if (const auto request = base::As<ZR::MetagameService::Chats::ClanJoinRequest>(news))
                requests.push_back(request->JoinRequestId);
        };

    // Bob and Cid ask to join. Ann accepts Bob, and declines Cid.
    EXPECT_THAT(SendClanRequest(Bob, "POST", "current", joinRequest), StartsWith("202"));
    EXPECT_EQ(SendClanRequest(Bob, "POST", "current", joinRequest), "422 JoinRequestUnanswered");
    EXPECT_THAT(SendClanRequest(Cid, "POST", "current", joinRequest), StartsWith("202"));
    const std::string bobs = std::to_string(requests.at(0)), cids = std::to_string(requests.at(1));
    // An empty 404 means that nobody has decided yet. After a decision, the same path tells what
    // it was, as for Cid below.
    EXPECT_EQ(SendClanRequest(Ann, "GET", "current/join-requests/accepted/" + bobs), "404 ");
    EXPECT_EQ(SendClanRequest(Ann, "POST", "current/join-requests/accepted/" + bobs), "200 ");
    EXPECT_EQ(SendClanRequest(Ann, "DELETE", "current/join-requests/" + cids), "200 ");
    EXPECT_EQ(SendClanRequest(Ann, "DELETE", "current/join-requests/" + cids), "422 InviteIsNotFound");
    EXPECT_THAT(SendClanRequest(Ann, "GET", "current/join-requests/accepted/" + cids),
                StartsWith("200 {\"Accepted\":false"));
    EXPECT_THAT(SendClanRequest(Bob, "GET", "current/members/current"), HasSubstr("\"Rank\":\"Member\""));
    EXPECT_EQ(SendClanRequest(Cid, "POST", "current", joinRequest), "422 NeedWait");

    // Ann invites Cid after all.
    const std::string cid = "{\"AccountId\": " + std::to_string(Cid.Id) + "}";
    EXPECT_THAT(SendClanRequest(Bob, "POST", "current/invites", cid), StartsWith("403"));
    EXPECT_EQ(SendClanRequest(Ann, "GET", "current/invites/by-account/" + std::to_string(Cid.Id)),
              "404 "); // an empty answer means that Cid isn't invited
    EXPECT_EQ(SendClanRequest(Ann, "POST", "current/invites", cid), "200 ");
    EXPECT_EQ(SendClanRequest(Ann, "POST", "current/invites", cid), "422 InviteAlreadyExists");
    const auto invitations = base::FromJson<BXList<ClanInvitation>>(SendClanRequest(Cid, "GET", "invites").substr(4));
    ASSERT_EQ(invitations.size(), 1);
    EXPECT_EQ(invitations[0].Clan.Name, "Wave Riders");
    const std::string accept =
        "{\"ClanId\": " + std::to_string(clan) + ", \"InviteId\": " + std::to_string(invitations[0].Id) + "}";
    EXPECT_EQ(SendClanRequest(AddPlayer("Dan"), "POST", "current", accept),
              "422 InviteIsNotFound"); // it belongs to another player
    EXPECT_THAT(SendClanRequest(Cid, "POST", "current", accept), StartsWith("201"));
    EXPECT_EQ(SendClanRequest(Cid, "GET", "invites"), "200 []");

    // Bob leaves, and asks to join again.
    EXPECT_EQ(SendClanRequest(Bob, "DELETE", "current"), "200 ");
    for (const char* rule :
         {"former members can ask again", "former members can ask even if they were just declined"}) {
        EXPECT_THAT(SendClanRequest(Bob, "POST", "current", joinRequest), StartsWith("202")) << rule;
        // The latest news is about the request just sent, so back() is its ID. Declining it
        // prepares the second round: Cid had to wait after that, but a former member doesn't.
        EXPECT_EQ(SendClanRequest(Ann, "DELETE", "current/join-requests/" + std::to_string(requests.back())), "200 ");
    }
}

TEST_F(ClansTest, UnansweredRequestsCanBeRepeatedAfterADay) {
    base::ManualClock clock;
    const Player leader = AddPlayer("Eve");
    Player applicant = AddPlayer("Fay");
    const std::string joinRequest = "{\"ClanId\": " + std::to_string(CreateClan(leader, "UseJoinRequests")) + "}";
    // 25 hours are just over a day, so the request of the previous round no longer stands in the
    // way and a new one gets 202. Within a round, the second is refused.
    for (int day = 0; day < 3; ++day, clock.Advance(std::chrono::hours(25))) {
        applicant.Token = AllServers.Accounts->Renew(applicant.Id).Info.Token;
        EXPECT_THAT(SendClanRequest(applicant, "POST", "current", joinRequest), StartsWith("202"));
        EXPECT_EQ(SendClanRequest(applicant, "POST", "current", joinRequest), "422 JoinRequestUnanswered");
    }
}

TEST_F(ClansTest, InvitationsEndWithTheRightToInvite) {
    const int32_t clan = CreateClan(Ann, "Closed");
    const auto invite = [&](const Player& by, const Player& target) {
        return SendClanRequest(by, "POST", "current/invites", "{\"AccountId\": " + std::to_string(target.Id) + "}");
    };
    // Takes the first invitation of the list. Without one it returns a text of its own, which
    // can't be confused with an answer of the server, since those start with a code.
    const auto acceptInvitation = [&](const Player& invited) {
        const auto invitations =
            base::FromJson<BXList<ClanInvitation>>(SendClanRequest(invited, "GET", "invites").substr(4));
        if (invitations.empty()) return std::string("isn't invited");
        return SendClanRequest(invited, "POST", "current",
                               "{\"ClanId\": " + std::to_string(clan) +
                                   ", \"InviteId\": " + std::to_string(invitations[0].Id) + "}");
    };
    // Cid blocks Ann, not the clan: Bob's invitations get through later on.
    AllServers.Accounts->Change(Cid.Id, [&](Account& cid) { cid.Player.BlackListedAccountIds = {Ann.Id}; });
    EXPECT_EQ(invite(Ann, Cid), "422 Blocked");
    EXPECT_EQ(invite(Ann, Bob), "200 ");
    EXPECT_THAT(acceptInvitation(Bob), StartsWith("201"));
    EXPECT_EQ(ChangeRank(Ann, Bob, "Recruiter"), "200 ");
    EXPECT_EQ(invite(Bob, Cid), "200 ");
    // Inviting takes a rank. When Bob loses it, the invitation that he has sent ends too.
    EXPECT_EQ(ChangeRank(Ann, Bob, "Member"), "200 ");
    EXPECT_EQ(acceptInvitation(Cid), "isn't invited");
    EXPECT_EQ(ChangeRank(Ann, Bob, "Recruiter"), "200 ");
    // Had the first invitation come back with the rank, this would be refused with
    // InviteAlreadyExists.
    EXPECT_EQ(invite(Bob, Cid), "200 ");
    EXPECT_EQ(SendClanRequest(Bob, "DELETE", "current"), "200 "); // Bob leaves the clan
    EXPECT_EQ(acceptInvitation(Cid), "isn't invited");
}

TEST_F(ClansTest, GoldOfTheClanIsGivenOnce) {
    JoinClan(Bob, CreateClan(Ann));
    std::map<int32_t, int32_t> gold{{Ann.Id, 300}};
    // Replaces the players' purses with the map, and returns false if the gold would drop below
    // zero. The first deposit leaves 300 - 200 = 100; the second would leave -100, so it has to be
    // refused.
    AllServers.Clans->ChangeResource = [&](int32_t account, ResourceType, int32_t count) {
        if (gold[account] + count < 0) return false;
        gold[account] += count;
        return true;
    };
    AllServers.Clans->Deposit(Ann.Id, 200);
    EXPECT_THROW(AllServers.Clans->Deposit(Ann.Id, 200), Refusal);
    const std::string gift = "{\"Transfers\": {\"" + std::to_string(Bob.Id) + "\": 150}}";
    EXPECT_THAT(SendClanRequest(Bob, "POST", "current/bank/distributions", gift), StartsWith("403"));
    EXPECT_EQ(SendClanRequest(Ann, "POST", "current/bank/distributions", gift), "200 ");
    EXPECT_THAT(SendClanRequest(Ann, "POST", "current/bank/distributions", gift), StartsWith("400")); // 50 are left
    // Nothing is lost or doubled: 100 + 150 + 50 in the bank are the 300 from the start. The map
    // is sorted by ID, so this order relies on Ann having registered before Bob.
    EXPECT_THAT(gold, testing::ElementsAre(testing::Pair(Ann.Id, 100), testing::Pair(Bob.Id, 150)));
    EXPECT_THAT(SendClanRequest(Bob, "GET", "current/bank"), HasSubstr("\"Balance\":50"));
}

TEST_F(ClansTest, SearchesAndRankingsPutTheBestFirst) {
    // Searches return clans with the name on top, while rankings keep it inside ClanDetailedData.
    // The names are joined in the order of the answer, so one comparison checks both content and
    // order.
    const auto getNames = [&](const std::string& path) {
        std::string names;
        const base::Json answer = base::Json::Parse(SendRequest(Ann, "GET", path).substr(4));
        for (const base::Json& clan : answer.Items())
            names += (clan["Name"].IsNull() ? clan["ClanDetailedData"] : clan)["Name"].Get<std::string>() + ", ";
        return names;
    };
    EXPECT_EQ(getNames("/metagame/clans/?searchedName=&minMembersCount=1&availableForPlayerToJoin=False"),
              "Hearth and Axe, Ravenfell Guard, Winter Oars, "); // the first clan would accept her immediately
    EXPECT_EQ(getNames("/metagame/ratings/seasons/clans-leaderboard?current=True&isGlobal=True"),
              "Ravenfell Guard, Winter Oars, Hearth and Axe, ");
    EXPECT_EQ(getNames("/metagame/clans/?searchedName=winter%20o"), "Winter Oars, ");
    EXPECT_EQ(getNames("/metagame/clans/?availableForPlayerToJoin=True"), "Hearth and Axe, ");
    EXPECT_EQ(getNames("/metagame/clans/?countryCode=se"), "Ravenfell Guard, ");
    EXPECT_EQ(getNames("/metagame/ratings/seasons/clans-leaderboard?current=False&isGlobal=False"), "Hearth and Axe, ");

    // Other data for the clan screens.
    EXPECT_THAT(SendRequest(Ann, "GET", "/metagame/countries/current"), HasSubstr("\"Code\":\"gb\""));
    EXPECT_EQ(SendRequest(Ann, "GET", "/metagame/player/1001"), "200 {\"VillageLevel\":9}");
    EXPECT_EQ(SendRequest(Ann, "GET", "/metagame/sessions/is-online/" + std::to_string(Bob.Id)),
              "200 {\"IsOnline\":false}");
}

TEST_F(ClansTest, NewClansWereNotRankedLastSeason) {
    CreateClan(Ann);
    // CreateClan always uses the same name, but names must be unique.
    EXPECT_EQ(SendClanRequest(Ann, "PATCH", "current", R"({"Name": "Sea Wolves"})"), "200 ");
    CreateClan(Bob);
    const auto getRanking = [&](const std::string& isCurrent) {
        const std::string path = "/metagame/ratings/seasons/clans-leaderboard?isGlobal=True&current=" + isCurrent;
        return base::FromJson<BXList<ClanLeaderboardData>>(SendRequest(Ann, "GET", path).substr(4));
    };
    // The ranking has the three clans that exist from the start, and after them the two new ones,
    // at 3 and 4. Those have no position from last season, so their previous position equals the
    // current one.
    const auto clans = getRanking("True");
    ASSERT_EQ(clans.Count(), 5);
    for (const int32_t index : {3, 4})
        EXPECT_EQ(clans[index].PreviousPosition, clans[index].Position) << "they have neither risen nor fallen";
    EXPECT_EQ(getRanking("False").Count(), 3);
}

TEST_F(ClansTest, ASearchKeepsAnInvalidPercentCode) {
    CreateClan(Ann);
    EXPECT_EQ(SendClanRequest(Ann, "PATCH", "current", R"({"Name": "100%Axes"})"), "200 ");
    // %25 is the code of the percent sign itself. In %Ax, A is a hexadecimal digit but x isn't, so
    // the sign stays as it is, and both searches look for the same name.
    for (const char* name : {"100%25Axes", "100%Axes"}) // %Ax isn't a code
        EXPECT_THAT(SendClanRequest(Ann, "GET", std::string("?searchedName=") + name), HasSubstr("100%Axes")) << name;
}

}
}
