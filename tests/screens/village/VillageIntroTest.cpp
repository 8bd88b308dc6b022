#include "screens/village/VillageIntro.h"

#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "engine/resources/AssetLibrary.h"
#include "screens/VillageScreensTest.h"

namespace {

struct VillageIntroTest : VillageScreensTest {
    VillageIntroTest() {
        for (const std::string camera : {"camera_village", "camera_village_intro"}) {
            const std::string path = "templates/cameras/" + camera + ".json";
            auto& files = *engine::AssetLibrary::Current().Resources;
            if (files.Has("templates/cameras/" + camera)) continue;
            files.Add(path, [] {
                const auto text = base::AsBytes(R"({ "components": [ { "type": "Camera" } ] })");
                return base::Bytes(text.begin(), text.end());
            });
        }
        Await(CameraManagerVillage::CreateInstanceAsync());
    }
    ~VillageIntroTest() override { Await(CameraManagerVillage::DisposeInstanceAsync()); }
    /// In seconds.
    float TimeUntil(const std::function<bool()>& isDone) {
        int frames = 0;
        for (; !isDone() && frames < 1000; ++frames) Frames(1);
        return frames * 0.02f;
    }
};

TEST_F(VillageIntroTest, ATouchEndsItAndShowsTheVillage) {
    auto& screens = UIManager::Instance();
    screens.ShowVillageIntro();
    auto& container = *UIManager::VillageIntroContainer.As<VillageIntroContainer>();
    bool hasFinished = false;
    container.EventIntroHasFinishedPlaying += [&] { hasFinished = true; };
    EXPECT_FALSE(screens.UICamera()->IsOn());
    dynamic_cast<VillageIntroPanel&>(*container.CurrentPanel()).OnClick();
    EXPECT_NEAR(TimeUntil([&] { return hasFinished; }), 1.5f, 0.1f) << "the picture fades, and stays dark for a moment";
    EXPECT_TRUE(screens.UICamera()->IsOn());
    EXPECT_TRUE(CameraManagerVillage::Instance().IsCameraInputActive());
    EXPECT_NEAR(TimeUntil([] { return !UIManager::VillageIntroContainer; }), 1.5f, 0.1f);
}

}
