#include "game/balance/BalanceManager.h"
#include "screens/VillageScreensTest.h"
#include "tutorial/comics/ComicsEpisodeScrollItem.h"
#include "ui/screens/PanelType.h"

namespace {

using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;

/// The great hall shows which stories exist.
struct SagasTest : VillageScreensTest {
    SagasTest() { Enter(PanelType::GreatHallPanel, VillageBuildingType::GreatHall); }
    ~SagasTest() override {
        HideAll();
        Frontend().HidePanel();
        WaitForScreens();
    }
    /// Returns the texts of its entries, and all others.
    static std::vector<std::string> Texts(const engine::SceneObject& screen) {
        std::vector<std::string> texts;
        for (const auto& text : screen.GetAllBelow<ZRText>()) texts.push_back(text->Text());
        return texts;
    }
    static int32_t Entries(const engine::SceneObject& screen) {
        return screen.GetAllBelow<ComicsEpisodeScrollItem>(engine::Inactive::Included).Count();
    }
    std::vector<std::string> PageOf(ComicsBundleType bundle) {
        Halves().ShowComicsBundleInfo(bundle);
        WaitForScreens();
        return Texts(Halves().GetPanel(SubpanelType::GreatHallCharacter, PanelSide::Left).GetObject());
    }
};

TEST_F(SagasTest, AHeroTellsWhatHisSagaHolds) {
    EXPECT_THAT(PageOf(ComicsBundleType::Rurik), Contains(AllOf(HasSubstr("Rurik comes to fight"), HasSubstr("2."))));
    EXPECT_EQ(Entries(Halves().GetObject()), 2);
    EXPECT_THAT(PageOf(ComicsBundleType::AllCharacters), Contains(HasSubstr("Rurik, Gunnar, Witch")));
    EXPECT_EQ(Entries(Halves().GetObject()), Balance().CharacterEpisodes.Count());
}

TEST_F(SagasTest, AllEpisodesStandInAList) {
    const int32_t count = Balance().CharacterEpisodes.Count();
    Tap(*Frontend().CurrentPanel(), "ways/stories");
    WaitForScreens();
    EXPECT_EQ(Entries(Subpanels().CurrentPanel()->GetObject()), count);
    HideAll();
    Village().OpenedComicEpisodes = {1};
    EXPECT_EQ(Entries(ShowSubpanel(PanelType::HistoryPanel).GetObject()), count + 1);
}

}
