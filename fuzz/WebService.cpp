/*
 * Turns the input into an HTTP request and lets a set of servers answer it. The servers are built
 * once and kept for later inputs. Registering the two players and filling their clan happens
 * before the transaction opens, so rolling back an input keeps this state.
 */
#include "servers/program/Servers.h"

// The input has "METHOD /path?query" in the first line, followed by the body. It is sent by the leader of a clan, and
// its effects are rolled back.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static const GameServers::Servers servers({.Content = "content", .Accounts = {.HashIterations = 1}});
    static const std::string token = [] {
        const auto leader = servers.Accounts->Register({.Name = "Ann", .Password = "secret"}).Info;
        const auto member = servers.Accounts->Register({.Name = "Bob", .Password = "secret"}).Info;
        const auto clan = servers.Clans->Create(leader.ID, {.Name = "Riders", .CountryCode = "gb"}).Info.Id;
        servers.Clans->Invite(leader.ID, member.ID);
        servers.Clans->Join(member.ID, {.ClanId = clan, .InviteId = servers.Clans->InvitationsTo(member.ID)[0].Id});
        servers.Clans->Deposit(leader.ID, 1000);
        return leader.Token;
    }();
    const std::string_view text = base::AsText({data, size});
    // A missing line break or space gives npos, which is clamped. For "GET /a\nx", methodEnd is 3
    // and lineEnd is 6, so the URL is "/a" and the body "x".
    const size_t lineEnd = std::min(text.find('\n'), text.size()), methodEnd = std::min(text.find(' '), lineEnd);
    base::HttpRequest request{.Method = std::string(text.substr(0, methodEnd))};
    request.Url = text.substr(std::min(methodEnd + 1, lineEnd), lineEnd - std::min(methodEnd + 1, lineEnd));
    request.Body = base::ToBytes(base::AsBytes(text.substr(std::min(lineEnd + 1, size))));
    request.Headers.Add("Authorization", "Bearer " + token);
    const GameServers::Store::StoreTransaction transaction(*servers.Store);
    servers.Web.Answer(request);
    return 0;
}
