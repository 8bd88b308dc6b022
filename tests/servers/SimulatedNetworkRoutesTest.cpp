#include "TempFolder.h"
#include "base/File.h"
#include "base/ManualClock.h"
#include "servers/Reports.h"
#include "servers/accounts/PushSender.h"
#include "servers/sites/WebRoutes.h"

#include <gmock/gmock.h>

namespace GameServers {
namespace {

/// Under /outside/, the servers take the place of external services.
struct SimulatedNetworkRoutesTest : testing::Test {
    base::HttpResponse SendRequest(const WebService& web, const std::string& method, const std::string& url,
                                   const std::string& token = "", const std::string& body = "") {
        base::HttpRequest request{
            .Method = method, .Url = "/outside/" + url, .Body = base::ToBytes(base::AsBytes(body))};
        if (!token.empty()) request.Headers.Add("Authorization", "Bearer " + token);
        return web.Answer(request);
    }
    base::ManualClock Clock;
    const base::Ref<Accounts> PlayerAccounts = base::Make<Accounts>();
};

TEST_F(SimulatedNetworkRoutesTest, EventsAreStoredOnceAndInOrder) {
    const TempFolder folder;
    const auto sendEvent = [&](const char* event) {
        // The servers restart before each event.
        const WebService web(PlayerAccounts, {SupportRoutes(base::Make<Reports>(PlayerAccounts->Store, folder.Path))});
        return SendRequest(web, "POST", "analytics/events", "", event).Code;
    };
    const char* const first = R"({"id": "a-1", "time": "12:00", "name": "levelup", "parameters": {"level": 5}})";
    EXPECT_EQ(sendEvent(first), 200);
    EXPECT_EQ(sendEvent(first), 200);
    // The log has one line for each event, whatever its name contains.
    EXPECT_EQ(sendEvent(R"({"id": "a-10", "time": "12:01", "name": "forged\na-2"})"), 200);
    EXPECT_EQ(sendEvent(R"({"id": "a-2", "time": "12:02", "name": "sold"})"), 200);
    EXPECT_EQ(sendEvent("{"), 400);
    EXPECT_EQ(base::ReadTextFile(folder / "analytics.log"),
              "12:00 levelup {\"level\":5} a-1\n12:01 forged a-2 null a-10\n12:02 sold null a-2\n");
}

TEST_F(SimulatedNetworkRoutesTest, NewsIsPushedFromItsStartUntilItHasArrived) {
    ZR_Core::NewsDesc news;
    news.StartTime = Clock.UtcNow() + std::chrono::hours(1);
    news.EnglishJson = R"({"Header": "Raid", "Body": "Tonight!"})";
    news.RussianJson = R"({"Header": "Набег", "Body": "Сегодня!"})";
    const WebService web(PlayerAccounts,
                         {PushRoutes(base::Make<PushSender>(PlayerAccounts->Store, std::vector{news}))});
    const auto parse = [](const base::HttpResponse& answer) { return base::Json::Parse(answer.Text()); };
    const std::string token = parse(SendRequest(web, "POST", "push/devices"))["token"].Get<std::string>();
    EXPECT_EQ(parse(SendRequest(web, "POST", "push/devices", token))["token"].Get<std::string>(), token);
    const auto getMessages = [&](int64_t lastTime) {
        return parse(SendRequest(web, "GET", "push/messages?last=" + std::to_string(lastTime), token));
    };

    EXPECT_EQ(SendRequest(web, "POST", "push/topics?topic=NewsEnglish&wanted=true", token).Code, 200);
    EXPECT_EQ(SendRequest(web, "POST", "push/topics?topic=NewsRussian&wanted=true", token).Code, 200);
    EXPECT_EQ(SendRequest(web, "POST", "push/topics?topic=NewsRussian&wanted=false", token).Code, 200);
    EXPECT_EQ(getMessages(0).ToString(), "[]");
    Clock.Advance(std::chrono::hours(2));
    for (int i = 0; i < 2; ++i) { // the first answer may have been lost
        const base::Json pushes = getMessages(0);
        ASSERT_EQ(pushes.As<base::Json::Array>()->size(), 1u);
        EXPECT_EQ(pushes[0]["Title"].Get<std::string>(), "Raid");
    }
    EXPECT_EQ(getMessages(getMessages(0)[0]["Time"].Get<int64_t>(0)).ToString(), "[]");
    EXPECT_EQ(getMessages(0).ToString(), "[]")
        << "news that has arrived isn't sent again, even if the client asks for all";
    EXPECT_EQ(SendRequest(web, "GET", "push/messages", "stolen").Code, 401);
}

}
}
