#include "client/village/AtHome.h"
#include "client/village/CardsControllerClient.h"
#include "screens/trader/KnorrStores.h"

namespace {

/// A player at home who has a gamepad, a mouse and fingers.
struct GamepadAtHomeTest : AtHome {
    void Press(engine::PadPart part, float value = 1) {
        for (const float now : {value, 0.f}) {
            engine::Input::Current().Report(engine::PadChange{part, now});
            Play(0.1);
        }
    }
    using ByHand::Press;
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

/// Its prices are in a small menu over the board.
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
    Press(engine::PadPart::LeftStickY, 0.1f); // the gamepad is in use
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
    Press(engine::PadPart::LeftStickY, 0.1f); // the gamepad is in use
    Press(engine::PadPart::Triggers);
    Settle();
    EXPECT_NE(page(), before);
}

}
