/*
 * Plays the whole way of signing in, from the page of a simulated service to the account on the
 * master server. GetSignInUrl and ChoosePerson stand for the browser and yield a code,
 * ExchangeCode turns the code into a token, and LogIn, Register or Link presents that token to the
 * game's servers. The fixture holds the simulated world and one connection to the master server,
 * and its helpers wait by running that world until an answer is there. The tests then combine
 * codes, tokens, people and services wrongly and expect a particular error for each combination.
 */
#include "async/TaskFunctions.h"
#include "base/Base64.h"
#include "base/File.h"
#include "base/HttpClient.h"
#include "base/OpenSsl.h"
#include "game/data/web/ZRCryptoUtils.h"
#include "game/servers/SocialVerificators.h"
#include "net/websockets/WebSocketClient.h"
#include "protocol/login/Authorization.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/Registration.h"
#include "servers/accounts/MasterServer.h"
#include "servers/sites/WebService.h"
#include "servers/village/HostClient.h"

#include <gmock/gmock.h>

namespace GameServers {
namespace {

using namespace ZR_MultiplayerCore;
using BX::Network::CmdDesc;
using testing::HasSubstr;
using enum TextMessage;

/// Players who sign in at the simulated services. The test reads where their browser is redirected to.
struct SignInTest : testing::Test {
    SignInTest() { // without this message, the master server would disconnect the client after a minute
        using namespace BX::MasterServer;
        // The constructor's body runs after all members are initialized, so Master is already
        // connected here.
        SendMasterRequest<CmdConnectedToMasterServerDesc, CmdConnectToMasterServerDesc>([](auto&) {});
    }
    static constexpr char Astrid[] = "100200300400501", Erik[] = "100200300400502";
    // ExchangeCode sends this text itself, while GetSignInUrl sends only its SHA-256 hash. The
    // service can thus tell that both requests come from the same game.
    static constexpr char Verifier[] = "dBjftJeZ4CVP-mB92K27uhbUJU1p1r_wW1gFWFOEjXk";
    static constexpr char Game[] = "http://127.0.0.1:4711/signed-in";

    base::HttpResponse SendRequest(base::HttpRequest request) {
        // The redirect must not be followed: the tests read its Location header, and the address
        // in it belongs to the game, which doesn't run here.
        request.RedirectLimit = 0;
        const auto answer = base::HttpClient::SendAsync(std::move(request));
        World.RunUntil([&] { return answer.IsCompleted(); });
        return answer.GetResult();
    }
    /// Returns the URL of the page that the game opens for signing in. `changed` replaces some of its parameters.
    std::string GetSignInUrl(AuthorizeType service, base::HttpForm changed = {}) {
        // The state contains a space and an ampersand, so it only comes back whole if it is
        // escaped in each URL on the way.
        base::HttpForm form{{"response_type", "code"},
                            {"client_id", World.Servers->SimulatedNetworks->Service(service).AppId},
                            {"redirect_uri", Game},
                            {"state", "a b&c"},
                            {"code_challenge", base::ToBase64Url(base::Sha256(base::AsBytes(Verifier)))},
                            {"code_challenge_method", "S256"}};
        // Each name in `changed` must be one of those above, because the result of the search is
        // used directly.
        for (auto& [name, value] : changed)
            std::ranges::find(form, name, &base::HttpForm::value_type::first)->second = value;
        return Url() + SimulatedNetworks::PathOf(service) + "/authorize" + "?" + base::ToText(form);
    }
    /// Signs in as this person. Returns the parameters that the browser then passes to the game.
    std::map<std::string, std::string> ChoosePerson(AuthorizeType service, const std::string& person) {
        // The person goes into the body while the game's parameters stay in the URL, as when the
        // form on the opened page is sent.
        const auto answer = SendRequest(base::HttpRequest::Post(GetSignInUrl(service), {{"person", person}}));
        const std::string* const to = answer.Headers.Find("Location");
        EXPECT_THAT(to ? *to : "", testing::StartsWith(Game));
        // Without a redirect the map is empty, so callers read each parameter as an empty text
        // after the failed expectation above.
        return to ? ReadParameters(to->substr(to->find('?') + 1)) : std::map<std::string, std::string>();
    }
    // The default verifier fits the challenge in GetSignInUrl; any other one should be refused.
    // The tests recognize a refusal by the empty text that is returned.
    std::string ExchangeCode(AuthorizeType service, const std::string& code, const std::string& verifier = Verifier) {
        const bool isApple = service == AuthorizeType::Apple;
        const auto answer = SendRequest(
            base::HttpRequest::Post(Url() + SimulatedNetworks::PathOf(service) + "/token",
                                    {{"grant_type", "authorization_code"},
                                     {"client_id", World.Servers->SimulatedNetworks->Service(service).AppId},
                                     {"code", code},
                                     {"redirect_uri", Game},
                                     {"code_verifier", verifier}}));
        // For Apple the game logs in with the signed identity token, for the other services with
        // the access token.
        return base::Json::Parse(answer.Text())[isApple ? "id_token" : "access_token"].Get<std::string>();
    }
    /// Returns the token with which the game logs in.
    std::string SignIn(AuthorizeType service, const std::string& person) {
        return ExchangeCode(service, ChoosePerson(service, person)["code"]);
    }

    // A is the type of the answer and Q that of the request, which `fill` completes before it is
    // sent. Only A has to be named first because Q can't be deduced either; F follows from the
    // argument.
    template <class A, class Q, class F> base::Ref<A> SendMasterRequest(F fill) {
        base::Ref<A> answer;
        // The handler is added before the request is sent, so the answer can't be missed. It
        // writes to a local variable and must not run after this function has returned, which is
        // why it is removed after one message.
        Master->DoAddHandler<A>(
            {}, [&](A& message) { answer = base::Ref(&message); }, /*oneOff*/ true);
        auto request = CmdDesc::Get<Q>();
        fill(*request);
        Master->Send(std::move(request));
        World.RunUntil([&] { return bool(answer); });
        return answer;
    }
    // Fills in the same ID and token for every service, so `service` alone decides which of them
    // is checked. That lets a test present a Facebook token as one of Vkontakte, Apple or Game
    // Center.
    base::Ref<CmdAuthorizeAnswerDesc> LogIn(AuthorizeType service, const std::string& id, const std::string& token) {
        return SendMasterRequest<CmdAuthorizeAnswerDesc, CmdAuthorizeDesc>([&](CmdAuthorizeDesc& login) {
            // The version comes from the server itself, so a difference in versions can't be the
            // reason for a refusal.
            login.UpdateVersion = World.Servers->Master->Configuration.UpdateVersion;
            login.AuthorizeType = service;
            login.FacebookData = ZR_Core::FacebookData(id, token, "");
            login.VKData = ZR_Core::VKData(id, token, "");
            login.AppleCredentialsData.AppleUserId = id;
            login.AppleCredentialsData.AppleIdentityToken = token;
            login.AppleCredentialsData.AppleAuthorizationCode = "used"; // the game has exchanged it for the token
            login.GameCenterData = {.ID = id, .PublicKeyUrl = "https://elsewhere/", .Signature = token};
        });
    }
    base::Ref<CmdRegisterAccountAnswerDesc> Register(const std::string& id, const std::string& token) {
        return SendMasterRequest<CmdRegisterAccountAnswerDesc, CmdRegisterAccountDesc>(
            [&](CmdRegisterAccountDesc& registration) {
                registration.RegisterType = RegisterType::Facebook;
                registration.UserName = "Player";
                // The password is encrypted in the same way as a Facebook token.
                registration.Password = ZR_Core::FacebookData("", "longship", "").FacebookToken;
                registration.FacebookData = ZR_Core::FacebookData(id, token, "http://here/picture.png");
            });
    }
    base::Ref<CmdLinkFacebookAnswerDesc> Link(test::ServerConnection& connection, const std::string& id,
                                              const std::string& token) {
        // The request names no account, so the connection determines whose account is linked.
        return connection.SendAndWait<CmdLinkFacebookAnswerDesc, CmdLinkFacebookDesc>([&](CmdLinkFacebookDesc& link) {
            link.FacebookID = id;
            link.Token = token;
        });
    }

    const std::string& Url() const { return World.Servers->Url(); }
    // Only the initialization matters here; the value is always true. Members are initialized in
    // the order of their declaration, so the key for encrypting passwords and tokens is set before
    // the servers start and before any test builds FacebookData.
    const bool HasCryptoKeys = [] {
        const auto keys = base::Json::Parse(base::ReadTextFile("content/keys.json"), base::JsonSource::HandWritten);
        ZR_Core::ZRCryptoUtils::Init({.PasswordPublicKey = keys["PasswordPublicKey"].Get<std::string>()});
        return true;
    }();
    // World has to be declared before Master, whose initializer needs the servers' URL and runs
    // the world until the connection stands. In reverse order, the connection is released before
    // the servers.
    test::TestServers World;
    const base::Ref<BX::Network::ClientNetworkConnection> Master = [this] {
        auto master = BX::Network::WebSockets::CreateWebSocketClientConnection({.Url = Url() + MasterServer::Path});
        World.RunUntil(master->ConnectAsync());
        return master;
    }();
};

TEST_F(SignInTest, EachExternalAccountHasOneAccountHere) {
    using enum AuthorizeType;
    // No account is linked to Astrid yet. A valid token therefore leads to the error about a
    // missing account, while the wrong combinations below must already fail when the token is
    // verified.
    const std::string token = SignIn(Facebook, Astrid);
    EXPECT_EQ(LogIn(Facebook, Astrid, token)->Error, FacebookAccoundNotExist);
    EXPECT_EQ(LogIn(Facebook, Erik, token)->Error, FacebookIdNotEqual);
    EXPECT_EQ(LogIn(Facebook, Astrid, "stolen")->Error, FacebookTokenNotVerified);
    EXPECT_EQ(LogIn(Vkontakte, Astrid, token)->Error, VKTokenNotVerified) << "the token is for another service";
    EXPECT_EQ(LogIn(GameCenter, "G:1", token)->Error, GameCenterNotVerified);
    EXPECT_EQ(LogIn(Apple, "1", token)->Error, AppleIdentityTokenIsNotValid);

    // Registering checks the token against the ID just like logging in, so nobody can register as
    // Erik with Astrid's token.
    EXPECT_EQ(Register(Erik, token)->Error, FacebookIdNotEqual);
    const auto newPlayer = Register(Astrid, token);
    ASSERT_EQ(newPlayer->Error, None);
    EXPECT_EQ(newPlayer->AccountInfo->FacebookID, Astrid);
    EXPECT_EQ(Register(Astrid, token)->Error, FacebookIDAlreadyUsed);
    // GraphUrl is static and would affect the following checks and tests as well, so the usual
    // value is put back right afterwards. The check in between is an EXPECT, which lets the test
    // go on to that line even if it fails.
    const std::string usualUrl = std::exchange(ZR_Core::FacebookVerificator::GraphUrl, "http://127.0.0.1:1");
    EXPECT_EQ(LogIn(Facebook, Astrid, token)->Error, FacebookTokenNotVerified) << "the service doesn't answer";
    ZR_Core::FacebookVerificator::GraphUrl = usualUrl;
    // A new sign-in as the same person must lead to the same account. The picture given at
    // registration is now the player's avatar.
    const auto secondLogin = LogIn(Facebook, Astrid, SignIn(Facebook, Astrid));
    EXPECT_EQ(secondLogin->Result.AccountInfo.ID, newPlayer->AccountInfo->ID);
    EXPECT_EQ(secondLogin->Result.PlayerInfo.AvatarUrl, "http://here/picture.png");

    // The first of these two people already has an account here.
    EXPECT_EQ(LogIn(Vkontakte, "48210573", SignIn(Vkontakte, "48210573"))->Result.PlayerInfo.Name, "Ragna");
    EXPECT_EQ(LogIn(Vkontakte, "51937264", SignIn(Vkontakte, "51937264"))->Error, VKAccoundNotExist);

    const std::string freya = "700100", freyasToken = SignIn(Apple, freya);
    EXPECT_EQ(LogIn(Apple, freya, freyasToken)->Error, AppleUserAccountDoesNotExist);
    EXPECT_EQ(LogIn(Apple, "700200", freyasToken)->Error, AppleIdentityTokenIsNotValid);
    // The end of an identity token belongs to its signature. Replacing the last eight characters
    // leaves the contents intact but makes the signature wrong.
    EXPECT_EQ(LogIn(Apple, freya, freyasToken.substr(0, freyasToken.size() - 8) + "AAAAAAAA")->Error,
              AppleIdentityTokenIsNotValid);
    // After two hours the token gets an error of its own, which differs from the one for a token
    // that was never valid.
    World.AdvanceTime(std::chrono::hours(2));
    EXPECT_EQ(LogIn(Apple, freya, freyasToken)->Error, AppleIdentityTokenExpired);

    World.Servers->Accounts->Delete(newPlayer->AccountInfo->ID);
    // The Facebook token from the start of the test still passes verification, so the error shows
    // that the link was deleted with the account.
    EXPECT_EQ(LogIn(Facebook, Astrid, token)->Error, FacebookAccoundNotExist) << "the player can register again";
}

TEST_F(SignInTest, AnAccountIsLinkedOnce) {
    const Accounts::Login ann = World.AddPlayer("Ann"), bob = World.AddPlayer("Bob");
    test::ServerConnection annsConnection(World, ann), bobsConnection(World, bob);
    const std::string astridsToken = SignIn(AuthorizeType::Facebook, Astrid);
    const std::string eriksToken = SignIn(AuthorizeType::Facebook, Erik);
    // The rows run in this order and build on each other. Once the third row has linked Ann to
    // Astrid, repeating it succeeds, Erik is refused for Ann, and Astrid is refused for Bob.
    const struct {
        test::ServerConnection& Connection;
        std::string Id, Token;
        TextMessage Error;
        std::string ExpectedLink; ///< the link of the account afterwards
    } links[] = {
        {annsConnection, Astrid, "stolen", FacebookTokenNotVerified, ""},
        {annsConnection, Erik, astridsToken, FacebookIdNotEqual, ""},
        {annsConnection, Astrid, astridsToken, None, Astrid},
        {annsConnection, Astrid, astridsToken, None, Astrid}, // the answer may have been lost
        {annsConnection, Erik, eriksToken, AccountAlreadyConnectedToAnotherFacebookID, Astrid},
        {bobsConnection, Astrid, astridsToken, FacebookIDAlreadyUsed, ""},
    };
    for (const auto& [connection, id, token, error, expectedLink] : links) {
        const auto answer = Link(connection, id, token);
        // The test stops here if no answer came, since the next lines read from it.
        ASSERT_TRUE(answer);
        EXPECT_EQ(answer->Error, error);
        EXPECT_EQ(answer->FacebookID, expectedLink);
    }
    // The link must be visible in Ann's village and also work in the other direction: logging in
    // as Astrid leads to Ann's account.
    EXPECT_EQ(World.GetVillage(ann).AccountInfo.FacebookID, Astrid);
    EXPECT_EQ(LogIn(AuthorizeType::Facebook, Astrid, astridsToken)->Result.AccountInfo.ID, ann.Info.ID);
}

TEST_F(SignInTest, PlayersCanShareAndInviteFriendsOnPages) {
    // Opens a page as the game would, sends the player's choice to the same URL and returns the
    // parameters that the game receives.
    const auto choose = [&](const std::string& page, const base::HttpForm& choice) {
        const base::HttpForm game{
            {"client_id", World.Servers->SimulatedNetworks->Service(AuthorizeType::Facebook).AppId},
            {"redirect_uri", Game},
            {"title", "<script>"},
            {"state", "s"}};
        const std::string url = Url() + "/outside/facebook/dialog/" + page + "?" + base::ToText(game);
        // The title is a tag, which the page must show as escaped text. As the search is for
        // "<script" anywhere, these pages can't contain scripts of their own either.
        EXPECT_THAT(std::string(SendRequest(base::HttpRequest::Get(url)).Text()), Not(HasSubstr("<script")));
        const auto answer = SendRequest(base::HttpRequest::Post(url, choice));
        const std::string& to = *answer.Headers.Find("Location");
        return ReadParameters(to.substr(to.find('?') + 1));
    };
    // Reading a missing parameter from the map gives an empty text, so "" means that no error was
    // reported.
    EXPECT_EQ(choose("share", {{"yes", "yes"}})["error"], "");
    EXPECT_EQ(choose("share", {{"no", "no"}})["error"], "access_denied");
    EXPECT_EQ(choose("apprequests", {{"yes", "yes"}})["error"], "access_denied"); // no friends were chosen
    // Each chosen friend is a field with the person's ID as its name, as a browser sends ticked
    // boxes. The game gets the IDs joined by a comma, here "100200300400501,100200300400502".
    auto invited = choose("apprequests", {{Astrid, "on"}, {Erik, "on"}, {"yes", "yes"}});
    EXPECT_EQ(invited["to"], std::string(Astrid) + "," + Erik);
    EXPECT_NE(invited["request"], "");
}

TEST_F(SignInTest, ACodeWorksOnceAndOnlyForTheGameThatRequestedIt) {
    using enum AuthorizeType;
    EXPECT_THAT(std::string(SendRequest(base::HttpRequest::Get(GetSignInUrl(Facebook))).Text()),
                HasSubstr("Astrid Holm"));
    auto chosen = ChoosePerson(Facebook, Astrid);
    EXPECT_EQ(chosen["state"], "a b&c");
    // The hash of "guessed" differs from the challenge that was sent with the sign-in, so there is
    // no token.
    EXPECT_EQ(ExchangeCode(Facebook, chosen["code"], "guessed"), "");
    EXPECT_EQ(ExchangeCode(Facebook, chosen["code"]), "") << "a wrong guess invalidates the code";
    // The code comes from Facebook but is presented to Vkontakte. It has to be a new one, since
    // the previous code is already invalid and would fail anyway.
    EXPECT_EQ(ExchangeCode(Vkontakte, ChoosePerson(Facebook, Astrid)["code"]), "");
    const std::string code = ChoosePerson(Facebook, Astrid)["code"];
    EXPECT_NE(ExchangeCode(Facebook, code), "");
    EXPECT_EQ(ExchangeCode(Facebook, code), "");
    const std::string expiredCode = ChoosePerson(Facebook, Astrid)["code"];
    // Eleven minutes are longer than a code may live. This one was never used, so its age is the
    // only reason for the refusal.
    World.AdvanceTime(std::chrono::minutes(11));
    EXPECT_EQ(ExchangeCode(Facebook, expiredCode), "");

    // Choosing nobody means that the player declines. The browser still returns to the game, which
    // ChoosePerson checks, but with an error instead of a code.
    EXPECT_EQ(ChoosePerson(Facebook, "")["error"], "access_denied");
    for (const char* elsewhere :
         {"http://thief.example:80/", "https://127.0.0.1:4711/", "http://127.0.0.1.thief.example:80/", ""})
        EXPECT_EQ(SendRequest(base::HttpRequest::Post(GetSignInUrl(Facebook, {{"redirect_uri", elsewhere}}),
                                                      {{"person", Astrid}}))
                      .Code,
                  400)
            << elsewhere;
}

}
}
