/*
 * Checks how graphics settings are chosen for a device, tried, saved and handed to the engine. The
 * tests of QualityTest launch a small program that creates the quality manager, and then follow
 * its cycle: a selection is pending at first, applying it puts it to use for a trial, and saving
 * it keeps it for the next start. The player's own preset starts from the values of another one
 * and collects its changes as pending values until they are saved.
 */
#include "app/Program.h"
#include "base/Describe.h"
#include "client/presentation/quality/QualityManager.h"
#include "core/storage/ILocalPrefs.h"
#include "game/data/kinds/Arenas.h"
#include "ui/boards/UIMessageBoard.h"

#include <gmock/gmock.h>

namespace {

using BX::Core::Engine::LocalPrefs;
using testing::ElementsAre;

ScreenParams DisplayOf(int32_t width, int32_t height, int32_t dpi) { return {{width, height}, dpi}; }

TEST(DeviceTiers, TheFastestTierWhoseRequirementsAreMetIsUsed) {
    const auto large = base::Make<ZRQualitySettings>(), small = base::Make<ZRQualitySettings>(),
               slow = base::Make<ZRQualitySettings>(), fallback = base::Make<ZRQualitySettings>();
    AndroidQualityMapping tiers; // also used on Linux
    // A tier requires a processor frequency, memory and a frame rate. It has a preset for each kind of display.
    tiers.QualityPairs = {{{2000, 3000, 50}, {{DisplayOf(1920, 1080, 200), large}, {DisplayOf(1280, 720, 0), small}}},
                          {{1000, 1000, 20}, {{DisplayOf(800, 600, 0), slow}}}};
    tiers.FallbackSettings = fallback;
    // Equal values meet the requirements, and 1080 x 1920 counts as 1920 x 1080, so turning the
    // device changes nothing.
    EXPECT_EQ(tiers.GetQualitySettings({2000, 3000, 50}, DisplayOf(1080, 1920, 200)), large);
    // With 199 dpi, the display misses the 200 that the large preset needs and gets the other
    // preset of the same tier.
    EXPECT_EQ(tiers.GetQualitySettings({0, 0, 0}, DisplayOf(1920, 1080, 199)), small)
        << "a device that reports no values is considered fast";
    EXPECT_EQ(tiers.GetQualitySettings({2000, 3000, 50}, DisplayOf(800, 600, 200)), slow)
        << "the screen is too small for the faster tier";
    // 19 frames per second is one too few even for the slower tier.
    EXPECT_EQ(tiers.GetQualitySettings({2000, 3000, 19}, DisplayOf(1920, 1080, 200)), fallback);

    GraphicCardsPerformance cards;
    cards.GraphicCardInfos = {{"Adreno (TM) 630", 55}};
    // Case, the trademark sign and the separator don't matter in a name, but the number does: an
    // unknown card has 0.
    EXPECT_EQ(cards.GetFps("adreno-630"), 55);
    EXPECT_EQ(cards.GetFps("adreno 640"), 0);
}

class QualityLauncher final : public PlainLauncher {
    Task HandleLaunch() override { return QualityManager::CreateInstanceAsync(); }
    RECORD(QualityLauncher)
};
DESCRIBE(QualityLauncher, Base<engine::Component>)

/// Uses the game's own presets.
struct QualityTest : testing::Test {
    // Manager() is ready only after the launch, because the launcher's task creates the manager.
    QualityTest() {
        Program.Start();
        Program.WaitUntilLaunched();
    }
    ~QualityTest() override { (void)QualityManager::DisposeInstanceAsync(); }

    // Imitates a new start of the game, so a test sees which settings were really stored. The
    // creation may take frames, so the program is stepped until it completes.
    void Restart() {
        (void)QualityManager::DisposeInstanceAsync();
        const auto creating = QualityManager::CreateInstanceAsync();
        Program.StepUntil([&] { return creating.IsCompleted(); });
        creating.GetResult();
    }
    static QualityManager& Manager() { return QualityManager::Instance(); }
    static ZRQualitySettingsCustom& GetCustomSettings() { return *Manager().CustomQuality(); }
    // Returns an id to compare with SettingsId(), whereas SelectPreset takes an index in
    // AvailableSettings().
    static int32_t GetCurrentPreset() { return Manager().Settings().SettingsId(); }
    static void SelectPreset(int32_t index) { Manager().SetPendingSettings(Manager().AvailableSettings()[index]); }
    static void SelectCustomPreset() { Manager().SetPendingSettings(Manager().CustomQuality()); }

    ::Program<QualityLauncher> Program;
};

TEST_F(QualityTest, TrialSettingsAreRevertedUnlessTheyAreSaved) {
    const int32_t firstId = GetCurrentPreset();
    EXPECT_FALSE(LocalPrefs().HasKey("SelectedQualitySettings"));
    EXPECT_FALSE(Manager().HasPendingChanges());
    // Picks a preset that isn't in use, whichever one the manager started with, so that selecting
    // it is a real change.
    const int32_t otherIndex = firstId == Manager().AvailableSettings()[0]->SettingsId() ? 1 : 0;
    SelectPreset(otherIndex);
    EXPECT_TRUE(Manager().HasPendingChanges());
    Manager().ApplyPendingSettings();
    EXPECT_NE(GetCurrentPreset(), firstId);
    Manager().RevertPendingSettings(/*loadSavedSettings*/ true);
    EXPECT_EQ(GetCurrentPreset(), firstId);

    SelectPreset(otherIndex);
    // Saving without ApplyPendingSettings() has to be enough for the next start.
    Manager().SavePendingSettings();
    Restart();
    EXPECT_EQ(GetCurrentPreset(), Manager().AvailableSettings()[otherIndex]->SettingsId());
    EXPECT_EQ(engine::Quality::Current().PixelLightCount, Manager().Settings().PixelLightCount);
}

TEST_F(QualityTest, PlayersMixAPresetOfTheirOwn) {
    SelectPreset(2);
    // A copy of the values, still valid when Restart() has replaced the manager and its presets.
    const QualityValues beautiful = *Manager().AvailableSettings()[2];
    SelectCustomPreset();
    EXPECT_TRUE(GetCustomSettings().PendingQualitySettings().IsEquivalent(beautiful));
    int events = 0;
    Subscriptions subscriptions;
    subscriptions.Add(Manager().EventBenchmarkStateUpdated, [&] { ++events; });
    GetCustomSettings().UpdatePendingSettings("TargetFramerate", 61);
    EXPECT_EQ(GetCustomSettings().PendingQualitySettings().TargetFramerate, 60)
        << "61 is out of range, so it is ignored";
    GetCustomSettings().UpdatePendingSettings("TargetFramerate", 45);
    GetCustomSettings().UpdatePendingSettings("DisableGrassSettingsString", true);
    GetCustomSettings().UpdatePendingSettings("ShadowDistanceSettingsString", 150.9f);
    EXPECT_EQ(events, 4) << "the ignored value also raises the event";
    // A value of the wrong type throws, whereas one of the right type that is out of range is
    // ignored.
    EXPECT_THROW(GetCustomSettings().UpdatePendingSettings("TargetFramerate", true), base::ArgumentException);
    EXPECT_NE(GetCustomSettings().TargetFramerate, 45);
    Manager().SavePendingSettings();
    EXPECT_FALSE(Manager().HasPendingChanges());
    // Changes are found by comparison with the saved values: 50 differs from 45, and going back to
    // 45 leaves nothing to save.
    GetCustomSettings().UpdatePendingSettings("TargetFramerate", 50);
    EXPECT_TRUE(Manager().HasPendingChanges());
    GetCustomSettings().UpdatePendingSettings("TargetFramerate", 45);
    EXPECT_FALSE(Manager().HasPendingChanges());

    for (int starts = 0; starts < 2; starts++) {
        Restart();
        EXPECT_EQ(GetCurrentPreset(), GetCustomSettings().SettingsId());
        EXPECT_EQ(GetCustomSettings().TargetFramerate, 45);
        // The fraction of 150.9 is cut off; rounding would give 151.
        EXPECT_EQ(GetCustomSettings().Shadows.BattleShadowDistance, 150);
        EXPECT_TRUE(GetCustomSettings().LocationQualityOf(ArenaType::Paris).DisableGrass);
        EXPECT_EQ(GetCustomSettings().DeadPoolSize, beautiful.DeadPoolSize)
            << "players can't change this value, so it stays that of the preset";
        Manager().SavePendingSettings(); // saving unchanged settings must keep them for the second start
    }
}

TEST_F(QualityTest, ThePlayersSettingsReachTheEngine) {
    SelectCustomPreset();
    // On comes first, so the second pass proves that the limit on the render height is removed
    // again.
    for (const bool isOn : {true, false}) {
        GetCustomSettings().UpdatePendingSettings("HalfResolutionSettingsString", isOn);
        Manager().ApplyPendingSettings();
        EXPECT_EQ(engine::Quality::Current().MaxRenderHeight > 0, isOn);
    }
    SelectPreset(0);
    Manager().ApplyPendingSettings();
    EXPECT_TRUE(engine::Quality::Current().HasMovingProjectors)
        << "all presets enable this setting, because it also shows the path to the player's destination";
    EXPECT_EQ(UIMessageBoard::BlurIterations, 0);
    EXPECT_FALSE(engine::Quality::Current().HasSunShafts || engine::Quality::Current().HasPostProcessing);
    SelectPreset(2);
    Manager().ApplyPendingSettings();
    EXPECT_TRUE(engine::Quality::Current().HasSunShafts && engine::Quality::Current().HasPostProcessing);
    EXPECT_TRUE(engine::Quality::Current().HasMovingProjectors);
    EXPECT_EQ(UIMessageBoard::BlurIterations, 3);
}

TEST(BattleLocationQuality, OfTwoDistancesForALayerTheLastCounts) {
    BattleLocationQuality quality;
    quality.CameraCullingSettings = {{{0x300}, 50}, {{0x200}, 60}}; // layers 8 and 9, and then only 9
    const auto distances = quality.GetCameraLayerDistances();
    // These are layers 7 to 10. Layer 8 keeps 50, the second entry overwrites layer 9 with 60, and
    // the layers around them stay at 0.
    EXPECT_THAT(std::span(distances).subspan(7, 4), ElementsAre(0, 50, 60, 0));
}

}
