#include "client/battle/WholeBattle.h"
#include "screens/options/GraphicsOptionsSubpanel.h"
#include "screens/options/OptionsPanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/screens/PanelType.h"

namespace {

/// A player in the village who tries another quality.
struct BenchmarkTest : testing::Test, ClientProgram {
    BenchmarkTest() { Village.StartsBattles = false; }
    ~BenchmarkTest() override { EXPECT_THAT(Errors, testing::IsEmpty()); }

    static QualityManager& Quality() { return QualityManager::Instance(); }
    static int32_t SavedPreset() {
        return BX::Core::Engine::LocalPrefs().GetInt(QualityManager::SelectedQualitySettingsString, -1);
    }
    /// Starts the benchmark from the options.
    void TryPreset(int32_t preset) {
        ASSERT_TRUE(RunUntil(60, [] { return IsVillageShown() && SubpanelsContainer::Current(); }));
        SubpanelsContainer::Current()->ShowPanel(PanelType::OptionsPanel);
        const auto isOpen = [] {
            return dynamic_cast<OptionsPanel*>(SubpanelsContainer::Current()->CurrentPanel().Get());
        };
        ASSERT_TRUE(RunUntil(20, isOpen));
        Quality().SetPendingSettings(Quality().AvailableSettings()[preset]);
        isOpen()->GetObject().GetInChildren<BenchmarkQualityBehaviour>(engine::Inactive::Included)->RunBenchmark();
        ASSERT_TRUE(RunUntil(60, [] { return IsBattleInState(BattleSessionState::Battle); }));
        EXPECT_EQ(Quality().Settings().SettingsId(), Quality().AvailableSettings()[preset]->SettingsId());
    }
    void Answer(int32_t button) {
        auto& boards = UIMessageBoard::Instance();
        ASSERT_TRUE(RunUntil(60, [&] { return boards.CurrentMessage() && !boards.IsLoadingPanel(); }));
        EXPECT_EQ(dynamic_cast<ZRMessageBoardPanel&>(*boards.CurrentMessage()).MessageType(),
                  UIMessageBoardType::ApplyBenchmarkSettings);
        boards.CurrentMessage()->Buttons()[button]->Control()->Down();
        boards.CurrentMessage()->Buttons()[button]->Control()->ClickAndRelease();
        EXPECT_TRUE(RunUntil(60, [] { return IsVillageShown(); }));
    }
};

TEST_F(BenchmarkTest, APlayerKeepsAQualityAfterAFightOrNot) {
    ASSERT_TRUE(RunUntil(60, [] { return IsVillageShown(); }));
    const int32_t before = Quality().Settings().SettingsId(), kept = SavedPreset();
    const int32_t other = Quality().AvailableSettings()[0]->SettingsId() == before ? 1 : 0;
    TryPreset(other);
    EXPECT_EQ(SavedPreset(), kept) << "the previous preset is restored if the game is killed";
    Answer(1);
    EXPECT_EQ(Quality().Settings().SettingsId(), before);

    TryPreset(other);
    Answer(0);
    EXPECT_EQ(SavedPreset(), Quality().AvailableSettings()[other]->SettingsId());
    EXPECT_EQ(Quality().Settings().SettingsId(), SavedPreset());
}

}
