#pragma once

#include "Wish.h"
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

/// The program as it starts, with a player who goes into one battle after another. Its clock runs as fast as the battle
/// is worked out. It is the same battle in every run, unless SEED in the environment asks for other chances.
struct PlayedProgram {
    /// The program without a window, or with one of this size, which needs no display.
    explicit PlayedProgram(std::optional<Vector2i> window = {}) {
        BX::Core::RandomUtils::Seed(uint32_t(Wish("SEED", 1)));
        m_subscriptions.Add(Debug::EventLog,
                            [this](const std::string& text, const base::Object*, engine::LogType type) {
                                if (type == engine::LogType::Error || type == engine::LogType::Exception)
                                    Errors.push_back(text);
                            });
        ZR_Core::CrashReporter::LogsFolder.clear(); // of the test before
        ZR_Core::CrashReporter::CrashLogsFolder.clear();
        Program.emplace();
        if (window) {
            Program->Application.reset();
            engine::Offscreen::Start(Program->Application, *window);
            Profile::Instance().AuthenticationSettings.IsPrivacyPolicyAccepted = true; // or players are asked first
        }
        Program->Start();
    }
    /// A program that quits leaves its services as they are. One that restarts ends them first.
    ~PlayedProgram() {
        ZRApplication::BeginRestart();
        Program->StepUntil([] { return !QualityManager::Inited(); });
        Program.reset();
    }
    void Step(double seconds = 1.0 / 30) {
        if (engine::Application::IsQuitting()) throw base::Exception("Nobody can play on: the program has quit.");
        Clock.Advance(base::TimeSpan::FromSeconds(seconds));
        Program->Application->Step(seconds);
    }
    void WaitUntilLoaded() {
        while (!IsIn(BattleSessionState::WaitStartBattle) && Errors.empty()) Step();
        while (ZR_EngineLauncher::Client::MainManager::Instance().CurrentGameState() != GameState::TutorialBattle &&
               Errors.empty())
            Step();
    }
    /// The village is shown.
    static bool IsHome() {
        return MainManager::Inited() && MainManager::Instance()->CurrentGameState() == GameState::Village &&
               !MainManager::Instance()->Workflow().LevelLoadingTracker.IsTracking();
    }
    /// The player has an account that is as old as this. Before he has logged in.
    void BeginAfter(int32_t battles) {
        Village.Change = [battles](VillageSessionDesc& village) {
            village.VillageDesc.TotalBattles = battles;
            village.VillageDesc.LeagueDesc.Trophies = village.VillageDesc.LeagueDesc.MaxTrophies = 20 * battles;
        };
    }
    /// False when it takes longer.
    template <class F> bool RunUntil(double seconds, F condition) {
        const base::TimeSpan end = Clock.Elapsed() + base::TimeSpan::FromSeconds(seconds);
        while (Clock.Elapsed() < end && Errors.empty()) {
            if (condition()) return true;
            Step();
        }
        return false;
    }
    /// Without a window a bot plays in the player's place, until he is told not to.
    static void LetBotPlay(bool plays) {
        const int32_t account = Main().Session()->AccountID();
        const auto bots = Main().SceneController()->BehaviourManager();
        if (bots->IsBotEnabled(account) != plays) bots->ForceSwitchBotBehaviour(account);
    }
    static bool IsIn(BattleSessionState state) {
        return ZRApplication::Launched() && IsBattle(Main().CurrentGameState()) &&
               Main().Session()->SessionState() == state;
    }

    base::ManualClock Clock;
    StoredVillage::InPlaceOfLogin Village;
    std::optional<::Program<ZR_EngineLauncher::Client::LauncherClient>> Program;
    std::vector<std::string> Errors;
    base::Unhandled::Subscription ErrorSubscription =
        base::Unhandled::Subscribe([this](auto, const auto& error) { Errors.push_back(base::ErrorMessage(error)); });

private:
    Subscriptions m_subscriptions;
};

struct WholeBattle : testing::Test, PlayedProgram {
    using PlayedProgram::PlayedProgram;
};
