/*
 * Answers HTTP requests with the first route whose method and path match. A call to the service
 * runs Answer on the store's thread, where HandleRequest identifies the sender, applies the rate
 * limit and calls the route's function. Answer then commits what the function has changed, or
 * turns a Refusal into a response with its code. The parameters of the URL are split and decoded
 * only once a route has been found and the sender is accepted.
 */
#include "servers/sites/WebService.h"

#include "base/Text.h"
#include "servers/Gateway.h"

#include <charconv>

namespace GameServers {

namespace {
/// Decodes "+" and codes such as "%20" in a URL.
std::string Decoded(std::string_view text) {
    std::string decoded;
    for (size_t i = 0; i < text.size(); ++i) {
        uint8_t byte = 0;
        const std::string_view digits = text.substr(i + 1, 2);
        // Only a "%" with two hex digits after it is a code. Anything else is kept: "%20" becomes
        // a space, but "100%" and "%zz" stay as they are.
        if (text[i] == '%' && digits.size() == 2 &&
            std::from_chars(digits.data(), digits.data() + 2, byte, 16).ptr == digits.data() + 2) {
            decoded += static_cast<char>(byte);
            i += 2;
        } else
            decoded += text[i] == '+' ? ' ' : text[i];
    }
    return decoded;
}

std::vector<std::string_view> SplitPath(std::string_view path) {
    // Without the empty parts, "/a//b/" has the same segments as "a/b".
    return base::Split(path, "/", base::EmptyParts::Remove);
}

/// Returns the numbers in the path, or nullopt if the path doesn't match.
std::optional<std::vector<int64_t>> Match(const WebRoute& route, const std::vector<std::string_view>& segments) {
    std::vector<int64_t> numbers;
    const std::vector<std::string_view> pattern = SplitPath(route.Path);
    if (pattern.size() != segments.size()) return {};
    for (size_t i = 0; i < segments.size(); ++i) {
        if (pattern[i] == segments[i]) continue;
        // A placeholder only accepts an integer: "/clans/{0}" matches "/clans/17" and yields 17,
        // but doesn't match "/clans/x". The numbers are returned in the order of the path,
        // whatever is written between the braces.
        const auto number = pattern[i].starts_with('{') ? base::TryParse<int64_t>(segments[i]) : std::nullopt;
        if (!number) return {};
        numbers.push_back(*number);
    }
    return numbers;
}
}

std::map<std::string, std::string> ReadParameters(std::string_view query) {
    std::map<std::string, std::string> parameters;
    for (const std::string_view part : base::Split(query, "&", base::EmptyParts::Remove)) {
        // Without "=", the whole part is the name and the value is empty. Decoding comes after
        // splitting, so "%26" can stand for "&" in a value. If a name is repeated, the last value
        // wins.
        const size_t equals = std::min(part.find('='), part.size());
        parameters[Decoded(part.substr(0, equals))] = Decoded(part.substr(std::min(equals + 1, part.size())));
    }
    return parameters;
}

base::HttpResponse PageResponse(const std::string& page, int64_t code) {
    base::HttpResponse response{.Code = code, .Body = base::ToBytes(base::AsBytes(page))};
    response.Headers.Add("Content-Type", "text/html; charset=utf-8");
    return response;
}

WebService::WebService(base::Ref<Accounts> accounts, std::vector<std::vector<WebRoute>> tables)
    : m_accounts(std::move(accounts)) {
    std::vector<WebRoute> all;
    // Keeps the order of the tables, since HandleRequest takes the first match.
    for (auto& table : tables) std::ranges::move(table, std::back_inserter(all));
    m_routes = std::make_shared<const std::vector<WebRoute>>(std::move(all));
}

Duskel::Async::Task<base::HttpResponse> WebService::operator()(const base::HttpRequest& request) const {
    // Captures copies, because the function may run after this call has returned. The copies of
    // the service share one table of routes.
    return m_accounts->Store->RunTransactionAsync([service = *this, request] { return service.Answer(request); });
}

Reply WebService::HandleRequest(const base::HttpRequest& request) const {
    const std::string_view url = request.Url;
    // "/a?b=1" has the path "/a" and the parameters "b=1". Without "?", end is the size of the
    // URL, and end + 1 has to be limited below, or substr would throw.
    const size_t end = std::min(url.find('?'), url.size());
    const std::vector<std::string_view> segments = SplitPath(url.substr(0, end));
    for (const WebRoute& route : *m_routes) {
        auto numbers = route.Method == request.Method ? Match(route, segments) : std::nullopt;
        if (!numbers) continue;
        std::string token = BearerTokenOf(request);
        const std::optional<int32_t> account = m_accounts->FindByToken(token);
        if (!account && route.AllowedAudience == WebRoute::Players) throw Refusal(Status::Unauthorized);
        // This also applies to routes for everybody if the token belongs to an account.
        if (account && !m_accounts->GetRateLimit(*account)->TryConsume()) throw Refusal(Status::TooManyRequests);
        return route.Answer({.AccountId = account.value_or(-1),
                             .PathNumbers = *std::move(numbers),
                             .Parameters = ReadParameters(url.substr(std::min(end + 1, url.size()))),
                             .Body = std::string(base::AsText(request.Body)),
                             .Token = std::move(token)});
    }
    throw Refusal(Status::NotFound);
}

base::HttpResponse WebService::Answer(const base::HttpRequest& request) const {
    try {
        Store::StoreTransaction transaction(*m_accounts->Store); // rolled back if the request is refused
        const Reply reply = HandleRequest(request);
        transaction.Commit();
        m_accounts->Store->Save(); // for callers other than operator(), which saves by itself
        return {.Code = reply.Code, .Body = base::ToBytes(base::AsBytes(reply.Json))};
    } catch (const Refusal& refusal) {
        base::HttpResponse response{.Code = refusal.Code, .Body = base::ToBytes(base::AsBytes(refusal.Message()))};
        // Repeats the reason in a header, because clients can't read the body after a DELETE.
        if (refusal.Code == Status::Unprocessable) response.Headers.Add("X-Body-Copy", refusal.Message());
        return response;
    }
}

}
