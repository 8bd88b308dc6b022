#include "app/sound/SoundManager.h"
#include "protocol/metagame/CharacterCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/hall/GreatHallPanel.h"

namespace {

struct GreatHallTest : VillageScreensTest {
    GreatHallTest() {
        Await(SoundManager::CreateInstanceAsync());
        Enter<GreatHallPanel>(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
        Host->Told();
    }
    ~GreatHallTest() override {
        HideAll();
        Frontend().HidePanel();
        WaitForScreens();
        Await(SoundManager::DisposeInstanceAsync());
    }
};

TEST_F(GreatHallTest, SomeHeroesBringTheirStory) {
    Host->Say<ZR_MultiplayerCore::CmdBuyCharacterAnswerDesc>([](auto& answer) {
        answer.CharacterInfo.Character.DBID = 4711;
        answer.CharacterInfo.Character.Type = ToCharacterViewType(PremiumCharacterType::Rurik);
    });
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::ComicsBundleBought);
}

}
