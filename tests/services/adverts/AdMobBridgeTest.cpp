/*
 * Runs the advert bridge against a local web server whose folder the test fills with an advert: a
 * description, a picture and a sound. The constructor directs the gateway to this server and gives
 * consent before it initialises the bridge. A test then starts an advert with ShowAdvert, steps
 * the app's clock or reports input, and learns from WaitForResult whether the player earned the
 * reward.
 */
#include "services/adverts/AdMobBridge.h"

#include "TempFolder.h"
#include "WebServer.h"
#include "app/AsyncHeadless.h"
#include "app/profile/Profile.h"
#include "base/File.h"
#include "engine/device/DeviceStore.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "services/adverts/AdvertScreen.h"
#include "services/support/HTTPUtils.h"

#include <gmock/gmock.h>

namespace {

using ZR_Client::AdMobBridge;

/// An advert network on a real web server.
struct AdMobBridgeTest : AsyncHeadless {
    AdMobBridgeTest() {
        // The address is kept in a static member, so that the function below can use it without
        // capturing anything.
        s_url = AdvertServer.Url("/");
        HTTPUtils::Gateway = [](std::string_view path) { return s_url + std::string(path); };
        HTTPUtils::IsGatewayOpen = [] { return true; };
        Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;
        Await(AdMobBridge::InitAsync());
        // The folder must exist before AddServerFile writes into it.
        std::filesystem::create_directories(AdvertServer.Folder / "outside/adverts");
        AddServerFile(
            "next",
            R"({"Picture":"axe.png","Sound":"axe.flac","Languages":{"english":{"Title":"Axes","Text":"Sharp"}}})");
        // The picture and the sound are copies of the game's own files, so that they can really be
        // decoded.
        AddServerFile("axe.png", base::AsText(base::ReadFile("content/resources/gui/shield.png")));
        AddServerFile("axe.flac",
                      base::AsText(base::ReadFile("content/generated/resources/audio/clips/battle_narration/"
                                                  "narration_KillStreak.flac")));
    }
    ~AdMobBridgeTest() override {
        // These instances are global and would outlive the fixture. Without this, the next test
        // would start with the bridge and the consent of this one.
        BX::Core::SingletonManual<IAdverts>::SetInstance(nullptr);
        Profile::FreeInstance();
    }
    void AddServerFile(const std::string& name, std::string_view content) const {
        base::WriteFile(AdvertServer.Folder / ("outside/adverts/" + name), base::AsBytes(content));
    }
    static engine::Handle<AdvertScreen> Screen() { return engine::Scene::FindFirst<AdvertScreen>(); }

    Duskel::Async::Task<bool> ShowAdvert() {
        auto show = BX::Core::SingletonManual<IAdverts>::Instance()->ShowAdAsync();
        // Waits for whichever comes first: the screen appears, or the task ends without one
        // because there is nothing to show. Waiting for the screen alone would never end in the
        // second case.
        StepUntil([&] { return show.IsCompleted() || Screen(); });
        return show;
    }
    bool WaitForResult(Duskel::Async::Task<bool> show) {
        StepUntil([&] { return show.IsCompleted(); });
        // One more step gives the screen time to leave the scene after the task has completed.
        App->Step(0.1);
        EXPECT_FALSE(Screen());
        return show.GetResult();
    }

    TempFolder DataFolder;
    // The store uses the folder's path, so the folder is declared first. It is then also destroyed
    // after the store.
    engine::DeviceStore Store{DataFolder.Path};
    WebServer AdvertServer;
    static inline std::string s_url;
};

TEST_F(AdMobBridgeTest, RewardsPlayersWhoWatchToTheEnd) {
    const auto advert = ShowAdvert();
    // The limit lies between the two steps: after 14 seconds the advert must still run, and after
    // 15.1 it must be over.
    App->Step(14);
    EXPECT_FALSE(advert.IsCompleted());
    App->Step(1.1);
    EXPECT_TRUE(WaitForResult(advert));

    const auto cancelled = ShowAdvert();
    App->Step(5);
    engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, true});
    EXPECT_FALSE(WaitForResult(cancelled));
    // The key is released again, or it would still count as held during the next advert.
    engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, false});
    App->Step(0.1);

    const auto closed = ShowAdvert(); // a click closes it only if it hits the close button
    engine::Input::Current().Report(engine::FingerDown{1, {640, 360}});
    // Two steps pass, so that a wrong reaction to the first touch would have shown before the
    // check.
    App->Step(0.1);
    App->Step(0.1);
    EXPECT_FALSE(closed.IsCompleted());
    // The first finger was never lifted, so this touch has another number. Its position is on the
    // close button, and closing early gives no reward.
    engine::Input::Current().Report(engine::FingerDown{2, {1228, 668}});
    EXPECT_FALSE(WaitForResult(closed));
}

// Each case ends without a reward: no consent, a picture that can't be decoded, a description that
// isn't JSON, and no description at all.
TEST_F(AdMobBridgeTest, ShowsNothingWithoutAWholeAdvertAndConsent) {
    // Consent is withdrawn after the bridge was initialised, so it has to be looked at again for
    // each advert.
    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = false;
    EXPECT_FALSE(WaitForResult(ShowAdvert()));
    Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true;
    AddServerFile("axe.png", "no picture");
    EXPECT_FALSE(WaitForResult(ShowAdvert()));
    AddServerFile("next", "no advert");
    EXPECT_FALSE(WaitForResult(ShowAdvert()));
    std::filesystem::remove(AdvertServer.Folder / "outside/adverts/next");
    EXPECT_FALSE(WaitForResult(ShowAdvert()));
}

}
