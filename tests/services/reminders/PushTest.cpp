/*
 * Follows news from a server to the player's desktop. The fixture offers two pieces of news
 * through a local gateway, ten and twenty minutes after FirstTime. PushNotifications registers the
 * player and, while the game is in the background, leaves incoming news as waiting notices in the
 * reminders folder, where Titles reads them. AdvanceTimeUntil moves the clock, so minutes pass
 * quickly.
 */
#include "RemindersTestBase.h"
#include "core/utils/CallIfRegistered.h"
#include "servers/Gateway.h"
#include "servers/accounts/PushSender.h"
#include "servers/sites/WebRoutes.h"
#include "services/reminders/FirebaseMessaging.h"
#include "services/reminders/PushNotifications.h"
#include "services/support/HTTPUtils.h"

#include <gmock/gmock.h>

namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;

/// The player has accepted the privacy policy, and plays on a server with news.
struct PushTest : RemindersTestBase {
    PushTest() {
        s_url = NewsGateway->Url();
        HTTPUtils::Gateway = [](std::string_view path) { return s_url + "/" + std::string(path); };
        // Consent and gateway are in place before the two services start; the destructor frees the
        // services in reverse order and restores the gateway last.
        Account.IsPrivacyPolicyAccepted = true;
        Await(ZRFirebaseMessaging::InitAsync());
        PushNotifications::InitInstance();
    }
    ~PushTest() override {
        PushNotifications::FreeInstance();
        ZRFirebaseMessaging::Dispose();
        HTTPUtils::Gateway = m_previousGateway;
    }
    static ZR_Core::NewsDesc MakeNews(base::DateTime time, const std::string& name) {
        ZR_Core::NewsDesc news;
        news.StartTime = time;
        // The name is pasted into the JSON as it is, so it mustn't contain quotes or backslashes.
        // The Russian header differs, so a title also tells which language was chosen.
        news.EnglishJson = "{\"Header\": \"" + name + "\", \"Body\": \"Come!\"}";
        news.RussianJson = "{\"Header\": \"" + name + " (ru)\", \"Body\": \"Come!\"}";
        return news;
    }
    /// Returns the titles of the notifications for the desktop.
    std::vector<std::string> Titles() const {
        std::vector<std::string> titles;
        for (const int32_t id : Folder.GetIds(NoticeFolder::State::Waiting))
            titles.push_back(Folder.Read(id, NoticeFolder::State::Waiting)->Title);
        return titles;
    }
    void AdvanceTimeUntil(const std::function<bool()>& until) {
        StepUntil([&] {
            // One second for each step, so twelve minutes take about 720 steps.
            Player.Environment->Clock.Advance(1s);
            return until();
        });
    }

    AuthenticationSettings& Account = Profile::Instance().AuthenticationSettings;
    // FirstTime and Players must stay above Web, whose initializer uses both.
    const base::DateTime FirstTime = base::Clock::Device().UtcNow();
    const base::Ref<GameServers::Accounts> Players = base::Make<GameServers::Accounts>();
    const GameServers::WebService Web{
        Players,
        {GameServers::PushRoutes(base::Make<GameServers::PushSender>(
            Players->Store, std::vector{MakeNews(FirstTime + 10min, "Raid"), MakeNews(FirstTime + 20min, "Feast")}))}};
    std::optional<GameServers::Gateway> NewsGateway{std::in_place, GameServers::Gateway::Services(),
                                                    GameServers::Gateway::Sites{{"/", Web}}};

private:
    static inline std::string s_url;
    std::string (*const m_previousGateway)(std::string_view) = HTTPUtils::Gateway;
};

TEST_F(PushTest, NewsReachThePlayerWhileTheGameIsInTheBackground) {
    std::vector<std::string> tokens;
    Subscriptions subscriptions;
    subscriptions.Add(PushNotifications::Instance().EventPushTokenRecieved,
                      [&](const std::string& token) { tokens.push_back(token); });
    CallIfRegistered(&BX::Analytics::Client::IPushNotifications::RegisterRemoteNotification);
    PushNotifications::Instance().RegisterLanguageTopics();
    AdvanceTimeUntil([&] { return !tokens.empty(); });
    // Registering also records that the player was asked and has accepted notifications.
    EXPECT_TRUE(Account.AcceptNotifications && Account.SentNotificationRequest);
    // Needs no waiting: the event is raised again during this call, with the same token.
    PushNotifications::Instance().RegisterRemoteNotification();
    EXPECT_EQ(tokens.size(), 2u) << "the token is known by now";
    EXPECT_EQ(tokens.front(), tokens.back());

    // After twelve minutes "Raid" is past and "Feast" is still to come.
    AdvanceTimeUntil([&] { return base::Clock::Device().UtcNow() > FirstTime + 12min; });
    EXPECT_THAT(Titles(), ElementsAre()) << "the player is online, and sees the news in the village";
    VillageRegistration.reset(); // so that no reminders are scheduled
    Program.EventApplicationFocus.SafeInvoke(false);
    // "Feast" alone arrives: news whose time passed while the player was online isn't delivered
    // later.
    AdvanceTimeUntil([&] { return !Titles().empty(); });
    EXPECT_THAT(Titles(), ElementsAre("Feast"));
    // Coming back to the game removes the notices that still wait.
    Program.EventApplicationFocus.SafeInvoke(true);
    EXPECT_THAT(Titles(), ElementsAre());
}

}
