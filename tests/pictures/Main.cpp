/// Pictures of a battle as players see it, without a display: tools/pictures 6 10 14.5
/// Close to where most fighters are: tools/pictures close 20 20.1 20.2

#include "app/Program.h"
#include "base/ManualClock.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/workflow/LauncherClient.h"
#include "engine/physics/Physics.h"
#include "engine/render/Drawn.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/SceneServices.h"
#include "game/battle/session/SessionInfo.h"
#include "game/characters/CharacterManager.h"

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
            const bool isSeen = time - m_time <= 5 * FrameTime;
            if (auto* const battle = BattleRenderer::TryInstance()) battle->IsCutscene = !isSeen;
            if (isSeen) PlaceEye();
            Step(seconds);
            m_time += seconds;
        }
    }

    void ShowFightersFromNear() {
        m_eye = engine::Scene::Create("eye").Add<engine::Camera>();
        m_eye->Depth = 100; // above the screen
        m_eye->FieldOfView = 30;
    }

private:
    /// Who has most others around him.
    static base::Ref<CharacterHuman> FindMelee() {
        constexpr float Near = 3;
        base::Ref<CharacterHuman> middle;
        std::ptrdiff_t most = 0;
        const auto& all = Main().BattleController()->CharacterManager->Objects;
        for (const auto& one : all) {
            const auto count = std::ranges::count_if(all, [&](const auto& other) {
                return other->Alive && Vector3f::Distance(one->Position(), other->Position()) < Near;
            });
            if (count <= most) continue;
            most = count;
            middle = one;
        }
        return middle;
    }
    /// From one side, which stays the same: so pictures can be compared.
    void PlaceEye() {
        if (!m_eye) return;
        const auto breast = [this] { return m_subject->Position() + Vector3f(0, 1, 0); };
        if (!m_subject) {
            m_subject = FindMelee();
            for (float turn = 0; turn < 360; turn += 30) {
                m_side = Quaternion::AngleAxis(turn, Vector3f::up) * Vector3f(0, 1.5f, -7);
                if (!engine::Physics::Ray(engine::Physics::Cast::Between(
                        breast(), breast() + m_side, engine::LayerMask::Of({"Terrain", "Location", "Default"}))))
                    break; // nothing stands in between
            }
        }
        m_eye->GetObject().SetPosition(breast() + m_side);
        m_eye->GetObject().LookAt(breast());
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
    engine::Handle<engine::Camera> m_eye;
    base::Ref<CharacterHuman> m_subject;
    Vector3f m_side; // from him
};

}

int main(int count, char** seconds) {
    Film film;
    const bool isClose = count > 1 && std::string_view(seconds[1]) == "close";
    if (isClose) film.ShowFightersFromNear();
    for (int i = 1 + isClose; i < count; i++) {
        film.GoTo(std::stod(seconds[i]));
        engine::Drawn::Write(engine::Drawing::Current().ReadScreen(),
                             "build/pictures/" + std::string(isClose ? "close_" : "battle_") + seconds[i] + ".png");
    }
    std::_Exit(0); // the battle goes on
}
