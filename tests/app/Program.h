#pragma once

#include "TempFolder.h"
#include "app/launch/Launcher.h"
#include "app/ticking/TickableManager.h"
#include "engine/Headless.h"
#include "engine/device/DeviceStore.h"
#include "engine/device/Folders.h"

/// Has nothing to launch.
class PlainLauncher : public Vevozu::Engine::Launcher {
protected:
    using Task = Duskel::Async::Task<>;
    void InitStaticSettings() override {}
    Task HandleLaunch() override { return {}; }
    Task CreateMainManagerAsync() override { return {}; }
    Task WhenReadyToRestart() override { return {}; }
    Task DisposeMainManagerAsync() override { return {}; }
    Task QuitApplicationAsync() override { return {}; }
    void AppendApplicationInfo(std::string&) override {}
};

/// The program with a launcher, without a window, and with a folder of its own for what it keeps.
template <class L> struct Program : private TempFolder {
    Program() { Application.emplace(engine::ApplicationOptions{.IsHeadless = true}); }
    ~Program() {
        Application.reset();
        BX::Core::Engine::TickableManager::Enabled = true;
        engine::Folders::PersistentData = m_dataBefore;
    }

    void Start() { engine::Scene::Create("Launcher").Add<L>(); }
    void Step() { Application->Step(0.02); }
    template <class F> void StepUntil(F condition) {
        while (!condition()) Step();
    }

private:
    const std::filesystem::path m_dataBefore = std::exchange(engine::Folders::PersistentData, Path);
    engine::DeviceStore m_settings{Path};

public:
    std::optional<engine::Application> Application;
};
