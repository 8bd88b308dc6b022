#pragma once

#include "app/launch/MainManagerBase.h"

namespace ZR_EngineLauncher::Client {

/// The main manager of the client.
class MainManager final : public Vevozu::Engine::MainManagerBase<MainManager> {
public:
    GameState CurrentGameState() const override { return m_currentGameState; }
    bool IsHost() const override { return false; }
    bool IsLocalBattleLogic() const override { return !IsRemoteBattleLogic(); }
    bool IsRemoteBattleLogic() const override;
    bool IsReplay() const override;

    // What the launcher tells.
    void OnApplicationPause(bool isPaused) { EventApplicationPause.SafeInvoke(isPaused); }
    void OnApplicationFocus(bool hasFocus) { EventApplicationFocus.SafeInvoke(hasFocus); }
    /// The program ends, but the main manager isn't disposed of.
    Duskel::Async::Task<> OnApplicationQuitAsync();

private:
    Duskel::Async::Task<> InitAsync() override;
    Duskel::Async::Task<> DisposeAsync() override;
    void Tick() override {}
    void LateTick() override {}

    GameState m_currentGameState = GameState::Connecting;
};

}
