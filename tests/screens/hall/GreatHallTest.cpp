#include "app/sound/SoundManager.h"
#include "screens/VillageScreensTest.h"
#include "screens/hall/GreatHallPanel.h"
#include "ui/locks/TutorialComponentsContainer.h"
#include "ui/locks/TutorialTargets.h"
#include "ui/screens/PanelType.h"
#include "village/heroes/Arsenal.h"

namespace {

struct GreatHallTest : VillageScreensTest {
    GreatHallTest() {
        Await(SoundManager::CreateInstanceAsync());
        EnterBuilding<GreatHallPanel>(PanelType::GreatHallPanel, VillageBuildingType::GreatHall);
        Host->PopMessages();
    }
    ~GreatHallTest() override {
        HideAll();
        Frontend().HidePanel();
        WaitForScreens();
        Await(SoundManager::DisposeInstanceAsync());
    }
};

/// The game currently puts no heroes for hire in the hall, so the test adds one.
TEST_F(GreatHallTest, HeroesForHireHaveABubbleAboveThem) {
    auto& hall = engine::Scene::Create("hall").Add<GreatHallInteriorRenderer>();
    auto& slot = engine::Scene::Create("slot").Add<VillageCharacterSlot>();
    auto& screen = dynamic_cast<GreatHallPanel&>(*Frontend().CurrentPanel());
    const base::Ref<ZR_Core::CharacterDesc> hero = Village().Arsenal().Characters().begin()->Value;
    hero->Type = CharacterViewType::Berserk;
    slot.SetCharacter(VillageCharacterType::Regular, hero);
    slot.CreateCharacterRenderer();
    const auto makeLogger = [](const char* what) {
        return [what](CharacterBubbleBehaviour& bubble) {
            engine::CallLog::Add(what + base::EnumText(bubble.CharacterDesc()->Type));
        };
    };
    const Handler<CharacterBubbleBehaviour&> add = makeLogger("here is "), remove = makeLogger("gone is ");
    const auto bubble = [&] { return hall.GetObject().GetInChildren<CharacterBubbleBehaviour>(); };

    const auto targets = base::Make<TutorialComponentsContainer>();
    const auto findArrowTarget = [&] { return targets->GetComponent<TutorialClickTarget>("hall_bubble_ordinary"); };
    screen.OnInteriorShown(hall);
    hall.EventCharacterWithBubbleAppeared.SafeInvoke(slot);
    EXPECT_EQ(findArrowTarget()->Control(), bubble()->Control()) << "the tutorial can point at the bubble";
    screen.StartBubblesCollection(add, remove);
    EXPECT_THAT(engine::CallLog::PopLines(), testing::ElementsAre("here is Berserk"));
    EXPECT_GT(bubble()->GetObject().Position().Y, 1.5f);
    hall.EventCharacterWithBubbleDisappeared.SafeInvoke(slot);
    EXPECT_THAT(engine::CallLog::PopLines(), testing::ElementsAre("gone is Berserk"));
    EXPECT_THROW(findArrowTarget(), base::KeyNotFoundException);

    hall.EventCharacterWithBubbleAppeared.SafeInvoke(slot);
    RunFrames(1);
    bubble()->Control()->Down();
    bubble()->Control()->ClickAndRelease();
    WaitForScreens();
    EXPECT_TRUE(VillageSubpanels::Current()) << "the bubble opens the player's heroes";
    screen.OnInteriorHide(hall);
    EXPECT_THAT(engine::CallLog::PopLines(), testing::ElementsAre("here is Berserk", "gone is Berserk"));
    RunFrames(1);
    EXPECT_FALSE(bubble());
    slot.DestroyCharacterRenderer();
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
