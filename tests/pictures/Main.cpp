/// Pictures of a battle as players see it, without a display: tools/pictures 6 10 14.5

#include "app/Program.h"
#include "base/ManualClock.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/workflow/LauncherClient.h"
#include "engine/render/Drawn.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/SceneServices.h"
#include "game/battle/session/SessionInfo.h"

using namespace ZR_EngineLauncher::Client;

namespace {

constexpr double FrameTime = 1.0 / 30;

/// The program with a clock that runs as fast as the battle is worked out.
class Film {
public:
    Film() {
        m_program.Application.reset();
        engine::Offscreen::Start(m_program.Application, {1280, 720});
        m_program.Start();
        while (!IsBattleShown()) Step(FrameTime);
        Main().SceneController()->BehaviourManager()->ForceSwitchBotBehaviour(
            Main().Session()->GetLocalPlayerSessionInfo().AccountID);
    }

    /// What nobody will see isn't drawn.
    void GoTo(double time) {
        while (m_time < time) {
            const double seconds = std::min(FrameTime, time - m_time);
            if (auto* const battle = BattleRenderer::TryInstance()) battle->IsCutscene = time - m_time > 5 * FrameTime;
            Step(seconds);
            m_time += seconds;
        }
    }

private:
    static bool IsBattleShown() {
        return ZRApplication::Launched() && BX::Core::SingletonManual<IMainManager>::Instance() && Main().Session() &&
               Main().CurrentGameState() == GameState::TutorialBattle;
    }
    void Step(double seconds) {
        m_clock.Advance(base::TimeSpan::FromSeconds(seconds));
        m_program.Application->Step(seconds);
    }

    base::ManualClock m_clock;
    Program<LauncherClient> m_program;
    double m_time = 0;
};

}

int main(int count, char** seconds) {
    Film film;
    for (int i = 1; i < count; i++) {
        film.GoTo(std::stod(seconds[i]));
        engine::Drawn::Write(engine::Drawing::Current().ReadScreen(),
                             std::string("build/pictures/battle_") + seconds[i] + ".png");
    }
    std::_Exit(0); // the battle goes on
}
