/*
 * Runs a whole battle between bots inside a test, in fixed steps and on a clock that moves only
 * when told to. The constructor registers the services and loads the balance, Begin creates the
 * session and loads the arena's scene, and RunUntil then advances clock, program and session
 * together. The getters give the game's code access to the current session. The destructor takes
 * everything down again, session first.
 */
#pragma once

#include "EnvironmentNumber.h"
#include "UnhandledErrors.h"
#include "WaitUntil.h"
#include "app/Program.h"
#include "app/loading/SceneTypeUtils.h"
#include "app/streaming/ZRStreamingManager.h"
#include "arena/bridge/Bridge.h"
#include "arena/session/LocalBattleSession.h"
#include "base/ManualClock.h"
#include "core/utils/RandomUtils.h"
#include "engine/resources/Archive.h"
#include "engine/resources/Scenes.h"
#include "engine/routine/Time.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/IMainManager.h"
#include "game/battle/bots/BotGenerator.h"
#include "game/battle/session/TimeManager.h"
#include "game/characters/animation/AnimMarkers.h"
#include "game/characters/animation/CharacterLocomotionManager.h"

/// A program like the battle host: it has arena/ and what that includes, but no client. Bots fight for both teams,
/// without players or spectators.
struct BotsBattle : Vevozu::Engine::MainManagerCore {
    /// Fills both teams with bots.
    struct BotsSession final : LocalBattleSession {
        using LocalBattleSession::LocalBattleSession;
        // The teams are filled in turns, so two players per team would give Team1, Team2, Team1,
        // Team2. TeamsLoaded is set last, when all bots exist.
        void Init() override {
            LocalBattleSession::Init();
            ZR_Core::BotGenerator bots(/*seasonNumber*/ 1);
            for (int32_t i = 0; i < BattleSettings().MaxPlayersPerTeam; i++)
                for (const TeamType team : {TeamType::Team1, TeamType::Team2})
                    bots.CreateSessionInfoBot(team, /*maxSlots*/ 1, /*drakkarLevel*/ 1);
            TeamsLoaded = true;
        }
        void GameBegin() override {
            LocalBattleSession::GameBegin();
            SpawnDrakars();
        }
    };

    BotsBattle() {
        // Seeded before anything else, so that a run can be repeated. Another seed can be chosen
        // with the environment variable SEED; the default is 1.
        BX::Core::RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1)));
        BX::Core::SingletonManual<ZR_Core::IStreaminManager>::SetInstance(&ZRStreamingManager::Instance());
        BX::Core::SingletonManual<Vevozu::Engine::IBridge>::SetInstance(&m_bridge);
        StartServices();
        ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(),
                                                           engine::Folders::Content / "balance");
    }
    ~BotsBattle() override {
        // There is no session if Begin was never called, as in tests that need just the program
        // and its services.
        if (BotSession) BotSession->DeInit();
        BotSession = nullptr;
        EndServices();
        // The game also frees these after each battle.
        AnimInfoStorage::FreeInstance();
        CharacterLocomotionManager::FreeInstance();
        // The body of a destructor runs before the members are destroyed, so the singleton lets go
        // of m_bridge while it still exists.
        BX::Core::SingletonManual<Vevozu::Engine::IBridge>::SetInstance(nullptr);
        BX::Core::SingletonManual<ZR_Core::IStreaminManager>::SetInstance(nullptr);
    }

    // Must come before Tick, LateTick and RunUntil, which use the session without a check for
    // null.
    void Begin(ArenaType arena) {
        const auto rules = ZR_Core::Managers::BalanceManager::Instance().GetBattleSettingsModded(
            arena, BattleMode::RealtimeMultiplayer);
        BotSession = base::Make<BotsSession>(rules);
        BotSession->Init();
        const std::string scene = SceneTypeUtils::ToSceneName(arena);
        // The scene can only be loaded while its archive is open.
        const auto archive = engine::Archive::Open(engine::Folders::StreamingAssets() / "scenes" / scene);
        const auto load = engine::Scenes::LoadAsync(scene);
        // Loading is asynchronous, so the program has to be stepped while this waits. The session
        // hears of the level only afterwards.
        WaitUntil([&] { return load->IsDone(); }, [&] { Program.Step(); });
        BotSession->BattleLevelLoaded();
    }
    void Tick() override {
        // Copied before the session ticks, so that battle code that reads TimeManager sees the
        // time of this frame.
        TimeManager::DeltaTime = engine::Time::FrameTime();
        TimeManager::Time = float(engine::Time::Game());
        BotSession->Tick();
    }
    void LateTick() override { BotSession->LateTick(); }
    /// Returns false on a timeout or an error.
    template <class Until> bool RunUntil(double seconds, Until condition) {
        // The limit is in game time: 2 seconds are about 60 steps, however long they take to
        // compute. The condition is checked before each step, so one that comes true in the very
        // last step still gives false.
        for (const double end = engine::Time::Game() + seconds; engine::Time::Game() < end && Errors.empty();) {
            if (condition()) return true;
            // The clock and the program advance by the same amount, which keeps dates and game
            // time in line.
            Clock.Advance(base::TimeSpan::FromSeconds(Step));
            Program.Application->Step(Step);
            Tick();
            LateTick();
        }
        return false;
    }

    GameState CurrentGameState() const override { return GameState::MPBattle; }
    bool IsHost() const override { return true; }
    bool IsLocalBattleLogic() const override { return true; }
    bool IsRemoteBattleLogic() const override { return false; }
    bool IsReplay() const override { return false; }
    base::Ptr<BattleSessionBase> Session() const override { return BotSession.Get(); }
    // This getter and the next two need a session, so they can't be called before Begin.
    base::Ptr<::BattleController> BattleController() const override { return BotSession->BattleController; }
    base::Ptr<ISceneController> SceneController() const override { return BotSession->SceneController; }
    base::Ptr<const ZR_Core::BattleSettingsDesc> BattleSettings() const override {
        return &BotSession->BattleSettings();
    }
    // Throwing makes a crash report visible to the test instead of leaving it in a log.
    void SaveClientCrashLog(const std::string& log) override { throw base::Exception(log); }

    static constexpr double Step = 1.0 / 30;
    base::ManualClock Clock;
    ::Program<PlainLauncher> Program;
    UnhandledErrors Errors;
    base::Ref<BotsSession> BotSession;

private:
    Vevozu::Engine::Bridge m_bridge;
};
