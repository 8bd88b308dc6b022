#include "client/village/AtHome.h"
#include "client/village/CardsControllerClient.h"
#include "screens/trader/KnorrStores.h"

namespace {

using namespace std::string_literals;

/// A player in the village who uses a gamepad, a mouse and touch input.
struct GamepadAtHomeTest : AtHome {
    void Press(engine::PadPart part, float value = 1) {
        for (const float now : {value, 0.f}) {
            engine::Input::Current().Report(engine::PadChange{part, now});
            Play(0.1);
        }
    }
    using ByHand::Press;
    /// Returns "DrakkarCharacters", for example.
    static std::string NameOf(PanelSide side) { return base::Replace(Half(side).GetObject().Name(), "(Clone)", ""); }
};

TEST_F(GamepadAtHomeTest, TheFirstTapAfterAPressCounts) {
    for (const char* way : {"things/corner/tasks", "things/battle/play"}) {
        GoHome();
        Press(engine::PadPart::LeftStickX);
        Settle();
        Press(way);
        Settle();
        EXPECT_NE(Seen(), "MainVillagePanel") << way;
    }
}

/// The prices are in a small menu on top of the board.
TEST_F(GamepadAtHomeTest, BuysACard) {
    const auto cards = [] { return PlayersCards().PlayerCards().Count(); };
    const int32_t before = cards();
    Visit("Knorr", "cards");
    Press(Half(PanelSide::Right).GetObject().GetAllBelow<KnorrCardOffer>()[0]->GetObject(), Half(PanelSide::Right));
    Settle();
    const auto chosen = [] {
        const Selectable item = UIManager::Instance().Processors()->Joystick->CurrentItem();
        const auto* const widget = dynamic_cast<const UIBehaviourBase*>(item.Get());
        return widget ? widget->GetObject().Name() : "";
    };
    Press(engine::PadPart::LeftStickY, 0.1f); // activates the gamepad
    for (int steps = 0; chosen() != "choose" && steps < 4; ++steps) Press(engine::PadPart::Right);
    ASSERT_EQ(chosen(), "choose") << Seen();
    Press(engine::PadPart::A);
    Settle();
    EXPECT_EQ(chosen(), "option(Clone)");
    Press(engine::PadPart::A);
    RunUntil([&] { return cards() > before; });
}

TEST_F(GamepadAtHomeTest, ATriggerTurnsTheTradersPages) {
    const auto page = [this] { return Half(PanelSide::Right).GetObject().Name(); };
    Visit("Knorr", "cards");
    const std::string before = page();
    Press(engine::PadPart::LeftStickY, 0.1f); // activates the gamepad
    Press(engine::PadPart::Triggers);
    Settle();
    EXPECT_NE(page(), before);
}

TEST_F(GamepadAtHomeTest, EachTriggerTurnsItsHalfOfTheGreatHall) {
    const auto halves = [] { return std::pair(NameOf(PanelSide::Left), NameOf(PanelSide::Right)); };
    Visit("GreatHall", "heroes");
    Press(engine::PadPart::LeftStickY, 0.1f); // activates the gamepad
    ASSERT_EQ(halves(), std::pair("SmithEquipment"s, "DrakkarCharacters"s));
    Press(engine::PadPart::Triggers, 1);
    Settle();
    EXPECT_EQ(halves(), std::pair("SmithEquipment"s, "ArsenalCharacters"s));
    Press(engine::PadPart::Triggers, 1);
    Settle();
    Press(engine::PadPart::Triggers, -1);
    Settle();
    EXPECT_EQ(halves(), std::pair("DrakkarCharacters"s, "ArsenalCharacters"s)) << "no list is there twice";
}

}
