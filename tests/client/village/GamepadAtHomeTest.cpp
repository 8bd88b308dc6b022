/*
 * Drives village screens with simulated gamepad input, partly mixed with taps, and checks which
 * screen, page or widget results. Reported input takes effect only in the frames that follow, so
 * each press steps the game itself, and the tests call WaitUntilStable before they read names that
 * a press may have changed. Most tests first nudge the left stick, because the buttons and
 * triggers are tried with the gamepad already active.
 */
#include "client/village/CardsControllerClient.h"
#include "client/village/VillageUiTest.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/trader/KnorrStores.h"
#include "ui/screens/PanelType.h"

namespace {

using namespace std::string_literals;

/// A player in the village who uses a gamepad and touch input.
struct GamepadAtHomeTest : VillageUiTest {
    // Reports the value and then 0, so a press always ends in a release and the next one counts as
    // a new change. Both triggers share one part: 1 is the right trigger, -1 the left. This
    // overload would hide the inherited ones without the using-declaration below.
    void Press(engine::PadPart part, float value = 1) {
        for (const float now : {value, 0.f}) {
            engine::Input::Current().Report(engine::PadChange{part, now});
            RunFor(0.1);
        }
    }
    using GameUiTest::Press;
    /// Returns "DrakkarCharacters", for example.
    static std::string GetHalfName(PanelSide side) {
        return base::Replace(GetHalf(side).GetObject().Name(), "(Clone)", "");
    }
};

TEST_F(GamepadAtHomeTest, TheFirstTapAfterUsingTheGamepadCounts) {
    // Each path starts again from the main screen and gets a single tap. If that tap only switched
    // the input mode, MainVillagePanel would still be shown.
    for (const char* path : {"things/corner/tasks", "things/battle/play"}) {
        ReturnToMainScreen();
        Press(engine::PadPart::LeftStickX);
        WaitUntilStable();
        Press(path);
        WaitUntilStable();
        EXPECT_NE(ShownScreen(), "MainVillagePanel") << path;
    }
}

/// A button on the card's board opens a small menu with the prices.
TEST_F(GamepadAtHomeTest, BuysACard) {
    const auto countCards = [] { return PlayerCardList().PlayerCards().Count(); };
    const int32_t cardCount = countCards();
    EnterBuilding("Knorr", "cards");
    // The offer lies in the right half, so its position must be converted with that half's camera,
    // not the front panel's.
    Press(GetHalf(PanelSide::Right).GetObject().GetAllInChildren<KnorrCardOffer>()[0]->GetObject(),
          GetHalf(PanelSide::Right));
    WaitUntilStable();
    // Gives an empty name when no widget is selected, so the loop below just keeps pressing.
    const auto getSelectedWidget = [] {
        const Selectable item = UIManager::Instance().Processors()->Joystick->CurrentItem();
        const auto* const widget = dynamic_cast<const UIBehaviourBase*>(item.Get());
        return widget ? widget->GetObject().Name() : "";
    };
    Press(engine::PadPart::LeftStickY, 0.1f); // activates the gamepad
    for (int steps = 0; getSelectedWidget() != "choose" && steps < 4; ++steps) Press(engine::PadPart::Right);
    ASSERT_EQ(getSelectedWidget(), "choose") << ShownScreen();
    Press(engine::PadPart::A);
    WaitUntilStable();
    EXPECT_EQ(getSelectedWidget(), "option(Clone)");
    Press(engine::PadPart::A);
    // The purchase may need more frames, so this polls the count; after 3000 steps it throws
    // instead of failing an expectation.
    RunUntil([&] { return countCards() > cardCount; });
}

TEST_F(GamepadAtHomeTest, ATriggerSwitchesTheTradersTabs) {
    const auto getPage = [] { return GetHalf(PanelSide::Right).GetObject().Name(); };
    EnterBuilding("Knorr", "cards");
    const std::string firstPage = getPage();
    Press(engine::PadPart::LeftStickY, 0.1f); // activates the gamepad
    Press(engine::PadPart::Triggers);
    WaitUntilStable();
    EXPECT_NE(getPage(), firstPage);
}

TEST_F(GamepadAtHomeTest, TheLeftTriggerTurnsThePagesOfAScreen) {
    using Page = std::pair<PanelType, const char*>; // a screen, and the path of its second page
    ReturnToMainScreen();
    for (const auto& [screen, secondPage] : {Page{PanelType::LeaderboardsPanel, "window/trophies"},
                                             {PanelType::CommunicationsPanel, "pages/mail"},
                                             {PanelType::ClanInfoPanel, "window/search"}}) {
        SubpanelsContainer::Open(screen);
        WaitUntilStable();
        // Found while still hidden, so that the same object can be checked before and after the
        // trigger.
        const auto page = GetFrontPanel()->GetObject().Find(secondPage);
        Press(engine::PadPart::LeftStickY, 0.1f); // activates the gamepad
        EXPECT_FALSE(page->IsActiveInHierarchy()) << secondPage;
        Press(engine::PadPart::Triggers, -1);
        WaitUntilStable();
        EXPECT_TRUE(page->IsActiveInHierarchy()) << secondPage;
        EXPECT_TRUE(UIManager::Instance().Processors()->Joystick->CurrentItem()) << secondPage;
    }
}

TEST_F(GamepadAtHomeTest, EachTriggerSwitchesTheTabsOfItsHalfOfTheGreatHall) {
    const auto getHalves = [] { return std::pair(GetHalfName(PanelSide::Left), GetHalfName(PanelSide::Right)); };
    EnterBuilding("GreatHall", "heroes");
    Press(engine::PadPart::LeftStickY, 0.1f); // activates the gamepad
    ASSERT_EQ(getHalves(), std::pair("SmithEquipment"s, "DrakkarCharacters"s));
    Press(engine::PadPart::Triggers, 1);
    WaitUntilStable();
    EXPECT_EQ(getHalves(), std::pair("SmithEquipment"s, "ArsenalCharacters"s));
    // Puts DrakkarCharacters on the right again, the very list that the left half switches to
    // next. The right half must then give way to ArsenalCharacters.
    Press(engine::PadPart::Triggers, 1); // back to DrakkarCharacters
    WaitUntilStable();
    Press(engine::PadPart::Triggers, -1);
    WaitUntilStable();
    EXPECT_EQ(getHalves(), std::pair("DrakkarCharacters"s, "ArsenalCharacters"s))
        << "the halves must show different lists";
}

}
