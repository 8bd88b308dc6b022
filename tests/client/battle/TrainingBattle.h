#pragma once

#include "app/Program.h"
#include "client/battle/session/TutorialBattleSession.h"
#include "game/battle/FlatField.h"
#include "game/battle/IMainManager.h"
#include "game/characters/FighterFiles.h"
#include "logging/RecordingSink.h"

/// Local battles of a player and bots, one after another, as the program runs them, but on a plain and without a
/// window. Everything that an arena can have stands there once at least.
class TrainingBattle : public IMainManager {
public:
    explicit TrainingBattle(float step = 1.0f / 60);
    ~TrainingBattle() override;

    struct Rules {
        float BattleTime = 150;
        int32_t People = 0; ///< villagers
    };
    void Begin(Rules rules);
    void End();
    void Tick();
    template <class Until> bool RunUntil(float seconds, Until until) {
        for (const float end = Now + seconds; Now < end && !until();) Tick();
        return until();
    }

    const float Step;
    float Now = 0;
    int32_t Frame = 0;
    base::Ref<TutorialBattleSession> Battle;
    /// What went wrong: errors that nobody caught, and those of the log.
    std::vector<std::string> Errors() const;

    /// Somebody whose village has two heroes.
    struct TwoHeroes : IBattleVillage {
        Player LocalPlayer() const override;
        int32_t SeasonNumber() const override { return 1; }
        int32_t LeagueNumber() const override { return 1; }
        void OnBattleFinished(const ZR_Core::Analytics::BattleResultCalculator& results) override;

        int32_t TotalBattles = 0; ///< so far; after some he has two heroes at once
        int32_t Rows = 0;
        std::optional<BattleEndReason> Reason;
    } Village;

    GameState CurrentGameState() const override { return GameState::SingleBattle; }
    bool IsHost() const override { return false; }
    bool IsLocalBattleLogic() const override { return true; }
    bool IsRemoteBattleLogic() const override { return false; }
    bool IsReplay() const override { return false; }
    base::Ptr<BattleSessionBase> Session() const override { return Battle.Get(); }
    base::Ptr<::BattleController> BattleController() const override { return Battle->BattleController; }
    base::Ptr<ISceneController> SceneController() const override { return Battle->SceneController; }
    base::Ptr<const ZR_Core::BattleSettingsDesc> BattleSettings() const override { return &Battle->BattleSettings(); }
    void SaveClientCrashLog(const std::string& log) override { throw base::Exception(log); }

private:
    Program<PlainLauncher> m_application;
    Aldermoor::Logging::RecordedLog m_log{Aldermoor::Logging::LogEventLevel::Error};
    std::vector<std::string> m_unhandled;
    const base::Unhandled::Subscription m_errors = base::Unhandled::Subscribe(
        [this](auto, const auto& error) { m_unhandled.push_back(base::ErrorMessage(error)); });
    FighterFiles m_files;
    FlatGround m_ground, m_water;
    std::vector<std::unique_ptr<FlatBody>> m_bodies;
    std::vector<std::unique_ptr<FlatAgent>> m_agents;
    Subscriptions m_makers;
};
