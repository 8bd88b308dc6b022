#include "app/sound/SoundManager.h"
#include "screens/VillageScreensTest.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/SmallBuildings.h"

namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::IsEmpty;

struct HiringTest : VillageScreensTest {
    HiringTest() {
        Await(SoundManager::CreateInstanceAsync());
        EnterBuilding(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
        Host->PopMessages();
    }
    ~HiringTest() override {
        HideAll();
        Frontend().HidePanel();
        WaitForScreens();
        Await(SoundManager::DisposeInstanceAsync());
    }
    void AnswerBoard(int32_t button) {
        BoardTest::Tap(button);
        WaitForBoard();
    }
    void ChangeMoney(ResourceType money, int32_t count) const {
        Village().ChangeResourceCount(money, count, ResourceChangeReason::Tutorial);
    }
};

TEST_F(HiringTest, AHeroIsHiredIfThePlayerAgreesAndCanPay) {
    const auto offer = StoreCharacterInfoUtils::CreateDefault(CharacterType::Berserk);
    ChangeMoney(ResourceType::Silver, offer.Price - Village().Silver() - 1);
    StoreCharacterInfoUtils::TryBuy(offer);
    WaitForBoard();
    ASSERT_EQ(GetShownType(), UIMessageBoardType::ConfirmHireCharacter);
    AnswerBoard(0);
    EXPECT_EQ(GetShownType(), UIMessageBoardType::NotEnoughSilver);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    while (Boards().CurrentMessage()) Hide();

    ChangeMoney(ResourceType::Silver, 1);
    StoreCharacterInfoUtils::TryBuy(offer);
    WaitForBoard();
    AnswerBoard(0);
    EXPECT_EQ(Village().Silver(), 0);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdBuyCharacterDesc")));
    EXPECT_FALSE(IsInputFree()) << "otherwise the player could hire another hero for the same slot";
    AddHiredHero(CharacterViewType::Berserk);
    WaitForScreens();
    EXPECT_TRUE(IsInputFree());
}

TEST_F(HiringTest, LevelsStartAgainAfterTheHighest) {
    auto offer = StoreCharacterInfoUtils::CreateDefault(CharacterType::Berserk);
    const int32_t price = offer.Price;
    int32_t highest = 1;
    for (int32_t i = 0; i < 30; ++i) {
        StoreCharacterInfoUtils::NextLevel(offer);
        highest = std::max(highest, offer.Level);
    }
    while (offer.Level != 1) StoreCharacterInfoUtils::NextLevel(offer);
    EXPECT_EQ(offer.Price, price);
    EXPECT_EQ(highest, std::min(Balance().GeneralSettings->IncreaseTavernCharacterMaxLevel,
                                Balance().GetCharacterMaxLevelByDrakar(Village().Drakkar().Level())));
}

}
