/*
 * Checks which stories the great hall lists, both on the pages of the sagas and in the list of all
 * episodes. The fixture enters the building, and its destructor hides the screens and waits for
 * them. The tests open a page, wait, then read its texts or count its entries, mostly against the
 * number of episodes in the balance.
 */
#include "game/balance/BalanceManager.h"
#include "screens/VillageScreensTest.h"
#include "tutorial/comics/ComicsEpisodeScrollItem.h"
#include "ui/screens/PanelType.h"

namespace {

using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;

/// The lists of stories in the great hall.
struct SagasTest : VillageScreensTest {
    SagasTest() { EnterBuilding(PanelType::GreatHallPanel, VillageBuildingType::GreatHall); }
    ~SagasTest() override {
        HideAll();
        Frontend().HidePanel();
        WaitForScreens();
    }
    /// Returns all visible texts of a screen.
    static std::vector<std::string> ReadTexts(const engine::SceneObject& screen) {
        std::vector<std::string> texts;
        for (const auto& text : screen.GetAllInChildren<ZRText>()) texts.push_back(text->Text());
        return texts;
    }
    // Inactive entries count too, while ReadTexts returns only the texts that are visible.
    static int32_t CountEntries(const engine::SceneObject& screen) {
        return screen.GetAllInChildren<ComicsEpisodeScrollItem>(engine::Inactive::Included).Count();
    }
    std::vector<std::string> ReadPage(ComicsBundleType bundle) {
        GetHalves().ShowComicsBundleInfo(bundle);
        WaitForScreens();
        return ReadTexts(GetHalves().GetPanel(SubpanelType::GreatHallCharacter, PanelSide::Left).GetObject());
    }
};

TEST_F(SagasTest, AHerosPageShowsTheContentsOfTheirSaga) {
    EXPECT_THAT(ReadPage(ComicsBundleType::Rurik), Contains(AllOf(HasSubstr("Rurik comes to fight"), HasSubstr("2."))));
    EXPECT_EQ(CountEntries(GetHalves().GetObject()), 2);
    EXPECT_THAT(ReadPage(ComicsBundleType::AllCharacters), Contains(HasSubstr("Rurik, Gunnar, Witch")));
    EXPECT_EQ(CountEntries(GetHalves().GetObject()), Balance().CharacterEpisodes.Count());
}

TEST_F(SagasTest, AllEpisodesAreInAList) {
    const int32_t count = Balance().CharacterEpisodes.Count();
    Tap(*Frontend().CurrentPanel(), "ways/stories");
    WaitForScreens();
    EXPECT_EQ(CountEntries(Subpanels().CurrentPanel()->GetObject()), count);
    // The list is hidden and shown again after the change, so that it is filled with the unlocked
    // episode in place. The count from the balance stays the same.
    HideAll();
    Village().OpenedComicEpisodes = {1};
    // Once an episode is unlocked, there is one more entry: it plays all unlocked episodes.
    EXPECT_EQ(CountEntries(ShowSubpanel(PanelType::HistoryPanel).GetObject()), count + 1);
}

}
