/*
 * Builds the HTTP routes of the simulated sign-in and push services. Each public function captures
 * a shared service object in lambdas and returns rows that pair a verb and a path with a handler.
 * A token route turns a sign-in code into an access token; later calls bring that token,
 * FindByToken resolves it to its owner, and an entry of a method table computes the JSON. The code
 * around a table checks the token and shapes the errors, so the entries can rely on an owner of
 * the right kind. The state lives in the captured objects, apart from Apple's signing key, which
 * is static.
 */
#include "base/Clock.h"
#include "core/utils/SignedToken.h"
#include "servers/accounts/PushSender.h"
#include "servers/accounts/SimulatedNetworks.h"
#include "servers/sites/WebRoutes.h"

// The API methods of the simulated services, with the names that the real ones use.

namespace GameServers {

using base::Json;
using ZR_MultiplayerCore::AuthorizeType;
using Q = const WebServiceRequest&;
using enum AuthorizeType;

// The status is a parameter because the services differ: Facebook's refusals use BadRequest, while
// VK's methods put the error into a reply with status Done.
static Reply Refuse(Json::Object reason, Status code) {
    return {Json(Json::Object{{"error", std::move(reason)}}), code};
}

static std::string Get(Q q, const std::string& name) { return q.Get<std::string>(name); }

/// Adds fields to the answer that the game gets in exchange for a code. OAuth 2 defines the basic ones; some services
/// have more.
using Addition = std::function<void(const SimulatedNetworks::TokenOwner& user, Json& answer)>;
// Facebook, VK and Apple share this exchange, and only the path prefix and the optional addition
// differ. The handler captures by value, since the route is used after this function has returned.
static WebRoute MakeTokenRoute(const base::Ref<SimulatedNetworks>& networks, AuthorizeType service,
                               const Addition& add = {}) {
    const auto issueToken = [=](Q q) -> Reply {
        auto form = ReadParameters(q.Body);
        // ExchangeCode is called only if both the grant type and the game's id match. A mismatch
        // leaves the token empty, just as a refused code does, so the game sees the same
        // invalid_grant in both cases.
        const bool isGame =
            form["grant_type"] == "authorization_code" && form["client_id"] == networks->Service(service).AppId;
        const std::string token =
            isGame ? networks->ExchangeCode(service, form["code"], form["redirect_uri"], form["code_verifier"]) : "";
        if (token.empty()) return {Json(Json::Object{{"error", "invalid_grant"}}), BadRequest};
        Json answer = Json::Object{
            {"access_token", token}, {"token_type", "bearer"}, {"expires_in", SimulatedNetworks::TokenLife.count()}};
        // An empty std::function would throw when called, and Facebook and VK pass none. The owner
        // is looked up with value() because the token has just been issued; a missing owner would
        // throw here.
        if (add) add(networks->FindByToken(service, token).value(), answer);
        return answer;
    };
    return {"POST", SimulatedNetworks::PathOf(service) + "/token", issueToken, WebRoute::Everybody};
}

/// Returns the token from the header or, for requests of the game's servers, from the parameters.
static std::string TokenOf(Q q) { return q.Token.empty() ? Get(q, "access_token") : q.Token; }

/// An API method that can be called with a token of the service.
struct Method {
    // The end of the path. Facebook's names begin with a slash, so "/me" becomes "/graph/me" after
    // the service's prefix; VK's names don't, because VKRoutes adds "/method/" itself.
    const char* Name;
    // A plain function pointer, so the lambdas in the tables can't capture anything and get the
    // networks as an argument. Methods that read user.Person depend on the routes having checked
    // that it is set.
    Json (*Answer)(const SimulatedNetworks& networks, Q q, const SimulatedNetworks::TokenOwner& user);
};

// ---- Facebook

static constexpr Method FacebookMethods[] = {
    {"/app",
     [](auto& networks, Q, auto&) -> Json {
         return Json::Object{{"id", networks.Service(Facebook).AppId}, {"name", "Rimehold"}};
     }},
    {"/me",
     [](auto& networks, Q, auto& user) -> Json {
         const SimulatedUser& me = *user.Person;
         // Portrait 0 counts as having no picture of one's own, yet a URL is sent for it too.
         const Json picture = Json::Object{{"is_silhouette", me.Portrait == 0},
                                           {"url", networks.ServerUrl + SimulatedNetworks::PortraitOf(me)}};
         // The id is sent as text here, whereas VK's methods send it as a number.
         return Json::Object{{"id", base::ToText(me.Id)},
                             {"name", me.NameIn(user.Language)},
                             {"picture", Json::Object{{"data", picture}}}};
     }},
    {"/me/friends", // those who play the game
     [](auto& networks, Q, auto& user) -> Json {
         Json::Array friends;
         // The caller is left out by id, and users who don't play the game are skipped, so the
         // list can be empty.
         for (const SimulatedUser& other : networks.Service(Facebook).People)
             if (other.Id != user.Person->Id && networks.IsPlayer(Facebook, other))
                 friends.push_back(Json::Object{{"id", base::ToText(other.Id)}});
         return Json::Object{{"data", friends}};
     }},
};

std::vector<WebRoute> FacebookRoutes(base::Ref<SimulatedNetworks> networks) {
    std::vector<WebRoute> rows{MakeTokenRoute(networks, Facebook)};
    const auto refuse = [](const char* message) {
        return Refuse({{"message", message}, {"type", "OAuthException"}, {"code", 190}}, BadRequest);
    };
    // The handler copies the table entry, because capturing a reference by value copies the object
    // it refers to.
    for (const Method& method : FacebookMethods) {
        const auto answer = [=](Q q) -> Reply {
            // A token without a person is refused like an unknown one, since "/me" and
            // "/me/friends" dereference Person.
            const auto user = networks->FindByToken(Facebook, TokenOf(q));
            return user && user->Person ? Reply(method.Answer(*networks, q, *user)) : refuse("The token is not valid.");
        };
        rows.emplace_back("GET", SimulatedNetworks::PathOf(Facebook) + "/graph" + method.Name, answer,
                          WebRoute::Everybody);
    }
    // The old token arrives in fb_exchange_token and not as the caller's own token, so the game
    // proves itself with its id and secret instead. A wrong secret and a token that can't be
    // renewed get the same answer.
    const auto renew = [=](Q q) -> Reply {
        const SignInService& service = networks->Service(Facebook);
        const bool isGame = Get(q, "client_id") == service.AppId && Get(q, "client_secret") == service.AppSecret;
        const std::string token = isGame ? networks->RenewToken(Facebook, Get(q, "fb_exchange_token")) : "";
        if (token.empty()) return refuse("The token can't be exchanged.");
        return Json(Json::Object{{"access_token", token}, {"expires_in", SimulatedNetworks::TokenLife.count()}});
    };
    rows.emplace_back("GET", SimulatedNetworks::PathOf(Facebook) + "/graph/oauth/access_token", renew,
                      WebRoute::Everybody);
    // The link that led the player to the game. The simulated service never has one.
    const auto getLink = [](Q) { return Json(Json::Object()); };
    rows.emplace_back("GET", SimulatedNetworks::PathOf(Facebook) + "/applink", getLink, WebRoute::Everybody);
    return rows;
}

// ---- VK

/// Returns a user's data. Both sizes of the picture are the same here.
static Json UserOf(const SimulatedNetworks& networks, const SimulatedUser& person, const std::string& language) {
    const std::string &name = person.NameIn(language),
                      picture = networks.ServerUrl + SimulatedNetworks::PortraitOf(person);
    // Splits at the first space. "Ice Bear" gives end 3, so "Ice" and, from position 4, "Bear".
    // Without a space, find returns npos and end becomes the length: "Ice" gives 3, and the last
    // name starts at min(4, 3) = 3, which is empty. An unclamped 4 would make substr throw.
    const size_t end = std::min(name.find(' '), name.size());
    return Json::Object{{"id", person.Id},
                        {"first_name", name.substr(0, end)},
                        {"last_name", name.substr(std::min(end + 1, name.size()))},
                        {"photo_100", picture},
                        {"photo_200", picture}};
}

/// All users of the simulated service are friends.
static std::vector<const SimulatedUser*> FriendsOf(const SimulatedNetworks& networks,
                                                   const SimulatedNetworks::TokenOwner& user) {
    std::vector<const SimulatedUser*> friends;
    // The caller is recognized by address and not by id, so Person must point into this same
    // People list. The returned pointers refer to its elements too and are valid only as long as
    // those stay in place.
    for (const SimulatedUser& other : networks.Service(Vkontakte).People)
        if (&other != user.Person) friends.push_back(&other);
    return friends;
}

/// The methods return null if a parameter is invalid. Those that begin with "secure." are for servers.
static constexpr Method VKMethods[] = {
    {"users.get",
     [](auto& networks, Q, auto& user) -> Json { return Json::Array{UserOf(networks, *user.Person, user.Language)}; }},
    {"friends.get",
     [](auto& networks, Q, auto& user) -> Json {
         Json::Array ids;
         for (const SimulatedUser* const other : FriendsOf(networks, user)) ids.push_back(other->Id);
         return Json::Object{{"count", ids.size()}, {"items", ids}};
     }},
    {"apps.getFriendsList", // for "request" the friends who play the game, for "invite" the others
     [](auto& networks, Q q, auto& user) -> Json {
         // Any type other than "request", even a missing one, selects the users who don't play
         // yet.
         const bool wantsPlayers = Get(q, "type") == "request";
         const size_t offset = q.Get<uint32_t>("offset"), maxCount = q.Get<uint32_t>("count", 5000);
         Json::Array friends;
         for (const SimulatedUser* const other : FriendsOf(networks, user))
             if (networks.IsPlayer(Vkontakte, *other) == wantsPlayers)
                 friends.push_back(UserOf(networks, *other, user.Language));
         // Both limits are clamped to the list. With 7 friends, offset 5 and count 10, five are
         // erased and min(10, 2) keeps the other two; offset 9 erases all seven. Without the
         // clamps, erase would run past the end and resize could lengthen the list.
         friends.erase(friends.begin(), friends.begin() + std::min(offset, friends.size()));
         friends.resize(std::min(maxCount, friends.size()));
         return Json::Object{{"count", friends.size()}, {"items", friends}};
     }},
    {"apps.sendRequest",
     [](auto& networks, Q q, auto& user) -> Json {
         // An unknown user and the caller both give null, which VKRoutes reports as an invalid
         // parameter. Nothing is stored for the request.
         const SimulatedUser* const other = networks.Find(Vkontakte, q.Get<int64_t>("user_id"));
         return other && other != user.Person ? Json(1) : Json();
     }},
    {"wall.post", // requires a text or an attachment
     [](auto& networks, Q q, auto&) -> Json {
         auto post = ReadParameters(q.Body);
         if (post["message"].empty() && post["attachments"].empty()) return {};
         // Only a new id is drawn from the store; the text and the attachment are not kept here.
         return Json::Object{{"post_id", networks.Store->NewId("outside posts", 1)}};
     }},
    {"secure.checkToken",
     [](auto& networks, Q q, auto&) -> Json {
         // Two tokens are involved: the server's own, which VKRoutes has already checked, and the
         // player's in the "token" parameter. The latter must belong to a person, so a server's
         // token doesn't pass as a player.
         const auto player = networks.FindByToken(Vkontakte, Get(q, "token"));
         const bool isGame = Get(q, "client_secret") == networks.Service(Vkontakte).AppSecret;
         if (!isGame || !player || !player->Person) return {};
         return Json::Object{{"success", 1}, {"user_id", player->Person->Id}};
     }},
};

std::vector<WebRoute> VKRoutes(base::Ref<SimulatedNetworks> networks) {
    std::vector<WebRoute> rows{MakeTokenRoute(networks, Vkontakte)};
    const auto refuse = [](int32_t code, const char* message) { // VKMethods report errors with status 200
        return Refuse({{"error_code", code}, {"error_msg", message}}, Done);
    };
    for (const Method& method : VKMethods) {
        const bool isForServers = std::string_view(method.Name).starts_with("secure.");
        const auto answer = [=](Q q) -> Reply {
            // Person and isForServers must differ. A player's token on "users.get" compares true
            // with false and passes; on "secure.checkToken" it compares true with true and is
            // refused. A server's token gives the opposite results.
            const auto user = networks->FindByToken(Vkontakte, TokenOf(q));
            // A server's token belongs to no person.
            if (!user || bool(user->Person) == isForServers) return refuse(5, "User authorization failed.");
            // Null is reserved for invalid parameters, so a method with nothing to report must
            // still return a value, such as an empty list.
            const Json result = method.Answer(*networks, q, *user);
            return result.IsNull() ? refuse(100, "One of the parameters is invalid.")
                                   : Reply(Json(Json::Object{{"response", result}}));
        };
        for (const char* verb : {"GET", "POST"})
            rows.emplace_back(verb, SimulatedNetworks::PathOf(Vkontakte) + "/method/" + method.Name, answer,
                              WebRoute::Everybody);
    }
    // The token issued here has no person, so it opens only the "secure." methods. Unlike the
    // methods, this route reports an error with BadRequest.
    const auto issueServerToken = [=](Q q) -> Reply {
        const SignInService& service = networks->Service(Vkontakte);
        if (Get(q, "client_id") != service.AppId || Get(q, "client_secret") != service.AppSecret)
            return Refuse({{"error_code", 5}, {"error_msg", "Unknown game."}}, BadRequest);
        return Json(Json::Object{{"access_token", networks->IssueServerToken(Vkontakte)},
                                 {"expires_in", SimulatedNetworks::TokenLife.count()}});
    };
    rows.emplace_back("GET", SimulatedNetworks::PathOf(Vkontakte) + "/access_token", issueServerToken,
                      WebRoute::Everybody);
    return rows;
}

// ---- Apple, which proves an identity with a signed token

std::vector<WebRoute> AppleRoutes(base::Ref<SimulatedNetworks> networks) {
    using BX::Core::RSAKey;
    using BX::Core::SignedToken;
    // Signing and publishing must use the same key, or the game couldn't verify the tokens. It is
    // generated at the first use, which makes that request slower, and is never deleted, so the
    // reference stays valid until the process ends. Tokens signed before a restart don't match the
    // key set published after it.
    const auto key = []() -> const RSAKey& { // a new one in each run
        static const RSAKey& newKey = *new RSAKey(RSAKey::Generate(2048));
        return newKey;
    };
    const auto addIdToken = [=](const SimulatedNetworks::TokenOwner& user, Json& answer) {
        // The time since the Unix epoch, as the "exp" claim needs. A token issued 1000 seconds
        // after the epoch would get 1000 + 3600 = 4600. This hour is independent of TokenLife,
        // which applies to the access token.
        const auto expires = base::Clock::Device().UtcNow() + std::chrono::hours(1) - base::DateTime::UnixEpoch;
        answer.Set("id_token",
                   SignedToken::Sign(Json::Object{{"iss", networks->ServerUrl + SimulatedNetworks::PathOf(Apple)},
                                                  {"aud", networks->Service(Apple).AppId},
                                                  {"sub", base::ToText(user.Person->Id)},
                                                  {"exp", int64_t(expires.TotalSeconds())},
                                                  {"name", user.Person->NameIn(user.Language)}},
                                     key()));
    };
    return {MakeTokenRoute(networks, Apple, addIdToken),
            {"GET", SimulatedNetworks::PathOf(Apple) + "/auth/keys", [=](Q) { return SignedToken::KeySetOf(key()); },
             WebRoute::Everybody}};
}

// ---- Push notifications. Devices identify themselves with their tokens.

std::vector<WebRoute> PushRoutes(base::Ref<PushSender> sender) {
    // Register's result goes back to the device as its token, and the other two routes expect a
    // token in the same place of the request.
    const auto registerDevice = [=](Q q) { return Json(Json::Object{{"token", sender->Register(q.Token)}}); };
    // Leaving out "wanted" subscribes to the topic; only an explicit false ends it.
    const auto setTopic = [=](Q q) { sender->SetTopic(q.Token, Get(q, "topic"), q.Get("wanted", true)); };
    const auto getMessages = [=](Q q) { return sender->GetNewPushes(q.Token, q.Get<int64_t>("last")); };
    return {{"POST", "/outside/push/devices", registerDevice, WebRoute::Everybody},
            {"POST", "/outside/push/topics", setTopic, WebRoute::Everybody},
            {"GET", "/outside/push/messages", getMessages, WebRoute::Everybody}};
}

}
