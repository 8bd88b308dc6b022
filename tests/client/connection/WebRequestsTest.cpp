/*
 * Sends the client's web requests to a scripted service, and checks what each answer does to the
 * result, the session and the stored data. A test puts its answers in a queue, starts a request
 * and runs frames until it has ended. It then looks at the result and at the recorded requests,
 * whose order and number show repeats, caching and renewals. Tests that expect a disconnection
 * enter the village first, so that there is a session to end.
 */
#include "SilentServer.h"
#include "WaitUntil.h"
#include "app/web/ConnectionException.h"
#include "client/connection/AccountController.h"
#include "client/connection/MetagameRequestController.h"
#include "client/connection/ServersTest.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/GroupActions.h"

namespace {

using namespace ZR_Client;
using testing::ElementsAre;

struct WebRequestsTest : ServersTest {
    WebRequestsTest() {
        // The gateway calls Web anew for each request, so it can be replaced although the gateway
        // already exists.
        Web = [this](const base::HttpRequest& request) {
            Requests.push_back(request);
            const base::HttpResponse answer = Answers.front();
            // The last answer stays and is repeated: after {409, 200}, the second request and all
            // later ones get 200. The queue must never be empty, because front() needs an element.
            if (Answers.size() > 1) Answers.pop_front();
            return answer;
        };
    }
    static base::HttpResponse MakeAnswer(int64_t code, std::string_view text = "") {
        return {.Code = code, .Body = base::ToBytes(base::AsBytes(text))};
    }
    /// Returns the result of a request when the service answers with this code.
    std::string SendRequest(int64_t code) {
        // A single answer, so that repeated requests would get the same code.
        Answers = {MakeAnswer(code, "{}")};
        try {
            WaitForResult(Service->AccountIsOnline(7, {}));
            return "answered";
        } catch (const base::Exception& error) {
            return error.Message();
        }
    }

    std::deque<base::HttpResponse> Answers{MakeAnswer(200, "{}")};
    std::vector<base::HttpRequest> Requests;
    const base::Ref<MetagameRequestController> Service = base::Make<MetagameRequestController>();
};

// The codes fall into groups by the message of their exception: some keep the plain code, others
// report a disconnection, and 402 is unknown. The loops and the single call make 3 + 4 + 6 + 1 =
// 14 requests, so none of these codes leads to a repeat.
TEST_F(WebRequestsTest, TheStatusDecidesTheResult) {
    for (const int64_t code : {200, 201, 202}) EXPECT_EQ(SendRequest(code), "answered");
    for (const int64_t code : {400, 403, 404, 422})
        EXPECT_EQ(SendRequest(code), base::Format("ResponseCode = {0}", code));
    for (const int64_t code : {302, 401, 500, 502, 503, 504})
        EXPECT_EQ(SendRequest(code), base::Format("Failed to get response! Disconnected with code: {0}", code));
    EXPECT_EQ(SendRequest(402), "Unknown responseCode 402");
    EXPECT_EQ(Requests.size(), 14u); // redirects aren't followed
    EXPECT_EQ(*Requests[0].Headers.Find("Authorization"),
              "Bearer " + Profile::Instance().AuthenticationSettings.PlayerToken);
    EXPECT_TRUE(Requests[0].Headers.Find("X-Client-Version"));
    // Now nothing answers at the address. The code 0 stands for a request that got no status at
    // all.
    Gateway.reset();
    EXPECT_EQ(SendRequest(200), "Failed to get response! Disconnected with code: 0");
}

TEST_F(WebRequestsTest, DisconnectThePlayerWhenTheServiceFails) {
    EnterVillage();
    SendRequest(500);
    ExpectFailureBoard(UIMessageBoardType::Disconnected, "500");
}

TEST_F(WebRequestsTest, TimeOutWhenTheServiceIsSilent) {
    EnterVillage();
    const SilentServer silentServer;
    // The village connection is already open, so only the web requests from here on go to the
    // silent server.
    Profile::Instance().AuthenticationSettings.ServerSettings->ApiGatewayUrl = silentServer.Url();
    // The limit is static and shared with other tests, so the old value is kept and put back
    // below.
    const auto timeout = std::exchange(WebRequestControllerBase::StallTimeout, std::chrono::seconds(1));
    EXPECT_EQ(SendRequest(200), "Failed to get response! Disconnected with code: 0");
    WebRequestControllerBase::StallTimeout = timeout;
    ExpectFailureBoard(UIMessageBoardType::Disconnected, "silence");
}

TEST_F(WebRequestsTest, RetryAfterAConflict) {
    Answers = {MakeAnswer(409), MakeAnswer(409), MakeAnswer(200, R"({"IsOnline":true})")};
    const auto request = Service->AccountIsOnline(7, {});
    // RunUntil wouldn't do here, since it leaves the clock alone and the repeats wait for time to
    // pass. The first two answers are used up by conflicts, and the third request succeeds.
    WaitUntil([&] { return request.IsCompleted(); },
              [&] {
                  Environment->Clock.Advance(std::chrono::milliseconds(100));
                  TickServers();
              });
    EXPECT_TRUE(request.GetResult());
    EXPECT_EQ(Requests.size(), 3u);

    Answers = {MakeAnswer(409)}; // the request is repeated for five seconds
    const auto failingRequest = Service->AccountIsOnline(7, {});
    // After 4 seconds the client must still be trying; after 4 + 3 = 7 seconds it must have given
    // up.
    AdvanceTime(std::chrono::seconds(4));
    EXPECT_FALSE(failingRequest.IsCompleted());
    AdvanceTime(std::chrono::seconds(3));
    EXPECT_THROW(failingRequest.GetResult(), ResponseCodeException);
}

TEST_F(WebRequestsTest, HaveCorrectParametersAndResults) {
    // A name that the client's enum lacks must end in an exception, not in some default result.
    Answers = {MakeAnswer(200, "\"ComeBackLater\"")}; // an answer of a newer server
    EXPECT_THROW(WaitForResult(Service->ExchangeResources(5, {}, {}, {})), ConnectionException);
    Requests.clear();
    // One answer for each of the next four calls, in this order. The last one is also repeated for
    // the request to "/find" below, whose result doesn't matter.
    Answers = {MakeAnswer(200, "\"NotEnoughResource\""), MakeAnswer(404), MakeAnswer(200, R"({"VillageLevel":4})"),
               MakeAnswer(200, R"({"VillageLevel":5})")};
    EXPECT_EQ(WaitForResult(Service->ExchangeResources(5, CraftingCurrencyType(1), CraftingCurrencyType(2), {})),
              ExchangeResult::NotEnoughResource);
    WaitForResult(Service->SetBattleGroupAdmin(8, {})); // 404: the player has already left
    // The two calls mark the limit: level 4 gives no access, level 5 does.
    EXPECT_FALSE(WaitForResult(Service->PlayerHasAccessToClans(8, {})));
    EXPECT_TRUE(WaitForResult(Service->PlayerHasAccessToClans(8, {})));
    EXPECT_EQ(Requests[0].Method, "PUT");
    EXPECT_THAT(Requests[0].Url, testing::StartsWith("/metagame/player/exchange-resources?amount=5&from="));
    EXPECT_EQ(Requests[1].Url, "/metagame/battle-group/set-admin/8");
    WaitForResult(Service->GetRequest<BXDictionary<std::string, std::string>>("/find", {}, {{"name", "a&b=c d"}}));
    // The characters "&", "=" and the space must be escaped, or the value would be split into
    // further parameters. The space may be written as "%20" or "+", and the dot in the pattern
    // matches the question mark.
    EXPECT_THAT(Requests.back().Url, testing::MatchesRegex("/metagame/find.name=a%26b%3[dD]c(%20|\\+)d"));
}

TEST_F(WebRequestsTest, WithdrawAndRefuseGroupInvitations) {
    EnterVillage();
    auto& village = *VillageSessionClient::Current();
    for (const int64_t code : {200, 404}) { // 404: the invitation no longer exists
        // Both requests of a round get this code. Either way the invitations must be gone
        // afterwards, as a missing one is as good as removed.
        Answers = {MakeAnswer(code)};
        Requests.clear();
        village.AddOutcomingInviteToBattleGroup(7);
        PlayerActions::CancelInviteInBattleGroup(7);
        // The service records a request before it answers, so the count alone doesn't show that
        // the client has dealt with the answer. The released UI does.
        RunUntil([&] { return Requests.size() == 1 && !UIManager::IsUIBlock(); });
        village.AddInviteInBattleGroup(8, village.AccountID, 5, "Bo");
        PlayerActions::RejectInviteInBattleGroup(8, 5);
        RunUntil([&] { return Requests.size() == 2; });
        EXPECT_EQ(Requests[0].Method + Requests[0].Url, "DELETE/metagame/battle-group/invite/recall-outcoming/7");
        EXPECT_EQ(Requests[1].Method + Requests[1].Url, "DELETE/metagame/battle-group/invite/reject-incoming/8/5");
        EXPECT_FALSE(village.HasOutcomingInviteToBattleGroup(7));
        EXPECT_FALSE(village.IsHaveInviteInBattleGroup(8, 5));
    }
    EXPECT_TRUE(Servers().HostConnection()) << "404 doesn't disconnect the player";
}

TEST_F(WebRequestsTest, LoadTheCountries) {
    const auto countries = base::Make<ZR_Client::Controllers::CountriesController>();
    // The list of countries takes only the first answer, because its second call is served from
    // memory. The other three are left for the calls of GetCurrentCountry.
    Answers = {MakeAnswer(200, R"([{"Code":"no","Name":"Norway"}])"), MakeAnswer(200, R"({"Code":"no"})"),
               MakeAnswer(403), MakeAnswer(404)};
    EXPECT_EQ(WaitForResult(countries->GetCountries({})).Count(), 1);
    EXPECT_EQ(WaitForResult(countries->GetCountries({}))[0].Name, "Norway");
    EXPECT_EQ(Requests.size(), 1u);
    EXPECT_FALSE(Requests[0].Headers.Find("Authorization"));
    std::vector<std::string> codes;
    for (int i = 0; i < 3; ++i) {
        WaitForResult(countries->GetCurrentCountry({}));
        codes.push_back(countries->CurrentCountry.Code);
    }
    EXPECT_THAT(codes, ElementsAre("no", "no", "de")); // 403 changes nothing, and 404 sets the default country
}

TEST_F(WebRequestsTest, RenewTheTokenInTime) {
    auto& account = Profile::Instance().AuthenticationSettings;
    const auto makeTokenAnswer = [&](const std::string& text, base::TimeSpan lifetime) {
        // Doubled braces give single ones in the formatted text. The expiry counts from the moment
        // this answer is made, not from when it is sent.
        return MakeAnswer(200, base::Format(R"({{"AccountId":1,"Token":"{0}","Expires":{1}}})", text,
                                            (Environment->UtcNow() + lifetime).Ticks()));
    };
    // 90 - 60 = 30 seconds from now, so there is no request after 28 seconds and one after 33. The
    // token "short" expires at 31 seconds, but the next renewal has to wait until about 40, which
    // the clock passes at 33 + 12 = 45.
    account.TokenExpires = Environment->UtcNow().AddSeconds(90); // the token is renewed a minute earlier
    Answers = {makeTokenAnswer("short", std::chrono::seconds(31)), makeTokenAnswer("long", std::chrono::hours(1))};
    const auto updater = base::Make<Accounts::ExpiredTokensUpdater>();
    // Not awaited, because this one call goes on to renew the token again and again.
    updater->UpdateExpiredTokensAsync();
    AdvanceTime(std::chrono::seconds(28));
    EXPECT_EQ(Requests.size(), 0u);
    AdvanceTime(std::chrono::seconds(5));
    RunUntil([&] { return account.PlayerToken == "short"; });
    EXPECT_EQ(Requests.size(), 1u); // the new token expires soon, but renewals are at least ten seconds apart
    AdvanceTime(std::chrono::seconds(12));
    RunUntil([&] { return account.PlayerToken == "long"; });
    updater->Reset();
}

TEST_F(WebRequestsTest, AreUnencryptedOnlyToThisMachine) {
    auto& url = Profile::Instance().AuthenticationSettings.ServerSettings->ApiGatewayUrl;
    for (const char* allowedUrl :
         {"https://game.example/api", "http://127.0.0.1:80", "http://localhost", "ws://[::1]:5"}) {
        url = allowedUrl;
        EXPECT_EQ(ApiGateway::Url("master"), std::string(allowedUrl) + "/master");
    }
    // Two of these hosts merely begin like the local ones, so comparing the start of the address
    // isn't enough. An address in a private network counts as another machine too.
    for (const char* unencryptedUrl :
         {"http://game.example", "ws://10.0.0.5", "http://127.0.0.1.example", "http://localhost.x"}) {
        url = unencryptedUrl;
        EXPECT_THROW(ApiGateway::Url("master"), base::InvalidOperationException) << unencryptedUrl;
    }
    // The last rejected address is still set. During a login it must lead to a board instead of an
    // exception that nobody handles.
    LogIn();
    ExpectFailureBoard(UIMessageBoardType::FailedConnect, "unencrypted");
}

}
