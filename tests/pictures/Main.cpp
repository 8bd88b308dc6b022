/// Takes pictures of a battle as players see it, without a display:
///
///     tools/pictures 6 14.5 28             at these times, in seconds
///     tools/pictures welcome               what new players see first
///     tools/pictures idle 3 20             of a player who does nothing
///     tools/pictures trollheim choose 2    of a player who is still choosing a hero; not possible in Breendalen
///     tools/pictures 8 robbery fire death  of staged scenes, and how they continue
///     tools/pictures 8 fire beach          the same fire from the other end of the beach
///     tools/pictures others 20 finish      of the finishing move, against two enemies
///     tools/pictures 8:2                   ten pictures a second, for two seconds
///     tools/pictures death:3               the same of a staged scene, for three seconds
///     tools/pictures 8 31,23 31,23,90      from a position in the arena, to the north and to the east
///     tools/pictures 8 foes 31,23          the same with two enemies who attack the hero
///     tools/pictures close 20 20.1 20.2    close to the densest part of the fight; after idle, to the player's hero
///     tools/pictures 5 +W 6 -W Q 6.4       with input: W is held for a second, then Q is pressed
///     tools/pictures 5 tap:640,360 6       after a tap on that point, counted from the upper left corner
///     tools/pictures 5 +pad:A 6 -pad:A     with a gamepad, a mouse or several fingers: see InputScript.h
///     tools/pictures -                     reads the arguments from standard input, word by word
///     tools/pictures 8 state               prints the state of the battle
///     tools/pictures 30 win 44             of the battle's result; or lose, or draw
///     tools/pictures 5 board:QuitGame 6    of a message board, by its type; its arguments are empty
///     tools/pictures paris beautiful 6     in another arena and quality: fast, balanced, beautiful
///     tools/pictures others 6              as in multiplayer battles, and with heroes of different levels
///     tools/pictures galvin 8 Q 8.6        with a hero of this type, who uses the first ability
///     tools/pictures 450x800 6             on another display
///     tools/pictures 8 frames:100          measures frame times; tools/frametimes compares two commits
///
/// It also records the sound from the start of the program on: tools/sounds analyses it.

#include "Clocks.h"
#include "app/Program.h"
#include "base/ManualClock.h"
#include "base/Text.h"
#include "client/ITutorialFlow.h"
#include "client/battle/Ground.h"
#include "client/battle/StoredVillage.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/doors/DoorRenderers.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/workflow/ClientWorkflow.h"
#include "client/workflow/LauncherClient.h"
#include "client/workflow/MainManager.h"
#include "core/utils/RandomUtils.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/render/DrawingTest.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/SceneServices.h"
#include "game/battle/session/SessionInfo.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/Kill.h"
#include "game/data/kinds/Arenas.h"
#include "game/effects/Abilities.h"
#include "pictures/AudioRecording.h"
#include "pictures/InputScript.h"
#include "ui/boards/UIMessageBoard.h"

#include <iostream>
#include <set>

#include <fmt/format.h>
#include <signal.h>

using namespace ZR_EngineLauncher::Client;

namespace {

constexpr double FrameTime = 1.0 / 30;

/// The arguments that apply from the start. Replaces the game's tutorial, to select the first battle's arena and
/// quality.
class ScreenshotOptions final : ZR_Client::ITutorialFlow, ZR_Client::ITutorialLauncher {
public:
    ScreenshotOptions() {
        BX::Core::SingletonManual<ITutorialFlow>::SetInstance(this);
        BX::Core::SingletonManual<ITutorialLauncher>::SetInstance(this);
    }
    Vector2i Display{1280, 720};
    CharacterType Hero{}; // if not set, the heroes of the stored village
    bool IsHeroChosen = true, IsNewPlayer = false, IsMultiplayer = false;

    /// Returns true if the word is one of these options, or a display size.
    bool TryParse(const std::string& argument) {
        if (argument == "choose") return IsHeroChosen = false, true;
        if (argument == "welcome") return IsNewPlayer = true;
        if (argument == "others") return IsMultiplayer = true;
        Vector2i display;
        if (std::sscanf(argument.c_str(), "%dx%d", &display.X, &display.Y) == 2) return Display = display, true;
        for (const CharacterType type : base::EnumValues<CharacterType>())
            if (base::ToLower(base::EnumText(type)) == argument) return Hero = type, true;
        constexpr std::array Qualities{"fast", "balanced", "beautiful"};
        const auto quality = std::ranges::find(Qualities, argument);
        if (quality != Qualities.end()) m_quality = int32_t(quality - Qualities.begin());
        for (const ArenaType arena : base::EnumValues<ArenaType>())
            if (base::ToLower(base::EnumText(arena)) == argument) return m_arena = arena, true;
        return quality != Qualities.end();
    }

private:
    Duskel::Async::Task<> OpenAsync() override { return {}; }
    Duskel::Async::Task<> CloseAsync() override { return {}; }
    void DelayLoadBattle(BattleMode battleMode, std::function<void()>) override {
        // Otherwise, LoadTutorialBattle would call this function again.
        BX::Core::SingletonManual<ITutorialFlow>::SetInstance(nullptr);
        QualityManager& quality = QualityManager::Instance();
        if (m_quality) quality.SetPendingSettings(quality.AvailableSettings()[*m_quality]);
        quality.ApplyPendingSettings();
        ::MainManager::Instance()->Workflow().LoadTutorialBattle(
            IsMultiplayer ? BattleMode::RealtimeMultiplayer : battleMode, m_arena);
    }
    void DelayLoadVillage(BattleMode, std::function<void()> load) override { load(); }
    void PlayTutorialInBattle(BattleMode) override {}
    void OnLoadingScreenHidden() override {}

    ArenaType m_arena = ArenaType::Breendalen;
    std::optional<int32_t> m_quality;
};

/// Runs the program with a clock that is as fast as the battle can be simulated.
class BattleScreenshots {
public:
    explicit BattleScreenshots(const ScreenshotOptions& options) {
        BX::Core::RandomUtils::Seed(1); // makes the battle the same each time, so that pictures can be compared
        m_program.Application.reset();
        engine::Offscreen::Start(m_program.Application, options.Display, engine::Speakers::Kind::Mixed);
        if (options.IsMultiplayer) m_village.ChangeVillage = GiveHeroesDifferentLevels;
        if (options.Hero != CharacterType{})
            m_village.ChangeVillage = [type = options.Hero](VillageSessionDesc& village) {
                StoredVillage::PutOnlyHeroAboard(village, type);
            };
        // New players are asked to accept the privacy policy.
        Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = !options.IsNewPlayer;
        Profile::Instance().MiscSettings.AccountExtra.FatalityEnabled = options.IsMultiplayer;
        m_program.Start();
        if (options.IsNewPlayer) {
            RunTo(3);
            Write("welcome");
            EndRecording();
            std::_Exit(0);
        }
        while (!IsBattleShown()) {
            Step(FrameTime);
            if (!options.IsHeroChosen && HasBot()) LetBotPlay(false);
        }
        LetBotPlay(options.IsHeroChosen);
    }

    /// Handles a time, a position, or the name of a scene or an action.
    void HandleArgument(const std::string& argument) {
        if (argument == "idle") return LetBotPlay(false);
        if (argument == "close") return ShowCloseUp();
        if (argument == "win" || argument == "lose") return EndBattle(argument == "win");
        if (argument == "draw") return GameProgram().Session()->SessionController->SetDraw();
        if (argument == "state") return PrintState();
        if (argument == "foes") return void(m_hasEnemies = true);
        if (argument.starts_with("frames:")) return TimeFrames(std::stoi(argument.substr(7)));
        if (argument.starts_with("board:"))
            return UIMessageBoard::Instance().ShowMessage(base::ParseEnum<UIMessageBoardType>(argument.substr(6)));
        if (argument.starts_with("tap:")) {
            PerformInput("+finger:" + argument.substr(4));
            return PerformInput("-finger:" + argument.substr(4));
        }
        if (InputScript::IsInput(argument)) return PerformInput(argument);
        if (argument.find(',') != std::string::npos) return ShowPosition(argument);
        if (argument.find(':') != std::string::npos) return SaveSeries(argument);
        if (!std::isdigit(argument[0])) return Stage(argument);
        RunTo(std::stod(argument));
        Write(argument);
    }

    void EndRecording() { m_recording.End(); }

private:
    /// Frames that aren't needed aren't drawn: a cutscene turns off the battle's own camera.
    void RunTo(double time, bool isEndSeen = true) {
        while (m_time < time) {
            const double seconds = std::min(FrameTime, time - m_time);
            const bool isSeen = isEndSeen && time - m_time <= 5 * FrameTime;
            if (auto* const battle = BattleRenderer::TryInstance()) battle->IsCutscene = !isSeen;
            if (m_camera) m_camera->SetOn(isSeen);
            if (isSeen) PlaceCamera();
            Step(seconds);
            m_time += seconds;
        }
    }
    void Step(double seconds) {
        m_clock.Advance(base::TimeSpan::FromSeconds(seconds));
        m_program.Application->Step(seconds);
        if (engine::Application::IsQuitting()) std::_Exit(1); // somebody has stopped it: there is no battle any more
        m_recording.Add(seconds);
    }
    void Write(const std::string& name) const {
        engine::DrawingTest::SavePicture(engine::Drawing::Current().ReadScreen(),
                                         "build/pictures/" + std::string(m_camera ? "close_" : "battle_") + name +
                                             ".png");
    }

    /// Prints the duration of each frame and this thread's CPU time for it, in milliseconds. With FRAMETIMES in the
    /// environment, the program stops itself before every ten frames, so that another program can take its turn.
    void TimeFrames(int count) {
        BattleRenderer::Instance().IsCutscene = false;
        for (int i = 0; i < count; ++i) {
            if (i % 10 == 0 && std::getenv("FRAMETIMES")) raise(SIGSTOP);
            m_clock.Advance(base::TimeSpan::FromSeconds(FrameTime));
            const auto start = std::chrono::steady_clock::now();
            const double cpuStart = ThreadCpuSeconds();
            m_program.Application->Step(FrameTime);
            const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
            std::cout << "frame " << time.count() << ' ' << (ThreadCpuSeconds() - cpuStart) * 1000 << std::endl;
        }
    }

    void SaveSeries(const std::string& argument) {
        const std::string name = argument.substr(0, argument.find(':'));
        if (std::isdigit(name[0]))
            RunTo(std::stod(name));
        else
            StartScene(name);
        const double start = m_time;
        for (int i = 0; i < std::stod(argument.substr(name.size() + 1)) * 10; ++i) {
            RunTo(start + i * 0.1);
            Write(fmt::format("{}_{:03}", name, i));
        }
    }

    static void GiveHeroesDifferentLevels(VillageSessionDesc& village) {
        StoredVillage::SetLevels(village.VillageDesc, 6); // including the ship
        std::set<CharacterViewType> trained;
        for (auto& hero : village.Characters)
            if (trained.insert(hero.Type).second) hero.Valor += 1000 * int32_t(trained.size());
    }
    static bool IsBattleShown() {
        return ZRApplication::Launched() && BX::Core::SingletonManual<IMainManager>::Instance() &&
               GameProgram().CurrentGameState() == GameState::TutorialBattle;
    }
    static bool HasBot() {
        const auto main = BX::Core::SingletonManual<IMainManager>::Instance();
        return main && main->CurrentGameState() == GameState::TutorialBattleLoading && main->Session() &&
               main->SceneController() && main->SceneController()->BehaviourManager();
    }
    static InputController& Input() { return *::MainManager::Instance()->InputController(); }
    static bool IsBotPlaying() {
        return GameProgram().SceneController()->BehaviourManager()->IsBotEnabled(
            GameProgram().Session()->GetLocalPlayerSessionInfo().AccountID);
    }
    static void LetBotPlay(bool shouldPlay) {
        if (IsBotPlaying() != shouldPlay)
            GameProgram().SceneController()->BehaviourManager()->ForceSwitchBotBehaviour(
                GameProgram().Session()->GetLocalPlayerSessionInfo().AccountID);
    }

    // ---- Input

    void PerformInput(const std::string& move) {
        LetBotPlay(false);
        for (const std::string& part : InputScript::SplitPress(move)) {
            InputScript::Perform(part);
            RunTo(m_time + 2 * FrameTime, /*isEndSeen*/ false);
        }
    }
    /// Prints what a player would see on the screen.
    void PrintState() const {
        const auto hero = Input().Player();
        std::cout << "at " << m_time << ", " << base::EnumText(GameProgram().Session()->SessionState());
        if (hero)
            std::cout << ", hero at " << hero->Position().X << "," << hero->Position().Z << " with "
                      << hero->HealthController->CurrentHealth() << (hero->Target() ? ", has a target" : "");
        for (const auto& other : GameProgram().BattleController()->CharacterManager->Objects)
            if (hero && other->Alive && other->TeamUID() != hero->TeamUID() &&
                Vector3f::Distance(other->Position(), hero->Position()) < 20)
                std::cout << ", enemy at " << other->Position().X << "," << other->Position().Z;
        std::cout << std::endl;
    }
    static void EndBattle(bool hasPlayerWon) {
        auto& session = *GameProgram().Session();
        Team& winner = hasPlayerWon ? session.GetPlayerTeam() : session.GetEnemyTeam();
        for (const auto& ship : GameProgram().BattleController()->DrakarManager->GetEnemyDrakars(winner.TeamUID))
            ship->OnBreak({}, /*sync*/ false);
        if (IsBattlable(session.SessionState()))
            session.SessionController->SetTeamWin(winner, BattleEndReason::AllDrakarsDead);
    }

    // ---- The hero, as controlled by the arguments

    CharacterHuman& GetControlledHero() {
        const double latest = m_time + 60;
        LetBotPlay(true); // the bot also chooses a hero
        while (!Input().Player() || Input().Player()->Dead()) {
            if (m_time > latest) throw base::Exception("The player has no hero who could be moved.");
            RunTo(m_time + 1);
        }
        LetBotPlay(false);
        return *Input().Player();
    }
    void PlaceHero(Vector3f position, Vector3f lookAt) {
        position = OnGround(position);
        GetControlledHero().Relocate(position);
        IMapZoneController& zones = GameProgram().SceneController()->ScenarioManager()->Zones();
        zones.EnableZone(zones.GetZoneInPoint(position)); // activates the characters there, as opening the gate would
        RunTo(m_time + 0.5);
        BattleRenderer::Instance().CameraManager().IntellectualCameraController()->ChangeLookPoint(lookAt, /*angle*/ 0);
    }

    /// "31,23" places the hero there, facing north; "31,23,90" makes it face east.
    void ShowPosition(const std::string& argument) {
        float x = 0, z = 0, turn = 0;
        std::sscanf(argument.c_str(), "%f,%f,%f", &x, &z, &turn);
        const Vector3f position(x, 0, z);
        if (m_hasEnemies) BringEnemies(position);
        PlaceHero(position, position + Quaternion::AngleAxis(turn, Vector3f::up) * Vector3f::forward);
        RunTo(m_time + 0.5);
        Write(argument);
        LetBotPlay(true);
    }
    /// Moves two enemies there, one to each side.
    void BringEnemies(Vector3f position) {
        constexpr float Distance = 1.3f; // metres
        Vector3f side(Distance, 0, 0);
        for (const auto& character : GameProgram().BattleController()->CharacterManager->Objects) {
            if (!character->Alive || character->IsNPC() || character->TeamUID() == GetControlledHero().TeamUID())
                continue;
            character->Relocate(OnGround(position + side));
            if (std::exchange(side, -side).X < 0) return;
        }
    }

    void Stage(const std::string& name) {
        StartScene(name);
        const double start = m_time;
        for (const int second : {1, 2, 4, 7}) {
            RunTo(start + second);
            Write(name + "_" + std::to_string(second));
        }
        LetBotPlay(true);
    }
    void StartScene(const std::string& name) {
        CharacterHuman& hero = GetControlledHero();
        if (name == "robbery") {
            const auto door = BattleRenderer::Instance().DoorRenderers->Renderers[0];
            hero.Relocate(door->Building().Desc->WayPointPosition());
            RunTo(m_time + 0.5);
            Input().SetRobbing(*door);
        } else if (name == "fire") {
            const auto ship = GameProgram().BattleController()->DrakarManager->GetEnemyDrakars(hero.TeamUID())[0];
            PunchInfo torch;
            torch.m_bleedingPower = 100;
            torch.m_bleedingTime = 5;
            ship->TakeHit(torch); // it burns
            PlaceHero(ship->Position() + Vector3f::forward * 13, ship->Position());
        } else if (name == "beach") {
            const auto ship = GameProgram().BattleController()->DrakarManager->GetEnemyDrakars(hero.TeamUID())[0];
            const float inwards = ship->Position().X > 0 ? -1.0f : 1.0f;
            PlaceHero(ship->Position() + Vector3f(45 * inwards, 0, 15), ship->Position());
        } else if (name == "stun") {
            hero.SetStunningTime(2);
        } else if (name == "finish") {
            BringEnemies(hero.Position());
            ZR_Core::Ability::CooldownsIgnored = true;
            RunTo(m_time + 0.3);
            Input().ActivateFatality();
        } else if (name == "death") {
            Kill(hero);
        }
    }

    // ---- The close-up camera

    void ShowCloseUp() {
        m_camera = engine::Scene::Create("eye").Add<engine::Camera>();
        m_camera->Depth = 100; // drawn over the game's screens
        m_camera->Layers.Bits &= ~engine::LayerMask::Of({"Minimap", "UI"}).Bits;
        m_camera->FieldOfView = 30;
        if (!IsBotPlaying()) m_subject = base::Ref(&GetControlledHero());
    }
    /// Returns the character with the most enemies nearby.
    static base::Ref<CharacterHuman> FindMostSurrounded() {
        constexpr float MaxDistance = 3;
        base::Ref<CharacterHuman> mostSurrounded;
        std::ptrdiff_t mostEnemies = -1;
        const auto& all = GameProgram().BattleController()->CharacterManager->Objects;
        for (const auto& character : all) {
            const auto count = std::ranges::count_if(all, [&](const auto& other) {
                return other->Alive && other->TeamUID() != character->TeamUID() &&
                       Vector3f::Distance(character->Position(), other->Position()) < MaxDistance;
            });
            if (count <= mostEnemies) continue;
            mostEnemies = count;
            mostSurrounded = character;
        }
        return mostSurrounded;
    }
    /// The first call chooses a side from which no wall is in the way. Later calls keep this side, so that pictures can
    /// be compared.
    void PlaceCamera() {
        if (!m_camera) return;
        if (m_cameraOffset == Vector3f()) {
            if (!m_subject) m_subject = FindMostSurrounded();
            m_targetPoint = m_subject->Position() + Vector3f::up;
            for (float turn = 0; turn < 360; turn += 30) {
                m_cameraOffset = Quaternion::AngleAxis(turn, Vector3f::up) * Vector3f(0, 1.5f, -7);
                const engine::LayerMask walls = engine::LayerMask::Of({"Terrain", "Location", "Default"});
                if (!engine::Physics::CastRay(
                        engine::Physics::Cast::Between(m_targetPoint, m_targetPoint + m_cameraOffset, walls)))
                    break;
            }
        }
        for (const auto& character : GameProgram().BattleController()->CharacterManager->Objects)
            character->ForceDetected = true; // including characters that players wouldn't see
        if (m_subject->Alive) m_targetPoint = m_subject->Position() + Vector3f::up;
        m_camera->GetObject().SetPosition(m_targetPoint + m_cameraOffset);
        m_camera->GetObject().LookAt(m_targetPoint);
    }

    base::ManualClock m_clock;
    StoredVillage::LoginBypass m_village;
    Program<LauncherClient> m_program;
    double m_time = 0;
    bool m_hasEnemies = false;
    AudioRecording m_recording{"build/pictures/battle"};
    engine::Handle<engine::Camera> m_camera;
    base::Ref<CharacterHuman> m_subject;
    Vector3f m_targetPoint;  ///< the point that the camera looks at
    Vector3f m_cameraOffset; ///< from there to the camera
};

}

int main(int count, char** arguments) {
    ScreenshotOptions options;
    int first = 1;
    while (first < count && options.TryParse(arguments[first])) first++;
    BattleScreenshots screenshots(options);
    for (int i = first; i < count; i++) {
        if (arguments[i] != std::string("-")) {
            screenshots.HandleArgument(arguments[i]);
            continue;
        }
        for (std::string argument; std::cin >> argument;) screenshots.HandleArgument(argument);
    }
    screenshots.EndRecording();
    std::_Exit(0); // without waiting for the battle to end
}
