#include "battles/BattleWatch.h"
#include "client/battle/WholeBattle.h"
#include "client/input/InputController.h"
#include "client/workflow/ClientWorkflow.h"
#include "engine/device/Screen.h"
#include "engine/input/Input.h"

#include <SDL.h>

namespace {

/// With a window, for which nothing is drawn: the program does all that it does for a player.
struct ManyBattlesTest : WholeBattle {
    static Vector2i WithoutPicture() {
        setenv("GALLIUM_NOOP", "1", 1);
        return {1280, 720};
    }
    ManyBattlesTest() : WholeBattle(WithoutPicture()) {}

    void Play(double seconds) {
        RunUntil(seconds, [] { return false; });
    }
    void Tell(SDL_WindowEventID change) {
        SDL_Event event{.window = {.type = SDL_WINDOWEVENT, .event = static_cast<uint8_t>(change)}};
        SDL_PushEvent(&event);
        Play(1);
    }
    void ChangeWindow() {
        for (const Vector2i size : {Vector2i{800, 600}, {1920, 1080}, {1280, 720}}) {
            engine::Screen::Current().SetSize(size, false);
            Play(0.5);
        }
    }
    /// The player lets a stick go only when the gamepad has gone.
    void PullGamepad() {
        const int device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                                     SDL_CONTROLLER_BUTTON_MAX, 0);
        SDL_Joystick* const pad = SDL_JoystickOpen(device);
        Play(0.5);
        EXPECT_EQ(engine::Input::Current().Pads().Count(), 1);
        SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_LEFTY, -32000);
        Play(2);
        SDL_JoystickClose(pad);
        SDL_JoystickDetachVirtual(device);
        Play(1);
        EXPECT_EQ(engine::Input::Current().Pads().Count(), 0);
    }

    void FightDisturbed() {
        InputController& input = *MainManager::Instance()->InputController();
        EXPECT_TRUE(RunUntil(60, [&] { return IsIn(BattleSessionState::Battle) && input.Player(); }));
        Play(5);
        PullGamepad();
        for (const auto change : {SDL_WINDOWEVENT_FOCUS_LOST, SDL_WINDOWEVENT_MINIMIZED, SDL_WINDOWEVENT_RESTORED,
                                  SDL_WINDOWEVENT_FOCUS_GAINED})
            Tell(change);
        ChangeWindow();
        Play(5);
        auto& session = *Main().Session();
        session.SessionController->SetTeamWin(session.GetEnemyTeam(), BattleEndReason::AllDrakarsDead);
        EXPECT_TRUE(RunUntil(60, [] { return IsIn(BattleSessionState::BattleFinished); }));
        Play(5);
        MainManager::Instance()->Workflow().LoadVillageAfterTutorial();
        Play(0.5);
    }
};

/// BATTLES in the environment asks for more or fewer of them.
TEST_F(ManyBattlesTest, LeaveMemoryAndThreadsAsTheyWere) {
    const char* wanted = std::getenv("BATTLES");
    WaitUntilLoaded();
    for (int battles = wanted ? std::atoi(wanted) : 10; battles > 0 && Errors.empty(); battles--) {
        FightDisturbed();
        WaitUntilLoaded();
        std::puts(BattleWatch::Leftovers().c_str());
        std::fflush(stdout);
    }
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
