#pragma once

#include "app/launch/MainManagerBase.h"
#include "arena/bridge/Bridge.h"
#include "async/ThreadSyncContext.h"
#include "battlehost/HostedBattle.h"

namespace engine {
class Application;
}

/// Runs a battle host, from the battle's setup to its report, without displaying anything. For example:
///
///     HostManager host(BattleSetup::Read(folder), application);
///     host.EventDecided += [](const BattleReport& report) { ... };
///     std::puts(host.Url().c_str());
///     while (!host.IsOver()) host.Frame(seconds);
class HostManager final : public Vevozu::Engine::MainManagerCore {
public:
    /// Returns when the arena is loaded and players can join. By default, uses the balance in the content folder.
    HostManager(BattleSetup setup, engine::Application& application, const BattlePort& port = {},
                const std::filesystem::path& balance = {});
    ~HostManager() override;

    static constexpr double FrameTime = 1.0 / 30; ///< in seconds

    const std::string& Url() const noexcept { return m_url; }
    /// Advances the battle by this many seconds of real time.
    void Frame(double seconds);
    /// Raised when one side has won or the battle ends in a draw, before any player is notified.
    ActionNative<const BattleReport&> EventDecided;
    const std::optional<BattleReport>& Report() const noexcept { return m_report; } ///< set once the battle is decided
    bool IsOver() const { return m_battle->SessionState() == BattleSessionState::BattleFinished; }
    /// See ReplayUtils.
    base::Bytes Replay() const;
    bool IsAnyPlayerConnected() const { return !m_clients->AreAll(BattleClients::Stage::Absent); }
    HostedBattle& Battle() const { return *m_battle; }
    BattleClients& Clients() const { return *m_clients; }

private:
    void LoadArena() const;
    void OnSessionStateChanged(BattleSessionState state);
    BattleReport MakeReport() const;

    void Tick() override;
    void LateTick() override;

    GameState CurrentGameState() const override { return GameState::MPBattle; }
    bool IsHost() const override { return true; }
    bool IsLocalBattleLogic() const override { return true; }
    bool IsRemoteBattleLogic() const override { return false; }
    bool IsReplay() const override { return false; }
    base::Ptr<BattleSessionBase> Session() const override { return m_battle.Get(); }
    base::Ptr<::BattleController> BattleController() const override;
    base::Ptr<ISceneController> SceneController() const override;
    base::Ptr<const ZR_Core::BattleSettingsDesc> BattleSettings() const override;
    void SaveClientCrashLog(const std::string& log) override;

    const BattleSetup m_setup;
    engine::Application& m_application;
    const base::Ref<Duskel::Async::ThreadSyncContext> m_thread = base::Make<Duskel::Async::ThreadSyncContext>();
    const base::SyncContextScope m_threadScope{m_thread};
    Vevozu::Engine::Bridge m_bridge;
    const base::Ref<BattleClients> m_clients;
    base::Ref<HostedBattle> m_battle;
    std::optional<BattleReport> m_report;
    std::string m_url;
    BX::Core::Registered<ZR_Core::IStreaminManager> m_streaming;
    BX::Core::Registered<Vevozu::Engine::IBridge> m_registeredBridge;
};
