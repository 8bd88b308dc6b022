#include "screens/VillageScreensTest.h"
#include "screens/rankings/PlayerTitlePanel.h"
#include "ui/screens/PanelType.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

struct PlayerTitleTest : VillageScreensTest {
    ~PlayerTitleTest() override {
        Subpanels().HideAllPanels();
        WaitForScreens();
    }
    PlayerTitlePanel& Open(int32_t points) {
        Village().AddVIPPoints(points - Village().VIPPoints());
        return ShowSubpanel<PlayerTitlePanel>(PanelType::PlayerTitlePanel);
    }
    static std::string TextAt(const Panel& screen, const char* path) {
        return screen.GetObject().Find(path)->Get<ZRText>()->Text();
    }
    /// Returns the bonuses of the selected title, with "-" for those without a number.
    static std::vector<std::string> ReadBonusValues(const Panel& screen) {
        std::vector<std::string> values;
        for (const auto& bonus :
             screen.GetObject().GetAllInChildren<PlayerTitleBonusScrollItem>(engine::Inactive::Included)) {
            const auto value = bonus->GetObject().Find("value");
            values.push_back(value->IsActive() ? value->Get<ZRText>()->Text() : "-");
        }
        return values;
    }
};

TEST_F(PlayerTitleTest, ShowsTheProgressToTheNextTitle) {
    auto& screen = Open(1500);
    SavePicture("Title");
    EXPECT_EQ(TextAt(screen, "window/own/points"), "1 500 / 2 000");
    EXPECT_FLOAT_EQ(screen.GetObject().GetInChildren<BX::Core::Engine::UILegacy::UIProgressBarBehaviour>()->Value(),
                    0.75f);
    EXPECT_THAT(ReadBonusValues(screen), ElementsAre("10%", "10%", "10%", "10%", "2", "-"));

    Village().AddVIPPoints(10000);
    WaitForScreens();
    EXPECT_EQ(TextAt(screen, "window/own/points"), "11 500");
    EXPECT_FALSE(screen.GetObject().Find("window/own/bar")->IsActive());
    EXPECT_THAT(ReadBonusValues(screen), ElementsAre("25%", "30%", "30%", "20%", "2", "4", "-", "-"));
}

TEST_F(PlayerTitleTest, AnotherTitleCanBeSelected) {
    auto& screen = Open(0);
    EXPECT_THAT(ReadBonusValues(screen), IsEmpty());
    const auto titles = screen.GetObject().GetAllInChildren<PlayerTitleScrollItem>();
    titles[3]->Control()->Down();
    titles[3]->Control()->ClickAndRelease();
    WaitForScreens();
    EXPECT_THAT(ReadBonusValues(screen), ElementsAre("15%", "20%", "20%", "15%", "2", "3", "-", "-"));
    SavePicture("Jarl");
    Tap(screen, "window/find_me");
    WaitForScreens();
    EXPECT_THAT(ReadBonusValues(screen), IsEmpty());
    Tap(screen, "window/back");
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel());
}

}
