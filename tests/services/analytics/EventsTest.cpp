/*
 * Sends analytics events to a local gateway and checks which arrive, in what order and how often.
 * Events wait in the outbox, leave through HTTPUtils::Gateway, and ReceiveEvents turns each
 * accepted request into a line of text. WaitForEvents moves the manual clock until the outbox is
 * empty, then hands over these lines. The tests steer the server with a status for its next answer
 * and an outage flag. Those two are atomic and the lines have a mutex, so the handler may run on
 * another thread than the test.
 */
#include "TempFolder.h"
#include "app/AsyncHeadless.h"
#include "app/profile/Profile.h"
#include "async/TaskFunctions.h"
#include "base/File.h"
#include "base/ManualClock.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/device/DeviceStore.h"
#include "servers/Gateway.h"
#include "services/analytics/EventOutbox.h"
#include "services/analytics/ZRAppsFlyer.h"
#include "services/analytics/ZRFirebaseAnalytics.h"
#include "services/support/HTTPUtils.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct EventsTest : AsyncHeadless {
    EventsTest() {
        s_url = EventsGateway.Url();
        // Gateway is a plain function pointer, so this lambda can't capture the fixture. It reads
        // the address from the static s_url, which therefore has to be set before the first
        // request.
        HTTPUtils::Gateway = [](std::string_view path) { return s_url + "/" + std::string(path); };
        Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;
    }
    ~EventsTest() override {
        // Outbox and profile are singletons, and would carry events and consent into the next
        // test.
        EventOutbox::FreeInstance();
        Profile::FreeInstance();
        HTTPUtils::Gateway = m_previousGateway;
    }
    /// Returns the received events, such as "attribution levelup_5 {...}".
    std::vector<std::string> WaitForEvents() {
        // Events that are held back, for want of consent for instance, keep this waiting, so call
        // it when they can be delivered.
        StepUntil([this] {
            Clock.Advance(std::chrono::milliseconds(20)); // in small steps, or slow requests would time out
            return EventOutbox::Instance().WaitingCount() == 0;
        });
        std::lock_guard guard(m_mutex);
        // Empties the list too, so that the next call returns new events alone.
        return std::exchange(m_receivedEvents, {});
    }

    // Must stay above Store, which is built from its path and is destroyed before the folder.
    const TempFolder DataFolder;
    base::ManualClock Clock;
    const engine::DeviceStore Store{DataFolder.Path};
    // Holds for one request: the handler puts 200 back as it reads the value.
    std::atomic<int> NextAnswerStatus = 200;
    std::atomic<bool> IsAttributionDown = false;
    GameServers::Gateway EventsGateway{
        {}, {{"/", [this](const base::HttpRequest& request) { return ReceiveEvents(request); }}}};

private:
    Duskel::Async::Task<base::HttpResponse> ReceiveEvents(const base::HttpRequest& request) {
        // An outage returns before the event is recorded. A request refused through
        // NextAnswerStatus is recorded first, so its repetition shows up as a second line.
        if (IsAttributionDown && request.Url.find("attribution") != request.Url.npos)
            return base::HttpResponse{.Code = 503};
        // The path is "/outside/SERVICE/events".
        const std::string service = std::filesystem::path(request.Url).parent_path().filename();
        // A body with the name "levelup_5" and empty parameters, sent to
        // "/outside/attribution/events", becomes "attribution levelup_5 {}".
        const auto event = base::Json::Parse(base::AsText(request.Body));
        std::lock_guard guard(m_mutex);
        m_receivedEvents.push_back(service + " " + event["name"].Get<std::string>() + " " +
                                   event["parameters"].ToString());
        return base::HttpResponse{.Code = NextAnswerStatus.exchange(200)};
    }
    static inline std::string s_url;
    // Initialized before the constructor's body replaces the gateway, so it holds the earlier one
    // for the destructor.
    std::string (*const m_previousGateway)(std::string_view) = HTTPUtils::Gateway;
    std::mutex m_mutex;
    std::vector<std::string> m_receivedEvents;
};

TEST_F(EventsTest, AllWaitForThePlayersConsentAndArriveInOrder) {
    auto& account = Profile::Instance().AuthenticationSettings;
    account.IsPrivacyPolicyAccepted = false;
    Await(ZRAppsFlyer::CreateInstanceAsync());
    TrackEvent(ZRAppsFlyerEvents::AuthorizationPanelShown);
    TrackEvent(ZRAppsFlyerEvents::AuthorizationPanelShown);
    // The yields let waiting tasks run, before and after five seconds pass, so that a sender that
    // ignores the missing consent would get its chance to empty the outbox.
    for (int i = 0; i < 50; ++i) Await(Duskel::Async::Yield());
    Clock.Advance(std::chrono::seconds(5));
    for (int i = 0; i < 50; ++i) Await(Duskel::Async::Yield());
    EXPECT_EQ(EventOutbox::Instance().WaitingCount(), 2u); // the game's start, and the panel, which counts only once

    account.IsPrivacyPolicyAccepted = true;
    // Install_Begin is recorded, answered with 503, and sent again before Menu_Shown, so a retry
    // keeps the order.
    NextAnswerStatus = 503; // the first event is sent again
    EXPECT_THAT(WaitForEvents(), ElementsAre("attribution Install_Begin {}", "attribution Install_Begin {}",
                                             "attribution Menu_Shown {}"));

    NextAnswerStatus = 400; // a rejected event isn't sent again
    // The 400 meets levelup_0, which still appears just once; the later levels get 200 again.
    for (const int32_t level : {0, 1, 2, 3, 5, 10}) CallIfRegistered(&IAttribution::TrackLevelUp, level);
    // Levels 1 and 3 aren't reported.
    EXPECT_THAT(WaitForEvents(), ElementsAre("attribution levelup_0 {}", "attribution levelup_2 {}",
                                             "attribution levelup_5 {}", "attribution levelup_10 {}"));
    // Level, days since the registration and title points: enough for both criteria in ZRAppsFlyer.json.
    for (int i = 0; i < 2; ++i) CallIfRegistered(&IAttribution::TrackLoyalUserCriteria, 20, 40, 500);
    // Four lines would arrive here if the second round of the loop counted as well.
    EXPECT_EQ(WaitForEvents().size(), 2u) << "each criterion must be reported only once";

    Await(ZRAppsFlyer::DisposeInstanceAsync());
    // Nothing may enter the outbox after the disposal, so the wait below ends with an empty list.
    TrackEvent("after the end");
    EXPECT_THAT(WaitForEvents(), IsEmpty());
}

TEST_F(EventsTest, PendingEventsAreSentInTheNextRun) {
    auto& account = Profile::Instance().AuthenticationSettings;
    account.IsPrivacyPolicyAccepted = false;
    const auto add = [](const char* name, const char* link) {
        EventOutbox::Instance().Add("attribution", EventOutbox::Describe(name, {{"link", link}}));
    };
    add("first", "http://a/?code=1234");
    add("second", "http://b/");
    // Ends the first run while both events wait. The next Instance() creates a new outbox, which
    // has to find them in storage.
    EventOutbox::FreeInstance();
    account.IsPrivacyPolicyAccepted = true;
    // Codes in links are secret, and aren't sent.
    EXPECT_THAT(WaitForEvents(), ElementsAre("attribution first {\"link\":\"http://a/?code=***\"}",
                                             "attribution second {\"link\":\"http://b/\"}"));
    // Another restart shows that delivered events have left the storage as well; otherwise they
    // would be sent again in the next run.
    EventOutbox::FreeInstance();
    EXPECT_EQ(EventOutbox::Instance().WaitingCount(), 0u);
}

TEST_F(EventsTest, AFailingServiceDoesNotBlockOthers) {
    IsAttributionDown = true;
    for (const char* service : {"attribution", "analytics", "attribution"})
        EventOutbox::Instance().Add(service, EventOutbox::Describe(service, {}));
    // Of three events, the one for analytics gets through although an undeliverable one was added
    // before it, which leaves two.
    StepUntil([&] { return EventOutbox::Instance().WaitingCount() == 2; });
    IsAttributionDown = false;
    EXPECT_THAT(WaitForEvents(),
                ElementsAre("analytics analytics {}", "attribution attribution {}", "attribution attribution {}"));
}

TEST_F(EventsTest, AnalyticsReceivesSomeEventsOnce) {
    LogEvent(ZRFirebaseEvents::RuneCountChanged); // ignored, since analytics hasn't started yet
    Await(ZRFirebaseAnalytics::InitAsync());
    // Both events are logged twice: the rune count arrives once, the level-up both times. The
    // share of 0.5 has an exact binary form, so its text is predictable.
    for (int i = 0; i < 2; ++i) LogEvent(ZRFirebaseEvents::RuneCountChanged);
    for (int i = 0; i < 2; ++i) LogEvent(ZRFirebaseEvents::LevelUp, {{"level", 3}, {"name", "a"}, {"share", 0.5f}});
    EXPECT_THAT(WaitForEvents(),
                ElementsAre("analytics rune_count_changed {}",
                            "analytics player_level_increased {\"level\":3,\"name\":\"a\",\"share\":0.5}",
                            "analytics player_level_increased {\"level\":3,\"name\":\"a\",\"share\":0.5}"));
    ZRFirebaseAnalytics::Dispose();
}

}
