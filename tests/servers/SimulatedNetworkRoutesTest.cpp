#include "../TempFolder.h"
#include "../base/ManualClock.h"
#include "base/File.h"
#include "servers/Reports.h"
#include "servers/accounts/PushSender.h"
#include "servers/sites/WebRoutes.h"

#include <gmock/gmock.h>

namespace GameServers {
namespace {

struct OutsideRowsTest : testing::Test {
    base::HttpResponse SendRequest(const WebService& web, const std::string& method, const std::string& url,
                                   const std::string& token = "", const std::string& body = "") {
        base::HttpRequest request{
            .Method = method, .Url = "/outside/" + url, .Body = base::ToBytes(base::AsBytes(body))};
        if (!token.empty()) request.Headers.Add("Authorization", "Bearer " + token);
        return web.Answer(request);
    }
    base::ManualClock Clock;
    const base::Ref<Accounts> Players = base::Make<Accounts>();
};

TEST_F(OutsideRowsTest, EventsAreStoredOnceAndInOrder) {
    const TempFolder folder;
    const auto sendEvent = [&](const char* event) {
        const WebService web(Players, {SupportRoutes(base::Make<Reports>(Players->Store, folder.Path))}); // restarted
        return SendRequest(web, "POST", "analytics/events", "", event).Code;
    };
    const char* const first = R"({"id": "a-1", "time": "12:00", "name": "levelup", "parameters": {"level": 5}})";
    EXPECT_EQ(sendEvent(first), 200);
    EXPECT_EQ(sendEvent(first), 200);
    EXPECT_EQ(sendEvent(R"({"id": "a-10", "time": "12:01", "name": "forged\na-2"})"), 200);
    EXPECT_EQ(sendEvent(R"({"id": "a-2", "time": "12:02", "name": "sold"})"), 200);
    EXPECT_EQ(sendEvent("{"), 400);
    EXPECT_EQ(base::ReadTextFile(folder / "analytics.log"),
              "12:00 levelup {\"level\":5} a-1\n12:01 forged a-2 null a-10\n12:02 sold null a-2\n");
}

TEST_F(OutsideRowsTest, NewsArePushedFromTheirStartUntilTheyHaveArrived) {
    ZR_Core::NewsDesc news;
    news.StartTime = Clock.UtcNow() + std::chrono::hours(1);
    news.EnglishJson = R"({"Header": "Raid", "Body": "Tonight!"})";
    news.RussianJson = R"({"Header": "Набег", "Body": "Сегодня!"})";
    const WebService web(Players, {PushRoutes(base::Make<PushSender>(Players->Store, std::vector{news}))});
    const auto textOf = [](const base::HttpResponse& answer) { return base::Json::Parse(answer.Text()); };
    const std::string token = textOf(SendRequest(web, "POST", "push/devices"))["token"].Get<std::string>();
    EXPECT_EQ(textOf(SendRequest(web, "POST", "push/devices", token))["token"].Get<std::string>(), token);
    const auto take = [&](int64_t last) {
        return textOf(SendRequest(web, "GET", "push/messages?last=" + std::to_string(last), token));
    };

    EXPECT_EQ(SendRequest(web, "POST", "push/topics?topic=NewsEnglish&wanted=true", token).Code, 200);
    EXPECT_EQ(SendRequest(web, "POST", "push/topics?topic=NewsRussian&wanted=true", token).Code, 200);
    EXPECT_EQ(SendRequest(web, "POST", "push/topics?topic=NewsRussian&wanted=false", token).Code, 200);
    EXPECT_EQ(take(0).ToString(), "[]");
    Clock.Advance(std::chrono::hours(2));
    for (int i = 0; i < 2; ++i) { // the first answer may have been lost
        const base::Json pushes = take(0);
        ASSERT_EQ(pushes.As<base::Json::Array>()->size(), 1u);
        EXPECT_EQ(pushes[0]["Title"].Get<std::string>(), "Raid");
    }
    EXPECT_EQ(take(take(0)[0]["Time"].Get<int64_t>(0)).ToString(), "[]");
    EXPECT_EQ(take(0).ToString(), "[]") << "also when the client has forgotten it";
    EXPECT_EQ(SendRequest(web, "GET", "push/messages", "stolen").Code, 401);
}

}
}
