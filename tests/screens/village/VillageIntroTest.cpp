/*
 * Plays the village intro through the UI manager, and checks that the interface camera is off
 * while it runs and on again afterwards, whether a touch ends the intro or it is hidden directly.
 * The fixture supplies the camera manager, and disposes of it at the end.
 */
#include "screens/village/VillageIntro.h"

#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "screens/VillageScreensTest.h"

namespace {

struct VillageIntroTest : VillageScreensTest {
    VillageIntroTest() {
        engine::Scene::Create("village_center"); // an object that the cameras look for
        Await(CameraManagerVillage::CreateInstanceAsync());
    }
    ~VillageIntroTest() override { Await(CameraManagerVillage::DisposeInstanceAsync()); }
    /// Runs frames until `isDone` returns true, and returns the time in seconds.
    float MeasureTimeUntil(const std::function<bool()>& isDone) {
        int frames = 0;
        // Gives up after 1000 frames, or 20 seconds, so that an event that never comes fails the
        // check instead of hanging the test.
        for (; !isDone() && frames < 1000; ++frames) RunFrames(1);
        return frames * 0.02f;
    }
};

TEST_F(VillageIntroTest, ATouchEndsTheIntroAndShowsTheVillage) {
    auto& screens = UIManager::Instance();
    screens.ShowVillageIntro();
    auto& container = *UIManager::VillageIntroContainer.As<VillageIntroContainer>();
    bool hasFinished = false;
    container.EventIntroHasFinishedPlaying += [&] { hasFinished = true; };
    EXPECT_FALSE(screens.UICamera()->IsOn());
    dynamic_cast<VillageIntroPanel&>(*container.CurrentPanel()).OnClick();
    // About 75 frames of 0.02 seconds, give or take 5. The later measurement starts again from
    // zero.
    EXPECT_NEAR(MeasureTimeUntil([&] { return hasFinished; }), 1.5f, 0.1f)
        << "the picture fades, and stays dark for a moment";
    EXPECT_TRUE(screens.UICamera()->IsOn());
    EXPECT_TRUE(CameraManagerVillage::Instance().IsCameraInputActive());
    EXPECT_NEAR(MeasureTimeUntil([] { return !UIManager::VillageIntroContainer; }), 1.5f, 0.1f)
        << "the village appears, and a moment later the intro is removed";
}

TEST_F(VillageIntroTest, HidingTheIntroShowsTheOtherScreensAgain) {
    auto& screens = UIManager::Instance();
    screens.ShowVillageIntro();
    EXPECT_FALSE(screens.UICamera()->IsOn());
    screens.HideVillageIntro();
    EXPECT_TRUE(screens.UICamera()->IsOn() && screens.HeaderCamera()->IsOn());
}

}
