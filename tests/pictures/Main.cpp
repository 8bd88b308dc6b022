/// Pictures of a battle as players see it, without a display: at some seconds, of what is staged, or from a place of
/// the arena: tools/pictures idle 3 6 14.5 robbery fire death 31,23

#include "app/Program.h"
#include "base/ManualClock.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/doors/DoorRenderers.h"
#include "client/workflow/LauncherClient.h"
#include "client/workflow/MainManager.h"
#include "engine/render/Drawn.h"
#include "engine/render/Terrain.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/SceneServices.h"
#include "game/battle/session/SessionInfo.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterHuman.h"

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

    /// What nobody will see isn't drawn.
    void GoTo(double time) {
        while (m_time < time) {
            const double seconds = std::min(FrameTime, time - m_time);
            if (auto* const battle = BattleRenderer::TryInstance()) battle->IsCutscene = time - m_time > 5 * FrameTime;
            Step(seconds);
            m_time += seconds;
        }
    }

    /// The hero stands there and looks north.
    void Visit(const std::string& place) {
        while (!Input().Player() || Input().Player()->Dead()) GoTo(m_time + 1);
        LetBotPlay(false);
        Vector3f at(std::stof(place), 0, std::stof(place.substr(place.find(',') + 1)));
        at.Y = engine::Terrain::Active()->HeightAt(at);
        Input().Player()->Relocate(at);
        GoTo(m_time + 0.5);
        BattleRenderer::Instance().CameraManager().IntellectualCameraController()->ChangeLookPoint(
            at + Vector3f::forward, 0);
        GoTo(m_time + 0.5);
        Write(place);
        LetBotPlay(true);
    }

    /// Something that may not happen by itself, as its name says, and how it looks in the seconds after it.
    void Stage(const std::string& name) {
        while (!Input().Player() || Input().Player()->Dead()) GoTo(m_time + 1);
        CharacterHuman& hero = *Input().Player();
        if (name == "robbery") {
            LetBotPlay(false);
            const auto door = BattleRenderer::Instance().DoorRenderers->Renderers[0];
            hero.Relocate(door->Building().Desc->WayPointPosition());
            GoTo(m_time + 0.5);
            Input().SetRobbing(*door);
        } else if (name == "fire") {
            LetBotPlay(false);
            const auto ship = Main().BattleController()->DrakarManager->GetEnemyDrakars(hero.TeamUID())[0];
            Vector3f place = ship->Position() + Vector3f::forward * 13;
            place.Y = engine::Terrain::Active()->HeightAt(place);
            hero.Relocate(place);
            ship->EventStartBleeding.SafeInvoke(*ship);
            GoTo(m_time + 0.5);
            BattleRenderer::Instance().CameraManager().IntellectualCameraController()->ChangeLookPoint(ship->Position(),
                                                                                                       0);
        } else if (name == "death") {
            PunchInfo punch;
            punch.m_damageDone = 1e6f;
            punch.m_valid = true;
            hero.TakeHit(punch);
        }
        const double start = m_time;
        for (const int second : {1, 2, 4, 7}) {
            GoTo(start + second);
            Write(name + "_" + std::to_string(second));
        }
        LetBotPlay(true);
    }

    static void Write(const std::string& name) {
        engine::Drawn::Write(engine::Drawing::Current().ReadScreen(), "build/pictures/battle_" + name + ".png");
    }

    static void LetBotPlay(bool plays) {
        const int32_t account = Main().Session()->GetLocalPlayerSessionInfo().AccountID;
        const auto bots = Main().SceneController()->BehaviourManager();
        if (bots->IsBotEnabled(account) != plays) bots->ForceSwitchBotBehaviour(account);
    }

private:
    static InputController& Input() { return *ZR_EngineLauncher::Client::MainManager::Instance().InputController(); }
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

int main(int count, char** moments) {
    Film film;
    for (int i = 1; i < count; i++) {
        if (std::string_view(moments[i]) == "idle") {
            Film::LetBotPlay(false); // the player does nothing
            continue;
        }
        if (std::string_view(moments[i]).find(',') != std::string_view::npos) {
            film.Visit(moments[i]);
            continue;
        }
        if (!std::isdigit(moments[i][0])) {
            film.Stage(moments[i]);
            continue;
        }
        film.GoTo(std::stod(moments[i]));
        Film::Write(moments[i]);
    }
    std::_Exit(0); // the battle goes on
}
