/*
 * Tests the download of the game's main file with the fixture itself as both the app store and the
 * analytics service. Calls to either end up in one CallLog, so the tests can compare their order.
 * FilePath decides whether the store has the file: a test changes it to let the file appear, and
 * the downloader under test must notice.
 */
#include "client/workflow/ObbDownloader.h"

#include "app/AsyncHeadless.h"
#include "engine/input/Input.h"
#include "services/analytics/IAnalytics.h"
#include "ui/touch/Control.h"

#include <gmock/gmock.h>

namespace {

using BX::Core::SingletonManual;
using BX::Core::Engine::TickableManager;
using engine::CallLog;
using testing::ElementsAre;

/// An app store that delivers the game's main file, and an analytics service that counts the progress of new players.
struct ObbDownloaderTest : AsyncHeadless, IExpansionFiles, IAttribution {
    ObbDownloaderTest() {
        SingletonManual<IExpansionFiles>::SetInstance(this);
        SingletonManual<IAttribution>::SetInstance(this);
        // Differs from the value that the destructor sets for other tests, so a downloader that
        // simply turned ticking on at its end would be noticed.
        TickableManager::Enabled = false;
    }
    ~ObbDownloaderTest() override {
        EXPECT_FALSE(TickableManager::Enabled) << "the downloader must restore the previous value";
        TickableManager::Enabled = true;
        SingletonManual<IExpansionFiles>::SetInstance(nullptr);
        SingletonManual<IAttribution>::SetInstance(nullptr);
        EXPECT_THAT(Errors, ElementsAre());
    }
    void SetPublicKey(const std::string&) override {}
    std::string MainFilePath() const override { return FilePath; }
    void BeginDownload() override { CallLog::Add("download"); }
    void TrackEvent(const std::string& name, const EventParams&) override {
        // Keeps what follows the 14 characters of the prefix: "Install_Stage_ResourcesOk" becomes
        // "ResourcesOk". A name shorter than the prefix would throw.
        CallLog::Add(name.substr(std::string("Install_Stage_").size()));
    }
    void TrackLevelUp(int32_t) override {}
    void TrackLoyalUserCriteria(int32_t, int32_t, int32_t) override {}

    std::string FilePath;
};

TEST_F(ObbDownloaderTest, TheGameContinuesWhenItsFileExists) {
    FilePath = "main.obb";
    Await(ObbDownloader::DownloadAsync());
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("ResourcesOk"));
}

TEST_F(ObbDownloaderTest, ThePlayerCanRetryTheDownloadOfAMissingFile) {
    // Not awaited yet, because it can't finish until the file exists.
    const auto download = ObbDownloader::DownloadAsync();
    StepUntil([] { return bool(engine::Scene::Find("download")); });
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("ResourcesFailure"));
    const auto camera = engine::Scene::FindFirst<ObbDownloader>()->GetObject().GetInChildren<engine::Camera>();
    const Vector3f button = camera->WorldToScreen(engine::Scene::Find("download")->Position());
    // The second round shows that the button still works after a download that brought no file.
    for (int i = 0; i < 2; i++) {
        engine::Input::Current().Report(engine::FingerDown{1, {button.X, button.Y}});
        // Holds the finger for 0.1 s of game time, so that the press and the release fall into
        // different frames.
        for (int frame = 0; frame < 5; frame++) App->Step(0.02);
        engine::Input::Current().Report(engine::FingerUp{1});
        for (int frame = 0; frame < 5; frame++) App->Step(0.02);
        EXPECT_THAT(CallLog::PopLines(), ElementsAre("InstallationBegins", "download"));
    }
    FilePath = "main.obb";
    Await(download);
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("InstallationSuccess"));
    // The downloader's object is checked one frame after the end of the task.
    App->Step(0.02);
    EXPECT_FALSE(engine::Scene::FindFirst<ObbDownloader>());
}

}
