#include "client/village/AtHome.h"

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

}
