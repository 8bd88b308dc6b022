#pragma once

#include "client/IMainManagerClient.h"
#include "client/workflow/ClientWorkflow.h"

namespace ZR_EngineLauncher::Client {

/// The main manager of the client: updates the game in each frame, and gives access to the current battle.
class MainManager final : public Vevozu::Engine::MainManagerBase<MainManager, ZR_Client::IMainManagerClient> {
public:
    GameState CurrentGameState() const override { return m_workflow->CurrentGameState(); }
    bool IsHost() const override { return false; }
    bool IsLocalBattleLogic() const override { return !IsRemoteBattleLogic(); }
    bool IsRemoteBattleLogic() const override;
    bool IsReplay() const override;

    // The current battle, or null while it is being loaded. All of these throw an exception outside of battles, so code
    // that may run at any time checks IsBattle(CurrentGameState()) first.

    base::Ptr<BattleSessionBase> Session() const override;
    base::Ptr<::BattleController> BattleController() const override;
    base::Ptr<ISceneController> SceneController() const override;
    base::Ptr<const ZR_Core::BattleSettingsDesc> BattleSettings() const override;
    base::Ptr<IBattleSessionClient> SessionClient() const override;
    base::Ptr<::InputController> InputController() const override;

    ZR_Client::ClientWorkflow& Workflow() const override { return *m_workflow; }
    bool NeedVillageIntroShow() const override { return m_workflow->NeedVillageIntroShow; }

    // Called by the launcher.
    void OnApplicationPause(bool isPaused) { EventApplicationPause.SafeInvoke(isPaused); }
    void OnApplicationFocus(bool hasFocus) { EventApplicationFocus.SafeInvoke(hasFocus); }
    /// Called when the program ends without disposing of the main manager.
    Duskel::Async::Task<> OnApplicationQuitAsync();

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;
    void Tick() override;
    void LateTick() override;

    const base::Ref<ZR_Client::ClientWorkflow> m_workflow = base::Make<ZR_Client::ClientWorkflow>();
};

}
