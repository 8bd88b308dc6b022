/// Pictures of a battle as players see it, without a display: tools/pictures 6 10 14.5
///
/// Keys between the times are pressed then, +W is held until -W: tools/pictures 5 +W 6 -W Q 6.4

#include "app/Program.h"
#include "base/ManualClock.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/workflow/LauncherClient.h"
#include "engine/input/Input.h"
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
        LetBotPlay(true);
    }

    /// What nobody will see isn't drawn, until somebody plays.
    void GoTo(double time) {
        while (m_time < time) {
            const double seconds = std::min(FrameTime, time - m_time);
            if (auto* const battle = BattleRenderer::TryInstance())
                battle->IsCutscene = !m_isPlayed && time - m_time > 5 * FrameTime;
            Step(seconds);
            m_time += seconds;
        }
    }

    /// From the first key on, nobody else plays.
    void Turn(std::string_view name, bool isDown) {
        LetBotPlay(false);
        m_isPlayed = true;
        engine::Input::Current().Report(engine::KeyChange{base::ParseEnum<engine::Key>(name), isDown});
        GoTo(m_time + 2 * FrameTime);
    }
    void Press(std::string_view key) {
        if (key[0] == '+' || key[0] == '-') return Turn(key.substr(1), key[0] == '+');
        Turn(key, true);
        Turn(key, false);
    }

private:
    static void LetBotPlay(bool isPlaying) {
        const int32_t account = Main().Session()->GetLocalPlayerSessionInfo().AccountID;
        auto& bots = *Main().SceneController()->BehaviourManager();
        if (bots.IsBotEnabled(account) != isPlaying) bots.ForceSwitchBotBehaviour(account);
    }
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
    bool m_isPlayed = false;
};

}

int main(int count, char** steps) {
    Film film;
    for (const std::string step : std::span(steps + 1, size_t(count - 1))) {
        if (!std::isdigit(step[0])) {
            film.Press(step);
            continue;
        }
        film.GoTo(std::stod(step));
        engine::Drawn::Write(engine::Drawing::Current().ReadScreen(), "build/pictures/battle_" + step + ".png");
    }
    std::_Exit(0); // the battle goes on
}
