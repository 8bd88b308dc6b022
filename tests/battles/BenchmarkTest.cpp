/*
 * Plays a user who tries a graphics quality in a benchmark battle and then keeps or rejects it.
 * The test runs the client from the village through the options and a battle to the question on
 * the board, and back to the village. TryPreset and ClickBoardButton must alternate in this order,
 * because the first ends in the battle and the second waits for the board and leaves in the
 * village. Between them the test compares the quality in use with the saved one.
 */
#include "client/battle/WholeBattle.h"
#include "screens/options/GraphicsOptionsSubpanel.h"
#include "screens/options/OptionsPanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/screens/PanelType.h"

namespace {

/// A player in the village who tries another graphics quality.
struct BenchmarkTest : testing::Test, ClientProgram {
    BenchmarkTest() { Village.StartsBattles = false; } // only benchmarks start battles
    ~BenchmarkTest() override { EXPECT_THAT(Errors, testing::IsEmpty()); }

    static QualityManager& Quality() { return QualityManager::Instance(); }
    static int32_t SavedQuality() {
        // The result is -1 if no quality has been saved yet.
        return BX::Core::Engine::LocalPrefs().GetInt(QualityManager::SelectedQualitySettingsString, -1);
    }
    /// Starts the benchmark from the options, and waits for its battle.
    void TryPreset(int32_t preset) {
        // The container must exist as well as the village, because the next line uses it without a
        // check.
        ASSERT_TRUE(RunUntil(60, [] { return IsVillageShown() && SubpanelsContainer::Current(); }));
        SubpanelsContainer::Current()->ShowPanel(PanelType::OptionsPanel);
        // This returns null while another panel is shown, so it serves as the condition to wait
        // for and then as access to the panel.
        const auto findOptions = [] {
            return dynamic_cast<OptionsPanel*>(SubpanelsContainer::Current()->CurrentPanel().Get());
        };
        ASSERT_TRUE(RunUntil(20, findOptions));
        // The benchmark tries the pending settings, so they are set before it starts.
        Quality().SetPendingSettings(Quality().AvailableSettings()[preset]);
        findOptions()->GetObject().GetInChildren<BenchmarkQualityBehaviour>(engine::Inactive::Included)->RunBenchmark();
        ASSERT_TRUE(RunUntil(60, [] { return IsBattleInState(BattleSessionState::Battle); }));
        // The new quality must already be in use during the battle, before the player has decided.
        EXPECT_EQ(Quality().Settings().SettingsId(), Quality().AvailableSettings()[preset]->SettingsId());
    }
    /// Waits for the board that asks whether to keep the quality, and clicks one of its buttons.
    void ClickBoardButton(int32_t button) {
        auto& boards = UIMessageBoard::Instance();
        // A loading panel also counts as a current message, so it has to be ruled out before the
        // buttons are used.
        ASSERT_TRUE(RunUntil(60, [&] { return boards.CurrentMessage() && !boards.IsLoadingPanel(); }));
        EXPECT_EQ(dynamic_cast<ZRMessageBoardPanel&>(*boards.CurrentMessage()).MessageType(),
                  UIMessageBoardType::ApplyBenchmarkSettings);
        boards.CurrentMessage()->Buttons()[button]->Control()->Down();
        boards.CurrentMessage()->Buttons()[button]->Control()->ClickAndRelease();
        EXPECT_TRUE(RunUntil(60, [] { return IsVillageShown(); }));
    }
};

TEST_F(BenchmarkTest, PlayersCanKeepOrRejectAQualityAfterABattle) {
    ASSERT_TRUE(RunUntil(60, [] { return IsVillageShown(); }));
    const int32_t previousQuality = Quality().Settings().SettingsId(), previouslySaved = SavedQuality();
    // The preset must differ from the current quality, or keeping and rejecting would look the
    // same. Preset 0 is taken unless it is the current one, then preset 1.
    const int32_t otherPreset = Quality().AvailableSettings()[0]->SettingsId() == previousQuality ? 1 : 0;
    TryPreset(otherPreset);
    EXPECT_EQ(SavedQuality(), previouslySaved) << "if the game is killed now, it must start with the previous quality";
    ClickBoardButton(1); // back to the previous quality
    EXPECT_EQ(Quality().Settings().SettingsId(), previousQuality);

    // The rejection has restored the first quality, so the same preset is a real change again.
    TryPreset(otherPreset);
    ClickBoardButton(0); // keep the new one
    EXPECT_EQ(SavedQuality(), Quality().AvailableSettings()[otherPreset]->SettingsId());
    EXPECT_EQ(Quality().Settings().SettingsId(), SavedQuality());
}

}
