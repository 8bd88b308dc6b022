/// Pictures of a battle as players see it, without a display: tools/pictures 6 10 14.5
///
/// Between the seconds something may happen:
///
///     alone         nobody plays for the player any more, or again a bot does
///     tap 640 100   a finger presses that point, counted from the upper left corner
///     win, lose     the battle ends that way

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
constexpr int Height = 720;

/// The program with a clock that runs as fast as the battle is worked out.
class Film {
public:
    Film() {
        m_program.Application.reset();
        engine::Offscreen::Start(m_program.Application, {1280, Height});
        m_program.Start();
        while (!IsBattleShown()) Step(FrameTime);
        SwitchBot();
    }

    static void SwitchBot() {
        Main().SceneController()->BehaviourManager()->ForceSwitchBotBehaviour(Main().Session()->AccountID());
    }
    void Tap(float x, float y) {
        engine::Input::Current().Report(engine::FingerDown{1, {x, Height - y}});
        GoTo(m_time + 0.1);
        engine::Input::Current().Report(engine::FingerUp{1});
        GoTo(m_time + 0.1);
    }
    static void End(bool hasPlayerWon) {
        auto& session = *Main().Session();
        session.SessionController->SetTeamWin(hasPlayerWon ? session.GetPlayerTeam() : session.GetEnemyTeam(),
                                              BattleEndReason::AllDrakarsDead);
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

int main(int count, char** words) {
    Film film;
    for (int i = 1; i < count; i++) {
        const std::string word = words[i];
        if (word == "alone") {
            Film::SwitchBot();
        } else if (word == "tap" && i + 2 < count) {
            film.Tap(std::stof(words[i + 1]), std::stof(words[i + 2]));
            i += 2;
        } else if (word == "win" || word == "lose") {
            Film::End(word == "win");
        } else {
            film.GoTo(std::stod(word));
            engine::Drawn::Write(engine::Drawing::Current().ReadScreen(), "build/pictures/battle_" + word + ".png");
        }
    }
    std::_Exit(0); // the battle goes on
}
