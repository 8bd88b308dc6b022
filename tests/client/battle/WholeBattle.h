#pragma once

#include "EnvironmentNumber.h"
#include "UnhandledErrors.h"
#include "app/Program.h"
#include "base/ManualClock.h"
#include "client/battle/StoredVillage.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/workflow/LauncherClient.h"
#include "client/workflow/MainManager.h"
#include "core/utils/RandomUtils.h"
#include "engine/Offscreen.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/servers/CrashActions.h"
#include "logging/Debug.h"

#include <gmock/gmock.h>

/// The complete program, with a player who goes from one battle to the next. Its clock runs as fast as the battle can
/// be simulated. The battles are the same in every run, unless SEED in the environment changes the random numbers.
struct ClientProgram {
    /// Starts the program without a window, or with a window of this size, which needs no display.
    explicit ClientProgram(std::optional<Vector2i> window = {}) {
        BX::Core::RandomUtils::Seed(uint32_t(EnvironmentNumber("SEED", 1)));
        m_subscriptions.Add(Debug::EventLog,
                            [this](const std::string& text, const base::Object*, engine::LogType type) {
                                if (type == engine::LogType::Error || type == engine::LogType::Exception)
                                    Errors.push_back(text);
                            });
        ZR_Core::CrashReporter::LogsFolder.clear(); // set by the previous test
        ZR_Core::CrashReporter::CrashLogsFolder.clear();
        Program.emplace();
        if (window) {
            Program->Application.reset();
            engine::Offscreen::Start(Program->Application, *window);
            Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true; // otherwise the game asks first
        }
        Program->Start();
    }
    /// A program that quits doesn't shut down its services, but one that restarts does.
    ~ClientProgram() {
        ZRApplication::BeginRestart();
        Program->StepUntil([] { return !QualityManager::Inited(); });
        Program.reset();
    }
    void Step(double seconds = 1.0 / 30) {
        if (engine::Application::IsQuitting()) throw base::Exception("The program has quit.");
        Clock.Advance(base::TimeSpan::FromSeconds(seconds));
        Program->Application->Step(seconds);
    }
    /// Waits for the next battle. The game's state is then TutorialBattle, whatever the mode of the battle.
    void WaitUntilLoaded() {
        while (!IsBattleInState(BattleSessionState::WaitStartBattle) && Errors.empty()) Step();
        while (ZR_EngineLauncher::Client::MainManager::Instance().CurrentGameState() != GameState::TutorialBattle &&
               Errors.empty())
            Step();
    }
    static bool IsVillageShown() {
        return MainManager::Inited() && MainManager::Instance()->CurrentGameState() == GameState::Village &&
               !MainManager::Instance()->Workflow().LevelLoadingTracker.IsTracking();
    }
    /// Sets how many battles the player has already played, and a plausible number of trophies for them. Call it before
    /// the login.
    void SetBattlesPlayed(int32_t battles) {
        Village.ChangeVillage = [battles](VillageSessionDesc& village) {
            village.VillageDesc.TotalBattles = battles;
            village.VillageDesc.LeagueDesc.Trophies = village.VillageDesc.LeagueDesc.MaxTrophies = 20 * battles;
        };
    }
    /// Runs frames until the condition is met. Returns false after a timeout or an error.
    template <class F> bool RunUntil(double seconds, F condition) {
        const base::TimeSpan end = Clock.Elapsed() + base::TimeSpan::FromSeconds(seconds);
        while (Clock.Elapsed() < end && Errors.empty()) {
            if (condition()) return true;
            Step();
        }
        return false;
    }
    /// Without a window, a bot plays for the player, until this is called with false.
    static void SetBotPlaying(bool plays) {
        const int32_t account = GameProgram().Session()->AccountID();
        const auto bots = GameProgram().SceneController()->BehaviourManager();
        if (bots->IsBotEnabled(account) != plays) bots->ForceSwitchBotBehaviour(account);
    }
    static bool IsBattleInState(BattleSessionState state) {
        return ZRApplication::Launched() && IsBattle(GameProgram().CurrentGameState()) &&
               GameProgram().Session()->SessionState() == state;
    }

    base::ManualClock Clock;
    StoredVillage::LoginBypass Village;
    std::optional<::Program<ZR_EngineLauncher::Client::LauncherClient>> Program;
    UnhandledErrors Errors{base::ErrorMessage};

private:
    Subscriptions m_subscriptions;
};

struct WholeBattle : testing::Test, ClientProgram {
    using ClientProgram::ClientProgram;
};
