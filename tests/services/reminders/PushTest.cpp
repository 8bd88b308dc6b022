#include "AwayPlayer.h"
#include "core/utils/Ask.h"
#include "services/reminders/FirebaseMessaging.h"
#include "services/reminders/PushNotifications.h"
#include "services/support/HTTPUtils.h"
#include "standin/Gateway.h"
#include "standin/accounts/Pushes.h"
#include "standin/sites/WebRows.h"

#include <gmock/gmock.h>

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

/// The player has accepted the privacy policy, and plays on a server with news.
struct PushTest : AwayPlayer {
    PushTest() {
        s_url = Door->Url();
        HTTPUtils::Gateway = [](std::string_view path) { return s_url + "/" + std::string(path); };
        Account.IsPrivacyPolicyAccepted = true;
        Await(ZRFirebaseMessaging::InitAsync());
        PushNotifications::InitInstance();
    }
    ~PushTest() override {
        PushNotifications::FreeInstance();
        ZRFirebaseMessaging::Dispose();
        HTTPUtils::Gateway = m_gateway;
    }
    static ZR_Core::NewsDesc NewsAt(base::DateTime time, const std::string& name) {
        ZR_Core::NewsDesc news;
        news.StartTime = time;
        news.EnglishJson = "{\"Header\": \"" + name + "\", \"Body\": \"Come!\"}";
        news.RussianJson = "{\"Header\": \"" + name + " (ru)\", \"Body\": \"Come!\"}";
        return news;
    }
    /// Returns the titles of the desktop's notifications.
    std::vector<std::string> Titles() const {
        std::vector<std::string> titles;
        for (const int32_t id : Folder.All(NoticeFolder::State::Waiting))
            titles.push_back(Folder.Read(id, NoticeFolder::State::Waiting)->Title);
        return titles;
    }
    void Pass(const std::function<bool()>& until) {
        StepUntil([&] {
            Player.World->Clock.Advance(1s);
            return until();
        });
    }

    AuthenticationSettings& Account = Profile::Instance().AuthenticationSettings;
    const base::DateTime Began = base::Clock::Device().UtcNow();
    const base::Ref<StandIn::Accounts> Players = base::Make<StandIn::Accounts>();
    const StandIn::WebService Web{
        Players,
        {StandIn::PushRows(base::Make<StandIn::Pushes>(
            Players->Store, std::vector{NewsAt(Began + 10min, "Raid"), NewsAt(Began + 20min, "Feast")}))}};
    std::optional<StandIn::Gateway> Door{std::in_place, StandIn::Gateway::Services(),
                                         StandIn::Gateway::Sites{{"/", Web}}};

private:
    static inline std::string s_url;
    std::string (*const m_gateway)(std::string_view) = HTTPUtils::Gateway;
};

TEST_F(PushTest, NewsReachThePlayerWhileHeLooksElsewhere) {
    std::vector<std::string> tokens;
    Subscriptions subscriptions;
    subscriptions.Add(PushNotifications::Instance().EventPushTokenRecieved,
                      [&](const std::string& token) { tokens.push_back(token); });
    Ask(&BX::Analytics::Client::IPushNotifications::RegisterRemoteNotification);
    PushNotifications::Instance().RegisterLanguageTopics();
    Pass([&] { return !tokens.empty(); });
    EXPECT_TRUE(Account.AcceptNotifications && Account.SentNotificationRequest);
    PushNotifications::Instance().RegisterRemoteNotification();
    EXPECT_EQ(tokens.size(), 2u) << "it is known by now";
    EXPECT_EQ(tokens.front(), tokens.back());

    Pass([&] { return base::Clock::Device().UtcNow() > Began + 12min; });
    EXPECT_THAT(Titles(), ElementsAre()) << "he is here, and reads them in his village";
    IsFilled.reset(); // and no reminder is shown
    Program.EventApplicationFocus.SafeInvoke(false);
    Pass([&] { return !Titles().empty(); });
    EXPECT_THAT(Titles(), ElementsAre("Feast"));
    Program.EventApplicationFocus.SafeInvoke(true);
    EXPECT_THAT(Titles(), ElementsAre());
}

}
