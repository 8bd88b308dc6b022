#pragma once

#include "app/launch/Launcher.h"
#include "app/launch/MainManagerBase.h"
#include "async/TaskCompletionSource.h"
#include "engine/audio/AudioSource.h"

namespace ZR_EngineLauncher::Client {

/// The launcher of the client, a component of the first scene.
class LauncherClient final : public Vevozu::Engine::Launcher {
public:
    RECORD(LauncherClient)

private:
    using Task = Duskel::Async::Task<>;

    void HandleAwake() override;
    void InitStaticSettings() override;
    Task HandleLaunch() override;
    Task CreateMainManagerAsync() override;
    Task WhenReadyToRestart() override;
    Task DisposeMainManagerAsync() override;
    Task QuitApplicationAsync() override;
    void HandlePause(bool isPaused) override;
    void HandleFocus(bool hasFocus) override;
    void AppendApplicationInfo(std::string& builder) override;
    void OnDestroyed() override;
    Duskel::Async::Task<bool> AskForPrivacyPolicyAsync();

    engine::Handle<engine::SceneObject> _loadingHolder; // shown by the first scene until the game appears
    engine::Handle<engine::AudioSource> _click;         // played before there are other sounds
    const Duskel::Async::TaskCompletionSource<> m_end;  // program end; awaited if the privacy policy is declined
    std::optional<BX::Core::Registered<Vevozu::Engine::IBridge>> m_bridge;
};

}
