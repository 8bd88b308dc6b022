/*
 * Checks that slow or unreachable external services neither hold up the game nor get requests
 * before the player accepts the privacy policy. One list of requests covers sign-ins, sharing,
 * analytics, messages and adverts, and both tests send all of them. The gateway leads to a server
 * that never answers, or to addresses that can't be reached. Time passes only through the manual
 * clock, which Frame advances, while StepTimeCheck measures the real time used.
 */
#include "Clocks.h"
#include "SilentServer.h"
#include "TestBrowser.h"
#include "app/AsyncHeadless.h"
#include "app/profile/Profile.h"
#include "base/ManualClock.h"
#include "engine/device/DeviceStore.h"
#include "services/adverts/AdMobBridge.h"
#include "services/analytics/EventOutbox.h"
#include "services/reminders/FirebaseMessaging.h"
#include "services/social/BXFacebook.h"
#include "services/social/BXVK.h"
#include "services/support/HTTPUtils.h"

#include <gtest/gtest.h>

namespace {

using namespace std::chrono_literals;

/// The game sends requests to all external services, and none of them answers.
struct ExternalServicesTest : AsyncHeadless {
    ExternalServicesTest() {
        s_url = Server->Url();
        HTTPUtils::Gateway = [](std::string_view path) { return s_url + "/" + std::string(path); };
        Await(ZR_Client::AdMobBridge::InitAsync());
        Await(ZRFirebaseMessaging::InitAsync());
        BXFacebook::InitInstance();
        BXVK::InitInstance();
    }
    ~ExternalServicesTest() override {
        // Closing the server breaks the connections, so requests that wait for an answer can end.
        // Otherwise the loop below could wait for adverts that never complete.
        Server.reset();
        for (const auto& advert : m_adverts) StepUntil([&] { return advert.IsCompleted(); });
        BXVK::FreeInstance();
        BXFacebook::FreeInstance();
        for (int i = 0; i < 5; ++i) Frame(); // the callers are notified about the cancellation
        ZRFirebaseMessaging::Dispose();
        BX::Core::SingletonManual<IAdverts>::SetInstance(nullptr);
        EventOutbox::FreeInstance();
        Profile::FreeInstance();
        HTTPUtils::Gateway = m_previousGateway;
    }
    void Frame() {
        Clock.Advance(100ms);
        int frames = 0;
        // The predicate fails at its first check and holds at the second, so the game runs one
        // step in between.
        StepUntil([&] { return frames++ > 0; });
    }

    // The second test traces these by index. The advert tasks are kept, because the destructor has
    // to wait for them.
    const std::function<void()> ServiceRequests[8] = {
        [] { BXFacebook::Instance().Login(); },
        [] { BXVK::Instance().Login(); },
        [] { BXFacebook::Instance().FetchDeferredAppLinkData({}); },
        [] { BXFacebook::Instance().ShowShareDialog("Victory", "", "", "http://127.0.0.1/"); },
        [] { EventOutbox::Instance().Add("attribution", EventOutbox::Describe("levelup_5", {})); },
        [] { ZRFirebaseMessaging::RegisterNotifications({}); },
        [this] { m_adverts.push_back(BX::Core::SingletonManual<IAdverts>::Instance()->ShowAdAsync()); },
        [] { HTTPUtils::LogNewPlayerEventAsync("OnLogin"); },
    };
    const TempFolder Data;
    base::ManualClock Clock;
    engine::DeviceStore Store{Data.Path};
    const TestBrowser Browser;
    std::optional<SilentServer> Server{std::in_place};
    static inline std::string s_url;

private:
    std::vector<Duskel::Async::Task<bool>> m_adverts;
    std::string (*const m_previousGateway)(std::string_view) = HTTPUtils::Gateway;
};

TEST_F(ExternalServicesTest, NoServiceGetsRequestsBeforeThePlayerAgrees) {
    for (const auto& request : ServiceRequests) request();
    // Advances the clock by ten seconds, so that delayed requests and retries would show up as
    // well.
    for (int i = 0; i < 100; ++i) Frame();
    EXPECT_FALSE(Server->HasConnection());
    EXPECT_EQ(Browser.PopPage(), "");
    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;
    // Nothing is requested again here, so a connection shows that something from before was kept
    // and sent after the consent. The clock advances within the predicate, as sending may depend
    // on a timer.
    StepUntil([this] {
        Clock.Advance(100ms);
        return Server->HasConnection();
    });
}

/// The machine may be busy, so only the CPU time of this thread is limited strictly. Waiting for an external service
/// would take many seconds.
struct StepTimeCheck {
    // Checks when the scope ends, so a check declared before a call measures that call. It has to
    // end on the thread where it began, as the CPU time is that of the current thread.
    ~StepTimeCheck() {
        EXPECT_LT(ReadClock(CLOCK_THREAD_CPUTIME_ID) - StartCpuTime, 50ms);
        EXPECT_LT(std::chrono::steady_clock::now() - Start, 2s);
    }
    const std::chrono::nanoseconds StartCpuTime = ReadClock(CLOCK_THREAD_CPUTIME_ID);
    const std::chrono::steady_clock::time_point Start = std::chrono::steady_clock::now();
};

TEST_F(ExternalServicesTest, ExternalServicesDoNotDelayTheGame) {
    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;
    // The first exceptions of a program are slower, especially with sanitizers. So some are thrown before measuring.
    s_url = "http://127.0.0.1:1";
    for (const auto& request : ServiceRequests) request();
    for (int i = 0; i < 20; ++i) Frame();
    // The browser is removed in the second round and stays so, hence the order.
    for (const bool hasBrowser : {true, false}) {
        if (!hasBrowser) Browser.Uninstall();
        // Three ways to fail: a server that accepts and stays silent, a port that refuses at once,
        // and a name that can't be resolved, since "invalid" is a reserved domain.
        for (const std::string& server :
             {Server->Url(), std::string("http://127.0.0.1:1"), std::string("http://no.invalid")}) {
            s_url = server;
            for (size_t i = 0; i < std::size(ServiceRequests); ++i) {
                SCOPED_TRACE(server + " " + std::to_string(i));
                const StepTimeCheck step;
                ServiceRequests[i]();
            }
            // Sending may be quick while a later step blocks, so the next 20 frames, two seconds
            // on the manual clock, are measured one by one.
            for (int i = 0; i < 20; ++i) {
                SCOPED_TRACE(server);
                const StepTimeCheck step;
                Frame();
            }
        }
    }
}

}
