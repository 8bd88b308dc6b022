#pragma once

#include "base/HttpMessage.h"
#include "servers/Refusal.h"
#include "servers/accounts/Accounts.h"

#include <map>

namespace GameServers {

/// Reads the parameters after the "?" of a URL, or from the body of a form.
std::map<std::string, std::string> ReadParameters(std::string_view text);

/// Returns a web page as the answer to a browser.
base::HttpResponse PageResponse(const std::string& page, int64_t code = Done);

/// Returns the language in which to show a page: `wanted`, which can be a name or a code, or that of the browser if
/// `wanted` is empty. `texts` has the texts in all languages, with the codes that browsers use.
template <class Texts>
std::string LanguageFor(const base::HttpRequest& request, const std::string& wanted,
                        const BXDictionary<std::string, Texts>& texts) {
    const std::string* const header = request.Headers.Find("Accept-Language");
    const std::string preferred = wanted.empty() && header ? *header : wanted;
    for (const auto& [language, languageTexts] : texts)
        if (language == wanted || preferred.starts_with(languageTexts.Code)) return language;
    return "english";
}

/// A request to the web service.
struct WebServiceRequest {
    int32_t AccountId = -1;           ///< the sender's account, or -1 if the sender isn't logged in
    std::vector<int64_t> PathNumbers; ///< the numbers in the path, where the pattern has "{0}" and so on
    std::map<std::string, std::string> Parameters;
    std::string Body;
    std::string Token; ///< the token that was sent, whoever has issued it

    /// Returns the body as a record. Throws a Refusal if it isn't one.
    template <class T> T Read() const;
    /// Returns a parameter, or `defaultValue` if it is missing.
    template <class T> T Get(const std::string& name, T defaultValue = {}) const {
        const auto found = Parameters.find(name);
        return found == Parameters.end() ? defaultValue : base::Json(found->second).Get<T>(defaultValue);
    }
};

struct Reply {
    Reply() = default;
    template <class T>
    Reply(const T& value, Status code = Done) : Json(base::ToJson(value, base::CompactJson)), Code(code) {}
    Reply(const base::Json& value, Status code = Done) : Json(value.ToString()), Code(code) {}
    std::string Json;
    Status Code = Done;
};

/// A kind of request and its handler: a function that takes the request and returns a Reply, a value that the reply
/// contains as JSON, or nothing.
struct WebRoute {
    enum Audience : uint8_t { Players, Everybody };

    /// An example of a path: "/metagame/clans/{0}/members".
    template <class F>
    WebRoute(std::string method, std::string path, F answer, Audience audience = Players)
        : Method(std::move(method)), Path(std::move(path)), AllowedAudience(audience),
          Answer([answer](const WebServiceRequest& request) {
              if constexpr (std::is_void_v<std::invoke_result_t<F, const WebServiceRequest&>>)
                  return answer(request), Reply();
              else
                  return Reply(answer(request));
          }) {}

    std::string Method, Path;
    Audience AllowedAudience; ///< Players have to send a token
    std::function<Reply(const WebServiceRequest&)> Answer;
};

/// Answers plain HTTP requests according to its tables of routes. Each request is a transaction of the store.
class WebService {
public:
    WebService(base::Ref<Accounts> accounts, std::vector<std::vector<WebRoute>> tables);

    /// Called by the Gateway. Runs Answer on the store's thread.
    Duskel::Async::Task<base::HttpResponse> operator()(const base::HttpRequest& request) const;
    /// Answers the request immediately. Must be called on the store's thread.
    base::HttpResponse Answer(const base::HttpRequest& request) const;

private:
    Reply HandleRequest(const base::HttpRequest& request) const;

    base::Ref<Accounts> m_accounts;
    std::shared_ptr<const std::vector<WebRoute>> m_routes;
};

template <class T> T WebServiceRequest::Read() const {
    try {
        T record;
        return std::move(base::Populate(record, Body));
    } catch (const base::Exception& error) {
        throw Refusal(BadRequest, error.Message());
    }
}

}
