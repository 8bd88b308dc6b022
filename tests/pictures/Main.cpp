/// Pictures of a battle as players see it, without a display: tools/pictures 6 10 14.5 robbery fire death
///
/// Between them something may happen:
///
///     idle          nobody plays for the player any more
///     tap 640 100   a finger presses that point, counted from the upper left corner
///     win, lose     the battle ends that way
///     +W -W Q       a key is held, let go, pressed

#include "app/Program.h"
#include "base/ManualClock.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/doors/DoorRenderers.h"
#include "client/workflow/LauncherClient.h"
#include "client/workflow/MainManager.h"
#include "engine/input/Input.h"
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
constexpr int Height = 720;

/// The program with a clock that runs as fast as the battle is worked out.
class Film {
public:
    Film() {
        m_program.Application.reset();
        engine::Offscreen::Start(m_program.Application, {1280, Height});
        m_program.Start();
        while (!IsBattleShown()) Step(FrameTime);
        LetBotPlay(true);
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
    bool m_isPlayed = false;
};

}

int main(int count, char** words) {
    Film film;
    for (int i = 1; i < count; i++) {
        const std::string word = words[i];
        if (word == "idle") {
            Film::LetBotPlay(false);
        } else if (word == "tap" && i + 2 < count) {
            film.Tap(std::stof(words[i + 1]), std::stof(words[i + 2]));
            i += 2;
        } else if (word == "win" || word == "lose") {
            Film::End(word == "win");
        } else if (word[0] == '+' || word[0] == '-' || std::isupper(word[0])) {
            film.Press(word);
        } else if (std::isdigit(word[0])) {
            film.GoTo(std::stod(word));
            Film::Write(words[i]);
        } else {
            film.Stage(words[i]);
        }
    }
    std::_Exit(0); // the battle goes on
}
